// The options and modes of the current document. Options of a pane go to both panes of its window.

#include "editor/editor_options.h"
#include "documents/editor_props.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/text_converter.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Offers GetDefaultX, GetX and SetX. The default also answers while there is no window.
template <class Default, class Get, class Set>
void Option(const std::string& name, Default, Get, Set) {
  Script(("GetDefault" + name).c_str(), []() -> int32_t {
    return RunningProgram().documents ? static_cast<int32_t>(Default{}(*RunningProgram().documents)) : 0;
  });
  Script(("Get" + name).c_str(), []() -> int32_t {
    if (TMDIChild* const window = CurrentWindow()) return static_cast<int32_t>(Get{}(*window));
    return RunningProgram().documents ? static_cast<int32_t>(Default{}(*RunningProgram().documents)) : 0;
  });
  Script(("Set" + name).c_str(), [](int32_t value) {
    if (TMDIChild* const window = CurrentWindow()) Set{}(*window, value);
  });
}

template <auto member>
void CaretOption(const char* name) {
  Option(
      name, [](DocumentHost& host) { return (*host.editorProps.DefProp.Caret.*member).Get(); },
      [](TMDIChild& window) { return (window.ActiveEditor()->Caret().*member).Get(); },
      [](TMDIChild& window, int32_t value) {
        for (TEditor* pane : window.Panes()) pane->Caret().*member = value;
      });
}

template <auto member>
void MarkOption(const char* name) {
  Option(
      name, [](DocumentHost& host) { return (*host.editorProps.DefProp.Marks.*member)->Visible.Get(); },
      [](TMDIChild& window) { return (window.ActiveEditor()->Marks().*member)->Visible.Get(); },
      [](TMDIChild& window, int32_t value) {
        for (TEditor* pane : window.Panes()) (pane->Marks().*member)->Visible = value != 0;
      });
}

void AddOptions() {
  CaretOption<&TEditorCaret::TabSpaceCount>("TabSize");
  CaretOption<&TEditorCaret::TabIndent>("TabIndent");
  CaretOption<&TEditorCaret::SoftTab>("SoftTab");
  CaretOption<&TEditorCaret::FreeCaret>("FreeCaret");
  CaretOption<&TEditorCaret::KeepCaret>("KeepCaret");
  MarkOption<&TEditorMarks::RetMark>("CRLFVisible");
  MarkOption<&TEditorMarks::EofMark>("EOFVisible");
  Option(
      "AutoIndent", [](DocumentHost& host) { return host.editorProps.DefProp.Caret->AutoIndent.Get(); },
      [](TMDIChild& window) { return window.ActiveEditor()->Caret().AutoIndent.Get(); },
      [](TMDIChild& window, int32_t value) {
        for (TEditor* pane : window.Panes()) pane->Caret().AutoIndent = pane->Caret().BackSpaceUnIndent = value != 0;
      });
  Option(
      "IndentWidth", [](DocumentHost& host) { return host.environment.indentWidth; },
      [](TMDIChild& window) { return window.Group().indentWidth; },
      [](TMDIChild& window, int32_t value) { window.Group().indentWidth = value; });
  Option(
      "IndentUseTab", [](DocumentHost& host) { return host.environment.indentUseTab; },
      [](TMDIChild& window) { return window.Group().indentUseTab; },
      [](TMDIChild& window, int32_t value) { window.Group().indentUseTab = value != 0; });
  Option(
      "SaveTerminalSpaces",
      [](DocumentHost& host) { return EditorOptions(host.environmentConfig).SaveTerminalSpaces.Get(); },
      [](TMDIChild& window) { return !window.Group().trimTrailingSpaces; },
      [](TMDIChild& window, int32_t value) { window.Group().trimTrailingSpaces = value == 0; });
  Option(
      "TabVisible", [](DocumentHost& host) { return host.environment.displayTab; },
      [](TMDIChild& window) { return window.Group().TabVisible(); },
      [](TMDIChild& window, int32_t value) { window.Group().SetTabVisible(value != 0); });
  Option(
      "KanjiSpaceVisible", [](DocumentHost& host) { return host.environment.displayKanjiSpace; },
      [](TMDIChild& window) { return window.Group().KanjiSpaceVisible(); },
      [](TMDIChild& window, int32_t value) { window.Group().SetKanjiSpaceVisible(value != 0); });
}

bool GetReadOnly() {
  return CurrentDocument() && IsDocumentReadOnly(*CurrentDocument());
}

void ProtectText(bool on) {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return;
  TMDIChild* const window = document->Window();
  if (!window) {
    document->Startup().readOnly = on;
    return;
  }
  // Both modes rule over this themselves.
  if (window->Group().TagJumpMode() || window->Group().Floating()) return;
  if (window->ActiveEditor()->ReadOnly() == on) return;
  window->ActiveEditor()->SetReadOnly(on);
  window->UpdateStatusBar(true);
}

