#include <QDialog>
#include <QLineEdit>

#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, WaitingTakesNoInputAway) {
  QLineEdit field;
  field.show();
  EXPECT_EQ(Number("MessageWait", 0, 1), 0);
  QTimer::singleShot(5, [&] {
    for (const char16_t letter : {u'a', u'b'})
      QCoreApplication::postEvent(&field, new QKeyEvent(QEvent::KeyPress, 0, Qt::NoModifier, QChar(letter)));
  });
  EXPECT_EQ(Number("MessageWait", 0, 10000), 1);
  EXPECT_EQ(field.text(), QString());
  Call("ProcessMessages");
  EXPECT_EQ(field.text(), u"ab"_s);

  // A dialog that opens meanwhile, as that of another macro's timer, gets its answer.
  QDialog dialog;
  QTimer::singleShot(5, [&] {
    QCoreApplication::postEvent(&dialog, new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier));
    QTimer::singleShot(2000, &dialog, &QDialog::accept);
    EXPECT_EQ(dialog.exec(), QDialog::Rejected);
  });
  EXPECT_EQ(Number("MessageWait", 0, 50), 0);

  EXPECT_EQ(Number("IgnoreRecursiveWarning", 1), 0);
  EXPECT_EQ(Number("IgnoreRecursiveWarning", 0), 1);
  // While there is no main window.
  EXPECT_EQ(Number("MenuFileSave") + Number("ExecuteMenu", "FileSave1") + Number("VexlorIsExclusiveWorking"), 0);
}

}  // namespace vexlor
