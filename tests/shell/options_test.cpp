// The options dialog in the program.

#include <QPushButton>
#include <QSpinBox>

#include "controls/color_picker_button.h"
#include "controls/font_button.h"
#include "documents/document_window.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "editor/editor_fountain.h"
#include "editor/editor_options.h"
#include "editor/settings_set.h"
#include "main_window_fixture.h"
#include "platform/registry.h"
#include "settings/options_dialog.h"
#include "tests/dialog_answers.h"
#include "workbench/tab_strip.h"

namespace vexlor {

// Each test changes controls in the dialog, presses AdoptBtn and compares what has arrived in the
// registry, and in places the running program too. The dialog is a member, so it is already built
// when the constructor applies the settings. The destructor deletes the whole key, or the values
// of one test would be found by the next.
class OptionsInWindow : public MainWindowTest {
 protected:
  OptionsInWindow() { program.settings.ApplyEnvironment(); }
  ~OptionsInWindow() override { Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor"); }

  // The control must exist under this name and type, since the result is dereferenced at once.
  template <class Control>
  Control& Named(const char* name) {
    return *dialog.findChild<Control*>(QString::fromLatin1(name));
  }
  // Walks down the page list by key until the title contains the wanted name. The events are
  // delivered directly, so the dialog needs neither to be visible nor to have the focus. A name
  // that no title contains would keep the loop running.
  void GoTo(QStringView page) {
    while (!dialog.windowTitle().contains(page)) {
      QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, {});
      QCoreApplication::sendEvent(&Named<QWidget>("MenuBox"), &down);
    }
  }
  // What is stored for all windows, as NAME=VALUE of one section.
  static std::string Stored(const char* section) {
    // Reads the registry afresh instead of asking the program's settings, so a value that was
    // changed in memory but not written doesn't show. A section that doesn't exist gives an empty
    // text, just as one without values does.
    TORVConfigFile stored;
    stored.LoadFromRegistry("\\SOFTWARE\\Orvana\\Vexlor");
    std::string text;
    if (const TORVConfigElement* element = stored.GetElement(section))
      for (int i = 0; i < element->GetValueCount(); ++i)
        text += element->GetValueAt(i)->Name() + "=" + element->GetValueAt(i)->GetText() + " ";
    return text;
  }

  TOptionDlg dialog{program.workbench};
};

TEST_F(OptionsInWindow, StoresWhatTheUserHasTouchedBesideWhatOthersHave) {
  // The dialog is already built, so these values arrive behind its back. Adopting has to add
  // AutoSaveTiming=5 and leave 77 alone, and the field for the count then shows the 77 of the
  // others.
  Registry other;
  other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor", true);
  other.WriteString("Version", "Talvern-2015.03.03");
  other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\AutoSave", true);
  other.WriteInteger("MessageMaxHistoryCount", 77);
  GoTo(u"自動保存");
  Named<QSpinBox>("AutoSaveTimingEd").setValue(5);
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("AutoSave"), "MessageMaxHistoryCount=77 AutoSaveTiming=5 ");
  EXPECT_EQ(Named<QSpinBox>("MessageMaxHistoryCountEd").value(), 77);
  dialog.accept();
  EXPECT_EQ(Stored("AutoSave"), "MessageMaxHistoryCount=77 AutoSaveTiming=5 ");
}

// Those that are added later are among them.
TEST_F(OptionsInWindow, EveryFieldIsStored) {
  for (const char16_t* page : {u"自動保存", u"エディタ 設定"}) GoTo(page);
  // The user property is the one that Qt marks as edited by the user, such as the value of a spin
  // box or the state of a check box. Reading it from all child widgets takes in new fields without
  // naming them here.
  const auto shown = [&] {
    std::string text;
    for (const QWidget* each : dialog.findChildren<QWidget*>())
      if (const QMetaProperty value = each->metaObject()->userProperty(); value.isValid())
        text += each->objectName().toStdString() + "=" + value.read(each).toString().toStdString() + "\n";
    return text;
  };
  const std::string before = shown();
  for (QWidget* each : dialog.findChildren<QWidget*>()) {
    if (!each->isEnabled()) continue;
    // ResetFontCBox is left alone because adopting with it set drops the stored fonts instead of
    // keeping a value.
    if (auto* box = qobject_cast<QCheckBox*>(each); box && box->objectName() != u"ResetFontCBox"_s) box->click();
    if (auto* number = qobject_cast<QSpinBox*>(each)) number->setValue(number->value() + 1);
    // Setting the index from code doesn't emit activated, which Qt keeps for choices by the user,
    // so the signal is sent by hand.
    if (auto* choice = qobject_cast<QComboBox*>(each)) {
      choice->setCurrentIndex(1);
      Q_EMIT choice->activated(1);
    }
    // Names that begin with qt_ belong to Qt's own inner editors, such as the one in a spin box,
    // whose number must not get letters. The added text has a semicolon and characters beyond
    // ASCII that must come back from storage unchanged.
    if (auto* text = qobject_cast<QLineEdit*>(each); text && !text->objectName().startsWith(u"qt_"_s))
      text->setText(text->text() + u";表é"_s);
  }
  const std::string changed = shown();
  // Without this check a dialog that ignored all the changes would pass as well.
  EXPECT_NE(changed, before);
  for (int i = 0; i < 2; ++i) Named<QPushButton>("AdoptBtn").click();  // the second time reads what is stored
  EXPECT_EQ(shown(), changed);
}

