#include "documents/data_module.h"
#include "documents/document.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/instance_choice.h"
#include "shell/program.h"
#include "shell/run_program.h"

namespace vexlor {

namespace {

constexpr unsigned InFront = MB_TOPMOST | MB_SETFOREGROUND;

bool Refuse(QStringView text, QStringView caption) {
  ShowMessageBox(FromUnicode(text), FromUnicode(caption), MB_OK | MB_ICONERROR, InFront);
  return false;
}

}  // namespace

bool Program::MayClose() {
  if (host.running.fileSearch)
    return Refuse(u"アプリケーションを終了する前に、ファイル検索処理を停止させてください。", u"検索処理終了待ち");
  if (host.running.fileReplace)
    return Refuse(u"アプリケーションを終了する前に、ファイル置換処理を停止させてください。", u"置換処理終了待ち");
  if (host.running.project && !IsUnattended() &&
      ShowMessageBox(FromUnicode(u"現在、プロジェクト実行処理中です。\r\n実行中の処理を無視して終了しますか？"),
                     FromUnicode(u"プロジェクト実行中の終了問い合わせ"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                     InFront) != IDYES)
    return false;

  TAppTabControl::Answers saves;
  if (IsUnattended())
    TellUnsaved();
  else if (!AskToSave(saves))
    return false;
  // Before anything is taken apart: a failure can still be shown.
  if (!project.SaveDesktopToClose()) return false;
  // The questions after the first ones may have stood for long, and macros go on.
  if (!IsUnattended() && !tabs.QueryApplyChanges({}, saves)) return false;
  settings.SaveEnvironment();
  return true;
}

bool Program::AskToSave(TAppTabControl::Answers& saves) {
  // A step that hangs or fails can be told from the last line.
  auto report = [this](QStringView step) {
    status.ShowStatus(FromUnicode(u"Vexlor 終了事前処理 - ") + FromUnicode(step));
  };
  // Whoever ends the session may not wait for the answers, and nothing else keeps scratch texts.
  project.SaveDesktop();
  report(u"文章の最終変更チェックを開始しました.");
  if (!tabs.QueryApplyChanges({}, saves)) return false;
  report(u"文章の最終変更チェックを完了しました.");
  report(u"プロジェクト保存の最終チェックをしています.");
  if (!project.QuerySaveProject(false)) return false;
  report(u"プロジェクト保存の最終チェックをしました.");
  return true;
}

// For an end without a user, who can't be asked whether to save: names what is not saved.
void Program::TellUnsaved() {
  const auto tell = [](QStringView kind, const std::string& name) {
    ShowMessageBox(FromUnicode(kind) + FromUnicode(u"『") + name + FromUnicode(u"』の変更は、保存していません。"), {},
                   MB_ICONWARNING);
  };
  for (int i = 0; i < tabs.Count(); ++i)
    if (const TMDIChildWrapper& document = *tabs.Document(i); document.HasUnsavedText())
      tell(u"ファイル", GetDocumentFileName(document));
  if (project.Config().Modified()) tell(u"プロジェクトファイル", project.FileName());
}

// While the window asks whether it may close, Qt would take another close() for the answer and hide it.
bool Program::Close() {
  return !QApplication::activeModalWidget() && window.close();
}

bool Program::End() {
  constexpr int kPause = 200;
  if (askingToClose_ || endWaits_) return false;  // the answer to that question counts
  fileSearch.StopSearch();
  if (!QApplication::activeModalWidget() && !host.running.fileSearch && !host.running.fileReplace) return Close();
  endWaits_ = true;
  QTimer::singleShot(kPause, this, [this] {
    endWaits_ = false;
    Guard([this] { End(); });
  });
  return false;
}

void Program::KeepDesktop() {
  if (host.phase >= ProgramPhase::Running) Guard([this] { project.SaveDesktop(); });
}

void Program::LeaveUnsaved(int& next) {
  files.saver.LeaveTexts(next);
  if (host.phase < ProgramPhase::Ending) project.LeaveChanges();
}

bool Program::CloseQuery() {
  if (host.phase >= ProgramPhase::Ending) return true;
  bool accepted = false;
  // Another program may ask for it while a dialog waits here for its answer.
  if (!QApplication::activeModalWidget()) {
    askingToClose_ = true;
    Guard([&] { accepted = MayClose(); });
    askingToClose_ = false;
  }
  if (!accepted) return false;
  files.saver.ForgetLeftTexts();
  host.phase = ProgramPhase::Ending;
  Guard([this] { StopWork(); });
  QCoreApplication::exit(exitCode_);
  return true;
}

void Program::StopWork() {
  macros.Finish();
  dataModule.SetNotifyFilesBackground(false);
  for (int i = 0; i < tabs.Count(); ++i) {
    tabs.Document(i)->Timer().stop();
    tabs.Document(i)->Anchors().StopRecognize(true);
  }
  // Everything is saved: whoever starts the program with this project now gets a window of his own.
  ReleaseInstanceKeys();
  listener_.reset();
  // Came while the question was open whether all may be closed: whoever sent it has ended already.
  for (std::vector<std::string>& arguments : commandLines_) {
    arguments.insert(arguments.begin(), GetProgramFileName());
    StartProgram(arguments);
  }
  NotifySwitcher(scUnregister);
  // The switcher serves two instances and more.
  if (InstanceOptions(settings.Environment()).VXSwitcherAutoStandup && OtherInstances(InstanceKind::Editor).size() <= 1)
    NotifySwitcher(scClose);
  window.Clock().Stop();
}

void Program::Restart() {
  auto report = [this](QStringView step) {
    status.ShowStatus(FromUnicode(u"Vexlor 再起動処理 - ") + FromUnicode(step));
  };
  report(u"0. 開始.");
  if (!Close()) return report(u"x. 中断.");
  RequestRestart(project.FileName());
  report(u"5. 完了.");
}

}  // namespace vexlor
