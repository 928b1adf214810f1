#include "foundation/character_codes.h"
#include "foundation/double_byte.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor::JConvert {

namespace {

using Text = std::string_view;

// A pair of JIS X 0208 (both bytes 21-7E) as a pair of Shift-JIS, and back.
void AddShiftJis(std::string& text, int first, int second) {
  text += static_cast<char>((first + 1) / 2 + (first >= 0x5F ? 0xB0 : 0x70));
  text += static_cast<char>(second + (first % 2 == 0 ? 0x7E : second < 0x60 ? 0x1F : 0x20));
}

std::pair<int, int> ToJis(uint16_t pair) {
  int lead = pair >> 8, trail = pair & 0xFF;
  int first = (lead - (lead >= 0xA0 ? 0xB0 : 0x70)) * 2;
  if (trail >= 0x9F) return {first, trail - 0x7E};
  return {first - 1, trail - (trail < 0x80 ? 0x1F : 0x20)};
}

bool IsJisByte(unsigned char byte) {
  return byte >= 0x21 && byte <= 0x7E;
}

// Collects Shift-JIS in which bytes that are no character may stand anywhere.
class InnerText {
 public:
  std::string shiftJis;

  void AddStray(char byte) {
    Settle();
    // FromUtf8 gives an invalid byte the pair that it has everywhere in the program.
    done_ += FromUtf8(Text(&byte, 1));
  }
  std::string Take() {
    Settle();
    return std::move(done_);
  }

 private:
  void Settle() {
    done_ += FromShiftJis(shiftJis);
    shiftJis.clear();
  }

