// Random runs of the whole program that check what must always hold.
//
//   laws FIRST COUNT        the runs of these numbers; each that fails is made as short as it can be, and printed
//   laws < STEPS            what was printed, once more
//   laws ends FIRST COUNT   runs that signals end at any moment, and that go on after the next start
//   laws texts FIRST COUNT  files in all codes that are edited and saved; the first that is wrong is printed

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QApplication>
#include <iostream>

#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "ends.h"
#include "laws.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "texts.h"

namespace vexlor {
namespace {

struct Result {
  QStringList steps;  // as far as they went
  QString broken;     // what didn't hold; empty when all did
  QString Law() const { return broken.section(u':', 0, 0); }
};

constexpr int randomSteps = 100;

// Random steps unless some are given. Tells each before it is done.
void Work(unsigned number, QStringList steps, const std::function<void(const QString&)>& tell) {
  User user;
  Laws laws(user);
  std::mt19937 random(number);
  int more = steps.isEmpty() ? randomSteps : 0;
  if (more) steps = User::RandomFiles(random);
  for (int i = 0; i < steps.size(); ++i) {
    tell(steps[i]);
    user.Do(steps[i]);
    if (const TEditor* editor = user.Editor())
      qInfo("%s\n    %d:%d of %s", qPrintable(steps[i]), editor->Row(), editor->Col(),
            Quoted(editor->Lines().GetTextStr()).c_str());
    laws.Check(steps[i]);
    if (i + 1 == steps.size() && more-- > 0) steps.append(user.RandomStep(random));
  }
  laws.CheckEnd();
}

// In a process of its own, since it may crash, with folders of its own in place of the user's.
Result Run(unsigned number, const QStringList& steps = {}) {
  const QTemporaryDir home;
  int pipe[2];
  if (pipe2(pipe, O_CLOEXEC) != 0) qFatal("no pipe");
  const pid_t child = fork();
  if (child == 0) {
    User::LiveIn(home.path());
    const auto tell = [&](const QString& line) {
      const QByteArray bytes = line.toUtf8() + '\n';
      if (write(pipe[1], bytes.data(), bytes.size()) != bytes.size()) _exit(1);
    };
    int count = 1;
    char name[] = "laws", *arguments[] = {name, nullptr};
    QApplication application(count, arguments);
    QString broken;
    try {
      Work(number, steps, tell);
    } catch (const Exception& error) {
      broken = u"refused: "_s + ToUnicode(error.Message()).replace(u'\n', u' ');
    } catch (const std::exception& error) {
      broken = QString::fromUtf8(error.what());
    }
    tell(u'=' + broken);
    _exit(0);
  }
  close(pipe[1]);
  QFile told;
  (void)told.open(pipe[0], QIODevice::ReadOnly, QFile::AutoCloseHandle);
  Result result{QString::fromUtf8(told.readAll()).split(u'\n', Qt::SkipEmptyParts), {}};
  int status = 0;
  waitpid(child, &status, 0);
  if (!result.steps.isEmpty() && result.steps.last().startsWith(u'='))
    result.broken = result.steps.takeLast().mid(1);
  else
    result.broken = WIFSIGNALED(status) ? u"ended by signal %1"_s.arg(WTERMSIG(status)) : u"ended"_s;
  return result;
}

// Leaves out what isn't needed to break the same law.
Result Shortened(Result result) {
  for (qsizetype size = result.steps.size() / 2; size > 0; size /= 2)
    for (qsizetype at = 0; at < result.steps.size();) {
      QStringList fewer = result.steps;
      fewer.remove(at, std::min(size, fewer.size() - at));
      const Result shorter = fewer.isEmpty() ? Result() : Run(0, fewer);
      if (shorter.Law() == result.Law())
        result = shorter;
      else
        at += size;
    }
  return result;
}

void Print(const Result& result) {
  std::cout << result.steps.join(u'\n').toStdString() << "\n=> "
            << (result.broken.isEmpty() ? "all laws are kept" : result.broken.toStdString()) << std::endl;
}

}  // namespace
}  // namespace vexlor

// With the sanitizers what they find ends the run, too.
extern "C" const char* __ubsan_default_options() {
  return "halt_on_error=1:print_stacktrace=1";
}

int main(int count, char** arguments) {
  using namespace vexlor;
  // The platform's plug-in warns of all that it can't do without a screen.
  static const bool playing = count < 3;
  qInstallMessageHandler([](QtMsgType type, const QMessageLogContext&, const QString& text) {
    if (type == QtFatalMsg || (type == QtInfoMsg && playing)) std::cerr << text.toStdString() << std::endl;
  });
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  if (playing) {
    QStringList steps;
    for (std::string line; std::getline(std::cin, line);) steps.append(QString::fromStdString(line));
    const Result result = Run(0, steps);
    Print(result);
    return !result.broken.isEmpty();
  }
  if (count == 4)
    return (arguments[1][0] == 'e' ? RunEnds : RunTexts)(std::stoul(arguments[2]), std::stoul(arguments[3]));
  int failed = 0;
  const unsigned first = std::stoul(arguments[1]), runs = std::stoul(arguments[2]);
  for (unsigned number = first; number < first + runs; ++number) {
    const Result result = Run(number);
    if (result.broken.isEmpty()) continue;
    ++failed;
    std::cout << "Run " << number << ": " << result.broken.toStdString() << std::endl;
    // One that never ends would take a minute for each try.
    Print(result.broken.endsWith(QString::number(SIGXCPU)) ? result : Shortened(result));
  }
  return failed > 0;
}
