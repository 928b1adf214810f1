/*
 * Checks how the code and line end of a text are recognised, how text is converted between file
 * codes and the inner form, and how TTextConverter combines both with the user's settings. The
 * inner form is Shift-JIS with CR LF, as FromUnicode yields it, but it also carries characters and
 * stray bytes that Shift-JIS lacks. Detection gives a pair of code and line end; FileToInner and
 * InnerToFile convert with it, the latter reporting through a flag what the file code cannot hold.
 * A converter keeps state: Recognize or SetCodes has to come before TakeBOM, ToInternal or
 * FromInternal.
 */
#include "foundation/character_codes.h"

#include <gtest/gtest.h>

#include "foundation/settings_store.h"
#include "foundation/text_converter.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

using namespace JConvert;
using namespace std::string_literals;

namespace {

// The target pair comes before the source pair. JRI_NONE on both sides leaves line ends alone.
std::string Units(QStringView text, uint8_t code) {
  return StrictConvertJRCodeText(FromUnicode(text), JRPair(code, JRI_NONE), JRPair(JCI_SJIS, JRI_NONE));
}

}  // namespace

TEST(CodeDetection, FindsCodeAndLineEnd) {
  std::string japanese = FromUnicode(u"/* 日本語の説明。 */\r\nint をん;\r\n");
  auto in = [&](uint8_t code, uint8_t lineBreak) {
    return StrictConvertJRCodeText(japanese, JRPair(code, lineBreak), innerCodes);
  };
  // The last line end decides, so "a\r\nb\nc" is LF, but in "a\r\n\n" the LF directly behind a CR
  // LF does not count. The bytes b1 b2 b3 b4 are four half-width katakana in Shift-JIS or two
  // kanji in EUC, so the answer stays open; with a space after b3 the EUC pair breaks and only
  // Shift-JIS is left.
  const struct {
    const char* what;
    // Samples with zero bytes need the s suffix, as a plain literal would end at the first zero.
    // Some literals are split because a hex escape would swallow a following letter such as a.
    std::string bytes;
    int code, lineBreak;
  } cases[] = {
      {"nothing", "", JCI_ASCII, JRI_NONE},
      {"no line end", "abc", JCI_ASCII, JRI_NONE},
      {"CR LF", "abc\r\n", JCI_ASCII, JRI_CRLF},
      {"LF", "abc\ndef\n", JCI_ASCII, JRI_LF},
      {"CR", "abc\rdef", JCI_ASCII, JRI_CR},
      {"the last line end counts", "a\r\nb\nc", JCI_ASCII, JRI_LF},
      {"an empty LF line after CR LF", "a\r\n\n", JCI_ASCII, JRI_CRLF},
      {"an empty CR LF line after LF", "a\n\r\nb", JCI_ASCII, JRI_CRLF},
      {"Shift-JIS", japanese, JCI_SJIS, JRI_CRLF},
      {"Shift-JIS in one line without end", FromUnicode(u"日本語"), JCI_SJIS, JRI_NONE},
      {"Shift-JIS with a maker's kanji", FromUnicode(u"髙橋\n"), JCI_SJIS, JRI_LF},
      {"half-width katakana", "\xb1\xb2\xb3 \xb4\r\n", JCI_SJIS, JRI_CRLF},
      {"Shift-JIS or EUC", "\xb1\xb2\xb3\xb4\r\n", JCI_SJIS_EUC, JRI_CRLF},
      {"EUC", in(JCI_EUC, JRI_LF), JCI_EUC, JRI_LF},
      {"EUC with kana alone", "\xa5\xc6\xa5\xb9\xa5\xc8\r\n", JCI_EUC, JRI_CRLF},
      {"EUC with a supplementary kanji", "\xc6\xfc\xcb\xdc\xb8\xec\n\x8f\xb0\xa1\n", JCI_EUC, JRI_LF},
      {"EUC with an accent, which is a kanji and a half-width letter in Shift-JIS", "caf\x8f\xab\xb1\n", JCI_EUC,
       JRI_LF},
      {"EUC with a sign and kanji", "\x8f\xa2\xed 2003 \xbb\xb3\xc5\xc4\n", JCI_EUC, JRI_LF},
      {"half-width katakana behind a kanji", FromUnicode(u"場ｶﾞｲ\n"), JCI_SJIS, JRI_LF},
      {"JIS", in(JCI_JIS, JRI_LF), JCI_JIS, JRI_LF},
      {"old JIS", "\x1b$@F|K\\\x1b(J\n", JCI_OLDJIS, JRI_LF},
      {"announced JIS", "\x1b&@\x1b$BF|K\\\x1b(B\n", JCI_JIS, JRI_LF},
      {"UTF-8", in(JCI_UTF8, JRI_CR), JCI_UTF8, JRI_CR},
      {"UTF-8 with a mark",
       "\xef\xbb\xbf"
       "a\n",
       JCI_UTF8, JRI_LF},
      {"UTF-8 with an emoji", "\xf0\x9f\x98\x80\n", JCI_UTF8, JRI_LF},
      {"UTF-16", in(JCI_UTF16LE, JRI_CRLF), JCI_UTF16LE, JRI_CRLF},
      {"UTF-16 big-endian without a mark", in(JCI_UTF16BE, JRI_LF), JCI_UTF16BE, JRI_LF},
      {"UTF-16 known by its mark alone", "\xff\xfe" + Units(u"あい", JCI_UTF16LE), JCI_UTF16LE, JRI_NONE},
      {"UTF-8 cut off inside a character", "\xe6\x97\xa5\xe6\x9c\xac\n\xe8\xaa", JCI_UTF8, JRI_LF},
      {"UTF-8 with a broken character", "\xe6\x97\n" + in(JCI_UTF8, JRI_LF), JCI_UTF8, JRI_LF},
      {"UTF-8 with a mark and a broken character that Shift-JIS could hold",
       "\xef\xbb\xbf"
       "A\xe3\x81\x94\x8a\xe3\x81\x86\n",
       JCI_UTF8, JRI_LF},
      {"Latin-1", "caf\xe9\n", JCI_UTF8, JRI_LF},
      {"a form feed", "abc\f\ndef\x1A", JCI_ASCII, JRI_LF},
      {"ASCII with a few zero bytes", "a text with a zero\0 byte\n"s, JCI_BINARY, JRI_NONE},
      {"not text", "abc\0\0\0\x01\0\n"s, JCI_BINARY, JRI_NONE},
      {"three letters and a zero byte", "foo\0"s, JCI_BINARY, JRI_NONE},
      {"a zero byte between letters", "a\0b"s, JCI_BINARY, JRI_NONE},
      {"a small PDF", "%PDF-1.4\n%\xE2\xE3\xCF\xD3\n1 0 obj <</Type /Catalog>> endobj\n\0\n%%EOF\n"s, JCI_BINARY,
       JRI_NONE},
      {"coloured output", "\x1b[31mred\x1b[0m\n", JCI_ASCII, JRI_LF},
      {"coloured output in UTF-8", "\x1b[31m日本\x1b[0m\n", JCI_UTF8, JRI_LF},
  };
  for (const auto& item : cases) EXPECT_EQ(DetectTextCodes(item.bytes), JRPair(item.code, item.lineBreak)) << item.what;
}

