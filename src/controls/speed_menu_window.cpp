/*
 * Shows a speed menu as a chain of popup windows, one for each open level, and runs its entries.
 * ShowMenu works out rows, columns and place; painting and mouse then both go through RowRect, so
 * a window needs that call right after it is made. The deepest window receives the mouse and the
 * keys and passes them to the one under the mouse. Closing takes a window off the list of open
 * menus at once but deletes it later, so that a handler still running on it can finish.
 */
#include "controls/speed_menu_window.h"

#include <QPainter>
#include <QToolTip>

#include "controls/file_drag.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int border = 1;
constexpr int subMenuWidth = 10;
constexpr int glyphSize = 16;
constexpr int scrollStrip = 16, plainStrip = 4;
constexpr int hoverDelay = 400, scrollInterval = 100;

// From the first level to the deepest.
std::vector<SpeedMenuWindow*>& OpenMenus() {
  static std::vector<SpeedMenuWindow*> windows;
  return windows;
}

SpeedMenuWindow* MenuAt(QPoint position) {
  const auto& menus = OpenMenus();
  // Searched from the deepest up, so that where menus overlap the one opened last gets the mouse.
  const auto found = std::find_if(menus.rbegin(), menus.rend(),
                                  [&](const SpeedMenuWindow* menu) { return menu->geometry().contains(position); });
  return found == menus.rend() ? nullptr : *found;
}

void DrawArrow(QPainter& painter, const QRect& rect, const QColor& colour, qreal angle) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(QRectF(rect).center());
  painter.rotate(angle);
  painter.setPen(Qt::NoPen);
  painter.setBrush(colour);
  painter.drawPolygon(QPolygonF({{-2, -3.5}, {2, 0}, {-2, 3.5}}));
  painter.restore();
}

}  // namespace

// The loop ends because Close takes each window off the list.
void CloseAllSpeedMenus() {
  while (!OpenMenus().empty()) OpenMenus().back()->Close();
}

// parentWindow_ is null when the window hangs on an ordinary one. That marks the first level,
// where TopIndex counts and Escape closes everything.
SpeedMenuWindow::SpeedMenuWindow(std::shared_ptr<TSpeedPopupMenu> menu, TSpeedMenuItem& parent, QWidget* from)
    : QWidget(from, Qt::Popup | Qt::FramelessWindowHint),
      menu_(std::move(menu)),
      parent_(parent),
      parentWindow_(dynamic_cast<SpeedMenuWindow*>(from)) {
  setAttribute(Qt::WA_NoMouseReplay);  // a press on the button that has opened the menu closes it
  setAttribute(Qt::WA_InputMethodEnabled, false);
  setMouseTracking(true);
  setFont(QApplication::font("QMenu"));
  hoverTimer_.setSingleShot(true);
  hoverTimer_.setInterval(hoverDelay);
  connect(&hoverTimer_, &QTimer::timeout, this, [this] {
    if (hovered_ >= 0 && !Items()[hovered_]->Items().empty()) OpenSubMenu(hovered_);
  });
  scrollTimer_.setInterval(scrollInterval);
  connect(&scrollTimer_, &QTimer::timeout, this, [this] {
    // One row a tick, ten a second, or as many as a wheel notch moves while the left button is
    // held. The mouse is looked up anew, as it may rest on the strip without sending moves.
    const int rows = QApplication::mouseButtons() & Qt::LeftButton ? QApplication::wheelScrollLines() : 1;
    Scroll(rows * StripAt(mapFromGlobal(QCursor::pos())));
  });
  OpenMenus().push_back(this);
}

SpeedMenuWindow::~SpeedMenuWindow() {
  // For a window that is deleted without Close, as with its owner; after Close there is nothing
  // left to erase.
  std::erase(OpenMenus(), this);
}

void SpeedMenuWindow::Close() {
  if (subMenu_) subMenu_->Close();
  std::erase(OpenMenus(), this);
  hide();
  // Often called from one of its own event handlers.
  deleteLater();
}

