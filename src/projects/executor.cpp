/*
 * Runs a list of commands on a worker thread, one after another, and passes on what they write.
 * Execute calls Run for each until one fails, a line ends with "exit" or a stop is asked for. Each
 * command is a process of its own, so folder_ and environment_ carry the folder and the variables
 * from one to the next. Run collects raw output in the pending texts, and PassLines turns it into
 * whole lines for the lists or the message list, or into a status text for a line that is
 * rewritten in place.
 */
#include "projects/executor.h"

#include <cstring>
#include <filesystem>
#include <set>

#include "foundation/file_helpers.h"
#include "foundation/shell_text.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "projects/command_process.h"
#include "projects/output_text.h"

namespace vexlor {

namespace {

// A line that grows beyond this is shown in pieces.
constexpr size_t LongestLine = 1 << 20;
// Much output is passed on in few large steps, so that the window has time for the user.
constexpr int ShortestStep = 50, LongestWait = 100;
constexpr size_t LargestStep = 1 << 20;

// A CR at the very end doesn't count, because its LF may still be on the way: "10%\r20%" gives
// true, "a\r\n" and "a\r" give false.
bool HasLoneCR(std::string_view text) {
  for (size_t at = 0; (at = text.find('\r', at)) != text.npos; ++at)
    if (at + 1 < text.size() && text[at + 1] != '\n') return true;
  return false;
}

}  // namespace

std::string CurrentFolder() {
  // With an error code the call doesn't throw when the folder is gone; the path is then empty.
  std::error_code gone;
  return FromUtf8(std::filesystem::current_path(gone).string());
}

TProjectExecutor::TProjectExecutor(std::vector<ProjectCommand> commands, std::vector<std::string> environment, bool x64)
    : commands_(std::move(commands)), environment_(std::move(environment)), folder_(CurrentFolder()), x64_(x64) {}

// The lists stay the caller's and are filled on the worker thread, so they must live until it has
// ended.
void TProjectExecutor::SetOutputLists(std::vector<std::string>* output, std::vector<std::string>* errors) {
  output_.list = output;
  errors_.list = errors;
}

void TProjectExecutor::Execute() {
  exitCode_ = 0;
  try {
    for (const ProjectCommand& command : commands_) {
      // Asked before each command, so that a stop between two of them also ends in -1. left_ ends
      // the run, too, but keeps the exit code 0.
      exitCode_ = StopAsked() ? -1 : Run(command);
      if (exitCode_ != 0 || left_) break;
    }
  } catch (const Exception& error) {
    exitCode_ = -1;
    Report("ERROR: " + error.Message());
  }
  Report(FromUnicode(u"- 終了ｺｰﾄﾞ: ") + DescribeExitCode(exitCode_) + ".");
  // The last text may still be on its way to the main thread.
  showing_.Wait();
}

int TProjectExecutor::Run(const ProjectCommand& command) {
  // A program that isn't there counts as success and is passed over without a message. Relative
  // names are looked up in folder_, which earlier commands may have changed.
  if (command.ifThere && !command.arguments.empty()) {
    const std::string& program = command.arguments[0];
    if (!FileExists(IsAbsolutePath(program) ? program : IncludeTrailingSlash(folder_) + program)) return 0;
  }
  Report(FromUnicode(u"- ｺﾏﾝﾄﾞ: ") + command.text + FromUnicode(x64_ ? u" を実行中(x64)..." : u" を実行中..."));
  if (command.entersFolder) return EnterFolder(command.arguments[1]);
  // Alone, these do nothing that lasts; "set -a; . ./.env; set +a" does.
  static const std::set<std::string> endWithTheirShell = {"alias", "set", "ulimit", "umask"};
  if (command.shell && endWithTheirShell.contains(LastShellCommand(command.arguments[0])[0]) &&
      command.arguments[0].find_first_of(";&|") == std::string::npos)
    Report(
        FromUnicode(u"  この行は、次の行に影響しません。すべての行を一つのシェルで実行するには、"
                    u"プロジェクトオプションの「実行」で「.BAT」をチェックしてください。"));
  // A copy, as the line may be rewritten for the shell while messages and FolderInside use the
  // original text.
  ProjectCommand started = command;
  if (IsFunction(command)) {
    started.shell = started.isForNext = true;
    started.options.push_back("/c");
    started.arguments = {""};
    // Quoting each word lets the shell pass the function the same arguments, also those with
    // spaces.
    for (const std::string& word : command.arguments) started.arguments[0] += QuoteForShell(word) + " ";
  }
  if (started.isForNext) started.arguments[0] = CommandProcess::TellingVariables(started.arguments[0]);
  const std::string inside = command.shell ? FolderInside(command.text) : "";
  if (!inside.empty()) TellFolder(inside, true);
  CommandProcess process(started, environment_, folder_, errors_.list != nullptr);
  bool stopping = false;
  QElapsedTimer sinceStep;
  for (int wait = LongestWait; process.Read(output_.pending, errors_.pending, wait);) {
    // If output was passed on 20 ms ago, the next Read waits at most 30 ms more. The first output
    // goes out at once because the timer isn't valid yet, and more than LargestStep doesn't wait
    // at all.
    const qint64 left = sinceStep.isValid() ? ShortestStep - sinceStep.elapsed() : 0;
    const size_t size = output_.pending.size() + errors_.pending.size();
    wait = size > 0 && left > 0 ? static_cast<int>(left) : LongestWait;
    if (size > 0 && (left <= 0 || size > LargestStep)) {
      PassOutput(false);
      sinceStep.start();
    }
    // Stop is called once. Reading then goes on until the process has ended, so its last output
    // still arrives.
    if (stopping || !StopAsked()) continue;
    stopping = true;
    Report(FromUnicode(u"- 中断しています..."));
    process.Stop();
  }
  PassOutput(true);
  if (stopping) Report(FromUnicode(u" - 中断しました."));
  const int exitCode = process.ExitCode();
  std::string next = folder_;
  if (!stopping && exitCode == 0 && started.isForNext) {
    // No variables mean that the shell ended before it could tell them.
    if (std::vector<std::string> variables = process.Variables(); !variables.empty()) {
      environment_ = std::move(variables);
      const auto place =
          std::ranges::find_if(environment_, [](const auto& entry) { return entry.starts_with("PWD="); });
      if (place != environment_.end()) next = FromUtf8(place->substr(4));
    } else {  // such as "cd build || exit 0", before lines that delete
      left_ = true;
      if (&command != &commands_.back()) Report(FromUnicode(u"  exit で終了したため、次の行は実行しません。"));
    }
  }
  // For "cd src && make" from /p, /p/src was announced before the start. If the shell ends in /p,
  // it is left again; if it ends in /p/src, nothing is said; if it ends in /p/lib, src is left and
  // lib entered.
  if (!inside.empty() && next != inside) TellFolder(inside, false);
  if (next != folder_ && next != inside) TellFolder(next, true);
  folder_ = next;
  // A command that ends with 0 although it was stopped must not count as a success.
  return stopping && exitCode == 0 ? -1 : exitCode;
}

bool TProjectExecutor::IsFunction(const ProjectCommand& command) const {
  if (command.shell || command.arguments.empty()) return false;
  // This is how bash exports a function to its child processes.
  const std::string start = "BASH_FUNC_" + ToUtf8(command.arguments[0]) + "%%=";
  return std::ranges::any_of(environment_, [&](const std::string& entry) { return entry.starts_with(start); });
}

std::string TProjectExecutor::FullFolder(const std::string& name) const {
  // Without a trailing slash, so that Run can compare folders as plain texts.
  return ExcludeTrailingSlash(ExpandFileName(IsAbsolutePath(name) ? name : IncludeTrailingSlash(folder_) + name));
}

std::string TProjectExecutor::FolderInside(std::string line) const {
  // Without a space, find gives npos, and adding 1 makes it 0, so nothing is erased.
  if (line.starts_with('/')) line.erase(0, line.find(' ') + 1);  // "/w"
  // Steps by whole characters, as a later byte of one could look like a separator. In "cd src &&
  // make" it stops at 7, leaving "cd src". A line without a separator, or with a second "cd "
  // behind it, gives an empty result.
  size_t end = 0;
  while (end < line.size() && !std::strchr("&;|", line[end])) end += CharacterLength(line, end);
  if (!line.starts_with("cd ") || end == line.size() || line.find("cd ", end) != line.npos) return {};
  const std::vector<std::string> words = LastShellCommand(Trim(line.substr(0, end)));
  const std::string folder = words.size() == 2 ? FullFolder(words[1]) : "";
  return DirectoryExists(folder) ? folder : "";
}

int TProjectExecutor::EnterFolder(const std::string& name) {
  const std::string folder = FullFolder(name);
  if (!DirectoryExists(folder)) {
    Report(FromUnicode(u"フォルダがありません: ") + folder);
    return 1;
  }
  // The old entries go first, so that each name stands in the environment once. OLDPWD is then set
  // before folder_ changes.
  std::erase_if(environment_,
                [](const auto& entry) { return entry.starts_with("PWD=") || entry.starts_with("OLDPWD="); });
  environment_.push_back("OLDPWD=" + ToUtf8(folder_));  // for "cd -"
  environment_.push_back("PWD=" + ToUtf8(folder));
  folder_ = folder;
  TellFolder(folder, true);
  return 0;
}

// As make says it: the names in later messages are those from there.
void TProjectExecutor::TellFolder(const std::string& folder, bool enters) {
  Report(FromUnicode(u"cd: ディレクトリ '") + folder + FromUnicode(enters ? u"' に入ります" : u"' から出ます"));
}

void TProjectExecutor::PassOutput(bool ended) {
  PassLines(output_, ended);
  PassLines(errors_, ended);
}

void TProjectExecutor::PassLines(Output& output, bool ended) {
  std::string& pending = output.pending;
  // An unfinished last line gets an end, so that the next message doesn't join it.
  if (ended && !pending.empty() && pending.back() != '\n') {
    RemoveHalfCharacter(pending);
    pending += "\r\n";
  }
  // Without a line end, npos + 1 gives 0 and everything waits for more. "ab\ncd" gives 3, and "cd"
  // stays pending.
  size_t size = ended ? pending.size() : pending.rfind('\n') + 1;
  if (size == 0 && pending.size() > LongestLine) size = LastCharacter(pending);
  if (size > 0) {
    // Only a view into pending, so it must be decoded before the erase.
    const std::string_view whole(pending.data(), size);
    std::string lines = HasLoneCR(whole) ? DecodeOutput(LastStates(whole)) : DecodeOutput(whole);
    pending.erase(0, size);  // and keeps its memory
    if (output.list) {
      std::ranges::move(SplitLines(lines), std::back_inserter(*output.list));
    } else {
      ShowLines(WithoutColours(std::move(lines)));
    }
    if (std::exchange(output.statusShown, false)) ShowStatus({});
  }
  if (!HasLoneCR(pending)) return;
  // The search leaves out a CR at the very end. From "10%\r20%\r3", "20%" becomes the status, as
  // the last finished state, and "3" stays pending.
  const size_t end = pending.rfind('\r', pending.size() - 2);
  const std::string states = pending.substr(0, end);
  pending.erase(0, end + 1);
  ShowStatus(WithoutColours(DecodeOutput(states.substr(states.rfind('\r') + 1))));
  output.statusShown = true;
}

void TProjectExecutor::ShowLines(std::string lines) {
  if (OnMessages) showing_.Start([this, lines = std::move(lines)]() mutable { OnMessages(std::move(lines)); });
}

void TProjectExecutor::Report(const std::string& line) {
  if (!errors_.list) ShowLines(line);
}

void TProjectExecutor::ShowStatus(const std::string& text) {
  if (OnStatus) Synchronize([&] { OnStatus(text); });
}

std::string DescribeExitCode(int exitCode) {
  // For -1 the result ends in "(FFFFFFFFh)": the opening bracket comes from the text below.
  char hex[16];
  std::snprintf(hex, sizeof hex, "%08Xh)", static_cast<unsigned>(exitCode));
  const std::string number = "[" + std::to_string(exitCode) + "] ";
  if (exitCode == 0) return number + FromUnicode(u"正常終了");
  return number + FromUnicode(u"異常終了(") + hex;
}

}  // namespace vexlor
