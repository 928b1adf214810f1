/*
 * Passes events on to the plug-ins through the function tables that they filled in while loading.
 * The Raise overloads bring their arguments into the types that the handlers take. Events that one
 * handler can settle for all go through TellUntil with a stop condition, and the handlers after it
 * are then skipped. The members `depth_` and `tooDeep_` are shared by all events and bound the
 * chains in which a handler causes the next event.
 */
#include <QScopedValueRollback>

#include "documents/document.h"
#include "editor/editor.h"
#include "foundation/settings_store.h"
#include "platform/input_message.h"
#include "platform/text.h"
#include "plugin_host/message_watch.h"
#include "plugin_host/plugins.h"

namespace vexlor {

namespace {

using Table = published::PluginEventTable;

// An event's number is its place in the table, so with pointers of 8 bytes event 3 has to stand at
// byte 24. LoadPlugins copies the table as bytes and TellUntil picks a handler by number, which
// works only while both orders agree.
constexpr bool StandsAt(size_t offset, PluginEvent event) {
  return offset == static_cast<size_t>(event) * sizeof(void*);
}
static_assert(StandsAt(offsetof(Table, CaretMoved), PluginEvent::CaretMoved) &&
              StandsAt(offsetof(Table, Closed), PluginEvent::Closed) &&
              StandsAt(offsetof(Table, FindError), PluginEvent::FindError) &&
              StandsAt(offsetof(Table, ProjectExecuting), PluginEvent::ProjectExecuting) &&
              StandsAt(offsetof(Table, ProjectMacrosReloaded), PluginEvent::ProjectMacrosReloaded));

constexpr int kMostEvents = 100;  // inside one another

using Message = published::VXMessage;
// Handlers are given the address of the InputMessage itself and read it as a VXMessage. Nothing is
// converted in between, so size and offsets have to match.
static_assert(sizeof(Message) == sizeof(InputMessage) && offsetof(Message, LParam) == offsetof(InputMessage, lParam) &&
              offsetof(Message, X) == offsetof(InputMessage, point) &&
              offsetof(Message, Result) == offsetof(InputMessage, result));

}  // namespace

// Handlers may cause further events, but not without end, and no further plug-ins.
template <class Stop, class... A>
void Plugins::TellUntil(Stop stop, PluginEvent event, A... arguments) {
  // While `tooDeep_` is set every event is dropped, not only the one that reached the limit.
  if (!Hears(event) || tooDeep_) return;
  if (depth_ == kMostEvents) {
    // Until the first handler returns: each of the others may go on to cause as many again.
    tooDeep_ = true;
    // At the limit no handler is called. Those that handle this event get the error put down to
    // them instead.
    for (const EventHandler& handler : handlers_)
      if (handler.table[static_cast<size_t>(event)])
        handler.plugin->ErrorOutOnce(
            FromUnicode(u"イベントの処理が、新しいイベントを起こし続けたため、中断しました。"));
    return;
  }
  const QScopedValueRollback depth(depth_, depth_ + 1);
  // Declared after `depth`, so it runs first and still sees the raised count. In the outermost
  // call that is 1, which clears `tooDeep_`; in any inner call it is at least 2 and the flag stays
  // as it is.
  const auto done = qScopeGuard([this] { tooDeep_ &= depth_ > 1; });
  for (const EventHandler& handler : handlers_) {
    // The table holds untyped pointers, and the cast builds the function type from the arguments
    // given. They must have exactly the types that the handler declares, hence the explicit
    // int32_t and uint32_t in the callers.
    handler.plugin->Call(reinterpret_cast<void (*)(A...)>(handler.table[static_cast<size_t>(event)]), arguments...);
    if (stop()) return;
  }
}

void Plugins::Raise(PluginEvent event) {
  Tell(event);
}

void Plugins::Raise(PluginEvent event, TEditor& editor) {
  Tell(event, &editor);
}

void Plugins::Raise(PluginEvent event, TEditor& editor, const EditorMouse& mouse) {
  const int32_t x = mouse.position.x(), y = mouse.position.y();
  const uint32_t shift = mouse.shift;
  // Handlers of MouseMove take no button, so they are called with one argument less than those of
  // the other mouse events.
  if (event == PluginEvent::MouseMove)
    Tell(event, &editor, shift, x, y);
  else
    Tell(event, &editor, int32_t{mouse.button}, shift, x, y);
}

void Plugins::Raise(PluginEvent event, TMDIChildWrapper& document) {
  Tell(event, &document);
}

// The key goes by address, so a handler can replace it for the caller.
void Plugins::Raise(PluginEvent event, std::uint16_t& key, std::uint8_t shift) {
  Tell(event, &key, uint32_t{shift});
}

void Plugins::Raise(PluginEvent event, char& character) {
  Tell(event, &character);
}

void Plugins::Raise(PluginEvent event, int index) {
  Tell(event, int32_t{index});
}

void Plugins::Raise(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) {
  Tell(event, desktop, project);
}

void Plugins::Raise(PluginEvent event, const std::string& file, std::string& backup) {
  // Whoever gets a text may destroy it.
  auto* const name = Handles().Lend(new std::string(backup));
  Tell(event, file.c_str(), name);
  // The handler may have changed the text in place or destroyed it. If it is gone, `backup` keeps
  // its old value. Otherwise the text is copied back, and the handle is withdrawn before the
  // string is deleted, so that no freed address stays lent.
  if (!Handles().IsLent(name)) return;
  backup = *name;
  Handles().Remove(name);
  delete name;
}

// All handlers share `handled`, and the first to make it other than 0 ends the round. Without an
// editor the window's own event is raised, whose handlers take no editor.
bool Plugins::MessageBefore(TEditor* editor, InputMessage& message) {
  int32_t handled = 0;
  const auto stop = [&] { return handled != 0; };
  if (editor)
    TellUntil(stop, PluginEvent::MessageBefore, editor, &message, &handled);
  else
    TellUntil(stop, PluginEvent::WindowMessageBefore, &message, &handled);
  return handled != 0;
}

void Plugins::MessageAfter(TEditor* editor, InputMessage& message) {
  if (editor)
    Tell(PluginEvent::MessageAfter, editor, &message);
  else
    Tell(PluginEvent::WindowMessageAfter, &message);
}

void Plugins::WatchMessages() {
  watch_ = std::make_unique<MessageWatch>();
  // A hook is set only for an event that some plug-in handles. Both capture `this`, so the watch
  // has to go before the handlers do.
  if (Hears(PluginEvent::ApplicationMessage))
    watch_->OnMessage = [this](InputMessage& message) {
      int32_t handled = 0;
      TellUntil([&] { return handled != 0; }, PluginEvent::ApplicationMessage, &message, &handled);
      return handled != 0;
    };
  if (Hears(PluginEvent::Idle))
    watch_->OnIdle = [this] {
      // Starts as done: the answer is true unless a handler sets 0.
      int32_t done = 1;
      Tell(PluginEvent::Idle, &done);
      return done != 0;
    };
}

int Plugins::FindError(int startRow) {
  int32_t row = -1;
  // Row 0 is a valid answer, so -1 stands for none found, and the first handler to give a row of 0
  // or more ends the search.
  TellUntil([&] { return row >= 0; }, PluginEvent::FindError, int32_t{startRow}, &row);
  return row;
}

}  // namespace vexlor
