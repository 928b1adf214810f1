#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

union SCRIPT_STYPE;

namespace vexlor::SessionInterpreter {

class ScriptString;

// The length of R"delimiter( when the text goes on with it at this place, else 0.
size_t RawTextOpener(std::string_view text, size_t place);
// The literal that gives this text.
std::string Quoted(std::string_view text);

// Cuts the lines of a unit into the tokens of the grammar.
class Lexer {
 public:
  // Keeps identifiers and strings, and is told what is wrong.
  class Listener {
   public:
    virtual const std::string* InternName(std::string_view name) = 0;
    virtual ScriptString* InternText(std::string text) = 0;
    virtual void LexicalError(const std::string& message) = 0;

   protected:
    ~Listener() = default;
  };

  // Begins with the line `first` of `lines`, whose number is `line`.
  Lexer(const std::vector<std::string>& lines, size_t first, int line, Listener& listener)
      : lines_(lines), next_(first), line_(line), listener_(listener) {}

  // The next token, 0 at the end.
  int Next(SCRIPT_STYPE& value);

  // The line that has been read up to, counted from 1.
  int Line() const { return line_; }

  // The line of a comment that the text ended in, else 0.
  int OpenComment() const { return openComment_; }

  // Behind an error quotes may be opening ones that were meant to close.
  bool textsEndWithLine = false;

 private:
  int Operator();
  int Word(SCRIPT_STYPE& value);
  int Number(SCRIPT_STYPE& value);
  bool Integer(std::string_view digits, SCRIPT_STYPE& value) const;
  bool Literal(char quote, std::string& text);
  bool RawText(std::string& text);
  void Escape(std::string& text);
  int StringToken(SCRIPT_STYPE& value);
  bool SkipBlockComment();

  // Whether the text goes on; fetches more of it.
  bool More();
  char At(size_t place) const { return place < text_.size() ? text_[place] : '\0'; }

  const std::vector<std::string>& lines_;
  size_t next_;       // the first line that isn't in text_ yet
  std::string text_;  // whole lines, each with a line feed
  size_t place_ = 0;
  int line_;
  int openComment_ = 0;
  Listener& listener_;
  // Type arguments after "use" nest in "<" and ">": a level from 0 counts the open "<" and lets ">>" close two of them,
  // a negative one counts the "(" inside, where ">" compares.
  std::vector<int> brackets_;
};

}  // namespace vexlor::SessionInterpreter
