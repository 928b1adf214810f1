/*
 * Cuts a row of single-byte and double-byte text into tokens and works out what an unfinished
 * token means for the row below. After Initialise, a caller hands a row and the state carried into
 * it to NewData, then calls NextToken until it returns tokEof. Each call picks a scanner by the
 * carried token, the open bracket pair or the next byte; the scanner moves position and sets
 * currentToken. LastTokenBracket drives the same scanners to find the state that the next row
 * starts with.
 */
#include "editor/fountain_parser.h"

#include <algorithm>
#include <cstring>

#include "editor/fountain.h"
#include "editor/row_list.h"
#include "foundation/double_byte.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

bool IsDigit(char byte) {
  return byte >= '0' && byte <= '9';
}
bool IsHexDigit(char byte) {
  return IsDigit(byte) || (byte >= 'A' && byte <= 'F') || (byte >= 'a' && byte <= 'f');
}
bool IsWordByte(char byte) {
  return IsDigit(byte) || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') || byte == '_';
}
bool IsBetween(unsigned char byte, unsigned char first, unsigned char last) {
  return byte >= first && byte <= last;
}

bool IsMailChar(unsigned char byte) {
  static const CharSet set = StrToCharSet(MailChars);
  return set[byte];
}
bool IsUrlChar(unsigned char byte) {
  static const CharSet set = StrToCharSet(UrlChars);
  return set[byte];
}

// Symbols in the row of full-width digits, letters and hiragana.
bool IsSymbolAfter82(unsigned char trail) {
  // These are the gaps between the ranges that DBProc takes behind 0x82: digits 0x4F to 0x58,
  // Latin 0x60 to 0x79 and 0x81 to 0x9A, hiragana 0x9F to 0xF1. When one side changes, the other
  // has to follow.
  return IsBetween(trail, 0x40, 0x4E) || IsBetween(trail, 0x59, 0x5F) || IsBetween(trail, 0x7A, 0x80) ||
         IsBetween(trail, 0x9B, 0x9E) || trail >= 0xF2;
}

struct ParseTables {
  std::array<TFountainParseProc, 256> byByte;
  std::array<TFountainParseProc, 256> byKind;

  ParseTables() {
    using P = TFountainParser;
    auto fill = [](auto& table, int first, int last, TFountainParseProc proc) {
      std::fill(table.begin() + first, table.begin() + last + 1, proc);
    };
    // Everything starts as a symbol and later lines overwrite their ranges, so this one has to
    // come first. Punctuation, the other control bytes, 0x80, 0xA0 and 0xFD to 0xFF stay with
    // SymbolProc.
    fill(byByte, 0, 255, ParseProc<&P::SymbolProc>());
    byByte[0] = ParseProc<&P::EofProc>();
    byByte['\t'] = ParseProc<&P::TabProc>();
    byByte['\n'] = ParseProc<&P::LFProc>();
    byByte['\r'] = ParseProc<&P::CrProc>();
    fill(byByte, '0', '9', ParseProc<&P::IntegerProc>());
    fill(byByte, 'A', 'Z', ParseProc<&P::AnkProc>());
    fill(byByte, 'a', 'z', ParseProc<&P::AnkProc>());
    byByte['_'] = ParseProc<&P::AnkProc>();
    byByte[0x81] = ParseProc<&P::DBSymbolProc>();
    // Digits, letters and kana share these two lead bytes with symbols, so DBProc has to decide by
    // the second byte.
    fill(byByte, 0x82, 0x83, ParseProc<&P::DBProc>());
    fill(byByte, 0x84, 0x87, ParseProc<&P::DBSymbolProc>());
    fill(byByte, 0x88, 0x9F, ParseProc<&P::DBKanjiProc>());
    fill(byByte, 0xA1, 0xA5, ParseProc<&P::KanaSymbolProc>());
    fill(byByte, 0xA6, 0xDF, ParseProc<&P::KanaProc>());
    fill(byByte, 0xE0, 0xFC, ParseProc<&P::DBKanjiProc>());

    // This table carries on a token that the row before began. Its fills take in whatever lies
    // between two kinds in their enumeration, so a kind added there gets the same scanner.
    fill(byKind, 0, 255, ParseProc<&P::SymbolProc>());
    fill(byKind, tokInteger, tokFloat, ParseProc<&P::IntegerProc>());
    byKind[tokBracket] = ParseProc<&P::BracketProc>();
    byKind[tokComment] = ParseProc<&P::CommenterProc>();
    byKind[tokReserve] = ParseProc<&P::ReserveWordProc>();
    byKind[tokAnk] = ParseProc<&P::AnkProc>();
    byKind[tokDBSymbol] = ParseProc<&P::DBSymbolProc>();
    fill(byKind, tokDBDigits, tokDBKatakana, ParseProc<&P::DBProc>());
    byKind[tokDBKanji] = ParseProc<&P::DBKanjiProc>();
    byKind[tokKanaSymbol] = ParseProc<&P::KanaSymbolProc>();
    byKind[tokKana] = ParseProc<&P::KanaProc>();
    byKind[tokUrl] = ParseProc<&P::UrlProc>();
    byKind[tokMail] = ParseProc<&P::MailProc>();
    byKind[tokHex] = ParseProc<&P::HexProc>();
    byKind[tokSingleQuotation] = ParseProc<&P::SingleQuotationProc>();
    byKind[tokDoubleQuotation] = ParseProc<&P::DoubleQuotationProc>();
  }
};

}  // namespace