  std::string done_;
};

bool IsEucPair(Text bytes, size_t at) {
  auto isKanjiByte = [](unsigned char byte) { return byte > 0xA0 && byte < 0xFF; };
  return at + 1 < bytes.size() && isKanjiByte(bytes[at]) && isKanjiByte(bytes[at + 1]);
}

std::string FromEuc(Text bytes) {
  InnerText text;
  for (size_t at = 0; at < bytes.size(); ++at) {
    unsigned char first = bytes[at], second = at + 1 < bytes.size() ? bytes[at + 1] : 0;
    if (first <= 0x80 || first == 0xFF) {
      text.shiftJis += static_cast<char>(first);
    } else if (first == 0x8E && IsKanaByte(second)) {
      text.shiftJis += static_cast<char>(second);
      ++at;
    } else if (IsEucPair(bytes, at)) {
      AddShiftJis(text.shiftJis, first & 0x7F, second & 0x7F);
      ++at;
    } else {
      text.AddStray(first);
      // A supplementary kanji has three bytes. The last two alone would be read as another character.
      if (first == 0x8F && IsEucPair(bytes, at + 1))
        for (int i = 0; i < 2; ++i) text.AddStray(bytes[++at]);
    }
  }
  return text.Take();
}

std::string FromJis(Text bytes) {
  enum { Latin, Kanji, Kana } mode = Latin;
  InnerText text;
  for (size_t at = 0; at < bytes.size(); ++at) {
    unsigned char byte = bytes[at];
    Text sequence = bytes.substr(at, 3);
    if (sequence == "\x1B$@" || sequence == "\x1B$B") {
      mode = Kanji;
      at += 2;
    } else if (sequence == "\x1B(B" || sequence == "\x1B(J" || sequence == "\x1B(I") {
      mode = sequence[2] == 'I' ? Kana : Latin;
      at += 2;
    } else if (sequence == "\x1B&@") {
      at += 2;  // announces the kanji that follow
    } else if (mode == Kanji && IsJisByte(byte) && at + 1 < bytes.size() && IsJisByte(bytes[at + 1])) {
      AddShiftJis(text.shiftJis, byte, bytes[++at]);
    } else if (mode == Kana && byte >= 0x21 && byte <= 0x5F) {
      text.shiftJis += static_cast<char>(byte + 0x80);
    } else if (byte < 0x80 || IsKanaByte(byte)) {
      // A line begins in Latin, whatever was left open before it.
      if (byte == '\n' || byte == '\r') mode = Latin;
      text.shiftJis += static_cast<char>(byte);
    } else {
      text.AddStray(byte);
    }
  }
  return text.Take();
}

// The character as JIS X 0208 has it, or its byte, or "?" for what JIS cannot hold.
struct JisCharacter {
  int first = 0, second = 0;
  char byte = '?';
};

JisCharacter JisOf(Text character, bool* lost) {
  unsigned char lead = character[0];
  if (character.size() == 1) return {.byte = character[0]};
  uint16_t pair = lead << 8 | static_cast<unsigned char>(character[1]);
  if (!IsAssignedPair(lead, character[1])) {
    std::string original = ToShiftJis(character, lost);
    if (original.size() == 1) return {.byte = original[0]};
    pair = static_cast<unsigned char>(original[0]) << 8 | static_cast<unsigned char>(original[1]);
  } else if (lead >= 0xFA) {
    // The makers' kanji stand in JIS where Shift-JIS has them a second time, or even among the common signs.
    std::string usual = FromUnicode(ToUnicode(character));
    pair = static_cast<unsigned char>(usual[0]) << 8 | static_cast<unsigned char>(usual[1]);
    auto number = [](int pair) { return (pair >> 8) * 188 + (pair & 0xFF) - ((pair & 0xFF) > 0x7F); };
    if (pair >= 0xFA00) {
      int place = pair >= 0xFA5C ? number(pair) - number(0xFA5C) + number(0xED40)
                                 : number(pair) - number(0xFA40) + number(0xEEEF) - (pair >= 0xFA55 ? 10 : 0);
      int trail = (place - 0x40) % 188 + 0x40;
      pair = (place - 0x40) / 188 << 8 | (trail + (trail >= 0x7F));
    }
  }
  if (pair >= 0xF000) {
    if (lost) *lost = true;
    return {};
  }
  auto [first, second] = ToJis(pair);
  return {first, second};
}

std::string ToEuc(Text text, bool* lost) {
  std::string bytes;
  bytes.reserve(text.size());
  for (size_t at = 0, length; (length = CharacterLength(text, at)); at += length) {
    JisCharacter character = JisOf(text.substr(at, length), lost);
    if (character.first) {
      bytes += static_cast<char>(character.first | 0x80);
      bytes += static_cast<char>(character.second | 0x80);
    } else {
      if (length == 1 && IsKanaByte(character.byte)) bytes += '\x8E';
      bytes += character.byte;
    }
  }
  return bytes;
}

std::string ToJisText(Text text, bool* lost, uint8_t form) {
  const Text latin = form & jisRoman ? "\x1B(J" : "\x1B(B", kanji = form & jisOldKanji ? "\x1B$@" : "\x1B$B";
  std::string bytes;
  bytes.reserve(text.size());
  Text mode = latin;
  auto shift = [&](Text next) {
    if (mode != next) bytes += next;
    mode = next;
  };
  for (size_t at = 0, length; (length = CharacterLength(text, at)); at += length) {
    JisCharacter character;
    if (IsKanaByte(text[at]) && form & (jisKana | jisKanaBytes)) {
      shift(form & jisKana ? "\x1B(I" : latin);
      bytes += static_cast<char>(text[at] & (form & jisKana ? 0x7F : 0xFF));
      continue;
    }
    if (IsKanaByte(text[at])) {
      // Usually JIS has no half-width katakana.
      if (lost) *lost = true;
      FullWidth full = FullWidthAt(text, at);
      length = full.length;
      std::tie(character.first, character.second) = ToJis(full.character);
    } else {
      character = JisOf(text.substr(at, length), lost);
    }
    shift(character.first ? kanji : latin);
    if (character.first) {
      bytes += static_cast<char>(character.first);
      bytes += static_cast<char>(character.second);
    } else {
      bytes += character.byte;
    }
  }
  shift(latin);
  return bytes;
}

// UTF-16 units of the file's byte order to and from those of the machine.
std::u16string ToUnits(Text bytes, uint8_t code) {
  std::u16string units(bytes.size() / 2, u'\0');
  bytes.copy(reinterpret_cast<char*>(units.data()), units.size() * 2);
  if (code == JCI_UTF16BE)
    for (char16_t& unit : units) unit = unit >> 8 | unit << 8;
  return units;
}

std::string FromUnits(std::u16string units, uint8_t code) {
  if (code == JCI_UTF16BE)
    for (char16_t& unit : units) unit = unit >> 8 | unit << 8;
  return std::string(reinterpret_cast<const char*>(units.data()), units.size() * 2);
}

// Bytes that are no character stand among UTF-16 as halves of one, DC80 to DCFF, which nobody can read again. The other
// halves can only come from UTF-16.
std::u16string WithoutStrays(std::u16string units, bool* lost, bool toUtf16) {
  for (size_t i = 0; i < units.size(); ++i) {
    if (!QChar::isSurrogate(units[i])) continue;
    if (QChar::isHighSurrogate(units[i]) && i + 1 < units.size() && QChar::isLowSurrogate(units[i + 1])) {
      ++i;
      continue;
    }
    if (toUtf16 && (units[i] < 0xDC80 || units[i] > 0xDCFF)) continue;
    units[i] = u'?';
    if (lost) *lost = true;
  }
  return units;
}

std::string ToInner(uint8_t code, Text bytes) {
  switch (code) {
    case JCI_JIS:
    case JCI_OLDJIS:
      return FromJis(bytes);
    case JCI_EUC:
      return FromEuc(bytes);
    case JCI_UTF8:
      return FromUtf8(bytes);
    case JCI_UTF16LE:
    case JCI_UTF16BE:
      return FromUnicode(ToUnits(bytes, code));
    default:
      return std::string(bytes);
  }
}

// With `ownHalves` the text comes from a file in UTF-16, and so do all halves of characters in it.
std::string FromInner(uint8_t code, Text text, bool* lost, uint8_t jisForm = 0, bool ownHalves = false) {
  switch (code) {
    case JCI_JIS:
    case JCI_OLDJIS:
      return ToJisText(text, lost, jisForm);
    case JCI_EUC:
      return ToEuc(text, lost);
    case JCI_UTF8:
      return ToUtf8(text);
    case JCI_UTF16LE:
    case JCI_UTF16BE:
      return FromUnits(
          ownHalves ? ToUnicode(text).toStdU16String() : WithoutStrays(ToUnicode(text).toStdU16String(), lost, true),
          code);
    default:
      return std::string(text);
  }
}

// Every line end in the kind that is asked for; `kinds` gets what they were.
template <class Unit>
std::basic_string<Unit> AdjustBreaks(std::basic_string_view<Unit> text, uint8_t lineBreak, std::string* kinds) {
  constexpr Unit cr = '\r', lf = '\n';
  // Most texts have one kind alone; the other is then looked for only once.
  size_t nextCr = text.find(cr), nextLf = text.find(lf);
  if (nextCr == nextLf) return std::basic_string<Unit>(text);  // neither is there
  std::basic_string<Unit> result(text.size() * 2, Unit());
  Unit* to = result.data();
  for (size_t at = 0; at < text.size();) {
    size_t end = std::min({nextCr, nextLf, text.size()});
    to = std::copy(text.begin() + at, text.begin() + end, to);
    if (end == text.size()) break;
    at = end + 1;
    uint8_t kind = JRI_LF;
    if (end == nextCr) {
      kind = at < text.size() && text[at] == lf ? JRI_CRLF : JRI_CR;
      if (kind == JRI_CRLF) ++at;
      nextCr = text.find(cr, at);
    }
    if (kinds) *kinds += static_cast<char>(kind);
    if (nextLf < at) nextLf = text.find(lf, at);
    if (lineBreak == JRI_CRLF || lineBreak == JRI_CR) *to++ = cr;
    if (lineBreak == JRI_CRLF || lineBreak == JRI_LF) *to++ = lf;
  }
  result.resize(to - result.data());
  return result;
}

std::string AdjustBreaks(Text text, uint8_t lineBreak, std::string* kinds = nullptr) {
  return AdjustBreaks<char>(text, lineBreak, kinds);
}

bool IsUtf16(uint8_t code) {
  return code == JCI_UTF16LE || code == JCI_UTF16BE;
}

// Where a piece of the bytes can end: at the end of a line some way on.
size_t PieceEnd(Text bytes, uint8_t code) {
  for (size_t at = 1 << 13; (at = bytes.find('\n', at)) < bytes.size(); ++at) {
    if (!IsUtf16(code)) return at + 1;
    if (code == JCI_UTF16LE && at % 2 == 0 && at + 1 < bytes.size() && !bytes[at + 1]) return at + 2;
    if (code == JCI_UTF16BE && at % 2 == 1 && !bytes[at - 1]) return at + 1;
  }
  return bytes.size();
}

// Converts piece by piece: what lies between the steps of a conversion stays small and near the processor.
template <class Step>
std::string InPieces(Text bytes, uint8_t code, Step step) {
  size_t end = PieceEnd(bytes, code);
  if (end == bytes.size()) return step(bytes);
  // The most that common texts grow to. Room that stays unused costs no memory.
  std::string result;
  result.reserve(bytes.size() * 2);
  for (; !bytes.empty(); end = PieceEnd(bytes, code)) {
    result += step(bytes.substr(0, end));
    bytes.remove_prefix(end);
  }
  return result;
}

// Codes that are written alike count as one; what is not known to be anything else is Shift-JIS.
uint8_t Family(uint8_t code) {
  if (code > JCI_UTF16BE) throw EConvertError(FromUnicode(u"文字コードの指定が正しくありません。"));
  if (code == JCI_OLDJIS) return JCI_JIS;
  return code == JCI_JIS || code == JCI_EUC || code >= JCI_UTF8 ? code : uint8_t{JCI_SJIS};
}

Text WithoutMark(Text bytes, uint8_t code) {
  Text mark = BOMText(code == JCI_UTF8      ? bomUtf8
                      : code == JCI_UTF16LE ? bomUtf16LE
                      : code == JCI_UTF16BE ? bomUtf16BE
                                            : bomNone);
  return bytes.starts_with(mark) ? bytes.substr(mark.size()) : bytes;
}

}  // namespace

