/*
 * Appends one entry to a menu and ties its trigger to a command that runs inside Guard; a switch
 * is the same entry made checkable, its mark set from the caller's state.
 */
#include "controls/menu_items.h"

#include "platform/errors.h"

namespace vexlor {

QAction* AddItem(QMenu& menu, const QString& caption, bool enabled, std::function<void()> command) {
  QAction* item = menu.addAction(caption);
  item->setEnabled(enabled);
  QObject::connect(item, &QAction::triggered, [command = std::move(command)] { Guard(command); });
  return item;
}

QAction* AddSwitch(QMenu& menu, const QString& caption, bool on, std::function<void()> command) {
  QAction* item = AddItem(menu, caption, true, std::move(command));
  item->setCheckable(true);
  item->setChecked(on);
  return item;
}

}  // namespace vexlor
