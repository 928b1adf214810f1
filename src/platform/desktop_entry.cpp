#include "platform/desktop_entry.h"

#include <sys/stat.h>

#include <algorithm>
#include <cctype>
#include <cstring>

#include "platform/errors.h"
#include "platform/process.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::string Value(std::string_view text) {
  std::string result;
  for (char byte : ToUtf8(text)) {
    if (byte == '\\')
      result += "\\\\";
    else if (byte == '\n')
      result += "\\n";
    else if (byte == '\r')
      result += "\\r";
    else
      result += byte;
  }
  return result;
}

// One argument of the command line, quoted so that every character stands for itself. Some desktop tools don't find a
// program in quotes, so it has them only when it needs them.
std::string Quoted(std::string_view argument) {
  const auto isPlain = [](unsigned char c) { return c < 0x80 && (std::isalnum(c) || std::strchr("/._+-", c)); };
  if (!argument.empty() && std::ranges::all_of(argument, isPlain)) return std::string(argument);
  std::string result = "\"";
  for (size_t at = 0, length; at < argument.size(); at += length) {
    length = CharacterLength(argument, at);
    if (length == 1 && std::strchr("\"`$\\", argument[at])) result += '\\';
    if (argument[at] == '%') result += '%';
    result.append(argument, at, length);
  }
  return result + '"';
}

}  // namespace

bool DesktopEntry::Save(std::string_view fileName) const {
  std::string command = Quoted(program);
  const std::vector<std::string> words = SplitCommandLine(arguments);
  for (const std::string& argument : words) {
    if (argument == "%1")
      command += std::ranges::count(words, "%*") ? " %F" : " %f";
    else if (argument != "%*")
      command += ' ' + Quoted(argument);
  }
  std::string text = "[Desktop Entry]\nType=Application\nName=" + Value(name) + "\nExec=" + Value(command) + '\n';
  if (!folder.empty()) text += "Path=" + Value(folder) + '\n';
  if (!icon.empty()) text += "Icon=" + Value(icon) + '\n';
  if (!inMenus) text += "NoDisplay=true\n";
  try {
    WriteFileSafely(fileName, text);
  } catch (const EStreamError&) {
    return false;
  }
  return chmod(ToUtf8(fileName).c_str(), 0755) == 0;  // desktops start only entries that may be run
}

}  // namespace vexlor
