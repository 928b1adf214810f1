#pragma once

#include <string>
#include <vector>

#include "projects/commands.h"

namespace vexlor {

// A running command. However this object ends, the command ends before it.
class CommandProcess {
 public:
  // Throws when it cannot be started. Without `separateErrors` both outputs come as one.
  CommandProcess(const ProjectCommand& command, const std::vector<std::string>& environment, const std::string& folder,
                 bool separateErrors);
  ~CommandProcess();
  CommandProcess(const CommandProcess&) = delete;
  CommandProcess& operator=(const CommandProcess&) = delete;

  // Waits at most so long for output and appends what has come. False when the command has ended and all is read.
  bool Read(std::string& output, std::string& errors, int milliseconds);
  // Asks the command to end with all that it has started.
  void Stop();
  // After its end.
  int ExitCode();
  // "NAME=value", for the next line, from a shell that ran such a line to its end, and not to an "exit" in it.
  std::vector<std::string> Variables() const;
  static std::string TellingVariables(const std::string& line);

 private:
  void WriteParameters(const std::vector<std::string>& options, const ProjectCommand& command);
  void Wait();

  std::string controlFile_;  // it ends when this file appears, or disappears
  bool isParameterFile_ = false;
  bool stopped_ = false;
  int process_ = 0;
  int output_ = -1, errors_ = -1, code_ = -1;
  std::string codeText_;
  int status_ = -1;
};

}  // namespace vexlor
