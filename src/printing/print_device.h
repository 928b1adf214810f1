#pragma once

#include <QPageLayout>
#include <QString>
#include <string>

#include "printing/strings_printer.h"

class QWidget;

namespace vexlor {

// Where pages go: the printer, paper and direction that the user has chosen, also in an earlier session. Without a
// printer that is a PDF file.
class PrintDevice {
 public:
  PrintDevice();

  bool IsFile() const { return printer_.isEmpty(); }
  Paper GetPaper() const;
  // Asks for another printer, paper or direction.
  void SetUp(QWidget* owner);

  // Draws all pages; false when that was ended. Raises an exception when the printer doesn't take them.
  bool Print(TStringsPrinter& pages, const QString& title, const TStringsPrinter::Progress& progress) const;
  // The same into a file, which is written whole or not at all.
  bool Write(TStringsPrinter& pages, const std::string& fileName, const TStringsPrinter::Progress& progress) const;

 private:
  QString printer_;  // its name; empty for a file
  QPageLayout layout_;
};

}  // namespace vexlor
