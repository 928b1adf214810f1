# A text is printed: without a printer into a PDF file beside it. The text and its file stay as they are.
set -eu
program=$1
export CUPS_SERVER=$HOME/none
go_home
printf 'int main() {}\n' > a.c
start "$program" a.c
xdotool key ctrl+p
until_so activate 'a.c - 印刷'
xdotool key Return
until_so activate 'PDF ファイルに印刷'
xdotool key Return
until_so test -s a.c.pdf
test "$(head -c 5 a.c.pdf)" = %PDF-
test "$(grep -ac '^/Type /Page$' a.c.pdf)" = 1
printf 'int main() {}\n' | cmp - a.c
until_so activate Vexlor
xdotool key alt+F4
wait $editor
