#include "foundation/shell_text.h"

#include <algorithm>
#include <cstring>
#include <regex>
#include <set>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Where a shell is at the end of a text that it reads.
struct Place {
  char quote = 0;                         // which is open
  std::vector<std::string> words = {""};  // of the command there, without their quotes; the last one goes on
  bool goesOn = false;                    // the next line belongs to the command
};

bool IsShell(const std::string& word) {
  static const std::set<std::string> shells = {"sh",   "bash", "dash", "ash", "ksh",
                                               "mksh", "zsh",  "fish", "csh", "tcsh"};
  return shells.contains(ExtractFileName(word));
}

// The last line of the here-document that begins with "<<" there; empty for other text.
std::string HereDocumentEnd(std::string_view text) {
  if (!text.starts_with("<<") || text.starts_with("<<<")) return {};
  text.remove_prefix(std::min(text.find_first_not_of("- \t", 2), text.size()));
  std::string end(text.substr(0, text.find_first_of(" \t\n;|&<>")));
  std::erase_if(end, [](char byte) { return std::strchr("'\"\\", byte); });
  return end;
}

// Mistakes here may divide a value, but run nothing of it: the shell finds it in a variable.
Place ReadShellText(std::string_view text) {
  struct Command {
    char end = 0;
    Place place;
  };
  std::vector<Command> commands(1);  // those behind the first one stand in "$(…)", "(…)" or "`…`"
  std::string hereEnd;
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    const char byte = length == 1 ? text[at] : 'x';
    auto& [end, place] = commands.back();
    auto& [quote, words, goesOn] = place;
    if (byte == '\\' && quote != '\'' && at + 1 < text.size()) {
      length = 1 + CharacterLength(text, at + 1);
      const bool stays = quote && !std::strchr("\"\\$`", text[at + 1]);
      words.back() += text.substr(stays ? at : at + 1, stays ? length : length - 1);
    } else if (byte == end && !quote && end) {
      commands.pop_back();
    } else if (byte == quote && quote) {
      quote = 0;
    } else if (quote != '\'' && (byte == '`' || text.substr(at).starts_with("$("))) {
      length = byte == '`' ? 1 : 2;
      commands.push_back({byte == '`' ? '`' : ')', {}});
    } else if (quote) {
      words.back() += text.substr(at, length);
    } else if (byte == '(') {
      commands.push_back({')', {}});
    } else if (byte == '"' || byte == '\'') {
      quote = byte;
    } else if (byte == '#' && words.back().empty()) {
      length = std::min(text.find('\n', at), text.size()) - at;
    } else if (byte == '\n' && !hereEnd.empty()) {
      // No quote begins in a here-document, and the command before it reads what stands there.
      std::string line;
      for (size_t lineEnd = at; line != hereEnd; length = lineEnd - at) {
        const size_t start = lineEnd + 1;
        lineEnd = text.find('\n', start);
        if (lineEnd == text.npos) {
          words.emplace_back();
          if (std::ranges::any_of(words, IsShell)) words.front() = "eval";
          return place;
        }
        line = text.substr(start, lineEnd - start);
        line.erase(0, line.find_first_not_of('\t'));
      }
      hereEnd.clear();
    } else if (std::strchr(";|&\n", byte) &&
               !(at > 0 && (text[at - 1] == '>' || text[at - 1] == '<')) &&  // as in "2>&1" and "&> log"
               !text.substr(at).starts_with("&>")) {
      words = {""};
    } else if (std::strchr(" \t<>", byte)) {
      if (text.substr(at).starts_with("<<<")) {
        length = 3;
        if (std::ranges::any_of(words, IsShell)) words.front() = "eval";  // it runs the text behind that
      }
      if (byte == '<' && hereEnd.empty() && commands.size() == 1) hereEnd = HereDocumentEnd(text.substr(at));
      if (!words.back().empty()) words.emplace_back();
    } else {
      words.back() += text.substr(at, length);
      goesOn = byte == '\\';
    }
  }
  commands.back().place.goesOn |= !hereEnd.empty();
  return commands.back().place;
}

