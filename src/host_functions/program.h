#pragma once

#include <functional>
#include <string>
#include <vector>

#include "foundation/tool_macros.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace SessionInterpreter {
class TCentralInterpretativeLayer;
class TInterpreter;
}  // namespace SessionInterpreter

class Bookmarks;
class Diagram;
class FileTools;
class Files;
class KeyboardMacros;
class MessageWindow;
class SearchCommands;
class TEditorProps;
struct DocumentHost;
struct Projects;
struct Workbench;

// The running program, for functions that ask something of it. Tests, and a program that is only starting, have none
// of this.
struct HostProgram {
  Workbench* workbench = nullptr;
  DocumentHost* documents = nullptr;
  KeyboardMacros* keyboardMacros = nullptr;
  Files* files = nullptr;
  SearchCommands* search = nullptr;
  Bookmarks* bookmarks = nullptr;
  MessageWindow* messages = nullptr;
  Projects* projects = nullptr;
  Diagram* diagram = nullptr;
  FileTools* fileTools = nullptr;
  SessionInterpreter::TCentralInterpretativeLayer* macroLayer = nullptr;   // the macros of the main window
  SessionInterpreter::TCentralInterpretativeLayer* parserLayer = nullptr;  // the scripts that colour files
  std::function<bool(const SessionInterpreter::TInterpreter& script)> IsProjectScript;
  // Where the output of commands goes.
  std::function<void(const std::vector<std::string>& lines)> ShowMessages;
  // Ends the program when the script is through, unless the user wants it to stay.
  std::function<bool()> Close;
  // The same as soon as no dialog is open.
  std::function<void()> End;
  // The module of the plug-in of this name, null when there is none or it is disabled.
  std::function<void*(const std::string& name)> FindPlugin = {};

  // The project's variables for the tools and commands that are started.
  ToolVariables& Variables();
  // The known kinds of files.
  const TEditorProps& Kinds() const;
  // An item may stand in the menu bar, which shows it otherwise then.
  void MenuChanged() const;
};
HostProgram& RunningProgram();

// For functions that can do nothing without that part.
template <class Part>
Part& Needed(Part* part) {
  if (!part) throw Exception(FromUnicode(u"メインウィンドウがないので、実行できません。"));
  return *part;
}

}  // namespace vexlor
