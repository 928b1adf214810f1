# A text is replaced in the files of a folder; the messages then lead to the places.
set -eu
program=$1
go_home
mkdir -p t/sub
cd t
printf 'one\r\ntwo \343\203\206\n' > a.txt
printf 'x\n\ntwo\n' > sub/b.txt
printf 'two' > sub/c.log
printf 'word' > d.md

start "$program" d.md
xdotool key --delay 200 alt+s e
until_so focused 'ファイル置換'
xdotool key ctrl+a
xdotool type 'two'
xdotool key Tab
xdotool type 'three'
xdotool key --delay 100 alt+d alt+m ctrl+a
xdotool type "$PWD/*.doc"
xdotool key --delay 100 alt+a alt+s Return
until_so activate Vexlor
until_so focused Vexlor
# It has found nothing: only what was wrong is written anew.
xdotool key --delay 200 alt+s e
until_so focused 'ファイル置換'
xdotool key --delay 100 alt+m ctrl+a
xdotool type "$PWD/*.txt"
xdotool key Return
until_so grep -q three sub/b.txt
printf 'one\r\nthree \343\203\206\n' | cmp - a.txt
printf 'two' | cmp - sub/c.log

# The second place is in the other file; what is typed comes behind the hit there.
until_so activate Vexlor
until_so focused Vexlor
xdotool key --delay 200 alt+s j
until_so focused 'a.txt'
xdotool key --delay 200 alt+s j
until_so focused 'b.txt'
xdotool type '!'
xdotool key ctrl+s
until_so grep -q '!' sub/b.txt
printf 'x\n\nthree!\n' | cmp - sub/b.txt
xdotool key alt+F4
wait $editor
