#pragma once

#include "documents/host.h"
#include "script/host.h"
#include "script/layer.h"

namespace vexlor {

class MessageWindow;
struct Projects;
struct Workbench;

// The scripts of the main window, and what the script engine asks of it.
class Macros : public MacroRunner, private SessionInterpreter::ScriptHost {
 public:
  Macros(Workbench& workbench, MessageWindow& messages, Projects& projects);
  ~Macros() override;

  // Compiles a text, runs it once and forgets it. What the compiler has to say about a text that it refuses takes the
  // place of the messages.
  void ExecuteMacros(const std::string& name, const std::string& script) override;

 private:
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
};

}  // namespace vexlor
