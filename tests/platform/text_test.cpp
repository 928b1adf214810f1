/*
 * Checks the editor's inner text form, which is code page 932 with spare byte pairs lent to
 * characters that the code page lacks. Unicode, UTF-8, Shift JIS files and the stored form are
 * each converted to it and back, and the results compared. Lent pairs are state that the whole
 * process shares, so tests that use up many of them, or need a certain one, run their work in a
 * child process and hand back just a yes or no.
 */
#include "platform/text.h"

#include <gtest/gtest.h>

#include <thread>

namespace vexlor {

namespace {

std::string Utf8(char32_t character) {
  return QString::fromUcs4(&character, 1).toStdString();
}

// The work happens in a process of its own, since borrowed pairs are never given back.
void ExpectInOwnProcess(const std::function<bool()>& work) {
  // The child reports through its exit code alone, 0 for true, so work must return its verdict:
  // what it changes in captured variables is lost with the child. _exit skips the exit handlers
  // and static destructors that belong to the parent.
  EXPECT_EXIT(_exit(work() ? 0 : 1), testing::ExitedWithCode(0), ".*");
}

}  // namespace

TEST(Text, EveryByteAndPairReturnsAsItself) {
  std::string text, doubled;
  // Starts at 0, so the text has a null byte in it and the conversions must go by its size.
  for (int lead = 0; lead < 256; ++lead) {
    if (!IsLeadByte(lead)) {
      text += static_cast<char>(lead);
      continue;
    }
    if (IsHalf(lead)) continue;  // kept aside for long characters
    for (int trail = 0; trail < 256; ++trail)
      // These rows repeat characters that other pairs stand for.
      if (IsTrailByte(trail) && (lead < 0xED || lead > 0xEE) && lead != 0x87 && lead < 0xFA)
        text += {static_cast<char>(lead), static_cast<char>(trail)};
  }
  ExpectInOwnProcess([&] { return FromUnicode(ToUnicode(text)) == text && FromUtf8(ToUtf8(text)) == text; });
}

TEST(Text, KnownCharacters) {
  const struct {
    const char16_t* unicode;
    const char* bytes;
  } cases[] = {{u"日本語", "\x93\xfa\x96\x7b\x8c\xea"},
               {u"ｱﾟ", "\xb1\xdf"},
               {u"～－∥￢", "\x81\x60\x81\x7c\x81\x61\x81\xca"},
               {u"髙﨑纊", "\xfb\xfc\xfa\xb1\xfa\x5c"},
               {u"Ⅰⅰ∵№㈱", "\x87\x54\xfa\x40\x81\xe6\x87\x82\x87\x8a"},
               {u"\u0080\uF8F0\uF8F3", "\x80\xa0\xff"}};
  for (const auto& item : cases) {
    EXPECT_EQ(FromUnicode(item.unicode), item.bytes);
    EXPECT_EQ(ToUnicode(item.bytes), item.unicode);
  }
  // Doubled characters read alike and are written as the usual pair.
  EXPECT_EQ(ToUnicode("\xed\x40\xee\xef\xfa\x4a"), u"纊ⅰⅠ");
}

TEST(Text, CharactersBeyondTheCodePageSurvive) {
  for (QString text : {u"é café"_s, u"😀👨‍👩‍👧"_s, u"한국어 简体"_s, u"〜～ ¥\\ —― −－"_s,
                       u"\u00A0\u0085\uFEFF\u200B"_s, u"\U0010FFFF\U00108140\U00108540\uFFFF"_s}) {
    std::string inner = FromUnicode(text);
    EXPECT_EQ(ToUnicode(inner), text);
    EXPECT_EQ(FromUtf8(text.toStdString()), inner);
    EXPECT_EQ(ToUtf8(inner), text.toStdString());
    // Whatever begins with a lead byte must be a pair here, since so few characters have no need
    // of the four-byte form.
    for (size_t at = 0; at < inner.size(); at += CharacterLength(inner, at))
      EXPECT_TRUE(CharacterLength(inner, at) == 2 || !IsLeadByte(inner[at]));
  }
  EXPECT_EQ(FromUnicode(u"é").size(), 2u);
  // A character keeps the pair that it was lent first.
  EXPECT_EQ(FromUnicode(u"😀"), FromUnicode(u"😀"));
}

TEST(Text, InvalidUtf8ReturnsByteForByte) {
  // Among these are sequences that are cut short, the overlong \xc0\x80, surrogates written as
  // three bytes each, and \xf4\x90\x80\x80, which would be U+110000. One literal is split in two
  // because the letter a would otherwise count as a further digit of \x81.
  for (std::string bytes :
       {"\x80", "a\xff\xfe", "\xe3\x81",
        "\xe3\x81"
        "a",
        "\xc0\x80", "\xed\xa0\xbd\xed\xb8\x80", "\xf4\x90\x80\x80", "\xe0\x80\x80", "caf\xe9.txt", "\xf0\x9f\x98"})
    EXPECT_EQ(ToUtf8(FromUtf8(bytes)), bytes);
  std::string noise;
  // A fixed start makes the noise the same at every run, and the unsigned product wraps without
  // harm. Bits 16 to 23 are taken since the low bits of such a generator repeat soon.
  for (uint32_t random = 1; noise.size() < 300000; random = random * 1103515245 + 12345)
    noise += static_cast<char>(random >> 16);
  ExpectInOwnProcess([&] { return ToUtf8(FromUtf8(noise)) == noise; });
}

TEST(Text, LoneSurrogatesReturn) {
  // None of these forms a proper couple: a high half before a letter, two low halves in a row, and
  // a high half at the end.
  const char16_t units[] = {0xD83D, u'a', 0xDE00, 0xDC80, u'b', 0xD800};
  QString text(reinterpret_cast<const QChar*>(units), std::size(units));
  EXPECT_EQ(ToUnicode(FromUnicode(text)), text);
}

TEST(Text, ShiftJisFilesKeepTheirUnassignedPairs) {
  // 8540 and FCFC are unassigned; 81 before a line end is no character, nor is a last 93.
  for (std::string file :
       {"\x93\xfa\x85\x40\xfc\xfc", "\x81\r\n\x87\x40", "a\x93", "\x80\xa0\xfd\xff", "\xf0\x40\xf4\x40\xf7\x41"}) {
    bool lost = false;
    EXPECT_EQ(ToShiftJis(FromShiftJis(file), &lost), file);
    EXPECT_FALSE(lost);
  }
  // The private use area maps in order: leads F0 to F9 with 188 trail bytes each make 1880 (0x758)
  // characters, so the last pair, F9FC, is U+E757.
  EXPECT_EQ(ToUnicode(FromShiftJis("\xf0\x40\xf9\xfc")), u"\uE000\uE757");
  ExpectInOwnProcess([] {
    // The pair that the file uses already stands for another character.
    std::string taken = FromUnicode(u"é");
    // The inner form must differ from the file's bytes here, or the file's unassigned pair would
    // turn into é. Writing has to restore the file's own bytes all the same.
    std::string inner = FromShiftJis(taken);
    bool lost = false;
    return inner != taken && ToShiftJis(inner, &lost) == taken && !lost && ToUnicode(taken) == u"é";
  });
}

TEST(Text, ShiftJisTellsWhatItCannotHold) {
  bool lost = false;
  EXPECT_EQ(ToShiftJis(FromUnicode(u"日本"), &lost), "\x93\xfa\x96\x7b");
  EXPECT_FALSE(lost);
  // The same signs under the names that input methods give them.
  EXPECT_EQ(ToShiftJis(FromUnicode(u"—〜‖−¢£¬"), &lost), FromUnicode(u"―～∥－￠￡￢"));
  EXPECT_FALSE(lost);
  // The emoji costs one question mark, though it is two units in UTF-16.
  EXPECT_EQ(ToShiftJis(FromUnicode(u"a😀é日"), &lost), "a??\x93\xfa");
  EXPECT_TRUE(lost);
}

TEST(Text, StoredFormIsPlainCodePage932) {
  std::string text = FromUnicode(u"é=😀 〓{E9} 〓{x} 〓");
  // A character outside the code page is stored as 〓 with its hexadecimal code in braces. A 〓 that
  // happens to stand before such braces must be escaped by its own code, 3013, or 〓{E9} would be
  // read back as é. Before {x} or a blank it needs no escape.
  EXPECT_EQ(ToStored(text), FromUnicode(u"〓{E9}=〓{1F600} 〓{3013}{E9} 〓{x} 〓"));
  EXPECT_EQ(FromStored(ToStored(text)), text);
  // Stored texts that are no valid escape stay as they are: an open brace, missing digits, or
  // 110000, which is beyond Unicode.
  for (std::string odd :
       {"\x85\x40", "\xf0\x40\xf4\x40\xf7\x40", "a\x93", "\x81\xac{", "\x81\xac{E9", "\x81\xac{110000}"})
    EXPECT_EQ(ToStored(FromStored(odd)), odd);
}

// Every character of Unicode at once, and then many code points that are none.
TEST(Text, NeverRunsOut) {
  ExpectInOwnProcess([] {
    // Asks for 11172 Hangul syllables first, to use up pairs before the letter ÿ asks for one.
    for (char16_t hangul = 0xAC00; hangul < 0xD7A4; ++hangul) FromUnicode(QStringView(&hangul, 1));
    if (FromUnicode(u"ÿ").size() != 2) return false;  // letters have pairs of their own
    // Taken before the flood, to be compared after it: neither may change when pairs run short.
    const std::string accent = FromUnicode(u"é"), shiftJis = "\x85\x40\xf0\x40\xf4\x40\xf7\x40\xfc\xfc";
    // Indexed by code point. Slots of characters that are skipped stay empty.
    std::vector<std::string> inner(0x110000);
    size_t longest = 0;
    for (bool assigned : {true, false})
      for (char32_t character = 1; character < inner.size(); ++character) {
        const QChar::Category kind = QChar::category(character);
        const bool other = kind == QChar::Other_NotAssigned || kind == QChar::Other_PrivateUse;
        // The first pass takes assigned characters, the second the unassigned and private ones,
        // and of those every seventh: U+E000 (57344) is divisible by 7 and taken, U+E001 is not.
        // Surrogates are left out of both.
        if (other == assigned || kind == QChar::Other_Surrogate || (other && character % 7)) continue;
        inner[character] = FromUtf8(Utf8(character));
        if (assigned) longest = std::max(longest, inner[character].size());
      }
    if (longest != 4 || FromUnicode(u"é") != accent || ToShiftJis(FromShiftJis(shiftJis)) != shiftJis) return false;

    std::string all;
    for (char32_t character = 1; character < inner.size(); ++character) {
      const std::string& bytes = inner[character];
      all += bytes;
      if (character % 16 || bytes.empty()) continue;
      // The same bytes on both sides try to mislead the search for a character's start. With four
      // bytes, positions 4 to 7 must all lead back to 4.
      const std::string thrice = bytes + bytes + bytes;
      for (size_t byte = 0; byte < bytes.size(); ++byte)
        if (CharacterStart(thrice, bytes.size() + byte) != bytes.size()) return false;
      if (CharacterLength(thrice, bytes.size()) != bytes.size()) return false;
    }
    // Sorting gives up the order by code point, so all had to be collected before. The empty slots
    // come first and are cut off, and then two equal neighbours would mean two characters sharing
    // the same bytes.
    std::sort(inner.begin(), inner.end());
    inner.erase(inner.begin(), std::upper_bound(inner.begin(), inner.end(), ""));
    return std::adjacent_find(inner.begin(), inner.end()) == inner.end() && FromUtf8(ToUtf8(all)) == all &&
           FromUnicode(ToUnicode(all)) == all && FromStored(ToStored(all)) == all;
  });
}

TEST(Text, ThreadsAgreeOnPairs) {
  std::vector<std::string> results(4);
  std::vector<std::thread> threads;
  for (std::string& result : results)
    threads.emplace_back([&result] {
      // Thai letters are not in the code page, so the four threads compete to have pairs lent for
      // them. Each thread writes to its own string, and the strings are compared after the joins.
      for (char32_t character = 0x0E01; character < 0x0E30; ++character) result += FromUtf8(Utf8(character));
    });
  for (std::thread& thread : threads) thread.join();
  for (const std::string& result : results) EXPECT_EQ(result, results[0]);
}

TEST(Text, LetterCase) {
  std::string text = FromUnicode(u"aZ ａЯяωⅹ㍉ボ");
  EXPECT_EQ(ToUnicode(AnsiUpperCase(text)), u"AZ ＡЯЯΩⅩ㍉ボ");
  EXPECT_EQ(ToUnicode(AnsiLowerCase(text)), u"az ａяяωⅹ㍉ボ");
  // Changes the plain letters alone: the full-width ａ, the Cyrillic я and the Greek ω stay small.
  EXPECT_EQ(ToUnicode(UpperAscii(text)), u"AZ ａЯяωⅹ㍉ボ");
  EXPECT_EQ(AnsiLowerCase(AnsiUpperCase(FromUnicode(u"ａｚαωанмоюяⅰⅹ"))), FromUnicode(u"ａｚαωанмоюяⅰⅹ"));
}

}  // namespace vexlor
