/*
 * Cuts a text into printed rows and works out which pages hold them. The constructor settles the
 * lines to print, then the fonts, then the page, since the page's measures come from the size of a
 * character cell. Compose then adds the rows line by line, with the parser's state at the start of
 * each when the text has a fountain, and CountPages lists the page numbers last. Compose clears
 * its results first, so it can run again.
 */
#include "printing/strings_printer.h"

#include "editor/fountain_parser.h"
#include "editor/row_states.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Where the editor wraps lines, they are put together again.
RowStore WholeLines(RowStore rows) {
  if (rows.Count() == rows.LineCount()) return rows;
  return RowStore::FromLines(TRowAttributeStringList(std::move(rows)).GetTextStr());
}

// The parser reads up to the first NUL, which is a character like others here, and knows no tabs.
std::string ForParser(std::string text) {
  // Both replacements keep the length, so the positions the parser reports also fit the original
  // line.
  std::replace(text.begin(), text.end(), '\0', '\x01');
  std::replace(text.begin(), text.end(), '\t', ' ');
  return text;
}

}  // namespace

TStringsPrinter::TStringsPrinter(PrintedText text, const PrintOptions& options, const Paper& paper)
    : text_(std::move(text)), options_(options), paper_(paper), source_(WholeLines(std::move(text_.rows))) {
  const int count = source_.GetCount();
  firstLine_ = count > 0 ? options.Line.Start - 1 : 0;  // an empty text has its page, whatever the range
  lineEnd_ = options.Line.Limited ? std::min(options.Line.End.Get(), count) : count;
  if (count > 0 && firstLine_ >= lineEnd_) throw Exception(FromUnicode(u"印刷する行の範囲に、行がありません。"));
  SetUpFont();
  SetUpPage();
}

int TStringsPrinter::Dots(int millimetres) const {
  return qRound(millimetres * paper_.dotsPerInch / 25.4);
}

void TStringsPrinter::SetUpFont() {
  const auto screenDots = [this](int pixels) { return qRound(pixels * paper_.dotsPerInch / 96.0); };
  const PrintOptions::FontSection& font = options_.Font;
  CellText::Fonts fonts;
  fonts.single = {.Name = font.Name,
                  .Size = font.Size,
                  .Style = static_cast<TFontStyles>(font.Style.Get()),
                  .Color = text_.plain.Color,
                  .Charset = font.Charset};
  fonts.characterMargin = font.Fixed ? screenDots(font.FixedPoints) : 0;
  fonts.dotsPerInch = paper_.dotsPerInch;
  fonts.outline = screenDots(font.OutlinePoints);
  fonts.natural = !font.Fixed;
  cells_.SetFonts(fonts);
  // Readers of a file take a gap of a tenth of the size for a blank. So characters are drawn wider until Japanese ones
  // are close enough together, as long as nobody sees it.
  const double size = font.Size * paper_.dotsPerInch / 72.0;
  // A Japanese character takes two cells. At 10pt and 600 dots per inch the size is 83.3 dots, so
  // a cell of 50 gives 112 percent, which is used; one of 55 gives 123, beyond the limit, and
  // nothing is stretched.
  const int stretch = qCeil(100 * 2 * cells_.ColWidth() / 1.08 / size);
  if (font.Fixed && stretch > 100 && stretch <= 116) {
    fonts.stretch = stretch;
    cells_.SetFonts(fonts);
  }

  if (!options_.Option.ColorPrint) {
    text_.page = clWhite;
    text_.plain = {.Color = clBlack, .Style = text_.plain.Style};
  }
  indicator_ = {.Color = options_.Option.ColorPrint ? options_.Option.IndicatorColor.Get() : clBlack,
                .Style = fonts.single.Style};
}

