// What reads and moves a parser: for the labels of parser macros and the functions of parser plug-ins.

#include <algorithm>
#include <cstring>

#include "foundation/double_byte.h"
#include "platform/text.h"
#include "plugin_host/current_parser.h"
#include "plugin_host/plugin_fountain.h"

namespace vexlor {

TVXMacroFountain& CurrentFountain() {
  if (TVXMacroFountain* fountain = CurrentMacroParser().fountain) return *fountain;
  throw Exception(FromUnicode(u"パーサーの親モジュール が空っぽだ。"));
}

TVXMacroFountainParser& CurrentParser() {
  if (TVXMacroFountainParser* parser = CurrentMacroParser().parser) return *parser;
  throw Exception(FromUnicode(u"パーサー が空っぽだ。"));
}

namespace {

using Text = std::string_view;
using Parser = TVXFountainParser;

bool EndsRow(char byte) {
  return byte == 0 || byte == '\r' || byte == '\n';
}

// The place that many bytes from the scan position, or the nearest one in the row. Scripts look far ahead byte by byte,
// so the end of the row is looked for once.
const char* Place(Parser& parser, int32_t offset) {
  const char* const place = parser.position;
  if (offset <= 0) return place - std::min<std::ptrdiff_t>(-static_cast<std::ptrdiff_t>(offset), place - parser.buffer);
  std::string_view& rest = parser.rest;
  if (!rest.data() || place < rest.data() || place > rest.data() + rest.size())
    rest = {place, std::strcspn(place, "\r\n")};
  return place + std::min<std::ptrdiff_t>(offset, rest.data() + rest.size() - place);
}

// 0 at the end of the row and outside of it, whatever stands there: so every loop over a row ends.
char GetOffsetChar(Parser& parser, int32_t offset) {
  const char* const place = Place(parser, offset);
  return place - parser.position == offset && !EndsRow(*place) ? *place : 0;
}

char GetCurrentChar(Parser& parser) {
  return GetOffsetChar(parser, 0);
}

int32_t GetCurrentPos(Parser& parser) {
  return static_cast<int32_t>(parser.position - parser.buffer);
}

void AddCurrentPos(Parser& parser, int32_t count) {
  parser.position = Place(parser, count);
}

void SetCurrentPos(Parser& parser, int32_t place) {
  parser.position = parser.buffer;
  AddCurrentPos(parser, place);
}

void IncCurrentPos(Parser& parser) {
  AddCurrentPos(parser, 1);
}

void DecCurrentPos(Parser& parser) {
  AddCurrentPos(parser, -1);
}

void SetCurrentPosEOL(Parser& parser) {
  while (!EndsRow(*parser.position)) ++parser.position;
}

// Where the text stands from the offset on, counted from the scan position; -1 when it doesn't. No match begins within
// a character.
int32_t SearchPos(Parser& parser, int32_t offset, Text text) {
  const char* place = Place(parser, offset);
  if (text.empty() || place - parser.position != offset) return -1;
  while (!EndsRow(*place)) {
    if (*place == text[0] && std::strncmp(place, text.data(), text.size()) == 0)
      return static_cast<int32_t>(place - parser.position);
    place += IsLeadByte(place[0]) && IsTrailByte(place[1]) ? 2 : 1;
  }
  return -1;
}

const char* GetCurrentPtr(Parser& parser) {
  return parser.position;
}

void SetCurrentPtr(Parser& parser, const char* place) {
  parser.position = place;
}

const char** GetCurrentPtrRef(Parser& parser) {
  return &parser.position;
}

char GetCurrentToken(Parser& parser) {
  return static_cast<char>(parser.currentToken);
}

void SetCurrentToken(Parser& parser, char kind) {
  parser.currentToken = static_cast<std::uint8_t>(kind);
}

char GetPrevToken(Parser& parser) {
  return static_cast<char>(parser.prevToken);
}

void SetPrevToken(Parser& parser, char kind) {
  parser.prevToken = static_cast<std::uint8_t>(kind);
}

char GetStartToken(Parser& parser) {
  return static_cast<char>(parser.startToken);
}

bool CurrentIsStartToken(Parser& parser) {
  return parser.isStartToken;
}

int32_t GetCurrentTokenLength(Parser& parser) {
  return parser.TokenLength();
}

int32_t GetCurrentSourcePos(Parser& parser) {
  return parser.SourcePos();
}

std::string GetCurrentTokenString(Parser& parser) {
  return std::string(parser.TokenString());
}

bool CurrentIsKeyWord(Parser& parser, Text word) {
  return parser.IsKeyWord(word);
}

bool CurrentIsReservedWord(Parser& parser) {
  return parser.IsReserveWord();
}

bool CurrentIsAdditionalReservedWord(Parser& parser) {
  return parser.IsAdditionalReserveWord();
}

int32_t GetCurrentBracket(Parser& parser) {
  return parser.currentBracket;
}

void SetCurrentBracket(Parser& parser, int32_t pair) {
  parser.currentBracket = pair;
}

int32_t GetCurrentDrawBracket(Parser& parser) {
  return parser.currentDrawBracket;
}

void SetCurrentDrawBracket(Parser& parser, int32_t pair) {
  parser.currentDrawBracket = pair;
}

std::string GetParsingRegister(Parser& parser, int32_t index) {
  return parser.GetParsingRegister(index);
}

void SetParsingRegister(Parser& parser, int32_t index, Text text) {
  parser.SetParsingRegister(index, text);
}

int32_t GetElementIndex(Parser& parser) {
  return parser.elementIndex;
}

void SetElementIndex(Parser& parser, int32_t index) {
  parser.elementIndex = index;
}

// The elements of an array of characters, which scripts know as a text.
ByteSet SetOf(Text bytes) {
  ByteSet set;
  for (const char byte : bytes) set.set(static_cast<unsigned char>(byte));
  return set;
}

void EntryIncludeTabTokens(Parser& parser, Text kinds) {
  parser.includeTabTokens = SetOf(kinds);
}

void EntryEolTokens(Parser& parser, Text kinds) {
  parser.eolTokens = SetOf(kinds);
}

void EntryBlankChars(Parser& parser, Text characters) {
  parser.blankChars = SetOf(characters).reset(0);  // which always ends the row
}

template <void (*enter)(Parser& parser, Text bytes)>
void EnterBytes(Parser& parser, const char* bytes, int32_t count) {
  enter(parser, bytes && count > 0 ? Text(bytes, count) : Text());
}

TVXFountain* GetFountain(Parser& parser) {
  return static_cast<TVXFountain*>(parser.fountain);
}

// The editor's own procedures, whatever stands in their place.
#define USUAL_NAMES(ONE)                        \
  ONE(InitMethodTable, InitMethodTable)         \
  ONE(ReservedWordProc, ReserveWordProc)        \
  ONE(EofProc, EofProc)                         \
  ONE(TabProc, TabProc)                         \
  ONE(LFProc, LFProc)                           \
  ONE(CrProc, CrProc)                           \
  ONE(CommenterProc, CommenterProc)             \
  ONE(HexProc, HexProc)                         \
  ONE(IntegerProc, IntegerProc)                 \
  ONE(AnkProc, AnkProc)                         \
  ONE(DBSymbolProc, DBSymbolProc)               \
  ONE(DBProc, DBProc)                           \
  ONE(DBKanjiProc, DBKanjiProc)                 \
  ONE(KanaSymbolProc, KanaSymbolProc)           \
  ONE(KanaProc, KanaProc)                       \
  ONE(SymbolProc, SymbolProc)                   \
  ONE(SingleQuotationProc, SingleQuotationProc) \
  ONE(DoubleQuotationProc, DoubleQuotationProc) \
  ONE(BracketProc, BracketProc)                 \
  ONE(UrlProc, UrlProc)                         \
  ONE(MailProc, MailProc)                       \
  ONE(StartTokenProc, StartTokenProc)           \
  ONE(NormalTokenProc, NormalTokenProc)

#define DEFINE_USUAL(name, procedure)    \
  void Default##name(Parser& parser) {   \
    parser.TFountainParser::procedure(); \
  }
USUAL_NAMES(DEFINE_USUAL)

char DefaultNextToken(Parser& parser) {
  return static_cast<char>(parser.TFountainParser::NextToken());
}

bool DefaultIsBracketProc(Parser& parser) {
  return parser.TFountainParser::IsBracketProc();
}

bool DefaultIsMailProc(Parser& parser) {
  return parser.TFountainParser::IsMailProc();
}

bool DefaultIsUrlProc(Parser& parser) {
  return parser.TFountainParser::IsUrlProc();
}

// No colour of its own: the token gets the editor's.
TFountainColor* DefaultTokenToDrawColor(Parser&) {
  return nullptr;
}

// What the plug-in itself has in their place.

bool CurrentIsBracketProc(Parser& parser) {
  return parser.IsBracketProc();
}

bool CurrentIsMailProc(Parser& parser) {
  return parser.IsMailProc();
}

bool CurrentIsUrlProc(Parser& parser) {
  return parser.IsUrlProc();
}

// These work on the parsers of plug-ins only.

TVXPluginFountainParser& OfPlugin(Parser& parser) {
  if (auto* own = dynamic_cast<TVXPluginFountainParser*>(&parser)) return *own;
  throw Exception(FromUnicode(u"パーサー がプラグインのものではない。"));
}

void SetMethod(Parser& parser, int32_t first, TVXPluginFountainParser::Scanner procedure) {
  OfPlugin(parser).SetMethod(static_cast<unsigned char>(first), procedure);
}

void SetTokenMethod(Parser& parser, int32_t kind, TVXPluginFountainParser::Scanner procedure) {
  OfPlugin(parser).SetTokenMethod(static_cast<std::uint8_t>(kind), procedure);
}

}  // namespace

