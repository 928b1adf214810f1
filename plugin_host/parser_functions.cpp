// What parser macros call: the fountain functions describe the kind of file, the parser functions read and move the
// parser. They work on those whose label runs.

#include <algorithm>
#include <cstring>

#include "foundation/double_byte.h"
#include "host_functions/binding.h"
#include "platform/text.h"
#include "plugin_host/macro_fountain.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// Asked anew on each call, because the current macro parser depends on the label that runs. It
// throws instead of giving null, so the functions below use the result unchecked.
TVXMacroFountain& Fountain() {
  if (TVXMacroFountain* fountain = CurrentMacroParser().fountain) return *fountain;
  throw Exception(FromUnicode(u"パーサーの親モジュール が空っぽだ。"));
}

TVXMacroFountainParser& Parser() {
  if (TVXMacroFountainParser* parser = CurrentMacroParser().parser) return *parser;
  throw Exception(FromUnicode(u"パーサー が空っぽだ。"));
}

// The loops below know no length and stop at one of these bytes, so the buffer has to end in 0.
bool EndsRow(char byte) {
  return byte == 0 || byte == '\r' || byte == '\n';
}

// The place that many bytes from the scan position, or the nearest one in the row.
const char* Place(const TFountainParser& parser, int32_t offset) {
  const char* place = parser.position;
  // Backwards the limit is the start of the buffer, not of the row: 3 bytes into the buffer, an
  // offset of -5 gives min(5, 3) = 3 bytes back. The offset is widened before its sign changes, as
  // the lowest int32_t has no positive counterpart.
  if (offset < 0) return place - std::min<std::ptrdiff_t>(-static_cast<std::ptrdiff_t>(offset), place - parser.buffer);
  // Goes byte by byte and stops on the ending byte itself. Bytes are counted, not characters, so
  // the place may lie inside a double-byte character.
  for (; offset > 0 && !EndsRow(*place); --offset) ++place;
  return place;
}

// A wrong offset gives 0, as the end of the row does.
char CharAt(const TFountainParser& parser, int32_t offset) {
  const char* const place = Place(parser, offset);
  // Place falls short when the offset leads out of the row or the buffer. With "ab" left in the
  // row, an offset of 5 gets no further than 2, and 2 differs from 5.
  return place - parser.position == offset ? *place : 0;
}

// Where the text stands from the offset on, counted from the scan position; -1 when it doesn't. No match begins within
// a character.
int32_t SearchPos(int32_t offset, Text text) {
  const TFountainParser& parser = Parser();
  const char* place = Place(parser, offset);
  // An empty text has no text[0] for the loop to compare, and a place that fell short isn't the
  // one asked for.
  if (text.empty() || place - parser.position != offset) return -1;
  while (!EndsRow(*place)) {
    // strncmp stops at a 0 in the buffer, so a text longer than what is left isn't compared beyond
    // it.
    if (*place == text[0] && std::strncmp(place, text.data(), text.size()) == 0)
      return static_cast<int32_t>(place - parser.position);
    // A trail byte may have the value of an ASCII character, so both bytes are passed at once. A
    // lead byte without its trail byte counts as one, lest the end of the row be jumped over.
    place += IsLeadByte(place[0]) && IsTrailByte(place[1]) ? 2 : 1;
  }
  return -1;
}

// The elements of an array of characters, which scripts know as a text.
ByteSet SetOf(Text bytes, bool zeroToo) {
  ByteSet set;
  for (const char byte : bytes)
    if (byte || zeroToo) set.set(static_cast<unsigned char>(byte));
  return set;
}

// The extension goes into two lists, but the result is its index in the one handed in. It is
// looked up after adding, because the list decides where the text goes.
int32_t AddExtension(SortedStrings& list, Text extension) {
  const std::string text(extension);
  list.Add(text);
  Fountain().FileExtList.Add(text);
  return static_cast<int32_t>(std::ranges::find(list, text) - list.begin());
}

// Counts on Add putting the pair last. Brackets and comment brackets are separate collections, so
// their numbers run separately.
int32_t AddPair(TFountainBracketCollection& pairs, Text left, Text right) {
  pairs.Add(std::string(left), std::string(right));
  return pairs.Count() - 1;
}

