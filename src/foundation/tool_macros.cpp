#include "foundation/tool_macros.h"

#include <unistd.h>

#include <cstring>
#include <filesystem>

#include "foundation/file_helpers.h"
#include "platform/abort.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"

namespace vexlor {

namespace {

ToolMacroHost* host = nullptr;

using Names = std::set<std::string, LessNoCase>;

bool TakePrefix(std::string_view& text, std::string_view prefix) {
  if (!SameText(text.substr(0, prefix.size()), prefix)) return false;
  text.remove_prefix(prefix.size());
  return true;
}

// The part of a full name that a macro asks for by the end of its own name; none for an unknown one. There are no
// short names here: a file that exists has its own name as the short one, any other has none.
std::optional<std::string> PathPart(std::string path, std::string_view part) {
  static const struct {
    const char* name;
    std::string (*get)(std::string_view path);
  } kParts[] = {
      {"NAME", ExtractFileName},
      {"PREFIX", [](std::string_view path) { return ChangeFileExt(ExtractFileName(path), ""); }},
      {"SUFFIX", ExtractFileExt},
      {"FULLNAME", [](std::string_view path) { return std::string(path); }},
      {"PATH", ExtractFilePath},
      {"PATHPREFIX", [](std::string_view path) { return ChangeFileExt(path, ""); }},
      {"DIR", ExtractFileDir},
  };
  if (TakePrefix(part, "SHORT")) {
    if (SameText(part, "SUFFIX")) return std::nullopt;
    if (!FileExists(path) && !DirectoryExists(path)) path.clear();
  }
  for (auto& [name, get] : kParts) {
    if (SameText(part, name)) return path.empty() ? std::string() : get(path);
  }
  return std::nullopt;
}

// "FILETAG" and "FILETAG_SHORT" are the full name, the other forms end like those of documents.
std::optional<std::string> FileTagPart(const std::string& path, std::string_view form) {
  if (!TakePrefix(form, "FILETAG")) return std::nullopt;
  if (form.empty()) return path;
  if (!TakePrefix(form, "_") || SameText(form, "FULLNAME") || SameText(form, "SHORTFULLNAME")) return std::nullopt;
  return PathPart(path, SameText(form, "SHORT") ? "SHORTFULLNAME" : form);
}

class Expander {
 public:
  explicit Expander(const ToolVariables* variables) : variables_(variables) {}

  // Nothing is asked, saved or stored.
  bool quiet = false;
  // Ends what the text is expanded for when the user cancels a question.
  bool cancels = true;
  // For command lines: values that must stay whole go here, and the text gets their number between two NUL bytes.
  std::vector<CommandValue>* wholeValues = nullptr;

  std::string Expand(std::string_view text, const Names& guard) {
    std::string result;
    for (size_t i = 0; i < text.size();) {
      size_t length = CharacterLength(text, i);
      if (const std::string_view next = text.substr(i, 2); next == "^%" || next == "^^") {
        result += next[1];
        i += 2;
      } else if (length == 1 && text[i] == '%') {
        size_t start = i;
        std::optional<std::string> value = ReadReference(text, i, guard);
        const std::string written(text.substr(start, i - start));
        if (wholeValues && value && value->empty() && NeedsValue(result, text.substr(i)))
          throw Exception(written + FromUnicode(u" が空で、ほかのフォルダを指すため、実行しません。"));
        result += value.value_or(written);
      } else {
        if (text[i] != '\0' || !wholeValues) result += text.substr(i, length);
        i += length;
      }
    }
    return result;
  }

