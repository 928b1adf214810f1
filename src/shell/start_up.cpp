#include "controls/file_finder.h"
#include "documents/document.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "foundation/version.h"
#include "platform/errors.h"
#include "platform/file_server.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/instance_choice.h"
#include "shell/program.h"
#include "shell/run_program.h"
#include "shell/splash.h"
#include "workbench/desktop_options.h"

namespace vexlor {

namespace {

// Whoever waits for the end of a run reads its output, not the status line.
void TellFailure(StatusLine& status, const std::string& text) {
  status.ShowStatus(text);
  if (IsUnattended()) ShowMessageBox(text, {}, MB_ICONERROR);
}

// Settings name programs that hot keys run, so they are taken from no file without a question.
bool MayReplaceSettings(const std::string& fileName) {
  return ShowMessageBox(FromUnicode(u"設定ファイル『") + fileName +
                            FromUnicode(u"』を読み込みます。\n現在の環境設定は、すべて置き換えられます。\n"
                                        u"読み込みますか？"),
                        FromUnicode(u"環境設定の読み込み"), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2,
                        MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
}

// Until the first key or mouse button nobody is taken to be there, and dialogs are cancelled as soon as they open. From
// then on somebody is, so that nothing he types is given up without a question.
class NobodyThere : public QObject {
 public:
  explicit NobodyThere(QObject* owner) : QObject(owner) { qApp->installEventFilter(this); }

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (auto* const dialog = qobject_cast<QDialog*>(object);
        dialog && event->type() == QEvent::Show && dialog->isModal()) {
      std::fprintf(stderr, "%s → キャンセル\n", dialog->windowTitle().toUtf8().constData());
      QTimer::singleShot(0, dialog, &QDialog::reject);
    }
    const bool input = event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress;
    if (input && event->spontaneous()) {
      unattended_.reset();
      deleteLater();
    }
    return false;
  }

 private:
  std::optional<UnattendedMessages> unattended_{std::in_place};
};

// Whether the command line is one that runs without a user: it closes the program at the end, and neither brings
// settings, which he has to allow, nor opens the options.
bool IsForNobody(const std::vector<std::string>& arguments) {
  const auto needsUser = [](const std::string& argument) {
    return argument == "/config" || SameText(ExtractFileExt(argument), ".qzs");
  };
  return std::ranges::count(arguments, "/close") > 0 && std::ranges::none_of(arguments, needsUser);
}

}  // namespace

std::string VersionText() {
  const TVersion& version = appVersion;
  QString text = version.Major != 0
                     ? u"version %1.%2 release %3"_s.arg(version.Major).arg(version.Minor).arg(version.Release)
                     : u"pre-rel %1.%2 build %3"_s.arg(version.Minor).arg(version.Release).arg(version.Build);
  std::string special = *version.SpecialBuild ? " " + std::string(version.SpecialBuild) : "";
  return ExtractFileName(GetProgramFileName()) + " " + text.toStdString() + special;
}

void Program::StartUp() {
  if (host.phase >= ProgramPhase::Ending) return;
  switch (startUpStep_++) {
    case 0:
      if (AboutOptions(settings.Environment()).SplashVisible) {
        splash_ = std::make_unique<TVexlorSplash>(settings.Environment(), TVexlorSplash::Mode::StartUp, &window);
        splash_->show();
        splash_->ShowProgress({});
        settings.OnProgress = [this, last = QElapsedTimer()](const QString& text) mutable {
          // Showing each of many steps would take longer than the steps.
          if (last.isValid() && last.elapsed() < 50) return;
          last.start();
          splash_->ShowProgress(text);
        };
      }
      Guard([this] { StartFirst(); });
      settings.OnProgress = {};
      return QTimer::singleShot(500, this, [this] { StartUp(); });
    case 1:
      Guard([this] { StartSecond(); });
      return QTimer::singleShot(250, this, [this] { StartUp(); });
    case 2:
      Guard([this] {
        picking.ShowInitialPage();
        // Who is typing somewhere, or is in another window of the program already, goes on there.
        const QWidget* focus = QApplication::focusWidget();
        if (!focus || !focus->testAttribute(Qt::WA_InputMethodEnabled))
          window.SetFocusToMainWindow(!QApplication::activeWindow());
        WatchForSleep();
      });
  }
}

bool Program::LoadParserMacros() {
  status.ShowStatus(FromUnicode(u"構文解析マクロ再読込中..."));
  const bool compiled = parserMacros.Load(ParserMacros::Folders());
  if (compiled) {
    status.ShowStatus(FromUnicode(u"構文解析マクロのコンパイル結果<成功>"));
    return true;
  }
  // Their errors are listed from the event loop, when all else has found its place.
  QTimer::singleShot(0, this, [this] {
    Guard([this] {
      status.ShowStatus(FromUnicode(u"構文解析マクロのコンパイル結果<失敗>"));
      messages.Live.BufferName = FromUnicode(u"構文解析マクロのコンパイル結果");
      messages.Show();
      projects.execution.TagJumpAtError(0, FromUnicode(u"エラー"), false);
    });
  });
  return false;
}

void Program::StartFirst() {
  // Before the user's macros, which may ask as soon as they are loaded.
  if (IsForNobody(arguments_)) new NobodyThere(this);
  status.ShowStatus("<Vexlor> " + VersionText());
  status.ShowStatus("<BRegExp> " + BRegExpStatusText());
  plugins.RegisterFountains(editorProps);
  LoadParserMacros();
  settings.ApplyEnvironment();
  project.Start();
  ProcessCommandLine(std::exchange(arguments_, {}));
  // The program was started with a project that could not be opened.
  if (project.FileName().empty() && !OwnInstance().key.empty()) ChangeInstanceKey({});
}

void Program::StartSecond() {
  splash_.reset();
  settings.ShowNotice();
  ChangeOwnInstance([](Instance& own) { own.starting = false; });
  if (!project.FileName().empty()) NotifySwitcher(scRegister);
  if (InstanceOptions(settings.Environment()).VXSwitcherAutoStandup && !OtherInstances(InstanceKind::Editor).empty())
    commands.Run("ShowVXSwitcher1");
  const DesktopOptions desktop(settings.Environment());
  if (desktop.StandupMaximized) window.showMaximized();
  if (desktop.StandupFullScreen) window.MenuWindowFullScreen(true);
  window.Clock().Start();
  if (!IsUnattended()) Guard([this] { files.saver.TakeUpTexts(); });
  RunRequests();
  if (host.phase == ProgramPhase::Starting) host.phase = ProgramPhase::Running;
}

void Program::ProcessCommandLine(const std::vector<std::string>& arguments) {
  std::vector<std::string> names;
  std::string missing, projectName, settingsName;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& argument = arguments[i];
    if (argument == "/config") {
      configurationRequested_ = true;
    } else if (argument == "/exec=") {
      if (i + 1 < arguments.size()) queuedFormats_.push_back(arguments[++i]);
    } else if (argument == "/exec=all") {
      allFormatsQueued_ = true;
    } else if (argument == "/close") {
      closeRequested_ = true;
    } else if (argument == "<NewProject>") {
      if (!project.NewProject()) return;
    } else if (argument.empty()) {
      continue;  // a variable of the shell that isn't set: the current folder isn't meant
    } else if (std::string path = ExpandFileName(argument); FileExists(path) || !FileAnswers(path)) {
      // Only files that are named themselves are opened as projects or settings. Those of a named folder are opened as
      // texts, since a downloaded folder may hold anything.
      const std::string extension = ExtractFileExt(path);
      if (projectName.empty() && SameText(extension, ".qzp"))
        projectName = path;
      else
        names.push_back(path);
      if (SameText(extension, ".qzs")) settingsName = path;
    } else if (DirectoryExists(path)) {
      std::ranges::move(FilesOfFolder(path), std::back_inserter(names));
    } else {
      projectMissing_ |= SameText(ExtractFileExt(path), ".qzp");
      missing += (missing.empty() ? "" : " ") + FromUnicode(u"『") + path + FromUnicode(u"』");
    }
  }
  // A settings file is read as settings only when it is the only file. Among others it is opened as a text.
  if (projectName.empty() && names == std::vector{settingsName})
    names.clear();
  else
    settingsName.clear();
  // Whoever brings settings is there to allow them.
  if (!settingsName.empty())
    settings.WhenUnused([this, settingsName] {
      if (!MayReplaceSettings(settingsName)) return;
      settingsFiles.Read(settingsName);
      if (host.phase >= ProgramPhase::Running) settings.ShowNotice();
    });
  // Nobody is taken to be there only if this program was started to do its work and close. Somebody who opens the
  // options is there, and so is the user of a program that was running already, with texts that he hasn't saved.
  if (closeRequested_ && !configurationRequested_ && host.phase == ProgramPhase::Starting && !IsUnattended())
    new NobodyThere(this);
  // Another start names the open project when this instance might have closed meanwhile.
  const bool opened = projectName.empty() || CanonicalPath(projectName) == CanonicalPath(project.FileName()) ||
                      project.LoadProject(projectName);
  projectMissing_ |= !opened;
  if (!names.empty()) {
    int index = tabs.ActiveIndex() + 1;
    files.opener.OpenFileList(names, index);
  }
  // The status line has told why, but not for long when files were opened since.
  if (!opened && (!names.empty() || IsUnattended()))
    TellFailure(status, FromUnicode(u"プロジェクト『") + projectName + FromUnicode(u"』は、開けませんでした。"));
  if (!missing.empty()) TellFailure(status, missing + FromUnicode(u" は、存在しません。"));
}

