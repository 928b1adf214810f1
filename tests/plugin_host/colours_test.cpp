// How the scripts in the program's folder "parser" colour texts.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "documents/editor_props.h"
#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "editor/row_list.h"
#include "places.h"
#include "platform/text.h"
#include "plugin_host/parser_macros.h"

namespace vexlor {

// Loads script folders into props and shows how the resulting kinds of files split and colour a
// row. Rows and messages are UTF-8 in the tests and are converted to and from the inner form here.
class FileKinds : public testing::Test {
 protected:
  bool Load(const std::vector<std::string>& folders) {
    const bool loaded = macros.Load(folders);
    // Lets whatever Load has left in the event queue happen before a test looks at the messages.
    QCoreApplication::processEvents();
    return loaded;
  }

  // The coloured tokens of a row as "コメント[/* */]", what has no colour as it is.
  std::string Coloured(const std::string& extension, const std::string& row, const TRowAttributeData& state = {}) {
    // Only kinds of this class have NamedColors, so an unknown extension, or a kind of another
    // class, ends as "no kind".
    auto* kind = dynamic_cast<TVXFountain*>(props.FountainByExt(extension));
    if (!kind) return "no kind";
    // Must outlive the parser's work, since NewData gets a bare pointer to its characters.
    const std::string text = FromUtf8(row);
    const auto parser = kind->CreateParser();
    parser->NewData(text.c_str(), state);
    std::string result;
    for (int tokens = 0; parser->NextToken() != tokEof; ++tokens) {
      // A script that makes no headway would otherwise keep the loop going for ever.
      if (tokens > 1000) return "endless";
      const TFountainColor* colour = parser->TokenToFountainColor();
      std::string name;
      // Colours are told apart by their address, not their value, so two names with equal settings
      // are still distinguished.
      for (const auto& [each, named] : kind->NamedColors)
        if (named == colour) name = each;
      const std::string token(parser->TokenString());
      result += (result.empty() ? "" : " ") + (colour ? name + "[" + token + "]" : token);
    }
    return ToUtf8(result);
  }

