// How fast 100 MB are searched for something that is not there.
#include "foundation/text_search.h"

#include <benchmark/benchmark.h>

#include "platform/text.h"

namespace vexlor {
namespace {

void Miss(benchmark::State& state, const char16_t* sought, int options) {
  // Each line nearly matches: it has "return value" without the s, and 零 without 以上 behind it. The
  // search therefore meets many false beginnings and still has to read to the end.
  std::string line = FromUnicode(u"  if (count > 0) return value;  // 数が零より大きいとき\r\n"), text;
  while (text.size() < 100'000'000) text += line;
  for (auto _ : state) {
    TSearchInfo info;
    benchmark::DoNotOptimize(SearchText(text, info, FromUnicode(sought), options | sfrDown));
  }
  // Every iteration goes through the whole text, so the report can also give bytes per second.
  state.SetBytesProcessed(state.iterations() * text.size());
}

BENCHMARK_CAPTURE(Miss, exact, u"return values", sfrMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, exact_Japanese, u"零以上", sfrMatchCase)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, any_case, u"return values", 0)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Miss, any_width, u"return values", sfrNoMatchZenkaku)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

BENCHMARK_MAIN();
