#include "editor/screen_strings.h"

#include <algorithm>

#include "editor/editor_client.h"
#include "editor/row_states.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

TEditorScreenStrings::TEditorScreenStrings() {
  OnChanging = [this] {
    ForClients([](EditorClient& client) { client.DoChanging(); });
    NoteViews();
  };
  OnChange = [this] {
    const Views views = std::exchange(views_, {});
    ForClients([](EditorClient& client) { client.DoChange(); });
    KeepViews(views);
  };
  wrapOption_.OnChange = [this](TPersistent*) {
    if (wordWrap_) WrapChanged();
  };
}

TEditorScreenStrings* TEditorScreenStrings::Create(EditorClient& client) {
  auto text = new TEditorScreenStrings;
  text->Reference(client);
  return text;
}

void TEditorScreenStrings::Reference(EditorClient& client) {
  clients_.push_back(&client);
}

void TEditorScreenStrings::Release(EditorClient& client) {
  std::erase(clients_, &client);
  if (clients_.empty())
    delete this;
  else
    TabWidthChanged();  // the tabs are those of the first one
}

template <class Work>
void TEditorScreenStrings::ForClients(Work work) {
  for (EditorClient* client : std::vector(clients_)) work(*client);
}

EditorClient& TEditorScreenStrings::GetActiveClient() const {
  auto focused = std::find_if(clients_.begin(), clients_.end(), [](EditorClient* client) { return client->Focused(); });
  return focused == clients_.end() ? GetClient() : **focused;
}

ColumnRules TEditorScreenStrings::GetColumnRules() const {
  ColumnRules rules = GetClient().GetColumnRules();
  rules.wrapByte = wordWrap_ ? wrapOption_.WrapByte.Get() : 0;
  return rules;
}

int TEditorScreenStrings::RowStart(int index) const {
  return rows_.RowOfLine(rows_.LinesBefore(index));
}

int TEditorScreenStrings::RowEnd(int index) const {
  return rows_.RowOfLine(rows_.LinesBefore(index) + 1) - 1;
}

TEditorScreenStrings::RowsInfo TEditorScreenStrings::ListInfo(int index, int count) const {
  if (index < 0 || index >= GetCount()) return {};
  if (count < 0) count = RowEnd(index) - index + 1;
  count = std::min(count, GetCount() - index);
  if (count == 0) return {};
  return {GetText(index, count), count, GetRows(index + count - 1)};
}

void TEditorScreenStrings::CheckCrlf(int index, std::string& text) const {
  if (index >= 0 && index < GetCount() && GetRows(index) == raCrlf) text += "\r\n";
}

TextPosition TEditorScreenStrings::PositionAt(int fromRow, std::int64_t bytes) const {
  std::int64_t offset = rows_.BytesBefore(fromRow) + std::max<std::int64_t>(bytes, 0);
  int row = rows_.RowOfByte(offset);
  if (row >= GetCount()) return Clamped({GetCount(), 0});
  return Clamped({row, static_cast<std::size_t>(offset - rows_.BytesBefore(row))});
}

TextPosition TEditorScreenStrings::Clamped(TextPosition position) const {
  if (position.row < 0) return {};
  int count = GetCount();
  if (position.row < count) return {position.row, std::min(position.byte, Get(position.row).size())};
  if (count > 0 && GetRows(count - 1) != raCrlf) return {count - 1, Get(count - 1).size()};
  return {count, 0};
}

std::string TEditorScreenStrings::TextBetween(TextPosition from, TextPosition to) const {
  if (from.row == to.row) {
    return from.byte == to.byte ? std::string() : std::string(Get(from.row).substr(from.byte, to.byte - from.byte));
  }
  std::string text = GetText(from.row, to.row - from.row, to.byte);
  text.erase(0, from.byte);
  if (to.byte > 0) text += Get(to.row).substr(0, to.byte);
  return text;
}

