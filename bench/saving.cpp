#include <benchmark/benchmark.h>

#include "documents/file_text.h"
#include "editor/row_store.h"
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

// All that saving does but waiting for the disk.
void Saving(benchmark::State& state, QStringView line) {
  const RowStore text = RowStore::FromText(Text(line));
  QTemporaryDir folder;
  for (auto _ : state) {
    TTextConverter converter;
    converter.SetCodes(JConvert::JRPair(JConvert::JCI_UTF8, JConvert::JRI_LF));
    SafeFile file(FromUnicode(folder.path()) + "/a.txt");
    bool lost = false;
    WriteText(file, converter, text, true, lost);
  }
}

constexpr QStringView kLog = u"2026-01-02 03:04:05 INFO server: request 12345 done";
constexpr QStringView kJapanese = u"日本語の文章を書く人のためのエディタです。 abc";

}  // namespace

BENCHMARK_CAPTURE(Saving, log, kLog)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Saving, japanese, kJapanese)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_MAIN();
