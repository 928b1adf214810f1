/*
 * Turns picture files into drawable images, keeps the list of pictures that boxes share, and holds
 * the picture of one box as a shared index, a file path or raw bytes. Bytes pass through
 * ReadPicture, which limits the file size, into ChartGraphic, which checks the pixel count before
 * decoding and raises on failure. The shared list and the Link and Embed methods of a box catch
 * that exception, report it through OnError and keep the path or bytes for saving. Decoded
 * pictures count towards one total of pixels, which falls when the last copy goes.
 */
#include "diagram/pictures.h"

#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr std::int64_t mostBytes = 64 << 20, mostPixels = 64 << 20;
// A small file can hold a very large picture, and a project can name any number of them.
constexpr std::int64_t mostPixelsOfAll = 256 << 20;
// Pixels of the decoded pictures now alive. The ChartGraphic constructor adds to it, and the
// deleter of room_ subtracts the same number.
std::int64_t pixelsOfAll = 0;

}  // namespace

std::string ReadPicture(const std::string& path) {
  if (GetFileSize64(path) > mostBytes)
    throw Exception(FromUnicode(u"画像ファイル『") + path + FromUnicode(u"』は大きすぎます。"));
  return ReadWholeFile(path);
}

GlyphFormat GlyphFormatOf(std::string_view path) {
  const std::string extension = ExtractFileExt(path);
  if (SameText(extension, ".bmp")) return GlyphFormat::Bitmap;
  if (SameText(extension, ".gif")) return GlyphFormat::Gif;
  return SameText(extension, ".png") ? GlyphFormat::Png : GlyphFormat::Jpeg;
}

std::string PictureFilter() {
  return FromUnicode(
      u"すべての形式 (*.bmp;*.gif;*.jpg;*.jpeg;*.png)|*.jpg;*.jpeg;*.gif;*.bmp;*.png|ビットマップ (*.bmp)|*.bmp|"
      u"CompuServeGIF (*.gif)|*.gif|JPEG (*.jpg;*.jpeg)|*.jpg;*.jpeg|PNG (*.png)|*.png");
}

ChartGraphic::ChartGraphic(GlyphFormat format, std::string_view bytes) {
  constexpr const char* names[] = {"", "", "bmp", "gif", "jpeg", "png"};
  QByteArray data = QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size()));
  QBuffer file(&data);
  // The range check protects the index into names, as LoadFromConfig casts a stored number to
  // GlyphFormat unchecked.
  if (format >= GlyphFormat::Bitmap && format <= GlyphFormat::Png && file.open(QBuffer::ReadOnly)) {
    QImageReader reader(&file, names[static_cast<int>(format)]);
    const QSize size = reader.size();
    const std::int64_t pixels = std::int64_t{size.width()} * size.height();
    // A picture over its own limit isn't decoded and ends in the format error below; this message
    // is for one that is acceptable by itself. Four pictures of 8192 x 8192 fill the total of
    // 268435456, and one more pixel raises.
    if (pixels <= mostPixels && pixelsOfAll + pixels > mostPixelsOfAll)
      throw Exception(FromUnicode(u"画像が多すぎるため、表示できません。"));
    if (pixels <= mostPixels) image_ = reader.read();
    // Counted after decoding has succeeded, so failures take nothing from the total. A shared_ptr
    // given a deleter runs it even for a null pointer, once, when the last copy goes.
    if (!image_.isNull()) {
      pixelsOfAll += pixels;
      room_ = std::shared_ptr<void>(nullptr, [pixels](void*) { pixelsOfAll -= pixels; });
    }
  }
  if (image_.isNull()) throw Exception(FromUnicode(u"フォーマット指定エラー"));
  // The length checks keep short data from being read past its end. A 3 in the lowest three bits
  // of the GIF byte gives 4, and a 4 gives 8. JPEG and PNG keep 0, which makes Draw ignore
  // `outline` for them.
  if (format == GlyphFormat::Bitmap && bytes.size() > 28) bits_ = static_cast<unsigned char>(bytes[28]);
  // Its colours are counted in the lowest bits behind the sizes.
  if (format == GlyphFormat::Gif && bytes.size() > 10) bits_ = (bytes[10] & 7) < 4 ? 4 : 8;
}

