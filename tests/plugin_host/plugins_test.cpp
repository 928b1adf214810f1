// Plug-ins, played by copies of tests/native/parrot.cpp.

#include "plugin_host/plugins.h"

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>
#include <fstream>
#include <regex>

#include "../documents/test_host.h"
#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "foundation/settings_store.h"
#include "host_functions/host_functions.h"
#include "places.h"
#include "platform/text.h"
#include "plugin_host/heading_finders.h"

namespace vexlor {

using testing::ElementsAre;
using testing::HasSubstr;

// Gives each test a folder of its own to fill with copies of one plug-in, which keeps a record of
// the calls it hears.
class PluginTest : public testing::Test {
 protected:
  // Comes before any loading, so that the host's functions are there when a plug-in starts.
  PluginTest() { AddHostFunctions(); }

  void Put(const char* name) {
    // The loader tells libraries apart by file, so every copy has its own variables and its own
    // record. A failed copy ends just this function, not the test.
    ASSERT_TRUE(QFile::copy(TESTS_FOLDER u"libparrot.so"_s, folder.filePath(QLatin1String(name))));
  }
  void Load(const std::string& exclude = {}) {
    const std::string path = folder.path().toStdString() + "/";
    // No test here creates "missing/", so each loading also covers a folder that does not exist.
    plugins.LoadPlugins({path, path + "own/", path + "missing/"}, exclude, nullptr);
  }
  static std::string Heard(const TPluginBase& plugin) {
    void* const handle = plugin.ModuleHandle();
    // Reads the string right out of the loaded library by its symbol. A plug-in that could not be
    // loaded has no handle and gives "-".
    return handle ? *static_cast<std::string*>(dlsym(handle, "parrotHeard")) : "-";
  }

