#include "projects/project_execution.h"

#include <filesystem>

#include "controls/menu_images.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "documents/message_entry.h"
#include "documents/project_file.h"
#include "files/save_files.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "picking/message_window.h"
#include "platform/abort.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "projects/execute_format.h"
#include "projects/executor.h"
#include "projects/private_file.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/notify_beep.h"
#include "workbench/program_menus.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

constexpr int ShortestPause = 500;  // between two clicks on the command that starts and stops

// False also where something else stands there, such as a pipe, which would be read without an end.
bool HoldsText(const std::string& name, const std::string& text) {
  try {
    return ReadWholeFile(name) == text;
  } catch (const EStreamError&) {
    return false;
  }
}

bool HasMakefile(const std::string& folder) {
  return std::ranges::any_of(std::initializer_list<const char*>{"GNUmakefile", "makefile", "Makefile"},
                             [&](const char* name) { return FileExists(folder + "/" + name); });
}

}  // namespace

ProjectExecution::ProjectExecution(Workbench& workbench, FileSaver& saver, MessageWindow& messages)
    : workbench_(workbench), saver_(saver), messages_(messages), startFolder_(CurrentFolder()) {
  BindCommands();
  workbench.project.runner = this;
  messages.TagJumpAtError = [this](int startRow, bool selectOnly) { return TagJumpAtError(startRow, "", selectOnly); };
  workbench.project.OnApplyOptions([this] { UpdateExecuteFormatMenu(); });
  UpdateExecuteFormatMenu();
}

ProjectExecution::~ProjectExecution() {
  executor_.reset();  // ends what still runs
  ForgetBatchCopy();
  workbench_.project.runner = nullptr;
  messages_.TagJumpAtError = nullptr;
}

void ProjectExecution::BindCommands() {
  const RunningJobs& running = workbench_.running;
  TAction& execute = workbench_.commands.Bind(
      "ProjectExecute1",
      [this] {
        if (sinceSwitch_.isValid() && sinceSwitch_.elapsed() < ShortestPause) {
          workbench_.status.ShowStatus(
              FromUnicode(u"プロジェクト実行ボタンの連打が確認された為、シャットアウトしました"
                          u"(少なくとも0.5秒、間を置いて下さい)."));
          return;
        }
        sinceSwitch_.start();
        // The menu that the command came from closes first.
        QTimer::singleShot(1, this, [this] { Guard([this] { ProjectExecute(); }); });
      },
      [this](TAction& action) { UpdateCommand(action); });
  execute.OnCall = [this] { return ProjectExecute(); };
  workbench_.commands.BindWhen(
      "ProjectExecuteAll1", [this] { ProjectExecuteAll(); }, [&] { return !running.Any(); });
  // A second start of the program may open another project here while all recipes run. Its recipes aren't meant.
  workbench_.project.OnLoaded([this] { runsAll_ = false; });
  for (const char* command : {"ProjectExecuteFormat1", "ProjectExecute1"})
    workbench_.menus.FillMenu(command, [this](TMenuItem& menu) { FillMenu(menu); });
}

// One command starts and stops.
void ProjectExecution::UpdateCommand(TAction& action) {
  const RunningJobs& running = workbench_.running;
  action.SetEnabled(!running.fileSearch && !running.fileReplace);
  action.SetImageIndex(MenuImages::Get().Index(running.project ? "stop" : "run"));
  action.SetCaption(running.project ? u"プロジェクトの実行を停止(&G)"_s : u"プロジェクトを実行(&G)"_s);
  action.SetHint(running.project ? u"プロジェクトの実行を停止"_s : u"プロジェクトを実行"_s);
}

void ProjectExecution::FillMenu(TMenuItem& menu) {
  const std::string current = CurrentFormat();
  for (const std::string& name : ExecuteFormatNames()) {
    TMenuItem& item = menu.Add(ToUnicode(EscapeAmpersands(name)));
    item.RadioItem = true;
    item.Default = name == current;
    item.SetChecked(name == current);
    item.SetEnabled(!workbench_.running.project);
    item.OnClick = [this, name](TMenuItem&) { SetCurrentFormat(name); };
  }
}

