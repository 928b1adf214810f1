# A hot key that the user chooses works as soon as the dialog is confirmed, and after a restart.
set -eu
program=$1
go_home
printf 'text\n' > a.txt

closes_by_key() {
  until_so activate a.txt
  sleep 0.5
  xdotool key ctrl+alt+x
  until_so gone a.txt
}
gone() { ! titled "$1"; }

start "$program" a.txt
until_so activate a.txt
sleep 0.5
xdotool key --delay 100 alt+f Up Up Up Up Up Return
until_so activate '統合環境'
sleep 0.5
xdotool key --delay 50 Tab Tab Tab # from OK to the list of pages
next_page() { xdotool key Down; sleep 0.3; titled 'ホットキー'; }
until_so next_page
xdotool key --delay 50 Tab Tab Tab F3
xdotool type --delay 20 FileClose1
xdotool key --delay 100 Down Return ctrl+alt+x Return
until_so gone '統合環境'
closes_by_key
xdotool key alt+F4
wait $editor

start "$program" a.txt
closes_by_key
xdotool key alt+F4
wait $editor
