#include "projects/external_tools.h"

#include <fcntl.h>
#include <unistd.h>

#include <QTemporaryFile>

#include "controls/menu_images.h"
#include "files/save_files.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/shell.h"
#include "platform/text.h"
#include "projects/customize_dialog.h"
#include "projects/output_text.h"
#include "projects/user_menu.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

// What a tool may write at once and be shown whole, and what it may write in each moment after that. One that goes on
// for ever would fill the memory otherwise, for nothing here stops it.
constexpr off_t mostOutput = 16 << 20, steadyOutput = 64 << 10;

// What a tool writes, as lines for the message list. It goes through a file that has no name, for a pipe would end a
// tool that outlives this program.
class ToolOutput : public QObject {
 public:
  ToolOutput(QObject& owner, std::function<void(std::string lines)> show) : QObject(&owner), show_(std::move(show)) {
    if (file_.open()) fcntl(file_.handle(), F_SETFL, O_APPEND);
    connect(&timer_, &QTimer::timeout, this, [this] { Guard([this] { Pass(false); }); });
    timer_.start(200);
  }
  int File() const { return file_.handle(); }
  void Pass(bool ended) {
    room_ = std::min(room_ + steadyOutput, mostOutput);
    const off_t tooMuch = file_.size() - read_ - room_;
    if (tooMuch > 0) {
      read_ += tooMuch;
      pending_.clear();
      show_(FromUnicode(u"出力が多いため、途中を省略しました。"));
    }
    char block[1 << 16];
    for (ssize_t count; room_ > 0 && (count = pread(file_.handle(), block, sizeof block, read_)) > 0; read_ += count) {
      pending_.append(block, count);
      room_ -= count;
    }
    if (tooMuch > 0) pending_.erase(0, pending_.find('\n') + 1);  // the rest of a line
    // What has been read needs no more room on the disk.
    if (read_ > 0) fallocate(file_.handle(), FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, 0, read_);
    const size_t end = ended ? pending_.size() : pending_.rfind('\n') + 1;
    if (end == 0) return;
    const std::string lines = LastStates(pending_.substr(0, end));
    pending_.erase(0, end);
    show_(WithoutColours(DecodeOutput(lines)));
  }

 private:
  std::function<void(std::string lines)> show_;
  QTemporaryFile file_;
  QTimer timer_;
  off_t read_ = 0, room_ = mostOutput;
  std::string pending_;
};

}  // namespace

// As the settings describe it, with its macros.
struct ExternalTools::Tool {
  std::string name, program, folder, parameters;
  bool runAs;
};

ExternalTools::ExternalTools(Workbench& workbench, FileSaver& saver, MessageWindow& messages)
    : workbench_(workbench), saver_(saver), messages_(messages) {
  workbench.settings.OnApply([this] {
    workbench_.settings.ShowProgress(u"ツールメニュー環境を構築しています..."_s);
    LoadTools();
  });
  BindCustomize<TCustomizeToolDlg>(workbench, "ToolCustomize1", "Tool");
}

void ExternalTools::LoadTools() {
  LoadUserMenu(workbench_, {"Tool", "Tool1", "ToolInsert1"}, workbench_.commands.ToolActionList,
               [this](const TORVConfigElement& entry, TAction& action) {
                 const Tool tool{entry.Caption(), entry.ReadString("FileName"), entry.ReadString("WorkDirectory", ""),
                                 entry.ReadString("Parameter", ""), entry.ReadBool("RunAs", false)};
                 action.OnExecute = [this, tool] { RunTool(tool); };
                 const std::string file = PreviewFileTagMacros(tool.program), found = FindProgram(file);
                 action.SetVisible(!found.empty() || FileExists(file));
                 if (action.Visible())
                   action.SetImageIndex(MenuImages::Get().LoadMenuIcon(found.empty() ? file : found));
               });
}

void ExternalTools::RunTool(const Tool& tool) {
  const std::string name = RemoveAmpersands(tool.name);
  const ToolVariables& variables = workbench_.project.AdditionalEnvironmentVariables;
  const std::string program = ExpandFileTagMacros(tool.program);
  const std::string folder = ExpandFileTagMacros(tool.folder, &variables);
  std::vector<std::string> command = ExpandCommandLine(tool.parameters, &variables, program);
  command.insert(command.begin(), program);
  bool canStart = true, canElevate = true;
  if (tool.runAs && !IsProcessElevated()) {
    canElevate = !FindProgram("pkexec").empty();
    canStart = canElevate && !FindProgram(program).empty();
    // The shell only stays as its parent: it does nothing for a program whose parent has gone.
    command.insert(command.begin(), {"sh", "-c", "pkexec --keep-cwd \"$@\"; exit", "sh"});
  }
  const environment_strings environment(&variables, folder);
  auto* const output =
      new ToolOutput(*this, [this, where = ExpandFileName(folder), first = true](std::string lines) mutable {
        // What comes during a build or a search stands among its lines.
        if (std::exchange(first, false) && !workbench_.running.Any()) messages_.BeginRun(where);
        messages_.Live.AppendOutput(std::move(lines));
      });
  const int64_t process = canStart ? StartProgram(command, folder, &environment.GetBlock(), output->File()) : 0;
  if (!process) delete output;
  // A document is opened with the program that the user has chosen for it.
  const bool isDocument = !process && FileExists(program) && FindProgram(program).empty();
  if (!process && !(isDocument && OpenWithShell(program))) {
    const std::string text = FromUnicode(u"ツールを実行できませんでした - ") + name;
    workbench_.status.ShowStatus(text);
    std::string why = program;
    if (!canElevate)
      why = FromUnicode(u"管理者権限で実行するには、pkexec をインストールしてください。");
    else if (!folder.empty() && !DirectoryExists(folder))
      why = FromUnicode(u"作業ディレクトリ『") + folder + FromUnicode(u"』は、存在しません。");
    ShowMessageBox(text + "\r\n" + why, FromUnicode(u"ツールの実行"), MB_OK | MB_ICONERROR);
    return;
  }
  workbench_.status.ShowStatus(FromUnicode(u"ツールを実行しました - ") + name);
  // It may have changed the files that are open here.
  if (!process) return;
  WhenProgramEnds(process, *this, [this, output] {
    output->Pass(true);
    output->deleteLater();
    saver_.TabCheckFileUpdates();
  });
}

}  // namespace vexlor
