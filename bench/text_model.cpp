// Long texts in the text model: opening, typing, replacing, colouring and wrapping.

#include <benchmark/benchmark.h>

#include <fstream>
#include <numeric>

#include "tests/editor/text_model.h"

using namespace vexlor;

namespace {

// A log of 204 MB in 4.2 million lines.
const std::string& Log() {
  // Built on the first call and then kept, so the benchmarks share one string and don't build it
  // in each iteration.
  static const std::string text = [] {
    std::string log;
    // Each number keeps its count of digits, as 10 + i % 50 gives 10 to 59, so a row has 42 bytes
    // with its line break. The reserved size holds all rows, and the string doesn't move while it
    // grows.
    log.reserve(210'000'000);
    for (int i = 0; i < 4'200'000; ++i) {
      log += "12:00:" + std::to_string(10 + i % 50) + " server[" + std::to_string(i % 900 + 100) + "]: request done, " +
             std::to_string(i % 90 + 10) + " ms\n";
    }
    return log;
  }();
  return text;
}

double ResidentMegabytes() {
  // The second number in statm is the resident memory in pages, taken as 4096 bytes each: 1000
  // pages give 4.096 MB. If the file can't be read, the result is 0.
  long size = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> size >> resident;
  return resident * 4096.0 / 1e6;
}

void Open(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    // This copy is made before the memory is measured, so "MB added" shows the growth beyond the
    // string itself.
    std::string text = Log();
    double before = ResidentMegabytes();
    auto editor = std::make_unique<TestClient>();
    state.ResumeTiming();
    editor->Text().SetTextStr(std::move(text));
    editor->Text().UpdateBrackets(0);
    state.PauseTiming();
    state.counters["MB added"] = ResidentMegabytes() - before;
    editor.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(Open)->Unit(benchmark::kMillisecond);

// One letter, in a text of so many rows.
void Type(benchmark::State& state) {
  TestClient editor;
  editor.fountain->Brackets->Add("/*", "*/");
  std::string text;
  for (int i = 0; i < state.range(0); ++i) text += "int value = compute(1, 2);\n";
  editor.Text().SetTextStr(std::move(text));
  int row = static_cast<int>(state.range(0)) / 2;
  editor.Text().UpdateBrackets(row);
  std::size_t at = 5;
  for (auto _ : state) {
    editor.Text().ReplaceText({row, at}, {row, at}, "x");
    // The letters go in at columns 5 to 99. After 95 of them they are deleted together, so the row
    // stays short however many iterations run, and one iteration in 95 also pays for the deletion.
    if (++at == 100) editor.Text().ReplaceText({row, 5}, {row, at}, {}), at = 5;
  }
}
BENCHMARK(Type)->Arg(10)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

// One letter in a line of 20 MB, not wrapped and wrapped.
void TypeInLongLine(benchmark::State& state) {
  TestClient editor;
  editor.Text().SetWordWrap(state.range(0));
  editor.Text().SetTextStr(std::string(20'000'000, 'a'));
  for (auto _ : state) editor.Text().ReplaceText({0, 9}, {0, 9}, "x");
}
BENCHMARK(TypeInLongLine)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Ten bookmarks in a million lines, behind each of which a line break was put.
class ReplacedText {
 public:
  ReplacedText() {
    std::string text, replaced;
    LineMap lines;
    for (int i = 0; i < 1'000'000; ++i) {
      const std::string line = "line " + std::to_string(i) + "\r\n";
      text += line;
      replaced += line + "\r\n";
      lines.Replace(i, 0, 1, false);
    }
    editor.Text().SetTextStr(std::move(text));
    // Bookmark i is bit i, at rows 0, 99,999 and so on up to 899,991. They are set first, so that
    // the replacement has to carry them along.
    for (int i = 0; i < 10; ++i) editor.Text().SetRowMarks(i * 99'999, static_cast<TRowMarks>(1 << i));
    editor.Text().ReplaceText({0, 0}, {1'000'000, 0}, replaced, &lines);
  }
  TestClient editor;
};

void UndoReplacement(benchmark::State& state) {
  ReplacedText text;
  for (auto _ : state) {
    text.editor.Text().Undo();
    text.editor.Text().Redo();
  }
}
BENCHMARK(UndoReplacement)->Unit(benchmark::kMillisecond);

// A script gives back all lines sorted, or each of them changed.
void ExchangeAllLines(benchmark::State& state) {
  std::vector<std::string> lines;
  // 1,000,003 is a prime above the count of lines, so the numbers are all different and out of
  // order: 126 gives 997,794 and 127 gives 5,710. The product needs LL, as it outgrows an int.
  for (int i = 0; i < 1'000'000; ++i) lines.push_back("line " + std::to_string(i * 7919LL % 1'000'003) + "\r\n");
  const auto joined = [&] { return std::accumulate(lines.begin(), lines.end(), std::string()); };
  TestClient editor;
  editor.Text().SetTextStr(joined());
  std::ranges::sort(lines);
  // With 0 the new text has the old lines in another order. With 1 none of its lines equals an old
  // one, since those begin with "line".
  if (state.range(0))
    for (std::string& line : lines) line.insert(0, "a");
  const std::string text = joined();
  for (auto _ : state) {
    editor.Text().ReplaceText({0, 0}, {1'000'000, 0}, text);
    state.PauseTiming();
    // Puts the unsorted text back, untimed, so that each replacement meets the same one.
    editor.Text().Undo();
    state.ResumeTiming();
  }
}
BENCHMARK(ExchangeAllLines)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// A line break, undone, while the bookmarks were put before a replacement was undone.
void UndoLineBreak(benchmark::State& state) {
  ReplacedText text;
  for (int i = 0; i < 10; ++i) {
    text.editor.Text().SetRowMarks(text.editor.Text().FindRowMark(static_cast<TRowMark>(i)), 0);
    // The last bookmark goes to row 1,350,000, which exists only as long as the replaced text with
    // its two million lines stands.
    text.editor.Text().SetRowMarks(i * 150'000, static_cast<TRowMarks>(1 << i));
  }
  text.editor.Text().Undo();
  for (auto _ : state) {
    text.editor.Text().ReplaceText({5000, 2}, {5000, 2}, "\r\n");
    text.editor.Text().Undo();
  }
}
BENCHMARK(UndoLineBreak)->Unit(benchmark::kMicrosecond);

// The same, and a letter, after so many other line breaks.
void TypeWithHistory(benchmark::State& state) {
  TestClient editor;
  editor.Text().UndoObj().SetListMax(10'000);
  editor.Text().SetTextStr("int value = compute(1, 2);\n");
  editor.Text().SetRowMarks(0, MarkBit(rm3));
  const double before = ResidentMegabytes();
  for (int i = 0; i < state.range(0); ++i) editor.Text().ReplaceText({i / 2, 3}, {i / 2, 3}, "\r\n");
  state.counters["MB added"] = ResidentMegabytes() - before;
  for (auto _ : state) {
    editor.Text().ReplaceText({2, 1}, {2, 1}, "x");
    editor.Text().ReplaceText({2, 1}, {2, 1}, "\r\n");
    editor.Text().Undo();
    editor.Text().Undo();
  }
}
BENCHMARK(TypeWithHistory)->Arg(10)->Arg(1'000'000)->Unit(benchmark::kMicrosecond);

void ReplaceAll(benchmark::State& state) {
  TestClient editor;
  for (auto _ : state) {
    state.PauseTiming();
    editor.Text().SetTextStr(Log());
    state.ResumeTiming();
    // The last row is 4,199,958, still within the log. Every row begins with "12", so each
    // replacement makes a row two bytes longer.
    for (int i = 0; i < 100'000; ++i) editor.Text().ReplaceText({i * 42, 0}, {i * 42, 2}, "noon");
  }
}
BENCHMARK(ReplaceAll)->Unit(benchmark::kMillisecond);

// The end of the log with a fountain whose comments can run over many rows.
void ColourTheEnd(benchmark::State& state) {
  TestClient editor;
  editor.fountain->Brackets->Add("/*", "*/");
  editor.Text().SetTextStr(Log());
  for (auto _ : state) {
    editor.Text().InitBrackets();
    editor.Text().UpdateBrackets(editor.Text().GetCount() - 1);
  }
}
BENCHMARK(ColourTheEnd)->Unit(benchmark::kMillisecond);

void Wrap(benchmark::State& state) {
  TestClient editor;
  editor.Text().SetTextStr(Log());
  editor.Text().WrapOption().WrapByte = 40;
  // Iterations switch wrapping on and off in turn, so the time is a mean of both. Without its line
  // break a row has 41 bytes, one more than WrapByte.
  for (auto _ : state) editor.Text().SetWordWrap(!editor.Text().GetWordWrap());
}
BENCHMARK(Wrap)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
