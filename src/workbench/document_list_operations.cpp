// What is done with many documents at once, and closing one.
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/handles.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/tab_strip.h"

namespace vexlor {

void TAppTabControl::MoveTabTo(int target, int source, bool toLeft) {
  if (source < target)
    MoveTab(source, toLeft ? target - 1 : target, false);
  else if (source > target)
    MoveTab(source, toLeft ? target : target + 1, false);
}

void TAppTabControl::Sort(const Comparator& comesBefore) {
  if (documents_.empty()) return;
  TMDIChildWrapper* active = Document(active_);
  TMDIChildWrapper* oldActive = Document(oldActive_);
  std::stable_sort(documents_.begin(), documents_.end(),
                   [&](const Entry& a, const Entry& b) { return comesBefore(a.fileName, b.fileName); });
  lastAdded_ = active_ = -1;
  active_ = IndexOf(active);
  oldActive_ = IndexOf(oldActive);
  strip_.BeginUpdate();
  for (int i = 0; i < Count(); ++i) {
    const TMDIChildWrapper& document = *documents_[i].document;
    strip_.Change(i, Caption(document), ToUnicode(documents_[i].fileName), ToQColor(FrontColour(document)));
  }
  strip_.SetActive(active_, oldActive_);
  strip_.KeepVisible(active_);
  strip_.EndUpdate();
  // Plug-ins and scripts know the active document by its place.
  Announce(active_);
  Announced();
}

void TAppTabControl::SortByName() {
  Sort([](const std::string& a, const std::string& b) {
    return CompareMBCSNoCase(ExtractFileName(a), ExtractFileName(b)) < 0;
  });
}

void TAppTabControl::SortByFullPath() {
  Sort([](const std::string& a, const std::string& b) {
    const int folders = CompareMBCSNoCase(ExtractFilePath(a), ExtractFilePath(b));
    return folders != 0 ? folders < 0 : CompareMBCSNoCase(ExtractFileName(a), ExtractFileName(b)) < 0;
  });
}

bool TAppTabControl::IsAnyModified() const {
  return std::any_of(documents_.begin(), documents_.end(), [](const Entry& entry) {
    return entry.document->Window() && entry.document->Window()->GetModified();
  });
}

std::vector<TMDIChildWrapper*> TAppTabControl::Documents() const {
  std::vector<TMDIChildWrapper*> documents;
  for (const Entry& entry : documents_) documents.push_back(entry.document);
  return documents;
}

bool TAppTabControl::SaveAllModified() {
  std::string names;
  int saved = 0;
  bool all = true;
  for (TMDIChildWrapper* document : Documents()) {
    TMDIChild* window = IndexOf(document) < 0 ? nullptr : document->Window();
    if (!window || window->Closing() || !window->GetModified()) continue;
    if (document->HasLostFile()) {
      host_->status.ShowStatus(FromUnicode(u"ファイル ") + GetDocumentFileName(*document) +
                               FromUnicode(u" は、ディスクから削除されているため保存しません."));
      continue;
    }
    bool done = false;
    Guard([&] { done = window->Save(); });
    all = all && done;
    if (!done || IndexOf(document) < 0) continue;  // a script may have closed it
    names += ExtractFileName(GetDocumentFileName(*document)) + " ";
    ++saved;
  }
  if (saved > 1) host_->status.ShowStatus(names + FromUnicode(u" を保存しました."));
  UpdateTabCaptions(-1);
  return all;
}

bool TAppTabControl::CloseDocument(TMDIChildWrapper* document, Asking asking) {
  if (!document) return false;
  // The MDI area would activate another window at once; whoever closes this one decides which comes next.
  const auto chosen = qScopeGuard([this, before = std::exchange(choosingNext_, true)] { choosingNext_ = before; });
  // When its text is saved on this occasion, it gets a window.
  if (!document->Window() && !document->MayClose(asking)) return false;
  if (document->Window()) return document->Window()->Close(asking);
  // Like a window, it goes when its events are over.
  const auto held = host_->events.Hold(*document);
  Handles().Remove(document);
  RemoveDocument(document);
  leaving_.insert(document);
  host_->events.WhenLeft(*document, document->Timer(), [document] { delete document; });
  return true;
}

void TAppTabControl::RemoveClosed() {
  for (int i = Count() - 1; i >= 0; --i) {
    TMDIChild* const window = i < Count() ? Document(i)->Window() : nullptr;
    if (!window || !window->Closing()) continue;
    // Scripts and plug-ins have lost it, too.
    for (TEditor* pane : window->Panes()) Handles().Remove(pane);
    Handles().Remove(Document(i));
    RemoveDocument(Document(i));
  }
}

bool TAppTabControl::CloseDocuments(Asking asking, const Takes& takes) {
  TMDIChildWrapper* active = Document(active_);
  std::vector<TMDIChildWrapper*> documents;
  for (int i = Count() - 1; i >= 0; --i)
    if (i != active_ && takes(*Document(i))) documents.push_back(Document(i));
  if (active && takes(*active)) documents.push_back(active);
  // Those without a window, which don't ask, may be needed as well.
  if (std::ranges::any_of(documents, [](const TMDIChildWrapper* document) {
        return document->Window() && document->Window()->IsNeededBySearch();
      }))
    return false;
  BeginUpdate();
  BeginWindowUpdate();
  const auto done = qScopeGuard([this] {
    RemoveClosed();
    EndWindowUpdate();
    EndUpdate();
  });
  // A question lets others run, who may close a document themselves.
  return std::all_of(documents.begin(), documents.end(), [&](TMDIChildWrapper* document) {
    const bool closed = IndexOf(document) < 0 || CloseDocument(document, asking);
    RemoveClosed();
    return closed;
  });
}

bool TAppTabControl::CloseRange(bool withScratch, int first, int last) {
  return CloseDocuments(Asking::Changes, [&](TMDIChildWrapper& document) {
    const int index = IndexOf(&document);
    return index >= first && (last < 0 || index <= last) && (withScratch || !document.IsScratch());
  });
}

bool TAppTabControl::HasScratchInRange(int first, int last) const {
  for (int i = std::max(first, 0); i < Count() && (last < 0 || i <= last); ++i)
    if (Document(i)->HasScratchText()) return true;
  return false;
}

bool TAppTabControl::QueryApplyChanges(const Takes& takes, Answers& saves) {
  const auto isUnsaved = [&](TMDIChildWrapper& document) {
    const TMDIChild* window = document.Window();
    return !(window && window->Closing()) && (!takes || takes(document)) && document.HasUnsavedText();
  };
  // Which several windows may show.
  const auto textOf = [](TMDIChildWrapper& document) {
    return document.Window() ? static_cast<const void*>(document.Group()) : &document;
  };
  const auto query = [](TMDIChildWrapper& document, int answer) {
    try {
      return document.QuerySave(false, answer);
    } catch (const Exception& error) {
      ShowExceptionMessage(error.Message());
      return int{mrCancel};
    }
  };
  int answer = 0;
  for (int i = 0; i < Count(); ++i) {
    TMDIChildWrapper& document = *Document(i);
    const void* text = textOf(document);
    if (saves.contains(text) || !isUnsaved(document)) continue;
    answer = query(document, answer);
    if (answer == mrCancel) return false;
    saves[text] = answer == mrYes || answer == mrYesToAll;
    // While a question stood, a script or another program may have opened, moved, closed and edited some.
    i = -1;
  }
  // A macro may have edited what was saved before, and may do so at each question: no text is asked about twice.
  for (TMDIChildWrapper* document : Documents()) {
    if (IndexOf(document) < 0 || !isUnsaved(*document)) continue;
    const auto known = saves.find(textOf(*document));
    if (known != saves.end() && known->second && query(*document, mrYesToAll) == mrCancel) return false;
  }
  return true;
}

int TAppTabControl::CheckTimeStamps(bool saving) {
  // While a question is open, timers may ask again.
  if (checkingTimeStamps_) return 0;
  checkingTimeStamps_ = true;
  auto done = qScopeGuard([this] { checkingTimeStamps_ = false; });
  int answer = 0;
  for (TMDIChildWrapper* document : Documents()) {
    if (IndexOf(document) < 0 || (saving && !(document->Window() && document->Window()->GetModified()))) continue;
    answer = document->CheckTimeStamp(true, answer, saving);
    if (answer == mrCancel) break;
  }
  return answer;
}

}  // namespace vexlor
