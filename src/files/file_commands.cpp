#include "files/files.h"

#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/vx_fountain.h"
#include "foundation/char_code_settings.h"
#include "foundation/character_codes.h"
#include "platform/errors.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

// A document's code and line end as commands: "CodeConvert" + name + "CRLF1" and so on.
struct CodeName {
  const char* name;
  int code;
};
constexpr CodeName codes[] = {{"SJIS", JConvert::JCI_SJIS},     {"JIS", JConvert::JCI_JIS},
                              {"EUC", JConvert::JCI_EUC},       {"UTF8", JConvert::JCI_UTF8},
                              {"UTF16", JConvert::JCI_UTF16LE}, {"UTF16BE", JConvert::JCI_UTF16BE}};
constexpr std::pair<const char*, int> lineEnds[] = {{"CRLF", 1}, {"CR", 2}, {"LF", 3}};

}  // namespace

Files::Files(Workbench& workbench)
    : opener(workbench),
      history(workbench, opener),
      saver(workbench, opener, history),
      closer(workbench, history),
      mover(workbench, opener),
      tabMenu(workbench, *this),
      workbench_(workbench),
      tabs_(workbench.tabs) {
  workbench_.documents.files = this;
  BindFileCommands();
  BindTabCommands();
  BindCodeCommands();
  BindAutoSave();
}

Files::~Files() = default;

void Files::BindFileCommands() {
  Commands& commands = workbench_.commands;
  const auto idle = [this] { return !workbench_.running.Any(); };
  const auto hasDocument = [this] { return tabs_.CurrentDocument() != nullptr; };
  const auto canClose = [this] { return tabs_.Count() > 0 && !workbench_.running.Any(); };

  commands.BindWhen(
      "FileNew1", [this] { return opener.MenuFileNew(); }, idle);
  commands.BindWhen(
      "FileOpen1", [this] { return opener.MenuFileOpen(); }, idle);
  commands.BindWhen(
      "FileFindOpen1", [this] { return opener.MenuFileFindOpen(); }, idle);
  commands.BindWhen(
      "FileReopen1", [this] { closer.ReopenDocument(*tabs_.CurrentDocument()); },
      [=, this] { return hasDocument() && !tabs_.CurrentDocument()->IsUntitled() && idle(); });
  commands.BindWhen(
      "FileChangeSourceAndHeader1",
      [this] {
        TMDIChildWrapper* other = opener.FindSourceHeaderCounterpart();
        if (!other)
          return workbench_.status.ShowStatus(FromUnicode(u"対応するソース／ヘッダー ファイルは、見つかりません."));
        workbench_.panels.SetFocusToMainWindow(false);
        tabs_.ActivateDocument(tabs_.IndexOf(other));
      },
      [=, this] {
        const auto* kind =
            hasDocument() ? dynamic_cast<const TVXFountain*>(tabs_.CurrentDocument()->GetFountain()) : nullptr;
        return kind && kind->HasHeader && idle();
      });
  commands.BindWhen(
      "FileSelectActive1", [this] { tabMenu.PopupFileSelectActive(true, false); },
      [this] { return tabs_.Count() > 0; });
  commands.BindWhen(
      "WindowOpenFromNewOtherWindow1", [this] { opener.OpenInNewWindow(*tabs_.CurrentDocument(), -1); },
      [=] { return hasDocument() && idle(); });

  commands.BindWhen(
      "FileSave1", [this] { return saver.MenuFileSave(); }, hasDocument);
  commands.BindWhen(
      "FileSaveAs1", [this] { return saver.MenuFileSaveAs(); }, hasDocument);
  commands.BindWhen(
      "FileSaveAll1", [this] { return saver.MenuFileSaveAll(); },
      [this] { return tabs_.IsAnyModified() || workbench_.project.Config().Modified(); });

  commands.BindWhen(
      "FileClose1", [this] { return closer.MenuFileClose(); }, [=] { return hasDocument() && idle(); });
  commands.BindWhen(
      "FileCloseAll1", [this] { return closer.MenuFileCloseAll(true); }, canClose);
  commands.BindWhen(
      "FileCloseNoProjectFiles1", [this] { return closer.MenuFileCloseNoProjectFiles(); }, canClose);
  commands.BindWhen(
      "FileCloseBetweenTabsFromActiveToOldActive1",
      [this] { return closer.MenuFileCloseBetweenTabsFromActiveToOldActive(); },
      [this] { return tabs_.ActiveIndex() >= 0 && tabs_.OldActiveIndex() >= 0; });
}

