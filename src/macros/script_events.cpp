#include "macros/macros.h"
#include "platform/errors.h"
#include "script/unit.h"

namespace vexlor {

using SessionInterpreter::TInterpreter;

namespace {

constexpr const char* EditorEvents[] = {
    "KEYDOWN",          "KEYUP",          "KEYPRESS",        "EDITOR_KEYDOWN",    "EDITOR_KEYUP",
    "EDITOR_KEYPRESS",  "EDITOR_CLICK",   "EDITOR_DBLCLICK", "EDITOR_CARETMOVED", "EDITOR_MOUSEDOWN",
    "EDITOR_MOUSEMOVE", "EDITOR_MOUSEUP", "EDITOR_CHANGING", "EDITOR_CHANGED"};

}  // namespace

// Of a file's units only the first one that handles such events hears them.
void Macros::ListenToEvents() {
  listeners_.clear();
  std::string editorFile, messageFile;  // units of one file stand together
  for (TInterpreter* unit : layer_.Units()) {
    if (unit->IsInstance() || !unit->GetExecutableStrictly()) continue;
    if (unit->GetFileName() != editorFile) {
      for (const char* label : EditorEvents) {
        if (!unit->LabelExists(label)) continue;
        editorFile = unit->GetFileName();
        listeners_[label].push_back(unit);
      }
    }
    if (unit->GetFileName() != messageFile && unit->LabelExists("MESSAGE_APPEND")) {
      messageFile = unit->GetFileName();
      listeners_["MESSAGE_APPEND"].push_back(unit);
    }
  }
}

void Macros::FireScriptEvent(const char* label) {
  if (listeners_.empty() || showingError_) return;
  const auto found = listeners_.find(std::string_view(label));
  if (found == listeners_.end()) return;
  try {
    // Nothing is loaded anew while one of them runs.
    for (TInterpreter* unit : found->second)
      if (Exists(unit)) unit->ExecuteCodeAt(label);
  } catch (const Exception& error) {
    ShowException(error.Message());
  }
}

void Macros::ExecuteMacroEvent(const char* label) {
  if (showingError_) return;
  try {
    // By index: a handler may make further units.
    for (size_t i = 0; i < layer_.Units().size(); ++i) layer_.Units()[i]->ExecuteCodeAt(label);
  } catch (const Exception& error) {
    ShowException(error.Message());
  }
}

}  // namespace vexlor