// The same for plug-ins, which know them as _INTERFACE_Parser..., and for parser macros.
#define PARSER_NAMES(ONE)                                               \
  ONE(GetCurrentChar, GetCurrentChar)                                   \
  ONE(GetCurrentPos, GetCurrentPos)                                     \
  ONE(SetCurrentPos, SetCurrentPos)                                     \
  ONE(IncCurrentPos, IncCurrentPos)                                     \
  ONE(DecCurrentPos, DecCurrentPos)                                     \
  ONE(AddCurrentPos, AddCurrentPos)                                     \
  ONE(GetCurrentToken, GetCurrentToken)                                 \
  ONE(SetCurrentToken, SetCurrentToken)                                 \
  ONE(GetPrevToken, GetPrevToken)                                       \
  ONE(SetPrevToken, SetPrevToken)                                       \
  ONE(GetStartToken, GetStartToken)                                     \
  ONE(CurrentIsStartToken, CurrentIsStartToken)                         \
  ONE(GetCurrentTokenLength, GetCurrentTokenLength)                     \
  ONE(GetCurrentSourcePos, GetCurrentSourcePos)                         \
  ONE(GetCurrentTokenString, GetCurrentTokenString)                     \
  ONE(CurrentIsKeyWord, CurrentIsKeyWord)                               \
  ONE(CurrentIsReservedWord, CurrentIsReservedWord)                     \
  ONE(CurrentIsAdditionalReservedWord, CurrentIsAdditionalReservedWord) \
  ONE(GetCurrentBracket, GetCurrentBracket)                             \
  ONE(SetCurrentBracket, SetCurrentBracket)                             \
  ONE(GetCurrentDrawBracket, GetCurrentDrawBracket)                     \
  ONE(SetCurrentDrawBracket, SetCurrentDrawBracket)                     \
  ONE(GetParsingRegister, GetParsingRegister)                           \
  ONE(SetParsingRegister, SetParsingRegister)                           \
  ONE(GetElementIndex, GetElementIndex)                                 \
  ONE(SetElementIndex, SetElementIndex)

