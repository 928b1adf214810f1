// How fast 10 MB of C are searched for something that is not there. To compare: grep -P on the same text, which
// `document_search_bench --write FILE` writes.
#include <benchmark/benchmark.h>

#include <fstream>

#include "editor/row_store.h"
#include "search/document_finder.h"

namespace vexlor {
namespace {

std::string Text() {
  std::string text;
  for (int line = 0; text.size() < 10'000'000; ++line)
    text += "    if (value_" + std::to_string(line) + " != " + std::to_string(line % 997) +
            ") { count += strlen(\"next left right\"); }  // parser\r\n";
  return text;
}

void Miss(benchmark::State& state, const char* sought, int options) {
  const RowStore rows = RowStore::FromText(Text());
  for (auto _ : state) {
    DocumentFinder finder(rows, sought, options, false);
    if (finder.Find({{}, finder.End()})) state.SkipWithError("found");
  }
}

BENCHMARK_CAPTURE(Miss, exact, "strlen(text)", soMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, any_case, "strlen(text)", 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, short_any_case, "zx", 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression, "count.*strlen\\([a-z]+\\)", soMatchCase | soRegExp)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_words, "\\b[a-z]+_x[0-9]+\\b", soMatchCase | soRegExp)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_at_end, "[0-9]+;$", soMatchCase | soRegExp)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_backward, "count.*strlen\\([a-z]+\\)", soMatchCase | soRegExp | soBackward)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, over_lines, "parser\\r\\nint", soMatchCase)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

int main(int argc, char** argv) {
  if (argc == 3 && std::string_view(argv[1]) == "--write") {
    std::ofstream(argv[2], std::ios::binary) << vexlor::Text();
    return 0;
  }
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
