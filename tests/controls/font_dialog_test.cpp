/*
 * Sends arrow keys and wheel turns to the number fields of the font dialog. Their direction is the
 * reverse of a usual spin box: down makes a number larger, up makes it smaller.
 */
#include "controls/font_dialog.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QSpinBox>

namespace vexlor {
namespace {

TEST(FontDialog, ItsNumbersGrowDownwards) {
  TFontSettingDlg dialog(nullptr);
  const auto press = [&](const char* name, int value, Qt::Key key) {
    auto& field = *dialog.findChild<QSpinBox*>(QString::fromLatin1(name));
    field.setValue(value);
    QKeyEvent event(QEvent::KeyPress, key, {});
    QApplication::sendEvent(&field, &event);
    return field.value();
  };
  EXPECT_EQ(press("XPitchEd", 5, Qt::Key_Down), 6);
  // At the ends of the ranges, here 48, 0 and -24, a further press changes nothing.
  EXPECT_EQ(press("XPitchEd", 48, Qt::Key_Down), 48);
  EXPECT_EQ(press("YPitchEd", 0, Qt::Key_Up), 0);
  EXPECT_EQ(press("KanjiXMarginEd", -24, Qt::Key_Up), -24);

  auto& size = *dialog.findChild<QComboBox*>(u"SizeCombo"_s);
  // An angle of -120 is one notch towards the user and leads to the next larger size. At 48 and at
  // 8 the wheel has no further to go and the size stays.
  for (const auto& [before, turned, after] :
       {std::tuple("8", -120, "9"), {"12", -120, "13"}, {"48", -120, "48"}, {"8", 120, "8"}}) {
    size.setCurrentText(QString::fromLatin1(before));
    QWheelEvent event({5, 5}, {5, 5}, {}, {0, turned}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&size, &event);
    EXPECT_EQ(size.currentText().toStdString(), after) << before;
  }
}

}  // namespace
}  // namespace vexlor
