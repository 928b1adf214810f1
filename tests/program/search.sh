# Hits are replaced through the dialog; the search bar finds while one types and leaves the caret behind the hit.
set -eu
program=$1
go_home
printf 'a b a\n\203\\ b\nc b\n' > text.txt # ソ, whose second byte is a backslash

start "$program" text.txt
xdotool key --delay 100 ctrl+r
until_so focused '^置換'
xdotool type --delay 20 'b'
xdotool key --delay 50 Tab
xdotool type --delay 20 'xy'
xdotool key --delay 100 alt+Return
until_so focused '^Vexlor$'
xdotool key --delay 100 Return # 3 are replaced
until_so focused 'Vexlor - '
xdotool key --delay 100 ctrl+Home ctrl+e
xdotool type --delay 50 'xy'
xdotool key --delay 100 Return Escape
xdotool type --delay 20 '!'
xdotool key --delay 50 ctrl+s
printf 'a xy a\n\203\\ xy!\nc xy\n' > expected.txt
until_so cmp -s expected.txt text.txt

# A keyboard macro searches and types; where nothing more is found, it types nothing.
xdotool key --delay 100 ctrl+Home shift+F2 F3
xdotool type '?'
xdotool key --delay 200 shift+F2 F2 F2 F2
until_so focused '^Vexlor$'
box=$(xdotool getwindowfocus)
xdotool key Return
until_so eval 'focused "^Vexlor$" && [ "$(xdotool getwindowfocus)" != "$box" ]' # the next box: the macro has ended
xdotool key Return
until_so focused 'Vexlor - '
xdotool key ctrl+s
printf 'a xy? a\n\203\\ xy?!\nc xy?\n' > expected.txt
until_so cmp -s expected.txt text.txt
xdotool key alt+F4
wait $editor
