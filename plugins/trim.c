/*
 * A plug-in that edits. It takes the blanks at the ends of lines away while a file is saved, and brings a command that
 * does it at once, with a key and a button. Try it:
 *
 *     ./build trim.c --install     and start the editor
 */
#include <string.h>

#include "vexlor_plugin.h"

/* The text is changed where it stands; the editor sees one change, which can be undone. */
static void Trim(VXDocument* document) {
  VXEditor* editor;
  VXStrings* lines = _INTERFACE_EditorWindowGetLines(document);
  int32_t i, row, column;
  if (!_INTERFACE_EditorWindowGetActivated(document) || _INTERFACE_EditorWindowGetReadOnly(document)) return;
  editor = _INTERFACE_EditorWindowGetActiveEditor(document);
  row = _INTERFACE_EditorGetRow(editor);
  column = _INTERFACE_EditorGetCol(editor);
  _INTERFACE_EditorBeginUpdate(editor);
  for (i = 0; i < _INTERFACE_VXStringsGetCount(lines); ++i) {
    /* The editor's text; it is valid only until it gives others. */
    const char* line = _INTERFACE_VXStringsGetStringsCStr(lines, i);
    size_t length = strlen(line);
    while (length > 0 && (line[length - 1] == ' ' || line[length - 1] == '\t')) --length;
    if (line[length]) {
      /* A length of 0 would stand for the whole text. */
      VXString* trimmed = _INTERFACE_VXStringCreate(length ? line : "", (int32_t)length);
      _INTERFACE_VXStringsSetStrings(lines, i, trimmed);
      _INTERFACE_VXStringDestroy(trimmed);
    }
  }
  _INTERFACE_EditorSetRow(editor, row);
  _INTERFACE_EditorSetCol(editor, column);
  _INTERFACE_EditorEndUpdate(editor);
}

/* ---- The command ---- */

static void Execute(VXAction* action) {
  Trim(_INTERFACE_TabGetActive());
}

/* Called whenever the command is about to be shown or run. */
static void Update(VXAction* action) {
  _INTERFACE_ActionSetEnabled(action, _INTERFACE_TabGetCount() > 0);
}

/* The settings have arranged the tool bar. */
static void EnvironmentUpdated(void) {
  _INTERFACE_ToolBarAddMenuTag("SampleTrim");
}

/* ---- What the editor asks at the start ---- */

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  if (version != PluginInfoVersion) return;
  info->Filter = pfEventHandler;
  info->Caption = "行末の空白";
  info->Version = "1.0";
  info->Description = "保存時に行末の空白を取り除きます。";
}

void _CALLBACK_PluginAllEntried(void) {
  VXAction* action = _INTERFACE_ActionCreate("SampleTrim");
  _INTERFACE_ActionEntryCaption(action, "行末の空白を取り除く");
  _INTERFACE_ActionEntryShortCut(action, "Shift+Ctrl+Alt+T");
  _INTERFACE_ActionEntryUpdateProc(action, Update);
  _INTERFACE_ActionEntryExecuteProc(action, Execute);
}

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table) {
  if (version != PluginEventTableVersion) return;
  table->Saving = Trim;
  table->EnvironmentUpdated = EnvironmentUpdated;
}
