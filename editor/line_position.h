#pragma once

#include <string>

namespace vexlor {

class TEditor;

// Where a byte of a logical line stands on the screen, wrapped rows counted. The line is kept within the text and the
// offset within the line; the end of a wrapped row is the start of the next one.
void LineColToRowCol(const TEditor& editor, int line, int offset, int& row, int& column);

}  // namespace vexlor
