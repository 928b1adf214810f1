#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/shell_text.h"
#include "foundation/text_helpers.h"

namespace vexlor {

// What tool macros read from the program and ask of it. The main window implements it.
class ToolMacroHost {
 public:
  enum class File { Project, Active, OldActive };
  enum class Token { Word, FileName };

  virtual ~ToolMacroHost() = default;

  // The full name of the open project's file, of the active document or of the one active before it; empty when
  // there is none.
  virtual std::string FileName(File file) = 0;
  // The caret of the active document, counted from 0.
  struct Caret {
    int row = 0;
    int col = 0;
  };
  virtual std::optional<Caret> ActiveCaret() = 0;
  // The word or file name at the active document's caret, with control characters escaped; where there is none,
  // the search text. With `search` a token found becomes the search text.
  virtual std::string CaretToken(Token token, bool search) = 0;
  // These are false when the user has called a saving off, and nothing is run then: they save all that is modified, or
  // the document when it is.
  virtual bool SaveAll() = 0;
  virtual bool Save(File document) = 0;
  // Asks the user for arguments; none when he cancels, and nothing is run then either.
  virtual std::optional<std::string> AskArguments() = 0;
  // The full name of the project file that carries the tag.
  virtual std::optional<std::string> TaggedFile(std::string_view tag) = 0;
};
void SetToolMacroHost(ToolMacroHost* host);

// Variables of the user's own, such as a project's; they win over the built-in names.
using ToolVariables = std::map<std::string, std::string, LessNoCase>;

// Replaces "%NAME%" and "%FILETAG...:tag%" in a text. "^%" is the character itself, and "^^" is "^"; what has no meaning
// stays as written.
std::string ExpandFileTagMacros(std::string_view text, const ToolVariables* variables = nullptr);

// The same for showing it, and for what a project wants unasked: nothing is saved, asked or stored.
std::string PreviewFileTagMacros(std::string_view text, const ToolVariables* variables = nullptr);

// These are for scripts and plug-ins, who go on with an empty text when the user cancels a question.
std::string ExpandForScript(std::string_view text, const ToolVariables* variables = nullptr);
// The value of one macro; none when the name means nothing.
std::optional<std::string> ExpandToolMacros(std::string_view name, const ToolVariables* variables = nullptr);

// A tool's command line with its macros expanded, which may ask the user or save files and so happens once. Blanks
// and quotes count where the user wrote them: in the line, in his variables and in the arguments that he is asked for.
// The name of a file or document, a token and a variable of the system stay whole, whatever characters they hold.
class ExpandedCommandLine {
 public:
  explicit ExpandedCommandLine(std::string_view commandLine, const ToolVariables* variables = nullptr);

  std::string Text() const { return Fill(marked_); }  // for the user to read
  // In a command for a shell the values are quoted for it. `program` is what gets the arguments, unless the line itself
  // begins with it.
  std::vector<std::string> Arguments(const std::string& program = {}) const;
  // Takes off the first argument when `wanted` agrees with it.
  bool TakeArgument(std::string& argument, const std::function<bool(const std::string&)>& wanted = {});
  // It is written as for a shell: with signs that mean something there, or a command of the shell's own.
  bool NeedsShell() const;
  // For a shell, which finds what has to stay whole in variables: "NAME=value", added to its environment.
  std::string ShellText(std::vector<std::string>& environment) const;

 private:
  void Walk(std::string_view marked, const std::function<void(std::string_view text)>& onText,
            const std::function<void(size_t number)>& onValue) const;
  std::string Fill(std::string_view marked) const;

  std::string marked_;  // with a value's number between two NUL bytes
  std::vector<CommandValue> values_;
};
inline std::vector<std::string> ExpandCommandLine(std::string_view commandLine,
                                                  const ToolVariables* variables = nullptr,
                                                  const std::string& program = {}) {
  return ExpandedCommandLine(commandLine, variables).Arguments(program);
}

// Those variables of a tool's environment that hold the name of a file, or a part of one.
const std::set<std::string>& FileVariables();

// The environment of a tool that starts in this folder, or in the current one: this process's own with the macros and
// the variables added. Building it neither saves nor asks, and leaves the search text alone.
class environment_strings {
 public:
  explicit environment_strings(const ToolVariables* variables = nullptr, std::string_view folder = {});
  // "NAME=value" in the bytes that the system expects.
  const std::vector<std::string>& GetBlock() const { return block_; }

 private:
  std::vector<std::string> block_;
};

// Puts "^" before every "%" and "^", so that the text survives ExpandFileTagMacros.
std::string EscapePercent(std::string_view text);

// Control characters and the backslash as "\n", "\x1B" and so on, and back.
std::string EscapeControlChars(std::string_view text);
std::string UnescapeControlChars(std::string_view text);
// What the escape stands for whose backslash is at `at`, which moves behind it.
std::string ReadEscape(std::string_view text, size_t& at);

}  // namespace vexlor
