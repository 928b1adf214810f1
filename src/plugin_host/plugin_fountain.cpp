/*
 * Reads files of a kind that a plug-in describes, by running its exported functions as steps of
 * the editor's parser. The fountain looks the step functions up once, in its constructor, and has
 * the plug-in fill in extensions, brackets, reserved words and colours. Its parsers run the steps
 * through the fountain's Call, which turns away a disabled plug-in and any function that has
 * failed before. Since that memory lies in the fountain, a failure in one parser holds for all
 * parsers of the same fountain.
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
  // A file that cannot be read counts as handing on state. That is the cautious answer, because
  // OnlyBracketsCarry then promises nothing about the rows.
  if (!Guard([&] { bytes = ReadWholeFile(file); })) return true;
  // One name is enough, with "Parser" put before it. The search runs over the raw bytes, so a name
  // that merely occurs in the file counts too.
  return std::ranges::any_of(
      stateFunctions, [&](std::string_view name) { return bytes.find("Parser" + std::string(name)) != bytes.npos; });
}

}  // namespace

// `plugin_` is declared first in the class and is therefore set first. The initialisers after it
// have to use the member, because the parameter has been moved from by then.
TVXPluginFountain::TVXPluginFountain(QObject* owner, Plugin plugin)
    : TVXFountain(owner),
      plugin_(std::move(plugin)),
      isBracket(PLUGIN_CALLBACK(*plugin_, ParserIsBracketProc)),
      isMail(PLUGIN_CALLBACK(*plugin_, ParserIsMailProc)),
      isUrl(PLUGIN_CALLBACK(*plugin_, ParserIsUrlProc)),
      carriesState_(HandsOnState(plugin_->DllFileName)) {
  // The step serves as index into both arrays, so step 0 looks up "_CALLBACK_ParserNextToken". A
  // step that the plug-in does not export stays null.
  for (int step = 0; step < psCount; ++step)
    functions_[step] = plugin_->GetProcAddress(std::string("_CALLBACK_") + functionNames[step]);
  Caption = plugin_->Caption;
}

// Here and in the three methods below, the plug-in gets the fountain as its base class TVXFountain
// and fills it in directly. Whether the call succeeded is not looked at.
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
  // The parser keeps a reference to this fountain and must not outlive it.
  return std::make_unique<TVXPluginFountainParser>(this);
}

// All of them take the parser alone, and only NextToken has an answer.
bool TVXPluginFountainParser::RunProcedure(void* function) {
  // The steps arrive as bare addresses, so comparing with the NextToken function tells which
  // signature to cast to. The answer is false when the call failed or was turned away.
  if (function != kind_.Function(psNextToken)) return kind_.Call(reinterpret_cast<Scanner>(function), this);
  const auto kind = kind_.Call(reinterpret_cast<decltype(&published::_CALLBACK_ParserNextToken)>(function), this);
  // After a failed call `currentToken` keeps the value it had.
  if (kind) currentToken = *kind;
  return kind.has_value();
}

TFountainColor* TVXPluginFountainParser::TokenToFountainColor() {
  const char* const end = position;
  const auto question =
      reinterpret_cast<decltype(&published::_CALLBACK_ParserTokenToDrawColor)>(kind_.Function(psTokenToDrawColor));
  const auto colour = kind_.Call(question, this);
  position = end;  // a question moves nothing
  const auto known = colour ? reinterpret_cast<TFountainColor*>(*colour) : nullptr;
  // The plug-in's answer is a bare value, so it is taken for a colour only while it is among the
  // lent handles. A failed call, a null or a colour already withdrawn gives null.
  return Handles().IsLent(known) ? known : nullptr;
}

}  // namespace vexlor
