// How long it takes to find the marks and headings of a text.
#include <benchmark/benchmark.h>

#include "picking/mark_scan.h"

namespace vexlor {
namespace {

// 100,000 lines of C, with a comment in every fourth and a mark in every hundredth.
RowStore CCode() {
  std::string text;
  for (int i = 0; i < 100'000; ++i)
    text += i % 100 == 0  ? "  // TODO: look at the limits again\r\n"
            : i % 20 == 0 ? "int Function(const char* text, int length) {\r\n"
            : i % 4 == 0  ? "  count += length;  // what has been read so far\r\n"
                          : "    if (text[length - 1] == '\\n') result = Next(text, length / 2);\r\n";
  return RowStore::FromText(text);
}

ScanRules Rules(bool withHeadings) {
  ScanRules rules{.comments = {{"/*", "*/"}, {"//", ""}}};
  rules.marks.SetMarkers("MARK;NOTE:clRed");
  if (withHeadings) rules.headings.patterns = {"^[a-zA-Z_][0-9a-zA-Z_]*"};
  return rules;
}

void Find(benchmark::State& state, bool withHeadings) {
  const RowStore rows = CCode();
  std::size_t found = 0;
  for (auto _ : state) {
    ScannedText scanned;
    found = FindMarks(scanned, rows, Rules(withHeadings), nullptr, false).marks.size();
  }
  state.counters["found"] = static_cast<double>(found);
}

void FindAfterTyping(benchmark::State& state) {
  RowStore rows = CCode();
  ScannedText scanned;
  FindMarks(scanned, rows, Rules(true), nullptr, false);
  for (auto _ : state) {
    rows.ReplaceText(50'000, 0, 0, "x");
    FindMarks(scanned, rows, Rules(true), nullptr, false);
  }
}

BENCHMARK_CAPTURE(Find, marks, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Find, marks_and_headings, true)->Unit(benchmark::kMillisecond);
BENCHMARK(FindAfterTyping)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

BENCHMARK_MAIN();
