/*
 * Answers modal boxes from timers, because the call that shows a box returns only once it is
 * closed. One test types into a question, the other closes dialogs and compares the answers.
 */
#include "foundation/messages.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QTimer>

namespace vexlor {
namespace {

TEST(UnexpectedQuestion, IsNotAnsweredByWhoeverTypesOn) {
  int typed = 0;
  QTimer keys;
  QObject::connect(&keys, &QTimer::timeout, [&] {
    QWidget* box = QApplication::activeModalWidget();
    if (!box) return;
    const bool mayAnswer = std::ranges::any_of(box->findChildren<QAbstractButton*>(), &QAbstractButton::isEnabled);
    // Fifteen presses of Y, 100 ms apart, must find the buttons disabled. Tick 16 only starts a
    // pause of a second, after which one more Y answers.
    EXPECT_EQ(mayAnswer, typed > 15);
    if (typed++ == 15) return keys.start(1000);
    if (typed > 16) keys.stop();
    QKeyEvent press(QEvent::KeyPress, Qt::Key_Y, Qt::NoModifier, u"y"_s);
    QApplication::sendEvent(box, &press);
  });
  keys.start(100);
  EXPECT_EQ(ShowUnexpectedQuestion("?", mbYes | mbNo | mbCancel, mrCancel), mrYes);
}

TEST(MessageDialog, CanBeClosedWithoutAYes) {
  constexpr struct {
    unsigned buttons;
    int answer;
  } dialogs[] = {{mbYes | mbNo | mbYesToAll | mbNoToAll, mrNo},
                 {mbYes | mbNo | mbYesToAll | mbNoToAll | mbCancel, mrCancel},
                 {mbOK, mrOk},
                 {mbOK | mbAll, mrOk},
                 {mbYes, mrYes}};
  for (const auto& [buttons, answer] : dialogs) {
    QTimer::singleShot(0, [] {
      QWidget* box = QApplication::activeModalWidget();
      // A box that refuses to close is hidden, or the call would never return.
      if (!box->close()) box->hide();
    });
    EXPECT_EQ(ShowMessageDialog("?", mtConfirmation, buttons), answer);
    // No timer is pending now, so the same answer must come without anyone closing a box.
    const UnattendedMessages nobodyThere;
    EXPECT_EQ(ShowMessageDialog("?", mtConfirmation, buttons), answer);
  }
}

}  // namespace
}  // namespace vexlor
