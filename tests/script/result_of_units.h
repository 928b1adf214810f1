#pragma once

#include <deque>

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "script/compiler/compile_scripts.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// What the units of these files print, or what is wrong with them. The random tests go on with other units when they
// are repeated, as by --gtest_repeat=100.
inline std::string ResultOf(const std::vector<std::string>& files) {
  static std::string output;
  AddProgramFunction("_RESERVED_print",
                     [](TCentralInterpretativeLayer& layer) { output += layer.GetStackVar(0).Text() + "\n"; });
  output.clear();
  TCentralInterpretativeLayer layer;
  TCompiler compiler(layer);
  std::deque<std::vector<std::string>> sources;
  bool good = true;
  for (const std::string& file : files)
    good &= compiler.CompileStrings("units", sources.emplace_back(SplitLines(file)));
  if (!good) compiler.Compile();
  compiler.Link();
  std::ranges::sort(compiler.messages);
  for (const std::string& message : compiler.messages) output += message + "\n";
  try {
    if (TInterpreter* const main = layer.SearchInterpreter("Main")) main->ExecuteCodeAt("ENTRY");
  } catch (const Exception& error) {
    output += error.Message();
  }
  // Objects that hold each other don't keep their units.
  layer.DestroyInterpreters({layer.Units().begin(), layer.Units().end()});
  if (!layer.Units().empty()) output += layer.Units().front()->GetUnitName() + " is left\n";
  return output;
}

}  // namespace vexlor::SessionInterpreter
