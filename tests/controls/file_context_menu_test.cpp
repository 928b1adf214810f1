/*
 * Runs file commands without a menu and then checks when a menu or a drag may start at all. The
 * commands share the clipboard: a copy or cut in one call is what a later paste in another call
 * works on, so their order matters. Real files in a temporary folder show the outcome.
 */
#include "controls/file_context_menu.h"

#include <gtest/gtest.h>

#include "controls/file_drag.h"
#include "platform/text.h"

namespace vexlor {
namespace {

class FileContextMenuTest : public testing::Test {
 protected:
  // A file's content is its own name, so that after a copy, move or link it can still be told
  // which file is being read. Folders in the name are created as needed.
  std::string Write(const char* name) {
    const QString path = folder.filePath(QString::fromUtf8(name));
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(name);
    return FromUnicode(path);
  }
  // A file that can't be opened reads as "none", which no file written here contains.
  QByteArray Read(const char* name) {
    QFile file(folder.filePath(QString::fromUtf8(name)));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "none";
  }

  QTemporaryDir folder;
};

TEST_F(FileContextMenuTest, FilesAreCopiedCutAndLinked) {
  const std::string file = Write("日本 100%.txt"), target = FromUnicode(folder.filePath(u"to"_s));
  QDir().mkpath(ToUnicode(target));
  EXPECT_FALSE(TContextMenuEx::quickCommand(file, ctPaste));  // no folder
  EXPECT_TRUE(TContextMenuEx::quickCommand(file, ctCopy));
  EXPECT_TRUE(TContextMenuEx::quickCommand(target, ctPaste));
  EXPECT_EQ(Read("to/日本 100%.txt"), "日本 100%.txt");
  EXPECT_EQ(Read("日本 100%.txt"), "日本 100%.txt");

  const std::string other = Write("other");
  EXPECT_TRUE(TContextMenuEx::quickCommand(other, ctCut));
  EXPECT_TRUE(TContextMenuEx::quickCommand(target, ctPaste));
  EXPECT_EQ(Read("to/other"), "other");
  EXPECT_EQ(Read("other"), "none");
  EXPECT_FALSE(TContextMenuEx::quickCommand(target, ctPaste));  // moved once

  EXPECT_TRUE(TContextMenuEx::quickCommand(file, ctLink));
  // The name of the first link is taken by now, so the second gets a number. Reading through it
  // gives the content of the original.
  EXPECT_TRUE(TContextMenuEx::quickCommand(file, ctLink));
  EXPECT_EQ(Read("日本 100%.txt へのリンク (2)"), "日本 100%.txt");
  EXPECT_FALSE(TContextMenuEx::quickCommand(other, ctDelete));  // gone
}

TEST_F(FileContextMenuTest, OnlyFilesOfOneFolderHaveAMenuAndUpToAThousandAreDragged) {
  QWidget window;
  TContextMenuEx menu;
  TDropSourceEx drag;
  EXPECT_FALSE(menu.DoMenuEx(window, {}));
  // With no names there is nothing to drag, and the call has to come back by itself.
  drag.DoDropEx(window);
  menu.CMFileName = {Write("a"), Write("sub/b")};
  EXPECT_FALSE(menu.DoMenuEx(window, {}));
  // All 1025 names lie in one folder, so here it is their number that is refused.
  menu.CMFileName.assign(1025, Write("a"));
  EXPECT_FALSE(menu.DoMenuEx(window, {}));
  drag.DSFileName = menu.CMFileName;
  drag.DoDropEx(window);

  menu.CMFileName.resize(1);
  QString entries;
  // DoMenuEx doesn't return while its menu is open, so the look at the menu has to be arranged
  // beforehand and runs from the menu's own event loop.
  QTimer::singleShot(0, [&] {
    auto* shown = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(shown);
    // Disabled entries and submenus are left out, and the text is cut before the bracket with the
    // access key. Separators add only blanks, which simplified() removes.
    for (const QAction* action : shown->actions())
      if (action->isEnabled() && !action->menu()) entries += action->text().section(u'(', 0, 0) + u' ';
    shown->close();
  });
  // False here means that nothing was chosen, although the menu did open.
  EXPECT_FALSE(menu.DoMenuEx(window, {}));
  EXPECT_EQ(entries.simplified(), u"開く 切り取り コピー リンクの作成 削除 プロパティ");
}

}  // namespace
}  // namespace vexlor
