/*
 * Gives each macro unit one timer of its own and any number of sub-timers, which run code of the
 * unit at a label. The MacroEntry owns them all, and the unit's timer comes into being only when a
 * script first sets it. Each tick goes through the handler made in the MacroTimer constructor,
 * which keeps runs from overlapping and pauses after an error. AddMacroTimers registers the script
 * functions that create, set and query them.
 */
#include "documents/host.h"
#include "foundation/messages.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "platform/text.h"
#include "script/host.h"

// Timers of macros.
namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

int32_t currentTimer = 0;  // the sub-timer that ticked last

// The interval counts only when the timer is created here; an existing one keeps its own. The
// label is fixed as TIMER.
MacroTimer& UnitTimer(Layer& layer, int interval) {
  MacroEntry& entry = EntryOf(layer);
  if (!entry.UnitTimer)
    entry.UnitTimer = std::make_unique<MacroTimer>(*layer.currentInterpreter, "TIMER", interval, false);
  return *entry.UnitTimer;
}

// No timer stands for the unit's own, which may be missing.
MacroTimer* Chosen(Layer& layer, MacroTimer* timer) {
  return timer ? timer : EntryOf(layer).UnitTimer.get();
}

MacroTimer* SubTimerCreate(Layer& layer, std::string_view text) {
  const std::string label(text);
  MacroEntry& entry = EntryOf(layer);
  CheckLabel(*layer.currentInterpreter, label);
  // A new sub-timer has an interval of 1000 and is off until SubTimerSetEnabled turns it on.
  return entry.SubTimers.emplace_back(std::make_unique<MacroTimer>(*layer.currentInterpreter, label, 1000, true)).get();
}

void SubTimerDestroy(Layer& layer, MacroTimer* timer) {
  if (!timer) return;
  if (!layer.currentInterpreter || !layer.currentInterpreter->attachment)
    throw Exception(
        FromUnicode(u"サブタイマーが存在しない。(ヒント： サブタイマーの破棄は、"
                    u"作成したユニット内部で行う必要があります。)"));
  // Erasing the owning pointer also destroys the timer, which may happen from within its own tick.
  if (std::erase_if(EntryOf(layer).SubTimers, [&](const auto& each) { return each.get() == timer; }) == 0)
    throw Exception(
        FromUnicode(u"サブタイマーが見つからない。(ヒント： サブタイマーの破棄は、"
                    u"作成したユニット内部で行う必要があります。)"));
}

}  // namespace

// Between two errors of a timer the user can do something about it, such as change the macro or end the program.
static constexpr int pauseAfterError = 10'000;

MacroTimer::MacroTimer(TInterpreter& unit, const std::string& label, int interval, bool isSubTimer)
    : Clock(interval, false) {
  // The run may end the timer, so it uses nothing of it.
  Clock.OnTimer = [&unit, label, number = isSubTimer ? Handles().Add(this) : 0, running = std::make_shared<bool>(false),
                   failed = std::make_shared<QElapsedTimer>()] {
    const DocumentHost* const documents = RunningProgram().documents;
    // A tick is dropped while an earlier run of the same timer is still going on, or within 10
    // seconds after its last error.
    if (*running || (failed->isValid() && failed->elapsed() < pauseAfterError)) return;
    if (label.empty() || (documents && documents->phase >= ProgramPhase::Ending)) return;
    // The guard holds its own share of the flag, so it can still reset it when the run has
    // destroyed the timer.
    const auto done = qScopeGuard([running] { *running = false; });
    *running = true;
    // The number is 0 for the unit's own timer, which thus leaves the last sub-timer's handle in
    // place.
    if (number) currentTimer = static_cast<int32_t>(number);
    const UnexpectedMessages whileTheUserTypes;
    try {
      unit.ExecuteCodeAt(label);
      failed->invalidate();
    } catch (const Exception& error) {
      SessionInterpreter::Host().ShowException(error.Message());
      // Started after ShowException has returned, so the pause doesn't include the time spent in
      // that call.
      failed->start();
    }
  };
}

void AddMacroTimers() {
  Script("TimerGetEnabled", [](Layer& layer) {
    const MacroTimer* const timer = EntryOf(layer).UnitTimer.get();
    return timer && timer->Clock.Enabled();
  });
  Script("TimerSetEnabled", [](Layer& layer, bool on) {
    // Turning off a timer that doesn't exist does nothing and creates none.
    if (on || EntryOf(layer).UnitTimer) UnitTimer(layer, 1000).Clock.SetEnabled(on);
  });
  Script("TimerGetInterval", [](Layer& layer) {
    const MacroTimer* const timer = EntryOf(layer).UnitTimer.get();
    return int32_t{timer ? timer->Clock.Interval() : 0};
  });
  // Creates the timer if needed but leaves it off. A later TimerSetEnabled finds it and keeps this
  // interval instead of its 1000.
  Script("TimerSetInterval", [](Layer& layer, int32_t interval) { UnitTimer(layer, 0).Clock.SetInterval(interval); });

  Script<SubTimerCreate>("SubTimerCreate");
  Script<SubTimerDestroy>("SubTimerDestroy");
  Script("SubTimerGetEnabled", [](Layer& layer, MacroTimer* timer) {
    timer = Chosen(layer, timer);
    return timer && timer->Clock.Enabled();
  });
  Script("SubTimerSetEnabled", [](Layer& layer, MacroTimer* timer, bool on) {
    if ((timer = Chosen(layer, timer))) timer->Clock.SetEnabled(on);
  });
  Script("SubTimerGetInterval", [](Layer& layer, MacroTimer* timer) {
    timer = Chosen(layer, timer);
    return int32_t{timer ? timer->Clock.Interval() : 0};
  });
  Script("SubTimerSetInterval", [](Layer& layer, MacroTimer* timer, int32_t interval) {
    if ((timer = Chosen(layer, timer))) timer->Clock.SetInterval(interval);
  });
  Script("SubTimerGetCallbackHandle", [] { return currentTimer; });
}

}  // namespace vexlor
