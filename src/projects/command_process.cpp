/*
 * Starts a command through a separate runner program and follows it over pipes: one for output,
 * one for errors when they are kept apart, and one that brings back the exit code and, after some
 * shell lines, variables. The constructor spawns the runner, and Read is then called until it
 * returns false; from then on ExitCode and Variables find their whole text in `codeText_`. A
 * control file is the way to end the command early: Stop makes it appear or disappear, depending
 * on the mode that the constructor chose.
 */
#include "projects/command_process.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "foundation/file_helpers.h"
#include "foundation/shell_text.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"
#include "projects/private_file.h"

namespace vexlor {

namespace {

constexpr size_t LongestCommandLine = 2048;
constexpr int PipeSize = 1 << 20;
constexpr size_t ReadSize = 1 << 18, MostAtOnce = 1 << 20;
constexpr int TimeToEnd = 3000;

// Both ends are closed on exec, so the child keeps just the copies made by dup2. The destructor
// closes what was not taken, above all the write end: while the parent held one, the read end
// would never report its end.
class Pipe {
 public:
  Pipe() {
    if (pipe2(ends_, O_CLOEXEC) != 0) throw Exception(std::strerror(errno));
    fcntl(ends_[0], F_SETPIPE_SZ, PipeSize);  // the command waits less; the system may refuse it
  }
  ~Pipe() {
    for (int end : ends_)
      if (end >= 0) close(end);
  }
  int WriteEnd() const { return ends_[1]; }
  int TakeReadEnd() { return std::exchange(ends_[0], -1); }

 private:
  int ends_[2];
};

// False when nothing more can come.
bool ReadInto(std::string& text, int& file) {
  // The text grows by a whole block, is read into directly, and is cut back to what came: 10 bytes
  // read onto 5 leave 15.
  const size_t before = text.size();
  text.resize(before + ReadSize);
  const ssize_t count = read(file, text.data() + before, ReadSize);
  text.resize(before + std::max<ssize_t>(count, 0));
  // An interrupted read is no end. Zero bytes or another error closes the file and sets it to -1,
  // which poll passes over and Read takes as finished.
  if (count > 0 || (count < 0 && errno == EINTR)) return true;
  close(std::exchange(file, -1));
  return false;
}

// The folder is checked first because a missing folder and a missing runner give the same error
// number.
std::string WhyNotStarted(int error, const std::string& runner, const std::string& folder) {
  if (!DirectoryExists(folder)) return FromUnicode(u"実行するフォルダがありません: ") + folder;
  if (error == E2BIG) return FromUnicode(u"コマンドか環境変数が長すぎるため、実行できません.");
  return FromUnicode(u"コマンドを実行するプログラムを起動できません: ") + runner + " (" +
         FromUtf8(std::strerror(error)) +
         FromUnicode(
             u")\r\nエディタを更新している場合は、終わってからもう一度実行してください。"
             u"それでも起動できない場合は、エディタをインストールし直してください。");
}

}  // namespace

CommandProcess::CommandProcess(const ProjectCommand& command, const std::vector<std::string>& environment,
                               const std::string& folder, bool separateErrors) {
  Pipe output, errors, code;
  const std::string runner = GetProgramPath() + "tracer64";
  std::vector<std::string> arguments = {runner, "/2", separateErrors ? ":2" : ":1"};
  size_t length = 0;
  bool hasAt = false;
  for (const auto* words : {&command.options, &command.arguments}) {
    for (const std::string& word : *words) {
      length += word.size() + 1;
      hasAt = hasAt || word.find('@') != word.npos;
    }
  }
  // Each word counts with one separator, so "/c" and a text of 2045 bytes make 3 + 2046 = 2049 and
  // go into a file. So does a word with "@", which on the runner's own command line introduces the
  // parameter file.
  isParameterFile_ = hasAt || length >= LongestCommandLine;
  controlFile_ = NewPrivateName(isParameterFile_ ? ".parameter" : ".terminate");
  arguments.insert(arguments.end(), {isParameterFile_ ? "/k" : "/x", FromUtf8(controlFile_)});
  arguments.insert(arguments.end(), command.options.begin(), command.options.end());
  arguments.push_back("--");
  if (isParameterFile_) {
    // The runner's own name is left out of the file. What is written includes the control options
    // and the "--" that ends the options; the command line then shrinks to two words.
    WriteParameters({arguments.begin() + 1, arguments.end()}, command);
    arguments = {runner, "@" + FromUtf8(controlFile_)};
  } else {
    arguments.insert(arguments.end(), command.arguments.begin(), command.arguments.end());
  }

  std::vector<std::string> texts, variables = environment;
  // `texts` and `variables` must live until posix_spawn has returned, since the arrays made by
  // `pointers` refer to their characters.
  for (const std::string& argument : arguments) texts.push_back(ToUtf8(argument));
  variables.insert(variables.end(), command.environment.begin(), command.environment.end());
  // The number matches the descriptor onto which the write end of `code` is copied below.
  variables.push_back("VEXLOR_EXIT_CODE_TO=3");
  auto pointers = [](const std::vector<std::string>& strings) {
    std::vector<char*> result;
    for (const std::string& string : strings) result.push_back(const_cast<char*>(string.c_str()));
    result.push_back(nullptr);
    return result;
  };

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  // The child carries these out in this order. Standard input is empty, so a command that reads it
  // gets the end at once instead of waiting.
  posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&actions, output.WriteEnd(), 1);
  posix_spawn_file_actions_adddup2(&actions, separateErrors ? errors.WriteEnd() : output.WriteEnd(), 2);
  posix_spawn_file_actions_adddup2(&actions, code.WriteEnd(), 3);
  posix_spawn_file_actions_addchdir_np(&actions, ToUtf8(folder).c_str());
  const int error =
      posix_spawn(&process_, texts[0].c_str(), &actions, nullptr, pointers(texts).data(), pointers(variables).data());
  posix_spawn_file_actions_destroy(&actions);
  // posix_spawn returns its error instead of setting errno. No destructor runs for an object whose
  // constructor throws, so the control file has to be removed here.
  if (error != 0) {
    process_ = 0;
    unlink(controlFile_.c_str());
    throw Exception(WhyNotStarted(error, runner, folder));
  }
  output_ = output.TakeReadEnd();
  if (separateErrors) errors_ = errors.TakeReadEnd();
  code_ = code.TakeReadEnd();
}