// Who reads the last word of a command.
enum class Reader { Program, Shell, Unknown };

Reader ReaderOf(const std::vector<std::string>& words) {
  static const std::set<std::string> others = {"eval", "trap", "ssh", "rsh", "su", "runuser"},
                                     starters = {"sudo",  "env",     "exec",  "command", "time", "nice",
                                                 "nohup", "timeout", "xargs", "if",      "then", "else",
                                                 "while", "until",   "do",    "!",       "{"};
  const size_t last = words.size() - 1;
  // "grep eval" runs grep, "sudo -n X=1 ssh" runs ssh.
  const auto first = std::ranges::find_if_not(words.begin(), words.end() - 1, [](const std::string& word) {
    return word.empty() || word[0] == '-' || std::isdigit(static_cast<unsigned char>(word[0])) ||
           word.find('=') != word.npos || starters.contains(word);
  });
  if (first != words.end() - 1 && others.contains(ExtractFileName(*first))) return Reader::Unknown;
  for (size_t i = 0; i < last; ++i) {
    if (!IsShell(words[i])) continue;
    bool command = false;
    size_t at = i + 1;
    for (; at < last && (words[at][0] == '-' || words[at][0] == '+'); ++at) {
      if (words[at].starts_with("--")) continue;
      command |= words[at].find('c') != std::string::npos;
      if (words[at].ends_with('o')) ++at;  // "-o pipefail"
    }
    if (command && at == last) return Reader::Shell;
  }
  return Reader::Program;
}

// Every shell takes it as it is, wherever it stands.
bool IsPlain(const std::string& bytes) {
  return std::ranges::all_of(bytes, [](unsigned char byte) {
    return byte >= 0x80 || std::isalnum(byte) || (byte && std::strchr("_-./,+:@%", byte));
  });
}

// It could end the quotes that it is put into, or has a meaning in them.
bool LeavesQuotes(const std::string& bytes) {
  return std::ranges::any_of(bytes, [](unsigned char byte) { return byte < ' ' || std::strchr("$`\"'\\", byte); });
}

// What has to be added to a value that continues the last of these words.
struct Dress {
  std::string_view start;
  bool quotes;  // for the other shell that reads it
};

[[noreturn]] void Refuse(const CommandValue& value) {
  throw Exception(FromUnicode(u"次の名前には、シェルが読む記号があります。別のシェル (sh -c, eval, ssh など) "
                              u"に渡すコマンドでは使用できないため、実行しません。\r\n\r\n") +
                  FromUnicode(ToUnicode(value.text).simplified()) +
                  FromUnicode(u"\r\n\r\n名前を変えるか、別のシェルを使わないコマンドにしてください。"));
}

Dress DressFor(const std::vector<std::string>& words, const CommandValue& value) {
  // A byte that is no character here can still be a sign to a shell.
  const std::string bytes = ToUtf8(value.text);
  const bool plain = IsPlain(bytes);
  Reader reader = ReaderOf(words);
  const Place place = reader == Reader::Shell ? ReadShellText(words.back()) : Place{0, {words.back()}};
  if (reader == Reader::Shell && ReaderOf(place.words) != Reader::Program) reader = Reader::Unknown;  // a third shell
  if ((reader == Reader::Shell && LeavesQuotes(bytes)) || (reader == Reader::Unknown && !plain)) Refuse(value);
  const bool isOption = value.isFile && value.text.starts_with('-') && place.words.back().empty();
  return {isOption ? "./" : "", reader == Reader::Shell && !plain && !place.quote};
}

