#pragma once

#include <QListWidget>

#include "diagram/pictures.h"

namespace vexlor {

// The shared pictures with their numbers.
class GlyphListView : public QListWidget {
 public:
  GlyphListView();

  void Show(const TChartUnitedGlyphs& glyphs, int selected);
};

// Shows a picture as large as it is, or smaller.
class GlyphPreview : public QWidget {
 public:
  GlyphPreview();

  // `empty` stands there while there is no picture, `info` in a corner of it.
  void Show(const ChartGraphic& graphic, bool outline, const QString& empty, const QString& info = {});

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  ChartGraphic graphic_;
  bool outline_ = true;
  QString empty_, info_;
};

// "Bitmap", "GIF" and so on.
QString GlyphFormatName(GlyphFormat format);

}  // namespace vexlor
