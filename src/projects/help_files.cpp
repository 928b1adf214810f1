#include "projects/help_files.h"

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "foundation/tool_macros.h"
#include "platform/foreign_windows.h"
#include "platform/shell.h"
#include "platform/text.h"
#include "projects/customize_dialog.h"
#include "projects/user_menu.h"
#include "workbench/commands.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

HelpFiles::HelpFiles(Workbench& workbench) : workbench_(workbench) {
  workbench.settings.OnApply([this] {
    workbench_.settings.ShowProgress(u"ヘルプメニュー環境を構築しています..."_s);
    LoadMenu();
  });
  BindCustomize<TCustomizeHelpDlg>(workbench, "HelpCustomize1", "Help");
}

HelpFiles::~HelpFiles() {
  for (auto& [file, process] : viewers_)
    if (const std::uint32_t window = FindProcessMainWindow(process)) CloseForeignWindow(window);
}

void HelpFiles::LoadMenu() {
  LoadUserMenu(workbench_, {"Help", "Help1", "HelpInsert1"}, workbench_.commands.HelpActionList,
               [this](const TORVConfigElement& entry, TAction& action) {
                 const std::string name = entry.Caption(), file = entry.ReadString("FileName");
                 action.SetVisible(FileExists(PreviewFileTagMacros(file)));
                 action.OnExecute = [=, this] { OpenHelpFile(RemoveAmpersands(name), ExpandFileTagMacros(file)); };
               });
}

void HelpFiles::OpenHelpFile(const std::string& name, const std::string& fileName) {
  if (auto viewer = viewers_.find(fileName); viewer != viewers_.end()) {
    if (const std::uint32_t window = FindProcessMainWindow(viewer->second)) {
      ActivateForeignWindow(window);
      workbench_.status.ShowStatus(FromUnicode(u"ヘルプファイルをアクティブにしました - ") + name + " (" +
                                   ForeignWindowTitle(window) + ")");
      return;
    }
    viewers_.erase(viewer);
  }
  // The desktop's own way may hide which process it starts.
  const std::int64_t process = StartAssociatedProgram(fileName);
  if (process) viewers_[fileName] = process;
  if (process || OpenWithShell(fileName)) {
    workbench_.status.ShowStatus(FromUnicode(u"ヘルプファイルを開きました - ") + name);
    return;
  }
  const std::string text = FromUnicode(u"ヘルプファイルを開けませんでした - ") + name;
  workbench_.status.ShowStatus(text);
  ShowMessageBox(text + "\r\n" + fileName, FromUnicode(u"ヘルプファイル"), MB_OK | MB_ICONERROR);
}

}  // namespace vexlor