TEST_F(OptionsInWindow, TheWheelChangesTheFieldWithTheFocusOnly) {
  dialog.show();
  GoTo(u"自動保存");
  RunEvents();
  auto& field = Named<QSpinBox>("AutoSaveTimingEd");
  // With that policy the wheel itself would give the field the focus, and a page could not be
  // scrolled past it without changing it.
  EXPECT_NE(field.focusPolicy(), Qt::WheelFocus);
  // Sends one notch of 120 straight to the field, so the two turns differ in the focus alone: the
  // first leaves 10, the second makes 11.
  const auto turn = [&] {
    QWheelEvent event({5, 5}, field.mapToGlobal(QPointF(5, 5)), {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(&field, &event);
    return field.value();
  };
  EXPECT_EQ(turn(), 10);
  // A widget gets the keyboard focus only in the active window, and the events have to run before
  // that takes effect.
  dialog.activateWindow();
  field.setFocus();
  RunEvents();
  EXPECT_EQ(turn(), 11);
}

TEST_F(OptionsInWindow, KeepsFontsWhenTheyAreChosenAndForgetsThemOnRequest) {
  auto& tab = Named<TFontButton>("TabFontSB");
  tab.SetFont({.Name = "IPAGothic", .Size = 15}, true);
  tab.OnChange();
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("Desktop/Font/Tab"), "Name=IPAGothic Size=15 Charset=128 ");
  // The picking font wasn't touched, so nothing is stored for it.
  EXPECT_EQ(Stored("Desktop/Font/Picking"), "");
  EXPECT_EQ(program.tabs.Strip().font().pointSize(), 15);
  Named<QCheckBox>("ResetFontCBox").click();
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("Desktop/Font/Tab"), "");
  EXPECT_EQ(Stored("Desktop"), "");
}

TEST_F(OptionsInWindow, KeepsTheListOfMarksInItsNormalForm) {
  for (auto [typed, stored] : {std::pair(u"note:clBlue;todo;ab;NOTE", u"NOTE:clBlue;AB__;NOTE"),
                               {u"todo;done", u"MARK"},
                               {u"aかな;x;X", u"Aか_;X___"}}) {
    Named<QLineEdit>("MarkersEd").setText(QString::fromUtf16(typed));
    Named<QPushButton>("AdoptBtn").click();
    EXPECT_EQ(Stored("Desktop"), "Markers=" + FromUnicode(QStringView(stored)) + " ");
  }
}

TEST_F(OptionsInWindow, StoresTheColoursThatAreNotAsUsual) {
  GoTo(u"エディタ 外観");
  auto& list = Named<QListWidget>("ColorCategoryListBox");
  // The element is selected first, because the pickers show and change the colour of the current
  // one.
  const auto pick = [&](const char16_t* element, const char* picker, TColor colour) {
    list.setCurrentItem(list.findItems(QString::fromUtf16(element), Qt::MatchExactly)[0]);
    auto& button = Named<TColorPickerButton>(picker);
    button.SetSelectionColor(colour);
    button.OnChange();
  };
  pick(u"選択範囲", "BackColorPicker", 0x123456);
  pick(u"ツリーライン", "FrontColorPicker", clRed);
  // Taking back the red leaves no entry for this element, so the selection's 0x123456, which is
  // 1193046, stands alone in the section.
  pick(u"ツリーライン", "FrontColorPicker", clNone);
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("Colors"), "Select.Back=1193046 ");
  EXPECT_EQ(program.editorProps.CoderProp.View->Colors->Select->BkColor, 0x123456);
}

