# One project opens in one instance; files go to a running instance when the user wants a single one.
set -eu
program=$1
go_home
mkdir folder
echo old > a.txt
echo old > "folder/b c.txt"
printf '[Vexlor.ProjectFile] {\r\n  <Version> "Talvern-2013.05.31"\r\n}\r\n' > work.qzp

env -i HOME="$HOME" XDG_RUNTIME_DIR="$XDG_RUNTIME_DIR" "$program" 2>&1 | grep -q 'ssh -X' # no screen

"$program" work.qzp &
first=$!
until_so started $first
status=0
"$program" work.qzp a.txt || status=$?
[ $status = 1 ]
until_so activate 'Vexlor - work - .*a.txt'

"$program" work.qzp /close & # still held: ends at once, and the first lives on
wait $! || true
kill -0 $first
until_so activate 'Vexlor - work'
xdotool key alt+F4
wait $first

# The lock is free again, a missing format fails, and "/close" passes that on.
status=0
"$program" work.qzp /exec= nothing /close || status=$?
[ $status = 1 ]

# From now on a second start gives its files, named from its own folder, to the one that runs.
printf '[TOP] {\n  [Association] {\n    <PreventDoubleStandup> y\n  }\n}\n' > single.qzs
"$program" single.qzs /close & # asks first: a settings file may come from anywhere
until_so activate '環境設定の読み込み'
xdotool key alt+y
wait $!
"$program" a.txt &
only=$!
until_so started $only
(cd folder && "$program" "b c.txt")
until_so focused 'Vexlor.*b c.txt'
xdotool type new
xdotool key ctrl+s
until_so grep -q newold "folder/b c.txt"
# Another project comes when no dialog works on the present one any more.
xdotool key F12
until_so activate 'のダイアグラム'
xdotool key v
until_so focused 'チャートシートのプロパティ'
"$program" work.qzp
sleep 0.5
until_so activate 'チャートシートのプロパティ'
xdotool key Return
until_so activate 'Vexlor - work'
xdotool key alt+F4
wait $only

# Files that come while it asks whether to save are opened after all, by a new instance.
"$program" a.txt &
only=$!
until_so started $only
xdotool type unsaved
xdotool key alt+F4
until_so activate '確認'
"$program" "folder/b c.txt"
xdotool key alt+n
wait $only
until_so activate 'Vexlor.*b c.txt'
xdotool key alt+F4
