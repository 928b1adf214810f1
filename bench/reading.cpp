// How fast files of each code are opened: read, recognized, converted and cut into rows on all processors.
#include <benchmark/benchmark.h>

#include "documents/file_text.h"
#include "editor/row_store.h"
#include "foundation/text_converter.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {
namespace {

using namespace JConvert;

void Read(benchmark::State& state, uint8_t code) {
  const std::string lines = FromUnicode(
      u"2024-01-31 09:05:00 INFO request handled in 12 ms\r\n"
      u"2024-01-31 09:05:02 WARN 接続 was slow é\r\n");
  std::string text;
  while (text.size() < 200'000'000) text += lines;
  const QTemporaryDir folder;
  const std::string name = FromUnicode(folder.path()) + "/a.txt";
  WriteFileSafely(name, InnerToFile(text, JRPair(code, JRI_LF)));
  for (auto _ : state) {
    TTextConverter converter;
    benchmark::DoNotOptimize(ReadText(name, "", converter).Count());
  }
  state.SetBytesProcessed(state.iterations() * text.size());
}

BENCHMARK_CAPTURE(Read, UTF8, JCI_UTF8)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Read, ShiftJIS, JCI_SJIS)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Read, UTF16, JCI_UTF16LE)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace vexlor

BENCHMARK_MAIN();
