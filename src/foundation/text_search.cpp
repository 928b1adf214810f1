#include "foundation/text_search.h"

#include "foundation/double_byte.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Bytes that separate words; the underscore is one, unlike in the editor.
bool IsDelimiter(unsigned char byte) {
  return byte < 0x30 || (byte >= 0x3A && byte <= 0x40) || (byte >= 0x5B && byte <= 0x60) ||
         (byte >= 0x7B && byte <= 0x80) || (byte >= 0xA0 && byte <= 0xA5) || byte >= 0xFD;
}

class Search {
 public:
  Search(std::string_view text, std::string_view sought, TSearchOptions options) : text_(text), options_(options) {
    for (size_t at = 0; at < sought.size();) {
      FullWidth character = CharacterAt(sought, at);
      sought_.push_back(character.character);
      at += character.length;
    }
    // Where every character stands for itself alone, the search for bytes is much faster.
    if (Has(sfrMatchCase) && !Has(sfrNoMatchZenkaku))
      bytes_ = Has(sfrIncludeCRLF) || Has(sfrIncludeSpace) ? sought.substr(0, CharacterLength(sought, 0)) : sought;
    for (int byte = 0; byte < 256; ++byte) {
      char alone = byte;
      first_[byte] = (byte >= 0x80 && sought_[0] >= 0x100) || CharacterAt({&alone, 1}, 0).character == sought_[0];
    }
    shortest_ = Has(sfrNoMatchZenkaku) ? sought_.size() : sought.size();
  }

  bool Down(TSearchInfo& info) const {
    size_t at = info.Start + info.Length;
    while (at < text_.size() && CharacterStart(text_, at) != at) ++at;
    while (at + shortest_ <= text_.size()) {
      if (!bytes_.empty()) {
        const void* found = memmem(text_.data() + at, text_.size() - at, bytes_.data(), bytes_.size());
        if (!found) return false;
        at = static_cast<const char*>(found) - text_.data();
        if (CharacterStart(text_, at) != at) {
          ++at;
          continue;
        }
      }
      if (first_[static_cast<unsigned char>(text_[at])] && Matches(at, info)) return true;
      at += CharacterLength(text_, at);
    }
    return false;
  }

  bool Up(TSearchInfo& info) const {
    int64_t at = info.Start;
    if (Has(sfrNoMatchZenkaku))
      for (size_t count = sought_.size(); count > 0 && at > 0; --count) at = Before(at);
    else
      at -= shortest_;
    for (; at >= 0; --at) {
      if (!bytes_.empty()) {
        size_t found = text_.rfind(bytes_, at);
        if (found == text_.npos) return false;
        at = found;
      }
      if (static_cast<int64_t>(CharacterStart(text_, at)) == at && Matches(at, info)) return true;
    }
    return false;
  }

 private:
  bool Has(TSearchOption option) const { return options_ & option; }

  // A character as it is compared, and its length in the text. A long one is compared pair by pair.
  FullWidth CharacterAt(std::string_view text, size_t at) const {
    unsigned char byte = text[at];
    FullWidth character = {byte, 1};
    if (Has(sfrNoMatchZenkaku))
      character = FullWidthAt(text, at);
    else if (CharacterLength(text, at) > 1)
      character = {static_cast<uint16_t>(byte << 8 | static_cast<unsigned char>(text[at + 1])), 2};
    if (!Has(sfrMatchCase))
      character.character = character.character < 0x100
                                ? static_cast<unsigned char>(UpperAscii(char(character.character)))
                                : UpperPair(character.character);
    return character;
  }

  // The start of the character before a place; katakana and its sound mark are one.
  size_t Before(size_t at) const {
    size_t before = CharacterStart(text_, at - 1);
    if (before > 0 && (text_[before] == '\xDE' || text_[before] == '\xDF')) {
      size_t letter = CharacterStart(text_, before - 1);
      if (letter + 1 == before && FullWidthAt(text_, letter).length == 2) return letter;
    }
    return before;
  }

  int Skipped(size_t at) const {
    char byte = text_[at];
    if (Has(sfrIncludeCRLF) && (byte == '\r' || byte == '\n')) return 1;
    if (!Has(sfrIncludeSpace)) return 0;
    return byte == ' ' || byte == '\t' ? 1 : text_.substr(at).starts_with("\x81\x40") ? 2 : 0;
  }

  bool Matches(size_t start, TSearchInfo& info) const {
    if (Has(sfrWholeWord)) {
      if (IsDelimiter(text_[start])) return false;
      // A second byte may look like a delimiter.
      if (start > 0 && (!IsDelimiter(text_[start - 1]) || CharacterStart(text_, start - 1) != start - 1)) return false;
    }
    size_t at = start;
    for (size_t matched = 0; matched < sought_.size();) {
      if (at >= text_.size()) return false;
      FullWidth character = CharacterAt(text_, at);
      if (character.character == sought_[matched]) {
        at += character.length;
        ++matched;
      } else if (int skipped = matched ? Skipped(at) : 0) {
        at += skipped;
      } else {
        return false;
      }
    }
    if (Has(sfrWholeWord) && at < text_.size() && !IsDelimiter(text_[at])) return false;
    info = {static_cast<int64_t>(start), static_cast<int64_t>(at - start)};
    return true;
  }

  std::string_view text_;
  TSearchOptions options_;
  std::vector<uint16_t> sought_;
  std::string_view bytes_;  // what every match begins with, if that is known
  bool first_[256];         // the bytes that a match can begin with
  size_t shortest_;         // bytes that a match takes at least
};

}  // namespace

bool SearchText(std::string_view buffer, TSearchInfo& info, std::string_view text, TSearchOptions options) {
  int64_t size = buffer.size();
  if (text.empty() || buffer.empty() || info.Start < 0 || info.Start > size || info.Length < 0) return false;
  Search search(buffer, text, options);
  return options & sfrDown ? search.Down(info) : search.Up(info);
}

bool SearchStrings(int count, const std::function<std::string(int)>& line, TStringsSearchInfo& info,
                   std::string_view text, TSearchOptions options) {
  TSearchInfo found{info.Start, 0};
  for (int index = info.Line; index < count; ++index, found = {}) {
    if (!SearchText(line(index), found, text, (options | sfrDown) & ~sfrIncludeCRLF)) continue;
    info = {index, found.Start, found.Length};
    return true;
  }
  return false;
}

}  // namespace vexlor
