#pragma once

#include <QElapsedTimer>
#include <QWidget>

class QBoxLayout;
class QVBoxLayout;

namespace vexlor {

// A panel that comes out of an edge of an area and goes back into it, above what is there.
class PullPanel : public QWidget {
 public:
  enum Kind { AtOnce, Fading, Sliding };  // as the settings number them

  PullPanel(QWidget& area, Qt::Edge edge, Kind kind, int milliseconds);

  // One below the other.
  void Add(QWidget& contents, int stretch = 0);
  // Along the edge it fills the area. Across, it is as large as its contents, or has this size and the user can
  // change it.
  void SetSize(int size);
  Qt::Edge Edge() const { return edge_; }
  void SetEdge(Qt::Edge edge);

  bool IsOut() const { return isVisible(); }
  void ComeOut();
  void GoBack() { hide(); }
  // Takes one step on the way out; false when there is none left.
  bool Step();
  // Whether a place in the area is no further from the edge than the panel reaches, and a little more.
  bool Reaches(QPoint place) const;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  class Handle;
  bool Upright() const { return edge_ == Qt::LeftEdge || edge_ == Qt::RightEdge; }
  QRect Bounds() const;  // fully out, in the area
  void Place();

  QWidget& area_;
  Qt::Edge edge_;
  Kind kind_;
  int milliseconds_;
  int size_ = 0;
  Handle* handle_;
  QBoxLayout* layout_;  // the contents beside the handle
  QVBoxLayout* contents_;
  QElapsedTimer since_;  // it began to come out; not valid once it is
};

}  // namespace vexlor
