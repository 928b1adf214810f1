#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "controls/virtual_list.h"
#include "picking/anchors.h"
#include "picking/picking_filter.h"

namespace vexlor {

class TExHeader;

// In which order the lists show their entries, and what of them.
struct AnchorOrder {
  enum Mode { Text, TextDown, Module, ModuleDown };
  Mode mode = Text;
  // Their entries come first in the order of modules.
  const TMDIChildWrapper* active = nullptr;
  const TMDIChildWrapper* previous = nullptr;
  bool showMarkWord = false;

  bool operator==(const AnchorOrder&) const = default;
};

// Blanks and tabs don't count, nor do capital letters.
int CompareAnchorTexts(std::string_view a, std::string_view b);
// The same order for millions. Those with the same text stay in theirs. It ends early when told to stop.
void SortByText(std::vector<TTodoAnchor*>& anchors, const std::atomic<bool>& stop);

// The marks of one kind in all documents, always in order. It belongs to the main thread.
class TTodoAnchorList : public TFindPickingFilterBase, private VirtualRows {
 public:
  using Anchors = std::vector<TTodoAnchor*>;

  TTodoAnchorList(std::string name, const AnchorLists& lists)
      : TFindPickingFilterBase(std::move(name)), lists_(lists) {}
  ~TTodoAnchorList() override { SetListView(nullptr); }

  // Entries that are to change are taken out first and added again. The view follows with ShowChanges.
  void Remove(const Anchors& anchors);
  void Add(Anchors anchors);
  // Headings of one document, sorted by their texts or else by their places.
  void AddHeadings(Anchors headings, bool byText);
  bool IsByText() const { return order_.mode < AnchorOrder::Module; }
  void ShowChanges();
  void Sort(const AnchorOrder& order);

  int Count() const { return static_cast<int>(Shown().size()); }
  TTodoAnchor* GetItem(int row) const { return At(Shown(), row); }
  bool IsShown(const TTodoAnchor& anchor) const { return !IsFiltering() || Matches(anchor.mark.text); }
  // -1 when it isn't shown.
  int IndexOf(const TTodoAnchor* anchor) const;
  Anchors Selected() const { return Selected(Shown()); }

  VirtualList* GetListView() const override { return view_; }
  void SetListView(VirtualList* view) override;
  // Gives the widths of the columns and shows the order.
  void SetHeader(TExHeader* header);
  void ShowSortMode(AnchorOrder::Mode mode);
  bool GetFilterEnabled() const override { return filterEnabled_; }
  void SetFilterEnabled(bool enabled) override;
  void Update() override;
  void Refilter(bool wasFiltering, bool narrowOnly) override;

  // The text with what stands before it in the rows, or as much of it as fits into so many bytes.
  std::string TextOf(const TTodoAnchor& anchor, std::size_t most = std::string::npos) const;

  // Where a row has its check box, which only the list of TODO comments has.
  static constexpr int checkWidth = 20;

 private:
  const Anchors& Shown() const { return IsFiltering() ? filtered_ : anchors_; }
  TTodoAnchor* At(const Anchors& shown, int row) const { return shown[order_.mode & 1 ? shown.size() - 1 - row : row]; }
  bool Less(const TTodoAnchor& a, const TTodoAnchor& b) const;
  void PutInOrder(Anchors& anchors) const;
  void Insert(Anchors& into, Anchors added) const;
  void AddSorted(Anchors anchors);
  // Selection, focus and top row stay on their entries until the next ShowChanges. The view may show other entries than
  // the list by now.
  void KeepPlace(const Anchors& shown);
  void KeepPlace() { KeepPlace(Shown()); }
  void ShowFilterChange();
  Anchors Selected(const Anchors& shown) const;
  void DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) override;
  std::string RowText(int row) override;

  const AnchorLists& lists_;
  VirtualList* view_ = nullptr;
  TExHeader* header_ = nullptr;
  AnchorOrder order_;
  Anchors anchors_, filtered_;
  bool filterEnabled_ = false;

  struct Place {
    const TTodoAnchor* focused = nullptr;
    Anchors selected;
    VirtualList::Place rows;
  };
  std::unique_ptr<Place> kept_;
};

}  // namespace vexlor
