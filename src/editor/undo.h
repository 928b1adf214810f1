#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "editor/positions.h"
#include "editor/row_attributes.h"

namespace vexlor {

class TEditorScreenStrings;

// What takes one edit back: the text that it replaced and where the text it put in stands, in bytes of the whole
// text, which don't depend on how lines are wrapped.
struct TUndoData {
  RowPosition Caret;  // before the edit or its part of a command; in row -1 when it isn't known any more
  std::int64_t Start = 0;
  std::int64_t Length = 0;
  std::string Text;
  int Lines = 0;  // the version of the lines before the edit (see LineHistory)
  struct Bookmark {
    TRowMark Mark;
    std::int64_t Place;  // in bytes of the whole text
    int Puts;            // how often it had been put somewhere
  };
  std::vector<Bookmark> Bookmarks = {};  // on the rows that it replaced
  std::int64_t OwnTextStart = -1;        // that of the screen strings before the edit
  int Part = 0;                          // of a command that is made of others, such as a macro
};

// The edits of a text that can be undone and redone, command by command, shared by all editors that show it.
class TEditorUndoObj {
 public:
  static constexpr int kMinRecords = 64;
  // So many of the newest commands are kept, the older ones as long as all are no larger than this.
  static constexpr int kSureRecords = 256;
  static constexpr std::int64_t kMaxBytes = 256 << 20;
  // Each change of a whole log takes as much as the log: before memory runs out, only the last command is sure.
  static constexpr std::int64_t kMostBytes = std::int64_t{2} << 30;

  explicit TEditorUndoObj(TEditorScreenStrings& owner) : owner_(owner) {}

  // How many commands are kept.
  int GetListMax() const { return listMax_; }
  void SetListMax(int value);

  // Records a new edit; nothing can be redone after it.
  void Add(TUndoData record);
  bool CanUndo() const { return !undoList_.empty(); }
  bool CanRedo() const { return !redoList_.empty(); }
  // A command that is still being made, which a macro does, is only taken back by its last part.
  void Undo() { Replay(undoList_, redoList_); }
  void Redo() { Replay(redoList_, undoList_); }
  void Clear();
  // For lines that wrap otherwise now: whoever takes an edit back finds the caret where that began.
  void ForgetCarets();
  // All that can be come back to.
  void AddLineVersions(std::vector<int*>& versions);

  // Each text has a number, which undo and redo bring back.
  std::int64_t State() const { return state_; }
  // Whether the text is another one than when it was last called unmodified.
  bool Modified() const { return state_ != savedState_; }
  // True: something beside the text has changed, which no undo takes back.
  void SetModified(bool modified) { savedState_ = modified ? -1 : state_; }

 private:
  friend class UndoStep;
  struct Command {
    std::int64_t stateBefore;
    RowPosition caret;  // where it began
    std::vector<TUndoData> edits;
    std::int64_t Bytes() const;
  };
  struct Commands : std::deque<Command> {
    std::int64_t bytes = 0;  // of all
    void Clear() { clear(), bytes = 0; }
  };
  struct OpenSteps {
    int depth = 0;
    int number = 0;
    int part = 0;
    RowPosition caret;      // when the outermost began
    RowPosition partCaret;  // and when the one in it did
  };

  void Replay(Commands& from, Commands& to);
  void Limit(Commands& list);

  TEditorScreenStrings& owner_;
  int listMax_ = kMinRecords;
  Commands undoList_;
  Commands redoList_;
  std::int64_t state_ = 0;
  std::int64_t savedState_ = 0;
  std::int64_t lastState_ = 0;
  std::shared_ptr<OpenSteps> steps_ = std::make_shared<OpenSteps>();
  int joinedStep_ = 0;  // of the last command, 0 when nothing more belongs to it
};

// All edits of the text while this exists are one command to undo, which also brings the caret back to where it was
// when this began. The text may go away meanwhile.
class UndoStep {
 public:
  explicit UndoStep(TEditorScreenStrings& text);
  ~UndoStep() { --steps_->depth; }
  UndoStep(const UndoStep&) = delete;
  UndoStep& operator=(const UndoStep&) = delete;

 private:
  std::shared_ptr<TEditorUndoObj::OpenSteps> steps_;
};

}  // namespace vexlor
