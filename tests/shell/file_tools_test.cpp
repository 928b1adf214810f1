/*
 * Works on files through modal dialogs: a file's properties in the project, and new files with
 * their templates. Such a dialog holds up the call that opens it, so a test calls Answer() first,
 * and a timer then does the user's part from within the dialog's own event loop. Plain questions
 * get their replies from the list in questions, in order.
 */
#include <QLineEdit>
#include <QPlainTextEdit>

#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/file_helpers.h"
#include "main_window_fixture.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

class FileToolsTest : public MainWindowTest {
 protected:
  // Works on the next dialog of that name, which it must end.
  void Answer(const char* name, std::function<void(QDialog& dialog)> answer) {
    auto* timer = new QTimer(&window);
    QObject::connect(timer, &QTimer::timeout, [=] {
      auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
      // With no dialog yet, or another one in front, the timer goes on and looks again 5 ms later.
      if (!dialog || dialog->objectName() != QLatin1String(name)) return;
      timer->deleteLater();
      // Stopped before the answer runs, for that may handle events itself and would otherwise be
      // called a second time. The deletion waits, because this code is still running in the
      // timer's signal.
      timer->stop();
      answer(*dialog);
    });
    timer->start(5);
  }
  // The first widget whose text begins so, or null if there is none. For a line edit that is its
  // content, which is how the field with "old" is found.
  template <class Widget>
  static Widget* Child(QDialog& dialog, const QString& text) {
    for (Widget* widget : dialog.findChildren<Widget*>())
      if (widget->text().startsWith(text)) return widget;
    return nullptr;
  }
  DialogAnswers questions;
};

TEST_F(FileToolsTest, AFilesPropertiesAreKeptOnlyWhereTheySaySomething) {
  const std::string name = Write("a.txt");
  NodeTree nodes(program.project);
  TORVConfigElement& file = *nodes.AddFile(nodes.AddNode(nullptr, "Sources"), name);
  file.WriteString("FileTag", "old");
  file.WriteString("CharCode", "EUC LF");  // not shown, and so not changed
  Answer("ProjectFilePropertyDlg", [](QDialog& dialog) {
    // Blanks count as nothing, so FileTag goes. Three values are left: CharCode, Default and
    // Comment.
    Child<QLineEdit>(dialog, u"old"_s)->setText(u"  "_s);
    Child<QRadioButton>(dialog, u"シェル"_s)->click();
    Child<QCheckBox>(dialog, u"読み取り専用"_s)->click();
    dialog.findChild<QPlainTextEdit*>()->insertPlainText(u"一行\n二行"_s);
    dialog.accept();
  });
  EXPECT_TRUE(program.projects.tree.EditProperties(file));
  EXPECT_EQ(file.GetValueCount(), 3);
  EXPECT_EQ(file.ReadString("Default", ""), "OpenFromShell");
  EXPECT_EQ(file.ReadString("CharCode", ""), "EUC LF");
  EXPECT_EQ(file.ReadString("Comment", ""), FromUnicode(u"一行\r\n二行"));
  // This choice is kept as an attribute of the file itself, not as a value in the project.
  EXPECT_TRUE(GetFileAttributes(name) & faReadOnly);
}

TEST_F(FileToolsTest, ANewScratchTakesThePlaceOfAnOpenOneOnlyWhenTheUserSaysSo) {
  const auto create = [&] {
    Answer("NewTemplateDlg", [](QDialog& dialog) { Child<QPushButton>(dialog, u"OK"_s)->click(); });
    // Two dialogs follow each other within one command. This runs once events are handled, and
    // sets up the answer for the second.
    QTimer::singleShot(0, &window, [this] {
      Answer("MakeUnitDlg", [](QDialog& dialog) {
        Child<QLineEdit>(dialog, u"Unit"_s)->setText(u"Same"_s);
        Child<QCheckBox>(dialog, u"&Scratch"_s)->setChecked(true);
        Child<QPushButton>(dialog, u"作成"_s)->click();
      });
    });
    EXPECT_TRUE(program.commands.Run("FileNew1"));
  };
  program.files.opener.TabNewFile("Same.txt", -1, "text", true);
  TMDIChildWrapper& document = *Find("Same.txt");
  // The first round is refused and leaves the document as it was. The second takes over the same
  // tab, and one undo brings "text" back.
  questions.next = {u"いいえ"_s, u"はい"_s};
  create();
  EXPECT_FALSE(document.IsScratch());
  EXPECT_EQ(document.Lines().GetTextStr(), "text");
  create();
  EXPECT_TRUE(document.IsScratch());
  EXPECT_EQ(document.Lines().GetTextStr(), "");
  GetDocumentEditor(document).Undo();
  EXPECT_EQ(document.Lines().GetTextStr(), "text");
  EXPECT_EQ(program.tabs.Count(), 1);

  program.tabs.CloseDocuments(Asking::Nothing, [](TMDIChildWrapper&) { return true; });
  TMDIChildWrapper* file = program.files.opener.TabOpenFile(Write("Same.txt", "a file"), true);
  QDir::setCurrent(folder.path());
  create();  // another text, about which nothing is asked
  EXPECT_EQ(program.tabs.Count(), 2);
  EXPECT_EQ(file->Lines().GetTextStr(), "a file");
}

TEST_F(FileToolsTest, ANewFilesNameMayBeWrittenWhole) {
  // Only "b.1" gets an extension added and becomes "b.1.txt"; the other three keep the name as
  // written.
  for (const auto& [written, name] :
       {std::pair(u"a.c"_s, "a.c"), {u"b.1"_s, "b.1.txt"}, {u"Makefile"_s, "Makefile"}, {u".env"_s, ".env"}}) {
    Answer("NewTemplateDlg", [](QDialog& dialog) { Child<QPushButton>(dialog, u"OK"_s)->click(); });
    QTimer::singleShot(0, &window, [this, text = written] {
      Answer("MakeUnitDlg", [text](QDialog& dialog) {
        Child<QLineEdit>(dialog, u"Unit"_s)->setText(text);
        Child<QPushButton>(dialog, u"作成"_s)->click();
      });
    });
    EXPECT_TRUE(program.commands.Run("FileNew1"));
    EXPECT_NE(Find(name), nullptr) << Tabs();
  }
}

TEST_F(FileToolsTest, TheNextNewFileIsOfferedFromTheSameCategory) {
  program.fileTools.templates.Add({.category = "Web", .name = "page"});
  const auto choose = [&](int expected) {
    Answer("NewTemplateDlg", [=](QDialog& dialog) {
      auto* const categories = dialog.findChild<QTabBar*>();
      EXPECT_EQ(categories->currentIndex(), expected);
      categories->setCurrentIndex(1);
      // The category is remembered although the dialog is cancelled: the first round finds tab 0
      // and moves to 1, where the second round begins.
      dialog.reject();
    });
    program.commands.Run("FileNew1");
  };
  choose(0);
  choose(1);
}

}  // namespace
}  // namespace vexlor
