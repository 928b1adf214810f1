// The options and modes of editors. Options of a pane go to both panes of its window.

#include "editor/editor_options.h"

#include "documents/editor_props.h"
#include "editor/settings_set.h"
#include "foundation/text_converter.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// One option: what new documents begin with, and what an editor has.
template <auto member>
struct CaretOption {
  // The star in front binds more tightly than .*, so it follows Caret first, and the member is
  // then taken from what that points to.
  static int32_t Default(DocumentHost& host) { return (*host.editorProps.DefProp.Caret.*member).Get(); }
  static int32_t Get(TEditor& editor) { return (editor.Caret().*member).Get(); }
  static void Set(TEditor& editor, int32_t value) {
    // Both panes get the value, so it doesn't matter which of them Get is asked about later.
    for (TEditor* pane : WindowOf(editor).Panes()) pane->Caret().*member = value;
  }
};

// Default and Get are inherited; only Set is hidden by one that moves BackSpaceUnIndent along with
// AutoIndent. As these are static functions, the table has to name this type and not its base, or
// the second field would stay behind.
struct AutoIndent : CaretOption<&TEditorCaret::AutoIndent> {
  static void Set(TEditor& editor, int32_t value) {
    for (TEditor* pane : WindowOf(editor).Panes())
      pane->Caret().AutoIndent = pane->Caret().BackSpaceUnIndent = value != 0;
  }
};

// Like CaretOption, but the member leads to a mark through a pointer, and the option is that
// mark's Visible. Numbers other than 0 all switch it on.
template <auto member>
struct MarkOption {
  static int32_t Default(DocumentHost& host) { return (*host.editorProps.DefProp.Marks.*member)->Visible.Get(); }
  static int32_t Get(TEditor& editor) { return (editor.Marks().*member)->Visible.Get(); }
  static void Set(TEditor& editor, int32_t value) {
    for (TEditor* pane : WindowOf(editor).Panes()) (pane->Marks().*member)->Visible = value != 0;
  }
};

// Kept once in the group of the window, so there is no loop over panes as in CaretOption.
struct IndentWidth {
  static int32_t Default(DocumentHost& host) { return host.environment.indentWidth; }
  static int32_t Get(TEditor& editor) { return WindowOf(editor).Group().indentWidth; }
  // Returns the width that was really stored, which may differ from the one asked for: 0 becomes 1
  // and 5000 becomes 1000.
  static int32_t Set(TEditor& editor, int32_t value) {
    return WindowOf(editor).Group().indentWidth = std::clamp(value, 1, 1000);  // as in the settings
  }
};

struct IndentUseTab {
  static int32_t Default(DocumentHost& host) { return host.environment.indentUseTab; }
  static int32_t Get(TEditor& editor) { return WindowOf(editor).Group().indentUseTab; }
  // Reduces the value to yes or no before storing it, so 5 is kept and returned as 1.
  static int32_t Set(TEditor& editor, int32_t value) { return WindowOf(editor).Group().indentUseTab = value != 0; }
};

struct SaveTerminalSpaces {
  // Read from the configuration at each call, whereas the other defaults come from the environment
  // or from DefProp.
  static int32_t Default(DocumentHost& host) { return EditorOptions(host.environmentConfig).SaveTerminalSpaces.Get(); }
  // The group stores the opposite, whether to trim, so the value is turned round here and again in
  // Set: an option of 1 is a trimTrailingSpaces of false.
  static int32_t Get(TEditor& editor) { return !WindowOf(editor).Group().trimTrailingSpaces; }
  static int32_t Set(TEditor& editor, int32_t value) {
    return WindowOf(editor).Group().trimTrailingSpaces = value == 0;
  }
};

struct TabVisible {
  static int32_t Default(DocumentHost& host) { return host.environment.displayTab; }
  static int32_t Get(TEditor& editor) { return WindowOf(editor).Group().TabVisible(); }
  static void Set(TEditor& editor, int32_t value) { WindowOf(editor).Group().SetTabVisible(value != 0); }
};

struct KanjiSpaceVisible {
  static int32_t Default(DocumentHost& host) { return host.environment.displayKanjiSpace; }
  static int32_t Get(TEditor& editor) { return WindowOf(editor).Group().KanjiSpaceVisible(); }
  static void Set(TEditor& editor, int32_t value) { WindowOf(editor).Group().SetKanjiSpaceVisible(value != 0); }
};

