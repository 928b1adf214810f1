#pragma once

#include <QImage>
#include <QPixmap>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/known_by_number.h"

namespace vexlor {

class TORVConfigElement;

// What kind of file a picture comes from. A shared one stands in the diagram's list and is known by its number.
enum class GlyphFormat : std::uint8_t { None, United, Bitmap, Gif, Jpeg, Png };
GlyphFormat GlyphFormatOf(std::string_view path);
// For dialogs that open them.
std::string PictureFilter();
// The bytes of such a file. Raises when it can't be read, or is unreasonably large.
std::string ReadPicture(const std::string& path);

// A picture that can be drawn.
class ChartGraphic {
 public:
  ChartGraphic() = default;
  // Raises when the bytes are no such file, or an unreasonably large one.
  ChartGraphic(GlyphFormat format, std::string_view bytes);

  bool IsNull() const { return image_.isNull(); }
  QSize Size() const { return image_.size(); }
  // Of a pixel of a bitmap; 0 for files of other kinds.
  int Bits() const { return bits_; }
  // With `outline` the colour of a bitmap's lower left corner is left out.
  void Draw(QPainter& painter, const QRect& place, bool outline) const;

 private:
  QImage image_;
  std::shared_ptr<void> room_;  // its share of what all pictures may take
  int bits_ = 0;
  mutable QPixmap whole_, outline_;
};

// One of the pictures that all boxes can use.
struct TChartUnitedGlyph {
  std::string Path;
  GlyphFormat Format = GlyphFormat::None;
  ChartGraphic Graphic;
};

// The shared pictures. One that can't be read keeps its place, since boxes know them by their numbers.
class TChartUnitedGlyphs {
 public:
  int Count() const { return static_cast<int>(glyphs_.size()); }
  const TChartUnitedGlyph* Get(int index) const {
    return index >= 0 && index < Count() ? &glyphs_[static_cast<std::size_t>(index)] : nullptr;
  }
  void Add(const std::string& path);
  void Delete(int index) { glyphs_.erase(glyphs_.begin() + index); }
  void Move(int from, int to);
  void Clear() { glyphs_.clear(); }
  void LoadFromConfig(const TORVConfigElement& options);
  void SaveToConfig(TORVConfigElement& options) const;

  // The folder of the open project with its final "/"; empty without one.
  std::function<std::string()> ProjectFolder = [] { return std::string(); };
  // A picture could not be read.
  std::function<void(const std::string& message)> OnError;

 private:
  std::vector<TChartUnitedGlyph> glyphs_;
};

// The picture of a box: a shared one, a file that it names, or the bytes of a file.
class TChartGlyphImage : public KnownByNumber {
 public:
  explicit TChartGlyphImage(const TChartUnitedGlyphs& shared) : shared_(shared) {}
  TChartGlyphImage(const TChartGlyphImage& other) : shared_(other.shared_) { Assign(other); }
  void Assign(const TChartGlyphImage& other);

  GlyphFormat Format() const { return format_; }
  const ChartGraphic& GetGraphic() const;
  int UnitedIndex() const { return unitedIndex_; }
  const std::string& StoredPath() const { return path_; }
  bool IsPathAbsolute() const { return absolute_; }
  const std::string& Bytes() const { return bytes_; }
  // As the file can be opened.
  std::string GetPath() const;

  bool Outline = true;
  bool ScalingMin = false;  // may be drawn smaller to fit into the box
  bool ScalingMag = false;  // and larger

  void Clear();
  void SetUnited(int index);
  void SetPathAbsolute(bool absolute);
  // Both raise, and leave no picture then.
  void LoadFromStream(GlyphFormat format, std::string bytes);
  void LoadFromFile(GlyphFormat format, const std::string& path);
  // The same for a file that may be missing or damaged here: the box keeps it, but shows no picture.
  void Link(GlyphFormat format, const std::string& path);
  void Embed(GlyphFormat format, std::string bytes);

  // To be called by whoever has changed the picture of a box.
  void Changed() const {
    if (OnChange) OnChange();
  }
  std::function<void()> OnChange;

  void LoadFromConfig(const TORVConfigElement& box);
  // The same file, when its stored path has changed.
  void ReadPath(const TORVConfigElement& box);
  void SaveToConfig(TORVConfigElement& box) const;

 private:
  void SetPath(const std::string& path);
  void TryToLoad(const std::function<ChartGraphic()>& load);

  const TChartUnitedGlyphs& shared_;
  GlyphFormat format_ = GlyphFormat::None;
  ChartGraphic graphic_;
  std::string bytes_, path_;
  bool absolute_ = false;
  int unitedIndex_ = -1;
};

// A file of the project as it is stored, and as it can be opened: relative to the project's folder where it can be.
std::string RelativeToProject(const std::string& path, const std::string& projectFolder);
std::string FindFromProject(const std::string& stored, const std::string& projectFolder);

}  // namespace vexlor