// A scheme is all colours: what it lacks is as usual again.
TEST_F(OptionsInWindow, TakesAllColoursFromAScheme) {
  TORVConfigFile& settings = program.settings.Environment();
  settings.GetElement("Colors", true)->WriteInteger("Hit.Back", 5);
  settings.GetElement("Colors/Schemes/dark", true)->WriteInteger("Color.Back", 0x101010);
  // Two schemes may differ in case alone, so the search below must heed case to find this one. Its
  // 0x202020 is stored as 2105376, and the Hit.Back that was set before is gone.
  settings.GetElement("Colors/Schemes/Dark", true)->WriteInteger("Color.Back", 0x202020);
  GoTo(u"エディタ 外観");
  auto& schemes = Named<QComboBox>("SchemeComboBox");
  EXPECT_EQ(schemes.count(), 2);
  schemes.setCurrentIndex(schemes.findText(u"Dark"_s, Qt::MatchExactly | Qt::MatchCaseSensitive));
  Q_EMIT schemes.activated(schemes.currentIndex());
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("Colors"), "Color.Back=2105376 ");
  EXPECT_EQ(Stored("Colors/Schemes"), "Current=Dark ");
  EXPECT_EQ(schemes.currentText(), u"Dark"_s);

  DialogAnswers answers;
  // The first answer is no and keeps both schemes, the second is yes and leaves one.
  answers.next = {u"いいえ"_s, u"はい"_s};
  for (const int left : {2, 1}) {
    Named<QPushButton>("SchemeDeleteBtn").click();
    EXPECT_EQ(schemes.count(), left);
    EXPECT_EQ(program.settings.Environment().GetElement("Colors/Schemes")->GetChildCount(), left);
  }
}

TEST_F(OptionsInWindow, LeavesTheUserWhereHeIs) {
  std::string text;
  for (int i = 0; i < 300; ++i) text += "\tline " + std::to_string(i) + "\r\n";
  program.files.opener.TabNewFile("a.txt", -1, text, true);
  TEditor& editor = GetDocumentEditor(*program.tabs.CurrentDocument());
  // Gives the editor something to undo, so state() also shows whether the undo list outlives a
  // change of options.
  editor.SetSelText("x");
  const auto state = [&] {
    std::string numbers;
    for (const int number : {editor.TopRow(), editor.Row(), editor.Col(), editor.GetSelLength(), editor.HitSelLength(),
                             int(editor.GetHitSelected()), int(editor.CanUndo())})
      numbers += std::to_string(number) + " ";
    return numbers;
  };
  GoTo(u"エディタ 設定");
  // Both boxes are toggled at each call, so each adoption really brings different settings.
  const auto change = [&] {
    Named<QCheckBox>("DisplayUnderlineCBox").click();
    Named<QCheckBox>("SoftTabCBox").click();
    Named<QPushButton>("AdoptBtn").click();
  };
  editor.SetTopRow(120);
  editor.SetSelStart(int(text.find("line 130")));
  for (const bool hit : {false, true}) {
    hit ? editor.SetHitSelLength(4) : editor.SetSelLength(4);
    const std::string before = state();
    change();
    EXPECT_EQ(state(), before) << hit;
  }
  editor.SetSelText(std::string(300, 'x'));
  editor.SetTopCol(200);
  const std::string before = state();
  change();
  EXPECT_EQ(state(), before) << "far to the right";
  program.tabs.SetBigFont(true);
  EXPECT_EQ(state(), before) << "in large letters";
  program.commands.Run("WindowSplit1");
  program.commands.Run("WindowOpenFromNewOtherWindow1");
  std::vector<TEditor*> panes;
  for (TMDIChild* each : program.tabs.CurrentDocument()->Group()->Windows())
    for (TEditor* pane : each->Panes()) panes.push_back(pane);
  EXPECT_EQ(panes.size(), 3);
  const int place = static_cast<int>(text.find("line 9"));
  for (TEditor* pane : panes) pane->SetSelStart(place);
  // The lines begin with a tab, so the new width shifts their text on the screen. The carets are
  // therefore compared by their offset in the text, in all three panes of the group.
  EditorOptions(program.settings.Environment()).TabSize = 8;
  program.settings.ApplyEnvironment();
  for (const TEditor* pane : panes) EXPECT_EQ(pane->GetSelStart(), place) << "with other tabs";
}

}  // namespace vexlor
