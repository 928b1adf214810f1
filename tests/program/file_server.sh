# A file server stops answering while a text of its is open: the window goes on, and the text is saved when it is back.
set -eu
program=$1
go_home
mkdir disk server
printf 'there\n' > disk/there.txt
printf 'here\n' > here.txt

bindfs -f disk server 2> /dev/null &
server=$!
# Whatever ends this script, no folder stays that holds up who looks into it.
(tail --pid=$$ -f /dev/null; kill -9 $server) > /dev/null 2>&1 &
trap 'kill -CONT $server; fusermount3 -uz server || :; wait $server' EXIT
until mountpoint -q server; do
  kill -0 $server 2> /dev/null || { trap - EXIT; echo "no file system can be mounted here"; exit 77; }
  sleep 0.1
done

start "$program" here.txt server/there.txt
kill -STOP $server
sleep 0.3 # what has just answered isn't asked again
xdotool type --delay 20 'still '
xdotool key ctrl+s
until_so focused 'エラー'
xdotool key n
until_so focused 'Vexlor.*there.txt'
xdotool key ctrl+o
until_so focused 'ファイルを開く'
xdotool key Escape
until_so focused 'Vexlor.*there.txt'
xdotool key ctrl+Tab
until_so focused 'Vexlor.*here.txt'
xdotool type --delay 20 'still '
xdotool key ctrl+s
until_so grep -q 'still here' here.txt
xdotool key ctrl+Tab
until_so focused 'Vexlor.*there.txt'
kill -CONT $server
sleep 0.3
xdotool key ctrl+s
until_so grep -q 'still there' disk/there.txt

# Nor does a search that comes to a link there keep the window from being closed.
ln -s server/there.txt link.txt
kill -STOP $server
sleep 0.3
xdotool key ctrl+shift+f
until_so focused '^ファイル検索'
xdotool type --delay 20 'still'
xdotool key --delay 100 alt+d alt+m
xdotool type --delay 20 "$PWD/*.txt"
xdotool key --delay 100 Return
until_so focused 'Vexlor.*there.txt'
xdotool key alt+F4
until_so gone Vexlor
