/*
 * A label that works as a button: releasing a mouse button over it either calls OnProjectMacros or
 * acts on the project through the Workbench given to Attach. The left button uses workbench_
 * without a check, so Attach has to come before the first click.
 */
#include "shell/menu_panel.h"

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
  // A project's name may hold characters such as "<", which Qt could otherwise take for rich text.
  setTextFormat(Qt::PlainText);
  setMargin(3);
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

void MenuPanel::mouseReleaseEvent(QMouseEvent* event) {
  // Qt sends the release to the widget that was pressed, so moving off the label first cancels the
  // click.
  if (!rect().contains(event->position().toPoint())) return;
  Guard([&] {
    if (event->button() == Qt::RightButton) {
      if (OnProjectMacros) OnProjectMacros();
      return;
    }
    if (event->button() != Qt::LeftButton) return;
    // The comparisons below are exact: Ctrl+Alt matches none of them and runs the diagram command,
    // like a plain click.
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
