/*
 * Rows of text go through a fountain's parser, and the resulting tokens, written as numeric kind
 * and text, are compared with a literal list. Tokens reads one row from a given state; ColourRows
 * goes down a list and lets LastTokenBracket carry that state from row to row. The plain classes
 * show the base parser without additions, while TEditorFountain is given settings that bring
 * further kinds. Other tests check the fountain itself: its change events, word list, limit on
 * pairs and choice of colours.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "editor/editor_fountain.h"
#include "editor/row_list.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {
namespace {

// A fountain with nothing of its own, and its parser.
class PlainParser : public TFountainParser {
 public:
  using TFountainParser::TFountainParser;
  TFountainColor* TokenToFountainColor() override { return nullptr; }
};
class PlainFountain : public TFountain {
 protected:
  std::unique_ptr<TFountainParser> NewParser() override { return std::make_unique<PlainParser>(this); }
};

// The tokens of a row as "kind:text", split by "|".
std::string Tokens(TFountainParser& parser, const std::string& row, const TRowAttributeData& state = {}) {
  std::string tokens;
  parser.NewData(row.c_str(), state);
  while (std::uint8_t kind = parser.NextToken()) {
    if (!tokens.empty()) tokens += '|';
    tokens += std::to_string(kind) + ':' + std::string(parser.TokenString());
    EXPECT_EQ(row.substr(parser.SourcePos(), parser.TokenLength()), parser.TokenString());
    // A parser that stops moving forward would keep this loop going for good; the odd result makes
    // the comparison fail instead.
    if (tokens.size() > 1000) return "endless";
  }
  return tokens;
}

// What each row hands on, and its tokens when it is read from there.
std::vector<std::string> ColourRows(TFountain& fountain, const TEditorStringList& rows) {
  std::vector<std::string> result;
  auto parser = fountain.CreateParser();
  TRowAttributeData state;
  for (int i = 0; i < rows.GetCount(); ++i) {
    state.Rows = rows.GetRows(i);
    // A fresh parser reads each row, so earlier rows can affect it only through the state. This
    // has to come before LastTokenBracket, which moves that state on to the end of the same row.
    result.push_back(Tokens(*fountain.CreateParser(), std::string(rows.Get(i)), state));
    parser->LastTokenBracket(i, rows, state);
    state.PrevRows = rows.GetRows(i);
  }
  return result;
}

TEST(FountainParser, CutsRowsIntoTokens) {
  auto fountain = MakeFountain<PlainFountain>();
  fountain->Brackets->Add("/*", "*/");
  auto parser = fountain->CreateParser();
  auto jp = [](QStringView text) { return FromUnicode(text); };
  // One parser takes all the rows, so NewData has to clear what the last one left. "12..5" becomes
  // 12, two single dots and 5. A blank parts tokens without being one, but a tab is a token. In
  // the last row the lead bytes are followed by a blank, 0x7F, '!' or the end, none of which
  // completes a character, so each stands alone and the next byte is read afresh.
  for (const auto& [row, tokens] : std::vector<std::pair<std::string, std::string>>{
           {"", ""},
           {"12.5e+3 1e 12..5", "4:12.5e+3|4:1e|4:12|1:.|1:.|3:5"},
           {"0x1F a_1\tb", "3:0|11:x1F|11:a_1|9:\t|11:b"},
           {"a /* b */c /* d", "11:a|6:/* b */|11:c|6:/* d"},
           {jp(u"１２，ＡｂあーイロハＡ漢字、α"), "14:" + jp(u"１２，") + "|15:" + jp(u"Ａｂ") + "|16:" + jp(u"あー") +
                                                      "|17:" + jp(u"イロハ") + "|15:" + jp(u"Ａ") +
                                                      "|18:" + jp(u"漢字") + "|12:" + jp(u"、") + "|12:" + jp(u"α")},
           {jp(u"｢ｶﾅ"), "19:" + jp(u"｢") + "|20:" + jp(u"ｶﾅ")},
           {"\x82 \x83\x7F \x88!\x81", "12:\x82|12:\x83|1:\x7F|18:\x88|1:!|12:\x81"},
       }) {
    EXPECT_EQ(Tokens(*parser, row), tokens) << row;
  }
  parser->NewData("Begin x", {});
  // Only the whole word matches, in either case. The refused call must leave the position alone,
  // or the next would not find the word; the accepted one moves it just behind the word.
  EXPECT_FALSE(parser->IsKeyWord("beg"));
  EXPECT_TRUE(parser->IsKeyWord("begin"));
  EXPECT_EQ(std::string(parser->position), " x");
  EXPECT_THROW(PlainParser(nullptr), Exception);
}

