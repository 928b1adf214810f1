# A plug-in as its author builds it: loaded at the start, it hears that a file is saved, can call the editor, takes a key
# away before anyone else sees it, has an item of the menu with a key of its own, and a function for macros.
set -eu
program=$1
sources=$(cd "$(dirname "$0")/../../plugins" && pwd)
go_home
cat > witness.c <<'C'
#include <pthread.h>
#include <stdio.h>
#include <unistd.h>

#include "vexlor_plugin.h"

// A thread that waits for the editor up to the end.
static pthread_t thread;
static volatile int ending;
static void* Look(void* parameter) { return _INTERFACE_VexlorGetMainWindowHandle(); }
static void* LookAgain(void* parameter) { return _INTERFACE_VexlorSynchronize(Look, 0); }
static void* Ask(void* parameter) {
  for (; !ending; usleep(1000)) _INTERFACE_VexlorSynchronize(LookAgain, 0);
  return 0;
}
void _CALLBACK_PluginAllEntried(void) { pthread_create(&thread, 0, Ask, 0); }
__attribute__((destructor)) static void End(void) {
  ending = 1;
  pthread_join(thread, 0);
}

void Note(int32_t number) {
  FILE* file = fopen("noted", "w");
  fprintf(file, "%d", number);
  fclose(file);
}

static int saved;

static void Saved(VXDocument* document) {
  saved = 1;
  VXStrings* lines = _INTERFACE_VXStringsCreate();
  char name[20];
  _INTERFACE_PluginGetDllPrefix(_INTERFACE_PluginsFindByInstanceHandle(&Saved), name, sizeof name);
  _INTERFACE_VXStringsAddCStr(lines, name);
  _INTERFACE_VXStringsSaveToFile(lines, "heard");
  _INTERFACE_VXStringsDestroy(lines);
}

static void ApplicationMessage(VXMessage* message, int32_t* handled) {
  *handled = message->Message == 0x100 && message->WParam == 'Q';
}

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) { info->Filter = pfEventHandler; }

static void Clicked(VXMenuItem* item) {
  _INTERFACE_EditorSetSelText(_INTERFACE_EditorWindowGetActiveEditor(_INTERFACE_TabGetActive()), "item ");
}

static void EnvironmentUpdated(void) {
  _INTERFACE_SubMenuEntryShortCut(_INTERFACE_SubMenuCreate(_INTERFACE_MainMenuGetHandle(0), Clicked), "Ctrl+Alt+K");
}

// It hears of its own change, too.
static void Changed(VXEditor* editor) {
  if (saved) _INTERFACE_EditorSetSelText(editor, "~");
}

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table) {
  table->Saved = Saved;
  table->Changed = Changed;
  table->EnvironmentUpdated = EnvironmentUpdated;
  table->ApplicationMessage = ApplicationMessage;
}
C
"$sources/build" witness.c --install
for sample in sample trim; do
  cp "$sources/$sample.c" .
  "$sources/build" $sample.c --install
done

scripts=${XDG_DATA_HOME:-$HOME/.local/share}/vexlor/scripts
mkdir -p "$scripts"
cat > "$scripts/asking.qzm" <<'Q'
dllimport("Plugin:witness") stdcall Note(number as int);
@global
INITIALIZE: { Note(7); return; }
Q

printf 'text \t\n' > a.txt  # one of them takes the blanks away
start "$program" a.txt
xdotool type --delay 20 'qa'
xdotool key --delay 100 ctrl+alt+k ctrl+s
until_so test -f heard
printf 'witness\r\n' | cmp - heard
printf 7 | cmp - noted
printf 'aitem text\n' | cmp - a.txt

# A change that causes the next one ends some time.
xdotool key --delay 100 b ctrl+s
until_so grep -q '~~~~~' a.txt
xdotool key --delay 100 alt+f x
wait $editor
