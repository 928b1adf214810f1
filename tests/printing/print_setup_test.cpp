/*
 * Opens the real print dialogs and works their controls from a timer. Both dialogs hold up the
 * caller until they close, so the clicks are queued before the call and run in the dialog's own
 * event loop. The tests look at what is remembered after a dialog has closed.
 */
#include <gtest/gtest.h>

#include "printing/print_device.h"
#include "printing/print_options.h"
#include "printing/print_setup_dialog.h"

namespace vexlor {
namespace {

TEST(PrintSetup, PrintAllOfAnotherText) {
  bool limited = false, odd = false;
  const PrintActions actions{.Print = [&](const PrintOptions& options, QWidget*) {
    limited = options.Line.Limited;
    odd = options.Page.Option == poOdd;
    return true;
  }};
  const auto print = [&](const char* name, bool choose) {
    QTimer::singleShot(0, [=] {
      const QWidget& dialog = *QApplication::activeModalWidget();
      if (choose) {
        dialog.findChild<QCheckBox*>(u"EndLineCBox"_s)->setChecked(true);
        dialog.findChild<QRadioButton*>(u"OddPageRB"_s)->setChecked(true);
      }
      dialog.findChild<QPushButton*>(u"OkBtn"_s)->click();
    });
    EXPECT_TRUE(ShowPrintSetup(name, actions, nullptr));
  };
  // The second "a.txt" touches no option and still gets the choices of the first; another name
  // starts from unticked ones.
  print("a.txt", true);
  print("a.txt", false);
  EXPECT_TRUE(limited && odd);
  print("b.txt", false);
  EXPECT_FALSE(limited || odd);
}

TEST(PrintSetup, KeepsThePapersDirectionForTheNextDay) {
  QTimer::singleShot(0, [] {
    auto& dialog = static_cast<QDialog&>(*QApplication::activeModalWidget());
    for (QRadioButton* direction : dialog.findChildren<QRadioButton*>())
      if (direction->text().startsWith(u"横"_s)) direction->setChecked(true);
    dialog.accept();
  });
  PrintDevice().SetUp(nullptr);
  // Asked anew, the device must still give paper wider than high.
  const QSize paper = PrintDevice().GetPaper().size;
  EXPECT_GT(paper.width(), paper.height());
}

}  // namespace
}  // namespace vexlor
