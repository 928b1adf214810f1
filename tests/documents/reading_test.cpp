#include "documents/file_text.h"
#include "editor/row_store.h"
#include "foundation/text_converter.h"
#include "platform/text.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

namespace vexlor {
namespace {

using namespace JConvert;

std::string Joined(const RowStore& rows) {
  std::string text;
  for (int row = 0; row < rows.Count(); ++row) {
    text += rows.Text(row);
    if (rows.Attribute(row) == raCrlf) text += "\r\n";
  }
  return text;
}

// Texts of several pieces, whose code shows early, late, nowhere or in a broken character, with lines longer than a
// piece and with runs of line ends over the end of one.
TEST(Reading, InPiecesGivesWhatTheWholeGives) {
  enum Kind { Small, Japanese, LateJapanese, LateOthers, LongLines, EmptyLines, MixedEnds, Broken, kinds };
  const std::string japanese = FromUnicode(u"起動 設定ｱｲｳ "), others = FromUnicode(u"é😀한〜 ");
  std::minstd_rand random;
  constexpr size_t piece = 1 << 13;
  QTemporaryDir folder;
  const std::string name = folder.path().toStdString() + "/a.txt";
  for (uint8_t code : {JCI_SJIS, JCI_EUC, JCI_JIS, JCI_UTF8, JCI_UTF16LE, JCI_UTF16BE})
    for (uint8_t lineBreak : {JRI_CRLF, JRI_CR, JRI_LF})
      for (int kind = 0; kind < kinds; ++kind) {
        if (code == JCI_UTF16BE && lineBreak != JRI_LF) continue;  // the same as the other way round
        const size_t size = kind == Small ? 100 : 4 * piece;
        std::string text;
        while (text.size() < size) {
          const bool late = text.size() > size * 2 / 3;
          if (kind == Japanese || (kind == LateJapanese && late)) text += japanese;
          if (kind == LateOthers && late) text += others;
          text.append(random() % (kind == LongLines ? 3 * piece : 90), 'a');
          for (unsigned ends = kind == EmptyLines ? random() % 60 : 1; ends; --ends) text += "\r\n";
        }
        std::string file = InnerToFile(text, JRPair(code, lineBreak));
        if (kind == Broken) file.insert(file.size() * 3 / 4, code == JCI_UTF8 ? "\xE3\x81" : "\x85");
        if (kind == MixedEnds) file.insert(2 * piece - 1, "\n\n\r\n").append("\n\r\n\n");
        if (kind == LateJapanese && code == JCI_UTF8) file.insert(0, BOMText(bomUtf8));
        std::ofstream(name, std::ios::binary) << file;

        SCOPED_TRACE(testing::Message() << "code " << +code << " line end " << +lineBreak << " kind " << kind);
        TTextConverter whole, pieces;
        whole.Recognize("", file);
        const RowStore rows = ReadText(name, "", pieces, piece);
        if (!whole.WasBinary) pieces.LastControlCode = whole.LastControlCode;  // told of binary files only
        EXPECT_EQ(pieces, whole);
        if (whole.WasBinary) continue;
        EXPECT_TRUE(Joined(rows) == whole.ToInternal(file));
      }
}

}  // namespace
}  // namespace vexlor
