/*
 * Composes small texts into printed rows and pages and checks the cuts, the page counts and the
 * ink. Printing sets up text, options and a paper that measures a whole number of character cells,
 * so that expectations can be written as strings. A test then changes the options and composes,
 * which makes a new printer from the current state. Where colours matter, a page is drawn into an
 * image and Inks turns a row of it back into one letter per cell.
 */
#include "printing/strings_printer.h"

#include <gtest/gtest.h>

#include "editor/editor_fountain.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {
namespace {

constexpr int dots = 96;

// A printer of rows of so many cells, without margins, header and numbers.
struct Printing {
  // It stands before options, which is built from its top element: members are made in the order
  // they are declared.
  TORVConfigFile settings;
  PrintOptions options{*settings.Top()};
  Paper paper{dots, {}, {}};
  PrintedText text;
  std::unique_ptr<TEditorFountain> fountain = MakeFountain<TEditorFountain>();

  Printing(std::u16string_view written, int columns, int rows) {
    PrintOptions::MarginSection& margin = options.Margin;
    for (Setting<int>* each : {&margin.Left, &margin.Right, &margin.Top, &margin.Bottom}) *each = 0;
    options.Footer.Location = haNone;
    options.Line.Display = false;
    options.Font.FixedPoints = 0;
    options.Option.ColorPrint = true;
    text.rows = RowStore::FromText(FromUnicode(written));
    text.tabWidth = 4;
    text.plain.Color = clBlack;
    CellText cells;
    TFont font;
    font.Name = options.Font.Name;
    font.Size = options.Font.Size;
    cells.SetFonts({.single = font, .dotsPerInch = dots});
    // Measured with the font set at this point. A test that changes the font later keeps this
    // paper, so its 20 columns are still cells of the first font.
    paper.size = {columns * cells.ColWidth(), rows * cells.CharHeight()};
    fountain->Brackets->Add("/*", "*/")->ItemColor->Color = clRed;
    text.fountain = fountain.get();
  }

