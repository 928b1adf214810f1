// How long it takes to find the marks and headings of texts, and to list them.
#include <benchmark/benchmark.h>

#include "documents/vx_fountain.h"
#include "editor/fountain_parser.h"
#include "picking/anchor_lists.h"
#include "tests/documents/test_host.h"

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

class CLike : public TVXFountain {
 public:
  using TVXFountain::TVXFountain;

 protected:
  void InitBracketItems() override {
    CommentBrackets.Add("/*", "*/");
    CommentBrackets.Add("//", "");
  }
  std::unique_ptr<TFountainParser> NewParser() override { return nullptr; }
};

// Documents whose marks are listed.
struct Documents {
  Documents(int count, const std::string& text) {
    kind->SetFileExts("c", "h");
    lists.List(AnchorKind::Todo).SetListView(&view);
    for (int i = 0; i < count; ++i) test.NewDocument(std::to_string(i) + ".c", text, false);
  }
  ~Documents() {
    while (test.Count() > 0) delete test.Document(0);
  }
  void Wait() {
    const auto busy = [](TMDIChildWrapper* each) { return each->Anchors().IsRecognizing(); };
    while (std::ranges::any_of(test.documents, busy)) QApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }

  TestHost test;
  std::unique_ptr<CLike> kind = MakeFountain<CLike>(&test.editorProps);
  VirtualList view;
  AnchorLists lists{test.host};
};

void HundredDocuments(benchmark::State& state) {
  std::string text;
  for (int i = 0; i < 3000; ++i)
    text += i % 100 == 0 ? "  // TODO: look again\r\n" : "  count += Next(text, length / 2);\r\n";
  for (auto _ : state) {
    state.PauseTiming();
    auto documents = std::make_unique<Documents>(100, text);
    state.ResumeTiming();
    documents->lists.RecognizeAll();
    documents->Wait();
    state.PauseTiming();
    state.counters["rows"] = documents->view.RowCount();
    documents.reset();
    state.ResumeTiming();
  }
}

// One of 10,000 rows changes, or another document becomes the active one.
void TenThousandRows(benchmark::State& state, bool edit) {
  std::string text;
  for (int i = 0; i < 2000; ++i) text += "// TODO: " + std::to_string(i * 7919 % 2000) + "\r\n\r\n";
  Documents documents(5, text);
  documents.lists.RecognizeAll();
  documents.Wait();
  documents.test.ActivateDocument(0);
  TTodoAnchorList& list = documents.lists.List(AnchorKind::Todo);
  documents.view.Select(5000);
  int turn = 0;
  for (auto _ : state) {
    ++turn;
    if (edit) {
      TMDIChildWrapper& document = *documents.test.documents[0];
      document.Lines().Put(1000, "// TODO: " + std::to_string(turn * 31 % 2000));
      static_cast<TTodoAnchors&>(document.Anchors()).EnsureCurrent();
    } else {
      list.Sort({.mode = AnchorOrder::Module,
                 .active = documents.test.documents[turn % 5],
                 .previous = documents.test.documents[(turn + 4) % 5]});
    }
  }
}

// The main thread's time for a log in which each line is a heading, when it comes to the front and when it leaves.
void LongLog(benchmark::State& state, bool there) {
  std::string text;
  for (int i = 0; i < 1'000'000; ++i)
    text += "info: 2026-12-" + std::to_string(i * 7919 % 28 + 1) + " worker " + std::to_string(i * 31 % 97) +
            " has taken up request " + std::to_string(i) + "\r\n";
  VirtualList headings;
  Documents documents(2, "");
  documents.test.host.environmentConfig.GetElement("Fountain/" + documents.kind->Caption, true)
      ->WriteString("WordHeaders", "^[a-zA-Z_][0-9a-zA-Z_]*");
  documents.lists.List(AnchorKind::Header).SetListView(&headings);
  documents.test.NewDocument("log.c", text, true);
  TMDIChildWrapper &log = *documents.test.documents[2], &other = *documents.test.documents[0];
  const auto show = [&](TMDIChildWrapper& document) {
    documents.test.ActivateDocument(documents.test.IndexOf(&document));
    documents.lists.KeepHeadingsOf(document);
    document.Anchors().StartRecognize();
    documents.Wait();
  };
  for (auto _ : state) {
    if (!there) state.PauseTiming();
    show(log);
    state.counters["rows"] = headings.RowCount();
    there ? state.PauseTiming() : state.ResumeTiming();
    show(other);
    if (there) state.ResumeTiming();
  }
}

BENCHMARK_CAPTURE(Find, marks, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Find, marks_and_headings, true)->Unit(benchmark::kMillisecond);
BENCHMARK(FindAfterTyping)->Unit(benchmark::kMillisecond);
BENCHMARK(HundredDocuments)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(TenThousandRows, edit, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(TenThousandRows, another_document, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LongLog, comes, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LongLog, leaves, false)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
