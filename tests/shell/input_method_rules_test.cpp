/*
 * Sends Qt events straight to widgets while an InputMethodRules object lives, and checks what the
 * widgets answer or contain afterwards. The widgets are never handed to the rules, so these have
 * to act through the application. Input method events are made up here, so that no input method
 * has to run.
 */
#include "shell/input_method_rules.h"

#include <gtest/gtest.h>
#include <xcb/xcb.h>

#include <QLineEdit>
#include <QListView>
#include <QMainWindow>
#include <QMenuBar>
#include <QWindow>

namespace vexlor {
namespace {

TEST(InputMethodRulesTest, ReadOnlyFieldsAndListsTakeNoText) {
  InputMethodRules rules(nullptr);
  QLineEdit field;
  for (bool readOnly : {true, false}) {
    field.setReadOnly(readOnly);
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QApplication::sendEvent(&field, &query);
    EXPECT_EQ(query.value(Qt::ImEnabled).toBool(), !readOnly);
  }

  QListView list;
  list.setAttribute(Qt::WA_InputMethodEnabled);  // as the toolkit does for entries that could be edited
  // Without edit triggers the user cannot begin to edit an entry, so the attribute alone must not
  // make the answer true.
  list.setEditTriggers(QAbstractItemView::NoEditTriggers);
  QInputMethodQueryEvent query(Qt::ImEnabled);
  QApplication::sendEvent(&list, &query);
  EXPECT_FALSE(query.value(Qt::ImEnabled).toBool());
}

TEST(InputMethodRulesTest, TextComesOnceAndOnlyWhenItIsMeant) {
  InputMethodRules rules(nullptr);
  QLineEdit field;
  // The first argument is text still being composed, the second is text to put in. With both
  // empty, a composition ends without leaving text.
  const auto send = [&](const QString& composed, const QString& text) {
    QInputMethodEvent event(composed, {});
    event.setCommitString(text);
    QApplication::sendEvent(&field, &event);
  };
  // The second commit of a round follows an empty event and must be dropped, so two rounds give
  // 会議会議 and not four copies. Composing the same word again makes it count again.
  for (int i = 0; i < 2; ++i) {  // put in by a click, and sent again
    send(u"会議"_s, {});
    send({}, u"会議"_s);
    send({}, {});
    send({}, u"会議"_s);
  }
  EXPECT_EQ(field.text(), u"会議会議"_s);
  field.clear();
  for (int i = 0; i < 2; ++i) send({}, u"、"_s);  // typed without composing
  send(u"会議"_s, {});
  send({}, {});
  send({}, u"会議"_s);  // taken away first, and then sent
  EXPECT_EQ(field.text(), u"、、会議"_s);
  field.clear();
  send(u"会議"_s, {});
  send({}, {});  // cancelled
  // This event makes the difference to the case above, where the same late commit was accepted
  // after an empty event.
  QFocusEvent leaving(QEvent::FocusAboutToChange);
  QApplication::sendEvent(&field, &leaving);
  send({}, u"会議"_s);
  EXPECT_EQ(field.text(), QString());
}

TEST(InputMethodRulesTest, StaysWithTheWindowInFrontWhenADialogGoes) {
  const QObject* served = nullptr;
  QLineEdit field;
  QObject::connect(qApp, &QGuiApplication::focusObjectChanged, &field, [&](const QObject* object) { served = object; });
  InputMethodRules rules(nullptr);
  field.show();
  field.activateWindow();
  QCoreApplication::processEvents();
  Q_EMIT field.windowHandle()->focusObjectChanged(nullptr);  // what the toolkit makes of the dialog's end
  EXPECT_EQ(served, &field);
}

TEST(InputMethodRulesTest, AltOpensNoMenuAfterAKeyThatTheInputMethodTook) {
  InputMethodRules rules(nullptr);
  QMainWindow window;
  window.menuBar()->addMenu(u"menu"_s);
  window.show();
  window.activateWindow();
  QCoreApplication::processEvents();
  // The round with a taken key comes first, because the other one leaves the menu bar active.
  for (bool taken : {true, false}) {
    for (QEvent::Type type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
      xcb_key_press_event_t other{};
      other.response_type = XCB_KEY_PRESS;
      other.state = XCB_MOD_MASK_1;
      if (taken && type == QEvent::KeyRelease) rules.nativeEventFilter("xcb_generic_event_t", &other, nullptr);
      QKeyEvent alt(type, Qt::Key_Alt, Qt::AltModifier);
      QApplication::sendEvent(&window, &alt);
    }
    EXPECT_EQ(window.menuBar()->activeAction() != nullptr, !taken);
  }
}

}  // namespace
}  // namespace vexlor
