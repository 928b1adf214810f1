#pragma once

#include <QRect>
#include <QWidget>
#include <vector>

class QScreen;

namespace vexlor {

// One display: its whole rectangle and the part that panels leave free.
struct TORVMonitor {
  QRect Monitor, WorkArea;
  QScreen* screen = nullptr;
};

// The displays as they are now. A place outside all of them belongs to the primary one.
class TORVMonitors {
 public:
  TORVMonitors() { Refresh(); }
  void Refresh();
  const std::vector<TORVMonitor>& All() const { return monitors_; }

  const TORVMonitor& MonitorFromPoint(int x, int y) const;
  const TORVMonitor& MonitorFromRect(int left, int top, int width, int height) const;  // by its centre
  const TORVMonitor& MonitorFromForm(const QWidget& form) const;

 private:
  std::vector<TORVMonitor> monitors_;  // never empty
  size_t primary_ = 0;
};

// Centres the form over the reference, or over the screen without one.
void CenterForm(QWidget& form, const QWidget* reference, bool horizontally = true, bool vertically = true);
// Moves the form into the rectangle; with `shrink` it also gets no larger than that.
void FitFormToMonitor(QWidget& form, const TORVMonitor& monitor, bool shrink = false);
void CenterFormInMonitor(QWidget& form, const QWidget* reference, bool horizontally = true, bool vertically = true);

// Where a window goes that was stored with these bounds, which leave out its title. The display that it stood on may be
// gone or smaller now.
QRect FitOnMonitor(QRect bounds);

// Qt scales what is drawn; these only serve callers that must tell a number.
int GetScreenDpi();
int GetWindowDpi(const QWidget& window);

}  // namespace vexlor
