/*
 * Searches with a skip table in the manner of Boyer-Moore: it looks at the byte where a hit would
 * end, or begin when going backward, and jumps as far as that byte allows. Each setter that
 * affects the table rebuilds it, so Search itself changes nothing. Only when the skip is 0 does
 * Matches compare the whole pattern and check character and word borders.
 */
#include "foundation/finder.h"

#include "foundation/double_byte.h"
#include "platform/text.h"

namespace vexlor {

bool IsWordByte(unsigned char byte) {
  return (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') || byte == '_';
}

bool IsWholeWordMatch(std::string_view text, int position, int length) {
  if (length <= 0) return true;
  // A second byte may look like a letter.
  auto isWord = [&](size_t at) { return at < text.size() && IsWordByte(text[at]) && CharacterStart(text, at) == at; };
  const size_t begin = position - 1, end = begin + length;
  // An edge is inside a word only when the bytes on both sides belong to words: "bar" is whole in
  // "foo-bar" but not in "foo_bar".
  if (begin > 0 && isWord(begin) && isWord(begin - 1)) return false;
  return !(isWord(end - 1) && isWord(end));
}

void CBoyerMooreFinder::SetPattern(std::string pattern) {
  pattern_ = std::move(pattern);
  Build();
}

void CBoyerMooreFinder::SetMatchCase(bool on) {
  matchCase_ = on;
  Build();
}

void CBoyerMooreFinder::SetBackward(bool on) {
  backward_ = on;
  Build();
}

void CBoyerMooreFinder::Build() {
  otherCase_ = pattern_;
  if (!matchCase_) {
    // Steps by whole characters, so that a second byte that looks like a letter keeps its value.
    for (size_t at = 0; at < pattern_.size(); at += CharacterLength(pattern_, at)) {
      const char letter = pattern_[at];
      otherCase_[at] = UpperAscii(letter) != letter ? UpperAscii(letter) : LowerAscii(letter);
    }
  }
  const int length = static_cast<int>(pattern_.size());
  skip_.fill(length);
  retry_ = length;
  // `place` counts from the far end of a hit.
  auto set = [&](int place) {
    const size_t at = backward_ ? place : length - 1 - place;
    const unsigned char bytes[] = {static_cast<unsigned char>(pattern_[at]),
                                   static_cast<unsigned char>(otherCase_[at])};
    if (place == 0) retry_ = std::min(skip_[bytes[0]], skip_[bytes[1]]);
    skip_[bytes[0]] = skip_[bytes[1]] = place;
  };
  // Runs from the near end to the far end, so the smallest distance wins for a repeated byte.
  // Forward, "abcab" gives c 2, a 1 and b 0, and retry_ keeps the 3 that b had before its 0.
  for (int place = length - 1; place >= 0; --place) set(place);
}

bool CBoyerMooreFinder::Matches(std::string_view text, size_t at) const {
  for (size_t i = 0; i < pattern_.size(); ++i)
    if (text[at + i] != pattern_[i] && text[at + i] != otherCase_[i]) return false;
  return CharacterStart(text, at) == at &&
         (!wholeWord_ || IsWholeWordMatch(text, static_cast<int>(at) + 1, static_cast<int>(pattern_.size())));
}

int CBoyerMooreFinder::Search(std::string_view text, size_t start, size_t limit) const {
  const size_t length = pattern_.size();
  if (length == 0 || text.size() < length) return 0;
  auto skip = [&](size_t at) { return skip_[static_cast<unsigned char>(text[at])]; };
  if (backward_) {
    // Signed, because the position may fall below 0 on the last step.
    for (auto at = static_cast<ptrdiff_t>(text.size() - length); at >= static_cast<ptrdiff_t>(limit);) {
      int step = skip(at);
      if (step == 0) {
        if (Matches(text, at)) return static_cast<int>(at) + 1;
        step = retry_;
      }
      at -= step;
    }
    return 0;
  }
  const size_t end = limit == 0 ? text.size() : std::min(limit, text.size());
  // Looking for "abcab" in "xxabcab", `last` starts at 4 on c, skips 2 to the final b, and the hit
  // is returned as 3.
  for (size_t last = start + length - 1; last < end;) {
    int step = skip(last);
    if (step == 0) {
      if (Matches(text, last + 1 - length)) return static_cast<int>(last + 2 - length);
      step = retry_;
    }
    last += step;
  }
  return 0;
}

}  // namespace vexlor
