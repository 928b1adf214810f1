/*
 * Builds a menu afresh from a tree of TMenuItem each time it is about to show, and paints it in a
 * style of its own or in the desktop's. Fill prepares the item and hands its visible children to
 * AddEntry; a child that is itself a menu becomes a nested MenuView, which fills itself the same
 * way when it opens. Items are held weakly, so a menu or a click whose item is gone does nothing
 * with it. Caption and hot key travel in one text with a tab between them, which the style takes
 * apart again to measure and paint.
 */
#include "controls/menu_view.h"

#include <QPainter>
#include <QProxyStyle>
#include <QStyleOptionMenuItem>

#include "controls/menu_images.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The program's own look of menus.
class MenuStyle : public QProxyStyle {
 public:
  // One style serves all menus, since setStyle doesn't take ownership. The application owns it,
  // and the QPointer turns null when it is destroyed, so a later call makes a new one.
  static MenuStyle* Get() {
    static QPointer<MenuStyle> style;
    if (!style) {
      style = new MenuStyle;
      style->setParent(qApp);
    }
    return style;
  }

  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override {
    // A menu higher than the screen scrolls instead of breaking into columns.
    if (hint == SH_Menu_Scrollable) return 1;
    return QProxyStyle::styleHint(hint, option, widget, data);
  }

  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
    if (metric == PM_SmallIconSize) return icon;
    // Room for the frame of one pixel that drawPrimitive paints.
    if (metric == PM_MenuPanelWidth) return 1;
    return QProxyStyle::pixelMetric(metric, option, widget);
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    if (element != PE_FrameMenu) return QProxyStyle::drawPrimitive(element, option, painter, widget);
    painter->setPen(
        Between(option->palette.color(QPalette::Window), option->palette.color(QPalette::WindowText), 0.4F));
    // A pen one pixel wide draws the right and bottom edges just outside the rectangle, so it is
    // made smaller by one.
    painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                         const QWidget* widget) const override {
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (type != CT_MenuItem || !item) return QProxyStyle::sizeFromContents(type, option, size, widget);
    if (item->menuItemType == QStyleOptionMenuItem::Separator) return {10, 8};
    const QFontMetrics metrics(FontOf(*item));
    // Has to agree with the text rectangle in drawControl: 22 pixels at the left for the picture
    // and 18 at the right for the arrow of a submenu. A caption of 100 pixels needs 140, and with
    // a hot key of 40 it needs 190.
    int width = metrics.size(Qt::TextShowMnemonic, Caption(*item)).width() + icon + 6 + 18;
    if (QString keys = Keys(*item); !keys.isEmpty()) width += metrics.horizontalAdvance(keys) + 10;
    return {width, std::max(metrics.height(), icon) + 4};
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (element != CE_MenuItem || !item) return QProxyStyle::drawControl(element, option, painter, widget);
    const QPalette& palette = item->palette;
    const QRect rect = item->rect;
    const bool enabled = item->state & State_Enabled;
    // A disabled entry isn't highlighted, even when the cursor is on it.
    const bool selected = enabled && (item->state & State_Selected);
    painter->save();
    painter->fillRect(rect, palette.color(selected ? QPalette::Highlight : QPalette::Window));
    if (item->menuItemType == QStyleOptionMenuItem::Separator) {
      const int y = rect.top() + rect.height() / 2;
      painter->setPen(palette.color(QPalette::Mid));
      painter->drawLine(rect.left(), y, rect.right(), y);
      painter->restore();
      return;
    }
    const QColor back = palette.color(QPalette::Window);
    // Some desktops' own colour for what is disabled can't be read on a dark ground.
    const QColor text = enabled ? palette.color(selected ? QPalette::HighlightedText : QPalette::WindowText)
                                : Between(back, palette.color(QPalette::Active, QPalette::WindowText), 0.45F);
    const QRect picture(rect.left() + 2, rect.top() + (rect.height() - icon) / 2, icon, icon);
    // The highlight of a selected row already fills this place, so the ground of a check mark is
    // left out there.
    if (item->checked && !selected)
      painter->fillRect(QRect(rect.left() + 1, rect.top() + 1, icon + 2, rect.height() - 2),
                        Between(back, palette.color(QPalette::Highlight), 0.5F));
    if (!item->icon.isNull())
      item->icon.paint(painter, item->checked ? picture.translated(1, 1) : picture, Qt::AlignCenter,
                       selected  ? QIcon::Selected
                       : enabled ? QIcon::Normal
                                 : QIcon::Disabled);
    else if (item->checked)
      DrawCheck(*painter, picture, text, item->checkType == QStyleOptionMenuItem::Exclusive);

    painter->setFont(FontOf(*item));
    painter->setPen(text);
    QRect line = rect.adjusted(icon + 6, 0, -18, 0);
    painter->drawText(line, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine | Qt::TextShowMnemonic,
                      Caption(*item));
    // Drawn without mnemonics, so that an & in a hot key shows as it is.
    painter->drawText(line, Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine, Keys(*item));
    if (item->menuItemType == QStyleOptionMenuItem::SubMenu) {
      const qreal x = rect.right() - 10.5, y = rect.center().y() + 0.5;
      painter->setRenderHint(QPainter::Antialiasing);
      painter->setBrush(text);
      painter->setPen(Qt::NoPen);
      painter->drawPolygon(QPolygonF({{x, y - 3.5}, {x + 4, y}, {x, y + 3.5}}));
    }
    painter->restore();
  }

 private:
  static constexpr int icon = 16;

  // Mixes two colours channel by channel, the result being opaque. From 240 to 40 with a part of
  // 0.4 gives 240 - 80 = 160.
  static QColor Between(const QColor& from, const QColor& to, float part) {
    auto mix = [part](int a, int b) { return a + static_cast<int>(static_cast<float>(b - a) * part); };
    return {mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())};
  }

  // Measuring and painting both take the font from here; otherwise the bold caption of a default
  // entry could be wider than its row.
  static QFont FontOf(const QStyleOptionMenuItem& item) {
    QFont font = item.font;
    if (item.menuItemType == QStyleOptionMenuItem::DefaultItem) font.setBold(true);
    return font;
  }
  // "Save\tCtrl+S" gives the caption "Save" and the keys "Ctrl+S"; without a tab the keys are
  // empty.
  static QString Caption(const QStyleOptionMenuItem& item) { return item.text.section(u'\t', 0, 0); }
  static QString Keys(const QStyleOptionMenuItem& item) { return item.text.section(u'\t', 1); }

  static void DrawCheck(QPainter& painter, const QRect& rect, const QColor& color, bool radio) {
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    const QPointF centre = QRectF(rect).center();
    if (radio) {
      painter.setPen(Qt::NoPen);
      painter.setBrush(color);
      painter.drawEllipse(centre, 3, 3);
    } else {
      painter.setPen(QPen(color, 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
      painter.drawPolyline(QPolygonF({centre + QPointF(-4, 0), centre + QPointF(-1.2, 3), centre + QPointF(4, -3.5)}));
    }
    painter.restore();
  }
};

// Empty until SetKeyOwners is called; ShownKey then takes the owner as unknown.
std::function<const TAction*(TShortCut)> keyOwnerOf;

}  // namespace