  std::unique_ptr<TStringsPrinter> Compose() {
    auto printer = std::make_unique<TStringsPrinter>(text, options, paper);
    printer->Compose([](int, int) { return true; });
    return printer;
  }
  std::vector<QString> Rows() {
    std::vector<QString> rows;
    const auto printer = Compose();
    for (int i = 0; i < printer->Rows().GetCount(); ++i) rows.push_back(ToUnicode(printer->Rows().Get(i)));
    return rows;
  }
};

TEST(StringsPrinter, CutsLongLinesAtWordsAndCharacters) {
  // Wide characters take two cells: "a日本語は" fills nine, and the next one doesn't fit into the
  // tenth. Without word breaks "one two three" is cut after ten characters; with them the cut goes
  // back behind "two ". Blanks at the start of a line are no place for a cut, and a tab that runs
  // over the edge stays on its row, as in "abcdefghi\t".
  struct {
    const char16_t* text;
    bool wordBreak;
    std::vector<QString> rows;  // of ten cells
  } const cases[] = {
      {u"", true, {}},
      {u"\r\n", true, {u""_s}},
      {u"0123456789\r\nnext", true, {u"0123456789"_s, u"next"_s}},
      {u"one two three", true, {u"one two "_s, u"three"_s}},
      {u"one two three", false, {u"one two th"_s, u"ree"_s}},
      {u"onelongword and", true, {u"onelongwor"_s, u"d and"_s}},
      {u"日本語は文字で切る", true, {u"日本語は文"_s, u"字で切る"_s}},
      {u"a日本語は文字で", false, {u"a日本語は"_s, u"文字で"_s}},
      {u"    longword x", true, {u"    longwo"_s, u"rd x"_s}},
      {u"　longwords", true, {u"　longword"_s, u"s"_s}},
      {u"\tabc\tdef", true, {u"\tabc\t"_s, u"def"_s}},
      {u"abcdefghi\tx", true, {u"abcdefghi\t"_s, u"x"_s}},
      {u"한국어글자말", true, {u"한국어글자"_s, u"말"_s}},  // characters that Shift-JIS lacks
  };
  for (const auto& one : cases) {
    Printing test(one.text, 10, 20);
    test.options.Option.WordBreak = one.wordBreak;
    EXPECT_EQ(test.Rows(), one.rows) << QString::fromUtf16(one.text).toStdString();
  }
}

TEST(StringsPrinter, MeasuresLettersWhereThereAreNoCells) {
  Printing test(u"iiiiiiiiiiiiiiiiiiii WWWWWWWWWWWWWWWWWWWW", 20, 20);
  test.options.Font.Fixed = false;
  test.options.Font.Name = FromUnicode(u"IPAPGothic");
  const std::vector<QString> rows = test.Rows();
  // An i is narrower than a cell and a W wider, so the first row holds more than twenty characters
  // and a row of W's fewer.
  ASSERT_GE(rows.size(), 3u);
  EXPECT_GT(rows[0].size(), 20);
  EXPECT_LT(rows[1].size(), 20);
}

TEST(StringsPrinter, LetsOutPagesAsTheOptionsSay) {
  struct {
    int start, end;  // 0 for no end
    TStringsPrinterPageOption option;
    int columns;
    // A hundred lines at ten rows a page give 10 pages, and three columns hold 30 lines a page,
    // which gives 4. Pages 2 to 5 have the odd ones 3 and 5. A range that starts behind the last
    // page or ends before its start gives none, without an error.
    int pages;
  } const cases[] = {{1, 0, poBoth, 1, 10}, {3, 4, poBoth, 1, 2},  {1, 0, poEven, 1, 5}, {2, 5, poOdd, 1, 2},
                     {1, 0, poBoth, 3, 4},  {11, 0, poBoth, 1, 0}, {5, 4, poBoth, 1, 0}};
  std::u16string text;
  for (int i = 0; i < 100; ++i) text += u"x\r\n";
  for (const auto& one : cases) {
    Printing test(text, 60, 10);
    test.options.Page.Start = one.start;
    test.options.Page.Limited = one.end > 0;
    if (one.end) test.options.Page.End = one.end;
    test.options.Page.Option = one.option;
    test.options.Column.Count = one.columns;
    EXPECT_EQ(test.Compose()->PageCount(), one.pages) << one.start << " " << one.end << " " << one.option;
  }
  // No text still makes one page, and the first line asked for may then lie behind the end.
  Printing empty(u"", 60, 10);
  empty.options.Line.Start = 5;  // as for the text before
  EXPECT_EQ(empty.Compose()->PageCount(), 1);
}

TEST(StringsPrinter, RefusesWhatLeavesNothingToPrint) {
  const auto fails = [](auto change) {
    Printing test(u"one\r\ntwo", 40, 10);
    change(test);
    EXPECT_THROW(test.Compose(), Exception);
  };
  fails([](Printing& test) { test.options.Margin.Left = 100; });
  fails([](Printing& test) { test.options.Margin.Line = 100; });
  // The text has two lines. A start behind them is an error, unlike a start at a page that isn't
  // there.
  fails([](Printing& test) { test.options.Line.Start = 3; });
  fails([](Printing& test) {
    test.options.Line.Start = 2;
    test.options.Line.Limited = true;
    test.options.Line.End = 1;
  });
}

// A letter for each cell of a row: r red, b blue, k black, blank for none.
std::string Inks(const QImage& page, QSize cell, int row) {
  std::string inks;
  for (int column = 0; column < page.width() / cell.width(); ++column) {
    char ink = ' ';
    for (int y = row * cell.height(); y < (row + 1) * cell.height(); ++y) {
      for (int x = column * cell.width(); x < (column + 1) * cell.width(); ++x) {
        const QColor colour = page.pixelColor(x, y);
        // Nearly white pixels count as paper. Of the others the last one looked at decides; red
        // and blue must differ by more than 20 to count as a colour, otherwise the ink is black.
        if (colour.lightness() > 230) continue;
        ink = colour.red() > colour.blue() + 20 ? 'r' : colour.blue() > colour.red() + 20 ? 'b' : 'k';
      }
    }
    inks += ink;
  }
  return inks;
}

TEST(StringsPrinter, ColoursRowsAndNumbersLinesAsTheDocumentHasThem) {
  // The comment begins before what is printed, and the editor wraps the lines.
  Printing test(u"/* 1\r\n2\r\n3 wrapped here */ 4\r\n5", 20, 10);
  TRowAttributeStringList wrapped;
  wrapped.Add("/* 1");
  wrapped.Add("2");
  wrapped.Add("3 wrapped ", raWrapped);
  wrapped.Add("here */ 4");
  wrapped.Add("5", raEof);
  test.text.rows = wrapped.Rows();
  test.options.Line.Start = 3;
  test.options.Line.Display = true;
  test.options.Option.IndicatorColor = clBlue;
  const auto printer = test.Compose();
  // 3 cells of numbers leave 17: "3 wrapped here " and "*/ 4".
  ASSERT_EQ(printer->Rows().GetCount(), 3);
  QImage page(test.paper.size, QImage::Format_RGB32);
  page.fill(Qt::white);
  QPainter canvas(&page);
  printer->DrawPage(canvas, 0);
  const QSize cell(test.paper.size.width() / 20, test.paper.size.height() / 10);
  EXPECT_EQ(Inks(page, cell, 0), " bbr rrrrrrr rrrr   ");
  EXPECT_EQ(Inks(page, cell, 1), "   rr k             ");
  EXPECT_EQ(Inks(page, cell, 2), " bbk                ");
}

TEST(StringsPrinter, FillsInTheHeader) {
  Printing test(u"x", 40, 10);
  test.text.fileName = FromUnicode(u"/home/日本/表.txt");
  const auto printer = test.Compose();
  const QDate today = QDate::currentDate();
  // %F is the name without folders, %f the whole path. An unknown letter and a lone % at the end
  // stay as they are.
  const std::pair<const char16_t*, QString> cases[] = {
      {u"- %p -", u"- 7 -"_s},
      {u"%F|%f", u"表.txt|/home/日本/表.txt"_s},
      {u"%%p %x %", u"%p x %"_s},
      {u"%y/%m", u"%1/%2"_s.arg(today.year()).arg(today.month())},
  };
  for (const auto& [format, text] : cases) EXPECT_EQ(ToUnicode(printer->ParseHeader(FromUnicode(format), 7)), text);
}

TEST(StringsPrinter, ALongHeaderIsPrintedWhole) {
  Printing test(u"", 20, 10);
  test.options.Header.Location = haCenter;
  // Forty characters for twenty cells: an M in the first and the last cell shows that the header
  // is fitted to the width and not cut.
  test.options.Header.Indicator = "M" + std::string(38, ' ') + "M";
  QImage page(test.paper.size, QImage::Format_RGB32);
  page.fill(Qt::white);
  QPainter canvas(&page);
  test.Compose()->DrawPage(canvas, 0);
  const QSize cell(test.paper.size.width() / 20, test.paper.size.height() / 10);
  EXPECT_EQ(Inks(page, cell, 0), "k                  k");
}

TEST(StringsPrinter, StopsWhenAskedAndLivesWithoutItsFountain) {
  std::u16string text;
  for (int i = 0; i < 200000; ++i) text += u"/* comment */ and more text that is cut into two rows\r\n";
  Printing test(text, 30, 10);
  TStringsPrinter stopped(test.text, test.options, test.paper);
  EXPECT_FALSE(stopped.Compose([](int, int) { return false; }));

  TStringsPrinter printer(test.text, test.options, test.paper);
  EXPECT_TRUE(printer.Compose([&](int, int) {
    // The fountain goes while the rows are being composed. Neither the rest of that work nor the
    // drawing below may need it.
    test.fountain.reset();
    return true;
  }));
  QImage page(test.paper.size, QImage::Format_RGB32);
  QPainter canvas(&page);
  printer.DrawPage(canvas, printer.PageCount() - 1);
}

}  // namespace
}  // namespace vexlor
