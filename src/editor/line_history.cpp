#include "editor/line_history.h"

#include <QDateTime>
#include <algorithm>
#include <climits>
#include <cmath>
#include <numeric>

namespace vexlor {

void LineMap::Add(int line, int now, bool gone) {
  if (!runs_.empty() && runs_.back().line == line) runs_.pop_back();
  const Run before = runs_.empty() ? Run{0, 0, false} : runs_.back();
  if (gone != before.gone || now != before.At(line)) runs_.push_back({line, now, gone});
}

void LineMap::Replace(int line, int removed, int added, bool before) {
  // In whole lines: some go, others come in their place.
  const bool joined = !before && removed > 0 && added == 0;
  if (!before) {
    ++line;
    if (removed > 0 && added > 0) --removed, --added;
  }
  if (removed == added) return;
  const int now = runs_.empty() ? line : runs_.back().At(line);
  if (removed > added) Add(line + added, now + added - joined, true);
  Add(line + removed, now + added);
}

namespace {

using Texts = std::vector<std::pair<std::size_t, int>>;

Texts Sorted(const std::vector<std::size_t>& lines) {
  Texts texts;
  texts.reserve(lines.size());
  for (const std::size_t line : lines) texts.emplace_back(line, static_cast<int>(texts.size()));
  std::ranges::sort(texts);
  return texts;
}

}  // namespace

LineMap LineMap::Match(int first, const std::vector<std::size_t>& before, const std::vector<std::size_t>& now) {
  const int count = static_cast<int>(before.size()), last = static_cast<int>(now.size()) - 1;
  LineMap map;
  // As many lines are taken for changed ones, unless they are the same in another order.
  const auto sum = [](const std::vector<std::size_t>& lines) {
    return std::accumulate(lines.begin(), lines.end(), std::size_t{0});
  };
  if (before.size() == now.size() && (before == now || sum(before) != sum(now))) return map;

  // What stands in both equally often is the same.
  std::vector<int> places(count, -1);
  std::vector<bool> taken(now.size());
  const Texts old = Sorted(before), found = Sorted(now);
  for (auto from = old.begin(), at = found.begin(); from != old.end();) {
    const auto text = [&](const auto& each) { return each.first == from->first; };
    at = std::find_if(at, found.end(), [&](const auto& each) { return each.first >= from->first; });
    const auto end = std::find_if_not(from, old.end(), text), atEnd = std::find_if_not(at, found.end(), text);
    if (end - from == atEnd - at)
      for (auto each = from; each != end; ++each) taken[places[each->second] = (at + (each - from))->second] = true;
    from = end;
    at = atEnd;
  }
  if (count > 1 && places.back() < 0 && !taken[last]) places.back() = last;
  // Other lines follow the one before them as far as there is room.
  std::vector<int> next(places);
  for (int i = count, known = last; i-- > 0; known = next[i])
    if (next[i] < 0) next[i] = known;
  for (int i = 0, place = -1; i < count; ++i) {
    const bool known = places[i] >= 0, room = place + 1 < next[i] && !taken[place + 1];
    place = known ? places[i] : room ? place + 1 : next[i];
    map.Add(first + i, first + place, !known && !room);
  }
  map.Add(first + count, first + last + 1);
  return map;
}

int LineMap::At(int line) const {
  const auto next = std::ranges::upper_bound(runs_, line, {}, &Run::line);
  return next == runs_.begin() ? line : std::prev(next)->At(line);
}

LineMap LineMap::Then(const LineMap& next) const {
  if (IsSame()) return next;
  if (next.IsSame()) return *this;
  LineMap map;
  map.runs_.reserve(runs_.size() + next.runs_.size());
  Run run{0, 0, false};
  for (std::size_t i = 0; i <= runs_.size(); ++i) {
    const int end = i < runs_.size() ? runs_[i].line : INT_MAX;
    if (run.line < end) {
      auto change = std::ranges::upper_bound(next.runs_, run.now, {}, &Run::line);
      const bool gone = change != next.runs_.begin() && std::prev(change)->gone;
      map.Add(run.line, next.At(run.now), run.gone || gone);
      if (!run.gone)
        for (; change != next.runs_.end() && change->line - run.now < end - run.line; ++change)
          map.Add(run.line + change->line - run.now, change->now, change->gone);
    }
    if (i < runs_.size()) run = runs_[i];
  }
  return map;
}

LineMap LineMap::Inverse() const {
  struct Part {
    int now, line, count;
  };
  std::vector<Part> parts;
  Run run{0, 0, false};
  for (std::size_t i = 0; i <= runs_.size(); ++i) {
    const int end = i < runs_.size() ? runs_[i].line : INT_MAX;
    if (!run.gone && run.line < end) parts.push_back({run.now, run.line, end - run.line});
    if (i < runs_.size()) run = runs_[i];
  }
  std::ranges::stable_sort(parts, {}, &Part::now);
  LineMap map;
  int next = 0, before = 0;
  for (const Part& part : parts) {
    const int known = std::max(0, next - part.now);  // of joined lines the first is meant
    if (known >= part.count) continue;
    // Lines that came in lead to the one before them.
    if (part.now > next) map.Add(next, before, true);
    map.Add(part.now + known, part.line + known);
    if (part.count == INT_MAX - part.line) break;
    next = part.now + part.count;
    before = part.line + part.count - 1;
  }
  return map;
}

namespace {

std::int64_t readings = 0;
std::int64_t states = 0;

double Moment() {
  static double last = 0;
  const QDateTime now = QDateTime::currentDateTime();
  const double days = (now.toMSecsSinceEpoch() + now.offsetFromUtc() * qint64{1000}) / 86400000.0 + 25569;
  return last = std::max(days, std::nextafter(last, HUGE_VAL));
}

}  // namespace

double EditClock() {
  ++readings;
  return Moment();
}

LineHistory::LineHistory() : state_(++states), moments_{{Moment(), 0}} {}

void LineHistory::SetVersion(int version) {
  version_ = version;
  state_ = ++states;
  // A version that nobody can have noted needs no moment.
  if (std::exchange(readings_, readings) == readings)
    moments_.back().second = version;
  else
    moments_.emplace_back(Moment(), version);
}

void LineHistory::Add(LineMap change) {
  if (change.IsSame()) return;
  changes_.push_back({version_, std::move(change)});
  SetVersion(static_cast<int>(changes_.size()));
}

void LineHistory::Return(int version) {
  if (version != version_) SetVersion(version);
}

int LineHistory::VersionAt(double time) const {
  const auto next = std::ranges::upper_bound(moments_, time, {}, &std::pair<double, int>::first);
  return next == moments_.begin() ? next->second : std::prev(next)->second;
}

int LineHistory::Now(int line, int version) const {
  // Back through changes that were undone since, then forward. A change leads to a higher version.
  std::vector<int> forward;
  for (int to = version_; version != to;) {
    int& higher = version > to ? version : to;
    const Change& change = changes_[higher - 1];
    if (version > to)
      line = change.lines.Inverse().At(line);
    else
      forward.push_back(to);
    higher = change.before;
  }
  for (; !forward.empty(); forward.pop_back()) line = changes_[forward.back() - 1].lines.At(line);
  return line;
}

LineMap LineHistory::Between(int from, int to) const {
  std::vector<LineMap> maps, forward;
  while (from != to) {
    int& higher = from > to ? from : to;
    const Change& change = changes_[higher - 1];
    if (from > to)
      maps.push_back(change.lines.Inverse());
    else
      forward.push_back(change.lines);
    higher = change.before;
  }
  maps.insert(maps.end(), std::make_move_iterator(forward.rbegin()), std::make_move_iterator(forward.rend()));
  if (maps.empty()) return {};
  // Neighbours first, so that many scattered changes are joined in few rounds.
  for (std::size_t count = maps.size(); count > 1; count = (count + 1) / 2)
    for (std::size_t i = 0; i < count; i += 2) {
      LineMap joined = i + 1 < count ? maps[i].Then(maps[i + 1]) : std::move(maps[i]);
      maps[i / 2] = std::move(joined);
    }
  return std::move(maps.front());
}

void LineHistory::Shorten(const std::vector<int*>& versions) {
  const int count = static_cast<int>(changes_.size());
  std::vector<char> kept(count + 1);
  kept[0] = kept[version_] = true;
  for (const int* version : versions) kept[*version] = true;
  for (const auto& [time, version] : moments_) kept[version] = true;
  // Where ways to two of them part, too.
  std::vector<int> ways(count + 1);
  for (int version = count; version > 0; --version) {
    if (ways[version] > 1) kept[version] = true;
    if (kept[version] || ways[version] > 0) ++ways[changes_[version - 1].before];
  }
  std::vector<int> now(count + 1);
  std::vector<Change> changes;
  for (int version = 1; version <= count; ++version) {
    if (!kept[version]) continue;
    int before = changes_[version - 1].before;
    while (!kept[before]) before = changes_[before - 1].before;
    changes.push_back({now[before], Between(before, version)});
    now[version] = static_cast<int>(changes.size());
  }
  changes_ = std::move(changes);
  version_ = now[version_];
  for (int* version : versions) *version = now[*version];
  for (auto& [time, version] : moments_) version = now[version];
  longFrom_ = std::max(kLong, 2 * changes_.size());
}

}  // namespace vexlor
