/*
 * Asks for texts and items through modal dialogs and checks what the caller gets back. The answer
 * has to be arranged before the question, because the call returns only when its dialog is closed.
 * Cancelling leaves the caller's text alone or gives the default, or -1 where an item is asked
 * for.
 */
#include "controls/input_query.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QTimer>

#include "platform/text.h"

namespace vexlor {
namespace {

// Answers the next question: chooses the item, or types the text over what stands there; confirms or cancels.
void Answer(const char16_t* text, int item, bool confirm) {
  // Runs from the event loop of the dialog, when that is the active window.
  QTimer::singleShot(0, [=] {
    auto* dialog = static_cast<QDialog*>(QApplication::activeModalWidget());
    // Only direct children count, because an editable combo box has a line edit of its own inside.
    if (text) dialog->findChild<QLineEdit*>(QString(), Qt::FindDirectChildrenOnly)->setText(QString::fromUtf16(text));
    if (item >= 0) dialog->findChild<QComboBox*>()->setCurrentIndex(item);
    confirm ? dialog->accept() : dialog->reject();
  });
}

TEST(InputQuery, ChangesTheTextOnlyWhenConfirmed) {
  std::string text = "old";
  Answer(u"新しい", -1, true);
  EXPECT_TRUE(ComboInputQuery("caption", "prompt", text));
  EXPECT_EQ(text, FromUnicode(u"新しい"));
  Answer(u"other", -1, false);
  EXPECT_FALSE(ComboInputQuery("caption", "prompt", text));
  EXPECT_EQ(text, FromUnicode(u"新しい"));
  Answer(u"other", -1, false);
  EXPECT_EQ(ComboInputBox("caption", "prompt", "default"), "default");

  Answer(nullptr, 1, true);
  EXPECT_TRUE(ComboInputBoxHistory("caption", "prompt", {"first", "second"}, text, "default"));
  EXPECT_EQ(text, "second");
  // Without a history the default is offered, and it replaces the "second" left from before.
  Answer(nullptr, -1, true);
  EXPECT_TRUE(ComboInputBoxHistory("caption", "prompt", {}, text, "default"));
  EXPECT_EQ(text, "default");
}

TEST(InputQuery, AnswersTheChosenItem) {
  Answer(nullptr, 2, true);
  EXPECT_EQ(ComboInputSelect("caption", "prompt", {"a", "b", "c"}, 0), 2);
  // There is no item 7, so none is chosen at the start and even a confirmed dialog gives -1.
  Answer(nullptr, -1, true);
  EXPECT_EQ(ComboInputSelect("caption", "prompt", {"a", "b", "c"}, 7), -1);
  // The item is changed before the cancelling, and that must not show in the result.
  Answer(nullptr, 1, false);
  EXPECT_EQ(ComboInputSelect("caption", "prompt", {"a", "b", "c"}, 0), -1);
}

}  // namespace
}  // namespace vexlor
