/*
 * Shows a bold label with a drop-down button at its right end and turns mouse releases on it into
 * commands. The button and the right mouse button both lead to PopupMacros, which shows the menu
 * last given to SetMacroMenu. The left button chooses by the modifier keys and uses the workbench,
 * so Attach has to come before the first click.
 */
#include "shell/menu_panel.h"

#include <QToolButton>

#include "controls/menu_view.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/project.h"
#include "workbench/workbench.h"

namespace vexlor {

MenuPanel::MenuPanel() {
  QFont bold = font();
  bold.setBold(true);
  setFont(bold);
  setTextFormat(Qt::PlainText);
  setMargin(3);
  // The width of the text is ignored, so a long project name can't force the side panel wider.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);

  macroButton_ = new QToolButton;
  macroButton_->setObjectName(u"ProjectMacroBtn"_s);
  macroButton_->setArrowType(Qt::DownArrow);
  macroButton_->setAutoRaise(true);
  macroButton_->setFocusPolicy(Qt::NoFocus);
  macroButton_->setToolTip(u"プロジェクトマクロ"_s);
  macroButton_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
  macroButton_->hide();
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 0, 0);
  row->addStretch();
  row->addWidget(macroButton_);
  // Bound to the press, not the click: the menu opens while the button is still down, which is why
  // PopupMacros raises it again itself.
  connect(macroButton_, &QToolButton::pressed, this, [this] { PopupMacros(); });
}

void MenuPanel::SetMacroMenu(TMenuItem& menu) {
  macroMenu_ = menu.Watch();
  macroButton_->setVisible(!menu.Items().empty());
}

void MenuPanel::PopupMacros() {
  // Held for as long as the menu is open, since exec runs an event loop in which its owner could
  // let go of it.
  const std::shared_ptr<TMenuItem> menu = macroMenu_.lock();
  if (!menu || macroButton_->isHidden()) return;
  setAutoFillBackground(true);
  setBackgroundRole(QPalette::Light);
  MenuView(*menu, this).exec(mapToGlobal(rect().bottomLeft() + QPoint(0, 1)));
  setBackgroundRole(QPalette::NoRole);
  setAutoFillBackground(false);
  macroButton_->setDown(false);
}

void MenuPanel::mouseReleaseEvent(QMouseEvent* event) {
  // Dragging off the panel before letting go cancels the click.
  if (!rect().contains(event->position().toPoint())) return;
  Guard([&] {
    if (event->button() == Qt::RightButton) {
      PopupMacros();
      return;
    }
    if (event->button() != Qt::LeftButton) return;
    // The keys must match exactly. Ctrl alone shows the file, Ctrl+Shift moves the panel, Alt goes
    // to the other instance; anything else, such as Shift alone or all three together, opens the
    // diagram like a plain click.
    const Qt::KeyboardModifiers keys = event->modifiers() & (Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier);
    if (keys == Qt::ControlModifier) {
      const std::string& project = workbench_->project.FileName();
      ShowFileInExplorer(project.empty() ? FromUnicode(QCoreApplication::applicationFilePath()) : project);
      return;
    }
    workbench_->commands.Run(keys == (Qt::ControlModifier | Qt::ShiftModifier) ? "WindowToggleProjectAlign1"
                             : keys == Qt::AltModifier                         ? "ToggleVexlor1"
                                                                               : "WindowProjectDiagram1");
  });
}

}  // namespace vexlor
