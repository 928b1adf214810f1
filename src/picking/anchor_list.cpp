/*
 * Keeps anchors in sorted order and shows them as rows of a list view. Two lists are held, all
 * anchors and those that match the filter text, and both stay sorted by Less. They are always
 * ascending; a descending order is only read from the end. Each change first notes the place in
 * the view with KeepPlace, then alters the lists, and ShowChanges finally brings the view up to
 * date and finds the noted anchors again. Several additions and removals can thus share one
 * update.
 */
#include "picking/anchor_list.h"

#include <span>
#include <unordered_set>

#include "controls/ex_header.h"
#include "documents/document.h"
#include "foundation/text_helpers.h"
#include "picking/anchor_lists.h"
#include "platform/text.h"

namespace vexlor {

// The next character that counts; 0 at the end.
static int NextCharacter(std::string_view text, std::size_t& at) {
  while (at < text.size() && (text[at] == ' ' || text[at] == '\t')) ++at;
  // Stays 0 however often it is called at the end, which SortByText relies on to fill up its last
  // block.
  if (at == text.size()) return 0;
  const auto byte = static_cast<unsigned char>(text[at++]);
  // A zero byte ends the text, so that 0 can't turn up in the middle.
  if (byte == 0) at = text.size();
  // Two bytes make one number, 0x82 and 0xA0 giving 0x82A0, so every result fits in 16 bits. A
  // lead byte with nothing after it counts by itself.
  if (IsLeadByte(byte) && at < text.size()) return byte << 8 | static_cast<unsigned char>(text[at++]);
  return byte >= 'a' && byte <= 'z' ? byte - 'a' + 'A' : int{byte};
}

// Blanks and the case of ASCII letters don't count: "a b" and "AB" give 0. A text that ends first
// comes first, as its 0 is less than any character: "AB" against "ABC" gives 0 - 67.
int CompareAnchorTexts(std::string_view a, std::string_view b) {
  std::size_t i = 0, j = 0;
  for (;;) {
    const int left = NextCharacter(a, i), right = NextCharacter(b, j);
    if (left != right || left == 0) return left - right;
  }
}

// Leaves alike texts in the order they came in. If stop is set, the sorting ends early, but the
// result still holds every anchor once.
void SortByText(std::vector<TTodoAnchor*>& anchors, const std::atomic<bool>& stop) {
  // Texts lie all over the memory, which makes it slow to compare two by two. So four characters of each are put side
  // by side and sorted, and then, of those that are alike, the next four.
  struct Entry {
    // Four characters of 16 bits, the first one highest, so that comparing numbers compares texts.
    // "ab" becomes 0x0041004200000000.
    std::uint64_t characters;
    // Where in the text the next four characters begin.
    std::size_t next;
    TTodoAnchor* anchor;
  };
  // Must not grow after this, since the spans in alike point into it.
  std::vector<Entry> entries;
  entries.reserve(anchors.size());
  for (TTodoAnchor* anchor : anchors) entries.push_back({0, 0, anchor});
  std::vector<std::span<Entry>> alike{entries};
  while (!alike.empty() && !stop) {
    // Each range is a run of entries that were alike so far. Sorting inside it can't disturb the
    // others, so it doesn't matter which comes first.
    const std::span<Entry> range = alike.back();
    alike.pop_back();
    for (Entry& entry : range)
      for (int i = 0; i < 4; ++i)
        entry.characters = entry.characters << 16 | NextCharacter(entry.anchor->mark.text, entry.next);
    // Stable, since entries with the same four characters must keep their order if their texts
    // turn out to be alike.
    if (!std::ranges::is_sorted(range, {}, &Entry::characters)) std::ranges::stable_sort(range, {}, &Entry::characters);
    for (auto first = range.begin(), end = first; first != range.end(); first = end) {
      const std::uint64_t characters = first->characters;
      end = std::find_if(first, range.end(), [&](const Entry& entry) { return entry.characters != characters; });
      // A zero in the last place means that the text is over. Entries alike up to there are alike
      // altogether; to go on with them would yield zeros without end.
      const bool ended = (characters & 0xFFFF) == 0;
      if (end - first > 1 && !ended) alike.emplace_back(first, end);
    }
  }
  std::ranges::transform(entries, anchors.begin(), &Entry::anchor);
}

// Gives the ascending order for both directions of a mode. Ties are settled by document, place and
// id, so that the order doesn't depend on how the anchors came in.
bool TTodoAnchorList::Less(const TTodoAnchor& a, const TTodoAnchor& b) const {
  const auto byModule = [&] {
    // Within a document the place decides, whatever the mode.
    if (&a.owner == &b.owner) return std::tie(a.mark.place, a.id) < std::tie(b.mark.place, b.id);
    // Only the order by module puts the active document first and the previous one second. In the
    // order by text these play no part, which is why Sort can leave the lists alone when just they
    // change.
    if (order_.mode >= AnchorOrder::Module) {
      const auto rank = [&](const TTodoAnchor& anchor) {
        const TMDIChildWrapper* document = &anchor.owner.Document();
        return document == order_.active ? 0 : document == order_.previous ? 1 : 2;
      };
      if (rank(a) != rank(b)) return rank(a) < rank(b);
    }
    const int names = CompareMBCSNoCase(a.owner.ModuleName(), b.owner.ModuleName());
    // Two documents may have the same name; the id keeps their anchors from mixing.
    return names != 0 ? names < 0 : a.owner.Id() < b.owner.Id();
  };
  if (order_.mode >= AnchorOrder::Module) return byModule();
  // What is done comes after what isn't.
  if (a.mark.done != b.mark.done) return b.mark.done;
  if (a.mark.kind == AnchorKind::Uuid && b.mark.kind == AnchorKind::Uuid) {
    // By their captions; those without one come last.
    const auto [guid, caption] = SplitUuidText(a.mark);
    const auto [otherGuid, otherCaption] = SplitUuidText(b.mark);
    // If only the other one lacks a caption, this one comes first.
    if (caption.empty() != otherCaption.empty()) return otherCaption.empty();
    const int captions = CompareAnchorTexts(caption, otherCaption);
    if (captions != 0) return captions < 0;
    const int guids = CompareMBCSNoCase(guid, otherGuid);
    return guids != 0 ? guids < 0 : byModule();
  }
  // The word stands at the start of the row when it is shown, so it takes part in the order only
  // then.
  if (order_.showMarkWord && a.mark.code != b.mark.code) return a.mark.code < b.mark.code;
  const int texts = CompareAnchorTexts(a.mark.text, b.mark.text);
  return texts != 0 ? texts < 0 : byModule();
}

// Only the first call after an update counts, because the rows in the view are those from before
// the first change. ShowChanges ends this by taking the place away.
void TTodoAnchorList::KeepPlace(const Anchors& shown) {
  if (kept_ || !view_) return;
  kept_ = std::make_unique<Place>();
  kept_->rows = view_->GetPlace();
  // The view may be one update behind.
  if (kept_->rows.focused >= 0 && kept_->rows.focused < static_cast<int>(shown.size()))
    kept_->focused = At(shown, kept_->rows.focused);
  kept_->selected = Selected(shown);
}

// The anchors must all be in the list, since equal numbers are taken to mean that everything goes.
// The view isn't told before ShowChanges.
void TTodoAnchorList::Remove(const Anchors& anchors) {
  if (anchors.empty()) return;
  KeepPlace();
  if (anchors.size() == 1) {
    std::erase(anchors_, anchors[0]);
    std::erase(filtered_, anchors[0]);
    return;
  }
  // All of them are here: so it is with the headings when another document comes to the front.
  if (anchors.size() == anchors_.size()) {
    anchors_ = Anchors();
    filtered_ = Anchors();
    return;
  }
  // With a set, each list is gone through once, instead of once for each anchor that goes.
  const std::unordered_set<const TTodoAnchor*> going(anchors.begin(), anchors.end());
  for (Anchors* list : {&anchors_, &filtered_})
    std::erase_if(*list, [&](const TTodoAnchor* anchor) { return going.contains(anchor); });
}

void TTodoAnchorList::PutInOrder(Anchors& anchors) const {
  const auto less = [this](const TTodoAnchor* a, const TTodoAnchor* b) { return Less(*a, *b); };
  if (std::ranges::is_sorted(anchors, less)) return;
  const auto parted = [](const TTodoAnchor* a, const TTodoAnchor* b) {
    return &a->owner != &b->owner || a->mark.kind != AnchorKind::Header || b->mark.place < a->mark.place;
  };
  const bool headingsByPlace = std::ranges::adjacent_find(anchors, parted) == anchors.end();
  // SortByText looks at texts alone and leaves alike ones as they stand. For headings of one
  // document that already come by place this is the same order that Less gives, and faster to
  // reach.
  if (IsByText() && headingsByPlace)
    SortByText(anchors, false);
  else
    std::ranges::sort(anchors, less);
}

// Merges two lists that must both be in order already. With A, C, E and the added B, D, it copies
// A, puts B, copies C, puts D, and copies E at the end.
void TTodoAnchorList::Insert(Anchors& into, Anchors added) const {
  // The few find their places among the many.
  if (added.size() > into.size()) added.swap(into);
  // After the swap the shorter list is the added one. If it is empty, the other already holds
  // everything.
  if (added.empty()) return;
  const auto less = [this](const TTodoAnchor* a, const TTodoAnchor* b) { return Less(*a, *b); };
  Anchors all;
  all.reserve(into.size() + added.size());
  auto from = into.begin();
  for (TTodoAnchor* anchor : added) {
    // Both lists ascend, so the search can begin where the last anchor went in.
    const auto to = std::upper_bound(from, into.end(), anchor, less);
    all.insert(all.end(), from, to);
    all.push_back(anchor);
    from = to;
  }
  all.insert(all.end(), from, into.end());
  into = std::move(all);
}

void TTodoAnchorList::Add(Anchors anchors) {
  PutInOrder(anchors);
  AddSorted(std::move(anchors));
}

// byText tells how the headings are sorted already. If the list is in the other order, they are
// sorted anew.
void TTodoAnchorList::AddHeadings(Anchors headings, bool byText) {
  if (byText == IsByText())
    AddSorted(std::move(headings));
  else
    Add(std::move(headings));
}

void TTodoAnchorList::AddSorted(Anchors anchors) {
  if (anchors.empty()) return;
  KeepPlace();
  // Goes by the text and not by whether the filter is on, so that the filtered list is right when
  // it is switched on later. Copying keeps the order that Insert needs.
  if (!GetFilterText().empty()) {
    Anchors matching;
    std::ranges::copy_if(anchors, std::back_inserter(matching),
                         [this](const TTodoAnchor* anchor) { return Matches(anchor->mark.text); });
    Insert(filtered_, std::move(matching));
  }
  Insert(anchors_, std::move(anchors));
}

void TTodoAnchorList::ShowChanges() {
  // Taken out of the member, so that the next change notes a new place.
  const std::unique_ptr<Place> kept = std::move(kept_);
  if (!kept || !view_) return;
  VirtualList::Place place{.top = kept->rows.top};
  if (kept->focused || !kept->selected.empty()) {
    // These anchors may have been removed meanwhile. They are only compared by address and never
    // read.
    const std::unordered_set<const TTodoAnchor*> selected(kept->selected.begin(), kept->selected.end());
    for (int row = 0; row < Count(); ++row) {
      const TTodoAnchor* anchor = GetItem(row);
      if (anchor == kept->focused) place.focused = row;
      if (selected.contains(anchor)) place.selected.push_back(row);
    }
    // The row below takes the place of the only one that was selected.
    if (place.focused < 0) place.focused = std::min(kept->rows.focused, Count() - 1);
    if (place.selected.empty() && kept->rows.selected.size() == 1 && kept->rows.selected[0] < Count())
      place.selected = kept->rows.selected;
  }
  // The view must know the number of rows before it is given a place among them.
  view_->SetRowCount(Count());
  view_->SetPlace(place);
  view_->viewport()->update();
}

void TTodoAnchorList::ShowFilterChange() {
  // Other rows stand at the old places. They are seen from the first one on, and none of them is what was selected.
  if (kept_) kept_->rows = {};
  ShowChanges();
  // What a filter has found is then seen among its neighbours.
  if (view_ && !IsFiltering()) view_->scrollTo(view_->currentIndex());
}

// The place is noted under the old order, since row numbers mean something else under the new one.
void TTodoAnchorList::Sort(const AnchorOrder& order) {
  if (order == order_) return;
  KeepPlace();
  // Modes come in pairs that differ in the lowest bit, ascending and descending. If only that bit
  // changes, the lists stay as they are and are read from the other end.
  const bool reversed = (order.mode ^ 1) == order_.mode && order.active == order_.active &&
                        order.previous == order_.previous && order.showMarkWord == order_.showMarkWord;
  // In the order by text a change of documents moves no row. The top row can then stay, and the
  // view is just painted anew.
  const bool sameTexts =
      order.mode == order_.mode && order.mode < AnchorOrder::Module && order.showMarkWord == order_.showMarkWord;
  // Must be set before PutInOrder, as Less reads it.
  order_ = order;
  if (kept_ && !sameTexts) kept_->rows.top = 0;
  if (!reversed && !sameTexts)
    for (Anchors* list : {&anchors_, &filtered_}) PutInOrder(*list);
  ShowChanges();
}

int TTodoAnchorList::IndexOf(const TTodoAnchor* anchor) const {
  const Anchors& shown = Shown();
  const auto found = std::ranges::find(shown, anchor);
  if (found == shown.end()) return -1;
  // In descending order rows count from the end: of five anchors, the one at index 1 is in row 5 -
  // 1 - 1 = 3. An anchor that the filter hides gives -1.
  return static_cast<int>(order_.mode & 1 ? shown.end() - found - 1 : found - shown.begin());
}

TTodoAnchorList::Anchors TTodoAnchorList::Selected(const Anchors& shown) const {
  Anchors selected;
  // The view may still have rows that the list has lost, so those past the end are passed over.
  if (view_)
    for (const int row : view_->SelectedRows())
      if (row < static_cast<int>(shown.size())) selected.push_back(At(shown, row));
  return selected;
}

void TTodoAnchorList::SetHeader(TExHeader* header) {
  header_ = header;
  ShowSortMode(order_.mode);
}

// Half the mode is the column and the remainder the direction: mode 3 marks section 1 as
// descending and clears section 0. Does nothing without a header.
void TTodoAnchorList::ShowSortMode(AnchorOrder::Mode mode) {
  for (int section = 0; header_ && section < 2; ++section)
    header_->SetMark(section, section != mode / 2 ? mkNone : mode % 2 ? mkDescend : mkAscend);
}

void TTodoAnchorList::SetListView(VirtualList* view) {
  if (view == view_) return;
  // A noted place belongs to the old view and would mean nothing in the new one.
  kept_.reset();
  if (view_) {
    // The old view is left without rows before its source is taken away, so that it has nothing to
    // ask for.
    view_->SetRowCount(0);
    view_->SetRows(nullptr);
  }
  view_ = view;
  if (!view_) return;
  view_->SetRows(this);
  Update();
}

void TTodoAnchorList::SetFilterEnabled(bool enabled) {
  if (enabled == filterEnabled_) return;
  // Comes before the switch, while the list still counts as showing the old rows.
  KeepPlace();
  filterEnabled_ = enabled;
  // Without a text the same rows are shown.
  GetFilterText().empty() ? ShowChanges() : ShowFilterChange();
}

void TTodoAnchorList::Update() {
  if (!view_) return;
  view_->SetRowCount(Count());
  view_->viewport()->update();
}

// narrowOnly promises that the new text can match nothing that the old one didn't, as when a
// letter is typed at the end. Then the last result is enough to search; otherwise it starts from
// all anchors. Both ways keep the order.
void TTodoAnchorList::Refilter(bool wasFiltering, bool narrowOnly) {
  // The filter has its new text already, but the rows in the view are still those of the old one.
  KeepPlace(wasFiltering ? filtered_ : anchors_);
  const auto fails = [this](const TTodoAnchor* anchor) { return !Matches(anchor->mark.text); };
  if (!narrowOnly) filtered_ = anchors_;
  if (GetFilterText().empty())
    filtered_.clear();
  else
    std::erase_if(filtered_, fails);
  ShowFilterChange();
}

std::string TTodoAnchorList::TextOf(const TTodoAnchor& anchor, std::size_t most) const {
  const FoundMark& mark = anchor.mark;
  std::string text = order_.showMarkWord && mark.code ? std::string(mark.word.data(), 4) + " : " : "";
  // CharacterStart keeps the cut from splitting a character of two bytes. The mark word in front
  // isn't counted, so the result can be seven bytes longer than most.
  return text.append(mark.text, 0, mark.text.size() > most ? CharacterStart(mark.text, most) : most);
}

std::string TTodoAnchorList::RowText(int row) {
  // Generated texts may have lines of any length. No row shows more than this.
  std::string text = TextOf(*GetItem(row), 1000);
  // Tabs and line breaks become blanks. The byte must be unsigned, or those of two-byte characters
  // from 0x80 up could count as negative and be replaced as well.
  std::ranges::replace_if(
      text, [](unsigned char c) { return c < ' '; }, ' ');
  return text;
}

void TTodoAnchorList::DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) {
  const TTodoAnchor& anchor = *GetItem(row);
  const QPalette& palette = view_->palette();
  painter.fillRect(rect, palette.color(selected ? QPalette::Highlight : QPalette::Base));
  const TColor colour = lists_.Rules().ColourOf(anchor.mark.code);
  // The colour of a marker gives way to that of the selection, so that the text stays readable on
  // the highlight.
  painter.setPen(selected                                                     ? palette.color(QPalette::HighlightedText)
                 : anchor.mark.kind == AnchorKind::Marker && colour != clNone ? ToQColor(colour)
                                                                              : palette.color(QPalette::Text));
  QFont font = view_->font();
  font.setStrikeOut(anchor.mark.done);
  font.setBold(lists_.ActiveBold && &anchor.owner.Document() == lists_.ActiveDocument());
  painter.setFont(font);

  // Without a header the text has the whole row, and the module isn't drawn.
  const int middle = header_ ? header_->Width(0) : rect.width();
  QRect text(rect.left() + 4, rect.top(), middle - 8, rect.height());
  // Draws the little page and moves the text to the right of it. In a row 20 high the page is 11
  // high and 33 / 4 = 8 wide.
  const auto drawPage = [&](int left) {
    // Dark for the active document, lighter for the one before.
    const TMDIChildWrapper* document = &anchor.owner.Document();
    QColor paper =
        palette.color(document == order_.active || document == order_.previous ? QPalette::Highlight : QPalette::Base);
    if (document != order_.active && document == order_.previous) paper = paper.lighter(170);
    const int height = std::min(11, rect.height() - 4);
    const QRect page(left, rect.center().y() - height / 2, height * 3 / 4, height);
    // The smaller rectangle painted over this one leaves a frame one pixel wide.
    painter.fillRect(page, palette.color(selected ? QPalette::HighlightedText : QPalette::Dark));
    painter.fillRect(page.adjusted(1, 1, -1, -1), paper);
    text.setLeft(page.right() + 5);
  };
  if (anchor.mark.kind == AnchorKind::Todo) {
    QStyleOptionButton box;
    const int size = std::min(13, rect.height() - 2);
    box.rect = QRect(rect.left() + 4, rect.center().y() - size / 2, size, size);
    box.state = QStyle::State_Enabled | (anchor.mark.done ? QStyle::State_On : QStyle::State_Off);
    box.palette = palette;
    view_->style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &box, &painter, view_);
    // Done before drawPage, which takes its place from the left edge of the text.
    text.setLeft(rect.left() + checkWidth);
  }
  drawPage(text.left());
  const auto draw = [&](const QRect& area, const std::string& shown) {
    // Measured with the font as changed above, since bold text is wider and would otherwise be cut
    // too late.
    painter.drawText(area, Qt::AlignVCenter | Qt::TextSingleLine,
                     QFontMetrics(font).elidedText(ToUnicode(shown), Qt::ElideRight, area.width()));
  };
  draw(text, RowText(row));
  if (header_)
    draw(QRect(middle + 4, rect.top(), rect.width() - middle - 8, rect.height()), lists_.ModuleCaption(anchor));
}

}  // namespace vexlor