void ChartGraphic::Draw(QPainter& painter, const QRect& place, bool outline) const {
  QPixmap& drawn = outline && bits_ != 0 ? outline_ : whole_;
  if (drawn.isNull()) {
    QImage image = image_;
    if (&drawn == &outline_ && !image.hasAlphaChannel()) {
      // ARGB32 makes each pixel one QRgb, which the cast of the scan line relies on. The work is
      // done on a copy, so image_ keeps its colours. Every pixel equal to the corner turns
      // transparent, also inside the picture.
      image = image.convertToFormat(QImage::Format_ARGB32);
      const QRgb left = image.pixel(0, image.height() - 1);
      for (int y = 0; y < image.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        std::replace(row, row + image.width(), left, qRgba(0, 0, 0, 0));
      }
    }
    drawn = QPixmap::fromImage(std::move(image));
  }
  painter.save();
  painter.setRenderHint(QPainter::SmoothPixmapTransform, place.size() != Size());
  painter.drawPixmap(place, drawn);
  painter.restore();
}

// Shared pictures

void TChartUnitedGlyphs::Add(const std::string& path) {
  // The entry is made before loading, and stays with its path, format None and an empty graphic
  // when that fails.
  TChartUnitedGlyph& glyph = glyphs_.emplace_back();
  glyph.Path = path;
  try {
    const GlyphFormat format = GlyphFormatOf(path);
    glyph.Graphic = ChartGraphic(format, ReadPicture(path));
    glyph.Format = format;
  } catch (const Exception& error) {
    if (OnError)
      OnError(FromUnicode(u"画像ファイル『") + path + FromUnicode(u"』読み込み中にエラーが発生しました。\n") +
              error.Message());
  }
}

void TChartUnitedGlyphs::Move(int from, int to) {
  const auto first = glyphs_.begin();
  // Both indices have to be valid. Moving 0 to 2 turns A B C into B C A, and 2 to 0 gives C A B;
  // equal indices change nothing.
  if (from < to)
    std::rotate(first + from, first + from + 1, first + to + 1);
  else
    std::rotate(first + to, first + from, first + from + 1);
}

void TChartUnitedGlyphs::LoadFromConfig(const TORVConfigElement& options) {
  const std::vector<std::string> paths = SplitLines(options.ReadString("UnitedGlyphs", ""));
  // With the same paths in the same order nothing is decoded again, even when a file has changed
  // on disk.
  if (std::ranges::equal(paths, glyphs_, {}, {}, &TChartUnitedGlyph::Path)) return;
  Clear();
  for (const std::string& path : paths) Add(path);
}

void TChartUnitedGlyphs::SaveToConfig(TORVConfigElement& options) const {
  std::string paths;
  for (const TChartUnitedGlyph& glyph : glyphs_) paths += glyph.Path + "\r\n";
  if (options.ReadString("UnitedGlyphs", "") != paths) options.WriteString("UnitedGlyphs", paths);
}

// Paths

std::string RelativeToProject(const std::string& path, const std::string& projectFolder) {
  if (!IsAbsolutePath(path) || projectFolder.empty()) return path;
  const std::string relative = MakeRelativePath(path, ExcludeTrailingSlash(projectFolder));
  return IsAbsolutePath(relative) ? relative : ToStoredPath(relative);
}

std::string FindFromProject(const std::string& stored, const std::string& projectFolder) {
  const std::string path = FromProjectPath(stored);
  if (path.empty() || projectFolder.empty() || IsAbsolutePath(path)) return path;
  // The folder needs its final slash, as the two are simply joined.
  const std::string full = ExpandFileName(projectFolder + path);
  return FileExists(full) ? full : path;
}

// The picture of a box

void TChartGlyphImage::Assign(const TChartGlyphImage& other) {
  format_ = other.format_;
  graphic_ = other.graphic_;
  bytes_ = other.bytes_;
  path_ = other.path_;
  absolute_ = other.absolute_;
  unitedIndex_ = other.unitedIndex_;
  Outline = other.Outline;
  ScalingMin = other.ScalingMin;
  ScalingMag = other.ScalingMag;
}

// A shared picture is looked up at each call, and the reference points into the list, so don't
// keep it across a change there. A number out of range yields an empty picture.
const ChartGraphic& TChartGlyphImage::GetGraphic() const {
  if (format_ != GlyphFormat::United) return graphic_;
  static const ChartGraphic none;
  const TChartUnitedGlyph* glyph = shared_.Get(unitedIndex_);
  return glyph ? glyph->Graphic : none;
}

std::string TChartGlyphImage::GetPath() const {
  return absolute_ ? FromProjectPath(path_) : FindFromProject(path_, shared_.ProjectFolder());
}

// absolute_, unitedIndex_ and the drawing flags survive. Link and LoadFromFile need absolute_ in
// SetPath after the clearing.
void TChartGlyphImage::Clear() {
  format_ = GlyphFormat::None;
  graphic_ = {};
  bytes_.clear();
  path_.clear();
}

