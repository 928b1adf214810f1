#pragma once

#include <QMenu>
#include <memory>

#include "platform/actions.h"

namespace vexlor {

// The hot key of a command as menus and hints show it; empty when it runs another one.
QString ShownKey(TShortCut shortCut, const TAction* command);
// Says which command a hot key runs; null when that isn't known.
void SetKeyOwners(std::function<const TAction*(TShortCut shortCut)> ownerOf);

// Shows the menu below an item. Its entries are made each time it opens, so that they are always up to date.
class MenuView : public QMenu {
 public:
  explicit MenuView(TMenuItem& item, QWidget* parent = nullptr);

  // Menus in the program's own look, which has room for icons and check marks side by side; else in the desktop's.
  static bool OwnerDrawn;

 private:
  void Fill();
  void AddEntry(TMenuItem& item);

  std::weak_ptr<TMenuItem> item_;
  std::vector<MenuView*> subMenus_;
};

}  // namespace vexlor
