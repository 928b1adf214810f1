/*
 * Brings files into tabs, whether they come from the dialog, a list of names or a name relative to
 * the project's folder. These paths share TabOpenFile, which goes to a tab that is already open or
 * else loads the file into a new one. Lists are opened without activating each new tab, and only
 * the last document reached is activated at the end. Dropped files take another way, through
 * ProcessCommandLine.
 */
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/main_window.h"

namespace vexlor {

// Null means that the file is missing or could not be loaded, and that the user has been told.
// With `activate` false a new tab is not moved either; placing it is left to the caller.
TMDIChildWrapper* TVexlorMainForm::TabOpenFile(const std::string& fileName, bool activate, bool windowFirst) {
  if (TMDIChildWrapper* open = tabs_->FindDocumentByName(fileName, false, true)) {
    tabs_->ActivateDocument(tabs_->IndexOf(open));
    return open;
  }
  if (!FileExists(fileName)) {
    ShowMessageBox(FromUnicode(u"『") + fileName + FromUnicode(u"』 は、存在しません。"), "Vexlor", MB_OK);
    return nullptr;
  }
  // Read before the document is created, so that the new tab doesn't count in either value.
  int place = newTabAtEnd_ ? tabs_->Count() : tabs_->ActiveIndex() + 1;
  auto* document = new TMDIChildWrapper(*host_, tabs_->IsSingleDisplay());
  try {
    if (windowFirst) {
      SetDocumentFileName(*document, fileName);
      document->Activate();
    }
    document->Load(fileName);
  } catch (const Exception& error) {
    // An empty tab under the file's name would destroy the file when it is saved.
    tabs_->CloseDocument(document);
    ShowExceptionMessage(error.Message());
    return nullptr;
  }
  tabs_->UpdateDocumentTab(document);
  if (activate) {
    tabs_->MoveTab(tabs_->IndexOf(document), std::min(place, tabs_->Count() - 1), false);
    tabs_->ActivateDocument(tabs_->IndexOf(document));
  }
  return document;
}

TMDIChildWrapper* TVexlorMainForm::TabNewFile(const std::string& name, int index, const std::string& text,
                                              bool activate) {
  // A negative index asks for the usual place: the end, or right after the active tab.
  if (index < 0) index = newTabAtEnd_ ? tabs_->Count() : tabs_->ActiveIndex() + 1;
  auto* document = new TMDIChildWrapper(*host_, tabs_->IsSingleDisplay());
  document->NewFile(name, activate, text);
  tabs_->UpdateDocumentTab(document);
  tabs_->MoveTab(tabs_->IndexOf(document), std::min(index, tabs_->Count() - 1), false);
  if (activate) tabs_->ActivateDocument(tabs_->IndexOf(document));
  return document;
}

// Returns how many names led to a document, so a name given twice counts twice. `insertIndex`
// advances only for newly opened files that are placed here: starting at 3 with a, b and c, where
// b is already open, a goes to 3, c to 4, and the caller gets 5 back.
int TVexlorMainForm::OpenFileList(const std::vector<std::string>& names, int& insertIndex) {
  std::vector<TMDIChildWrapper*> reached;
  tabs_->BeginUpdate();
  tabs_->BeginWindowUpdate();
  for (const std::string& name : names) {
    TMDIChildWrapper* document = tabs_->FindDocumentByName(name, false, true);
    if (!document && (document = TabOpenFile(name, false)) && !newTabAtEnd_)
      tabs_->MoveTab(tabs_->IndexOf(document), std::min(insertIndex++, tabs_->Count() - 1), false);
    if (document) reached.push_back(document);
  }
  tabs_->EndWindowUpdate();
  tabs_->EndUpdate();
  if (reached.empty()) return 0;
  tabs_->ActivateDocument(tabs_->IndexOf(reached.back()));
  // With a, b and c reached, c is active and b becomes the previous tab. This follows the
  // activation so that it has the last word.
  if (reached.size() > 1) tabs_->SetOldActiveIndex(tabs_->IndexOf(reached[reached.size() - 2]));
  SetFocusToMainWindow(true);
  return static_cast<int>(reached.size());
}

bool TVexlorMainForm::MenuFileOpen() {
  TMDIChildWrapper* current = tabs_->CurrentDocument();
  QString folder = current ? ToUnicode(ExtractFileDir(GetDocumentFileName(*current))) : QString();
  std::vector<std::string> names;
  for (const QString& name : QFileDialog::getOpenFileNames(this, QStringLiteral("ファイルを開く"), folder))
    names.push_back(FromUnicode(name));
  int index = tabs_->ActiveIndex() + 1;
  // True only when every chosen file was reached; a cancelled dialog gives no names and so false.
  return !names.empty() && OpenFileList(names, index) == static_cast<int>(names.size());
}

TMDIChildWrapper* TVexlorMainForm::OpenFileOnSourcePath(const std::string& relativeName) {
  // Without a project the name would be looked up in the working directory, hence the check for an
  // empty folder. The parts are joined as they are, so Folder() has to end with a separator.
  if (std::string path = Folder() + relativeName; !Folder().empty() && FileExists(path)) return TabOpenFile(path, true);
  TMDIChildWrapper* open = tabs_->FindDocumentByName(relativeName);
  if (open) tabs_->ActivateDocument(tabs_->IndexOf(open));
  return open;
}

void TVexlorMainForm::dragEnterEvent(QDragEnterEvent* event) {
  if (event->mimeData()->hasUrls()) event->acceptProposedAction();
}

void TVexlorMainForm::dropEvent(QDropEvent* event) {
  std::vector<std::string> names;
  for (const QUrl& url : event->mimeData()->urls())
    if (url.isLocalFile()) names.push_back(FromUnicode(url.toLocalFile()));
  event->acceptProposedAction();
  // Waits for the next turn of the event loop, so that the program the files were dragged from is
  // not held up while they open. The names are copied because the event is gone by then.
  QTimer::singleShot(0, this, [this, names] { Guard([&] { ProcessCommandLine(names); }); });
}

}  // namespace vexlor
