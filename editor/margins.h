#pragma once

#include <QPixmap>
#include <QRect>
#include <vector>

class QPainter;

namespace vexlor {

class TEditor;

// Pictures by number, such as those of an editor's row marks.
using TImageList = std::vector<QPixmap>;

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

  // Draws what the rectangle touches of the corner, the bars and the ruler with the caret's column.
  void Paint(QPainter& painter, const QRect& rect) const;

  // What to update when line numbers, row marks or the caret's column in the ruler change. Rows and columns out
  // of view give an empty rectangle.
  QRect LeftbarRect(int firstRow, int lastRow) const;
  QRect ImagebarRect(int firstRow, int lastRow) const;
  QRect RulerMarkRect(int column) const;

 private:
  void PaintCorner(QPainter& painter) const;
  void PaintImagebar(QPainter& painter, int firstRow, int lastRow) const;
  void PaintLeftbar(QPainter& painter, int firstRow, int lastRow) const;
  void PaintRuler(QPainter& painter, const QRect& rect) const;

  const TEditor& editor_;
  int digits_ = 4;
};

}  // namespace vexlor
