/*
 * Loads the picture behind the editors' text, adjusts its colours and hands it out as tiles
 * through the backgroundTile callback. Apply compares the settings with those last applied and,
 * when they differ, drops what was made and watches the new file. Tile loads the picture when it
 * is first asked for and keeps finished tiles; Draw makes one. A change of the watched file clears
 * picture and tiles and repaints the open editors.
 */
#include "settings/wallpaper.h"

#include <cmath>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/editor_options.h"
#include "foundation/file_helpers.h"
#include "platform/file_server.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/settings.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

// This comes to 134217728 pixels: a picture of 16384 by 8192 just passes, and one more row is too
// much.
constexpr std::int64_t mostPixels = 128 << 20;
constexpr size_t mostTiles = 4;

}  // namespace

int Tone(const WallpaperOptions& options, int channel, int value) {
  const Setting<double>* const gamma[] = {&options.BackgroundGammaR, &options.BackgroundGammaG,
                                          &options.BackgroundGammaB};
  const Setting<int>* const brightness[] = {&options.BackgroundBrightnessR, &options.BackgroundBrightnessG,
                                            &options.BackgroundBrightnessB};
  // Gamma comes before brightness. With a gamma of 2, 64 becomes the root of 64/255 times 255, cut
  // to 127.
  if (options.BackgroundGammaEnabled) value = static_cast<int>(std::pow(value / 255., 1 / *gamma[channel]) * 255);
  if (!options.BackgroundBrightnessEnabled) return value;
  const int more = *brightness[channel];
  // Negative brightness scales towards black, positive towards white, so the ends stay in range.
  // With -51, 200 becomes 200 * 204 / 255 = 160; with 51, 100 becomes 51 + 80 = 131.
  return more <= 0 ? value * (more + 255) / 255 : more + value * (255 - more) / 255;
}

void AdjustTones(QImage& picture, const WallpaperOptions& options) {
  const bool grey = options.BackgroundGrayscaleEnabled;
  if (!grey && !options.BackgroundGammaEnabled && !options.BackgroundBrightnessEnabled) return;
  // The tones are worked out once for each of the 256 values a channel can have, not for every
  // pixel. They are stored already shifted to their place, red by 16, green by 8, blue by 0, so a
  // pixel is put together with plain ORs. The clamp keeps a value from spilling into the
  // neighbouring channel.
  std::array<std::array<QRgb, 256>, 3> tones;
  for (int channel = 0; channel < 3; ++channel)
    for (int value = 0; value < 256; ++value)
      tones[channel][value] = std::clamp(Tone(options, channel, value), 0, 255) << (16 - 8 * channel);
  const int mode = options.BackgroundGrayscaleMode;
  // Mode 0 takes the darkest channel, 2 the brightest, others the mean: 30, 90, 150 give 30, 150
  // or 90.
  const auto greyOf = [mode](int red, int green, int blue) {
    return mode == 0   ? std::min({red, green, blue})
           : mode == 2 ? std::max({red, green, blue})
                       : (red + green + blue) / 3;
  };
  for (int y = 0; y < picture.height(); ++y) {
    // Reading rows as QRgb needs 32 bits a pixel, which the conversion at the end of LoadWallpaper
    // provides.
    auto* const row = reinterpret_cast<QRgb*>(picture.scanLine(y));
    for (QRgb* pixel = row; pixel < row + picture.width(); ++pixel) {
      int red = qRed(*pixel), green = qGreen(*pixel), blue = qBlue(*pixel);
      if (grey) red = green = blue = greyOf(red, green, blue);
      *pixel = (*pixel & 0xFF000000) | tones[0][red] | tones[1][green] | tones[2][blue];
    }
  }
}

std::string FindWallpaper(const std::string& name) {
  const std::string file = FromStoredPath(name);
  // A relative name that exists from the current directory is taken as it is; otherwise it is
  // looked for beside the program.
  return file.empty() || IsAbsolutePath(file) || FileExists(file) ? file : GetProgramPath() + file;
}

// An invalid `most` loads the picture at full size. `size` gets the dimensions before scaling, and
// is left alone when the file is refused early.
QImage LoadWallpaper(const std::string& file, QSize most, QSize* size) {
  const QString name = QString::fromStdString(ToUtf8(file));
  if (!FileAnswers(file) || !QFileInfo(name).isFile()) return {};  // a pipe would never end
  QImageReader reader(name);
  reader.setDecideFormatFromContent(true);
  const QSize whole = reader.size();
  if (std::int64_t{whole.width()} * whole.height() > mostPixels) return {};
  // Pictures are only ever scaled down here. A very flat one would lose a side: 1000 by 2 fitted
  // into 100 by 100 gives 100 by 0, which is raised to 100 by 1.
  if (most.isValid() && (whole.width() > most.width() || whole.height() > most.height()))
    reader.setScaledSize(whole.scaled(most, Qt::KeepAspectRatio).expandedTo({1, 1}));
  const QImage picture = reader.read();
  if (size) *size = whole;
  return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
}

