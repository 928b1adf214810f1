#pragma once

#include <deque>
#include <string>
#include <vector>

#include "script/compiler/compile_scripts.h"

namespace vexlor {

class DocumentTabs;
class TActionList;

// Compiles macro files, each as it is in its editor if it is open, and gives every unit a place for its command.
class MacroLoader {
 public:
  using Units = std::vector<SessionInterpreter::TInterpreter*>;

  MacroLoader(SessionInterpreter::TCentralInterpretativeLayer& layer, const DocumentTabs& tabs, TActionList& actions)
      : tabs_(tabs), actions_(actions), compiler_(layer) {}

  // Adds the units of the file.
  void Compile(const std::string& file, Units& units);
  // After the last file, since units may come before those that they use. False when one has errors. Adds the
  // instances of templates that were made.
  bool Finish(Units* instances);
  void Link() { compiler_.Link(); }
  std::vector<std::string> Messages() const;

 private:
  const DocumentTabs& tabs_;
  TActionList& actions_;
  std::deque<std::vector<std::string>> texts_;  // must outlive the compiler's use of them
  SessionInterpreter::TCompiler compiler_;
  std::vector<std::string> unreadable_;
  bool good_ = true;
};

}  // namespace vexlor
