/*
 * Checks the width of the bar beside the text, the way of settings from one editor to another, and
 * what the popup menu offers. The settings pass through two TEditorProp objects and then through
 * the registry, so a value lost at any stage shows. The menu is filled anew after each change of
 * text, selection or read-only state, and its enabled items are compared as a string of letters.
 */
#include "editor/margins.h"

#include <gtest/gtest.h>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/popup_menu.h"
#include "editor/settings_set.h"

namespace vexlor {
namespace {

std::string Rows(int count) {
  std::string text;
  for (int i = 0; i < count; ++i) text += "x\r\n";
  return text;
}

TEST(Margins, WidenWithTheNumberOfRows) {
  TEditor editor;
  editor.Leftbar().Visible = true;
  const int barWithoutDigits = 8 + 4 + 2;
  const struct {
    int rows;
    bool lastRowHasBreak, zeroBase;
    // There is room for four digits at least. 9999 rows with a break behind the last make a row
    // 10000 and need five, but counted from zero that row is 9999 and four are enough.
    int digits;
  } cases[] = {{10, false, false, 4}, {9999, false, false, 4},  {9999, true, false, 5},
               {9999, true, true, 4}, {10000, false, false, 5}, {100000, false, false, 6}};
  for (auto& each : cases) {
    editor.Leftbar().ZeroBase = each.zeroBase;
    std::string text = Rows(each.rows);
    // Takes off the last "\r\n", so that no empty row follows.
    if (!each.lastRowHasBreak) text.resize(text.size() - 2);
    editor.Lines().SetTextStr(text);
    EditorMargins margins(editor);
    margins.AdjustLeftbarColumn();
    EXPECT_EQ(margins.LeftbarWidth(), barWithoutDigits + each.digits * editor.ColWidth()) << each.rows;
    EXPECT_EQ(editor.LeftMargin(), margins.LeftMargin()) << "the editor keeps its bar as wide as it has to be";
  }
}

TEST(SettingsSet, CarriesEverythingFromOneEditorToAnother) {
  TEditor first, second;
  first.Caret().TabSpaceCount = 4;
  first.Margin().Left = 7;
  first.Marks().Underline->Visible = true;
  first.Leftbar().Visible = true;
  first.View().Commenter = "//";
  first.GetReserveWordList().Add("begin");
  first.GetWrapOption().WrapByte = 40;
  first.SetWordWrap(true);
  first.SetColor(0x102030);
  first.SetKanjiFontName("IPAGothic");

  TEditorProp set, copy;
  set.AssignFrom(first);
  set.FileExtList.Add(".c");
  // Assign is expected to leave this behind, though it takes the file extension along.
  set.MatchCase = true;
  copy.Assign(set);
  EXPECT_TRUE(copy.HasExt(".c"));
  EXPECT_FALSE(copy.MatchCase);
  copy.AssignTo(second);
  EXPECT_EQ(second.Caret().TabSpaceCount, 4);
  EXPECT_EQ(second.LeftMargin(), first.LeftMargin());
  EXPECT_EQ(second.GetRowHeight(), first.GetRowHeight());
  EXPECT_EQ(second.View().Commenter.Get(), "//");
  EXPECT_TRUE(second.GetReserveWordList().HasExact("begin"));
  EXPECT_TRUE(second.GetWordWrap());
  EXPECT_EQ(second.GetWrapOption().WrapByte, 40);
  EXPECT_EQ(second.Color(), 0x102030);
  EXPECT_EQ(second.KanjiFontName(), "IPAGothic");
  // Assigning the same settings again must not drop the selection.
  second.Lines().SetTextStr("text");
  second.SelectAll();
  copy.AssignTo(second);
  EXPECT_EQ(second.GetSelText(), "text");

  // The same by way of the registry.
  copy.WriteReg("\\SOFTWARE\\Test", "Sets", "First");
  // A fresh object, so what it holds beyond its defaults can only come from the registry.
  TEditorProp stored;
  stored.ReadReg("\\SOFTWARE\\Test", "Sets", "First");
  EXPECT_EQ(stored.Caret->TabSpaceCount, 4);
  EXPECT_EQ(stored.View->Commenter.Get(), "//");
  EXPECT_TRUE(stored.ReserveWordList.HasExact("begin"));
  EXPECT_EQ(stored.Font, first.Font());
}

TEST(PopupMenu, OffersWhatCanBeDone) {
  TEditor editor;
  TEditorPopupMenu menu(&editor);
  // Gives the letter behind "&" of each enabled item, in the order of the menu; separators and
  // submenus are left out.
  auto enabled = [&] {
    menu.SetMenu();
    std::string keys;
    for (QAction* item : menu.actions()) {
      if (!item->isSeparator() && !item->menu() && item->isEnabled())
        keys += item->text().section(u'&', 1)[0].toLatin1();
    }
    return keys;
  };
  // The clipboard is shared by all tests, and what is left in it could change which items are
  // enabled.
  QGuiApplication::clipboard()->clear();
  EXPECT_EQ(enabled(), "K");
  editor.PutStringToLine("abc");
  EXPECT_EQ(enabled(), "UAK");
  editor.SelectAll();
  EXPECT_EQ(enabled(), "UTCDAK");
  editor.SetReadOnly(true);
  EXPECT_EQ(enabled(), "CAK");
  editor.SetReadOnly(false);

  // Choosing a bookmark on its own row takes it away.
  QAction* third = menu.actions()[0]->menu()->actions()[3];
  third->trigger();
  EXPECT_EQ(editor.GetRowMarkIndex(rm3), 0);
  // The check mark is compared after filling the menu again, as when it is opened.
  menu.SetMenu();
  EXPECT_TRUE(third->isChecked());
  // The caret hasn't left row 0, so the same item now meets its own bookmark there.
  third->trigger();
  EXPECT_EQ(editor.GetRowMarkIndex(rm3), -1);
}

}  // namespace
}  // namespace vexlor
