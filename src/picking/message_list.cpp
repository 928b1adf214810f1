/*
 * Keeps messages in the order in which they came and shows all or the filtered ones in a view.
 * Single messages are held as counted objects; blocks hold shared text, and a line of theirs
 * becomes an object when somebody asks for it. Filter, runs, blocks and folders refer to entries
 * by index, so removing entries has to shift or forget all of these. Before entries go or the rows
 * change their meaning, the view is set to no rows, and it gets its count and place back
 * afterwards.
 */
#include "picking/message_list.h"

#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/message_entry.h"
#include "documents/window_group.h"
#include "editor/editor_fountain.h"
#include "editor/settings_set.h"
#include "platform/colours.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

TMessageList::TMessageList(DocumentHost& host) : TFindPickingFilterBase("Message"), host_(host) {}

// The view has to let go of the list before the entries are released, or it could ask for rows
// that no longer exist.
TMessageList::~TMessageList() {
  SetListView(nullptr);
  Release();
}

// What an entry takes that is no part of a block.
static std::size_t BytesOf(const TBoldMessageObject& entry) {
  // Adding and removing have to use the same sum, or bytes_ drifts away from what is held.
  return sizeof entry + entry.Text().size();
}

int TMessageList::AddRange(const Entries& entries, bool takeOver) {
  const int first = TotalCount();
  for (TBoldMessageObject* entry : entries) {
    // The list needs a reference of its own unless the caller gives up his.
    if (!takeOver) entry->AddRef();
    entries_.push_back(entry);
    bytes_ += BytesOf(*entry);
  }
  Added(first);
  return first;
}

void TMessageList::AddBlocks(const MessageBlocks& blocks) {
  const int first = TotalCount();
  int count = first;
  for (const auto& block : blocks) {
    // An empty block would start at the same index as the next one, though it has no entry to
    // find.
    if (block->lines.empty()) continue;
    blocks_.push_back({count, block});
    // With 10 entries before, blocks of 3 and 5 lines start at 10 and 13, and the count ends at
    // 18. The starts rise, as the search in BlockOf needs.
    count = blocks_.back().End();
    bytes_ += block->Bytes();
  }
  // The new places are null, which marks them as lines of a block without an object.
  entries_.resize(count);
  Added(first);
}

// Brings filter, width and view up to date for the entries from "first" on, which have to be in
// the list already.
void TMessageList::Added(int first) {
  // The filtered indexes are kept up while there is a filter text, even if the filter is off.
  // Switching it on then needs no new search.
  if (!GetFilterText().empty())
    for (int i = first; i < TotalCount(); ++i)
      if (Passes(TextOf(i))) filtered_.push_back(i);
  if (!view_) return;
  for (int i = first; i < TotalCount(); ++i) Measure(i);
  // Asked before the row count grows, because with new rows below the view would no longer be at
  // its end.
  follows_ = Follows();
  view_->SetContentWidth(widest_ + 4);
  view_->SetRowCount(Count());
  if (follows_) view_->SetTopRow(Count());
}

// Added stores the answer, so once it is no, the view stops following until the next run begins,
// even if the user scrolls back to the end. There has to be a view.
bool TMessageList::Follows() const {
  return follows_ && view_->SelectedRow() < 0 && view_->IsAtEnd();
}

void TMessageList::BeginRun(const std::string& folder) {
  runs_.push_back({TotalCount(), {}});
  // The folder goes to the newest run, so that run has to be in place first.
  SetRunFolder(folder);
  errorsFrom_ = TotalCount();
  follows_ = true;
  if (!view_) return;
  view_->Select(-1);
  // The count is now the row of the first message to come. It is allowed as top row, so that
  // message can stand at the top.
  view_->SetLastTopRow(Count());
  view_->SetTopRow(Count());
  view_->horizontalScrollBar()->setValue(0);
}

void TMessageList::BeginSearch() {
  // Read before BeginRun, which takes away the selection and moves errorsFrom_ to the end of the
  // list; it is set back below.
  const int left = NextErrorIndex();
  BeginRun();
  runs_.back().isSearch = true;
  errorsFrom_ = left;
}

void TMessageList::SetRunFolder(const std::string& folder) {
  // An empty folder stays empty, by which FoldersOf knows that the run has none.
  runs_.back().folder = folder.empty() ? folder : IncludeTrailingSlash(folder);
}

