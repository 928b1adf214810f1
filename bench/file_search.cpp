// A search through all files of a folder beside those of rg and grep. BENCH_TREE names the folder: the sources of a
// kernel, for example.
#include <benchmark/benchmark.h>

#include "../tests/documents/test_host.h"
#include "picking/messages.h"
#include "search/file_search.h"
#include "search/find_file_dialog.h"
#include "search/hit_list.h"

namespace vexlor {
namespace {

const std::string& Tree() {
  static const std::string tree = qgetenv("BENCH_TREE").toStdString();
  return tree;
}

void Ours(benchmark::State& state, const char* sought, int options) {
  TestHost test;
  test.Options().WriteBool("RecognizeCharCode", true);
  VirtualList view;
  Messages messages(test.host);
  view.show();
  messages.List().SetListView(&view);
  qint64 longest = 0;
  for (auto _ : state) {
    FindInFiles search({.documents = test.host, .messages = messages, .inOrder = false},
                       {.searchText = sought,
                        .options = static_cast<std::uint8_t>(options),
                        .target = FileSearchTarget::Folder,
                        .fileMask = Tree(),
                        .subfolders = true});
    bool ended = false;
    search.OnEnd = [&] { ended = true; };
    search.Start();
    while (!ended) {
      QElapsedTimer step;
      step.start();
      QCoreApplication::processEvents();
      longest = std::max(longest, step.elapsed());
      QThread::usleep(2000);
    }
    state.PauseTiming();
    state.counters["hits"] = static_cast<double>(messages.List().Count());
    messages.List().Clear();
    state.ResumeTiming();
  }
  // How long the window has not answered at most.
  state.counters["blocked_ms"] = static_cast<double>(longest);
}

void Other(benchmark::State& state, const std::string& command) {
  for (auto _ : state) benchmark::DoNotOptimize(std::system((command + " " + Tree() + " > /dev/null").c_str()));
}

// A hundred thousand hits come into the list that is shown, or it is filtered anew.
void List(benchmark::State& state, bool filter) {
  TestHost test;
  VirtualList view;
  view.resize(800, 200);
  view.show();
  Messages messages(test.host);
  messages.List().SetListView(&view);
  const auto fill = [&] {
    HitList hits("/home/user/src/file.c", 1.0);
    for (int i = 0; i < 100'000; ++i) hits.Add("  return value_" + std::to_string(i), i + 1, 2, 6);
    return hits.Take();
  };
  messages.List().SetFilterEnabled(filter);
  if (filter) messages.AppendBlocks(fill());
  int count = 0;
  for (auto _ : state) {
    if (filter) {
      messages.List().SetFilterText("value " + std::to_string(count++ % 10));
      continue;
    }
    state.PauseTiming();
    messages.List().Clear();
    const MessageBlocks blocks = fill();
    state.ResumeTiming();
    messages.AppendBlocks(blocks);
    QCoreApplication::processEvents();
  }
}
BENCHMARK_CAPTURE(List, enter, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(List, filter, true)->Unit(benchmark::kMillisecond);

constexpr int kMatchCase = 1, kRegExp = 4;
#define COMPARE(name, text, options, letters)                                                 \
  BENCHMARK_CAPTURE(Ours, name, text, options)->Unit(benchmark::kMillisecond)->UseRealTime(); \
  BENCHMARK_CAPTURE(Other, name##_rg, "rg --no-ignore -n" letters " '" text "'")              \
      ->Unit(benchmark::kMillisecond)                                                         \
      ->UseRealTime();                                                                        \
  BENCHMARK_CAPTURE(Other, name##_grep, "grep -rnP" letters " '" text "'")                    \
      ->Unit(benchmark::kMillisecond)                                                         \
      ->UseRealTime();

COMPARE(word, "strcpy", kMatchCase, "")
COMPARE(million, "alpha", kMatchCase, "")
COMPARE(any_case, "interrupted", 0, "i")
COMPARE(expression, "str[a-z]+cpy *\\(", kMatchCase | kRegExp, "")
COMPARE(many, "return", kMatchCase, "")

}  // namespace
}  // namespace vexlor

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
