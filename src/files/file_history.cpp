/*
 * Ties the history panel to the open documents: picking an entry in the tree opens its file, and
 * using a document moves its entry to the top. Use is recorded by a timer that each refresh of the
 * anchor views starts again, so that an update comes once the tabs have settled. RollHistory
 * shares the flag rolled_ with that timer to keep the order unchanged while it walks. Stored
 * messages take another path: they become the text of a scratch document with the ending ".tag",
 * whose group then gets the messages as its hits.
 */
#include "files/file_history.h"

#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "files/history_tree.h"
#include "files/open_files.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

FileHistory::FileHistory(Workbench& workbench, FileOpener& opener)
    : workbench_(workbench),
      tabs_(workbench.tabs),
      opener_(opener),
      tree_(*new HistoryTree(workbench.project.Desktop())) {
  workbench.panels.AddSidePage(tree_, u"履歴(&R)"_s, "WindowHistory1");
  // Runs at once and again after a project has loaded. The setting is read anew each time, as the
  // project may have brought another history.
  const auto build = [this] {
    tree_.BuildFileHistoryRoot(AutoSaveOptions(workbench_.settings.Environment()).ProjectHistory);
  };
  build();
  workbench.project.OnLoaded(build);
  workbench.project.OnReady([this] {
    // A text that never was a file can't be opened, unless it has come back with the project.
    QTimer::singleShot(0, &timer_, [this] {
      Guard([this] {
        tree_.ForgetFiles([this](const std::string& name) {
          return !IsAbsolutePath(name) && !tabs_.FindDocumentByName(name, false, true);
        });
      });
    });
  });
  workbench.project.desktopFile.OnJoining([this](TORVConfigFile& others) {
    if (const TORVConfigElement* files = others.GetElement("History"))
      tree_.JoinFiles(*files, AutoSaveOptions(workbench_.settings.Environment()).ProjectMaxHistoryCount);
    return false;
  });
  workbench.project.desktopFile.OnSaving([this] { tree_.StoreExpanded(); });
  tree_.OnOpenFile = [this](const std::string& fileName, bool readOnly) {
    // Looked up before opening, since afterwards the document would be found in either case. The
    // stored read-only mark is thus put on a newly opened document and leaves one that was open as
    // it is.
    const bool open = tabs_.FindDocumentByName(fileName, false, true);
    TMDIChildWrapper* document = opener_.TabOpenFile(fileName, true);
    if (document && !open && readOnly) MakeDocumentReadOnly(*document);
  };
  tree_.OnCloseFile = [this](const std::string& fileName) {
    // Backwards, because closing may take documents out of the list and shift those behind them.
    for (int i = tabs_.Count() - 1; i >= 0; --i) {
      TMDIChildWrapper* document = tabs_.Document(i);  // none when a script has closed some behind a question
      if (document && SameFile(GetDocumentFileName(*document), fileName)) tabs_.CloseDocument(document, Asking::All);
    }
    tabs_.RemoveClosed();
  };
  tree_.OnOpenMessages = [this](const std::string& name, const std::vector<TBoldMessageObject*>& messages) {
    OpenTagDocument(name, messages);
  };

  // Whoever only passes a document on the way to another one hasn't used it.
  timer_.setSingleShot(true);
  // A new start sets the countdown back: refreshes at 0, 60 and 120 ms lead to one update at 220
  // ms.
  timer_.setInterval(100);
  QObject::connect(&timer_, &QTimer::timeout, [this] {
    // The exchange clears the flag as it reads it, so a roll skips one timeout and the next one
    // counts as use again.
    if (!std::exchange(rolled_, false)) Guard([this] { UpdateFileHistory(true, true); });
  });
  tabs_.OnRefreshAnchorViews.Add(&timer_, [this] { timer_.start(); });
}

