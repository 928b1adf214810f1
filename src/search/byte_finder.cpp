/*
 * Searches raw bytes for one fixed text, sixteen places at a time, and tells whether bytes hold
 * anything outside ASCII or unusual control codes. The constructor picks the two rarest bytes of
 * the text. Find compares just these two and lets IsAt check the full text where both agree.
 * Without matchCase the sought text is made small once, so that later only the searched bytes need
 * folding. Searching changes nothing in the finder.
 */
#include "search/byte_finder.h"

#include <algorithm>
#include <cstring>

#include "platform/text.h"

namespace vexlor {

namespace {

// The compiler makes one instruction of each operation on sixteen bytes.
using Sixteen = unsigned char __attribute__((vector_size(16)));

// The place needs no alignment, but sixteen bytes must be readable from it.
Sixteen Load(const char* place) {
  Sixteen bytes;
  std::memcpy(&bytes, place, sizeof bytes);
  return bytes;
}

// How often a byte stands in source texts, roughly.
int Frequency(char byte) {
  constexpr std::string_view rareToCommon = "zqjkxv9876543wygb2{}1\"'*;#=0-/:(),.mfhupcdlrnasioet_ ";
  const std::size_t place = rareToCommon.find(byte);
  // The position in the list counts: z gives 2 and v gives 7. Negative bytes give 20, and others
  // that aren't listed, such as capitals, 1.
  return place != rareToCommon.npos ? static_cast<int>(place) + 2 : byte < 0 ? 20 : 1;
}

}  // namespace

ByteKinds FindByteKinds(std::string_view bytes) {
  Sixteen all{}, controls{};
  const auto add = [&](Sixteen some) {
    all |= some;
    controls |= reinterpret_cast<Sixteen>((some < ' ') & (some != '\t') & (some != '\r') & (some != '\n'));
  };
  std::size_t at = 0;
  for (; at + sizeof(Sixteen) <= bytes.size(); at += sizeof(Sixteen)) add(Load(bytes.data() + at));
  // The rest is filled up with blanks.
  char rest[sizeof(Sixteen)];
  std::memset(rest, ' ', sizeof rest);
  // Fewer than sixteen bytes are left, perhaps none. A blank sets neither kind, so the filling
  // can't change the answer.
  std::memcpy(rest, bytes.data() + at, bytes.size() - at);
  add(Load(rest));
  ByteKinds kinds;
  for (std::size_t i = 0; i < sizeof(Sixteen); ++i) {
    kinds.eightBit |= all[i] >= 0x80;
    kinds.controls |= controls[i] != 0;
  }
  return kinds;
}

ByteFinder::ByteFinder(std::string sought, bool matchCase) : sought_(std::move(sought)), matchCase_(matchCase) {
  // Each byte for itself, as in the files: the second one of 前 is a letter.
  if (!matchCase_)
    for (char& byte : sought_) byte = LowerAscii(byte);
  const auto rarer = [&](std::size_t a, std::size_t b) { return Frequency(sought_[a]) < Frequency(sought_[b]); };
  for (std::size_t i = 1; i < sought_.size(); ++i)
    if (rarer(i, first_)) first_ = i;
  // In "the" the h is rarest, so first_ is 1 and second_ starts at 0, then moves on to the e. A
  // single byte leaves both at 0.
  if (sought_.size() > 1) second_ = first_ == 0 ? 1 : 0;
  for (std::size_t i = 0; i < sought_.size(); ++i)
    if (i != first_ && rarer(i, second_)) second_ = i;
}

int ByteFinder::Rarity(std::string_view text) {
  // This ends as the frequency of the rarest byte: "view" gets 40 - 7 = 33, and an empty text
  // -1000.
  int commonest = 1000;
  for (const char byte : text) commonest = std::min(commonest, Frequency(LowerAscii(byte)));
  return static_cast<int>(text.size()) * 10 - commonest;
}

bool ByteFinder::IsAt(const char* place) const {
  if (matchCase_) return std::memcmp(place, sought_.data(), sought_.size()) == 0;
  return std::equal(sought_.begin(), sought_.end(), place, [](char a, char b) { return a == LowerAscii(b); });
}

std::size_t ByteFinder::Find(std::string_view bytes, std::size_t from) const {
  if (sought_.empty() || bytes.size() < sought_.size()) return bytes.npos;
  // Ten bytes and a text of three give 8, for the places 0 to 7. Sixteen places that all lie below
  // it keep both loads inside the bytes.
  const std::size_t end = bytes.size() - sought_.size() + 1;  // of the places where it can begin
  // Only letters may be folded: with the bit set, [ would pass for {.
  const auto isLetter = [](char byte) { return byte >= 'a' && byte <= 'z'; };
  const unsigned char a = sought_[first_], b = sought_[second_];
  // With this bit set, both forms of a letter are the small one.
  const unsigned char foldA = !matchCase_ && isLetter(a) ? 0x20 : 0, foldB = !matchCase_ && isLetter(b) ? 0x20 : 0;
  const auto match = [&](const char* place) {
    return ((Load(place + first_) | foldA) == a) & ((Load(place + second_) | foldB) == b);
  };
  const auto isAny = [](auto equal) {
    std::uint64_t halves[2];
    std::memcpy(halves, &equal, sizeof halves);
    return (halves[0] | halves[1]) != 0;
  };
  for (; from + 16 <= end; from += 16) {
    const char* place = bytes.data() + from;
    for (; from + 64 <= end && !isAny(match(place) | match(place + 16) | match(place + 32) | match(place + 48));
         from += 64)
      place += 64;
    if (from + 16 > end) break;
    const auto equal = match(place);
    if (!isAny(equal)) continue;
    for (int i = 0; i < 16; ++i)
      if (equal[i] && IsAt(place + i)) return from + i;
  }
  for (; from < end; ++from)
    if (IsAt(bytes.data() + from)) return from;
  return bytes.npos;
}

}  // namespace vexlor
