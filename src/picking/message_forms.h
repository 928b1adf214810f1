#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/regex.h"

namespace vexlor {

// A form in which compilers and other tools name a place in a file. For a new one add a row to the table, with an
// example: the tests go through these.
struct MessageForm {
  const char* tool;
  // Makes the file, and below it "line:column", of such a message: a line of the project's option "RegExpTagJumpList".
  // Several forms can share it.
  const char* place;
  const char* example;
  // What the place in the example is.
  const char* file;
  int line;
  int column = 0;
  // Most errors call themselves so, and the words of the project's recipe find them. This expression finds those that
  // don't.
  const char16_t* error = nullptr;
  // The message above has to match this one, too, where only that says what it is. It stands in the example's first
  // line.
  const char16_t* above = nullptr;
};
std::span<const MessageForm> MessageForms();

// How places are found where the project has no expressions of its own for that: those of the table, one a line.
const std::string& DefaultRegExpTagJumpList();

// Tells errors from other messages.
class ErrorRecognizer {
 public:
  // The words are divided by ";". Each is a text or "/expression/letters".
  explicit ErrorRecognizer(const std::string& words);

  // `above` is the message before this one.
  bool IsError(std::string_view message, std::string_view above);
  // The expression that has just proved too complicated for a message, or an empty text. It is used no more, since it
  // would take as long for each of them.
  const std::string& GivenUp() const { return givenUp_; }

 private:
  struct Expression {
    std::string text;
    Regex regex;
    std::optional<Regex> above;
  };
  std::vector<Expression> expressions_;
  RegexMatch match_;
  std::string givenUp_;
};

}  // namespace vexlor
