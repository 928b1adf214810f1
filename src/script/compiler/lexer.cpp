#include "script/compiler/lexer.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <unordered_map>

#include "platform/text.h"
#include "script/compiler/grammar.h"

namespace vexlor::SessionInterpreter {
namespace {

const std::unordered_map<std::string_view, int> kKeywords = {
    {"nil", T_NIL},
    {"unit", T_UNIT},
    {"uses", T_USES},
    {"friends", T_FRIENDS},
    {"dim", T_DIM},
    {"const", T_CONST},
    {"enum", T_ENUM},
    {"dllimport", T_DLLIMPORT},
    {"cdecl", T_CDECL},
    {"stdcall", T_STDCALL},
    {"pascal", T_PASCAL},
    {"reserved", T_RESERVED},
    {"function", T_FUNCTION},
    {"usage", T_USAGE},
    {"operator", T_OPERATOR},
    {"virtual", T_VIRTUAL},
    {"fundef", T_FUNDEF},
    {"property", T_PROPERTY},
    {"assert", T_ASSERT},
    {"if", T_IF},
    {"else", T_ELSE},
    {"while", T_WHILE},
    {"do", T_DO},
    {"for", T_FOR},
    {"foreach", T_FOREACH},
    {"foreach_reverse", T_FOREACH_REVERSE},
    {"continue", T_CONTINUE},
    {"break", T_BREAK},
    {"goto", T_GOTO},
    {"gosub", T_GOSUB},
    {"return", T_RETURN},
    {"exit", T_EXIT},
    {"switch", T_SWITCH},
    {"case", T_CASE},
    {"default", T_DEFAULT},
    {"countof", T_COUNTOF},
    {"insto", T_INSTO},
    {"delfrom", T_DELFROM},
    {"pushto", T_PUSHTO},
    {"popfrom", T_POPFROM},
    {"catto", T_CATTO},
    {"cpto", T_CPTO},
    {"mvto", T_MVTO},
    {"mvcatto", T_MVCATTO},
    {"incref", T_INCREF},
    {"decref", T_DECREF},
    {"funidof", T_FUNIDOF},
    {"as", T_AS},
    {"is", T_IS},
    {"dupfrom", T_DUPFROM},
    {"int", T_INT},
    {"flt", T_FLT},
    {"chr", T_CHR},
    {"str", T_STR},
    {"use", T_USE},
    {"fun", T_FUN},
    {"inherited", T_INHERITED},
};

// The longest comes first.
constexpr struct {
  std::string_view text;
  int token;
} kOperators[] = {
    {"<<=", T_LEFT_SET},  {">>=", T_RIGHT_SET},    {"+=", T_ADD_SET},   {"-=", T_SUBTRACT_SET}, {"*=", T_MULTIPLY_SET},
    {"/=", T_DIVIDE_SET}, {"%=", T_REMAINDER_SET}, {"&=", T_AND_SET},   {"^=", T_XOR_SET},      {"|=", T_OR_SET},
    {"??", T_OR_NIL},     {"||", T_OR_ELSE},       {"&&", T_AND_THEN},  {"==", T_EQUAL},        {"!=", T_NOT_EQUAL},
    {">=", T_AT_LEAST},   {"<=", T_AT_MOST},       {"..", T_RANGE},     {"<<", T_LEFT},         {">>", T_RIGHT},
    {"!!", T_TRUTH},      {"--", T_DECREMENT},     {"++", T_INCREMENT},
};

constexpr std::string_view kSingleOperators = ";,=?:|^&><+-*/%~!.(){}[]@";

bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}
bool IsOctalDigit(char c) {
  return c >= '0' && c <= '7';
}
bool IsLetter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

int HexDigit(char c) {
  if (IsDigit(c)) return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

template <typename Is>
size_t RunLength(std::string_view text, size_t from, Is is) {
  size_t end = from;
  while (end < text.size() && is(text[end])) ++end;
  return end - from;
}

// The length of the integer that `text` begins with.
size_t IntegerLength(std::string_view text) {
  if (text[0] != '0') return RunLength(text, 0, IsDigit);
  if (text.size() > 2 && (text[1] == 'x' || text[1] == 'X')) {
    if (size_t digits = RunLength(text, 2, [](char c) { return HexDigit(c) >= 0; })) return 2 + digits;
  }
  if (text.size() > 2 && (text[1] == 'b' || text[1] == 'B')) {
    if (size_t digits = RunLength(text, 2, [](char c) { return c == '0' || c == '1'; })) return 2 + digits;
  }
  return 1 + RunLength(text, 1, IsOctalDigit);
}

// The length of the float that `text` begins with, 0 when it is none. There must be a digit beside the point, so that
// "object.E+1" is a member.
size_t FloatLength(std::string_view text) {
  size_t whole = RunLength(text, 0, IsDigit);
  if (whole == text.size() || text[whole] != '.') return 0;
  size_t end = whole + 1;
  size_t fraction = RunLength(text, end, IsDigit);
  if (whole + fraction == 0) return 0;
  end += fraction;
  if (end + 2 < text.size() && (text[end] == 'e' || text[end] == 'E') &&
      (text[end + 1] == '+' || text[end + 1] == '-')) {
    if (size_t exponent = RunLength(text, end + 2, IsDigit)) end += 2 + exponent;
  }
  return end;
}

float ParseFloat(std::string_view text) {
  double value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error == std::errc::result_out_of_range)
    value = text.find('-') == text.npos ? std::numeric_limits<float>::infinity() : 0;
  return static_cast<float>(value);
}

}  // namespace