Wallpaper::Wallpaper(Workbench& workbench) : workbench_(workbench) {
  workbench.documents.backgroundTile = [this](QSize area) { return Tile(area); };
  workbench.settings.OnApply([this] { Apply(); });
  watcher_.OnChange = [this] {
    if (!FileExists(file_)) return;  // the picture shown so far stays
    Forget();
    const TAppTabControl& tabs = workbench_.tabs;
    for (int i = 0; i < tabs.Count(); ++i)
      if (TMDIChild* window = tabs.Document(i)->Window())
        for (TEditor* editor : window->findChildren<TEditor*>()) editor->viewport()->update();
  };
}

void Wallpaper::Forget() {
  picture_ = {};
  broken_ = false;
  tiles_.clear();
}

void Wallpaper::Apply() {
  TORVConfigFile& environment = workbench_.settings.Environment();
  // These values together serve as a key: while they stay the same, picture and tiles are still
  // right. A setting that changes the look needs a name that is gathered here.
  std::string all;
  for (const TORVConfigValue* value : workbench_.settings.Section("Colors").Values())
    if (value->Name().starts_with("Background") || value->Name() == "Color.Back")
      all += value->Name() + "=" + value->GetText() + "\n";
  // A picture that couldn't be loaded is tried again at each apply, even with the same settings.
  if (options_ && all == applied_ && !broken_) return;
  applied_ = all;
  options_ = std::make_unique<const WallpaperOptions>(environment);
  page_ = ToQColor(ColourOptions(environment).Back);
  Forget();
  // The file is watched even if it doesn't exist yet.
  watcher_.Remove(file_);
  file_ = FindWallpaper(options_->BackgroundImage);
  if (!file_.empty()) watcher_.Add(file_);
  workbench_.documents.environment.backgroundHold = options_->BackgroundHold && !file_.empty();
}

QPixmap Wallpaper::Tile(QSize area) {
  if (file_.empty() || broken_ || area.isEmpty()) return {};
  const bool fits = options_->BackgroundHold && options_->BackgroundCentering;
  // A fitted picture needs a tile for each size of area. Otherwise one tile serves all areas and
  // is filed under the invalid size.
  const QSize wanted = fits ? area : QSize();
  const auto made = std::ranges::find(tiles_, wanted, &std::pair<QSize, QPixmap>::first);
  if (made != tiles_.end()) {
    // The list runs from the tile used last to the one unused longest, which is dropped when a
    // fifth is needed.
    tiles_.splice(tiles_.begin(), tiles_, made);
    return made->second;
  }
  if (picture_.isNull()) {
    picture_ = LoadWallpaper(file_);
    // Remembering the failure spares a new attempt at each repaint; Forget clears it.
    broken_ = picture_.isNull();
    if (broken_) return {};
    AdjustTones(picture_, *options_);
  }
  if (tiles_.size() == mostTiles) tiles_.pop_back();
  tiles_.emplace_front(wanted, Draw(fits ? area : picture_.size()));
  if (!fits) picture_ = {};  // this is the only tile that is made of it
  return tiles_.front().second;
}

QPixmap Wallpaper::Draw(QSize area) const {
  const bool fits = options_->BackgroundHold && options_->BackgroundCentering;
  // A fitted tile is drawn in the screen's physical pixels to stay sharp; the others keep the
  // picture's own pixels.
  const qreal scale = fits ? qApp->devicePixelRatio() : 1;
  QSize size = picture_.size();
  // For a picture of 400 by 400 in an area of 800 by 600, plain scaling stretches it to 800 by
  // 600. With a fixed ratio it becomes 800 by 800 without borders, or 600 by 600 with them.
  if (fits && options_->BackgroundScaling)
    size = !options_->BackgroundFixed
               ? area
               : size.scaled(area, options_->BackgroundNoBorder ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
  QPixmap tile(area * scale);
  tile.setDevicePixelRatio(scale);
  tile.fill(page_);
  QPainter painter(&tile);
  // The offset turns negative where the picture is larger than the area: 800 by 800 in 800 by 600
  // starts at -100, which cuts 100 off the top and the bottom.
  const QRect place(QPoint(area.width() - size.width(), area.height() - size.height()) / 2, size);
  const bool smooth = options_->BackgroundHalfTone;
  painter.setRenderHint(QPainter::SmoothPixmapTransform, smooth);
  const QSize pixels = size * scale;
  // When both sides shrink, the picture is scaled beforehand, because the painter's smoothing
  // looks at few source pixels and would skip detail.
  if (smooth && pixels.width() < picture_.width() && pixels.height() < picture_.height())
    painter.drawImage(place, picture_.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
  else
    painter.drawImage(place, picture_);
  return tile;
}

}  // namespace vexlor
