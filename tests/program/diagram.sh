# The diagram of a project: boxes and an arrow made by mouse and keyboard, a caption typed in place, and the way to the
# marked line and back.
set -eu
program=$1
cd "$HOME"
printf 'int a;\n\nint b;\n' > a.c
printf '[Vexlor.ProjectFile] {\r\n  <Version> "Talvern-2013.05.31"\r\n}\r\n' > work.qzp

start "$program" work.qzp a.c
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
xdotool key F12
until_so activate 'Vexlor - work'
xdotool key alt+F4
wait $editor
grep -q 'UnitJump.Path' work.qzp
grep -q SourceUuid work.qzp
