#include "foundation/character_codes.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor::JConvert {

namespace {

using Text = std::string_view;
constexpr size_t never = Text::npos;

bool In(unsigned char byte, int low, int high) {
  return byte >= low && byte <= high;
}

// The bytes that every code but UTF-16 takes as a character of its own.
struct PlainBytes {
  explicit PlainBytes(uint32_t controls) {
    for (int byte = 0; byte < 0x7F; ++byte)
      is[byte] = byte >= 0x20 || byte == '\t' || byte == '\r' || byte == '\n' || (controls >> byte & 1);
  }

  // The first other byte from `at` on.
  size_t Skip(Text bytes, size_t at) const {
    using Sixteen = unsigned char __attribute__((vector_size(16)));
    constexpr size_t step = sizeof(Sixteen);
    // Those of sixteen bytes that are no sign, letter, blank, tab or line end.
    const auto others = [&](size_t place) {
      Sixteen some;
      std::memcpy(&some, bytes.data() + place, step);
      return (some - ' ' > 0x7E - ' ') & (some != '\t') & (some != '\r') & (some != '\n');
    };
    uint64_t halves[2];
    const auto areThere = [&](auto found) {
      std::memcpy(halves, &found, step);
      return (halves[0] | halves[1]) != 0;
    };
    while (at + step <= bytes.size()) {
      while (at + 4 * step <= bytes.size() &&
             !areThere(others(at) | others(at + step) | others(at + 2 * step) | others(at + 3 * step)))
        at += 4 * step;
      if (at + step > bytes.size()) break;
      if (!areThere(others(at))) {
        at += step;
        continue;
      }
      at += halves[0] ? __builtin_ctzll(halves[0]) / 8 : 8 + __builtin_ctzll(halves[1]) / 8;
      if (!is[static_cast<unsigned char>(bytes[at])]) return at;  // a control character that other codes take for text
      ++at;
    }
    while (at < bytes.size() && is[static_cast<unsigned char>(bytes[at])]) ++at;
    return at;
  }