// flipX is the left edge of the row that opens a submenu, or -1 for none. There must be at least
// one entry, as the limits for the number of rows run from 1 to the count; the callers check this
// before they open a window.
void SpeedMenuWindow::ShowMenu(QPoint position, Qt::Alignment alignment, int flipX) {
  const QScreen* screen = QApplication::screenAt(position);
  const QRect bounds = (screen ? screen : QApplication::primaryScreen())->availableGeometry();
  const QFontMetrics metrics(font());
  int text = 0;
  for (const auto& item : Items())
    if (!item->IsSeparator())
      text = std::max(text, metrics.size(item->ShowAccelChar ? Qt::TextShowMnemonic : 0, item->Caption).width());
  // A text of 100 gives a row of 136. DrawRow takes 22 on the left for the picture and its gaps
  // and 10 on the right for the arrow, which leaves the text 104.
  rowWidth_ = std::min(text + 4 + 2 + 4 + glyphSize + subMenuWidth, bounds.width() - 2 * border);
  rowHeight_ = metrics.height() + 7;

  const auto rowsBetween = [&](int strip) {
    return std::clamp((bounds.height() - 2 * (border + strip)) / rowHeight_, 1, Count());
  };
  visible_ = rowsBetween(plainStrip);
  // Rounded up: 100 entries at 44 to a column need 3 columns.
  int columns = (Count() + visible_ - 1) / visible_;
  // What doesn't fit in columns either is reached by scrolling.
  if (!menu_->MultiColumn || columns * rowWidth_ + 2 * border > bounds.width()) {
    visible_ = rowsBetween(scrollStrip);
    columns = 1;
  }
  columns_ = columns > 1;
  strip_ = Scrolls() ? scrollStrip : plainStrip;
  // Limited so that the last page is full: of 100 entries with 43 showing, the first can be number
  // 57 at most, counted from 0.
  top_ = Scrolls() && !parentWindow_ ? std::clamp(menu_->TopIndex, 0, Count() - visible_) : 0;
  resize(columns * rowWidth_ + 2 * border, visible_ * rowHeight_ + 2 * (border + strip_));

  int x = position.x(), y = position.y() - border - (parentWindow_ ? strip_ : 0);
  if (alignment & Qt::AlignRight) x -= width() - 1;
  if (alignment & Qt::AlignHCenter) x -= width() / 2;
  // What would stand out on the right goes to the other side. On a screen that ends at 1920, a
  // first level 200 wide, aligned left at 1800, starts at 1601 instead and ends on 1800.
  if (x + width() > bounds.right() + 1) x = (flipX >= 0 ? flipX : x) + border - width();
  if (y + height() > bounds.bottom() + 1) y = y + rowHeight_ + border - height();
  // The inner max keeps the limits in order when the window is larger than the screen; then its
  // left or top edge stays in sight.
  x = std::clamp(x, bounds.left(), std::max(bounds.left(), bounds.right() + 1 - width()));
  y = std::clamp(y, bounds.top(), std::max(bounds.top(), bounds.bottom() + 1 - height()));
  PlayMenuPopupSound();
  move(x, y);
  show();
}

QRect SpeedMenuWindow::RowRect(int item) const {
  const int row = item - top_;
  // Empty for an entry that is scrolled out of sight, which ends the loops over the rows. With 44
  // rows to a column, row 50 is at place 6 of the second column.
  if (row < 0 || (!columns_ && row >= visible_)) return {};
  return {border + row / visible_ * rowWidth_, border + strip_ + row % visible_ * rowHeight_, rowWidth_, rowHeight_};
}

int SpeedMenuWindow::ItemAt(QPoint position) const {
  for (int i = top_; i < Count(); ++i)
    if (RowRect(i).contains(position)) return i;
  return -1;
}

int SpeedMenuWindow::StripAt(QPoint position) const {
  if (!Scrolls() || !rect().contains(position)) return 0;
  return position.y() < border + strip_ ? -1 : position.y() >= height() - border - strip_ ? 1 : 0;
}

