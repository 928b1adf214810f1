#pragma once

#include <string>
#include <vector>

#include "foundation/text_converter.h"

// What the script engine asks of the program that runs it. The program sets one at start; without it errors are only
// thrown and questions answered with no.
namespace vexlor::SessionInterpreter {

class ScriptHost {
 public:
  virtual ~ScriptHost() = default;
  // Lists the lines of a run-time error in the message window and jumps to its place.
  virtual void ShowRunTimeError(const std::vector<std::string>& lines) {}
  // An error that nothing can pass on.
  virtual void ShowException(const std::string& message) {}
  // A run may be endless: shall it be stopped? `byEnter` is what Enter answers.
  virtual bool AskToStop(const std::string& caption, const std::string& text, bool byEnter) { return false; }
  enum class Beep { Warning, Error };
  virtual void Sound(Beep beep) {}
  // The module of the enabled plug-in whose file has this name without folder and extension, whatever its letter case.
  virtual void* FindPlugin(const std::string& prefix) { return nullptr; }
  // How the user's files are read, and so his scripts.
  virtual TTextConverter Converter() { return {}; }
  // The main window, as libraries are told of it.
  virtual void* Window() { return nullptr; }
};

ScriptHost& Host();
void SetHost(ScriptHost* host);

}  // namespace vexlor::SessionInterpreter