  bool is[256] = {};
};

// These give the first byte from `at` on that the code cannot hold. A character that is cut off at the end counts.

size_t AsciiFault(Text bytes, size_t at, const PlainBytes& plain) {
  while (at = plain.Skip(bytes, at), at < bytes.size() && In(bytes[at], 0x80, 0xBF)) ++at;
  return at < bytes.size() ? at : never;
}

size_t JisFault(Text bytes, size_t at, PlainBytes plain, uint8_t& code, bool& escapes) {
  plain.is[0x1B] = false;  // here it shifts, even where others take it for text
  constexpr Text sequences[] = {"$@", "$B", "(B", "(I", "(J", "&@"};
  while (at = plain.Skip(bytes, at), at < bytes.size()) {
    if (IsKanaByte(bytes[at])) {
      ++at;
    } else if (bytes[at] == '\x1B') {
      Text next = bytes.substr(at + 1, 2);
      if (next.size() < 2) return never;
      if (std::find(std::begin(sequences), std::end(sequences), next) == std::end(sequences)) return at + 1;
      if (next[0] == '$') code = next[1] == '@' ? JCI_OLDJIS : JCI_JIS;
      escapes = true;
      at += 3;
    } else {
      return at;
    }
  }
  return never;
}

// Such a text is in no other code, also when some of its characters are broken.
bool HasUtf8Mark(Text bytes) {
  return CheckBOM(bytes) == bomUtf8;
}

size_t ShiftJisFault(Text bytes, size_t at, const PlainBytes& plain) {
  if (HasUtf8Mark(bytes)) return 0;
  while (at = plain.Skip(bytes, at), at < bytes.size()) {
    unsigned char lead = bytes[at];
    if (IsKanaByte(lead)) {
      ++at;
      continue;
    }
    // Of the upper rows only those with the makers' kanji, which names are full of. The others would let too much
    // EUC pass.
    if (!IsLeadByte(lead) || In(lead, 0xF0, 0xF9)) return at;
    if (at + 1 == bytes.size()) break;
    unsigned char trail = bytes[at + 1];
    if (!IsTrailByte(trail) || (lead >= 0xFA && !IsAssignedPair(lead, trail))) return at + 1;
    at += 2;
  }
  return never;
}

// Supplementary letters and kanji have three bytes.
size_t EucLength(unsigned char lead) {
  return lead == 0x8F ? 3 : 2;
}

size_t EucFault(Text bytes, size_t at, const PlainBytes& plain) {
  if (HasUtf8Mark(bytes)) return 0;
  while (at = plain.Skip(bytes, at), at < bytes.size()) {
    unsigned char lead = bytes[at];
    if (lead != 0x8E && lead != 0x8F && !In(lead, 0xA1, 0xFE)) return at;
    const size_t end = std::min(at + EucLength(lead), bytes.size());
    while (++at < end)
      if (!In(bytes[at], 0xA1, lead == 0x8E ? 0xDF : 0xFE)) return at;
  }
  return never;
}

// For a text that passes for EUC and for Shift-JIS alike: the codes (bit n for code n) that it is not in by its look.
// In EUC most of it is full-width kana, which in Shift-JIS would be half-width letters with a comma or a dot before
// each. Or it has a letter with an accent, or a sign such as the copyright's: in Shift-JIS one of six rare kanji before
// a half-width letter. A supplementary kanji alone is rarer than what it would be there.
uint16_t NotByLook(Text bytes, const PlainBytes& plain) {
  constexpr uint16_t notShiftJis = 1 << JCI_SJIS | 1 << JCI_JIS, notEuc = 1 << JCI_EUC;
  constexpr Text letterRows = "\xA2\xA6\xA7\xA9\xAA\xAB";
  int kana = 0, others = 0;
  bool supplementary = false;
  for (size_t at = plain.Skip(bytes, 0); at < bytes.size(); at = plain.Skip(bytes, at + EucLength(bytes[at]))) {
    if (bytes[at] == '\x8F') {
      if (at + 1 < bytes.size() && letterRows.find(bytes[at + 1]) != never) return notShiftJis;
      supplementary = true;
    }
    ++(In(bytes[at], 0xA4, 0xA5) ? kana : others);
  }
  return kana > others ? notShiftJis : supplementary ? notEuc : 0;
}

size_t Utf8Fault(Text bytes, size_t at, const PlainBytes& plain) {
  while (at < bytes.size()) {
    unsigned char lead = bytes[at];
    if (lead < 0x80) {
      at = plain.Skip(bytes, at);
      if (at < bytes.size() && static_cast<unsigned char>(bytes[at]) < 0x80) return at;
      continue;
    }
    if (lead < 0xC0 || lead >= 0xFE) return at;
    auto follows = [&](size_t place) { return (bytes[place] & 0xC0) == 0x80; };
    if (lead >= 0xE0 && lead < 0xF0 && at + 2 < bytes.size() && follows(at + 1) && follows(at + 2)) {
      at += 3;  // as nearly all Japanese
      continue;
    }
    ++at;
    int following = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : lead < 0xF8 ? 3 : lead < 0xFC ? 4 : 5;
    for (; following > 0 && at < bytes.size(); --following, ++at)
      if (!follows(at)) return at;
  }
  return never;
}

// Zero bytes by their place, even or odd.
void CountZeros(Text bytes, size_t zeros[2]) {
  for (size_t at = bytes.find('\0'); at != never; at = bytes.find('\0', at + 1)) ++zeros[at % 2];
}

bool IsUtf8WithZeros(Text bytes, PlainBytes plain) {
  plain.is[0] = true;
  return Utf8Fault(bytes, 0, plain) == never;
}

// Without a mark UTF-16 shows by the zero bytes of its blanks, digits and line ends: the bytes of any other text make
// valid units most of the time. Where the zeros stand tells the byte order. A few of them in what else is ASCII or
// UTF-8 are no sign. JCI_BINARY means that it is not UTF-16.
uint8_t Utf16Order(const size_t zeros[2], size_t size, bool isUtf8WithZeros) {
  const size_t count = zeros[0] + zeros[1];
  if (count == 0 || (count < size / 4 && isUtf8WithZeros)) return JCI_BINARY;
  return zeros[0] > zeros[1] ? JCI_UTF16BE : JCI_UTF16LE;
}

// Calls `take` with each unit and its place until it answers false.
template <class Take>
void EachUnit(Text bytes, uint8_t code, Take take) {
  int low = code == JCI_UTF16LE ? 0 : 1;
  for (size_t at = 0; at + 1 < bytes.size(); at += 2) {
    char16_t unit = static_cast<unsigned char>(bytes[at + low]) | static_cast<unsigned char>(bytes[at + 1 - low]) << 8;
    if (!take(unit, at)) return;
  }
}

// Other bytes in pairs look like rare kanji; a text has letters, blanks, line ends, kana or their punctuation.
size_t CommonUnits(Text bytes, uint8_t code) {
  const auto isIn = [](char16_t unit, int first, int last) { return unit >= first && unit <= last; };
  size_t count = 0;
  EachUnit(bytes, code, [&](char16_t unit, size_t) {
    count += isIn(unit, 0x20, 0x7E) || isIn(unit, 0x09, 0x0D) || isIn(unit, 0x3000, 0x3002) ||
             isIn(unit, 0x300C, 0x3011) || isIn(unit, 0x3041, 0x30FE) || isIn(unit, 0xFF01, 0xFF9F);
    return true;
  });
  return count;
}

bool IsCommonEnough(size_t common, size_t size, bool isUtf8WithZeros) {
  const size_t units = size / 2;
  return isUtf8WithZeros ? size % 2 == 0 && common * 3 >= units * 2 : common * 10 >= units;
}

uint8_t Utf16Order(Text bytes, const PlainBytes& plain) {
  if (ByteOrderMark mark = CheckBOM(bytes); mark >= bomUtf16LE) return mark == bomUtf16LE ? JCI_UTF16LE : JCI_UTF16BE;
  size_t zeros[2] = {};
  CountZeros(bytes, zeros);
  const bool isUtf8WithZeros = zeros[0] + zeros[1] && IsUtf8WithZeros(bytes, plain);
  const uint8_t order = Utf16Order(zeros, bytes.size(), isUtf8WithZeros);
  return order && IsCommonEnough(CommonUnits(bytes, order), bytes.size(), isUtf8WithZeros) ? order : JCI_BINARY;
}

size_t Utf16Fault(Text bytes, uint8_t code, const PlainBytes& plain, uint8_t& control) {
  size_t fault = never;
  bool high = false;
  EachUnit(bytes, code, [&](char16_t unit, size_t at) {
    if (QChar::isLowSurrogate(unit) == high && (unit >= 0x20 || plain.is[unit])) {
      high = QChar::isHighSurrogate(unit);
      return true;
    }
    if (unit < 0x20) control = unit;
    fault = at + 1;
    return false;
  });
  return fault;
}

// The kind of line end that a run of CR and LF makes; one kind goes on as long as it can.
void AddToRun(uint8_t& kind, char16_t unit) {
  if (unit == '\n')
    kind = kind == JRI_CR || kind == JRI_CRLF ? JRI_CRLF : JRI_LF;
  else if (kind != JRI_CRLF)
    kind = JRI_CR;
}

uint8_t LastLineBreak(Text bytes, uint8_t code) {
  uint8_t kind = JRI_NONE;
  if (code >= JCI_UTF16LE) {
    uint8_t run = JRI_NONE;
    EachUnit(bytes, code, [&](char16_t unit, size_t) {
      if (unit == '\r' || unit == '\n')
        AddToRun(run, unit), kind = run;
      else
        run = JRI_NONE;
      return true;
    });
  } else if (size_t last = bytes.find_last_of("\r\n"); last != never) {
    size_t before = bytes.find_last_not_of("\r\n", last);
    for (size_t at = before == never ? 0 : before + 1; at <= last; ++at) AddToRun(kind, bytes[at]);
  }
  return kind;
}

struct Candidate {
  uint8_t code;
  size_t fault;     // the byte that rules the code out
  uint8_t control;  // that byte if it is a control code, else 255
};

uint8_t Choose(const std::vector<Candidate>& left, bool eightBit, bool escapes) {
  bool has[JCI_UTF16BE + 1] = {};
  for (const Candidate& candidate : left) has[candidate.code] = true;
  if (escapes && (has[JCI_JIS] || has[JCI_OLDJIS])) return has[JCI_JIS] ? JCI_JIS : JCI_OLDJIS;
  if (has[JCI_ASCII] && !(eightBit && left.size() > 1)) return JCI_ASCII;
  if (has[JCI_UTF8]) return JCI_UTF8;
  if (has[JCI_SJIS] && has[JCI_EUC]) return JCI_SJIS_EUC;
  // Half-width katakana alone are no sign of JIS.
  if (has[JCI_SJIS] && !escapes) return JCI_SJIS;
  for (uint8_t code : {JCI_JIS, JCI_OLDJIS, JCI_SJIS, JCI_EUC, JCI_UTF16LE, JCI_UTF16BE})
    if (has[code]) return code;
  return JCI_BINARY;
}

// UTF-16 may hold half a character: other programs cut texts inside an emoji.
bool IsBrokenUtf16(Text bytes, uint8_t code, const PlainBytes& plain) {
  bool readable = IsCommonEnough(CommonUnits(bytes, code), bytes.size(), false);
  EachUnit(bytes, code, [&](char16_t unit, size_t) { return readable &= unit >= 0x20 || plain.is[unit]; });
  return readable;
}

// For a text with broken characters but without strange control codes: the code in which the fewest are broken.
uint8_t ChooseBroken(Text bytes, const PlainBytes& plain) {
  if (CheckBOM(bytes) >= bomUtf16LE && IncludeUTF16)
    if (const uint8_t code = Utf16Order(bytes, plain); IsBrokenUtf16(bytes, code, plain)) return code;
  for (unsigned char byte : bytes)
    if (byte < 0x20 && !plain.is[byte]) return JCI_BINARY;
  if (HasUtf8Mark(bytes)) return JCI_UTF8;
  auto count = [&](size_t (*fault)(Text, size_t, const PlainBytes&)) {
    int faults = 0;
    for (size_t at = fault(bytes, 0, plain); at != never && faults < 1000; at = fault(bytes, at + 1, plain)) ++faults;
    return faults;
  };
  int utf8 = count(Utf8Fault), shiftJis = count(ShiftJisFault), euc = count(EucFault);
  return utf8 <= std::min(shiftJis, euc) ? JCI_UTF8 : shiftJis <= euc ? JCI_SJIS : JCI_EUC;
}

// Where the reading of one remaining candidate ends: behind its second line.
size_t SecondLineEnd(Text bytes, uint8_t code) {
  if (code >= JCI_UTF16LE) return bytes.size();
  size_t first = bytes.find_first_of("\r\n");
  size_t next = bytes.find_first_not_of("\r\n", first);
  size_t second = bytes.find_first_of("\r\n", next);
  return second == never ? bytes.size() : second + 1;
}

}  // namespace

