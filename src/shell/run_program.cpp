#include "shell/run_program.h"

#include <unistd.h>

#include "controls/menu_images.h"
#include "documents/data_module.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/text.h"
#include "shell/end_signals.h"
#include "shell/instance_choice.h"
#include "shell/program.h"
#include "shell/program_style.h"
#include "workbench/start_instance.h"

namespace vexlor {

namespace {

constexpr int LongestWait = 30000;

std::optional<std::string>& RestartProject() {
  static std::optional<std::string> project;
  return project;
}

bool IsProject(const std::string& path) {
  return SameText(ExtractFileExt(path), ".qzp");
}

// The full name, since the other instance has another current folder. A second "/" keeps a file such as "/close" from
// being taken for a command.
std::string FileForOthers(const std::string& name) {
  const std::string path = name.empty() ? name : ExpandFileName(name);
  return IsCommandArgument(path) ? "/" + path : path;
}

// Waits until the instance has started up; false when it ends, or takes too long.
bool WaitUntilReady(const Instance& instance) {
  QDeadlineTimer deadline(LongestWait);
  while (!deadline.hasExpired()) {
    std::vector<Instance> others = OtherInstances(instance.kind);
    auto found =
        std::find_if(others.begin(), others.end(), [&](const Instance& o) { return o.process == instance.process; });
    if (found == others.end()) return false;
    if (!found->starting) return true;
    usleep(20000);
  }
  return false;
}

// When the first argument is a project that is open in another instance, that instance comes to the front and gets the
// files named beside it; true then. It gets the project's name as well, since it may be about to close the project.
// Commands are not passed on: they were meant for an instance that ends with them.
bool CheckSingleInstance(const std::vector<std::string>& arguments) {
  if (arguments.empty() || !IsProject(arguments[0])) return false;
  std::string path = ExpandFileName(arguments[0]);
  if (ChangeInstanceKey(path)) return false;
  std::string key = MakeInstanceKey(path);
  std::vector<std::string> files;
  if (std::ranges::none_of(arguments, IsCommandArgument))
    std::ranges::transform(arguments, std::back_inserter(files), FileForOthers);
  for (const Instance& instance : OtherInstances(InstanceKind::Editor)) {
    if (instance.key != key || instance.starting) continue;
    ActivateInstance(instance);
    if (files.empty()) continue;
    PostToInstance(instance, cdOpenProject, PackArguments({files[0]}));
    if (files.size() > 1) PostToInstance(instance, cdCommandLine, PackArguments({files.begin() + 1, files.end()}));
  }
  // That may be on another screen, as when this is a remote login.
  std::fprintf(stderr, "%s\n",
               u"プロジェクト『%1』は、他の Vexlor で開かれています。"_s.arg(ToUnicode(path)).toUtf8().constData());
  return true;
}

bool ForwardToRunningInstance(const std::vector<std::string>& arguments, mutex_locker_t& startLock) {
  std::vector<Instance> instances = OtherInstances(InstanceKind::Editor);
  InstancePolicy policy = InstancePolicy::Load();
  std::string document;
  if (!arguments.empty() && !IsProject(arguments[0])) document = ExpandFileName(arguments[0]);
  InstanceChoice choice = ChooseInstance(policy, document, instances);
  if (!choice.projectToStart.empty()) {
    startLock.Release();  // the new instance needs it
    int64_t process = StartProgram({GetProgramFileName(), choice.projectToStart});
    QDeadlineTimer deadline(LongestWait);
    auto started = [&] {
      instances = OtherInstances(InstanceKind::Editor);
      return std::any_of(instances.begin(), instances.end(), [&](const Instance& o) { return o.process == process; });
    };
    while (process != 0 && !started() && !deadline.hasExpired()) usleep(20000);
    policy.parentProjectForceOpen = false;
    choice = ChooseInstance(policy, document, instances);
  }
  if (choice.target < 0) return false;
  startLock.Release();
  const Instance& target = instances[choice.target];
  if (!WaitUntilReady(target)) return false;

  std::vector<std::string> lines;
  if (!choice.firstLine.empty()) lines.push_back(choice.firstLine);
  bool isFormatName = false;
  for (const std::string& argument : arguments) {
    const bool isCommand = std::exchange(isFormatName, argument == "/exec=") || IsCommandArgument(argument);
    lines.push_back(isCommand ? argument : FileForOthers(argument));
  }
  // The other instance could not open a project that this process still holds.
  const std::string project = OwnInstance().project;
  ReleaseInstanceKeys();
  ActivateInstance(target);
  if (CallInstance(target, cdCommandLine, PackArguments(lines), LongestWait)) return true;
  if (!project.empty()) ChangeInstanceKey(project);
  return false;
}

// On GNOME, Enter checks boxes, and the toolkit's group boxes take it for theirs from all fields in them. In our
// dialogs it means the default button, wherever the keyboard is.
class EnterInDialogs : public QObject {
 public:
  using QObject::QObject;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
    const bool checks =
        qobject_cast<QGroupBox*>(object) || qobject_cast<QCheckBox*>(object) || qobject_cast<QRadioButton*>(object);
    if (!checks || !qobject_cast<QDialog*>(static_cast<QWidget*>(object)->window())) return false;
    event->ignore();  // and so it goes on to what they stand in
    return true;
  }
};

void SetUpApplication() {
  qApp->installEventFilter(new EnterInDialogs(qApp));
  QApplication::setApplicationName(u"Vexlor"_s);
  QApplication::setQuitOnLastWindowClosed(false);
  QApplication::setWindowIcon(ProgramIcon(u"vexlor"_s));
  QApplication::setDesktopFileName(u"vexlor"_s);
  QApplication::setStyle(new ProgramStyle);
  static QTranslator standardDialogs;
  if (standardDialogs.load(u"qtbase_ja"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
    QApplication::installTranslator(&standardDialogs);
  // Letters of a font without Japanese would be mixed with those of others within one line.
  QFont font = QApplication::font();
  if (!QFontDatabase::writingSystems(font.family()).contains(QFontDatabase::Japanese)) {
    font.setFamily(InstalledFamily({}, false));
    QApplication::setFont(font);
    // As on a server whose user has only a terminal there: he would see boxes and nothing that explains them.
    if (QFontDatabase::families(QFontDatabase::Japanese).isEmpty())
      qWarning("There is no font with Japanese characters here. The package fonts-ipafont has some.");
  }
}

bool HasScreen() {
  for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
    if (!qEnvironmentVariableIsEmpty(name)) return true;
  return qgetenv("XDG_SESSION_TYPE") == "wayland";
}

int RunMainWindow(char** argv, const std::vector<std::string>& arguments) {
  if (!HasScreen()) {  // the toolkit would abort, and advise to install the program anew
    std::fprintf(stderr, "%s\n",
                 u"画面がないため、起動できません。デスクトップから起動するか、ssh -X でログインしてください。\n"
                 "There is no screen here. Start it from a desktop, or log in by \"ssh -X\"."_s.toUtf8()
                     .constData());
    return 1;
  }
  int own = 1;  // all arguments are ours: a file may be called like an option of Qt
  QApplication application(own, argv);
  SetUpApplication();
  const ErrorReporter showError = [](const std::string&, const std::string& message) { ShowExceptionMessage(message); };
  SetErrorReporter(showError);
  int exitCode = -1;
  Guard([&] {
    TVexlorDataModule dataModule;
    Program program(dataModule, arguments);
    SetErrorReporter([&](const std::string& className, const std::string& message) {
      program.status.ShowStatus(FromUnicode(u"<例外> ") + className + ": " + message);
      showError(className, message);
    });
    const auto restore = qScopeGuard([&] { SetErrorReporter(showError); });
    const EndSignals end([&] { return program.End(); }, [&] { program.KeepDesktop(); },
                         [&](int& next) { program.LeaveUnsaved(next); });
    program.window.show();
    exitCode = QApplication::exec();
  });
  SetErrorReporter({});
  return exitCode;
}

}  // namespace

bool IsCommandArgument(const std::string& argument) {
  for (const char* command : {"/config", "/exec=", "/exec=all", "/close", "<NewProject>"})
    if (argument == command) return true;
  return false;
}

// Each argument with its length: a file name may hold line breaks.
QByteArray PackArguments(const std::vector<std::string>& arguments) {
  QByteArrayList texts;
  for (const std::string& argument : arguments) texts << QByteArray::fromStdString(ToUtf8(argument));
  QByteArray data;
  QDataStream out(&data, QIODevice::WriteOnly);
  out << texts;
  return data;
}

std::vector<std::string> UnpackArguments(const QByteArray& data) {
  // A list read as a whole would take room for as many texts as it claims to hold.
  QDataStream in(data);
  quint32 count = 0;
  in >> count;
  std::vector<std::string> arguments;
  for (quint32 i = 0; i < count && in.status() == QDataStream::Ok; ++i) {
    QByteArray text;
    in >> text;
    arguments.push_back(FromUtf8({text.constData(), size_t(text.size())}));
  }
  return in.status() == QDataStream::Ok ? arguments : std::vector<std::string>();
}

void RequestRestart(const std::string& project) {
  RestartProject() = project;
}
bool IsRestartRequested() {
  return RestartProject().has_value();
}

int RunProgram(int argc, char** argv) {
  std::vector<std::string> arguments;
  for (int i = 1; i < argc; ++i) arguments.push_back(FromUtf8(argv[i]));
  {
    mutex_locker_t startLock(StartLock);
    startLock.Wait(5000);
    if (CheckSingleInstance(arguments)) return 1;
    if (ForwardToRunningInstance(arguments, startLock)) return 0;
    ChangeOwnInstance([](Instance& own) { own.kind = InstanceKind::Editor; });
  }
  int exitCode = RunMainWindow(argv, arguments);
  ReleaseInstanceKeys();
  if (IsRestartRequested()) Guard([] { StartForProject(*RestartProject()); });
  return exitCode;
}

}  // namespace vexlor