TFountainParser::TFountainParser(TFountain* fountain) : fountain(fountain) {
  if (!fountain) throw Exception("TFountainParser.Create need instance of TFountain");
}

void TFountainParser::Initialise() {
  // Pairs with an empty left text are stored too, since currentBracket is an index that has to
  // mean the same pair here and in the fountain's collection. A second call would append them all
  // again.
  for (int i = 0; i < fountain->Brackets->Count(); ++i) {
    TFountainBracketItem* item = fountain->Brackets->GetBracketItem(i);
    brackets_.push_back({item->LeftBracket, item->RightBracket});
    if (!brackets_.back().left.empty()) bracketStarts_.set(static_cast<unsigned char>(brackets_.back().left[0]));
  }
  InitMethodTable();
}

static const ParseTables& UsualTables() {
  static const ParseTables tables;
  return tables;
}

void TFountainParser::InitMethodTable() {
  methodTable = UsualTables().byByte;
  tokenMethodTable = UsualTables().byKind;
}

const TFountainParseProc& TFountainParser::UsualMethod(unsigned char byte) {
  return UsualTables().byByte[byte];
}

const TFountainParseProc& TFountainParser::UsualTokenMethod(std::uint8_t kind) {
  return UsualTables().byKind[kind];
}

// Keeps pointers into the text, which has to end with a 0 and stay alive and unchanged until the
// last NextToken.
void TFountainParser::NewData(const char* text, const TRowAttributeData& data) {
  buffer = position = tokenStart = tokenEnd = text;
  currentDrawBracket = -2;
  rows = data.Rows;
  prevRows = data.PrevRows;
  currentBracket = data.Brackets;
  elementIndex = data.Elements;
  wrappedBytes = data.WrappedBytes;
  remains = data.Remains;
  startToken = data.Tokens;
  prevToken = data.PrevTokens;
  dataStr = data.DataStr;
  noMailUpTo_ = nullptr;
}

std::uint8_t TFountainParser::NextToken() {
  SkipBlanks();
  position = tokenStart = tokenEnd;
  // Noted before StartTokenProc clears startToken, because IsReserveWord and the quotation
  // scanners ask for it later.
  isStartToken = startToken != 0;
  if (AtRowEnd()) {
    currentToken = tokEof;
  } else {
    // What the row before left behind comes first, then an open pair, and only then what the byte
    // itself suggests. Otherwise the inside of a block comment would be read as words.
    if (startToken != 0) {
      StartTokenProc();
    } else if (currentBracket >= 0) {
      BracketProc();
    } else {
      NormalTokenProc();
    }
    // A byte that no scanner takes, such as half a double-byte character, is a token of its own.
    if (position == tokenStart && currentToken != tokEof) ++position;
  }
  tokenEnd = position;
  return currentToken;
}

// Moves only on a full match, so callers can try several texts from the same place. An empty text
// matches everywhere; the bracket methods rule it out beforehand.
bool TFountainParser::Skip(std::string_view text) {
  if (std::strncmp(position, text.data(), text.size()) != 0) return false;
  position += text.size();
  return true;
}

