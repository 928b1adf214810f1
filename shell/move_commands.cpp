/*
 * Binds the commands that move the view or the cursor, and carries out the jump to a line. The
 * handlers use the current document without a check and count on their update callbacks, which
 * disable the actions while there is none.
 */
#include "controls/input_query.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/text.h"
#include "shell/main_window.h"

namespace vexlor {

void TVexlorMainForm::BindMoveCommands() {
  const auto hasDocument = [this](TAction& action) { action.SetEnabled(tabs_->CurrentDocument()); };
  ActionList1.Bind(
      "JumpToLineNumber1", [this] { JumpToLineNumber1Execute(); }, hasDocument);

  const auto bindScroll = [this](const char* name, int direction, const QString& caption) {
    ActionList1.Bind(
        name,
        [=, this] {
          TMDIChildWrapper& document = *tabs_->CurrentDocument();
          const int step = tabs_->GetWheelScrollLines();
          // A negative step stands for a whole page. From top row 40, scrolling up goes to 37 with
          // a step of 3, and to 10 with a step of -1 and 30 visible rows.
          const int rows = step < 0 ? GetDocumentEditor(document).RowCount() : step;
          const int top = GetDocumentTopRow(document) + direction * rows;
          if (TMDIChild* window = document.Window())
            window->ActiveEditor()->SetTopRow(top);
          else
            document.Startup().topRow = top;
        },
        [=, this](TAction& action) {
          const int step = tabs_->GetWheelScrollLines();
          action.SetCaption((step < 0 ? u"ページ"_qs : QString::number(step) + u"行"_qs) + caption);
          action.SetEnabled(tabs_->CurrentDocument());
        });
  };
  bindScroll("LineUp1", -1, u"単位上スクロール(&U)"_qs);
  bindScroll("LineDown1", 1, u"単位下スクロール(&D)"_qs);

  ActionList1.Bind(
      "SetCenterCursor1",
      [this] {
        TEditor& editor = GetDocumentEditor(*tabs_->CurrentDocument());
        editor.CleanSelection();
        // The middle of what is visible now: top row 100 with 40 rows gives row 120.
        editor.SetRow(editor.TopRow() + editor.RowCount() / 2);
      },
      hasDocument);
}

// To the lines that the status row counts, however many rows they take.
void TVexlorMainForm::JumpToLineNumber1Execute() {
  TEditor& editor = GetDocumentEditor(*tabs_->CurrentDocument());
  const int present = editor.RowToLines(editor.Row()) + 1;
  const std::string answer =
      ComboInputBox(FromUnicode(u"指定行に移動"), FromUnicode(u"行番号を入力してください"), std::to_string(present));
  // Text that is no number gives 0, which leaves the cursor where it is, as the present line does.
  const int line = ToUnicode(answer).toInt();
  if (line > 0 && line != present) {
    // The user counts lines from 1, the editor from 0. A number past the last line goes to the end
    // of the rows instead of being refused.
    const int row = line <= editor.Lines().GetCount() ? editor.LinesToRow(line - 1) : editor.GetListCount();
    editor.CleanSelection();
    // Puts the target in the middle: row 200 with 40 visible rows gives top row 180, while row 5
    // would give -15 and is held at 0.
    editor.SetTopRow(std::max(0, row - editor.RowCount() / 2));
    editor.SetRow(row);
  }
  SetFocusToMainWindow(true);
}

}  // namespace vexlor
