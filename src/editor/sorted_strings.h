#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// A list of words kept in order: file extensions, reserved words. One comparison sorts and searches:
// without regard to case, then the bytes as they are, so that words differing in case are neighbours.
class SortedStrings {
 public:
  std::function<void()> OnChange;
  // Whether a word that is there already, in whatever case, is not added again.
  bool IgnoreDuplicates = false;

  int Count() const { return static_cast<int>(words_.size()); }
  const std::string& operator[](int index) const;
  auto begin() const { return words_.begin(); }
  auto end() const { return words_.end(); }

  void Add(std::string word);
  void Delete(int index);
  void Clear();
  void Assign(std::vector<std::string> words);
  void Assign(const SortedStrings& other) { Assign(other.words_); }

  // All words, each ending in CR LF.
  std::string Text() const;
  void SetText(std::string_view text);

  // Finds the word in any case, or exactly as written.
  bool Has(std::string_view word) const;
  bool HasExact(std::string_view word) const;

  // OnChange is called once at the end, however many changes lie between.
  void BeginUpdate() { ++updateCount_; }
  void EndUpdate();

 private:
  void Changed();

  std::vector<std::string> words_;
  int updateCount_ = 0;
};

}  // namespace vexlor
