/*
 * Opens the popup menu that UseEdPopupMenu gives a line edit and checks which entries are enabled
 * with nothing selected and with part of the text selected, then that deleting and undoing change
 * the text. One helper raises the menu by signal, notes the enabled entries and triggers the
 * wanted one.
 */
#include "controls/text_field_menu.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QMenu>
#include <QTimer>

namespace vexlor {
namespace {

TEST(TextFieldMenu, OffersWhatTheFieldCanDoNow) {
  QLineEdit field(u"表示する"_s);
  UseEdPopupMenu(field);
  field.show();
  field.activateWindow();
  QCoreApplication::processEvents();
  QGuiApplication::clipboard()->clear();
  QStringList enabled;
  // Opens the menu, and chooses the entry that begins so.
  const auto choose = [&](const QString& caption) {
    // The timer has to be set before the signal is sent, because it must fire while the menu is
    // open, and it uses the caption by reference.
    QTimer::singleShot(0, [&] {
      auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
      QAction* chosen = nullptr;
      enabled.clear();
      for (QAction* entry : menu->actions()) {
        if (entry->isEnabled()) enabled << entry->text();
        if (entry->text().startsWith(caption)) chosen = entry;
      }
      chosen->trigger();
      menu->close();
    });
    Q_EMIT field.customContextMenuRequested({});
  };
  choose(u"すべて選択"_s);
  EXPECT_EQ(enabled, QStringList{u"すべて選択"_s});
  field.setSelection(0, 2);
  choose(u"削除"_s);
  EXPECT_EQ(enabled, (QStringList{u"切り取り(&T)"_s, u"コピー(&C)"_s, u"削除(&D)"_s, u"すべて選択"_s}));
  EXPECT_EQ(field.text(), u"する"_s);
  choose(u"元に戻す"_s);
  EXPECT_EQ(field.text(), u"表示する"_s);
}

}  // namespace
}  // namespace vexlor
