/*
 * Supplies icons for menus, drawn from SVG resources in the colours of the current palette or
 * loaded from files. ProgramIcon wraps an engine that renders on demand, so an icon follows the
 * widget it is painted on. MenuImages hands out numbers for icons: Index gives each name a lasting
 * one, while LoadMenuIcon and FreeMenuIcon reuse theirs.
 */
#include "controls/menu_images.h"

#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

#include "foundation/file_helpers.h"
#include "foundation/file_icon.h"
#include "platform/errors.h"
#include "platform/text.h"

// Outside the namespace, as the macro needs it.
static void InitIcons() {
  Q_INIT_RESOURCE(icons);
}

namespace vexlor {

namespace {

constexpr int iconSize = 16;

// Draws a picture of the program's own. Its files are in the colours of a light desktop.
class ProgramIconEngine : public QIconEngine {
 public:
  explicit ProgramIconEngine(const QString& name) : name_(name) {}

  QIconEngine* clone() const override { return new ProgramIconEngine(name_); }

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    // On a screen with ratio 2, a rect of 16 is rendered with 32 pixels, so that it stays sharp.
    const qreal scale = painter->device()->devicePixelRatioF();
    // Lists may have other colours than the desktop.
    const auto* widget = dynamic_cast<QWidget*>(painter->device());
    const QPixmap picture = widget ? Draw(rect.size() * scale, mode, widget->palette(), widget->foregroundRole())
                                   : pixmap(rect.size() * scale, mode, {});
    painter->drawPixmap(rect, picture);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override {
    return Draw(size, mode, QApplication::palette(), QPalette::WindowText);
  }

 private:
  QPixmap Draw(QSize size, QIcon::Mode mode, const QPalette& colours, QPalette::ColorRole front) const {
    const QColor ink = colours.color(mode == QIcon::Selected ? QPalette::HighlightedText : front);
    // Of the modes only Disabled is part of the key, as Selected already shows in the ink.
    const QString key = u"icon %1 %2 %3 %4"_s.arg(name_, ink.name()).arg(size.width()).arg(mode == QIcon::Disabled);
    QPixmap picture;
    if (QPixmapCache::find(key, &picture)) return picture;
    QFile file(u":/icons/%1.svg"_s.arg(name_));
    if (!file.open(QFile::ReadOnly)) return {};
    QByteArray svg = file.readAll();
    // The files must write their colours exactly like this, in lower case, or they stay as they
    // are.
    svg.replace("#303030", ink.name().toLatin1());
    // Light ink means a dark ground, on which the accent colours need lighter forms.
    if (ink.lightness() > 128) {
      static constexpr const char* lighter[][2] = {
          {"#1f6fc4", "#6cb2ff"}, {"#c0392b", "#ff8a7a"}, {"#2b8a3e", "#72d186"}, {"#b87a00", "#f0bd4f"}};
      for (const auto& [light, dark] : lighter) svg.replace(light, dark);
    }
    picture = QPixmap(size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    if (mode == QIcon::Disabled) painter.setOpacity(0.35);
    QSvgRenderer(svg).render(&painter);
    // The painter must let go of the picture before the cache takes a copy.
    painter.end();
    QPixmapCache::insert(key, picture);
    return picture;
  }

  QString name_;
};

}  // namespace

QIcon ProgramIcon(const QString& name) {
  // Registers the resources once, at the first call. An icon file can't be found before that.
  static const bool ready = (InitIcons(), true);
  Q_UNUSED(ready);
  return QIcon(new ProgramIconEngine(name));
}

MenuImages& MenuImages::Get() {
  static MenuImages images;
  return images;
}

int MenuImages::Index(const std::string& name) {
  if (auto found = named_.find(name); found != named_.end()) return found->second;
  // Comes before the check for the file, since this call makes the resources available. A missing
  // name isn't remembered and gives -1, for which Icon returns an empty icon.
  QIcon icon = ProgramIcon(QString::fromStdString(name));
  if (!QFile::exists(u":/icons/%1.svg"_s.arg(QString::fromStdString(name)))) return -1;
  icons_.push_back(icon);
  return named_[name] = static_cast<int>(icons_.size()) - 1;
}

QIcon MenuImages::Icon(int index) const {
  return index >= 0 && index < static_cast<int>(icons_.size()) ? icons_[index] : QIcon();
}

int MenuImages::LoadMenuIcon(const std::string& path) {
  if (!FileExists(path)) throw Exception('"' + path + '"' + FromUnicode(u" というアイコンファイルは存在しない。"));
  QIcon icon(GetFileIcon(path, iconSize));
  int index = static_cast<int>(icons_.size());
  if (free_.empty()) {
    icons_.push_back(icon);
  } else {
    // The number freed first is used again first: with icons 0 to 2 and 1 freed, the next file
    // gets 1 and the list doesn't grow.
    index = free_.front();
    free_.pop_front();
    icons_[index] = icon;
  }
  return index;
}

void MenuImages::FreeMenuIcon(int index) {
  // The icon stays in place until its number is reused. A number must be freed only once, or two
  // icons would share it, and one from Index not at all, as its name would still lead there.
  if (index >= 0) free_.push_back(index);
}

}  // namespace vexlor
