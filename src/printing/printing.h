#pragma once

#include <memory>
#include <string_view>

#include "printing/strings_printer.h"

namespace vexlor {

class PrintDevice;
class TMDIChildWrapper;
struct Workbench;

// Prints documents, on paper or into PDF files.
class Printing {
 public:
  explicit Printing(Workbench& workbench);
  ~Printing();

  // Shows the print settings for the current document; true when it was printed.
  bool MenuFilePrint();

 private:
  PrintedText TextOf(TMDIChildWrapper& document) const;
  std::unique_ptr<TStringsPrinter> Compose(const PrintOptions& options, const PrintedText& text, QWidget* owner,
                                           std::u16string_view noPages);
  void Preview(const PrintOptions& options, const PrintedText& text, QWidget* owner);
  bool Print(const PrintOptions& options, const PrintedText& text, QWidget* owner);
  void DrawWallpaper(QPainter& canvas, const QRect& page, int dotsPerInch) const;

  Workbench& workbench_;
  std::unique_ptr<PrintDevice> device_;  // since the first use: asking for printers takes its time
};

}  // namespace vexlor
