#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/byte_cursor.h"

namespace vexlor {
class FileReader;
}

namespace vexlor::JConvert {

// The character codes and line ends of files, by the numbers that settings, plug-ins and scripts know.
enum CharCode : uint8_t {
  JCI_BINARY,
  JCI_ASCII,
  JCI_JIS,
  JCI_OLDJIS,  // JIS whose last shift to kanji was ESC $ @
  JCI_EUC,
  JCI_SJIS,
  JCI_SJIS_EUC,  // one of the two, undecided
  JCI_UTF8 = 8,
  JCI_UTF16LE,
  JCI_UTF16BE
};
constexpr bool IsCharCode(int number) {
  return number >= JCI_BINARY && number <= JCI_UTF16BE && number != JCI_SJIS_EUC + 1;
}
constexpr bool IsJis(int code) {
  return code == JCI_JIS || code == JCI_OLDJIS;
}
enum LineBreak : uint8_t { JRI_NONE, JRI_CRLF, JRI_CR, JRI_LF };
enum ByteOrderMark { bomNone, bomUtf8, bomUtf16LE, bomUtf16BE };

// A code and a line end travel as one number, the code in its low byte.
constexpr uint16_t JRPair(int code, int lineBreak) {
  return lineBreak << 8 | code;
}
constexpr uint8_t CodeOf(uint16_t pair) {
  return pair & 0xFF;
}
constexpr uint8_t BreakOf(uint16_t pair) {
  return pair >> 8;
}
constexpr uint16_t innerCodes = JRPair(JCI_SJIS, JRI_CRLF);

// What detection takes as text, as the project's options say: whether UTF-16 is considered, and which control codes
// may stand in a text (bit n for code n; the tab always may), among them the form feed of licences and old sources.
inline constexpr uint32_t defaultReadableControls =
    1 << 0x05 | 1 << 0x07 | 1 << 0x08 | 1 << 0x0B | 1 << 0x0C | 1 << 0x1A | 1 << 0x1B;
inline std::atomic<bool> IncludeUTF16 = true;
inline std::atomic<uint32_t> ReadableControls = defaultReadableControls;
uint32_t HexListToCodeSet(std::string_view text);  // "05,07,1B"
std::string CodeSetToHexList(uint32_t codes);

// Finds the code of the bytes and their last line end; code 0 means that they are no text, because of the control
// code in `rejected` (255 when it is something else). A text with a few broken characters still counts as one.
// `quick` stops as soon as one candidate is left; `settleLines` then reads on until it has seen two lines.
uint16_t DetectTextCodes(std::string_view bytes, uint8_t* rejected = nullptr, bool quick = false,
                         bool settleLines = true);

// The part of a long file that tells its code: the first one from `at` on with characters that aren't ASCII, else the
// last one. Then `at` is the place behind it.
std::string ReadTellingPart(const FileReader& file, int64_t& at);

// What one piece of a text tells of its code. Pieces end with a line; they may be looked at on any thread.
struct CodeFindings {
  size_t size = 0;
  uint16_t possible = 0;  // bit n: the piece is valid in code n
  uint8_t jis = 0;        // the kind of JIS, 0 for any
  uint8_t lineBreak = JRI_NONE;
  bool eightBit = false;
  bool escapes = false;
  size_t zeros[2] = {};  // at even and at odd places
  size_t common = 0;     // of the units of UTF-16: those that nearly every text has
  bool isUtf8WithZeros = false;
};
// `utf16` is its code when it is known to be UTF-16, else 0.
CodeFindings FindCodes(std::string_view piece, uint8_t utf16 = 0);
// The code that all pieces have in common, as above; 0 when only DetectTextCodes can tell.
uint16_t DetectTextCodes(const std::vector<CodeFindings>& pieces);
// The kind of UTF-16 that pieces without a common code hold by their zero bytes, or 0. Read as that they show whether
// it is one.
uint8_t DetectUtf16(const std::vector<CodeFindings>& pieces);
bool ReadsAsUtf16(const std::vector<CodeFindings>& before, const std::vector<CodeFindings>& asUtf16);

uint16_t CheckJRCode(uint8_t* rejected, bool quick, bool settleLines, StreamByteArray input);
uint8_t CheckJCode(bool quick, StreamByteArray input);
uint8_t CheckRCode(bool quick, StreamByteArray input);
ByteOrderMark CheckBOM(std::string_view bytes);
ByteOrderMark CheckBOM(StreamByteArray input);

// Whether the program's text holds a control code by which its file would count as binary.
bool HasBinaryControl(std::string_view text);

// Whether the bytes are neither ASCII nor Shift-JIS.
bool IsBinary(std::string_view bytes, uint8_t* rejected = nullptr);
bool IsBinary(uint8_t* rejected, StreamByteArray input);

// The bytes of a file as the program's text with CR LF line ends, and back. CR LF, CR and LF each end one line; a
// byte-order mark at the start is left out. `lost` becomes true when the file's code lacks a character, in whose
// place stands "?", or a full-width katakana. `lineEnds` gets the kind of each line's end, a byte each.
std::string FileToInner(std::string_view bytes, uint8_t code, std::string* lineEnds = nullptr);
// The same for a piece of a file, from the start of a line to the end of one.
std::string PieceToInner(std::string_view bytes, uint8_t code, std::string* lineEnds = nullptr);
// Bytes that are no character stay what they are; those from a file in another code, `strayCode`, would be part of some
// character here and count as lost.
std::string InnerToFile(std::string_view text, uint16_t pair, bool* lost = nullptr, uint8_t strayCode = JCI_BINARY,
                        uint8_t jisForm = 0);

// What a file in JIS has otherwise than is usual, to be written so again: the older sequences that begin kanji and
// Latin letters, and half-width katakana, behind a sequence of their own or as bytes above 7F.
enum JisForm : uint8_t { jisOldKanji = 1, jisRoman = 2, jisKana = 4, jisKanaBytes = 8 };
uint8_t FindJisForm(std::string_view bytes);

// Conversions between any two codes. Here code 5 is the program's text. Line ends stay when the input's are named as
// 0 or like the output's, else all kinds of them turn into the output's. Unknown codes raise EConvertError.
std::string StrictConvertJRCodeText(std::string_view text, uint16_t outPair, uint16_t inPair, bool* lost = nullptr);
std::string AdjustKanjiCodesText(std::string_view text, uint8_t outCode, uint16_t inPair, bool* lost = nullptr);
std::string AdjustLineBreaksText(std::string_view text, uint8_t outBreak, uint16_t inPair);
// One line in its own code, without or with its line end.
std::string ReadLineText(bool includeBreak, uint16_t pair, StreamByteArray input);

// The same from the input's position to its end, behind the output's position. Those without "Strict" find out the
// input's code and line end themselves.
void StrictConvertJCode(uint8_t outCode, uint16_t inPair, StreamByteArray output, StreamByteArray input);
void ConvertJCode(uint8_t outCode, bool quick, StreamByteArray output, StreamByteArray input);
void StrictConvertRCode(uint8_t outBreak, uint16_t inPair, StreamByteArray output, StreamByteArray input);
void ConvertRCode(uint8_t outBreak, bool quick, StreamByteArray output, StreamByteArray input);
void StrictConvertJRCode(uint16_t outPair, uint16_t inPair, StreamByteArray output, StreamByteArray input);
void ConvertJRCode(bool quick, uint16_t outPair, StreamByteArray output, StreamByteArray input);
void ReadLine(bool includeBreak, uint16_t pair, StreamByteArray output, StreamByteArray input);
std::string_view BOMText(ByteOrderMark mark);
std::string_view BreakText(uint8_t lineBreak);
void WriteBOM(ByteOrderMark mark, StreamByteArray output);

}  // namespace vexlor::JConvert
