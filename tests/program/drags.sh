# A tab that is dragged onto the project's tree brings its own file there, even when a macro closes it meanwhile.
set -eu
program=$1
go_home
mkdir -p .local/share/vexlor/scripts
cat > .local/share/vexlor/scripts/drags.qzm <<END
dllimport("") reserved DeleteFile(path as str) as int;
dllimport("") reserved FileExists(path as str) as int;
dllimport("") reserved MacroEntryShortCut(keys as str);
dllimport("") reserved ProjectFindParentNode(file as str, preferSelected as int) as str;
dllimport("") reserved SetSelText(text as str);
dllimport("") reserved TabCloseFile(name as str) as int;
dllimport("") reserved TimerSetEnabled(on as int);
dllimport("") reserved TimerSetInterval(interval as int);
@global
ENTRY: { MacroEntryShortCut("Ctrl+Alt+1"); TimerSetInterval(100); TimerSetEnabled(1); return; }
ACTION: { SetSelText(ProjectFindParentNode("$HOME/the second file.txt", 0)); return; }
TIMER: { if (FileExists("$HOME/dragged")) { TabCloseFile("$HOME/the second file.txt"); DeleteFile("$HOME/dragged"); } return; }
END
for name in first second third; do echo > "the $name file.txt"; done

start "$program" the*
at() { xdotool mousemove --window "$(xdotool getactivewindow)" "$1" "$2"; }
at 320 60
xdotool mousedown 1
for x in 300 250 200 168 140 100 60; do at $x 60; done
at 58 100
touch dragged
until_so test ! -e dragged
at 60 100
xdotool mouseup 1 key --delay 200 ctrl+alt+1 ctrl+s
until_so grep -q '^(標準)$' "the third file.txt"
kill -9 $editor # it would write into the folder that is deleted now
wait $editor || :
