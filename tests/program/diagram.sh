# The diagram of a project: boxes and an arrow made by mouse and keyboard, a caption typed in place, and the way to the
# marked line and back. At last the mark of a text that was never shown goes, and the diagram stays in front.
set -eu
program=$1
go_home
printf 'int a;\n\nint b;\n' > a.c
printf '// 0a1b2c3d-4e5f-4a6b-8c7d-000000000041 old\n' > b.c
printf '[Vexlor.ProjectFile] {\r\n  <Version> "Talvern-2013.05.31"\r\n}\r\n' > work.qzp

start "$program" work.qzp b.c a.c
xdotool key Down Down shift+F12
until_so activate 'work のダイアグラム'
at() { # moves the mouse there on the sheet
  eval "$(xdotool search --onlyvisible --name 'work のダイアグラム' getwindowgeometry --shell)"
  xdotool mousemove $((X + 30 + $1)) $((Y + 30 + $2))
}
xdotool key a
at 40 40
xdotool click 1
xdotool key d
sleep 0.5 # no double click
at 45 45
xdotool mousedown 1
at 150 150
at 310 210
xdotool mouseup 1
xdotool key s
at 45 45
xdotool click 1
sleep 0.7
xdotool click 1 # once more: its caption
sleep 0.9
xdotool type --delay 20 'start'
xdotool key ctrl+s # saves the drawing, too, with what is being typed
until_so grep -q '"start"' work.qzp
xdotool key shift+Return Tab Return
until_so activate 'Vexlor - work'
xdotool type --delay 20 'x'
xdotool key --delay 50 ctrl+s
until_so grep -q '^// x' a.c
xdotool key F12
until_so activate 'work のダイアグラム'
xdotool search --onlyvisible --name 'work のダイアグラム' mousemove --window %1 100 541 click 1 key Down Delete
sleep 0.5 # for a window that would come to the front
focused 'work のダイアグラム'
xdotool key ctrl+shift+s
until_so grep -q '^// TERM : 0a1b' b.c
xdotool key F12
until_so activate 'Vexlor - work'
xdotool key alt+F4
wait $editor
grep -q 'UnitJump.Path' work.qzp
grep -q SourceUuid work.qzp
