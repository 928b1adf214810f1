// What scripts do for new files: they offer templates, and ask for names.

#include "file_tools/file_tools.h"
#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

NewTemplates& Templates() {
  return Needed(RunningProgram().fileTools).templates;
}

// The macro runs when its template is chosen, and no longer from the menu.
void EntryNewTemplate(Layer& layer, Text category, Text name, Text description, Text author, Text icon) {
  TAction& action = ActionOf(layer, "MacroEntryNewTemplate");
  // The template's run function keeps a reference to this interpreter, so the interpreter must
  // live as long as the template can be chosen.
  SessionInterpreter::TInterpreter& unit = *layer.currentInterpreter;
  // An icon name is first looked for in the macro's own folder. If no such file is there, the name
  // is stored just as the script gave it.
  const std::string beside = ExtractFilePath(unit.GetFileName()) + std::string(icon);
  Templates().Add({.category = std::string(category),
                   .name = std::string(name),
                   .description = std::string(description),
                   .author = std::string(author),
                   .iconFile = FileExists(beside) ? beside : std::string(icon),
                   .owner = &EntryOf(layer),
                   .run = [&unit] { unit.ExecuteCodeAt("ACTION"); }});
  action.SetVisible(false);
  action.OnExecute = {};
}

// The unit is a copy that the dialog fills in. An empty prefix is replaced by the next free
// suggestion, and the results are written back even when the user cancels, so callers must go by
// the returned bool.
bool Ask(Text title, std::string& prefix, int32_t& scratch, NewUnit unit, std::string* nameSpace) {
  unit.prefix = prefix.empty() ? Templates().NextPrefix() : prefix;
  const bool accepted = AskNewUnit(MainWindow(), std::string(title), unit);
  prefix = unit.prefix;
  scratch = unit.scratch;
  if (nameSpace) *nameSpace = unit.nameSpace;
  return accepted;
}

bool MakeUnitBox(Text title, std::string& prefix, int32_t& scratch) {
  return Ask(title, prefix, scratch, {}, nullptr);
}

// The namespace goes both ways: the script's value is copied into the unit before the dialog, and
// the variable is overwritten after it.
bool MakeUnitNamespaceBox(Text title, std::string& prefix, std::string& nameSpace, int32_t& scratch) {
  return Ask(title, prefix, scratch, {.asksNamespace = true, .nameSpace = nameSpace}, &nameSpace);
}

}  // namespace

void AddNewFiles() {
  Script<EntryNewTemplate>("MacroEntryNewTemplate");
  Script<MakeUnitBox>("NewTemplateMakeUnitBox");
  Script<MakeUnitNamespaceBox>("NewTemplateMakeUnitNamespaceBox");
  // Reading the counter doesn't move it; a script does that itself with the next function.
  Script("NewTemplateGetUnitPrefixCount", [] { return int32_t{Templates().nextUnit}; });
  Script("NewTemplateIncUnitPrefixCount", [] { ++Templates().nextUnit; });
}

}  // namespace vexlor
