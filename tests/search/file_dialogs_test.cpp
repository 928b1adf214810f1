/*
 * Drives the find and replace dialogs as a user would, by clicking widgets that are looked up by
 * name. Execute returns only when its dialog is closed, so the clicks are queued before it with a
 * timer of zero and run inside it. In the first test each dialog starts from what earlier ones
 * left behind, so the order of its blocks matters.
 */
#include <gtest/gtest.h>

#include "foundation/messages.h"
#include "platform/registry.h"
#include "search/find_file_dialog.h"

namespace vexlor {

TEST(FileDialogs, KeepTheirChoices) {
  RegistryIniFile("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace").WriteInteger("Options", "ModalTimeLag", 0);
  // A folder that was proposed and merely confirmed is not kept as a choice: the second round must
  // show "/other", not "/src".
  for (int i = 0; i < 2; ++i) {
    TFindFileDlg unused;
    unused.FirstFolder = i == 0 ? "/src" : "/other";
    QTimer::singleShot(0, [&] { unused.findChild<QPushButton*>(u"OkBtn"_s)->click(); });
    EXPECT_TRUE(unused.Execute("a"));
    EXPECT_EQ(unused.FileMask(), unused.FirstFolder);
  }
  TReplaceFileDlg first;
  QTimer::singleShot(0, [&] {
    auto* folder = first.findChild<QGroupBox*>(u"DirectoryGroupBox"_s);
    auto* open = first.findChild<QCheckBox*>(u"OpenReplacedFilesCBox"_s);
    EXPECT_FALSE(folder->isEnabled());
    first.SetTarget(FileSearchTarget::OpenFiles);
    EXPECT_FALSE(open->isEnabled());
    first.SetTarget(FileSearchTarget::Folder);
    EXPECT_TRUE(folder->isEnabled() && open->isEnabled());
    first.findChild<QComboBox*>(u"FileMaskComboBox"_s)->setCurrentText(u"/src/*.c;*.h"_s);
    // A click toggles the box; that it is on afterwards is checked through the next dialog.
    first.findChild<QCheckBox*>(u"SubDirectoryCBox"_s)->click();
    first.findChild<QPushButton*>(u"BitBtn1"_s)->click();
  });
  EXPECT_TRUE(first.Execute("a", ""));
  EXPECT_EQ(first.FileMask(), "/src/*.c;*.h");

  // The two dialogs share the masks and have a target each.
  TFindFileDlg second;
  QTimer::singleShot(0, [&] { second.findChild<QPushButton*>(u"CancelBtn"_s)->click(); });
  EXPECT_FALSE(second.Execute("b"));
  EXPECT_EQ(second.GetTarget(), FileSearchTarget::Project);
  EXPECT_EQ(second.FileMask(), "/src/*.c;*.h");
  EXPECT_TRUE(second.SubDirectories());
  // Without files in a project it proposes the open ones, and remembers the project for later.
  for (const bool hasFiles : {false, true}) {
    TFindFileDlg find;
    find.ProjectHasFiles = hasFiles;
    QTimer::singleShot(0, [&] { find.findChild<QPushButton*>(u"OkBtn"_s)->click(); });
    EXPECT_TRUE(find.Execute("b"));
    EXPECT_EQ(find.GetTarget(), hasFiles ? FileSearchTarget::Project : FileSearchTarget::OpenFiles);
  }
  TReplaceFileDlg third;
  QTimer::singleShot(0, [&] { third.reject(); });
  EXPECT_FALSE(third.Execute("b", ""));
  // The folder was chosen in the first replace dialog; the targets confirmed in find dialogs since
  // then must not have changed it.
  EXPECT_EQ(third.GetTarget(), FileSearchTarget::Folder);
}

TEST(FileDialogs, PasteAnExpressionAsItIs) {
  TFindFileDlg dialog;
  auto* text = dialog.findChild<QComboBox*>(u"SearchTextComboBox"_s);
  QGuiApplication::clipboard()->setText(u"鈴木\\d"_s);
  for (const bool expression : {false, true}) {
    dialog.findChild<QCheckBox*>(u"RESearchCBox"_s)->setChecked(expression);
    text->clearEditText();
    QKeyEvent paste(QEvent::KeyPress, Qt::Key_V, Qt::ControlModifier);
    QApplication::sendEvent(text->lineEdit(), &paste);
    // A plain search reads escapes, so the single backslash from the clipboard is doubled there to
    // stand for itself. An expression takes it as it is.
    EXPECT_EQ(text->currentText(), expression ? u"鈴木\\d"_s : u"鈴木\\\\d"_s);
  }
  // The mode may be chosen later, and there may be more in the box by then.
  text->lineEdit()->insert(u"+"_s);
  // Switching the mode converts the pasted part and keeps the "+" typed behind it, and switching
  // back restores the single backslash.
  dialog.findChild<QCheckBox*>(u"RESearchCBox"_s)->setChecked(false);
  EXPECT_EQ(text->currentText(), u"鈴木\\\\d+"_s);
  dialog.findChild<QCheckBox*>(u"RESearchCBox"_s)->setChecked(true);
  EXPECT_EQ(text->currentText(), u"鈴木\\d+"_s);
}

}  // namespace vexlor
