// Runs each program in scripts/ and its twin in Lua, in turn, and compares the best times.
//   scripts_bench FOLDER [NAME...]
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <vector>

#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "script/compiler/compile_scripts.h"
#include "script/layer.h"
#include "script/unit.h"

using namespace vexlor;
using namespace vexlor::SessionInterpreter;

namespace {

double Seconds(const std::function<void()>& work) {
  const auto begin = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

double RunScript(const std::string& file) {
  TCentralInterpretativeLayer layer;
  TCompiler compiler(layer);
  const std::vector<std::string> lines = SourceLines(ReadWholeFile(file));
  if (!compiler.CompileStrings(file, lines)) compiler.Compile();
  compiler.Link();
  for (const std::string& message : compiler.messages) std::printf("%s\n", ToUtf8(message).c_str());
  double time = 0;
  for (TInterpreter* unit : std::vector(layer.Units()))
    if (!(unit->state & UNIT_OBJECTIFIED)) time += Seconds([&] { unit->ExecuteCodeAt("ENTRY"); });
  return time;
}

double RunLua(const std::string& file) {
  return Seconds([&] {
    if (std::system(("lua5.4 " + file).c_str()) != 0) std::exit(1);
  });
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return std::puts("scripts_bench FOLDER [NAME...]"), 1;
  std::vector<std::string> names(argv + 2, argv + argc);
  if (names.empty())
    for (const auto& entry : std::filesystem::directory_iterator(argv[1]))
      if (entry.path().extension() == ".qzm") names.push_back(entry.path().stem());
  std::sort(names.begin(), names.end());
  for (const std::string& name : names) {
    double ours = 1e9, lua = 1e9;
    for (int i = 0; i < 3; ++i) {
      ours = std::min(ours, RunScript(std::string(argv[1]) + "/" + name + ".qzm"));
      lua = std::min(lua, RunLua(std::string(argv[1]) + "/" + name + ".lua"));
    }
    std::printf("%-16s %7.3f s, Lua %7.3f s: %.2f\n", name.c_str(), ours, lua, ours / lua);
    std::fflush(stdout);
  }
}
