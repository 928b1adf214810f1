/*
 * Checks that the editor's background colour reaches input fields of a dialog only when both white
 * space settings are on, that an excluded group keeps its plain look, and that the search field
 * returns to this colour after being red.
 */
#include <gtest/gtest.h>

#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/dialog_look.h"
#include "shell/program.h"

namespace vexlor {
namespace {

TEST(DialogColours, ReachInputFieldsThatAreNotExcluded) {
  TVexlorDataModule dataModule;
  Program program(dataModule, {});
  TORVConfigElement& colours = *program.settings.Environment().GetElement("Colors", true);
  colours.WriteInteger("Color.Back", 0x102030);
  colours.WriteBool("ForceWhiteSpace", true);

  QDialog dialog;
  QGroupBox box(&dialog), excluded(&dialog);
  QLineEdit edit(&box), left(&excluded);
  QComboBox choice(&box);
  auto background = [](const QWidget& widget) { return widget.palette().color(QPalette::Base); };
  const QColor plain = background(edit);
  const QWidget& list = *choice.view();
  // The first setting alone must leave dialogs as they are.
  ApplyForceWhiteSpace(dialog, {&excluded});
  EXPECT_EQ(background(edit), plain);
  colours.WriteBool("ForceWhiteSpaceDialogToo", true);
  ApplyForceWhiteSpace(dialog, {&excluded});
  // The stored number has red in its lowest byte: 0x102030 becomes red 0x30, green 0x20 and blue
  // 0x10.
  EXPECT_EQ(background(edit), QColor(0x30, 0x20, 0x10));
  EXPECT_EQ(background(left), plain);
  EXPECT_LT(choice.grab().toImage().pixelColor(choice.rect().center()).lightness(), 100);  // it is drawn as a button
  EXPECT_FALSE(list.testAttribute(Qt::WA_SetPalette));                                     // and this as a menu

  // A field that was red while nothing was found gets them back.
  program.files.opener.TabNewFile("a.txt", 0, "ab", true);
  program.commands.Run("IncrementalSearch1");
  auto& sought = *program.window.findChild<QLineEdit*>(u"IncrementalSearchEd"_s);
  // Starts and ends with a hit, so the way back from red is covered.
  for (const bool found : {true, false, true}) {
    sought.setText(found ? u"a"_s : u"ax"_s);
    EXPECT_EQ(background(sought), found ? QColor(0x30, 0x20, 0x10) : QColor(Qt::red));
  }
}

}  // namespace
}  // namespace vexlor
