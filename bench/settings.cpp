// Loading and saving settings: a file of 5 MB, and the registry.

#include <benchmark/benchmark.h>

#include "foundation/settings_store.h"

namespace vexlor {

const std::string& FileOf5MB() {
  static const QTemporaryDir folder;
  static const std::string name = folder.path().toStdString() + "/settings.qzs";
  static const bool written = [] {
    TORVConfigFile file;
    file.PatchDisabled = true;
    TORVConfigElement* files = file.GetElement("Project/files", true);
    for (int i = 0; i < 20000; ++i) {
      TORVConfigElement* entry = files->AddChild(FromUnicode(u"/home/ユーザー/ソース/ファイル%1.cpp"_s.arg(i)));
      entry->WriteInteger("TopRow", i);
      entry->WriteBool("WordWrap", i % 2);
      entry->WriteString("Comment", FromUnicode(u"表示のための説明文です。\n二行目はもう少し長くなります。"));
      entry->WriteFloat("Ratio", i / 3.0);
    }
    file.SaveToFile(name, true);
    return true;
  }();
  (void)written;
  return name;
}

void LoadSettings(benchmark::State& state) {
  const std::string& name = FileOf5MB();
  for (auto _ : state) {
    TORVConfigFile file;
    file.LoadFromFile(name);
    benchmark::DoNotOptimize(file.Top());
  }
  state.counters["MB"] = QFileInfo(QString::fromStdString(name)).size() / 1e6;
}
BENCHMARK(LoadSettings)->Unit(benchmark::kMillisecond);

void SaveSettings(benchmark::State& state) {
  TORVConfigFile file;
  file.LoadFromFile(FileOf5MB());
  for (auto _ : state) file.SaveToFile(FileOf5MB() + "2", true);
}
BENCHMARK(SaveSettings)->Unit(benchmark::kMillisecond);

// The size of the environment settings, which every start reads.
void LoadRegistry(benchmark::State& state) {
  TORVConfigFile file;
  for (int i = 0; i < 100; ++i) {
    TORVConfigElement* element = file.GetElement("Element" + std::to_string(i), true);
    for (int j = 0; j < 40; ++j) element->WriteInteger("Value" + std::to_string(j), j);
  }
  file.SaveToRegistry("\\Bench");
  for (auto _ : state) file.LoadFromRegistry("\\Bench");
}
BENCHMARK(LoadRegistry)->Unit(benchmark::kMillisecond);

}  // namespace vexlor

int main(int argc, char** argv) {
  QTemporaryDir home;
  qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
