/*
 * Lets a plug-in describe a kind of file and read its rows, while the editor keeps the steps that
 * the plug-in leaves out. The constructor looks up the plug-in's functions once; the Init methods
 * and CreateFountainColors hand it the fountain to fill. A parser made by NewParser takes the
 * function of a step from the fountain's table and starts it through Run. Functions that fail
 * there are remembered in the fountain, so they stay off for its other parsers too.
 */
#include "plugin_host/plugin_fountain.h"

#include <algorithm>

#include "platform/errors.h"
#include "platform/read_file.h"

namespace vexlor {

namespace {

// In the order of ParserStep.
constexpr const char* functionNames[psCount] = {"ParserNextToken",
                                                "ParserTokenToDrawColor",
                                                "ParserNormalTokenProc",
                                                "ParserStartTokenProc",
                                                "ParserDoubleQuotationProc",
                                                "ParserSingleQuotationProc",
                                                "ParserSymbolProc",
                                                "ParserKanaProc",
                                                "ParserKanaSymbolProc",
                                                "ParserDBKanjiProc",
                                                "ParserDBProc",
                                                "ParserDBSymbolProc",
                                                "ParserAnkProc",
                                                "ParserIntegerProc",
                                                "ParserHexProc",
                                                "ParserCommenterProc",
                                                "ParserCrProc",
                                                "ParserLFProc",
                                                "ParserTabProc",
                                                "ParserEofProc",
                                                "ParserReserveWordProc",
                                                "ParserInitMethodTable",
                                                "ParserUrlProc",
                                                "ParserMailProc",
                                                "ParserBracketProc"};

// A function that the plug-in calls has its name in the plug-in's file, whether the loader finds it or the plug-in.
bool HandsOnState(const std::string& file) {
  std::string bytes;
  // An unreadable file counts as handing on state, because OnlyBracketsCarry then makes no promise
  // that might be wrong.
  if (!Guard([&] { bytes = ReadWholeFile(file); })) return true;
  // A name anywhere in the file is enough, whether the function is ever called or not.
  return std::ranges::any_of(
      stateFunctions, [&](std::string_view name) { return bytes.find("Parser" + std::string(name)) != bytes.npos; });
}

}  // namespace

// Members are set in the order of their declaration: the three tests come first and read the
// parameter, which the move then empties, so carriesState_ has to ask plugin_.
TVXPluginFountain::TVXPluginFountain(QObject* owner, Plugin plugin)
    : TVXFountain(owner),
      isBracket(PLUGIN_CALLBACK(*plugin, ParserIsBracketProc)),
      isMail(PLUGIN_CALLBACK(*plugin, ParserIsMailProc)),
      isUrl(PLUGIN_CALLBACK(*plugin, ParserIsUrlProc)),
      plugin_(std::move(plugin)),
      carriesState_(HandsOnState(plugin_->DllFileName)) {
  for (int step = 0; step < psCount; ++step)
    functions_[step] = plugin_->GetProcAddress(std::string("_CALLBACK_") + functionNames[step]);
  Caption = plugin_->Caption;
}

void TVXPluginFountain::InitFileExtList() {
  plugin_->Call(PLUGIN_CALLBACK(*plugin_, FountainInitFileExtsProc), static_cast<TVXFountain*>(this));
}

void TVXPluginFountain::InitBracketItems() {
  plugin_->Call(PLUGIN_CALLBACK(*plugin_, FountainInitBracketsProc), static_cast<TVXFountain*>(this));
}

void TVXPluginFountain::InitReserveWordList() {
  plugin_->Call(PLUGIN_CALLBACK(*plugin_, FountainInitReservedWordsProc), static_cast<TVXFountain*>(this));
}

void TVXPluginFountain::CreateFountainColors() {
  plugin_->Call(PLUGIN_CALLBACK(*plugin_, FountainCreateColorsProc), static_cast<TVXFountain*>(this));
}

std::unique_ptr<TFountainParser> TVXPluginFountain::NewParser() {
  return std::make_unique<TVXPluginFountainParser>(this);
}

bool TVXPluginFountain::Run(void* function, TVXFountainParser& parser) {
  // A disabled plug-in isn't marked as failed, so its functions run again once it is enabled.
  if (!plugin_->Enabled() || (!failed_.empty() && failed_.contains(function))) return false;
  // This step has a signature of its own: its function returns the kind of the token, the others
  // return nothing.
  if (function == functions_[psNextToken]) {
    const auto kind = plugin_->Call(reinterpret_cast<std::uint8_t (*)(TVXFountainParser*)>(function), &parser);
    // Asks whether the call went through, not whether the kind is other than 0.
    if (kind) {
      parser.currentToken = *kind;
      return true;
    }
  } else if (plugin_->Call(reinterpret_cast<void (*)(TVXFountainParser*)>(function), &parser)) {
    return true;
  }
  // Marked by address, so a function that serves several steps is dropped for all of them.
  failed_.insert(function);
  return false;
}

bool TVXPluginFountainParser::RunProcedure(void* function) {
  return kind_.Run(function, *this);
}

bool TVXPluginFountainParser::Tests(TVXPluginFountain::Test test) {
  const char* const before = position;
  // A failed call counts as a no. After a yes the place that the plug-in moved to stays; after a
  // no the old one returns, so that the next test begins there.
  if (kind_.GetPlugin().Call(test, static_cast<TVXFountainParser*>(this)).value_or(0)) return true;
  position = before;
  return false;
}

TFountainColor* TVXPluginFountainParser::TokenToFountainColor() {
  using Question = TFountainColor* (*)(TVXFountainParser * parser);
  const char* const end = position;
  // This call bypasses Run, so a failure gives no colour and isn't remembered.
  const auto question = reinterpret_cast<Question>(kind_.Function(psTokenToDrawColor));
  TFountainColor* const colour =
      kind_.GetPlugin().Call(question, static_cast<TVXFountainParser*>(this)).value_or(nullptr);
  position = end;  // a question moves nothing
  return colour;
}

}  // namespace vexlor
