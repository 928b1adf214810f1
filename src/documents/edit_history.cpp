#include <cmath>

#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "documents/window_group.h"
#include "editor/editor_lines.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"

namespace vexlor {

double EditClock() {
  static double last = 0;
  const QDateTime now = QDateTime::currentDateTime();
  const double days = (now.toMSecsSinceEpoch() + now.offsetFromUtc() * qint64{1000}) / 86400000.0 + 25569;
  return last = std::max(days, std::nextafter(last, HUGE_VAL));
}

// What stood below the edit moves by the change of the line count; what stood among removed lines moves to where
// the removal ended.
int TMDIChildList::EditRecord::Shift(int place) const {
  if (added > 0) return start < place || (beforeLine && start == place) ? added : 0;
  if (end >= place) return 0;
  return start >= place ? std::max(added, end - place) : added;
}

bool TMDIChildList::BeginEditing(TMDIChild& window) {
  if (editingWindow_ == &window) return false;
  editingWindow_ = &window;
  TEditor& editor = *window.ActiveEditor();
  rowsBefore_ = editor.GetListCount();
  linesBefore_ = editor.Lines().GetCount();
  int firstRow = startRow_ = editor.Row();
  if (editor.GetSelected() && editor.SelectionMode() == smLine) {
    const TEditorScreenStrings& text = editor.ScreenStrings();
    const int start = editor.GetSelStart();
    const TextPosition end = text.PositionAt(0, start + editor.GetSelLength());
    firstRow = text.OffsetToRow(start);
    // The line behind whole lines isn't part of the edit.
    startRow_ = end.row - (end.byte == 0 && end.row > firstRow);
  }
  startLine_ = editor.RowToLines(startRow_);
  firstLine_ = editor.RowToLines(firstRow);
  replayedRow_ = -1;
  otherPanes_.clear();
  for (TEditor* pane : Panes())
    if (pane != &editor) otherPanes_.emplace(pane, *pane);
  return true;
}

bool TMDIChildList::AdjustEditStart(TMDIChild& window) {
  if (editingWindow_ != &window) return false;
  TEditor& editor = *window.ActiveEditor();
  TEditorScreenStrings& text = editor.ScreenStrings();
  replayedRow_ = text.PositionAt(0, text.UndoObj().ReplayedFrom()).row;
  startRow_ = replayedRow_ + std::max(0, rowsBefore_ - editor.GetListCount());
  startLine_ = editor.RowToLines(replayedRow_) + std::max(0, linesBefore_ - editor.Lines().GetCount());
  return true;
}

bool TMDIChildList::EndEditing(TMDIChild& window) {
  if (editingWindow_ != &window) return false;
  editingWindow_ = nullptr;
  const TEditor* editor = window.ActiveEditor();
  const int end = replayedRow_ >= 0 ? replayedRow_ : editor->Row();

  const EditRecord rows{startRow_, end, editor->GetListCount() - rowsBefore_};
  if (rows.added != 0) {
    for (TEditor* pane : Panes()) {
      const auto view = otherPanes_.find(pane);
      if (view == otherPanes_.end()) continue;
      const RowPosition top = view->second.Top(), caret = view->second.Caret();
      const int topShift = rows.Shift(top.row), caretShift = rows.Shift(caret.row);
      if (topShift != 0 || caretShift != 0) pane->CleanSelection();
      if (topShift != 0) pane->SetTopRowCol({top.row + topShift, top.column});
      if (caretShift != 0) pane->SetRowCol({caret.row + caretShift, caret.column});
    }
    for (TMDIChild* each : windows_)
      if (each != &window) each->UpdateStatusBar(false);
  }

  const int linesAdded = editor->Lines().GetCount() - linesBefore_;
  // Lines of a floating selection are not those of the file.
  if (linesAdded == 0 || floating_) return false;
  EditRecord change{startLine_, editor->RowToLines(end), linesAdded};
  change.first = replayedRow_ >= 0 ? change.end : std::min(firstLine_, change.end);
  change.beforeLine = linesAdded > 0 && editor->ScreenStrings().LineBehindEdit() == startLine_ + linesAdded;
  if (replayedRow_ >= 0) {
    const auto last = std::find_if(editHistory_.rbegin(), editHistory_.rend(),
                                   [](const auto& each) { return !each.second.undone && each.second.undoes == 0; });
    if (last != editHistory_.rend() && last->second.added == -linesAdded && last->second.first == change.first) {
      last->second.undone = true;
      change.undoes = last->first;
    }
  }
  editHistory_.emplace(EditClock(), change);
  for (BoldHit& hit : boldHits_)
    if (hit.second->FileName() == fileName_) hit.first += change.Shift(hit.first - 1);
  if (!boldHits_.empty()) InvalidatePanes();
  return true;
}

void TMDIChildList::ClearEditHistory() {
  editHistory_.clear();
  historyStart_ = EditClock();
}

void TMDIChildList::NoteRoughEdit() {
  lastRoughEdit_ = EditClock();
}

int TMDIChildList::TranslateLine(int line, double time) const {
  if (line < 1) return line;
  // What was noted before an edit that was undone is where it was, also right behind lines that went and came back.
  for (auto record = editHistory_.upper_bound(time); record != editHistory_.end(); ++record)
    if (!record->second.undone && record->second.undoes <= time) line += record->second.Shift(line - 1);
  return line;
}

}  // namespace vexlor
