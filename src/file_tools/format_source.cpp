/*
 * Turns stored choices into option texts and runs a source through the outside formatter.
 * FormatterOptions builds the list under the names used in the stored values and the dialog, and
 * FormatSource passes each one through PresentOption, which puts it into the form the library
 * knows now. The library is loaded once, on first use, and without it FormatSource hands back its
 * input with a message. A source comes back either formatted as a whole or as it was.
 */
#include "file_tools/format_source.h"

#include <QLibrary>
#include <algorithm>

#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The first text is the label in the dialog as well as the start of the option, so a numbered one
// ends with "=" and the number is put right behind it. The second is the name of the stored value,
// and renaming it would lose what users have chosen.
constexpr FormatterOption indentOptions[] = {
    {"--indent-classes", "IndentClasses"},
    {"--indent-switches", "IndentSwitches"},
    {"--indent-cases", "IndentCases"},
    {"--indent-brackets", "IndentBrackets"},
    {"--indent-blocks", "IndentBlocks"},
    {"--indent-namespaces", "IndentNamespaces"},
    {"--indent-labels", "IndentLabels"},
    {"--max-instatement-indent=", "MaxInstatementIndent", 40},
    {"--min-conditional-indent=", "MinConditionalIndent", 2},
    {"--indent-preprocessor", "IndentPreprocessor"},
    {"--convert-tabs", "ConvertTabs"},
    {"--fill-empty-lines", "FillEmptyLines"},
};

// Kept apart from the list above because the choice of brackets and the options for blocks go
// between the two.
constexpr FormatterOption braceOptions[] = {
    {"--break-elseifs", "BreakElseifs"},
    {"--one-line=keep-statements", "OneLineKeepStatements"},
    {"--one-line=keep-blocks", "OneLineKeepBlocks"},
};

// The functions of the formatter's library.
struct Formatter {
  using Report = void (*)(int number, const char* message);
  using Allocate = char* (*)(unsigned long size);
  // The result is written into memory that comes from the allocate function, so whoever passes
  // that function also has to free the result.
  char* (*format)(const char* source, const char* options, Report report, Allocate allocate) = nullptr;
  const char* (*version)() = nullptr;

  Formatter() {
    // Looks for major version 3 of the library. When it can't be loaded, both pointers stay null.
    // The library stays loaded after this object is gone, so the pointers remain good.
    QLibrary library(u"astyle"_s, 3);
    format = reinterpret_cast<decltype(format)>(library.resolve("AStyleMain"));
    version = reinterpret_cast<decltype(version)>(library.resolve("AStyleGetVersion"));
  }
};

const Formatter& TheFormatter() {
  // Made at the first call and kept until the program ends. A failed load is therefore not tried
  // again before the next start.
  static const Formatter formatter;
  return formatter;
}

// The names of options have changed since they were first stored, and the library refuses numbers out of its range.
std::string PresentOption(const std::string& option) {
  static constexpr std::pair<std::string_view, const char*> renamed[] = {
      {"--style=ansi", "--style=allman"},
      {"--indent-brackets", "--style=whitesmith"},
      {"--indent-blocks", "--style=gnu"},
      {"--indent-preprocessor", "--indent-preproc-define"},
      {"--brackets=break", "--style=allman"},
      {"--brackets=attach", "--style=java"},
      {"--brackets=linux", "--style=linux"},
      {"--brackets=break-closing-headers", "--break-closing-braces"},
      {"--break-blocks=Separator", ""},  // a part of the others now
      {"--one-line=keep-statements", "--keep-one-line-statements"},
      {"--one-line=keep-blocks", "--keep-one-line-blocks"},
      {"--pad=oper", "--pad-oper"},
      {"--pad=paren", "--pad-paren"},
      {"--pad=all", "--pad-oper\n--pad-paren"},
  };
  // Whole texts are compared here, and only what isn't found goes on to the numbered ones. One old
  // option may turn into two, as "--pad=all" does, since a line break is what divides options for
  // the library.
  for (const auto& [old, now] : renamed)
    if (option == old) return now;

  static constexpr struct {
    std::string_view old;
    const char* now;
    int lowest, highest;
  } numbered[] = {
      {"--indent=tab=", "--indent=tab=", 2, 20},
      {"--force-indent=tab=", "--indent=force-tab=", 2, 20},
      {"--indent=spaces=", "--indent=spaces=", 2, 20},
      {"--max-instatement-indent=", "--max-continuation-indent=", 40, 120},
      {"--min-conditional-indent=", "--min-conditional-indent=", 0, 3},
  };
  // The start of the text decides and what follows is read as a number: "--indent=tab=80" gives
  // "--indent=tab=20", and "--max-instatement-indent=12" gives "--max-continuation-indent=40".
  // Text that is no number reads as 0 and so ends at the lowest value.
  for (const auto& [old, now, lowest, highest] : numbered)
    if (option.starts_with(old))
      return now + std::to_string(std::clamp(std::atoi(option.c_str() + old.size()), lowest, highest));
  // Anything unknown goes through as it is, such as options the user has typed.
  return option;
}

