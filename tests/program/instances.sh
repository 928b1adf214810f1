# One project opens in one instance; files go to a running instance when the user wants a single one.
set -eu
program=$1
cd "$HOME"
touch a.txt "b c.txt"
printf '[Vexlor.ProjectFile]\r\n{\r\n}\r\n' > work.qzp

until_so() { for _ in $(seq 100); do "$@" && return; sleep 0.1; done; echo "never: $*"; exit 1; }
titled() { xdotool search --onlyvisible --name "$1" > /dev/null; }

"$program" work.qzp &
first=$!
until_so titled 'Vexlor - work'
sleep 1
status=0
"$program" work.qzp || status=$?
[ $status = 1 ]

"$program" work.qzp /close & # still held: ends at once, and the first lives on
wait $! || true
kill -0 $first
xdotool search --onlyvisible --name 'Vexlor - work' windowactivate --sync key alt+F4
wait $first

# The lock is free again, a missing format fails, and "/close" passes that on.
status=0
"$program" work.qzp /exec= nothing /close || status=$?
[ $status = 1 ]
