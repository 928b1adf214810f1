/*
 * Runs the settings dialogs as a user would and then reads the configuration trees they leave
 * behind. Execute blocks while a dialog is open, so InDialogs is given functions beforehand and
 * calls one for each dialog that appears, nested ones included. Message boxes are left to
 * DialogAnswers, whose list of answers must be filled before the boxes come up. Controls are found
 * by object name through Named or by label through Click.
 */
#include <gmock/gmock.h>

#include "controls/auto_complete_combo_box.h"
#include "controls/hot_key_edit.h"
#include "documents/editor_props.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/settings_store.h"
#include "foundation/settings_text.h"
#include "platform/text.h"
#include "projects/control_code_dialog.h"
#include "projects/customize_dialog.h"
#include "projects/options_dialog.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

// Does something in each modal dialog that comes up, in their order, and confirms it if that didn't close it. One may
// open the next.
class InDialogs : public QObject {
 public:
  explicit InDialogs(std::vector<std::function<void(QDialog&)>> work) : work_(std::move(work)) { Watch(); }

 private:
  void Watch() {
    if (next_ == work_.size()) return;
    QTimer::singleShot(5, this, [this] {
      auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
      // Nothing modal yet, a message box, which others answer, or a dialog whose work is still
      // going on: look again later.
      if (!dialog || qobject_cast<QMessageBox*>(dialog) || seen_.contains(dialog)) return Watch();
      seen_ << dialog;
      const auto& work = work_[next_++];
      // The next look is set up before the work, because a click in there may open another dialog
      // and not return until that is closed. The timer then fires inside that dialog's event loop,
      // and the next function handles it.
      Watch();
      work(*dialog);
      if (dialog->isVisible()) dialog->accept();
      // Only the pointer is compared, and a later dialog may get the same address.
      seen_.removeAll(dialog);
    });
  }

  std::vector<std::function<void(QDialog&)>> work_;
  size_t next_ = 0;
  QList<QDialog*> seen_;
};

template <class Widget>
Widget& Named(QWidget& window, const char* name) {
  // The window must have a child of this class and name.
  return *window.findChild<Widget*>(QString::fromLatin1(name));
}

void Click(QWidget& window, const char16_t* text) {
  for (auto* button : window.findChildren<QAbstractButton*>()) {
    if (button->text() != QString::fromUtf16(text)) continue;
    // A disabled button ignores click without a word, so this has to be checked.
    EXPECT_TRUE(button->isEnabled());
    return button->click();
  }
  FAIL() << QString::fromUtf16(text).toStdString();
}

class OptionsDialog : public testing::Test {
 protected:
  // Each run builds a new dialog, so that what carries over is in the fixture's members. The
  // answers must be there before Execute, which doesn't return until the dialog closes; its result
  // is false after a reject.
  bool Run(std::vector<std::function<void(QDialog&)>> work) {
    const ProjectOptionsHost host{props, environment, currentFormat, [] { return std::string("clock"); }};
    TProjectOptionDlg dialog(nullptr, host);
    const InDialogs answers(std::move(work));
    return dialog.Execute(options);
  }
  std::string Formats(TORVConfigElement& element) {
    std::string names;
    const TORVConfigElement* formats = element.GetElement("ExecuteFormats");
    for (int i = 0; formats && i < formats->GetChildCount(); ++i) names += formats->GetChild(i)->Caption() + " ";
    return names;
  }

  TEditorProps props;
  TORVConfigFile environment, project;
  // A reference into project, which therefore has to be declared first.
  TORVConfigElement& options = *project.GetElement("Options", true);
  std::string currentFormat = "B";
};

