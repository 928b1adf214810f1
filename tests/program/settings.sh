# Settings changed in one instance reach the other as soon as it has no dialog open, and outlive both.
set -eu
program=$1
go_home
printf '#!/bin/sh\ntouch "$HOME/ran"\n' > tool.sh
chmod +x tool.sh
printf 'text\n' > a.txt

start "$program" a.txt
first=$editor
xdotool key --delay 100 alt+f o
until_so focused 'ファイルを開く'
"$program" &
second=$!
until_so started $second
sleep 0.4
until_so activate '^Vexlor$'
until_so focused '^Vexlor$'

run_tool() { # the first one in the menu
  rm -f ran
  xdotool key --delay 100 alt+t Return
  until_so test -e ran
}
end() {
  xdotool key alt+F4
  wait $1
}
xdotool key --delay 100 alt+t z
until_so focused 'ツールのカスタマイズ'
xdotool key --delay 100 alt+t
xdotool type --delay 20 tool
xdotool key --delay 100 alt+f
xdotool type --delay 20 "$HOME/tool.sh"
xdotool key --delay 100 alt+a Return
until_so focused '^Vexlor$'
run_tool
end $second
until_so activate 'ファイルを開く'
until_so focused 'ファイルを開く'
xdotool key Escape
until_so focused a.txt
sleep 1 # new settings wait for the end of a dialog
run_tool
end $first

start "$program"
run_tool
end $editor
