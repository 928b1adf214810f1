#pragma once

#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace vexlor {

// Where the lines of a text are after a change, in runs of lines that have stayed together. Lines count from 0.
class LineMap {
 public:
  // An edit in this line took so many line breaks out and put others in. Of several edits the one that stands first in
  // the text is told first. `before`: it begins in front of the line's own text, which then moves down behind the line
  // breaks that come in, and is gone with those that go. Otherwise the line stays, and only those behind it move.
  void Replace(int line, int removed, int added, bool before);
  // The lines from the first on have given way to others, among which they are known by what they say.
  static LineMap Match(int first, std::string_view before, std::string_view now);
  // Whether both texts have the same lines, in whatever order.
  static bool HaveSameLines(std::string_view before, std::string_view now);

  bool IsSame() const { return runs_.size() == 1 && runs_[0].now == 0; }
  std::size_t Size() const { return runs_.size(); }
  // A line that has gone leads to where it stood.
  int At(int line) const;
  LineMap Then(const LineMap& next) const;
  // A line that came in leads back to the one before it.
  LineMap Inverse() const;

 private:
  struct Run {
    int line;
    int now;
    bool gone;  // all of its lines lead to one
    int At(int each) const { return gone ? now : now + each - line; }
  };
  // In ascending order of the lines.
  void Add(int line, int now, bool gone = false);
  int End(std::size_t run) const;

  std::vector<Run> runs_{{0, 0, false}};  // each up to the next
};

// The lines of a text through all its edits. Each edit that adds, removes or moves lines makes a new version of them,
// and undo and redo come back to the version that they were in. So a line noted in any version is found in the present
// one, and one that was deleted is found again when that is undone. The text tells its edits (TEditorScreenStrings);
// messages, highlighted hits and the other panes ask.
class LineHistory {
 public:
  LineHistory();

  int Version() const { return version_; }
  void Add(LineMap change);
  void Return(int version);
  // Whether the present version was made from this one, which may be the same.
  bool ComesFrom(int version) const;

  // Where the line of one version is in another one.
  int Find(int line, int from, int to) const;
  // The same for many lines.
  LineMap Between(int from, int to) const;
  // Times are those of EditClock. What was noted before the start may have moved while the file was closed.
  int VersionAt(double time) const;
  double Start() const { return moments_.front().first; }

  // Joins the changes between which nobody can ask for a line, when that pays. All versions that somebody holds are
  // given, and become the new ones.
  bool IsLong() const { return size_ >= longFrom_; }
  void Shorten(const std::vector<int*>& versions);

 private:
  struct Change {
    int before;  // the version from which it leads to its own
    LineMap lines;
    mutable std::unique_ptr<const LineMap> back;  // made when somebody goes that way
  };
  void SetVersion(int version);
  std::vector<const LineMap*> Way(int from, int to) const;

  static constexpr std::size_t kLong = 1000;
  std::vector<Change> changes_;  // to version 1 and so on
  std::size_t size_ = 0;         // of all their maps
  std::size_t longFrom_ = kLong;
  int version_ = 0;
  std::vector<std::pair<double, int>> moments_;  // since when each version was there
};

// The clock of message entries and of all line histories: local time in days since 30 December 1899. Every call gives
// a later time, so that an entry and an edit made in the same instant still have an order.
double EditClock();

}  // namespace vexlor
