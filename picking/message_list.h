#pragma once

#include <memory>
#include <string>
#include <vector>

#include "controls/virtual_list.h"
#include "picking/picking_filter.h"

namespace vexlor {

class TBoldMessageObject;
class TEditorProps;
class TextWidths;

// The entries of the message window, or of a copy of it that was stored under a name. It holds a reference on each.
class TMessageList : public TFindPickingFilterBase, private VirtualRows {
 public:
  // The properties give the colours.
  explicit TMessageList(TEditorProps& editorProps);
  ~TMessageList() override;
  TMessageList(const TMessageList&) = delete;
  TMessageList& operator=(const TMessageList&) = delete;

  using Entries = std::vector<TBoldMessageObject*>;

  // With `takeOver` the caller's reference passes to the list.
  int Add(TBoldMessageObject* entry, bool takeOver) { return AddRange({entry}, takeOver); }
  // The index of the first one among all entries.
  int AddRange(const Entries& entries, bool takeOver);
  void Clear();
  void RemoveOldest(int count);
  void Assign(const TMessageList& source);
  // In place of what the list held.
  void Assign(const Entries& entries);

  const Entries& All() const { return entries_; }
  std::string GetAllText() const;
  // What is shown: all entries, or those that pass the filter.
  const Entries& Shown() const { return IsFiltering() ? filtered_ : entries_; }
  int Count() const { return static_cast<int>(Shown().size()); }
  TBoldMessageObject* GetItem(int index) const { return Shown()[index]; }
  // -1 when nothing is selected.
  int GetSelectedIndex() const { return view_ ? view_->SelectedRow() : -1; }
  void SetSelectedIndex(int index) {
    if (view_) view_->Select(index);
  }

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

  bool Passes(const TBoldMessageObject& entry);
  void Measure(const TBoldMessageObject& entry);
  void Release();
  // Changes what is shown; selection and focus stay on their entries.
  template <typename Change>
  void KeepPlace(const Entries& shown, Change change);

  TEditorProps& editorProps_;
  VirtualList* view_ = nullptr;
  Entries entries_;
  Entries filtered_;
  bool filterEnabled_ = false;
  std::unique_ptr<TextWidths> normal_, bold_;  // while there is a view
  int widest_ = 0;
  // Of hits on one long line only the first is searched and measured.
  const char* measured_ = nullptr;
  const char* tested_ = nullptr;
  bool passed_ = false;
};

}  // namespace vexlor