void TFountainParser::SkipCharacter() {
  // A second byte may look like ASCII: 0x83 0x7D ends with the code of "}", which would close a
  // pair in braces if bytes were passed one by one.
  position += IsLeadByte(position[0]) && IsTrailByte(position[1]) ? 2 : 1;
}

bool TFountainParser::IsKeyWord(std::string_view word) {
  if (word.empty()) return false;
  bool exact = fountain->MatchCase;
  for (std::size_t i = 0; i < word.size(); ++i) {
    if (exact ? position[i] != word[i] : UpperAscii(position[i]) != UpperAscii(word[i])) return false;
    if (position[i] == 0) return false;
  }
  // Whole words only: "end" is refused in "ending", where "i" follows, and taken in "end;", where
  // position moves on by 3.
  if (IsWordByte(position[word.size()])) return false;
  position += word.size();
  return true;
}

// Tab is left out since TabProc makes a token of it, and 0 ends the loop.
void TFountainParser::SkipBlanks() {
  while ((*tokenEnd >= 1 && *tokenEnd <= 8) || (*tokenEnd >= 10 && *tokenEnd <= 32)) ++tokenEnd;
}

bool TFountainParser::IsReserveWord() {
  // A token carried over from the row before is only the rest of a word, which could match a
  // reserved one by chance.
  return !isStartToken && currentToken != tokEof && currentToken != tokBracket && currentToken != tokComment &&
         fountain->HasReserveWord(TokenString());
}

bool TFountainParser::IsBracketProc() {
  // Texts are compared only where the byte can begin a pair. The first match in collection order
  // wins: with "(" listed before "(*", the second is never found.
  if (!bracketStarts_.test(static_cast<unsigned char>(*position))) return false;
  for (std::size_t i = 0; i < brackets_.size(); ++i) {
    if (!brackets_[i].left.empty() && Skip(brackets_[i].left)) {
      currentBracket = static_cast<int>(i);
      return true;
    }
  }
  return false;
}

void TFountainParser::BracketProc() {
  currentToken = tokEof;
  if (currentBracket < 0 || currentBracket >= static_cast<int>(brackets_.size())) return;
  const std::string& right = brackets_[currentBracket].right;
  currentToken = tokBracket;
  currentDrawBracket = currentBracket;
  if (right.empty()) {  // such a pair ends with the row
    while (!AtRowEnd()) ++position;
    currentBracket = kNoBracket;
    return;
  }
  // If the closing text isn't in this row, currentBracket stays set, and LastTokenBracket can pass
  // the open pair on.
  while (!AtRowEnd()) {
    if (*position == right[0] && Skip(right)) {
      currentBracket = kNoBracket;
      return;
    }
    SkipCharacter();
  }
}

bool TFountainParser::IsMailProc() {
  if (position < noMailUpTo_ || AtRowEnd() || *position == '@' || !IsMailChar(*position)) return false;
  bool at = false;
  const char* end = position + 1;
  for (; IsMailChar(*end); ++end) {
    if (*end == '@') {
      at = true;
    } else if (at && *end == '.') {
      position = end + 1;
      return true;
    }
  }
  // No later start within this run can succeed either, so positions before its end are turned away
  // without another scan.
  noMailUpTo_ = end;
  return false;
}

void TFountainParser::MailProc() {
  currentToken = tokMail;
  while (IsMailChar(*position)) ++position;
}

bool TFountainParser::IsUrlProc() {
  switch (*position) {
    case 'f':
      return Skip("ftp:");
    case 'h':
      return Skip("http:") || Skip("https:");
    case 'w':
      return Skip("www.");
    default:
      return false;
  }
}

void TFountainParser::UrlProc() {
  currentToken = tokUrl;
  while (IsUrlChar(*position)) ++position;
}

void TFountainParser::ReserveWordProc() {
  // The scanner for the first byte finds the end; the kind it sets is replaced afterwards, so the
  // order matters.
  Run(methodTable[static_cast<unsigned char>(*position)]);
  currentToken = tokReserve;
}

void TFountainParser::EofProc() {
  currentToken = tokEof;
}

void TFountainParser::TabProc() {
  currentToken = tokTab;
  ++position;
}

