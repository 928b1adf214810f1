/*
 * Follows the lines of a text from version to version as it is edited. A LineMap is a list of
 * runs, stretches of old lines with the place where each begins now; maps are filled in ascending
 * order of lines, chained with Then and turned round with Inverse. A LineHistory numbers versions
 * from 0 and stores one map per change beside the version it started from, so an edit after Return
 * begins a branch in a tree. Queries walk that tree and apply the maps on their way. EditClock and
 * the history draw times from one rising clock, so a noted time can be turned into a version.
 */
#include "editor/line_history.h"

#include <QDateTime>
#include <algorithm>
#include <climits>
#include <cmath>

#include "foundation/text_helpers.h"

namespace vexlor {

// Calls must come in ascending order of lines. A run that begins at the same line is replaced, and
// one that only continues the run before is left out.
void LineMap::Add(int line, int now, bool gone) {
  if (runs_.back().line == line) runs_.pop_back();
  if (runs_.empty() || gone != runs_.back().gone || now != runs_.back().At(line)) runs_.push_back({line, now, gone});
}

void LineMap::Replace(int line, int removed, int added, bool before) {
  // The line itself has gone when the place before this one took its start.
  before = before && runs_.back().line <= line;
  const bool joined = !before && removed > 0 && added == 0;
  if (!before) {
    ++line;
    if (removed > 0 && added > 0) --removed, --added;
  }
  if (removed == added) return;
  const int now = runs_.back().At(line);
  if (removed > added) Add(line + added, now + added - joined, true);
  Add(line + removed, now + added);
}

// What the lines say, but for blanks around it.
static std::vector<std::size_t> LineHashes(std::string_view text) {
  std::vector<std::size_t> hashes;
  const auto add = [&](std::string_view line) {
    line.remove_prefix(Indentation(line));
    // With nothing but blanks the search gives npos, and adding 1 wraps to 0, which leaves an
    // empty line.
    hashes.push_back(std::hash<std::string_view>()(line.substr(0, line.find_last_not_of(" \t") + 1)));
  };
  ForEachLine(text, add);
  if (text.empty() || text.ends_with('\n') || text.ends_with('\r')) add({});
  return hashes;
}

// Equal hashes count as equal lines. An old line gets at most one place and no place is matched
// twice, but places needn't ascend, so moved lines are followed too.
LineMap LineMap::Match(int first, std::string_view before, std::string_view now) {
  const std::vector<std::size_t> old = LineHashes(before), found = LineHashes(now);
  const int count = static_cast<int>(old.size()), last = static_cast<int>(found.size()) - 1;
  std::vector<int> places(count, -1);
  std::vector<bool> taken(found.size());
  const auto match = [&](int line, int place) {
    if (places[line] >= 0 || place < 0 || place > last || taken[place] || old[line] != found[place]) return;
    places[line] = place;
    taken[place] = true;
  };
  // Lines that say the same beside known ones, and at both ends.
  const auto matchNeighbours = [&] {
    for (int i = 0, next = 0; i < count; ++i) {
      match(i, next);
      next = places[i] < 0 ? -1 : places[i] + 1;
    }
    // Behind an unknown line next is -2, which match refuses, so matches only spread from known
    // lines or from the end.
    for (int i = count, next = last; i-- > 0; next = places[i] - 1) match(i, next);
  };
  // Those behind the same known line, or anywhere else, in their order.
  const auto matchOthers = [&](bool onlySingle, bool anywhere) {
    struct Line {
      int known;
      std::size_t hash;
      bool now;
      int index;
      auto operator<=>(const Line&) const = default;
      bool SaysTheSame(const Line& other) const { return known == other.known && hash == other.hash; }
    };
    std::vector<Line> lines;
    // In both loops known is a place in the new text, so old and new lines behind the same match
    // fall into one group. With anywhere it stays -1 for all.
    for (int i = 0, known = -1; i < count; ++i)
      if (places[i] < 0)
        lines.push_back({known, old[i], false, i});
      else if (!anywhere)
        known = places[i];
    for (int i = 0, known = -1; i <= last; ++i)
      if (!taken[i])
        lines.push_back({known, found[i], true, i});
      else if (!anywhere)
        known = i;
    // Within a group the old lines now stand before the new ones, each in text order. They are
    // paired first with first, and a surplus on either side stays unmatched.
    std::ranges::sort(lines);
    for (auto from = lines.begin(); from != lines.end();) {
      const auto end = std::find_if(from, lines.end(), [&](const Line& line) { return !line.SaysTheSame(*from); });
      const auto middle = std::find_if(from, end, [](const Line& line) { return line.now; });
      if (!onlySingle || (middle - from == 1 && end - middle == 1))
        for (auto each = middle; from != middle && each != end; ++from, ++each) match(from->index, each->index);
      from = end;
    }
  };
  // The surest first. What stands only once is the same line wherever it is now, and tells about its neighbours.
  matchNeighbours();
  matchOthers(true, true);
  matchNeighbours();
  matchOthers(false, false);
  matchOthers(false, true);

  // Changed lines follow the one before them as far as there is room. The last one stays the last when only its start
  // has changed.
  const bool sameEnd = !before.empty() && !now.empty() && before.back() == now.back();
  if (count > 1 && sameEnd && places.back() < 0 && !taken[last]) taken[places.back() = last] = true;
  LineMap map;
  for (int i = 0, next = 0; i < count; ++i) {
    // An unmatched line takes the next place if that is free. For A, B, C against A, X, line B
    // becomes 1 as a changed line, and C is gone at 1 because there is no place 2.
    const bool known = places[i] >= 0, gone = !known && (next > last || taken[next]);
    if (known) next = places[i];
    map.Add(first + i, first + std::min(next, last), gone);
    next += !gone;
  }
  map.Add(first + count, first + last + 1);
  return map;
}

// Order doesn't matter but repetition does: a line that stands twice must be there twice in both.
bool LineMap::HaveSameLines(std::string_view before, std::string_view now) {
  std::vector<std::size_t> old = LineHashes(before), found = LineHashes(now);
  std::ranges::sort(old);
  std::ranges::sort(found);
  return old == found;
}

int LineMap::At(int line) const {
  return std::prev(std::ranges::upper_bound(runs_, line, {}, &Run::line))->At(line);
}

int LineMap::End(std::size_t run) const {
  return run + 1 < runs_.size() ? runs_[run + 1].line : INT_MAX;
}

LineMap LineMap::Then(const LineMap& next) const {
  LineMap map;
  for (std::size_t i = 0; i < runs_.size(); ++i) {
    const auto [line, now, gone] = runs_[i];
    auto change = std::ranges::upper_bound(next.runs_, now, {}, &Run::line);
    map.Add(line, std::prev(change)->At(now), gone || std::prev(change)->gone);
    if (gone) continue;
    // Changes of the next map that begin inside this run split it, counted back to old lines. If 6
    // has become 8 and the next map has a run from 10, the new run begins at 8.
    for (; change != next.runs_.end() && change->line - now < End(i) - line; ++change)
      map.Add(line + change->line - now, change->now, change->gone);
  }
  return map;
}

// New lines that no old one became are marked gone, at the last old line before them. If 6 has
// become 8, then 6 and 7 lead back to 5, and 8 to 6. Sorting is needed because moved lines leave
// the places unordered.
LineMap LineMap::Inverse() const {
  struct Part {
    int now, line, end;
  };
  std::vector<Part> parts;
  for (std::size_t i = 0; i < runs_.size(); ++i)
    if (!runs_[i].gone) parts.push_back({runs_[i].now, runs_[i].line, End(i)});
  std::ranges::sort(parts, {}, &Part::now);
  LineMap map;
  // Wider than int, as the last run ends at INT_MAX and its shift may go beyond.
  std::int64_t next = 0;
  int before = 0;
  for (const auto& [now, line, end] : parts) {
    if (now > next) map.Add(static_cast<int>(next), before, true);
    map.Add(now, line);
    next = std::int64_t{now} + end - line;
    before = end - 1;
  }
  return map;
}

namespace {

double noted = 0;  // the last time that anybody got

double Moment() {
  static double last = 0;
  const QDateTime now = QDateTime::currentDateTime();
  const double days = (now.toMSecsSinceEpoch() + now.offsetFromUtc() * qint64{1000}) / 86400000.0 + 25569;
  // Strictly rising even when the system clock stands still or is set back, which keeps the
  // moments sorted for VersionAt.
  return last = std::max(days, std::nextafter(last, HUGE_VAL));
}

}  // namespace

double EditClock() {
  return noted = Moment();
}

LineHistory::LineHistory() : moments_{{Moment(), 0}} {}

// Overwriting a moment also frees its old version for Shorten, which keeps whatever a moment
// names.
void LineHistory::SetVersion(int version) {
  version_ = version;
  // A version that nobody can have noted needs no moment, but for the first: all that is older was noted in it.
  if (moments_.size() > 1 && moments_.back().first > noted)
    moments_.back().second = version;
  else
    moments_.emplace_back(Moment(), version);
}

void LineHistory::Add(LineMap change) {
  if (change.IsSame()) return;
  size_ += change.Size();
  changes_.push_back({version_, std::move(change), nullptr});
  SetVersion(static_cast<int>(changes_.size()));
}

void LineHistory::Return(int version) {
  if (version != version_) SetVersion(version);
}

bool LineHistory::ComesFrom(int version) const {
  int at = version_;
  while (at > version) at = changes_[at - 1].before;
  return at == version;
}

// The version of the last moment up to that time; a time before the first moment gives the first
// one's version.
int LineHistory::VersionAt(double time) const {
  const auto next = std::ranges::upper_bound(moments_, time, {}, &std::pair<double, int>::first);
  return next == moments_.begin() ? next->second : std::prev(next)->second;
}

// Moving the higher version down can't miss the fork, as a change comes from a lower version. With
// 2 and 3 both made from 1, the way from 2 to 3 is the inverse of 2, then 3. The pointers hold
// only until the changes are altered.
std::vector<const LineMap*> LineHistory::Way(int from, int to) const {
  // Back to where the ways to both part, then forward. A change leads to a higher version.
  std::vector<const LineMap*> back, forward;
  while (from != to) {
    int& higher = from > to ? from : to;
    const Change& change = changes_[higher - 1];
    if (from > to) {
      if (!change.back) change.back = std::make_unique<const LineMap>(change.lines.Inverse());
      back.push_back(change.back.get());
    } else {
      forward.push_back(&change.lines);
    }
    higher = change.before;
  }
  back.insert(back.end(), forward.rbegin(), forward.rend());
  return back;
}

int LineHistory::Find(int line, int from, int to) const {
  for (const LineMap* change : Way(from, to)) line = change->At(line);
  return line;
}

LineMap LineHistory::Between(int from, int to) const {
  // Starts with an unchanged map, so that equal versions have a result too.
  std::vector<LineMap> maps(1);
  for (const LineMap* change : Way(from, to)) maps.push_back(*change);
  // Neighbours first, so that many scattered changes are joined in few rounds.
  for (; maps.size() > 1; maps.resize((maps.size() + 1) / 2))
    for (std::size_t i = 0; i < maps.size(); i += 2)
      maps[i / 2] = i + 1 < maps.size() ? maps[i].Then(maps[i + 1]) : std::move(maps[i]);
  return std::move(maps.front());
}

// Merges the changes between versions that are still needed and renumbers them, also through the
// given pointers, which must name existing versions.
void LineHistory::Shorten(const std::vector<int*>& versions) {
  const int count = static_cast<int>(changes_.size());
  std::vector<char> kept(count + 1);
  kept[0] = kept[version_] = true;
  for (const int* version : versions) kept[*version] = true;
  for (const auto& [time, version] : moments_) kept[version] = true;
  // Where ways to two of them part, too.
  std::vector<int> ways(count + 1);
  // Downwards, so that all branches are counted before the version they part from. Without the
  // fork, going from one branch to the other would undo and redo shared changes, and lines could
  // be lost on the way.
  for (int version = count; version > 0; --version) {
    if (ways[version] > 1) kept[version] = true;
    if (kept[version] || ways[version] > 0) ++ways[changes_[version - 1].before];
  }
  std::vector<int> now(count + 1);
  std::vector<Change> changes;
  size_ = 0;
  for (int version = 1; version <= count; ++version) {
    if (!kept[version]) continue;
    int before = changes_[version - 1].before;
    while (!kept[before]) before = changes_[before - 1].before;
    // Between still reads the old changes and numbers, so they are replaced only after the loop.
    changes.push_back({now[before], Between(before, version), nullptr});
    size_ += changes.back().lines.Size();
    now[version] = static_cast<int>(changes.size());
  }
  changes_ = std::move(changes);
  version_ = now[version_];
  for (int* version : versions) *version = now[*version];
  for (auto& [time, version] : moments_) version = now[version];
  // At least double what is left, so the size must grow by as much again to reach it.
  longFrom_ = std::max(kLong, 2 * size_);
}

}  // namespace vexlor
