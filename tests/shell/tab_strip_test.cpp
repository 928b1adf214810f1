/*
 * Drives the tab strip without a main window: tabs of one known width are put in, and then
 * scrolling, resizing and mouse events are checked against tab indexes. Because the widths are
 * equal, places can be given in tabs instead of pixels. The strip reports clicks and drags through
 * callbacks, and it's up to the callback to carry out a move. The last test sends the same kind of
 * gestures to a second row of tabs that works on the same strip.
 */
#include "workbench/tab_strip.h"

#include <gtest/gtest.h>

#include "shell/classic_tabs.h"

namespace vexlor {
namespace {

class TabStripTest : public testing::Test {
 protected:
  // Tabs of equal width in a strip that holds `fit` of them beside the arrows.
  void Fill(int count, int fit) {
    // Every caption ends up as four times M, whatever letter it began with, which keeps the widths
    // equal. Inserting starts at index 0, so a second call puts its tabs in front of those already
    // there.
    for (int i = 0; i < count; ++i)
      strip.Insert(i, {QString(4, QChar(u'A' + i % 26)).replace(QChar(u'A' + i % 26), u'M'), {}, Qt::black});
    arrows = strip.findChild<QToolButton*>()->parentWidget()->sizeHint().width();
    // The width of a tab is known only after one has been inserted, so count must be at least 1.
    // The two extra pixels are slack.
    strip.resize(strip.At(0).width * fit + arrows + 2, strip.height());
    strip.show();
  }
  TabStrip strip;
  int arrows = 0;
};

TEST_F(TabStripTest, TheChosenTabComesIntoView) {
  Fill(10, 3);
  struct {
    int keep, first;
  } cases[] = {{0, 0}, {2, 0}, {3, 1}, {9, 7}, {8, 7}, {5, 5}, {7, 5}};
  // The cases build on each other, as the strip scrolls no further than it has to. With three
  // places, 3 moves the first tab from 0 to 1, 9 moves it to 7, and 8 is then in view already and
  // changes nothing.
  for (auto [keep, first] : cases) {
    strip.KeepVisible(keep);
    EXPECT_EQ(strip.FirstVisible(), first) << keep;
    EXPECT_GE(strip.TabRect(keep).left(), 0);
    EXPECT_LE(strip.TabRect(keep).right(), strip.width() - arrows);
  }
  // Tabs 5 to 7 are in view here. With one place less, 5 and 6 would remain, so the strip has to
  // go on to 6 to keep the active tab 7.
  strip.SetActive(7, -1);
  strip.resize(strip.width() - strip.At(0).width, strip.height());
  EXPECT_EQ(strip.FirstVisible(), 6) << "The active one stays in a narrower window";
  // The active tab is now out of view by choice, and a mere change of width mustn't pull it back.
  strip.SetFirstVisible(1);
  strip.resize(strip.width() + 5, strip.height());
  EXPECT_EQ(strip.FirstVisible(), 1) << "The user looks for another one";
}

TEST_F(TabStripTest, ArrowsShowOnlyWhenTabsAreHidden) {
  Fill(3, 3);
  QList<QToolButton*> buttons = strip.findChildren<QToolButton*>();
  EXPECT_FALSE(buttons[0]->isVisible());
  // The fourth tab makes one too many for three places, so the arrows appear; the first is
  // disabled as nothing lies to the left.
  Fill(1, 3);
  EXPECT_TRUE(buttons[0]->isVisible());
  EXPECT_FALSE(buttons[0]->isEnabled());
  EXPECT_TRUE(buttons[1]->isEnabled());
  strip.Scroll(true, true);  // a page: the last visible tab becomes the first
  EXPECT_EQ(strip.FirstVisible(), 2);
  strip.Scroll(true, true);
  EXPECT_EQ(strip.FirstVisible(), 3);
  EXPECT_FALSE(buttons[1]->isEnabled());
}

TEST_F(TabStripTest, AClickActivatesAndADragMoves) {
  Fill(5, 5);
  int width = strip.At(0).width, middle = strip.height() / 2;
  std::vector<std::string> log;
  strip.OnActivate = [&](int index) { log.push_back("activate " + std::to_string(index)); };
  strip.OnMiddleClick = [&](int index) { log.push_back("close " + std::to_string(index)); };
  strip.OnMove = [&](int from, int to) {
    log.push_back("move " + std::to_string(from) + " " + std::to_string(to));
    strip.Move(from, to);
  };
  // Runs between the press and the first movement, so that a test can change the order of the tabs
  // under a held button.
  std::function<void()> meanwhile = [] {};
  // The way of the pressed mouse, in tabs.
  auto mouse = [&](Qt::MouseButton button, std::vector<double> way) {
    auto send = [&](QEvent::Type type, double place, Qt::MouseButtons held) {
      QPoint point(int(width * place), middle);
      QMouseEvent event(type, point, strip.mapToGlobal(point), type == QEvent::MouseMove ? Qt::NoButton : button, held,
                        {});
      QApplication::sendEvent(&strip, &event);
    };
    send(QEvent::MouseButtonPress, way.front(), button);
    meanwhile();
    for (double place : way) send(QEvent::MouseMove, place, button);
    send(QEvent::MouseButtonRelease, way.back(), Qt::NoButton);
  };
  // Three pixels are too few for a drag, so this still counts as a click.
  mouse(Qt::LeftButton, {1.5, 1.5 + 3.0 / width});
  mouse(Qt::MiddleButton, {4.5});
  // Each border that is crossed gives one move, from where the tab is by then. Going back from 3.5
  // to 3.4 stays within a tab and gives none, and a drag doesn't activate.
  mouse(Qt::LeftButton, {1.5, 1.9, 2.2, 3.5, 3.4});
  EXPECT_EQ(log, (std::vector<std::string>{"activate 1", "close 4", "move 1 2", "move 2 3"}));
  log.clear();
  // Moving tab 0 to the end turns the pressed tab 2 into tab 1. The drag must follow the tab and
  // not its old index, hence "move 1 2" first.
  meanwhile = [&] { strip.Move(0, 4); };  // as a macro may do it
  mouse(Qt::LeftButton, {2.5, 2.6, 3.5});
  EXPECT_EQ(log, (std::vector<std::string>{"move 1 2", "move 2 3"}));
}

TEST_F(TabStripTest, TheDesktopsOwnRowMovesTabsToo) {
  Fill(5, 5);
  std::vector<std::pair<int, int>> moves;
  strip.OnActivate = [&](int index) { strip.SetActive(index, -1); };
  strip.OnMove = [&](int from, int to) { moves.emplace_back(from, to); };
  ClassicTabs row(strip);
  row.SetShown(true);
  row.resize(row.sizeHint());
  const int border = row.tabRect(2).left(), width = row.tabRect(2).width();
  // Both passes begin on the last pixel of tab 1 and cross into tab 2. The short one must not add
  // a move, though it crosses the border.
  for (int way : {2, width * 2}) {  // a click that isn't quite still, and a drag
    auto send = [&](QEvent::Type type, int x, Qt::MouseButton button, Qt::MouseButtons held) {
      QPointF point(x, row.height() / 2);
      QMouseEvent event(type, point, row.mapToGlobal(point), button, held, {});
      QApplication::sendEvent(&row, &event);
    };
    send(QEvent::MouseButtonPress, border - 1, Qt::LeftButton, Qt::LeftButton);
    for (int x = border; x < border + way; ++x) send(QEvent::MouseMove, x, Qt::NoButton, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, border + way, Qt::LeftButton, Qt::NoButton);
  }
  EXPECT_EQ(moves, (std::vector<std::pair<int, int>>{{1, 2}, {2, 3}}));
}

}  // namespace
}  // namespace vexlor
