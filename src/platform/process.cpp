#include "platform/process.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QSocketNotifier>

#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

std::vector<char*> Pointers(const std::vector<std::string>& texts) {
  std::vector<char*> pointers;
  for (const std::string& text : texts) pointers.push_back(const_cast<char*>(text.data()));
  pointers.push_back(nullptr);
  return pointers;
}

}  // namespace

int64_t StartProgram(const std::vector<std::string>& arguments, std::string_view folder,
                     const std::vector<std::string>* environment, int output) {
  if (arguments.empty()) return 0;
  // On a file server that is gone the new process would block, and this one would wait for it.
  for (const std::string_view path : {std::string_view(arguments.front()), folder})
    if (IsAbsolutePath(path) && !FileAnswers(path)) return 0;
  std::vector<std::string> texts;
  for (const std::string& argument : arguments) texts.push_back(ToUtf8(argument));
  const std::vector<char*> pointers = Pointers(texts);
  const std::string place = ToUtf8(ExcludeTrailingSlash(ExpandFileName(folder)));
  // Ready before the fork: another thread may hold the environment's lock then, and the copy would wait for ever.
  std::vector<std::string> own = {"PWD=" + place};  // make believes it
  for (char** entry = environ; *entry; ++entry)
    if (!std::string_view(*entry).starts_with("PWD=")) own.push_back(*entry);
  const std::vector<char*> variables = Pointers(environment ? *environment : own);

  // Forking twice makes the program an orphan, so that the system cleans up after it when it ends. Through the pipe
  // comes its process number, and then 1 if it could not be started.
  int report[2];
  if (pipe2(report, O_CLOEXEC) != 0) return 0;
  const pid_t between = fork();
  if (between == 0) {
    setsid();
    if (fork() == 0) {
      const pid_t self = getpid();
      bool told = write(report[1], &self, sizeof self) == sizeof self;
      const int nothing = open("/dev/null", O_RDWR);
      dup2(nothing, STDIN_FILENO);
      for (int number : {STDOUT_FILENO, STDERR_FILENO})
        if (output >= 0) dup2(output, number);
      if (told && (folder.empty() || chdir(place.c_str()) == 0))
        execvpe(pointers[0], pointers.data(), variables.data());
      const pid_t failed = 1;
      told = write(report[1], &failed, sizeof failed);
      _exit(told ? 127 : 126);
    }
    _exit(0);
  }
  close(report[1]);
  if (between > 0) waitpid(between, nullptr, 0);
  pid_t told[2] = {0, 0};
  ssize_t length = 0, count;
  while ((count = read(report[0], reinterpret_cast<char*>(told) + length, sizeof told - length)) > 0) length += count;
  close(report[0]);
  return told[1] ? 0 : told[0];
}

void WhenProgramEnds(int64_t process, QObject& owner, std::function<void()> ended) {
  const int file = static_cast<int>(syscall(SYS_pidfd_open, static_cast<pid_t>(process), 0));
  const auto call = [ended = std::move(ended)] { Guard(ended); };
  if (file < 0) return QTimer::singleShot(0, &owner, call);  // it has ended already
  auto* notifier = new QSocketNotifier(file, QSocketNotifier::Read, &owner);
  QObject::connect(notifier, &QObject::destroyed, [file] { close(file); });
  QObject::connect(notifier, &QSocketNotifier::activated, &owner, [=] {
    notifier->setEnabled(false);
    notifier->deleteLater();
    call();
  });
}

std::vector<std::string> SplitCommandLine(std::string_view commandLine) {
  std::vector<std::string> arguments;
  for (std::string argument; TakeArgument(commandLine, argument);) arguments.push_back(argument);
  return arguments;
}

bool TakeArgument(std::string_view& commandLine, std::string& argument) {
  auto isBlank = [](char byte) { return byte == ' ' || byte == '\t'; };
  size_t at = 0;
  while (at < commandLine.size() && isBlank(commandLine[at])) ++at;
  const bool found = at < commandLine.size();
  argument.clear();
  for (bool quoted = false; at < commandLine.size() && (quoted || !isBlank(commandLine[at]));) {
    const size_t length = CharacterLength(commandLine, at);
    size_t backslashes = 0;
    while (length == 1 && at + backslashes < commandLine.size() && commandLine[at + backslashes] == '\\') ++backslashes;
    if (commandLine.substr(at + backslashes, 1) == "\"" && length == 1) {
      argument.append(backslashes / 2, '\\');
      if (backslashes % 2) {
        argument += '"';
      } else {
        quoted = !quoted;
      }
      at += backslashes + 1;
    } else {
      const size_t taken = std::max(length, backslashes);
      argument.append(commandLine, at, taken);
      at += taken;
    }
  }
  commandLine.remove_prefix(at);
  return found;
}

std::string QuoteCommandLineArg(std::string_view text) {
  if (std::ranges::all_of(text, [](char byte) { return byte > ' ' && byte != '"'; })) return std::string(text);
  std::string result = "\"";
  size_t backslashes = 0;
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    const char byte = length == 1 ? text[at] : 'x';
    if (byte == '"') result.append(backslashes + 1, '\\');
    backslashes = byte == '\\' ? backslashes + 1 : 0;
    result.append(text, at, length);
  }
  return result.append(backslashes, '\\') + '"';
}

std::string FindProgram(std::string_view name) {
  return FromUnicode(QStandardPaths::findExecutable(ToUnicode(name)));
}

bool IsProcessElevated() {
  return geteuid() == 0;
}

}  // namespace vexlor
