/*
 * Connects the script engine with the main window and runs scripts that are given as text. The
 * constructor registers the object as the engine's host and as the documents' receiver of macros
 * and events; the destructor takes this back. A text is compiled, linked, run and forgotten in one
 * call. Errors go to the message window, and while they are shown a flag keeps script events from
 * being raised.
 */
#include "macros/macros.h"

#include <QApplication>
#include <QPointer>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <algorithm>
#include <set>
#include <utility>

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "host_functions/host_functions.h"
#include "host_functions/program.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/projects.h"
#include "script/compiler/compile_scripts.h"
#include "script/unit.h"
#include "workbench/commands.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

using SessionInterpreter::TCompiler;
using SessionInterpreter::TInterpreter;

Macros::Macros(Workbench& workbench, MessageWindow& messages, Projects& projects)
    : workbench_(workbench),
      messages_(messages),
      projects_(projects),
      folderMacros_{FromUnicode(u"マクロ"), &workbench.commands.MacroActionList, DefaultShortCuts::Macros,
                    ShortMacroName},
      projectMacros_{FromUnicode(u"プロジェクトマクロ"), &workbench.commands.ProjectMacroActionList,
                     DefaultShortCuts::ProjectMacros, [&workbench](const std::string& file) {
                       return MakeRelativePath(file, workbench.project.Folder());
                     }} {
  // The engine has its functions and its host before the documents learn of the macros, since from
  // then on an event may run a script.
  AddHostFunctions();
  SessionInterpreter::SetHost(this);
  workbench.documents.macros = this;
  workbench.documents.events.scripts = this;
  BindCommands();
  BindProject();
  QObject::connect(&later_, &QTimer::timeout, &later_, [this] { Guard([this] { RunDueLoading(); }); });
}

// First the documents let go, so that no event arrives halfway. The menus are emptied before the
// units go, because macro items come from the entries attached to units. The host stays until the
// last unit is destroyed.
Macros::~Macros() {
  workbench_.documents.macros = nullptr;
  workbench_.documents.events.scripts = nullptr;
  ProjectMacroPopupMenu_.Clear();
  ClearMenu();
  layer_.DestroyAll();
  SessionInterpreter::SetHost(nullptr);
}

bool Macros::ExecuteMacros(const std::string& name, const std::string& script) {
  // Declared before the compiler, so that the lines outlive it.
  const std::vector<std::string> lines = SplitLines(script);
  Units units, instances;
  // Runs on every way out, after the compiler is gone, and takes instances and units alike.
  const auto forget = qScopeGuard([&] {
    instances.insert(instances.end(), units.begin(), units.end());
    Forget(std::move(instances));
  });
  TCompiler compiler(layer_);
  bool compiled;
  {
    // Nothing may run while units are only half there.
    const bool wasBusy = std::exchange(layer_.busy, true);
    const auto done = qScopeGuard([&] { layer_.busy = wasBusy; });
    // The second pass is only for a text that failed in the first, and it alone can add instances.
    compiled = compiler.CompileStrings("<" + name + ">", lines, &units) || compiler.Compile(&instances, true);
  }
  compiler.Link();
  // Other macros may be broken.
  if (!compiled || !std::ranges::all_of(
                       units, [this](TInterpreter* unit) { return !Exists(unit) || unit->GetExecutableStrictly(); })) {
    messages_.Live.ClearMessages();
    messages_.Live.AppendMessageStrings(compiler.messages);
    ShowErrors(0);
    return false;
  }
  // Asked anew before each one, since the unit that ran before may have ended it. What comes of
  // the run doesn't change the result: true means that the text was accepted.
  for (TInterpreter* unit : units)
    if (Exists(unit)) unit->Execute(0);
  return true;
}

// A script can end units, its own included.
bool Macros::Exists(const TInterpreter* unit) const {
  // Only the address is compared, so the question may be asked about a unit that is already
  // destroyed.
  return std::ranges::count(layer_.Units(), unit) > 0;
}

void Macros::ShowMessages() {
  // A guarded pointer, as showing the messages might destroy the widget that had the focus.
  const QPointer<QWidget> focused = workbench_.panels.Window().window()->focusWidget();
  messages_.Show();
  if (focused) focused->setFocus();
}

void Macros::ShowErrors(int firstRow) {
  ShowMessages();
  projects_.execution.TagJumpAtError(firstRow, FromUnicode(u"エラー"), false);
}

void Macros::ShowRunTimeError(const std::vector<std::string>& lines) {
  haveFailed_ = true;
  if (workbench_.documents.phase >= ProgramPhase::Ending) return;
  const QScopedValueRollback showing(showingError_, true);
  // Counted before the new lines are added: with 12 rows in the list, the first new one is row 12,
  // and the search for the error starts there instead of at older errors.
  const int row = messages_.Live.List().Count();
  messages_.Live.AppendMessageStrings(lines);
  // A macro that still runs must stay in its text, and the user in his.
  if (layer_.runDepth > 0) return ShowMessages();
  ShowErrors(row);
}

void Macros::ShowException(const std::string& message) {
  if (workbench_.documents.phase >= ProgramPhase::Ending) return;
  const QScopedValueRollback showing(showingError_, true);
  ShowExceptionMessage(message);
}

bool Macros::AskToStop(const std::string& caption, const std::string& text, bool byEnter) {
  // With nobody there to answer, the macro is stopped. Otherwise No is the default button unless
  // byEnter is set, so that a stray Enter doesn't stop it.
  if (IsUnattended()) return true;
  const UnexpectedMessages whileTheUserTypes;
  const unsigned first = byEnter ? 0 : MB_DEFBUTTON2;
  return ShowMessageBox(text, caption, MB_YESNO | MB_ICONWARNING | first, MB_TOPMOST | MB_SETFOREGROUND) == IDYES;
}

void Macros::Sound(Beep) {
  QApplication::beep();
}

void* Macros::FindPlugin(const std::string& name) {
  return RunningProgram().FindPlugin ? RunningProgram().FindPlugin(name) : nullptr;
}

TTextConverter Macros::Converter() {
  TTextConverter converter;
  converter.LoadSettings(workbench_.documents.project.Options());
  return converter;
}

void* Macros::Window() {
  return workbench_.panels.Window().window();
}

}  // namespace vexlor