TEST(CodeDetection, TellsTheControlCode) {
  uint8_t rejected = 0;
  EXPECT_EQ(DetectTextCodes("abc\x02", &rejected), 0);
  EXPECT_EQ(rejected, 0x02);
  // The variable still holds 2 from the call before, so the 0 checked next was really written.
  EXPECT_TRUE(IsBinary("ab\0c"s, &rejected));
  EXPECT_EQ(rejected, 0);
  // A byte that is no control code is reported as 255, not as its own value.
  EXPECT_TRUE(IsBinary("ab\xfd", &rejected));
  EXPECT_EQ(rejected, 255);
  EXPECT_FALSE(IsBinary(FromUnicode(u"日本\t\r\n"), &rejected));

  // The empty item between the commas is skipped, as the list read back below shows. The set is
  // global, so it is put back before the test ends.
  ReadableControls = HexListToCodeSet("05,,1B");
  EXPECT_EQ(DetectTextCodes("abc\x1b[31m\n", &rejected), JRPair(JCI_ASCII, JRI_LF));
  EXPECT_EQ(CodeSetToHexList(ReadableControls), "05,1B");
  ReadableControls = defaultReadableControls;
  // 0x20 is the space, the first value behind the control codes, and is refused.
  EXPECT_THROW(HexListToCodeSet("20"), ERangeError);
}

