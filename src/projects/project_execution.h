#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "workbench/project.h"
#include "workbench/workbench.h"

namespace vexlor {

class FileSaver;
class MessageWindow;
class TAction;
class TMenuItem;
class TMessageList;
class TProjectExecutor;
struct ProjectCommand;
struct TExecFormat;

// Runs the recipes of the open project: their commands with the output in the message list, or their scripts. Finds
// the errors in what they have written.
class ProjectExecution : public QObject, public ProjectRunner {
 public:
  ProjectExecution(Workbench& workbench, FileSaver& saver, MessageWindow& messages);
  ~ProjectExecution() override;

  // Starts the current recipe, or asks the running one to stop; false when there is none, or files are being searched.
  bool ProjectExecute();
  // These return when all has ended.
  int ProjectExecute(const std::string& name) override;
  void ProjectExecuteAll();
  std::vector<std::string> ExecuteFormatNames() override;
  // The recipe that the user has chosen.
  std::string CurrentFormat() const;
  void SetCurrentFormat(const std::string& name);

  // Of the last run; scripts that are run as a recipe set it.
  int lastExitCode = 0;

  // Selects the next error from that row on that names a place, and goes there unless `selectOnly`. A negative row is
  // the selected one. The extra words tell errors like those of the recipe, in this call only.
  bool TagJumpAtError(int startRow, const std::string& extraWords, bool selectOnly);

  // The project has a recipe, and a current one, afterwards.
  void UpdateExecuteFormatMenu();

 private:
  void BindCommands();
  void FillMenu(TMenuItem& menu);
  TORVConfigElement& Formats();
  void Start(const std::string& name);
  void StartCommands(const TExecFormat& format);
  std::string UnsavedFileInFront() const;
  void CommandsEnded(const std::string& unsaved);
  std::string FolderOfRun() const;
  bool EnterProjectFolder();
  bool FindMakefile(std::vector<std::string>& lines);
  std::vector<ProjectCommand> PrepareBatch(const TExecFormat& format, const ToolVariables& variables);
  void RunMacros(const TExecFormat& format);
  void Ended(int exitCode);
  void ForgetBatchCopy();
  void UpdateCommand(TAction& action);
  void WaitForEnd();
  int AskForError(TMessageList& list, int startRow);
  std::string ErrorWords(const std::string& extraWords);

  Workbench& workbench_;
  FileSaver& saver_;
  MessageWindow& messages_;
  const std::string startFolder_;          // where the editor was started
  std::string lastFolder_ = startFolder_;  // of the last run beside a makefile
  std::unique_ptr<TProjectExecutor> executor_;
  std::string executing_;      // the recipe that runs or has run last
  bool runsAll_ = false;       // one after another
  bool awaited_ = false;       // a script or a series goes on after it: no question may hold that up
  std::string batchCopy_;      // what the shell reads while it runs
  QElapsedTimer sinceSwitch_;  // since the user has started or stopped a run, or one has ended
};

}  // namespace vexlor