void SpeedMenuWindow::paintEvent(QPaintEvent*) {
  const TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(look.Normal.Color));
  // Column by column, so that a gradient starts anew in each.
  for (int x = border; x + rowWidth_ <= width(); x += rowWidth_)
    look.Normal.Fill(painter, {x, border + strip_, rowWidth_, visible_ * rowHeight_});
  for (int i = top_; i < Count() && !RowRect(i).isEmpty(); ++i) DrawRow(painter, i);
  if (Scrolls()) {
    const QColor on = ToQColor(look.Front);
    QColor off = on;
    off.setAlphaF(0.3F);
    DrawArrow(painter, {0, border, width(), strip_}, top_ > 0 ? on : off, -90);
    DrawArrow(painter, {0, height() - border - strip_, width(), strip_}, top_ + visible_ < Count() ? on : off, 90);
  }
  painter.setPen(ToQColor(look.Normal.Shadow));
  painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void SpeedMenuWindow::DrawRow(QPainter& painter, int index) const {
  const TSpeedPopupMenu::Look& look = TSpeedPopupMenu::Colours();
  const TSpeedMenuItem& item = *Items()[index];
  const QRect row = RowRect(index);
  // The opened row stays lit while the mouse is in its submenu.
  const bool active = item.Enabled && (index == hovered_ || index == opened_);
  if (active) look.Active.Fill(painter, row);
  QColor front = ToQColor(item.Color != clNone ? item.Color : active ? look.ActiveFront : look.Front);
  if (item.IsSeparator()) {
    front.setAlphaF(0.4F);
    painter.setPen(front);
    painter.drawLine(row.left() + 4, row.center().y(), row.right() - 4, row.center().y());
    return;
  }
  if (!item.Enabled) front.setAlphaF(0.4F);
  item.Glyph.paint(&painter, QRect(row.left() + 2, row.center().y() - glyphSize / 2, glyphSize, glyphSize));
  QFont text = font();
  text.setUnderline(active);
  painter.setFont(text);
  painter.setPen(front);
  painter.drawText(row.adjusted(2 + glyphSize + 4, 0, -subMenuWidth, 0),
                   Qt::AlignVCenter | Qt::TextSingleLine | (item.ShowAccelChar ? Qt::TextShowMnemonic : 0),
                   item.Caption);
  if (!item.Items().empty())
    DrawArrow(painter, QRect(row.right() - subMenuWidth, row.top(), subMenuWidth, row.height()), front, 0);
}

// The deepest menu gets the mouse and the keys for all of them, and presses outside.
bool SpeedMenuWindow::event(QEvent* event) {
  if (const auto* mouse = dynamic_cast<QMouseEvent*>(event)) {
    // Windows away from the mouse drop their highlight. A press outside closes all, and other
    // mouse events there end here. An event that is handed on keeps its global position, so the
    // receiver finds itself and doesn't pass it on again.
    SpeedMenuWindow* const menu = MenuAt(mouse->globalPosition().toPoint());
    for (SpeedMenuWindow* each : OpenMenus())
      if (each != menu) each->Leave();
    if (!menu && event->type() == QEvent::MouseButtonPress) CloseAllSpeedMenus();
    if (!menu) return true;
    if (menu != this) {
      QMouseEvent there(event->type(), menu->mapFromGlobal(mouse->globalPosition()), mouse->globalPosition(),
                        mouse->button(), mouse->buttons(), mouse->modifiers());
      return QCoreApplication::sendEvent(menu, &there);
    }
  }
  if (event->type() == QEvent::ToolTip) {
    auto* help = static_cast<QHelpEvent*>(event);
    const int item = ItemAt(help->pos());
    if (item >= 0 && !Items()[item]->Hint.isEmpty())
      QToolTip::showText(help->globalPos(), HintText(Items()[item]->Hint), this, RowRect(item));
    return true;
  }
  return QWidget::event(event);
}