TEST(CodeDetection, QuickSearchStopsAtOneCandidate) {
  // "を" leaves EUC alone; what comes later is not looked at, except for the line end.
  std::string euc = "\xa4\xf2\xa4\xf2 x\r\ny\r\n\x01";
  // The full search reads on to the final \x01 and rejects the text. The quick one has settled on
  // EUC by then, and its last argument decides whether the line end is still looked for.
  EXPECT_EQ(DetectTextCodes(euc), 0);
  EXPECT_EQ(DetectTextCodes(euc, nullptr, true, false), JRPair(JCI_EUC, JRI_NONE));
  EXPECT_EQ(DetectTextCodes(euc, nullptr, true, true), JRPair(JCI_EUC, JRI_CRLF));
}

// JIS output turns half-width kana into full-width ones and joins them with their voice marks: ｶﾞ
// becomes the single character %, between the escape sequences. ｱﾞ has no joined form, so its mark
// follows separately as !+.
TEST(CodeConversion, BytesOfEachCode) {
  const struct {
    const char16_t* text;
    uint8_t code;
    std::string bytes;
  } cases[] = {
      {u"テスト\r\n", JCI_JIS, "\x1b$B%F%9%H\x1b(B\r\n"},
      {u"ｶﾞ", JCI_JIS, "\x1b$B%,\x1b(B"},
      {u"ｳﾞﾊﾟｱﾞ", JCI_JIS, "\x1b$B%t%Q%\"!+\x1b(B"},
      {u"ｱ日", JCI_EUC, "\x8e\xb1\xc6\xfc"},
      {u"髙纊ⅰ￤", JCI_EUC, "\xfc\xe2\xf9\xa1\xfc\xf1\xfc\xfc"},
      {u"é日😀", JCI_UTF8, "\xc3\xa9\xe6\x97\xa5\xf0\x9f\x98\x80"},
      {u"A😀", JCI_UTF16LE, "A\0\x3d\xd8\x00\xde"s},
      {u"A😀", JCI_UTF16BE, "\0A\xd8\x3d\xde\x00"s},
  };
  for (const auto& item : cases) {
    EXPECT_EQ(AdjustKanjiCodesText(FromUnicode(item.text), item.code, innerCodes), item.bytes);
    // JIS is left out because its kana were widened and do not come back as they were.
    if (item.code != JCI_JIS) {
      EXPECT_EQ(ToUnicode(AdjustKanjiCodesText(item.bytes, JCI_SJIS, JRPair(item.code, JRI_CRLF))), item.text);
    }
  }
  EXPECT_EQ(ToUnicode(FileToInner("\x1b&@\x1b$@F|\x1b(I1\x1b(J\\", JCI_JIS)), u"日ｱ\\");
  // The mark at the start does not become part of the inner text.
  EXPECT_EQ(FileToInner("\xff\xfe"
                        "A\0\r\0\n\0"s,
                        JCI_UTF16LE),
            "A\r\n");
  // Byte order and line end change in one pass. The source has five bytes, so the B is half a unit
  // and is dropped.
  EXPECT_EQ(StrictConvertJRCodeText("A\0\n\0B"s, JRPair(JCI_UTF16BE, JRI_CRLF), JRPair(JCI_UTF16LE, JRI_LF)),
            "\0A\0\r\0\n"s);
  EXPECT_THROW(AdjustKanjiCodesText("a", 11, innerCodes), EConvertError);
}

