/*
 * Checks the objects that hold the editor's settings: which values they keep, when they report a
 * change, how they copy one another and how their properties are listed. A change in a held object
 * travels up to the OnChange of its owner, which is what the counters here measure. The last two
 * tests cover sorted lists of extensions and words, which compare with and without regard to case.
 */
#include "editor/settings_objects.h"

#include <gmock/gmock.h>

#include "editor/editor_fountain.h"
#include "editor/file_ext_component.h"
#include "editor/view_info.h"
#include "platform/errors.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

TEST(SettingsObjects, LimitWhatTheyAreGiven) {
  TEditorCaret caret;
  TEditorRuler ruler;
  TEditorLeftbar leftbar;
  TEditorMargin margin;
  // Values go in through PropertyBase, so the limits must hold there too. TabSpaceCount keeps even
  // numbers from 2 to 8 and rounds down: 7 becomes 6. A value beyond a range takes the nearer end,
  // as 20 becomes 8 for Column.
  const struct {
    PropertyBase& property;
    int given, kept;
  } cases[] = {
      {caret.TabSpaceCount, 1, 2}, {caret.TabSpaceCount, 3, 2},    {caret.TabSpaceCount, 7, 6},
      {caret.TabSpaceCount, 9, 8}, {ruler.GaugeRange, 9, 8},       {ruler.GaugeRange, 12, 10},
      {leftbar.Column, 0, 1},      {leftbar.Column, 20, 8},        {margin.Left, -5, 0},
      {margin.Left, 500, 100},     {leftbar.LeftMargin, 101, 100},
  };
  for (auto& [property, given, kept] : cases) {
    property.SetValue(int64_t{given});
    EXPECT_EQ(std::get<int64_t>(property.Value()), kept) << property.Name() << " given " << given;
  }
}

TEST(SettingsObjects, ReportEachRealChangeOnce) {
  TEditorMarks marks, others;
  int changes = 0;
  marks.OnChange = [&](TPersistent* sender) {
    EXPECT_EQ(sender, &marks);
    ++changes;
  };
  marks.EofMark->Visible = true;
  marks.EofMark->Visible = true;
  EXPECT_EQ(changes, 1);

  others.EofMark->Color = clRed;
  others.Underline->Visible = true;
  // Two held objects differ, yet the whole copy counts as one change. It also takes over what
  // others never set, so EofMark loses the Visible given above.
  marks.Assign(others);
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(marks.EofMark->Color, clRed);
  EXPECT_FALSE(marks.EofMark->Visible);
  EXPECT_TRUE(marks.Underline->Visible);

  EXPECT_THROW(marks.Assign(TEditorRuler()), EConvertError);
  marks.RetMark->Visible = true;
  EXPECT_EQ(changes, 3) << "a refused object leaves the reports on";
}

TEST(SettingsObjects, ListPropertiesByNameAndOfWhatTheyHold) {
  TEditorCaret caret;
  std::vector<std::string> names;
  EnumProperties(caret, [&](TPersistent& owner, PropertyBase& property) {
    // The owner is compared first, since names is still empty at the first call and back() needs
    // an element. A property of a held object is taken only directly behind "Cursors", so at most
    // the first one of that object gets in.
    if (&owner == &caret || names.back() == "Cursors") names.push_back(property.Name());
  });
  names.resize(6);
  EXPECT_THAT(names,
              ElementsAre("AutoCursor", "AutoIndent", "BackSpaceUnIndent", "Cursors", "DefaultCursor", "FreeCaret"));
}

TEST(SettingsObjects, ViewInfoConfiguresItsFountain) {
  TEditorViewInfo view, copy;
  int changes = 0;
  view.OnChange = [&](TPersistent*) { ++changes; };
  view.Quotation = "\"'";
  // Two quotation characters were given, and the fountain holds the first one only.
  EXPECT_EQ(view.Fountain()->Quotation.Get(), "\"");
  EXPECT_EQ(changes, 1);
  view.Colors->Comment->Color = clGreen;
  EXPECT_EQ(changes, 2);
  view.Brackets->Add("/*", "*/");
  view.Commenter = "//";

  int copied = 0;
  copy.OnChange = [&](TPersistent*) { ++copied; };
  copy.Assign(view);
  // Colours, brackets and commenter all arrive, but the copy reports once, after or during one
  // Assign.
  EXPECT_EQ(copied, 1);
  EXPECT_EQ(copy.Commenter.Get(), "//");
  EXPECT_EQ(copy.Colors->Comment->Color, clGreen);
  ASSERT_EQ(copy.Brackets->Count(), 1);
  EXPECT_EQ(copy.Brackets->GetBracketItem(0)->LeftBracket.Get(), "/*");
}

TEST(FileExtensions, StayCleanByTheCaseRule) {
  TFileExtComponent component;
  component.FileExtList.Assign({".pas", ".c", "", ".PAS", ".c"});
  // A blank entry that sorts first stays.
  EXPECT_THAT(std::vector(component.FileExtList.begin(), component.FileExtList.end()), ElementsAre("", ".c", ".PAS"));
  EXPECT_TRUE(component.HasExt(".Pas"));
  EXPECT_FALSE(component.HasExt(".pa"));

  component.MatchCase = true;
  component.FileExtList.Assign({".pas", ".PAS", ".pas"});
  // With MatchCase the two spellings are different entries, and only the exact duplicate goes.
  // Capitals sort first by byte value. HasExt still finds ".Pas", which equals neither.
  EXPECT_THAT(std::vector(component.FileExtList.begin(), component.FileExtList.end()), ElementsAre(".PAS", ".pas"));
  EXPECT_TRUE(component.HasExt(".Pas"));
}

TEST(SortedStrings, FindDoubleByteWordsWhole) {
  SortedStrings words;
  // The second bytes of these two characters differ only as letters do in case.
  words.Add("\x83\x41");
  EXPECT_TRUE(words.Has("\x83\x41"));
  EXPECT_FALSE(words.Has("\x83\x61"));
  words.Add("End");
  EXPECT_TRUE(words.Has("END"));
  EXPECT_FALSE(words.HasExact("END"));
  EXPECT_TRUE(words.HasExact("End"));
}

}  // namespace
}  // namespace vexlor
