#include <cmath>

#include "documents/document_window.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"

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
  if (added > 0) return start < place ? added : 0;
  if (end >= place) return 0;
  return start >= place ? std::max(added, end - place) : added;
}

static PaneView ViewOf(const TEditor& pane) {
  return {pane.TopRow(), pane.TopCol(), pane.Row(), pane.Col()};
}

bool TMDIChildList::BeginEditing(TMDIChild& window) {
  if (editingWindow_ == &window) return false;
  editingWindow_ = &window;
  TEditor& editor = *window.ActiveEditor();
  rowsBefore_ = editor.GetListCount();
  linesBefore_ = editor.Lines().GetCount();
  startRow_ = editor.Row();
  startLine_ = editor.RowToLines(startRow_);
  for (TMDIChild* each : windows_) {
    each->firstView_ = ViewOf(*each->FirstPane());
    if (each->SecondPane()) each->secondView_ = ViewOf(*each->SecondPane());
  }
  return true;
}

bool TMDIChildList::AdjustEditStart(TMDIChild& window) {
  if (editingWindow_ != &window) return false;
  TEditor& editor = *window.ActiveEditor();
  startRow_ = editor.Row() + rowsBefore_ - editor.GetListCount();
  startLine_ = editor.RowToLines(editor.Row()) + linesBefore_ - editor.Lines().GetCount();
  return true;
}

bool TMDIChildList::EndEditing(TMDIChild& window) {
  if (editingWindow_ != &window) return false;
  editingWindow_ = nullptr;
  const TEditor* editor = window.ActiveEditor();

  const EditRecord rows{startRow_, editor->Row(), editor->GetListCount() - rowsBefore_};
  const auto movePane = [&](TEditor* pane, const PaneView& view) {
    if (!pane || pane == editor) return;
    const int topShift = rows.Shift(view.topRow);
    const int rowShift = rows.Shift(view.row);
    if (topShift != 0 || rowShift != 0) pane->CleanSelection();
    if (topShift != 0) {
      pane->SetTopRow(view.topRow + topShift);
      pane->SetTopCol(view.topColumn);
    }
    if (rowShift != 0) pane->SetRowCol(view.row + rowShift, view.column);
  };
  if (rows.added != 0)
    for (TMDIChild* each : windows_) {
      movePane(each->FirstPane(), each->firstView_);
      movePane(each->SecondPane(), each->secondView_);
      if (each != &window) each->UpdateStatusBar(false);
    }

  const int linesAdded = editor->Lines().GetCount() - linesBefore_;
  // Lines of a floating selection are not those of the file.
  if (linesAdded == 0 || floating_) return false;
  editHistory_.emplace(EditClock(), EditRecord{startLine_, editor->RowToLines(editor->Row()), linesAdded});
  if (!boldHits_.empty()) InvalidatePanes();
  return true;
}

int TMDIChildList::TranslateLine(int line, double time) const {
  if (line < 1) return line;
  for (auto record = editHistory_.upper_bound(time); record != editHistory_.end(); ++record)
    line += record->second.Shift(line - 1);
  return line;
}

}  // namespace vexlor
