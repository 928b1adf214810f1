#pragma once

#include <QElapsedTimer>
#include <QProgressDialog>

#include "printing/strings_printer.h"

namespace vexlor {

// Shows how far the pages are, and lets the user end the work.
class TFormStringsPrinterProgress : public QProgressDialog {
 public:
  TFormStringsPrinterProgress(QWidget* owner, const QString& caption);
  // False when the work is to end.
  bool Progress(int position, int maximum);

 private:
  QElapsedTimer shown_;
};

// Shows the pages as they will stand on the paper, one at a time.
void PreviewPages(TStringsPrinter& pages, QWidget* owner);

}  // namespace vexlor
