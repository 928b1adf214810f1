/*
 * Checks how stored settings are brought to the present version, and what happens to those that
 * can't be. Settings takes MigrateEnvironmentRegistry as a function, so the same step is tested
 * directly, at construction and in ReplaceEnvironment. Tests that leave something under the shared
 * registry key delete it at their end, because later ones expect to start without it.
 */
#include "settings/upgrade.h"

#include <gtest/gtest.h>

#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "workbench/settings.h"

namespace vexlor {
namespace {

constexpr char key[] = "\\SOFTWARE\\Orvana\\Vexlor";

TEST(Upgrade, BringsTheOldestSettingsToThePresentLayout) {
  TORVConfigFile settings;
  TORVConfigElement& top = *settings.Top();
  top.WriteBool("SplashVisible", false);
  top.AddChild("Diagram")->WriteString("old", "");
  // Both spellings exist here. The contents of this one end up under "Diagram" in place of what
  // was there, so "old" disappears and "kept" stays.
  top.AddChild("Daigram")->WriteString("kept", "x");
  top.AddChild("Editor")->WriteBool("SingleDisplayMode", true);
  top.AddChild("NormalFont")->WriteString("Name", "IPAGothic");
  top.AddChild("ArtisticStyle")->WriteString("Style", "ansi");
  top.AddChild("Plugins")->WriteInteger("Dialog.Width", 5);
  Registry history;
  // This key lies beside the one the formatter's settings move to, and must survive that move.
  history.OpenKey("\\SOFTWARE\\Orvana\\VexlorTransition\\History", true);

  EXPECT_TRUE(MigrateEnvironmentRegistry(settings));
  EXPECT_EQ(top.ReadString("Version"), "Talvern-2015.03.03");
  EXPECT_FALSE(settings.GetElement("About")->ReadBool("SplashVisible", true));
  EXPECT_EQ(settings.GetElement("Diagram")->ReadString("kept", ""), "x");
  EXPECT_EQ(settings.GetElement("Diagram")->GetValueByName("old"), nullptr);
  EXPECT_TRUE(settings.GetElement("Desktop")->ReadBool("SingleDisplayMode", false));
  EXPECT_EQ(settings.GetElement("Colors/Font/Normal")->ReadString("Name", ""), "IPAGothic");
  EXPECT_EQ(settings.GetElement("ArtisticStyle"), nullptr);
  EXPECT_EQ(settings.GetElement("Plugins")->GetValueCount(), 0);
  Registry formatter;
  ASSERT_TRUE(formatter.OpenKey("\\SOFTWARE\\Orvana\\VexlorTransition\\ArtisticStyle", false));
  EXPECT_EQ(formatter.ReadString("Style"), "ansi");
  EXPECT_TRUE(formatter.KeyExists("\\SOFTWARE\\Orvana\\VexlorTransition\\History"));
  // The result tells whether anything was migrated: the first run has written the present version,
  // so a second finds nothing to do.
  EXPECT_FALSE(MigrateEnvironmentRegistry(settings));
}

TEST(Upgrade, ANewerVersionChangesNothing) {
  Registry stored;
  stored.OpenKey(key, true);
  stored.WriteString("Version", "Talvern-2099.01.01");
  EXPECT_THROW(Settings{MigrateEnvironmentRegistry}, Exception);
  EXPECT_EQ(stored.ReadString("Version"), "Talvern-2099.01.01");
  Registry().DeleteKey(key);

  // Neither by an import, nor when another instance writes them.
  Settings settings(MigrateEnvironmentRegistry);
  // TabSize marks the environment in use: while it reads 2, a refused import has replaced nothing.
  settings.Environment().GetElement("Editor", true)->WriteInteger("TabSize", 2);
  TORVConfigFile newer, empty;
  newer.Top()->WriteString("Version", "Talvern-2099.01.01");
  EXPECT_THROW(settings.ReplaceEnvironment(newer), Exception);
  EXPECT_THROW(settings.ReplaceEnvironment(empty), Exception);
  EXPECT_EQ(settings.Section("Editor").ReadInteger("TabSize", 0), 2);
  TORVConfigFile other;
  other.Top()->WriteString("Version", "Talvern-2015.03.03");
  int released = 0;
  // The handler still reads 2, so it runs while the old environment is in place. After the call
  // the value is gone and the default 0 comes back.
  settings.OnReplace([&] { released = settings.Section("Editor").ReadInteger("TabSize", 0); });
  settings.ReplaceEnvironment(other);
  EXPECT_EQ(released, 2);
  EXPECT_EQ(settings.Section("Editor").ReadInteger("TabSize", 0), 0);
  EXPECT_TRUE(Registry().KeyExists(key));
  Registry().DeleteKey(key);
}

TEST(Upgrade, TellsWhatBecameOfTheStoredSettings) {
  Settings settings(MigrateEnvironmentRegistry);
  // Settings of the present version get a plain message, older ones a message that names the
  // version they were raised to.
  for (const auto& [version, told] : {std::pair("Talvern-2015.03.03", u"正常に更新されました。"),
                                      std::pair("Talvern-2014.05.14", u"Talvern-2015.03.03 にバージョンアップ")}) {
    TORVConfigFile imported;
    imported.Top()->WriteString("Version", version);
    settings.ReplaceEnvironment(imported);
    EXPECT_NE(settings.TakeNotice().text.find(FromUnicode(told)), std::string::npos) << version;
  }
  Registry().DeleteKey(key);
}

TEST(Upgrade, ABadFileOfDefaultsKeepsNobodyFromStarting) {
  const std::string name = UserDataPath() + "Default.qzs";
  // A version that is too new, foreign binary data, and a file that breaks off inside a name. In
  // each case the start goes on with the present version, the notice names the file, and nothing
  // is written to the registry.
  for (const char* text : {"[TOP] {\n  <Version> \"Talvern-2099.01.01\"\n}\n", "\x89PNG\r\n\x1A\n",
                           "[TOP] {\n  <Version> \"Talvern-2015.03.03\"\n  [Editor] {\n    <TabS"}) {
    SafeFile file(name);
    file.Write(text);
    file.Commit();
    Settings settings(MigrateEnvironmentRegistry);
    EXPECT_EQ(settings.Environment().Top()->ReadString("Version", ""), "Talvern-2015.03.03");
    EXPECT_NE(settings.TakeNotice().text.find(name), std::string::npos) << text;
    EXPECT_FALSE(Registry().KeyExists(key));
  }
  // Left in place, the file would affect each Settings constructed later with this migration.
  QFile::remove(ToUnicode(name));
}

TEST(Upgrade, OneSubjectThatFailsKeepsNoOtherFromItsSettings) {
  Settings settings;
  int applied = 0;
  // The handler that throws is registered first, so the count shows that the next one still ran
  // and that the exception didn't leave ApplyEnvironment.
  settings.OnApply([] { throw Exception("damaged"); });
  settings.OnApply([&] { ++applied; });
  settings.ApplyEnvironment();
  EXPECT_EQ(applied, 1);
}

}  // namespace
}  // namespace vexlor