bool GetTagJumpMode() {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return false;
  return document->Window() ? document->Group()->TagJumpMode() : document->Startup().tagJumpMode;
}

void SetTagJumpMode(bool on) {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return;
  if (TMDIChild* const window = document->Window()) {
    window->Group().SetTagJumpMode(on);
    window->UpdateStatusBar(true);
  } else {
    document->Startup().tagJumpMode = on;
    if (on) document->Startup().readOnly = true;
  }
}

bool GetBoxSelectionMode() {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return false;
  return (CurrentEditor() ? CurrentEditor()->SelectionMode() : document->Startup().selectionMode) == smBox;
}

void SetBoxSelectionMode(bool box) {
  const TEditorSelectionMode mode = box ? smBox : smLine;
  if (TEditor* const editor = CurrentEditor()) {
    editor->SetSelectionMode(mode);
  } else if (CurrentDocument()) {
    CurrentDocument()->Startup().selectionMode = mode;
  }
}

void SetModified(bool modified) {
  if (!CurrentDocument()) return;
  TMDIChild* const window = CurrentWindow();
  if (!window) throw Exception(FromUnicode(u"アクティブにしてからやり直してください。"));
  if (window->Group().GetModified() == modified) return;
  window->Group().SetModified(modified);
  window->UpdateStatusBar(true);
}

bool GetCharCode(int32_t& code, int32_t& lineEnd) {
  const TMDIChildWrapper* const document = CurrentDocument();
  if (!document || !document->RecognizeCharCode()) return false;
  code = document->GetCharCode();
  lineEnd = document->GetReturnCode();
  return true;
}

bool SetCharCode(char code, char lineEnd) {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document || !document->RecognizeCharCode()) return false;
  const auto codeByte = static_cast<uint8_t>(code), lineByte = static_cast<uint8_t>(lineEnd);
  document->SetCharCode(codeByte);
  document->SetReturnCode(lineByte);
  RunningProgram().documents->forcedLoadCharCode = CharCodeToText(false, JConvert::JRPair(codeByte, lineByte));
  return true;
}

int32_t GetWindowState() {
  const TMDIChild* const window = CurrentWindow();
  if (!window) return 0;
  return window->isMinimized() ? 1 : window->isMaximized() ? 2 : 0;
}

void SetWindowState(char state) {
  TMDIChild* const window = CurrentWindow();
  if (!window) return;
  if (state == 0) window->showNormal();
  if (state == 1) window->showMinimized();
  if (state == 2) window->showMaximized();
}

}  // namespace

void AddEditorOptions() {
  AddOptions();
  Script<GetReadOnly>("GetReadOnly");
  Script<ProtectText>("SetReadOnly");
  Script("GetOverWrite", [] { return CurrentEditor() && CurrentEditor()->OverWrite(); });
  Script("SetOverWrite", [](bool on) {
    if (CurrentEditor()) CurrentEditor()->SetOverWrite(on);
  });
  Script("GetScratch", [] { return CurrentDocument() && CurrentDocument()->IsScratch(); });
  Script("SetScratch", [](bool on) {
    if (CurrentDocument()) CurrentDocument()->SetScratch(on);
  });
  Script("GetWordWrap", [] { return CurrentEditor() && CurrentEditor()->GetWordWrap(); });
  Script("SetWordWrap", [](bool on) {
    if (CurrentEditor()) CurrentEditor()->SetWordWrap(on);
  });
  Script<GetBoxSelectionMode>("GetBoxSelectionMode");
  Script<SetBoxSelectionMode>("SetBoxSelectionMode");
  Script<GetTagJumpMode>("GetTagJumpMode");
  Script<SetTagJumpMode>("SetTagJumpMode");
  Script("GetModified", [] { return CurrentWindow() && CurrentWindow()->GetModified(); });
  Script<SetModified>("SetModified");
  Script<GetWindowState>("MDIGetWindowState");
  Script<SetWindowState>("MDISetWindowState");
  Script("BeginUpdateEditor", [] {
    if (CurrentEditor()) CurrentEditor()->Lines().BeginUpdate();
  });
  Script("EndUpdateEditor", [] {
    if (CurrentEditor()) CurrentEditor()->Lines().EndUpdate();
  });
  Script("UpdateEditor", [] {
    if (!CurrentWindow()) return;
    CurrentEditor()->Invalidate();
    CurrentWindow()->UpdateStatusBar(true);
  });
  Script("SetFocusToEditor", [] {
    if (CurrentEditor()) CurrentEditor()->setFocus();
  });
  Script("GetCharCodeEnabled", [] { return CurrentDocument() && CurrentDocument()->RecognizeCharCode(); });
  Script<GetCharCode>("GetCharCode");
  Script<SetCharCode>("SetCharCode");
}

}  // namespace vexlor
