#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/actions.h"

class QMenuBar;

namespace vexlor {

class TORVConfigElement;
class TVexlorMainForm;

// The main menu and the editors' popup menu, as built in or as the settings arrange them, and the menus that a
// command stands for. A MenuView shows them.
class ProgramMenus {
 public:
  explicit ProgramMenus(TVexlorMainForm& program);

  TMenuItem MainMenu1;
  TMenuItem EditorPopupMenu;
  void ShowIn(QMenuBar& bar);

  // Eight commands only open a menu, such as "GotoShioris1". Whoever knows the entries of one fills it here, each time
  // it is about to show; it is empty then. The drop-down menus of "ProjectExecute1" and "InsertMARK1" on the tool bar
  // are filled here as well. Set before the menus are built.
  std::map<std::string, std::function<void(TMenuItem& menu)>, std::less<>> Fill;
  // Puts the menu of the item's command below it; false when the command is no such one.
  bool HookSubMenu(TMenuItem& item);
  bool UnhookSubMenu(TMenuItem& item);

  // Plug-ins and scripts are told of an item made for a command of theirs; `editorMenu` for all but the main menu's
  // own entries.
  std::function<void(TMenuItem& item, bool editorMenu)> OnRegister;

  // Both leave a menu alone that the settings don't arrange.
  void LoadMainMenu();
  void LoadEditorPopupMenu();
  // Takes out what the settings arrange, of all menus for -1. Returns the number of menus.
  int MainMenuClear(int index);
  void EditorMenuClear() { EditorPopupMenu.Clear(); }

 private:
  // What a menu is built from: a command's name, "-" for a line, or a caption with entries below it.
  struct Entry {
    const char* name = "";
    QStringView caption = {};
    std::vector<Entry> entries = {};
  };
  void AddEntries(TMenuItem& menu, const std::vector<Entry>& entries);
  TMenuItem& AddMenu(const char* name, QStringView caption, const std::vector<Entry>& entries);
  void BuildMainMenu();
  void BuildEditorPopupMenu();
  void FillFixedMenus();

  std::vector<std::unique_ptr<TMenuItem>> ReadItems(const TORVConfigElement& list, bool editorMenu);
  std::unique_ptr<TMenuItem> ReadItem(const TORVConfigElement& entry, bool editorMenu);

  TVexlorMainForm& program_;
};

}  // namespace vexlor