TEST(EditorFountain, AddsItsOwnTokens) {
  auto fountain = MakeFountain<TEditorFountain>();
  auto parser = fountain->CreateParser();
  EXPECT_EQ(Tokens(*parser, "//\"#1"), "1:/|1:/|1:\"|1:#|3:1");
  fountain->Commenter = "//";
  fountain->Quotation = "\"";
  fountain->HexPrefix = "0x";
  fountain->ControlCode = fountain->Mail = fountain->Url = true;
  // A doubled quotation mark stays inside the string, the hex prefix matches in either case and
  // its digits stop before the g, and "@a.b" falls apart because no name stands before the @.
  for (const auto& [row, tokens] : std::vector<std::pair<std::string, std::string>>{
           {"x // y", "11:x|7:// y"},
           {"\"a\"\"b\" c", "26:\"a\"\"b\"|11:c"},
           {"0X1fg", "23:0X1f|11:g"},
           {"#13#$0D#", "27:#13|28:#$0D|27:#"},
           {"me@x.jp https://x.jp/a @a.b", "22:me@x.jp|21:https://x.jp/a|1:@|11:a|1:.|11:b"},
       }) {
    EXPECT_EQ(Tokens(*parser, row), tokens) << row;
  }
}

TEST(FountainParser, CarriesTokensOverRows) {
  auto fountain = MakeFountain<TEditorFountain>();
  fountain->Brackets->Add("(*", "*)");
  // With no closing text, this pair runs to the end of its line.
  fountain->Brackets->Add("#", "");
  fountain->Quotation = "'";
  fountain->Commenter = "//";
  fountain->ReserveWordList.Add("begin");
  TEditorStringList rows;
  auto colour = [&](std::vector<std::pair<const char*, TRowAttribute>> given) {
    rows.Clear();
    for (auto [text, attribute] : given) rows.Add(text, attribute);
    return ColourRows(*fountain, rows);
  };
  using testing::ElementsAre;
  EXPECT_THAT(colour({{"a (* b", raCrlf}, {"", raCrlf}, {"c *) d", raCrlf}, {"e", raEof}}),
              ElementsAre("11:a|6:(* b", "", "6:c *)|11:d", "11:e"));
  // The wrap splits "*)", so the state has to carry the half already seen for the lone ")" to
  // close the bracket.
  EXPECT_THAT(colour({{"(* a *", raWrapped}, {") b", raEof}}), ElementsAre("6:(* a *", "6:)|11:b"))
      << "the closing text itself is cut";
  EXPECT_THAT(colour({{"'a", raWrapped}, {"b' c", raCrlf}, {"'d", raCrlf}, {"e'", raEof}}),
              ElementsAre("26:'a", "26:b'|11:c", "26:'d", "11:e|26:'"))
      << "a string ends with its line";
  EXPECT_THAT(colour({{"(* a", raWrapped},
                      {" ", raWrapped},
                      {"b *)'c", raWrapped},
                      {" ", raWrapped},
                      {" ", raWrapped},
                      {"d'", raEof}}),
              ElementsAre("6:(* a", "", "6:b *)|26:'c", "", "", "26:d'"))
      << "rows of blanks end nothing";
  // The end of the row itself counts: "c" still belongs to the comment, though a line break
  // follows it.
  EXPECT_THAT(colour({{"// a", raWrapped}, {"b", raWrapped}, {"c", raCrlf}, {"d", raEof}}),
              ElementsAre("7:// a", "7:b", "7:c", "11:d"));
  EXPECT_THAT(colour({{"# a", raWrapped}, {" ", raCrlf}, {"b", raEof}}), ElementsAre("6:# a", "", "11:b"))
      << "a comment ends with its line, also where a row of blanks is left of it";
  colour({{"", raCrlf}});
  TRowAttributeData carried{.Brackets = 1};
  fountain->CreateParser()->LastTokenBracket(0, rows, carried);
  EXPECT_EQ(carried.Brackets, 1) << "what a script's parser carries over lines goes on behind an empty one";
  // The first half is read alone and stays an ordinary word; the second is joined with what was
  // carried, and "be" plus "gin" is the reserved word.
  EXPECT_THAT(colour({{"be", raWrapped}, {"gin x", raCrlf}}), ElementsAre("11:be", "8:gin|11:x"));
}

