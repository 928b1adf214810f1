// The plug-ins that come with the editor, as it loads them.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <iterator>

#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "host_functions/host_functions.h"
#include "places.h"
#include "platform/text.h"
#include "plugin_host/plugins.h"

namespace vexlor {
namespace {

// Loads the plug-ins as the program would, less the excluded ones. Host functions come first
// because plug-ins may ask for them when loaded, and kinds can be registered once the plug-ins are
// there.
struct StandardPlugins {
  explicit StandardPlugins(const std::string& exclude = {}) {
    AddHostFunctions();
    plugins.LoadPlugins({FromUtf8(TESTS_FOLDER "../Plugins/")}, exclude, nullptr);
    plugins.RegisterFountains(props);
  }
  TEditorProps props;
  // Declared after props and so destroyed before it.
  Plugins plugins;
};

TEST(StandardPlugins, AllStandReady) {
  const StandardPlugins test;
  // Without this, an empty folder would pass the loop below.
  EXPECT_GE(test.plugins.LoadedPlugins().size(), 3u);
  for (const Plugin& plugin : test.plugins.LoadedPlugins()) {
    EXPECT_TRUE(plugin->Enabled()) << plugin->DllFileName;
    EXPECT_EQ(plugin->ErrorText(), "") << plugin->DllFileName;
    EXPECT_EQ(plugin->Author, "Orvana") << plugin->DllFileName;
  }
}

TEST(StandardPlugins, AddressesInTextsHaveTheirColours) {
  const StandardPlugins test;
  auto* const kind = dynamic_cast<TVXFountain*>(test.props.FountainByExt(".txt"));
  ASSERT_TRUE(kind);
  const auto read = [&](std::u16string_view row, const TRowAttributeData& state = {}) {
    std::string result;
    const std::string text = FromUnicode(row);
    const auto parser = kind->CreateParser();
    parser->NewData(text.c_str(), state);
    for (int tokens = 0; parser->NextToken() != tokEof && tokens < 100; ++tokens) {
      // A token whose colour has no name adds nothing to the result.
      for (const auto& [name, colour] : kind->NamedColors)
        if (colour == parser->TokenToFountainColor())
          result += ToUtf8(name) + ":" + ToUtf8(parser->TokenString()) + "|";
    }
    return result;
  };
  // A closing bracket ends an address, http must be in small letters and not follow a letter, and
  // a Japanese letter before the @ makes no mail address. "b@" counts as one although nothing
  // follows, "@host" does not.
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"see http://host/x now", "テキスト:see |URL:http://host/x|テキスト:now|"},
      {u"(https://a/b) HTTP://c", "テキスト:(|URL:https://a/b|テキスト:) HTTP://c|"},
      {u"mail me: user.name-1@host, or not", "テキスト:mail me: |メール:user.name-1@host|テキスト:, or not|"},
      {u"abchttp://x", "テキスト:abchttp://x|"},
      {u"宛先:a@bを見よ ソ@x", "テキスト:宛先:|メール:a@b|テキスト:を見よ ソ@x|"},
      {u"@host a b@", "テキスト:@host a |メール:b@|"},
  };
  for (const auto& [row, tokens] : cases) EXPECT_EQ(read(row), tokens);
  // Word wrap has cut the row within a text, or within a kind of token that this parser doesn't know.
  EXPECT_EQ(read(u"本語 a@b", {.PrevRows = raWrapped, .Tokens = 127}), "テキスト:本語 |メール:a@b|");
  // 本 is missing because it was read as one token without a named colour. After that whole
  // character the parser goes on with text.
  EXPECT_EQ(read(u"本語", {.PrevRows = raWrapped, .Tokens = 126}), "テキスト:語|");

  // One word to a line. Error matches in spite of its capital but errors does not, being longer,
  // while エラー is found in the middle of Japanese text.
  kind->SetAdditionalKeywords(FromUnicode(u"error\r\nエラー"));
  const std::pair<const char16_t*, const char*> withWords[] = {
      {u"an Error: errors", "テキスト:an |追加のキーワード:Error|テキスト:: errors|"},
      {u"重大なエラーです a@b", "テキスト:重大な|追加のキーワード:エラー|テキスト:です |メール:a@b|"},
      {u"error", "追加のキーワード:error|"},
  };
  for (const auto& [row, tokens] : withWords) EXPECT_EQ(read(row), tokens);
}

TEST(StandardPlugins, OneWithoutItsPartnerSaysSoAndRests) {
  // Leaves out linkspot, which plainlex depends on.
  const StandardPlugins test("linkspot");
  for (const Plugin& plugin : test.plugins.LoadedPlugins()) {
    if (plugin->GetDllPrefix() != "plainlex") continue;
    EXPECT_FALSE(plugin->Enabled());
    EXPECT_EQ(plugin->ErrorText(), "Plugin Dll \"linkspot.QZX\" is still not loaded.");
  }
  // With plainlex disabled, no kind was registered for text files.
  EXPECT_EQ(test.props.FountainByExt(".txt"), nullptr);
}

}  // namespace
}  // namespace vexlor
