/*
 * Brings the main window from its first appearance to readiness in timed steps. showEvent starts
 * StartUp, which counts startUpStep_ up and sets a timer for its own next step: first the splash
 * and the command line, then the remaining services, then focus and the watch for sleep.
 * ProcessCommandLine opens files at once but merely notes formats to execute, the configuration
 * dialog and the wish to close. RunQueuedExecuteFormats acts on those notes at the end of
 * StartSecond.
 */
#include "controls/file_finder.h"
#include "documents/document.h"
#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "foundation/version.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "shell/clock_panel.h"
#include "shell/main_window.h"
#include "shell/program.h"
#include "shell/splash.h"

namespace vexlor {

// Major decides the form. 2, 1, 4 gives "version 2.1 release 4" and leaves Build out; with Major
// 0, Minor 9, Release 3 and Build 12 it is "pre-rel 9.3 build 12".
std::string VersionText() {
  const TVersion& version = appVersion;
  QString text =
      version.Major != 0
          ? QStringLiteral("version %1.%2 release %3").arg(version.Major).arg(version.Minor).arg(version.Release)
          : QStringLiteral("pre-rel %1.%2 build %3").arg(version.Minor).arg(version.Release).arg(version.Build);
  // SpecialBuild must not be null, as its first character is read. When it is empty, the space
  // before it is left out too.
  std::string special = *version.SpecialBuild ? " " + std::string(version.SpecialBuild) : "";
  return ExtractFileName(GetProgramFileName()) + " " + text.toStdString() + special;
}

void TVexlorMainForm::showEvent(QShowEvent* event) {
  QMainWindow::showEvent(event);
  // The zero timer lets the show event finish before the work begins. Spontaneous events come from
  // the window system, such as on restoring a minimized window, and don't count as the first show.
  if (startUpStep_ == 0 && !event->spontaneous()) QTimer::singleShot(0, this, [this] { StartUp(); });
}

void TVexlorMainForm::StartUp() {
  // Closing during one of the waits ends the chain here, since no further timer is set.
  if (host_->mainWindowClosing) return;
  // The step is counted before its work runs, so a show event that arrives meanwhile finds it
  // above 0 and starts no second chain.
  switch (startUpStep_++) {
    case 0:
      if (EnvironmentSection("About").ReadBool("SplashVisible", true)) {
        splash_ = std::make_unique<TVexlorSplash>(environment_, TVexlorSplash::Mode::StartUp, this);
        splash_->show();
        ShowSplashProgress({});
      }
      Guard([this] { StartFirst(); });
      // The splash stays for at least this half second, because StartSecond is what removes it.
      return QTimer::singleShot(500, this, [this] { StartUp(); });
    case 1:
      Guard([this] { StartSecond(); });
      return QTimer::singleShot(250, this, [this] { StartUp(); });
    case 2:
      Guard([this] {
        SetFocusToMainWindow(true);
        WatchForSleep();
      });
  }
}

void TVexlorMainForm::ShowSplashProgress(const std::string& text) {
  // There is no splash when the setting turns it off or once StartSecond has run; the text is then
  // dropped.
  if (splash_) splash_->ShowProgress(ToUnicode(text));
}

void TVexlorMainForm::HelpAbout1Execute() {
  TVexlorSplash(environment_, TVexlorSplash::Mode::About, this).RunAbout();
}

void TVexlorMainForm::StartFirst() {
  ShowStatus("<Vexlor> " + VersionText());
  ApplyEnvironment();
  // The exchange leaves arguments_ empty, so they are processed once.
  ProcessCommandLine(std::exchange(arguments_, {}));
  // The program was started with a project that could not be opened.
  if (projectFileName_.empty() && !OwnInstance().key.empty()) ChangeInstanceKey({});
}

void TVexlorMainForm::StartSecond() {
  splash_.reset();
  ChangeOwnInstance([](Instance& own) { own.starting = false; });
  if (!projectFileName_.empty()) NotifySwitcher(scRegister);
  if (EnvironmentSection("Association").ReadBool("VXSwitcherAutoStandup", false) &&
      !OtherInstances(InstanceKind::Editor).empty())
    Guard([this] { ShowVXSwitcher1Execute(); });
  if (EnvironmentSection("Desktop").ReadBool("StandupMaximized", false)) showMaximized();
  // Comes after the maximizing, so full screen has the last word when both settings are on.
  if (EnvironmentSection("Desktop").ReadBool("StandupFullScreen", false)) MenuWindowFullScreen(true);
  timePanel_->Start();
  // Has to stay last: it may close the window.
  RunQueuedExecuteFormats();
}

void TVexlorMainForm::ProcessCommandLine(const std::vector<std::string>& arguments) {
  std::vector<std::string> files;
  std::string missing;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& argument = arguments[i];
    if (argument == "/config") {
      configurationRequested_ = true;
    } else if (argument == "/exec=") {
      // The name is the next argument, as in "/exec=" "Name". Stepping over it keeps it from being
      // looked up as a file; an "/exec=" at the end is ignored.
      if (i + 1 < arguments.size()) queuedFormats_.push_back(arguments[++i]);
    } else if (argument == "/exec=all") {
      allFormatsQueued_ = true;
    } else if (argument == "/close") {
      closeRequested_ = true;
    } else if (argument == "<NewProject>") {
      // A refusal drops the files gathered so far and the arguments still to come, but requests
      // already noted stay.
      if (!NewProject(true)) return;
    } else if (std::string path = ExpandFileName(argument); FileExists(path)) {
      files.push_back(path);
    } else if (DirectoryExists(path)) {
      for (const std::string& file : FilesOfFolder(path)) files.push_back(file);
    } else {
      missing += (missing.empty() ? "" : " ") + FromUnicode(u"『") + path + FromUnicode(u"』");
    }
  }
  // A project is opened when it stands alone or first, not when a folder happens to hold it.
  if (!files.empty() && SameText(ExtractFileExt(files[0]), ".qzp") &&
      (files.size() == 1 || files[0] == ExpandFileName(arguments[0]))) {
    // First means the first of all arguments. With "a.qzp b.txt" the project is loaded and b.txt
    // opened after it; with "/config a.qzp b.txt" both go to OpenFileList.
    if (!NewProject(true)) return;
    LoadProject(files[0]);
    files.erase(files.begin());
  }
  // Counts what is left after the project, so "a.qzp b.qzs" loads both. Among several files a .qzs
  // is opened like the others.
  if (files.size() == 1 && SameText(ExtractFileExt(files[0]), ".qzs")) {
    environment_.LoadFromFile(files[0]);
    ApplyEnvironment();
  } else if (!files.empty()) {
    int index = tabs_->ActiveIndex() + 1;
    OpenFileList(files, index);
  }
  // Reported at the end, so that messages written while opening files don't replace it.
  if (!missing.empty()) ShowStatus(missing + FromUnicode(u" は、存在しません。"));
}

