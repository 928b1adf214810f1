// How a page looks, wherever it is drawn.

#include "editor/columns.h"
#include "editor/fountain_parser.h"
#include "foundation/date_texts.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "printing/strings_printer.h"

namespace vexlor {

// Builds the header or footer text for one page by a single pass over `format`. The clock is read
// once, before the loop, so that year, month, day and time within one text belong to the same
// moment.
std::string TStringsPrinter::ParseHeader(std::string_view format, int page) const {
  const QDateTime now = QDateTime::currentDateTime();
  std::string text;
  for (std::size_t at = 0; at < format.size(); ++at) {
    // A "%" with nothing behind it stands for itself. Other text is copied a whole character at a
    // time, so the later bytes of a multi-byte character are never tested as a "%"; the loop's own
    // ++at makes up for the -1.
    if (format[at] != '%' || at + 1 == format.size()) {
      text += format.substr(at, CharacterLength(format, at));
      at += CharacterLength(format, at) - 1;
      continue;
    }
    switch (const char letter = format[++at]) {
      case 'p':
        text += std::to_string(page);
        break;
      case 'f':
        text += text_.fileName;
        break;
      case 'F':
        text += ExtractFileName(text_.fileName);
        break;
      case 'y':
        text += std::to_string(now.date().year());
        break;
      case 'm':
        text += std::to_string(now.date().month());
        break;
      case 'd':
        text += std::to_string(now.date().day());
        break;
      case 't':
        text += FormatDateTime("tt", now);
        break;
      // A letter without a meaning stays and loses its percent sign, which is also how "%%" gives
      // "%".
      default:
        text += letter;
    }
  }
  return text;
}

// Without ColorPrint only the style of the token is kept: the text is black and the token's own
// background is dropped. Otherwise an entry in text_.colours replaces the text colour alone, and
// the background stays as TokenLook gave it.
TextLook TStringsPrinter::Look(const TFountainColor* colour) const {
  TextLook look = TokenLook(colour, text_.plain, text_.page);
  if (!options_.Option.ColorPrint) return {.Color = clBlack, .Style = look.Style};
  if (const auto other = text_.colours.find(colour); other != text_.colours.end()) look.Color = other->second;
  return look;
}

void TStringsPrinter::DrawHeader(QPainter& canvas, const PrintOptions::HeaderSection& header, int y, int page) {
  if (header.Location == haNone) return;
  const std::string text = ParseHeader(header.Indicator.Get(), page);
  const int width = cells_.Width(text, indicator_.Style), room = area_.width() - width;
  // `room` is negative for a text wider than the area, and so is `x` when it is centred or at the
  // right; the max() below then starts the text at the left edge.
  const int x = header.Location == haLeft ? 0 : header.Location == haRight ? room : room / 2;
  canvas.save();
  if (room < 0) {  // smaller, so that the date and the page behind a long title aren't cut off
    const double scale = static_cast<double>(area_.width()) / width;
    // The shift keeps the point (area_.left(), y) in place while all else shrinks towards it. With
    // left 100, area width 1000 and text width 2000 the scale is 0.5 and the shift 50, so 100
    // stays 100 and the text's end at 2100 comes to 1100, the area's right edge.
    canvas.translate(area_.left() * (1 - scale), y * (1 - scale));
    canvas.scale(scale, scale);
  }
  cells_.Add(text, area_.left() + std::max(x, 0), y, indicator_, area_.left(),
             area_.left() + std::max(width, area_.width()));
  // The cells must be drawn before restore(), while the smaller scale still holds.
  cells_.Draw(canvas);
  canvas.restore();
}

// `index` counts the pages chosen for printing from 0, whereas the entry in pages_ is the page's
// number in the whole text, from 1. Rows and the "%p" of the header go by that number.
void TStringsPrinter::DrawPage(QPainter& canvas, int index) {
  const int page = pages_.at(index);
  const QRect reached = QRect({}, paper_.size).marginsRemoved(paper_.border);
  if (text_.page != clWhite) canvas.fillRect(reached, ToQColor(text_.page));
  if (OnBackDraw) OnBackDraw(canvas, reached);
  DrawHeader(canvas, options_.Header, area_.top(), page);

  const std::unique_ptr<TFountainParser> parser = text_.fountain ? text_.fountain->CreateParser() : nullptr;
  const RowStore& rows = rows_.Rows();
  // With 60 rows in a column and 2 columns, page 3 starts at row (3 - 1) * 60 * 2 = 240. The row
  // runs on from column to column and isn't set again.
  int row = (page - 1) * rowsPerColumn_ * options_.Column.Count;
  for (int column = 0; column < options_.Column.Count; ++column) {
    const int x = area_.left() + column * columnStep_ + numberWidth_;
    for (int place = 0; place < rowsPerColumn_ && row < rows.Count(); ++place, ++row) {
      const int y = top_ + place * rowHeight_;
      // A row that continues a wrapped one gets no number, so each line is numbered once, at its
      // first row.
      if (numberWidth_ > 0 && (row == 0 || rows.Attribute(row - 1) != raWrapped)) {
        const std::string number = std::to_string(firstLine_ + rows.LinesBefore(row) + 1) + ':';
        cells_.Add(number, x - cells_.Width(number, indicator_.Style), y, indicator_, 0, x);
      }
      DrawRow(canvas, row, x, y, parser.get());
      // Row after row, so that a text is found and copied as it reads.
      cells_.Draw(canvas);
    }
  }
  // QRect::bottom() is the last row of dots inside the area, hence the + 1: the footer's cells end
  // exactly at the area's lower edge.
  DrawHeader(canvas, options_.Footer, area_.bottom() + 1 - cells_.CharHeight(), page);
}

void TStringsPrinter::DrawRow(QPainter& canvas, int row, int x, int y, TFountainParser* parser) {
  const ColumnRules tabs{.tabWidth = text_.tabWidth};
  std::string text = ExpandTab(rows_.Get(row), tabs);
  const std::size_t length = text.size();
  const int right = paper_.size.width();
  // With what follows in the next row, so that a word cut between them has its colour.
  if (rows_.GetRows(row) == raWrapped) text += rows_.Get(row + 1).substr(0, 256);
  // The parser gets a plain C string, which would end at a zero byte. One byte replaces another,
  // so `length` and all positions stay right.
  std::replace(text.begin(), text.end(), '\0', '\x01');

  std::size_t at = 0;
  // Draws the bytes from `at` up to `end` in one look and moves `x` and `at` behind them. The
  // pieces must therefore come in order and without gaps.
  const auto add = [&](std::size_t end, const TextLook& look) {
    const std::string_view piece = std::string_view(text).substr(at, end - at);
    const int width = cells_.Width(piece, look.Style);
    if (look.BkColor != clNone && look.BkColor != text_.page)
      canvas.fillRect(x, y, width, cells_.CharHeight(), ToQColor(look.BkColor));
    cells_.Add(piece, x, y, look, 0, right);
    x += width;
    at = end;
  };
  if (parser) {
    // The stored state lets the parser begin in the middle of a text, for instance in a comment
    // opened rows earlier.
    parser->NewData(text.c_str(), rows_.GetState(row));
    while (parser->NextToken() != tokEof) {
      const std::size_t start = parser->SourcePos(), tokenLength = parser->TokenLength();
      if (start >= length || tokenLength == 0) break;
      if (start > at) add(start, text_.plain);
      // The text borrowed from the next row only helps to recognise the token. In a row of 80
      // bytes a token of 10 that starts at 76 is drawn up to 80, and the next one ends the loop.
      add(std::min(start + tokenLength, length), Look(parser->TokenToFountainColor()));
    }
  }
  if (at < length) add(length, text_.plain);
}

}  // namespace vexlor