void SetKeyOwners(std::function<const TAction*(TShortCut shortCut)> ownerOf) {
  keyOwnerOf = std::move(ownerOf);
}

// A key is hidden only when its owner is known and is another command. With no owner found it is
// shown, and 0 stands for no key.
QString ShownKey(TShortCut shortCut, const TAction* command) {
  if (shortCut == 0) return {};
  const TAction* const owner = keyOwnerOf ? keyOwnerOf(shortCut) : nullptr;
  return owner && owner != command ? QString() : ToUnicode(ShortCutToText(shortCut));
}

bool MenuView::OwnerDrawn = true;

// Makes no entries yet: they are built from the item's state at the moment of opening.
MenuView::MenuView(TMenuItem& item, QWidget* parent) : QMenu(parent), item_(item.Watch()) {
  setToolTipsVisible(false);
  connect(this, &QMenu::aboutToShow, this, [this] { Guard([this] { Fill(); }); });
}

void MenuView::Fill() {
  // Chosen at each opening, so a change of OwnerDrawn shows the next time. Null returns the menu
  // to the application's style.
  setStyle(OwnerDrawn ? MenuStyle::Get() : nullptr);
  clear();
  // clear() removes the entries but not the submenus, which are children of this menu and would
  // pile up with each opening. deleteLater keeps them alive until control is back in the event
  // loop.
  for (MenuView* menu : subMenus_) menu->deleteLater();
  subMenus_.clear();
  // Holds the item alive until all entries are made.
  std::shared_ptr<TMenuItem> item = item_.lock();
  if (!item) return;
  // Comes before the children are listed and asked for their state.
  item->Prepare();
  for (TMenuItem* each : item->Items())
    if (each->Visible()) AddEntry(*each);
}

void MenuView::AddEntry(TMenuItem& item) {
  if (item.IsSeparator()) {
    addSeparator();
    return;
  }
  // A macro may give an entry any text. Behind a tab the menu would show it as the hot key.
  const int widest = screen()->availableGeometry().width() * 2 / 3;
  QString caption = item.Caption().replace(u'\t', u' ');
  // The mnemonic flag keeps the & out of the measured width. On a screen 1920 pixels wide a
  // caption may take 1280.
  caption = fontMetrics().elidedText(caption, Qt::ElideMiddle, widest, Qt::TextShowMnemonic);
  // Added after the shortening, so that the hot key is never cut.
  if (const QString key = ShownKey(item.ShortCut(), item.KeyAction()); !key.isEmpty()) caption += u'\t' + key;
  QAction* entry;
  if (item.IsMenu()) {
    auto* menu = new MenuView(item, this);
    subMenus_.push_back(menu);
    entry = addMenu(menu);
    entry->setText(caption);
  } else {
    entry = addAction(caption);
    // The weak reference is taken now and locked only when the command runs; the item may be gone
    // by then, and is kept alive during Click.
    connect(entry, &QAction::triggered, this, [watch = item.Watch()] {
      RunBehindMenu([watch] {
        if (std::shared_ptr<TMenuItem> item = watch.lock()) item->Click();
      });
    });
  }
  entry->setIcon(MenuImages::Get().Icon(item.ImageIndex()));
  entry->setIconVisibleInMenu(true);
  entry->setEnabled(item.Enabled());
  // Only a checked entry is made checkable. The others need no mark, as the next opening builds
  // them anew.
  if (item.Checked()) {
    entry->setCheckable(true);
    entry->setChecked(true);
    if (item.RadioItem) {
      // A group of this one entry is exclusive, which makes the style draw a dot instead of a
      // tick. The entry owns the group, so both go together.
      auto* group = new QActionGroup(entry);
      group->addAction(entry);
    }
  }
  if (item.Default) setDefaultAction(entry);
  // The part behind the last bar: "Save|Saves the file" gives "Saves the file", and a hint without
  // a bar is used whole.
  entry->setStatusTip(item.Hint().section(u'|', -1));
}

}  // namespace vexlor
