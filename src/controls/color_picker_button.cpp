/*
 * A button that shows a colour and lets the user choose another. A click asks through choose_,
 * while the arrow opens a menu of swatches that is built anew each time. Both end in Take, which
 * stores the colour and calls OnChange if it differs; SetSelectionColor changes the colour without
 * that call.
 */
#include "controls/color_picker_button.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr TColor usualColours[] = {clBlack, clMaroon, clGreen, clOlive,  clNavy, clPurple,  clTeal, clGray,
                                   clWhite, clRed,    clLime,  clYellow, clBlue, clFuchsia, clAqua, clSilver};
constexpr TColor systemColours[] = {clWindow,    clWindowText,    clHighlight,   clHighlightText, clBtnFace,  clBtnText,
                                    clBtnShadow, clBtnHighlight,  clGrayText,    clMenu,          clMenuText, clInfoBk,
                                    clInfoText,  clActiveCaption, clCaptionText, clAppWorkSpace};

// Draws at double resolution: a 36 x 14 icon has 72 x 28 pixels, while the painter still counts in
// 36 x 14. clNone becomes an empty frame with a diagonal line.
QIcon Sample(TColor colour, QSize size) {
  QPixmap picture(size * 2);
  picture.setDevicePixelRatio(2);
  picture.fill(colour == clNone ? Qt::transparent : ToQColor(colour));
  QPainter painter(&picture);
  // Half a unit inward, so that the line of the frame lies wholly inside the picture.
  const QRectF edge = QRectF({}, QSizeF(size)).adjusted(0.5, 0.5, -0.5, -0.5);
  painter.setPen(QApplication::palette().color(QPalette::Dark));
  painter.drawRect(edge);
  if (colour == clNone) painter.drawLine(edge.bottomLeft(), edge.topRight());
  return picture;
}

class Swatch : public QToolButton {
 protected:
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return click();
    QToolButton::keyPressEvent(event);
  }
  void paintEvent(QPaintEvent* event) override {
    QToolButton::paintEvent(event);
    if (!hasFocus()) return;
    QPainter painter(this);
    // The pen is 2 wide and centred on its path, hence the inset of 1 below.
    painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
    painter.drawRect(rect().adjusted(1, 1, -1, -1));
  }
};

}  // namespace

TColorPickerButton::TColorPickerButton(Choose choose, QWidget* parent)
    : QToolButton(parent), choose_(std::move(choose)) {
  setPopupMode(MenuButtonPopup);
  setFocusPolicy(Qt::StrongFocus);
  setIconSize({36, 14});
  auto* menu = new QMenu(this);
  setMenu(menu);
  connect(menu, &QMenu::aboutToShow, this, [this, menu] {
    menu->clear();  // the system's colours may be others by now
    auto* swatches = new QWidgetAction(menu);
    // The action owns the widget and the menu owns the action, so the next clear() deletes the old
    // swatches.
    swatches->setDefaultWidget(MakeSwatches());
    menu->addAction(swatches);
    menu->addAction(u"その他の色..."_s, this, [this] { Ask(false); });
  });
  // The signal doesn't carry the modifier keys, so Ctrl is asked for here.
  connect(this, &QToolButton::clicked, this,
          [this] { Ask(QApplication::keyboardModifiers().testFlag(Qt::ControlModifier)); });
  // colour_ is clNone already; this call is for the icon.
  SetSelectionColor(clNone);
}

QWidget* TColorPickerButton::MakeSwatches() {
  auto* all = new QWidget;
  auto* grid = new QGridLayout(all);
  auto* group = new QButtonGroup(all);  // the cursor keys move within it
  group->setExclusive(false);
  grid->setContentsMargins(4, 4, 4, 4);
  grid->setSpacing(1);
  constexpr int perRow = 8;
  int place = 0;
  const auto add = [&](TColor colour) {
    auto* swatch = new Swatch;
    group->addButton(swatch);
    swatch->setAutoRaise(true);
    swatch->setFocusPolicy(Qt::StrongFocus);
    swatch->setIconSize({14, 14});
    swatch->setIcon(Sample(colour, swatch->iconSize()));
    // Cuts off the first two characters, so clRed would read Red. A name shorter than that would
    // make substr throw.
    swatch->setToolTip(ToUnicode(ColorToString(colour).substr(2)));
    connect(swatch, &QToolButton::clicked, this, [this, colour] {
      // A click on a widget inside a menu doesn't close the menu by itself. It goes before Take,
      // whose OnChange may do anything.
      menu()->close();
      Take(colour);
    });
    // The 16 usual colours fill rows 0 and 1, the 16 of the system rows 2 and 3.
    grid->addWidget(swatch, place / perRow, place % perRow);
    ++place;
  };
  for (const TColor colour : usualColours) add(colour);
  for (const TColor colour : systemColours) add(colour);
  all->setFocusPolicy(Qt::StrongFocus);
  // Focus given to the whole grid lands on the first swatch, where the cursor keys can go on.
  all->setFocusProxy(group->buttons().first());
  return all;
}

void TColorPickerButton::SetSelectionColor(TColor colour) {
  colour_ = colour;
  setIcon(Sample(colour, iconSize()));
}

void TColorPickerButton::Take(TColor colour) {
  // Choosing the colour that is already shown is no change and isn't reported.
  if (colour == colour_) return;
  SetSelectionColor(colour);
  if (OnChange) Guard(OnChange);
}

void TColorPickerButton::Ask(bool other) {
  Guard([&] {
    // The dialog works on a copy, so cancelling leaves colour_ alone. It starts at black when
    // there is no colour; accepting that black still counts as a change from clNone.
    TColor colour = colour_ == clNone ? clBlack : colour_;
    if (choose_(colour, other, window())) Take(colour);
  });
}

void TColorPickerButton::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Down && event->modifiers() == Qt::AltModifier)
    showMenu();
  else
    QToolButton::keyPressEvent(event);
}

void TColorPickerButton::mouseReleaseEvent(QMouseEvent* event) {
  QToolButton::mouseReleaseEvent(event);
  // The reverse of the left button: Ctrl leads to the usual dialog here. Releasing outside the
  // button does nothing.
  if (event->button() == Qt::MiddleButton && rect().contains(event->pos()))
    Ask(!event->modifiers().testFlag(Qt::ControlModifier));
}

}  // namespace vexlor