// The read ends are closed before the wait, so that a command blocked on a full pipe fails in its
// write and can go on to end. `code_` stays open because Wait watches it, and the control file is
// removed last because its presence may be the request to end.
CommandProcess::~CommandProcess() {
  if (process_) Guard([this] { Stop(); });
  for (int file : {output_, errors_}) {
    if (file >= 0) close(file);
  }
  Wait();
  if (code_ >= 0) close(code_);
  unlink(controlFile_.c_str());
}

// What the shell is to read stands there as it is, everything else so that it comes back word for word.
void CommandProcess::WriteParameters(const std::vector<std::string>& options, const ProjectCommand& command) {
  std::string text;
  // An empty word becomes a pair of quotes; otherwise it would vanish and the later arguments
  // would move up.
  auto add = [&](const std::string& word) {
    text += (text.empty() ? "" : " ") + (word.empty() ? "\"\"" : QuoteCommandLineArg(word));
  };
  std::ranges::for_each(options, add);
  if (command.shell) {
    text += " " + command.arguments[0];
  } else {
    std::ranges::for_each(command.arguments, add);
  }
  CreatePrivateFile(controlFile_, ToUtf8(text));
}

// The first poll waits, the following ones just collect what is already there. Finished files are
// -1, which poll ignores. The sizes include what the caller passed in: from empty strings and with
// one busy stream, four full reads give exactly 1048576 bytes and a fifth ends the loop, so the
// caller gets its turn even if output never pauses.
bool CommandProcess::Read(std::string& output, std::string& errors, int milliseconds) {
  pollfd files[] = {{output_, POLLIN, 0}, {errors_, POLLIN, 0}, {code_, POLLIN, 0}};
  for (int wait = milliseconds; poll(files, 3, wait) > 0; wait = 0) {
    if (files[0].revents && !ReadInto(output, output_)) files[0].fd = -1;
    if (files[1].revents && !ReadInto(errors, errors_)) files[1].fd = -1;
    if (files[2].revents && !ReadInto(codeText_, code_)) files[2].fd = -1;
    if (output.size() + errors.size() > MostAtOnce) break;
  }
  return output_ >= 0 || errors_ >= 0 || code_ >= 0;
}

