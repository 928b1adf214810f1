/*
 * Saves the current document, also under a new name, closes tabs and checks the open files' time
 * stamps. Saving an untitled document turns into saving under a name, which ends in SaveWindowAs.
 * The saving and closing methods return false when nothing was done, be it by the user's choice or
 * by failure.
 */
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/messages.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/main_window.h"

namespace vexlor {

bool TVexlorMainForm::MenuFileSave() {
  TMDIChildWrapper* current = tabs_->CurrentDocument();
  if (!current) return false;
  if (current->IsUntitled()) return MenuFileSaveAs();
  // Checked before writing, since the save itself changes the file's time. Only 0 and IDNO let the
  // save go on.
  int answer = current->CheckTimeStamp(false, 0);
  if (answer != 0 && answer != IDNO) {
    ShowMessageBox(FromUnicode(u"更新ファイルによる割込み処理が発生した為、保存処理を中断しました。"),
                   FromUnicode(u"上書き保存の中断"), MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  }
  return current->Window()->Save();
}

bool TVexlorMainForm::MenuFileSaveAs() {
  TMDIChildWrapper* current = tabs_->CurrentDocument();
  if (!current) return false;
  QString present = ToUnicode(GetDocumentFileName(*current));
  QString title = QFileInfo(present).fileName() + QStringLiteral(" に名前を付けて保存");
  QString name = QFileDialog::getSaveFileName(this, title, present);
  // A cancelled dialog gives an empty name, which ends here without a message.
  return !name.isEmpty() && SaveWindowAs(*current->Window(), FromUnicode(name));
}

bool TVexlorMainForm::SaveWindowAs(TMDIChild& window, const std::string& fileName) {
  // The write comes first: if it fails, the window keeps its old name and an untitled document
  // stays untitled.
  if (!window.SaveToFile(fileName)) {
    ShowMessageBox(FromUnicode(u"ファイル『") + fileName +
                       FromUnicode(u"』は、現在他のアプリケーションが使用中か作成出来ない状態のようです。\n"
                                   u"ファイルの保存に失敗しました。"),
                   FromUnicode(u"ファイルに名前を付けて保存"), MB_ICONERROR, MB_TOPMOST | MB_SETFOREGROUND);
    return false;
  }
  SetWindowFileName(window, fileName);
  window.Document().SetUntitled(false);
  // Runs after the new name is set and takes in all windows of the group, this one included.
  for (TMDIChild* other : window.Group().Windows()) {
    tabs_->UpdateDocumentTab(&other->Document());
    other->ApplyEnvironmentOptions();
  }
  window.Group().UpdateCaptions();
  tabs_->UpdateMainCaption();
  return true;
}

bool TVexlorMainForm::TabClose(TMDIChildWrapper* document) {
  // Read before closing, while the previous tab is still known. Closing a tab in the background
  // leaves the active one alone.
  TMDIChildWrapper* next = document == tabs_->CurrentDocument() ? tabs_->OldActiveDocument() : nullptr;
  if (!tabs_->CloseDocument(document)) return false;
  if (next) tabs_->ActivateDocument(tabs_->IndexOf(next));
  return true;
}

void TVexlorMainForm::CheckFiles() {
  // The focus is taken only when the check gave a result, so a check with nothing to report
  // doesn't disturb the user.
  if (tabs_->CheckTimeStamps(nullptr, 0) != 0) SetFocusToMainWindow(true);
}

}  // namespace vexlor