TEST(CodeConversion, EveryFileReturnsAsItWas) {
  std::string everyEuc, everyByte;
  // Covers all 94 x 94 pairs, including those with no character assigned to them.
  for (int first = 0xA1; first <= 0xFE; ++first)
    for (int second = 0xA1; second <= 0xFE; ++second) everyEuc += {static_cast<char>(first), static_cast<char>(second)};
  // The space behind each high byte keeps it from pairing with the next one, so lead bytes stand
  // there broken.
  for (int byte = 0x80; byte < 0x100; ++byte) everyByte += {static_cast<char>(byte), ' '};
  const struct {
    uint8_t code;
    std::string bytes;
  } cases[] = {{JCI_EUC, everyEuc},
               {JCI_EUC, everyByte},
               {JCI_EUC, "\x8f\xb0\xa1\xa4"},
               {JCI_SJIS, everyByte},
               {JCI_SJIS, "\x85\x40\xef\xfc\x81"},
               {JCI_UTF8, everyByte},
               {JCI_JIS, "\x1b$B)!\x1b(B \x85\xa0"}};
  for (const auto& item : cases) {
    bool lost = false;
    // Broken and unassigned bytes must survive both ways, or saving an unchanged file would alter
    // it. The samples contain no line ends, so the CR LF asked for changes nothing.
    EXPECT_EQ(InnerToFile(FileToInner(item.bytes, item.code), JRPair(item.code, JRI_CRLF), &lost), item.bytes)
        << int{item.code};
    EXPECT_FALSE(lost);
  }
}

TEST(CodeConversion, TellsWhatTheFileCannotHold) {
  std::string text = FromUnicode(u"日é\uE000");
  for (uint8_t code : {JCI_EUC, JCI_JIS, JCI_SJIS}) {
    bool lost = false;
    // JIS gets the full-width ア, since widening a half-width one already counts as a loss, as the
    // end of this test shows.
    InnerToFile(FromUnicode(code == JCI_JIS ? u"日本ア髙〜" : u"日本ｱ髙〜"), JRPair(code, JRI_LF), &lost);
    EXPECT_FALSE(lost);
    std::string bytes = InnerToFile(text, JRPair(code, JRI_LF), &lost);
    EXPECT_TRUE(lost);
    EXPECT_NE(bytes.find('?'), bytes.npos);
  }
  bool lost = false;
  InnerToFile(FromUnicode(u"😀é"), JRPair(JCI_UTF16LE, JRI_LF), &lost);
  EXPECT_FALSE(lost);
  // Bytes that are no character, which no file in UTF-16 can hold.
  EXPECT_EQ(InnerToFile("a" + FromUtf8("\xFF"), JRPair(JCI_UTF16LE, JRI_LF), &lost), "a\0?\0"s);
  // Reading and clearing in one step makes the next check speak for its own call.
  EXPECT_TRUE(std::exchange(lost, false));
  // They would be the start of a kanji in another code, and half of a supplementary kanji is no kanji either.
  EXPECT_EQ(InnerToFile(FromUtf8("caf\xE9s"), JRPair(JCI_SJIS, JRI_LF), &lost, JCI_UTF8), "caf?s");
  EXPECT_TRUE(std::exchange(lost, false));
  // B0 A1 alone would be the EUC kanji 亜, so the 8F in front must not be split off.
  EXPECT_EQ(ToUtf8(FileToInner("\x8F\xB0\xA1", JCI_EUC)), "\x8F\xB0\xA1");
  // Two half-width characters come back as one full-width character, which is a loss although the
  // text reads the same.
  EXPECT_EQ(FileToInner(InnerToFile(FromUnicode(u"ｶﾞ"), JRPair(JCI_JIS, JRI_LF), &lost), JCI_JIS), FromUnicode(u"ガ"));
  EXPECT_TRUE(lost);
}

