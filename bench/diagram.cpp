// How long a diagram with 1,000 boxes and 1,500 arrows takes to open, to paint and to work on.
#include <benchmark/benchmark.h>

#include <random>

#include "diagram/sheet_view.h"

namespace vexlor {
namespace {

struct Diagram {
  TORVConfigFile project, environment;
  std::unique_ptr<TChartSheets> sheets;
  std::unique_ptr<TChartPanel> panel;

  Diagram() {
    project.PatchDisabled = true;
    Open();
    TChartSheet& sheet = *sheets->Create("sheet");
    std::vector<TChartObject*> boxes;
    for (int i = 0; i < 1000; ++i) {
      boxes.push_back(sheet.Objects().Create());
      boxes.back()->SetCaption("Object" + std::to_string(i));
      boxes.back()->SetBounds({i % 40 * 120, i / 40 * 48, 81, 25});
    }
    std::mt19937 random(1);
    for (int i = 0; i < 1500; ++i) {
      // Most arrows lead to a neighbour.
      const int from = static_cast<int>(random() % 1000), step = i % 10 == 0 ? 200 : i % 2 == 0 ? 40 : 1;
      sheet.Connections().Create(boxes[from], boxes[(from + step) % 1000]);
    }
  }
  void Open() {
    panel.reset();
    sheets.reset();
    sheets = std::make_unique<TChartSheets>(*project.GetElement("Sheets", true), environment);
  }
  void Show() {
    panel = std::make_unique<TChartPanel>(*sheets);
    panel->resize(1200, 800);
    panel->show();
    QApplication::processEvents();
  }
};

void Mouse(TChartPanel& panel, QEvent::Type type, QPoint at) {
  QMouseEvent event(type, at, panel.viewport()->mapToGlobal(at),
                    type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                    type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, Qt::NoModifier);
  QApplication::sendEvent(panel.viewport(), &event);
  QApplication::processEvents();
}

void BM_OpenDiagram(benchmark::State& state) {
  Diagram diagram;
  for (auto _ : state) {
    diagram.Open();
    diagram.sheets->SetActiveIndex(0);
    diagram.Show();
  }
}
BENCHMARK(BM_OpenDiagram)->Unit(benchmark::kMillisecond);

// Of one box, or of all.
void BM_DragStep(benchmark::State& state) {
  Diagram diagram;
  diagram.Show();
  for (TChartObject* box : diagram.sheets->GetActive()->Objects().All()) box->SetSelected(state.range(0) != 0);
  Mouse(*diagram.panel, QEvent::MouseButtonPress, {370, 60});
  int step = 0;
  for (auto _ : state) Mouse(*diagram.panel, QEvent::MouseMove, {400 + ++step % 10 * 8, 100});
  Mouse(*diagram.panel, QEvent::MouseButtonRelease, {400, 100});
}
BENCHMARK(BM_DragStep)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void BM_Hover(benchmark::State& state) {
  Diagram diagram;
  diagram.Show();
  int step = 0;
  for (auto _ : state) {
    const QPointF at(300 + ++step % 300, 100);
    QMouseEvent event(QEvent::MouseMove, at, at, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QApplication::sendEvent(diagram.panel->viewport(), &event);
  }
}
BENCHMARK(BM_Hover)->Unit(benchmark::kMillisecond);

void BM_PaintAll(benchmark::State& state) {
  Diagram diagram;
  diagram.Show();
  for (auto _ : state) diagram.panel->viewport()->repaint();
}
BENCHMARK(BM_PaintAll)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication app(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
