/*
 * Binds the commands for files, tabs, history, automatic saving and character codes. Each gets a
 * function and a condition that is asked again at every update, and many of the functions rely on
 * that condition instead of testing for themselves. The conversion commands are made from two
 * tables, and all of them end in ConvertDocument, which changes the document's code and line end
 * but not its text.
 */
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/vx_fountain.h"
#include "foundation/character_codes.h"
#include "platform/errors.h"
#include "shell/main_window.h"

namespace vexlor {

namespace {

// A document's code and line end as commands: "CodeConvert" + name + "CRLF1" and so on.
struct CodeName {
  const char* name;
  int code;
};
// Each code is joined with each line end, which makes 6 x 3 = 18 commands. "UTF8" and "LF" give
// "CodeConvertUTF8LF1", bound to JCI_UTF8 and 3.
constexpr CodeName codes[] = {{"SJIS", JConvert::JCI_SJIS},     {"JIS", JConvert::JCI_JIS},
                              {"EUC", JConvert::JCI_EUC},       {"UTF8", JConvert::JCI_UTF8},
                              {"UTF16", JConvert::JCI_UTF16LE}, {"UTF16BE", JConvert::JCI_UTF16BE}};
constexpr std::pair<const char*, int> lineEnds[] = {{"CRLF", 1}, {"CR", 2}, {"LF", 3}};

}  // namespace

void TVexlorMainForm::BindFileCommands() {
  // Turns a plain yes or no into an update function. The conditions are kept in the action list
  // after this function has returned, so they are captured by copy, as a reference to a local
  // would dangle.
  const auto bind = [this](const char* name, std::function<void()> execute, std::function<bool()> enabled) {
    ActionList1.Bind(name, std::move(execute),
                     [enabled = std::move(enabled)](TAction& action) { action.SetEnabled(enabled()); });
  };
  const auto idle = [this] { return !running.Any(); };
  const auto hasDocument = [this] { return tabs_->CurrentDocument() != nullptr; };
  const auto canClose = [this] { return tabs_->Count() > 0 && !running.Any(); };

  bind(
      "FileNew1", [this] { MenuFileNew(); }, idle);
  bind(
      "FileOpen1", [this] { MenuFileOpen(); }, idle);
  bind(
      "FileFindOpen1", [this] { MenuFileFindOpen(); }, idle);
  // The test for a document comes first, as the one for an untitled document dereferences it.
  bind(
      "FileReopen1", [this] { ReopenDocument(*tabs_->CurrentDocument()); },
      [=, this] { return hasDocument() && !tabs_->CurrentDocument()->IsUntitled() && idle(); });
  bind(
      "FileChangeSourceAndHeader1",
      [this] {
        // The condition asks just whether this kind of file has headers, so the search can still
        // come back empty, and then nothing happens.
        TMDIChildWrapper* other = FindSourceHeaderCounterpart();
        if (!other) return;
        SetFocusToMainWindow(false);
        tabs_->ActivateDocument(tabs_->IndexOf(other));
      },
      [=, this] {
        // The cast gives null for a fountain of another class, which leaves the command disabled.
        const auto* kind =
            hasDocument() ? dynamic_cast<const TVXFountain*>(tabs_->CurrentDocument()->GetFountain()) : nullptr;
        return kind && kind->HasHeader && idle();
      });
  bind(
      "FileSelectActive1", [this] { PopupFileSelectActive(true, false); }, [this] { return tabs_->Count() > 0; });

  // Saving doesn't wait for a running program, unlike New, Open and Close.
  bind(
      "FileSave1", [this] { MenuFileSave(); }, hasDocument);
  bind(
      "FileSaveAs1", [this] { MenuFileSaveAs(); }, hasDocument);
  // A changed project is enough, even if no document is modified.
  bind(
      "FileSaveAll1", [this] { MenuFileSaveAll(); }, [this] { return tabs_->IsAnyModified() || project_.Modified(); });
  bind(
      "FilePrint1", [this] { MenuFilePrint(); }, [=, this] { return hasDocument() && PrintDialog; });

  bind(
      "FileClose1", [this] { MenuFileClose(); }, [=] { return hasDocument() && idle(); });
  bind(
      "FileCloseAll1", [this] { MenuFileCloseAll(true); }, canClose);
  bind(
      "FileCloseNoProjectFiles1", [this] { MenuFileCloseNoProjectFiles(); }, canClose);
  // Both ends of the stretch must exist, and a negative index means there is none.
  bind(
      "FileCloseBetweenTabsFromActiveToOldActive1", [this] { MenuFileCloseBetweenTabsFromActiveToOldActive(); },
      [this] { return tabs_->ActiveIndex() >= 0 && tabs_->OldActiveIndex() >= 0; });

  // These keep the index in range for the moves below. Of three tabs, the first allows only the
  // right and the last only the left. With no active tab both are false.
  const auto atLeft = [this] { return tabs_->ActiveIndex() > 0; };
  const auto atRight = [this] { return tabs_->ActiveIndex() >= 0 && tabs_->ActiveIndex() < tabs_->Count() - 1; };
  bind(
      "WindowToggleTab1", [this] { tabs_->ActivateOldActive(); }, [this] { return tabs_->OldActiveIndex() >= 0; });
  bind(
      "MoveToLeftTab1", [this] { tabs_->ActivateDocument(tabs_->ActiveIndex() - 1); }, atLeft);
  bind(
      "MoveToRightTab1", [this] { tabs_->ActivateDocument(tabs_->ActiveIndex() + 1); }, atRight);
  bind(
      "MoveTabToLeft1", [this] { tabs_->MoveActiveTabLeft(); }, atLeft);
  bind(
      "MoveTabToRight1", [this] { tabs_->MoveActiveTabRight(); }, atRight);
  // One condition serves both directions, so it doesn't tell whether there is an entry on the side
  // asked for.
  const auto inHistory = [this] { return UpdateFileHistory(false, true) != nullptr; };
  bind(
      "HistoryRollBack1", [this] { RollHistory(1); }, inHistory);
  bind(
      "HistoryRollForward1", [this] { RollHistory(-1); }, inHistory);

  // While a question is open its answer may be not to save.
  TAction& autoSave = ActionList1.Bind("FileAutoSave1", {}, [this](TAction& action) {
    action.SetEnabled(true);
    // The check mark is what counts and the timer follows it. A timer that is already in the right
    // state isn't touched.
    if (autoSaveTimer_.Enabled() != action.Checked()) autoSaveTimer_.SetEnabled(action.Checked());
  });
  // Set after the binding because it needs the action that Bind returns. The capture refers to the
  // action in the list, not to a local. Flipping the mark and updating is what starts or stops the
  // timer.
  autoSave.OnExecute = [&autoSave] {
    autoSave.SetChecked(!autoSave.Checked());
    autoSave.Update();
  };
  autoSaveTimer_.OnTimer = [this] {
    // This round is dropped and not made up for: the timer goes on, and the next one tries again.
    if (host_->terminating || QApplication::activeModalWidget()) return;
    // Saving may put a question and so let timers run, and without this a second save could start
    // within the first. The guard turns the timer on again even if saving throws.
    autoSaveTimer_.SetEnabled(false);
    const auto again = qScopeGuard([this] { autoSaveTimer_.SetEnabled(true); });
    MenuFileSaveAll();
  };

  // The empty function makes this a bound command although it merely opens its menu. With
  // "RecognizeCharCode" on it stays visible but disabled where the document can't be converted,
  // while the commands under it disappear.
  ActionList1.Bind(
      "CodeConvert1", [] {},
      [this](TAction& action) {
        const TMDIChildWrapper* current = tabs_->CurrentDocument();
        const bool converts = current && current->RecognizeCharCode();
        action.SetVisible(converts || Options().ReadBool("RecognizeCharCode", false));
        action.SetEnabled(converts);
      });
  for (const CodeName& code : codes)
    for (const auto& [lineEndName, lineEnd] : lineEnds)
      ActionList1.Bind(
          std::string("CodeConvert") + code.name + lineEndName + "1",
          [this, code = code.code, lineEnd = lineEnd] { ConvertDocument(code, lineEnd); },
          [this, code = code.code, lineEnd = lineEnd](TAction& action) {
            const TMDIChildWrapper* current = tabs_->CurrentDocument();
            const bool converts = current && current->RecognizeCharCode();
            action.SetVisible(converts);
            action.SetEnabled(converts);
            const int present = converts ? current->GetCharCode() : 0;
            // Code and line end must both fit: a UTF-8 document with LF checks
            // "CodeConvertUTF8LF1" and not the CRLF one. JIS is also checked when the document's
            // code is 3.
            action.SetChecked(converts && current->GetReturnCode() == lineEnd &&
                              (present == code || (code == JConvert::JCI_JIS && present == 3)));
          });
}

// The text itself is converted when it is saved.
void TVexlorMainForm::ConvertDocument(int code, int lineEnd) {
  TMDIChildWrapper* current = tabs_->CurrentDocument();
  if (!current) return;
  TMDIChild& window = GetDocumentWindow(*current);
  // Kept before the setters run, to tell afterwards whether anything changed.
  const int codeBefore = current->GetCharCode(), lineEndBefore = current->GetReturnCode();
  current->SetCharCode(code);
  current->SetReturnCode(lineEnd);
  // The code is read back, so what counts is the one the document really took. Choosing the
  // present pair again leaves the document unmodified, and a mark that is already there isn't
  // cleared.
  if (current->GetCharCode() != codeBefore || lineEnd != lineEndBefore) window.Group().SetModified(true);
  window.UpdateStatusBar(true);
}

}  // namespace vexlor
