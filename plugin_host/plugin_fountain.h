#pragma once

#include <array>
#include <set>

#include "documents/vx_fountain.h"
#include "plugin_host/kind_parser.h"
#include "plugin_host/plugin.h"

namespace vexlor {

// The fountain of a file kind that a plug-in knows how to read.
class TVXPluginFountain : public TVXFountain {
 public:
  using Test = int32_t (*)(published::VXParser* parser);

  TVXPluginFountain(QObject* owner, Plugin plugin);

  const TPluginBase& GetPlugin() const { return *plugin_; }
  // Null when the plug-in leaves the step to the editor.
  void* Function(ParserStep step) const { return functions_[step]; }
  const Test isBracket, isMail, isUrl;
  // Whether rows may hand on more than an open bracket.
  bool CarriesState() const { return carriesState_; }

  // A function that fails never runs again: then, and from then on, this is false.
  bool Run(void* function, TVXFountainParser& parser);

 protected:
  void InitFileExtList() override;
  void InitBracketItems() override;
  void InitReserveWordList() override;
  void CreateFountainColors() override;
  std::unique_ptr<TFountainParser> NewParser() override;

 private:
  const Plugin plugin_;
  std::array<void*, psCount> functions_;
  std::set<void*> failed_;
  bool carriesState_;
};

class TVXPluginFountainParser : public TVXFountainParser {
 public:
  explicit TVXPluginFountainParser(TVXPluginFountain* fountain) : TVXFountainParser(fountain), kind_(*fountain) {}

  using Scanner = void (*)(published::VXParser* parser);
  void SetMethod(unsigned char first, Scanner procedure) { Bind(first, reinterpret_cast<void*>(procedure)); }
  void SetTokenMethod(std::uint8_t kind, Scanner procedure) { BindToken(kind, reinterpret_cast<void*>(procedure)); }

  TFountainColor* TokenToFountainColor() override;
  bool OnlyBracketsCarry() const override { return !kind_.CarriesState(); }
  bool IsBracketProc() override { return kind_.isBracket ? Tests(kind_.isBracket) : TFountainParser::IsBracketProc(); }
  bool IsMailProc() override { return kind_.isMail ? Tests(kind_.isMail) : TFountainParser::IsMailProc(); }
  bool IsUrlProc() override { return kind_.isUrl ? Tests(kind_.isUrl) : TFountainParser::IsUrlProc(); }

 protected:
  void* Procedure(ParserStep step) const override { return kind_.Function(step); }
  bool RunProcedure(void* function) override;

 private:
  bool Tests(TVXPluginFountain::Test test);

  TVXPluginFountain& kind_;
};

}  // namespace vexlor
