/*
 * Replaces a line edit's own context menu with one that is built anew for each request, so that
 * its entries match the field at that moment.
 */
#include "controls/text_field_menu.h"

#include "editor/clipboard.h"

namespace vexlor {

void UseEdPopupMenu(QLineEdit& field) {
  field.setContextMenuPolicy(Qt::CustomContextMenu);
  QObject::connect(&field, &QWidget::customContextMenuRequested, &field, [&field](QPoint position) {
    QMenu menu(&field);
    const auto add = [&](const QString& caption, auto command, bool enabled) {
      menu.addAction(caption, &field, command)->setEnabled(enabled);
    };
    const bool selected = field.hasSelectedText();
    add(u"元に戻す(&Z)"_s, &QLineEdit::undo, field.isUndoAvailable());
    add(u"切り取り(&T)"_s, &QLineEdit::cut, selected);
    add(u"コピー(&C)"_s, &QLineEdit::copy, selected);
    add(u"貼り付け(&V)"_s, &QLineEdit::paste, ClipboardHasText());
    add(u"削除(&D)"_s, &QLineEdit::del, selected);
    add(u"すべて選択"_s, &QLineEdit::selectAll, !field.text().isEmpty());
    // Returns only when the menu has closed, so the menu can live on the stack.
    menu.exec(field.mapToGlobal(position));
  });
}

}  // namespace vexlor
