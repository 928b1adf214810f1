#pragma once

#include <QTimer>
#include <map>
#include <memory>
#include <set>

#include "documents/host.h"
#include "macros/macro_files.h"
#include "platform/actions.h"
#include "script/host.h"
#include "script/layer.h"
#include "workbench/command_table.h"

namespace vexlor {

class MacroEntry;
class MacroLoader;
class MessageWindow;
struct Projects;
struct Workbench;

// The scripts of the main window, and what the script engine asks of it. The files of the macro folders are loaded when
// the settings are applied, and on command; those of the open project as soon as it has some.
//   macros.cpp          scripts that run at once; errors
//   loading.cpp         what loading has in common: compiling, commands, the end
//   folder_macros.cpp   the macro folders and their menu
//   project_macros.cpp  the project's macros and their menu
//   script_events.cpp   what happens in the program
class Macros : public MacroRunner, public ScriptEvents, private SessionInterpreter::ScriptHost {
 public:
  Macros(Workbench& workbench, MessageWindow& messages, Projects& projects);
  ~Macros() override;

  // Compiles a text, runs it once and forgets it. What the compiler has to say about a text that it refuses takes the
  // place of the messages.
  bool ExecuteMacros(const std::string& name, const std::string& script) override;

  // Loads all macro files anew, unless a macro runs. False when that can't be done, or one of them has errors, which
  // are listed then; the others can be used all the same.
  bool RebuildMacros();
  // The same for those of the open project alone.
  bool RebuildProjectMacros();
  bool IsProjectScript(const SessionInterpreter::TInterpreter* unit) const;
  // As soon as no macro runs.
  void RebuildLater();
  // The program ends: the macros hear of it while everything is still there.
  void Finish();

  void FireScriptEvent(const char* label) override;
  void ExecuteMacroEvent(const char* label) override;
  bool IsHandling() const override { return handling_; }

  SessionInterpreter::TCentralInterpretativeLayer& Layer() { return layer_; }

  // The user wants all macros anew, after changes perhaps to those that colour files. False when these have errors.
  std::function<bool()> OnReload;
  // Each step of loading, for the window that shows while the program starts.
  std::function<void(const std::string& text)> OnProgress;

 private:
  using Units = std::vector<SessionInterpreter::TInterpreter*>;
  // Where macros come from.
  struct Source {
    std::string name;  // as the user reads it
    TActionList* actions;
    DefaultShortCuts::Source kind;
    std::function<std::string(const std::string& file)> shortName;
  };

  void BindCommands();
  void RunDueLoading();

  bool RefuseWhileRunning();
  // Compiles the files that `read` gives to the loader. False when one has errors, which are listed.
  bool Compile(const Source& source, const std::function<void(MacroLoader& loader)>& read, Units* instances = nullptr);
  // Makes commands of the units that have the label for it.
  void Enter(const Source& source, const Units& units);
  bool EnterUnit(SessionInterpreter::TInterpreter& unit, MacroEntry& entry);
  // Tells which macros ask for a name that another command has, and which for a hot key that another command has or
  // that is none, unless the user has chosen the macro's key himself.
  void TellMissedKeys(const Units& units);
  void Update(SessionInterpreter::TInterpreter& unit);
  void UpdateOthers(const TMenuItem& menu);
  void Finalize(const Source& source, const Units& units);
  void Forget(Units units);
  void ShowProgress(const Source& source, const char16_t* step, const std::string& file = {});
  void ShowResult(const Source& source, bool good);

  // The macros of a folder, as the menu shows them.
  struct Folder {
    std::string caption;
    std::vector<Folder> folders = {};
    Units units = {};
  };
  void Reload();
  void ClearMenu();
  void FillMenu(TMenuItem& menu, const Folder& folder);

  void BindProject();
  // Asks once for each project.
  bool MayRunProjectMacros(bool askAgain);
  // Unloads them when some are gone, and loads those that are new.
  void TakeUpProjectFiles();
  void DisposeProjectMacros();
  bool LoadProjectMacros(bool askAgain);
  bool CompileProjectFiles(std::vector<std::string> files);
  void ShowProjectMenu();

  void ListenToEvents();
  bool RunEvent(SessionInterpreter::TInterpreter& unit, const char* label);
  bool Exists(const SessionInterpreter::TInterpreter* unit) const;

  void ShowRunTimeError(const std::vector<std::string>& lines) override;
  void ShowException(const std::string& message) override;
  bool AskToStop(const std::string& caption, const std::string& text, bool byEnter) override;
  void Sound(Beep beep) override;
  TTextConverter Converter() override;
  void* Window() override;
  void* FindPlugin(const std::string& name) override;
  // Shows the messages. The user goes on typing where he was.
  void ShowMessages();
  // The same, and goes to the first error among them from that row on.
  void ShowErrors(int firstRow);

  Workbench& workbench_;
  MessageWindow& messages_;
  Projects& projects_;
  SessionInterpreter::TCentralInterpretativeLayer layer_;
  const Source folderMacros_, projectMacros_;
  // The project's macro files and what has come from each; nothing from a file that is missing.
  std::map<std::string, Units, FileNameOrder> projectUnits_;
  Units projectInstances_;
  bool projectIsNew_ = false;  // its macros haven't been looked for yet
  TMenuItem ProjectMacroPopupMenu_;
  // Which units handle the frequent events.
  std::map<std::string, Units, std::less<>> listeners_;
  std::set<std::string> knownErrors_;                                                  // of events, told already
  std::set<std::pair<const SessionInterpreter::TInterpreter*, std::string>> resting_;  // labels that raise their event
  bool haveFailed_ = false;  // a section has, since the last loading began
  // An error is being shown, which is no event: a handler that fails would fail again, without end.
  bool showingError_ = false;
  bool handling_ = false;
  QTimer later_;
  bool allDue_ = false;
};

}  // namespace vexlor
