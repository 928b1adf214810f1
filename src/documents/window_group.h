#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "editor/editor_view.h"
#include "editor/positions.h"

namespace vexlor {

class TBoldMessageObject;
class TFountain;
class TMDIChild;
class TMDIChildWrapper;
struct DocumentHost;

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
  // How many windows will stay when those that are closing have gone.
  int OpenWindowCount() const;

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
  // While floating, what is edited there counts, too.
  bool GetModified() const;
  void SetModified(bool modified);
  void SetFountain(TFountain* fountain, bool restartRecognition);

  // While floating, the windows show only what was selected; leaving may ask, and may be refused.
  bool Floating() const { return floating_ != nullptr; }
  void SetFloating(TMDIChild& window, bool on);
  // Leaves if something was edited, so that it is in the whole text before that is saved or goes; false when refused.
  bool SettleFloating(TMDIChild& window);
  // Leaves without a question and without applying anything.
  void DropFloating();
  // The whole text: while floating, not the floating part but what it was taken from.
  TEditor& WholeTextEditor(TMDIChild& window) const;

  // Every edit made through the documents stands between these two, so that the other panes keep their place.
  bool BeginEditing(TMDIChild& window);
  bool EndEditing(TMDIChild& window);
  // Undo and redo leave the caret at either end of the changed lines; this takes the edit to start where they do.
  bool AdjustEditStart(TMDIChild& window);
  // Where the text of a 1-based line noted at that time is now. Times are those of EditClock.
  int TranslateLine(int line, double time) const;
  // Since when that is known: what was noted before may have moved while the file was closed or another was loaded.
  double HistoryStart() const { return historyStart_; }
  // The last edit that added or removed lines in many places at once. It is only known how many in all.
  double LastRoughEdit() const { return lastRoughEdit_; }
  void NoteRoughEdit();
  void ClearEditHistory();

  void ClearBoldHits(bool repaint);
  void AddBoldHits(TEditor& editor, bool inSelectionColors);  // the hit that the editor shows
  struct TextPart {
    LinePosition start;
    LinePosition end;
  };
  void AddBoldHits(const TEditor& editor, const std::vector<TextPart>& parts, bool inSelectionColors);
  void SetBoldHits(const std::vector<TBoldMessageObject*>& entries);
  void AddBoldHit(int keyRow, TBoldMessageObject* entry);
  bool HasBoldHits() const { return !boldHits_.empty(); }
  int BoldHitCount() const { return static_cast<int>(boldHits_.size()); }
  using BoldHit = std::pair<int, TBoldMessageObject*>;
  std::span<const BoldHit> FindBoldHitRange(int line);
  TBoldMessageObject* FindBoldHit(int line);

  void InvalidatePanes();

  // Saving trims blanks at line ends.
  bool trimTrailingSpaces = true;
  int indentWidth = 0;
  bool indentUseTab = false;

 private:
  // What comes back when the floating selection is left. A hidden editor keeps the text meanwhile, and with it its
  // undo steps and bookmarks.
  struct FloatingState {
    std::unique_ptr<TEditor> keeper;
    EditorView selection;  // what the floating text was taken from
    std::map<const TEditor*, EditorView> views;
    bool modified = false;
  };
  // An edit from one place to another that added lines, or removed them when negative. In a pane the places are
  // screen rows, in the history logical lines.
  struct EditRecord {
    int start;
    int end;
    int added;
    int first = 0;  // the first line that it has changed
    bool undone = false;
    double undoes = 0;  // the time of the record that it takes back
    bool beforeLine = false;  // what was put in stands before the text of its first line
    int Shift(int place) const;
  };

  std::vector<TEditor*> Panes() const;
  void BeginFloating(TMDIChild& window);
  void EndFloating(TMDIChild& window);
  void ReleaseBoldHits();

  int BoldHitLine(const BoldHit& hit) const;

  DocumentHost& host_;
  std::vector<TMDIChild*> windows_;
  std::string fileName_;
  bool tagJumpMode_ = false;
  bool tabVisible_ = false;
  bool kanjiSpaceVisible_ = false;
  std::unique_ptr<FloatingState> floating_;

  TMDIChild* editingWindow_ = nullptr;
  // Where the other panes stood when the edit began.
  std::map<const TEditor*, EditorView> otherPanes_;
  // Text and caret of the editing window when the edit began.
  int rowsBefore_ = 0;
  int linesBefore_ = 0;
  int startRow_ = 0;
  int startLine_ = 0;
  int firstLine_ = 0;  // of the selection
  int replayedRow_ = -1;  // the first that an undo or redo has changed
  std::map<double, EditRecord> editHistory_;
  double historyStart_;
  double lastRoughEdit_ = 0;

  std::vector<BoldHit> boldHits_;
  bool boldHitsSorted_ = false;
};

// The clock of message entries and of the edit history: local time in days since 30 December 1899. Every call gives
// a later time, so that an entry and an edit made in the same instant still have an order.
double EditClock();

}  // namespace vexlor
