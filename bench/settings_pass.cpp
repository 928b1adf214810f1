// Giving changed settings to the program with 50 documents open.

#include <benchmark/benchmark.h>

#include "documents/data_module.h"
#include "documents/document.h"
#include "places.h"
#include "platform/text.h"
#include "shell/program.h"

namespace vexlor {

void ApplyEnvironment(benchmark::State& state) {
  QTemporaryDir home;
  for (const char* folder : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_RUNTIME_DIR"})
    qputenv(folder, home.path().toUtf8());
  qputenv("QT_QPA_PLATFORM", "offscreen");
  int count = 0;
  QApplication application(count, nullptr);
  TVexlorDataModule dataModule;
  Program program(dataModule, {});
  program.parserMacros.Load({SOURCE_FOLDER "/share/parser/"});
  for (int i = 0; i < 50; ++i) {
    QFile file(home.filePath(u"%1.c"_s.arg(i)));
    if (!file.open(QIODevice::WriteOnly)) return state.SkipWithError("no file");
    file.write(QByteArray("  if (a) b = \"text\";  // comment\n").repeated(1000));
    file.close();
    program.ProcessCommandLine({FromUnicode(file.fileName())});
    program.tabs.CurrentDocument()->Activate();
  }
  int tabSize = 2;
  for (auto _ : state) {
    program.settings.Environment().GetElement("Editor", true)->WriteInteger("TabSize", tabSize = 10 - tabSize);
    program.settings.ApplyEnvironment();
    application.processEvents();
  }
}
BENCHMARK(ApplyEnvironment)->Unit(benchmark::kMillisecond);

}  // namespace vexlor

BENCHMARK_MAIN();
