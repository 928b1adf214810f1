#pragma once

#include <array>
#include <set>

#include "documents/vx_fountain.h"
#include "plugin_host/kind_parser.h"
#include "plugin_host/plugin.h"

namespace vexlor {

// The fountain of a file kind that a plug-in knows how to read.
class TVXPluginFountain : public TVXFountain {
  const Plugin plugin_;

 public:
  using Test = int32_t (*)(published::VXParser* parser);

  TVXPluginFountain(QObject* owner, Plugin plugin);

  // Null when the plug-in leaves the step to the editor.
  void* Function(ParserStep step) const { return functions_[step]; }
  const Test isBracket, isMail, isUrl;
  // Whether rows may hand on more than an open bracket.
  bool CarriesState() const { return carriesState_; }

  // Calls one of the plug-in's functions on a parser. One that fails is never called again.
  template <class R>
  auto Call(R (*function)(published::VXParser*), TVXFountainParser* parser) {
    void* const address = reinterpret_cast<void*>(function);
    decltype(plugin_->Call(function, parser)) answer{};
    if (!function || !plugin_->Enabled() || (!failed_.empty() && failed_.contains(address))) return answer;
    answer = plugin_->Call(function, parser);
    if (!answer) failed_.insert(address);
    return answer;
  }

 protected:
  void InitFileExtList() override;
  void InitBracketItems() override;
  void InitReserveWordList() override;
  void CreateFountainColors() override;
  std::unique_ptr<TFountainParser> NewParser() override;

 private:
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
  bool IsBracketProc() override {
    return Ask(kind_.isBracket, [&] { return TFountainParser::IsBracketProc(); });
  }
  bool IsMailProc() override {
    return Ask(kind_.isMail, [&] { return TFountainParser::IsMailProc(); });
  }
  bool IsUrlProc() override {
    return Ask(kind_.isUrl, [&] { return TFountainParser::IsUrlProc(); });
  }

 protected:
  void* Procedure(ParserStep step) const override { return kind_.Function(step); }
  bool RunProcedure(void* function) override;

 private:
  // A test that fails leaves the position where it is.
  template <class Usual>
  bool Ask(TVXPluginFountain::Test test, Usual usual) {
    const char* const before = position;
    const auto answer = kind_.Call(test, this);
    if (answer && *answer) return true;
    position = before;
    return !answer && usual();
  }

  TVXPluginFountain& kind_;
};

}  // namespace vexlor
