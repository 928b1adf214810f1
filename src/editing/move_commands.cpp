#include "editing/move_commands.h"

#include "controls/input_query.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"

namespace vexlor {

MoveCommands::MoveCommands(Workbench& workbench) : workbench_(workbench), tabs_(workbench.tabs) {
  const auto hasDocument = [this](TAction& action) { action.SetEnabled(tabs_.CurrentDocument()); };
  workbench_.commands.Bind(
      "JumpToLineNumber1", [this] { JumpToLineNumber1Execute(); }, hasDocument);

  const auto bindScroll = [this](const char* name, int direction, const QString& caption) {
    workbench_.commands.Bind(
        name,
        [=, this] {
          TMDIChildWrapper& document = *tabs_.CurrentDocument();
          const int step = tabs_.GetWheelScrollLines();
          const int rows = step < 0 ? GetDocumentEditor(document).RowCount() : step;
          const int top = GetDocumentTopRow(document) + direction * rows;
          if (TMDIChild* window = document.Window())
            window->ActiveEditor()->SetTopRow(top);
          else
            document.Startup().top.row = top;
        },
        [=, this](TAction& action) {
          const int step = tabs_.GetWheelScrollLines();
          action.SetCaption((step < 0 ? u"ページ"_s : QString::number(step) + u"行"_s) + caption);
          action.SetEnabled(tabs_.CurrentDocument());
        });
  };
  bindScroll("LineUp1", -1, u"単位上スクロール(&U)"_s);
  bindScroll("LineDown1", 1, u"単位下スクロール(&D)"_s);

  workbench_.commands.Bind(
      "SetCenterCursor1",
      [this] {
        TEditor& editor = GetDocumentEditor(*tabs_.CurrentDocument());
        editor.CleanSelection();
        editor.SetRow(editor.TopRow() + editor.RowCount() / 2);
      },
      hasDocument);
}

// To the lines that the status row counts, however many rows they take.
void MoveCommands::JumpToLineNumber1Execute() {
  TEditor& editor = GetDocumentEditor(*tabs_.CurrentDocument());
  const int present = editor.RowToLines(editor.Row()) + 1;
  const std::string answer =
      ComboInputBox(FromUnicode(u"指定行に移動"), FromUnicode(u"行番号を入力してください"), std::to_string(present));
  const int line = ToUnicode(answer).normalized(QString::NormalizationForm_KC).toInt();  // also "１２"
  if (line > 0 && line != present) {
    const int row = line <= editor.Lines().GetCount() ? editor.LinesToRow(line - 1) : editor.GetListCount();
    editor.CleanSelection();
    editor.SetTopRow(std::max(0, row - editor.RowCount() / 2));
    editor.SetRow(row);
  }
  workbench_.panels.SetFocusToMainWindow(true);
}

}  // namespace vexlor
