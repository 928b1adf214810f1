#include "documents/caret_popup.h"

#include <gtest/gtest.h>

#include <QTreeView>

#include "editor/editor.h"
#include "editor/editor_lines.h"

namespace vexlor {
namespace {

// The word before the caret is the hit, as the document window leaves it before the list opens.
class CaretPopup : public testing::Test {
 protected:
  CaretPopup() : popup(editor, [this](const std::string& text) { ReplaceHit(text); }) {
    editor.SetHitStyle(hsDraw);
    editor.resize(300, 200);
    editor.show();
    popup.SetItems({"foreach", "for", "format", "while", "\x83\x41\x83\x43"}, {"a", "b", "c", "d", "e"});
  }
  void ReplaceHit(const std::string& text) {
    editor.HitToSelected();
    const int start = editor.GetSelStart();
    editor.SetSelText(text);
    editor.SetSelStart(start);
    editor.SetHitSelLength(static_cast<int>(text.size()));
  }
  // Types the word, opens the list and presses the keys in it. What the list shows goes to `shown` before each key.
  bool Complete(const std::string& word, std::vector<std::pair<QKeyCombination, QString>> keys) {
    editor.Lines().SetTextStr("x " + word);
    editor.SetSelStart(2);
    editor.SetHitSelLength(static_cast<int>(word.size()));
    shown.clear();
    auto* list = popup.findChild<QTreeView*>();
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&] {
      shown += shown.empty() ? "" : " ";
      shown += std::to_string(list->model()->rowCount());
      if (keys.empty()) return void(popup.hide());
      auto [key, text] = keys.front();
      keys.erase(keys.begin());
      QKeyEvent press(QEvent::KeyPress, key.key(), key.keyboardModifiers(), text);
      QCoreApplication::sendEvent(list, &press);
    });
    timer.start(0);
    return popup.Popup(QRect(10, 10, 50, 16));
  }
  std::string Text() { return editor.Lines().GetTextStr(); }

  TEditor editor;
  TCaretPopupForm popup;
  std::string shown;
};

TEST_F(CaretPopup, TakesAWholeNameAtOnce) {
  EXPECT_TRUE(Complete("for", {}));
  EXPECT_EQ(shown, "");
  EXPECT_EQ(Text(), "x for");
  EXPECT_TRUE(editor.GetHitSelected());

  popup.SetItems({"", "for"}, {"a", "b"});
  EXPECT_FALSE(Complete("", {}));
  EXPECT_EQ(shown, "1");
}

TEST_F(CaretPopup, NarrowsTheListWhileTyping) {
  const std::pair<QKeyCombination, QString> o{Qt::Key_O, u"o"_s}, q{Qt::Key_Q, u"q"_s}, r{Qt::Key_R, u"r"_s},
      m{Qt::Key_M, u"m"_s}, back{Qt::Key_Backspace, u"\b"_s}, del{Qt::Key_Delete, {}}, down{Qt::Key_Down, {}},
      enter{Qt::Key_Return, u"\r"_s}, escape{Qt::Key_Escape, {}}, copy{Qt::CTRL | Qt::Key_C, {}};
  // Nothing is selected at first, so that Return alone chooses nothing; a letter that fits no name is refused.
  EXPECT_TRUE(Complete("f", {enter, copy, q, o, r, m, down, enter}));
  EXPECT_EQ(shown, "3 3 3 3 3 3 1 1");
  EXPECT_EQ(Text(), "x format");
  EXPECT_EQ(editor.HitSelLength(), 6);

  EXPECT_FALSE(Complete("fo", {back, del, escape}));
  EXPECT_EQ(shown, "3 3 5");
  EXPECT_EQ(Text(), "x ");
  EXPECT_FALSE(editor.GetHitSelected());

  EXPECT_FALSE(Complete("fo", {escape}));
  EXPECT_EQ(editor.GetSelStart(), 4);

  // A double-byte character is taken back whole. Closing from outside leaves the word.
  EXPECT_FALSE(Complete("\x83\x41", {back}));
  EXPECT_EQ(shown, "1 5");
}

}  // namespace
}  // namespace vexlor