size_t RawTextOpener(std::string_view text, size_t place) {
  if (text.substr(place, 2) != "R\"") return 0;
  const size_t end = text.find_first_of("\n\"()", place + 2);
  return end != text.npos && text[end] == '(' ? end + 1 - place : 0;
}

std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (size_t i = 0, length; i < text.size(); i += length) {
    length = CharacterLength(text, i);
    constexpr std::string_view kSpecial = "\"\\\t\n\r", kNames = "\"\\tnr";
    const size_t special = length == 1 ? kSpecial.find(text[i]) : kSpecial.npos;
    if (special == kSpecial.npos)
      quoted += text.substr(i, length);
    else
      (quoted += '\\') += kNames[special];
    // Half a character would take the backslash behind it along: the text goes on in new quotes.
    if (length == 1 && IsLeadByte(text[i])) quoted += "\"\"";
  }
  return quoted + "\"";
}

bool Lexer::More() {
  constexpr size_t kPart = 16384;
  if (place_ < text_.size()) return true;
  if (next_ >= lines_.size()) return false;
  text_.clear();
  place_ = 0;
  while (next_ < lines_.size() && text_.size() < kPart) text_.append(lines_[next_++]) += '\n';
  return true;
}

int Lexer::Next(SCRIPT_STYPE& value) {
  while (More()) {
    char c = text_[place_];
    if (c == '\n') {
      ++line_;
      ++place_;
    } else if (c == ' ' || c == '\t') {
      ++place_;
    } else if (IsLetter(c)) {
      if (RawTextOpener(text_, place_)) return StringToken(value);
      return Word(value);
    } else if (IsDigit(c) || (c == '.' && IsDigit(At(place_ + 1)))) {
      if (int token = Number(value)) return token;
    } else if (c == '"') {
      return StringToken(value);
    } else if (c == '\'') {
      std::string text;
      ++place_;
      if (!Literal('\'', text)) return 0;
      value.number = text.empty() ? 0 : static_cast<unsigned char>(text[0]);
      return T_CHAR;
    } else if (c == '/' && At(place_ + 1) == '/') {
      place_ = text_.find('\n', place_);
    } else if (c == '/' && At(place_ + 1) == '*') {
      if (!SkipBlockComment()) return 0;
    } else if (int token = Operator()) {
      return token;
    } else {
      size_t length = CharacterLength(text_, place_);
      listener_.LexicalError(FromUnicode(u"不正な文字 '") + text_.substr(place_, length) + "'");
      place_ += length;
    }
  }
  return 0;
}

int Lexer::Operator() {
  std::string_view rest = std::string_view(text_).substr(place_, 3);
  for (const auto& [text, token] : kOperators) {
    if (!rest.starts_with(text)) continue;
    bool typeArguments = !brackets_.empty() && brackets_.back() >= 0;
    if (typeArguments && (token == T_LEFT || token == T_RIGHT)) break;
    place_ += text.size();
    return token;
  }
  char c = rest[0];
  if (kSingleOperators.find(c) == kSingleOperators.npos) return 0;
  ++place_;
  if (c == ';') brackets_.clear();
  if (brackets_.empty()) return c;
  int& top = brackets_.back();
  switch (c) {
    case '<':
      if (top >= 0) ++top;
      break;
    case '>':
      if (top >= 0 && --top <= 0) brackets_.pop_back();
      break;
    case '(':
      if (top < 0)
        --top;
      else
        brackets_.push_back(-1);
      break;
    case ')':
      if (top < 0 && ++top == 0) brackets_.pop_back();
      break;
  }
  return c;
}

int Lexer::Word(SCRIPT_STYPE& value) {
  size_t length = RunLength(text_, place_, [](char c) { return IsLetter(c) || IsDigit(c); });
  std::string_view word = std::string_view(text_).substr(place_, length);
  place_ += length;
  if (auto keyword = kKeywords.find(word); keyword != kKeywords.end()) {
    if (keyword->second == T_USE) brackets_.push_back(0);
    return keyword->second;
  }
  value.name = listener_.InternName(word);
  return T_IDENT;
}

