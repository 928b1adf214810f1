/*
 * Turns boxes and arrows into a string of bytes and back, to carry them between instances. The
 * format has no field names: Writer and Reader only agree through the order of their calls, so
 * WriteBox and ReadBox, WriteGlyph and ReadGlyph, and the two stream functions must change
 * together. Boxes come before arrows, because an arrow names its ends by ID and these are looked
 * up on the sheet while reading. Reader raises on lengths that don't fit, and ReadObjectStream
 * then takes back what it had created.
 */
#include "diagram/transfer.h"

#include "diagram/sheets.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Upper limits for counts and for the bytes of one text, the latter 268435456. They stop a damaged
// number before it leads to a huge allocation.
constexpr int mostItems = 100000, mostText = 256 << 20;

// Numbers of four bytes, the lowest first, and texts behind their lengths.
class Writer {
 public:
  std::string bytes;

  void Number(std::int32_t value) {
    // Shifting an unsigned value keeps negative numbers well defined: 258 becomes the bytes 2, 1,
    // 0, 0, and -1 becomes four bytes of 255.
    for (int i = 0; i < 4; ++i) bytes += static_cast<char>(static_cast<std::uint32_t>(value) >> 8 * i);
  }
  void Flag(bool value) { bytes += static_cast<char>(value); }
  // Takes the bytes as they are, which suits pictures; Text converts with ToStored first.
  void Bytes(std::string_view text) {
    Number(static_cast<std::int32_t>(text.size()));
    bytes += text;
  }
  void Text(const std::string& text) { Bytes(ToStored(text)); }
};

class Reader {
 public:
  // Keeps only a view, so the bytes have to outlive the reader.
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  std::int32_t Number() {
    const std::string_view taken = Take(4);
    std::uint32_t value = 0;
    // Starts with the highest byte: 2, 1, 0, 0 gives 0, 0, 1 and then 1 * 256 + 2 = 258. The cast
    // to unsigned char keeps bytes above 127 from spreading their sign over the rest.
    for (int i = 3; i >= 0; --i) value = value << 8 | static_cast<unsigned char>(taken[i]);
    return static_cast<std::int32_t>(value);
  }
  int Count(int most = mostItems) {
    const int count = Number();
    // A negative count must not get through, as callers cast it to an unsigned size.
    if (count < 0 || count > most) Fail();
    return count;
  }
  bool Flag() { return Take(1)[0] != 0; }
  std::string Bytes() { return std::string(Take(static_cast<std::size_t>(Count(mostText)))); }
  std::string Text() { return FromStored(Bytes()); }

 private:
  std::string_view Take(std::size_t size) {
    // All reading passes through here, so a stream that ends too early raises instead of giving a
    // partial value.
    if (size > rest_.size()) Fail();
    const std::string_view taken = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return taken;
  }
  [[noreturn]] static void Fail() { throw Exception(FromUnicode(u"移送されたチャートオブジェクトが壊れています。")); }

  std::string_view rest_;
};

// What follows the format depends on it: nothing for None, an index for United, otherwise a path
// and then either the picture's bytes or the flag for an absolute path.
void WriteGlyph(Writer& out, const TChartGlyphImage& glyph) {
  out.Flag(glyph.Outline);
  out.Flag(glyph.ScalingMin);
  out.Flag(glyph.ScalingMag);
  out.Number(static_cast<int>(glyph.Format()));
  if (glyph.Format() == GlyphFormat::None) return;
  if (glyph.Format() == GlyphFormat::United) return out.Number(glyph.UnitedIndex());
  out.Text(glyph.GetPath());
  if (glyph.StoredPath().empty())
    out.Bytes(glyph.Bytes());
  else
    out.Flag(glyph.IsPathAbsolute());
}

void ReadGlyph(Reader& in, TChartObject& box) {
  TChartGlyphImage& glyph = box.Glyph();
  glyph.Outline = in.Flag();
  glyph.ScalingMin = in.Flag();
  glyph.ScalingMag = in.Flag();
  const auto format = static_cast<GlyphFormat>(in.Number());
  if (format == GlyphFormat::None) return;
  if (format == GlyphFormat::United) {
    glyph.SetUnited(in.Number());
  } else if (const std::string path = in.Text(); !path.empty()) {
    // A path that isn't empty means a linked picture, and only then does the flag follow; after an
    // empty path come the bytes of an embedded one.
    glyph.SetPathAbsolute(in.Flag());
    glyph.Link(format, path);
  } else if (std::string bytes = in.Bytes(); !bytes.empty()) {
    glyph.Embed(format, std::move(bytes));
  }
  box.SaveGlyph();
}

void WriteBox(Writer& out, const TChartObject& box, const std::string& projectFolder) {
  const std::string path = box.GetUnitJumpPath();
  out.Text(box.GetUuid());
  out.Number(static_cast<int>(box.GetType()));
  out.Flag(box.GetUnitJumpAbsolute());
  out.Text(path);
  // The path goes out twice, as the box has it and as found from the sender's project, because the
  // receiver may have another project folder or none.
  out.Text(box.GetUnitJumpAbsolute() ? path : FindFromProject(path, projectFolder));
  out.Text(box.GetMacroCode());
  out.Flag(box.GetTransparent());
  // ReadBox calls its setters in just this order.
  for (const int value : {box.GetVerticalAlignment(), box.GetHorizonAlignment(), box.GetEdge(), box.GetLeft(),
                          box.GetTop(), box.GetWidth(), box.GetHeight(), box.GetMargin()})
    out.Number(value);
  out.Text(box.GetCaption());
  for (const int value : {box.GetColor(), box.GetForeColor(), box.GetLayout(), box.GetSpacing()}) out.Number(value);
  out.Flag(box.HasOriginalFont());
  if (box.HasOriginalFont()) {
    const TFont font = box.GetFont();
    out.Text(font.Name);
    for (const int value : {font.Charset, int{font.Style}, font.Size}) out.Number(value);
  }
  WriteGlyph(out, box.Glyph());
}