const TMessageList::Run& TMessageList::RunOf(int index) const {
  // The runs are sorted by start, and the first always starts at 0, so there is one before the
  // bound. With starts 0, 10 and 25, index 12 belongs to the run at 10. Of runs with equal starts
  // the newest is taken.
  return *std::prev(std::ranges::upper_bound(runs_, index, {}, &Run::start));
}

std::vector<std::string> TMessageList::FoldersOf(const TBoldMessageObject& entry) const {
  // Whoever looks for a place goes from entry to entry.
  const auto last = entries_.begin() + std::min(lastAsked_, TotalCount());
  // The search goes from the last entry asked for to the end and only then through those before
  // it, so a walk through the list finds its next entry at once.
  auto found = std::find(last, entries_.end(), &entry);
  if (found == entries_.end() && (found = std::find(entries_.begin(), last, &entry)) == last) return {};
  lastAsked_ = static_cast<int>(found - entries_.begin());
  // A run that was stopped never tells that it leaves its folder.
  const Run& run = RunOf(lastAsked_);
  // What was read belongs to one run; an entry of another starts the reading at that run's first
  // message.
  if (run.start != foldersFrom_) ForgetFolders(run.start);

  static const std::string entering[] = {"Entering directory", FromUnicode(u"に入ります")};
  static const std::string leaving[] = {"Leaving directory", FromUnicode(u"から出ます")};
  static const std::string tools[] = {"make", "ninja: ", "cd: "};
  // Goes on where the last call stopped, so a message is read once while the run stays the same.
  // For an earlier entry there is nothing to read: the indexes in folders_ tell what was open
  // then.
  for (; foldersRead_ < lastAsked_; ++foldersRead_) {
    const std::string_view text = TextOf(foldersRead_);
    const auto holds = [&](const std::string& words) { return text.find(words) != text.npos; };
    if (std::ranges::none_of(tools, holds)) continue;
    const bool enters = std::ranges::any_of(entering, holds);
    // Without a quote, npos + 1 gives 0, which is tested next. "make[1]: Entering directory
    // '/p/sub'" gives "/p/sub". The "`" can only open a name. With a single quote in the text the
    // length wraps round to npos, and the rest is taken.
    const std::size_t start = text.find_first_of("`'\"") + 1, length = text.find_last_of("'\"") - start;
    if (start == 0 || (!enters && std::ranges::none_of(leaving, holds))) continue;
    const std::string path = IncludeTrailingSlash(text.substr(start, length));
    // Makes that work side by side end in any order.
    const auto open = std::find_if(folders_.rbegin(), folders_.rend(), [&](const Folder& folder) {
      return folder.left == NotYet && (enters || folder.path == path);
    });
    // When one is entered, "open" is the newest folder not yet left, under which a relative path
    // is placed. When one is left, it is the newest open folder of that path; without one the
    // message has no effect.
    const bool isInside = open != folders_.rend();
    if (enters)
      folders_.push_back({(isInside && !IsAbsolutePath(path) ? open->path : "") + path, foldersRead_, NotYet});
    else if (isInside)
      open->left = foldersRead_;
  }
  // From the newest to the oldest: a folder entered by message 2 and left by message 8 holds for 3
  // to 8. The run's own folder comes last, as the least precise.
  std::vector<std::string> paths;
  for (auto folder = folders_.rbegin(); folder != folders_.rend(); ++folder)
    if (folder->entered < lastAsked_ && lastAsked_ <= folder->left)
      paths.push_back(IsAbsolutePath(folder->path) ? folder->path : run.folder + folder->path);
  if (!run.folder.empty()) paths.push_back(run.folder);
  return paths;
}

// Needed whenever indexes change, since the folders are noted by the index of their messages. It
// is const because they are only a cache.
void TMessageList::ForgetFolders(int from) const {
  foldersRead_ = foldersFrom_ = from;
  folders_.clear();
}

int TMessageList::RowFrom(int index) const {
  // With the filtered indexes 2, 5 and 9, index 5 gives row 1 and index 6 gives row 2, the next
  // one shown. Index 10 gives 3, which is behind the last row.
  return IsFiltering() ? static_cast<int>(std::ranges::lower_bound(filtered_, index) - filtered_.begin()) : index;
}

