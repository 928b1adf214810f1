# A file opens in a tab, is typed into, saved with its own character code and line ends, and closed.
set -eu
program=$1
go_home
printf '\223\372\226\173\214\352\nsecond\n' > text.txt # Shift-JIS, LF
printf 'abc\n\223\372\226\173\214\352\nsecond\n' > expected.txt

start "$program" text.txt
xdotool type --delay 20 'abc'
xdotool key --delay 50 Return ctrl+s
until_so cmp -s expected.txt text.txt
xdotool key alt+F4
wait $editor