void TFountainParser::LFProc() {
  currentToken = tokEof;
  ++position;
}

void TFountainParser::CrProc() {
  currentToken = tokEof;
  ++position;
  if (*position == '\n') ++position;
}

void TFountainParser::CommenterProc() {
  currentToken = tokComment;
  while (!AtRowEnd()) ++position;
}

void TFountainParser::HexProc() {
  currentToken = tokHex;
  while (IsHexDigit(*position)) ++position;
}

void TFountainParser::IntegerProc() {
  currentToken = tokInteger;
  auto digits = [this] {
    while (IsDigit(*position)) ++position;
  };
  auto exponent = [this, digits] {
    if (*position != 'E' && *position != 'e') return;
    currentToken = tokFloat;
    ++position;
    if (*position == '+' || *position == '-') ++position;
    digits();
  };
  digits();
  if (*position == '.') {
    currentToken = tokFloat;
    // The dot belongs to the number only before a digit or an exponent: "12.5e3" is one token,
    // while "1..9" stops behind the 1.
    char behind = position[1];
    if (!IsDigit(behind) && behind != 'E' && behind != 'e') return;
    ++position;
    digits();
  }
  exponent();
}

void TFountainParser::AnkProc() {
  currentToken = tokAnk;
  while (IsWordByte(*position)) ++position;
}

void TFountainParser::DBSymbolProc() {
  currentToken = tokDBSymbol;
  unsigned char lead = position[0];
  unsigned char trail = position[1];
  bool symbol = lead == 0x81 || IsBetween(lead, 0x84, 0x87) || (lead == 0x83 && IsBetween(trail, 0x97, 0xF0)) ||
                (lead == 0x82 && IsSymbolAfter82(trail));
  // Half a character leaves position where it was; NextToken then takes that byte alone.
  if (symbol && IsTrailByte(trail)) position += 2;
}

void TFountainParser::DBProc() {
  auto scan = [this](std::uint8_t kind, auto isPart) {
    currentToken = kind;
    // Behind the end of the row is nothing to look at.
    while (position[0] && isPart(static_cast<unsigned char>(position[0]), static_cast<unsigned char>(position[1])))
      position += 2;
  };
  // "ー" and "－" belong to words in kana.
  auto isLong = [](unsigned char lead, unsigned char trail) {
    return lead == 0x81 && (trail == 0x5B || trail == 0x7C);
  };
  unsigned char lead = position[0];
  unsigned char trail = position[1];
  if (lead == 0x82 && IsBetween(trail, 0x4F, 0x58)) {
    scan(tokDBDigits, [](unsigned char lead, unsigned char trail) {
      // The full-width comma and full stop, 0x81 0x43 and 0x81 0x44, continue a number but don't
      // begin one, since the table sends 0x81 to DBSymbolProc.
      return (lead == 0x82 && IsBetween(trail, 0x4F, 0x58)) || (lead == 0x81 && IsBetween(trail, 0x43, 0x44));
    });
  } else if (lead == 0x82 && (IsBetween(trail, 0x60, 0x79) || IsBetween(trail, 0x81, 0x9A))) {
    scan(tokDBLatin, [](unsigned char lead, unsigned char trail) {
      return lead == 0x82 && (IsBetween(trail, 0x60, 0x79) || IsBetween(trail, 0x81, 0x9A));
    });
  } else if (lead == 0x82 && IsBetween(trail, 0x9F, 0xF1)) {
    scan(tokDBHiragana, [&](unsigned char lead, unsigned char trail) {
      return (lead == 0x82 && IsBetween(trail, 0x9F, 0xF1)) || isLong(lead, trail);
    });
  } else if (lead == 0x83 && IsBetween(trail, 0x40, 0x96) && IsTrailByte(trail)) {
    // IsTrailByte is asked as well because 0x7F lies between 0x40 and 0x96 but is no second byte.
    scan(tokDBKatakana, [&](unsigned char lead, unsigned char trail) {
      return (lead == 0x83 && IsBetween(trail, 0x40, 0x96) && IsTrailByte(trail)) || isLong(lead, trail);
    });
  } else if ((lead == 0x82 && IsSymbolAfter82(trail)) || (lead == 0x83 && IsBetween(trail, 0x97, 0xF0))) {
    DBSymbolProc();
  } else {
    currentToken = tokDBSymbol;
    ++position;
  }
}

