#include "documents/events.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>
#include <algorithm>

#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/input_message.h"

namespace vexlor {

void DocumentEvents::RaisePlugins(PluginEvent event, TMDIChildWrapper& document) {
  if (!plugins) return;
  running_.push_back(&document);
  const auto restore = qScopeGuard([this] { running_.pop_back(); });
  plugins->Raise(event, document);
}

void DocumentEvents::RaiseScripts(const char* label, TMDIChildWrapper& document) {
  if (!scripts) return;
  running_.push_back(&document);
  const auto restore = qScopeGuard([this] { running_.pop_back(); });
  scripts->ExecuteMacroEvent(label);
}

void DocumentEvents::Raise(PluginEvent event, const char* label, TMDIChildWrapper& document) {
  const auto held = Hold(document);
  RaisePlugins(event, document);
  RaiseScripts(label, document);
}

void DocumentEvents::Raise(PluginEvent event, const char* label) {
  if (plugins) plugins->Raise(event);
  if (scripts) scripts->ExecuteMacroEvent(label);
}

bool DocumentEvents::Pass(TEditor* editor, QWidget& window, QEvent& event, const std::function<bool()>& handle) {
  const auto before = editor ? PluginEvent::MessageBefore : PluginEvent::WindowMessageBefore;
  const auto after = editor ? PluginEvent::MessageAfter : PluginEvent::WindowMessageAfter;
  if (!plugins || !(plugins->Hears(before) || plugins->Hears(after))) return handle();
  std::optional<InputMessage> message = MessageFromEvent(&window, event);
  if (!message) return handle();
  bool taken = true;
  Guard([&] { taken = plugins->MessageBefore(editor, *message); });
  if (taken) {
    event.setAccepted(event.type() != QEvent::Close);  // an accepted one would close the window
    return true;
  }
  const QPointer<QWidget> alive = &window;
  const bool handled = handle();
  if (alive && plugins) Guard([&] { plugins->MessageAfter(editor, *message); });
  return handled;
}

bool DocumentEvents::IsHandling(const TMDIChildWrapper& document) const {
  return IsDialogOpen() || (plugins && plugins->IsHandling()) || (scripts && scripts->IsHandling()) ||
         std::ranges::count(handling_, &document) + std::ranges::count(running_, &document) > 0;
}

void DocumentEvents::WhenLeft(const TMDIChildWrapper& document, QObject& owner, std::function<void()> work, int delay) {
  QTimer::singleShot(delay, &owner, [this, &document, &owner, work = std::move(work)] {
    constexpr int handlerWaits = 50;  // for another program, perhaps
    IsHandling(document) ? WhenLeft(document, owner, work, handlerWaits) : work();
  });
}

void DocumentEvents::Forget(const TMDIChildWrapper& document) {
  std::replace(running_.begin(), running_.end(), const_cast<TMDIChildWrapper*>(&document),
               static_cast<TMDIChildWrapper*>(nullptr));
}

}  // namespace vexlor
