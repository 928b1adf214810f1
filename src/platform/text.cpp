#include "platform/text.h"

#include <atomic>
#include <mutex>

#include "platform/code_page_932.h"

namespace vexlor {

namespace {

constexpr char32_t rawByte = 0xDC00;    // + byte: one that is no character; a lone surrogate in Unicode
constexpr char32_t rawPair = 0x100000;  // + pair: an unassigned pair that a file holds itself

constexpr size_t pairRows = 60, pairColumns = 192, pairCount = pairRows * pairColumns;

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

// The second bytes 40-7E and 80-FC are the columns 0-187 of a row.
constexpr size_t rowLength = 188;
constexpr unsigned char TrailAt(size_t column) {
  return 0x40 + column + (column >= 0x3F);
}
constexpr size_t ColumnOf(unsigned char trail) {
  return trail - 0x40 - (trail > 0x7F);
}

// The rows that belong to the user, which Unicode has as the private characters from U+E000 on.
constexpr char32_t firstOwn = 0xE000, ownCount = 10 * rowLength;
constexpr bool IsOwnRow(unsigned char lead) {
  return lead >= 0xF0 && lead <= 0xF9;
}

struct Tables {
  char16_t singles[256] = {};           // 0 for lead bytes
  char16_t characters[pairCount] = {};  // 0 for pairs that can be borrowed
  uint16_t codes[0x10000] = {};         // 0 for characters that the code page lacks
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

  for (const CodePageRow& row : codePageRows)
    for (size_t column = 0; column < rowLength; ++column) {
      const char16_t character = row.characters[column];
      if (character == u'·') continue;
      const unsigned char trail = TrailAt(column);
      tables.characters[PairIndex(row.lead, trail)] = character;
      if (!tables.codes[character]) tables.codes[character] = row.lead << 8 | trail;
    }
  return tables;
}

constexpr Tables tables = BuildTables();

// What a pair that can be borrowed stands for in a Shift-JIS file, and the pair of such a character, else 0.
char32_t OriginalCharacter(uint16_t pair) {
  const unsigned char lead = pair >> 8;
  return IsOwnRow(lead) ? firstOwn + (lead - 0xF0) * rowLength + ColumnOf(pair) : rawPair + pair;
}

uint16_t OriginalPair(char32_t character) {
  if (character >= firstOwn && character < firstOwn + ownCount) {
    const size_t number = character - firstOwn;
    return (0xF0 + number / rowLength) << 8 | TrailAt(number % rowLength);
  }
  const uint16_t pair = character - rawPair;
  return character >= rawPair && IsPair(pair) && !IsOwnRow(pair >> 8) && !tables.characters[PairIndex(pair >> 8, pair)]
             ? pair
             : 0;
}

// The characters that hold a borrowed pair. Once given, a pair stays with its character, so reading needs no lock.
class BorrowedPairs {
 public:
  char32_t CharacterOf(size_t index) const {
    const char32_t character = characters_[index].load(std::memory_order_acquire);
    return character ? character : OriginalCharacter(PairAt(index));
  }

  // 0 when none is left.
  uint16_t PairFor(char32_t character) {
    if (uint16_t pair = Find(character)) return pair;
    // Once all pairs are given, no lock is needed. Another thread may have given the last one to this very character
    // since the line above.
    std::atomic<bool>& allGiven = allGiven_[IsLetter(character)];
    if (allGiven.load(std::memory_order_acquire)) return Find(character);
    std::lock_guard lock(mutex_);
    if (uint16_t pair = Find(character)) return pair;
    const size_t index = FreeIndex(character);
    if (index == pairCount) {
      allGiven.store(true, std::memory_order_release);
      return 0;
    }
    characters_[index].store(character, std::memory_order_release);
    std::atomic_ref(pairs_[character]).store(PairAt(index), std::memory_order_release);
    return PairAt(index);
  }

 private:
  uint16_t Find(char32_t character) { return std::atomic_ref(pairs_[character]).load(std::memory_order_acquire); }

  bool IsFree(size_t index) const {
    const uint16_t pair = PairAt(index);
    return IsPair(pair) && !IsHalf(pair >> 8) && !tables.characters[index] && !characters_[index].load();
  }

  // The first two of the user's own rows are for letters and signs alone: after a long Korean or Chinese text "é" still
  // finds a pair.
  static bool IsLetter(char32_t character) { return character < 0x2E80; }
  static constexpr size_t forLetters = PairIndex(0xF2, 0x40);

  // From the end, since files that use such pairs themselves mostly use the first ones; the user's own come last.
  size_t FreeIndex(char32_t character) {
    if (uint16_t pair = OriginalPair(character))
      if (size_t index = PairIndex(pair >> 8, pair); IsFree(index)) return index;
    while (next_ > (IsLetter(character) ? 0 : forLetters)) {
      const size_t index = --next_ % pairCount;
      if (IsOwnRow(PairAt(index) >> 8) == (next_ < pairCount) && IsFree(index)) return index;
    }
    return pairCount;
  }

