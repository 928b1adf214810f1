# Commands run from the menus by their access keys, and by their hot keys.
set -eu
program=$1
go_home
printf 'one\n' > first.txt
printf 'two\n' > second.txt

start "$program" first.txt second.txt
xdotool type --delay 20 'a'
xdotool key --delay 100 alt+f s # save
until_so grep -q a second.txt
xdotool key --delay 100 ctrl+w # the first file takes its place
until_so focused first.txt
xdotool key --delay 100 alt+f Escape ctrl+o # the keys belong to the text again after the dialog
until_so focused 'ファイルを開く'
xdotool key --delay 100 Escape
until_so focused first.txt
xdotool type --delay 20 'b'
xdotool key --delay 100 alt+r Delete # into the history, which asks before it goes as a whole
until_so focused '履歴の削除'
xdotool key --delay 100 Escape
until_so focused first.txt
xdotool key --delay 100 Tab ctrl+s # and back: the text has kept its next letter
xdotool key --delay 100 alt+f x # exit
wait $editor

printf 'atwo\n' | cmp - second.txt
printf 'bone\n' | cmp - first.txt