void TEditorScreenStrings::UpdateList(int index, int count, std::string_view text) {
  if (index < 0 || count < 0 || index + count > GetCount() || (count == 0 && text.empty())) return;
  if (count == 0 && index > 0 && index == GetCount() && GetRows(index - 1) == raEof) {
    // What comes behind a last line without a break begins a new one.
    ReplaceText({index, 0}, {index, 0}, "\r\n" + std::string(text));
    return;
  }
  // Most callers hand in whole rows for a small change; only that is worth recording and drawing.
  TextPosition from{index, 0};
  TextPosition to{index + count, 0};
  while (from.row < to.row) {
    std::string_view row = Get(from.row);
    std::string_view lineBreak = GetRows(from.row) == raCrlf ? "\r\n" : "";
    if (text.starts_with(row) && text.substr(row.size()).starts_with(lineBreak)) {
      text.remove_prefix(row.size() + lineBreak.size());
      ++from.row;
      continue;
    }
    from.byte = std::mismatch(row.begin(), row.end(), text.begin(), text.end()).first - row.begin();
    text.remove_prefix(from.byte);
    break;
  }
  while (to.row > from.row) {
    std::string_view row = Get(to.row - 1);
    if (to.row - 1 == from.row) row.remove_prefix(from.byte);
    std::string_view lineBreak = GetRows(to.row - 1) == raCrlf ? "\r\n" : "";
    if (!text.ends_with(lineBreak)) break;
    std::string_view line = text.substr(0, text.size() - lineBreak.size());
    bool whole = to.row - 1 > from.row && line.ends_with(row);
    auto same = std::mismatch(row.rbegin(), row.rend(), line.rbegin(), line.rend()).first - row.rbegin();
    text = line.substr(0, line.size() - same);
    --to.row;
    if (whole) continue;
    to.byte = Get(to.row).size() - same;
    break;
  }
  const int breaks = CountLineBreaks(text);
  const LineMap inPlace;
  const bool asMany = breaks == RowToLines(to.row) - RowToLines(from.row);
  ReplaceText(from, to, text, asMany && !(breaks > 0 && OnlyMovesLines(from, to, text)) ? &inPlace : nullptr);
}

bool TEditorScreenStrings::OnlyMovesLines(TextPosition from, TextPosition to, std::string_view text) const {
  const auto placeOf = [this](TextPosition at) { return RowToOffset(at.row) + static_cast<std::int64_t>(at.byte); };
  if (placeOf(to) - placeOf(from) != std::ssize(text)) return false;
  const LinesChange change = LinesWith(from, to, text);
  return LineMap::HaveSameLines(change.before, change.now);
}

void TEditorScreenStrings::ReplaceText(TextPosition from, TextPosition to, std::string_view text,
                                       const LineMap* lines) {
  from = Clamped(from);
  to = std::max(from, Clamped(to));
  if (from == to && text.empty()) return;
  const auto placeOf = [this](TextPosition at) { return RowToOffset(at.row) + static_cast<std::int64_t>(at.byte); };
  const std::int64_t added = std::ssize(text) - (placeOf(to) - placeOf(from));
  // Places are counted in an int, and a file of this size isn't opened again.
  if (added > 0 && TextLength() + added >= INT_MAX)
    throw Exception(FromUnicode(u"文章が大きくなりすぎるため、変更できません。"));
  InUpdate([&] {
    // Among many edits in one update each is coloured for itself.
    const TDrawInfo before = std::exchange(drawInfo_, {});
    const int version = history_.Version();
    history_.Add(lines ? *lines : LinesAfter(from, to, text));
    undo_.Add(Replace(from, to, text, version));
    UpdateColouring(drawInfo_.StartRow, drawInfo_.InsertedRows);
    const TDrawInfo edit = std::exchange(drawInfo_, before);
    AddDrawInfo(edit.StartRow, edit.DeletedRows, edit.InsertedRows);
    const int coloured = std::max(before.StartRow + before.BracketRows, edit.StartRow + edit.BracketRows);
    drawInfo_.BracketRows = std::max(0, coloured - drawInfo_.StartRow);
  });
}

