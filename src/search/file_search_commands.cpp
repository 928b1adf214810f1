/*
 * Binds the menu commands for searching and replacing in files, and sees each run through from
 * dialog to end. A command passes CanBegin, fills a task from its dialog and hands the run to
 * Begin; the run reports back through OnEnd, which leads to End. run_ holds one run at a time, and
 * while it is set the same command stops it instead of opening a dialog. The flags in
 * workbench_.running tell the menu which job is on, and stillToDo_ carries an unfinished
 * replacement over to the next dialog.
 */
#include "search/file_search_commands.h"

#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "files/save_files.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "search/document_search.h"
#include "search/find_file_dialog.h"
#include "search/replace_in_files.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/notify_beep.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

// What differs between the two commands, so that binding, Begin and End are written once. For
// kFind `own` is fileSearch and `other` is fileReplace; for kReplace they are swapped.
struct FileSearchCommands::Command {
  const char* name;
  QStringView caption, hint;          // to begin
  QStringView stopCaption, stopHint;  // while it runs
  bool RunningJobs::*own;
  bool RunningJobs::*other;
  PluginEvent begun, ended;
  const char *begunLabel, *endedLabel;
};

// The bound handlers and OnEnd keep a reference to such an object, and End compares its address
// with that of kReplace, so pass the object itself and not a copy.
const FileSearchCommands::Command FileSearchCommands::kFind = {
    "FindFile1",
    u"ファイル検索(&D)...",
    u"ファイル検索|ファイルから単語を探す",
    u"ファイル検索の停止(&D)",
    u"ファイル検索の停止|現在進行中のファイル検索処理を停止する",
    &RunningJobs::fileSearch,
    &RunningJobs::fileReplace,
    PluginEvent::SearchFileExecuting,
    PluginEvent::SearchFileExecuted,
    "SEARCHFILE_EXECUTING",
    "SEARCHFILE_EXECUTED"};
const FileSearchCommands::Command FileSearchCommands::kReplace = {
    "ReplaceFile1",
    u"ファイル置換(&E)...",
    u"ファイル置換|ファイルから検索して一致した単語を別の単語に置き換える",
    u"ファイル置換の停止(&E)",
    u"ファイル置換の停止|現在進行中のファイル置換処理を停止する",
    &RunningJobs::fileReplace,
    &RunningJobs::fileSearch,
    PluginEvent::ReplaceFileExecuting,
    PluginEvent::ReplaceFileExecuted,
    "REPLACEFILE_EXECUTING",
    "REPLACEFILE_EXECUTED"};

FileSearchCommands::FileSearchCommands(Workbench& workbench, FileSaver& saver, DocumentSearch& search,
                                       MessageWindow& messages)
    : workbench_(workbench), saver_(saver), search_(search), messages_(messages) {
  const auto bind = [this](const Command& command, bool (FileSearchCommands::*execute)()) {
    workbench_.commands.Bind(
        command.name, [this, execute] { return (this->*execute)(); },
        [this, &command](TAction& action) {
          const RunningJobs& running = workbench_.running;
          const bool runs = running.*command.own;
          // A command stays enabled during its own run, because it then serves to stop it. While a
          // search runs, kFind is enabled and checked with the stop caption, and kReplace is
          // disabled because its `other` flag is set.
          action.SetEnabled(!running.project && !(running.*command.other));
          action.SetChecked(runs);
          action.SetCaption((runs ? command.stopCaption : command.caption).toString());
          action.SetHint((runs ? command.stopHint : command.hint).toString());
        });
  };
  bind(kFind, &FileSearchCommands::MenuSearchFindFile);
  bind(kReplace, &FileSearchCommands::MenuSearchReplaceFile);
}

FileSearchCommands::~FileSearchCommands() = default;

// False also when this was the command to stop.
bool FileSearchCommands::CanBegin(const Command& command) {
  if (!workbench_.commands.CanRun(command.name)) return false;
  if (run_) {
    // This only asks the run to stop. run_ stays set until End, so choosing the command again in
    // between opens no dialog either.
    run_->Stop();
    return false;
  }
  saver_.TabCheckFileUpdates();
  return true;
}

void FileSearchCommands::Prepare(FileSearchDialog& dialog) {
  dialog.ProjectHasFiles = workbench_.project.files.ForEach([](const ProjectFiles::File&) { return true; });
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  dialog.FirstFolder = ExtractFileDir(workbench_.project.FileName());
  if (document && dialog.FirstFolder.empty()) dialog.FirstFolder = ExtractFileDir(GetDocumentFileName(*document));
  if (document && document->Window()) dialog.TextFromDocument = TextToSearch(*document->Window());
}

// The multithreading option decides just the order of the results. With it off, FileRun still uses
// several workers where maxThreads allows, but holds a result back while an earlier file is being
// worked on.
FileSearchHost FileSearchCommands::RunHost() {
  const ExtraOptions extra(workbench_.settings.Environment());
  Project& project = workbench_.project;
  return {.documents = workbench_.documents,
          .messages = messages_.Live,
          .project = {.projects = project.Config().Top()->GetChildByCaption("Projects"),
                      .isExpanded = [tree = project.tree](
                                        const TORVConfigElement& node) { return !tree || tree->IsExpanded(node); },
                      .variables = project.OwnVariables()},
          .inOrder = !extra.FileSearchMultiThreading,
          .maxThreads = extra.FileSearchNumMultiThreads};
}

// Also passes the text and options on to search_. The options are read from the task, not the
// dialog, so the caller must have set them before.
void FileSearchCommands::Fill(FileTask& task, const FileSearchDialog& dialog) {
  task.searchText = dialog.SearchText();
  task.target = dialog.GetTarget();
  task.fileMask = dialog.FileMask();
  task.subfolders = dialog.SubDirectories();
  search_.SetSearchText(task.searchText);
  search_.options = task.options;
  search_.OnChanged();
}