  TEditorProps props;
  std::vector<std::string> messages;
  // Declared last because it refers to props and its callback fills messages: it is built after
  // both and destroyed before them.
  ParserMacros macros{props, [this](const std::vector<std::string>& lines) {
                        for (const std::string& line : lines) messages.push_back(ToUtf8(line));
                      }};
};

const std::string delivered = FromUtf8(SOURCE_FOLDER "/share/parser/");

TEST_F(FileKinds, Delivered) {
  ASSERT_TRUE(Load({delivered}));
  EXPECT_EQ(messages, std::vector<std::string>());
  // Rows are chosen for what is easily mistaken. A slash in JavaScript starts a regular expression
  // after an opening bracket, an arrow or return, but divides after a closing bracket or a number.
  // In style sheets a word before a colon is a property inside braces, while a:hover outside them
  // has no colour. Words must match whole and in case: class1 and Class are no keywords in C++,
  // class is.
  const struct {
    const char* extension;
    const char* row;
    const char* coloured;
  } cases[] = {
      {".c", R"(#include <a.h> // "x")", R"z(プリプロセッサ[#include] < a . h > コメント[// "x"])z"},
      {".hpp", R"(return "a\"表" + 'x' * 0x1Ful; /* b */ class1 /* c)",
       R"z(予約語[return] 文字列["a\"表"] + 文字列['x'] * 数値[0x1Ful] ; コメント[/* b */] class1 コメント[/* c])z"},
      {".cpp", R"x(R"(a"b)" "\\" "//" Class class)x",
       R"z(文字列[R"(a"b)"] 文字列["\\"] 文字列["//"] Class 予約語[class])z"},
      {".c", R"(a = 1'000'000; 0xFF'1f 1.5'0 '1')", R"z(a = 数値[1'000'000] ; 数値[0xFF'1f] 数値[1.5'0] 文字列['1'])z"},
      {".cs", R"x(#region a @"c:\" + """b""" 1.5f)x",
       R"z(プリプロセッサ[#region] a 文字列[@"c:\"] + 文字列["""b"""] 数値[1.5f])z"},
      {".java", R"(@Override public int f() { return 'a'; })",
       R"z(プリプロセッサ[@Override] 予約語[public] 予約語[int] f ( ) { 予約語[return] 文字列['a'] ; })z"},
      {".qzm", R"(dim a = "b"; // c)", R"z(予約語[dim] a = 文字列["b"] ; コメント[// c])z"},
      {".py", R"(@cache # c)", R"z(プリプロセッサ[@cache] コメント[# c])z"},
      {".py", R"(def f(a): """doc""" 'a\'b' 10 # x)",
       R"z(予約語[def] f ( a ) : 文字列["""doc"""] 文字列['a\'b'] 数値[10] コメント[# x])z"},
      {".sh", R"x(if [ $# = 0 ]; then echo "${A#b}" 'a\' $B a#b \" # c)x",
       R"z(予約語[if] [ プリプロセッサ[$] # = 数値[0] ] ; 予約語[then] 予約語[echo] 文字列["${A#b}"] 文字列['a\'] プリプロセッサ[$B] a # b \" コメント[# c])z"},
      {".html", R"(<!-- a --><a-b href="x">don't 12 &amp;</a-b>)",
       R"z(コメント[<!-- a -->] 予約語[<a-b] href = 文字列["x"] > don ' t 12 プリプロセッサ[&amp;] 予約語[</a-b] >)z"},
      {".json", R"({"a": "b", "c" : [1.5e3, true]})",
       R"z({ 予約語["a"] : 文字列["b"] , 予約語["c"] : [ 数値[1.5e3] , 予約語[true] ] })z"},
      {".js", R"z(const a = b.replace(/["'\/]/g, `'${c}`) / 2 / "x"; // d)z",
       R"z(予約語[const] a = b . replace ( 文字列[/["'\/]/] g , 文字列[`'${c}`] ) / 数値[2] / 文字列["x"] ; コメント[// d])z"},
      {".js", R"z(a => /'/.test(a) ? 'b' : 1 / 2)z",
       R"z(a = > 文字列[/'/] . test ( a ) ? 文字列['b'] : 数値[1] / 数値[2])z"},
      {".js", R"z(if (a) return /["/]/.test(b) || 4 / 2;)z",
       R"z(予約語[if] ( a ) 予約語[return] 文字列[/["/]/] . test ( b ) | | 数値[4] / 数値[2] ;)z"},
      {".js", "\t/\"/g, a", "\t 文字列[/\"/] g , a"},
      {".css", R"(@media a { b:hover #c1 { font-size: 1.5em; color: #fff; } /* d */)",
       R"z(プリプロセッサ[@media] a { b : hover #c1 { 予約語[font-size] : 数値[1.5em] ; 予約語[color] : 数値[#fff] ; } コメント[/* d */])z"},
      {".css", "#add a:hover{color:red;-moz-top:-1px;src:url(data:a;b)}",
       R"z(#add a : hover { 予約語[color] : red ; 予約語[-moz-top] : - 数値[1px] ; 予約語[src] : url ( data : a ; b ) })z"},
      {".css", "a:hover", "a : hover"},
      {".css", "--size: 1", "予約語[--size] : 数値[1]"},
      {".tex", R"(\section{表}\label{a} 5\% don't $\beta_1 "x"$ % 'b)",
       R"z(予約語[\section] { 表 } 予約語[\label] { a } 5 予約語[\%] don ' t $ 予約語[\beta] _1 " x " $ コメント[% 'b])z"},
      {".tex", R"(\\表x\表題%)", R"z(予約語[\\] 表 x 予約語[\表題] コメント[%])z"},
      {".tex", R"(\url{http://a/%41} \verb|%| \verb)",
       "予約語[\\url] {http://a/%41 } 予約語[\\verb|%|] 予約語[\\verb]"},
      {".mk", R"(ifeq ($(CC),x) # $@)", R"z(予約語[ifeq] ( プリプロセッサ[$(CC)] , x ) コメント[# $@])z"},
      {".ini", R"([a] ; b)", R"z(プリプロセッサ[[a] ; b])z"},
      {".ini", R"(a b=c "d" ;)", R"z(予約語[a b] = c 文字列["d"] ;)z"},
      {".ini", R"(; a=b)", R"z(コメント[; a=b])z"},
      {".conf", "  # a=b", "コメント[# a=b]"},
      {".conf", " a #b; # c", "a # b ; コメント[# c]"},
  };
  for (const auto& each : cases) EXPECT_EQ(Coloured(each.extension, each.row), each.coloured) << each.row;

