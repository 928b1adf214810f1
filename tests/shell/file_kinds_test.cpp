// The kinds of files that come with the program, in its window.

#include "documents/vx_fountain.h"
#include "editor/fountain_color.h"
#include "main_window_fixture.h"
#include "places.h"
#include "plugin_host/macro_fountain.h"

namespace vexlor {

// Opens files of several kinds with the parser macros that come with the program, which the
// constructor loads before a test opens anything.
class KindsInWindow : public MainWindowTest {
 protected:
  KindsInWindow() { EXPECT_TRUE(program.parserMacros.Load({FromUtf8(SOURCE_FOLDER "/share/parser/")})); }

  // Of the colour that this document has for such texts.
  int Lightness(TMDIChildWrapper& document, const char* name) {
    for (const auto& [each, colour] : dynamic_cast<TVXFountain*>(document.GetFountain())->NamedColors)
      if (ToUtf8(each) == name) return ToQColor(colour->Color).lightness();
    // No colour has this lightness, as they run from 0 to 255. A name that is missing thus fails
    // the check for a light colour.
    return -1;
  }
};

TEST_F(KindsInWindow, ColoursFitThePageUnlessTheUserHasChosen) {
  int index = 0;
  program.files.opener.OpenFileList({Write("a.cpp", "int a;\n"), Write("a.h"), Write("Makefile")}, index);
  TMDIChildWrapper& source = *program.tabs.Document(0);
  TORVConfigElement& colours = *program.settings.Environment().GetElement("Colors", true);
  // On a white page the comments must be darker than the middle, 128, and on the dark page below
  // lighter. Once the user has set black himself, it stays black, even on the dark page.
  colours.WriteInteger("Color.Back", 0xFFFFFF);
  program.settings.ApplyEnvironment();
  EXPECT_LT(Lightness(source, "コメント"), 128);
  colours.WriteInteger("Color.Back", 0x202020);
  colours.WriteInteger("Color.Front", 0xE0E0E0);
  program.settings.ApplyEnvironment();
  EXPECT_GT(Lightness(source, "コメント"), 128);
  colours.WriteInteger(FromUtf8("コメント.Front"), 0x000000);
  program.settings.ApplyEnvironment();
  EXPECT_EQ(Lightness(source, "コメント"), 0);

  // This name has no extension, so the kind is found by the whole name.
  ASSERT_TRUE(program.tabs.Document(2)->GetFountain());
  EXPECT_EQ(static_cast<TVXFountain*>(program.tabs.Document(2)->GetFountain())->Caption, "Makefile");
}

TEST_F(KindsInWindow, SourceAndHeaderFindEachOther) {
  program.settings.ApplyEnvironment();
  // Written but not opened: the first command has to open it from the folder, and the second goes
  // back to the tab that is there instead of opening a third.
  Write("a.hpp");
  int index = 0;
  program.files.opener.OpenFileList({Write("a.cpp")}, index);
  EXPECT_EQ(Tabs(), "[a.cpp] ");
  program.commands.Run("FileChangeSourceAndHeader1");
  EXPECT_EQ(Tabs(), "(a.cpp) [a.hpp] ");
  program.commands.Run("FileChangeSourceAndHeader1");
  EXPECT_EQ(Tabs(), "[a.cpp] (a.hpp) ");
}

// Otherwise the way to the end of a large text colours each line above it first.
TEST_F(KindsInWindow, PassOverLinesWithoutBrackets) {
  int index = 0;
  program.files.opener.OpenFileList({Write("a.cpp"), Write("a.py")}, index);
  // The cast to a reference throws when a document's kind is of another class.
  for (int i : {0, 1})
    EXPECT_FALSE(dynamic_cast<TVXMacroFountain&>(*program.tabs.Document(i)->GetFountain()).CarriesState()) << i;
}

}  // namespace vexlor