TUndoData TEditorScreenStrings::Replace(TextPosition from, TextPosition to, std::string_view text, int versionBefore) {
  EditorClient& client = GetActiveClient();
  TUndoData inverse;
  inverse.Caret = {client.GetRow(), client.GetCol()};
  inverse.Start = rows_.BytesBefore(from.row) + static_cast<std::int64_t>(from.byte);
  inverse.Text = TextBetween(from, to);
  inverse.OwnTextStart = ownTextStart_;
  inverse.Lines = versionBefore;
  const auto removed = static_cast<std::int64_t>(inverse.Text.size());
  const std::int64_t kept = rows_.Bytes() - removed, own = OwnTextStart(from.row);
  const bool beforeLine = inverse.Start + removed <= own;
  const bool isEmpty = from.row >= GetCount() || Get(from.row).empty();
  ReplaceRows(from, to, text, inverse);
  inverse.Length = rows_.Bytes() - kept;
  ownTextStart_ = beforeLine && !isEmpty ? own + inverse.Length - removed : -1;
  return inverse;
}

TUndoData TEditorScreenStrings::TakeBack(const TUndoData& edit) {
  const TextPosition start = PositionAt(0, edit.Start);
  const TextPosition end = PositionAt(0, edit.Start + edit.Length);
  const int version = history_.Version();
  history_.Return(edit.Lines);
  TUndoData inverse = Replace(start, end, edit.Text, version);
  // Bookmarks go back to their lines, also to those that had gone, unless they have been put elsewhere since.
  for (const auto& [mark, place, puts] : edit.Bookmarks)
    if (puts == bookmarkPuts_[mark]) MoveBookmark(mark, OffsetToRow(place));
  return inverse;
}

std::int64_t TEditorScreenStrings::OwnTextStart(int row) const {
  if (row > 0 && GetRows(row - 1) == raWrapped) return -1;
  const std::int64_t start = rows_.BytesBefore(row);
  if (row >= GetCount()) return start;
  const std::string_view text = Get(row);
  if (ownTextStart_ >= start && ownTextStart_ < start + static_cast<std::int64_t>(text.size())) return ownTextStart_;
  return start + static_cast<std::int64_t>(Indentation(text));
}

LineMap TEditorScreenStrings::LinesAfter(TextPosition from, TextPosition to, std::string_view text) const {
  LineMap lines;
  const int line = RowToLines(from.row), removed = RowToLines(to.row) - line, added = CountLineBreaks(text);
  if (removed == 0 && added == 0) return lines;
  if (from == to || added == 0) {
    const bool before = RowToOffset(from.row) + static_cast<std::int64_t>(from.byte) <= OwnTextStart(from.row);
    lines.Replace(line, removed, added, before);
    return lines;
  }
  const LinesChange change = LinesWith(from, to, text);
  return LineMap::Match(line, change.before, change.now);
}

TEditorScreenStrings::LinesChange TEditorScreenStrings::LinesWith(TextPosition from, TextPosition to,
                                                                  std::string_view text) const {
  const TextPosition start{RowStart(from.row), 0}, end = std::max(to, Clamped({RowEnd(to.row), SIZE_MAX}));
  return {TextBetween(start, end), TextBetween(start, from).append(text).append(TextBetween(to, end))};
}

void TEditorScreenStrings::ShortenHistory() {
  std::vector<int*> versions;
  undo_.AddLineVersions(versions);
  if (!setLineEnds_.empty()) versions.push_back(&lineEndsVersion_);
  history_.Shorten(versions);
}

TEditorScreenStrings::RowPlace TEditorScreenStrings::PlaceOf(int row) const {
  const int line = RowToLines(row);
  return {line, row - LinesToRow(line)};
}

int TEditorScreenStrings::RowAt(RowPlace place) const {
  const int row = LinesToRow(place.line);
  return std::clamp(row + place.down, row, std::max(row, LinesToRow(place.line + 1) - 1));
}

int TEditorScreenStrings::RowNow(RowPlace place, int version) const {
  return RowAt({history_.Find(place.line, version, history_.Version()), place.down});
}

void TEditorScreenStrings::SetRowMarks(int row, TRowMarks marks) {
  const TRowMarks changed = GetRowMarks(row) ^ marks;
  for (int mark = rm0; mark <= rm9; ++mark) bookmarkPuts_[mark] += changed >> mark & 1;
  TRowAttributeStringList::SetRowMarks(row, marks);
}