void Program::RunRequests() {
  // The names belong to the project, which may have been loaded after them.
  ProjectRunner* const runner = project.runner;
  const std::vector<std::string> known = runner ? runner->ExecuteFormatNames() : std::vector<std::string>();
  std::vector<std::string> names = std::exchange(queuedFormats_, {});
  if (std::exchange(allFormatsQueued_, false)) names.insert(names.end(), known.begin(), known.end());
  // Those of another project weren't meant.
  int exitCode = std::exchange(projectMissing_, false) ? 1 : 0;
  if (exitCode != 0) names.clear();
  const std::string present = project.FileName();
  for (const std::string& name : names) {
    if (std::find(known.begin(), known.end(), name) == known.end()) {
      TellFailure(status, FromUnicode(u"実行書式『") + name + FromUnicode(u"』は、存在しません。"));
      exitCode = 1;
    } else {
      exitCode = runner->ProjectExecute(name);
    }
    if (exitCode != 0 || project.FileName() != present) break;
  }
  if (std::exchange(configurationRequested_, false)) commands.Run("FileEnvironment1");
  if (std::exchange(closeRequested_, false)) {
    exitCode_ = exitCode;
    if (IsUnattended())
      End();
    else if (!Close())
      exitCode_ = 0;
  }
}

}  // namespace vexlor
