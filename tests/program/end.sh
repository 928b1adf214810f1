# A signal ends the program as its close button does: with the question about what isn't saved.
set -eu
echo text > "$HOME/a.txt"
start "$1" "$HOME/a.txt"
xdotool type x
sleep 0.5
kill -TERM "$editor"
until_so titled '^確認$'
kill -0 "$editor" || { echo "ended without asking" >&2; exit 1; }
xdotool key --delay 50 alt+n
until_so bash -c "! kill -0 $editor 2> /dev/null"
[ "$(cat "$HOME/a.txt")" = text ]
