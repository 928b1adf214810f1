#include "documents/events.h"

#include <algorithm>

namespace vexlor {

void DocumentEvents::RaisePlugins(PluginEvent event, TMDIChildWrapper& document) {
  if (plugins) plugins->Raise(event, document);
}

void DocumentEvents::RaiseScripts(const char* label, TMDIChildWrapper& document) {
  if (!scripts) return;
  running_.push_back(&document);
  const auto restore = qScopeGuard([this] { running_.pop_back(); });
  scripts->ExecuteMacroEvent(label);
}

void DocumentEvents::Raise(PluginEvent event, const char* label, TMDIChildWrapper& document) {
  handling_.push_back(&document);
  const auto done = qScopeGuard([this] { handling_.pop_back(); });
  RaisePlugins(event, document);
  RaiseScripts(label, document);
}

void DocumentEvents::Raise(PluginEvent event, const char* label) {
  if (plugins) plugins->Raise(event);
  if (scripts) scripts->ExecuteMacroEvent(label);
}

bool DocumentEvents::IsHandling(const TMDIChildWrapper& document) const {
  return std::ranges::count(handling_, &document) > 0;
}

void DocumentEvents::Forget(const TMDIChildWrapper& document) {
  std::replace(running_.begin(), running_.end(), const_cast<TMDIChildWrapper*>(&document),
               static_cast<TMDIChildWrapper*>(nullptr));
}

}  // namespace vexlor