void TEditorScreenStrings::MoveBookmark(TRowMark mark, int row) {
  const int before = FindRowMark(mark);
  if (row == before || row >= GetCount()) return;
  for (const int each : {before, row}) {
    if (each < 0) continue;
    rows_.SetMarks(each, rows_.Marks(each) ^ MarkBit(mark));
    AddDrawInfo(each, 1, 1);
  }
}

void TEditorScreenStrings::NoteViews() {
  views_ = {{}, history_.Version(), history_.Start()};
  for (EditorClient* client : clients_)
    if (!client->InCaretUpdate())
      views_.all.push_back({client, PlaceOf(client->GetTopRow()), PlaceOf(client->GetRow()), client->GetCol()});
}

void TEditorScreenStrings::KeepViews(const Views& views) {
  if (views.history != history_.Start()) return;
  for (const auto& [client, top, caret, column] : views.all) {
    if (std::ranges::count(clients_, client) == 0 || client->InCaretUpdate()) continue;
    const int topRow = RowNow(top, views.version), row = RowNow(caret, views.version);
    if (topRow == client->GetTopRow() && row == client->GetRow()) continue;
    client->CleanSelection();
    client->SetTopRow(topRow);
    client->SetRow(row);
    client->SetCol(column);
  }
}

void TEditorScreenStrings::ReplaceRows(TextPosition from, TextPosition to, std::string_view text, TUndoData& inverse) {
  bool breaks = text.find_first_of("\r\n") != std::string_view::npos;
  if (!wordWrap_ && !breaks && from.row == to.row && from.row < GetCount()) {
    bool leavesNothing = text.empty() && to.byte - from.byte == Get(from.row).size();
    if (!leavesNothing || GetRows(from.row) == raCrlf) {
      rows_.ReplaceText(from.row, from.byte, to.byte - from.byte, text);
      AddDrawInfo(from.row, 1, 1);
      return;
    }
  }

  // Where the rows before are cut can depend on what follows them.
  int base = from.row;
  std::size_t distance = from.byte;
  while (base > 0 && GetRows(base - 1) == raWrapped && distance < kCutLookAhead) distance += Get(--base).size();

  // Rows that begin right behind the edit and behind a line break stay as they are, but for the empty one that follows
  // a full row at the end of the text: behind a line break there is none.
  bool joinsNext = to.row < GetCount();
  if (to.byte == 0 && !(joinsNext && GetRows(to.row) == raEof && Get(to.row).empty())) {
    bool endsLine = text.empty() ? from.byte == 0 && from.row == base : text.ends_with('\n') || text.ends_with('\r');
    if (endsLine) joinsNext = false;
  }
  std::string edited = GetText(base, from.row - base);
  edited.reserve(edited.size() + from.byte + text.size() + (joinsNext ? Get(to.row).size() + 2 : 0));
  if (from.byte > 0) edited += Get(from.row).substr(0, from.byte);
  edited += text;
  int end = to.row;
  if (joinsNext) {
    edited += Get(to.row).substr(to.byte);
    ++end;
  }
  RowStore rows;
  if (wordWrap_) {
    rows = WrapEdited(std::move(edited), joinsNext, end);
  } else {
    if (joinsNext) CheckCrlf(to.row, edited);
    rows = RowStore::FromText(std::move(edited));
  }

  const int deleted = end - base;
  const int inserted = rows.Count();
  struct Marked {
    RowPlace place;
    std::int64_t offset;
    TRowMarks marks;
  };
  std::vector<Marked> marked;
  for (const auto& [row, marks] : rows_.MarksIn(base, deleted))
    marked.push_back({PlaceOf(base + row), RowToOffset(base + row), marks});
  rows_.Erase(base, deleted);
  rows_.Insert(base, std::move(rows));
  AddDrawInfo(base, deleted, inserted);
  for (const auto& [place, offset, marks] : marked) {
    const int row = std::min(RowNow(place, inverse.Lines), GetCount() - 1);
    for (int mark = rm0; mark <= rm9; ++mark)
      if (marks >> mark & 1) inverse.Bookmarks.push_back({static_cast<TRowMark>(mark), offset, bookmarkPuts_[mark]});
    if (row < 0) continue;
    rows_.SetMarks(row, rows_.Marks(row) | marks);
    AddDrawInfo(row, 1, 1);  // a neighbour may take it
  }
}

