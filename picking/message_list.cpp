/*
 * Holds messages and serves them as rows to a virtual list view, either in full or only those that
 * pass a filter. entries_ owns one reference to each message it holds, while filtered_ repeats
 * some of the pointers in the same order without owning them. Methods that take rows away set the
 * view's row count to 0 first and restore it afterwards, so that it never asks for a row that is
 * gone. The view may be absent, and then the list just stores and filters.
 */
#include "picking/message_list.h"

#include <unordered_set>

#include "documents/editor_props.h"
#include "documents/message_entry.h"
#include "editor/editor_fountain.h"
#include "platform/colours.h"

namespace vexlor {

TMessageList::TMessageList(TEditorProps& editorProps) : TFindPickingFilterBase("Message"), editorProps_(editorProps) {}

// The view is detached first, while the entries it shows still exist.
TMessageList::~TMessageList() {
  SetListView(nullptr);
  Release();
}

// With takeOver the caller's references pass to the list, otherwise it adds its own. Returns the
// index of the first new entry among all entries, not among the rows shown.
int TMessageList::AddRange(const Entries& entries, bool takeOver) {
  const int first = static_cast<int>(entries_.size());
  for (TBoldMessageObject* entry : entries) {
    if (!takeOver) entry->AddRef();
    entries_.push_back(entry);
    if (Passes(*entry)) filtered_.push_back(entry);
    if (view_) Measure(*entry);
  }
  if (view_) {
    // The 4 makes room for the margin of 2 at which DrawRow starts and as much on the right.
    view_->SetContentWidth(widest_ + 4);
    view_->SetRowCount(Count());
  }
  return first;
}

void TMessageList::Release() {
  for (TBoldMessageObject* entry : entries_) entry->Release();
  entries_.clear();
  filtered_.clear();
  // These are mere addresses of texts. A new text might be placed at an old address and would then
  // pass for one already measured or tested.
  measured_ = tested_ = nullptr;
  widest_ = 0;
}

void TMessageList::Clear() {
  // The view must not ask for rows that are going.
  if (view_) view_->SetRowCount(0);
  Release();
  if (view_) view_->SetContentWidth(0);
}

// The count must not exceed the number of entries.
void TMessageList::RemoveOldest(int count) {
  VirtualList::Place place;
  if (view_) place = view_->GetPlace();
  const int before = Count();
  if (view_) view_->SetRowCount(0);
  // The filtered entries stand in the same order.
  std::size_t filtered = 0;
  for (int i = 0; i < count; ++i) {
    // As the order is the same, comparing with the next filtered entry is enough; no search is
    // needed.
    if (filtered < filtered_.size() && filtered_[filtered] == entries_[i]) ++filtered;
    entries_[i]->Release();
  }
  entries_.erase(entries_.begin(), entries_.begin() + count);
  filtered_.erase(filtered_.begin(), filtered_.begin() + filtered);
  measured_ = tested_ = nullptr;
  if (!view_) return;
  view_->SetRowCount(Count());
  // Counted in rows shown: if 100 entries go and 3 of them passed the filter in use, the place
  // moves up by 3.
  const int gone = before - Count();
  place.top -= gone;
  place.focused -= gone;
  for (int& row : place.selected) row -= gone;
  view_->SetPlace(place);
}

void TMessageList::Assign(const TMessageList& source) {
  if (&source != this) Assign(source.entries_);
}

void TMessageList::Assign(const Entries& entries) {
  // They may be the list's own.
  const Entries kept = entries;
  // References are added before Clear drops the list's own, which may be the last ones. AddRange
  // then takes them over.
  for (TBoldMessageObject* entry : kept) entry->AddRef();
  Clear();
  AddRange(kept, true);
}

std::string TMessageList::GetAllText() const {
  std::string text;
  for (const TBoldMessageObject* entry : entries_) (text += entry->Text()) += "\r\n";
  return text;
}

void TMessageList::SetListView(VirtualList* view) {
  if (view == view_) return;
  if (view_) {
    view_->SetRowCount(0);
    view_->SetRows(nullptr);
    view_->SetContentWidth(0);
  }
  view_ = view;
  if (!view_) return;
  view_->SetRows(this);
  // Makes Update measure every entry anew, for the font of the new view.
  normal_.reset();
  Update();
}

// Without a filter text nothing passes. Neighbouring entries that share one text, told by its
// address, are matched only once.
bool TMessageList::Passes(const TBoldMessageObject& entry) {
  if (GetFilterText().empty()) return false;
  if (std::exchange(tested_, entry.Text().data()) != entry.Text().data()) passed_ = Matches(entry.Text());
  return passed_;
}

void TMessageList::Measure(const TBoldMessageObject& entry) {
  // Measuring is left out where the limit for a text of this size doesn't exceed the widest so
  // far. A text shared with the entry measured last is skipped as well.
  if (bold_->Limit(entry.Text().size()) > widest_ &&
      std::exchange(measured_, entry.Text().data()) != entry.Text().data())
    widest_ = std::max(widest_, entry.MeasureText(*normal_, *bold_));
}

void TMessageList::UpdateColumnWidth() {
  if (!view_) return;
  if (!normal_ || normal_->Font() != view_->font()) {
    QFont font = view_->font();
    normal_ = std::make_unique<TextWidths>(font);
    font.setBold(true);
    bold_ = std::make_unique<TextWidths>(font);
    // Starts from 0 so that a smaller font can make the content narrower again.
    widest_ = 0;
    measured_ = nullptr;
    for (const TBoldMessageObject* entry : entries_) Measure(*entry);
  }
  view_->SetContentWidth(widest_ + 4);
}

void TMessageList::Update() {
  if (!view_) return;
  UpdateColumnWidth();
  view_->SetRowCount(Count());
  view_->viewport()->update();
}

// Remembers focus and selection by entry, since the row numbers change. The shown list must be the
// one the view has its rows from, and is read only before the change.
template <typename Change>
void TMessageList::KeepPlace(const Entries& shown, Change change) {
  if (!view_) return change();
  const int focusedRow = view_->FocusedRow();
  const TBoldMessageObject* focused = focusedRow >= 0 ? shown[focusedRow] : nullptr;
  std::unordered_set<const TBoldMessageObject*> selected;
  for (const int row : view_->SelectedRows()) selected.insert(shown[row]);

  view_->SetRowCount(0);
  change();
  view_->SetRowCount(Count());
  VirtualList::Place place;
  if (focused || !selected.empty())
    for (int row = 0; row < Count(); ++row) {
      if (GetItem(row) == focused) place.focused = row;
      if (selected.contains(GetItem(row))) place.selected.push_back(row);
    }
  view_->SetPlace(place);
  view_->horizontalScrollBar()->setValue(0);
}

void TMessageList::SetFilterEnabled(bool enabled) {
  if (enabled == filterEnabled_) return;
  const Entries& shown = Shown();
  KeepPlace(shown, [&] { filterEnabled_ = enabled; });
}

void TMessageList::Refilter(bool wasFiltering, bool narrowOnly) {
  // Moved out because filtered_ is rebuilt below, while KeepPlace still needs the rows shown
  // before.
  const Entries before = wasFiltering ? std::move(filtered_) : Entries();
  KeepPlace(wasFiltering ? before : entries_, [&] {
    // When the filter only got narrower, as from "err" to "error", entries that failed before
    // can't pass now, so testing the former hits is enough. The caller must be sure of that.
    const Entries tested = narrowOnly ? (wasFiltering ? before : std::move(filtered_)) : entries_;
    filtered_.clear();
    // The remembered answer belongs to the former filter.
    tested_ = nullptr;
    std::ranges::copy_if(tested, std::back_inserter(filtered_), [&](auto* entry) { return Passes(*entry); });
  });
}

std::string TMessageList::RowText(int row) {
  return std::string(GetItem(row)->Text());
}

void TMessageList::DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) {
  const TEditorColors& colors = *editorProps_.DefProp.View->Colors;
  const QPalette& palette = view_->palette();
  painter.fillRect(rect, selected ? ToQColor(colors.Select->BkColor) : palette.color(QPalette::Base));
  painter.setPen(selected ? ToQColor(colors.Select->Color) : palette.color(QPalette::Text));
  GetItem(row)->Draw(painter, *normal_, *bold_, rect.left() + 2, rect.top() + 1, selected);
}

}  // namespace vexlor