// The table of all options: each row pairs the name to offer with the type that supplies Default,
// Get and Set. It is expanded once with EXPORT_OPTION and once with OFFER_OPTION, so one new row
// is enough for an option to appear everywhere. The row SoftTab, for example, yields
// EditorGetDefaultSoftTab, EditorGetSoftTab and EditorSetSoftTab for plug-ins, and
// GetDefaultSoftTab, GetSoftTab and SetSoftTab for scripts.
#define OPTION_NAMES(ONE)                                 \
  ONE(TabSize, CaretOption<&TEditorCaret::TabSpaceCount>) \
  ONE(IndentWidth, IndentWidth)                           \
  ONE(TabIndent, CaretOption<&TEditorCaret::TabIndent>)   \
  ONE(IndentUseTab, IndentUseTab)                         \
  ONE(SoftTab, CaretOption<&TEditorCaret::SoftTab>)       \
  ONE(AutoIndent, AutoIndent)                             \
  ONE(FreeCaret, CaretOption<&TEditorCaret::FreeCaret>)   \
  ONE(KeepCaret, CaretOption<&TEditorCaret::KeepCaret>)   \
  ONE(SaveTerminalSpaces, SaveTerminalSpaces)             \
  ONE(TabVisible, TabVisible)                             \
  ONE(CRLFVisible, MarkOption<&TEditorMarks::RetMark>)    \
  ONE(KanjiSpaceVisible, KanjiSpaceVisible)               \
  ONE(EOFVisible, MarkOption<&TEditorMarks::EofMark>)

// Gives 0 as long as the program has no documents object to take defaults from.
template <class Option>
int32_t Default() {
  return RunningProgram().documents ? Option::Default(*RunningProgram().documents) : 0;
}

// For scripts; while there is no window they get the default.
template <class Option>
int32_t Current() {
  return CurrentEditor() ? Option::Get(*CurrentEditor()) : Default<Option>();
}

// Without an editor the value is dropped, not kept for later; Current goes on giving the default.
template <class Option>
void SetCurrent(int32_t value) {
  if (CurrentEditor()) Option::Set(*CurrentEditor(), value);
}

bool GetOverWrite(TEditor& editor) {
  return editor.OverWrite();
}

void SetOverWrite(TEditor& editor, bool on) {
  // Saves refreshing the status bar when nothing changes.
  if (editor.OverWrite() == on) return;
  editor.SetOverWrite(on);
  WindowOf(editor).UpdateStatusBar(true);
}

bool GetWordWrap(TEditor& editor) {
  return editor.GetWordWrap();
}

// Set for the whole group, though GetWordWrap asks the single editor.
void SetWordWrap(TEditor& editor, bool on) {
  WindowOf(editor).Group().SetWordWrap(on);
}

bool GetModified(TEditor& editor) {
  return WindowOf(editor).GetModified();
}

void SetModified(TEditor& editor, bool modified) {
  TMDIChild& window = WindowOf(editor);
  // Compares with the state of the group, since that is what gets changed in the next step.
  if (window.Group().GetModified() == modified) return;
  window.Group().SetModified(modified);
  window.UpdateStatusBar(true);
}

// 0 is normal, 1 minimized, 2 maximized, the same numbers that SetWindowState takes. Minimized is
// asked first, so a window that is both counts as 1.
int32_t GetWindowState(TEditor& editor) {
  const TMDIChild& window = WindowOf(editor);
  return window.isMinimized() ? 1 : window.isMaximized() ? 2 : 0;
}

// Numbers other than 0, 1 and 2 do nothing.
void SetWindowState(TEditor& editor, char state) {
  TMDIChild& window = WindowOf(editor);
  if (state == 0) window.showNormal();
  if (state == 1) window.showMinimized();
  if (state == 2) window.showMaximized();
}

// The editor only fits the signature to the table; the answer comes from the tabs of the workbench
// and is the same for all editors.
bool GetSingleDisplay(TEditor&) {
  return Needed(RunningProgram().workbench).tabs.IsSingleDisplay();
}

void Update(TEditor& editor) {
  editor.Invalidate();
  WindowOf(editor).UpdateStatusBar(true);
}

// Modes other than smBox all read as false, while SetBoxSelection with false chooses smLine.
bool GetBoxSelection(TEditor& editor) {
  return editor.SelectionMode() == smBox;
}

void SetBoxSelection(TEditor& editor, bool box) {
  editor.SetSelectionMode(box ? smBox : smLine);
}

// What a document knows before it has a window.

bool GetCurrentBoxSelection() {
  // The editor goes first, since the startup values only count while there is no window. With
  // neither editor nor document the answer is false.
  if (CurrentEditor()) return GetBoxSelection(*CurrentEditor());
  return CurrentDocument() && CurrentDocument()->Startup().selectionMode == smBox;
}

void SetCurrentBoxSelection(bool box) {
  // Writes to the same place from which GetCurrentBoxSelection reads; with neither editor nor
  // document nothing happens.
  if (CurrentEditor())
    SetBoxSelection(*CurrentEditor(), box);
  else if (CurrentDocument())
    CurrentDocument()->Startup().selectionMode = box ? smBox : smLine;
}

