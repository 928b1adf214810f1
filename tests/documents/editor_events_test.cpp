/*
 * Sends key and mouse events to the editor of a real window and watches who gets to see them.
 * Plugins can take a message before the editor handles it, scripts can change a typed character or
 * act on a double click, and the test host records what both were told. The window must be active
 * and the editor focused before a test starts, and the fixture clears the events that this causes.
 */
#include "platform/input_message.h"
#include "platform/text.h"
#include "test_host.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace vexlor {
namespace {

using testing::Contains;
using testing::Not;

class EditorEvents : public testing::Test {
 protected:
  void SetUp() override {
    document = &test.NewDocument("a.txt", "");
    // Index 0 makes this document the active one; a test sets -1 to have none.
    test.active = 0;
    editor = document->Window()->ActiveEditor();
    test.area.show();
    test.area.activateWindow();
    QCoreApplication::processEvents();
    editor->setFocus();
    test.events.clear();
  }
  void Press(char key) {
    // Qt's letter codes run on from Key_A as the small letters do from 'a', so only 'a' to 'z' may
    // be passed.
    QKeyEvent press(QEvent::KeyPress, key - 'a' + Qt::Key_A, Qt::NoModifier, QString(QLatin1Char(key)));
    QCoreApplication::sendEvent(editor, &press);
    QKeyEvent release(QEvent::KeyRelease, key - 'a' + Qt::Key_A, Qt::NoModifier);
    QCoreApplication::sendEvent(editor, &release);
  }

  TestHost test;
  TMDIChildWrapper* document;
  TEditor* editor;
};

TEST_F(EditorEvents, ScriptsMayChangeOrSwallowATypedCharacter) {
  test.onScript = [this](const std::string& label) {
    if (label != "EDITOR_KEYPRESS") return;
    // The handler writes through a reference to the pending code, and 0 drops the character. So a
    // vanishes, b becomes x and c passes, which leaves "xc".
    char& key = test.host.events.keyPressCode;
    key = key == 'a' ? 0 : key == 'b' ? 'x' : key;
  };
  for (const char key : {'a', 'b', 'c'}) Press(key);
  EXPECT_EQ(document->Lines().GetTextStr(), "xc");
  EXPECT_THAT(test.events, Contains("EDITOR_KEYDOWN"));
  EXPECT_THAT(test.events, Contains("11"));
  EXPECT_THAT(test.events, Contains("EDITOR_CHANGED"));
}

TEST_F(EditorEvents, WhoeverTypesIntoAProtectedTextIsTold) {
  editor->SetReadOnly(true);
  Press('a');
  EXPECT_EQ(document->Lines().GetTextStr(), "");
  EXPECT_EQ(ToUtf8(test.status), "ファイル \"a.txt\" は、書き込み禁止です。");
}

TEST_F(EditorEvents, PluginsMayKeepAMessageFromTheEditor) {
  int after = 0;
  test.noteAfter = [&](InputMessage&) { ++after; };
  test.takeMessage = [](InputMessage& message) { return message.kind == WM_KEYDOWN && message.wParam == 'A'; };
  Press('a');
  EXPECT_EQ(document->Lines().GetTextStr(), "");
  // The plugin took the key press of A, so nothing followed it but the release. The press and
  // release of B bring the count to 3.
  EXPECT_EQ(after, 1);  // the release
  Press('b');
  EXPECT_EQ(document->Lines().GetTextStr(), "b");
  EXPECT_EQ(after, 3);
}

TEST_F(EditorEvents, AScriptMayTakeTheDoubleClick) {
  document->Lines().SetTextStr("some text");
  bool take = true;
  test.onScript = [&](const std::string& label) {
    // Moving the caret counts as handling the double click, so in the first round no word gets
    // selected. In the second the script does nothing and the editor selects "some".
    if (label == "EDITOR_DBLCLICK" && take) editor->SetCol(7);
  };
  for (const char* selected : {"", "some"}) {
    const QPointF point(editor->LeftMargin() + 1, editor->TopMargin() + 3);
    for (const QEvent::Type type :
         {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick}) {
      // Qt reports the buttons still held after the event, hence none for a release.
      QMouseEvent event(type, point, editor->viewport()->mapToGlobal(point), Qt::LeftButton,
                        type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
      QCoreApplication::sendEvent(editor->viewport(), &event);
    }
    EXPECT_EQ(editor->GetSelText(), selected);
    take = false;
  }
}

TEST_F(EditorEvents, OnlyTheActiveDocumentsScriptsHearOfTheCaret) {
  document->Lines().SetTextStr("text");
  test.events.clear();
  editor->SetCol(2);
  EXPECT_THAT(test.events, Contains("EDITOR_CARETMOVED"));
  test.active = -1;
  test.events.clear();
  editor->SetCol(3);
  // Plugins hear of the caret whichever document is active; the script event is held back.
  EXPECT_THAT(test.events, Contains("9"));
  EXPECT_THAT(test.events, Not(Contains("EDITOR_CARETMOVED")));
}

}  // namespace
}  // namespace vexlor
