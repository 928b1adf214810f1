#pragma once

#include <QMenu>
#include <functional>

namespace vexlor {

// Entries of menus that are made when they open.
QAction* AddItem(QMenu& menu, const QString& caption, bool enabled, std::function<void()> command);
// One that is on or off, or one of several choices.
QAction* AddSwitch(QMenu& menu, const QString& caption, bool on, std::function<void()> command);

}  // namespace vexlor
