#pragma once

#include <array>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "documents/host.h"
#include "foundation/listeners.h"
#include "foundation/text_helpers.h"
#include "platform/colours.h"

namespace vexlor {

class TabStrip;

// The colours of the tabs. The front colours are those of the text on a tab.
enum TabColour {
  TabFront,
  ModifiedTabFront,
  ScratchTabFront,
  TabBack,
  TabGradation,
  ActiveTabFront,
  ActiveTabBack,
  ActiveTabGradation,
  OldActiveTabBack,
  OldActiveTabGradation,
  TabColourCount
};

// The open documents in the order of their tabs, the active one and the one that was active before it. Every
// opened file passes through here, and whoever works on the active document asks here for it.
class TAppTabControl : public DocumentTabs {
 public:
  explicit TAppTabControl(TabStrip& strip);
  ~TAppTabControl() override;

  // Set before the first document.
  void SetHost(DocumentHost& host) { host_ = &host; }
  // A change of the active document begins, with the index of the new one, and ends.
  Listeners<int> OnChanging;
  Listeners<> OnChanged;
  // The lists that show the active document's file or marks first are to be sorted anew.
  Listeners<> OnRefreshAnchorViews;
  // The main window is to show this document in its title; empty for none.
  std::function<void(const QString& documentCaption)> OnMainCaption;
  // The active document has come up: its file may have changed meanwhile.
  Listeners<TMDIChildWrapper&> OnActivated;
  // In single-display mode another document is to take the place of a closed one.
  std::function<void()> OnDockActive;

  int Count() const override { return static_cast<int>(documents_.size()); }
  TMDIChildWrapper* Document(int index) const override;
  int IndexOf(const TMDIChildWrapper* document) const override;
  int ActiveIndex() const override { return active_; }
  int OldActiveIndex() const override { return oldActive_; }
  // The document that an event is about, else the active one, else null.
  TMDIChildWrapper* CurrentDocument() const;
  TMDIChildWrapper* OldActiveDocument() const { return Document(oldActive_); }
  // That of the file in front, or of the one before when the text in front has no file yet; empty without any.
  std::string FolderInFront() const;
  // Finds a text by its whole name, which is bare when it has no file; unless exactOnly, also a file by its name as
  // seen from the current folder, else by its bare name in any folder.
  TMDIChildWrapper* FindDocumentByName(const std::string& fileName, bool skipScratch = false,
                                       bool exactOnly = false) const override;

  // A document adds itself when it is made and removes itself when it dies.
  void AddDocument(TMDIChildWrapper* document) override;
  void RemoveDocument(TMDIChildWrapper* document) override;
  void MoveTab(int from, int to, bool keepVisible);
  // Puts the source tab directly beside the target tab.
  void MoveTabTo(int target, int source, bool toLeft);
  void MoveActiveTabLeft() { MoveTab(active_, active_ - 1, true); }
  void MoveActiveTabRight() { MoveTab(active_, active_ + 1, true); }
  using Comparator = std::function<bool(const std::string& fileName, const std::string& other)>;
  void Sort(const Comparator& comesBefore);
  void SortByName();
  void SortByFullPath();