TEST(Fountain, KnowsItsWords) {
  auto fountain = MakeFountain<PlainFountain>();
  int changes = 0;
  fountain->NotifyEvents.Add(this, [&](TPersistent* sender) { changes += sender == fountain.get(); });
  fountain->ReserveWordList.Add("begin");
  fountain->ReserveWordList.Add("begin");
  EXPECT_EQ(fountain->ReserveWordList.Count(), 1);
  EXPECT_TRUE(fountain->HasReserveWord("BEGIN"));
  fountain->MatchCase = true;
  EXPECT_FALSE(fountain->HasReserveWord("BEGIN"));
  EXPECT_TRUE(fountain->HasReserveWord("begin"));

  changes = 0;
  fountain->Reserve->Color = clRed;
  EXPECT_EQ(changes, 1);
  TFountainBracketItem* pair = fountain->Brackets->Add("{", "}");
  EXPECT_FALSE(fountain->HasItalicFontStyle());
  pair->ItemColor->Style = fsItalic;
  // One event for the colour, one for the new pair, one for its style.
  EXPECT_EQ(changes, 3);
  EXPECT_TRUE(fountain->HasItalicFontStyle());

  // One pair exists already, so 13 more reach the limit of 14 and the next Add has to throw
  // without adding.
  for (int i = 1; i < 14; ++i) fountain->Brackets->Add();
  try {
    fountain->Brackets->Add();
    ADD_FAILURE();
  } catch (const Exception& error) {
    EXPECT_EQ(error.Message(), "TFountainBracketCollection\r\nYou can not add item over 14");
  }
  EXPECT_EQ(fountain->Brackets->Count(), 14);
}

TEST(EditorFountain, ColoursTokens) {
  auto fountain = MakeFountain<TEditorFountain>();
  fountain->Brackets->Add("{", "}")->ItemColor->Color = clGreen;
  fountain->Colors->Int->Color = clRed;
  fountain->ReserveWordList.Add("if");
  fountain->Reserve->Color = clBlue;
  auto parser = fountain->CreateParser();
  std::vector<TColor> colors;
  parser->NewData("1 {x} if \t", {});
  while (parser->NextToken()) {
    TFountainColor* color = parser->TokenToFountainColor();
    // The tab has no colour of its own and gives null, noted here as clDefault.
    colors.push_back(color ? color->Color : clDefault);
  }
  EXPECT_EQ(colors, (std::vector<TColor>{clRed, clGreen, clBlue, clDefault}));

  int changes = 0;
  fountain->NotifyEvents.Add(this, [&](TPersistent*) { ++changes; });
  fountain->SameBkColor(clYellow);
  // Several colours change, but listeners hear of it once.
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(fountain->Colors->Ank->BkColor, clYellow);
  EXPECT_EQ(fountain->Reserve->BkColor, clYellow);
  EXPECT_EQ(fountain->Colors->Select->BkColor, clNavy);
  EXPECT_EQ(fountain->Colors->Int->Color, clRed);
}

}  // namespace
}  // namespace vexlor
