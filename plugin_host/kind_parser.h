#pragma once

#include <string>
#include <string_view>

#include "editor/fountain_parser.h"

namespace vexlor {

class TVXFountain;

// The parser of a file kind that comes from outside the program. Whoever supplies the kind can change which tokens
// hold tabs or run to the end of the row and what stands between tokens, and can hand texts on from row to row.
class TVXFountainParser : public TFountainParser {
 public:
  explicit TVXFountainParser(TVXFountain* fountain);

  ByteSet includeTabTokens;
  ByteSet eolTokens;
  ByteSet blankChars;

  // The parsing register: numbered texts that the next rows find as this one leaves them.
  std::string GetParsingRegister(int index) const;
  void SetParsingRegister(int index, std::string_view text);

  // Whether the current token is one of the words that the user has added.
  virtual bool IsAdditionalReserveWord();

  std::uint8_t NextToken() override;
  void SkipBlanks() override;
  void LastTokenBracket(int row, const TRowAttributeStringList& list, TRowAttributeData& data) override;
  ByteSet IncludeTabToken() const override { return includeTabTokens; }
  ByteSet EolToken() const override { return eolTokens; }

 protected:
  TVXFountain& Kind() const;
  // Ends the token that a foreign procedure has scanned. A row goes on to its end, by at least one byte a token.
  std::uint8_t EndToken();
};

}  // namespace vexlor
