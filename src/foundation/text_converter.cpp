#include "foundation/text_converter.h"

#include "foundation/char_code_settings.h"

namespace vexlor {

using namespace JConvert;

namespace {

struct Word {
  std::string_view text;
  uint8_t value;
};

// In the order in which they are looked for: some words are part of others.
constexpr Word codeWords[] = {{"BINARY", JCI_BINARY}, {"ASCII", JCI_ASCII},      {"ShiftJIS", JCI_SJIS},
                              {"JIS", JCI_JIS},       {"EUC", JCI_EUC},          {"UTF-8B", JCI_UTF8},
                              {"UTF-8", JCI_UTF8},    {"UTF-16BE", JCI_UTF16BE}, {"UTF-16LE", JCI_UTF16LE},
                              {"UTF-16", JCI_UTF16LE}};
constexpr Word breakWords[] = {{"CRLF", JRI_CRLF}, {"CR", JRI_CR}, {"LF", JRI_LF}};
constexpr Word policyWords[] = {
    {"AlwaysOff", AlwaysOff}, {"AlwaysOn", AlwaysOn}, {"OffButInherit", OffButInherit}, {"OnButInherit", OnButInherit}};

template <size_t Count>
uint8_t Find(const Word (&words)[Count], std::string_view name, uint8_t otherwise) {
  for (const Word& word : words)
    if (name.find(word.text) != name.npos) return word.value;
  return otherwise;
}

void SetPolicy(uint8_t& policy, std::string_view name) {
  for (const Word& word : policyWords)
    if (name == word.text) policy = word.value;
}

}  // namespace

std::string CharCodeToText(bool hasBOM, uint16_t pair) {
  std::string name;
  switch (CodeOf(pair)) {
    case JCI_BINARY:
      name = "BINARY";
      break;
    case JCI_ASCII:
      name = "ASCII";
      break;
    case JCI_JIS:
    case JCI_OLDJIS:
      name = "JIS";
      break;
    case JCI_EUC:
      name = "EUC";
      break;
    case JCI_SJIS:
      name = "ShiftJIS";
      break;
    case JCI_UTF8:
      name = hasBOM ? "UTF-8B" : "UTF-8";
      break;
    case JCI_UTF16LE:
      name = hasBOM ? "UTF-16LE" : "UTF-16";
      break;
    case JCI_UTF16BE:
      name = "UTF-16BE";
      break;
  }
  for (const Word& word : breakWords)
    if (word.value == BreakOf(pair)) name += (name.empty() ? "" : " ") + std::string(word.text);
  return name;
}

std::vector<std::string> CharCodeNames() {
  std::vector<std::string> names;
  for (const char* code : {"ShiftJIS", "JIS", "EUC", "UTF-8", "UTF-16", "UTF-16BE"})
    for (const char* lineEnd : {" CRLF", " CR", " LF"}) names.push_back(std::string(code) + lineEnd);
  return names;
}

uint16_t TextToCharCode(std::string_view name) {
  return JRPair(Find(codeWords, name, JCI_SJIS), Find(breakWords, name, JRI_CRLF));
}

void TTextConverter::LoadSettings(TORVConfigElement& options) {
  const CharCodeSettings settings(options);
  ForceEUC = settings.ForceEUC;
  ForceLF = settings.ForceLF;
  SetDefaults(settings.NewFileDefault.Get(), settings.UTF8WriteBOM.Get(), settings.UTF16WriteBOM.Get());
}

void TTextConverter::SetDefaults(std::string_view newFileName, std::string_view utf8Word, std::string_view utf16Word) {
  uint16_t pair = TextToCharCode(newFileName);
  NewFileCode = CodeOf(pair);
  NewFileLineBreak = BreakOf(pair);
  SetPolicy(UTF8BOMPolicy, utf8Word);
  SetPolicy(UTF16BOMPolicy, utf16Word);
}

void TTextConverter::SetCodes(uint16_t pair) {
  CharCode = CodeOf(pair);
  LineBreak = BreakOf(pair);
}

uint16_t NamedCodes(std::string_view name, std::string_view start) {
  if (name.empty()) return 0;
  const uint16_t codes = TextToCharCode(name);
  return CodeOf(codes) >= JCI_UTF16LE || CheckBOM(start) < bomUtf16LE ? codes : 0;
}

void TTextConverter::Recognize(std::string_view name, std::string_view bytes) {
  const int16_t oddByte = bytes.size() % 2 ? static_cast<unsigned char>(bytes.back()) : -1;
  const uint16_t named = NamedCodes(name, bytes);
  Settle(named ? named : DetectTextCodes(bytes, &LastControlCode), bytes, oddByte);
  if (IsJis()) JisForm = FindJisForm(bytes);
}

void TTextConverter::Settle(uint16_t pair, std::string_view bytes, int16_t oddByte) {
  SetCodes(pair);
  ByteOrderMark mark = CheckBOM(bytes);
  BOMChecked = CharCode >= JCI_UTF8;
  HasBOM = false;
  if (CharCode == JCI_UTF8) {
    HasBOM = mark == bomUtf8;
  } else if (BOMChecked) {
    // The mark knows the byte order better than a name does.
    if (mark == bomUtf16LE) CharCode = JCI_UTF16LE;
    if (mark == bomUtf16BE) CharCode = JCI_UTF16BE;
    HasBOM = mark >= bomUtf16LE;
  }
  BOMBeforeUtf16 = {false, true};
  HalfUnit = CharCode >= JCI_UTF16LE ? oddByte : int16_t{-1};
  Update();
  StrayCode = CharCode;
  JisForm = 0;
}

void TTextConverter::Recognize(std::string_view name, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  input.Rewind();
  Recognize(name, bytes);
}

void TTextConverter::Update() {
  WasBinary = CharCode == JCI_BINARY;
  if (WasBinary) CharCode = NewFileCode;
  if (CharCode == JCI_ASCII) {
    // Plain ASCII stays readable as UTF-8, not as UTF-16.
    if (NewFileCode == JCI_EUC || NewFileCode == JCI_SJIS)
      CharCode = JCI_SJIS_EUC;
    else
      CharCode = NewFileCode > JCI_UTF8 ? uint8_t{JCI_UTF8} : NewFileCode;
  }
  if (LineBreak == JRI_NONE) LineBreak = NewFileLineBreak;
  if (CharCode == JCI_SJIS_EUC) CharCode = ForceEUC || (ForceLF && LineBreak == JRI_LF) ? JCI_EUC : JCI_SJIS;
}

std::string TTextConverter::ToInternal(std::string_view bytes, std::string* lineEnds) const {
  return FileToInner(bytes, CharCode, lineEnds);
}

std::string TTextConverter::FromInternal(std::string_view text, bool* lost) const {
  return InnerToFile(text, Codes(), lost, StrayCode, JisForm);
}

bool TTextConverter::NeedsConversion() const {
  return LineBreak != JRI_CRLF ||
         (CharCode != JCI_BINARY && CharCode != JCI_ASCII && CharCode != JCI_SJIS && CharCode != JCI_SJIS_EUC);
}

void TTextConverter::ConvertToInternal(StreamByteArray output, StreamByteArray input) const {
  output.WriteBytes(ToInternal(input.ReadRest()));
}

void TTextConverter::ConvertFromInternal(StreamByteArray output, StreamByteArray input) const {
  output.WriteBytes(FromInternal(input.ReadRest()));
}

void TTextConverter::ConvertStringFromInternal(std::string& text) const {
  text = FromInternal(text);
}

std::string_view TTextConverter::TakeBOM() {
  if (CharCode < JCI_UTF8) return {};
  const uint8_t policy = CharCode == JCI_UTF8      ? UTF8BOMPolicy
                         : CharCode == JCI_UTF16LE ? UTF16BOMPolicy
                                                   : uint8_t{OnButInherit};
  HasBOM = policy == AlwaysOn || (policy != AlwaysOff && HasBOM) || (policy == OnButInherit && !BOMChecked);
  BOMChecked = true;
  if (!HasBOM) return {};
  return BOMText(CharCode == JCI_UTF8 ? bomUtf8 : CharCode == JCI_UTF16LE ? bomUtf16LE : bomUtf16BE);
}

void TTextConverter::WriteBOM(StreamByteArray output) {
  output.WriteBytes(TakeBOM());
}

}  // namespace vexlor