void TStringsPrinter::SetUpPage() {
  const PrintOptions::MarginSection& margin = options_.Margin;
  const QMargins& border = paper_.border;
  area_ = QRect({}, paper_.size)
              .marginsRemoved({std::max(Dots(margin.Left), border.left()), std::max(Dots(margin.Top), border.top()),
                               std::max(Dots(margin.Right), border.right()),
                               std::max(Dots(margin.Bottom), border.bottom())});

  const auto band = [this](const PrintOptions::HeaderSection& header) {
    return header.Location != haNone && !header.Indicator.Get().empty() ? cells_.CharHeight() * 3 / 2 : 0;
  };
  top_ = area_.top() + band(options_.Header);
  rowHeight_ = cells_.CharHeight() + Dots(margin.Line);
  // QRect's bottom() is the last line of dots inside, hence the 1. From 100 to 3099 without header
  // or footer, rows of 50 dots fit 60 times.
  rowsPerColumn_ = (area_.bottom() + 1 - band(options_.Footer) - top_) / rowHeight_;

  const int cell = cells_.ColWidth();
  const int columns = options_.Column.Count;
  const int gap = Dots(options_.Column.Margin);
  numberWidth_ = options_.Line.Display ? (QString::number(source_.GetCount()).size() + 2) * cell : 0;
  textWidth_ = (area_.width() - gap * (columns - 1)) / columns - numberWidth_;
  columnStep_ = gap + numberWidth_ + textWidth_;
  // Slanted letters reach beyond their width.
  const bool slanted =
      (options_.Font.Style & (fsBold | fsItalic)) || (text_.fountain && text_.fountain->HasItalicFontStyle());
  wrapWidth_ = textWidth_ - (slanted ? cell : 0);
  // A Japanese character needs two cells, and CountPages divides by the rows, which must not be
  // zero.
  if (rowsPerColumn_ < 1 || wrapWidth_ < 2 * cell)
    throw Exception(FromUnicode(u"余白や段組の指定により、文章を印刷する場所がありません。"));
}

bool TStringsPrinter::Compose(const Progress& progress) {
  RowStore& rows = rows_.Store();
  rows.Clear();
  pages_.clear();
  QElapsedTimer quiet;
  quiet.start();
  std::optional<RowStates> states;
  // Calling `progress` lets other events in. They may delete the fountain, and with it what the parser needs, so the
  // parser is made anew afterwards.
  const auto letIn = [&](const TRowAttributeStringList& list, int line) {
    if (quiet.elapsed() < 30) return true;
    const int row = states ? states->Row() : 0;
    const TRowAttributeData state = states ? states->State() : TRowAttributeData();
    // Row and state are copied out before this, as both live in the object being dropped.
    states.reset();
    if (!progress(line - firstLine_, lineEnd_ - firstLine_)) return false;
    if (text_.fountain) states.emplace(list, *text_.fountain, row, state);
    quiet.restart();
    return true;
  };

  if (text_.fountain) {
    states.emplace(source_, *text_.fountain);
    states->StartFor(firstLine_);
  }
  // Reads the lines before the range without printing them, since something begun there may still
  // be open at its first line.
  while (states && states->Row() < firstLine_) {
    states->Next();
    if (!letIn(source_, firstLine_)) return false;
  }
  if (states) {
    // Copied first, because emplace destroys the old object before making the new one. From here
    // on rows_ is read, whose row 0 is the first printed line.
    const TRowAttributeData state = states->State();
    states.emplace(rows_, *text_.fountain, 0, state);
  }
  for (int line = firstLine_; line < lineEnd_; ++line) {
    AddLine(line, states ? &states->State() : nullptr);
    // Catches up with the rows just added, so that the state is again that of the next line's
    // first row when AddLine needs it.
    while (states && states->Row() < rows_.GetCount()) {
      rows_.SetState(states->Row(), states->State());
      states->Next();
      if (!letIn(rows_, line)) return false;
    }
    if (!letIn(rows_, line)) return false;
  }
  CountPages();
  return true;
}