TORVConfigElement& ProjectExecution::Formats() {
  return *workbench_.project.Options().GetElement("ExecuteFormats", true);
}

std::vector<std::string> ProjectExecution::ExecuteFormatNames() {
  std::vector<std::string> names;
  const TORVConfigElement* formats = workbench_.project.Options().GetElement("ExecuteFormats");
  for (int i = 0; formats && i < formats->GetChildCount(); ++i) names.push_back(formats->GetChild(i)->Caption());
  return names;
}

std::string ProjectExecution::CurrentFormat() const {
  const TORVConfigElement* desktop = workbench_.project.Desktop().GetElement("Desktop");
  return DesktopLayout::ExecuteFormat(desktop);
}

void ProjectExecution::SetCurrentFormat(const std::string& name) {
  if (name != CurrentFormat())
    DesktopLayout::ExecuteFormat.Write(*workbench_.project.Desktop().GetElement("Desktop", true), name);
}

void ProjectExecution::UpdateExecuteFormatMenu() {
  // Each project gets this recipe. That alone is no change about which the user has to be asked at the end.
  TORVConfigFile& config = workbench_.project.Config();
  const bool modified = config.Modified();
  if (Formats().GetChildCount() == 0) AddDefaultExecFormat(Formats());
  if (!modified) config.SetModified(false);
  const std::vector<std::string> names = ExecuteFormatNames();
  if (std::ranges::find(names, CurrentFormat()) == names.end()) SetCurrentFormat(names[0]);
}

bool ProjectExecution::ProjectExecute() {
  const RunningJobs& running = workbench_.running;
  if (running.fileSearch || running.fileReplace) return false;
  if (running.project) {
    ProjectAborting = true;
    workbench_.status.ShowStatus(FromUnicode(u" - プロジェクト ") + executing_ +
                                 FromUnicode(u" の実行を中断しています..."));
    if (ScriptEvents* scripts = workbench_.documents.events.scripts) scripts->ExecuteMacroEvent("PROJECT_ABORTING");
    return true;
  }
  const std::string name = CurrentFormat();
  if (name.empty()) return false;
  Start(name);
  return true;
}

int ProjectExecution::ProjectExecute(const std::string& name) {
  SetCurrentFormat(name);
  if (workbench_.running.project) return -1;
  const auto done = qScopeGuard([this, before = std::exchange(awaited_, true)] { awaited_ = before; });
  if (!ProjectExecute()) return -1;
  WaitForEnd();
  return workbench_.running.project ? -1 : lastExitCode;
}

void ProjectExecution::ProjectExecuteAll() {
  DocumentEvents& events = workbench_.documents.events;
  events.Raise(PluginEvent::ProjectExecutingAll, "PROJECT_EXECUTING_ALL");
  const std::string before = CurrentFormat();
  messages_.BeginRun();
  runsAll_ = true;
  const auto done = qScopeGuard([this] { runsAll_ = false; });
  for (const std::string& name : ExecuteFormatNames())
    if (ProjectExecute(name) != 0 || !runsAll_) break;
  if (!before.empty() && runsAll_) SetCurrentFormat(before);
  events.Raise(PluginEvent::ProjectExecutedAll, "PROJECT_EXECUTED_ALL");
  if (workbench_.documents.phase < ProgramPhase::Ending) saver_.TabCheckFileUpdates();
}

