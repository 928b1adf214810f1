# Settings changed in one instance reach the other as soon as it has no dialog open, and outlive both.
set -eu
program=$1
cd "$HOME"
printf '#!/bin/sh\ntouch "$HOME/ran"\n' > tool.sh
chmod +x tool.sh
printf 'text\n' > a.txt

start "$program" a.txt
first=$editor
until_so activate a.txt
sleep 0.5
xdotool key --delay 100 alt+f o
until_so titled 'ファイルを開く'
"$program" &
second=$!
until_so activate '^Vexlor$'
sleep 1.5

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
until_so activate 'ツールのカスタマイズ'
sleep 0.5
xdotool key --delay 100 alt+t
xdotool type --delay 20 tool
xdotool key --delay 100 alt+f
xdotool type --delay 20 "$HOME/tool.sh"
xdotool key --delay 100 alt+a Return
sleep 1
run_tool
end $second
until_so activate 'ファイルを開く'
sleep 0.5
xdotool key Escape
sleep 1
run_tool
end $first

start "$program"
run_tool
end $editor