  bool IsAnyModified() const;
  // Goes on when one cannot be saved; false then.
  bool SaveAllModified();
  // Closes its window, or the document when it has none; false when the user refuses.
  bool CloseDocument(TMDIChildWrapper* document, Asking asking);
  // Closed ones without a window that somebody may still work on.
  const std::set<TMDIChildWrapper*>& Leaving() const { return leaving_; }
  // Windows go when their events are over; here they leave the list, so that nobody closes them again.
  void RemoveClosed();
  // Closes those that the function takes, the active one last. Stops at the first that refuses, and returns false.
  using Takes = std::function<bool(TMDIChildWrapper& document)>;
  bool CloseDocuments(Asking asking, const Takes& takes);
  // Last -1 stands for the last tab, both -1 for all tabs. Scratch texts are closed only when asked.
  bool CloseRange(bool withScratch, int first, int last);
  // Whether one would be lost.
  bool HasScratchInRange(int first, int last) const;
  // Asks for every changed document, or each that the function takes, whether to save it; false when the user cancels
  // or one can't be saved. Macros go on meanwhile: what they do to a text that is to be saved is saved, too. When more
  // is asked before the texts close, call this once more with the same answers.
  using Answers = std::map<const void*, bool>;  // whether a text is to be saved
  bool QueryApplyChanges(const Takes& takes, Answers& saves);
  // Asks about files that other programs have changed, for the answer of TMDIChildWrapper::CheckTimeStamp. `saving`:
  // only those of modified documents, which will be saved.
  int CheckTimeStamps(bool saving);

  void ActivateDocument(int index) override;
  void ActivateOldActive();
  void SetOldActiveIndex(int index) override;
  void FocusActiveDocument();
  void WindowActivated(TMDIChild& window) override;

  void UpdateTabCaptions(int index) override;
  void UpdateDocumentTab(TMDIChildWrapper* document) override;
  void UpdateMainCaption() override;
  void RefreshAnchorViews();

  // Many changes of the tabs are shown at once when the last update ends.
  void BeginUpdate();
  void EndUpdate();
  bool IsUpdating() const { return updates_ > 0; }
  // While many document windows change, none is shown or made; the active one is when the last update ends.
  void BeginWindowUpdate(bool redrawOff = false);
  void EndWindowUpdate(const std::vector<TMDIChildWrapper*>& last = {});
  bool IsWindowUpdating() const override { return windowUpdates_ > 0 && !singleDisplay_; }

  TColor Colour(TabColour which) const { return colours_[which]; }
  void SetColour(TabColour which, TColor colour);

  // One document at a time fills the main window, instead of windows in an area.
  bool IsSingleDisplay() const { return singleDisplay_; }
  // `lastUsed` are documents in the order of their use, the last one first: so their windows lie one on the other.
  void SetSingleDisplayMode(bool on, const std::vector<TMDIChildWrapper*>& lastUsed = {});
  bool IsBigFont() const override { return bigFont_; }
  void SetBigFont(bool on);

  void SetLineScrollEnabled(bool on) { lineScrollEnabled_ = on; }
  void SetLineScrollSize(int lines) { lineScrollSize_ = lines; }
  int GetWheelScrollLines() const override;

  TabStrip& Strip() const { return strip_; }

 private:
  void Announce(int index);
  void Announced();
  void BindKeyMacro();
  void ShowActiveTab();
  void ApplyColours();
  QString Caption(const TMDIChildWrapper& document) const;
  TColor FrontColour(const TMDIChildWrapper& document) const;
  void RefreshTab(int index);

  struct Entry {
    TMDIChildWrapper* document;
    std::string fileName;  // under which it is filed in byName_
  };
  void File(Entry& entry);
  void Unfile(Entry& entry);
  // All of them as they are now. A script may close some before it is their turn.
  std::vector<TMDIChildWrapper*> Documents() const;

  TabStrip& strip_;
  DocumentHost* host_ = nullptr;
  std::vector<Entry> documents_;
  // By the bare file name, so that one look finds a path as well as a name.
  std::multimap<std::string, TMDIChildWrapper*, LessNoCase> byName_;
  std::set<TMDIChildWrapper*> leaving_;
  int active_ = -1;
  int oldActive_ = -1;
  int lastAdded_ = -1;
  int updates_ = 0;
  int windowUpdates_ = 0;
  bool choosingNext_ = false;
  bool refreshing_ = false;
  bool checkingTimeStamps_ = false;
  bool singleDisplay_ = false;
  bool bigFont_ = false;
  bool lineScrollEnabled_ = true;
  int lineScrollSize_ = 3;
  std::array<TColor, TabColourCount> colours_;
};

}  // namespace vexlor