// Three cases: without a document nothing happens, a document without an editor throws and asks
// the user to activate it first, and otherwise the editor's window is changed. The document has to
// be tested first, or the exception would also come when nothing is open at all.
void SetCurrentModified(bool modified) {
  if (!CurrentDocument()) return;
  if (!CurrentEditor()) throw Exception(FromUnicode(u"アクティブにしてからやり直してください。"));
  SetModified(*CurrentEditor(), modified);
}

// Activated means here that the window exists, not that it is in front.
bool GetActivated(TMDIChildWrapper& document) {
  return document.Window() != nullptr;
}

void Activate(TMDIChildWrapper& document) {
  document.Activate();
}

std::string GetFileName(TMDIChildWrapper& document) {
  return GetDocumentFileName(document);
}

bool GetScratch(TMDIChildWrapper& document) {
  return document.IsScratch();
}

void SetScratch(TMDIChildWrapper& document, bool on) {
  document.SetScratch(on);
}

// Refuses with false on read-only documents and changes nothing. Scripts are given plain
// SetScratch instead, which doesn't ask, so the two ways differ there.
bool SetScratchUnlessReadOnly(TMDIChildWrapper& document, bool on) {
  if (IsDocumentReadOnly(document)) return false;
  document.SetScratch(on);
  return true;
}

bool GetReadOnly(TMDIChildWrapper& document) {
  return IsDocumentReadOnly(document);
}

// Before there is a window the wish is only noted in Startup. Afterwards it goes to the active
// editor, unless the group is in tag jump mode or floating; then the call returns without any
// error.
void ProtectText(TMDIChildWrapper& document, bool on) {
  TMDIChild* const window = document.Window();
  if (!window) {
    document.Startup().readOnly = on;
    return;
  }
  // Both modes rule over this themselves.
  if (window->Group().TagJumpMode() || window->Group().Floating()) return;
  if (window->ActiveEditor()->ReadOnly() == on) return;
  window->ActiveEditor()->SetReadOnly(on);
  window->UpdateStatusBar(true);
}

// The group is only asked when there is a window; until then the startup values answer.
bool GetTagJumpMode(TMDIChildWrapper& document) {
  return document.Window() ? document.Group()->TagJumpMode() : document.Startup().tagJumpMode;
}

void SetTagJumpMode(TMDIChildWrapper& document, bool on) {
  if (TMDIChild* const window = document.Window()) {
    window->Group().SetTagJumpMode(on);
    window->UpdateStatusBar(true);
  } else {
    document.Startup().tagJumpMode = on;
    // Switching the mode on makes the document read-only as well. Switching it off leaves readOnly
    // alone: on and then off ends with tagJumpMode false and readOnly true.
    if (on) document.Startup().readOnly = true;
  }
}

// On false neither code nor lineEnd is written, so callers must look at the result first.
bool GetCharCode(TMDIChildWrapper& document, int32_t& code, int32_t& lineEnd) {
  if (!document.RecognizeCharCode()) return false;
  code = document.GetCharCode();
  lineEnd = document.GetReturnCode();
  return true;
}

// False means that the document has no character code to set; numbers out of range throw. Both are
// checked before either is stored, so after an exception the document still has its old pair.
bool SetCharCode(TMDIChildWrapper& document, char code, char lineEnd) {
  if (!document.RecognizeCharCode()) return false;
  // A char may be signed: through uint8_t a -1 becomes 255, so no line end can pass the upper
  // bound below as a negative number.
  const auto number = static_cast<uint8_t>(code), end = static_cast<uint8_t>(lineEnd);
  // The text could not be saved any more.
  if (!JConvert::IsCharCode(number) || end > JConvert::JRI_LF)
    throw ERangeError(FromUnicode(u"文字コードか改行コードの番号が範囲を超えています。"));
  document.SetCharCode(number);
  document.SetReturnCode(end);
  if (document.Window()) document.Window()->UpdateStatusBar(true);
  return true;
}

// In the event of a file that is being loaded this says how to read it.
bool SetCurrentCharCode(char code, char lineEnd) {
  // SetCharCode comes first: if it refuses or throws, forcedLoadCharCode keeps its value.
  if (!CurrentDocument() || !SetCharCode(*CurrentDocument(), code, lineEnd)) return false;
  RunningProgram().documents->forcedLoadCharCode =
      CharCodeToText(false, JConvert::JRPair(static_cast<uint8_t>(code), static_cast<uint8_t>(lineEnd)));
  return true;
}

// The same question with which GetCharCode and SetCharCode begin, so false here means that both
// would refuse.
bool GetCharCodeEnabled(TMDIChildWrapper& document) {
  return document.RecognizeCharCode();
}

}  // namespace

