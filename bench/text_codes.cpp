// How fast files of each code are recognised and become the program's text.
#include <benchmark/benchmark.h>

#include "foundation/character_codes.h"
#include "foundation/text_converter.h"
#include "platform/text.h"

namespace vexlor {
namespace {

using namespace JConvert;

// A log of 200 MB with a Japanese word in every few lines, or a text that is Japanese throughout.
std::string Text(bool log, uint8_t code, uint8_t lineBreak) {
  std::string lines = FromUnicode(log ? u"2024-01-31 09:05:00 INFO request handled in 12 ms\r\n"
                                        u"2024-01-31 09:05:01 INFO request handled in 7 ms\r\n"
                                        u"2024-01-31 09:05:02 WARN 接続 was slow\r\n"
                                      : u"吾輩は猫である。名前はまだ無い。\r\nどこで生れたかとんと見当がつかぬ。\r\n");
  lines = InnerToFile(lines, JRPair(code, lineBreak));
  constexpr size_t size = 200'000'000;
  std::string text;
  text.reserve(size + lines.size());
  while (text.size() < size) text += lines;
  return text;
}

void Load(benchmark::State& state, bool log, uint8_t code, uint8_t lineBreak) {
  std::string file = Text(log, code, lineBreak);
  for (auto _ : state) {
    TTextConverter converter;
    converter.Recognize("", file);
    std::string text = converter.ToInternal(file);
    benchmark::DoNotOptimize(text.data());
  }
  state.SetBytesProcessed(state.iterations() * file.size());
}

void Detect(benchmark::State& state, bool log, uint8_t code, uint8_t lineBreak) {
  std::string file = Text(log, code, lineBreak);
  for (auto _ : state) benchmark::DoNotOptimize(DetectTextCodes(file));
  state.SetBytesProcessed(state.iterations() * file.size());
}

void Save(benchmark::State& state, bool log, uint8_t code, uint8_t lineBreak) {
  std::string text = Text(log, JCI_SJIS, JRI_CRLF);
  for (auto _ : state) benchmark::DoNotOptimize(InnerToFile(text, JRPair(code, lineBreak)).data());
  state.SetBytesProcessed(state.iterations() * text.size());
}

#define TEXT_BENCHMARKS(work)                                                                                \
  BENCHMARK_CAPTURE(work, log_UTF8_LF, true, JCI_UTF8, JRI_LF)->Unit(benchmark::kMillisecond);               \
  BENCHMARK_CAPTURE(work, Japanese_UTF8_LF, false, JCI_UTF8, JRI_LF)->Unit(benchmark::kMillisecond);         \
  BENCHMARK_CAPTURE(work, Japanese_ShiftJIS_CRLF, false, JCI_SJIS, JRI_CRLF)->Unit(benchmark::kMillisecond); \
  BENCHMARK_CAPTURE(work, Japanese_EUC_LF, false, JCI_EUC, JRI_LF)->Unit(benchmark::kMillisecond);           \
  BENCHMARK_CAPTURE(work, Japanese_UTF16_CRLF, false, JCI_UTF16LE, JRI_CRLF)->Unit(benchmark::kMillisecond)

TEXT_BENCHMARKS(Detect);
TEXT_BENCHMARKS(Load);
TEXT_BENCHMARKS(Save);

}  // namespace
}  // namespace vexlor

BENCHMARK_MAIN();
