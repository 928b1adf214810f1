/*
 * Checks how the wallpaper behind the text is made from the settings: the tone curves by
 * themselves, then the finished tile as the main window's host hands it out. The window tests use
 * a picture of two colours on a green background, so that a single pixel tells whether it comes
 * from the left half, the right half or the border. Options are written to the settings first and
 * take effect when a tile is asked for through the fixture.
 */
#include "settings/wallpaper.h"

#include "main_window_fixture.h"

namespace vexlor {
namespace {

TEST(Tones, FollowTheirCurves) {
  // Brightness moves one end of the scale and keeps the other: with 51, black becomes 51, white
  // stays 255 and 128 becomes 51 + 128 * 204 / 255 = 153. Gamma is applied as the power 1 / gamma,
  // so 4 lifts 128 to 214 and 0.25 lowers it to 16. Fractions are cut off.
  struct {
    int brightness;
    double gamma;
    int dark, middle, bright;
  } const cases[] = {{0, 1, 0, 128, 255},   {255, 1, 255, 255, 255}, {-255, 1, 0, 0, 0},   {0, 4, 0, 214, 255},
                     {0, 0.25, 0, 16, 255}, {51, 1, 51, 153, 255},   {-51, 1, 0, 102, 204}};
  for (const auto& [brightness, gamma, dark, middle, bright] : cases) {
    TORVConfigFile settings;
    WallpaperOptions options(*settings.Top());
    options.BackgroundBrightnessEnabled = true;
    options.BackgroundGammaEnabled = true;
    options.BackgroundBrightnessG = brightness;
    options.BackgroundGammaG = gamma;
    EXPECT_EQ(Tone(options, 1, 0), dark) << brightness << " " << gamma;
    EXPECT_EQ(Tone(options, 1, 128), middle) << brightness << " " << gamma;
    EXPECT_EQ(Tone(options, 1, 255), bright) << brightness << " " << gamma;
    // Only the values for green were set, so another channel must stay as it is even with both
    // curves enabled.
    EXPECT_EQ(Tone(options, 0, 128), 128);
  }
}

class WallpaperTest : public MainWindowTest {
 protected:
  // Red on the left, blue on the right.
  WallpaperTest() {
    QImage picture(200, 100, QImage::Format_RGB32);
    picture.fill(Qt::red);
    // The painter is a temporary and is gone at the end of this statement, so the drawing is
    // complete before the picture is saved.
    QPainter(&picture).fillRect(100, 0, 100, 100, Qt::blue);
    picture.save(folder.filePath(u"wall.png"_s));
    colours.WriteString("BackgroundImage", FromUnicode(folder.filePath(u"wall.png"_s)));
    colours.WriteInteger("Color.Back", 0x00FF00);
  }
  // Applies the settings before it asks, so a test can write options and call this at once.
  QImage Tile(QSize area) {
    program.settings.ApplyEnvironment();
    return program.host.backgroundTile(area).toImage();
  }
  // Options are only switched on, so those of earlier calls in the same test stay in force.
  void Set(std::initializer_list<const char*> names) {
    for (const char* name : names) colours.WriteBool(name, true);
  }
  // Initialised before the constructor's body, which already writes through it.
  TORVConfigElement& colours = *program.settings.Environment().GetElement("Colors", true);
};

TEST_F(WallpaperTest, FitsTheTextArea) {
  EXPECT_EQ(Tile({300, 300}).size(), QSize(200, 100));
  Set({"BackgroundHold", "BackgroundCentering"});
  QImage tile = Tile({300, 300});
  EXPECT_EQ(tile.size(), QSize(300, 300));
  // Centred in 300 by 300, the picture starts at x = (300 - 200) / 2 = 50 and y = (300 - 100) / 2
  // = 100, and blue begins at x = 150.
  EXPECT_EQ(tile.pixelColor(49, 150), QColor(Qt::green));
  EXPECT_EQ(tile.pixelColor(50, 150), QColor(Qt::red));
  EXPECT_EQ(tile.pixelColor(150, 100), QColor(Qt::blue));
  EXPECT_EQ(tile.pixelColor(150, 99), QColor(Qt::green));
  Set({"BackgroundScaling", "BackgroundFixed"});
  tile = Tile({300, 300});
  // Scaled to the full width it is 300 by 150 and starts at y = 75. The row on the edge itself is
  // left out of the check.
  EXPECT_EQ(tile.pixelColor(0, 76), QColor(Qt::red));
  EXPECT_EQ(tile.pixelColor(0, 74), QColor(Qt::green));
  Set({"BackgroundNoBorder"});
  tile = Tile({300, 300});
  // Without a border the picture covers the area: 600 by 300, with 150 columns cut off on either
  // side, so the colours still meet at x = 150.
  EXPECT_EQ(tile.pixelColor(149, 0), QColor(Qt::red));
  EXPECT_EQ(tile.pixelColor(151, 299), QColor(Qt::blue));
}

TEST_F(WallpaperTest, GreyAloneChangesIt) {
  Set({"BackgroundGrayscaleEnabled"});
  // Grey is the plain mean of the channels, 255 / 3 = 85 for red, and not a weighted one.
  EXPECT_EQ(Tile({10, 10}).pixelColor(0, 0), QColor(85, 85, 85));
}

TEST_F(WallpaperTest, ABrokenPictureIsNone) {
  Write("wall.png", "no picture");
  EXPECT_TRUE(Tile({10, 10}).isNull());
  colours.WriteString("BackgroundImage", "nowhere.png");
  EXPECT_TRUE(Tile({10, 10}).isNull());
}

TEST_F(WallpaperTest, ComesWithItsFileAndOutlivesIt) {
  const QString file = folder.filePath(u"wall.png"_s), away = folder.filePath(u"away.png"_s);
  // Asks the host directly, as Tile would apply the settings again and hide whether the picture
  // came back by itself.
  const auto hasTile = [this] { return !program.host.backgroundTile({10, 10}).isNull(); };
  QFile::rename(file, away);
  EXPECT_TRUE(Tile({10, 10}).isNull());
  QFile::rename(away, file);
  for (QDeadlineTimer limit(5000); !hasTile() && !limit.hasExpired();) RunEvents();
  EXPECT_TRUE(hasTile());
  QFile::remove(file);
  // Leaves time for a notice of the removal to arrive; the picture already loaded must survive it.
  for (QDeadlineTimer limit(400); !limit.hasExpired();) RunEvents();
  EXPECT_TRUE(hasTile());
}

}  // namespace
}  // namespace vexlor