// Compilers say above and below a place what is wrong there. What an earlier run has said stays above the list.
void TMessageList::SetSelectedIndex(int index) {
  if (!view_) return;
  if (index >= Count()) index = -1;  // scripts name any row
  // Up to three neighbours are shown on each side, fewer in a low view: 20 rows give 3, 5 give 2,
  // and a single row gives 0.
  const int visible = std::max(view_->VisibleRowCount(), 1), around = std::min((visible - 1) / 2, 3);
  if (index >= 0) {
    const int first = RowFrom(RunOf(IndexOf(index)).start);
    // The view moves no more than it must: for row 50 of 20 visible ones the top may lie between
    // 34 and 47. If the run starts at row 49, the top may be 49, so the earlier run isn't pulled
    // into sight. The lower bound never passes the upper, as std::clamp needs.
    view_->SetTopRow(std::clamp(view_->TopRow(), index + around - visible + 1, std::max(index - around, first)));
    view_->horizontalScrollBar()->setValue(0);
  }
  view_->Select(index);
}

void TMessageList::SelectError(int index) {
  // The row has to exist, for it is looked up here before SetSelectedIndex checks the range.
  const Run& run = RunOf(IndexOf(index));
  // Who has come to a hit is through with the errors above that search.
  errorsFrom_ = run.isSearch ? run.start : IndexOf(index) + 1;
  SetSelectedIndex(index);
}

int TMessageList::NextRow() const {
  const int selected = GetSelectedIndex();
  // WasReached adds 0 or 1: with only row 7 selected the next is 8, with 7 and 8 selected it is 7.
  // Without a selection the newest run's first shown row is taken.
  return selected >= 0 ? selected + WasReached(selected) : RowFrom(runs_.back().start);
}

int TMessageList::NextErrorIndex() const {
  const int selected = GetSelectedIndex();
  const Run& run = selected >= 0 ? RunOf(IndexOf(selected)) : runs_.back();
  // In a run of a search the selection says nothing about errors, so the place kept for them
  // counts.
  if (run.isSearch) return errorsFrom_;
  if (selected < 0) return run.start;
  const int index = IndexOf(selected);
  // The last message may be the only one that was pasted.
  return index == errorsFrom_ && index == TotalCount() - 1 ? index : index + WasReached(selected);
}

const TMessageList::Block& TMessageList::BlockOf(int index) const {
  // Gives the last block that starts at or before the index, without checking that it reaches that
  // far. A null entry proves that it does; for others IsInBlock has to be asked first.
  return *std::prev(std::ranges::upper_bound(blocks_, index, {}, &Block::first));
}

// Gives the text without making an object, so filtering and measuring leave a big block as it is.
// The view holds only while the list keeps that entry or block.
std::string_view TMessageList::TextOf(int index) const {
  if (entries_[index]) return entries_[index]->Text();
  const Block& block = BlockOf(index);
  return block.content->Text(index - block.first);
}

TBoldMessageObject* TMessageList::Entry(int index) const {
  if (entries_[index]) return entries_[index];
  const Block& block = BlockOf(index);
  const MessageBlock& content = *block.content;
  const std::size_t line = index - block.first;
  const bool isHit = !content.hits.empty();
  const MessageBlock::Hit hit = isHit ? content.hits[line] : MessageBlock::Hit{0, 0, 0};
  // The new entry is stored, so that later calls give the same object and Release can let it go. A
  // hit's start counts from 0 in the block and from 1 in the entry.
  return entries_[index] = new TBoldMessageObject(host_, {block.content, &content.text}, content.Text(line),
                                                  static_cast<int>(hit.start) + 1, static_cast<int>(hit.length),
                                                  content.fileName, hit.line, content.timeStamp);
}

// Makes an object for every line that has none yet, which is costly for big blocks.
const TMessageList::Entries& TMessageList::All() const {
  for (int i = 0; i < TotalCount(); ++i) Entry(i);
  return entries_;
}

TMessageList::Entries TMessageList::Shown() const {
  Entries shown;
  for (int row = 0; row < Count(); ++row) shown.push_back(GetItem(row));
  return shown;
}

