#include "editor/line_position.h"

#include "editor/editor.h"
#include "editor/editor_lines.h"

namespace vexlor {

void LineColToRowCol(const TEditor& editor, int line, int offset, int& row, int& column) {
  row = editor.LinesToRow(std::clamp(line, 0, std::max(editor.Lines().GetCount() - 1, 0)));
  size_t rest = std::max(offset, 0);
  while (editor.ListRows(row) == raWrapped && rest >= editor.ListStr(row).size()) rest -= editor.ListStr(row++).size();
  column = editor.ExpandTabLength(editor.ListStr(row).substr(0, rest));
}

}  // namespace vexlor
