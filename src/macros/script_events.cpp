#include <QScopedValueRollback>

#include "documents/document.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "macros/macros.h"
#include "platform/errors.h"
#include "script/unit.h"
#include "workbench/project.h"
#include "workbench/workbench.h"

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
  knownErrors_.clear();
  resting_.clear();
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

// False when the label has failed.
bool Macros::RunEvent(TInterpreter& unit, const char* label) {
  if (!resting_.empty() && resting_.contains({&unit, label})) return true;
  const QScopedValueRollback handling(handling_, true);
  try {
    unit.RunLabel(label);
    return true;
  } catch (const Exception& error) {
    // Whoever raises an event by handling it may do so again, but not without end.
    if (layer_.runDepth >= layer_.kDeepestRun) resting_.emplace(&unit, label);
    // What fails at one key fails at the next one, too: once is enough until the macros are loaded anew.
    const std::vector<std::string> lines = SplitLines(error.Message());
    if (!knownErrors_.insert(lines.front()).second) return false;
    ShowRunTimeError(lines);
    const UnexpectedMessages whileTheUserTypes;
    ShowException(lines.front());
    return false;
  }
}

void Macros::FireScriptEvent(const char* label) {
  if (listeners_.empty() || showingError_) return;
  const auto found = listeners_.find(std::string_view(label));
  if (found == listeners_.end()) return;
  // Nothing is loaded anew while one of them runs.
  for (TInterpreter* unit : found->second)
    if (Exists(unit) && !RunEvent(*unit, label)) return;
}

void Macros::ExecuteMacroEvent(const char* label) {
  if (label == std::string_view("EDITOR_SAVED"))
    if (const TMDIChildWrapper* document = workbench_.documents.CurrentDocument())
      workbench_.project.trust.FileSaved(GetDocumentFileName(*document));
  if (showingError_) return;
  // By index: a handler may make further units.
  for (size_t i = 0; i < layer_.Units().size(); ++i)
    if (!RunEvent(*layer_.Units()[i], label)) return;
}

}  // namespace vexlor
