// How fast scripts compile: one long unit, and many units that use each other.
#include "script/compiler/compile_scripts.h"

#include <benchmark/benchmark.h>

#include <deque>

#include "script/layer.h"

namespace vexlor::SessionInterpreter {
namespace {

// A unit of about `lines` lines with everything that scripts are made of. It uses the units before and behind it.
std::vector<std::string> MakeUnit(int number, int units, int lines) {
  std::string name = "Unit" + std::to_string(number);
  std::vector<std::string> text = {"unit " + name + ";"};
  for (int other : {number - 7, number - 1, number + 1})
    if (other >= 0 && other < units) text.push_back("uses Unit" + std::to_string(other) + ";");
  text.push_back("@global");
  for (int i = 0; static_cast<int>(text.size()) < lines; ++i) {
    std::string function = name + "_" + std::to_string(i);
    text.push_back("dim total_" + function + " as int;");
    text.push_back("dim names_" + function + " as str[];");
    text.push_back("function " + function + "(first as int, text as str) as int {");
    text.push_back("  dim sum = first * 4 + 1, line = text + \"/\";");
    text.push_back("  for (dim i = 0; i < countof(text); i++) {");
    text.push_back("    if (text[i] == 'x' && sum > 100) break;");
    text.push_back("    sum += int(text[i]) % 7;  // a remark");
    text.push_back("    names_" + function + "[i] = line + str(sum);");
    text.push_back("  }");
    text.push_back("  total_" + function + " += sum;");
    if (i > 0) text.push_back("  sum = " + name + "_" + std::to_string(i - 1) + "(sum, line);");
    if (number > 0) text.push_back("  sum = Unit" + std::to_string(number - 1) + "_0(sum, line);");
    text.push_back("  return sum;");
    text.push_back("}");
  }
  return text;
}

void Compile(benchmark::State& state, int units, int lines) {
  std::deque<std::vector<std::string>> sources;
  for (int i = 0; i < units; ++i) sources.push_back(MakeUnit(i, units, lines / units));
  for (auto _ : state) {
    TCentralInterpretativeLayer layer;
    TCompiler compiler(layer);
    bool good = true;
    for (const auto& source : sources) good &= compiler.CompileStrings("script", source);
    if ((!good && !compiler.Compile()) || !compiler.Link()) state.SkipWithError("it doesn't compile");
  }
}

BENCHMARK_CAPTURE(Compile, one_unit_of_5000_lines, 1, 5'000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Compile, 300_units_of_50000_lines, 300, 50'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace vexlor::SessionInterpreter

BENCHMARK_MAIN();
