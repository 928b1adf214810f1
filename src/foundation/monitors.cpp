/*
 * Works out which display a point, rectangle or window belongs to and moves windows so that they
 * can be seen there. The lookups all end in MonitorFromPoint, which searches the list that Refresh
 * took from Qt. CenterFormInMonitor and FitOnMonitor build a fresh TORVMonitors for each call, so
 * they go by the displays of that moment.
 */
#include "foundation/monitors.h"

#include <QScreen>

namespace vexlor {

// The lookups return references into monitors_, which the next Refresh makes invalid.
void TORVMonitors::Refresh() {
  monitors_.clear();
  primary_ = 0;
  for (QScreen* screen : QGuiApplication::screens()) {
    // The size before the push is the index that this screen is about to get.
    if (screen == QGuiApplication::primaryScreen()) primary_ = monitors_.size();
    monitors_.push_back({screen->geometry(), screen->availableGeometry(), screen});
  }
  if (monitors_.empty()) monitors_.emplace_back();  // while the last display is unplugged
}

const TORVMonitor& TORVMonitors::MonitorFromPoint(int x, int y) const {
  for (const TORVMonitor& monitor : monitors_)
    if (monitor.Monitor.contains(x, y)) return monitor;
  return monitors_[primary_];
}

const TORVMonitor& TORVMonitors::MonitorFromRect(int left, int top, int width, int height) const {
  return MonitorFromPoint(left + width / 2, top + height / 2);
}

const TORVMonitor& TORVMonitors::MonitorFromForm(const QWidget& form) const {
  return MonitorFromRect(form.x(), form.y(), form.width(), form.height());
}

void CenterForm(QWidget& form, const QWidget* reference, bool horizontally, bool vertically) {
  QRect place;
  if (reference) {
    QPoint origin = reference->mapToGlobal(QPoint(0, 0));
    // move() takes a child's position relative to its parent, but a window's on the screen.
    if (form.parentWidget() && !form.isWindow()) origin = form.parentWidget()->mapFromGlobal(origin);
    place = QRect(origin, reference->size());
  } else {
    place = QGuiApplication::primaryScreen()->geometry();
  }
  form.move(horizontally ? place.x() + (place.width() - form.width()) / 2 : form.x(),
            vertically ? place.y() + (place.height() - form.height()) / 2 : form.y());
}

void FitFormToMonitor(QWidget& form, const TORVMonitor& monitor, bool shrink) {
  const QRect& area = monitor.Monitor;
  if (shrink) form.resize(form.size().boundedTo(area.size()));
  // A form that is too large keeps its top left corner on the display.
  form.move(std::max(std::min(form.x(), area.x() + area.width() - form.width()), area.x()),
            std::max(std::min(form.y(), area.y() + area.height() - form.height()), area.y()));
}

void CenterFormInMonitor(QWidget& form, const QWidget* reference, bool horizontally, bool vertically) {
  // Centring comes first, because the display is chosen by where the form's centre then lies.
  CenterForm(form, reference, horizontally, vertically);
  FitFormToMonitor(form, TORVMonitors().MonitorFromForm(form));
}

QRect FitOnMonitor(QRect bounds) {
  constexpr int title = 40;  // enough for every desktop's
  QRect room = TORVMonitors().MonitorFromRect(bounds.x(), bounds.y(), bounds.width(), bounds.height()).WorkArea;
  if (room.contains(bounds) && bounds.top() > room.top()) return bounds;
  room.setTop(room.top() + title);
  bounds.setSize(bounds.size().boundedTo(room.size()));
  // right() is the last column inside, hence the + 1: in a room from 0 to 1919, a window 400 wide
  // gets a left of at most 1520. Bounding the size first keeps the upper limit from falling below
  // the lower one, which std::clamp requires.
  bounds.moveLeft(std::clamp(bounds.left(), room.left(), room.right() + 1 - bounds.width()));
  bounds.moveTop(std::clamp(bounds.top(), room.top(), room.bottom() + 1 - bounds.height()));
  return bounds;
}

int GetScreenDpi() {
  return qRound(QGuiApplication::primaryScreen()->logicalDotsPerInchY());
}

int GetWindowDpi(const QWidget& window) {
  return qRound(window.screen()->logicalDotsPerInchY());
}

}  // namespace vexlor