  std::optional<std::string> Value(std::string_view name, Names guard) {
    if (guard.emplace(name).second && variables_) {
      auto variable = variables_->find(name);
      if (variable != variables_->end()) {
        // A few variables that name each other often can stand for more than any memory holds, and many in a row go
        // too deep.
        constexpr std::size_t most = 1 << 24, each = 64;
        if ((inserted_ += variable->second.size() + each * guard.size()) > most) return std::nullopt;
        return Expand(variable->second, guard);
      }
    }
    if (SameText(name, "INPUTQUERY")) {
      // A NUL can't be part of an argument and would be taken for a value's number.
      std::optional<std::string> answer = host && !quiet ? host->AskArguments() : std::string();
      if (!answer && cancels) throw EAbort(FromUnicode(u"引数の入力を中止したため、実行しません."));
      if (answer) std::erase(*answer, '\0');
      return answer.value_or("");
    }
    if (auto value = BuiltIn(name)) return Whole(std::move(*value), !SameText(name, "CURTOKEN"));
    const QByteArray variable = ToUtf8(name).c_str();
    if (!name.empty() && qEnvironmentVariableIsSet(variable))
      return Whole(FromUtf8(qgetenv(variable).toStdString()), false);
    return std::nullopt;
  }

 private:
  // Reads from a "%" on and moves behind the reference, closed or not.
  std::optional<std::string> ReadReference(std::string_view text, size_t& i, const Names& guard) {
    std::string name, form;
    for (++i; i < text.size(); ++i) {
      unsigned char c = text[i];
      if (c == '%') {
        ++i;
        if (form.empty()) return Value(name, guard);
        std::optional<std::string> path = host ? host->TaggedFile(name) : std::nullopt;
        return path ? std::optional(Whole(*FileTagPart(*path, form), true)) : std::nullopt;
      }
      if (c == ':' && form.empty() && FileTagPart("", name)) {
        form = std::exchange(name, {});
      } else if (c < 0x80 && (std::isalnum(c) || c == '_')) {
        name += static_cast<char>(c);
      } else {
        break;
      }
    }
    return std::nullopt;
  }

  std::optional<std::string> BuiltIn(std::string_view name) {
    using File = ToolMacroHost::File;
    for (auto [prefix, file] : {std::pair("PROJECT_", File::Project), std::pair("ACTIVE_", File::Active),
                                std::pair("OLDACTIVE_", File::OldActive)}) {
      std::string_view part = name;
      if (TakePrefix(part, prefix) && !SameText(part, "PATHPREFIX") && !SameText(part, "SHORTPATHPREFIX")) {
        return PathPart(host ? host->FileName(file) : "", part);
      }
    }
    for (std::string_view caretName : {"COL0", "ROW0", "COL", "ROW"}) {
      if (!SameText(name, caretName)) continue;
      auto caret = host ? host->ActiveCaret() : std::nullopt;
      int position = !caret ? 0 : caretName[0] == 'C' ? caret->col : caret->row;
      return std::to_string(caret && caretName.size() == 3 ? position + 1 : position);
    }
    if (SameText(name, "CURTOKEN")) return host ? host->CaretToken(ToolMacroHost::Token::Word, !quiet) : "";
    if (SameText(name, "CURFILETOKEN")) return host ? host->CaretToken(ToolMacroHost::Token::FileName, !quiet) : "";
    if (SameText(name, "SAVEALL")) return Save([] { return host->SaveAll(); });
    if (SameText(name, "SAVE")) return Save([] { return host->Save(File::Active); });
    if (SameText(name, "SAVEOLD")) return Save([] { return host->Save(File::OldActive); });
    return std::nullopt;
  }

  std::string Save(bool (*save)()) {
    if (!host || quiet) return "";
    std::error_code none;
    const std::filesystem::path folder = std::filesystem::current_path(none);  // a save dialog may change it
    const bool saved = save();
    std::filesystem::current_path(folder, none);
    if (!saved) throw EAbort(FromUnicode(u"保存を中止したため、実行しません."));
    return "";
  }

  std::string Whole(std::string value, bool isFile) {
    if (!wholeValues || value.empty()) return value;
    wholeValues->push_back({std::move(value), isFile});
    return '\0' + std::to_string(wholeValues->size() - 1) + '\0';
  }

