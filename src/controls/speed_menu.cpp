/*
 * Builds the entries of a popup menu, one by one or as a copy of an ordinary menu, and shows them.
 * The copy holds what is enabled and visible at that moment, while a click still goes to the
 * original entry. Popup runs an event loop of its own until the first window is gone.
 */
#include "controls/speed_menu.h"

#include <QEventLoop>

#include "controls/menu_images.h"
#include "controls/speed_menu_window.h"

namespace vexlor {

namespace {

const QString& SeparatorCaption() {
  static const QString line(60, QChar(0x2500));
  return line;
}

}  // namespace

TSpeedMenuItem& TSpeedMenuItem::Add(const QString& caption) {
  items_.push_back(std::make_unique<TSpeedMenuItem>());
  items_.back()->Caption = caption;
  return *items_.back();
}

TSpeedMenuItem& TSpeedMenuItem::AddSeparator() {
  TSpeedMenuItem& item = Add(SeparatorCaption());
  item.Enabled = false;
  return item;
}

bool TSpeedMenuItem::IsSeparator() const {
  return Caption == SeparatorCaption();
}

TSpeedPopupMenu::TSpeedPopupMenu(TMenuItem& menu, bool multiColumn) : MultiColumn(multiColumn) {
  CopyItems(Root, menu);
}

void TSpeedPopupMenu::CopyItems(TSpeedMenuItem& parent, TMenuItem& menu) {
  menu.Prepare();
  for (TMenuItem* source : menu.Items()) {
    if (source->IsSeparator()) {
      // No separator at the top and no two in a row: when all entries between two are hidden, one
      // separator is left.
      if (!parent.Items().empty() && !parent.Items().back()->IsSeparator()) parent.AddSeparator();
      continue;
    }
    if (!source->Enabled() || !source->Visible()) continue;
    TSpeedMenuItem& item = parent.Add(source->Caption());
    item.ShowAccelChar = true;
    item.Hint = source->Hint().section(u'|', 0, 0);
    if (source->Checked()) item.Glyph = ProgramIcon(source->RadioItem ? u"radio"_s : u"check"_s);
    // Held weakly, so that a click does nothing once the original entry is gone.
    item.OnClick = [watch = source->Watch()] {
      if (std::shared_ptr<TMenuItem> clicked = watch.lock()) clicked->Click();
    };
    if (source->IsMenu()) {
      item.OnClick = {};
      CopyItems(item, *source);
    }
  }
}

TSpeedPopupMenu::Look& TSpeedPopupMenu::Colours() {
  static Look look;
  return look;
}

void TSpeedPopupMenu::Popup(std::shared_ptr<TSpeedPopupMenu> menu, QPoint position) {
  CloseAllSpeedMenus();
  if (menu->Root.Items().empty()) return;
  QEventLoop loop;
  auto* window = new SpeedMenuWindow(menu, menu->Root, QApplication::activeWindow());
  // The window deletes itself after closing, which ends the loop.
  QObject::connect(window, &QObject::destroyed, &loop, &QEventLoop::quit);
  window->ShowMenu(position, menu->Alignment, -1);
  loop.exec();
}

}  // namespace vexlor