  std::atomic<char32_t> characters_[pairCount] = {};
  uint16_t pairs_[0x110000] = {};  // by character; only what is used of it takes memory
  std::atomic<bool> allGiven_[2] = {};
  std::mutex mutex_;
  size_t next_ = 2 * pairCount;
};

constinit BorrowedPairs borrowed;

// A long character is a number written in pairs: the first half and one second half for the planes in which Unicode
// has characters, two second halves for the rest.
constexpr size_t halfCount = 3 * rowLength, shortCount = halfCount - 4;

constexpr size_t HalfNumber(unsigned char lead, unsigned char trail) {
  return (lead - (IsSecondHalf(lead) ? firstSecondHalf : firstHalf)) * rowLength + ColumnOf(trail);
}

// Planes 4, which is empty, and 14 take each other's place.
constexpr char32_t SwapPlanes(char32_t character) {
  return (character >> 16 | 0xA) == 0xE ? character ^ 0xA0000 : character;
}

[[gnu::noinline]] void PutLong(char*& to, char32_t character) {
  auto put = [&](unsigned char row, size_t number) {
    *to++ = row + number / rowLength;
    *to++ = TrailAt(number % rowLength);
  };
  const size_t number = SwapPlanes(character), high = number / halfCount;
  if (high < shortCount) {
    put(firstHalf, high);
  } else {
    put(firstHalf, shortCount + high / halfCount);
    put(firstSecondHalf, high % halfCount);
  }
  put(firstSecondHalf, number % halfCount);
}

// `from` stands behind the first pair of a whole long character and moves to its end.
char32_t TakeLong(const unsigned char*& from) {
  size_t number = HalfNumber(from[-2], from[-1]);
  auto add = [&] {
    number = number * halfCount + HalfNumber(from[0], from[1]);
    from += 2;
  };
  if (number >= shortCount) {
    number -= shortCount;
    add();
  }
  add();
  return SwapPlanes(number);
}

std::string_view View(const unsigned char* from, const unsigned char* end) {
  return {reinterpret_cast<const char*>(from), static_cast<size_t>(end - from)};
}

// The character of a pair that the code page lacks; `from` stands behind it and moves on for a long one. This is apart
// so that the usual way stays short.
[[gnu::noinline]] char32_t TakeBorrowed(const unsigned char*& from, const unsigned char* end) {
  if (IsFirstHalf(from[-2]) && LongCharacterLength(View(from - 2, end)) > 2) return TakeLong(from);
  return borrowed.CharacterOf(PairIndex(from[-2], from[-1]));
}

// The character at `from`, which moves behind it.
inline char32_t Take(const unsigned char*& from, const unsigned char* end) {
  unsigned char byte = *from++;
  if (char16_t character = tables.singles[byte]; character || !byte) return character;
  if (from == end || !IsTrailByte(*from)) return rawByte + byte;
  const size_t index = PairIndex(byte, *from++);
  if (char16_t character = tables.characters[index]) return character;
  return TakeBorrowed(from, end);
}

inline void Put(char*& to, char32_t character) {
  uint16_t code = character < 0x80 ? character : character < 0x10000 ? tables.codes[character] : 0;
  if (!code && character && !(code = borrowed.PairFor(character))) return PutLong(to, character);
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
[[gnu::noinline]] size_t FirstOddity(std::string_view text) {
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

// The bytes of the character or borrowed pair at the start of a Shift-JIS file's text.
size_t PairLength(std::string_view text) {
  return text.size() > 1 && IsLeadByte(text[0]) && IsTrailByte(text[1]) ? 2 : 1;
}

// Copies the text and lets `replace` write what stands for each character in it that begins with an unassigned pair
// or is a stray byte. `length` tells how long that is.
template <class Length, class Replace>
std::string ReplaceOddities(std::string_view text, Length length, Replace replace) {
  std::string result;
  while (true) {
    const size_t plain = FirstOddity(text);
    result.append(text.substr(0, plain));
    text.remove_prefix(plain);
    if (text.empty()) return result;
    const size_t size = length(text);
    replace(result, text.substr(0, size));
    text.remove_prefix(size);
  }
}

size_t FirstLength(std::string_view text) {
  return CharacterLength(text, 0);
}

char32_t CharacterOf(std::string_view bytes) {
  const auto* from = reinterpret_cast<Bytes>(bytes.data());
  return Take(from, from + bytes.size());
}

void Append(std::string& text, char32_t character) {
  char bytes[6];
  char* to = bytes;
  Put(to, character);
  text.append(bytes, to);
}

void AppendPair(std::string& text, uint16_t pair) {
  text += static_cast<char>(pair >> 8);
  text += static_cast<char>(pair);
}

// What an unassigned pair or stray byte of a Shift-JIS file is inside.
void AppendOriginal(std::string& text, std::string_view odd) {
  const unsigned char lead = odd[0];
  Append(text, odd.size() == 1 ? rawByte + lead : OriginalCharacter(lead << 8 | static_cast<unsigned char>(odd[1])));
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

std::string FromUnicode(QStringView text) {
  std::string result;
  result.reserve(text.size() * 2);
  char block[4096];
  const char16_t* from = text.utf16();
  const char16_t* end = from + text.size();
  while (from < end) {
    char* to = block;
    while (from < end && to < std::end(block) - 6) {
      char32_t character = *from++;
      if (QChar::isHighSurrogate(character) && from < end && QChar::isLowSurrogate(*from))
        character = QChar::surrogateToUcs4(character, *from++);
      Put(to, character);
    }
    result.append(block, to);
  }
  return result;
}

std::string ToUtf8(std::string_view text) {
  return Convert(text, [](char*& to, Bytes& from, Bytes end) { PutUtf8(to, Take(from, end)); });
}

std::string FromUtf8(std::string_view bytes) {
  return Convert(bytes, [](char*& to, Bytes& from, Bytes end) {
    if (end - from >= 3 && (from[0] & 0xF0) == 0xE0 && (from[1] & 0xC0) == 0x80 && (from[2] & 0xC0) == 0x80) {
      // Three bytes: nearly all Japanese text comes through here.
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
    Put(to, TakeUtf8(from, end));
  });
}

// Signs that the standard names otherwise than the code page does. Input methods give these, and files have one pair
// for both.
static uint16_t StandardPair(char32_t character) {
  switch (character) {
    case U'—':
      return 0x815C;
    case U'〜':
      return 0x8160;
    case U'‖':
      return 0x8161;
    case U'−':
      return 0x817C;
    case U'¢':
      return 0x8191;
    case U'£':
      return 0x8192;
    case U'¬':
      return 0x81CA;
    default:
      return 0;
  }
}

std::string ToShiftJis(std::string_view text, bool* lost) {
  return ReplaceOddities(text, FirstLength, [lost](std::string& result, std::string_view bytes) {
    const char32_t character = CharacterOf(bytes);
    if (uint16_t pair = OriginalPair(character)) {
      AppendPair(result, pair);
    } else if (uint16_t standard = StandardPair(character)) {
      AppendPair(result, standard);
    } else if (character >= rawByte + 0x80 && character <= rawByte + 0xFF) {
      result += static_cast<char>(character);
    } else {
      result += '?';
      if (lost) *lost = true;
    }
  });
}

std::string FromShiftJis(std::string_view bytes) {
  return ReplaceOddities(bytes, PairLength, AppendOriginal);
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
  return ReplaceOddities(text, FirstLength, [](std::string& result, std::string_view bytes) {
    const char32_t character = CharacterOf(bytes);
    if (bytes.size() == 1)
      result += bytes;
    else if (uint16_t pair = OriginalPair(character))
      AppendPair(result, pair);
    else
      AppendStored(result, character);
  });
}

std::string FromStored(std::string_view stored) {
  const std::string text = ReplaceOddities(stored, PairLength, [](std::string& result, std::string_view odd) {
    if (odd.size() == 1)
      result += odd;
    else
      AppendOriginal(result, odd);
  });
  if (text.find(storedSign) == text.npos) return text;
  std::string result;
  for (size_t at = 0; at < text.size();) {
    if (auto [character, length] = ReadStored(std::string_view(text).substr(at)); length) {
      Append(result, character);
      at += length;
    } else {
      length = CharacterLength(text, at);
      result.append(text, at, length);
      at += length;
    }
  }
  return result;
}

size_t LongCharacterLength(std::string_view text) {
  const size_t pairs = HalfNumber(text[0], text[1]) < shortCount ? 2 : 3;
  for (size_t at = 2; at < pairs * 2; at += 2)
    if (at + 1 >= text.size() || !IsSecondHalf(text[at]) || !IsTrailByte(text[at + 1])) return 2;
  return pairs * 2;
}

size_t CharacterStart(std::string_view text, size_t at) {
  // Only first bytes before it can belong to its pair; any other byte ends their run.
  auto pairStart = [text](size_t at) {
    size_t start = at;
    while (start > 0 && IsLeadByte(text[start - 1])) --start;
    while (start + PairLength(text.substr(start)) <= at) start += PairLength(text.substr(start));
    return start;
  };
  const size_t start = pairStart(at);
  size_t first = start;
  for (int halves = 0; halves < 2 && first > 0 && first < text.size() && IsSecondHalf(text[first]); ++halves) {
    first = pairStart(first - 1);
    if (first + CharacterLength(text, first) > start) return first;
  }
  return start;
}

bool IsAssignedPair(unsigned char lead, unsigned char trail) {
  return IsLeadByte(lead) && IsTrailByte(trail) && tables.characters[PairIndex(lead, trail)];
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
