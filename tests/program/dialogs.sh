# Files are opened and saved through the dialogs, and all saved at once.
set -eu
program=$1
go_home
printf 'a\n' > a.txt
printf 'b\n' > b.txt
printf 'keep\n' > kept.txt

start "$program" a.txt
# Chooses a command of the file menu and answers its dialog.
ask() {
  xdotool key --delay 100 alt+f "$1"
  until_so focused "$2"
  xdotool type --delay 20 "$3"
  xdotool key --delay 100 Return
}

xdotool type --delay 20 '1'
ask o 'ファイルを開く' b.txt
until_so focused 'Vexlor.*b.txt'
xdotool type --delay 20 '2'
xdotool key --delay 100 ctrl+shift+s
xdotool type --delay 20 '3'
# Replacing a file is refused at first, then another name is given.
ask a 'b.txt に名前を付けて保存' kept.txt
until_so focused '^名前を付けて保存'
xdotool key --delay 100 Return
until_so focused 'b.txt に名前を付けて保存'
xdotool key --delay 100 ctrl+a
xdotool type --delay 20 new.txt
xdotool key --delay 100 Return
until_so focused 'Vexlor.*new.txt'
xdotool key alt+F4
wait $editor

[ "$(cat a.txt b.txt kept.txt new.txt)" = "$(printf '1a\n2b\nkeep\n23b\n')" ]

# On GNOME, too, Enter means the dialog's button, also after a box was checked.
export QT_QPA_PLATFORMTHEME=gnome
start "$program" a.txt
xdotool key ctrl+shift+f
until_so focused '^ファイル検索'
xdotool type --delay 20 'a'
xdotool key --delay 100 alt+d alt+m
xdotool type --delay 20 "$PWD/*.txt"
xdotool key --delay 100 Return
until_so focused 'Vexlor.*a.txt'
xdotool key ctrl+shift+f
until_so focused '^ファイル検索'
xdotool key --delay 100 alt+c Return
until_so focused 'Vexlor.*a.txt'
xdotool key alt+F4
wait $editor