void CommandProcess::Stop() {
  if (std::exchange(stopped_, true)) return;
  if (isParameterFile_) {
    unlink(controlFile_.c_str());
  } else {
    CreatePrivateFile(controlFile_, "");
  }
}

// The runner ends soon after it was asked to, whatever the command does.
void CommandProcess::Wait() {
  if (!process_) return;
  // With no events asked for, unread data doesn't end this wait; the closing of the last write end
  // does. If that takes longer than three seconds, the runner is killed. When Read has already
  // seen the end, `code_` is -1 and there is nothing to wait for but the process itself.
  pollfd end = {code_, 0, 0};
  if (code_ >= 0 && poll(&end, 1, TimeToEnd) == 0) kill(process_, SIGKILL);
  while (waitpid(process_, &status_, 0) < 0 && errno == EINTR) {
  }
  process_ = 0;
}

// The code is the last line, behind any variables, each of which ends in a zero byte. From "A=1",
// a zero byte and "2\n", the search finds position 3 and the number is read from 4. Without a zero
// byte, npos + 1 is 0 and reading starts at the front.
int CommandProcess::ExitCode() {
  Wait();
  if (codeText_.ends_with('\n')) return std::atoi(codeText_.c_str() + (codeText_.rfind('\0') + 1));
  return -1;  // the runner itself was ended
}

std::vector<std::string> CommandProcess::Variables() const {
  std::vector<std::string> variables;
  std::istringstream text(codeText_);
  // Zero bytes divide the entries, so values may contain line breaks. The piece behind the last
  // zero byte, the exit code, reaches the end of the text and is dropped.
  for (std::string each; std::getline(text, each, '\0') && !text.eof();) variables.push_back(each);
  return variables;
}

// The quoted line is one word for eval. If it fails, the shell exits with its status and tells no
// variables. Known names are kept between line breaks so that a search matches whole names. At the
// end env writes through descriptor 3 of the parent process, the pipe that Read collects into
// `codeText_`.
std::string CommandProcess::TellingVariables(const std::string& line) {
  // Alone, as from "cd $(git rev-parse --show-toplevel)", "cd" would lead home, and there the next lines could do harm.
  // Bash reads all that stands in braces before it runs any of it: behind "set -v" it would show the rest to the user.
  return FromUnicode(
             u"cd() { [ \"$1\" ] || { echo 'cd: フォルダ名が空です。ホームには「cd ~」で移動します。' >&2; exit 1; }; "
             u"command cd \"$@\" 2> /dev/null || { echo \"cd: フォルダに移動できません: $*\" >&2; false; }; }; ") +
         "VEXLOR_KNOWN=$'\\n'$(compgen -v)$'\\n' VEXLOR_HOST=$HOSTNAME; { eval -- " + QuoteForShell(line) + R"(
case $? in 0) set +efux ;; *) exit ;; esac 2> /dev/null
unset -f cd
IFS=$' \t\n'
for VEXLOR_NAME in $(compgen -v); do
  VEXLOR_VALUE=${!VEXLOR_NAME}
  # No program could start with a longer one.
  [[ $VEXLOR_KNOWN == *$'\n'$VEXLOR_NAME$'\n'* || ${#VEXLOR_VALUE} -gt 100000 ]] || export $VEXLOR_NAME
done
# Bash sets it by itself, and servers bind to what they find there.
[[ $HOSTNAME == "$VEXLOR_HOST" ]] || export HOSTNAME
compgen -A function > /dev/null && export -f $(compgen -A function)
unset VEXLOR_{KNOWN,HOST,NAME,VALUE}
/usr/bin/env -0 > /proc/$PPID/fd/3
})";
}

}  // namespace vexlor
