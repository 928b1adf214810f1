#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "editor/row_attributes.h"

namespace vexlor {

class TFountain;
class TFountainColor;
class TFountainParser;
class TRowAttributeStringList;

// Kinds of tokens. Plug-ins and macros see these numbers and may add their own.
enum TTokenKind : std::uint8_t {
  tokEof = 0,
  tokSymbol = 1,
  tokInteger = 3,
  tokFloat = 4,
  tokBracket = 6,
  tokComment = 7,
  tokReserve = 8,
  tokTab = 9,
  tokAnk = 11,
  tokDBSymbol = 12,
  tokDBDigits = 14,
  tokDBLatin = 15,
  tokDBHiragana = 16,
  tokDBKatakana = 17,
  tokDBKanji = 18,
  tokKanaSymbol = 19,
  tokKana = 20,
  tokUrl = 21,
  tokMail = 22,
  tokHex = 23,
  tokSingleQuotation = 24,
  tokDoubleQuotation = 25,
};

using ByteSet = std::bitset<256>;

// An entry of a parser's tables: scans one token. The data belongs to whoever made the entry.
struct TFountainParseProc {
  void (*run)(TFountainParser& parser, void* data) = nullptr;
  void* data = nullptr;
};

// Cuts the text of a row into tokens, starting from the state stored for the row, so that no earlier row is
// read. One table says by a token's first byte how to scan it, the other by its kind how to go on with a token
// that began in the row before. TFountain::CreateParser makes one ready for use; it serves one task.
//
// A scanner moves `position` behind the token and sets `currentToken`.
class TFountainParser {
 public:
  explicit TFountainParser(TFountain* fountain);
  TFountainParser(const TFountainParser&) = delete;
  TFountainParser& operator=(const TFountainParser&) = delete;
  virtual ~TFountainParser() = default;
  // Fills the tables; the second step of the construction.
  void Initialise();

  // Starts with a row. The text is read in place and ends with NUL.
  virtual void NewData(const char* text, const TRowAttributeData& data);
  // Reads the next token and returns its kind, 0 at the end of the row.
  virtual std::uint8_t NextToken();
  // The colour of the current token, null for the editor's own.
  virtual TFountainColor* TokenToFountainColor() = 0;

  int SourcePos() const { return static_cast<int>(tokenStart - buffer); }
  int TokenLength() const { return static_cast<int>(tokenEnd - tokenStart); }
  std::string_view TokenString() const { return {tokenStart, static_cast<std::size_t>(tokenEnd - tokenStart)}; }
  // Whether the word stands at the scan position, by the fountain's case rule; then moves behind it.
  bool IsKeyWord(std::string_view word);

  // Turns the state at the start of a row into the state at the start of the next one.
  virtual void LastTokenBracket(int row, const TRowAttributeStringList& list, TRowAttributeData& data);
  // Whether an open bracket pair is all that one logical line can hand on to the next. Then lines without a
  // bracket are passed over quickly, and none is read that can't matter.
  virtual bool OnlyBracketsCarry() const { return false; }
  // Whether a string that isn't closed goes on in the next line behind a backslash.
  virtual bool BackslashContinuesStrings() const { return false; }
  bool LinesAreIndependent() const { return brackets_.empty() && OnlyBracketsCarry(); }

  virtual void InitMethodTable();
  virtual void SkipBlanks();
  virtual bool IsReserveWord();
  virtual bool IsBracketProc();
  virtual void BracketProc();
  virtual bool IsMailProc();
  virtual void MailProc();
  virtual bool IsUrlProc();
  virtual void UrlProc();
  virtual void ReserveWordProc();
  virtual void EofProc();
  virtual void TabProc();
  virtual void LFProc();
  virtual void CrProc();
  virtual void CommenterProc();
  virtual void HexProc();
  virtual void IntegerProc();
  virtual void AnkProc();
  virtual void DBSymbolProc();
  virtual void DBProc();
  virtual void DBKanjiProc();
  virtual void KanaSymbolProc();
  virtual void KanaProc();
  virtual void SymbolProc();
  virtual void SingleQuotationProc();
  virtual void DoubleQuotationProc();
  virtual void StartTokenProc();
  virtual void NormalTokenProc();
  virtual bool WrappedTokenIsReserveWord(std::uint8_t& kind);
  // Kinds whose tokens may hold tabs, and kinds that end with the logical line.
  virtual ByteSet IncludeTabToken() const;
  virtual ByteSet EolToken() const;

  // The parser's state, which scanners, plug-ins and macros read and move.
  TFountain* fountain;
  const char* buffer = "";      // the row
  const char* position = "";    // where scanning goes on
  const char* tokenStart = "";  // the current token
  const char* tokenEnd = "";
  int currentBracket = kNoBracket;  // the pair open at the scan position
  int currentDrawBracket = -2;      // the pair that the current bracket token belongs to
  int elementIndex = 0;
  int wrappedBytes = 0;
  int remains = 0;
  std::uint8_t startToken = 0;  // kind of the token continued into the row, until it is read
  std::uint8_t currentToken = 0;
  std::uint8_t prevToken = 0;
  bool isStartToken = false;  // the current token began in the row before
  TRowAttribute rows = raCrlf;
  TRowAttribute prevRows = raCrlf;
  std::string dataStr;

  std::array<TFountainParseProc, 256> methodTable;       // by a token's first byte
  std::array<TFountainParseProc, 256> tokenMethodTable;  // by the kind of a continued token
  // What InitMethodTable puts there.
  static const TFountainParseProc& UsualMethod(unsigned char byte);
  static const TFountainParseProc& UsualTokenMethod(std::uint8_t kind);

 protected:
  bool AtRowEnd() const { return *position == 0 || *position == '\n' || *position == '\r'; }
  // Moves behind the text when it stands at the scan position.
  bool Skip(std::string_view text);
  void SkipCharacter();
  // Scans to the end of a string; a doubled quote is part of it.
  void ScanQuotation(char quote, std::uint8_t kind);
  void Run(const TFountainParseProc& proc) { proc.run(*this, proc.data); }

 private:
  struct Bracket {
    std::string left;
    std::string right;
  };
  bool HasEscapes(std::uint8_t kind) const;
  bool MayHoldBracket(std::string_view row) const;

  std::vector<Bracket> brackets_;
  ByteSet bracketStarts_;
  std::string joined_;                // a wrapped row with the next one
  const char* noMailUpTo_ = nullptr;  // no mail address begins before this place
};

// An operation of a parser as a table entry, overrides included: ParseProc<&TFountainParser::AnkProc>().
template <auto Method>
constexpr TFountainParseProc ParseProc() {
  return {[](TFountainParser& parser, void*) {
    [&parser]<class Parser>(void (Parser::*)()) { (static_cast<Parser&>(parser).*Method)(); }(Method);
  }};
}

}  // namespace vexlor
