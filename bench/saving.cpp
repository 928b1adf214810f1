#include <benchmark/benchmark.h>

#include "documents/file_text.h"
#include "foundation/checksums.h"
#include "foundation/text_converter.h"
#include "platform/safe_file.h"
#include "platform/text.h"

using namespace vexlor;

namespace {

// 200 MB in the file.
std::string Text(QStringView line) {
  std::string text;
  const std::string inner = FromUnicode(line) + "\r\n";
  for (size_t count = (200 << 20) / (line.toUtf8().size() + 1); count; --count) text += inner;
  return text;
}

void Saving(benchmark::State& state, QStringView line, const char* step) {
  const std::string text = Text(line);
  TTextConverter converter;
  converter.SetCodes(JConvert::JRPair(JConvert::JCI_UTF8, JConvert::JRI_LF));
  QTemporaryDir folder;
  bool lost = false;
  const std::string bytes = EncodeText(converter, text, lost);
  for (auto _ : state) {
    switch (*step) {
      case 't': {
        std::string trimmed = text;
        TrimLineEnds(trimmed);
        break;
      }
      case 'e':
        EncodeText(converter, text, lost);
        break;
      case 'd':
        MD5::DigestString(bytes);
        break;
      case 'w':
        WriteFileSafely(FromUnicode(folder.path()) + "/a.txt", bytes);
    }
  }
}

constexpr QStringView kLog = u"2026-01-02 03:04:05 INFO server: request 12345 done";
constexpr QStringView kJapanese = u"日本語の文章を書く人のためのエディタです。 abc";

}  // namespace

BENCHMARK_CAPTURE(Saving, log_trim, kLog, "trim")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Saving, log_encode, kLog, "encode")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Saving, japanese_encode, kJapanese, "encode")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Saving, digest, kLog, "digest")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Saving, write, kLog, "write")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_MAIN();
