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

// The labels by which a parser macro takes the place of the editor's own procedures.
enum ParserLabel {
  plNextToken,
  plTokenToDrawColor,
  plNormalToken,
  plStartToken,
  plDoubleQuotation,
  plSingleQuotation,
  plSymbol,
  plKana,
  plKanaSymbol,
  plDBKanji,
  plDB,
  plDBSymbol,
  plAnk,
  plInteger,
  plHex,
  plCommenter,
  plCr,
  plLF,
  plTab,
  plEof,
  plReservedWord,
  plInitMethodTable,
  plUrl,
  plMail,
  plBracket,
  plCount,
};

// The fountain of a file kind that a parser macro defines: a script with the label ENTRY.
class TVXMacroFountain : public TVXFountain {
 public:
  // `list` takes the lines of an error; it is called while the editor draws, so it must not show anything at once.
  using List = std::function<void(const std::vector<std::string>& lines)>;
  TVXMacroFountain(QObject* owner, TInterpreter& unit, List list);

  // Runs the labels of the script that describe the kind, ENTRY last.
  void Initialise() override;

  // Null when the script has none, or none that works.
  TPoolLabel* Label(ParserLabel label) const { return labels_[label].get(); }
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
  std::array<Ref<TPoolLabel>, plCount> labels_;
  std::set<const TPoolLabel*> failed_;
  std::set<std::string> missing_;
  bool carriesState_ = false;
};

class TVXMacroFountainParser : public TVXFountainParser {
 public:
  explicit TVXMacroFountainParser(TVXMacroFountain* fountain) : TVXFountainParser(fountain), macro_(*fountain) {}

  // The label scans tokens that begin with this byte, or goes on with those of this kind from the row before.
  void SetMethod(char first, const std::string& label);
  void SetTokenMethod(char kind, const std::string& label);
  // The answer to the current question for a colour.
  TFountainColor* drawColor = nullptr;

  std::uint8_t NextToken() override;
  TFountainColor* TokenToFountainColor() override;
  bool OnlyBracketsCarry() const override { return !macro_.CarriesState(); }

  void InitMethodTable() override;
  void BracketProc() override {
    if (!Runs(plBracket)) TFountainParser::BracketProc();
  }
  void MailProc() override {
    if (!Runs(plMail)) TFountainParser::MailProc();
  }
  void UrlProc() override {
    if (!Runs(plUrl)) TFountainParser::UrlProc();
  }
  void ReserveWordProc() override {
    if (!Runs(plReservedWord)) TFountainParser::ReserveWordProc();
  }
  void EofProc() override {
    if (!Runs(plEof)) TFountainParser::EofProc();
  }
  void TabProc() override {
    if (!Runs(plTab)) TFountainParser::TabProc();
  }
  void LFProc() override {
    if (!Runs(plLF)) TFountainParser::LFProc();
  }
  void CrProc() override {
    if (!Runs(plCr)) TFountainParser::CrProc();
  }
  void CommenterProc() override {
    if (!Runs(plCommenter)) TFountainParser::CommenterProc();
  }
  void HexProc() override {
    if (!Runs(plHex)) TFountainParser::HexProc();
  }
  void IntegerProc() override {
    if (!Runs(plInteger)) TFountainParser::IntegerProc();
  }
  void AnkProc() override {
    if (!Runs(plAnk)) TFountainParser::AnkProc();
  }
  void DBSymbolProc() override {
    if (!Runs(plDBSymbol)) TFountainParser::DBSymbolProc();
  }
  void DBProc() override {
    if (!Runs(plDB)) TFountainParser::DBProc();
  }
  void DBKanjiProc() override {
    if (!Runs(plDBKanji)) TFountainParser::DBKanjiProc();
  }
  void KanaSymbolProc() override {
    if (!Runs(plKanaSymbol)) TFountainParser::KanaSymbolProc();
  }
  void KanaProc() override {
    if (!Runs(plKana)) TFountainParser::KanaProc();
  }
  void SymbolProc() override {
    if (!Runs(plSymbol)) TFountainParser::SymbolProc();
  }
  void SingleQuotationProc() override {
    if (!Runs(plSingleQuotation)) TFountainParser::SingleQuotationProc();
  }
  void DoubleQuotationProc() override {
    if (!Runs(plDoubleQuotation)) TFountainParser::DoubleQuotationProc();
  }
  void StartTokenProc() override {
    if (!Runs(plStartToken)) TFountainParser::StartTokenProc();
  }
  void NormalTokenProc() override {
    if (!Runs(plNormalToken)) TFountainParser::NormalTokenProc();
  }

 private:
  // Runs the script's label for the token at the scan position. False, and nothing has moved, when there is none or it
  // fails.
  bool Runs(ParserLabel label) {
    TPoolLabel* const own = macro_.Label(label);
    return own && RunLabel(*own);
  }
  bool RunLabel(TPoolLabel& label);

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