void ReadBox(Reader& in, TChartObject& box, const std::string& projectFolder) {
  box.SetType(static_cast<ChartAction>(in.Number()));
  box.SetUnitJumpAbsolute(in.Flag());
  box.SetUnitJumpPath(in.Text());
  // The same file, as seen from here.
  if (const std::string found = in.Text(); projectFolder.empty()) {
    box.SetUnitJumpAbsolute(true);
    box.SetUnitJumpPath(found);
  } else if (!box.GetUnitJumpAbsolute() && !IsAbsolutePath(FindFromProject(box.GetUnitJumpPath(), projectFolder))) {
    box.SetUnitJumpPath(RelativeToProject(found, projectFolder));
  }
  box.SetMacroCode(in.Text());
  box.SetTransparent(in.Flag());
  box.SetVerticalAlignment(in.Number());
  box.SetHorizonAlignment(in.Number());
  box.SetEdge(in.Number());
  box.SetLeft(in.Number());
  box.SetTop(in.Number());
  box.SetWidth(in.Number());
  box.SetHeight(in.Number());
  box.SetMargin(in.Number());
  box.SetCaption(in.Text());
  box.SetColor(in.Number());
  box.SetForeColor(in.Number());
  box.SetLayout(in.Number());
  box.SetSpacing(in.Number());
  if (in.Flag()) {
    TFont font;
    font.Name = in.Text();
    font.Charset = in.Number();
    // Keeps the lowest four bits, the range that the default font's style has too: 17 becomes 1.
    font.Style = static_cast<TFontStyles>(in.Number() & 15);
    font.Size = in.Number();
    box.SetOriginalFont(font);
  }
  ReadGlyph(in, box);
}

}  // namespace

std::string WriteObjectStream(const std::vector<TChartObject*>& boxes, const std::vector<TChartConnection*>& arrows,
                              const std::string& projectFolder) {
  Writer out;
  out.Number(static_cast<int>(boxes.size()));
  // The lowest box is written first, so the reader creates the topmost last.
  for (auto box = boxes.rbegin(); box != boxes.rend(); ++box) WriteBox(out, **box, projectFolder);
  out.Number(static_cast<int>(arrows.size()));
  for (auto each = arrows.rbegin(); each != arrows.rend(); ++each) {
    const TChartConnection& arrow = **each;
    // A missing end is written as an empty ID, which keeps the number of fields the same for every
    // arrow.
    const auto idOf = [](const TChartObject* box) { return box ? box->GetUuid() : std::string(); };
    out.Text(arrow.GetUuid());
    out.Text(idOf(arrow.Source()));
    out.Text(idOf(arrow.Dest()));
    out.Number(arrow.GetShape());
    out.Number(arrow.GetLink());
    out.Flag(arrow.GetHidden());
    out.Number(arrow.GetColor());
    out.Number(static_cast<int>(arrow.Points().size()));
    for (const QPoint point : arrow.Points()) {
      out.Number(point.x());
      out.Number(point.y());
    }
  }
  // A member isn't moved by a plain return, so without std::move all the bytes would be copied.
  return std::move(out.bytes);
}

void ReadObjectStream(std::string_view bytes, TChartSheet& sheet, const std::string& projectFolder) {
  std::vector<TChartObject*> boxes;
  std::vector<TChartConnection*> arrows;
  // Covers every raise while reading, also in the middle of a box or an arrow. Arrows go before
  // the boxes they may join.
  auto undo = qScopeGuard([&] {
    for (TChartConnection* arrow : arrows) sheet.Connections().Remove(arrow);
    for (TChartObject* box : boxes) sheet.Objects().Remove(box);
  });
  Reader in(bytes);
  for (int i = in.Count(); i > 0; --i) {
    // The box enters the list before its fields are read, so that the guard also removes one that
    // is only half read.
    boxes.push_back(sheet.Objects().Create(in.Text()));
    ReadBox(in, *boxes.back(), projectFolder);
  }
  for (int i = in.Count(); i > 0; --i) {
    const std::string id = in.Text();
    // Each ID is read in a statement of its own, since the order in which arguments of one call
    // are evaluated isn't fixed. Boxes that were on the sheet before count as ends too.
    TChartObject* const source = sheet.Objects().Find(in.Text());
    TChartObject* const dest = sheet.Objects().Find(in.Text());
    arrows.push_back(sheet.Connections().Create(source, dest, id));
    TChartConnection& arrow = *arrows.back();
    arrow.SetShape(in.Number());
    arrow.SetLink(in.Number() == 1);
    arrow.SetHidden(in.Flag());
    arrow.SetColor(in.Number());
    std::vector<QPoint> points(static_cast<std::size_t>(in.Count()));
    for (QPoint& point : points) {
      point.setX(in.Number());
      point.setY(in.Number());
    }
    arrow.SetPoints(std::move(points));
    // An arrow without both boxes is dropped only now, because its record had to be read to the
    // end for the next one to start at the right byte.
    if (source && dest) continue;
    sheet.Connections().Remove(&arrow);
    arrows.pop_back();
  }
  undo.dismiss();
  // The old selection is cleared only after everything has been read, so a damaged stream leaves
  // it alone.
  sheet.ClearSelected();
  for (TChartObject* box : boxes) box->SetSelected(true);
  for (TChartConnection* arrow : arrows) arrow->SetSelected(true);
}

}  // namespace vexlor
