#include "ends.h"

#include <sys/wait.h>
#include <unistd.h>

#include <QApplication>
#include <csignal>
#include <iostream>

#include "documents/document.h"
#include "laws.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/end_signals.h"

namespace vexlor {

namespace {

// In the user's folder.
const QString log = u"log"_s;      // all that is done
const QString typed = u"typed"_s;  // what the next start has to bring back

void Log(const QString& line) {
  QFile file(log);
  if (!file.open(QIODevice::Append)) qFatal("no log");
  file.write(line.toUtf8() + '\n');
}

void NoteTexts(const TAppTabControl& tabs) {
  QFile file(typed);
  if (!file.open(QIODevice::WriteOnly)) qFatal("no notes");
  QDataStream out(&file);
  for (int i = 0; i < tabs.Count(); ++i)
    if (TMDIChildWrapper& document = *tabs.Document(i); document.IsScratch() || document.HasUnsavedText())
      out << QByteArray::fromStdString(ToStored(document.WholeText()));
}

void CheckTexts(const TAppTabControl& tabs) {
  QFile file(typed);
  if (!file.open(QIODevice::ReadOnly)) return;
  std::vector<std::string> texts{""};
  for (int i = 0; i < tabs.Count(); ++i) texts.push_back(tabs.Document(i)->WholeText());
  for (QDataStream in(&file); !in.atEnd();) {
    QByteArray stored;
    in >> stored;
    const std::string text = FromStored(stored.toStdString());
    if (std::ranges::count(texts, text)) continue;
    std::string all;
    for (const std::string& each : texts) all += "\n   " + Quoted(each);
    throw BrokenLaw("what was typed is there after the next start: " + Quoted(text) + " is none of" + all);
  }
}

// Works until a signal comes.
[[noreturn]] void Work(unsigned number, int start) {
  std::mt19937 random(number + start);
  SetErrorReporter([](const std::string&, const std::string& message) { Log(u"error: "_s + ToUnicode(message)); });
  const QString project = QDir::current().filePath(u"day.qzp"_s);
  std::vector<std::string> arguments;
  if (QFile::exists(project)) arguments.push_back(FromUnicode(project));
  User user(arguments);
  Program& program = user.program;
  bool works = false;
  const EndSignals end(
      [&] {
        // The user wants to go on, and whoever has sent the signal loses his patience.
        user.SetAnswer(u"キャンセル"_s);
        program.End();
        _exit(0);
        return true;
      },
      [&] {
        user.EndComposing();  // the question would end it, after the texts were noted
        if (works) NoteTexts(program.tabs);
        program.KeepDesktop();
      },
      [&](int& next) { program.LeaveUnsaved(next); });
  while (program.host.phase != ProgramPhase::Running || QApplication::activeModalWidget())
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  User::RunEvents();
  CheckTexts(program.tabs);
  works = true;
  QFile::remove(typed);
  if (start == 0 && number % 2) program.project.SaveProject(FromUnicode(project));
  QStringList steps = start == 0 ? User::RandomFiles(random) : QStringList();
  for (int i = 0;; ++i) {
    if (i == steps.size()) steps.append(user.RandomStep(random));
    Log(steps[i]);
    user.Do(steps[i]);
  }
}

// Whether it went on until the signal.
bool WorkUntilSignal(const QString& home, unsigned number, int start, std::mt19937& random) {
  const pid_t child = fork();
  if (child == 0) {
    User::LiveIn(home);
    int count = 1;
    char name[] = "laws", *arguments[] = {name, nullptr};
    QApplication application(count, arguments);
    try {
      Work(number, start);
    } catch (const Exception& error) {
      Log(u"=> refused: "_s + ToUnicode(error.Message()));
    } catch (const std::exception& error) {
      Log(u"=> "_s + QString::fromUtf8(error.what()));
    }
    _exit(1);
  }
  usleep(random() % 2'000'000);
  const int signal = random() % 3 ? SIGTERM : SIGKILL;
  kill(child, signal);
  int status = 0;
  waitpid(child, &status, 0);
  if (status == 0 || (WIFSIGNALED(status) && WTERMSIG(status) == signal)) return true;
  std::cout << (WIFSIGNALED(status) ? "Ended by signal " : "Ended with code ")
            << (WIFSIGNALED(status) ? WTERMSIG(status) : WEXITSTATUS(status)) << " instead of signal " << signal
            << std::endl;
  return false;
}

}  // namespace

int RunEnds(unsigned first, unsigned count) {
  int failed = 0;
  for (unsigned number = first; number < first + count; ++number) {
    const QTemporaryDir home;
    std::mt19937 random(number);
    bool works = true;
    for (int start = 0; start < 4 && works; ++start) works = WorkUntilSignal(home.path(), number, start, random);
    if (works) continue;
    ++failed;
    QFile steps(home.filePath(log));
    (void)steps.open(QIODevice::ReadOnly);
    std::cout << "Run " << number << ":\n" << steps.readAll().toStdString() << std::endl;
  }
  return failed > 0;
}

}  // namespace vexlor