CodeFindings FindCodes(Text piece, uint8_t utf16) {
  PlainBytes plain(ReadableControls);
  CodeFindings found{.size = piece.size()};
  auto add = [&](uint8_t code, size_t fault) { found.possible |= (fault == never) << code; };
  if (utf16) {
    uint8_t control;
    found.eightBit = true;
    add(utf16, Utf16Fault(piece, utf16, plain, control));
    found.common = CommonUnits(piece, utf16);
    found.lineBreak = LastLineBreak(piece, utf16);
    return found;
  }
  if (IncludeUTF16) CountZeros(piece, found.zeros);
  if (found.zeros[0] + found.zeros[1]) {
    found.isUtf8WithZeros = IsUtf8WithZeros(piece, plain);
    found.eightBit = true;  // for all that is known
    return found;
  }
  PlainBytes common = plain;
  common.is[0x1B] = false;
  size_t start = common.Skip(piece, 0);
  add(JCI_JIS, JisFault(piece, start, plain, found.jis, found.escapes));
  found.eightBit = found.escapes || plain.Skip(piece, start) < piece.size();
  add(JCI_ASCII, AsciiFault(piece, start, plain));
  add(JCI_EUC, EucFault(piece, start, plain));
  add(JCI_SJIS, ShiftJisFault(piece, start, plain));
  add(JCI_UTF8, Utf8Fault(piece, start, plain));
  const bool undecided = found.eightBit && (found.possible >> JCI_EUC & found.possible >> JCI_SJIS & 1);
  if (undecided && !found.escapes) found.possible &= ~NotByLook(piece, plain);
  found.isUtf8WithZeros = found.possible >> JCI_UTF8 & 1;
  found.lineBreak = LastLineBreak(piece, JCI_ASCII);
  return found;
}

