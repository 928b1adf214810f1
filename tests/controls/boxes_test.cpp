/*
 * Tests a combo box that completes what is typed and a splitter that folds one of its panels, with
 * key and mouse events sent straight to the widgets. sendEvent returns once an event is dealt
 * with, so the results can be checked right after it. Within a test, steps build on the text,
 * options or sizes that earlier ones have left, so their order matters.
 */
#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QCompleter>

#include "controls/auto_complete_combo_box.h"
#include "controls/cute_splitter.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// The key alone types nothing into a line edit: the characters come from text, while shortcuts
// such as Ctrl+V go by key and modifiers.
void Press(QWidget& widget, int key, const QString& text = {}, Qt::KeyboardModifiers modifiers = {}) {
  QKeyEvent event(QEvent::KeyPress, key, modifiers, text);
  QApplication::sendEvent(&widget, &event);
}

TEST(AutoCompleteComboBox, OffersItsItemsFromTheLastOn) {
  TAutoCompleteComboBox box;
  box.addItems({u"Main.cpp"_s, u"other"_s, u"main.h"_s});
  box.SetText("");
  box.show();
  box.activateWindow();
  box.lineEdit()->setFocus();
  QApplication::processEvents();
  Press(*box.lineEdit(), Qt::Key_M, u"m"_s);
  ASSERT_TRUE(box.GetACDroppedDown());
  // The reference is read again after the options have changed, so the box must keep this model.
  const QAbstractItemModel& offered = *box.lineEdit()->completer()->completionModel();
  ASSERT_EQ(offered.rowCount(), 2);
  EXPECT_EQ(offered.index(0, 0).data().toString(), u"main.h"_s);
  EXPECT_EQ(offered.index(1, 0).data().toString(), u"Main.cpp"_s);
  QWidget& list = *box.lineEdit()->completer()->popup();
  // Nothing is selected at first, so the second press reaches the second row, Main.cpp.
  Press(list, Qt::Key_Down);
  Press(list, Qt::Key_Down);
  Press(list, Qt::Key_Return);
  EXPECT_EQ(box.Text(), "Main.cpp");
  EXPECT_FALSE(box.GetACDroppedDown());

  // Appending alone fills in the first match, main.h, without a list; suggesting alone opens the
  // list and leaves the typed m, even after Return.
  box.SetAutoCompleteOptions(acAutoAppend);
  box.SetText("");
  Press(*box.lineEdit(), Qt::Key_M, u"m"_s);
  EXPECT_FALSE(box.GetACDroppedDown());
  EXPECT_EQ(box.Text(), "main.h");
  box.SetAutoCompleteOptions(acAutoSuggest);
  box.SetText("");
  Press(*box.lineEdit(), Qt::Key_M, u"m"_s);
  EXPECT_TRUE(box.GetACDroppedDown());
  Press(*box.lineEdit()->completer()->popup(), Qt::Key_Return);
  EXPECT_FALSE(box.GetACDroppedDown());
  EXPECT_EQ(box.Text(), "m");

  box.SuggestByParts();
  box.addItem(u"a.c"_s);
  box.SetText("");
  Press(*box.lineEdit(), Qt::Key_A, u"a"_s);
  ASSERT_EQ(offered.rowCount(), 3);
  EXPECT_EQ(offered.index(0, 0).data().toString(), u"a.c"_s) << "it begins so";
  // Of the items that merely contain an a, Main.cpp comes before main.h, though it was added
  // earlier.
  EXPECT_EQ(offered.index(1, 0).data().toString(), u"Main.cpp"_s);

  box.SetAutoCompleteEnabled(false);
  box.SetText("");
  Press(*box.lineEdit(), Qt::Key_M, u"m"_s);
  EXPECT_FALSE(box.GetACDroppedDown());
}

TEST(AutoCompleteComboBox, AClickBesideTheSuggestionsLeadsIntoTheFieldBelow) {
  QWidget window;
  window.resize(300, 300);
  auto* box = new TAutoCompleteComboBox(&window);
  box->addItems({u"m"_s, u"main"_s});
  box->SetText("");
  auto* below = new QLineEdit(&window);
  below->move(0, 200);
  window.show();
  window.activateWindow();
  box->lineEdit()->setFocus();
  QApplication::processEvents();
  Press(*box->lineEdit(), Qt::Key_M, u"m"_s);
  ASSERT_TRUE(box->GetACDroppedDown());
  EXPECT_EQ(box->lineEdit()->completer()->completionModel()->rowCount(), 1) << "what is typed is no suggestion";
  QWidget& list = *box->lineEdit()->completer()->popup();
  const QPointF at = below->mapToGlobal(QPointF(5, 5));
  // An open popup gets the clicks beside it too, so the press goes to the list, with a position
  // outside it, over the field below.
  QMouseEvent press(QEvent::MouseButtonPress, list.mapFromGlobal(at), at, Qt::LeftButton, Qt::LeftButton, {});
  QApplication::sendEvent(&list, &press);
  EXPECT_FALSE(box->GetACDroppedDown());
  EXPECT_EQ(window.focusWidget(), below);
}