  const ToolVariables* variables_;
  std::size_t inserted_ = 0;  // how much the variables have held
};

}  // namespace

void SetToolMacroHost(ToolMacroHost* newHost) {
  host = newHost;
}

std::string ExpandFileTagMacros(std::string_view text, const ToolVariables* variables) {
  return Expander(variables).Expand(text, {});
}

std::string PreviewFileTagMacros(std::string_view text, const ToolVariables* variables) {
  Expander expander(variables);
  expander.quiet = true;
  return expander.Expand(text, {});
}

std::string ExpandForScript(std::string_view text, const ToolVariables* variables) {
  Expander expander(variables);
  expander.cancels = false;
  return expander.Expand(text, {});
}

std::optional<std::string> ExpandToolMacros(std::string_view name, const ToolVariables* variables) {
  Expander expander(variables);
  expander.cancels = false;
  return expander.Value(name, {});
}

ExpandedCommandLine::ExpandedCommandLine(std::string_view commandLine, const ToolVariables* variables) {
  Expander expander(variables);
  expander.wholeValues = &values_;
  marked_ = expander.Expand(commandLine, {});
}

void ExpandedCommandLine::Walk(std::string_view marked, const std::function<void(std::string_view)>& onText,
                               const std::function<void(size_t)>& onValue) const {
  while (true) {
    const size_t start = marked.find('\0'), end = marked.find('\0', start + 1);
    onText(marked.substr(0, start));
    if (start == marked.npos) return;
    onValue(std::stoul(std::string(marked.substr(start + 1, end - start - 1))));
    marked.remove_prefix(end + 1);
  }
}

std::vector<std::string> ExpandedCommandLine::Arguments(const std::string& program) const {
  std::vector<std::string> words = {program};
  for (const std::string& argument : SplitCommandLine(marked_)) {
    words.emplace_back();
    Walk(
        argument, [&](std::string_view text) { words.back() += text; },
        [&](size_t number) { AddToLastWord(words, values_[number]); });
  }
  words.erase(words.begin());
  return words;
}

bool ExpandedCommandLine::TakeArgument(std::string& argument, const std::function<bool(const std::string&)>& wanted) {
  std::string_view rest = marked_;
  std::string first;
  if (!vexlor::TakeArgument(rest, first)) return false;
  first = Fill(first);
  if (wanted && !wanted(first)) return false;
  argument = first;
  marked_ = std::string(rest);
  return true;
}

bool ExpandedCommandLine::NeedsShell() const {
  static const std::set<std::string_view> own = {"cd",    "export", "source", ".",     "set",     "unset",  "if",
                                                 "for",   "while",  "case",   "exec",  "eval",    "ulimit", "umask",
                                                 "trap",  "type",   "test",   "alias", "command", "exit",   "time",
                                                 "until", "read",   "wait",   "!",     ":"};
  const size_t start = std::min(marked_.find_first_not_of(" \t"), marked_.size());
  const std::string_view first = std::string_view(marked_).substr(start, marked_.find_first_of(" \t", start) - start);
  if (own.contains(first)) return true;
  // "CC=clang make"
  if (const size_t equals = first.find('=');
      equals != first.npos && equals > 0 &&
      std::ranges::all_of(first.substr(0, equals), [](unsigned char c) { return std::isalnum(c) || c == '_'; }))
    return true;
  // It tells of a quote that isn't closed. Half a character that looks like a sign does no harm.
  return std::ranges::count(marked_, '"') % 2 || marked_.find_first_of("'`$\\|&;<>()*?[{~#") != marked_.npos;
}

std::string ExpandedCommandLine::ShellText(std::vector<std::string>& environment) const {
  static unsigned last = 0;  // later lines may call a function with a value in it
  std::string result;
  Walk(
      marked_, [&](std::string_view text) { result += text; },
      [&](size_t number) {
        const std::string name = "VEXLOR_VALUE_" + std::to_string(++last);
        environment.push_back(name + "=" + ToUtf8(values_[number].text));
        AddToShellText(result, name, values_[number]);
      });
  return result;
}

std::string ExpandedCommandLine::Fill(std::string_view marked) const {
  std::string result;
  Walk(
      marked, [&](std::string_view text) { result += text; }, [&](size_t number) { result += values_[number].text; });
  return result;
}

const std::set<std::string>& FileVariables() {
  static const std::set<std::string> names = [] {
    std::set<std::string> all = {"CURFILETOKEN"};
    for (const char* file : {"PROJECT_", "ACTIVE_", "OLDACTIVE_"})
      for (const char* part : {"NAME", "PREFIX", "SUFFIX", "FULLNAME", "PATH", "DIR", "SHORTNAME", "SHORTPREFIX",
                               "SHORTFULLNAME", "SHORTPATH", "SHORTDIR"})
        all.insert(std::string(file) + part);
    return all;
  }();
  return names;
}

environment_strings::environment_strings(const ToolVariables* variables, std::string_view folder) {
  // Names are bytes to the system and may differ by case alone.
  std::map<std::string, std::string> entries;
  for (char** entry = environ; *entry; ++entry) {
    std::string_view text = *entry;
    size_t equals = text.find('=');
    if (equals != text.npos) entries[std::string(text.substr(0, equals))] = text.substr(equals + 1);
  }
  // Make believes this, and "cd -" would lead to where the terminal had been before.
  entries["PWD"] = ToUtf8(ExcludeTrailingSlash(ExpandFileName(folder)));
  entries.erase("OLDPWD");
  // What Python writes to no terminal would come at the end, behind the error that ended it.
  entries.try_emplace("PYTHONUNBUFFERED", "1");
  // One expander serves many variables, so that its limit holds for all of them together.
  Expander builtIn(nullptr), own(variables);
  builtIn.quiet = own.quiet = true;
  auto set = [&](const std::string& name, Expander& expander) {
    std::string value = expander.Value(name, {}).value_or("");
    entries[ToUtf8(name)] = ToUtf8(value.substr(0, value.find('\0')));
  };
  for (const std::string& name : FileVariables()) set(name, builtIn);
  for (const char* name : {"COL0", "ROW0", "COL", "ROW", "CURTOKEN"}) set(name, builtIn);
  if (variables) {
    for (auto& variable : *variables) set(variable.first, own);
  }
  for (auto& [name, value] : entries) block_.push_back(name + '=' + value);
}

std::string EscapePercent(std::string_view text) {
  std::string result;
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    if (text[at] == '%' || text[at] == '^') result += '^';
    result += text.substr(at, length);
  }
  return result;
}