uint16_t DetectTextCodes(const std::vector<CodeFindings>& pieces) {
  CodeFindings all{.possible = 0xFFFF, .jis = JCI_JIS};
  for (const CodeFindings& piece : pieces) {
    if (!piece.size) continue;
    all.possible &= piece.possible;
    all.eightBit |= piece.eightBit;
    all.escapes |= piece.escapes;
    if (piece.jis) all.jis = piece.jis;
    if (piece.lineBreak) all.lineBreak = piece.lineBreak;
  }
  std::vector<Candidate> left;
  for (uint8_t code : {JCI_ASCII, JCI_JIS, JCI_EUC, JCI_SJIS, JCI_UTF8, JCI_UTF16LE, JCI_UTF16BE})
    if (all.possible >> code & 1) left.push_back({code == JCI_JIS ? all.jis : code, never, 255});
  return left.empty() ? 0 : JRPair(Choose(left, all.eightBit, all.escapes), all.lineBreak);
}

uint8_t DetectUtf16(const std::vector<CodeFindings>& pieces) {
  size_t zeros[2] = {}, size = 0;
  bool isUtf8WithZeros = true;
  for (const CodeFindings& piece : pieces) {
    // A piece that begins at an odd place sees them the other way round.
    zeros[0] += piece.zeros[size % 2];
    zeros[1] += piece.zeros[1 - size % 2];
    size += piece.size;
    isUtf8WithZeros &= piece.isUtf8WithZeros;
  }
  return Utf16Order(zeros, size, isUtf8WithZeros);
}

