/*
 * Drives the options page for kinds of files without the dialog around it. A test fills the page's
 * widgets, found by their object names, and then looks both at the settings and at the living
 * kind. Values go in a circle: Load() brings the settings into the widgets, the page's Store
 * writes the widgets back, and ApplyEnvironment carries the settings on to the kind. The order
 * matters, for until the last step the kind still works with its former lists.
 */
#include <gmock/gmock.h>

#include "documents/vx_fountain.h"
#include "main_window_fixture.h"
#include "places.h"
#include "platform/errors.h"
#include "settings/file_kind.h"
#include "settings/heading_plugins.h"
#include "settings/options_page.h"

namespace vexlor {
namespace {

class FileKindsPageTest : public MainWindowTest {
 protected:
  FileKindsPageTest() {
    EXPECT_TRUE(program.parserMacros.Load({FromUtf8(SOURCE_FOLDER "/share/parser/")}));
    kind = FountainByCaption(program.editorProps, "C/C++");
    // The page begins with the kind that it showed last.
    Load();
    Field<QTabBar>("FountainTabControl").setCurrentIndex(1);
  }
  // The page is made at the first call and then kept, so a second call refreshes the same widgets.
  // A test that needs a fresh page sets the pointer to null before.
  void Load() {
    if (!page) page = MakeFileKindsPage(program.workbench);
    page->Load(program.settings.Environment());
  }
  // The name must belong to a widget of type T on the page, for what is found is dereferenced at
  // once.
  template <class T>
  T& Field(const char* name) {
    return *page->findChild<T*>(QString::fromLatin1(name));
  }
  // Null as long as nothing is stored for the kind. Asking creates nothing, so a test can use this
  // to prove that the settings are untouched.
  TORVConfigElement* Own() {
    TORVConfigElement* section = program.settings.Environment().GetElement("Fountain");
    return section ? section->GetChildByCaption("C/C++") : nullptr;
  }
  void StoreAndApply() {
    page->Store(program.settings.Environment());
    program.settings.ApplyEnvironment();
  }