void TFountainParser::DBKanjiProc() {
  currentToken = tokDBKanji;
  while (IsBetween(*position, 0x88, 0x9F) || IsBetween(*position, 0xE0, 0xFC)) SkipCharacter();
}

void TFountainParser::KanaSymbolProc() {
  currentToken = tokKanaSymbol;
  ++position;
}

void TFountainParser::KanaProc() {
  currentToken = tokKana;
  while (IsBetween(*position, 0xA6, 0xDF)) ++position;
}

void TFountainParser::SymbolProc() {
  currentToken = tokSymbol;
  if (!AtRowEnd()) ++position;
}

void TFountainParser::ScanQuotation(char quote, std::uint8_t kind) {
  currentToken = kind;
  while (!AtRowEnd()) {
    // A doubled quote is part of the string: 'it''s' is one token, as the first inner quote is
    // followed by another and both are passed. A single one ends it, with position right behind.
    if (*position != quote) {
      SkipCharacter();
    } else if (*++position != quote) {
      return;
    } else {
      ++position;
    }
  }
}

void TFountainParser::SingleQuotationProc() {
  // The rest of a string from the row before has no opening quote to pass.
  if (!isStartToken) ++position;
  ScanQuotation('\'', tokSingleQuotation);
}

void TFountainParser::DoubleQuotationProc() {
  if (!isStartToken) ++position;
  ScanQuotation('"', tokDoubleQuotation);
}

void TFountainParser::StartTokenProc() {
  // The count tells how many bytes from the start of the buffer still belong to the token, for a
  // rest that can't be judged by itself. Without it the scanner for the kind finds the end.
  if (wrappedBytes > 0) {
    currentToken = startToken;
    // Blanks that the rest begins with are passed over already.
    const char* const end = buffer + wrappedBytes;
    while (position < end && !AtRowEnd()) ++position;
    if (startToken == tokBracket) {
      currentDrawBracket = currentBracket;
      currentBracket = kNoBracket;
    }
  } else {
    Run(tokenMethodTable[startToken]);
  }
  startToken = 0;
  wrappedBytes = 0;
  if (position > tokenStart) return;
  isStartToken = false;  // only blanks were left of it
  NormalTokenProc();
}

void TFountainParser::NormalTokenProc() {
  if (currentBracket == kNoBracket && IsBracketProc()) {
    BracketProc();
  } else {
    Run(methodTable[static_cast<unsigned char>(*position)]);
  }
}

bool TFountainParser::WrappedTokenIsReserveWord(std::uint8_t& kind) {
  if (!IsReserveWord()) return false;
  kind = tokReserve;
  return true;
}

ByteSet TFountainParser::IncludeTabToken() const {
  return ByteSet().set(tokComment).set(tokSingleQuotation).set(tokDoubleQuotation);
}

ByteSet TFountainParser::EolToken() const {
  return ByteSet().set(tokComment);
}

bool TFountainParser::HasEscapes(std::uint8_t kind) const {
  return (kind == tokSingleQuotation || kind == tokDoubleQuotation) && BackslashContinuesStrings();
}

bool TFountainParser::MayHoldBracket(std::string_view row) const {
  // Pairs without a closing text are left out, as BracketProc ends them with the row. A match may
  // lie within a string, so it only calls for a parse.
  return std::any_of(brackets_.begin(), brackets_.end(), [row](const Bracket& bracket) {
    return !bracket.left.empty() && !bracket.right.empty() && row.find(bracket.left) != std::string_view::npos;
  });
}

