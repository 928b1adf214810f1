/*
 * Ties the diagram window to the rest of the workbench: commands, picking, the to-do window,
 * settings and the project's life. The window is made on first need by Made() and brought up by
 * Show(), so handlers that merely react to it first check that it exists. Closing the project
 * gives the window up, and the next use makes a new one. Marking a place in a document writes a
 * new ID into the text and creates a box with that same ID.
 */
#include "diagram/diagram.h"

#include "diagram/diagram_window.h"
#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/project_file.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/text_helpers.h"
#include "picking/picking_panel.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

Diagram::Diagram(Workbench& workbench, PickingPanel& picking, TodoWindow& todo)
    : workbench_(workbench), picking_(picking), todo_(todo) {
  // From the diagram the same key leads back to the text.
  workbench.commands.BindWhen("WindowProjectDiagram1", [this] {
    if (form_ && form_->isActiveWindow())
      workbench_.panels.SetFocusToMainWindow(true);
    else
      Show();
  });
  workbench.commands.BindWhen(
      "InsertChartObject1", [this] { InsertChartObject(); },
      [this] {
        // InsertChartObject relies on these conditions and uses the current document without a
        // check of its own.
        const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
        return document && document->Window() && !IsDocumentReadOnly(*document) &&
               !CommentsOf(document->GetFountain()).empty();
      });
  picking.OnFindPicking.push_back([this] {
    if (!form_ || !form_->isActiveWindow()) return false;
    form_->ShowPickingFilter();
    return true;
  });

  workbench.commands.BindWhen(
      "CursorWordUuidPicking1",
      [this] { GetDocumentWindow(*workbench_.tabs.CurrentDocument()).PickWordAtCursor(PickingList::Diagram); },
      [this] { return workbench_.tabs.CurrentDocument() && workbench_.tabs.CurrentDocument()->Window(); });
  picking.OnPickInDiagram = [this](const std::string& word) {
    Show().ShowPickingFilter(&word);
    return true;
  };
  todo.OnMarkChart = [this](TMDIChildWrapper& document, const std::string& heading) {
    MarkCaret(document, heading, true);
  };

  workbench.settings.OnApply([this] {
    if (form_) form_->ApplyDiagramOptions();
  });
  workbench.project.OnClosing([this] {
    Close();
    return true;
  });
  // Read anew at each call, so a changed option counts at the next save or load.
  const auto keeps = [this]() -> bool { return AutoSaveOptions(workbench_.settings.Environment()).ProjectDiagram; };
  workbench.project.desktopFile.OnSaving([this, keeps] {
    TORVConfigElement& desktop = *workbench_.project.Desktop().Top();
    // Whether the window is visible is stored even when its state isn't to be kept.
    if (TORVConfigElement* layout = desktop.GetChildByCaption("Desktop"))
      Store(*layout, DesktopLayout::DiagramVisible.name, form_ && form_->isVisible(), false);
    // Without the option the stored state is dropped. With it, but with no window made, the stored
    // state stays as it is.
    if (!keeps())
      desktop.RemoveChild("Diagram");
    else if (form_)
      form_->SaveWindowState();
  });
  workbench.project.OnReady([this, keeps] {
    const TORVConfigElement* layout = workbench_.project.Desktop().GetElement("Desktop");
    if (!layout || !keeps() || !DesktopLayout::DiagramVisible(*layout)) return;
    // The focus goes back to the main window, so a restored diagram doesn't hold it after loading.
    Made().Open(false);
    workbench_.panels.SetFocusToMainWindow(true);
  });
}

Diagram::~Diagram() {
  // These handlers hold a pointer to this object, so they must not outlive it.
  picking_.OnPickInDiagram = {};
  todo_.OnMarkChart = {};
  // Windows whose deferred deletion hasn't come yet. The pointers to those already deleted have
  // become null, and deleting null does nothing.
  for (const QPointer<QWidget>& window : closed_) delete window;
}

TDiagramForm& Diagram::Made() {
  if (!form_) form_ = std::make_unique<TDiagramForm>(workbench_, todo_);
  return *form_;
}

TDiagramForm& Diagram::Show() {
  Made().Open();
  return *form_;
}

// Takes IDs separated by line feeds and returns those on the active sheet, each with a line feed
// after it. May make the window, but doesn't show it.
QByteArray Diagram::KnownChartIds(const QByteArray& ids) {
  QByteArray known;
  for (const QByteArray& id : ids.split('\n'))
    if (!id.isEmpty() && Made().GetActiveSheet()->HasChartId(id.toStdString())) known += id + '\n';
  return known;
}

QByteArray Diagram::TakeObjects(const QByteArray& stream) {
  try {
    // Before Show(), so that a refused stream doesn't bring the window up. The caller gets the
    // error's message as UTF-8 in place of Accepted.
    Made().TakeObjects({stream.constData(), static_cast<std::size_t>(stream.size())});
    Show();
    return TDiagramForm::Accepted;
  } catch (const Exception& error) {
    return QByteArray::fromStdString(ToUtf8(error.Message()));
  }
}

// A key pressed in this window may have opened the other project, so the window is deleted only when that key has been
// handled.
void Diagram::Close() {
  if (!form_) return;
  form_->CloseDiagram();
  // Drops the entries of windows deleted since. Releasing form_ then leaves it empty, while the
  // list still lets the destructor reach the window.
  std::erase(closed_, nullptr);
  closed_.emplace_back(form_.release())->deleteLater();
}

void Diagram::InsertChartObject() {
  TMDIChildWrapper& document = *workbench_.tabs.CurrentDocument();
  std::string caption = Trim(GetDocumentEditor(document).GetSelText());
  // Only the first line is used: "abc", a line break and "def" give "abc". Without a carriage
  // return, find() yields npos and the length stays.
  caption.resize(std::min(caption.find('\r'), caption.size()));
  MarkCaret(document, caption, false);
}

void Diagram::MarkCaret(TMDIChildWrapper& document, const std::string& caption, bool aboveLine) {
  // The ID is written as a comment, so a document without a comment notation gets a beep and no
  // box.
  if (CommentsOf(document.GetFountain()).empty()) return QApplication::beep();
  const std::string id = NewGuidText();
  BoxActions::InsertChartId(GetDocumentWindow(document), caption.empty() ? id : id + " " + caption, aboveLine);
  TDiagramForm& form = Show();
  form.GetActiveSheet()->ClearSelected();
  TChartObject* box = form.CreateUnitJumpObject(document, id);
  // Sizing comes after the caption, since the box is fitted to it. Without a caption the box stays
  // as it was created.
  if (!caption.empty()) {
    box->SetCaption(caption);
    box->AutoSizing(true, true, false);
  }
  form.UpdateScreen(true, true);
}

}  // namespace vexlor
