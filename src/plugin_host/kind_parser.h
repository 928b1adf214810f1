#pragma once

#include <string>
#include <string_view>

#include "editor/fountain_parser.h"
#include "platform/known_by_number.h"

namespace vexlor {

class TVXFountain;

// What whoever supplies a kind of files can do in place of the editor's own procedures: the labels of a parser macro
// and the functions of a parser plug-in, in this order.
enum ParserStep {
  psNextToken,
  psTokenToDrawColor,
  psNormalToken,
  psStartToken,
  psDoubleQuotation,
  psSingleQuotation,
  psSymbol,
  psKana,
  psKanaSymbol,
  psDBKanji,
  psDB,
  psDBSymbol,
  psAnk,
  psInteger,
  psHex,
  psCommenter,
  psCr,
  psLF,
  psTab,
  psEof,
  psReservedWord,
  psInitMethodTable,
  psUrl,
  psMail,
  psBracket,
  psCount,
};

// The functions by which a row can leave more than an open bracket to the next, by the ends of their names. Whoever
// doesn't know them lets the editor pass over rows that are not on the screen.
constexpr std::string_view stateFunctions[] = {"SetParsingRegister", "SetElementIndex", "SetPrevToken",
                                               "SetCurrentBracket"};

// The parser of a file kind that comes from outside the program. Whoever supplies the kind can change which tokens
// hold tabs or run to the end of the row and what stands between tokens, and can hand texts on from row to row.
class TVXFountainParser : public TFountainParser, public KnownByNumber {
 public:
  explicit TVXFountainParser(TVXFountain* fountain);

  ByteSet includeTabTokens;
  ByteSet eolTokens;
  ByteSet blankChars;

  std::string_view rest;  // of the row, from where scripts and plug-ins have begun to look ahead

  // The parsing register: numbered texts that the next rows find as this one leaves them.
  std::string GetParsingRegister(int index) const;
  void SetParsingRegister(int index, std::string_view text);

  // Whether the current token is one of the words that the user has added.
  virtual bool IsAdditionalReserveWord();

  void NewData(const char* text, const TRowAttributeData& data) override {
    rest = {};
    TFountainParser::NewData(text, data);
  }
  std::uint8_t NextToken() override;
  void SkipBlanks() override;
  void LastTokenBracket(int row, const TRowAttributeStringList& list, TRowAttributeData& data) override;
  ByteSet IncludeTabToken() const override { return includeTabTokens; }
  ByteSet EolToken() const override { return eolTokens; }

  void InitMethodTable() override;
  void BracketProc() override {
    if (!Runs(psBracket)) TFountainParser::BracketProc();
  }
  void MailProc() override {
    if (!Runs(psMail)) TFountainParser::MailProc();
  }
  void UrlProc() override {
    if (!Runs(psUrl)) TFountainParser::UrlProc();
  }
  void ReserveWordProc() override {
    if (!Runs(psReservedWord)) TFountainParser::ReserveWordProc();
  }
  void EofProc() override {
    if (!Runs(psEof)) TFountainParser::EofProc();
  }
  void TabProc() override {
    if (!Runs(psTab)) TFountainParser::TabProc();
  }
  void LFProc() override {
    if (!Runs(psLF)) TFountainParser::LFProc();
  }
  void CrProc() override {
    if (!Runs(psCr)) TFountainParser::CrProc();
  }
  void CommenterProc() override {
    if (!Runs(psCommenter)) TFountainParser::CommenterProc();
  }
  void HexProc() override {
    if (!Runs(psHex)) TFountainParser::HexProc();
  }
  void IntegerProc() override {
    if (!Runs(psInteger)) TFountainParser::IntegerProc();
  }
  void AnkProc() override {
    if (!Runs(psAnk)) TFountainParser::AnkProc();
  }
  void DBSymbolProc() override {
    if (!Runs(psDBSymbol)) TFountainParser::DBSymbolProc();
  }
  void DBProc() override {
    if (!Runs(psDB)) TFountainParser::DBProc();
  }
  void DBKanjiProc() override {
    if (!Runs(psDBKanji)) TFountainParser::DBKanjiProc();
  }
  void KanaSymbolProc() override {
    if (!Runs(psKanaSymbol)) TFountainParser::KanaSymbolProc();
  }
  void KanaProc() override {
    if (!Runs(psKana)) TFountainParser::KanaProc();
  }
  void SymbolProc() override {
    if (!Runs(psSymbol)) TFountainParser::SymbolProc();
  }
  void SingleQuotationProc() override {
    if (!Runs(psSingleQuotation)) TFountainParser::SingleQuotationProc();
  }
  void DoubleQuotationProc() override {
    if (!Runs(psDoubleQuotation)) TFountainParser::DoubleQuotationProc();
  }
  void StartTokenProc() override {
    if (!Runs(psStartToken)) TFountainParser::StartTokenProc();
  }
  void NormalTokenProc() override {
    if (!Runs(psNormalToken)) TFountainParser::NormalTokenProc();
  }

 protected:
  // What the supplier has for the step, null when he leaves it to the editor.
  virtual void* Procedure(ParserStep step) const = 0;
  // Runs such a procedure; false when it fails, or has failed before.
  virtual bool RunProcedure(void* procedure) = 0;
  // The procedure scans tokens that begin with this byte, or goes on with those of this kind from the row before. With
  // a null one, or one that fails, the editor does it.
  void Bind(unsigned char first, void* procedure);
  void BindToken(std::uint8_t kind, void* procedure);

  TVXFountain& Kind() const;
  // Ends the token that a foreign procedure has scanned. A row goes on to its end, by at least one byte a token.
  std::uint8_t EndToken();

 private:
  // False when nothing has been done.
  bool Runs(void* procedure);
  bool Runs(ParserStep step) { return Runs(Procedure(step)); }
};

}  // namespace vexlor
