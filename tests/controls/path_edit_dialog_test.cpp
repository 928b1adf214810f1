/*
 * Edits a line of entries separated by semicolons in its dialog and compares the line that comes
 * out. Each case gives the line and a piece of work, which runs while the dialog is open and uses
 * its list, entry field and buttons. The line is rebuilt when the dialog is accepted; a rejected
 * one leaves it as it was.
 */
#include "controls/path_edit_dialog.h"

#include <gtest/gtest.h>

#include "platform/text.h"

namespace vexlor {
namespace {

// Opens the dialog on the line, does something in it, and gives the line afterwards.
std::string Edit(std::string line, const std::function<void(TPathEditDlg& dialog)>& work, char escape = 0) {
  TPathEditDlg dialog(nullptr);
  dialog.EscapeChar = escape;
  QTimer::singleShot(0, &dialog, [&] {
    work(dialog);
    // The work may have closed the dialog itself, and a rejection must not be turned into an
    // acceptance.
    if (dialog.isVisible()) dialog.accept();
  });
  dialog.Execute("x", line);
  return line;
}

void Press(QWidget* widget, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
  QKeyEvent event(QEvent::KeyPress, key, modifiers);
  QApplication::sendEvent(widget, &event);
}

TEST(PathEditDialog, EditsTheList) {
  // The beginning of the text is enough, so whatever follows the word on a button doesn't matter.
  auto button = [](TPathEditDlg& dialog, const char16_t* text) {
    for (auto* each : dialog.findChildren<QAbstractButton*>())
      if (each->text().startsWith(QStringView(text))) return each;
    // The cast gives both returns the same type, which a lambda without a declared return type
    // needs.
    return static_cast<QAbstractButton*>(nullptr);
  };
  const auto nothing = [](TPathEditDlg&) {};
  // Blanks around an entry are dropped, a semicolon behind the escape character doesn't separate,
  // and one at the end of the line survives.
  EXPECT_EQ(Edit("a; b ;c", nothing), "a;b;c");
  EXPECT_EQ(Edit("x\\;y;z", nothing, '\\'), "x\\;y;z");
  EXPECT_EQ(Edit("a;", nothing), "a;");
  EXPECT_EQ(Edit("  ", nothing), "");
  EXPECT_EQ(Edit("a;b",
                 [&](TPathEditDlg& dialog) {
                   button(dialog, u"クリア")->click();
                   dialog.reject();
                 }),
            "a;b");
  // After the first deletion the remaining entry becomes the current one, so a second press
  // removes it as well.
  EXPECT_EQ(Edit("a;b",
                 [](TPathEditDlg& dialog) {
                   auto* list = dialog.findChild<QListWidget*>();
                   list->setCurrentRow(0);
                   Press(list, Qt::Key_Delete);
                   Press(list, Qt::Key_Delete);
                 }),
            "");
  // Text that was typed but never added still gets into the line, and deleting an entry of the
  // list doesn't overwrite it.
  EXPECT_EQ(Edit("a",
                 [](TPathEditDlg& dialog) {
                   auto* list = dialog.findChild<QListWidget*>();
                   list->setCurrentRow(0);
                   dialog.findChild<QLineEdit*>()->setText(u"b"_s);
                   Press(list, Qt::Key_Delete);
                 }),
            "b");

  // The list goes from a b c to a b c d, then a B c d, and with Ctrl+Up to B a c d. Deleting the
  // last row leaves B a c with c as the current entry. An entry that is already in the list can't
  // be added again.
  EXPECT_EQ(Edit("a;b;c",
                 [&](TPathEditDlg& dialog) {
                   auto* list = dialog.findChild<QListWidget*>();
                   auto* entry = dialog.findChild<QLineEdit*>();
                   entry->setText(u"b"_s);
                   EXPECT_FALSE(button(dialog, u"追加")->isEnabled());
                   entry->setText(u"d"_s);
                   button(dialog, u"追加")->click();
                   list->setCurrentRow(1);
                   EXPECT_EQ(entry->text(), u"b"_s);
                   entry->setText(u"B"_s);
                   button(dialog, u"置換")->click();
                   Press(list, Qt::Key_Up, Qt::ControlModifier);
                   list->setCurrentRow(3);
                   Press(list, Qt::Key_Delete);
                   EXPECT_EQ(entry->text(), u"c"_s);
                 }),
            "B;a;c");
}

}  // namespace
}  // namespace vexlor