TEST_F(OptionsDialog, KeepsWhatItShows) {
  options.WriteString("Description", "two\r\nlines");
  options.GetElement("AdditionalEnvironments", true)->WriteString("PATH", "/x");
  options.GetElement("Editor", true)->WriteInteger("TabSize", 8);
  EXPECT_TRUE(Run({[](QDialog&) {}}));
  // The first run adds defaults that weren't there, such as the code for new files, so the tree is
  // compared from here on. A second confirmation must change neither it nor the environment.
  const std::string first = WriteConfigTree(options, true);
  environment.SetModified(false);
  EXPECT_TRUE(Run({[](QDialog&) {}}));
  EXPECT_EQ(WriteConfigTree(options, true), first);
  EXPECT_EQ(options.ReadString("Description"), "two\r\nlines");
  EXPECT_EQ(options.GetElement("Editor")->GetValueCount(), 1);
  EXPECT_EQ(options.ReadString("RecognizeCharCodeNewFileDefault"), "UTF-8 LF");
  EXPECT_EQ(options.ReadString("SourcePath"), "%PROJECT_DIR%");
  EXPECT_EQ(Formats(options), FromUnicode(u"デフォルト "));
  EXPECT_FALSE(environment.Modified());

  EXPECT_FALSE(Run({[](QDialog& dialog) {
    Named<QPlainTextEdit>(dialog, "DescriptionMemo").setPlainText(u"other"_s);
    dialog.reject();
  }}));
  EXPECT_EQ(WriteConfigTree(options, true), first);
}

TEST_F(OptionsDialog, EditsRecipes) {
  TORVConfigElement& formats = *options.GetElement("ExecuteFormats", true);
  formats.AddChild("A")->WriteString("Commands", "a");
  formats.AddChild("B")->WriteString("Kind", "Macro");
  EXPECT_TRUE(Run({[](QDialog& dialog) {
    auto& tabs = Named<QTabBar>(dialog, "ExecuteTabControl");
    auto& name = Named<QLineEdit>(dialog, "ExecFormatEd");
    EXPECT_EQ(tabs.currentIndex(), 1);  // the current recipe
    Named<QTabWidget>(dialog, "PageControl").setCurrentIndex(4);
    // The page is laid out through posted events, so they are handled before the height is read.
    QCoreApplication::sendPostedEvents();
    EXPECT_GT(tabs.height(), 0);
    EXPECT_TRUE(Named<QRadioButton>(dialog, "ExecuteKindDoMacroRB").isChecked());
    tabs.setCurrentIndex(0);
    Named<TEditor>(dialog, "ExecCodeEditor").Lines().SetTextStr("make\r\n");
    for (const char16_t* invalid : {u"", u"B", u"a\\b"}) {
      name.setText(QString::fromUtf16(invalid));
      EXPECT_FALSE(Named<QPushButton>(dialog, "ExecFormatAddBtn").isEnabled());
    }
    name.setText(u"C"_s);
    // The new recipe takes over what the fields show, so C starts with the commands of A. It is
    // added at the end and moved left once: A B C becomes A C B. The tick comes after the adding
    // and so belongs to C alone.
    Named<QPushButton>(dialog, "ExecFormatAddBtn").click();
    Named<QCheckBox>(dialog, "ExecViaBatchCBox").setChecked(true);
    Named<QPushButton>(dialog, "ExecFormatMoveLeftBtn").click();
  }}));
  EXPECT_EQ(Formats(options), "A C B ");
  EXPECT_EQ(formats.GetChild(0)->ReadString("Commands"), "make\r\n");
  EXPECT_FALSE(formats.GetChild(0)->GetValueByName("ViaBatch"));
  EXPECT_EQ(formats.GetChild(1)->ReadString("Commands"), "make\r\n");
  EXPECT_TRUE(formats.GetChild(1)->ReadBool("ViaBatch"));
  EXPECT_EQ(formats.GetChild(2)->ReadString("Kind"), "Macro");

  // The one that runs does so under its new name.
  EXPECT_TRUE(Run({[](QDialog& dialog) {
    Named<QLineEdit>(dialog, "ExecFormatEd").setText(u"D"_s);
    Named<QPushButton>(dialog, "ExecFormatRenameBtn").click();
  }}));
  EXPECT_EQ(Formats(options), "A C D ");
  EXPECT_EQ(currentFormat, "D");
}

