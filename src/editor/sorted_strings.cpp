/*
 * Keeps a vector of words in the order of Before, which adding and bulk assignment establish and
 * the binary searches rely on. Changes end in Changed, which calls OnChange unless an update is
 * open.
 */
#include "editor/sorted_strings.h"

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool Before(std::string_view a, std::string_view b) {
  int order = CompareMBCSNoCase(a, b);
  // Words equal but for case are ordered by bytes, so A comes before a, and both before B.
  return order != 0 ? order < 0 : a < b;
}

}  // namespace

const std::string& SortedStrings::operator[](int index) const {
  if (index < 0 || index >= Count()) throw EListError(FromUnicode(u"リストのインデックスが範囲を超えています"));
  return words_[index];
}

void SortedStrings::Add(std::string word) {
  if (IgnoreDuplicates && Has(word)) return;
  auto place = std::upper_bound(words_.begin(), words_.end(), word, Before);
  words_.insert(place, std::move(word));
  Changed();
}

// The index check is operator[]'s: a bad index throws before anything is erased.
void SortedStrings::Delete(int index) {
  (*this)[index];
  words_.erase(words_.begin() + index);
  Changed();
}

void SortedStrings::Clear() {
  if (words_.empty()) return;
  words_.clear();
  Changed();
}

void SortedStrings::Assign(std::vector<std::string> words) {
  std::stable_sort(words.begin(), words.end(), Before);
  // unique compares neighbours only, so the sort must come first.
  if (IgnoreDuplicates) words.erase(std::unique(words.begin(), words.end(), SameText), words.end());
  words_ = std::move(words);
  Changed();
}

std::string SortedStrings::Text() const {
  std::string text;
  for (const std::string& word : words_) text += word + "\r\n";
  return text;
}

void SortedStrings::SetText(std::string_view text) {
  std::vector<std::string> words;
  while (!text.empty()) {
    // Without a further CR LF the rest is the last word: "a\r\nb" gives a and b, "a\r\n" only a.
    const size_t end = std::min(text.find("\r\n"), text.size());
    words.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 2, text.size()));
  }
  Assign(std::move(words));
}

bool SortedStrings::Has(std::string_view word) const {
  // Searches by the caseless part of the order alone, landing on the first of the words that
  // differ only in case.
  auto place = std::lower_bound(words_.begin(), words_.end(), word,
                                [](const std::string& a, std::string_view b) { return CompareMBCSNoCase(a, b) < 0; });
  return place != words_.end() && SameText(*place, word);
}

bool SortedStrings::HasExact(std::string_view word) const {
  return std::binary_search(words_.begin(), words_.end(), word, Before);
}

void SortedStrings::EndUpdate() {
  --updateCount_;
  Changed();
}

void SortedStrings::Changed() {
  if (updateCount_ == 0 && OnChange) OnChange();
}

}  // namespace vexlor
