#include "editor/sorted_strings.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Compares the bytes with ASCII letters in lower case; the bytes of a double-byte character stay as they are.
int CompareWords(std::string_view a, std::string_view b) {
  size_t common = std::min(a.size(), b.size());
  bool trail = false;
  for (size_t i = 0; i < common; ++i) {
    unsigned char x = a[i], y = b[i];
    bool lead = !trail && IsLeadByte(x);
    if (!trail && !lead) {
      if (x >= 'A' && x <= 'Z') x += 'a' - 'A';
      if (y >= 'A' && y <= 'Z') y += 'a' - 'A';
    }
    if (x != y) return x < y ? -1 : 1;
    trail = lead;
  }
  return a.size() < b.size() ? -1 : a.size() > b.size();
}

bool Before(std::string_view a, std::string_view b) {
  int order = CompareWords(a, b);
  return order != 0 ? order < 0 : a < b;
}

}  // namespace

bool SameWord(std::string_view a, std::string_view b) {
  return a.size() == b.size() && CompareWords(a, b) == 0;
}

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
  if (IgnoreDuplicates) words.erase(std::unique(words.begin(), words.end(), SameWord), words.end());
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
    const size_t end = std::min(text.find("\r\n"), text.size());
    words.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 2, text.size()));
  }
  Assign(std::move(words));
}

bool SortedStrings::Has(std::string_view word) const {
  auto place = std::lower_bound(words_.begin(), words_.end(), word,
                                [](const std::string& a, std::string_view b) { return CompareWords(a, b) < 0; });
  return place != words_.end() && SameWord(*place, word);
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