TEST_F(OptionsDialog, SchemesHoldChosenSections) {
  options.GetElement("ExecuteFormats", true)->AddChild("Old");
  EXPECT_TRUE(Run({[](QDialog& dialog) { Click(dialog, u"登録"); },
                   [](QDialog& entry) {
                     Named<TAutoCompleteComboBox>(entry, "SchemeComboBox").SetText(" Build ");
                     // With this one box ticked the scheme holds a single child and no values. Its
                     // name keeps the blanks around it.
                     for (auto* box : entry.findChildren<QCheckBox*>()) box->setChecked(box->text() == u"実行"_s);
                   }}));
  TORVConfigElement* scheme = environment.GetElement("ProjectDefault/Schemes")->GetChildByCaption(" Build ");
  ASSERT_TRUE(scheme);
  EXPECT_EQ(scheme->GetValueCount(), 0);
  EXPECT_EQ(scheme->GetChildCount(), 1);
  EXPECT_EQ(scheme->GetElement("ExecuteFormats")->ReadString("Order"), "Old\r\n");

  // What the scheme lacks must survive its use: SourcePath stays "/s" while the recipe comes back.
  // Taking the options as defaults must in turn leave the schemes, which lie under the same
  // element.
  options.Clear();
  options.WriteString("SourcePath", "/s");
  EXPECT_TRUE(Run({[](QDialog& dialog) {
    Named<QComboBox>(dialog, "SchemeComboBox").setCurrentIndex(0);
    Click(dialog, u"抽出");
    Named<QCheckBox>(dialog, "DefaultCBox").setChecked(true);
  }}));
  EXPECT_EQ(Formats(options), "Old ");
  EXPECT_EQ(options.ReadString("SourcePath"), "/s");
  TORVConfigElement& defaults = *environment.GetElement("ProjectDefault");
  EXPECT_EQ(defaults.ReadString("SourcePath"), "/s");
  EXPECT_FALSE(defaults.GetValueByName("Description"));
  EXPECT_TRUE(environment.GetElement("ProjectDefault/Schemes")->GetChildByCaption(" Build "));
}

TEST_F(OptionsDialog, EditsVariables) {
  DialogAnswers messages;
  messages.next = {u"OK"_s};
  auto fill = [](QDialog& dialog, const char* name, const char* value) {
    Named<QLineEdit>(dialog, "VariableEd").setText(QString::fromLatin1(name));
    Named<QLineEdit>(dialog, "ValueEd").setText(QString::fromLatin1(value));
  };
  EXPECT_TRUE(Run({[&](QDialog& dialog) {
                     // Each click returns only after the dialog it opened has closed, so the two
                     // functions below run one within each click.
                     Click(dialog, u"新規(&N)");
                     Click(dialog, u"新規(&N)");
                   },
                   [&](QDialog& dialog) { fill(dialog, "OUT", "/out"); },
                   [&](QDialog& dialog) {
                     fill(dialog, "out", "x");
                     // Names are compared without regard to case: "out" is refused, the one OK
                     // above answers the message, and the dialog stays open.
                     Named<QPushButton>(dialog, "OkBtn").click();
                     EXPECT_TRUE(dialog.isVisible());
                     fill(dialog, "LIB", "%OUT%/lib%SAVEALL%");
                     // The preview puts in "/out" for %OUT% and nothing for %SAVEALL%, while the
                     // tree keeps the value as written.
                     EXPECT_EQ(Named<QLineEdit>(dialog, "ExpandedEd").text(), u"/out/lib"_s);
                     Named<QPushButton>(dialog, "OkBtn").click();
                   }}));
  EXPECT_EQ(messages.texts, QStringList(u"名前『out』は、既に定義済みです。"_s));
  EXPECT_EQ(WriteConfigTree(*options.GetElement("AdditionalEnvironments"), false),
            "[AdditionalEnvironments]{<LIB>\"%OUT%/lib%SAVEALL%\"<OUT>\"/out\"}\r\n");
}

