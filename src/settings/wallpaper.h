#pragma once

#include <QImage>
#include <QPixmap>
#include <list>
#include <string>

#include "foundation/file_watcher.h"
#include "foundation/settings_section.h"

namespace vexlor {

struct Workbench;

// The picture behind the text, as the section "Colors" of the settings and each colour scheme hold it.
struct WallpaperOptions : SettingsSection {
  explicit WallpaperOptions(TORVConfigFile& environment) : SettingsSection(environment, "Colors") {}
  explicit WallpaperOptions(TORVConfigElement& colours) : SettingsSection(colours, "") {}

  Setting<std::string> BackgroundImage{this, "BackgroundImage"};  // without a folder it lies beside the program
  Setting<bool> BackgroundBrightnessEnabled{this, "BackgroundBrightnessEnabled", false};
  Setting<int> BackgroundBrightnessR{this, "BackgroundBrightnessR", 0, Clamp<-255, 255>};
  Setting<int> BackgroundBrightnessG{this, "BackgroundBrightnessG", 0, Clamp<-255, 255>};
  Setting<int> BackgroundBrightnessB{this, "BackgroundBrightnessB", 0, Clamp<-255, 255>};
  Setting<bool> BackgroundGammaEnabled{this, "BackgroundGammaEnabled", false};
  Setting<double> BackgroundGammaR{this, "BackgroundGammaR", 1, ClampGamma};
  Setting<double> BackgroundGammaG{this, "BackgroundGammaG", 1, ClampGamma};
  Setting<double> BackgroundGammaB{this, "BackgroundGammaB", 1, ClampGamma};
  Setting<bool> BackgroundHold{this, "BackgroundHold", false};            // stands still while the text scrolls
  Setting<bool> BackgroundCentering{this, "BackgroundCentering", false};  // these need the one before them
  Setting<bool> BackgroundScaling{this, "BackgroundScaling", false};      // as large as the text area
  Setting<bool> BackgroundFixed{this, "BackgroundFixed", false};          // keeps its proportions
  Setting<bool> BackgroundNoBorder{this, "BackgroundNoBorder", false};    // covers all of the area
  Setting<bool> BackgroundHalfTone{this, "BackgroundHalfTone", false};
  Setting<bool> BackgroundGrayscaleEnabled{this, "BackgroundGrayscaleEnabled", false};
  Setting<int> BackgroundGrayscaleMode{this, "BackgroundGrayscaleMode", 1, Clamp<0, 2>};  // darkest, mean, brightest

  static double ClampGamma(double value) { return std::clamp(value, 0.25, 4.0); }
};

// What becomes of one channel, 0 for red, 1 for green, 2 for blue. Beyond 255 and below 0 it is cut off.
int Tone(const WallpaperOptions& options, int channel, int value);
// Brightness, gamma and grey.
void AdjustTones(QImage& picture, const WallpaperOptions& options);

// The file, which may not be there; a name without a folder is looked for beside the program, too.
std::string FindWallpaper(const std::string& name);
// Null when it can't be read. With `most` it is reduced to that size, in its proportions; `size` is the file's own.
QImage LoadWallpaper(const std::string& file, QSize most = {}, QSize* size = nullptr);

// Gives the editors their background picture, fit for each size of a text area, and follows its file.
class Wallpaper {
 public:
  explicit Wallpaper(Workbench& workbench);

 private:
  void Apply();
  void Forget();
  QPixmap Tile(QSize area);
  QPixmap Draw(QSize area) const;

  Workbench& workbench_;
  FileWatcher watcher_;
  std::unique_ptr<const WallpaperOptions> options_;
  std::string applied_;  // all of them, as a text
  QColor page_;
  std::string file_;
  QImage picture_;  // with its tones; null until an editor asks for it
  bool broken_ = false;
  std::list<std::pair<QSize, QPixmap>> tiles_;  // the last used first
};

}  // namespace vexlor
