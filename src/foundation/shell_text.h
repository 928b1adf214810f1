#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// A value that the program puts into a command, such as the name of a file. It stays one word and runs nothing,
// whatever characters it holds.
struct CommandValue {
  std::string text;
  bool isFile;  // no program is to take its name for an option
};

// These add a value to what is there of a command. Where yet another shell reads the text, as in "sh -c '…'", they
// throw when the value has signs that it could take for commands.

// To a text for a shell, which finds the value in a variable of its environment.
void AddToShellText(std::string& text, const std::string& variable, const CommandValue& value);
// To the last word of a command that runs without a shell.
void AddToLastWord(std::vector<std::string>& words, const CommandValue& value);

// Whether an empty value between these would lead elsewhere: "%OUT%/*" to all below /, and "cd %OUT%" home.
bool NeedsValue(std::string_view before, std::string_view behind);
// Lets a shell end there, too, at "$OUT" in place of "%OUT%".
std::string EndWithoutFolder(const std::string& text);

// One word, whatever it holds.
std::string QuoteForShell(std::string text);

// Whether the line ends with a "\" or begins a here-document.
bool GoesOnInNextLine(std::string_view line);

// The quote that is open at the end of a text for a shell, or 0.
char OpenShellQuote(std::string_view text);

// The words of the last command in a text for a shell, without their quotes.
std::vector<std::string> LastShellCommand(std::string_view text);

}  // namespace vexlor