void SpeedMenuWindow::Scroll(int rows) {
  if (!Scrolls() || rows == 0) return;
  // The submenu hangs on a row that is about to move. Afterwards another row may lie under a
  // resting mouse, so the hovered one is looked up again.
  CloseSubMenu();
  top_ = std::clamp(top_ + rows, 0, Count() - visible_);
  hovered_ = ItemAt(mapFromGlobal(QCursor::pos()));
  update();
}

// A close that comes from elsewhere goes the same way, so that the submenu and the list of open
// menus follow.
void SpeedMenuWindow::closeEvent(QCloseEvent*) {
  Close();
}

// The row that has this access key.
bool SpeedMenuWindow::ClickByKey(int key) {
  for (int i = top_; i < Count() && !RowRect(i).isEmpty(); ++i) {
    const TSpeedMenuItem& item = *Items()[i];
    // The mnemonic of "&Open" is Alt+O, so Alt is added to the bare key before they are compared.
    // The first match among the rows in sight wins.
    if (!item.Enabled || !item.ShowAccelChar || QKeySequence::mnemonic(item.Caption) != QKeySequence(Qt::ALT | key))
      continue;
    Click(i);
    return true;
  }
  return false;
}

void SpeedMenuWindow::keyPressEvent(QKeyEvent* event) {
  // Access keys come before scrolling: an entry with W as its key is clicked. With Control held
  // the letters go straight to the scrolling below.
  if (!(event->modifiers() & Qt::ControlModifier) && ClickByKey(event->key())) return;
  SpeedMenuWindow* const menu = MenuAt(QCursor::pos());
  // Escape isn't handed on, so that it closes the deepest level first.
  if (menu && menu != this && event->key() != Qt::Key_Escape) return menu->keyPressEvent(event);
  switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_W:
      return Scroll(-1);
    case Qt::Key_Down:
    case Qt::Key_S:
      return Scroll(1);
    case Qt::Key_PageUp:
    case Qt::Key_Left:
    case Qt::Key_A:
      return Scroll(-visible_);
    case Qt::Key_PageDown:
    case Qt::Key_Right:
    case Qt::Key_D:
      return Scroll(visible_);
    case Qt::Key_Home:
    case Qt::Key_Q:
      return Scroll(-Count());
    case Qt::Key_End:
    case Qt::Key_E:
      return Scroll(Count());
    case Qt::Key_Escape:
      return parentWindow_ ? parentWindow_->CloseSubMenu() : CloseAllSpeedMenus();
    default:
      event->ignore();
  }
}

void SpeedMenuWindow::wheelEvent(QWheelEvent* event) {
  SpeedMenuWindow* const menu = MenuAt(event->globalPosition().toPoint());
  if (menu && menu != this) return menu->wheelEvent(event);
  wheel_ += event->angleDelta().y() ? event->angleDelta().y() : event->angleDelta().x();
  // Small steps add up: three of 50 make one notch and leave 30 for the next. Turning the wheel
  // away from the user is positive and scrolls up, hence the minus below.
  const int notches = wheel_ / 120;
  wheel_ %= 120;
  Scroll(-notches * (event->modifiers() & Qt::ShiftModifier ? visible_ : QApplication::wheelScrollLines()));
}

void SpeedMenuWindow::Hover(QPoint position) {
  if (Scrolls() && StripAt(position) != 0) {
    // Not started again while it runs, as each move of the mouse would put off the next tick.
    if (!scrollTimer_.isActive()) scrollTimer_.start();
  } else {
    scrollTimer_.stop();
  }
  const int item = ItemAt(position);
  if (item == hovered_) return;
  hovered_ = item;
  // A new row starts the wait again, so the mouse can cross other rows on its way to an open
  // submenu without another one opening.
  if (item >= 0 && item != opened_) hoverTimer_.start();
  if (item < 0) hoverTimer_.stop();
  update();
}

void SpeedMenuWindow::leaveEvent(QEvent*) {
  Leave();
}

