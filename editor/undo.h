#pragma once

#include <cstdint>
#include <deque>
#include <string>

namespace vexlor {

class TEditorScreenStrings;

// What takes one edit back: the text that it replaced and where the text it put in stands, in bytes of the whole
// text, which don't depend on how lines are wrapped.
struct TUndoData {
  int Row = 0;  // the caret before the edit
  int Col = 0;
  std::int64_t Start = 0;
  std::int64_t Length = 0;
  std::string Text;
};

// The edits of a text that can be undone and redone, shared by all editors that show it.
class TEditorUndoObj {
 public:
  static constexpr int kMinRecords = 64;

  explicit TEditorUndoObj(TEditorScreenStrings& owner) : owner_(owner) {}

  int GetListMax() const { return listMax_; }
  void SetListMax(int value);

  // Records a new edit; nothing can be redone after it.
  void Add(TUndoData record);
  bool CanUndo() const { return !undoList_.empty(); }
  bool CanRedo() const { return !redoList_.empty(); }
  void Undo() { Replay(undoList_, redoList_); }
  void Redo() { Replay(redoList_, undoList_); }
  void Clear();

 private:
  void Replay(std::deque<TUndoData>& from, std::deque<TUndoData>& to);
  void Limit(std::deque<TUndoData>& list);

  TEditorScreenStrings& owner_;
  int listMax_ = kMinRecords;
  std::deque<TUndoData> undoList_;
  std::deque<TUndoData> redoList_;
};

}  // namespace vexlor
