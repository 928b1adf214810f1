#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/history_tree.h"
#include "shell/main_window.h"

namespace vexlor {

void TVexlorMainForm::BindHistory() {
  historyTreeView_->BuildFileHistoryRoot(EnvironmentSection("AutoSave").ReadBool("ProjectHistory", true));
  historyTreeView_->OnOpenFile = [this](const std::string& fileName, bool readOnly) {
    const bool open = tabs_->FindDocumentByName(fileName, false, true);
    TMDIChildWrapper* document = TabOpenFile(fileName, true);
    if (!document || open || !readOnly) return;
    TMDIChild& window = GetDocumentWindow(*document);
    if (window.Group().TagJumpMode() || window.Group().Floating()) return;
    window.ActiveEditor()->SetReadOnly(true);
    window.UpdateStatusBar(true);
  };
  historyTreeView_->OnCloseFile = [this](const std::string& fileName) {
    for (int i = tabs_->Count() - 1; i >= 0; --i)
      if (SameFile(GetDocumentFileName(*tabs_->Document(i)), fileName)) tabs_->CloseDocument(tabs_->Document(i));
  };
  historyTreeView_->OnOpenMessages = [this](const std::string& name, const std::vector<TBoldMessageObject*>& messages) {
    OpenTagDocument(name, messages);
  };

  // Whoever only passes a document on the way to another one hasn't used it.
  historyTimer_.setSingleShot(true);
  historyTimer_.setInterval(100);
  connect(&historyTimer_, &QTimer::timeout, this, [this] {
    if (!std::exchange(historyRolled_, false)) Guard([this] { UpdateFileHistory(true, true); });
  });
  tabs_->OnRefreshAnchorViews = [this] { historyTimer_.start(); };
}

QTreeWidgetItem* TVexlorMainForm::UpdateFileHistory(bool moveToTop, bool add, TMDIChildWrapper* document) {
  if (!document) document = tabs_->CurrentDocument();
  if (!document) return nullptr;
  const std::string fileName = GetDocumentFileName(*document);
  if (!add && !historyTreeView_->FindFile(fileName)) return nullptr;
  const bool readOnly =
      document->Window() ? document->Window()->ActiveEditor()->ReadOnly() : document->Startup().readOnly;
  return historyTreeView_->UseFile(fileName, readOnly, moveToTop,
                                   EnvironmentSection("AutoSave").ReadInteger("ProjectMaxHistoryCount", 20));
}

void TVexlorMainForm::RemoveFromHistory(TMDIChildWrapper& document) {
  historyTreeView_->ForgetFile(GetDocumentFileName(document));
}

TMDIChildWrapper* TVexlorMainForm::NextInHistory(const TMDIChildWrapper& document, int step) {
  const std::string next = historyTreeView_->NextFile(
      GetDocumentFileName(document), step,
      [this](const std::string& fileName) { return tabs_->FindDocumentByName(fileName, false, true) != nullptr; });
  return next.empty() ? nullptr : tabs_->FindDocumentByName(next, false, true);
}

void TVexlorMainForm::RollHistory(int step) {
  TMDIChildWrapper* current = tabs_->CurrentDocument();
  TMDIChildWrapper* next = current ? NextInHistory(*current, step) : nullptr;
  if (!next) return;
  // The order stays while the user walks through it.
  historyRolled_ = true;
  tabs_->ActivateDocument(tabs_->IndexOf(next));
  historyTreeView_->setCurrentItem(historyTreeView_->FindFile(GetDocumentFileName(*next)));
}

TMDIChildWrapper* TVexlorMainForm::OpenTagDocument(const std::string& name,
                                                   const std::vector<TBoldMessageObject*>& messages) {
  const std::string fileName = name + ".tag";
  TMDIChildWrapper* document = tabs_->FindDocumentByName(fileName, false, true);
  if (!document) document = TabNewFile(fileName, -1, {}, true);
  document->SetScratch(true);
  document->Activate();
  TMDIChildList& group = *document->Group();
  group.SetTagJumpMode(true);
  std::string text;
  for (const TBoldMessageObject* message : messages) text += message->Text() + "\r\n";
  document->Lines().SetTextStr(std::move(text));
  group.SetBoldHits(messages);
  tabs_->ActivateDocument(tabs_->IndexOf(document));
  return document;
}

}  // namespace vexlor
