# The switcher closes an editor, starts another one with its project as soon as that is free, and goes with the last one.
set -eu
program=$1
switcher=$(dirname "$program")/switcher
go_home
printf '[Vexlor.ProjectFile] {\r\n  <Version> "Talvern-2013.05.31"\r\n}\r\n' > 'my work.qzp'
"$switcher" # nothing to show: it ends

start "$program" 'my work.qzp'
"$switcher" &
small=$!
until_so titled '^VX Switcher$'
eval "$(xdotool search --onlyvisible --name '^VX Switcher$' getwindowgeometry --shell)"
until_so activate 'Vexlor - my work'
xdotool key ctrl+o
until_so focused 'ファイルを開く'
"$switcher" # brings the first one forward and ends
until_so focused '^VX Switcher$'
xdotool mousemove --window "$WINDOW" 40 10 click 1
until_so focused 'ファイルを開く' # an editor comes forward with its dialog
xdotool key Escape
until_so gone 'ファイルを開く'
"$switcher" /restart "$HOME/my work.qzp" &
waiting=$!
sleep 1
kill -0 $waiting
xdotool mousemove --window "$WINDOW" 40 10 click 2
wait $editor
wait $waiting
until_so activate 'Vexlor - my work'
sleep 1
xdotool key alt+F4
wait $small