bool ReadsAsUtf16(const std::vector<CodeFindings>& before, const std::vector<CodeFindings>& asUtf16) {
  size_t common = 0, size = 0;
  for (const CodeFindings& piece : asUtf16) common += piece.common, size += piece.size;
  return IsCommonEnough(common, size,
                        std::ranges::all_of(before, [](const CodeFindings& piece) { return piece.isUtf8WithZeros; }));
}

namespace {

uint16_t DecideCharCode(Text bytes, uint8_t* rejected, bool quick, bool settleLines) {
  PlainBytes plain(ReadableControls);
  std::vector<Candidate> candidates;
  auto add = [&](uint8_t code, size_t fault) {
    unsigned char byte = fault == never ? 255 : bytes[fault];
    candidates.push_back({code, fault, byte < 0x20 ? byte : uint8_t{255}});
  };
  PlainBytes common = plain;
  common.is[0x1B] = false;
  size_t start = common.Skip(bytes, 0);
  uint8_t jis = JCI_JIS;
  bool escapes = false;
  size_t jisFault = JisFault(bytes, start, plain, jis, escapes);
  add(JCI_ASCII, AsciiFault(bytes, start, plain));
  add(jis, jisFault);
  add(JCI_EUC, EucFault(bytes, start, plain));
  add(JCI_SJIS, ShiftJisFault(bytes, start, plain));
  add(JCI_UTF8, Utf8Fault(bytes, start, plain));
  if (uint8_t order = IncludeUTF16 ? Utf16Order(bytes, plain) : uint8_t{JCI_BINARY}) {
    uint8_t control = 255;
    size_t fault = Utf16Fault(bytes, order, plain, control);
    candidates.push_back({order, fault, control});
  }

  // All candidates read on together, a quick search until one is left.
  size_t end = bytes.size();
  if (quick) {
    std::vector<size_t> faults;
    for (const Candidate& candidate : candidates) faults.push_back(candidate.fault);
    std::sort(faults.rbegin(), faults.rend());
    if (faults[1] != never) {
      end = faults[1] + 1;
      auto last = std::max_element(candidates.begin(), candidates.end(),
                                   [](const Candidate& a, const Candidate& b) { return a.fault < b.fault; });
      if (settleLines) end = std::max(end, SecondLineEnd(bytes, last->code));
      if (end < bytes.size() && bytes[end] == '\n') ++end;
    }
  }

  std::vector<Candidate> left;
  size_t lastFault = 0;
  if (rejected) *rejected = 255;
  for (const Candidate& candidate : candidates) {
    if (candidate.fault >= end) {
      left.push_back(candidate);
    } else if (rejected && candidate.control != 255 && candidate.fault >= lastFault) {
      *rejected = candidate.control;
      lastFault = candidate.fault;
    }
  }
  const auto isLeft = [&](uint8_t code) { return std::ranges::count(left, code, &Candidate::code) > 0; };
  if (isLeft(JCI_EUC) && isLeft(JCI_SJIS) && !escapes) {
    const uint16_t out = NotByLook(bytes.substr(0, end), plain);
    std::erase_if(left, [out](const Candidate& candidate) { return out >> candidate.code & 1; });
  }
  uint8_t code =
      left.empty() ? ChooseBroken(bytes, plain) : Choose(left, plain.Skip(bytes, start) < bytes.size(), escapes);
  return code == JCI_BINARY ? 0 : JRPair(code, LastLineBreak(bytes.substr(0, end), code));
}

}  // namespace