  TVXFountain* kind;
  std::unique_ptr<OptionsPage> page;
};

// A page that is stored as it was loaded leaves no section behind.
TEST_F(FileKindsPageTest, WordsAndExtensionsComeAndGo) {
  StoreAndApply();
  EXPECT_EQ(program.settings.Environment().GetElement("Fountain"), nullptr);
  const FileKindLists builtIn = kind->BuiltInLists();

  // An extension may be written bare, with a star or with a dot. It is later found as ".XYZ" too,
  // so case doesn't count.
  Field<QLineEdit>("SourceExtsEd").setText(u"c; *.xyz;.tpl"_s);
  Field<QPlainTextEdit>("DefaultKeywords").setPlainText(u"zz\nint\nzz\n"_s);
  StoreAndApply();
  // Words are stored once each and in order: zz, int, zz becomes int, zz. Each ends in CR LF,
  // though the widget has bare line feeds.
  EXPECT_EQ(Own()->ReadString("Keywords", ""), "int\r\nzz\r\n");
  EXPECT_EQ(program.editorProps.FountainByExt(".XYZ"), kind);
  EXPECT_EQ(program.editorProps.FountainByExt(".tpl"), kind);
  EXPECT_TRUE(kind->ReserveWordList.Has("zz"));
  EXPECT_FALSE(kind->ReserveWordList.Has("while"));

  // Back to what is built in, although the settings have replaced it.
  Load();
  Field<QLineEdit>("SourceExtsEd").setText(ToUnicode(builtIn.sourceExts));
  Field<QPlainTextEdit>("DefaultKeywords").setPlainText(ToUnicode(kind->BuiltInLists().keywords));
  StoreAndApply();
  // Text equal to the built-in list removes the value instead of storing a copy of it.
  EXPECT_EQ(Own()->GetValueByName("Keywords"), nullptr);
  EXPECT_EQ(program.editorProps.FountainByExt(".XYZ"), nullptr);
  EXPECT_TRUE(kind->ReserveWordList.Has("while"));
}

TEST_F(FileKindsPageTest, AnExpressionThatIsNoneIsNotStored) {
  auto& headings = Field<QLineEdit>("WordHeadersEd");
  headings.setText(u"^def;[a"_s);
  // The bracket in "[a" is never closed, so it is no expression. Store throws before it has made a
  // section for the kind, and the field keeps what was typed for the user to mend.
  EXPECT_THROW(page->Store(program.settings.Environment()), Exception);
  EXPECT_EQ(Own(), nullptr);
  EXPECT_EQ(headings.text(), u"^def;[a"_s);
  headings.setText(u"^def;/[a]/i"_s);
  StoreAndApply();
  EXPECT_EQ(Own()->ReadString("WordHeaders"), "^def;/[a]/i");
}

TEST_F(FileKindsPageTest, AFaultyTemplateKeepsNoOtherAway) {
  TORVConfigElement& templates =
      *program.settings.Environment().GetElement("Fountain", true)->AddChild("C/C++")->AddChild("CodeTemplates");
  // This template has no code at all. It still gets its line in the list, which puts "for" at
  // index 1.
  templates.AddChild("bare");
  templates.AddChild("for")->WriteString("Code", "for (|)\r\n\r\n  ;");
  Load();
  auto& list = Field<QTreeWidget>("CodeTemplateListView");
  ASSERT_EQ(list.topLevelItemCount(), 2);
  list.setCurrentItem(list.topLevelItem(1));
  Field<QLineEdit>("CodeTemplateCaretCharEd").clear();
  Field<QRadioButton>("CodeTemplateMacroRB").setChecked(true);
  StoreAndApply();
  ASSERT_EQ(kind->CodeTemplates->GetChildCount(), 2);
  const TORVConfigElement& stored = *kind->CodeTemplates->GetChild(1);
  // The empty line in the middle survives the way through the widget, and the last line gains an
  // end of its own. The emptied caret field comes back as "|".
  EXPECT_EQ(stored.ReadString("Code"), "for (|)\r\n\r\n  ;\r\n");
  EXPECT_EQ(stored.ReadString("CaretChar"), "|");
  EXPECT_TRUE(stored.ReadBool("IsMacro"));
}

TEST_F(FileKindsPageTest, APluginsPanelIsLeftBeforeItGoes) {
  std::string calls, typed = "1";
  InstalledHeadingPlugins = [&] {
    return std::vector<HeadingPlugin>{{.name = "outline",
                                       .caption = "Outline",
                                       .enter =
                                           [&](QWidget&, TORVConfigElement& own) {
                                             // What was typed serves as the default, so it stays
                                             // as it is when the settings have no depth yet.
                                             typed = own.ReadString("depth", typed);
                                             calls += "in" + typed + " ";
                                           },
                                       .leave =
                                           [&](QWidget&, TORVConfigElement& own) {
                                             own.WriteString("depth", typed);
                                             calls += "out ";
                                           }}};
  };
  // Returns the calls since the last time and clears them, so that each expectation sees its own
  // step alone.
  const auto took = [&] { return std::exchange(calls, ""); };
  page = nullptr;
  Load();
  Field<QComboBox>("WordHeaderPluginComboBox").setCurrentIndex(1);
  took();
  StoreAndApply();
  EXPECT_EQ(Own()->ReadString("WordHeaderPlugin"), "outline");
  EXPECT_EQ(Own()->GetChildCount(), 0);  // what a plug-in writes by itself isn't stored

  Load();
  took();
  typed = "3";
  // Leaving the tab makes the plug-in write its "3", and coming back makes it read that again,
  // hence "in3".
  Field<QTabBar>("FountainTabControl").setCurrentIndex(2);
  EXPECT_EQ(took(), "out ");
  Field<QTabBar>("FountainTabControl").setCurrentIndex(1);
  EXPECT_EQ(took(), "in3 ");
  StoreAndApply();
  EXPECT_EQ(Own()->GetElement("WordHeaderPluginSettings/outline")->ReadString("depth"), "3");
  took();
  // The page has to go while calls and typed still exist: its end calls leave, which uses both,
  // and the fixture's own members outlive the locals of a test.
  page = nullptr;  // as the dialog goes, confirmed or not
  EXPECT_EQ(took(), "out ");
}

}  // namespace
}  // namespace vexlor