TEST(CodeConversion, LineEnds) {
  for (std::string_view mixed : {"a\r\nb\nc\rd\r\r\n\ne"}) {
    // CR LF, LF and lone CR each count as one line end. The run behind d is therefore three of
    // them: CR, CR LF and LF.
    EXPECT_EQ(FileToInner(mixed, JCI_SJIS), "a\r\nb\r\nc\r\nd\r\n\r\n\r\ne");
    EXPECT_EQ(FileToInner(mixed, JCI_UTF8), "a\r\nb\r\nc\r\nd\r\n\r\n\r\ne");
  }
  EXPECT_EQ(AdjustLineBreaksText("a\r\nb", JRI_LF, JRPair(JCI_ASCII, JRI_CRLF)), "a\nb");
  EXPECT_EQ(AdjustLineBreaksText("\n\n", JRI_CRLF, JRPair(JCI_UTF8, JRI_LF)), "\r\n\r\n");
  // With no line end given for the source, nothing is replaced.
  EXPECT_EQ(AdjustLineBreaksText("a\nb", JRI_CRLF, JRPair(JCI_UTF8, JRI_NONE)), "a\nb");

  TVectorStream stream;
  stream.GetMemory() = "ab\r\r\nc";
  StreamByteArray input(stream);
  // Only the full CR LF ends the line here, so the lone CR stays inside it. The first argument
  // keeps the line end in the result.
  EXPECT_EQ(ReadLineText(true, innerCodes, input), "ab\r\r\n");
  EXPECT_EQ(ReadLineText(true, innerCodes, input), "c");
  // The first two bytes form the single unit U+0D0A. They look like a line end to a search by
  // bytes but must not count as one.
  stream.GetMemory() = "\x0a\x0d\r\0\n\0B\0"s;
  // The memory was replaced under a stream that had already been read, so reading has to restart.
  stream.Seek(0, soBeginning);
  StreamByteArray wide(stream);
  EXPECT_EQ(ReadLineText(false, JRPair(JCI_UTF16LE, JRI_CRLF), wide), "\x0a\x0d");
  EXPECT_EQ(ReadLineText(false, JRPair(JCI_UTF16LE, JRI_CRLF), wide), "B\0"s);
}

TEST(CodeConversion, LargeTextsAreConvertedInPieces) {
  // Characters of one to four bytes and a two-byte line end repeat often enough to fall across the
  // borders between pieces.
  QString line = u"日本語 é 😀 text\r\n"_s, text;
  while (text.size() < 700000) text += line;
  std::string inner = FromUnicode(text);
  for (uint8_t code : {JCI_EUC, JCI_JIS, JCI_UTF8, JCI_UTF16LE, JCI_UTF16BE}) {
    bool lost = false;
    std::string bytes = InnerToFile(inner, JRPair(code, JRI_LF), &lost);
    // This relies on the numbering of the codes: EUC and JIS lie below JCI_UTF8, and neither can
    // take é and 😀 here.
    EXPECT_EQ(lost, code < JCI_UTF8);
    if (!lost) {
      EXPECT_EQ(FileToInner(bytes, code), inner);
    }
  }
}

TEST(TextConverter, CodeNames) {
  const struct {
    const char* name;
    // Plain numbers pin the values themselves, so renumbering the constants fails here. A missing
    // line end is read as CR LF, and an empty name as Shift-JIS with CR LF.
    uint16_t pair;
  } cases[] = {{"UTF-16 LF", JRPair(9, 3)}, {"UTF-16LE CRLF", JRPair(9, 1)}, {"", JRPair(5, 1)},
               {"EUC", JRPair(4, 1)},       {"ShiftJIS CR", JRPair(5, 2)},   {"UTF-8B LF", JRPair(8, 3)}};
  for (const auto& item : cases) EXPECT_EQ(TextToCharCode(item.name), item.pair) << item.name;
  EXPECT_EQ(CharCodeToText(false, JRPair(6, 1)), "CRLF");
  EXPECT_EQ(CharCodeToText(false, JRPair(5, 0)), "ShiftJIS");
  EXPECT_EQ(CharCodeToText(true, JRPair(8, 3)), "UTF-8B LF");
}

// Plain ASCII leaves the code open, so the default for new files fills it in, while a line end
// found in the file wins over the default one. With ForceLF, an LF file under a Shift-JIS default
// becomes EUC. A UTF-16 default cannot fit single bytes and gives UTF-8, and "a", having no line
// end, takes the default LF.
TEST(TextConverter, SettlesUndecidedCodes) {
  const struct {
    const char* newFile;
    bool forceLF;
    std::string bytes;
    uint16_t pair;
  } cases[] = {{"ShiftJIS CRLF", true, "a\n", JRPair(JCI_EUC, JRI_LF)},
               {"ShiftJIS CRLF", true, "a\r\n", JRPair(JCI_SJIS, JRI_CRLF)},
               {"ShiftJIS CRLF", false, "a\n", JRPair(JCI_SJIS, JRI_LF)},
               {"UTF-16 LF", true, "a", JRPair(JCI_UTF8, JRI_LF)},
               {"UTF-8 LF", true, "a\r\n", JRPair(JCI_UTF8, JRI_CRLF)}};
  for (const auto& item : cases) {
    TTextConverter converter;
    converter.SetDefaults(item.newFile, "", "");
    converter.ForceLF = item.forceLF;
    converter.Recognize("", item.bytes);
    EXPECT_EQ(converter.Codes(), item.pair) << item.newFile;
    EXPECT_FALSE(converter.WasBinary);
  }
}