// Names for plug-ins and scripts alike, expanded for both. The first name is the one offered, the
// second the function above; they may differ, as with GetSDIMode and GetSingleDisplay.
#define MODE_NAMES(ONE)             \
  ONE(GetOverWrite, GetOverWrite)   \
  ONE(SetOverWrite, SetOverWrite)   \
  ONE(GetWordWrap, GetWordWrap)     \
  ONE(SetWordWrap, SetWordWrap)     \
  ONE(GetModified, GetModified)     \
  ONE(GetSDIMode, GetSingleDisplay) \
  ONE(MDIGetWindowState, GetWindowState)

// Kept out of the scripts' expansion because scripts have their own versions: SetCurrentModified
// and the two functions for the current box selection also cope with a missing window, and Update
// is called UpdateEditor there.
#define PLUGIN_MODE_NAMES(ONE)              \
  ONE(SetModified, SetModified)             \
  ONE(GetBoxSelectionMode, GetBoxSelection) \
  ONE(SetBoxSelectionMode, SetBoxSelection) \
  ONE(Update, Update)

// Functions that take a document rather than an editor, so they also work before it has a window.
// SetReadOnly is ProtectText.
#define DOCUMENT_NAMES(ONE)           \
  ONE(GetScratch, GetScratch)         \
  ONE(GetReadOnly, GetReadOnly)       \
  ONE(SetReadOnly, ProtectText)       \
  ONE(GetTagJumpMode, GetTagJumpMode) \
  ONE(SetTagJumpMode, SetTagJumpMode) \
  ONE(GetCharCode, GetCharCode)

// For plug-ins only. Under the names SetScratch and SetCharCode scripts get SetScratch and
// SetCurrentCharCode, which behave differently.
#define PLUGIN_DOCUMENT_NAMES(ONE)          \
  ONE(GetActivated, GetActivated)           \
  ONE(Activate, Activate)                   \
  ONE(GetFileName, GetFileName)             \
  ONE(SetScratch, SetScratchUnlessReadOnly) \
  ONE(SetCharCode, SetCharCode)

#define EXPORT_OPTION(name, Option)                        \
  PLUGIN_FUNCTION(EditorGetDefault##name, Default<Option>) \
  PLUGIN_FUNCTION(EditorGet##name, Option::Get)            \
  PLUGIN_FUNCTION(EditorSet##name, Option::Set)
// Plug-ins pass the editor themselves and get Option::Get and Option::Set directly; scripts pass
// none and go through Current and SetCurrent.
#define OFFER_OPTION(name, Option)                            \
  INTERFACE_FUNCTION(EditorGetDefault##name, Default<Option>) \
  INTERFACE_FUNCTION(EditorGet##name, Option::Get)            \
  INTERFACE_FUNCTION(EditorSet##name, Option::Set)            \
  SCRIPT_FUNCTION(GetDefault##name, Default<Option>)          \
  SCRIPT_FUNCTION(Get##name, Current<Option>)                 \
  SCRIPT_FUNCTION(Set##name, SetCurrent<Option>)

OPTION_NAMES(EXPORT_OPTION)
MODE_NAMES(EDITOR_FUNCTION)
PLUGIN_MODE_NAMES(EDITOR_FUNCTION)
DOCUMENT_NAMES(DOCUMENT_FUNCTION)
PLUGIN_DOCUMENT_NAMES(DOCUMENT_FUNCTION)

void AddEditorOptions() {
  OPTION_NAMES(OFFER_OPTION)
  MODE_NAMES(EDITOR_INTERFACE)
  PLUGIN_MODE_NAMES(EDITOR_INTERFACE)
  DOCUMENT_NAMES(DOCUMENT_INTERFACE)
  PLUGIN_DOCUMENT_NAMES(DOCUMENT_INTERFACE)
  MODE_NAMES(CURRENT_EDITOR_FUNCTION)
  DOCUMENT_NAMES(CURRENT_EDITOR_FUNCTION)
  CURRENT_EDITOR_FUNCTION(MDISetWindowState, SetWindowState)
  CURRENT_EDITOR_FUNCTION(UpdateEditor, Update)
  CURRENT_EDITOR_FUNCTION(SetScratch, SetScratch)
  CURRENT_EDITOR_FUNCTION(GetCharCodeEnabled, GetCharCodeEnabled)
  SCRIPT_FUNCTION(GetBoxSelectionMode, GetCurrentBoxSelection)
  SCRIPT_FUNCTION(SetBoxSelectionMode, SetCurrentBoxSelection)
  SCRIPT_FUNCTION(SetModified, SetCurrentModified)
  SCRIPT_FUNCTION(SetCharCode, SetCurrentCharCode)
  Script("SetFocusToEditor", [] {
    if (CurrentEditor()) CurrentEditor()->setFocus();
  });
}

}  // namespace vexlor
