// switcher: lists the running editors in a small window.
// switcher /restart PROJECT: starts an editor with this project as soon as no other one holds it.

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"
#include "switcher_window.h"

namespace vexlor {

namespace {

constexpr int longestWait = 30000;

void RelaunchEditor(const std::string& project) {
  // The editor that had it may still be ending.
  if (!project.empty()) mutex_locker_t(MakeInstanceKey(project)).Wait(longestWait);
  std::vector<std::string> command = {GetProgramPath() + "vexlor"};
  if (!project.empty()) command.push_back(project);
  if (StartProgram(command) == 0)
    throw Exception(FromUnicode(u"『") + command[0] + FromUnicode(u"』を起動できません。"));
}

int Run(const QStringList& arguments) {
  if (arguments.size() > 2 && arguments[1] == u"/restart")
    return Guard([&] { RelaunchEditor(FromUnicode(arguments[2])); }) ? 0 : 1;

  mutex_locker_t only("switcher");
  if (!only.Wait(0) && !InstanceFolder().empty()) return NotifySwitcher(scActivate) ? 0 : 1;
  ChangeOwnInstance([](Instance& own) {
    own.kind = InstanceKind::Switcher;
    own.starting = false;
  });
  {
    TVXSwitcherMainForm window;
    window.show();
    if (!OtherInstances(InstanceKind::Editor).empty()) QCoreApplication::exec();
  }
  ReleaseInstanceKeys();
  return 0;
}

}  // namespace

}  // namespace vexlor

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  QApplication::setApplicationName(u"VX Switcher"_s);
  QApplication::setQuitOnLastWindowClosed(false);
  QTranslator dialogs;
  if (dialogs.load(u"qtbase_ja"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
    QApplication::installTranslator(&dialogs);
  vexlor::SetErrorReporter([](const std::string&, const std::string& message) {
    QMessageBox::critical(nullptr, QApplication::applicationName(), vexlor::ToUnicode(message));
  });
  return vexlor::Run(application.arguments());
}
