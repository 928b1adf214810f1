#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "platform/actions.h"

namespace vexlor {

// Adds the main window's commands, with their texts, pictures and hot keys, to the list.
void AddCommands(TActionList& commands);

// Commands whose only purpose is the menu below them.
bool IsSubMenuAction(const TAction& action);
// Whether it writes into the active text. Its key does so only where the user looks at that: neither in the diagram nor
// in the panels beside the text.
bool WritesIntoText(const TAction& action);

// The name of the command that this key has in most other editors, or an empty one. It works here, too, beside the
// command's own key, but any command may have it instead.
std::string_view UsualCommand(TShortCut shortCut);

// The commands that the user can place in menus and on the tool bar and, without the last lists, give hot keys; in the
// order in which they are offered. A command's index is its place there.
std::vector<TAction*> BuildActionCatalogue(const TActionList& commands, const std::vector<const TActionList*>& more);

// The hot keys that commands had before the settings changed them, so that only changes are stored. 0 stands for a
// command without one.
class DefaultShortCuts {
 public:
  enum Source { Program, Plugins, Macros, ProjectMacros };

  // Takes the present hot keys of one kind of commands in place of those taken before.
  void Capture(Source source, const std::vector<TAction*>& actions);
  // One more command, whose hot key is still its own.
  void Add(Source source, const TAction& action);
  // Null for a command that came later. A name in several lists is that of the first.
  const TShortCut* Find(const std::string& name) const;
  TShortCut GetDefaultShortCut(const std::string& name, TShortCut present) const;
  bool IsDefaultShortCut(const std::string& name, TShortCut present) const;

 private:
  std::map<std::string, TShortCut> tables_[4];
};

}  // namespace vexlor
