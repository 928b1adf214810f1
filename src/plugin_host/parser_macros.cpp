#include "plugin_host/parser_macros.h"

#include <QTimer>
#include <utility>

#include "documents/editor_props.h"
#include "platform/errors.h"
#include "plugin_host/added_files.h"
#include "plugin_host/macro_fountain.h"
#include "script/compiler/compile_scripts.h"

namespace vexlor {

ParserMacros::ParserMacros(TEditorProps& props, Show show) : props_(props), show_(std::move(show)) {
  AddParserFunctions();
  layer_.ignoreRecursion = true;  // no question while the editor draws
}

ParserMacros::~ParserMacros() {
  Clear();
}

// Editors that show such files notice it, and use no fountain until they are given another.
void ParserMacros::Clear() {
  for (TVXMacroFountain* fountain : fountains_) delete fountain;
  fountains_.clear();
  layer_.Clear();
}

std::vector<std::string> ParserMacros::Folders() {
  return AddedFolders("parser");
}

bool ParserMacros::Load(const std::vector<std::string>& folders) {
  Clear();
  SessionInterpreter::TCompiler compiler(layer_);
  layer_.busy = true;
  std::vector<TInterpreter*> units;
  bool compiled = true;
  for (const std::string& file : AddedFiles(folders, "*.qzm")) {
    try {
      compiled = compiler.CompileFile(file, &units) && compiled;
    } catch (const Exception& error) {
      compiled = false;
      compiler.messages.push_back(file + ": " + error.Message());
    }
  }
  compiled = compiled || compiler.Compile(&units);
  layer_.busy = false;
  compiled = compiler.Link() && compiled;
  if (!compiled) List(compiler.messages);

  for (TInterpreter* unit : units) {
    if (!unit->GetExecutableStrictly() || !unit->LabelExists("ENTRY")) continue;
    auto* const fountain =
        new TVXMacroFountain(&props_, *unit, [this](const std::vector<std::string>& lines) { List(lines); });
    fountains_.push_back(fountain);
    fountain->Initialise();
  }
  return compiled;
}

void ParserMacros::List(const std::vector<std::string>& lines) {
  QTimer::singleShot(0, &later_, [this, lines] { Guard([&] { show_(lines); }); });
}

}  // namespace vexlor
