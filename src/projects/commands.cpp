/*
 * Turns command lines written by the user into something that can be run, in two ways.
 * PrepareCommands takes lines one at a time, expands their macros, splits off runner options and
 * decides between plain arguments, a folder change and a text for the shell. TranslateBatchFile
 * keeps the list together and rewrites its percent syntax as shell expansions; it works from left
 * to right, because the script built so far tells whether a quote is open where something is
 * inserted.
 */
#include "projects/commands.h"

#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// "/Dw" is one, "/bin/make" isn't.
bool IsRunnerOption(const std::string& argument) {
  // A lone "/" has no letters and is no option. A second slash isn't in the set either, so a path
  // with a folder in it never passes.
  return argument.size() > 1 && argument[0] == '/' &&
         argument.find_first_not_of("DTacdefinrstwxk0123", 1) == argument.npos;
}

// These letters are followed by a word of their own, as in "/x FILE" or "/2 :1".
bool TakesArgument(char option) {
  return std::string_view("xkri0123").find(option) != std::string_view::npos;
}

// Its name as the environment has it, and its value.
std::pair<std::string, std::string> FindVariable(const std::string& name, const std::vector<std::string>& environment) {
  // A name in the same letter case ends the search; otherwise the last one that differs in case
  // wins. For "Path", the entries "PATH=a" and "path=b" give "path" and "b". An unknown name comes
  // back as it was asked for, with an empty value.
  std::pair<std::string, std::string> found(name, "");
  for (const std::string& entry : environment) {
    const size_t equals = entry.find('=');
    const std::string known = entry.substr(0, equals);
    if (!SameText(known, name)) continue;
    found = {known, FromUtf8(entry.substr(equals + 1))};
    if (known == name) break;
  }
  return found;
}

// What the shell finds in a variable or an argument may hold names of files, too, which yet another shell would read.
void RefuseNames(std::string script, const std::string& value, const std::vector<std::string>& environment) {
  // `script` is a copy, so the caller's text doesn't change; what can reach the caller is an
  // exception from AddToShellText.
  for (const std::string& variable : FileVariables()) {
    const std::string name = FindVariable(variable, environment).second;
    if (!name.empty() && value.find(name) != value.npos) AddToShellText(script, variable, {name, true});
  }
}

// What the program knows of its files stays whole; other variables are divided at their blanks.
void AddVariable(std::string& script, const std::string& name, const std::vector<std::string>& environment,
                 bool needsValue) {
  // A file variable is written as its value, not as a reference. Where a value is needed and there
  // is none, even such a variable becomes "${NAME:?}", at which the shell stops with an error
  // instead of running the command with a gap.
  const auto [variable, value] = FindVariable(name, environment);
  if ((FileVariables().contains(variable) || variable == "CURTOKEN") && !(needsValue && value.empty())) {
    AddToShellText(script, variable, {value, variable != "CURTOKEN"});
  } else {
    RefuseNames(script, value, environment);
    script += "${" + variable + (needsValue ? ":?}" : "}");
  }
}

// None where the text there is something else.
std::string NameBetweenPercents(std::string_view line, size_t at) {
  // For "%PATH%" at 0, `end` is 5 and the four bytes from 1 are the name. Without a second "%" the
  // name is empty, and a blank, as in "%a b%", makes it no name.
  const size_t end = line.find('%', at + 1);
  const std::string name(line.substr(at + 1, end == line.npos ? 0 : end - at - 1));
  const bool isName =
      std::ranges::all_of(name, [](unsigned char byte) { return byte < 0x80 && (std::isalnum(byte) || byte == '_'); });
  return isName ? name : "";
}

}  // namespace