// Leaves the view alone, so a caller with a view has to take its rows away first.
void TMessageList::Release() {
  for (TBoldMessageObject* entry : entries_)
    if (entry) entry->Release();
  entries_.clear();
  blocks_.clear();
  bytes_ = 0;
  filtered_.clear();
  // Both remember texts by address, and a later text could come to lie at the same one.
  measured_ = nullptr;
  tested_ = {};
  ForgetFolders();
  widest_ = 0;
  runs_.assign(1, {});
  errorsFrom_ = 0;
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
  // The place has to be read before the rows are taken away, which would lose it.
  if (view_) place = view_->GetPlace();
  const int before = Count();
  if (view_) view_->SetRowCount(0);
  for (int i = 0; i < count; ++i) {
    if (!entries_[i]) continue;
    // A block's lines are counted with the block. This has to be asked before the blocks move
    // below, while the old indexes still hold.
    if (!IsInBlock(i)) bytes_ -= BytesOf(*entries_[i]);
    entries_[i]->Release();
  }
  for (Block& block : blocks_) block.first -= count;
  std::erase_if(blocks_, [this](const Block& block) {
    const bool gone = block.End() <= 0;
    if (gone) bytes_ -= block.content->Bytes();
    return gone;
  });
  entries_.erase(entries_.begin(), entries_.begin() + count);
  // With 4 gone, the filtered 2, 5 and 9 become 1 and 5.
  filtered_.erase(filtered_.begin(), std::ranges::lower_bound(filtered_, count));
  for (int& index : filtered_) index -= count;
  measured_ = nullptr;
  tested_ = {};
  ForgetFolders();
  // Starts of 0, 10 and 25 become 0, 0 and 13 when 12 go. The first run is then empty and dropped,
  // and the second keeps its folder for what is left of it.
  for (Run& run : runs_) run.start = std::max(run.start - count, 0);
  while (runs_.size() > 1 && runs_[1].start == 0) runs_.erase(runs_.begin());
  errorsFrom_ = std::max(errorsFrom_ - count, 0);
  if (!view_) return;
  view_->SetLastTopRow(RowFrom(runs_.back().start));
  view_->SetRowCount(Count());
  // Counted in rows, not entries: under a filter fewer rows may have gone than entries.
  const int gone = before - Count();
  place.top -= gone;
  place.focused -= gone;
  for (int& row : place.selected) row -= gone;
  view_->SetPlace(place);
}

bool TMessageList::IsInBlock(int index) const {
  // The first test also guards BlockOf, which would step in front of the first block for a smaller
  // index.
  return !blocks_.empty() && blocks_.front().first <= index && index < BlockOf(index).End();
}

void TMessageList::KeepBelow(std::size_t bytes) {
  if (bytes_ <= bytes) return;
  // A tenth more, so that it isn't done for each message; but never all.
  const std::size_t wanted = bytes - bytes / 10;
  std::size_t left = bytes_;
  int count = 0;
  while (left > wanted) {
    const bool inBlock = IsInBlock(count);
    // A block goes as a whole, because a part of it would free none of its text. With a limit of
    // 1000 bytes this goes on until at most 900 are left.
    const int next = inBlock ? BlockOf(count).End() : count + 1;
    // The newest entry or block stays, even if it is greater than the limit by itself.
    if (next >= TotalCount()) break;
    left -= inBlock ? BlockOf(count).content->Bytes() : BytesOf(*entries_[count]);
    count = next;
  }
  if (count > 0) RemoveOldest(count);
}

void TMessageList::Assign(const TMessageList& source) {
  // The two lists share the entries, each with its own reference; lines of the source's blocks
  // become objects for this.
  if (&source != this) Assign(source.All());
}

void TMessageList::Assign(const Entries& entries) {
  // They may be the list's own.
  const Entries kept = entries;
  // The references are taken before Clear, which might otherwise release the last ones, and then
  // pass to the list.
  for (TBoldMessageObject* entry : kept) entry->AddRef();
  Clear();
  AddRange(kept, true);
}

std::string TMessageList::GetAllText() const {
  std::string text;
  for (int i = 0; i < TotalCount(); ++i) {
    AppendToCopy(text, TextOf(i));
    text += "\r\n";
  }
  return text;
}

void TMessageList::SetListView(VirtualList* view) {
  if (view == view_) return;
  if (view_) {
    // The old view loses its rows while it still has the list to ask.
    view_->SetRowCount(0);
    view_->SetRows(nullptr);
    view_->SetContentWidth(0);
  }
  view_ = view;
  if (!view_) return;
  view_->SetRows(this);
  // Nothing is measured without a view, so the widths are dropped to make Update measure all
  // entries.
  normal_.reset();
  Update();
}