void TEditorScreenStrings::AddDrawInfo(int startRow, int deletedRows, int insertedRows) {
  if (!drawInfo_.Valid) {
    drawInfo_ = {startRow, deletedRows, insertedRows, 0, true};
    return;
  }
  // Several edits in one update: everything between the first and the last changed row.
  int start = std::min(startRow, drawInfo_.StartRow);
  int end = std::max(startRow + deletedRows, drawInfo_.StartRow + drawInfo_.InsertedRows);
  drawInfo_.DeletedRows += end - start - drawInfo_.InsertedRows;
  drawInfo_.InsertedRows = end - start + insertedRows - deletedRows;
  drawInfo_.StartRow = start;
}

void TEditorScreenStrings::UpdateColouring(int startRow, int insertedRows) {
  drawInfo_.BracketRows = std::max(drawInfo_.BracketRows, UpdateBrackets(startRow, startRow + insertedRows, true));
}

int TEditorScreenStrings::UpdateBrackets(int index, int firstKept, bool invalidate) {
  const int count = GetCount();
  if (index < 0 || index >= count) return 0;
  auto computed = [&](int row) { return row >= 0 && row < count && GetBrackets(row) != kNotComputed; };
  // An edit in a part that nobody has looked at yet.
  if (invalidate && !computed(index - 1) && !computed(index) && !computed(firstKept)) return 0;

  EditorClient& client = GetClient();
  RowStates states(*this, *client.GetActiveFountain());
  states.StartFor(index);
  // Two screens ahead, so that scrolling finds its rows ready.
  const int limit = std::min(index + 2 * client.ScreenRowCount(), count - 1);
  int changed = 0;
  for (;; states.Next()) {
    const int row = states.Row();
    if (row >= firstKept && rows_.StateIs(row, states.State())) return changed;
    rows_.SetState(row, states.State());
    if (invalidate) {
      ForClients([row](EditorClient& each) { each.InvalidateLine(row); });
      changed = row - index + 1;
    }
    if (row == limit) break;
  }
  rows_.ForgetStates(limit + 1);
  return count - index;  // another editor may show what lies further down
}

void TEditorScreenStrings::InitBrackets() {
  rows_.ForgetStates(0);
  // The others are coloured when they are drawn.
  if (GetClient().InitBracketsFull()) UpdateBrackets(GetCount() - 1);
}

void TEditorScreenStrings::AppendLine(RowStore& rows, const TextOwner& owner, std::string_view line, int breakLength,
                                      TRowAttribute attribute) const {
  if (wordWrap_) {
    const ColumnRules rules = GetColumnRules();
    while (std::size_t cut = CutRow(line, wrapOption_, rules)) {
      if (cut == line.size() && wrapOption_.FollowRetMark) break;
      rows.Append(owner, line.substr(0, cut), 0, raWrapped);
      line.remove_prefix(cut);
    }
  }
  rows.Append(owner, line, breakLength, attribute);
}

