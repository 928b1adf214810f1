#include "platform/text.h"

#include <atomic>
#include <mutex>

#include "platform/code_page_932.h"

namespace vexlor {

namespace {

constexpr char32_t rawByte = 0xDC00;      // + byte: one that is no character; a lone surrogate in Unicode
constexpr char32_t rawPair = 0x100000;    // + pair: an unassigned pair that a file holds itself
constexpr uint16_t missingSign = 0x81AC;  // 〓

constexpr size_t pairRows = 60, pairColumns = 192;

// Lead bytes 81-9F and E0-FC are the rows 0-59.
constexpr size_t PairIndex(unsigned char lead, unsigned char trail) {
  return ((lead ^ 0x20) - 0xA1) * pairColumns + trail - 0x40;
}

constexpr uint16_t PairAt(size_t index) {
  return ((index / pairColumns + 0xA1) ^ 0x20) << 8 | (index % pairColumns + 0x40);
}

constexpr bool IsPair(uint16_t pair) {
  return IsLeadByte(pair >> 8) && IsTrailByte(pair & 0xFF);
}

struct Tables {
  char16_t singles[256] = {};                        // 0 for lead bytes
  char16_t characters[pairRows * pairColumns] = {};  // 0 for unassigned pairs
  uint16_t codes[0x10000] = {};                      // 0 for characters that the code page lacks
};

constexpr Tables BuildTables() {
  Tables tables;
  auto single = [&](int byte, char16_t character) {
    tables.singles[byte] = character;
    tables.codes[character] = byte;
  };
  for (int byte = 0; byte <= 0x80; ++byte) single(byte, byte);
  for (int byte = 0xA1; byte <= 0xDF; ++byte) single(byte, 0xFF61 + byte - 0xA1);
  single(0xA0, 0xF8F0);
  for (int byte = 0xFD; byte <= 0xFF; ++byte) single(byte, 0xF8F1 + byte - 0xFD);

  auto pair = [&](int lead, int column, char16_t character) {
    int trail = 0x40 + column + (column >= 0x3F);
    tables.characters[PairIndex(lead, trail)] = character;
    if (!tables.codes[character]) tables.codes[character] = lead << 8 | trail;
  };
  for (const CodePageRow& row : codePageRows)
    for (int column = 0; column < 188; ++column)
      if (row.characters[column] != u'·') pair(row.lead, column, row.characters[column]);
  for (int column = 0; column < 10 * 188; ++column) pair(0xF0 + column / 188, column % 188, 0xE000 + column);
  return tables;
}

constexpr Tables tables = BuildTables();

// The unassigned pair that the character stands for, else 0.
uint16_t RawPairOf(char32_t character) {
  if (character < rawPair) return 0;
  uint16_t pair = character - rawPair;
  return IsPair(pair) && !tables.characters[PairIndex(pair >> 8, pair & 0xFF)] ? pair : 0;
}

// The characters that hold an unassigned pair. Once given, a pair stays with its character, so reading needs
// no lock.
class BorrowedPairs {
 public:
  // A pair that nobody holds stands for itself.
  char32_t CharacterOf(size_t index) const {
    char32_t character = characters_[index].load(std::memory_order_acquire);
    return character ? character : rawPair + PairAt(index);
  }

  // 0 when none is left.
  uint16_t PairFor(char32_t character) {
    size_t slot = 0;
    if (uint16_t pair = Find(character, slot)) return pair;
    std::lock_guard lock(mutex_);
    if (uint16_t pair = Find(character, slot)) return pair;
    size_t index = FreeIndex(character);
    if (index == none) {
      ranOut_ = true;
      return 0;
    }
    characters_[index].store(character, std::memory_order_release);
    slots_[slot].store(uint64_t{character} << 16 | PairAt(index), std::memory_order_release);
    return PairAt(index);
  }

  bool RanOut() const { return ranOut_; }

 private:
  static constexpr size_t none = ~size_t{0};
  static constexpr size_t slotCount = 4096;  // more than twice the 1676 pairs

  uint16_t Find(char32_t character, size_t& slot) const {
    for (slot = character * 0x9E3779B1u >> 20;; slot = (slot + 1) % slotCount) {
      uint64_t entry = slots_[slot].load(std::memory_order_acquire);
      if (!entry) return 0;
      if (entry >> 16 == character) return entry & 0xFFFF;
    }
  }

  bool IsFree(size_t index) const {
    return IsPair(PairAt(index)) && !tables.characters[index] && !characters_[index].load();
  }