void Files::BindTabCommands() {
  Commands& commands = workbench_.commands;
  const auto atLeft = [this] { return tabs_.ActiveIndex() > 0; };
  const auto atRight = [this] { return tabs_.ActiveIndex() >= 0 && tabs_.ActiveIndex() < tabs_.Count() - 1; };
  commands.BindWhen(
      "WindowToggleTab1", [this] { tabs_.ActivateOldActive(); }, [this] { return tabs_.Count() > 1; });
  commands.BindWhen(
      "MoveToLeftTab1", [this] { tabs_.ActivateDocument(tabs_.ActiveIndex() - 1); }, atLeft);
  commands.BindWhen(
      "MoveToRightTab1", [this] { tabs_.ActivateDocument(tabs_.ActiveIndex() + 1); }, atRight);
  commands.BindWhen(
      "MoveTabToLeft1", [this] { tabs_.MoveActiveTabLeft(); }, atLeft);
  commands.BindWhen(
      "MoveTabToRight1", [this] { tabs_.MoveActiveTabRight(); }, atRight);
  const auto inHistory = [this] { return history.UpdateFileHistory(false, true) != nullptr; };
  commands.BindWhen(
      "HistoryRollBack1", [this] { history.RollHistory(1); }, inHistory);
  commands.BindWhen(
      "HistoryRollForward1", [this] { history.RollHistory(-1); }, inHistory);
}

void Files::BindAutoSave() {
  workbench_.settings.OnApply([this] {
    autoSaveTimer_.SetInterval(AutoSaveOptions(workbench_.settings.Environment()).AutoSaveTiming * 60000);
  });
  TAction& autoSave = workbench_.commands.Bind("FileAutoSave1", {}, [](TAction& action) { action.SetEnabled(true); });
  autoSave.OnExecute = [&autoSave] {
    autoSave.SetChecked(!autoSave.Checked());
    autoSave.Update();
  };
  autoSaveTimer_.OnTimer = [this, &autoSave] {
    // While a question is open its answer may be not to save.
    if (workbench_.documents.phase == ProgramPhase::TakingDown || QApplication::activeModalWidget()) return;
    autoSaveTimer_.SetEnabled(false);
    const auto again = qScopeGuard([this] { autoSaveTimer_.SetEnabled(true); });
    if (autoSave.Checked()) saver.AutoSave();
    // Nothing else keeps scratch texts, nor what is open, for the time after a crash. No file of the user's changes.
    workbench_.project.SaveDesktopQuietly();
    saver.ForgetSafeTexts();  // a tab may have been closed without saving
  };
}

void Files::BindCodeCommands() {
  workbench_.commands.Bind(
      "CodeConvert1", [] {},
      [this](TAction& action) {
        const TMDIChildWrapper* current = tabs_.CurrentDocument();
        const bool converts = current && current->RecognizeCharCode();
        action.SetVisible(converts || CharCodeSettings(workbench_.project.Options()).RecognizeCharCode);
        action.SetEnabled(converts);
      });
  for (const CodeName& code : codes)
    for (const auto& [lineEndName, lineEnd] : lineEnds)
      workbench_.commands.Bind(
          std::string("CodeConvert") + code.name + lineEndName + "1",
          [this, code = code.code, lineEnd = lineEnd] { ConvertDocument(code, lineEnd); },
          [this, code = code.code, lineEnd = lineEnd](TAction& action) {
            const TMDIChildWrapper* current = tabs_.CurrentDocument();
            const bool converts = current && current->RecognizeCharCode();
            action.SetVisible(converts);
            action.SetEnabled(converts);
            const int present = converts ? current->GetCharCode() : 0;
            action.SetChecked(converts && current->GetReturnCode() == lineEnd &&
                              (present == code || (code == JConvert::JCI_JIS && present == 3)));
          });
}

// The text itself is converted when it is saved.
void Files::ConvertDocument(int code, int lineEnd) {
  TMDIChildWrapper* current = tabs_.CurrentDocument();
  if (!current) return;
  TMDIChild& window = GetDocumentWindow(*current);
  const int codeBefore = current->GetCharCode(), lineEndBefore = current->GetReturnCode();
  current->SetCharCode(code);
  current->SetReturnCode(lineEnd);
  // Who chooses what the file has already wants it for all lines.
  if (current->GetCharCode() != codeBefore || lineEnd != lineEndBefore || current->UnifyLineEnds())
    window.Group().SetModified(true);
  window.UpdateStatusBar(true);
}

}  // namespace vexlor