uint32_t HexListToCodeSet(std::string_view text) {
  uint32_t codes = 0;
  while (!text.empty()) {
    size_t comma = std::min(text.find(','), text.size());
    std::string item(text.substr(0, comma));
    text.remove_prefix(std::min(comma + 1, text.size()));
    if (item.empty()) continue;
    long code = std::strtol(item.c_str(), nullptr, 16);
    if (code < 0 || code >= 32) throw ERangeError(FromUnicode(u"数値の値が許される範囲を超えています。"));
    codes |= uint32_t{1} << code;
  }
  return codes;
}

std::string CodeSetToHexList(uint32_t codes) {
  QStringList items;
  for (int code = 0; code < 32; ++code)
    if (codes >> code & 1) items += QString::asprintf("%02X", code);
  return items.join(u',').toStdString();
}

uint16_t DetectTextCodes(Text bytes, uint8_t* rejected, bool quick, bool settleLines) {
  return DecideCharCode(bytes, rejected, quick, settleLines);
}

std::string ReadTellingPart(const FileReader& file, int64_t& at) {
  constexpr size_t part = 1 << 16;
  std::string bytes;
  const auto readOn = [&] {
    bytes.resize(bytes.size() + part);
    const size_t count = file.Read(bytes.data() + bytes.size() - part, part, at);
    bytes.resize(bytes.size() - part + count);
    at += static_cast<int64_t>(count);
    return count == part;
  };
  bool more = readOn();
  while (more && std::ranges::none_of(bytes, [](unsigned char c) { return c >= 0x80 || c == '\x1B'; })) {
    bytes.erase(0, bytes.size() - part);
    more = readOn();
  }
  if (more) readOn();  // a character may be cut in half
  return bytes;
}

uint16_t CheckJRCode(uint8_t* rejected, bool quick, bool settleLines, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  input.Rewind();
  return DecideCharCode(bytes, rejected, quick, settleLines);
}

uint8_t CheckJCode(bool quick, StreamByteArray input) {
  return CodeOf(CheckJRCode(nullptr, quick, false, input));
}

uint8_t CheckRCode(bool quick, StreamByteArray input) {
  return BreakOf(CheckJRCode(nullptr, quick, true, input));
}

ByteOrderMark CheckBOM(Text bytes) {
  for (ByteOrderMark mark : {bomUtf8, bomUtf16LE, bomUtf16BE})
    if (bytes.starts_with(BOMText(mark))) return mark;
  return bomNone;
}

ByteOrderMark CheckBOM(StreamByteArray input) {
  char bytes[3];
  int64_t count = std::min<int64_t>(std::size(bytes), input.Size() - input.GetIndex());
  input.ReadBytes(bytes, count);
  input.Rewind();
  return CheckBOM(Text(bytes, count));
}

bool HasBinaryControl(Text text) {
  const uint32_t readable = ReadableControls | 1 << '\t' | 1 << '\r' | 1 << '\n';
  return std::ranges::any_of(text, [readable](unsigned char byte) { return byte < 0x20 && !(readable >> byte & 1); });
}

bool IsBinary(Text bytes, uint8_t* rejected) {
  PlainBytes plain(ReadableControls);
  size_t start = plain.Skip(bytes, 0);
  size_t ascii = AsciiFault(bytes, start, plain), shiftJis = ShiftJisFault(bytes, start, plain);
  if (rejected) *rejected = 255;
  if (ascii == never || shiftJis == never) return false;
  for (size_t fault : {std::min(ascii, shiftJis), std::max(ascii, shiftJis)})
    if (unsigned char byte = bytes[fault]; rejected && byte < 0x20) *rejected = byte;
  return true;
}

bool IsBinary(uint8_t* rejected, StreamByteArray input) {
  std::string bytes = input.ReadRest();
  input.Rewind();
  return IsBinary(bytes, rejected);
}

}  // namespace vexlor::JConvert
