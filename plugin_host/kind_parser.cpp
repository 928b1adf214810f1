#include "plugin_host/kind_parser.h"

#include "documents/vx_fountain.h"
#include "platform/errors.h"

namespace vexlor {

namespace {

constexpr int kMaxRegisters = 1000;  // every row keeps them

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

std::uint8_t TVXFountainParser::NextToken() {
  TFountainParser::NextToken();
  return EndToken();
}

std::uint8_t TVXFountainParser::EndToken() {
  if (*tokenStart == 0 || *tokenStart == '\n' || *tokenStart == '\r') {
    currentToken = tokEof;
  } else {
    if (position <= tokenStart) position = tokenStart + 1;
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
