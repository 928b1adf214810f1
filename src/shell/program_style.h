#pragma once

#include <QProxyStyle>
#include <map>

namespace vexlor {

// The desktop's style. The icons that every start needs are ours: the style would read them from files, and have every
// image library loaded for that. Where the plain style draws a dark window, more of it can be seen.
class ProgramStyle : public QProxyStyle {
 public:
  using QProxyStyle::polish;
  void polish(QPalette& palette) override;
  QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override;
  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                         const QWidget* widget) const override;

 private:
  QIcon MakeIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const;
  bool IsPlain() const { return baseStyle()->name() == u"fusion"; }
  bool IsDark(const QStyleOption& option) const;
  void Outline(const QStyleOption& option, QPainter& painter, double radius) const;

  // Made once for the present colours: the toolkit asks at each repaint.
  mutable std::map<int, QIcon> icons_;
  mutable qint64 colours_ = 0;
};

}  // namespace vexlor
