#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "editor/editor_view.h"
#include "editor/line_history.h"
#include "editor/positions.h"

namespace vexlor {

class TBoldMessageObject;
class TFountain;
class TMDIChild;
class TMDIChildWrapper;
struct DocumentHost;

// The windows that show one text, and what belongs to the text rather than to one window: its name, its marks
// and indents, its floating selection and its highlighted hits.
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
  TMDIChild* FirstOpenWindow() const;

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
  // For a text that was locked only because its file was protected.
  void Unlock();
  void SetWordWrap(bool on);
  // Every pane stays at the same characters, and shows its caret still, when this shows the text otherwise.
  void KeepPlaces(const std::function<void()>& change);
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
  // Where the pane stands in the whole text.
  EditorView ViewOf(const TEditor& pane) const;

  // Where the lines of the whole text are that were noted earlier.
  const LineHistory& History() const;
  // The same for a 1-based line and a time of EditClock.
  int TranslateLine(int line, double time) const;

  void ClearBoldHits(bool repaint);
  void AddBoldHits(TEditor& editor, bool inSelectionColors);  // the hit that the editor shows
  struct TextPart {
    LinePosition start;
    LinePosition end;
  };
  void AddBoldHits(const TEditor& editor, const std::vector<TextPart>& parts, bool inSelectionColors);
  void SetBoldHits(const std::vector<TBoldMessageObject*>& entries);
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
  std::vector<TEditor*> Panes() const;
  void BeginFloating(TMDIChild& window);
  void EndFloating(TMDIChild& window);
  // All panes show the whole text again. The floating text of the pane that is given, if any, takes the place of what
  // was selected.
  void BringBackWholeText(TEditor* edited);
  void ReleaseBoldHits();
  // Brings them to where their lines are now.
  void PlaceBoldHits();

  DocumentHost& host_;
  std::vector<TMDIChild*> windows_;
  std::string fileName_;
  bool tagJumpMode_ = false;
  bool tabVisible_ = false;
  bool kanjiSpaceVisible_ = false;
  std::unique_ptr<FloatingState> floating_;

  std::vector<BoldHit> boldHits_;  // by their lines at that time, from 0
  double boldHitsTime_ = 0;
};

}  // namespace vexlor