std::string FileToInner(Text bytes, uint8_t code, std::string* lineEnds) {
  return PieceToInner(WithoutMark(bytes, Family(code)), code, lineEnds);
}

std::string PieceToInner(Text bytes, uint8_t code, std::string* lineEnds) {
  code = Family(code);
  return InPieces(bytes, code, [&](Text piece) {
    return AdjustBreaks(code == JCI_SJIS ? FromShiftJis(piece) : ToInner(code, piece), JRI_CRLF, lineEnds);
  });
}

uint8_t FindJisForm(Text bytes) {
  const auto has = [bytes](Text sequence) { return bytes.find(sequence) != Text::npos; };
  uint8_t form = 0;
  if (has("\x1B$@") && !has("\x1B$B")) form |= jisOldKanji;
  if (has("\x1B(J") && !has("\x1B(B")) form |= jisRoman;
  if (has("\x1B(I")) return form | jisKana;
  return std::ranges::any_of(bytes, IsKanaByte) ? form | jisKanaBytes : form;
}

std::string InnerToFile(Text text, uint16_t pair, bool* lost, uint8_t strayCode, uint8_t jisForm) {
  uint8_t code = Family(CodeOf(pair));
  const bool ownHalves = IsUtf16(strayCode) && IsUtf16(code);
  if (strayCode != JCI_BINARY && Family(strayCode) != code && !ownHalves) {
    const std::u16string units = ToUnicode(text).toStdU16String();
    bool strays = false;
    const std::u16string sound = WithoutStrays(units, &strays, IsUtf16(code));
    if (strays) {
      if (lost) *lost = true;
      return InnerToFile(FromUnicode(sound), pair, nullptr, JCI_BINARY, jisForm);
    }
  }
  return InPieces(text, JCI_SJIS, [&](Text piece) {
    std::string adjusted;
    if (BreakOf(pair) != JRI_CRLF) piece = adjusted = AdjustBreaks(piece, BreakOf(pair));
    return code == JCI_SJIS ? ToShiftJis(piece, lost) : FromInner(code, piece, lost, jisForm, ownHalves);
  });
}

