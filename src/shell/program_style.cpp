#include "shell/program_style.h"

namespace vexlor {

namespace {

QIcon Draw(const QList<QPolygon>& lines) {
  QPixmap picture(32, 32);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(2, 2);
  painter.setPen(QPen(QApplication::palette().buttonText(), 1.3));
  for (const QPolygon& line : lines) painter.drawPolyline(line);
  return picture;
}

}  // namespace

// On GNOME, the toolkit since 6.6 takes the window's colour for pages and fields, which look disabled then, and for the
// lines between them.
void ProgramStyle::polish(QPalette& palette) {
  QProxyStyle::polish(palette);
  const QColor window = palette.color(QPalette::Window);
  if (std::abs(palette.color(QPalette::Base).lightness() - window.lightness()) > 5) return;
  const QColor page = window.lightness() < 128 ? window.darker(140) : QColor(Qt::white);
  for (const auto group : {QPalette::Active, QPalette::Inactive}) palette.setColor(group, QPalette::Base, page);
  palette.setColor(QPalette::Mid, window.darker(130));
  palette.setColor(QPalette::Dark, window.darker(150));
}

QIcon ProgramStyle::standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const {
  if (const qint64 colours = QApplication::palette().cacheKey(); colours != colours_) {
    colours_ = colours;
    icons_.clear();
  }
  QIcon& kept = icons_[icon];
  if (kept.isNull()) kept = MakeIcon(icon, option, widget);
  return kept;
}

QIcon ProgramStyle::MakeIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const {
  switch (icon) {
    case SP_TitleBarMenuButton:
      return QApplication::windowIcon();
    case SP_TitleBarCloseButton:
      return Draw({{{5, 5}, {11, 11}}, {{11, 5}, {5, 11}}});
    case SP_TitleBarMinButton:
      return Draw({{{4, 11}, {12, 11}}});
    case SP_TitleBarMaxButton:
      return Draw({{{4, 4}, {12, 4}, {12, 12}, {4, 12}, {4, 4}}});
    case SP_TitleBarNormalButton:
      return Draw({{{4, 6}, {10, 6}, {10, 12}, {4, 12}, {4, 6}}, {{6, 6}, {6, 4}, {12, 4}, {12, 10}, {10, 10}}});
    case SP_ToolBarHorizontalExtensionButton:
      return Draw({{{4, 4}, {7, 8}, {4, 12}}, {{8, 4}, {11, 8}, {8, 12}}});
    default:
      return QProxyStyle::standardIcon(icon, option, widget);
  }
}

bool ProgramStyle::IsDark(const QStyleOption& option) const {
  return option.palette.color(QPalette::Window).lightness() < 128 && IsPlain();
}

void ProgramStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                 const QWidget* widget) const {
  if (element == PE_IndicatorBranch && IsPlain()) {
    // The style takes the window's colour for the arrow, which a list with colours of its own may hide.
    QStyleOption arrow = *option;
    const QColor text = option->palette.color(QPalette::Text);
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::ButtonText})
      arrow.palette.setColor(role, text);
    return QProxyStyle::drawPrimitive(element, &arrow, painter, widget);
  }
  if (!IsDark(*option)) return QProxyStyle::drawPrimitive(element, option, painter, widget);
  // A button that is down would look like one that is not.
  QStyleOption down = *option;
  const bool isDown = element == PE_PanelButtonTool && option->state & State_On;
  if (isDown) down.palette.setColor(QPalette::Button, option->palette.color(QPalette::Highlight).darker());
  QProxyStyle::drawPrimitive(element, isDown ? &down : option, painter, widget);
  if (element == PE_IndicatorCheckBox || element == PE_FrameLineEdit) Outline(*option, *painter, 2);
  if (element == PE_IndicatorRadioButton) Outline(*option, *painter, option->rect.width() / 2.0);
}

void ProgramStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                               const QWidget* widget) const {
  QProxyStyle::drawControl(element, option, painter, widget);
  // Without the line below the menus, which is broken where a document's buttons make their row higher.
  const bool ofMenus = element == CE_MenuBarItem || element == CE_MenuBarEmptyArea;
  if (ofMenus && IsPlain() && !(option->state & State_Selected))
    painter->fillRect(option->rect.adjusted(0, option->rect.height() - 2, 0, 1), option->palette.window());
  // All lists show what is selected in the same way. Which one has the keys is told like that of a field.
  if (element == CE_ShapedFrame && IsPlain() && option->state & State_HasFocus &&
      qobject_cast<const QAbstractItemView*>(widget)) {
    painter->setPen(option->palette.color(QPalette::Active, QPalette::Highlight));
    painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
  }
}

void ProgramStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                      const QWidget* widget) const {
  if (const auto* bar = qstyleoption_cast<const QStyleOptionTitleBar*>(option); bar && widget) {
    QStyleOptionTitleBar sharp = *bar;
    // The title is white, with a shadow in this colour that would blur it.
    if (bar->titleBarState & State_Active)
      sharp.palette.setColor(QPalette::Text, bar->palette.color(QPalette::Highlight));
    // Of a long path the end tells the files apart; the style leaves 14 pixels free and would cut that off.
    const int room = subControlRect(CC_TitleBar, bar, SC_TitleBarLabel, widget).width() - 14;
    sharp.text = painter->fontMetrics().elidedText(widget->windowTitle(), Qt::ElideLeft, room);
    return QProxyStyle::drawComplexControl(control, &sharp, painter, widget);
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
  if ((control == CC_SpinBox || control == CC_ComboBox) && IsDark(*option)) Outline(*option, *painter, 2);
}

// The column of a menu's check marks is as wide as the entries are high. The style reckons with a narrow one, and cuts
// captions in large letters.
QSize ProgramStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                     const QWidget* widget) const {
  const QSize needed = QProxyStyle::sizeFromContents(type, option, size, widget);
  return type == CT_MenuItem && IsPlain() ? needed + QSize(needed.height() / 2, 0) : needed;
}

// Fields and boxes to tick have only a darker line of their own, which can hardly be seen.
void ProgramStyle::Outline(const QStyleOption& option, QPainter& painter, double radius) const {
  if (option.state & State_HasFocus) return;
  QColor line = option.palette.color(QPalette::Active, QPalette::WindowText);
  line.setAlphaF(option.state & State_Enabled ? 0.35F : 0.2F);
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(line);
  painter.setBrush(Qt::NoBrush);
  painter.drawRoundedRect(QRectF(option.rect).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
  painter.restore();
}

}  // namespace vexlor