  QTemporaryDir folder;
  TEditorProps props;
  // Declared after the folder and props, and so destroyed before them.
  Plugins plugins;
};

// The extension may be in either case, and c.so is passed over. Of b.qzx and own/B.qzx, whose
// names differ in case alone, the one in the later folder remains.
TEST_F(PluginTest, Loading) {
  QDir(folder.path()).mkdir(u"own"_s);
  Put("b.qzx");
  Put("A.QZX");
  Put("off.qzx");
  Put("own/B.qzx");
  Put("c.so");
  std::ofstream(folder.filePath(u"broken.qzx"_s).toStdString()) << "no library";
  const auto before = QDir::currentPath();
  // Names in the list are split at semicolons, and blanks, case, empty entries and unknown names
  // like x do no harm.
  Load("x; OFF ;");
  EXPECT_EQ(QDir::currentPath(), before);

  std::vector<std::string> found;
  for (const Plugin& plugin : plugins.LoadedPlugins())
    found.push_back(plugin->GetDllPrefix() + ": " + ToUtf8(plugin->Caption) + "," + ToUtf8(plugin->Version) + "," +
                    ToUtf8(plugin->Author) + " " + Heard(*plugin));
  // By kinds and names. The excluded one was greeted like the others.
  EXPECT_THAT(found, ElementsAre("broken: <不明>,<不明>,<不明> -", "A: A,,<不明> entry info events all ",
                                 "B: B,,<不明> entry info events all ", "off: off,,<不明> entry info "));
  EXPECT_THAT(plugins.LoadedPlugins()[0]->ErrorText(), HasSubstr("broken.qzx"));
  EXPECT_EQ(plugins.SelectPlugins(pfParser | pfEventHandler).size(), 3);
  EXPECT_EQ(plugins.SelectPlugins(pfWordHeader).size(), 0);
  // The search ignores case, and the excluded plug-in cannot be found by name even though it is in
  // the list.
  EXPECT_EQ(plugins.FindByDllPrefix("a"), plugins.LoadedPlugins()[1].get());
  EXPECT_EQ(plugins.FindByDllPrefix("off"), nullptr);

  TORVConfigFile environment;
  environment.GetElement("Plugins/A", true)->WriteInteger("value", 5);
  // Writing the value has marked the settings as changed. With the mark cleared, the check below
  // shows that loading does not set it again, and the last one that no element was made for the
  // excluded plug-in.
  environment.SetModified(false);
  plugins.LoadSettings(environment);
  EXPECT_FALSE(environment.Modified());
  EXPECT_THAT(Heard(*plugins.LoadedPlugins()[1]), HasSubstr("all settings 5 "));
  EXPECT_EQ(environment.GetElement("Plugins/off"), nullptr);
}

TEST_F(PluginTest, Events) {
  Put("a.qzx");
  Put("b.qzx");
  Load();
  TPluginBase& a = *plugins.LoadedPlugins()[0];
  TPluginBase& b = *plugins.LoadedPlugins()[1];
  EXPECT_TRUE(plugins.Hears(PluginEvent::KeyDown));
  EXPECT_FALSE(plugins.Hears(PluginEvent::KeyUp));
  std::uint16_t key = 'A';
  // The key goes by reference from one plug-in to the next: the first turns 65 into 66, and b
  // hears 66.
  plugins.Raise(PluginEvent::KeyDown, key, 4);
  EXPECT_EQ(key, 'B');
  EXPECT_THAT(Heard(b), HasSubstr("66+4 "));
  // The first one that knows the row is the last that is asked.
  EXPECT_EQ(plugins.FindError(3), 2);
  EXPECT_THAT(Heard(a), HasSubstr("error "));
  EXPECT_THAT(Heard(b), testing::Not(HasSubstr("error ")));
  std::string backup = "~";
  // Both plug-ins add the name to the same string, so "~" becomes "~x" and then "~xx".
  plugins.Raise(PluginEvent::FileBackup, "x", backup);
  EXPECT_EQ(backup, "~xx");
  plugins.Raise(PluginEvent::ProjectMacrosReloaded);
  EXPECT_THAT(Heard(b), HasSubstr("last "));

  // What goes wrong in a plug-in stays there, and is told once.
  for (int i = 0; i < 3; ++i) plugins.Raise(PluginEvent::Changed);
  EXPECT_EQ(a.ErrorText(), "changed");
  // A direct call adds its text even when it is already there, unlike the repeated failures of the
  // event above.
  a.ErrorOut("changed");
  EXPECT_EQ(a.ErrorText(), "changed\nchanged");

  a.Disable();
  // Row 0 is an error to neither, and now that the first plug-in is disabled the second is asked
  // too.
  EXPECT_EQ(plugins.FindError(0), -1);
  EXPECT_THAT(Heard(b), HasSubstr("error "));
  EXPECT_EQ(a.GetProcAddress("_CALLBACK_EntryPoint"), nullptr);
}

TEST_F(PluginTest, Colours) {
  Put("a.qzx");
  Load();
  plugins.RegisterFountains(props);
  auto* const kind = dynamic_cast<TVXFountain*>(props.FountainByExt(".PARROT"));
  ASSERT_TRUE(kind);
  EXPECT_EQ(kind->Caption, "a");
  EXPECT_EQ(kind->CommentBrackets.Count(), 1);

  const auto read = [&](const char* row) {
    std::string result;
    const auto parser = kind->CreateParser();
    parser->NewData(row, {});
    for (int tokens = 0; parser->NextToken() != tokEof && tokens < 100; ++tokens) {
      const std::string token(parser->TokenString());
      // Brackets mark a token with a colour, and a bar ends one without.
      result += parser->TokenToFountainColor() ? "[" + token + "]" : token + "|";
    }
    return result;
  };
  // Procedures that stay, leave the row or fail cost no more than their token.
  EXPECT_EQ(read("word Word,12 no /* a */ \"b\" so le\r\n"), "[word]Word|12|no|/* a */|[\"b\"]s|o|le|");
  EXPECT_EQ(read("re tab #a b"), "r|e|tab|[#a b]");
  EXPECT_EQ(read("word ninebytes word"), "[word]ninebytes|word|");
  EXPECT_EQ(plugins.LoadedPlugins()[0]->ErrorText(), "token\ncolour");

  plugins.LoadedPlugins()[0]->Disable();
  // The kind outlives its plug-in's service: rows are still split into tokens, but the keyword has
  // no colour and #a falls into two.
  EXPECT_EQ(read("word tab #a"), "word|tab|#|a|");
}

TEST_F(PluginTest, Headings) {
  Put("headings.qzx");
  Load();
  TestHost test;
  plugins.RegisterFountains(test.editorProps);
  HeadingFinders finders(test.host, plugins);
  TMDIChildWrapper& document = test.OpenDocument(test.WriteFile("a.parrot", "text"));
  // No heading plug-in is chosen in the settings of this kind of file yet.
  EXPECT_FALSE(finders.Begin(document));
  TORVConfigElement& own = *test.environment.GetElement("Fountain/headings", true);
  own.WriteString("WordHeaderPlugin", "headings");
  own.GetElement("WordHeaderPluginSettings/headings", true)->WriteInteger("value", 40);
  auto run = finders.Begin(document);
  ASSERT_TRUE(run);
  // The plug-in's record shows 42, the setting of 40 plus row 2.
  run->Line(2, "x");
  // Letting go of the run is what ends it, so the "end" is heard after this line.
  run.reset();
  EXPECT_THAT(Heard(*plugins.LoadedPlugins()[0]), testing::EndsWith("begin 42x end "));
  plugins.LoadedPlugins()[0]->Disable();
  EXPECT_FALSE(finders.Begin(document));
  // Must happen while test exists, since the kinds were registered in its editorProps and the
  // fixture's plugins would outlive it.
  plugins.UnloadPlugins();
}

// Everything that the header promises is there.
TEST_F(PluginTest, PublishedNames) {
  std::ifstream file(SOURCE_FOLDER "/plugins/vexlor_plugin.h");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  // Takes the second argument, the function's name, and puts _INTERFACE_ before it for the
  // look-up. The leading line break limits it to declarations at the start of a line.
  const std::regex line("\nVX_FUNCTION\\([^,]+, (\\w+),");
  int count = 0;
  for (std::sregex_iterator match(text.begin(), text.end(), line); match != std::sregex_iterator(); ++match, ++count)
    EXPECT_TRUE(dlsym(ProgramModule(), ("_INTERFACE_" + (*match)[1].str()).c_str())) << (*match)[1];
  // If the header could not be opened or its form had changed, the loop would find nothing and
  // pass.
  EXPECT_GT(count, 300);
}

}  // namespace vexlor
