/*
 * Edits a text at random, undoing and redoing on the way, and checks after each step that line
 * numbers noted earlier still lead to the same lines. The marks in the text tell where a line
 * really is, and LineHistory, a bookmark and the row of a second view are held against that. The
 * test keeps its own undo and redo stacks of the marks that have a line, in step with those of the
 * editor. A further test gives LineMap::Match two versions of a text and no word of the edits
 * between them.
 */
#include "editor/line_history.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "foundation/text_helpers.h"
#include "tests/editor/text_model.h"

namespace vexlor {
namespace {

// A text in which lines begin with a mark of their own, "#12;", by which the test knows where they are.
class MarkedText {
 public:
  explicit MarkedText(unsigned seed, bool wrap) : random_(seed) {
    editor_.focused = true;  // the other one has to follow
    std::string text;
    // These get the marks 1 to 30, which known_ starts from; the two numbers have to change
    // together.
    for (int i = 0; i < 30; ++i) text += NewLine();
    Text().WrapOption().WrapByte = 20;
    Text().SetWordWrap(wrap);
    Text().SetTextStr(text);
    alive_ = Marks();
  }

  // Notes where the lines are, makes one change, and compares. Kinds 0 and 1 undo and 2 redoes; if
  // that isn't possible, they edit like the default of Edit.
  void Step() {
    const std::map<int, int> before = Places();
    const auto seen = MarkIn(before, Text().RowToLines(view_.row));
    const int kind = Random(12);
    if (kind < 2 && Text().UndoObj().CanUndo()) {
      Text().Undo();
      redo_.push_back(std::exchange(alive_, undo_.back()));
      undo_.pop_back();
    } else if (kind == 2 && Text().UndoObj().CanRedo()) {
      Text().Redo();
      undo_.push_back(std::exchange(alive_, redo_.back()));
      redo_.pop_back();
    } else {
      const std::set<int> alive = alive_;
      // Cleared so that it tells afterwards whether this step changed the text. An edit that
      // changes nothing must not add to undo_, or the stacks would drift apart from the editor's.
      Text().UndoObj().SetModified(false);
      {
        // Makes up to three edits one undo step, to match the single entry in undo_. The block
        // ends before Modified is asked, so the step is closed by then.
        const UndoStep step(Text());
        for (int edits = Random(4) == 0 ? 3 : 1; edits > 0; --edits) {
          Edit(kind);
          // A line that was joined to another has no place of its own any more.
          std::set<int> now;
          for (const int mark : Marks())
            if (alive_.contains(mark) || mark > known_) now.insert(mark);
          alive_ = now;
          known_ = last_;
        }
      }
      if (Text().UndoObj().Modified()) {
        undo_.push_back(alive);
        redo_.clear();
      }
    }

    const std::map<int, int> places = Places();
    const LineHistory& history = Text().History();
    // Each note is followed from the version at its time to the present one, over all edits, undos
    // and redos since. Notes whose line has gone are passed over.
    for (const Note& note : notes_)
      if (const auto place = places.find(note.mark); place != places.end())
        ASSERT_EQ(history.Find(note.line, history.VersionAt(note.time), history.Version()), place->second)
            << "#" << note.mark;
    // Before the first bookmark this looks for mark 0, which Marks never gives, so nothing is
    // checked.
    if (const auto place = places.find(bookmark_); place != places.end())
      ASSERT_EQ(Text().RowToLines(Text().FindRowMark(rm3)), place->second) << "bookmark on #" << bookmark_;
    if (const auto place = places.find(seen); place != places.end() && before.contains(seen))
      ASSERT_EQ(Text().RowToLines(view_.row), place->second) << "other view at #" << seen;

    // Two steps out of three note nothing, so the notes span several edits.
    if (places.empty() || Random(3) > 0) return;
    const auto any = [&] { return *std::next(places.begin(), Random(static_cast<int>(places.size()))); };
    const auto [mark, line] = any();
    // Keeps 61 notes at most. Dropping one at random lets some grow old, where dropping the oldest
    // would not.
    if (notes_.size() > 60) notes_.erase(notes_.begin() + Random(60));
    notes_.push_back({mark, line, EditClock()});
    if (Random(10) == 0) {
      // The old bookmark goes first, or FindRowMark could find it instead of the new one.
      if (const int row = Text().FindRowMark(rm3); row >= 0) Text().SetRowMarks(row, 0);
      bookmark_ = mark;
      Text().SetRowMarks(Text().LinesToRow(line), MarkBit(rm3));
    }
    view_.row = Text().LinesToRow(any().second);
  }