TEST(ControlCodeDialog, ChoosesReadableCodes) {
  std::uint32_t codes = 1u << 0x07 | 1u << 0x09;
  TControlCodeDlg dialog(nullptr);
  const InDialogs answers({[](QDialog& dialog) {
    auto& list = Named<QListWidget>(dialog, "BinaryCheckListBox");
    EXPECT_EQ(list.count(), 29);
    // A set bit means an unticked row. Ticking row 7 clears bit 7, unticking row 0 sets bit 0, and
    // bit 9 stays as it was.
    EXPECT_EQ(list.item(7)->checkState(), Qt::Unchecked);
    list.item(7)->setCheckState(Qt::Checked);
    list.item(0)->setCheckState(Qt::Unchecked);
  }});
  EXPECT_TRUE(dialog.Execute(codes));
  EXPECT_EQ(codes, 1u << 0x00 | 1u << 0x09);
}

TEST(CustomizeDialog, RefusedChangesLeaveTheList) {
  TORVConfigFile file;
  TORVConfigElement& tools = *file.GetElement("Tool", true);
  for (const char* name : {"one", "two"}) tools.AddChild(name)->WriteString("FileName", "/bin/sh");
  tools.GetChild(0)->WriteInteger("Priority", 5);
  tools.AddChild("broken");  // without a file
  DialogAnswers messages;
  messages.next = {u"OK"_s, u"OK"_s, u"OK"_s};
  TCustomizeToolDlg dialog(nullptr);
  const InDialogs answers({[](QDialog& dialog) {
    auto& list = Named<QListWidget>(dialog, "CompositionListBox");
    auto& title = Named<QLineEdit>(dialog, "TitleEd");
    // The list begins as broken, two, one: the tool with priority 5 comes behind those without a
    // number.
    list.setCurrentRow(0);
    EXPECT_EQ(title.text(), u"broken"_s);
    list.setCurrentRow(1);
    title.setText(u"one"_s);
    // Refused, since another tool has this title. The tag "3d" below is refused as well, so row 1
    // is still "two".
    Click(dialog, u"更新(&U)");
    title.setText(u"three"_s);
    Named<QLineEdit>(dialog, "MenuTag").setText(u"3d"_s);
    Click(dialog, u"更新(&U)");
    EXPECT_EQ(list.item(1)->text(), u"two"_s);
    Named<QLineEdit>(dialog, "MenuTag").setText(u"_3d"_s);
    Named<QLineEdit>(dialog, "FileName").setText(u"sh"_s);  // on the search path
    QKeyEvent key(QEvent::KeyPress, Qt::Key_F5, Qt::ControlModifier);
    QApplication::sendEvent(&Named<HotKeyEdit>(dialog, "HotKey"), &key);
    Click(dialog, u"追加(&A)");
    Click(dialog, u"↑");
    // What can't be added isn't dropped without a word.
    auto& program = Named<QLineEdit>(dialog, "FileName");
    program.setText(u"/no/such"_s);
    // setText clears this flag, which typing would set. The setText further down clears it again,
    // and InDialogs can then close the dialog.
    program.setModified(true);
    dialog.accept();
    EXPECT_TRUE(dialog.isVisible());
    program.setText(u"sh"_s);
  }});
  EXPECT_TRUE(dialog.Execute(tools));
  EXPECT_EQ(messages.texts.size(), 3);
  std::string names;
  for (int i = 0; i < tools.GetChildCount(); ++i) {
    names += tools.GetChild(i)->Caption() + " ";
    // The numbers are given anew by position, from 0.
    EXPECT_EQ(tools.GetChild(i)->ReadInteger("Priority"), i);
  }
  EXPECT_EQ(names, "broken two three one ");
  EXPECT_EQ(tools.GetChild(2)->ReadInteger("ShortCut"), TextToShortCut("Ctrl+F5"));
  EXPECT_EQ(tools.GetChild(2)->ReadString("MenuTag"), "_3d");
}

}  // namespace
}  // namespace vexlor
