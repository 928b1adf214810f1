#pragma once

// Each file of this folder offers its functions to scripts by one of these.
namespace vexlor {

void AddCallValues();
void AddCommands();
void AddDesktop();
void AddDiagrams();
void AddDialogs();
void AddDynamicMacros();
void AddEditorLines();
void AddEditorOptions();
void AddEditorTexts();
void AddEditorWindows();
void AddExpressions();
void AddFiles();
void AddMacroEntries();
void AddMacroMenus();
void AddMacroTimers();
void AddMathematics();
void AddMenus();
void AddMessages();
void AddNewFiles();
void AddParsers();
void AddPaths();
void AddPluginTexts();
void AddProjects();
void AddRegistryKeys();
void AddScripts();
void AddSearching();
void AddSettingsTrees();
void AddStoredMessages();
void AddStreams();
void AddTabs();
void AddTexts();
void AddTimes();
void AddWideNumbers();
void AddWindow();

}  // namespace vexlor
