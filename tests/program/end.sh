# A signal ends the program as its close button does: with the question about what isn't saved.
set -eu
go_home
echo text > "$HOME/a.txt"
start "$1" "$HOME/a.txt"
xdotool type x
# One that comes during the question leaves window and text alone. A busy window manager may miss the key.
asked() { focused '^確認$' || { xdotool key alt+F4; sleep 0.5; focused '^確認$'; }; }
until_so asked
kill -TERM "$editor"
sleep 0.5 # it is heard in the event loop
xdotool key Escape
until_so focused Vexlor
titled a.txt || { echo "the window is gone" >&2; exit 1; }
# Whoever has sent it may lose his patience, so what was typed stays written down.
left() { grep -qs "$1" "$HOME"/.local/state/vexlor/unsaved.*; }
left xtext || { echo "what was typed is only in the program" >&2; exit 1; }
# One that comes during any other dialog waits for its end.
xdotool key ctrl+f
until_so focused '^検索$'
kill -TERM "$editor"
sleep 0.5
titled '^確認$' && { echo "asks behind a dialog" >&2; exit 1; }
xdotool key Escape
until_so focused '^確認$'
kill -0 "$editor" || { echo "ended without asking" >&2; exit 1; }
xdotool key --delay 50 alt+n
until_so bash -c "! kill -0 $editor 2> /dev/null"
[ "$(cat "$HOME/a.txt")" = text ]
left . && { echo "a text that wasn't wanted is left" >&2; exit 1; }
# After a crash the next start goes on with what was typed, and says so.
start "$1" "$HOME/a.txt"
xdotool type y
sleep 0.5 # until it is in the text
kill -SEGV "$editor"
wait "$editor" && exit 1 || [ $? = 139 ]
left ytext && [ "$(cat "$HOME/a.txt")" = text ]
"$1" &
editor=$!
until_so focused '^警告$'
xdotool key Return
until_so focused 'a.txt'
xdotool key ctrl+s
until_so grep -q ytext "$HOME/a.txt"
xdotool key alt+F4
until_so bash -c "! kill -0 $editor 2> /dev/null"
left . && { echo "a text that was saved is left" >&2; exit 1; }
# It ends in the same way when it hears no signal, here since it waits for a display that hangs.
mkdir -p "$HOME/.local/share/vexlor/scripts"
cat > "$HOME/.local/share/vexlor/scripts/hang.qzm" <<'END'
dllimport("") reserved MacroEntryShortCut(keys as str);
dllimport("") reserved system(command as str) as int;
dllimport("") reserved MenuEditPaste() as int;
@global
ENTRY: { MacroEntryShortCut("Ctrl+Alt+1"); return; }
ACTION: { system("sleep 0.3; kill -STOP $screen"); MenuEditPaste(); return; }
END
start "$1" "$HOME/a.txt"
xdotool type w
sleep 0.5 # until it is in the text
xdotool key ctrl+alt+1
until_so grep -q 'State:.T' "/proc/$screen/status"
sleep 0.5
kill -TERM "$editor"
wait "$editor" && code=0 || code=$?
kill -CONT "$screen"
[ $code = 142 ] && left wytext
rm "$HOME"/.local/state/vexlor/unsaved.*
# Without its display it can't ask, and still keeps which texts are open, and what was typed, also when nobody reads its
# messages any more. Where the desktop's theme is GTK's, that would end it first.
echo '[Vexlor.ProjectFile] { <Version> "Talvern-2013.05.31" }' | tee "$HOME/p.qzp" > "$HOME/gtk.qzp"
echo text > "$HOME/gtk.txt"
XDG_CURRENT_DESKTOP=GNOME start "$1" "$HOME/gtk.qzp" "$HOME/gtk.txt"
xdotool type g
start bash -c 'exec "$0" "$@" 2> >(:)' "$1" "$HOME/p.qzp" "$HOME/a.txt"
until_so activate a.txt
until_so focused a.txt
xdotool type z
sleep 0.5 # until it is in the text
kill "$screen"
until_so grep -q a.txt "$HOME/p.qzd"
until_so left zytext
until_so grep -q gtk.txt "$HOME/gtk.qzd"
until_so left gtext
