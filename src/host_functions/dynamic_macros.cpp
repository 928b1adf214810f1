// Scripts that scripts compile while the program runs. They live among the main window's macros, whoever compiles them.

#include "foundation/file_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "picking/message_window.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "script/compiler/compile_scripts.h"
#include "script/unit.h"

namespace vexlor {

namespace {

using SessionInterpreter::TCompiler;
using SessionInterpreter::TInterpreter;
using Text = std::string_view;

// Such a unit, as scripts know it by number; it goes with the unit.
class DynamicMacro : public MacroEntry, public KnownByNumber {
 public:
  explicit DynamicMacro(TInterpreter& unit) : Unit(unit) {}
  // Not owned: the unit holds this entry through its attachment, so the reference is good for as
  // long as the entry lives.
  TInterpreter& Unit;
};

Layer& MacroLayer() {
  return Needed(RunningProgram().macroLayer);
}

// An empty list returns before the message window is asked for, so it needn't exist then.
void List(const std::vector<std::string>& messages) {
  if (!messages.empty()) Needed(RunningProgram().messages).Live.AppendMessageStrings(messages);
}

// Nothing may run while a unit is only half there.
template <class Work>
auto WhileBusy(Work work) {
  Layer& layer = MacroLayer();
  // The old value is put back rather than false, so a nested call doesn't end the busy time of the
  // outer one. The guard also does this when work throws, before Compile's catch block runs.
  const bool wasBusy = std::exchange(layer.busy, true);
  const auto done = qScopeGuard([&] { layer.busy = wasBusy; });
  return work();
}

DynamicMacro* Compile(Text file, Text uses) {
  Layer& layer = MacroLayer();
  TInterpreter* const unit = layer.NewInterpreter();
  auto entry = std::make_unique<DynamicMacro>(*unit);
  // Taken before the move below, which leaves entry empty.
  DynamicMacro* macro = entry.get();
  unit->attachment = std::move(entry);
  unit->life |= SessionInterpreter::LIFE_DYNAMIC;
  unit->fileName = FullFileName(file);
  std::vector<std::string> messages;
  try {
    // Only the parsing is done under the busy flag; the duplicates and InitializeAll come after it
    // has been restored.
    WhileBusy([&] { unit->YYParseFile(unit->fileName, messages, std::string(uses)); });
    ++layer.changes;
    // What has been put off tells its errors when it is compiled again.
    if (!(unit->state & (SessionInterpreter::UNIT_RESOLVED | SessionInterpreter::UNIT_DEFERRED))) List(messages);
  } catch (const Exception&) {
    // The entry goes with its unit, so macro has to become null or the caller would get a dangling
    // pointer. A unit that parses with errors but without an exception is kept and returned;
    // DynamicMacroParseResolved tells the two apart.
    layer.DestroyInterpreters({unit});
    macro = nullptr;
  }
  layer.RefreshDuplicates();
  layer.InitializeAll();
  return macro;
}

// The entry dies with the unit, so the pointer is of no use afterwards. Null is ignored.
void Destroy(DynamicMacro* macro) {
  if (macro) MacroLayer().DestroyInterpreters({&macro->Unit});
}

int32_t RecompileAll() {
  TCompiler compiler(MacroLayer());
  const bool good = WhileBusy([&] { return compiler.Compile(); });
  if (!good) List(compiler.messages);
  // Linking is done even after a failed compile and outside the busy flag. The returned 0 or -1
  // speaks for the compile alone.
  compiler.Link();
  return good ? 0 : -1;
}

// The result is what the run leaves there.
int32_t Execute(Layer& layer, DynamicMacro& macro) {
  if (!macro.Unit.GetExecutableStrictly()) return -1;
  // Set before the run, so that a macro that leaves no result gives 0 and not something from an
  // earlier call. A macro that itself leaves -1 looks the same as one that failed.
  binding::SetResult(layer, 0);
  try {
    macro.Unit.Execute(0);
    return layer.RegAx().value.ToInteger().Integer;
  } catch (const Exception&) {
    return -1;
  }
}

// Plug-ins only hear whether it has run.
int32_t ExecuteQuietly(DynamicMacro& macro) {
  if (!macro.Unit.GetExecutableStrictly()) return -1;
  try {
    macro.Unit.Execute(0);
    return 0;
  } catch (const Exception&) {
    return -1;
  }
}

// A unit that can't run, a false from ExecuteCodeAt and an exception all give -1, so the caller
// can't tell them apart.
int32_t ExecuteAt(DynamicMacro& macro, Text label) {
  if (!macro.Unit.GetExecutableStrictly()) return -1;
  try {
    return macro.Unit.ExecuteCodeAt(label) ? 0 : -1;
  } catch (const Exception&) {
    return -1;  // it has been listed
  }
}

// The state is a mask given at compile time, which makes a separate function of each test for the
// tables below.
template <int state>
bool IsIn(DynamicMacro& macro) {
  return (macro.Unit.state & state) != 0;
}

bool CanExecute(DynamicMacro& macro) {
  return macro.Unit.GetExecutableStrictly();
}

}  // namespace

// Holds just the names that mean the same to everyone. DynamicMacroExecute stays out, because
// scripts get Execute with the macro's result and the others get ExecuteQuietly.
#define MACRO_NAMES(ONE)                                                  \
  ONE(DynamicMacroCompile, Compile)                                       \
  ONE(DynamicMacroDestroy, Destroy)                                       \
  ONE(DynamicMacroParseResolved, IsIn<SessionInterpreter::UNIT_RESOLVED>) \
  ONE(DynamicMacroRecompileParse2PassAll, RecompileAll)                   \
  ONE(DynamicMacroExecutable, CanExecute)                                 \
  ONE(DynamicMacroExecuteAt, ExecuteAt)

MACRO_NAMES(PLUGIN_FUNCTION)
PLUGIN_FUNCTION(DynamicMacroYY2PassOrdered, IsIn<SessionInterpreter::UNIT_DEFERRED>)
PLUGIN_FUNCTION(DynamicMacroExecute, ExecuteQuietly)

void AddDynamicMacros() {
  // The test for UNIT_DEFERRED is DynamicMacroParse2PassOrdered to scripts and
  // DynamicMacroYY2PassOrdered to plug-ins and the interface.
  MACRO_NAMES(SCRIPT_FUNCTION)
  MACRO_NAMES(INTERFACE_FUNCTION)
  INTERFACE_FUNCTION(DynamicMacroYY2PassOrdered, IsIn<SessionInterpreter::UNIT_DEFERRED>)
  INTERFACE_FUNCTION(DynamicMacroExecute, ExecuteQuietly)
  SCRIPT_FUNCTION(DynamicMacroParse2PassOrdered, IsIn<SessionInterpreter::UNIT_DEFERRED>)
  SCRIPT_FUNCTION(DynamicMacroExecute, Execute)
}

}  // namespace vexlor
