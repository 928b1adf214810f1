// How fast 10 MB of C are searched for something that is not there, and 100,000 hits in it replaced. To compare: grep
// -P on the same text, which `document_search_bench --write FILE` writes.
#include <benchmark/benchmark.h>

#include <fstream>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "search/replace_hits.h"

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
    DocumentFinder finder(rows, sought, options);
    if (finder.Find({{}, finder.End()})) state.SkipWithError("found");
  }
}

BENCHMARK_CAPTURE(Miss, exact, "strlen(text)", soMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, any_case, "strlen(text)", 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, short_any_case, "zx", 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression, "count.*strlen\\([a-z]+\\)", soMatchCase | soRegExp)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_words, "\\b[a-z]+_x[0-9]+\\b", soMatchCase | soRegExp)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_at_end, "[0-9]+;$", soMatchCase | soRegExp)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_backward, "count.*strlen\\([a-z]+\\)", soMatchCase | soRegExp | soBackward)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, over_lines, "parser\\r\\nint", soMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_over_lines, "parser\\r\\n[a-z]", soMatchCase | soRegExp)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, expression_over_any_lines, "parser(\\r\\n)+[a-z]", soMatchCase | soRegExp)
    ->Unit(benchmark::kMillisecond);

// Finds, replaces and puts the new text into an editor, as one step to undo.
void ReplaceAll(benchmark::State& state, const char* sought, const char* replaceText, int options) {
  const std::string text = Text();
  for (auto _ : state) {
    state.PauseTiming();
    TEditor editor;
    editor.Lines().SetTextStr(text);
    state.ResumeTiming();
    const RowStore& rows = editor.ScreenStrings().Rows();
    DocumentFinder finder(rows, sought, options);
    const auto part = ReplaceHits(rows, finder, {{}, finder.End()}, replaceText, true);
    editor.SelectAll();
    editor.SetSelText(part->text);
    state.counters["hits"] = part->count;
  }
}

BENCHMARK_CAPTURE(ReplaceAll, text, "parser", "token", soMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ReplaceAll, expression, "([a-z]+)_([0-9]+)", "$2_$1", soRegExp)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

int main(int argc, char** argv) {
  if (argc == 3 && std::string_view(argv[1]) == "--write") {
    std::ofstream(argv[2], std::ios::binary) << vexlor::Text();
    return 0;
  }
  qputenv("QT_QPA_PLATFORM", "offscreen");
  const QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