void AddFountainFunctions() {
  Script("ParserEntryCaption", [](Text caption) { Fountain().Caption = caption; });
  Script("CreateColor", [](Text name) -> TFountainColor* {
    TFountainColor* const colour = Fountain().CreateFountainColor();
    // The name isn't checked, so a repeated one makes another colour and another entry.
    Fountain().NamedColors.emplace_back(name, colour);
    return colour;
  });
  Script("AddBracket", [](Text left, Text right) { return AddPair(*Fountain().Brackets, left, right); });
  Script("AddCommentBracket", [](Text left, Text right) { return AddPair(Fountain().CommentBrackets, left, right); });
  Script("SetMatchCase", [](bool on) { Fountain().MatchCase = on; });
  Script("AddReservedWord", [](Text word) {
    TVXMacroFountain& fountain = Fountain();
    const std::string text(word);
    fountain.AddReservedWord(text);
    // A word that the list doesn't hold as spelled gives the length of the list.
    return static_cast<int32_t>(std::ranges::find(fountain.ReserveWordList, text) - fountain.ReserveWordList.begin());
  });
  Script("HasReservedWord", [](Text word) { return Fountain().HasReserveWord(word); });
  Script("HasAdditionalReservedWord", [](Text word) { return Fountain().IsAdditionalKeyword(word); });
  Script("SetHasHeader", [](bool has) { Fountain().HasHeader = has; });
  Script("AddSourceFileExt", [](Text extension) { return AddExtension(Fountain().SourceExts, extension); });
  Script("AddHeaderFileExt", [](Text extension) { return AddExtension(Fountain().HeaderExts, extension); });
  Script("SetAStyleEnabled", [](bool on) { Fountain().ArtisticStyleEnabled = on; });
  Script("SetAStyleMode", [](Text options) { Fountain().ArtisticStyleOptions = options; });
}

void AddTables() {
  Script("SetMethod", [](char first, Text label) { Parser().SetMethod(first, std::string(label)); });
  Script("SetTokenMethod", [](char kind, Text label) { Parser().SetTokenMethod(kind, std::string(label)); });
  // A 0 is let in here, as it is a kind like the others. Each call replaces the whole set instead
  // of adding to it.
  Script("EntryIncludeTabTokens", [](Text kinds) { Parser().includeTabTokens = SetOf(kinds, true); });
  Script("EntryEolTokens", [](Text kinds) { Parser().eolTokens = SetOf(kinds, true); });
  // A 0 is left out here, because it ends the row and must not be passed over as a blank.
  Script("EntryBlankChars", [](Text characters) { Parser().blankChars = SetOf(characters, false); });
}

// The editor's own procedures, whatever labels the script has.
void AddUsualProcedures() {
// The class name before the procedure switches off the virtual call. Otherwise a label bound to a
// step that calls the Default function of the same step could be started again by it, without end.
#define USUAL(name, procedure) \
  Script("Default" name, [] { static_cast<TFountainParser&>(Parser()).TFountainParser::procedure(); })
  USUAL("InitMethodTable", InitMethodTable);
  USUAL("ReservedWordProc", ReserveWordProc);
  USUAL("EofProc", EofProc);
  USUAL("TabProc", TabProc);
  USUAL("LFProc", LFProc);
  USUAL("CrProc", CrProc);
  USUAL("CommenterProc", CommenterProc);
  USUAL("HexProc", HexProc);
  USUAL("IntegerProc", IntegerProc);
  USUAL("AnkProc", AnkProc);
  USUAL("DBSymbolProc", DBSymbolProc);
  USUAL("DBProc", DBProc);
  USUAL("DBKanjiProc", DBKanjiProc);
  USUAL("KanaSymbolProc", KanaSymbolProc);
  USUAL("KanaProc", KanaProc);
  USUAL("SymbolProc", SymbolProc);
  USUAL("SingleQuotationProc", SingleQuotationProc);
  USUAL("DoubleQuotationProc", DoubleQuotationProc);
  USUAL("BracketProc", BracketProc);
  USUAL("UrlProc", UrlProc);
  USUAL("MailProc", MailProc);
  USUAL("StartTokenProc", StartTokenProc);
  USUAL("NormalTokenProc", NormalTokenProc);
  USUAL("NextTokenProc", NextToken);
#undef USUAL
  // These give the script an answer, which USUAL would drop.
  Script("CurrentIsBracketProc", [] { return Parser().TFountainParser::IsBracketProc(); });
  Script("CurrentIsUrlProc", [] { return Parser().TFountainParser::IsUrlProc(); });
  Script("CurrentIsMailProc", [] { return Parser().TFountainParser::IsMailProc(); });
}