void ProjectExecution::Start(const std::string& name) {
  executing_ = name;
  workbench_.status.ShowStatus(FromUnicode(u" - プロジェクト ") + name + FromUnicode(u" を実行中..."));
  workbench_.running.project = true;
  lastExitCode = 0;
  ProjectAborting = false;
  workbench_.commands.FindMenuTag("ProjectExecute1")->Update();
  if (!runsAll_) messages_.BeginRun();
  try {
    workbench_.documents.events.Raise(PluginEvent::ProjectExecuting, "PROJECT_EXECUTING");
    if (!EnterProjectFolder()) return Ended(-1);
    const TORVConfigElement* element = Formats().GetChildByCaption(name);
    const TExecFormat format = element ? TExecFormat(*element) : DefaultExecFormat();
    if (format.Kind == TExecFormat::Command) return StartCommands(format);
    if (format.Kind == TExecFormat::Macro) return RunMacros(format);
    workbench_.status.ShowStatus(FromUnicode(u" - プロジェクト ") + name +
                                 FromUnicode(u" の実行形式の種類が不明な為、実行できません."));
    Ended(-1);
  } catch (const EAbort& end) {  // such as a saving that the user has called off
    Ended(-1);
    workbench_.status.ShowStatus(end.Message());
  } catch (...) {
    Ended(-1);
    Guard([] { throw; });  // shown here, since who waits for the run only gets its exit code
  }
}

// Without a project the commands run beside the file in front. A makefile above it is meant where the editor was
// started beside that, or where one was used last and F4 has led from there into a folder without one.
std::string ProjectExecution::FolderOfRun() const {
  const std::string project = workbench_.project.Folder();
  if (!project.empty()) return project;
  const std::string inFront = workbench_.tabs.FolderInFront();
  const auto isBelowMakefile = [&](const std::string& folder) {
    return inFront.starts_with(IncludeTrailingSlash(folder)) && HasMakefile(folder);
  };
  if (inFront.empty() || isBelowMakefile(startFolder_)) return startFolder_;
  return isBelowMakefile(lastFolder_) && !HasMakefile(inFront) ? lastFolder_ : inFront;
}

// False when it can't be opened, which is told. In another folder the commands could do harm.
bool ProjectExecution::EnterProjectFolder() {
  const std::string folder = FolderOfRun();
  if (folder.empty()) return true;
  std::error_code error = std::make_error_code(std::errc::timed_out);
  if (FileAnswers(folder)) std::filesystem::current_path(ToUtf8(folder), error);
  if (error)
    messages_.Live.AppendMessage(FromUnicode(u"フォルダを開けないため、実行しません: ") + folder);
  else if (HasMakefile(folder))
    lastFolder_ = folder;
  if (!error) messages_.Live.List().SetRunFolder(folder);
  return !error;
}

void ProjectExecution::StartCommands(const TExecFormat& format) {
  const ToolVariables variables = workbench_.project.OwnVariables();
  // These come before the environment: %SAVEALL% may save files under other names, which it then has to hold.
  std::vector<ProjectCommand> commands;
  if (!format.ViaBatch) {
    std::vector<std::string> lines = SplitLines(format.Commands);
    if (!FindMakefile(lines)) return Ended(-1);
    for (const std::string& line : lines) {
      for (ProjectCommand& command : PrepareCommands(line, &variables)) {
        command.ifThere = line == RunProgramLine;
        commands.push_back(std::move(command));
      }
    }
  }
  if (format.ViaBatch) commands = PrepareBatch(format, variables);
  if (!EnterProjectFolder()) return Ended(-1);  // the file in front may have got its place only now
  const std::string unsaved = UnsavedFileInFront();
  const std::vector<std::string> environment = environment_strings(&variables).GetBlock();
  executor_ = std::make_unique<TProjectExecutor>(std::move(commands), environment, format.ViaX64);
  executor_->OnMessages = [this](std::string lines) { messages_.Live.AppendOutput(std::move(lines)); };
  executor_->OnStatus = [this](const std::string& text) { workbench_.status.ShowStatus(text); };
  // Whoever hears of the end may start the next run, and the thread has to be over by then.
  executor_->OnTerminate = [this, unsaved] {
    QTimer::singleShot(0, this, [this, unsaved] { CommandsEnded(unsaved); });
  };
  executor_->Resume();
}

// The name of the file that the user has before him, if the commands find it as it was before his last changes.
std::string ProjectExecution::UnsavedFileInFront() const {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  const bool modified = document && !document->IsUntitled() && document->Window() && document->Window()->GetModified();
  return modified ? ExtractFileName(GetDocumentFileName(*document)) : std::string();
}