void TChartGlyphImage::SetUnited(int index) {
  Clear();
  format_ = GlyphFormat::United;
  unitedIndex_ = index;
}

void TChartGlyphImage::SetPath(const std::string& path) {
  path_ = absolute_ ? path : RelativeToProject(path, shared_.ProjectFolder());
}

void TChartGlyphImage::SetPathAbsolute(bool absolute) {
  // Resolved under the old mode first; after the switch a relative path would be taken for an
  // absolute one.
  const std::string path = GetPath();
  absolute_ = absolute;
  SetPath(path);
}

void TChartGlyphImage::LoadFromStream(GlyphFormat format, std::string bytes) {
  // The format is set after decoding, so that an exception leaves the box with None. The bytes are
  // moved last because decoding reads them.
  Clear();
  graphic_ = ChartGraphic(format, bytes);
  format_ = format;
  bytes_ = std::move(bytes);
}

void TChartGlyphImage::LoadFromFile(GlyphFormat format, const std::string& path) {
  LoadFromStream(format, ReadPicture(path));
  bytes_.clear();
  SetPath(path);
}

void TChartGlyphImage::TryToLoad(const std::function<ChartGraphic()>& load) {
  try {
    graphic_ = load();
  } catch (const Exception& error) {
    if (shared_.OnError) shared_.OnError((path_.empty() ? "" : path_ + "\n") + error.Message());
  }
}

void TChartGlyphImage::Link(GlyphFormat format, const std::string& path) {
  // Format and path are set before loading, unlike in LoadFromFile, so a missing file stays
  // linked.
  Clear();
  format_ = format;
  SetPath(path);
  TryToLoad([this] { return ChartGraphic(format_, ReadPicture(GetPath())); });
}

void TChartGlyphImage::Embed(GlyphFormat format, std::string bytes) {
  Clear();
  format_ = format;
  bytes_ = std::move(bytes);
  TryToLoad([this] { return ChartGraphic(format_, bytes_); });
}

void TChartGlyphImage::LoadFromConfig(const TORVConfigElement& box) {
  Clear();
  const auto format = static_cast<GlyphFormat>(box.ReadInteger("GlyphFormat", 0));
  if (format == GlyphFormat::None) return;
  const std::string mode = box.ReadString("GlyphMode", "");
  if (mode == "United") {
    SetUnited(box.ReadInteger("GlyphImage", -1));
  } else if (mode == "Absolute" || mode == "Relative") {
    absolute_ = mode == "Absolute";
    Link(format, box.ReadString("GlyphImage", ""));
  } else if (const TORVConfigValue* bytes = box.GetValueByName("GlyphImage");
             mode == "Binary" && bytes &&
             (bytes->Type() == ConfigType::Binary || bytes->Type() == ConfigType::String)) {
    Embed(format, box.ReadBase64("GlyphImage"));
  }
  Outline = box.ReadBool("GlyphOutline", true);
  ScalingMin = box.ReadBool("GlyphScalingMin", false);
  ScalingMag = box.ReadBool("GlyphScalingMag", false);
}

void TChartGlyphImage::ReadPath(const TORVConfigElement& box) {
  // Boxes with shared or embedded pictures have no path and are skipped. The picture already
  // loaded stays.
  if (!path_.empty()) SetPath(box.ReadString("GlyphImage", ""));
}

void TChartGlyphImage::SaveToConfig(TORVConfigElement& box) const {
  if (format_ == GlyphFormat::None) {
    for (const char* name :
         {"GlyphFormat", "GlyphMode", "GlyphImage", "GlyphOutline", "GlyphScalingMin", "GlyphScalingMag"})
      box.RemoveValue(name);
    return;
  }
  box.WriteInteger("GlyphFormat", static_cast<int>(format_));
  if (format_ == GlyphFormat::United) {
    box.WriteString("GlyphMode", "United");
    box.WriteInteger("GlyphImage", unitedIndex_);
  } else if (!path_.empty()) {
    box.WriteString("GlyphMode", absolute_ ? "Absolute" : "Relative");
    box.WriteString("GlyphImage", path_);
  } else {
    box.WriteString("GlyphMode", "Binary");
    box.WriteBase64("GlyphImage", bytes_);
  }
  box.WriteBool("GlyphOutline", Outline);
  box.WriteBool("GlyphScalingMin", ScalingMin);
  box.WriteBool("GlyphScalingMag", ScalingMag);
}

}  // namespace vexlor