TEST(TextConverter, FileReturnsWithItsMark) {
  for (const std::string& file : {"\xef\xbb\xbf\xe6\x97\xa5\n"s, "\xe6\x97\xa5\n"s,
                                  "\xff\xfe"
                                  "a\0\n\0"s,
                                  "\xfe\xff\0a\0\n"s, "\0a\0\n"s}) {
    // A converter remembers the codes and the mark of its file, so each file gets a new one.
    TTextConverter converter;
    converter.Recognize("", file);
    std::string text = converter.ToInternal(file);
    // The mark is not part of the converted text and has to be written in front of it by the
    // caller.
    EXPECT_EQ(std::string(converter.TakeBOM()) + converter.FromInternal(text), file);
  }
}

TEST(TextConverter, AMarkOfUtf16IsStrongerThanAName) {
  const std::string file =
      "\xff\xfe"
      "a\0\r\0\n\0"s;
  // Even a name chosen for another code must not make the converter read this file wrongly.
  for (const std::string& name : CharCodeNames()) {
    TTextConverter converter;
    converter.Recognize(name, file);
    EXPECT_EQ(converter.CharCode, JCI_UTF16LE) << name;
    EXPECT_EQ(converter.ToInternal(file), "a\r\n") << name;
  }
}

TEST(TextConverter, ReadsItsSettings) {
  TORVConfigFile options;
  TTextConverter converter;
  // Nothing is written yet, so these are the built-in defaults.
  converter.LoadSettings(*options.Top());
  EXPECT_TRUE(converter.ForceLF);
  EXPECT_EQ(JRPair(converter.NewFileCode, converter.NewFileLineBreak), JRPair(JCI_UTF8, JRI_LF));
  options.Top()->WriteString("RecognizeCharCodeNewFileDefault", "EUC CR");
  options.Top()->WriteString("RecognizeCharCodeUTF8WriteBOM", "AlwaysOn");
  options.Top()->WriteBool("RecognizeCharCodeForceLF", false);
  // Loading again into the same converter must replace the values of the first load.
  converter.LoadSettings(*options.Top());
  EXPECT_FALSE(converter.ForceLF);
  EXPECT_EQ(JRPair(converter.NewFileCode, converter.NewFileLineBreak), JRPair(JCI_EUC, JRI_CR));
  EXPECT_EQ(converter.UTF8BOMPolicy, AlwaysOn);
}

TEST(TextConverter, MarkPolicies) {
  auto mark = [](const char* code, const char* utf8, const char* utf16) {
    TTextConverter converter;
    converter.SetDefaults("", utf8, utf16);
    converter.SetCodes(TextToCharCode(code));
    return std::string(converter.TakeBOM());
  };
  // Of new files only UTF-16 has a mark, unless the settings say otherwise.
  EXPECT_EQ(mark("UTF-8", "", ""), "");
  EXPECT_EQ(mark("UTF-8", "AlwaysOn", ""), "\xef\xbb\xbf");
  EXPECT_EQ(mark("UTF-8", "OnButInherit", ""), "\xef\xbb\xbf");
  // An unknown word acts like the default, under which UTF-16 gets its mark.
  EXPECT_EQ(mark("UTF-16", "", "nonsense"), "\xff\xfe");
  EXPECT_EQ(mark("UTF-16", "", "AlwaysOff"), "");
  // Switching marks off does not reach big-endian UTF-16, which keeps its mark.
  EXPECT_EQ(mark("UTF-16BE", "", "AlwaysOff"), "\xfe\xff");
  EXPECT_EQ(mark("ShiftJIS", "AlwaysOn", "AlwaysOn"), "");
}

}  // namespace vexlor
