#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <vector>

#include "platform/threads.h"
#include "projects/commands.h"

namespace vexlor {

// The user has asked what runs to stop. Everything that runs then obeys; whoever started it clears this at its end.
inline std::atomic<bool> ProjectAborting = false;

// Empty when it is gone: nothing can run there.
std::string CurrentFolder();

// Runs commands one after another until one fails, through a program beside the editor that can end them with all
// that they start. Their output goes to the message list while it comes, or into lists of lines.
class TProjectExecutor : public WorkerThread {
 public:
  // The commands run in the folder that is current now.
  TProjectExecutor(std::vector<ProjectCommand> commands, std::vector<std::string> environment, bool x64);
  ~TProjectExecutor() override { Stop(); }

  // With a list for errors nothing is shown; without one they come together with the output. Before Resume.
  void SetOutputLists(std::vector<std::string>* output, std::vector<std::string>* errors);

  // These are called on the main thread: a text of whole lines for the message list, and the state of a command that
  // writes one line again and again.
  std::function<void(std::string lines)> OnMessages;
  std::function<void(const std::string& text)> OnStatus;

  // Of the last command, or -1 when it could not run or was stopped. After the end.
  int ExitCode() const { return exitCode_; }

 protected:
  void Execute() override;

 private:
  // What one of the command's two files has brought.
  struct Output {
    std::vector<std::string>* list = nullptr;
    std::string pending = {};  // as it came, without the end of its last line
    bool statusShown = false;
  };

  int Run(const ProjectCommand& command);
  int EnterFolder(const std::string& name);
  // Such as "conda", behind ". conda.sh": only a shell can run it.
  bool IsFunction(const ProjectCommand& command) const;
  std::string FullFolder(const std::string& name) const;
  // Where a line like "cd src && make" does its work: the names in its messages are those from there. Empty for others.
  std::string FolderInside(std::string line) const;
  void TellFolder(const std::string& folder, bool enters);
  void PassOutput(bool ended);
  bool StopAsked() const { return Terminated() || ProjectAborting; }
  void PassLines(Output& output, bool ended);
  void ShowLines(std::string lines);
  void Report(const std::string& line);
  void ShowStatus(const std::string& text);

  const std::vector<ProjectCommand> commands_;
  std::vector<std::string> environment_;
  std::string folder_;
  const bool x64_;
  Output output_, errors_;
  SynchronizedCall showing_;  // the command is read on meanwhile
  int exitCode_ = -1;
  bool left_ = false;  // by an "exit" in a line
};

// "[0] 正常終了", or the code once more in hexadecimal.
std::string DescribeExitCode(int exitCode);

}  // namespace vexlor