// Whether a folder's name between these means all that is in it, as in "rsync --delete . $OUT/", and an empty one all
// below /.
bool TakesFolder(std::string_view before, std::string_view behind) {
  // Also "{$OUT,tmp}/*", which is "/* tmp/*" then. "{}" is what "find" puts a name in for.
  static const std::regex all(R"re("?(?:(?:,[^\s}]*)?\})?/"?(?:\*|\{[^}]|[\s;&|)]|$))re");
  const bool begins =
      before.empty() ||
      std::string_view(" \t\n\"'{,").find(before.substr(CharacterStart(before, before.size() - 1))) != before.npos;
  return begins && std::regex_search(behind.begin(), behind.end(), all, std::regex_constants::match_continuous);
}

}  // namespace

void AddToShellText(std::string& text, const std::string& variable, const CommandValue& value) {
  const Place place = ReadShellText(text);
  const Dress dress = DressFor(place.words, value);
  std::string written = value.text;
  const std::string bytes = ToUtf8(written);
  // Bash runs the command in "a[$(…)]" where it takes a value for a number, as in "[[ %CURTOKEN% -gt 5 ]]".
  const size_t index = std::min(bytes.find('['), bytes.size());
  for (const char* command : {"$(", "${", "`"})
    if (bytes.find(command, index) != bytes.npos) Refuse(value);
  if (!IsPlain(bytes)) {
    // The same within double quotes and without any.
    written = "${" + variable + ":+\"$" + variable + "\"}";
    if (place.quote == '\'') written = "'" + written + "'";
  }
  const std::string quote = !dress.quotes ? "" : place.quote == '"' ? "'" : place.quote ? "\"" : "\\'";
  text.append(dress.start).append(quote).append(written).append(quote);
}

void AddToLastWord(std::vector<std::string>& words, const CommandValue& value) {
  const Dress dress = DressFor(words, value);
  const std::string_view quote = dress.quotes ? "'" : "";
  words.back().append(dress.start).append(quote).append(value.text).append(quote);
}

bool NeedsValue(std::string_view before, std::string_view behind) {
  const std::string_view rest = behind.substr(0, behind.find_first_of(" \t;&|)"));
  return TakesFolder(before, behind) ||
         ((rest.empty() || rest == "\"") && LastShellCommand(before) == std::vector<std::string>{"cd", ""});
}

std::string EndWithoutFolder(const std::string& text) {
  // Alone, these only show something, and in quotes "/*" means no file.
  const std::string program = LastShellCommand(text)[0];
  const bool shows = (program == "echo" || program == "grep") && text.find_first_of("|;&<>()`\n") == text.npos;
  static const std::regex variable(R"re(\$(?:\{([A-Za-z_]\w*(?:\[[^\]]*\])?)\}|([A-Za-z_]\w*)))re");
  std::string result;
  auto rest = text.begin();
  for (std::sregex_iterator found(text.begin(), text.end(), variable), end; found != end; ++found) {
    const size_t at = found->position();
    const std::string before = text.substr(0, at), behind = found->suffix();
    result.append(rest, text.begin() + at);
    rest = found->suffix().first;
    bool isText = !NeedsValue(before, behind);
    if (!isText) {
      const char quote = OpenShellQuote(before);
      const size_t slash = text.find('/', at + found->length());
      isText = quote == '\'' || (shows && quote == '"' && OpenShellQuote(text.substr(0, slash)) == '"');
    }
    result += isText ? found->str() : found->format("$${$1$2:?}");
  }
  return result.append(rest, text.end());
}

std::string QuoteForShell(std::string text) {
  for (size_t at = 0; (at = text.find('\'', at)) != text.npos; at += 4) text.replace(at, 1, "'\\''");
  return "'" + text + "'";
}

bool GoesOnInNextLine(std::string_view line) {
  return ReadShellText(line).goesOn;
}

char OpenShellQuote(std::string_view text) {
  return ReadShellText(text).quote;
}

std::vector<std::string> LastShellCommand(std::string_view text) {
  return ReadShellText(text).words;
}

}  // namespace vexlor
