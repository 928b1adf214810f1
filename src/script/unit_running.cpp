// The doors through which everything outside the machine runs script code.

#include <algorithm>

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "script/check.h"
#include "script/host.h"
#include "script/layer.h"
#include "script/run_watch.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

namespace {

// Scripts can have their own unit destroyed: it stays until they are through.
struct Kept {
  TInterpreter& unit;
  explicit Kept(TInterpreter* kept) : unit(*kept) { unit.AddRef(); }
  ~Kept() { unit.Release(); }
};

}  // namespace

bool TInterpreter::GetExecutableStrictly() {
  TInterpreter* unit = OriginalSource();
  if (!FCIL || FCIL->busy) return false;
  if (unit->checked_ != FCIL->changes) {
    VisitedUnits visited;
    unit->executable_ = unit->GetExecutableStrictly(visited);
    unit->checked_ = FCIL->changes;
  }
  return unit->executable_;
}

bool TInterpreter::GetExecutableStrictly(VisitedUnits& visited) {
  if (!FCIL || FCIL->busy) return false;
  TInterpreter* interp = OriginalSource();
  if (!(interp->state & UNIT_RESOLVED)) return false;
  SCRIPT_ASSERT("TInterpreter::GetExecutableStrictly", interp->FPackages != NULL);
  if (std::find(visited.begin(), visited.end(), interp) != visited.end()) return true;
  visited.push_back(interp);
  for (const TUses* uses :
       {&interp->FPackages->global.uses, &interp->FPackages->local.uses, &interp->FPackages->inlineUses}) {
    if (!uses->Unresolved().empty()) return false;
    for (TInterpreter* unit : uses->Units())
      if (!unit->GetExecutableStrictly(visited)) return false;
  }
  return true;
}

bool TInterpreter::LabelExists(std::string_view name) {
  return FindLabel(name) != nullptr;
}

TPoolLabel* TInterpreter::FindLabel(std::string_view name) {
  if (!OriginalSource()->FPackages) return nullptr;  // its file couldn't be read
  const auto& labels = OriginalSource()->FPackages->global.labels;
  const auto found = labels.find(name);
  return found == labels.end() ? nullptr : found->second.get();
}

void TInterpreter::Execute(uint32_t position, bool frame, bool skipCheck) {
  if (!skipCheck && !GetExecutableStrictly()) return;
  if (FCIL->runDepth >= FCIL->kDeepestRun) ThrowStackOverflow();
  // Objects that make others when they end may go on for ever without a loop.
  if (RunsAreEnding() || (runsAreLong && !MayRunOn(OriginalSource()->GetFileName()))) {
    FCIL->stop = FCIL->runDepth > 0;
    return;
  }
  const WatchedRun watched;
  // What a run inside another one changes. An exit inside ends the outer run too.
  struct Run {
    TCentralInterpretativeLayer& layer;
    TInterpreter* current = layer.currentInterpreter;
    bool stop = layer.stop;
    ~Run() {
      layer.currentInterpreter = current;
      layer.stop |= stop;
      if (--layer.runDepth > 0) return;
      layer.stop = false;
      if (const auto end = std::exchange(layer.OnRunEnd, nullptr)) Guard(end);
    }
  } run{*FCIL};
  ++FCIL->runDepth;
  FCIL->currentInterpreter = this;
  FCIL->stop = false;
  FCIL->ExecuteCodeSub(this, OriginalSource(), position, frame);
}

bool TInterpreter::RunLabel(std::string_view labelName) {
  const Ref<TPoolLabel> label = FindLabel(labelName);
  if (!label || !GetExecutableStrictly()) return false;
  const Kept keep(this);
  // The caller's result is in <ax>.
  struct KeptValue {
    TPoolVariable& ax;
    INTTYPEDATA value = std::exchange(ax.value, INTTYPEDATA());
    ~KeptValue() { ReleaseCell(value); }
  } kept{FCIL->RegAx()};
  try {
    Execute(label->position);
  } catch (const Exception& error) {
    const std::string& file = OriginalSource()->GetFileName();
    std::string report = error.Message();
    if (!dynamic_cast<const EScriptReport*>(&error)) {
      // The run hasn't begun: what is wrong is that it should.
      const INTOPCODES& code = OriginalSource()->FPackages->code;
      const uint32_t start = label->position;
      report = file + "(" + std::to_string(start < code.size() ? code[start].line : 0) +
               FromUnicode(u"): 実行時エラー ") + report + "\r\n";
    }
    throw EScriptReport(report + FromUnicode(u"イベント呼び出し元: ") + std::string(labelName) + "(" + file + ")\r\n");
  }
  std::swap(kept.ax.value, kept.value);
  return true;
}

bool TInterpreter::ExecuteCodeAt(std::string_view label) {
  try {
    return RunLabel(label);
  } catch (const EScriptReport& report) {
    const std::vector<std::string> lines = SplitLines(report.Message());
    Host().ShowRunTimeError(lines);
    throw Exception(lines.front());
  }
}

void TInterpreter::Initialize() {
  if (state & UNIT_INITIALIZED || !GetExecutableStrictly()) return;
  const Kept keep(this);
  // Set first: a section that fails isn't run again.
  state |= UNIT_INITIALIZED;
  ExecuteCodeAt("INITIALIZE");
}

void TInterpreter::Finalize() {
  if (!(state & UNIT_INITIALIZED) || state & UNIT_FINALIZED || !GetExecutableStrictly()) return;
  // Set first: a section that fails isn't run again when the unit is cleared.
  state |= UNIT_FINALIZED;
  ExecuteCodeAt("FINALIZE");
}

void TInterpreter::FinalizeListed() {
  try {
    Finalize();
  } catch (const Exception&) {
    // ExecuteCodeAt has listed it.
  }
}

}  // namespace vexlor::SessionInterpreter