void ProjectExecution::CommandsEnded(const std::string& unsaved) {
  // Below the errors, where it is seen: they may be mended already, but only on the screen.
  Guard([&] {
    if (!unsaved.empty())
      messages_.Live.AppendMessage(FromUnicode(u"- 保存していない変更は使われていません: ") + unsaved +
                                   FromUnicode(u" (コマンドの最初に %SAVEALL% の行を置くと、実行する前に保存します)"));
  });
  Guard([this] { Ended(executor_->ExitCode()); });
  // It may have changed the files that are open here.
  if (!awaited_) Guard([this] { saver_.TabCheckFileUpdates(); });
}

// New projects are built by a makefile of their own name. Where there is none, that command becomes a plain "make",
// which takes the one in the folder. False when there is none either, which is told. This goes for the first command
// only: behind others it may be these that write the makefile.
bool ProjectExecution::FindMakefile(std::vector<std::string>& lines) {
  const auto first = std::ranges::find_if(lines, [](const std::string& line) { return line != "%SAVEALL%"; });
  if (first == lines.end() || *first != MakeProjectLine ||
      FileExists(ChangeFileExt(ExtractFileName(workbench_.project.FileName()), ".mak")))
    return true;
  if (!HasMakefile(".")) {
    const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
    const std::string kind = document ? ExtractFileExt(GetDocumentFileName(*document)) : std::string();
    const std::string compiler = SameText(kind, ".c") ? "gcc" : "g++";
    // Without "-o" F9 in a header would leave a precompiled one beside it, which hides the header's later changes, and
    // without "/w" a program that crashes or is stopped would take along what it has printed.
    messages_.Live.AppendMessage(
        FromUnicode(u"makefile が見つからないため、実行するものがありません: ") + ExpandFileName(".") +
        FromUnicode(u"\r\nプロジェクトを Makefile のあるフォルダに保存するか、プロジェクトオプションの「実行」に"
                    u"実行するコマンドを設定してください。\r\n"
                    u"例: ") +
        (SameText(kind, ".py") ? R"(python3 "%ACTIVE_FULLNAME%")"
                               : "/w " + compiler + R"( -Wall "%ACTIVE_FULLNAME%" -o a.out && ./a.out)"));
    if (workbench_.project.FileName().empty())
      messages_.Live.AppendMessage(
          FromUnicode(u"「プロジェクト新規作成時のデフォルトとして利用する」にチェックすると、"
                      u"次に起動したときも使えます。"));
    return false;
  }
  *first = "make";
  return true;
}

std::vector<ProjectCommand> ProjectExecution::PrepareBatch(const TExecFormat& format, const ToolVariables& variables) {
  const std::string name = ChangeFileExt(workbench_.project.FileName(), "." + MakeSafeFileName(format.Name) + ".bat");
  if (!workbench_.project.FileName().empty()) {
    std::string text;
    for (const std::string& line : SplitLines(format.Commands)) text += line + "\r\n";
    // In the encoding in which other systems read such files.
    text = ToShiftJis(text);
    if (!HoldsText(name, text)) {
      RemoveLink(name);
      WriteFileSafely(name, text);
    }
  }
  batchCopy_ = NewPrivateName(".sh");
  // The shell reads a private copy, but the messages name the file that the user knows.
  const std::string copy = "${BASH:-/bin/sh} " + FromUtf8(batchCopy_);
  std::vector<ProjectCommand> commands =
      PrepareCommands(format.ViaBatchOption + " " + EscapePercent(copy) + " " + format.ViaBatchParameter, &variables);
  std::string arguments;
  for (ProjectCommand& command : commands) {
    arguments += command.text;
    if (const size_t at = command.text.find(copy); at != std::string::npos) command.text.replace(at, copy.size(), name);
  }
  const environment_strings environment(&variables);
  CreatePrivateFile(batchCopy_, ToUtf8(TranslateBatchFile(format.Commands, environment.GetBlock(), arguments)));
  return commands;
}

