#pragma once

class QLineEdit;

namespace vexlor {

// Gives a text field of the main window its menu on the right mouse button. For a combo box, pass its lineEdit().
void UseEdPopupMenu(QLineEdit& field);

}  // namespace vexlor
