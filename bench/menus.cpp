// Opening a menu of 500 entries, with pictures and hot keys, until it is drawn.

#include <benchmark/benchmark.h>

#include "controls/menu_images.h"
#include "controls/menu_view.h"

namespace vexlor {

void OpenMenu(benchmark::State& state) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  int count = 0;
  QApplication application(count, nullptr);
  TMenuItem menu;
  for (int i = 0; i < 500; ++i) {
    TMenuItem& item = menu.Add(u"項目 %1 を実行"_s.arg(i));
    item.SetImageIndex(MenuImages::Get().Index(i % 2 ? "save" : "open"));
    item.SetShortCut(scCtrl | ('A' + i % 26));
  }
  for (auto _ : state) {
    MenuView view(menu);
    view.popup({});
    view.grab();
    view.hide();
  }
}
BENCHMARK(OpenMenu)->Unit(benchmark::kMillisecond);

}  // namespace vexlor

BENCHMARK_MAIN();