// The library's callback is a plain function pointer that can't carry an object, so the messages
// are gathered here, separately for each thread.
thread_local std::string reported;

}  // namespace

std::span<const FormatterOption> IndentOptions() {
  return indentOptions;
}

std::span<const FormatterOption> BraceOptions() {
  return braceOptions;
}

// Needs no stored values: without any, the result is the mode and the kind of indent, as
// "--mode=c" and "--indent=tab=4" with a tab width of 4.
std::vector<std::string> FormatterOptions(const TORVConfigElement& choices, const std::string& mode, int tabWidth) {
  std::vector<std::string> options;
  if (!mode.empty()) options.push_back("--mode=" + mode);
  if (choices.ReadBool("UsePredefinedStyling", false))
    options.push_back(choices.ReadString("PredefinedStyling", predefinedStyles[1]));
  const std::string additional = Trim(choices.ReadString("AdditionalCommandLine", ""));
  if (!additional.empty())
    for (std::string& option : SplitText(additional, ' ')) options.push_back(std::move(option));
  // This one is always passed. Indenting by spaces doesn't replace it but follows it.
  options.push_back(choices.ReadString("IndentTab", indentKinds[0]) + "=" + std::to_string(tabWidth));
  if (choices.ReadBool("IndentSpaces", false))
    options.push_back("--indent=spaces=" + std::to_string(choices.ReadInteger("IndentSpacesNum", 2)));

  // Adds the options that are switched on: with "MaxInstatementIndent" on and no number stored,
  // that is "--max-instatement-indent=40".
  const auto add = [&](std::span<const FormatterOption> all) {
    for (const auto& [option, value, number] : all)
      if (choices.ReadBool(value, false))
        options.push_back(option +
                          (number ? std::to_string(choices.ReadInteger(value + std::string("Num"), number)) : ""));
  };
  // A value that isn't stored reads as noTouch and adds nothing.
  const auto addChoice = [&](const char* value) {
    if (const std::string choice = choices.ReadString(value, noTouch); choice != noTouch) options.push_back(choice);
  };
  add(indentOptions);
  addChoice("Brackets");
  if (choices.ReadBool("BracketsBreakClosingHeaders", false)) options.push_back("--brackets=break-closing-headers");
  if (choices.ReadBool("BreakBlocks", false)) {
    options.push_back(choices.ReadBool("BreakBlocksAll", false) ? "--break-blocks=all" : "--break-blocks");
    if (choices.ReadBool("BreakBlocksSeparator", false)) options.push_back("--break-blocks=Separator");
  }
  add(braceOptions);
  addChoice("Padding");
  return options;
}

FormattedSource FormatSource(const std::vector<std::string>& lines, const std::vector<std::string>& options) {
  if (!IsFormatterInstalled()) return {lines, "Library 'libastyle.so.3' load failure."};
  std::string source, optionText;
  for (const std::string& line : lines) source += line + "\n";
  // The library reads to the first zero byte: what follows would be lost.
  if (source.find('\0') != std::string::npos) return {lines, "Null characters cannot be formatted."};
  // One option per line. An option that has become empty leaves just an empty line.
  for (const std::string& option : options) optionText += PresentOption(option) + "\n";

  // Must be emptied before each run, or messages from the last one would make this one fail.
  reported.clear();
  // In UTF-8, since the second byte of some characters is a backslash in our own text.
  const std::unique_ptr<char[]> result(TheFormatter().format(
      ToUtf8(source).c_str(), optionText.c_str(),
      [](int, const char* message) { reported += std::string(message) + "\n"; },
      [](unsigned long size) { return new char[size]; }));
  // A single message is enough to drop the result, even if the library has returned one, so that
  // no doubtful text replaces the user's source.
  if (!result || !reported.empty()) return {lines, reported.empty() ? "The formatter has failed." : reported};
  return {SplitLines(FromUtf8(result.get())), {}};
}

bool IsFormatterInstalled() {
  return TheFormatter().format;
}

std::string FormatterVersion() {
  // Looked up apart from the formatting function, so it has its own check.
  return TheFormatter().version ? TheFormatter().version() : "";
}

}  // namespace vexlor