bool TMessageList::Passes(std::string_view text) {
  const std::string_view before = std::exchange(tested_, text);
  // Address and size are compared, not the characters: hits that share one line share its text,
  // and so the answer. A change of the filter has to reset tested_.
  if (text.data() != before.data() || text.size() != before.size()) passed_ = Matches(text);
  return passed_;
}

void TMessageList::Measure(int index) {
  const std::string_view text = TextOf(index);
  // The first test spares texts too short to widen the list, the second those just measured. The
  // order matters: measured_ changes only when a text gets past the first.
  if (bold_->Limit(text.size()) <= widest_ || std::exchange(measured_, text.data()) == text.data()) return;
  const TBoldMessageObject* entry = entries_[index];
  widest_ = std::max(widest_, entry ? entry->MeasureText(*normal_, *bold_) : normal_->Of(text));
}

void TMessageList::UpdateColumnWidth() {
  if (!view_) return;
  // All entries are measured again only for another font; a mere change of the view's width keeps
  // what is known.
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
  // The row count may be the same as before while the rows show something else, so they are
  // painted anew in any case.
  view_->viewport()->update();
}

template <typename Change>
void TMessageList::KeepPlace(bool wereFiltered, Change change) {
  if (!view_) return change();
  const bool follows = Follows();
  // Rows are turned into indexes before the change, while filtered_ still has the meaning that the
  // view has shown.
  const auto index = [&](int row) { return wereFiltered ? filtered_[row] : row; };
  const int focused = view_->FocusedRow() < 0 ? -1 : index(view_->FocusedRow());
  std::vector<int> selected = view_->SelectedRows();
  std::ranges::transform(selected, selected.begin(), index);

  view_->SetRowCount(0);
  change();
  view_->SetLastTopRow(RowFrom(runs_.back().start));
  view_->SetRowCount(Count());
  // RowFrom gives the next row for a hidden entry, so the way back is checked: with 2, 5 and 9
  // shown, index 6 leads to the row of 9 and gives -1. Such an entry loses focus and selection.
  const auto row = [this](int index) {
    const int next = RowFrom(index);
    return next < Count() && IndexOf(next) == index ? next : -1;
  };
  VirtualList::Place place;
  place.top = follows && !IsFiltering() ? Count() : RowFrom(runs_.back().start);
  if (focused >= 0) place.focused = row(focused);
  for (const int each : selected)
    if (const int now = row(each); now >= 0) place.selected.push_back(now);
  view_->SetPlace(place);
  // What a filter has found is then seen among its neighbours.
  if (!IsFiltering()) view_->scrollTo(view_->currentIndex());
  view_->horizontalScrollBar()->setValue(0);
}

void TMessageList::SetFilterEnabled(bool enabled) {
  if (enabled == filterEnabled_) return;
  // Without a text the same rows are shown.
  if (GetFilterText().empty())
    filterEnabled_ = enabled;
  else
    KeepPlace(IsFiltering(), [&] { filterEnabled_ = enabled; });
}

void TMessageList::Refilter(bool wasFiltering, bool narrowOnly) {
  // The caller says whether rows were filtered, because KeepPlace needs the state from before the
  // new text.
  KeepPlace(wasFiltering, [&] {
    tested_ = {};
    // A narrower filter can't let in what the old one kept out, so only the entries shown so far
    // are tested.
    if (narrowOnly) {
      std::erase_if(filtered_, [&](int index) { return !Passes(TextOf(index)); });
      return;
    }
    filtered_.clear();
    for (int i = 0; i < TotalCount() && !GetFilterText().empty(); ++i)
      if (Passes(TextOf(i))) filtered_.push_back(i);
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
  // Who scrolls to the side wants to read the whole line.
  const int width = view_->horizontalScrollBar()->value() > 0 ? 0 : view_->viewport()->width() * 4 / 5;
  // This makes the object for a line of a block, so just the rows that were painted or asked for
  // have one. A view 1000 wide passes 800, one scrolled to the side 0.
  GetItem(row)->Draw(painter, *normal_, *bold_, rect.left() + 2, rect.top() + 1, selected, width);
}

}  // namespace vexlor
