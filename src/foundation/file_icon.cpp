/*
 * Picks a picture for a path in order of preference: an image file shows itself, a program shows
 * the icon of its desktop entry, and anything else on disk shows what Qt's icon provider gives. A
 * path that is missing, or whose file server doesn't answer, is judged by its extension alone. The
 * second function fits pictures into tiles of one size for lists.
 */
#include "foundation/file_icon.h"

#include "platform/file_server.h"
#include "platform/text.h"

namespace vexlor {

// Of a program, as the desktop shows it.
static QIcon ProgramIcon(const QFileInfo& program) {
  const QString name = program.completeBaseName();
  // Without an entry locate returns an empty path, and the program's own name is then looked up in
  // the icon theme.
  QFile entry(QStandardPaths::locate(QStandardPaths::ApplicationsLocation, name + u".desktop"_s));
  QString icon = name;
  if (entry.exists() && entry.open(QFile::ReadOnly))
    for (const QByteArray& line : entry.readAll().split('\n'))
      if (line.startsWith("Icon=")) icon = QString::fromUtf8(line.mid(5).trimmed());
  return QFileInfo(icon).isAbsolute() ? QIcon(icon) : QIcon::fromTheme(icon);
}

QPixmap GetFileIcon(std::string_view path, int size) {
  const QString name = ToUnicode(path);
  // An empty QFileInfo stands for a server that doesn't answer, so isFile and exists are false
  // below and the disk isn't touched.
  const QFileInfo file(FileAnswers(path) ? name : QString());
  QIcon icon;
  if (file.isFile() && QImageReader(name).canRead()) {
    icon = QIcon(name);  // a picture stands for itself
  } else if (file.isFile() && file.isExecutable()) {
    icon = ProgramIcon(file);
  }
  if (!icon.isNull()) {
    // found
  } else if (file.exists()) {
    icon = QFileIconProvider().icon(file);
  } else {
    const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
    icon = QIcon::fromTheme(type.iconName(), QIcon::fromTheme(type.genericIconName()));
  }
  if (icon.isNull()) icon = QFileIconProvider().icon(QFileIconProvider::File);
  return icon.pixmap(QSize(size, size), qApp->devicePixelRatio());
}

int AddScaledBitmapToImageList(std::vector<QPixmap>& list, QSize size, const QPixmap& picture) {
  const qreal ratio = qApp->devicePixelRatio();
  QPixmap image(size * ratio);
  image.setDevicePixelRatio(ratio);
  image.fill(Qt::transparent);
  if (!picture.isNull()) {
    // A 64x32 picture in a 16x16 tile becomes 16x8 and is then moved down by 4. The painter works
    // in logical units, since the image carries the ratio.
    QRectF place(QPointF(), QSizeF(picture.size().scaled(size, Qt::KeepAspectRatio)));
    place.moveCenter(QRectF(QPointF(), QSizeF(size)).center());
    QPainter painter(&image);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(place, picture, QRectF(picture.rect()));
  }
  list.push_back(std::move(image));
  return static_cast<int>(list.size()) - 1;
}

}  // namespace vexlor