void TVexlorMainForm::RunQueuedExecuteFormats() {
  // The names belong to the project, which may have been loaded after them.
  std::vector<std::string> known = ExecuteFormatNames ? ExecuteFormatNames() : std::vector<std::string>();
  std::vector<std::string> names = std::exchange(queuedFormats_, {});
  // All known formats follow those given by name, without a check for duplicates: A by name and A,
  // B known runs A, A, B.
  if (std::exchange(allFormatsQueued_, false)) names.insert(names.end(), known.begin(), known.end());
  int exitCode = 0;
  for (const std::string& name : names) {
    if (std::find(known.begin(), known.end(), name) == known.end()) {
      // An unknown name counts as a failure with code 1 and leaves lastExitCode as it was.
      ShowStatus(FromUnicode(u"実行書式『") + name + FromUnicode(u"』は、存在しません。"));
      exitCode = 1;
    } else {
      exitCode = lastExitCode = ProjectExecute(name);
    }
    // The first failure skips the remaining names, but the dialog and the closing below still get
    // their turn.
    if (exitCode != 0) break;
  }
  if (std::exchange(configurationRequested_, false) && EnvironmentDialog) EnvironmentDialog();
  if (std::exchange(closeRequested_, false)) {
    // Set before close(), which may already lead to the end of the program. If the window refuses
    // to close, the code is taken back so that a later close doesn't report it.
    exitCode_ = exitCode;
    if (!close()) exitCode_ = 0;
  }
}

}  // namespace vexlor