RowStore TEditorScreenStrings::WrapEdited(std::string text, bool joinsNext, int& next) const {
  RowStore rows;
  auto kept = std::make_shared<std::string>(std::move(text));
  TextOwner owner = kept;
  std::string_view rest = *kept;
  for (;;) {
    std::size_t end = rest.find_first_of("\r\n");
    if (end == std::string_view::npos) break;
    int breakLength = rest.substr(end).starts_with("\r\n") ? 2 : 1;
    AppendLine(rows, owner, rest.substr(0, end), breakLength, raCrlf);
    rest.remove_prefix(end + breakLength);
  }
  if (!joinsNext) {
    if (!rest.empty()) AppendLine(rows, owner, rest, 0, raEof);
    return rows;
  }

  // The last line goes on with rows that were not edited. Where a cut falls on the start of one of them, the rest
  // of the line stays as it is, if there is any. That happens soon or never.
  constexpr std::size_t kSoon = 1 << 16;
  const ColumnRules rules = GetColumnRules();
  TRowAttribute attribute = GetRows(next - 1);
  std::string line(rest);
  std::size_t at = 0;
  std::vector<std::pair<std::size_t, int>> starts;
  std::size_t start = 0;
  for (;;) {
    while (attribute == raWrapped && line.size() - at < kCutLookAhead) {
      starts.emplace_back(line.size(), next);
      line += Get(next);
      attribute = GetRows(next++);
    }
    while (start < starts.size() && starts[start].first < at) ++start;
    if (start < starts.size() && starts[start].first == at && at < line.size()) {
      next = starts[start].second;
      return rows;
    }
    if (at > kSoon) {
      auto whole = std::make_shared<std::string>(line, at);
      for (; attribute == raWrapped; ++next) {
        *whole += Get(next);
        attribute = GetRows(next);
      }
      AppendLine(rows, whole, *whole, 0, attribute);
      return rows;
    }
    std::string_view left = std::string_view(line).substr(at);
    std::size_t cut = CutRow(left, wrapOption_, rules);
    bool last = cut == 0 || (cut == left.size() && attribute != raWrapped && wrapOption_.FollowRetMark);
    if (last) {
      if (!left.empty() || at > 0 || attribute == raCrlf) rows.Insert(rows.Count(), left, attribute);
      return rows;
    }
    rows.Insert(rows.Count(), left.substr(0, cut), raWrapped);
    at += cut;
  }
}

void TEditorScreenStrings::Rewrap() {
  wrappedTabWidth_ = GetColumnRules().tabWidth;
  RowStore rows;
  for (int row = 0; row < GetCount(); ++row) {
    const TextOwner* owner = &rows_.Owner(row);
    std::string_view line = Get(row);
    int breakLength = rows_.BreakLength(row);
    TextOwner joined;
    if (GetRows(row) == raWrapped) {
      int first = row;
      bool together = true;
      while (GetRows(row) == raWrapped && row + 1 < GetCount()) {
        std::string_view next = Get(++row);
        together = together && rows_.Owner(row) == *owner && next.data() == line.data() + line.size();
        if (together) line = {line.data(), line.size() + next.size()};
      }
      breakLength = rows_.BreakLength(row);
      if (!together) {
        auto copy = std::make_shared<const std::string>(GetText(first, row - first) + std::string(Get(row)));
        line = *copy;
        joined = copy;
        owner = &joined;
        breakLength = 0;
      }
    }
    TRowAttribute attribute = GetRows(row) == raCrlf ? raCrlf : raEof;
    AppendLine(rows, *owner, line, breakLength, attribute);
  }
  std::vector<std::pair<RowPlace, TRowMarks>> marks;
  for (const auto& [row, set] : rows_.MarksIn(0, GetCount())) marks.emplace_back(PlaceOf(row), set);
  rows.SetFileLineEnds(std::string(rows_.FileLineEnds()));
  rows_ = std::move(rows);
  for (const auto& [place, set] : marks) rows_.SetMarks(RowAt(place), rows_.Marks(RowAt(place)) | set);
}

void TEditorScreenStrings::SetWordWrap(bool value) {
  if (value == wordWrap_) return;
  wordWrap_ = value;
  WrapChanged();
}

void TEditorScreenStrings::TabWidthChanged() {
  if (wordWrap_ && GetColumnRules().tabWidth != wrappedTabWidth_) WrapChanged();
}

void TEditorScreenStrings::WrapChanged() {
  // Every caret stays at its character, and every view at its text.
  struct Place {
    EditorClient* client;
    std::int64_t caret, top;
  };
  std::vector<Place> places;
  ForClients([&](EditorClient& client) {
    client.CleanSelection();
    const TextPosition caret = client.CaretPosition();
    places.push_back(
        {&client, RowToOffset(caret.row) + static_cast<std::int64_t>(caret.byte), RowToOffset(client.GetTopRow())});
  });
  undo_.ForgetCarets();
  Rewrap();
  InitBrackets();
  ForClients([](EditorClient& client) { client.InitView(); });
  UpdateEnded();
  for (const Place& place : places) {
    place.client->SetTopRow(OffsetToRow(place.top));
    place.client->SetTopCol(0);
    place.client->SetSelIndex(0, place.caret);
  }
}

