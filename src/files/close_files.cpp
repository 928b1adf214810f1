#include "files/close_files.h"

#include <set>

#include "documents/document.h"
#include "documents/document_window.h"
#include "files/file_history.h"
#include "foundation/messages.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"

namespace vexlor {

FileCloser::FileCloser(Workbench& workbench, FileHistory& history)
    : workbench_(workbench), tabs_(workbench.tabs), history_(history) {}

bool FileCloser::MenuFileClose() {
  return TabClose(tabs_.CurrentDocument(), Asking::All);
}

bool FileCloser::TabClose(TMDIChildWrapper* document, Asking asking) {
  if (!document) return false;
  const bool current = document == tabs_.CurrentDocument();
  const int active = tabs_.ActiveIndex();
  TMDIChildWrapper* oldActive = tabs_.OldActiveDocument();
  TMDIChildWrapper* next = nullptr;
  if (current) next = oldActive && oldActive != document ? oldActive : history_.Next(*document, 1);
  TMDIChildWrapper* nextOld = nullptr;
  if (oldActive && (oldActive == document || oldActive == next)) nextOld = history_.Next(*oldActive, 1);

  if (!tabs_.CloseDocument(document, asking)) return false;
  const auto indexOf = [this](TMDIChildWrapper* document, int otherwise) {
    const int index = tabs_.IndexOf(document), last = tabs_.Count() - 1;
    return index >= 0 ? index : std::clamp(otherwise, std::min(last, 0), last);
  };
  // Without a next one the neighbour becomes active. A document with a window stands in the list until RemoveClosed, and
  // the tab on its left takes over then.
  if (current) tabs_.ActivateDocument(indexOf(next, active == 0 ? 1 : active));
  tabs_.SetOldActiveIndex(indexOf(nextOld, tabs_.OldActiveIndex()));
  tabs_.RemoveClosed();
  return true;
}

// Scratch texts are never saved, so the user decides whether they go with the rest. False when he cancels.
bool FileCloser::AskAboutScratch(bool found, bool& discard) {
  discard = true;
  if (!found) return true;
  const int answer = ShowMessageBox(FromUnicode(u"閉じようとしている文章の一部に雑記モードの文章が混在しています。\n"
                                                u"雑記モードの文章も同時に破棄しますか？"),
                                    FromUnicode(u"雑記モード(Scratch)文章破棄問い合わせ"),
                                    MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2, MB_TOPMOST | MB_SETFOREGROUND);
  discard = answer == IDYES;
  return answer != IDCANCEL;
}

bool FileCloser::CloseTabs(int first, int last) {
  bool discard;
  return AskAboutScratch(tabs_.HasScratchInRange(first, last), discard) && tabs_.CloseRange(discard, first, last);
}

bool FileCloser::CloseOtherTabs(int index) {
  const int last = tabs_.Count() - 1;
  const bool right = index<last, left = index> 0;
  bool discard;
  return AskAboutScratch(
             (right && tabs_.HasScratchInRange(index + 1, last)) || (left && tabs_.HasScratchInRange(0, index - 1)),
             discard) &&
         (!right || tabs_.CloseRange(discard, index + 1, last)) && (!left || tabs_.CloseRange(discard, 0, index - 1));
}

bool FileCloser::MenuFileCloseBetweenTabsFromActiveToOldActive() {
  const auto [first, last] = std::minmax({tabs_.ActiveIndex(), tabs_.OldActiveIndex()});
  if (first < 0) return false;
  return last - first < 2 || CloseTabs(first + 1, last - 1);
}

// Asks about all changes first, then closes; a "cancel" leaves every document open.
bool FileCloser::CloseAfterAsking(const std::function<bool(TMDIChildWrapper& document)>& takes) {
  tabs_.BeginUpdate();
  const auto done = qScopeGuard([this] {
    tabs_.EndUpdate();
    if (workbench_.panels.Window().isVisible()) workbench_.panels.SetFocusToMainWindow(true);
  });
  TAppTabControl::Answers saves;
  return tabs_.QueryApplyChanges(takes, saves) && tabs_.CloseDocuments(Asking::Nothing, takes);
}

bool FileCloser::MenuFileCloseAll(bool askAboutScratch) {
  bool discard = true;
  if (askAboutScratch && !AskAboutScratch(tabs_.HasScratchInRange(-1, -1), discard)) return false;
  return CloseAfterAsking([&](TMDIChildWrapper& document) { return discard || !document.IsScratch(); });
}

bool FileCloser::MenuFileCloseNoProjectFiles() {
  bool discard;
  if (!AskAboutScratch(tabs_.HasScratchInRange(-1, -1), discard)) return false;
  std::set<std::string> kept;
  for (const ProjectFiles::Entry& file : workbench_.project.files.All()) kept.insert(file.path);
  return CloseAfterAsking([&](TMDIChildWrapper& document) {
    return !kept.contains(GetDocumentFileName(document)) && (discard || !document.IsScratch());
  });
}

bool FileCloser::ReopenDocument(TMDIChildWrapper& document) {
  if (document.Window() && document.Window()->GetModified() &&
      ShowMessageBox(FromUnicode(u"ファイル『") + GetDocumentFileName(document) +
                         FromUnicode(u"』は、変更されています。\n"
                                     u"開き直すと、保存していない編集内容は失われます。\n"),
                     FromUnicode(u"開き直す"), MB_OKCANCEL | MB_ICONWARNING | MB_DEFBUTTON2,
                     MB_TOPMOST | MB_SETFOREGROUND) != IDOK)
    return false;
  return document.Reload();
}

}  // namespace vexlor
