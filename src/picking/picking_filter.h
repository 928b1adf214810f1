#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "foundation/finder.h"

namespace vexlor {

class VirtualList;

// A list that a filter bar can narrow: messages, TODO comments, commands.
class TPickingFilterBase {
 public:
  virtual ~TPickingFilterBase() = default;

  // The view that shows the list, or null.
  virtual VirtualList* GetListView() const = 0;
  virtual void SetListView(VirtualList* view) = 0;
  virtual bool GetFilterEnabled() const = 0;
  virtual void SetFilterEnabled(bool enabled) = 0;
  virtual bool GetMatchCase() const = 0;
  virtual void SetMatchCase(bool matchCase) = 0;
  // Every word of the filter text must occur; else the whole text is one phrase.
  virtual bool GetAndCondition() const = 0;
  virtual void SetAndCondition(bool andCondition) = 0;
  virtual const std::string& GetFilterText() const = 0;
  virtual void SetFilterText(const std::string& text) = 0;
  bool IsFiltering() const { return GetFilterEnabled() && !GetFilterText().empty(); }
  // Brings the view up to date.
  virtual void Update() = 0;
  // Finds the entries that pass. `wasFiltering` tells which entries the view has shown so far, `narrowOnly` that no
  // entry can pass that did not before.
  virtual void Refilter(bool wasFiltering, bool narrowOnly) = 0;
};

// The filter text, what passes it, and the texts used before. Lists of one name share these, with those of other
// instances too; without a name they last as long as the list.
class TFindPickingFilterBase : public TPickingFilterBase {
 public:
  explicit TFindPickingFilterBase(std::string filterName) : filterName_(std::move(filterName)) {}

  bool GetMatchCase() const override { return matchCase_; }
  void SetMatchCase(bool matchCase) override;
  bool GetAndCondition() const override { return andCondition_; }
  void SetAndCondition(bool andCondition) override;
  const std::string& GetFilterText() const override { return filterText_; }
  void SetFilterText(const std::string& text) override;

  bool Matches(std::string_view text) const;

  // Newest first.
  const std::vector<std::string>& GetFilterCandidates();
  // A limit of 0 is none.
  void AddFilterCandidate(const std::string& text, int maxCount);
  // Those of all lists, in the registry.
  static void ForgetFilterCandidates();

 private:
  void FindWords();
  void LoadFilterCandidates();
  void SaveFilterCandidates();

  const std::string filterName_;
  std::string seenStamp_;
  bool matchCase_ = false;
  bool andCondition_ = true;
  std::string filterText_;
  std::vector<CBoyerMooreFinder> words_;
  std::vector<std::string> candidates_;
};

}  // namespace vexlor
