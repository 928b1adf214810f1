#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace vexlor {

// Where the lines of a text are after a change, in runs of lines that have stayed together. Lines count from 0.
class LineMap {
 public:
  // Behind a line's start so many line breaks went and others came in. Several places are told from the first to the
  // last. `before`: the line's own text is behind what came in, or has gone with the line break.
  void Replace(int line, int removed, int added, bool before);
  // From this line on, up to the next told, lines are found from that one on, or all there when they have gone.
  void Add(int line, int now, bool gone = false);
  // Lines that have come in the place of others, by what both say: sorted, moved and formatted lines are known again.
  static LineMap Match(int first, const std::vector<std::size_t>& before, const std::vector<std::size_t>& now);

  bool IsSame() const { return runs_.empty(); }
  // A line that has gone leads to where it stood.
  int At(int line) const;
  LineMap Then(const LineMap& next) const;
  LineMap Inverse() const;

 private:
  struct Run {
    int line;
    int now;
    bool gone;  // all of its lines lead to one
    int At(int each) const { return gone ? now : now + each - line; }
  };

  std::vector<Run> runs_;  // each up to the next; lines before the first have kept their places
};

// The lines of a text through all its edits. Each edit that adds, removes or moves lines makes a new version of them,
// and undo and redo come back to the version that they were in. So a line noted in any version is found in the present
// one, and one that was deleted is found again when that is undone. The text tells its edits (TEditorScreenStrings);
// bookmarks, messages, highlighted hits and the other panes ask.
class LineHistory {
 public:
  LineHistory();

  int Version() const { return version_; }
  // Another number after each change, also when a version comes back. No two texts have the same.
  std::int64_t State() const { return state_; }
  void Add(LineMap change);
  void Return(int version);

  // Where the line of a version is now.
  int Now(int line, int version) const;
  // The same for many lines.
  LineMap Between(int from, int to) const;
  // Times are those of EditClock. What was noted before the start may have moved while the file was closed.
  int VersionAt(double time) const;
  double Start() const { return moments_.front().first; }

  // Joins the changes between which nobody can ask for a line, when that pays. All versions that somebody holds are
  // given, and become the new ones.
  bool IsLong() const { return changes_.size() >= longFrom_; }
  void Shorten(const std::vector<int*>& versions);

 private:
  struct Change {
    int before;  // the version from which it leads to its own
    LineMap lines;
  };
  void SetVersion(int version);

  static constexpr std::size_t kLong = 1000;
  std::vector<Change> changes_;  // to version 1 and so on
  int version_ = 0;
  std::int64_t state_;
  std::vector<std::pair<double, int>> moments_;  // since when each version was there
  std::int64_t readings_ = 0;                    // of the clock, up to the last moment
  std::size_t longFrom_ = kLong;
};

// The clock of message entries and of all line histories: local time in days since 30 December 1899. Every call gives
// a later time, so that an entry and an edit made in the same instant still have an order.
double EditClock();

}  // namespace vexlor
