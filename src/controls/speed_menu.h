#pragma once

#include <QIcon>
#include <QPoint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "controls/shine_speed_button.h"

namespace vexlor {

// An entry of a speed menu, and the menu below it.
class TSpeedMenuItem {
 public:
  QString Caption;
  QString Hint;
  QIcon Glyph;
  TColor Color = clNone;  // of the caption; clNone for the menu's own
  bool Enabled = true;
  bool ShowAccelChar = false;
  std::function<void()> OnClick;
  std::function<void()> OnDblClick;
  // Shown on a right click.
  std::function<void(QPoint position)> OnPopupMenu;
  // The files that dragging the entry out of the menu takes along.
  std::function<std::vector<std::string>()> GetDragFiles;

  TSpeedMenuItem& Add(const QString& caption);
  TSpeedMenuItem& AddSeparator();
  bool IsSeparator() const;
  void Clear() { items_.clear(); }
  const std::vector<std::unique_ptr<TSpeedMenuItem>>& Items() const { return items_; }

 private:
  std::vector<std::unique_ptr<TSpeedMenuItem>> items_;
};

// The program's own popup menu: windows that stay while entries are dragged out of them, that scroll or, with many
// columns, spread out when they are higher than the screen.
class TSpeedPopupMenu {
 public:
  explicit TSpeedPopupMenu(bool multiColumn = false) : MultiColumn(multiColumn) {}
  // With what can be used now of an ordinary menu.
  TSpeedPopupMenu(TMenuItem& menu, bool multiColumn);

  TSpeedMenuItem Root;
  bool MultiColumn;
  Qt::Alignment Alignment = Qt::AlignLeft;  // where the menu stands from the position
  int TopIndex = 0;                         // the first entry that shows when they don't fit

  // Shows the menu and returns when it has closed. One that shows already closes.
  static void Popup(std::shared_ptr<TSpeedPopupMenu> menu, QPoint position);

  // The colours of the windows, in those of the document tabs.
  struct Look {
    TShineBtnColors Normal, Active;
    TColor Front = clMenuText, ActiveFront = clMenuText;
  };
  static Look& Colours();

 private:
  void CopyItems(TSpeedMenuItem& parent, TMenuItem& menu);
};

void CloseAllSpeedMenus();

}  // namespace vexlor