void TEditorScreenStrings::Clear() {
  ForClients([](EditorClient& client) { client.CleanSelection(); });
  undo_.Clear();
  history_ = {};
  ownTextStart_ = -1;
  AddDrawInfo(0, GetCount(), 0);
  TRowAttributeStringList::Clear();
  ForgetLineEnds();
  drawInfo_ = {};
  ForClients([](EditorClient& client) {
    client.SetRow(0);
    client.SetCol(0);
  });
}

void TEditorScreenStrings::SetText(RowStore text) {
  InUpdate([&] {
    Clear();
    rows_ = std::move(text);
    if (wordWrap_) Rewrap();
    InitBrackets();
  });
  ForClients([](EditorClient& client) { client.InitView(); });
}

void TEditorScreenStrings::SetLineEnds(std::string ends) {
  if (ends.empty()) return ForgetLineEnds();
  setLineEnds_ = std::move(ends);
  lineEndsVersion_ = history_.Version();
}

void TEditorScreenStrings::ForgetLineEnds() {
  rows_.SetFileLineEnds({});
  setLineEnds_.clear();
}

std::string TEditorScreenStrings::LineEnds() const {
  const bool set = !setLineEnds_.empty() && history_.ComesFrom(lineEndsVersion_);
  const std::string_view read = set ? setLineEnds_ : rows_.FileLineEnds();
  if (read.empty()) return {};
  const LineMap now = history_.Between(set ? lineEndsVersion_ : 0, history_.Version());
  std::string ends(LineCount(), '\0');
  // Lines that were joined end like the last of them, new ones like the line before.
  for (std::size_t line = 0; line < read.size(); ++line)
    if (const std::size_t place = now.At(static_cast<int>(line)); place < ends.size()) ends[place] = read[line];
  for (std::size_t line = 1; line < ends.size(); ++line)
    if (!ends[line]) ends[line] = ends[line - 1];
  return ends;
}

void TEditorScreenStrings::UpdateEnded() {
  // No caret and no view is left behind the text, and none at its end when what it showed is gone.
  if (history_.IsLong() && !IsChanging()) ShortenHistory();
  const bool shorter = drawInfo_.DeletedRows > drawInfo_.InsertedRows;
  drawInfo_ = {};
  int last = GetCount() - 1;
  int end = last >= 0 && GetRows(last) == raEof ? last : last + 1;
  ForClients([=](EditorClient& client) {
    if (client.GetRow() > end) client.SetRow(end);
    if (client.GetTopRow() > end - shorter) client.SetTopRow(std::max(0, end - client.GetRowCount() + 1));
  });
}

void RepaintChange(const TDrawInfo& info, EditorClient& editor) {
  if (!info.Valid) return;
  const int top = editor.GetTopRow();
  const int visible = editor.GetRowCount() + 1;  // with the one that is cut off
  const int added = info.InsertedRows - info.DeletedRows;
  if (std::abs(added) > visible) {
    editor.InvalidateRow(top, top + visible);
    return;
  }
  const int count = editor.ScreenStrings().GetCount();
  const int behind = info.StartRow + std::max(info.InsertedRows, info.BracketRows);
  if (behind > info.StartRow) editor.InvalidateRow(info.StartRow, behind - 1);
  if (added != 0) editor.LineScroll(behind, added);
  // The end mark moves with the last row.
  if (behind >= count) editor.InvalidateRow(behind, behind + 1);

  const auto numbers = editor.ShownNumbers();
  const bool endShown = added != 0 && std::min(count, count - added) <= top + visible;
  if (numbers == EditorClient::Numbers::Lines || (numbers == EditorClient::Numbers::Rows && endShown)) {
    editor.InvalidateLeftbar(info.StartRow, top + visible);
  } else if (numbers == EditorClient::Numbers::Rows && behind >= count) {
    editor.InvalidateLeftbar(behind, behind + 1);
  }
}

}  // namespace vexlor