std::string StrictConvertJRCodeText(Text text, uint16_t outPair, uint16_t inPair, bool* lost) {
  uint8_t in = Family(CodeOf(inPair)), out = Family(CodeOf(outPair)), lineBreak = BreakOf(outPair);
  bool adjust = BreakOf(inPair) && BreakOf(inPair) != lineBreak;
  if (IsUtf16(in) && IsUtf16(out)) {
    std::u16string units = ToUnits(text, in);
    return FromUnits(adjust ? AdjustBreaks<char16_t>(units, lineBreak, nullptr) : units, out);
  }
  if (in == out) return adjust ? AdjustBreaks(text, lineBreak) : std::string(text);
  return InPieces(WithoutMark(text, in), in, [&](Text piece) {
    std::string inner = ToInner(in, piece);
    return FromInner(out, adjust ? AdjustBreaks(inner, lineBreak) : inner, lost);
  });
}

std::string AdjustKanjiCodesText(Text text, uint8_t outCode, uint16_t inPair, bool* lost) {
  return StrictConvertJRCodeText(text, JRPair(outCode, BreakOf(inPair)), inPair, lost);
}

std::string AdjustLineBreaksText(Text text, uint8_t outBreak, uint16_t inPair) {
  return StrictConvertJRCodeText(text, JRPair(CodeOf(inPair), outBreak), inPair);
}

