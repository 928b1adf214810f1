/*
 * Checks that dialogs take their font from the registry settings, stay usable when taller than the
 * screen, and name a file's kind without opening it.
 */
#include "foundation/dialog_look.h"

#include <gtest/gtest.h>

#include <QFileDialog>
#include <QFileIconProvider>
#include <QFontDatabase>
#include <QTemporaryFile>

#include "foundation/file_dialog_look.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {
namespace {

TEST(DialogLook, TakesTheFontOfTheSettings) {
  const QString installed = QFontDatabase::families().value(0);
  if (installed.isEmpty()) GTEST_SKIP() << "no fonts here";
  Registry registry;
  ASSERT_TRUE(registry.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Font\\Dialog", true));
  registry.WriteString("Name", FromUnicode(installed));
  registry.WriteInteger("Size", 17);
  QWidget form;
  EXPECT_TRUE(SetDialogFont(form));
  EXPECT_EQ(form.font().family(), installed);
  EXPECT_EQ(form.font().pointSize(), 17);

  // Text where a number belongs must not keep the font name from being used.
  registry.WriteString("ForceMSPGothic", "damaged");
  registry.WriteString("Size", "damaged");
  EXPECT_TRUE(SetDialogFont(form));
  EXPECT_EQ(form.font().family(), installed);

  // Now the chosen font gives way to a fixed size of 9, and the result turns false.
  registry.WriteInteger("ForceMSPGothic", 1);
  EXPECT_FALSE(SetDialogFont(form));
  EXPECT_EQ(form.font().pointSize(), 9);
  registry.CloseKey();
  // Other tests would otherwise find this font setting.
  registry.DeleteKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Font\\Dialog");
}

TEST(DialogLook, ScrollsWhatTheScreenHasNoRoomFor) {
  QDialog dialog;
  auto* rows = new QVBoxLayout(&dialog);
  auto* tall = new QLabel(u"tall"_s);
  tall->setMinimumHeight(5000);
  auto* field = new QLineEdit;
  rows->addWidget(tall);
  rows->addWidget(field);
  auto* ok = new QPushButton(u"OK"_s);
  ok->setDefault(true);
  auto* buttons = new QHBoxLayout;
  buttons->addWidget(ok);
  rows->addLayout(buttons);
  field->setFocus();
  // This has to follow the layout and the focus, since the call rearranges existing rows for
  // scrolling and must keep the focus on the field.
  SetDialogFont(dialog);
  dialog.show();
  EXPECT_LT(dialog.height(), dialog.screen()->availableSize().height());
  EXPECT_EQ(tall->height(), 5000);
  EXPECT_EQ(dialog.focusWidget(), field);
  // The button row has to stay inside the window although the rows above it need 5000 pixels.
  EXPECT_LT(ok->mapTo(&dialog, ok->rect().bottomLeft()).y(), dialog.height());
}

// Some files never answer.
TEST(FileDialogLook, ReadsNoFileForItsKind) {
  QTemporaryFile file;
  ASSERT_TRUE(file.open());
  // The content says PDF, so the general answer ファイル shows that it was not read.
  file.write("%PDF-1.4\n");
  file.close();
  const FileDialogPointer dialog = MakeFileDialog(nullptr, {});
  EXPECT_EQ(dialog->iconProvider()->type(QFileInfo(file.fileName())), u"ファイル"_s);
}

}  // namespace
}  // namespace vexlor
