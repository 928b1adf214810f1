/*
 * Shows the time, with the date as tooltip, and sets a single-shot timer anew at each tick.
 * ShowActivity borrows the same label and timer for a passing word, and the next tick puts the
 * time back.
 */
#include "shell/clock_panel.h"

namespace vexlor {

namespace {

constexpr int Opaque = 256;
constexpr int LeastOpacity = 32;

}  // namespace

ClockPanel::ClockPanel(QWidget* parent) : QLabel(parent) {
  setAlignment(Qt::AlignCenter);
  setMinimumWidth(fontMetrics().horizontalAdvance(u"CLOSE"_s) + 12);
  timer_.setSingleShot(true);
  connect(&timer_, &QTimer::timeout, this, [this] { Tick(); });
}

void ClockPanel::Start() {
  Tick();
}

void ClockPanel::Tick() {
  // One reading serves text, tooltip and timer: at 12:34:56.789 the wait is 60000 - 56789 + 5 =
  // 3216 ms.
  QDateTime now = QDateTime::currentDateTime();
  QDate date = now.date();
  setText(now.toString(u"HH:mm"_s));
  setToolTip(u"%1年%2月%3日(%4曜日)"_s.arg(date.year())
                 .arg(date.month())
                 .arg(date.day())
                 .arg(u"月火水木金土日"_s[date.dayOfWeek() - 1]));
  if (OnTick) OnTick();
  // Nothing changes before the next minute, so nothing wakes up before it.
  timer_.start(60000 - now.time().msecsSinceStartOfDay() % 60000 + 5);
}

void ClockPanel::ShowActivity(const QString& activity) {
  setText(activity);
  // Paints at once, as the caller may keep the event loop waiting.
  repaint();
  // A stopped clock isn't started by this.
  if (timer_.isActive()) timer_.start(1000);
}

void ClockPanel::ChangeOpacity(int by) {
  // The lower limit of 32 / 256 keeps the window visible.
  opacity_ = std::clamp(opacity_ + by, LeastOpacity, Opaque);
  window()->setWindowOpacity(double(opacity_) / Opaque);
}

void ClockPanel::MakeOpaque() {
  // From any opacity this step reaches the upper limit.
  ChangeOpacity(Opaque);
}

void ClockPanel::mouseReleaseEvent(QMouseEvent* event) {
  if (!rect().contains(event->pos())) return;
  bool left = event->button() == Qt::LeftButton;
  if (event->modifiers() & Qt::ControlModifier) {
    if (left) event->modifiers() & Qt::ShiftModifier ? MakeOpaque() : ChangeOpacity(-32);
    if (event->button() == Qt::RightButton) ChangeOpacity(32);
  } else if (left && OnInsert) {
    OnInsert(ClockText() + u' ');
  }
}

void ClockPanel::wheelEvent(QWheelEvent* event) {
  event->setAccepted(event->modifiers() & Qt::ControlModifier);
  if (event->isAccepted()) ChangeOpacity(event->angleDelta().y() > 0 ? 8 : -8);
}

}  // namespace vexlor
