#pragma once

#include <functional>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/actions.h"
#include "workbench/command_table.h"

namespace vexlor {

class TORVConfigElement;

// The program's commands. Their names, texts and hot keys stand in command_table.cpp; whoever carries one out binds it
// here, and one that nobody has bound is shown disabled.
class Commands {
 public:
  Commands();

  TActionList ActionList1;  // the program's own
  TActionList ToolActionList;
  TActionList HelpActionList;
  TActionList PluginActionList;
  TActionList MacroActionList;
  TActionList ProjectMacroActionList;  // these come and go with the project

  // Gives a command of the program what it does and when it can be used; `update` may set its other states, too. Where
  // `execute` returns a bool, scripts and plug-ins hear it: whether the command did its work.
  template <class Execute = std::function<void()>>
  TAction& Bind(std::string_view name, Execute execute, std::function<void(TAction& action)> update) {
    TAction& action = ActionList1.Bind(name, execute, std::move(update));
    if constexpr (std::is_same_v<std::invoke_result_t<Execute&>, bool>) action.OnCall = execute;
    return action;
  }
  // For the many that need nothing but a condition; none stands for "always".
  template <class Execute = std::function<void()>>
  TAction& BindWhen(std::string_view name, Execute execute, std::function<bool()> enabled = {}) {
    return Bind(name, std::move(execute), UpdateBy(std::move(enabled)));
  }
  // The menu that the command came from closes first.
  TAction& BindLater(std::string_view name, std::function<bool()> execute, std::function<bool()> enabled = {});

  // The first command of that name in these lists; null when there is none.
  TAction* FindMenuTag(std::string_view name) const;
  // The settings may place a command that isn't there just now: its macro has an error, or belongs to another project.
  // It is gone for good when the macro's file has been deleted, so the files of commands are remembered.
  bool IsGone(const std::string& name) const;
  static void RememberMacro(const std::string& name, const std::string& file);
  // These update the command first, and return whether it could run.
  bool Run(std::string_view name) const;
  // For scripts and plug-ins: whether the command did its work.
  bool Call(std::string_view name) const;
  bool CanRun(std::string_view name) const;
  // Runs a command that turns something on and off, unless it is as wanted.
  bool Switch(std::string_view name, bool wanted) const;
  // Runs the first of these that is checked.
  void RunChecked(std::initializer_list<const char*> names) const;

  // Those that the user can place in menus and on the tool bar, in the order in which they are offered.
  std::vector<TAction*> ActionCatalogue() const;

  // The first command that has this hot key: others get it only while that one can't run.
  const TAction* OwnerOf(TShortCut shortCut) const;
  // The first command that has this hot key and can run now; null when there is none.
  TAction* CommandOf(TShortCut shortCut) const;
  bool RunShortCut(TShortCut shortCut) const;
  DefaultShortCuts& DefaultHotKeys() { return defaultShortCuts_; }
  const DefaultShortCuts& DefaultHotKeys() const { return defaultShortCuts_; }
  // Gives the commands the hot keys that the settings name.
  void LoadShortCuts(const TORVConfigElement& keys);

 private:
  static std::function<void(TAction& action)> UpdateBy(std::function<bool()> enabled);
  std::vector<const TActionList*> Lists() const;
  // Those that have this hot key: first the ones that the user has given it, then the others in the order of the lists.
  // Where none has it, the one that has it in other editors.
  std::vector<TAction*> WithKey(TShortCut shortCut) const;

  DefaultShortCuts defaultShortCuts_;
  std::map<std::string, TShortCut> chosenShortCuts_;  // by the settings
};

}  // namespace vexlor
