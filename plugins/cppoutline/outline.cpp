/*
 * Finds headings in source text row by row, without a real parser, and reports them and the
 * comments through two callbacks. Line gives each stretch of a row to the reader for the state it
 * is in: raw string, verbatim string, comment or code. Code gathers the current statement until a
 * brace, a semicolon or the colon of a label decides whether Enter gets it. Open and Close keep a
 * stack of blocks, which tells scopes from bodies and names what encloses a heading. All this
 * lasts from row to row, so the rows have to come in order.
 */
#include "outline.h"

#include <algorithm>

namespace {

// Broken texts may open any number of them.
constexpr std::size_t mostBlocks = 500, mostBranches = 100;
// What is looked at in advance: the values of a variable, and the name of a raw string.
constexpr std::size_t longestValues = 1000, longestRawName = 16;

bool IsLetter(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}
bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}
bool IsBlank(char c) {
  return static_cast<unsigned char>(c) <= ' ';
}
// These are the lead bytes of Shift_JIS. The second byte may equal an ASCII sign, as the backslash
// in 0x95 0x5C, so the readers pass both at once.
bool IsLeadByte(char c) {
  const auto byte = static_cast<unsigned char>(c);
  return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

std::string_view Trimmed(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

// The identifier that the text begins with.
std::string_view FirstWord(std::string_view text) {
  if (text.empty() || !IsLetter(text[0])) return {};
  const auto end = std::find_if(text.begin(), text.end(), [](char c) { return !IsLetter(c) && !IsDigit(c); });
  return text.substr(0, end - text.begin());
}

template <std::size_t count>
bool IsOneOf(std::string_view word, const std::string_view (&words)[count]) {
  return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

// A type, a name and parameters in the first column, as in "int main() {" and in "int main()" above its brace.
bool BeginsFunction(std::string_view line) {
  // An indented line has no first word and fails below. For "int main() {" the parenthesis stands
  // at 8 and the name before it is " main"; a bare call such as "run(1)" leaves no name.
  const std::string_view first = FirstWord(line);
  const std::size_t parameters = line.find('(');
  if (first.empty() || parameters == line.npos || IsOneOf(first, {"else", "return", "case", "throw", "new", "delete"}))
    return false;
  const char last = Trimmed(line).back();
  const std::string_view name = line.substr(first.size(), parameters - first.size());
  return (last == '{' || last == '}' || last == ')') && !Trimmed(name).empty() &&
         name.find_first_of("=.;\"'?") == name.npos;
}

}  // namespace

Outline::Outline(Options options, OnHeading heading, OnComment comment)
    : options_(std::move(options)), heading_(std::move(heading)), comment_(std::move(comment)) {}

void Outline::Line(int row, std::string_view text) {
  text_ = text;
  row_ = row;
  at_ = wordEnd_ = 0;
  word_ = {};
  // The function above lacks a brace, as while somebody still types it.
  if (!InScopes() && !inComment_ && !inVerbatim_ && rawEnd_.empty() && !directive_ && BeginsFunction(text_))
    while (!InScopes()) EndBlock();
  // While nothing has begun, each row starts afresh with its own number and indentation. A begun
  // statement runs on, so "int" above "main()" becomes "int main()".
  if (!begun_) {
    EndStatement();
  } else {
    while (IsBlank(statement_.back())) statement_.pop_back();
    statement_ += ' ';
  }
  while (at_ < text_.size()) {
    if (!rawEnd_.empty()) {
      RawString();
    } else if (inVerbatim_) {
      VerbatimString();
    } else if (inComment_) {
      Comment();
    } else {
      Code();
    }
  }
  // A directive goes on into the next row behind a backslash or within an open comment or string.
  if (directive_ && !inComment_ && !inVerbatim_ && rawEnd_.empty() && !EndsInBackslash()) directive_ = false;
}

void Outline::Take(std::size_t count) {
  if (Collects()) {
    statement_ += text_.substr(at_, count);
    begun_ = true;
  }
  at_ += count;
}

void Outline::Code() {
  const char c = text_[at_];
  // Tested first, since the second byte could pass for a letter, a quote or a brace.
  if (IsLeadByte(c) && at_ + 1 < text_.size()) return Take(2);
  if (IsLetter(c)) return Word();
  if (IsDigit(c)) return Number();
  // Before the statement begins, a blank is kept just in the indentation, while statement_ is as
  // long as the way come in the row. After that several shrink to one: "  int   x" becomes "  int
  // x".
  if (IsBlank(c)) {
    // The indentation stays.
    if (Collects() && (begun_ ? statement_.back() != ' ' : statement_.size() == at_)) statement_ += ' ';
    ++at_;
    return;
  }
  if (c == '"' || c == '\'') return Quotation();
  if (c == '/' && at_ + 1 < text_.size() && (text_[at_ + 1] == '/' || text_[at_ + 1] == '*')) {
    comment_(row_, static_cast<int>(at_));
    inComment_ = text_[at_ + 1] == '*';
    // Passing both signs at once keeps the star from closing the comment together with a slash
    // right behind it.
    at_ = inComment_ ? at_ + 2 : text_.size();
    return;
  }
  // Brackets in a directive don't count, but its strings and comments are read above, as they may
  // run on into the next row.
  if (directive_) {
    ++at_;
    return;
  }
  switch (c) {
    case '#':
      return Directive();
    case '(':
      // "struct point* find(" begins a function, "class alignas(" none.
      if (class_ && AtTop() && names_ > 1 && !IsOneOf(word_, {"alignas", "__attribute__", "__declspec"}))
        class_ = false;
      ++depths_.parentheses;
      break;
    case ')':
      --depths_.parentheses;
      break;
    case '[':
      ++depths_.squares;
      break;
    case ']':
      --depths_.squares;
      break;
    case '<':
      depths_.angles += InScopes();
      break;
    case '>':
      depths_.angles -= InScopes();
      break;
    case '=':
      if (AtTop()) class_ = false;  // a variable, and its values
      break;
    case ':':
      return Colon();
    case ';':
      return Semicolon();
    case '{':
      return Open();
    case '}':
      return Close();
  }
  Take(1);
}

void Outline::Word() {
  word_ = FirstWord(text_.substr(at_));
  wordEnd_ = at_ + word_.size();
  if (Collects() && AtTop()) {
    // For "extern" this is a guess, which Open takes back unless "C" or "C++" follows.
    if (options_.Namespace.contains(word_) || word_ == "extern") {
      namespace_ = true;
    } else if (options_.ClassAndStruct.contains(word_)) {
      class_ = true;
      names_ = 0;
    } else if (word_ == "enum") {
      enum_ = true;
    } else if (word_ == "__property") {
      property_ = true;
    } else {
      ++names_;
    }
  }
  Take(word_.size());
}

void Outline::Number() {
  std::size_t end = at_;
  // A quote inside a number, as in 1'000, belongs to it; taken as a quotation it would swallow the
  // code behind it.
  const auto goesOn = [&](std::size_t at) { return at < text_.size() && (IsLetter(text_[at]) || IsDigit(text_[at])); };
  while (goesOn(end) || (end < text_.size() && (text_[end] == '.' || (text_[end] == '\'' && goesOn(end + 1))))) ++end;
  Take(end - at_);
}

void Outline::Quotation() {
  const char quote = text_[at_];
  const auto before = [this](std::size_t count) { return at_ >= count ? text_[at_ - count] : '\0'; };
  // The first test covers @" and $@", the second @$". Just the quote is taken here; the rest is
  // left to VerbatimString.
  if (quote == '"' && (before(1) == '@' || (before(1) == '$' && before(2) == '@'))) {
    inVerbatim_ = true;
    return Take(1);
  }
  if (quote == '"' && at_ > 0 && wordEnd_ == at_ && IsOneOf(word_, {"R", "LR", "uR", "UR", "u8R"})) {
    // The search reaches one byte further than the longest name, to the parenthesis behind it. For
    // R"x(text)x" name is 1, rawEnd_ becomes )x" and the Take passes the quote, the x and the
    // parenthesis.
    const std::size_t name = text_.substr(at_ + 1, longestRawName + 1).find('(');
    if (name != text_.npos) {
      rawEnd_ = ')' + std::string(text_.substr(at_ + 1, name)) + '"';
      return Take(name + 2);
    }
  }
  // A step of 2 may lead beyond the row, hence the limit below. A string left open ends with its
  // row.
  std::size_t end = at_ + 1;
  while (end < text_.size() && text_[end] != quote) end += text_[end] == '\\' || IsLeadByte(text_[end]) ? 2 : 1;
  Take(std::min(end + 1, text_.size()) - at_);
}

void Outline::RawString() {
  const std::size_t end = text_.find(rawEnd_, at_);
  if (end == text_.npos) return Take(text_.size() - at_);
  Take(end + rawEnd_.size() - at_);
  rawEnd_.clear();
}

void Outline::VerbatimString() {
  // Two quotes together stand for one in the string: in a""b" the search passes the pair at 1 and
  // finds the end at 4.
  std::size_t end = text_.find('"', at_);
  while (end != text_.npos && end + 1 < text_.size() && text_[end + 1] == '"') end = text_.find('"', end + 2);
  inVerbatim_ = end == text_.npos;
  Take((inVerbatim_ ? text_.size() : end + 1) - at_);
}

void Outline::Comment() {
  const std::size_t end = text_.find("*/", at_);
  inComment_ = end == text_.npos;
  at_ = inComment_ ? text_.size() : end + 2;
}

// Each branch of an #if may open the same block.
void Outline::Directive() {
  const std::size_t name = text_.find_first_not_of(" \t", at_ + 1);
  const std::string_view word = name == text_.npos ? "" : FirstWord(text_.substr(name));
  // "if" also covers ifdef and ifndef, "el" covers else and elif. An #else goes back to the depths
  // at the #if, so two ways to open a class leave one block open, not two. Past mostBranches an
  // empty entry keeps each #endif matched with its #if.
  if (word.starts_with("if")) {
    branches_.push_back(branches_.size() < mostBranches ? depths_ : Depths());
  } else if (word.starts_with("el") && !branches_.empty()) {
    depths_ = branches_.back();
  } else if (word == "endif" && !branches_.empty()) {
    branches_.pop_back();
  }
  directive_ = true;
  ++at_;
}

bool Outline::EndsInBackslash() const {
  // The backslash may be the second byte of a character, which just the way from the start tells:
  // 0x95 0x5C steps from 0 to 2, past the last byte at 1.
  if (!text_.ends_with('\\')) return false;
  std::size_t at = 0;
  while (at + 1 < text_.size()) at += IsLeadByte(text_[at]) ? 2 : 1;
  return at + 1 == text_.size();
}

void Outline::Colon() {
  if (class_) names_ = -1000;  // the classes behind it are no names of this one
  const bool label = InScopes() && !depths_.blocks.empty() && AtTop() && options_.AnalyzeClassAndStruct && !class_ &&
                     !enum_ && text_.substr(at_ + 1, 1) != ":";
  // A macro without a semicolon may stand before the label.
  const std::string_view statement = Trimmed(statement_);
  // One word alone will do, as in "signals:". At the second colon of "std::" the statement is
  // already "std:", which is no single word.
  if (!label || statement.empty() ||
      (FirstWord(statement) != statement && !IsOneOf(word_, {"public", "protected", "private", "slots"})))
    return Take(1);
  if (options_.IncludeClassScopes) {
    // Keeps the indentation and drops a macro in front: "  Q_OBJECT public" becomes "  public:".
    statement_ = statement_.substr(0, statement_.find_first_not_of(' ')) + std::string(word_) + ':';
    if (options_.VerboseMemberStructure) statement_ += Enclosing();
    Enter("");
  }
  EndStatement();
  ++at_;
}

void Outline::Semicolon() {
  if (options_.IncludePrototypes && InScopes() && begun_) {
    statement_ += ';';
    if (options_.VerboseMemberStructure) statement_ += Enclosing();
    Enter("");
  }
  EndStatement();
  ++at_;
}

// Of values in braces that belong to the statement, as in "Box() : size{1}, name{} {" or "Box box{1};".
std::size_t Outline::InitialiserLength() const {
  const std::string_view text = text_.substr(at_, longestValues);
  std::size_t end = 0;
  // In "size{1}," the braces close after 3 bytes and a comma follows, so the result is 3. A body
  // such as "{ return 1; }" ends the loop at its semicolon and gives 0, as does a brace left open
  // in this row.
  for (int open = 0; end < text.size() && text[end] != ';'; ++end) {
    open += text[end] == '{' ? 1 : text[end] == '}' ? -1 : 0;
    if (open > 0) continue;
    ++end;
    const std::size_t next = text.find_first_not_of(" \t", end);
    const char follows = next == text.npos ? '\0' : text[next];
    if (depths_.parentheses > 0 || follows == ',' || follows == '{') return end;
    // A parenthesis in the statement speaks for a function, so the braces of "void f() {};" are a
    // block.
    const bool variable = follows == ';' && !namespace_ && !class_ && !enum_ && statement_.find('(') == statement_.npos;
    return variable ? end : 0;
  }
  return 0;
}

void Outline::Open() {
  if (options_.AnalyzeProperty && property_) return Take(1);
  if (const std::size_t length = InScopes() && begun_ ? InitialiserLength() : 0) return Take(length);

  std::string_view statement = Trimmed(statement_);
  if (namespace_ && FirstWord(statement) == "extern") {
    statement.remove_prefix(6);
    namespace_ = IsOneOf(Trimmed(statement), {"\"C\"", "\"C++\""});
  }
  const bool scope = namespace_ || (class_ && options_.AnalyzeClassAndStruct);
  const bool named = scope && (options_.IncludeBraceBrackets || options_.VerboseMemberStructure);
  // The text is kept as it is before a brace or the enclosing names are added. When it is empty,
  // Enclosing stops at this block and Close enters nothing for it.
  Block block{scope, indented_, named ? statement_ : std::string()};
  if (InScopes() && begun_) {
    std::string note;
    if (scope && options_.IncludeBraceBrackets) {
      statement_ += '{';
      note = "begin-of " + std::string(Trimmed(block.text));
    }
    if (options_.VerboseMemberStructure) statement_ += Enclosing();
    if (options_.IncludeImplements || !note.empty()) Enter(note);
  }
  if (depths_.blocks.size() < mostBlocks) {
    // The count of bodies has to change along with the stack, as EndBlock takes back both.
    depths_.bodies += !scope;
    depths_.blocks.push_back(std::move(block));
  }
  EndStatement();
  ++at_;
}

Outline::Block Outline::EndBlock() {
  Block block = std::move(depths_.blocks.back());
  depths_.blocks.pop_back();
  depths_.bodies -= !block.scope;
  return block;
}

void Outline::Close() {
  if (options_.AnalyzeProperty && property_) {
    property_ = false;
    return Take(1);
  }
  std::vector<Block>& blocks = depths_.blocks;
  // In the first column it ends what began there, also while somebody still types an inner block.
  if (at_ == 0 && std::any_of(blocks.begin(), blocks.end(), [](const Block& block) { return !block.indented; }))
    while (blocks.back().indented) EndBlock();
  // Sets statementRow_ anew, so that the heading for the end gets the row of the brace.
  EndStatement();
  if (!blocks.empty()) {
    // The block leaves the stack before Enclosing looks, so it isn't named among its own
    // surroundings. One kept as "  class Box" is entered as "  } // end-of class Box".
    const Block block = EndBlock();
    const std::string_view text = Trimmed(block.text);
    if (options_.IncludeBraceBrackets && !text.empty()) {
      statement_ = block.text.substr(0, block.text.find_first_not_of(' ')) + '}';
      if (options_.VerboseMemberStructure) statement_ += Enclosing();
      Enter("end-of " + std::string(text));
      EndStatement();
    }
  }
  ++at_;
}

void Outline::EndStatement() {
  statement_.clear();
  statementRow_ = row_;
  begun_ = namespace_ = class_ = enum_ = property_ = false;
  indented_ = !text_.empty() && IsBlank(text_[0]);
  depths_.parentheses = depths_.squares = depths_.angles = 0;
}

void Outline::Enter(const std::string& note) {
  // With a note the first character isn't tested, or the "}" that Close enters would be thrown
  // out. Without one, statement_ has to hold more than blanks.
  const std::string_view statement = Trimmed(statement_);
  if (options_.ExcludePrefix.contains(FirstWord(statement))) return;
  // The rest of an expression with a block in it.
  if (note.empty() && std::string_view(",)]}=.+-*/%?|&^!>").find(statement[0]) != statement.npos) return;
  heading_(statementRow_, note.empty() ? statement_ : statement_ + " // " + note);
}

std::string Outline::Enclosing() const {
  std::string names;
  // Goes from the inside out: within class B of namespace a it gives " @ class B @ namespace a".
  for (auto block = depths_.blocks.rbegin(); block != depths_.blocks.rend(); ++block) {
    const std::string_view text = Trimmed(block->text);
    if (text.empty()) break;
    names += " @ " + std::string(text);
  }
  return names;
}
