/*
 * Operates the file dialogs as a user would and lists folders by mask and attribute. Execute
 * blocks while its dialog is open, so each case first starts a timer whose ticks find the active
 * dialog, fill in a name and accept it. Questions that come up on the way get their answers from a
 * list prepared beforehand. All files live in a temporary folder that is new for each case, and
 * results are compared as full paths.
 */
#include <gtest/gtest.h>

#include <QFileDialog>
#include <QTemporaryDir>
#include <filesystem>

#include "controls/file_dialog.h"
#include "controls/file_finder.h"
#include "foundation/file_helpers.h"
#include "platform/text.h"
#include "tests/dialog_answers.h"

namespace vexlor {
namespace {

class FileControlsTest : public testing::Test {
 protected:
  // Creates an empty file together with the folders that its name needs.
  void Write(const QString& name) {
    QDir().mkpath(QFileInfo(folder.filePath(name)).path());
    QFile file(folder.filePath(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  }
  std::string Path(const QString& name) { return FromUnicode(folder.filePath(name)); }

  QTemporaryDir folder;
  DialogAnswers dialogs;
};

// "report" becomes report.txt, which exists, so the question comes up and is answered with no. The
// dialog returns, and other.x is taken without a question and keeps its own extension.
TEST_F(FileControlsTest, AnExistingFileIsReplacedOnlyWhenTheUserAgrees) {
  Write(u"report.txt"_s);
  TBriskSaveDialog dialog;
  dialog.DefaultExt = "txt";
  dialog.Filter = "Text (*.txt)|*.txt|All|*.*";
  dialog.FilterIndex = 2;
  // Types the names one after another; the dialog comes back after a refusal.
  QStringList names{u"report"_s, u"other.x"_s};
  QTimer typing;
  QObject::connect(&typing, &QTimer::timeout, [&] {
    auto* open = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    // The timer goes on ticking between dialogs and after the last name, when there is nothing to
    // do.
    if (!open || names.isEmpty()) return;
    // As long as the field has no focus, the dialog holds on to the file that is selected in its list.
    auto* field = open->findChild<QLineEdit*>(u"fileNameEdit"_s);
    field->setFocus();
    if (!field->hasFocus()) return;
    EXPECT_EQ(open->selectedNameFilter(), u"All (*)"_s);
    field->setText(names.takeFirst());
    QMetaObject::invokeMethod(open, "accept");
    // Text that arrives after the acceptance must not change the result.
    field->setText(u"typed too late"_s);
  });
  typing.start(20);
  dialog.SetFileName(Path(u"start"_s));
  dialogs.next = {u"いいえ"_s};
  ASSERT_TRUE(dialog.Execute());
  EXPECT_EQ(dialogs.texts.size(), 1);
  EXPECT_EQ(dialog.GetFileName(), Path(u"other.x"_s));

  // The extension doesn't depend on what the current folder holds.
  const QString before = QDir::currentPath();
  // The current folder now holds a folder called "new", exactly like the first name typed below.
  // The results must still get their extension and lie in the dialog's folder, not in the current
  // one.
  QDir().mkpath(folder.filePath(u"elsewhere/new"_s));
  QDir::setCurrent(folder.filePath(u"elsewhere"_s));
  // What follows a dot in the typed name need not count as its extension: "new-0.4" becomes
  // new-0.4.txt, and "com.new" becomes com.new.qzp.
  for (const auto& [name, extension] : {std::pair(u"new"_s, "txt"), {u"new-0.4"_s, "txt"}, {u"com.new"_s, "qzp"}}) {
    // Refilling the list sets the timer's handler to work again for the next dialog.
    names = {name};
    dialog.DefaultExt = extension;
    ASSERT_TRUE(dialog.Execute());
    EXPECT_EQ(dialog.GetFileName(), Path(name + u'.' + QLatin1String(extension)));
  }
  // The current folder belongs to the whole process, so it is put back for the cases that follow.
  QDir::setCurrent(before);
  // No names are left to type, so an opened dialog would wait forever; this kind has to fail
  // without one.
  dialog.Kind = 7;
  EXPECT_FALSE(dialog.Execute());
}

TEST_F(FileControlsTest, TheNameIsWhatWasTypedLast) {
  Write(u"a.c"_s);
  TBriskSaveDialog dialog;
  dialog.SetFileName(Path(u"a.c"_s));
  QTimer typing;
  QObject::connect(&typing, &QTimer::timeout, [&] {
    auto* open = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    if (!open) return;
    // As while the list of suggestions has the keyboard.
    open->findChild<QComboBox*>(u"fileTypeCombo"_s)->setFocus();
    auto* field = open->findChild<QLineEdit*>(u"fileNameEdit"_s);
    // The cursor goes behind "a.c" without selecting it, so the key adds a letter instead of
    // replacing the name.
    field->end(false);
    QKeyEvent key(QEvent::KeyPress, Qt::Key_C, Qt::NoModifier, u"c"_s);
    QApplication::sendEvent(field, &key);
    QMetaObject::invokeMethod(open, "accept");
    typing.stop();
  });
  typing.start(20);
  // Should the dialog wrongly go on with the existing a.c, this answer lets it through and the
  // comparison below fails.
  dialogs.next = {u"はい"_s};
  ASSERT_TRUE(dialog.Execute());
  EXPECT_EQ(dialog.GetFileName(), Path(u"a.cc"_s));
}

TEST_F(FileControlsTest, AProposedNameStaysAsItIs) {
  // The folder's name contains a byte that is not valid UTF-8 where it stands. The second name
  // below has a quotation mark, which also serves to separate several names in the field. Both
  // must come back unchanged.
  const std::string place = FromUnicode(folder.path()) + FromUtf8("/\x83\x5C");
  ASSERT_TRUE(ForceDirectoriesEx(place));
  QTimer accepting;
  QObject::connect(&accepting, &QTimer::timeout, [] {
    if (auto* open = qobject_cast<QFileDialog*>(QApplication::activeModalWidget()))
      QMetaObject::invokeMethod(open, "accept");
  });
  accepting.start(20);
  for (const std::string& name : {place + "/a.c", Path(u"a\"b.c"_s)}) {
    TBriskSaveDialog dialog;
    dialog.SetFileName(name);
    ASSERT_TRUE(dialog.Execute());
    EXPECT_EQ(dialog.GetFileName(), name);
  }
  std::filesystem::remove_all(ToUtf8(place));  // the toolkit can't
}

TEST_F(FileControlsTest, TypedNamesCountThatTheFilterHides) {
  Write(u"a.c"_s);
  Write(u"b.x"_s);
  TBriskMultiOpenDialog dialog;
  dialog.Filter = "C (*.c)|*.c";
  dialog.InitialDir = Path(u""_s);
  QTimer typing;
  QObject::connect(&typing, &QTimer::timeout, [&] {
    auto* open = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    if (!open) return;
    auto* field = open->findChild<QLineEdit*>(u"fileNameEdit"_s);
    field->setFocus();
    if (!field->hasFocus()) return;
    // Several names are typed in quotation marks with a blank between them. The filter shows only
    // a.c, yet b.x has to be found too.
    field->insert(u"\"a.c\" \"b.x\""_s);
    QMetaObject::invokeMethod(open, "accept");
    typing.stop();
  });
  typing.start(20);
  ASSERT_TRUE(dialog.Execute());
  EXPECT_EQ(dialog.Files, (std::vector{Path(u"a.c"_s), Path(u"b.x"_s)}));
}

TEST_F(FileControlsTest, FoldersAreListedByMaskAndAttributes) {
  for (const char* name : {"b.c", "a.c", "a.txt", ".hidden.c", "sub/c.c", ".secret/d.c"})
    Write(QString::fromUtf8(name));
  // The link leads back to the folder that holds it; a search that followed it would go round in
  // circles.
  QFile::link(folder.path(), folder.filePath(u"sub/round"_s));
  TFileFinder finder;
  finder.Directory = FromUnicode(folder.path());
  const auto found = [&] {
    std::string names;
    // Cuts off the folder and the slash behind it, so "sub/c.c" remains of the full path.
    for (const TEnumeratedFileItem& file : finder.Refresh())
      names += file.GetFullName().substr(finder.Directory.size() + 1) + " ";
    return names;
  };
  EXPECT_EQ(found(), "a.c a.txt b.c ");
  finder.Mask = "*.c";
  EXPECT_EQ(found(), "a.c b.c ");
  // The mask applies to files only: "sub" doesn't match *.c and is searched all the same. A
  // folder's own files come before those of its subfolders.
  finder.SubDirectory = true;
  EXPECT_EQ(found(), "a.c b.c sub/c.c ");
  // The attribute adds hidden files and the contents of hidden folders to the ordinary ones; it
  // doesn't replace them.
  finder.Attribute = faHidden;
  EXPECT_EQ(found(), ".hidden.c a.c b.c .secret/d.c sub/c.c ");
  // A folder that doesn't exist gives an empty list, not an error.
  finder.Directory += "/gone";
  EXPECT_EQ(found(), "");
}

}  // namespace
}  // namespace vexlor