 private:
  struct Note {
    int mark, line;
    double time;
  };

  TEditorScreenStrings& Text() { return editor_.Text(); }
  int Random(int below) { return static_cast<int>(random_() % below); }
  std::string NewLine() { return std::string(Random(3), ' ') + "#" + std::to_string(++last_) + "; some words\r\n"; }

  std::vector<std::string> Lines() {
    std::vector<std::string> lines;
    const TEditorStrings strings(editor_);
    for (int i = 0; i < strings.GetCount(); ++i) lines.push_back(strings.Get(i));
    return lines;
  }
  static int MarkOf(const std::string& line) {
    const std::size_t at = line.find_first_not_of(' ');
    int mark = 0, end = 0;
    // sscanf returns 1 for "#12" as well as for "#12;", but %n is reached only behind the
    // semicolon, so end stays 0 for a mark that is cut short.
    return at != line.npos && std::sscanf(line.c_str() + at, "#%d;%n", &mark, &end) == 1 && end > 0 ? mark : 0;
  }
  std::set<int> Marks() {
    std::set<int> marks;
    for (const std::string& line : Lines())
      if (const int mark = MarkOf(line)) marks.insert(mark);
    return marks;
  }
  std::map<int, int> Places() {
    std::map<int, int> places;
    int number = 0;
    for (const std::string& line : Lines()) {
      if (const int mark = MarkOf(line); alive_.contains(mark)) places[mark] = number;
      ++number;
    }
    return places;
  }
  static int MarkIn(const std::map<int, int>& places, int line) {
    for (const auto& [mark, place] : places)
      if (place == line) return mark;
    return 0;
  }

  // Anywhere but within a mark, since parts of two could make up a third.
  TextPosition Place() {
    const std::string text = Text().GetTextStr();
    std::size_t at = Random(static_cast<int>(text.size()) + 1);
    // One time in three at the start of a line, where many edge cases lie. If no break is found,
    // npos + 1 is 0, the start of the text.
    if (Random(3) == 0) at = text.rfind('\n', at) + 1;
    const std::size_t mark = text.rfind('#', std::max<std::size_t>(at, 1) - 1);
    // In "#12;" the offsets 1 to 3 are moved to the "#", while 4, behind the semicolon, stays.
    if (mark < at && text.find(';', mark) >= at) at = mark;
    return Text().PositionAt(0, static_cast<std::int64_t>(at));
  }
  std::string Input() {
    const char* const inputs[] = {"", "x", "\r\n", "  \r\n  ", "a\r\nb\r\n", "\r\nc", "d\r\n\r\ne\r\nf"};
    return Random(3) == 0 ? NewLine() : inputs[Random(std::size(inputs))];
  }
  void Edit(int kind) {
    TextPosition places[] = {Place(), Place(), Place()};
    std::ranges::sort(places);
    auto& [from, middle, to] = places;
    const auto between = [&](TextPosition start, TextPosition end) {
      const std::int64_t first = Text().RowToOffset(start.row) + start.byte;
      const std::int64_t last = Text().RowToOffset(end.row) + end.byte;
      return Text().GetTextStr().substr(first, last - first);
    };
    // Deleting would empty the text in time, so a short one gets a new line instead.
    if (Text().LineCount() < 10) kind = 8;
    switch (kind) {
      case 3: {  // whole lines dragged, either with the line breaks behind them or with those before
        const bool ends = Random(2);
        for (TextPosition& place : places)
          place = ends ? TextPosition{Text().RowEnd(place.row), Text().Get(Text().RowEnd(place.row)).size()}
                       : TextPosition{Text().RowStart(place.row), 0};
        std::ranges::sort(places);
        return Text().ReplaceText(from, to, between(middle, to) + between(from, middle));
      }
      case 4:  // sorted
      case 5: {
        std::vector<std::string> lines = Lines();
        const int first = Random(static_cast<int>(lines.size()) + 1), last = Text().LineCount();
        std::ranges::shuffle(lines.begin() + first, lines.end(), random_);
        std::string text;
        for (int i = first; i < last; ++i) text += lines[i] + "\r\n";
        return Text().ReplaceText({Text().LinesToRow(first), 0}, {Text().GetCount(), 0}, text);
      }
      case 6: {  // replaced in many places at once
        const std::string text = Text().GetTextStr(), input = Random(2) ? "" : "a\r\nb\r\n";
        const std::string sought = Random(2) ? "words" : "words\r\n";
        std::string result;
        LineMap lines;
        // Everything before this offset is already in result; the rest is added after the loop.
        std::size_t copied = 0;
        for (std::size_t at; (at = text.find(sought, copied)) != text.npos; copied = at + sought.size()) {
          result += text.substr(copied, at - copied);
          const std::size_t line = text.rfind('\n', at) + 1;
          // Lines are counted in the text before replacing, not in result. A size above 5 means
          // that the break behind "words" goes too.
          lines.Replace(static_cast<int>(std::count(text.begin(), text.begin() + at, '\n')), sought.size() > 5,
                        CountLineBreaks(input), sought.size() > 5 && at - line <= Indentation(text.substr(line)));
          result += input;
        }
        // The whole text is replaced in one go, so the map has to say which lines are which.
        return Text().ReplaceText({0, 0}, {Text().GetCount(), 0}, result + text.substr(copied), &lines);
      }
      case 7:
        return Text().ReplaceText(from, from, Input());
      case 8:
        return Text().ReplaceText({from.row, 0}, {from.row, 0}, NewLine());
      case 9:
        to = std::min(to, TextPosition{from.row + 3, 0});
        return Text().ReplaceText(from, std::max(from, to), "");
      default:
        // With Random giving 0, this lies at the start of from's own row and so before from;
        // std::max then makes it a plain insertion.
        to = std::min(to, TextPosition{from.row + Random(5), 0});
        return Text().ReplaceText(from, std::max(from, to), Input());
    }
  }