// Turns data from the state at the start of this row into that of the next, so rows have to be
// worked through in order. A wrapped row is one whose line goes on in the row below.
void TFountainParser::LastTokenBracket(int row, const TRowAttributeStringList& list, TRowAttributeData& data) {
  bool wrapped = data.Rows == raWrapped;
  // The whole row lies in such a token and needs no parse: the token goes on if the line does, and
  // ends with it otherwise.
  if (data.Tokens != 0 && EolToken().test(data.Tokens)) {
    if (!wrapped) data.Tokens = 0;
    data.WrappedBytes = 0;
    return;
  }
  std::string_view text = list.Get(row);
  const bool backslash = !wrapped && BackslashContinuesStrings() && !EndingBackslashes(text).empty();
  if (!wrapped && !backslash && data.Brackets == kNoBracket && OnlyBracketsCarry() && !MayHoldBracket(text)) {
    data.Tokens = 0;
    data.WrappedBytes = 0;
    return;
  }
  std::size_t length = text.size();
  const char* start = text.data();
  bool nextIsWrapped = false;
  if (wrapped && row + 1 < list.GetCount()) {
    // A token cut by the wrap shows its kind and end only when both rows are seen together. The
    // offset length marks the seam.
    joined_.assign(text);
    joined_ += list.Get(row + 1);
    start = joined_.c_str();
    nextIsWrapped = list.GetRows(row + 1) == raWrapped;
    if (row > 0 && HasEscapes(data.Tokens) && data.WrappedBytes >= static_cast<int>(length)) {
      // The string may go on behind this row. What the row before ends with tells how it is read.
      const std::string_view before = EndingBackslashes(list.Get(row - 1));
      joined_.insert(0, before);
      start = joined_.c_str();
      // The seam moves by the bytes put in front.
      length += before.size();
      data.WrappedBytes = 0;
    }
  } else if (start[length] != 0) {
    // The scanners need a 0 behind the text, so a row that is followed by something else is
    // copied.
    joined_.assign(text);
    start = joined_.c_str();
  }

  NewData(start, data);
  SkipBlanks();
  // Blanks are no token: what is open before a row of them is open behind it.
  if (wrapped && data.WrappedBytes == 0 && tokenEnd >= start + length) return;
  int pair = currentBracket;
  // A pair without a closing text ends with the line, also where word wrap has left only blanks of that. Only a parser
  // of a script's own carries one on to the next line.
  if (!wrapped && data.PrevRows == raWrapped && pair >= 0 && pair < static_cast<int>(brackets_.size()) &&
      brackets_[pair].right.empty())
    data.Brackets = kNoBracket;
  bool crosses = false;
  std::uint8_t last = tokEof;
  while (!crosses && NextToken() != tokEof) {
    data.Brackets = currentBracket;
    last = currentToken;
    // Once the pair closes, currentBracket no longer names it, but the code for a crossing token
    // needs it.
    if (currentToken == tokBracket) pair = currentDrawBracket;
    crosses = tokenEnd > start + length;
    // A token that begins behind the row is the next row's.
    if (crosses && tokenStart >= start + length) break;
    data.Elements = elementIndex;
    data.PrevTokens = prevToken;
  }
  data.WrappedBytes = 0;
  data.Tokens = 0;
  if (!crosses) {
    // A string that reaches a backslash at the end of the line goes on in the next line.
    if (backslash && (last == tokSingleQuotation || last == tokDoubleQuotation)) data.Tokens = last;
    data.Elements = elementIndex;
    data.PrevTokens = prevToken;
    return;
  }
  if (tokenStart >= start + length) {
    // The token read last belongs to the next row and may have opened a pair there, which the loop
    // has noted already. That row will find it itself.
    data.Brackets = kNoBracket;
    return;
  }
  // With "int co" wrapped before "unt = 1", length is 6 and "count" ends at 9, so 3 bytes lie in
  // the next row.
  int inNextRow = static_cast<int>(tokenEnd - start - length);
  if (currentToken == tokBracket) {
    data.Brackets = pair;
    bool closed = currentBracket == kNoBracket;
    if (closed && inNextRow < static_cast<int>(brackets_[pair].right.size())) {
      data.Tokens = tokBracket;
      data.WrappedBytes = inNextRow;
    }
    return;
  }
  data.Tokens = currentToken;
  // Looked up while the word is still whole; the next row sees only its rest.
  WrappedTokenIsReserveWord(data.Tokens);
  // The token fills the next row, which is wrapped itself, so its end may lie further down and a
  // count could be too short.
  const bool goesOn = nextIsWrapped && *tokenEnd == 0;
  // Behind a backslash, or within a regular expression, the rest alone doesn't tell where a string ends.
  if (HasEscapes(data.Tokens) || (!goesOn && !IncludeTabToken().test(data.Tokens))) data.WrappedBytes = inNextRow;
}

}  // namespace vexlor