TEST(AutoCompleteComboBox, KeepsTheCaseThatIsTyped) {
  TAutoCompleteComboBox box;
  box.addItem(u"Foo"_s);
  box.SetText("fo");
  Press(*box.lineEdit(), Qt::Key_O, u"o"_s);
  Press(*box.lineEdit(), Qt::Key_Return);
  EXPECT_EQ(box.Text(), "foo");
}

TEST(AutoCompleteComboBox, CountsItsTextInBytesAndLetsItsOwnerPaste) {
  TAutoCompleteComboBox box;
  box.SetText(FromUnicode(u"日本a"));
  // The two kanji take two bytes each here, so offset 2 and length 3 cover the second one and the
  // a.
  box.SetSelection(2, 3);
  EXPECT_EQ(box.GetSelText(), FromUnicode(u"本a"));
  EXPECT_EQ(box.GetSelStart(), 2);
  EXPECT_EQ(box.GetSelLength(), 3);
  QApplication::clipboard()->setText(u"x"_s);
  box.OnPaste = [&](bool& handled) {
    box.SetSelText("own");
    handled = true;
  };
  Press(*box.lineEdit(), Qt::Key_V, {}, Qt::ControlModifier);
  EXPECT_EQ(box.Text(), FromUnicode(u"日own"));
  box.OnPaste = {};
  Press(*box.lineEdit(), Qt::Key_V, {}, Qt::ControlModifier);
  EXPECT_EQ(box.Text(), FromUnicode(u"日ownx"));
}

TEST(CuteSplitter, FoldsThePanelByAClickOnItsBandAndMovesFromThereToo) {
  TCuteSplitter splitter(Qt::Horizontal, 0);
  splitter.addWidget(new QTextEdit);
  splitter.addWidget(new QTextEdit);
  splitter.resize(600, 300);
  splitter.show();
  splitter.SetPanelSize(200);
  EXPECT_EQ(splitter.sizes()[0], 200);
  QWidget& bar = *splitter.handle(1);
  const auto mouse = [&](QEvent::Type type, QPointF at) {
    QMouseEvent event(type, at, bar.mapToGlobal(at), Qt::LeftButton,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
    QApplication::sendEvent(&bar, &event);
  };
  const auto click = [&](int y) {
    mouse(QEvent::MouseButtonPress, {3, double(y)});
    mouse(QEvent::MouseButtonRelease, {3, double(y)});
  };
  click(10);  // outside the band
  EXPECT_FALSE(splitter.Collapsed());
  click(150);
  EXPECT_TRUE(splitter.Collapsed());
  // The size is remembered while the panel is folded, so the next click can restore it.
  EXPECT_EQ(splitter.PanelSize(), 200);
  click(150);
  EXPECT_EQ(splitter.sizes()[0], 200);
  mouse(QEvent::MouseButtonPress, {3, 150});
  mouse(QEvent::MouseMove, {53, 150});
  // Positions are relative to the bar, which has followed by 50, so 3 is again the point under the
  // mouse. After a move the release is no click and folds nothing.
  mouse(QEvent::MouseButtonRelease, {3, 150});
  EXPECT_EQ(splitter.sizes()[0], 250);
  mouse(QEvent::MouseButtonPress, {3, 10});
  mouse(QEvent::MouseMove, {-97, 10});
  EXPECT_EQ(splitter.sizes()[0], 150);
  // The bar stands at 150 now, so -147 leads to 3 in the splitter, which leaves the panel no
  // width. Opening it again gives 250, the size before this drag, not the 150 on the way.
  mouse(QEvent::MouseMove, {-147, 10});
  mouse(QEvent::MouseButtonRelease, {3, 10});
  EXPECT_TRUE(splitter.Collapsed());
  click(150);
  EXPECT_EQ(splitter.sizes()[0], 250);
}

}  // namespace
}  // namespace vexlor
