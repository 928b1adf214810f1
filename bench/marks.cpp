// How long it takes to find the marks and headings of a text.
#include <benchmark/benchmark.h>

#include "picking/mark_scan.h"

namespace vexlor {
namespace {

// 100,000 lines of C, with a comment in every fourth and a mark in every hundredth.
void FindInC(benchmark::State& state, bool withHeadings) {
  std::string text;
  for (int i = 0; i < 100'000; ++i)
    text += i % 100 == 0  ? "  // TODO: look at the limits again\r\n"
            : i % 20 == 0 ? "int Function(const char* text, int length) {\r\n"
            : i % 4 == 0  ? "  count += length;  // what has been read so far\r\n"
                          : "    if (text[length - 1] == '\\n') result = Next(text, length / 2);\r\n";
  const RowStore rows = RowStore::FromText(text);
  MarkRules rules;
  rules.SetMarkers("MARK;NOTE:clRed");
  HeadingRules headings;
  if (withHeadings) headings.patterns = {"^[a-zA-Z_][0-9a-zA-Z_]*"};
  std::size_t found = 0;
  for (auto _ : state) found = FindMarks(TextLines(rows), {{"/*", "*/"}, {"//", ""}}, rules, headings, false).size();
  state.counters["found"] = static_cast<double>(found);
}

BENCHMARK_CAPTURE(FindInC, marks, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FindInC, marks_and_headings, true)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

BENCHMARK_MAIN();