std::vector<ProjectCommand> PrepareCommands(std::string_view lines, const ToolVariables* variables) {
  std::vector<ProjectCommand> commands;
  for (const std::string& line : SplitLines(lines)) {
    // This comes before the expansion, which may save files or ask the user; a commented line must
    // do neither. The test is repeated afterwards, since macros can leave a line empty.
    if (Trim(line).starts_with('#')) continue;
    ExpandedCommandLine expanded(line, variables);
    ProjectCommand command;
    command.text = Trim(expanded.Text());
    if (command.text.empty() || command.text[0] == '#') continue;
    // "/cr x make" sets `shell` for the "c", takes "x" for the "r" and leaves "make" as the
    // command. Writing into `option` inside the inner loop is harmless, as that loop runs over a
    // copy made by substr.
    for (std::string option; expanded.TakeArgument(option, IsRunnerOption);) {
      command.options.push_back(option);
      for (char letter : option.substr(1)) {
        command.shell = command.shell || letter == 'c';
        if (TakesArgument(letter) && expanded.TakeArgument(option)) command.options.push_back(option);
      }
    }
    if (!command.shell) command.arguments = expanded.Arguments();
    // Only a shell knows what "-", "~", "$DIR" and 'a b' are, unless they are the name of a folder.
    command.entersFolder = command.arguments.size() == 2 && command.arguments[0] == "cd" &&
                           command.arguments[1] != "-" &&
                           (DirectoryExists(command.arguments[1]) ||
                            ToUtf8(command.arguments[1]).find_first_of("~$`';&|<>*?[") == std::string::npos);
    // A line with its own "/c" is already a shell line here, so `isForNext` stays false for it.
    if (!command.shell && !command.entersFolder && expanded.NeedsShell()) {
      command.shell = command.isForNext = true;
      command.options.push_back("/c");
    }
    // The text becomes the single argument, and CommandProcess relies on that when it writes
    // `arguments[0]` unquoted.
    if (command.shell) command.arguments = {EndWithoutFolder(expanded.ShellText(command.environment))};
    // The shell would get the first line alone, and what is to be written into a file would run as commands.
    if (command.shell && GoesOnInNextLine(command.arguments[0]))
      throw Exception(
          FromUnicode(u"コマンドが次の行へ続いているため、実行しません。\r\n\r\n") + command.text +
          FromUnicode(u"\r\n\r\n1 行にまとめるか、プロジェクトオプションの「実行」で「.BAT」をチェックしてください。"));
    commands.push_back(std::move(command));
  }
  return commands;
}

QString ToolMacroTip() {
  static constexpr std::pair<QStringView, QStringView> names[] = {
      {u"%ACTIVE_FULLNAME%", u"編集中のファイルの完全な名前"},
      {u"%ACTIVE_NAME%", u"その名前 (%ACTIVE_PREFIX% 拡張子なし, %ACTIVE_SUFFIX% 拡張子)"},
      {u"%ACTIVE_PATH%", u"そのフォルダ (%ACTIVE_DIR% 末尾の / なし)"},
      {u"%OLDACTIVE_…%", u"直前に編集していたファイル"},
      {u"%PROJECT_…%", u"プロジェクトファイル"},
      {u"%ROW% %COL%", u"キャレットの行と桁 (%ROW0% %COL0% 0 から)"},
      {u"%CURTOKEN%", u"キャレット位置の単語 (%CURFILETOKEN% ファイル名)"},
      {u"%SAVE% %SAVEALL%", u"実行する前に保存"},
      {u"%INPUTQUERY%", u"実行する時に入力"},
      {u"%FILETAG:タグ%", u"ファイルタグの付いたファイル"}};
  QString tip = u"使用できるマクロ:<table>"_s;
  // Both texts are put in by one call of arg, so percent signs in a macro's name aren't searched
  // for placeholders.
  for (const auto& [name, meaning] : names) tip += u"<tr><td>%1&nbsp;&nbsp;</td><td>%2</td></tr>"_s.arg(name, meaning);
  return tip + u"</table>"_s;
}

std::string TranslateBatchFile(std::string_view commands, const std::vector<std::string>& environment,
                               const std::string& arguments) {
  // "%NAME%" is a variable, "%1" and "%*" are arguments, "%%" is the character itself.
  std::string script;
  for (const std::string& line : SplitLines(commands)) {
    // Each step covers a whole character, a lone "%" or a complete percent expression; the
    // branches below set `length` where it is more than one character.
    for (size_t at = 0, length; at < line.size(); at += length) {
      length = CharacterLength(line, at);
      const char next = at + 1 < line.size() ? line[at + 1] : '\0';
      if (line[at] != '%') {
        script.append(line, at, length);
      } else if (next == '%') {
        script += '%';
        length = 2;
      } else if ((next >= '0' && next <= '9') || next == '*') {
        RefuseNames(script, arguments, environment);
        length = 2;
        // Inside an open quote another one would close it, so "%*" is "$*" there and "$@" in
        // quotes elsewhere, which keeps the arguments apart. "%1" outside quotes becomes "${1:?}"
        // in quotes where a value is needed; otherwise it is ${1:+"$1"}, which leaves no empty
        // word when the argument is missing.
        const std::string quote = OpenShellQuote(script) ? "" : "\"";
        if (next == '*')
          script += quote.empty() ? "$*" : "\"$@\"";
        else if (NeedsValue(script, std::string_view(line).substr(at + length)))
          script += quote + "${" + next + ":?}" + quote;
        else
          script += std::string("${") + next + ":+\"$" + next + "\"}";
      } else if (const std::string name = NameBetweenPercents(line, at); !name.empty()) {
        // The name and its two percent signs: "%PATH%" gives 6. It is set first because NeedsValue
        // looks at the text behind them.
        length = name.size() + 2;
        AddVariable(script, name, environment, NeedsValue(script, std::string_view(line).substr(at + length)));
      } else {
        script += '%';
      }
    }
    script += '\n';
  }
  return script;
}

}  // namespace vexlor
