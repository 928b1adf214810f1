#pragma once

#include <array>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "documents/vx_fountain.h"
#include "plugin_host/kind_parser.h"
#include "script/arrays.h"
#include "script/unit.h"

namespace vexlor {

using SessionInterpreter::Ref;
using SessionInterpreter::TInterpreter;
using SessionInterpreter::TPoolLabel;

// The fountain of a file kind that a parser macro defines: a script with the label ENTRY.
class TVXMacroFountain : public TVXFountain {
 public:
  // `list` takes the lines of an error; it is called while the editor draws, so it must not show anything at once.
  using List = std::function<void(const std::vector<std::string>& lines)>;
  TVXMacroFountain(QObject* owner, TInterpreter& unit, List list);

  // Runs the labels of the script that describe the kind, ENTRY last.
  void Initialise() override;

  // Null when the script has none, or none that works.
  TPoolLabel* Label(ParserStep step) const { return labels_[step].get(); }
  // Runs a label of the script. One that fails is listed and never runs again: then, and from then on, this is false.
  bool Run(TPoolLabel& label);
  // The label that the script names; null, and listed once, when there is none.
  TPoolLabel* FindBound(const std::string& name);
  // Whether rows may hand on more than an open bracket.
  bool CarriesState() const { return carriesState_; }

 protected:
  void InitFileExtList() override { RunNamed("INIT_FILEEXTS_PROC"); }
  void InitBracketItems() override { RunNamed("INIT_BRACKETS_PROC"); }
  void InitReserveWordList() override { RunNamed("INIT_RESERVEDWORDS_PROC"); }
  void CreateFountainColors() override { RunNamed("CREATE_COLORS_PROC"); }
  std::unique_ptr<TFountainParser> NewParser() override;

 private:
  void RunNamed(const char* label);

  SessionInterpreter::InterpreterRef unit_;
  List list_;
  std::array<Ref<TPoolLabel>, psCount> labels_;
  std::set<const TPoolLabel*> failed_;
  std::set<std::string> missing_;
  bool carriesState_ = false;
};

class TVXMacroFountainParser : public TVXFountainParser {
 public:
  explicit TVXMacroFountainParser(TVXMacroFountain* fountain) : TVXFountainParser(fountain), macro_(*fountain) {}

  void SetMethod(char first, const std::string& label) {
    Bind(static_cast<unsigned char>(first), macro_.FindBound(label));
  }
  void SetTokenMethod(char kind, const std::string& label) {
    BindToken(static_cast<std::uint8_t>(kind), macro_.FindBound(label));
  }
  // The answer to the current question for a colour.
  TFountainColor* drawColor = nullptr;

  TFountainColor* TokenToFountainColor() override;
  bool OnlyBracketsCarry() const override { return !macro_.CarriesState(); }
  bool BackslashContinuesStrings() const override { return true; }

 protected:
  void* Procedure(ParserStep step) const override { return macro_.Label(step); }
  bool RunProcedure(void* label) override;

 private:
  TVXMacroFountain& macro_;
};

// What the functions for parser macros work on: set while one of the labels runs, null otherwise.
struct MacroParserContext {
  TVXMacroFountain* fountain = nullptr;
  TVXMacroFountainParser* parser = nullptr;
};
MacroParserContext& CurrentMacroParser();

// Offers these functions to scripts.
void AddParserFunctions();

}  // namespace vexlor