  std::mt19937 random_;
  TestClient editor_;
  // Built from editor_, so it has to be declared after it.
  TestClient view_{editor_};
  int last_ = 0;
  int known_ = 30;
  std::set<int> alive_;  // marks that have a line of their own
  // One set of marks for each step the editor can undo or redo, the nearest at the back.
  std::vector<std::set<int>> undo_, redo_;
  std::vector<Note> notes_;
  int bookmark_ = 0;
};

TEST(LineHistory, FindsEachLineAfterAllKindsOfEditsUndoneAndRedone) {
  for (unsigned seed = 0; seed < 200; ++seed) {
    MarkedText text(seed, seed % 2);
    // The first two seeds, one without wrapping and one with it, run long; the others try many
    // beginnings.
    for (int step = 0; step < (seed < 2 ? 3000 : 60); ++step) {
      text.Step();
      // A failed ASSERT leaves only Step, so the loop has to stop by itself.
      if (testing::Test::HasFatalFailure()) FAIL() << "seed " << seed << ", step " << step;
    }
  }
}

TEST(LineHistory, FindsParagraphsThatAnotherProgramHasChangedByTheirNeighbours) {
  const auto text = [](std::initializer_list<const char*> paragraphs) {
    std::string all;
    for (const char* each : paragraphs) all += std::string(each) + "\r\n\r\n";
    return all;
  };
  const std::string before = text({"1", "2", "3", "4", "5", "6", "7", "8"});
  for (const std::string& now : {text({"1", "new", "2", "3", "4:a", "5:a", "6:a", "7:a", "8"}),
                                 text({"1", "3", "4:a", "5:a", "6:a", "7", "new", "new", "8"}),
                                 text({"new", "1:a", "2:a", "3", "4:a", "5:a", "6", "7:a", "8:a", "new"})}) {
    const LineMap lines = LineMap::Match(0, before, now);
    for (int number = 3; number <= 7; ++number) {
      const std::string digit = std::to_string(number);
      const std::size_t at = now.find(digit);
      EXPECT_EQ(lines.At(2 * number - 2), CountLineBreaks(now.substr(0, at))) << number << " in\n" << now;
    }
  }
}

}  // namespace
}  // namespace vexlor
