/*
 * Exercises the small widgets and the picture decoder one by one, mostly with tables of input and
 * expected result. Mouse and wheel events are built by hand and sent straight to the widget, so
 * positions are exact and no real pointer is needed. Painted results are checked by single pixels,
 * and pictures to decode are put together in memory. What the tables stress is the edges: empty or
 * oversized input, reversed ranges and movements beyond the end.
 */
#include <gtest/gtest.h>

#include "controls/clock_work.h"
#include "controls/gif_decoder.h"
#include "controls/labels.h"
#include "controls/menu_view.h"
#include "controls/number_field.h"
#include "controls/page_scroll_bar.h"
#include "controls/ratio_controls.h"
#include "controls/scrolling_tabs.h"
#include "foundation/streams.h"

namespace vexlor {
namespace {

// A move names no button as its cause but reports the button as held, even after a release. A
// widget that is dragged therefore has to remember by itself whether it is still gripped.
void Send(QWidget& widget, QEvent::Type type, QPointF at, Qt::MouseButton button = Qt::LeftButton) {
  const bool up = type == QEvent::MouseButtonRelease;
  QMouseEvent event(type, at, widget.mapToGlobal(at), type == QEvent::MouseMove ? Qt::NoButton : button,
                    up ? Qt::NoButton : button, {});
  QApplication::sendEvent(&widget, &event);
}

// The field has the range 2 to 10 and the default 3. Typed numbers are taken even outside the
// range, as 5000 is; only a step brings them back to the nearest end. What is no number, or too
// large for an int, counts as the default, so the step gives 4.
TEST(NumberField, TakesWhatIsTypedAndLimitsTheArrows) {
  struct {
    const char* typed;
    int value;
    int stepped;  // one arrow press up
  } const cases[] = {{"7", 7, 8}, {"10", 10, 10}, {"5000", 5000, 10},    {"0", 0, 2},
                     {"", 3, 4},  {"abc", 3, 4},  {"99999999999", 3, 4}, {"-5", -5, 2}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.typed);
    TNumberField field(2, 10, 3);
    field.Edit().setText(QString::fromLatin1(one.typed));
    EXPECT_EQ(field.Value(), one.value);
    field.stepBy(1);
    EXPECT_EQ(field.Value(), one.stepped);
  }
}

TEST(NumberField, StandsAtTheLeftWhileItIsTypedIn) {
  QWidget window;
  TNumberField field(1, 100, 20, &window);
  QLineEdit other(&window);
  window.show();
  window.activateWindow();
  other.setFocus();
  // Lets the activation and the first change of focus arrive before the alignment is looked at.
  QApplication::processEvents();
  EXPECT_TRUE(field.Edit().alignment() & Qt::AlignRight);
  field.setFocus();
  EXPECT_TRUE(field.Edit().alignment() & Qt::AlignLeft);
  other.setFocus();
  EXPECT_TRUE(field.Edit().alignment() & Qt::AlignRight);
}

// Four pixels in a row: green, blue, red, green.
std::string SmallGif(int width = 4) {
  std::string gif = "GIF89a";
  // GIF stores its numbers with the low byte first.
  const auto word = [&](int value) { gif += {static_cast<char>(value), static_cast<char>(value >> 8)}; };
  word(width);
  // Any width other than 4 gives a square picture, which the decoder is meant to refuse for its
  // size.
  word(width == 4 ? 1 : width);
  // The length has to be given, because the text contains zero bytes and would otherwise end at
  // the first.
  gif += std::string(
      "\x81\0\0"
      "\0\0\0"
      "\xFF\0\0"
      "\0\xFF\0"
      "\0\0\xFF",
      15);
  gif += ',';
  word(0);
  word(0);
  word(width);
  word(width == 4 ? 1 : width);
  gif += '\0';
  // Codes of three, then of four bits: clear, 2, 3, 1, 2, end.
  gif += std::string("\x02\x03\xD4\x22\x05\0;", 7);
  return gif;
}

TEST(GifDecoder, ReadsTheFirstPictureWithItsColours) {
  TVectorStream stream;
  stream.WriteBuffer(SmallGif());
  // Writing leaves the position at the end, and the decoder reads from where the stream stands.
  stream.Seek(0, soBeginning);
  TGifDecoder gif;
  ASSERT_TRUE(gif.Decode(stream));
  ASSERT_EQ(gif.Width(), 4);
  ASSERT_EQ(gif.Height(), 1);
  const int expected[][3] = {{0, 255, 0}, {0, 0, 255}, {255, 0, 0}, {0, 255, 0}};
  for (int x = 0; x < 4; ++x) {
    // The colours are compared, not the indexes, so the decoder may number its palette as it
    // likes.
    const int index = gif.GetScanLine(0)[x];
    EXPECT_LT(index, gif.ColorMapLen());
    for (int part = 0; part < 3; ++part) EXPECT_EQ(gif.GetPaletteColor(index, part), expected[x][part]) << x;
  }
}

TEST(GifDecoder, RefusesWhatIsNoPictureOrFarTooLarge) {
  // Nothing, a header alone, no GIF at all, and a picture of 65535 by 65535, over four thousand
  // million pixels, with data for only four.
  for (const std::string& bytes : {std::string(), std::string("GIF89a"), std::string(1000, 'x'), SmallGif(65535)}) {
    TVectorStream stream;
    stream.WriteBuffer(bytes);
    stream.Seek(0, soBeginning);
    TGifDecoder gif;
    EXPECT_FALSE(gif.Decode(stream)) << bytes.substr(0, 10);
  }
}

// The bar is 101 pixels wide, so x runs from 0 to 100. The ends 1 and -1 are put in order first:
// three quarters of the way from -1 to 1 is 0.5. With equal ends the position stays at 5. Press
// and move go to the same place and may report one change at most, and none where the position was
// there already.
TEST(RatioTrackBar, FollowsTheMouseWithinItsRange) {
  struct {
    float min, max;
    int x;
    float position;
    int changes;
  } const cases[] = {
      {0, 100, 50, 50, 1}, {0, 100, -30, 0, 0}, {0, 100, 400, 100, 1}, {1, -1, 75, 0.5, 1}, {5, 5, 50, 5, 0}};
  for (const auto& one : cases) {
    TRatioTrackBar bar;
    bar.resize(101, 17);
    bar.SetRange(one.min, one.max);
    int changes = 0;
    bar.OnChange = [&] { ++changes; };
    Send(bar, QEvent::MouseButtonPress, {1.0 * one.x, 5});
    Send(bar, QEvent::MouseMove, {1.0 * one.x, 5});
    EXPECT_FLOAT_EQ(bar.Position(), one.position) << one.x;
    EXPECT_EQ(changes, one.changes) << one.x;
  }
}

// Half of the area is filled, so one edge must be green and the opposite one black. The plain
// horizontal direction fills from the bottom, the plain vertical one from the right, and the
// reverse ones from the other side.
TEST(RatioGraph, FillsTheShareFromTheSideOfItsDirection) {
  struct {
    TFuncDirection direction;
    QPoint fore, back;
  } const cases[] = {{fdHorizon, {5, 9}, {5, 0}},
                     {fdHorizonReverse, {5, 0}, {5, 9}},
                     {fdVertical, {9, 5}, {0, 5}},
                     {fdVerticalReverse, {0, 5}, {9, 5}}};
  for (const auto& one : cases) {
    TRatioGraph graph;
    graph.resize(10, 10);
    graph.FuncDirection = one.direction;
    graph.OnFunction = [](double) { return 0.5; };
    const QImage picture = graph.grab().toImage();
    EXPECT_EQ(picture.pixelColor(one.fore), QColor(Qt::green)) << one.direction;
    EXPECT_EQ(picture.pixelColor(one.back), QColor(Qt::black)) << one.direction;
  }
}

TEST(PageScrollBar, EndsWithItsLastPage) {
  TPageScrollBar bar(Qt::Vertical);
  bar.SetRange(0, 99);
  bar.setValue(99);
  EXPECT_EQ(bar.value(), 99);
  bar.SetPageSize(20);
  // The last page begins at 99 - 20 + 1 = 80, and the value is pulled back to it. A page larger
  // than the whole range leaves only 0.
  EXPECT_EQ(bar.value(), 80);
  bar.SetPageSize(200);
  EXPECT_EQ(bar.value(), 0);
}

TEST(ScrollingTabs, TheWheelBringsTabsIntoViewAndChoosesNone) {
  ScrollingTabs tabs;
  tabs.setUsesScrollButtons(true);
  for (int i = 0; i < 20; ++i) tabs.addTab(u"tab %1"_s.arg(i));
  tabs.resize(200, 30);
  tabs.show();
  const int before = tabs.tabRect(5).x();
  const auto turn = [&](int angle) {
    QWheelEvent event({5, 5}, {5, 5}, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&tabs, &event);
    return tabs.tabRect(5).x();
  };
  // Half a notch moves nothing but is remembered, so that the second half completes the step of
  // 120.
  EXPECT_EQ(turn(-60), before);
  EXPECT_LT(turn(-60), before);
  // Ten notches back are more than enough; the tabs stop at their first position.
  EXPECT_EQ(turn(1200), before);
  EXPECT_EQ(tabs.currentIndex(), 0);
}

// Times count in days, with the clock time as the fraction. Pulling the minute hand back over the
// top goes from 10:00 to 9:59, and forwards over it from 23:59 into the next day. The hour hand,
// dragged from half past three to the four, keeps the minutes and the afternoon. A press in the
// centre grips no hand.
TEST(ClockWork, ItsHandsAreDragged) {
  const auto time = [](double day, int hour, int minute) { return day + (hour * 60 + minute) / 1440.0; };
  struct {
    double from;
    QPoint grip, to;  // of a clock 256 wide, from its centre
    double result;
  } const cases[] = {
      {time(0, 10, 0), {0, -85}, {-10, -85}, time(0, 9, 59)},
      {time(3, 23, 59), {-8, -85}, {0, -85}, time(4, 0, 0)},
      {time(2, 15, 30), {52, 14}, {60, 34}, time(2, 16, 30)},
      {time(2, 15, 30), {0, 0}, {60, 34}, time(2, 15, 30)},
  };
  for (const auto& one : cases) {
    TClockWork clock;
    clock.resize(256, 256);
    clock.SecondHand = false;
    clock.SetTime(one.from);
    const QPoint centre(128, 128);
    Send(clock, QEvent::MouseButtonPress, centre + one.grip);
    Send(clock, QEvent::MouseMove, centre + one.to);
    EXPECT_NEAR(clock.Time(), one.result, 1e-6) << one.from;
    Send(clock, QEvent::MouseButtonRelease, centre + one.to);
    // The hand was let go, so this move must not change the time although it reports a held
    // button.
    Send(clock, QEvent::MouseMove, centre);
    EXPECT_NEAR(clock.Time(), one.result, 1e-6) << one.from;
  }
}

// Halfway between the colours lies (60, 10, 150), for instance (10 + 110) / 2 = 60 for red. The
// place across the direction, here 3, makes no difference. A single pixel has no way to run and
// shows the first colour.
TEST(Labels, AGradationRunsFromItsFirstColourToItsLast) {
  const QColor from(10, 20, 250), to(110, 0, 50);
  for (const bool vertical : {false, true}) {
    const QImage picture = GradBitmap({101, 101}, from, to, vertical);
    EXPECT_EQ(picture.pixelColor(0, 0), from);
    EXPECT_EQ(picture.pixelColor(100, 100), to);
    EXPECT_EQ(picture.pixelColor(vertical ? QPoint(3, 50) : QPoint(50, 3)), QColor(60, 10, 150));
  }
  EXPECT_EQ(GradBitmap({1, 1}, from, to, true).pixelColor(0, 0), from);
}

// Both entries are triggered before the event loop runs again. The first opens a dialog, so the
// second, chosen when there was no dialog yet, has to be dropped.
TEST(MenuView, WhatWasChosenBeforeADialogCameUpIsLeftOut) {
  TMenuItem menu;
  std::string done;
  menu.Add(u"save as"_s).OnClick = [&](TMenuItem&) {
    QDialog dialog;
    // The dialog closes itself after a moment; exec() would otherwise not return.
    QTimer::singleShot(20, &dialog, &QDialog::reject);
    dialog.exec();
    done += "saved ";
  };
  menu.Add(u"close"_s).OnClick = [&](TMenuItem&) { done += "closed "; };
  MenuView view(menu);
  Q_EMIT view.aboutToShow();
  for (QAction* entry : view.actions()) entry->trigger();
  while (done.empty()) QCoreApplication::processEvents();
  // One more round gives a wrongly kept "closed" the chance to show up.
  QCoreApplication::processEvents();
  EXPECT_EQ(done, "saved ");
}

}  // namespace
}  // namespace vexlor
