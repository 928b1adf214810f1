#pragma once

class QFileDialog;

namespace vexlor {

// Makes up for what the toolkit's own dialog lacks for Japanese users. A desktop's dialog stays as it is.
void FitFileDialog(QFileDialog& dialog);

}  // namespace vexlor
