#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace vexlor {

class TBoldMessageObject;
class TEditor;
class TFountain;
class TMDIChild;
class TMDIChildWrapper;
struct DocumentHost;

// Where a pane stands in its text. Rows are screen rows; lineCount is that of the whole text.
struct PaneView {
  int topRow = 0;
  int topColumn = 0;
  int row = 0;
  int column = 0;
  int selectionStart = 0;
  int selectionLength = 0;
  int lineCount = 0;
};

// The windows that show one text, and what belongs to the text rather than to one window: its name, its marks
// and indents, its floating selection, and the history by which line numbers noted earlier are carried forward.
class TMDIChildList {
 public:
  explicit TMDIChildList(DocumentHost& host);
  ~TMDIChildList();
  TMDIChildList(const TMDIChildList&) = delete;
  TMDIChildList& operator=(const TMDIChildList&) = delete;

  const std::vector<TMDIChild*>& Windows() const { return windows_; }
  void AddWindow(TMDIChild& window) { windows_.push_back(&window); }
  void RemoveWindow(TMDIChild& window);

  TMDIChildWrapper* GetWrapper(int index) const;
  TEditor* GetEditor(int index) const;
  TEditor* GetFirstPane(int index) const;
  TEditor* GetSecondPane(int index) const;
  bool OwnsEditor(const TEditor* editor) const;
  TEditor* GetActiveEditor() const;

  const std::string& FileName() const { return fileName_; }
  void SetFileName(const std::string& name);
  void UpdateCaptions();

  bool TagJumpMode() const { return tagJumpMode_; }
  void SetTagJumpMode(bool on);
  bool TabVisible() const { return tabVisible_; }
  void SetTabVisible(bool visible);
  bool KanjiSpaceVisible() const { return kanjiSpaceVisible_; }
  void SetKanjiSpaceVisible(bool visible);
  bool GetModified() const;
  void SetModified(bool modified);
  void SetFountain(TFountain* fountain, bool restartRecognition);

  // While floating, the windows show only what was selected; leaving may ask, and may be refused.
  bool Floating() const { return floating_ != nullptr; }
  void SetFloating(TMDIChild& window, bool on);
  // The whole text, also while floating with the floating text in its place.
  std::string WholeText(TMDIChild& window) const;

  // Every edit made through the documents stands between these two, so that the other panes keep their place.
  bool BeginEditing(TMDIChild& window);
  bool EndEditing(TMDIChild& window);
  // Undo and redo leave the caret behind the changed lines; this takes the edit to start where they do.
  bool AdjustEditStart(TMDIChild& window);
  // Where the text of a 1-based line noted at that time is now. Times are those of EditClock.
  int TranslateLine(int line, double time) const;
  void ClearEditHistory() { editHistory_.clear(); }

  void ClearBoldHits(bool repaint);
  void AddBoldHits(TEditor& editor, bool inSelectionColors);
  void SetBoldHits(const std::vector<TBoldMessageObject*>& entries);
  void AddBoldHit(int keyRow, TBoldMessageObject* entry);
  bool HasBoldHits() const { return !boldHits_.empty(); }
  using BoldHit = std::pair<int, TBoldMessageObject*>;
  std::span<const BoldHit> FindBoldHitRange(int line);
  TBoldMessageObject* FindBoldHit(int line);

  void InvalidatePanes();

  // Saving trims blanks at line ends.
  bool trimTrailingSpaces = true;
  int indentWidth = 0;
  bool indentUseTab = false;
  // How many of the windows are being closed.
  int closing = 0;

 private:
  struct FloatingState;
  struct EditRecord {
    PaneView before;
    PaneView after;
  };

  int BoldHitLine(const BoldHit& hit) const;
  void SortBoldHits();
  void MovePane(TEditor* pane, const PaneView& view, const EditRecord& edit);

  DocumentHost& host_;
  std::vector<TMDIChild*> windows_;
  std::string fileName_;
  bool tagJumpMode_ = false;
  bool tabVisible_ = false;
  bool kanjiSpaceVisible_ = false;
  std::unique_ptr<FloatingState> floating_;

  TMDIChild* editingWindow_ = nullptr;
  int linesBefore_ = 0;
  std::map<double, EditRecord> editHistory_;

  std::vector<BoldHit> boldHits_;
  bool boldHitsSorted_ = false;
};

// The clock of message entries and of the edit history: local time in days.
double EditClock();

}  // namespace vexlor