// Without add, a file that isn't listed stays out and the result is null, but a listed one still
// has its read-only mark brought up to date.
QTreeWidgetItem* FileHistory::UpdateFileHistory(bool moveToTop, bool add, TMDIChildWrapper* document) {
  if (!document) document = tabs_.CurrentDocument();
  if (!document) return nullptr;
  const std::string fileName = GetDocumentFileName(*document);
  if (!add && !tree_.FindFile(fileName)) return nullptr;
  // A document without a window has no editor to ask, so its startup options answer.
  const bool readOnly =
      document->Window() ? document->Window()->ActiveEditor()->ReadOnly() : document->Startup().readOnly;
  return tree_.UseFile(fileName, readOnly, moveToTop,
                       AutoSaveOptions(workbench_.settings.Environment()).ProjectMaxHistoryCount);
}

void FileHistory::Remove(const TMDIChildWrapper& document) {
  tree_.ForgetFile(GetDocumentFileName(document));
}

TMDIChildWrapper* FileHistory::Next(const TMDIChildWrapper& document, int step) {
  const std::string next = tree_.NextFile(GetDocumentFileName(document), step, [this](const std::string& fileName) {
    return tabs_.FindDocumentByName(fileName, false, true) != nullptr;
  });
  return next.empty() ? nullptr : tabs_.FindDocumentByName(next, false, true);
}

// With A, B, C in the list and A current, a step of 1 goes to B and the next to C. Were B moved to
// the top in between, the order would be B, A, C and the second step would lead back to A.
void FileHistory::RollHistory(int step) {
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  TMDIChildWrapper* next = current ? Next(*current, step) : nullptr;
  if (!next) return;
  // The order stays while the user walks through it.
  rolled_ = true;
  tabs_.ActivateDocument(tabs_.IndexOf(next));
  tree_.setCurrentItem(tree_.FindFile(GetDocumentFileName(*next)));
}

namespace {

// Messages may come and go while the document opens.
struct KeptMessages {
  explicit KeptMessages(const std::vector<TBoldMessageObject*>& messages) : list(messages) {
    for (TBoldMessageObject* message : list) message->AddRef();
  }
  ~KeptMessages() {
    for (TBoldMessageObject* message : list) message->Release();
  }
  // A copy would release the same references a second time.
  KeptMessages(const KeptMessages&) = delete;

  // A list of its own, not a reference: the tree passes the list inside its entry, which is
  // replaced when messages are stored under that name again.
  const std::vector<TBoldMessageObject*> list;
};

std::string TextOf(const std::vector<TBoldMessageObject*>& messages) {
  std::string text;
  for (const TBoldMessageObject* message : messages) {
    AppendToCopy(text, message->Text());
    text += "\r\n";
  }
  return text;
}

// The hits are set after the text and come in the order in which TextOf has written them; the two
// must stay in step.
void ShowMessages(TMDIChildWrapper& document, const std::vector<TBoldMessageObject*>& messages, std::string text) {
  document.SetScratch(true);
  document.Activate();
  TMDIChildList& group = *document.Group();
  group.SetTagJumpMode(true);
  document.Lines().SetTextStr(std::move(text));
  group.SetBoldHits(messages);
}

}  // namespace

TMDIChildWrapper* FileHistory::OpenTagDocument(const std::string& name,
                                               const std::vector<TBoldMessageObject*>& messages) {
  // Taken before the document is looked up or opened, and held until the hits are set.
  const KeptMessages kept(messages);
  std::string text = TextOf(messages);
  const std::string fileName = name + ".tag";
  TMDIChildWrapper* document = tabs_.FindDocumentByName(fileName, false, true);
  if (!document) document = opener_.TabNewFile(fileName, -1, {}, true);
  ShowMessages(*document, kept.list, std::move(text));
  tabs_.ActivateDocument(tabs_.IndexOf(document));
  return document;
}

// Does nothing when the document isn't open. The temporary KeptMessages lasts to the end of the
// whole call, so the references hold while the text and hits are replaced.
void FileHistory::RefreshTagDocument(const std::string& name, const std::vector<TBoldMessageObject*>& messages) {
  if (TMDIChildWrapper* document = tabs_.FindDocumentByName(name + ".tag", false, true))
    ShowMessages(*document, KeptMessages(messages).list, TextOf(messages));
}

}  // namespace vexlor
