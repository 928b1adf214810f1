#include "editor/undo.h"

#include <algorithm>

#include "editor/editor_client.h"
#include "editor/screen_strings.h"

namespace vexlor {

void TEditorUndoObj::SetListMax(int value) {
  listMax_ = std::max(value, kMinRecords);
  Limit(undoList_);
}

void TEditorUndoObj::Limit(std::deque<TUndoData>& list) {
  while (list.size() > static_cast<std::size_t>(listMax_)) list.pop_front();
}

void TEditorUndoObj::Add(TUndoData record) {
  redoList_.clear();
  undoList_.push_back(std::move(record));
  Limit(undoList_);
}

void TEditorUndoObj::Clear() {
  undoList_.clear();
  redoList_.clear();
}

void TEditorUndoObj::Replay(std::deque<TUndoData>& from, std::deque<TUndoData>& to) {
  if (from.empty()) return;
  EditorClient& client = owner_.GetActiveClient();
  const CaretUpdate update(client);
  int row = from.back().Row;
  int col = from.back().Col;
  owner_.InUpdate([&] {
    const TUndoData& record = from.back();
    TextPosition start = owner_.PositionAt(0, record.Start);
    TextPosition end = owner_.PositionAt(0, record.Start + record.Length);
    to.push_back(owner_.Replace(start, end, record.Text));
    from.pop_back();
    Limit(to);
    owner_.UpdateColouring(owner_.DrawInfo().StartRow, owner_.DrawInfo().InsertedRows);
  });
  client.SetRow(row);
  client.SetCol(col);
}

}  // namespace vexlor
