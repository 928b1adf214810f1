# A macro that is loaded anew is the same in all instances, and one that runs doesn't hold up the end of the program.
set -eu
program=$1
go_home
mkdir -p .local/share/vexlor/scripts
# The macro writes this text and does this.
write_macro() {
  cat > .local/share/vexlor/scripts/say.qzm <<END
dllimport("") reserved MacroEntryShortCut(keys as str);
dllimport("") reserved SetSelText(text as str);
dllimport("") reserved MessageWait(unused as int, milliseconds as int) as int;
dllimport("") reserved ProcessMessages();
@global
ENTRY: { MacroEntryShortCut("Ctrl+Alt+1"); return; }
ACTION: { SetSelText("$1"); $2 }
END
}
reload() {
  xdotool key shift+F9
  until_so activate 'マクロのリロード操作の完了'
  xdotool key "$1" # whether the other instances do so, too
  until_so focused 'Vexlor - '
  sleep 1 # the other instance takes its time
}
cat > .local/share/vexlor/scripts/start.qzm <<'END'
dllimport("") reserved MacroEntryShortCut(keys as str);
dllimport("") reserved spawnv(mode as int, path as str, arguments as str[]) as int;
@global
ENTRY: { MacroEntryShortCut("Ctrl+Alt+2"); return; }
ACTION: {
  dim words as str[];
  pushto(words, "sh");
  pushto(words, "-c");
  pushto(words, "echo > started; until [ -e ended ]; do sleep 0.1; done; echo > alive");
  spawnv(1, "/bin/sh", words);
  return;
}
END
write_macro old 'return;'
echo > a.txt
echo > b.txt
start "$program" a.txt
first=$editor
start "$program" b.txt

until_so activate a.txt
write_macro new 'return;'
reload alt+y
until_so activate b.txt
xdotool key --delay 200 ctrl+alt+1 ctrl+s
until_so grep -q '^new$' b.txt

write_macro er 'while (1) { MessageWait(0, 1000); ProcessMessages(); }'
reload alt+n
xdotool key --delay 200 ctrl+alt+1 ctrl+s # the keys work while it waits
until_so grep -q '^newer$' b.txt
xdotool key alt+F4
wait $editor
until_so activate a.txt
xdotool key ctrl+alt+2
until_so test -e started
xdotool key alt+F4
wait $first
touch ended
until_so test -e alive # what a macro has started without waiting lives on
