/*
 * Keeps the log of edits behind undo and redo. Add puts an edit into the newest command or starts
 * another, depending on the UndoStep objects that are alive, whose depth and numbers both classes
 * share through steps_. Replay moves a command from one list to the other by taking its edits
 * back, last first, and recording the inverse of each, so one method serves both directions.
 * Whatever makes a list grow has to update its bytes and then call Limit.
 */
#include "editor/undo.h"

#include <algorithm>

#include "editor/editor_client.h"
#include "editor/screen_strings.h"

namespace vexlor {

UndoStep::UndoStep(TEditorScreenStrings& text) : steps_(text.UndoObj().steps_) {
  const RowPosition caret{text.GetActiveClient().GetRow(), text.GetActiveClient().GetCol()};
  if (++steps_->depth == 1) {
    ++steps_->number;
    steps_->caret = caret;
  } else if (steps_->depth == 2) {
    // An edit made directly at depth 1 raises part in Add instead, so it doesn't share a part with
    // a nested step.
    ++steps_->part;
    steps_->partCaret = caret;
  }
}

void TEditorUndoObj::SetListMax(int value) {
  listMax_ = std::max(value, kMinRecords);
  Limit(undoList_);
}

std::int64_t TEditorUndoObj::Command::Bytes() const {
  std::int64_t bytes = 0;
  for (const TUndoData& edit : edits) bytes += sizeof edit + edit.Text.size();
  return bytes;
}

void TEditorUndoObj::Limit(Commands& list) {
  // With listMax_ at 64 the second test can't apply, as it needs more than 256 commands. None of
  // the tests drops the last command left.
  while (list.size() > static_cast<std::size_t>(listMax_) || (list.size() > kSureRecords && list.bytes > kMaxBytes) ||
         (list.size() > 1 && list.bytes > kMostBytes)) {
    list.bytes -= list.front().Bytes();
    list.pop_front();
  }
}

void TEditorUndoObj::Add(TUndoData record) {
  redoList_.Clear();
  const int step = steps_->depth > 0 ? steps_->number : 0;
  // The exchange marks this step as joined, so its next edit finds the numbers equal and goes into
  // the same command.
  if (step == 0 || std::exchange(joinedStep_, step) != step || undoList_.empty())
    undoList_.push_back({state_, step == 0 ? record.Caret : steps_->caret, {}});
  std::vector<TUndoData>& edits = undoList_.back().edits;
  if (steps_->depth < 2)
    ++steps_->part;
  else if (edits.empty() || edits.back().Part != steps_->part)
    record.Caret = steps_->partCaret;
  record.Part = steps_->part;
  undoList_.bytes += sizeof record + record.Text.size();
  edits.push_back(std::move(record));
  state_ = ++lastState_;
  Limit(undoList_);
}

void TEditorUndoObj::Clear() {
  undoList_.Clear();
  redoList_.Clear();
  joinedStep_ = 0;
}

void TEditorUndoObj::ForgetCarets() {
  for (Commands* list : {&undoList_, &redoList_})
    for (Command& command : *list) {
      command.caret.row = -1;
      for (TUndoData& edit : command.edits) edit.Caret.row = -1;
    }
  steps_->caret.row = steps_->partCaret.row = -1;
}

void TEditorUndoObj::AddLineVersions(std::vector<int*>& versions) {
  for (Commands* list : {&undoList_, &redoList_})
    for (Command& command : *list)
      for (TUndoData& edit : command.edits) versions.push_back(&edit.Lines);
}

void TEditorUndoObj::Replay(Commands& from, Commands& to) {
  if (from.empty()) return;
  std::vector<TUndoData>& edits = from.back().edits;
  std::size_t kept = 0;  // of a command that is still being made all but the last part
  const bool isOpen = &from == &undoList_ && steps_->depth > 0 && joinedStep_ == steps_->number;
  // With parts 1, 2, 2, kept goes from 2 to 1, and only the last two edits are taken back.
  if (isOpen)
    for (kept = edits.size() - 1; kept > 0 && edits[kept - 1].Part == edits.back().Part;) --kept;
  if (kept == 0) joinedStep_ = 0;
  EditorClient& client = owner_.GetActiveClient();
  client.CleanSelection();
  const CaretUpdate update(client);
  const TUndoData& first = edits[kept];
  // Copied now, since popping the edits below invalidates first.
  const RowPosition caret = isOpen ? first.Caret : from.back().caret;
  const std::int64_t start = first.Start;
  owner_.InUpdate([&] {
    Command inverse{state_, {client.GetRow(), client.GetCol()}, {}};
    from.bytes -= from.back().Bytes();
    for (; edits.size() > kept; edits.pop_back()) {
      const TUndoData& edit = edits.back();
      inverse.edits.push_back(owner_.TakeBack(edit));
      owner_.ownTextStart_ = edit.OwnTextStart;
    }
    // A command taken back whole returns to its old number, so Modified turns false again if that
    // one was saved; a part taken back gets a new number.
    state_ = kept > 0 ? ++lastState_ : from.back().stateBefore;
    if (kept > 0)
      from.bytes += from.back().Bytes();
    else
      from.pop_back();
    to.bytes += inverse.Bytes();
    to.push_back(std::move(inverse));
    Limit(to);
    owner_.UpdateColouring(owner_.DrawInfo().StartRow, owner_.DrawInfo().InsertedRows);
  });
  if (caret.row < 0) return client.SetSelIndex(0, start);
  client.SetRow(caret.row);
  client.SetCol(caret.column);
}

}  // namespace vexlor
