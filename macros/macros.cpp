/*
 * Joins the script engine to the program and runs scripts that are given as text. The constructor
 * registers the host functions, makes this object the engine's host and the program's macro
 * runner, and binds the commands; the destructor takes these links back. ExecuteMacros compiles,
 * links and runs a text, then destroys its units however it ends. Compiler errors go to the
 * message window, and while a runtime error is shown showingError_ is set.
 */
#include "macros/macros.h"

#include <QApplication>
#include <QScopeGuard>
#include <algorithm>
#include <set>
#include <utility>

#include "foundation/messages.h"
#include "host_functions/host_functions.h"
#include "picking/message_window.h"
#include "platform/text.h"
#include "projects/projects.h"
#include "script/compiler.h"
#include "script/unit.h"
#include "workbench/panels.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TCompiler;
using SessionInterpreter::TInterpreter;

Macros::Macros(Workbench& workbench, MessageWindow& messages, Projects& projects)
    : workbench_(workbench), messages_(messages), projects_(projects) {
  AddHostFunctions();
  SessionInterpreter::SetHost(this);
  workbench.documents.macros = this;
  workbench.documents.events.scripts = this;
  BindCommands();
}

Macros::~Macros() {
  workbench_.documents.macros = nullptr;
  workbench_.documents.events.scripts = nullptr;
  // The menu is emptied before the units go, and the engine keeps its host until they are
  // destroyed.
  ClearMenu();
  layer_.DestroyAll();
  SessionInterpreter::SetHost(nullptr);
}

void Macros::ExecuteMacros(const std::string& name, const std::string& script) {
  const std::vector<std::string> lines = SplitLines(script);
  std::vector<TInterpreter*> units, instances;
  const auto forget = qScopeGuard([&] {
    instances.insert(instances.end(), units.begin(), units.end());
    // Units that have already ended must not be destroyed again. Their addresses are only
    // compared, never followed.
    std::erase_if(instances, [&](TInterpreter* unit) { return !Exists(unit); });
    layer_.DestroyInterpreters(std::set(instances.begin(), instances.end()));
  });
  // Declared after the guard and the lines, so the compiler is gone before either of them.
  TCompiler compiler(layer_);
  bool compiled;
  {
    // Nothing may run while units are only half there.
    const bool wasBusy = std::exchange(layer_.busy, true);
    // Puts back the former value instead of false, so that a caller who had set the flag keeps it.
    const auto done = qScopeGuard([&] { layer_.busy = wasBusy; });
    // The second pass runs only if the first fails; the units it reports land in instances and are
    // forgotten too.
    compiled = compiler.CompileStrings("<" + name + ">", lines, &units) || compiler.Compile(&instances);
  }
  // Link stands first so that it runs even after a failed compilation.
  compiled = compiler.Link() && compiled;
  if (!compiled) {
    messages_.Live.ClearMessages();
    messages_.Live.AppendMessageStrings(compiler.messages);
    ShowErrors(0);
    return;
  }
  // Each unit is looked up just before its turn, as an earlier one may have ended it.
  for (TInterpreter* unit : units)
    if (Exists(unit)) unit->Execute(0);
}

// A script can end units, its own included.
bool Macros::Exists(const TInterpreter* unit) const {
  return std::ranges::count(layer_.Units(), unit) > 0;
}

void Macros::ShowErrors(int firstRow) {
  messages_.Show();
  projects_.execution.TagJumpAtError(firstRow, FromUnicode(u"エラー"), false);
}

void Macros::ShowRunTimeError(const std::vector<std::string>& lines) {
  if (workbench_.documents.mainWindowClosing) return;
  // The former value comes back afterwards, so an error shown within another does not clear the
  // flag too early.
  const bool wasShowing = std::exchange(showingError_, true);
  const auto shown = qScopeGuard([&] { showingError_ = wasShowing; });
  const int row = messages_.Live.List().Count();
  messages_.Live.AppendMessageStrings(lines);
  ShowErrors(row);
}

void Macros::ShowException(const std::string& message) {
  if (workbench_.documents.mainWindowClosing) return;
  const bool wasShowing = std::exchange(showingError_, true);
  const auto shown = qScopeGuard([&] { showingError_ = wasShowing; });
  ShowExceptionMessage(message);
}

bool Macros::AskToStop(const std::string& caption, const std::string& text) {
  return ShowMessageBox(text, caption, MB_YESNO | MB_ICONWARNING) == IDYES;
}

void Macros::Sound(Beep) {
  QApplication::beep();
}

void* Macros::Window() {
  return workbench_.panels.Window().window();
}

}  // namespace vexlor