void TStringsPrinter::AddLine(int line, const TRowAttributeData* state) {
  const RowStore& source = source_.Rows();
  const std::string_view text = source.Text(line);
  const TextOwner owner = source.Owner(line);
  const int breakLength = source.BreakLength(line);
  const TRowAttribute attribute = source.Attribute(line);
  RowStore& rows = rows_.Store();
  const bool tabs = text.find('\t') != std::string_view::npos;
  if (!cells_.IsNatural() && !tabs && cells_.Width(text, 0) <= wrapWidth_)
    return rows.Append(owner, text, breakLength, attribute);
  if (cells_.IsNatural()) Measure(text, state);
  for (std::size_t from = 0;;) {
    const std::size_t length = CutRow(text, from);
    const bool last = from + length == text.size();
    // Only the last row carries the line's own break; those before it are marked as wrapped. An
    // empty line still gives one row.
    rows.Append(owner, text.substr(from, length), last ? breakLength : 0, last ? attribute : raWrapped);
    if (last) return;
    from += length;
  }
}

void TStringsPrinter::Measure(std::string_view line, const TRowAttributeData* state) {
  // One entry per byte: a character's width stands at its first byte, and the others stay 0.
  widths_.assign(line.size(), 0);
  std::size_t at = 0;
  const auto measureTo = [&](std::size_t end, TFontStyles style) {
    while (at < end) {
      const std::size_t length = CharacterLength(line, at);
      widths_[at] = cells_.Width(line[at] == '\t' ? " " : line.substr(at, length), style);
      at += length;
    }
  };
  if (state && text_.fountain) {
    const std::string text = ForParser(std::string(line));
    const std::unique_ptr<TFountainParser> parser = text_.fountain->CreateParser();
    parser->NewData(text.c_str(), *state);
    while (parser->NextToken() != tokEof && parser->TokenLength() > 0) {
      measureTo(parser->SourcePos(), text_.plain.Style);
      measureTo(parser->SourcePos() + parser->TokenLength(), Look(parser->TokenToFountainColor()).Style);
    }
  }
  measureTo(line.size(), text_.plain.Style);
}

// Gives the length of the next row in bytes, at least one character if there is one left, or
// AddLine would not come to an end. In a fixed font with room for ten cells, "hello world again"
// is cut after ten bytes, or after six, behind the blank, when words are kept whole.
std::size_t TStringsPrinter::CutRow(std::string_view line, std::size_t from) const {
  int x = 0, column = 0;
  std::size_t at = from, afterWord = from;
  bool indents = true;  // no row ends there: the text would begin below it, at the margin
  while (at < line.size()) {
    const int length = static_cast<int>(CharacterLength(line, at));
    const bool tab = line[at] == '\t';
    // Tabs count from the start of the row: with a width of 8, one in column 3 takes 5.
    const int columns = tab ? text_.tabWidth - column % text_.tabWidth : length;
    const int width = !cells_.IsNatural() ? columns * cells_.ColWidth() : tab ? columns * widths_[at] : widths_[at];
    const bool fits = x + width <= wrapWidth_;
    if (!fits && !tab && at > from) break;
    const bool blank = static_cast<unsigned char>(line[at]) <= ' ';
    indents = indents && (blank || line.substr(at, 2) == "\x81\x40");
    x += width;
    column += columns;
    at += length;
    // Words end with a blank, and each Japanese character is one.
    if (!indents && (length > 1 || blank)) afterWord = at;
    if (!fits) return at - from;  // a tab keeps what there is room for
  }
  // A word longer than the row is cut in the middle, as afterWord is then still at the start.
  const bool cutWord = at < line.size() && afterWord < at && afterWord > from;
  return (cutWord && options_.Option.WordBreak ? afterWord : at) - from;
}

void TStringsPrinter::CountPages() {
  const PrintOptions::PageSection& range = options_.Page;
  const int perPage = rowsPerColumn_ * options_.Column.Count;
  // Rounded up: 121 rows at 60 a page make 3 pages.
  const int count = std::max(1, (rows_.GetCount() + perPage - 1) / perPage);
  const int end = range.Limited ? std::min(range.End.Get(), count) : count;
  // Numbers go by the whole layout: 2 to 9 of five pages with only the odd ones gives 3 and 5. The
  // list may end up empty.
  for (int page = range.Start; page <= end; ++page)
    if (range.Option == poBoth || (page % 2 == 1) == (range.Option == poOdd)) pages_.push_back(page);
}

}  // namespace vexlor