void ProjectExecution::RunMacros(const TExecFormat& format) {
  auto report = [&](QStringView what) {
    workbench_.status.ShowStatus(FromUnicode(u" - プロジェクト ") + format.Name + FromUnicode(what));
  };
  report(u" の実行をマクロモードで開始しました.");
  QCoreApplication::processEvents();
  if (ProjectAborting) {
    report(u" の実行を中断しました.");
    lastExitCode = -1;
  } else {
    MacroRunner* macros = workbench_.documents.macros;
    Project& project = workbench_.project;
    const bool lend = !project.trust.Given();
    const ToolVariables before = project.AdditionalEnvironmentVariables;
    if (lend) project.AdditionalEnvironmentVariables = project.OwnVariables();
    const auto takeBack = qScopeGuard([&] {
      if (lend) project.AdditionalEnvironmentVariables = before;
    });
    try {
      if (!macros || !macros->ExecuteMacros(FromUnicode(u"実行マクロ"), format.Macros)) lastExitCode = -1;
    } catch (const Exception& error) {
      // Like the errors of commands: nobody may be there to answer a dialog.
      messages_.Live.AppendMessage(error.Message());
      lastExitCode = -1;
    }
  }
  report(u" の実行をマクロモードで完了しました.");
  Ended(lastExitCode);
}

void ProjectExecution::ForgetBatchCopy() {
  if (!batchCopy_.empty()) QFile::remove(QFile::decodeName(std::exchange(batchCopy_, {}).c_str()));
}

void ProjectExecution::Ended(int exitCode) {
  ForgetBatchCopy();
  lastExitCode = exitCode;
  ProjectAborting = false;
  workbench_.running.project = false;
  sinceSwitch_.start();
  workbench_.commands.FindMenuTag("ProjectExecute1")->Update();
  NotifyBeep(workbench_.settings);
  workbench_.status.ShowStatus(FromUnicode(u" - プロジェクト ") + executing_ +
                               FromUnicode(u" を実行しました.  <終了ｺｰﾄﾞ: ") + DescribeExitCode(exitCode) + ">");
  workbench_.documents.events.Raise(PluginEvent::ProjectExecuted, "PROJECT_EXECUTED");
}

// Events are handled meanwhile, so the user can go on working, and also close the program.
void ProjectExecution::WaitForEnd() {
  while (workbench_.running.project && workbench_.documents.phase < ProgramPhase::Ending)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

bool ProjectExecution::TagJumpAtError(int startRow, const std::string& extraWords, bool selectOnly) {
  if (CurrentFormat().empty() || !messages_.List()) return false;
  TMessageList& list = *messages_.List();
  if (startRow < 0) startRow = std::max(list.GetSelectedIndex(), 0);
  int row = AskForError(list, startRow);
  if (row < 0) row = messages_.FindError(list, startRow, ErrorWords(extraWords));
  if (row < 0) return false;
  list.SelectError(row);
  TagJumps* const jumps = workbench_.documents.jumps;
  if (!selectOnly && jumps) jumps->TagJumpMessage(*list.GetItem(row));
  return true;
}

// Scripts and plug-ins may know better which message is the next error. -1 when they don't.
int ProjectExecution::AskForError(TMessageList& list, int startRow) {
  const DocumentEvents& events = workbench_.documents.events;
  const int selected = list.GetSelectedIndex();
  if (startRow == list.NextErrorRow() && events.scripts) {
    // A script answers by selecting it.
    events.scripts->ExecuteMacroEvent("TAG_JUMP_ERROR_SEARCH");
    if (const int chosen = list.GetSelectedIndex(); chosen != selected && chosen >= 0) return chosen;
  }
  const int row = events.plugins ? events.plugins->FindError(startRow) : -1;
  return row < list.Count() ? row : -1;
}

std::string ProjectExecution::ErrorWords(const std::string& extraWords) {
  const TORVConfigElement* format = Formats().GetChildByCaption(CurrentFormat());
  const std::string words = format ? format->ReadString("AutoTagJumpWord", "") : std::string();
  return words + (words.empty() || extraWords.empty() ? "" : ";") + extraWords;
}

}  // namespace vexlor
