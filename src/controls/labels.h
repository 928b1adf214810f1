#pragma once

#include <QLabel>
#include <functional>
#include <string>

#include "foundation/properties.h"
#include "platform/colours.h"

namespace vexlor {

// A second print of a text, beside it.
class TShadow : public TNotifyPersistent {
 public:
  explicit TShadow(TColor colour = clSilver, int offset = 1)
      : Color(this, "Color", colour), OffsetLeft(this, "OffsetLeft", offset), OffsetTop(this, "OffsetTop", offset) {}
  Property<bool> Visible{this, "Visible", true};
  Property<TColor> Color;
  Property<int> OffsetLeft;
  Property<int> OffsetTop;
};

enum TEllipsis { elNone, elEnd, elPath };

// A label whose text throws a shadow and has a lit edge, on a ground that may run from one colour into another. Call
// update() after changing it while it shows; its shadows do so themselves.
class TShadowLabel : public QLabel {
 public:
  explicit TShadowLabel(const QString& text = {}, QWidget* parent = nullptr);

  TEllipsis Ellipsis = elNone;  // where a text that is too long is cut
  bool ShowAccelChar = true;
  bool Transparent = false;
  TColor Color = clBtnFace;
  bool Gradation = false;  // from GradationColor to Color
  bool GradateVert = false;
  TColor GradationColor = clBlue;
  TShadow Shadow;
  TShadow Highlight{clWhite, -1};

 protected:
  void paintEvent(QPaintEvent* event) override;
};

// A picture whose colour runs from its left or upper edge to the other one.
QImage GradBitmap(QSize size, const QColor& from, const QColor& to, bool vertical);

enum TJumpType { jtNone, jtCust, jtHome, jtMail, jtFile, jtCaption };

// A label that looks otherwise under the mouse and while it is pressed, and opens something when it is clicked.
class TLightLabel : public QLabel {
 public:
  struct Look {
    TColor Color = clBtnFace;
    QFont Font;
    TColor FontColor = clBlue;
    bool Enabled = true;  // else the label keeps the look it had
  };

  explicit TLightLabel(const QString& text = {}, QWidget* parent = nullptr);

  const Look& DefaultLook() const { return default_; }
  void SetDefaultLook(const Look& look);
  Look LightLook;
  Look ClickLook;

  TJumpType JumpType = jtCust;
  std::string JumpTo;
  std::function<void()> OnMouseEnter;
  std::function<void()> OnMouseLeave;
  std::function<void()> OnClick;

  void Jump();

 protected:
  void enterEvent(QEnterEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void Take(const Look& look);

  Look default_;
};

}  // namespace vexlor
