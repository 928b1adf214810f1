# The project's commands run on F9, from the command line, and end when they are stopped.
set -eu
program=$1
go_home
mkdir p
cd p
printf 'int f(void) {\n  return 1\n}\n' > 'a b.c'
printf 'int f(void);\nint main(void) { return f() + 6; }\n' > main.c
cat > p.qzp << 'PROJECT'
[Vexlor.ProjectFile] {
  <Version> "Talvern-2013.05.31"
  [Options] {
    [ExecuteFormats] {
      [build] { <Commands> "%SAVEALL%\nprintf '%s\\n' built\ncc -c \"a b.c\" main.c\ncc -o p \"a b.o\" main.o\n./p" <AutoTagJumpWord> "/error/i" }
      [change] {
        <Kind> "Macro"
        <Macros>
          "dllimport(\"\") reserved ProjectAddNode(path as str) as int;\n"
          "dllimport(\"\") reserved SetSelText(text as str);\n"
          "{ ProjectAddNode(\"New\"); SetSelText(\"new\"); }"
      }
      [nested] { <Commands> "/c sh -c \"cat %ACTIVE_NAME%\"" }
      [wait] { <Commands> "/c echo $$ > pid; sleep 300 & sleep 301" }
    }
  }
}
PROJECT

# The compiler finds the error; the editor ends with its code, and then with that of the program.
exit_code() { timeout 60 "$@" && echo 0 || echo $?; }
[ "$(exit_code "$program" p.qzp /exec= build /close)" = 1 ]
[ "$(exit_code "$program" p.qzp /exec= none /close)" = 1 ]
# Without the project that was named, the folder isn't built in its place.
printf 'all:\n\ttouch folder\n' > Makefile
[ "$(exit_code "$program" missing.qzp /exec=all /close)" = 1 ]
[ ! -e folder ]
rm Makefile

# The next error is where the caret goes: the missing ";" is typed there.
start "$program" p.qzp main.c
xdotool key F9
until_so test -f main.o
sleep 1 # the run is over a moment later
xdotool key --delay 200 alt+s n
until_so focused 'a b.c'
xdotool key End
xdotool type ';'
xdotool key ctrl+s
until_so grep -q 'return 1;' 'a b.c'
xdotool key --delay 100 alt+f x
wait $editor
[ "$(exit_code "$program" p.qzp /exec= build /close)" = 7 ]

# With "/close" nobody is there to confirm that one of the tabs can't be opened.
printf '\0\1\2' > broken.txt
printf '[Vexlor.DesktopFile] {\n  <Version> "Talvern-2015.02.22"\n  [Tabs] { [broken.txt] {} }\n}\n' > p.qzd
[ "$(exit_code "$program" p.qzp /exec= build /close 2> said)" = 7 ]
grep -q broken.txt said

# Nor to say whether changes are to be saved.
cp main.c before.c
cp p.qzp before.qzp
[ "$(exit_code "$program" p.qzp main.c /exec= change /close 2> said)" = 0 ]
grep -q 'main.c』の変更は、保存していません' said
grep -q 'p.qzp』の変更は、保存していません' said
cmp main.c before.c
cmp p.qzp before.qzp

# Nor to read why a recipe is refused: here another shell would run what the file's name says.
cp main.c '$(touch ran).c'
[ "$(exit_code "$program" p.qzp '$(touch ran).c' /exec= nested /close 2> said)" = 255 ]
grep -q '$(touch ran).c' said
[ ! -e ran ]
rm '$(touch ran).c'

# Nor to answer a macro that asks when it is loaded.
macros="$HOME/.local/share/vexlor/scripts"
mkdir -p "$macros"
cat > "$macros/ask.qzm" << END
dllimport("") reserved MessageBox(text as str, caption as str, flags as int) as int;
@global
INITIALIZE: { MessageBox("ready?", "", 4); return; }
END
[ "$(exit_code "$program" p.qzp /exec= build /close 2> said)" = 7 ]
grep -q 'ready?' said
rm "$macros/ask.qzm"

# Files stay open until the run is over. Whatever way the editor ends then, nothing that it has started is left.
"$program" p.qzp main.c /exec= wait &
editor=$!
until_so test -s pid
until_so activate main.c
xdotool key --delay 200 ctrl+w ctrl+F4
titled main.c || { echo "closed during the run" >&2; exit 1; }
kill -KILL $editor
gone() { ! pgrep -s "$(cat pid)" > /dev/null; }
until_so gone
