#include "editing/edit_commands.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/clipboard.h"
#include "editor/editor.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"

namespace vexlor {

EditCommands::EditCommands(Workbench& workbench) : workbench_(workbench), tabs_(workbench.tabs) {
  BindEditCommands();
  BindEditModes();
}

// A text field that has the focus keeps the edit commands to itself: it has keys and a menu of its own for them.
EditCommands::EditTarget EditCommands::FindEditTarget() const {
  QWidget* focus = QApplication::focusWidget() ? QApplication::focusWidget() : workbench_.panels.Window().focusWidget();
  if (qobject_cast<QMenuBar*>(focus)) focus = focusBeforeMenus_;
  auto* editor = dynamic_cast<TEditor*>(focus);
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  TMDIChild* window = document ? document->Window() : nullptr;
  return {editor, window && editor == window->ActiveEditor() ? window : nullptr};
}

void EditCommands::BindEditCommands() {
  connect(qApp, &QApplication::focusChanged, this, [this](QWidget* before, QWidget* now) {
    // The menu bar would have the keyboard when the user comes back from a dialog, and take no key any more.
    const bool leaves = qobject_cast<QMenuBar*>(before) && (!now || now->window() != before->window());
    if (leaves && focusBeforeMenus_) focusBeforeMenus_->setFocus();
    const bool inWindow = now && now->window() == &workbench_.panels.Window();
    if (inWindow && !qobject_cast<QMenuBar*>(now)) focusBeforeMenus_ = now;
  });

  // Changes of a document go through its window, so that its other panes keep their place.
  const auto bind = [this](const char* name, void (*execute)(TEditor & editor, TMDIChild * window),
                           bool (*enabled)(const TEditor& editor)) {
    workbench_.commands.Bind(
        name,
        [=, this] {
          if (const auto [editor, window] = FindEditTarget(); editor) execute(*editor, window);
        },
        [=, this](TAction& action) {
          const TEditor* editor = FindEditTarget().editor;
          action.SetEnabled(editor && enabled(*editor));
        });
  };
  const auto selected = [](const TEditor& editor) { return !editor.IsSelectionEmpty(); };
  const auto canDelete = [](const TEditor& editor) { return !editor.ReadOnly() && !editor.IsSelectionEmpty(); };
  const auto canPaste = [](const TEditor& editor) { return !editor.ReadOnly() && ClipboardMayHaveText(); };

  bind(
      "EditUndo1", [](TEditor& editor, TMDIChild* window) { window ? window->Undo() : editor.Undo(); },
      [](const TEditor& editor) { return !editor.ReadOnly() && editor.CanUndo(); });
  bind(
      "EditRedo1", [](TEditor& editor, TMDIChild* window) { window ? window->Redo() : editor.Redo(); },
      [](const TEditor& editor) { return !editor.ReadOnly() && editor.CanRedo(); });
  bind(
      "EditCut1",
      [](TEditor& editor, TMDIChild* window) { window ? window->CutToClipboard() : editor.CutToClipboard(); },
      canDelete);
  bind(
      "EditCopy1", [](TEditor& editor, TMDIChild*) { editor.CopyToClipboard(); }, selected);
  bind(
      "EditPaste1",
      [](TEditor& editor, TMDIChild* window) { window ? window->PasteFromClipboard() : editor.PasteFromClipboard(); },
      canPaste);
  bind(
      "EditBoxPaste1", [](TEditor& editor, TMDIChild* window) { window ? window->PasteBox() : editor.PasteBox(); },
      canPaste);
  bind(
      "EditDelete1",
      [](TEditor& editor, TMDIChild* window) { window ? window->SetSelText({}) : editor.SetSelText({}); }, canDelete);
  bind(
      "EditSelectAll1", [](TEditor& editor, TMDIChild*) { editor.SelectAll(); }, [](const TEditor&) { return true; });
}

void EditCommands::BindEditModes() {
  using State = std::function<bool(const TMDIChildWrapper& document)>;
  const auto bind = [this](const char* name, bool (EditCommands::*set)(bool on), State checked, State enabled = {}) {
    workbench_.commands.Bind(
        name, [=, this] { (this->*set)(!checked(*tabs_.CurrentDocument())); },
        [=, this](TAction& action) {
          const TMDIChildWrapper* document = tabs_.CurrentDocument();
          action.SetEnabled(document && (!enabled || enabled(*document)));
          action.SetChecked(document && checked(*document));
        });
  };
  const auto editorOf = [](const TMDIChildWrapper& document) {
    return document.Window() ? document.Window()->ActiveEditor() : nullptr;
  };
  const auto writable = [](const TMDIChildWrapper& document) { return !IsDocumentReadOnly(document); };

  bind("EditOverWrite1", &EditCommands::MenuEditSetOverwriteMode,
       [=](const TMDIChildWrapper& document) { return editorOf(document) && editorOf(document)->OverWrite(); });
  bind("EditReadOnly1", &EditCommands::MenuEditSetReadOnlyMode, IsDocumentReadOnly);
  bind("EditBoxSelection1", &EditCommands::MenuEditSetBoxSelectMode, [=](const TMDIChildWrapper& document) {
    const TEditor* editor = editorOf(document);
    return (editor ? editor->SelectionMode() : document.Startup().selectionMode) == smBox;
  });
  bind("EditWordWrap1", &EditCommands::MenuEditSetWordWrapMode, [=](const TMDIChildWrapper& document) {
    const TEditor* editor = editorOf(document);
    return editor ? editor->GetWordWrap() : document.Startup().wordWrap;
  });
  bind(
      "EditScratch1", &EditCommands::MenuEditSetScratchMode,
      [](const TMDIChildWrapper& document) { return document.IsScratch(); }, writable);

  const auto groupOf = [this] { return tabs_.CurrentDocument() ? tabs_.CurrentDocument()->Group() : nullptr; };
  workbench_.commands.Bind(
      "EditFloating1",
      [=, this] { groupOf()->SetFloating(*tabs_.CurrentDocument()->Window(), !groupOf()->Floating()); },
      [=, this](TAction& action) {
        const TMDIChildList* group = groupOf();
        // Without a selection nothing would be left to edit.
        action.SetEnabled(group && !group->TagJumpMode() && writable(*tabs_.CurrentDocument()) &&
                          (group->Floating() || GetDocumentSelLength(*tabs_.CurrentDocument()) > 0));
        action.SetChecked(group && group->Floating());
      });
  workbench_.commands.Bind(
      "EditToggleFont1", [this] { tabs_.SetBigFont(!tabs_.IsBigFont()); },
      [this](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(tabs_.IsBigFont());
      });
}

bool EditCommands::MenuEditSetOverwriteMode(bool on) {
  if (!workbench_.commands.CanRun("EditOverWrite1")) return false;
  TMDIChild& window = GetDocumentWindow(*tabs_.CurrentDocument());
  window.ActiveEditor()->SetOverWrite(on);
  window.UpdateStatusBar(false);
  return true;
}

bool EditCommands::MenuEditSetReadOnlyMode(bool on) {
  if (!workbench_.commands.CanRun("EditReadOnly1")) return false;
  TMDIChildWrapper& document = *tabs_.CurrentDocument();
  if (TMDIChild* window = document.Window()) {
    if (window->Group().TagJumpMode() || window->Group().Floating()) return true;
    window->ActiveEditor()->SetReadOnly(on);
    window->UpdateStatusBar(false);
  } else {
    document.Startup().readOnly = on;
  }
  return true;
}

bool EditCommands::MenuEditSetBoxSelectMode(bool on) {
  if (!workbench_.commands.CanRun("EditBoxSelection1")) return false;
  TMDIChildWrapper& document = *tabs_.CurrentDocument();
  const TEditorSelectionMode mode = on ? smBox : smLine;
  if (TMDIChild* window = document.Window()) {
    window->ActiveEditor()->SetSelectionMode(mode);
    window->UpdateStatusBar(false);
  } else {
    document.Startup().selectionMode = mode;
  }
  return true;
}

bool EditCommands::MenuEditSetWordWrapMode(bool on) {
  if (!workbench_.commands.CanRun("EditWordWrap1")) return false;
  TMDIChildWrapper& document = *tabs_.CurrentDocument();
  if (TMDIChild* window = document.Window()) {
    window->Group().SetWordWrap(on);
    window->UpdateStatusBar(false);
  } else {
    document.Startup().wordWrap = on;
  }
  return true;
}

bool EditCommands::MenuEditSetScratchMode(bool on) {
  if (!workbench_.commands.CanRun("EditScratch1")) return false;
  TMDIChildWrapper& document = *tabs_.CurrentDocument();
  document.SetScratch(on);
  TMDIChild* window = document.Window();
  if (!window) throw Exception(FromUnicode(u"アクティブにしてからやり直してください。"));
  if (!window->Group().GetModified()) window->Group().SetModified(true);
  window->UpdateStatusBar(true);
  return true;
}

}  // namespace vexlor
