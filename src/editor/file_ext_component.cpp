/*
 * Thins out a sorted list after each change by comparing each word with the one kept before it,
 * which relies on the order to make equal words neighbours.
 */
#include "editor/file_ext_component.h"

#include "foundation/text_helpers.h"

namespace vexlor {

TFileExtComponent::TFileExtComponent(QObject* owner) : TStoreComponent(owner) {
  KeepClean(FileExtList);
}

void TFileExtComponent::KeepClean(SortedStrings& list) {
  list.OnChange = [this, &list] {
    auto same = [this](const std::string& a, const std::string& b) { return MatchCase ? a == b : SameText(a, b); };
    auto blank = [](const std::string& word) {
      return std::all_of(word.begin(), word.end(), [](unsigned char c) { return c <= ' '; });
    };
    std::vector<std::string> kept;
    for (const std::string& word : list) {
      if (kept.empty() || (!blank(word) && !same(kept.back(), word))) kept.push_back(word);
    }
    // Assigns only when words were dropped; otherwise an Assign that reports a change would call
    // this handler without end.
    if (static_cast<int>(kept.size()) != list.Count()) list.Assign(std::move(kept));
  };
}

}  // namespace vexlor