// 0 for what only looks like a number.
int Lexer::Number(SCRIPT_STYPE& value) {
  std::string_view rest = std::string_view(text_).substr(place_);
  size_t integer = IsDigit(rest[0]) ? IntegerLength(rest) : 0;
  size_t real = FloatLength(rest);
  size_t word = RunLength(rest, 0, [](char c) { return IsLetter(c) || IsDigit(c); });
  size_t length = std::max({integer, real, word});
  std::string_view number = rest.substr(0, length);
  place_ += length;
  if (length == integer && Integer(number, value)) return T_INTEGER;
  if (length == real) {
    value.real = ParseFloat(number);
    return T_FLOAT;
  }
  listener_.LexicalError(std::string(number) + FromUnicode(u" は、数値として扱えない。"));
  return 0;
}

// False for a decimal number that has no 32 bits; of the others the low 32 bits count.
bool Lexer::Integer(std::string_view digits, SCRIPT_STYPE& value) const {
  uint64_t number = 0;
  if (digits[0] != '0') {
    for (char digit : digits) {
      number = number * 10 + (digit - '0');
      if (number > std::numeric_limits<uint32_t>::max()) return false;
    }
  } else {
    char base = digits.size() > 1 ? digits[1] : '\0';
    int bits = base == 'x' || base == 'X' ? 4 : base == 'b' || base == 'B' ? 1 : 3;
    for (char digit : digits.substr(bits == 3 ? 1 : 2)) number = number << bits | HexDigit(digit);
  }
  value.number = static_cast<int32_t>(static_cast<uint32_t>(number));
  return true;
}

// Reads up to the closing quote; false when the text ends before it.
// It may end in the next line, but not behind that.
bool Lexer::Literal(char quote, std::string& text) {
  bool told = textsEndWithLine;
  while (More()) {
    char c = text_[place_];
    size_t length = CharacterLength(text_, place_);
    if (c == quote) {
      ++place_;
      return true;
    }
    if (c == '\\') {
      ++place_;
      Escape(text);
    } else if (c == '\n') {
      if (std::exchange(told, true)) return true;
      listener_.LexicalError(FromUnicode(u"文字列が閉じられずに改行されている。"));
      ++line_;
      ++place_;
    } else {
      text.append(text_, place_, length);
      place_ += length;
    }
  }
  return false;
}

// Reads what follows a backslash.
void Lexer::Escape(std::string& text) {
  char c = text_[place_++];
  constexpr std::string_view kNames = "abfnrtv", kValues = "\a\b\f\n\r\t\v";
  if (size_t name = kNames.find(c); name != kNames.npos) {
    text += kValues[name];
  } else if (c == '\n') {
    ++line_;
  } else if ((c == 'x' || c == 'X') && HexDigit(At(place_)) >= 0) {
    unsigned value = 0;
    while (HexDigit(At(place_)) >= 0) value = value << 4 | HexDigit(text_[place_++]);
    text += static_cast<char>(value);
  } else if (IsOctalDigit(c)) {
    unsigned value = c - '0';
    while (IsOctalDigit(At(place_))) value = value << 3 | (text_[place_++] - '0');
    text += static_cast<char>(value);
  } else {
    // The second byte of a character may look like anything.
    const size_t length = CharacterLength(text_, --place_);
    text.append(text_, place_, length);
    place_ += length;
  }
}

bool Lexer::RawText(std::string& text) {
  size_t opener = RawTextOpener(text_, place_);
  std::string closer = ")" + text_.substr(place_ + 2, opener - 3) + "\"";
  place_ += opener;
  for (; More(); place_ = text_.size()) {
    size_t end = text_.find(closer, place_);
    std::string_view content = std::string_view(text_).substr(place_, end - place_);
    line_ += static_cast<int>(std::count(content.begin(), content.end(), '\n'));
    text += content;
    if (end == text_.npos) continue;
    place_ = end + closer.size();
    return true;
  }
  return false;
}

// Literals that only blanks and line ends part are one string.
int Lexer::StringToken(SCRIPT_STYPE& value) {
  std::string text;
  for (;;) {
    if (text_[place_] == '"') {
      ++place_;
      if (!Literal('"', text)) return 0;
    } else if (!RawText(text)) {
      return 0;
    }
    for (char c; More() && ((c = text_[place_]) == ' ' || c == '\t' || c == '\n'); ++place_) line_ += c == '\n';
    if (!More()) return 0;
    if (text_[place_] != '"' && !RawTextOpener(text_, place_)) break;
  }
  value.text = listener_.InternText(std::move(text));
  return T_STRING;
}

bool Lexer::SkipBlockComment() {
  openComment_ = line_;
  for (place_ += 2; More(); place_ += CharacterLength(text_, place_)) {
    if (text_[place_] == '\n') ++line_;
    if (text_[place_] == '*' && At(place_ + 1) == '/') {
      place_ += 2;
      openComment_ = 0;
      return true;
    }
  }
  return false;
}

}  // namespace vexlor::SessionInterpreter