std::string EscapeControlChars(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size();) {
    size_t length = CharacterLength(text, i);
    unsigned char c = text[i];
    if (length > 1) {
      result += text.substr(i, length);
    } else if (c >= 7 && c <= 13) {
      result += {'\\', "abtnvfr"[c - 7]};
    } else if (c == '\\') {
      result += "\\\\";
    } else if (c < 32) {
      result += {'\\', 'x', '0', '0'};
      result[result.size() - 2] = "0123456789ABCDEF"[c / 16];
      result[result.size() - 1] = "0123456789ABCDEF"[c % 16];
    } else {
      result += text[i];
    }
    i += length;
  }
  return result;
}

std::string ReadEscape(std::string_view text, size_t& at) {
  // Reads up to `most` digits of a base.
  auto number = [&](int base, int most) {
    int value = 0;
    for (; most > 0 && at < text.size(); --most, ++at) {
      unsigned char c = text[at];
      int digit = std::isdigit(c) ? c - '0' : std::isxdigit(c) ? LowerAscii(c) - 'a' + 10 : base;
      if (digit >= base) break;
      value = value * base + digit;
    }
    return std::string(1, static_cast<char>(value));
  };
  if (++at == text.size()) return {};
  const char c = text[at];
  if (c >= '0' && c <= '7') return number(8, 3);
  if (const char* escape = c ? std::strchr("abtnvfr", c) : nullptr) {
    ++at;
    return std::string(1, static_cast<char>(7 + (escape - "abtnvfr")));
  }
  if (c == 'x') {
    const size_t digits = ++at;
    std::string value = number(16, 2);
    return at > digits ? value : at < text.size() ? "x" : "";
  }
  const size_t start = at;
  at += CharacterLength(text, at);
  return std::string(text.substr(start, at - start));
}

std::string UnescapeControlChars(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size();) {
    if (text[at] == '\\') {
      result += ReadEscape(text, at);
    } else {
      const size_t length = CharacterLength(text, at);
      result += text.substr(at, length);
      at += length;
    }
  }
  return result;
}

}  // namespace vexlor