  // Word wrap has cut the row within a text.
  TRowAttributeData state{.PrevRows = raWrapped, .Tokens = tokSingleQuotation};
  // The row starts inside a single quotation, so the double quote means nothing, \' does not end
  // the text, and the bare quote behind b does.
  EXPECT_EQ(Coloured(".c", R"(a"\'b' + c)", state), R"(文字列[a"\'b'] + c)");
}

TEST_F(FileKinds, AStringGoesOnBehindABackslash) {
  ASSERT_TRUE(Load({delivered}));
  TRowAttributeStringList rows;
  // The first two rows end in a real backslash, which carries the string on to the next row. The
  // third ends in 表, whose second byte in code page 932 is 5C, the code of a backslash. Taking
  // that byte for one would colour the "e" as part of the string.
  for (const char* row : {R"(f("a\)", R"(b\)", R"(c", d) + "表)", "e"}) rows.Add(FromUtf8(row), raCrlf);
  const auto parser = props.FountainByExt(".c")->CreateParser();
  TRowAttributeData state;
  std::string coloured;
  for (int row = 0; row < rows.GetCount(); ++row) {
    coloured += Coloured(".c", ToUtf8(rows.Get(row)), state) + "\n";
    // Called after the row was coloured, because it turns state into what the next row starts
    // with.
    parser->LastTokenBracket(row, rows, state);
  }
  EXPECT_EQ(coloured, "f ( 文字列[\"a\\]\n文字列[b\\]\n文字列[c\"] , d ) + 文字列[\"表]\ne\n");
}

// Wherever a line is cut, its parts have the colours that they have in the whole one.
TEST_F(FileKinds, WordWrapChangesNoColour) {
  ASSERT_TRUE(Load({delivered}));
  // The number of each byte's colour. What follows the row completes its last token.
  const auto colours = [](TVXFountain& kind, std::string_view row, const std::string& next,
                          const TRowAttributeData& state) {
    // One mark for each byte of the row. Blanks keep the '-', so it does not matter which token
    // they are counted to.
    std::string result(row.size(), '-');
    const std::string text = std::string(row) + next;
    const auto parser = kind.CreateParser();
    parser->NewData(text.c_str(), state);
    // Tokens that start in the appended next row are not counted. One that starts in this row and
    // runs into the next is cut at the row's end below.
    while (parser->NextToken() != tokEof && parser->SourcePos() < static_cast<int>(row.size())) {
      const auto isColour = [colour = parser->TokenToFountainColor()](const auto& named) {
        return named.second == colour;
      };
      // For a token without colour the search ends at the end of NamedColors, so such bytes get a
      // number of their own, one past the last colour.
      const auto number = std::ranges::find_if(kind.NamedColors, isColour) - kind.NamedColors.begin();
      for (std::size_t at = parser->SourcePos(); at < row.size() && &text[at] < parser->tokenEnd; ++at)
        if (text[at] != ' ') result[at] = static_cast<char>('0' + number);
    }
    return result;
  };
  for (const auto& [extension, line] : std::vector<std::pair<const char*, const char*>>{
           {".cpp", R"(return "a\"表\\" + 'x' * 0x1Ful; /* b            int */ class1 /* c return if */ int)"},
           {".cpp", R"(f("a            b", "\"", "//", "\\\\"); Class class)"},
           {".cpp", R"(f("aaaaaaaaaaaaaa\"bbbbbbbbbbbbbbbbbbbbb\"cccccccccc表\\", int);)"},
           {".java", R"(@Override public int f() { return 'a'; })"},
           {".js", R"(const a = b.replace(/["'\/]/g, `'${c}`) + "x"; // d const)"},
           {".py", R"(def f(a): """doc          def""" 'a\'b' 10 # x def)"}}) {
    auto& kind = dynamic_cast<TVXFountain&>(*props.FountainByExt(extension));
    const std::string text = FromUtf8(line), whole = colours(kind, text, "", {});
    // Every width is shorter than the text, so there are at least two rows. Nine bytes are also
    // more than the longest character has, which keeps the cutting below moving forward.
    for (std::size_t width = 9; width < text.size(); ++width) {
      TRowAttributeStringList rows;
      for (std::size_t at = 0, end; at < text.size(); at = end) {
        // Moves a cut that would split a character back to its start: with a pair on bytes 8 and
        // 9, a width of 9 cuts at 8.
        end = CharacterStart(text, std::min(at + width, text.size()));
        // The last part ends like a real line and the others are marked as wrapped, which tells
        // the parser that the line goes on.
        rows.Add(text.substr(at, end - at), end == text.size() ? raCrlf : raWrapped);
      }
      std::string wrapped;
      const auto parser = kind.CreateParser();
      TRowAttributeData state;
      for (int row = 0; row < rows.GetCount(); ++row) {
        state.Rows = rows.GetRows(row);
        const bool isLast = row + 1 == rows.GetCount();
        // The next row is passed along so that a word cut in two is seen whole, and its first half
        // gets the colour of the complete word.
        wrapped += colours(kind, rows.Get(row), isLast ? "" : std::string(rows.Get(row + 1)), state);
        parser->LastTokenBracket(row, rows, state);
        // Comes after LastTokenBracket, which still needs to see how the row before this one
        // ended. From here on this row is the previous one.
        state.PrevRows = state.Rows;
      }
      EXPECT_EQ(wrapped, whole) << width << " " << line;
    }
  }
}

// Nothing that a script does may cost the rest of a row, hang, or be told at every repaint.
TEST_F(FileKinds, Faulty) {
  QTemporaryDir folder;
  const std::string path = folder.path().toStdString() + "/";
  const auto write = [&](const char* name, const char* script) {
    QFile file(QString::fromStdString(path + name));
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write(script);
  };
  // The nonsense stands in the fourth line of the script, which is where the message must point.
  write("broken.qzm", "unit Broken;\n@global\nENTRY:\n{ nonsense }\n");
  // Each first letter leads to a different fault: a never moves on, b has no procedure, c ends in
  // a runtime error, d jumps far out of the row both ways, and e never returns.
  write("odd.qzm", R"(unit Odd;
dllimport("") reserved AddSourceFileExt(ext as str) as int;
dllimport("") reserved SetMethod(first as chr, label as str);
dllimport("") reserved SetCurrentToken(kind as chr);
dllimport("") reserved AddCurrentPos(count as int);
dllimport("") reserved GetOffsetChar(offset as int) as chr;
dllimport("") reserved SetCurrentDrawColor(color as int);
@global
ENTRY: { AddSourceFileExt(".odd"); return; }
INIT_METHOD_TABLE: {
  SetMethod('a', "STAYS");
  SetMethod('b', "MISSING");
  SetMethod('c', "FAILS");
  SetMethod('d', "LEAVES");
  SetMethod('e', "ENDLESS");
  return;
}
STAYS: { SetCurrentToken('\0'); return; }
FAILS: { AddCurrentPos(1); SetCurrentDrawColor(12345); return; }
ENDLESS: { while (1) {} return; }
LEAVES: { AddCurrentPos(-1000); AddCurrentPos(1000000); if (GetOffsetChar(1) != '\0') SetCurrentToken('\0'); return; }
)");
  // One broken script makes Load return false, but the other one is loaded all the same and can
  // colour rows below.
  EXPECT_FALSE(Load({path}));
  EXPECT_THAT(messages, testing::Contains(testing::HasSubstr("broken.qzm(4)")));
  messages.clear();
  for (int repaint = 0; repaint < 3; ++repaint) {
    // A procedure that stays put costs its own character, so ab1 falls into a and b1. The other
    // faults leave their words whole, and the f at the end shows that the row is read to its end.
    EXPECT_EQ(Coloured(".odd", "e ab1 b2 ccc d f"), "e a b1 b2 ccc d f");
    QCoreApplication::processEvents();
  }
  using testing::HasSubstr;
  // Five lines from three repaints, so none is told twice. The missing label comes first, although
  // e stands first in the row. The endless procedure and the failing one take two lines each, the
  // second with the label's name.
  EXPECT_THAT(messages, testing::ElementsAre(testing::EndsWith("ラベル `MISSING' が見つからない。"),
                                             HasSubstr("ラベルの処理が終わらない。"), HasSubstr("ENDLESS"),
                                             HasSubstr("実行時エラー"), HasSubstr("FAILS")));
  // Loaded anew, they take the place of what there was.
  write("broken.qzm", "unit Broken;\n");
  EXPECT_TRUE(Load({path}));
  // The new broken.qzm registers no extension, so the one kind is .odd. A second would mean that
  // loading again had added to the old kinds.
  EXPECT_EQ(EnumerateFountains(props).size(), 1);
}

}  // namespace vexlor
