#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "foundation/character_codes.h"

namespace vexlor {

class TORVConfigElement;

// When a byte-order mark is written: never, always, or as the file had it. A new file gets one by OnButInherit.
enum TBOMPolicy : uint8_t { AlwaysOff, AlwaysOn, OffButInherit, OnButInherit };

// "ShiftJIS CRLF", as codes are named in settings, on the status line and by plug-ins and scripts.
std::string CharCodeToText(bool hasBOM, uint16_t pair);
uint16_t TextToCharCode(std::string_view name);
// The same for a file that begins so, 0 without a name. No text in another code begins with the mark of UTF-16.
uint16_t NamedCodes(std::string_view name, std::string_view start);
// All that the user can choose from.
std::vector<std::string> CharCodeNames();

// The character code of one text file: what it is, whether the file has a byte-order mark, and the rules for new
// files. It turns the file's bytes into the program's text and back.
class TTextConverter {
 public:
  bool operator==(const TTextConverter&) const = default;

  void LoadSettings(TORVConfigElement& options);
  void SetDefaults(std::string_view newFileName, std::string_view utf8Word, std::string_view utf16Word);

  // Takes the named code, or finds out the code when there is no name. The mark is always looked for.
  void Recognize(std::string_view name, std::string_view bytes);
  void Recognize(std::string_view name, StreamByteArray input);
  // The same once the code is known; the first bytes are enough, and the last one of a file of odd length.
  void Settle(uint16_t pair, std::string_view bytes, int16_t oddByte = -1);
  // Makes a usable code and line end of what was detected.
  void Update();

  // The file's bytes as the program's text. `lineEnds` as in JConvert::FileToInner.
  std::string ToInternal(std::string_view bytes, std::string* lineEnds = nullptr) const;
  // The program's text as the file's bytes, without the mark. `lost` becomes true when the file's code cannot hold
  // some character, in whose place stands "?": ask before saving that.
  std::string FromInternal(std::string_view text, bool* lost = nullptr) const;

  // Whether a file in this code differs from the program's text at all. Even when it does not, only ToInternal
  // and FromInternal take care of characters that Shift-JIS lacks.
  bool NeedsConversion() const;
  void ConvertToInternal(StreamByteArray output, StreamByteArray input) const;
  void ConvertFromInternal(StreamByteArray output, StreamByteArray input) const;
  void ConvertStringFromInternal(std::string& text) const;

  // The mark that the file gets by its policy, and remembers that it has it.
  std::string_view TakeBOM();
  void WriteBOM(StreamByteArray output);

  uint16_t Codes() const { return JConvert::JRPair(CharCode, LineBreak); }
  bool IsJis() const { return JConvert::IsJis(CharCode); }
  void SetCodes(uint16_t pair);
  // What tells how the text is written into its file, without the rules for new ones.
  auto OfFile() {
    return std::tie(CharCode, LineBreak, HasBOM, BOMChecked, BOMBeforeUtf16, StrayCode, JisForm, HalfUnit);
  }

  uint8_t NewFileCode = JConvert::JCI_UTF8;
  uint8_t NewFileLineBreak = JConvert::JRI_LF;
  uint8_t UTF8BOMPolicy = OffButInherit;
  uint8_t UTF16BOMPolicy = OnButInherit;
  uint8_t CharCode = JConvert::JCI_SJIS;
  uint8_t LineBreak = JConvert::JRI_CRLF;
  bool ForceEUC = false;  // an undecided code is EUC
  bool ForceLF = false;   // an undecided code with LF line ends is EUC
  bool HasBOM = false;
  bool BOMChecked = false;  // HasBOM is known
  // The two as they were before the text became UTF-16, to come back with the old code.
  std::pair<bool, bool> BOMBeforeUtf16{false, true};
  uint8_t StrayCode = JConvert::JCI_BINARY;  // that of the file from which bytes in the text come that are no character
  uint8_t JisForm = 0;                       // of a file in JIS, as JConvert::FindJisForm tells
  bool WasBinary = false;
  int16_t HalfUnit = -1;          // the byte behind the last whole unit of a UTF-16 file, which is written there again
  uint8_t LastControlCode = 255;  // what the last detection rejected, 255 for none
};

}  // namespace vexlor
