/*
 * Calls the function of each family that families.h declares, then lets the binding code add its
 * own offers; a new family has to be declared there and called here, or scripts won't know its
 * functions.
 */
#include "host_functions/host_functions.h"

#include "host_functions/binding.h"
#include "host_functions/families.h"

namespace vexlor {

void AddHostFunctions() {
  AddCallValues();
  AddCommands();
  AddDesktop();
  AddDiagrams();
  AddDialogs();
  AddDynamicMacros();
  AddEditorLines();
  AddEditorOptions();
  AddEditorTexts();
  AddEditorWindows();
  AddExpressions();
  AddFiles();
  AddMacroEntries();
  AddMacroMenus();
  AddMacroTimers();
  AddMathematics();
  AddMenus();
  AddMessages();
  AddNewFiles();
  AddParsers();
  AddPaths();
  AddPluginTexts();
  AddProjects();
  AddRegistryKeys();
  AddScripts();
  AddSearching();
  AddSettingsTrees();
  AddStoredMessages();
  AddStreams();
  AddTabs();
  AddTexts();
  AddTimes();
  AddWideNumbers();
  AddWindow();
  binding::Offer::AddAll();
}

}  // namespace vexlor
