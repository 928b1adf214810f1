#pragma once

#include <span>
#include <string>
#include <vector>

namespace vexlor {

class TORVConfigElement;

// One thing the user can choose for the formatter: the text of the option, which is its label, too, the value that
// keeps it, and its number where it has one.
struct FormatterOption {
  const char* option;
  const char* value;
  int number = 0;
};
// In the order in which the formatter gets them.
std::span<const FormatterOption> IndentOptions();
std::span<const FormatterOption> BraceOptions();

// These have one choice out of several. "( no touch )" stands for no option.
inline constexpr const char* noTouch = "( no touch )";
inline constexpr const char* predefinedStyles[] = {"--style=ansi", "--style=kr", "--style=linux", "--style=gnu"};
inline constexpr const char* indentKinds[] = {"--indent=tab", "--force-indent=tab"};
inline constexpr const char* bracketKinds[] = {noTouch, "--brackets=break", "--brackets=attach", "--brackets=linux"};
inline constexpr const char* paddings[] = {noTouch, "--pad=oper", "--pad=paren", "--pad=all"};

// The options that the stored choices stand for.
std::vector<std::string> FormatterOptions(const TORVConfigElement& choices, const std::string& mode, int tabWidth);

struct FormattedSource {
  std::vector<std::string> lines;  // as they were when there are messages
  std::string messages;
};
FormattedSource FormatSource(const std::vector<std::string>& lines, const std::vector<std::string>& options);

// The outside library is loaded at the first need.
bool IsFormatterInstalled();
std::string FormatterVersion();  // empty without it

}  // namespace vexlor
