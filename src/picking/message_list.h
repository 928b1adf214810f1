#pragma once

#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "controls/virtual_list.h"
#include "picking/message_block.h"
#include "picking/picking_filter.h"

namespace vexlor {

class TBoldMessageObject;
class TextWidths;
struct DocumentHost;

// The entries of the message window, or of a copy of it that was stored under a name. It holds a reference on each.
class TMessageList : public TFindPickingFilterBase, private VirtualRows {
 public:
  explicit TMessageList(DocumentHost& host);
  ~TMessageList() override;
  TMessageList(const TMessageList&) = delete;
  TMessageList& operator=(const TMessageList&) = delete;

  using Entries = std::vector<TBoldMessageObject*>;

  // With `takeOver` the caller's reference passes to the list.
  int Add(TBoldMessageObject* entry, bool takeOver) { return AddRange({entry}, takeOver); }
  // The index of the first one among all entries.
  int AddRange(const Entries& entries, bool takeOver);
  // Each line is an entry. Of a million few are ever asked for, and only these are made.
  void AddBlocks(const MessageBlocks& blocks);
  void Clear();
  void RemoveOldest(int count);
  // Removes the oldest when all take more memory than that.
  void KeepBelow(std::size_t bytes);
  // What is added from now on belongs together: its first entry comes to the top of the view, which then follows the
  // last one until the user selects something or scrolls.
  void BeginRun(const std::string& folder = {});
  // The same for a search, which leaves the errors above to the user.
  void BeginSearch();
  // The folder from which the newest run names its files.
  void SetRunFolder(const std::string& folder);
  // The row from which the next place is looked for: behind the selected one, at the first of several, else where the
  // run begins.
  int NextRow() const;
  // The same for the next error. Who has looked something up by a search goes on where the errors were left.
  int NextErrorRow() const { return RowFrom(NextErrorIndex()); }
  // Whether a search has said it.
  bool IsFromSearch(int row) const { return RunOf(IndexOf(row)).isSearch; }
  void Assign(const TMessageList& source);
  // In place of what the list held.
  void Assign(const Entries& entries);

  // These count all entries, whatever is shown.
  const Entries& All() const;
  int TotalCount() const { return static_cast<int>(entries_.size()); }
  std::string_view TextOf(int index) const;
  std::string GetAllText() const;
  // What is shown: all entries, or those that pass the filter.
  Entries Shown() const;
  int Count() const { return static_cast<int>(IsFiltering() ? filtered_.size() : entries_.size()); }
  TBoldMessageObject* GetItem(int index) const { return Entry(IndexOf(index)); }
  // The folders from which this may name its files, the likeliest first: those where make or ninja was when it came,
  // several when it builds them side by side, and that of the run. Each has a final "/"; some begin in the project's.
  std::vector<std::string> FoldersOf(const TBoldMessageObject& entry) const;
  std::string_view GetText(int index) const { return TextOf(IndexOf(index)); }
  // The entry that came before this one, shown or not.
  std::string_view GetTextAbove(int index) const {
    const int all = IndexOf(index);
    return all > 0 ? TextOf(all - 1) : std::string_view();
  }
  // Without an object, which a million rows that are looked through needn't have.
  bool IsOnlyText(int index) const {
    const int all = IndexOf(index);
    return !entries_[all] && BlockOf(all).content->hits.empty();
  }
  // -1 when nothing is selected.
  int GetSelectedIndex() const { return view_ ? view_->SelectedRow() : -1; }
  // Shows it with some of the messages around it.
  void SetSelectedIndex(int index);
  // The same for an error, behind which the user goes on after a search.
  void SelectError(int index);

  VirtualList* GetListView() const override { return view_; }
  void SetListView(VirtualList* view) override;
  bool GetFilterEnabled() const override { return filterEnabled_; }
  void SetFilterEnabled(bool enabled) override;
  void Update() override;
  void Refilter(bool wasFiltering, bool narrowOnly) override;
  // After another font or another width of the view.
  void UpdateColumnWidth();

 private:
  void DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) override;
  std::string RowText(int row) override;

  struct Block {
    int first;  // index of its first entry; negative when some have gone
    std::shared_ptr<const MessageBlock> content;
    int End() const { return first + static_cast<int>(content->lines.size()); }
  };
  struct Run {
    int start = 0;       // among all entries
    std::string folder;  // with its final "/", or empty
    bool isSearch = false;
  };
  const Run& RunOf(int index) const;
  const Block& BlockOf(int index) const;
  bool IsInBlock(int index) const;
  TBoldMessageObject* Entry(int index) const;

  // From a row of the view to the index among all entries, and back to that row or the next one.
  int IndexOf(int row) const { return IsFiltering() ? filtered_[row] : row; }
  int RowFrom(int index) const;
  int NextErrorIndex() const;
  // Of several selected ones, such as those just pasted, the first is still to come.
  bool WasReached(int selected) const { return !view_->IsSelected(selected + 1); }
  void Added(int first);
  bool Follows() const;  // whether the newest ones are to stay in sight
  bool Passes(std::string_view text);
  void Measure(int index);
  void Release();
  void ForgetFolders(int from = 0) const;
  // Changes what is shown, which were the filtered entries or all; selection and focus stay on their entries.
  template <typename Change>
  void KeepPlace(bool wereFiltered, Change change);

  DocumentHost& host_;
  VirtualList* view_ = nullptr;
  mutable Entries entries_;  // null for a line of a block that nobody has asked for
  std::vector<Block> blocks_;
  std::size_t bytes_ = 0;
  std::vector<int> filtered_;  // indexes of the entries that pass the filter
  bool filterEnabled_ = false;
  std::vector<Run> runs_{1};
  int errorsFrom_ = 0;  // among all entries; where the user goes on with the errors after a search
  bool follows_ = false;
  std::unique_ptr<TextWidths> normal_, bold_;  // while there is a view
  int widest_ = 0;
  // Of hits on one long line only the first is searched and measured.
  const char* measured_ = nullptr;
  std::string_view tested_;
  bool passed_ = false;
  // Where make and the like went, by the entries that tell of it, as far as they have been read.
  struct Folder {
    std::string path;
    int entered, left;
  };
  static constexpr int NotYet = std::numeric_limits<int>::max();
  mutable std::vector<Folder> folders_;
  mutable int foldersFrom_ = 0, foldersRead_ = 0;
  mutable int lastAsked_ = 0;
};

}  // namespace vexlor
