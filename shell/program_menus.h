#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/actions.h"

namespace vexlor {

class TORVConfigElement;
class TVexlorMainForm;

// The main menu and the editors' popup menu, as built in or as the settings arrange them, and the menus that a
// command stands for. Menus are shown from these items by MenuView.
class ProgramMenus {
 public:
  explicit ProgramMenus(TVexlorMainForm& program);

  TMenuItem MainMenu1;
  TMenuItem EditorPopupMenu;

  // Eight commands only open a menu, such as "GotoShioris1". Whoever knows its entries fills it here, each time it
  // is about to show; the given item is empty then. `MarkPopupMenu` and `ProjectExecutePopupMenu` hang on buttons.
  std::map<std::string, std::function<void(TMenuItem& menu)>, std::less<>> Fill;
  static bool IsSubMenuAction(const TAction& action);
  // Puts the menu of the item's command below it; false when the command has none.
  bool HookSubMenu(TMenuItem& item);
  bool UnhookSubMenu(TMenuItem& item);

  // Plug-ins and scripts are told of an item made for a command of theirs; `editorMenu` for the editors' popup menu.
  std::function<void(TMenuItem& item, bool editorMenu)> OnRegister;

  void LoadMainMenu();
  void LoadEditorPopupMenu();
  // Takes out what the settings arrange, of all menus for -1. Returns the number of menus.
  int MainMenuClear(int index);
  void EditorMenuClear() { EditorPopupMenu.Clear(); }

 private:
  void BuildMainMenu();
  void BuildEditorPopupMenu();
  bool LoadItems(TMenuItem& parent, const TORVConfigElement& list, int at, bool editorMenu);

  TVexlorMainForm& program_;
};

}  // namespace vexlor
