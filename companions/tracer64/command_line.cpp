/*
 * Turns the runner's arguments into Options. ParseArguments first puts the words of a parameter
 * file, split by SplitWords, in front of the remaining arguments, then reads options up to the
 * first word that isn't one, and takes the rest as the command. Each word remembers where it began
 * in the file, because a command for the shell is cut from the raw text.
 */
#include "companions/tracer64/command_line.h"

#include <cerrno>
#include <cstring>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace tracer {

namespace {

bool IsSeparator(char byte) {
  // A zero byte doesn't separate, nor do the bytes of UTF-8 letters, which are negative where char
  // is signed.
  return byte >= 1 && byte <= ' ';
}

std::string ReadParameterFile(const std::string& name) {
  std::ifstream file(name, std::ios::binary);
  std::string text{std::istreambuf_iterator<char>(file), {}};
  if (!file) throw std::runtime_error(name + ": " + std::strerror(errno));
  return text;
}

// "/make" could be options; "/usr/bin/make" could not.
bool IsOption(std::string_view word) {
  return word.starts_with('/') && word.find('/', 1) == word.npos;
}

}  // namespace

std::vector<Word> SplitWords(std::string_view text) {
  std::vector<Word> words;
  std::size_t at = 0;
  while (true) {
    while (at < text.size() && IsSeparator(text[at])) ++at;
    if (at == text.size()) return words;
    Word word{{}, at};
    // A quote left open runs to the end of the text, and "" gives an empty word.
    for (bool quoted = false; at < text.size() && (quoted || !IsSeparator(text[at]));) {
      // Of the backslashes before a quote every two stand for one, and an odd one makes the quote a letter.
      std::size_t end = text.find_first_not_of('\\', at);
      if (end == text.npos) end = text.size();
      const std::size_t backslashes = end - at;
      const bool beforeQuote = end < text.size() && text[end] == '"';
      // Three backslashes and a quote give one backslash and a quote as a letter; two give one
      // backslash, and the quote opens or closes. Elsewhere backslashes stay as they are, as in
      // C:\dir.
      word.text.append(beforeQuote ? backslashes / 2 : backslashes, '\\');
      at = end;
      if (beforeQuote) {
        if (backslashes % 2) {
          word.text += '"';
        } else {
          quoted = !quoted;
        }
        ++at;
      } else if (backslashes == 0) {
        word.text += text[at++];
      }
    }
    words.push_back(std::move(word));
  }
}

std::uint64_t ParseHexAddress(std::string_view text) {
  std::uint64_t value = 0;
  for (char digit : text) {
    static constexpr std::string_view digits = "0123456789abcdef0123456789ABCDEF";
    const std::size_t found = digits.find(digit);
    if (found == digits.npos) return 0;
    // The digits stand there twice, so the remainder by 16 is the value in either case. For "1F",
    // F is found at 31, which gives 15, and the result is 16 + 15 = 31.
    value = value << 4 | found % 16;
  }
  return value;
}

Options ParseArguments(const std::vector<std::string>& arguments) {
  std::vector<Word> words;
  std::string fileText;
  const bool hasFile = !arguments.empty() && arguments[0].starts_with('@');
  if (hasFile) {
    fileText = ReadParameterFile(arguments[0].substr(1));
    words = SplitWords(fileText);
  }
  const std::size_t fromFile = words.size();
  for (std::size_t i = hasFile ? 1 : 0; i < arguments.size(); ++i) words.push_back({arguments[i], 0});

  Options options;
  std::size_t next = 0;
  while (next < words.size() && IsOption(words[next].text)) {
    const std::string letters = words[next++].text.substr(1);
    // Letters take their arguments from the following words in turn: "/01 in out" reads from in
    // and writes to out. When no word is left the argument is empty.
    auto argument = [&] { return next < words.size() ? words[next++].text : std::string(); };
    auto address = [&](std::set<std::uint64_t>& addresses) {
      // 0 stands for text that is no address, so it is never put in the set.
      if (std::uint64_t value = ParseHexAddress(argument())) addresses.insert(value);
    };
    for (char letter : letters) {
      switch (letter) {
        case 'D':
        case 'e':
          options.exceptions = options.debug = true;
          break;
        case 'a':
        case 'd':
        case 'f':
        case 's':
          options.debug = true;
          break;
        case 'n':
          options.debugChildren = true;
          break;
        case 'T':
          options.debugChildren = options.terminateAll = options.debug = true;
          break;
        case 't':
          options.terminateAll = options.debug = true;
          break;
        case 'w':
          options.window = true;
          break;
        case 'c':
          options.shell = true;
          break;
        case 'x':
          options.terminateFile = argument();
          break;
        case 'k':
          options.keepAliveFile = argument();
          break;
        case '0':
          options.input = argument();
          break;
        case '1':
          options.output = argument();
          break;
        case '2':
          options.error = argument();
          break;
        case '3':
          options.output = options.error = argument();
          break;
        case 'r':
          address(options.restartAddresses);
          break;
        case 'i':
          address(options.skipAddresses);
          break;
        default:
          break;
      }
    }
  }
  if (!options.restartAddresses.empty() || !options.skipAddresses.empty()) options.debug = true;
  // Lets a command follow that looks like an option itself, such as "/make".
  if (next < words.size() && words[next].text == "--") ++next;

  if (options.shell && next < words.size()) {
    // The shell reads the quotes of a parameter file itself.
    std::string text;
    if (next < fromFile) {
      // Takes the file's text from the first word of the command on, with quotes and spacing
      // untouched. The file's other words are then skipped, as they are already in it, and only
      // arguments from outside the file are added.
      text = fileText.substr(words[next].begin);
      next = fromFile;
    }
    for (; next < words.size(); ++next) text += (text.empty() ? "" : " ") + words[next].text;
    options.command = {text};
  } else {
    for (; next < words.size(); ++next) options.command.push_back(words[next].text);
  }
  return options;
}

}  // namespace tracer
