#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/full_screen.h"
#include "shell/main_window.h"
#include "shell/program.h"
#include "shell/program_macros.h"
#include "shell/program_menus.h"
#include "shell/splash.h"

namespace vexlor {

namespace {

constexpr unsigned InFront = MB_TOPMOST | MB_SETFOREGROUND;

bool Refuse(QStringView text, QStringView caption) {
  ShowMessageBox(FromUnicode(text), FromUnicode(caption), MB_OK | MB_ICONERROR, InFront);
  return false;
}

}  // namespace

bool TVexlorMainForm::CloseQuery() {
  if (running.fileSearch)
    return Refuse(u"アプリケーションを終了する前に、ファイル検索処理を停止させてください。", u"検索処理終了待ち");
  if (running.fileReplace)
    return Refuse(u"アプリケーションを終了する前に、ファイル置換処理を停止させてください。", u"置換処理終了待ち");
  if (running.project &&
      ShowMessageBox(FromUnicode(u"現在、プロジェクト実行処理中です。\r\n実行中の処理を無視して終了しますか？"),
                     FromUnicode(u"プロジェクト実行中の終了問い合わせ"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                     InFront) != IDYES)
    return false;

  // A step that hangs or fails can be told from the last line.
  auto report = [this](QStringView step) { ShowStatus(FromUnicode(u"Vexlor 終了事前処理 - ") + FromUnicode(step)); };
  report(u"文章の最終変更チェックを開始しました.");
  if (!tabs_->QueryApplyChanges(false)) return false;
  report(u"文章の最終変更チェックを完了しました.");
  if (!projectAsked_) {
    report(u"プロジェクト保存の最終チェックをしています.");
    if (!QuerySaveProject(false)) return false;
    report(u"プロジェクト保存の最終チェックをしました.");
  }
  // Before anything is taken apart: a failure can still be shown.
  SaveEnvironment();
  return true;
}

void TVexlorMainForm::closeEvent(QCloseEvent* event) {
  bool accepted = host_->mainWindowClosing;
  // Another program may ask for it while a dialog waits here for its answer.
  if (!accepted && !QApplication::activeModalWidget()) Guard([&] { accepted = CloseQuery(); });
  event->setAccepted(accepted);
  if (!accepted) return;
  host_->mainWindowClosing = true;
  host_->quietClose = true;
  Guard([this] { StopWork(); });
  QCoreApplication::exit(exitCode_);
}

void TVexlorMainForm::StopWork() {
  dataModule_.SetNotifyFilesBackground(false);
  for (int i = 0; i < tabs_->Count(); ++i) {
    tabs_->Document(i)->Timer().stop();
    tabs_->Document(i)->Anchors().StopRecognize(true);
  }
  // Everything is saved: whoever starts the program with this project now gets a window of his own.
  ReleaseInstanceKeys();
  listener_.reset();
  NotifySwitcher(scUnregister);
  // The switcher serves two instances and more.
  if (EnvironmentSection("Association").ReadBool("VXSwitcherAutoStandup", false) &&
      OtherInstances(InstanceKind::Editor).size() <= 1)
    NotifySwitcher(scClose);
  timePanel_->Stop();
}

TVexlorMainForm::~TVexlorMainForm() {
  host_->mainWindowClosing = host_->terminating = host_->quietClose = true;
  dataModule_.OnNotifierStarted = nullptr;
  SetDialogLook({}, {});
  // The focus leaves this window when there is no menu bar any more.
  QObject::disconnect(qApp, nullptr, this, nullptr);
  std::vector<TMDIChildWrapper*> documents;
  for (int i = 0; i < tabs_->Count(); ++i) documents.push_back(tabs_->Document(i));
  for (TMDIChildWrapper* document : documents) delete document;  // they no longer leave the list themselves
  SetMainWindow(nullptr);
}

void TVexlorMainForm::FileRestart1Execute() {
  auto report = [this](QStringView step) { ShowStatus(FromUnicode(u"Vexlor 再起動処理 - ") + FromUnicode(step)); };
  report(u"0. 開始.");
  if (!QuerySaveProject(false)) return;
  projectAsked_ = true;
  RequestRestart(projectFileName_);
  report(u"1.");
  const bool closed = close();
  if (!closed) CancelRestart();
  projectAsked_ = false;
  report(closed ? u"5. 完了." : u"x. 中断.");
}

}  // namespace vexlor