bool FileSearchCommands::MenuSearchFindFile() {
  if (!CanBegin(kFind)) return false;
  TFindFileDlg dialog;
  Prepare(dialog);
  const bool confirmed = dialog.Execute(search_.searchText);
  // A script or another instance may have begun a run meanwhile.
  if (confirmed && !workbench_.running.Any()) {
    FileTask task{.options = dialog.GetOptions()};
    Fill(task, dialog);
    Begin(kFind, std::make_unique<FindInFiles>(RunHost(), task));
  }
  if (!workbench_.panels.IsListPanelPulled()) workbench_.panels.SetFocusToMainWindow(false);
  return confirmed;
}

// stillToDo_ is cleared as soon as a dialog has made use of it, even if that is then cancelled. It
// is set again after a simulation, a refused question or a run without hits.
bool FileSearchCommands::MenuSearchReplaceFile() {
  if (!CanBegin(kReplace)) return false;
  TReplaceFileDlg dialog;
  Prepare(dialog);
  // The same replacement is offered again, now to be done or put right, and not the word at the caret.
  if (std::exchange(stillToDo_, false)) dialog.TextFromDocument.clear();
  const bool confirmed = dialog.Execute(search_.searchText, search_.replaceText);
  if (confirmed && !workbench_.running.Any()) {
    ReplaceTask task;
    task.options = dialog.GetOptions();
    Fill(task, dialog);
    task.replaceText = search_.replaceText = dialog.ReplaceText();
    task.openEdited = dialog.OpenReplacedFiles() && task.target != FileSearchTarget::OpenFiles;
    task.simulation = stillToDo_ = dialog.Simulation();
    FileSearchHost host = RunHost();
    host.inOrder = true;
    // Created before the question, which needs its list of files and may take some out. No thread
    // runs until Begin, so after a cancel it is simply deleted.
    auto run = std::make_unique<ReplaceInFiles>(std::move(host), task);
    if (task.simulation || AskAboutFilesOutside(run->Files()))
      Begin(kReplace, std::move(run));
    else
      stillToDo_ = true;
  }
  if (!workbench_.panels.IsListPanelPulled()) workbench_.panels.SetFocusToMainWindow(false);
  return confirmed;
}

void FileSearchCommands::StopSearch() {
  // run_ may just as well hold a replacement, which is left alone here.
  if (run_ && workbench_.running.fileSearch) run_->Stop();
}

// A project may come from anywhere, and name any file of the user. False when he cancels.
bool FileSearchCommands::AskAboutFilesOutside(RunFiles& files) {
  const std::string folder = workbench_.project.Folder();
  const std::vector<std::string> outside = folder.empty() ? std::vector<std::string>() : files.FilesOutside(folder);
  if (outside.empty()) return true;
  // With 13 files outside, ten names are listed and a last line counts the other 3; with exactly
  // ten there is no such line.
  constexpr std::size_t shown = 10;
  std::string names;
  for (std::size_t i = 0; i < std::min(outside.size(), shown); ++i) names += outside[i] + "\n";
  if (outside.size() > shown) names += FromUnicode(u"他 %1 個のファイル\n"_s.arg(outside.size() - shown));
  const int answer = ShowMessageBox(FromUnicode(u"次のファイルは、プロジェクトのフォルダの外にあります。\n\n") + names +
                                        FromUnicode(u"\nこれらのファイルも置換の対象にしますか？"),
                                    FromUnicode(u"ファイル置換"), MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2,
                                    MB_TOPMOST | MB_SETFOREGROUND);
  // No, the default button, leaves these files out and goes on with the rest; only the remaining
  // answers, such as Cancel, call the replacement off.
  if (answer == IDNO) files.LeaveOut(outside);
  return answer == IDYES || answer == IDNO;
}

void FileSearchCommands::ShowPulledMessages() {
  if (workbench_.panels.IsListPanelPulled()) messages_.Show();
}

void FileSearchCommands::Begin(const Command& command, std::unique_ptr<FileSearch> run) {
  run_ = std::move(run);
  // OnEnd has to be in place before Start. End isn't called from within Start, even for an empty
  // list, but from a later tick of the run's timer.
  run_->OnEnd = [this, &command] { End(command); };
  workbench_.running.*command.own = true;
  workbench_.commands.FindMenuTag(command.name)->Update();
  messages_.BeginSearch();
  workbench_.documents.events.Raise(command.begun, command.begunLabel);
  run_->Start();
}

void FileSearchCommands::End(const Command& command) {
  // Taken out of run_ first, so that what is called below finds no run in progress. The search is
  // deleted when this function returns, while its own End is still on the call stack.
  std::unique_ptr<FileSearch> ended = std::move(run_);
  if (&command == &kReplace && ended->Hits() == 0) stillToDo_ = true;
  // Given up on purpose: its threads may still use it, and deleting it would wait for them. The
  // hits have to be read before, as `ended` is null afterwards.
  if (ended->IsStuck()) ended.release();
  workbench_.running.*command.own = false;
  workbench_.commands.FindMenuTag(command.name)->Update();
  // Changed files are opened in the background, but somewhere the user has to be.
  TAppTabControl& tabs = workbench_.tabs;
  if (!tabs.CurrentDocument() && tabs.Count() > 0) tabs.ActivateDocument(0);
  tabs.UpdateTabCaptions(-1);
  ShowPulledMessages();
  NotifyBeep(workbench_.settings);
  // Raised last, when the flag and the menu already show that the job is over.
  workbench_.documents.events.Raise(command.ended, command.endedLabel);
}

}  // namespace vexlor
