#pragma once

#include <QPointF>
#include <QRawFont>
#include <QRect>
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/fonts.h"

class QPainter;

namespace vexlor {

class TFountainColor;

// How a piece of text is drawn. clNone as background or outline draws none.
struct TextLook {
  TColor Color = clBlack;
  TColor BkColor = clNone;
  TColor Outline = clNone;
  TFontStyles Style = 0;

  bool operator==(const TextLook&) const = default;
};

// The look of a token that its fountain gives this colour, or none, in a text that looks like this.
TextLook TokenLook(const TFountainColor* colour, const TextLook& plain, TColor page);

// Draws text on a grid of cells: one for each byte, whatever the font. The picture of each character is looked up
// once; text is collected first and then drawn with few calls, one for each colour and font.
class CellText {
 public:
  struct Fonts {
    TFont single;
    std::string kanjiName = {};  // of double-byte characters and half-width kana; empty when it is the same
    QPoint kanjiOffset = {};     // in pixels, as the next one
    int kanjiSizeMargin = 0;
    int characterMargin = 0;  // added to the width of each cell
    // On paper: the dots of an inch, 0 for those of the screen, and how far outlines reach.
    int dotsPerInch = 0;
    int outline = 1;
    int stretch = 100;     // how wide characters are drawn within their cells, in hundredths
    bool natural = false;  // no cells: each character is as wide as its font has it

    bool operator==(const Fonts&) const = default;
  };
  void SetFonts(const Fonts& fonts);

  int ColWidth() const { return colWidth_; }
  int CharHeight() const { return charHeight_; }
  // The font for a piece of text that stands alone, such as what an input method is composing.
  const QFont& BaseFont() const { return baseFont_; }

  bool IsNatural() const { return fonts_.natural; }
  int Width(std::string_view text, TFontStyles style);
  // Adds the characters of the text, whose first one stands at x, that reach into left .. right.
  void Add(std::string_view text, int x, int y, const TextLook& look, int left, int right);
  // Draws what was added, and forgets it.
  void Draw(QPainter& canvas);

 private:
  struct Glyph {
    std::int16_t font = kUnknown;
    std::uint32_t index = 0;
    float x = 0;      // from the left of the cell
    float y = 0;      // from the baseline
    float width = 0;  // where there are no cells
  };
  static constexpr std::int16_t kUnknown = -1;
  static constexpr std::int16_t kBlank = -2;
  using Page = std::array<Glyph, 256>;

  struct Batch {
    int font;
    TColor color;
    std::vector<quint32> glyphs;
    std::vector<QPointF> positions;
  };
  struct Line {
    int x1, x2, y;
    TColor color;
    bool dotted;
  };

  const Glyph& GlyphOf(std::string_view character, int style);
  Glyph FindGlyph(std::string_view character, int style);
  int FontNumber(const QRawFont& font);
  void Stroke(QPainter& canvas, const Batch& batch, qreal width) const;
  Batch& BatchOf(std::vector<Batch>& batches, int font, TColor color);

  Fonts fonts_;
  QFont baseFont_;
  int colWidth_ = 0;  // until there are fonts
  int charHeight_ = 1;
  int ascent_ = 1;

  // By style (bit 0 bold, bit 1 italic) and first byte, 0 for single bytes.
  std::array<std::array<std::unique_ptr<Page>, 256>, 4> pages_;
  std::array<std::unordered_map<std::string, Glyph>, 4> longGlyphs_;  // of characters of more than two bytes
  std::vector<QRawFont> rawFonts_;
  std::vector<bool> thin_;  // of these, large bold ones whose letters are those of the regular font
  // By style, the later half for double-byte characters; -1 for one that nothing has needed yet.
  std::array<int, 8> mainFonts_{};

  std::vector<Batch> outlines_;
  std::vector<Batch> batches_;
  std::vector<Line> lines_;
};

}  // namespace vexlor
