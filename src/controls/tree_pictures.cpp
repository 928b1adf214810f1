/*
 * Paints the icons of 16 by 16 pixels in code, once, and hands out references that stay valid as
 * long as the program runs.
 */
#include "controls/tree_pictures.h"

#include <QPainter>

namespace vexlor {

namespace {

QIcon Draw(TreePicture picture) {
  QPixmap image(16, 16);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setPen(QColor(0x80, 0x70, 0x40));
  // Each kind of page shares this sheet and its lines; a macro or shell page gets its sign on top.
  if (picture != TreePicture::Shut && picture != TreePicture::Open) {
    painter.setPen(Qt::gray);
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygon({{3, 1}, {9, 1}, {12, 4}, {12, 14}, {3, 14}}));
    for (int y = 5; y < 13; y += 2) painter.drawLine(5, y, 10, y);
    if (picture == TreePicture::MacroPage) {
      painter.setPen(QColor(0, 0x60, 0));
      painter.setBrush(QColor(0x40, 0xB0, 0x40));
      painter.drawPolygon(QPolygon({{7, 7}, {14, 11}, {7, 15}}));
    } else if (picture == TreePicture::ShellPage) {
      painter.setPen(QColor(0, 0x30, 0xA0));
      painter.setBrush(QColor(0x50, 0x90, 0xF0));
      painter.drawPolygon(QPolygon({{8, 8}, {15, 8}, {15, 15}, {12, 12}, {8, 15}, {7, 14}, {11, 11}}));
    }
    return image;
  }
  painter.setBrush(QColor(0xF0, 0xD0, 0x70));
  painter.drawPolygon(QPolygon({{1, 3}, {6, 3}, {7, 5}, {13, 5}, {13, 13}, {1, 13}}));
  painter.setBrush(QColor(0xFF, 0xE8, 0xA0));
  // The lighter front covers the lower part of the back, so that the folder seems to stand open.
  if (picture == TreePicture::Open) painter.drawPolygon(QPolygon({{4, 7}, {15, 7}, {13, 13}, {1, 13}}));
  return image;
}

}  // namespace

const QIcon& TreeIcon(TreePicture picture) {
  // Built at the first call, since pixmaps need the running application. The order must be that of
  // the enum, whose value is the index.
  static const QIcon icons[] = {Draw(TreePicture::Shut), Draw(TreePicture::Open), Draw(TreePicture::Page),
                                Draw(TreePicture::MacroPage), Draw(TreePicture::ShellPage)};
  return icons[static_cast<int>(picture)];
}

}  // namespace vexlor
