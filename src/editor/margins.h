#pragma once

#include <QRect>

#include "platform/colours.h"

class QPainter;

namespace vexlor {

class TEditor;

// The bars beside an editor's text: row marks and line numbers on the left, the ruler above. They are drawn from
// the editor's present state; only the number of digits is kept, so that counting rows isn't part of every measure.
class EditorMargins {
 public:
  explicit EditorMargins(const TEditor& editor) : editor_(editor) {}

  int ImagebarWidth() const;
  int LeftbarWidth() const;
  int RulerHeight() const;
  // Where the text begins.
  int LeftMargin() const;
  int TopMargin() const;

  // Counts the digits that line numbers need now; true when the left bar has to change its width.
  bool AdjustLeftbarColumn();

  // Draws what the rectangle touches of all that lies left of the text and above it, the caret's column in the
  // ruler included.
  void Paint(QPainter& painter, const QRect& rect) const;

  // What to update when line numbers, row marks or the caret's column in the ruler change; empty for a hidden bar
  // and for what is out of view.
  QRect LeftbarRect(int firstRow, int lastRow) const;
  QRect ImagebarRect(int firstRow, int lastRow) const;
  QRect RulerMarkRect(int column) const;

 private:
  void PaintCorner(QPainter& painter) const;
  void PaintImagebar(QPainter& painter, int firstRow, int lastRow) const;
  void PaintLeftbar(QPainter& painter, int firstRow, int lastRow) const;
  void PaintRuler(QPainter& painter, const QRect& rect) const;
  void PaintRulerNumbers(QPainter& painter, const QRect& rect, TColor color, TColor background) const;
  QRect RowsRect(int firstRow, int lastRow, int x, int width) const;
  int RowTop(int row) const;
  // A colour of a bar, which may leave the choice to the editor.
  TColor Background(TColor color) const;
  QColor EdgeLight() const;
  TColor Foreground(TColor color) const;

  const TEditor& editor_;
  int digits_ = 4;
};

}  // namespace vexlor
