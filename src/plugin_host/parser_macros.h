#pragma once

#include <QObject>
#include <functional>
#include <string>
#include <vector>

#include "script/layer.h"

namespace vexlor {

class TEditorProps;
class TVXMacroFountain;

// The scripts that define how kinds of files are coloured: every .qzm file of the folder "parser" beside the program
// and of that in the user's data folder. The user's own takes the place of one with the same name.
class ParserMacros {
 public:
  using Show = std::function<void(const std::vector<std::string>& lines)>;
  // `show` is given the lines of errors, from the event loop.
  ParserMacros(TEditorProps& props, Show show);
  ~ParserMacros();
  ParserMacros(const ParserMacros&) = delete;

  // Compiles them and makes a fountain of each that has the label ENTRY, in place of those that there were. False when
  // one has errors; the others work.
  bool Load(const std::vector<std::string>& folders);
  static std::vector<std::string> Folders();
  SessionInterpreter::TCentralInterpretativeLayer& Layer() { return layer_; }

 private:
  void Clear();
  void List(const std::vector<std::string>& lines);

  TEditorProps& props_;
  Show show_;
  QObject later_;  // what is still to be shown goes with it
  SessionInterpreter::TCentralInterpretativeLayer layer_;
  std::vector<TVXMacroFountain*> fountains_;
};

}  // namespace vexlor