void SpeedMenuWindow::Leave() {
  // Called for the other windows at each mouse event, so nothing is repainted when there is
  // nothing to drop.
  if (hovered_ < 0 && !scrollTimer_.isActive()) return;
  scrollTimer_.stop();
  hoverTimer_.stop();
  hovered_ = -1;
  update();
}

void SpeedMenuWindow::mousePressEvent(QMouseEvent* event) {
  pressed_ = ItemAt(event->position().toPoint());
  dragCountdown_ = 4;
  if (event->button() == Qt::LeftButton) Scroll(StripAt(event->position().toPoint()));
}

void SpeedMenuWindow::mouseMoveEvent(QMouseEvent* event) {
  Hover(event->position().toPoint());
  if (pressed_ < 0 || !(event->buttons() & (Qt::LeftButton | Qt::RightButton))) return;
  // Four moves are let pass and the fifth starts the drag, so that a slightly shaken click remains
  // one. The row is forgotten then, and the release no longer clicks it.
  if (dragCountdown_ > 0)
    --dragCountdown_;
  else
    Drag(std::exchange(pressed_, -1));
}

void SpeedMenuWindow::Drag(int index) {
  TSpeedMenuItem& item = *Items()[index];
  if (!item.GetDragFiles) return;
  TDropSourceEx source;
  Guard([&] { source.DSFileName = item.GetDragFiles(); });
  // The menu may close before the drag ends, and the window below it stays.
  QWidget* const owner = OpenMenus().front()->parentWidget();
  source.DoDropEx(owner ? *owner : *this);
}

void SpeedMenuWindow::mouseReleaseEvent(QMouseEvent* event) {
  const int item = ItemAt(event->position().toPoint());
  // A click counts only on the row where the button went down.
  if (item < 0 || item != std::exchange(pressed_, -1)) return;
  if (event->button() == Qt::LeftButton) return Click(item);
  if (event->button() != Qt::RightButton || !Items()[item]->OnPopupMenu) return;
  CloseSubMenu();
  Guard([&] { Items()[item]->OnPopupMenu(event->globalPosition().toPoint()); });
}

void SpeedMenuWindow::mouseDoubleClickEvent(QMouseEvent* event) {
  // The second press of a double click arrives only as this event. It is recorded like any other,
  // so that its release counts as well.
  mousePressEvent(event);
  if (pressed_ >= 0 && Items()[pressed_]->OnDblClick) Guard(Items()[pressed_]->OnDblClick);
}

void SpeedMenuWindow::Click(int index) {
  TSpeedMenuItem& item = *Items()[index];
  if (!item.Enabled) return;
  if (!item.Items().empty()) {
    // An entry with a submenu keeps the windows open, even when it has a command of its own.
    if (item.OnClick) Guard(item.OnClick);
    return OpenSubMenu(index);
  }
  // The windows go first: a command may show a dialog, which they would cover. The menu lives on until it is done.
  const std::shared_ptr<TSpeedPopupMenu> menu = menu_;
  const std::function<void()> click = item.OnClick;
  CloseAllSpeedMenus();
  if (!click) return;
  PlayMenuCommandSound();
  Guard(click);
}

void SpeedMenuWindow::OpenSubMenu(int index) {
  if (subMenu_ && opened_ == index) return;
  CloseSubMenu();
  // Set after CloseSubMenu, which resets it.
  opened_ = index;
  const QRect row = RowRect(index);
  subMenu_ = new SpeedMenuWindow(menu_, *Items()[index], this);
  subMenu_->ShowMenu(mapToGlobal(QPoint(row.right() + 1, row.top() + 1)), Qt::AlignLeft,
                     mapToGlobal(row.topLeft()).x());
  update();
}

void SpeedMenuWindow::CloseSubMenu() {
  opened_ = -1;
  if (subMenu_) subMenu_->Close();
  // The window deletes itself later, so the pointer is dropped here.
  subMenu_ = nullptr;
  update();
}

}  // namespace vexlor
