# A file opens in a tab, is typed into, saved with its own character code and line ends, and closed.
set -eu
program=$1
cd "$HOME"
printf '\223\372\226\173\214\352\nsecond\n' > text.txt # Shift-JIS, LF

"$program" text.txt &
editor=$!
window=$(xdotool search --sync --onlyvisible --pid $editor --name Vexlor | head -1)
xdotool windowactivate --sync "$window"
sleep 1
xdotool type --delay 20 'abc'
xdotool key --delay 50 Return ctrl+s
sleep 0.5
xdotool key alt+F4
wait $editor

printf 'abc\n\223\372\226\173\214\352\nsecond\n' | cmp - text.txt