// Parser macros have other ways for these.
#define PLUGIN_PARSER_NAMES(ONE)                                \
  ONE(SetMethod, SetMethod)                                     \
  ONE(SetTokenMethod, SetTokenMethod)                           \
  ONE(GetFountain, GetFountain)                                 \
  ONE(GetCurrentPtr, GetCurrentPtr)                             \
  ONE(SetCurrentPtr, SetCurrentPtr)                             \
  ONE(GetCurrentPtrRef, GetCurrentPtrRef)                       \
  ONE(DefaultNextToken, DefaultNextToken)                       \
  ONE(DefaultTokenToDrawColor, DefaultTokenToDrawColor)         \
  ONE(DefaultIsBracketProc, DefaultIsBracketProc)               \
  ONE(DefaultIsMailProc, DefaultIsMailProc)                     \
  ONE(DefaultIsUrlProc, DefaultIsUrlProc)                       \
  ONE(CurrentIsBracketProc, CurrentIsBracketProc)               \
  ONE(CurrentIsMailProc, CurrentIsMailProc)                     \
  ONE(CurrentIsUrlProc, CurrentIsUrlProc)                       \
  ONE(EntryIncludeTabTokens, EnterBytes<EntryIncludeTabTokens>) \
  ONE(EntryEolTokens, EnterBytes<EntryEolTokens>)               \
  ONE(EntryBlankChars, EnterBytes<EntryBlankChars>)

