#pragma once

#include <QMenuBar>
#include <QPointer>
#include <functional>
#include <map>
#include <string>

#include "platform/actions.h"

namespace vexlor {

class Commands;
class Settings;
class TORVConfigElement;

// The main menu and the editors' popup menu, as built in or as the settings arrange them, and the menus that a
// command stands for. A MenuView shows them.
class ProgramMenus {
 public:
  ProgramMenus(Commands& commands, Settings& settings);

  TMenuItem MainMenu1;
  TMenuItem EditorPopupMenu;
  void ShowIn(QMenuBar& bar);
  // Scripts and plug-ins may add menus of their own there: the bar follows.
  void MainMenuChanged();

  // Eight commands only open a menu, such as "GotoShioris1", and can be used as soon as something fills it. Whoever
  // knows the entries of one fills it here, each time it is about to show; it is empty then. The drop-down menus of
  // "ProjectExecute1" and "InsertMARK1" on the tool bar are filled here as well.
  void FillMenu(const std::string& command, std::function<void(TMenuItem& menu)> fill);
  void Fill(std::string_view command, TMenuItem& menu) const;
  // Puts the menu of the item's command below it; false when the command is no such one.
  bool HookSubMenu(TMenuItem& item);
  bool UnhookSubMenu(TMenuItem& item);

  // The part of a menu of the main menu that the settings can arrange: from the first item up to the second.
  static std::pair<int, int> ArrangedItems(const TMenuItem& menu);
  // Both leave a menu alone that the settings don't arrange.
  void LoadMainMenu();
  void LoadEditorPopupMenu();
  // Takes out what the settings arrange, of all menus for -1. Returns the number of menus.
  int MainMenuClear(int index);
  void EditorMenuClear() { EditorPopupMenu.Clear(); }

 private:
  void AddEntries(TMenuItem& menu, QStringView text);
  void BuildMainMenu();
  void BuildEditorPopupMenu();
  void FillFixedMenus();

  std::vector<std::unique_ptr<TMenuItem>> ReadItems(const TORVConfigElement& list, bool editorMenu);
  std::unique_ptr<TMenuItem> ReadItem(const TORVConfigElement& entry, bool editorMenu);

  Commands& commands_;
  Settings& settings_;
  std::map<std::string, std::function<void(TMenuItem& menu)>, std::less<>> fill_;

  // What the menu bar shows.
  struct BarEntry {
    const TMenuItem* item;
    QString caption;
    bool visible, enabled, isMenu;
    bool operator==(const BarEntry&) const = default;
  };
  std::vector<BarEntry> BarEntries() const;
  void RefreshBar();
  QPointer<QMenuBar> bar_;
  std::vector<BarEntry> shown_;
};

}  // namespace vexlor
