#pragma once

#include <QTimer>
#include <map>

#include "documents/host.h"
#include "script/host.h"
#include "script/layer.h"

namespace vexlor {

class MessageWindow;
class TMenuItem;
struct Projects;
struct Workbench;

// The scripts of the main window, and what the script engine asks of it. The files of the macro folders are loaded when
// the settings are applied, and on command.
//   macros.cpp         scripts that run at once; errors
//   loading.cpp        the macro files and their commands
//   script_events.cpp  what happens in the program
class Macros : public MacroRunner, public ScriptEvents, private SessionInterpreter::ScriptHost {
 public:
  Macros(Workbench& workbench, MessageWindow& messages, Projects& projects);
  ~Macros() override;

  // Compiles a text, runs it once and forgets it. What the compiler has to say about a text that it refuses takes the
  // place of the messages.
  void ExecuteMacros(const std::string& name, const std::string& script) override;

  // Loads all macro files anew, unless a macro runs. False when that can't be done, or one of them has errors, which
  // are listed then; the others can be used all the same. The commands are to be arranged afterwards.
  bool RebuildMacros();
  // As soon as no macro runs.
  void RebuildLater() { later_.start(); }
  // The program ends: the macros hear of it while everything is still there.
  void Finish();

  void FireScriptEvent(const char* label) override;
  void ExecuteMacroEvent(const char* label) override;

 private:
  // The macros of a folder, as the menu shows them.
  struct Loaded {
    std::string caption;
    std::vector<Loaded> folders = {};
    std::vector<SessionInterpreter::TInterpreter*> units = {};
  };
  class Loader;

  void BindCommands();
  void Reload();
  void FinalizeAll();
  void ClearMenu();
  void FillMenu(TMenuItem& menu, const Loaded& folder);
  // Runs the label that makes a unit a command; without it, the unit only helps others.
  void Enter(SessionInterpreter::TInterpreter& unit);
  void ListenToEvents();
  bool Exists(const SessionInterpreter::TInterpreter* unit) const;

  void ShowRunTimeError(const std::vector<std::string>& lines) override;
  void ShowException(const std::string& message) override;
  bool AskToStop(const std::string& caption, const std::string& text) override;
  void Sound(Beep beep) override;
  void* Window() override;
  // Shows the messages and goes to the first error among them from that row on.
  void ShowErrors(int firstRow);

  Workbench& workbench_;
  MessageWindow& messages_;
  Projects& projects_;
  SessionInterpreter::TCentralInterpretativeLayer layer_;
  // Which units handle the frequent events.
  std::map<std::string, std::vector<SessionInterpreter::TInterpreter*>, std::less<>> listeners_;
  // An error is being shown, which is no event: a handler that fails would fail again, without end.
  bool showingError_ = false;
  QTimer later_;
};

}  // namespace vexlor
