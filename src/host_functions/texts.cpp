// Texts, lists of texts and the clipboard. Scripts count bytes from 0, and -1 means that there is none.

#include <charconv>
#include <climits>
#include <cstdlib>

#include "documents/host.h"
#include "editor/clipboard.h"
#include "foundation/char_code_settings.h"
#include "foundation/character_codes.h"
#include "foundation/double_byte.h"
#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/file_texts.h"
#include "host_functions/number_texts.h"
#include "host_functions/program.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// Tabs, line breaks and all other control bytes count as blank. The comparison must be unsigned:
// as a signed char the lead byte 0x82 would be -126 and be trimmed away.
bool IsBlank(char c) {
  return static_cast<unsigned char>(c) <= ' ';
}

std::string TrimEnds(Text text, bool left, bool right) {
  while (left && !text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (right && !text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return std::string(text);
}

// A negative length counts as 0. Without that it would turn into a huge size and keep the whole
// text.
Text Cut(Text text, int32_t length) {
  return text.substr(0, std::max(length, 0));
}

// Byte by byte; with letters a to z as A to Z when `noCase`.
int32_t CompareBytes(Text a, Text b, bool noCase = false) {
  for (size_t i = 0; i < a.size() && i < b.size(); ++i) {
    // Bytes are compared unsigned, so those from 0x80 on come after all of ASCII.
    const unsigned char x = noCase ? UpperAscii(a[i]) : a[i], y = noCase ? UpperAscii(b[i]) : b[i];
    if (x != y) return x < y ? -1 : 1;
  }
  // When one text begins with the other, the shorter one comes first: "ab" against "abc" gives -1.
  return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

// Letter case doesn't count, but only equal names are the same file.
int32_t CompareFileNames(Text a, Text b) {
  // Names that differ in case alone become neighbours in a sorted list, and the second comparison
  // gives them a fixed order.
  const int order = CompareMBCSNoCase(a, b);
  return order ? order : CompareMBCS(a, b);
}

int32_t Position(size_t found) {
  return found == Text::npos ? -1 : static_cast<int32_t>(found);
}

// The first or last whole character that is this byte.
int32_t FindCharacter(Text text, char sought, bool last) {
  int32_t found = -1;
  // Even the last match is sought from the front, since a byte alone doesn't tell whether it is
  // the second half of a character. In Shift-JIS the pair 0x95 0x5C ends in the byte of a
  // backslash; the walk steps over both, so a search for a backslash doesn't stop there. With
  // `last` it goes on to the end, and each match replaces the one before.
  for (size_t at = 0; at < text.size() && (last || found < 0);) {
    const size_t length = CharacterLength(text, at);
    if (length == 1 && text[at] == sought) found = static_cast<int32_t>(at);
    at += length;
  }
  return found;
}

enum ByteType : int32_t { mbSingleByte, mbLeadByte, mbTrailByte };

ByteType TypeOfByte(Text text, int32_t index) {
  // An index outside the text is no error and counts as a single byte.
  if (index < 0 || static_cast<size_t>(index) >= text.size()) return mbSingleByte;
  // In "a" followed by one double-byte character, index 0 is a single byte, 1 a lead byte and 2 a
  // trail byte, because the character that holds index 2 starts at 1.
  const size_t start = CharacterStart(text, index);
  if (CharacterLength(text, start) == 1) return mbSingleByte;
  return start == static_cast<size_t>(index) ? mbLeadByte : mbTrailByte;
}

bool IsDelimiter(Text delimiters, Text text, int32_t index) {
  // The range is tested here too, because TypeOfByte answers mbSingleByte outside the text and
  // `text[index]` would then be read out of bounds.
  return index >= 0 && static_cast<size_t>(index) < text.size() && TypeOfByte(text, index) == mbSingleByte &&
         delimiters.find(text[index]) != Text::npos;
}

int32_t LastDelimiter(Text delimiters, Text text) {
  int32_t found = -1;
  for (size_t at = 0; at < text.size();) {
    const size_t length = CharacterLength(text, at);
    // Only single-byte characters are looked up, so half of a double-byte character never passes
    // for a delimiter. The text "a/b:c" with the delimiters "/:" gives 3.
    if (length == 1 && delimiters.find(text[at]) != Text::npos) found = static_cast<int32_t>(at);
    at += length;
  }
  return found;
}

std::string SubStr(Text text, int32_t index, int32_t count) {
  // A negative index starts at 0 and doesn't shorten the count: -2 and 3 on "abcdef" give "abc". A
  // start at or behind the end gives an empty text, since substr throws for one behind it.
  const size_t start = std::max(index, 0);
  return start >= text.size() || count <= 0 ? std::string() : std::string(text.substr(start, count));
}

std::string IntToHex(int32_t number, int32_t digits) {
  char text[16];
  // The number is written as its 32 bits, so -1 becomes FFFFFFFF. That is at most eight digits,
  // and the buffer has room for them.
  std::string hex(text, std::to_chars(text, std::end(text), static_cast<uint32_t>(number), 16).ptr);
  const size_t least = std::clamp(digits, 0, 255);
  // Zeros are only added and digits never cut: 255 with 4 digits is 00FF, and with 1 it is FF.
  if (hex.size() < least) hex.insert(0, least - hex.size(), '0');
  return UpperAscii(hex);
}

std::optional<int32_t> ToInteger(Text text) {
  const auto number = TextToInteger(text);
  // Hexadecimal numbers name the bits.
  const int64_t largest = text.find_first_of("$xX") == Text::npos ? INT32_MAX : UINT32_MAX;
  // With "$" or an x in the text, values up to 4294967295 pass, and the cast below makes that
  // largest one -1. The same value in decimal is beyond INT32_MAX and gives nothing.
  if (!number || *number < INT32_MIN || *number > largest) return std::nullopt;
  return static_cast<int32_t>(*number);
}

int32_t StrToInt(Text text) {
  const auto number = ToInteger(text);
  if (!number) TellFailure("'" + std::string(text) + FromUnicode(u"' は整数値ではありません。"));
  return number.value_or(0);
}

float StrToFloat(Text text) {
  const auto number = TextToFloat(text);
  if (!number) TellFailure("'" + std::string(text) + FromUnicode(u"' は浮動小数点値ではありません。"));
  return static_cast<float>(number.value_or(0));
}

int32_t ReadNumber(Text text, int32_t radix) {
  // The copy supplies the closing zero that strtol needs and a view may lack. Reading stops at the
  // first character that is no digit of the radix, and a text without digits gives 0, with no
  // failure told.
  const long number = std::strtol(std::string(text).c_str(), nullptr, radix);
  // Where long has 64 bits, 3000000000 becomes 2147483647 here and doesn't wrap to a negative
  // number.
  return static_cast<int32_t>(std::clamp<long>(number, INT32_MIN, INT32_MAX));
}

std::string WriteNumber(int32_t number, int32_t radix) {
  // std::to_chars takes only these radixes; others give an empty text.
  if (radix < 2 || radix > 36) return {};
  char text[40];
  // Only radix 10 writes a sign. In the others a negative number is its 32 bits: -1 is "ffffffff"
  // in radix 16 and 32 ones in radix 2, the longest text that the buffer must hold.
  char* const end = radix == 10 ? std::to_chars(text, std::end(text), number).ptr
                                : std::to_chars(text, std::end(text), static_cast<uint32_t>(number), radix).ptr;
  return std::string(text, end);
}

std::string AdjustLineBreaks(Text text) {
  return JConvert::AdjustLineBreaksText(text, JConvert::JRI_CRLF, JConvert::DetectTextCodes(text));
}

// A text that may be Shift-JIS or EUC is what the project says.
bool IsEUC(Text text) {
  if (!RunningProgram().documents) return false;
  const CharCodeSettings options(RunningProgram().documents->project.Options());
  // A project that says nothing leaves the text as it is.
  if (!options.RecognizeCharCode.Or(false)) return false;
  // ForceEUC decides alone. ForceLF needs evidence in the text: at least one LF and no CR, so a
  // text without line breaks isn't taken for EUC.
  return options.ForceEUC ||
         (options.ForceLF.Or(false) && text.find('\r') == text.npos && text.find('\n') != text.npos);
}

std::string AdjustKanjiCodes(Text text) {
  uint16_t codes = JConvert::DetectTextCodes(text);
  // The project is asked only when detection can't tell the two codes apart. The kind of line
  // break that was detected is kept.
  if (JConvert::CodeOf(codes) == JConvert::JCI_SJIS_EUC && IsEUC(text))
    codes = JConvert::JRPair(JConvert::JCI_EUC, JConvert::BreakOf(codes));
  return JConvert::AdjustKanjiCodesText(text, JConvert::JCI_SJIS, codes);
}

bool LoadStrings(Strings& lines, Text name) {
  std::string text;
  try {
    // The file is read before the list is cleared, so a failure leaves the caller's lines as they
    // were.
    text = ReadFileText(FullFileName(name));
  } catch (const Exception&) {
    return false;
  }
  // Only LF and CR LF end a line.
  lines.clear();
  for (size_t at = 0; at < text.size();) {
    // The cap at the size turns "not found" into the end of the text, so a last line without LF is
    // kept too.
    const size_t end = std::min(text.find('\n', at), text.size());
    // One more byte is dropped when a CR stands right before the LF: "a\r\nb" gives "a" and "b". A
    // CR at the very end of the file stays, and `end > at` keeps an empty line from looking at the
    // byte before it. A closing LF adds no empty line.
    lines.push_back(text.substr(at, end - at - (end < text.size() && end > at && text[end - 1] == '\r')));
    at = end + 1;
  }
  return true;
}

bool SaveStrings(const Strings& lines, Text name) {
  std::string text;
  for (const std::string& line : lines) {
    // One may hold several: a selection, say.
    for (const char byte : line) {
      // What is already written is tested, so a CR LF inside a line stays one break, while a lone
      // LF gets its CR: "x\ny" is saved as "x\r\ny\r\n".
      if (byte == '\n' && !text.ends_with('\r')) text += '\r';
      text += byte;
    }
    text += "\r\n";
  }
  try {
    WriteFileText(FullFileName(name), text);
  } catch (const Exception&) {
    return false;
  }
  return true;
}

// Every line gets a CR LF, the last one too, and an empty list gives an empty text. Unlike in
// SaveStrings, an LF inside a line stays as it is.
std::string JoinLines(const Strings& lines) {
  std::string text;
  for (const std::string& line : lines) text.append(line) += "\r\n";
  return text;
}

void AddComparisons() {
  Script("AnsiStrComp", [](Text a, Text b) { return CompareMBCS(a, b); });
  Script("AnsiStrIComp", [](Text a, Text b) { return CompareMBCSNoCase(a, b); });
  // A negative length is taken as 0.
  Script("AnsiStrLComp", [](Text a, Text b, int32_t n) { return CompareMBCS(a, b, std::max(n, 0)); });
  Script("AnsiStrLIComp", [](Text a, Text b, int32_t n) { return CompareMBCSNoCase(a, b, std::max(n, 0)); });
  Script<CompareFileNames>("AnsiCompareFileName");
  Script("StrComp", [](Text a, Text b) { return CompareBytes(a, b); });
  Script("StrIComp", [](Text a, Text b) { return CompareBytes(a, b, true); });
  Script("StrLComp", [](Text a, Text b, int32_t n) { return CompareBytes(Cut(a, n), Cut(b, n)); });
  Script("StrLIComp", [](Text a, Text b, int32_t n) { return CompareBytes(Cut(a, n), Cut(b, n), true); });
}

void AddLetterCase() {
  Script("AnsiLowerCase", [](Text text) { return AnsiLowerCase(std::string(text)); });
  Script("AnsiUpperCase", [](Text text) { return AnsiUpperCase(std::string(text)); });
  for (const char* name : {"AnsiLowerCaseFileName", "LowerCase"})
    Script(name, [](Text text) { return LowerAscii(std::string(text)); });
  for (const char* name : {"AnsiUpperCaseFileName", "UpperCase"})
    Script(name, [](Text text) { return UpperAscii(std::string(text)); });
  // These four change the script's own variable and return nothing, unlike the functions above.
  Script("AnsiStrLower", [](std::string& text) { text = AnsiLowerCase(text); });
  Script("AnsiStrUpper", [](std::string& text) { text = AnsiUpperCase(text); });
  Script("StrLower", [](std::string& text) { text = LowerAscii(text); });
  Script("StrUpper", [](std::string& text) { text = UpperAscii(text); });
}

void AddSearches() {
  // PosMBCS counts from 1, so taking 1 away gives the script's offset and makes its 0 a -1. An
  // empty text is answered before any search, since std::string_view would find it at 0.
  Script("AnsiStrPos", [](Text text, Text sought) { return sought.empty() ? -1 : PosMBCS(text, sought) - 1; });
  Script("StrPos", [](Text text, Text sought) { return sought.empty() ? -1 : Position(text.find(sought)); });
  Script("AnsiStrScan", [](Text text, char sought) { return FindCharacter(text, sought, false); });
  Script("AnsiStrRScan", [](Text text, char sought) { return FindCharacter(text, sought, true); });
  // These two compare plain bytes, so they may stop at the second half of a double-byte character,
  // which AnsiStrScan and AnsiStrRScan step over.
  Script("StrScan", [](Text text, char sought) { return Position(text.find(sought)); });
  Script("StrRScan", [](Text text, char sought) { return Position(text.rfind(sought)); });
  Script<SubStr>("SubStr");
  Script<IsDelimiter>("IsDelimiter");
  Script<LastDelimiter>("LastDelimiter");
  Script("StrByteType", [](Text text, int32_t index) { return int32_t{TypeOfByte(text, index)}; });
}

void AddNumberTexts() {
  Script("IntToStr", [](int32_t number) { return std::to_string(number); });
  Script<IntToHex>("IntToHex");
  Script<StrToInt>("StrToInt");
  Script("StrToIntDef", [](Text text, int32_t otherwise) { return ToInteger(text).value_or(otherwise); });
  Script<StrToFloat>("StrToFloat");
  Script("FloatToStr", [](float number) { return FloatToText(number); });
  Script("FloatToStrF", [](float number, int32_t format, int32_t precision, int32_t digits) {
    return FloatToText(number, static_cast<uint8_t>(format), precision, digits);
  });
  Script<ReadNumber>("stoi");
  Script<WriteNumber>("itos");
  Script<NewGuidText>("CreateUuidString");
}

void AddLists() {
  Script<LoadStrings>("LoadStringsFromFile");
  Script<SaveStrings>("SaveStringsToFile");
  Script("TextToStrings", [](Strings& lines, Text text) { lines = SplitLines(text); });
  Script<JoinLines>("StringsToText");
  // Lines are sorted by their bytes, so "B" comes before "a".
  Script("AlphaSortStrings", [](Strings& lines) { std::sort(lines.begin(), lines.end()); });
  Script("AlphaSortStringsI", [](Strings& lines) { SortNoCase(lines); });
  Script("ReverseStrings", [](Strings& lines) { std::reverse(lines.begin(), lines.end()); });
}

}  // namespace

void AddTexts() {
  Script("ClipboardGetText", [] { return WithCrlf(ClipboardText()); });
  Script("ClipboardSetText", [](Text text) { CopyText(std::string(text), false); });
  Script<AdjustLineBreaks>("AdjustLineBreaks");
  Script<AdjustKanjiCodes>("AdjustKanjiCodes");
  Script("Trim", [](Text text) { return TrimEnds(text, true, true); });
  Script("TrimLeft", [](Text text) { return TrimEnds(text, true, false); });
  Script("TrimRight", [](Text text) { return TrimEnds(text, false, true); });
  AddComparisons();
  AddLetterCase();
  AddSearches();
  AddNumberTexts();
  AddLists();
}

}  // namespace vexlor