void AddTokenFunctions() {
  // Scripts know kinds as char, the parser as an unsigned byte. Where char is signed, kind 200
  // reaches the script as -56 and comes back as 200.
  Script("SetCurrentToken", [](char kind) { Parser().currentToken = static_cast<std::uint8_t>(kind); });
  Script("GetCurrentToken", [] { return static_cast<char>(Parser().currentToken); });
  Script("SetPrevToken", [](char kind) { Parser().prevToken = static_cast<std::uint8_t>(kind); });
  Script("GetPrevToken", [] { return static_cast<char>(Parser().prevToken); });
  Script("GetStartToken", [] { return static_cast<char>(Parser().startToken); });
  Script("CurrentIsStartToken", [] { return Parser().isStartToken; });
  Script("GetCurrentTokenLength", [] { return static_cast<int32_t>(Parser().TokenLength()); });
  Script("GetCurrentSourcePos", [] { return static_cast<int32_t>(Parser().SourcePos()); });
  Script("GetCurrentTokenString", [] { return std::string(Parser().TokenString()); });
  Script("CurrentIsKeyWord", [](Text word) { return Parser().IsKeyWord(word); });
  Script("CurrentIsReservedWord", [] { return Parser().IsReserveWord(); });
  Script("CurrentIsAdditionalReservedWord", [] { return Parser().IsAdditionalReserveWord(); });
  Script("SetCurrentDrawColor", [](TFountainColor* colour) { Parser().drawColor = colour; });
  Script("GetCurrentBracket", [] { return static_cast<int32_t>(Parser().currentBracket); });
  Script("SetCurrentBracket", [](int32_t pair) { Parser().currentBracket = pair; });
  Script("GetCurrentDrawBracket", [] { return static_cast<int32_t>(Parser().currentDrawBracket); });
  Script("SetCurrentDrawBracket", [](int32_t pair) { Parser().currentDrawBracket = pair; });
  Script("GetParsingRegister", [](int32_t index) { return Parser().GetParsingRegister(index); });
  Script("SetParsingRegister", [](int32_t index, Text text) { Parser().SetParsingRegister(index, text); });
  Script("GetElementIndex", [] { return static_cast<int32_t>(Parser().elementIndex); });
  Script("SetElementIndex", [](int32_t index) { Parser().elementIndex = index; });
}

void AddPlaceFunctions() {
  Script("GetCurrentChar", [] { return *Parser().position; });
  Script("GetOffsetChar", [](int32_t offset) { return CharAt(Parser(), offset); });
  Script("GetCurrentPos", [] { return static_cast<int32_t>(Parser().position - Parser().buffer); });
  // No address but the same offset that GetCurrentPos gives, so SetCurrentPos takes it too.
  Script("GetCurrentPtr", [] { return static_cast<int32_t>(Parser().position - Parser().buffer); });
  Script("SetCurrentPos", [](int32_t place) {
    TFountainParser& parser = Parser();
    // The wanted place becomes an offset from the present one, so that Place keeps it within
    // bounds: from 10, a place of 4 means -6, and one behind the row stops at the row's end.
    parser.position = Place(parser, place - static_cast<int32_t>(parser.position - parser.buffer));
  });
  Script("SetCurrentPosEOL", [] {
    TFountainParser& parser = Parser();
    while (!EndsRow(*parser.position)) ++parser.position;
  });
  const auto move = [](int32_t count) { Parser().position = Place(Parser(), count); };
  Script("AddCurrentPos", move);
  // At the end of the row this stays put, so a script that loops on it has to look for the end
  // itself.
  Script("IncCurrentPos", [] { Parser().position = Place(Parser(), 1); });
  Script("DecCurrentPos", [] { Parser().position = Place(Parser(), -1); });
  Script("SearchPos", [](int32_t offset, Text text) { return SearchPos(offset, text); });
}

}  // namespace

// Only names are bound here. Each function asks for its fountain or parser when a script calls it,
// so neither has to exist yet.
void AddParserFunctions() {
  AddFountainFunctions();
  AddTables();
  AddUsualProcedures();
  AddTokenFunctions();
  AddPlaceFunctions();
}

}  // namespace vexlor
