#pragma once

#include <QMargins>
#include <QPointer>
#include <QRect>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "editor/cell_text.h"
#include "editor/fountain.h"
#include "editor/row_list.h"
#include "printing/print_options.h"

class QPainter;

namespace vexlor {

// A text as an editor shows it, and stays as it is while it is printed.
struct PrintedText {
  std::string fileName;
  RowStore rows;
  int tabWidth = 8;
  QPointer<TFountain> fountain;  // when it goes, the rest is printed without its colours
  TextLook plain;                // of what the fountain gives no colour
  TColor page = clWhite;
  std::map<const TFountainColor*, TColor> colours = {};  // that are others on paper
};

// Lengths are dots.
struct Paper {
  int dotsPerInch = 0;
  QSize size;
  QMargins border;  // which the printer can't reach
};

// Lays a text out on pages and draws these, on paper as in the preview. Rows are cut to the width of a column; all
// pages hold the same number of them.
class TStringsPrinter {
 public:
  // The options must outlive it. Raises an exception when there is no room for text, or no line to print.
  TStringsPrinter(PrintedText text, const PrintOptions& options, const Paper& paper);

  // Told how far the work has come; false ends it. It may let other events in.
  using Progress = std::function<bool(int position, int maximum)>;
  // Lays the text out; false when it was ended.
  bool Compose(const Progress& progress);

  // The pages that the options let out.
  int PageCount() const { return static_cast<int>(pages_.size()); }
  void DrawPage(QPainter& canvas, int index);
  // Called for each page with its own ground.
  std::function<void(QPainter& canvas, const QRect& page)> OnBackDraw;

  const Paper& GetPaper() const { return paper_; }
  const TRowAttributeStringList& Rows() const { return rows_; }
  // %p page, %f %F file with and without its folder, %y %m %d %t date and time.
  std::string ParseHeader(std::string_view format, int page) const;

 private:
  // The rows on paper; their texts stay where the source has them.
  class PrintedRows : public TRowAttributeStringList {
   public:
    RowStore& Store() { return rows_; }
  };

  int Dots(int millimetres) const;
  void SetUpFont();
  void SetUpPage();
  // Adds the rows of a line of the source.
  void AddLine(int line, const TRowAttributeData* state);
  // The widths of the line's characters, at their first bytes.
  void Measure(std::string_view line, const TRowAttributeData* state);
  // The bytes of the row that begins there.
  std::size_t CutRow(std::string_view line, std::size_t from) const;
  void CountPages();
  TextLook Look(const TFountainColor* colour) const;
  void DrawHeader(QPainter& canvas, const PrintOptions::HeaderSection& header, int y, int page);
  void DrawRow(QPainter& canvas, int row, int x, int y, TFountainParser* parser);

  PrintedText text_;
  const PrintOptions& options_;
  Paper paper_;
  CellText cells_;
  TextLook indicator_;

  QRect area_;   // inside the margins
  int top_ = 0;  // of the first row
  int rowHeight_ = 0;
  int rowsPerColumn_ = 0;
  int numberWidth_ = 0;
  int textWidth_ = 0;
  int wrapWidth_ = 0;
  int columnStep_ = 0;

  TRowAttributeStringList source_;  // a row is a line
  int firstLine_ = 0;
  int lineEnd_ = 0;
  PrintedRows rows_;
  std::vector<int> widths_;  // of the line that is being cut, where there are no cells
  std::vector<int> pages_;   // their numbers
};

}  // namespace vexlor
