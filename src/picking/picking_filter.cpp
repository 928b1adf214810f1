/*
 * Holds a list's filter text, tests entries against it and keeps a history of earlier texts in the
 * registry. A setter that really changes something rebuilds words_ through FindWords before it
 * calls Refilter, so that Matches works with the new patterns. The history is loaded on demand,
 * and a stamp stored beside it tells whether another list has written since.
 */
#include "picking/picking_filter.h"

#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "platform/registry.h"

namespace vexlor {

void TFindPickingFilterBase::SetMatchCase(bool matchCase) {
  if (matchCase == matchCase_) return;
  const bool wasFiltering = IsFiltering();
  matchCase_ = matchCase;
  FindWords();
  Refilter(wasFiltering, false);
}

void TFindPickingFilterBase::SetAndCondition(bool andCondition) {
  if (andCondition == andCondition_) return;
  andCondition_ = andCondition;
  FindWords();
  Refilter(IsFiltering(), false);
}

void TFindPickingFilterBase::SetFilterText(const std::string& text) {
  if (text == filterText_) return;
  // Has to be read before filterText_ changes, since IsFiltering looks at the text.
  const bool wasFiltering = IsFiltering();
  const auto compare = matchCase_ ? CompareMBCS : CompareMBCSNoCase;
  // A phrase, or a last word, that goes on is found in fewer places only.
  const bool narrowOnly =
      !filterText_.empty() && text.size() > filterText_.size() && compare(text, filterText_, filterText_.size()) == 0;
  filterText_ = text;
  FindWords();
  Refilter(wasFiltering, narrowOnly);
}

void TFindPickingFilterBase::FindWords() {
  words_.clear();
  // With the condition on, "foo bar" gives two patterns that must both occur; with it off, one
  // pattern "foo bar".
  for (std::string& word : andCondition_ ? SplitText(filterText_, ' ') : std::vector{Trim(filterText_)}) {
    if (word.empty()) continue;
    words_.emplace_back().SetMatchCase(matchCase_);
    words_.back().SetPattern(std::move(word));
  }
}

bool TFindPickingFilterBase::Matches(std::string_view text) const {
  // An empty text passes nothing, while one of spaces alone leaves words_ empty and passes
  // everything.
  return !filterText_.empty() &&
         std::ranges::all_of(words_, [&](const CBoyerMooreFinder& word) { return word.Search(text) > 0; });
}

const std::vector<std::string>& TFindPickingFilterBase::GetFilterCandidates() {
  LoadFilterCandidates();
  return candidates_;
}

void TFindPickingFilterBase::AddFilterCandidate(const std::string& text, int maxCount) {
  if (text.empty()) return;
  // Loads first, so that saving doesn't overwrite what another list has added.
  LoadFilterCandidates();
  if (!candidates_.empty() && candidates_[0] == text) return;
  std::erase(candidates_, text);
  // Makes room for the new text: with a limit of 3 and 3 candidates, 2 stay and the insertion
  // brings them back to 3.
  if (maxCount > 0 && candidates_.size() >= static_cast<std::size_t>(maxCount)) candidates_.resize(maxCount - 1);
  candidates_.insert(candidates_.begin(), text);
  SaveFilterCandidates();
}

namespace {

std::string HistoryKey() {
  return RememberedKey("PickingFilter");
}

}  // namespace

void TFindPickingFilterBase::ForgetFilterCandidates() {
  if (Registry().KeyExists(HistoryKey())) Registry().DeleteKey(HistoryKey());
}

// The stamp changes with every write, so that a history that nobody has changed isn't read again.
void TFindPickingFilterBase::LoadFilterCandidates() {
  if (filterName_.empty()) return;
  const RegistryIniFile file(HistoryKey());
  // The seen stamp is the default, so a missing entry counts as unchanged and candidates_ stays.
  const std::string stamp = file.ReadString(filterName_, "UUID", seenStamp_);
  if (stamp == seenStamp_) return;
  candidates_ = SplitLines(file.ReadString(filterName_, "FilterCandidates", ""));
  seenStamp_ = stamp;
}

void TFindPickingFilterBase::SaveFilterCandidates() {
  if (filterName_.empty()) return;
  std::string lines;
  for (const std::string& candidate : candidates_) lines += candidate + "\r\n";
  seenStamp_ = NewGuidText();
  StoreRemembered([&] {
    RegistryIniFile file(HistoryKey());
    file.WriteString(filterName_, "UUID", seenStamp_);
    file.WriteString(filterName_, "FilterCandidates", lines);
  });
}

}  // namespace vexlor
