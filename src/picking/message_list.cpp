#include "picking/message_list.h"

#include <unordered_set>

#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/message_entry.h"
#include "documents/window_group.h"
#include "editor/editor_fountain.h"
#include "foundation/text_helpers.h"
#include "platform/colours.h"

namespace vexlor {

TMessageList::TMessageList(DocumentHost& host) : TFindPickingFilterBase("Message"), host_(host) {}

TMessageList::~TMessageList() {
  SetListView(nullptr);
  Release();
}

int TMessageList::AddRange(const Entries& entries, bool takeOver) {
  const int first = TotalCount();
  for (TBoldMessageObject* entry : entries) {
    if (!takeOver) entry->AddRef();
    entries_.push_back(entry);
  }
  Added(first);
  return first;
}

void TMessageList::AddLines(std::string text) {
  const int first = TotalCount();
  blocks_.push_back({first, std::make_shared<const std::string>(std::move(text)), {}, EditClock()});
  Block& block = blocks_.back();
  ForEachLine(*block.text, [&](std::string_view line) {
    block.starts.push_back(static_cast<std::uint32_t>(line.data() - block.text->data()));
  });
  entries_.resize(first + block.starts.size());
  Added(first);
}

void TMessageList::Added(int first) {
  if (!GetFilterText().empty())
    for (int i = first; i < TotalCount(); ++i)
      if (Passes(TextOf(i))) filtered_.push_back(Entry(i));
  if (!view_) return;
  for (int i = first; i < TotalCount(); ++i) Measure(i);
  view_->SetContentWidth(widest_ + 4);
  follows_ = follows_ && view_->SelectedRow() < 0 && view_->IsAtEnd();
  view_->SetRowCount(Count());
  if (follows_) view_->SetTopRow(Count());
}

void TMessageList::BeginRun() {
  runStart_ = TotalCount();
  follows_ = true;
  if (!view_) return;
  view_->Select(-1);
  view_->SetLastTopRow(RowOfRun());
  view_->SetTopRow(Count());
}

int TMessageList::RowOfRun() const {
  if (!IsFiltering()) return runStart_;
  // The filtered entries stand in the order of all.
  int row = Count();
  for (int i = TotalCount() - 1; i >= runStart_ && row > 0; --i) row -= entries_[i] == filtered_[row - 1];
  return row;
}

int TMessageList::NextRow() const {
  const int selected = GetSelectedIndex();
  return selected >= 0 ? selected + 1 : RowOfRun();
}

const TMessageList::Block& TMessageList::BlockOf(int index) const {
  return *std::prev(std::ranges::upper_bound(blocks_, index, {}, &Block::first));
}

std::string_view TMessageList::TextOf(int index) const {
  if (entries_[index]) return entries_[index]->Text();
  const Block& block = BlockOf(index);
  const std::size_t line = index - block.first;
  const std::size_t start = block.starts[line];
  const std::size_t end = line + 1 < block.starts.size() ? block.starts[line + 1] : block.text->size();
  std::string_view text(block.text->data() + start, end - start);
  for (const char lineEnd : {'\n', '\r'})
    if (text.ends_with(lineEnd)) text.remove_suffix(1);
  return text;
}

TBoldMessageObject* TMessageList::Entry(int index) const {
  if (!entries_[index]) {
    const Block& block = BlockOf(index);
    entries_[index] = new TBoldMessageObject(host_, block.text, TextOf(index), block.timeStamp);
  }
  return entries_[index];
}

const TMessageList::Entries& TMessageList::All() const {
  for (int i = 0; i < TotalCount(); ++i) Entry(i);
  return entries_;
}

std::string_view TMessageList::GetText(int index) const {
  return IsFiltering() ? filtered_[index]->Text() : TextOf(index);
}

void TMessageList::Release() {
  for (TBoldMessageObject* entry : entries_)
    if (entry) entry->Release();
  entries_.clear();
  blocks_.clear();
  filtered_.clear();
  measured_ = tested_ = nullptr;
  widest_ = 0;
  runStart_ = 0;
}

void TMessageList::Clear() {
  // The view must not ask for rows that are going.
  if (view_) view_->SetRowCount(0);
  Release();
  if (!view_) return;
  view_->SetContentWidth(0);
  view_->SetLastTopRow(0);
}

void TMessageList::RemoveOldest(int count) {
  VirtualList::Place place;
  if (view_) place = view_->GetPlace();
  const int before = Count();
  if (view_) view_->SetRowCount(0);
  // The filtered entries stand in the same order.
  std::size_t filtered = 0;
  for (int i = 0; i < count; ++i) {
    if (!entries_[i]) continue;
    if (filtered < filtered_.size() && filtered_[filtered] == entries_[i]) ++filtered;
    entries_[i]->Release();
  }
  for (Block& block : blocks_) block.first -= count;
  std::erase_if(blocks_, [](const Block& block) { return block.first + static_cast<int>(block.starts.size()) <= 0; });
  entries_.erase(entries_.begin(), entries_.begin() + count);
  filtered_.erase(filtered_.begin(), filtered_.begin() + filtered);
  measured_ = tested_ = nullptr;
  runStart_ = std::max(runStart_ - count, 0);
  if (!view_) return;
  view_->SetLastTopRow(RowOfRun());
  view_->SetRowCount(Count());
  const int gone = before - Count();
  place.top -= gone;
  place.focused -= gone;
  for (int& row : place.selected) row -= gone;
  view_->SetPlace(place);
}

void TMessageList::Assign(const TMessageList& source) {
  if (&source != this) Assign(source.All());
}

void TMessageList::Assign(const Entries& entries) {
  // They may be the list's own.
  const Entries kept = entries;
  for (TBoldMessageObject* entry : kept) entry->AddRef();
  Clear();
  AddRange(kept, true);
}

std::string TMessageList::GetAllText() const {
  std::string text;
  for (int i = 0; i < TotalCount(); ++i) (text += TextOf(i)) += "\r\n";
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
  normal_.reset();
  Update();
}

bool TMessageList::Passes(std::string_view text) {
  if (std::exchange(tested_, text.data()) != text.data()) passed_ = Matches(text);
  return passed_;
}

void TMessageList::Measure(int index) {
  const std::string_view text = TextOf(index);
  if (bold_->Limit(text.size()) <= widest_ || std::exchange(measured_, text.data()) == text.data()) return;
  const TBoldMessageObject* entry = entries_[index];
  widest_ = std::max(widest_, entry ? entry->MeasureText(*normal_, *bold_) : normal_->Of(text));
}

void TMessageList::UpdateColumnWidth() {
  if (!view_) return;
  if (!normal_ || normal_->Font() != view_->font()) {
    QFont font = view_->font();
    normal_ = std::make_unique<TextWidths>(font);
    font.setBold(true);
    bold_ = std::make_unique<TextWidths>(font);
    widest_ = 0;
    measured_ = nullptr;
    for (int i = 0; i < TotalCount(); ++i) Measure(i);
  }
  view_->SetContentWidth(widest_ + 4);
}

void TMessageList::Update() {
  if (!view_) return;
  UpdateColumnWidth();
  view_->SetRowCount(Count());
  view_->viewport()->update();
}

template <typename Change>
void TMessageList::KeepPlace(bool wereFiltered, Change change) {
  if (!view_) return change();
  const auto item = [&](int row) { return wereFiltered ? filtered_[row] : Entry(row); };
  const int focusedRow = view_->FocusedRow();
  const TBoldMessageObject* focused = focusedRow >= 0 ? item(focusedRow) : nullptr;
  std::unordered_set<const TBoldMessageObject*> selected;
  for (const int row : view_->SelectedRows()) selected.insert(item(row));

  view_->SetRowCount(0);
  change();
  view_->SetLastTopRow(RowOfRun());
  view_->SetRowCount(Count());
  VirtualList::Place place;
  if (focused || !selected.empty())
    for (int row = 0; row < Count(); ++row) {
      const TBoldMessageObject* entry = IsFiltering() ? filtered_[row] : entries_[row];
      if (!entry) continue;
      if (entry == focused) place.focused = row;
      if (selected.contains(entry)) place.selected.push_back(row);
    }
  view_->SetPlace(place);
  view_->horizontalScrollBar()->setValue(0);
}

void TMessageList::SetFilterEnabled(bool enabled) {
  if (enabled == filterEnabled_) return;
  KeepPlace(IsFiltering(), [&] { filterEnabled_ = enabled; });
}

void TMessageList::Refilter(bool wasFiltering, bool narrowOnly) {
  KeepPlace(wasFiltering, [&] {
    tested_ = nullptr;
    if (narrowOnly) {
      std::erase_if(filtered_, [&](auto* entry) { return !Passes(entry->Text()); });
      return;
    }
    filtered_.clear();
    for (int i = 0; i < TotalCount() && !GetFilterText().empty(); ++i)
      if (Passes(TextOf(i))) filtered_.push_back(Entry(i));
  });
}

std::string TMessageList::RowText(int row) {
  return std::string(GetText(row));
}

void TMessageList::DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) {
  const TEditorColors& colors = *host_.editorProps.DefProp.View->Colors;
  const QPalette& palette = view_->palette();
  painter.fillRect(rect, selected ? ToQColor(colors.Select->BkColor) : palette.color(QPalette::Base));
  painter.setPen(selected ? ToQColor(colors.Select->Color) : palette.color(QPalette::Text));
  GetItem(row)->Draw(painter, *normal_, *bold_, rect.left() + 2, rect.top() + 1, selected);
}

}  // namespace vexlor
