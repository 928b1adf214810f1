/*
 * Lets the supplier of a file kind replace single steps of the editor's parser. Each step first
 * tries the foreign procedure through Runs and falls back on the base class when there is none or
 * it fails. NextToken then passes every token through EndToken, which puts right where it ends.
 * Texts for later rows travel in dataStr, one line for each register.
 */
#include "plugin_host/kind_parser.h"

#include "documents/vx_fountain.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int kMaxRegisters = 1000;  // every row keeps them

// Bytes 1 to 32 without the tab. Zero stays out, as it ends the text.
ByteSet UsualBlanks() {
  ByteSet blanks;
  for (int byte = 1; byte <= 32; ++byte) blanks.set(byte);
  return blanks.reset('\t');
}

}  // namespace

TVXFountainParser::TVXFountainParser(TVXFountain* fountain)
    : TFountainParser(fountain),
      includeTabTokens(TFountainParser::IncludeTabToken()),
      eolTokens(TFountainParser::EolToken()),
      blankChars(UsualBlanks()) {}

TVXFountain& TVXFountainParser::Kind() const {
  return *static_cast<TVXFountain*>(fountain);
}

std::string TVXFountainParser::GetParsingRegister(int index) const {
  if (index < 0) return {};
  const std::vector<std::string> lines = SplitLines(dataStr);
  return index < static_cast<int>(lines.size()) ? lines[index] : std::string();
}

// Registers in between are filled with empty texts: setting number 2 to "x" in empty data gives
// two empty lines and then "x". Index 999 is the highest; from 1000 on it throws.
void TVXFountainParser::SetParsingRegister(int index, std::string_view text) {
  if (index < 0) return;
  if (index >= kMaxRegisters) throw Exception("SetParsingRegister: " + std::to_string(index));
  std::vector<std::string> lines = SplitLines(dataStr);
  if (static_cast<int>(lines.size()) <= index) lines.resize(index + 1);
  lines[index] = text;
  dataStr.clear();
  for (const std::string& line : lines) dataStr += line + "\r\n";
}

bool TVXFountainParser::IsAdditionalReserveWord() {
  return !isStartToken && currentToken != tokEof && currentToken != tokBracket && currentToken != tokComment &&
         Kind().IsAdditionalKeyword(TokenString());
}

bool TVXFountainParser::Runs(void* procedure) {
  if (!procedure) return false;
  const char* const before = position;
  currentToken = tokSymbol;  // unless the procedure says what it is
  if (RunProcedure(procedure)) return true;
  // The failed procedure may have moved on, and the editor's own must begin at the same byte.
  position = before;
  return false;
}

// The lambda captures nothing; the table hands it the procedure. The fallback can choose by the
// byte at position because Runs has put that back.
void TVXFountainParser::Bind(unsigned char first, void* procedure) {
  methodTable[first] = {[](TFountainParser& parser, void* procedure) {
                          auto& self = static_cast<TVXFountainParser&>(parser);
                          if (!self.Runs(procedure)) self.Run(UsualMethod(static_cast<unsigned char>(*self.position)));
                        },
                        procedure};
}

void TVXFountainParser::BindToken(std::uint8_t kind, void* procedure) {
  tokenMethodTable[kind] = {[](TFountainParser& parser, void* procedure) {
                              auto& self = static_cast<TVXFountainParser&>(parser);
                              if (!self.Runs(procedure)) self.Run(UsualTokenMethod(self.startToken));
                            },
                            procedure};
}

void TVXFountainParser::InitMethodTable() {
  // A table that the supplier leaves half empty works all the same.
  TFountainParser::InitMethodTable();
  Runs(psInitMethodTable);
}

std::uint8_t TVXFountainParser::NextToken() {
  SkipBlanks();
  position = tokenStart = tokenEnd;
  // Noted before startToken is cleared below, since IsAdditionalReserveWord asks for it later.
  isStartToken = startToken != 0;
  if (Runs(psNextToken)) {
    startToken = 0;
    wrappedBytes = 0;
  } else {
    TFountainParser::NextToken();
  }
  return EndToken();
}

// Takes at least one byte, so that a procedure that doesn't move can't hold up the row. An end
// inside a character moves to the next one: after 1 byte of a 3-byte character it becomes 3.
std::uint8_t TVXFountainParser::EndToken() {
  if (*tokenStart == 0 || *tokenStart == '\n' || *tokenStart == '\r') {
    currentToken = tokEof;
  } else {
    // A plug-in may have put the position anywhere, even into a character.
    const char* end = tokenStart + 1;
    while (end < position && *end != 0 && *end != '\n' && *end != '\r') ++end;
    const std::string_view text(tokenStart, end - tokenStart + strnlen(end, kLongestCharacter));
    while (end < text.end() && tokenStart + CharacterStart(text, end - tokenStart) != end) ++end;
    position = end;
    // Before the end of the row, tokEof would make the rest look finished.
    if (currentToken == tokEof) currentToken = tokSymbol;
  }
  tokenEnd = position;
  return currentToken;
}

void TVXFountainParser::SkipBlanks() {
  while (*tokenEnd && blankChars.test(static_cast<unsigned char>(*tokenEnd))) ++tokenEnd;
}

void TVXFountainParser::LastTokenBracket(int row, const TRowAttributeStringList& list, TRowAttributeData& data) {
  // Not every row needs to be read.
  dataStr = data.DataStr;
  TFountainParser::LastTokenBracket(row, list, data);
  data.DataStr = dataStr;
}

}  // namespace vexlor