#define EXPORT_PARSER(name, function) PLUGIN_FUNCTION(Parser##name, function)
#define EXPORT_USUAL(name, procedure) PLUGIN_FUNCTION(ParserDefault##name, Default##name)
#define OFFER_USUAL(name, procedure) CURRENT_FUNCTION(Default##name, Default##name)

PARSER_NAMES(EXPORT_PARSER)
PLUGIN_PARSER_NAMES(EXPORT_PARSER)
USUAL_NAMES(EXPORT_USUAL)

void AddParserFunctions() {
  AddFountainFunctions();
  PARSER_NAMES(CURRENT_FUNCTION)
  USUAL_NAMES(OFFER_USUAL)
  CURRENT_FUNCTION(DefaultNextTokenProc, DefaultNextToken)
  CURRENT_FUNCTION(CurrentIsBracketProc, DefaultIsBracketProc)
  CURRENT_FUNCTION(CurrentIsMailProc, DefaultIsMailProc)
  CURRENT_FUNCTION(CurrentIsUrlProc, DefaultIsUrlProc)
  CURRENT_FUNCTION(EntryIncludeTabTokens, EntryIncludeTabTokens)
  CURRENT_FUNCTION(EntryEolTokens, EntryEolTokens)
  CURRENT_FUNCTION(EntryBlankChars, EntryBlankChars)
  CURRENT_FUNCTION(GetOffsetChar, GetOffsetChar)
  CURRENT_FUNCTION(GetCurrentPtr, GetCurrentPos)
  CURRENT_FUNCTION(SetCurrentPosEOL, SetCurrentPosEOL)
  CURRENT_FUNCTION(SearchPos, SearchPos)
  Script("SetMethod", [](char first, Text label) { CurrentParser().SetMethod(first, std::string(label)); });
  Script("SetTokenMethod", [](char kind, Text label) { CurrentParser().SetTokenMethod(kind, std::string(label)); });
  Script("SetCurrentDrawColor", [](TFountainColor* colour) { CurrentParser().drawColor = colour; });
}

}  // namespace vexlor
