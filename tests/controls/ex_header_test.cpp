/*
 * Drives the header through widths, font changes and column moves, and the progress window through
 * counting, captions and closing. In the header a section is known by the number it was added
 * with, while a column is its present place; the two differ as soon as something is moved or
 * hidden. Widths are compared only after the header is shown at a fixed width with a sizing mode,
 * because the mode decides how the room is shared.
 */
#include "controls/ex_header.h"

#include <gtest/gtest.h>

#include "controls/progressor.h"

namespace vexlor {
namespace {

class ExHeaderTest : public testing::Test {
 protected:
  void Show(int width, TAutoSizeMode mode) {
    header.setFixedWidth(width);
    header.show();
    header.SetAutoSizeMode(mode);
  }
  std::string Widths() {
    std::string widths;
    // Goes by place, not by section number, and ends at the first column that has no section.
    for (int column = 0; header.SectionOfColumn(column) >= 0; ++column)
      widths += std::to_string(header.Width(header.SectionOfColumn(column))) + " ";
    return widths;
  }

  TExHeader header;
};

TEST_F(ExHeaderTest, SharesItsWidth) {
  for (const QString& text : {u"a"_s, u"b"_s, u"c"_s}) header.Add({.Text = text, .AutoSize = true});
  Show(301, asExtend1);
  // 301 / 3 leaves one pixel over, which the first column gets.
  EXPECT_EQ(Widths(), "101 100 100 ");
  // The other two share what is left: (301 - 151) / 2 = 75.
  header.SetWidth(0, 151);
  EXPECT_EQ(Widths(), "151 75 75 ");
  // The columns behind it can't get narrower than nothing.
  header.SetWidth(0, 900);
  EXPECT_EQ(Widths(), "301 0 0 ");
}

TEST_F(ExHeaderTest, KeepsTheUsersProportions) {
  header.Add({.Width = 50});
  header.Add({.Width = 100, .AutoSize = true});
  header.Add({.Width = 300, .AutoSize = true});
  // The limit of 60 wins over the width of 100 that is asked for.
  header.Add({.Width = 100, .MaxWidth = 60, .AutoSize = true});
  Show(510, asExtend2);
  EXPECT_EQ(header.Width(0), 50);
  EXPECT_EQ(header.Width(3), 60);
  const int left = header.Width(1), middle = header.Width(2);
  // The fixed 50 and the limited 60 leave 510 - 110 = 400 for the two free columns.
  EXPECT_EQ(left + middle, 400);
  header.setFixedWidth(910);
  // 910 - 110 = 800 is twice the room, so both double; rounding may cost a pixel or two.
  EXPECT_NEAR(header.Width(1), left * 2, 2);
  EXPECT_EQ(header.Width(1) + header.Width(2), 800);
}

TEST_F(ExHeaderTest, IsAsHighAsItsLetters) {
  QFont large = header.font();
  large.setPointSize(40);
  header.setFont(large);
  EXPECT_GT(header.height(), header.fontMetrics().height());
}

TEST_F(ExHeaderTest, MovesAndHidesColumns) {
  for (const QString& text : {u"a"_s, u"b"_s, u"c"_s}) header.Add({.Text = text, .Width = 50});
  Show(300, asStandard);
  // The first argument is a section, the second its new column. The order is now c, a, b.
  header.MoveColumn(2, 0);
  EXPECT_EQ(header.SectionOfColumn(0), 2);
  // Column -1 hides section 0, and b moves up to column 1. Shown again at column 1, section 0
  // pushes b back to 2.
  header.MoveColumn(0, -1);
  EXPECT_EQ(header.Column(0), -1);
  EXPECT_EQ(header.Column(1), 1);
  header.MoveColumn(0, 1);
  EXPECT_EQ(header.Column(1), 2);
}

TEST(Progressor, CountsAndLetsOnlyItsOwnerCloseIt) {
  TProgressor window(nullptr);
  window.show();
  window.SetMax(200);
  window.SetPosition(-5);
  window.SetPosition(50);
  QStringList texts;
  for (const QLabel* label : window.findChildren<QLabel*>()) texts << label->text();
  EXPECT_TRUE(texts.contains(u"(50/200)"_s) && texts.contains(u"25%"_s)) << texts.join(u' ').toStdString();
  // Of 150 captions the last 100 stay, so the oldest line left is number 50.
  for (int i = 0; i < 150; ++i) window.AddCaption(std::to_string(i));
  EXPECT_EQ(window.findChild<QPlainTextEdit*>()->document()->firstBlock().text(), u"50"_s);
  // Without AllowClose the window refuses to close and only notes the wish in Canceled.
  window.close();
  EXPECT_TRUE(window.isVisible() && window.Canceled);
  window.AllowClose = true;
  window.close();
  EXPECT_FALSE(window.isVisible());
}

}  // namespace
}  // namespace vexlor