  // From the end, since files that use unassigned pairs themselves mostly use the first ones.
  size_t FreeIndex(char32_t character) {
    if (uint16_t pair = RawPairOf(character))
      if (size_t index = PairIndex(pair >> 8, pair & 0xFF); IsFree(index)) return index;
    while (next_ > 0)
      if (IsFree(--next_)) return next_;
    return none;
  }

  std::atomic<char32_t> characters_[pairRows * pairColumns] = {};
  std::atomic<uint64_t> slots_[slotCount] = {};  // character * 65536 + pair
  std::atomic<bool> ranOut_ = false;
  std::mutex mutex_;
  size_t next_ = pairRows * pairColumns;  // every free pair lies before it
};

constinit BorrowedPairs borrowed;

// The character at `from`, which moves behind it.
inline char32_t Take(const unsigned char*& from, const unsigned char* end) {
  unsigned char byte = *from++;
  if (char16_t character = tables.singles[byte]; character || !byte) return character;
  if (from == end || !IsTrailByte(*from)) return rawByte + byte;
  size_t index = PairIndex(byte, *from++);
  char16_t character = tables.characters[index];
  return character ? character : borrowed.CharacterOf(index);
}

// Its byte or pair, 0 when no pair is left.
inline uint16_t CodeOf(char32_t character) {
  if (character < 0x80) return character;
  if (character < 0x10000)
    if (uint16_t code = tables.codes[character]) return code;
  return borrowed.PairFor(character);
}

inline void Put(char*& to, char32_t character, bool* lost) {
  uint16_t code = CodeOf(character);
  if (!code && character) {
    code = missingSign;
    if (lost) *lost = true;
  }
  if (code > 0xFF) *to++ = code >> 8;
  *to++ = code;
}

inline void PutUtf8(char*& to, char32_t character) {
  if (character < 0x80) {
    *to++ = character;
  } else if (character < 0x800) {
    *to++ = 0xC0 | character >> 6;
    *to++ = 0x80 | (character & 0x3F);
  } else if (character < 0x10000) {
    if (character >= rawByte + 0x80 && character <= rawByte + 0xFF) {
      *to++ = character - rawByte;
      return;
    }
    *to++ = 0xE0 | character >> 12;
    *to++ = 0x80 | (character >> 6 & 0x3F);
    *to++ = 0x80 | (character & 0x3F);
  } else {
    *to++ = 0xF0 | character >> 18;
    *to++ = 0x80 | (character >> 12 & 0x3F);
    *to++ = 0x80 | (character >> 6 & 0x3F);
    *to++ = 0x80 | (character & 0x3F);
  }
}

// The character at `from`, which moves behind it; a byte that starts none counts alone.
inline char32_t TakeUtf8(const unsigned char*& from, const unsigned char* end) {
  unsigned char first = *from++;
  if (first < 0x80) return first;
  auto follows = [&](int at) { return end - from > at && (from[at] & 0xC0) == 0x80; };
  if (first >= 0xE0 && first < 0xF0 && follows(0) && follows(1)) {
    char32_t character = (first & 0x0F) << 12 | (from[0] & 0x3F) << 6 | (from[1] & 0x3F);
    if (character >= 0x800 && (character < 0xD800 || character > 0xDFFF)) {
      from += 2;
      return character;
    }
  } else if (first >= 0xC2 && first < 0xE0 && follows(0)) {
    return (first & 0x1F) << 6 | (*from++ & 0x3F);
  } else if (first >= 0xF0 && first < 0xF5 && follows(0) && follows(1) && follows(2)) {
    char32_t character = (first & 0x07) << 18 | (from[0] & 0x3F) << 12 | (from[1] & 0x3F) << 6 | (from[2] & 0x3F);
    if (character >= 0x10000 && character <= 0x10FFFF) {
      from += 3;
      return character;
    }
  }
  return rawByte + first;
}

// Converts all bytes through a small block, so that the result grows without being filled twice. Runs of ASCII,
// the same in every code here, are copied eight bytes at a time.
template <class Step>
std::string Convert(std::string_view bytes, Step step) {
  std::string result;
  result.reserve(bytes.size());
  const auto* from = reinterpret_cast<const unsigned char*>(bytes.data());
  const auto* end = from + bytes.size();
  char block[4096];
  while (from < end) {
    char* to = block;
    while (from < end && to < std::end(block) - 8) {
      if (*from < 0x80 && end - from >= 8) {
        uint64_t eight;
        std::memcpy(&eight, from, 8);
        std::memcpy(to, from, 8);
        uint64_t high = eight & 0x8080808080808080u;
        int plain = high ? __builtin_ctzll(high) / 8 : 8;
        from += plain;
        to += plain;
      } else {
        step(to, from, end);
      }
    }
    result.append(block, to);
  }
  return result;
}

using Bytes = const unsigned char*;

// Where the first unassigned pair or stray byte stands.
size_t FirstOddity(std::string_view text) {
  const auto* begin = reinterpret_cast<Bytes>(text.data());
  const auto* end = begin + text.size();
  for (const auto* from = begin; from < end;) {
    if (*from < 0x80 && end - from >= 8) {
      uint64_t eight;
      std::memcpy(&eight, from, 8);
      uint64_t high = eight & 0x8080808080808080u;
      from += high ? __builtin_ctzll(high) / 8 : 8;
    } else if (!IsLeadByte(*from)) {
      ++from;
    } else if (end - from < 2 || !IsTrailByte(from[1]) || !tables.characters[PairIndex(from[0], from[1])]) {
      return from - begin;
    } else {
      from += 2;
    }
  }
  return text.size();
}

// Copies the text and lets `replace` write what stands for each unassigned pair and stray byte in it.
template <class Replace>
std::string ReplaceOddities(std::string_view text, Replace replace) {
  std::string result;
  while (true) {
    size_t plain = FirstOddity(text);
    result.append(text.substr(0, plain));
    text.remove_prefix(plain);
    if (text.empty()) return result;
    size_t length = CharacterLength(text, 0);
    replace(result, text.substr(0, length));
    text.remove_prefix(length);
  }
}

char32_t CharacterOf(std::string_view bytes) {
  const auto* from = reinterpret_cast<Bytes>(bytes.data());
  return Take(from, from + bytes.size());
}

void Append(std::string& text, char32_t character, bool* lost) {
  char bytes[2];
  char* to = bytes;
  Put(to, character, lost);
  text.append(bytes, to);
}

}  // namespace

QString ToUnicode(std::string_view text) {
  QString result(text.size(), Qt::Uninitialized);
  auto* to = reinterpret_cast<char16_t*>(result.data());
  const auto* begin = to;
  const auto* from = reinterpret_cast<Bytes>(text.data());
  const auto* end = from + text.size();
  while (from < end) {
    char32_t character = Take(from, end);
    if (character < 0x10000) {
      *to++ = character;
    } else {
      *to++ = QChar::highSurrogate(character);
      *to++ = QChar::lowSurrogate(character);
    }
  }
  result.truncate(to - begin);
  return result;
}

std::string FromUnicode(QStringView text, bool* lost) {
  std::string result;
  result.reserve(text.size() * 2);
  char block[4096];
  const char16_t* from = text.utf16();
  const char16_t* end = from + text.size();
  while (from < end) {
    char* to = block;
    while (from < end && to < std::end(block) - 2) {
      char32_t character = *from++;
      if (QChar::isHighSurrogate(character) && from < end && QChar::isLowSurrogate(*from))
        character = QChar::surrogateToUcs4(character, *from++);
      Put(to, character, lost);
    }
    result.append(block, to);
  }
  return result;
}

std::string ToUtf8(std::string_view text) {
  return Convert(text, [](char*& to, Bytes& from, Bytes end) { PutUtf8(to, Take(from, end)); });
}

std::string FromUtf8(std::string_view bytes, bool* lost) {
  return Convert(bytes, [lost](char*& to, Bytes& from, Bytes end) {
    if (end - from >= 3 && (from[0] & 0xF0) == 0xE0 && (from[1] & 0xC0) == 0x80 && (from[2] & 0xC0) == 0x80) {
      // The way of nearly all Japanese.
      const char32_t character = (from[0] & 0x0F) << 12 | (from[1] & 0x3F) << 6 | (from[2] & 0x3F);
      const uint16_t code = tables.codes[character];
      if (character >= 0x800 && code > 0xFF) {
        to[0] = code >> 8;
        to[1] = code;
        to += 2;
        from += 3;
        return;
      }
    }
    Put(to, TakeUtf8(from, end), lost);
  });
}

std::string ToShiftJis(std::string_view text, bool* lost) {
  return ReplaceOddities(text, [lost](std::string& result, std::string_view bytes) {
    char32_t character = CharacterOf(bytes);
    if (uint16_t pair = RawPairOf(character)) {
      result += static_cast<char>(pair >> 8);
      result += static_cast<char>(pair);
    } else if (character >= rawByte + 0x80 && character <= rawByte + 0xFF) {
      result += static_cast<char>(character);
    } else {
      result += '?';
      if (lost) *lost = true;
    }
  });
}

std::string FromShiftJis(std::string_view bytes, bool* lost) {
  return ReplaceOddities(bytes, [lost](std::string& result, std::string_view odd) {
    unsigned char lead = odd[0];
    Append(result, odd.size() == 1 ? rawByte + lead : rawPair + (lead << 8 | static_cast<unsigned char>(odd[1])), lost);
  });
}

namespace {

constexpr std::string_view storedSign = "\x81\xAC{";

// The character that a stored form at the start of the text names, and its length; 0 when there is none.
std::pair<char32_t, size_t> ReadStored(std::string_view text) {
  if (!text.starts_with(storedSign)) return {};
  char32_t character = 0;
  size_t at = storedSign.size();
  for (; at < text.size() && at < storedSign.size() + 6; ++at) {
    int digit = std::string_view("0123456789ABCDEF").find(text[at]);
    if (digit < 0) break;
    character = character * 16 + digit;
  }
  if (!character || character > 0x10FFFF || at == text.size() || text[at] != '}') return {};
  return {character, at + 1};
}

void AppendStored(std::string& text, char32_t character) {
  text += storedSign;
  text += QByteArray::number(uint(character), 16).toUpper().toStdString();
  text += '}';
}

}  // namespace

std::string ToStored(std::string_view text) {
  // What only looks like a stored form must not be read as one.
  std::string plain;
  if (text.find(storedSign) != text.npos) {
    for (size_t at = 0; at < text.size();) {
      size_t length = CharacterLength(text, at);
      if (ReadStored(text.substr(at)).second)
        AppendStored(plain, 0x3013);
      else
        plain += text.substr(at, length);
      at += length;
    }
    text = plain;
  }
  return ReplaceOddities(text, [](std::string& result, std::string_view bytes) {
    if (bytes.size() == 1)
      result += bytes;
    else
      AppendStored(result, CharacterOf(bytes));
  });
}

std::string FromStored(std::string_view stored) {
  if (stored.find(storedSign) == stored.npos) return std::string(stored);
  std::string result;
  for (size_t at = 0; at < stored.size();) {
    if (auto [character, length] = ReadStored(stored.substr(at)); length) {
      Append(result, character, nullptr);
      at += length;
    } else {
      length = CharacterLength(stored, at);
      result += stored.substr(at, length);
      at += length;
    }
  }
  return result;
}

bool IsAssignedPair(unsigned char lead, unsigned char trail) {
  return IsLeadByte(lead) && IsTrailByte(trail) && tables.characters[PairIndex(lead, trail)];
}

bool PairsRanOut() {
  return borrowed.RanOut();
}

std::string UpperAscii(std::string text) {
  for (size_t at = 0; at < text.size(); at += CharacterLength(text, at)) text[at] = UpperAscii(text[at]);
  return text;
}

std::string LowerAscii(std::string text) {
  for (size_t at = 0; at < text.size(); at += CharacterLength(text, at)) text[at] = LowerAscii(text[at]);
  return text;
}

namespace {

struct CaseRange {
  uint16_t lower, last, upper;
};

// Latin, Greek, Cyrillic and Roman numerals, which stand twice.
constexpr CaseRange caseRanges[] = {{0x8281, 0x829A, 0x8260}, {0x83BF, 0x83D6, 0x839F}, {0x8470, 0x847E, 0x8440},
                                    {0x8480, 0x8491, 0x844F}, {0xFA40, 0xFA49, 0x8754}, {0xEEEF, 0xEEF8, 0x8754}};

template <char single(char), uint16_t pair(uint16_t)>
std::string ChangeCase(std::string text) {
  for (size_t at = 0; at < text.size();) {
    if (CharacterLength(text, at) == 1) {
      text[at] = single(text[at]);
      ++at;
    } else {
      uint16_t changed = pair(static_cast<unsigned char>(text[at]) << 8 | static_cast<unsigned char>(text[at + 1]));
      text[at++] = changed >> 8;
      text[at++] = changed;
    }
  }
  return text;
}

}  // namespace

uint16_t UpperPair(uint16_t pair) {
  for (const CaseRange& range : caseRanges)
    if (pair >= range.lower && pair <= range.last) return pair - range.lower + range.upper;
  return pair;
}

uint16_t LowerPair(uint16_t pair) {
  for (const CaseRange& range : caseRanges)
    if (pair >= range.upper && pair <= range.upper + range.last - range.lower) return pair - range.upper + range.lower;
  return pair;
}

std::string AnsiUpperCase(std::string text) {
  return ChangeCase<UpperAscii, UpperPair>(std::move(text));
}

std::string AnsiLowerCase(std::string text) {
  return ChangeCase<LowerAscii, LowerPair>(std::move(text));
}

}  // namespace vexlor
