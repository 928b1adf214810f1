/*
 * Runs the script functions that open dialogs, message boxes and progress windows, and answers
 * them from timers. Such a call blocks in an event loop of its own, so the answer has to be
 * arranged before the call is made. AnswerNext serves dialogs with input fields, while
 * DialogAnswers picks message buttons by their caption and keeps the texts shown. Progress windows
 * are reached through handles, which stop working once destroyed.
 */
#include <dlfcn.h>

#include <QDialog>
#include <QLineEdit>
#include <QPushButton>

#include "../dialog_answers.h"
#include "controls/progressor.h"
#include "foundation/string_list.h"
#include "platform/modules.h"
#include "script_call.h"

namespace vexlor {

namespace {

// Types into the next dialog and confirms it, or cancels it without a text.
void AnswerNext(const QString& text) {
  // The timer fires inside the dialog's event loop. If no dialog is up yet, it sets itself again
  // and tries 20 ms later.
  QTimer::singleShot(20, qApp, [=] {
    auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!dialog) return AnswerNext(text);
    if (text.isEmpty()) return dialog->reject();
    for (QLineEdit* field : dialog->findChildren<QLineEdit*>()) field->setText(text);
    dialog->accept();
  });
}

}  // namespace

TEST_F(HostFunctions, Questions) {
  const auto value = NewText("old");
  AnswerNext(u"new"_s);
  EXPECT_EQ(Number("InputQuery", "caption", "prompt", *value), 1);
  EXPECT_EQ(value->GetAsStrVar(), "new");
  AnswerNext(u""_s);
  EXPECT_EQ(Number("InputQuery", "caption", "prompt", *value), 0);
  // Cancelling leaves the variable as the first dialog set it.
  EXPECT_EQ(value->GetAsStrVar(), "new");
  AnswerNext(u""_s);
  EXPECT_EQ(Text("InputBox", "caption", "prompt", "default"), "default");
  AnswerNext(u""_s);
  EXPECT_EQ(Number("ComboSelectBox", "caption", "prompt", *List({"a", "b"}), 1), -1);

  DialogAnswers answers;
  answers.next = {u"キャンセル"_s};
  const Ref<TPoolVariable> buttons = New(KIND_INTEGERARRAY);
  // Writing at the index just past the end appends. 99 stands for no known button and must not
  // disturb the others.
  for (const int button : {2, 3, 99}) buttons->SetAsIntArray(buttons->GetCount(), button);
  EXPECT_EQ(Number("MessageDlg", "really?", 3, *buttons), 2);
  EXPECT_EQ(answers.texts, QStringList(u"really?"_s));
}

TEST_F(HostFunctions, ProgressWindowsAreClosedByTheirOwnerOnly) {
  const int window = Number("ProgressorCreate");
  TProgressor& shown = Handles().Get<TProgressor>(window);
  Call("ProgressorShow", window);
  Call("ProgressorSetMax", window, 50);
  Call("ProgressorSetPos", window, 10);
  // 10 plus the smallest integer stays at the lower bound, 0, without wrapping round.
  Call("ProgressorAddPos", window, INT32_MIN);
  EXPECT_EQ(shown.GetPosition(), 0);
  // The close request only marks the job as cancelled, and the window stays until its owner hides
  // it. With cancelling disabled the request leaves no mark.
  shown.close();
  EXPECT_TRUE(shown.isVisible());
  EXPECT_EQ(Number("ProgressorIsCanceled", window), 1);
  Call("ProgressorClearCanceled", window);
  Call("ProgressorSetCancelEnabled", window, 0);
  shown.close();
  EXPECT_EQ(Number("ProgressorIsCanceled", window), 0);
  Call("ProgressorHide", window);
  EXPECT_FALSE(shown.isVisible());
  Call("ProgressorDestroy", window);
  // Destroying handle 0 does nothing, but using a destroyed handle throws.
  Call("ProgressorDestroy", 0);
  EXPECT_THROW(Call("ProgressorShow", window), EInvalidHandle);
}

// A timer may end the job while the user reads.
TEST_F(HostFunctions, MessagesOutliveTheProgressWindowBelowThem) {
  const int window = Number("ProgressorCreate");
  // A QPointer becomes null when its widget is deleted, which the last check relies on.
  const QPointer<TProgressor> shown = &Handles().Get<TProgressor>(window);
  Call("ProgressorShow", window);
  // Makes the progress window the active one below the message. A message that were its child
  // would be deleted along with it.
  shown->activateWindow();
  QCoreApplication::processEvents();
  QTimer::singleShot(0, [&] { Call("ProgressorDestroy", window); });
  DialogAnswers answers;
  answers.next = {u"OK"_s};
  Call("ShowMessage", "read me");
  EXPECT_EQ(answers.texts, QStringList(u"read me"_s));
  // Deletion through deleteLater waits for its event, so the pending ones are delivered here by
  // hand before the check.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  EXPECT_FALSE(shown);
}

// A plug-in's list is a list of the same function's own.
TEST_F(HostFunctions, PluginsPassTheirLists) {
  // dlsym gives an untyped pointer, so this signature must match the exported function exactly.
  // The compiler cannot check it.
  const auto select = reinterpret_cast<int32_t (*)(const char*, const char*, TStrings*, int32_t)>(
      dlsym(ProgramModule(), "_INTERFACE_ComboSelectBox"));
  ASSERT_NE(select, nullptr);
  TStringList list;
  list.Add("a");
  // Makes the list known as a handle before its address is passed. It lives on the stack and has
  // to outlast the calls.
  Handles().Lend<TStrings>(&list);
  AnswerNext(u""_s);
  EXPECT_EQ(select("caption", "prompt", &list, 0), -1);
  EXPECT_EQ(list.Lines(), Strings{"a"});
  // A null list is answered with 0, without a dialog, as no answer is arranged for one.
  EXPECT_EQ(select("caption", "prompt", nullptr, 0), 0);
}

}  // namespace vexlor