std::string ReadLineText(bool includeBreak, uint16_t pair, StreamByteArray input) {
  uint8_t code = Family(CodeOf(pair)), lineBreak = BreakOf(pair);
  if (!lineBreak) return input.ReadRest();
  std::string lineEnd(BreakText(lineBreak));
  if (IsUtf16(code)) lineEnd = FromInner(code, lineEnd, nullptr);
  if (lineEnd.empty()) return input.ReadRest();

  std::string line;
  while (!input.AtEnd()) {
    // Up to the last byte of a line end that may be one.
    std::string_view window = input.Peek();
    size_t length = std::min(window.find(lineEnd.back()), window.size() - 1) + 1;
    line += window.substr(0, length);
    input.Skip(length);
    if (!line.ends_with(lineEnd) || (IsUtf16(code) && line.size() % 2)) continue;
    if (!includeBreak) line.resize(line.size() - lineEnd.size());
    break;
  }
  return line;
}

void StrictConvertJCode(uint8_t outCode, uint16_t inPair, StreamByteArray output, StreamByteArray input) {
  output.WriteBytes(AdjustKanjiCodesText(input.ReadRest(), outCode, inPair));
}

void ConvertJCode(uint8_t outCode, bool quick, StreamByteArray output, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  output.WriteBytes(AdjustKanjiCodesText(bytes, outCode, DetectTextCodes(bytes, nullptr, quick, false)));
}

void StrictConvertRCode(uint8_t outBreak, uint16_t inPair, StreamByteArray output, StreamByteArray input) {
  output.WriteBytes(AdjustLineBreaksText(input.ReadRest(), outBreak, inPair));
}

void ConvertRCode(uint8_t outBreak, bool quick, StreamByteArray output, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  output.WriteBytes(AdjustLineBreaksText(bytes, outBreak, DetectTextCodes(bytes, nullptr, quick)));
}

void StrictConvertJRCode(uint16_t outPair, uint16_t inPair, StreamByteArray output, StreamByteArray input) {
  output.WriteBytes(StrictConvertJRCodeText(input.ReadRest(), outPair, inPair));
}

void ConvertJRCode(bool quick, uint16_t outPair, StreamByteArray output, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  output.WriteBytes(StrictConvertJRCodeText(bytes, outPair, DetectTextCodes(bytes, nullptr, quick)));
}

void ReadLine(bool includeBreak, uint16_t pair, StreamByteArray output, StreamByteArray input) {
  output.WriteBytes(ReadLineText(includeBreak, pair, input));
}

std::string_view BOMText(ByteOrderMark mark) {
  constexpr std::string_view texts[] = {"", "\xEF\xBB\xBF", "\xFF\xFE", "\xFE\xFF"};
  return mark >= bomNone && mark <= bomUtf16BE ? texts[mark] : "";
}

std::string_view BreakText(uint8_t lineBreak) {
  constexpr std::string_view texts[] = {"", "\r\n", "\r", "\n"};
  return lineBreak <= JRI_LF ? texts[lineBreak] : "";
}

void WriteBOM(ByteOrderMark mark, StreamByteArray output) {
  output.WriteBytes(BOMText(mark));
}

}  // namespace vexlor::JConvert
