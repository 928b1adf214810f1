/*
 * Tests the sheets without a panel: visibility, size, ids and references, copying between sheets,
 * loading and saving, and the pictures in boxes. Most cases build a sheet from text and compare
 * the text it gives afterwards. Boxes and arrows keep their data in configuration elements, while
 * selection, scroll position and grid are saved apart as view state, and the tests for loading
 * rebuild the sheets from those elements alone.
 */
#include "diagram/sheets.h"

#include <gtest/gtest.h>

#include "diagram/sheet_painter.h"
#include "foundation/checksums.h"
#include "platform/errors.h"
#include "test_sheet.h"

namespace vexlor {
namespace {

// A box is shown if a way of arrows that aren't hidden leads to it from a box that nothing leads
// to. In a ring no box is such a start, yet a and b stay shown when they lead only to each other,
// while c behind a hidden arrow is folded. A selected box or arrow opens the hidden arrows on the
// way to it, and a selected source opens its own.
TEST(ChartSheet, ShowsWhatIsReachedWithoutHiddenArrows) {
  const struct {
    const char *sheet, *shown;
  } cases[] = {
      {"a 0,0 b 0,0 a-b", "a 0,0 [b] 0,0 [a-b]"},
      {"a 0,0 b* 0,0 a-b", "a 0,0 b* 0,0 a-b"},
      {"a* 0,0 b 0,0 a-b", "a* 0,0 b 0,0 a-b"},
      // What follows is folded, too; another way there shows it.
      {"a 0,0 b 0,0 c 0,0 a-b b>c", "a 0,0 [b] 0,0 [c] 0,0 [a-b] [b>c]"},
      {"a 0,0 b 0,0 c 0,0 a-b b>c a>c", "a 0,0 [b] 0,0 c 0,0 [a-b] [b>c] a>c"},
      // The way to what is selected.
      {"a 0,0 b 0,0 c* 0,0 a-b b-c", "a 0,0 b 0,0 c* 0,0 a-b b-c"},
      {"a 0,0 b 0,0 c 0,0 a-b b-c*", "a 0,0 b 0,0 c 0,0 a-b b-c*"},
      // Rings that nothing leads to.
      {"a 0,0 b 0,0 a>b b>a", "a 0,0 b 0,0 a>b b>a"},
      {"c 0,0 a 0,0 b 0,0 a>b b>a b-c", "[c] 0,0 a 0,0 b 0,0 a>b b>a [b-c]"},
      {"a 0,0 a-a", "a 0,0 [a-a]"},
  };
  for (const auto& [sheet, shown] : cases) EXPECT_EQ(TestSheet(sheet).Text(), shown);
}

TEST(ChartSheet, IsAsLargeAsItsContents) {
  TestSheet test("a 1000,50");
  EXPECT_TRUE(test.sheet.ScreenAutoResize());
  // The box ends at 1000 + 81 and 100 are added. Downwards 50 + 25 + 100 would be 175, so the
  // minimum of 480 holds.
  EXPECT_EQ(test.sheet.GetScreenWidth(), 1181);
  EXPECT_EQ(test.sheet.GetScreenHeight(), 480);
  test.Box(u"a"_s)->SetLeft(0);
  EXPECT_TRUE(test.sheet.ScreenAutoResize());
  // The result tells whether the size has changed, so a second call without a change in between
  // gives false.
  EXPECT_FALSE(test.sheet.ScreenAutoResize());
  EXPECT_EQ(test.sheet.GetScreenWidth(), 640);
}

TEST(ChartSheet, KeepsReferencesWhenAnIdChanges) {
  TestSheet test("a 0,0 b 100,0 c 200,0 a>b");
  test.Box(u"c"_s)->SetImitateUuid(TestSheet::IdOf(u"a"_s));
  const std::string id = "01234567-89AB-cdef-0123-456789abcdef";
  // The first 36 characters are taken, in lower case. Both the box that imitates this one and the
  // arrow that starts at it must follow, since they refer to it by id.
  test.Box(u"a"_s)->SetUuid(id + " and what follows");
  EXPECT_EQ(test.sheet.Objects().Find(id)->GetUuid(), "01234567-89ab-cdef-0123-456789abcdef");
  EXPECT_EQ(test.Box(u"c"_s)->GetImitateUuid(), "01234567-89ab-cdef-0123-456789abcdef");
  EXPECT_EQ(test.sheet.Connections().Get(0)->Element().ReadString("SourceUuid"),
            "01234567-89ab-cdef-0123-456789abcdef");
  // An id in use is refused even when it differs in upper and lower case, and the refused Create
  // leaves no box behind.
  EXPECT_THROW(test.Box(u"b"_s)->SetUuid(id), Exception);
  EXPECT_THROW(test.sheet.Objects().Create(id), Exception);
  EXPECT_EQ(test.sheet.Objects().Count(), 3);
}

// a>b goes along because both its ends do, and c>d stays although it is selected, because neither
// end moves. b>c would join two sheets, so it is on neither afterwards.
TEST(ChartSheet, MovesBoxesWithTheArrowsBetweenThem) {
  TestSheet test("a* 0,0 b* 100,0 c 200,0 d 300,0 a>b* c>d* b>c*");
  TChartSheet& other = *test.sheets.Create("other");
  other.CopyObjects(test.sheet.Objects().EnumSelected(), test.sheet.Connections().EnumSelected(),
                    TChartSheet::Copy::Move);
  EXPECT_EQ(test.Text(&other), "a* 0,0 b* 100,0 a>b*");
  EXPECT_EQ(test.Text(), "c 200,0 d 300,0 c>d*");
}

TEST(ChartSheet, CopiesAllOrNothing) {
  TestSheet test("a* 0,0 b* 100,0 a>b*");
  TChartSheet& other = *test.sheets.Create("other");
  // Takes the id of a in advance, so that the move must fail. Neither sheet may have changed then:
  // b, whose id is free, isn't copied either.
  other.Objects().Create(TestSheet::IdOf(u"a"_s))->SetCaption("x");
  EXPECT_THROW(other.CopyObjects(test.sheet.Objects().EnumSelected(), test.sheet.Connections().EnumSelected(),
                                 TChartSheet::Copy::Move),
               Exception);
  EXPECT_EQ(test.Text(&other), "x 0,0");
  EXPECT_EQ(test.Text(), "a* 0,0 b* 100,0 a>b*");
}

TEST(ChartSheet, DuplicatesDoWhatTheirOriginalsDo) {
  TestSheet test("a* 0,0 b* 100,0 a>b*");
  // The lists are made before the selection is cleared, as they would be empty afterwards.
  const auto boxes = test.sheet.Objects().EnumSelected();
  const auto arrows = test.sheet.Connections().EnumSelected();
  test.sheet.ClearSelected();
  test.sheet.CopyObjects(boxes, arrows, TChartSheet::Copy::Imitate);
  EXPECT_EQ(test.Text(), "a 0,0 b 100,0 a* 0,0 b* 100,0 a>b a>b*");
  const TChartObject& copy = *test.sheet.Objects().Get(2);
  EXPECT_EQ(copy.GetType(), ChartAction::Imitate);
  EXPECT_EQ(copy.GetImitateUuid(), TestSheet::IdOf(u"a"_s));
  // The new arrow joins the two copies and not the originals.
  EXPECT_EQ(test.sheet.Connections().Get(1)->Source(), &copy);
}

TEST(ChartSheet, ComesBackFromItsElementsAlone) {
  TestSheet test("a 0,0 b 100,0 a-b:50,60:70,80");
  // Copying an element onto itself must leave its contents whole; the sheet is loaded from them
  // below.
  test.sheet.Element().CopyFrom(test.sheet.Element(), true);
  TORVConfigFile desktop;
  test.Box(u"b"_s)->SetSelected(true);
  test.sheet.Top = {3, 4};
  test.sheets.GridVisible = true;
  test.sheets.SaveViewState(*desktop.Top());
  TORVConfigFile copy;
  // The second set of sheets gets a copy of the elements, so nothing it shows can come from the
  // objects of the first.
  copy.Top()->AddChild("Sheets")->CopyFrom(*test.project.GetElement("Sheets"), false);
  TChartSheets loaded(*copy.GetElement("Sheets"), test.environment);
  loaded.LoadViewState(*desktop.Top());
  ASSERT_TRUE(loaded.GetActive());
  // The arrow is hidden and b is selected by the view state, so visibility has to be worked out
  // after that is loaded.
  loaded.GetActive()->UpdateVisibility();
  EXPECT_EQ(test.Text(loaded.GetActive()), "a 0,0 b* 100,0 a-b:50,60:70,80");
  EXPECT_EQ(loaded.GetActive()->Top, QPoint(3, 4));
  EXPECT_TRUE(loaded.GridVisible);
}

// Moving the third sheet to the front changes its index from 2 to 0, but it stays the active one.
// Removing another sheet doesn't change that; removing the active one makes the remaining sheet
// active. A caption that another sheet has is refused.
TEST(ChartSheets, KeepTheActiveSheetWhileOthersComeAndGo) {
  TestSheet test;
  TChartSheet* second = test.sheets.Create("second");
  TChartSheet* third = test.sheets.Create("a/b");
  test.sheets.SetActive(third);
  test.sheets.Move(2, 0);
  EXPECT_EQ(test.sheets.GetActive(), third);
  test.sheets.Remove(&test.sheet);
  EXPECT_EQ(test.sheets.GetActiveIndex(), 0);
  EXPECT_THROW(third->SetCaption("second"), Exception);
  test.sheets.Remove(third);
  EXPECT_EQ(test.sheets.GetActive(), second);
}

TEST(ChartObject, FitsItsContents) {
  TestSheet test("a 0,0");
  TChartObject& box = *test.Box(u"a"_s);
  box.SetCaption("");
  box.SetMargin(-1);
  box.AutoSizing(true, false, false);
  // Even an empty caption with a negative margin leaves a box with some width.
  EXPECT_EQ(box.GetWidth(), 4);
  box.SetMargin(39);
  box.AutoSizing(true, false, true);
  EXPECT_EQ(box.GetWidth(), 81);
  box.AutoCaptioning();
  box.AutoCaptioning();
  // After the first call the box itself is called Object1, so the second goes on to the next
  // number.
  EXPECT_EQ(box.GetCaption(), "Object2");
}

TEST(ChartObject, EnlargesItsPictureAlsoWithoutACaption) {
  QImage image(20, 10, QImage::Format_RGB32);
  image.fill(Qt::red);
  QByteArray bytes;
  QBuffer file(&bytes);
  file.open(QBuffer::WriteOnly);
  ASSERT_TRUE(image.save(&file, "png"));
  TestSheet test("a 0,0");
  TChartObject& box = *test.Box(u"a"_s);
  box.Glyph().Embed(GlyphFormat::Png, bytes.toStdString());
  box.Glyph().ScalingMag = true;
  box.SetBounds({0, 0, 40, 40});
  for (const char* caption : {"a", ""}) {
    box.SetCaption(caption);
    // With its proportions kept, the picture can be at most 40 by 20 in this box. The pixel
    // checked is near the left border at half height.
    EXPECT_EQ(PaintToBitmap(test.sheet).pixelColor(3, 20), QColor(Qt::red)) << caption;
  }
}

TEST(ChartObject, KeepsTheLinkToAPictureThatIsAway) {
  QTemporaryDir folder;
  const std::string path = FromUnicode(folder.path()) + "/";
  QImage image(20, 10, QImage::Format_RGB32);
  image.fill(Qt::white);
  image.setPixelColor(5, 5, Qt::red);
  ASSERT_TRUE(image.save(folder.filePath(u"絵.bmp"_s)));

  TORVConfigFile project, environment;
  TORVConfigElement& element = *project.GetElement("Sheets", true);
  std::vector<std::string> errors;
  const auto load = [&] {
    return std::make_unique<TChartSheets>(
        element, environment, [&](const std::string& error) { errors.push_back(error); }, [&] { return path; });
  };
  auto sheets = load();
  TChartObject* box = sheets->Create("s")->Objects().Create();
  box->Glyph().LoadFromFile(GlyphFormat::Bitmap, path + FromUnicode(u"絵.bmp"));
  // The picture lies in the folder that the sheets are given as their path, so the name alone is
  // stored as the link.
  box->SaveGlyph();
  EXPECT_EQ(box->Element().ReadString("GlyphImage"), FromUnicode(u"絵.bmp"));

  const auto boxOf = [](const TChartSheets& all) { return all.Get(0)->Objects().Get(0); };
  ASSERT_TRUE(QFile::rename(folder.filePath(u"絵.bmp"_s), folder.filePath(u"away"_s)));
  // The old sheets have to go first: a plain assignment would load the new ones while the old
  // still exist on the same element.
  sheets.reset();
  sheets = load();
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_TRUE(boxOf(*sheets)->Glyph().GetGraphic().IsNull());
  // Saving while the picture is missing must keep the link and not overwrite it with an empty
  // picture. That shows below, where the file is back and loads without another error.
  boxOf(*sheets)->SaveGlyph();
  ASSERT_TRUE(QFile::rename(folder.filePath(u"away"_s), folder.filePath(u"絵.bmp"_s)));
  sheets.reset();
  sheets = load();
  EXPECT_EQ(errors.size(), 1u);
  EXPECT_EQ(boxOf(*sheets)->Glyph().GetGraphic().Size(), QSize(20, 10));

  // Kept inside, it needs no file, and its bytes stay as they were.
  QFile file(folder.filePath(u"絵.bmp"_s));
  ASSERT_TRUE(file.open(QFile::ReadOnly));
  const std::string bytes = file.readAll().toStdString();
  boxOf(*sheets)->Glyph().LoadFromStream(GlyphFormat::Bitmap, bytes);
  boxOf(*sheets)->SaveGlyph();
  file.remove();
  sheets.reset();
  sheets = load();
  EXPECT_EQ(boxOf(*sheets)->Glyph().Bytes(), bytes);
  // Plain Base64 in place of what SaveGlyph writes must give the same bytes.
  boxOf(*sheets)->Element().WriteString("GlyphImage", EncodeBase64(bytes));  // as others may write it
  sheets.reset();
  sheets = load();
  EXPECT_EQ(boxOf(*sheets)->Glyph().Bytes(), bytes);
  // The bytes are a bitmap, so reading them as PNG has to fail.
  EXPECT_THROW(boxOf(*sheets)->Glyph().LoadFromStream(GlyphFormat::Png, bytes), Exception);
}

}  // namespace
}  // namespace vexlor
