#include "editor/cell_text.h"

#include "editor/fountain_color.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr TFontStyles kGlyphStyles = fsBold | fsItalic;

// At even sizes a letter, half as wide as a Japanese character, is whole pixels wide, and so fills its cell.
QFont StyledFont(const CellText::Fonts& fonts, TFontStyles style, bool kanji = false) {
  TFont styled = fonts.single;
  if (kanji) styled.Name = fonts.kanjiName;
  const int morePixels = kanji ? fonts.kanjiSizeMargin : 0;
  styled.Style = style & kGlyphStyles;  // lines under and through text are drawn here
  QFont result = ToQFont(styled, !fonts.natural);
  result.setStyleStrategy(QFont::PreferDefault);  // cells part characters; joiners between them stay invisible
  const qreal dots = fonts.dotsPerInch ? fonts.dotsPerInch : QGuiApplication::primaryScreen()->logicalDotsPerInchY();
  const qreal pixels = result.pointSizeF() * dots / 72;
  result.setPixelSize(std::max(2, 2 * qRound(pixels / 2) + morePixels));
  return result;
}

}  // namespace

TextLook TokenLook(const TFountainColor* colour, const TextLook& plain, TColor page) {
  if (!colour) return plain;
  TextLook look{.Color = colour->Color == clNone ? plain.Color : colour->Color.Get(),
                .BkColor = colour->BkColor,
                .Style = colour->Style};
  if (colour->Outline) {
    look.Outline = look.BkColor == clNone ? page : look.BkColor;
    look.BkColor = clNone;
  }
  return look;
}

void CellText::SetFonts(const Fonts& fonts) {
  if (fonts == fonts_ && colWidth_ > 0) return;
  fonts_ = fonts;
  for (auto& pages : pages_)
    for (auto& page : pages) page.reset();
  for (auto& glyphs : longGlyphs_) glyphs.clear();
  rawFonts_.clear();
  thin_.clear();
  mainFonts_.fill(-1);

  baseFont_ = StyledFont(fonts, fonts.single.Style);
  const QFontMetricsF metrics(baseFont_);
  colWidth_ = std::max(1, qRound(metrics.horizontalAdvance(u'0'))) + fonts.characterMargin;
  ascent_ = qCeil(metrics.ascent());
  int descent = qCeil(metrics.descent());
  if (!fonts.kanjiName.empty()) {
    // Fonts of double-byte characters often claim far more height than their characters need.
    const QRectF drawn = QFontMetricsF(StyledFont(fonts, fonts.single.Style, true)).tightBoundingRect(u"鬱"_s);
    ascent_ = std::max(ascent_, qCeil(-drawn.top()));
    descent = std::max(descent, qCeil(drawn.bottom()));
  }
  charHeight_ = ascent_ + descent + std::max(0, qRound(metrics.leading()));
}

int CellText::FontNumber(const QRawFont& font) {
  const auto place = std::find(rawFonts_.begin(), rawFonts_.end(), font);
  const int number = static_cast<int>(place - rawFonts_.begin());
  if (place != rawFonts_.end()) return number;
  rawFonts_.push_back(font);
  // The toolkit thickens smaller ones itself.
  const bool large = font.weight() >= QFont::DemiBold && font.pixelSize() > 64;
  const QByteArray table = large ? font.fontTable("OS/2") : QByteArray();
  thin_.push_back(table.size() > 6 && qFromBigEndian<quint16>(table.constData() + 4) < QFont::DemiBold);
  return number;
}

CellText::Glyph CellText::FindGlyph(std::string_view character, int style) {
  Glyph glyph;
  const unsigned char first = character[0];
  const bool kanji = !fonts_.kanjiName.empty() && (character.size() > 1 || IsKanaByte(first));
  QString text = first < 0x20 || first == 0x7F ? u"\u00B7"_s : ToUnicode(character);
  QFont font = StyledFont(fonts_, style, kanji);
  if (fonts_.stretch != 100) font.setStretch(fonts_.stretch);
  if (fonts_.natural) glyph.width = static_cast<float>(QFontMetricsF(font).horizontalAdvance(text));
  if (text.isEmpty() || text[0].isSpace()) {
    glyph.font = kBlank;
    return glyph;
  }

  int& mainFont = mainFonts_[style + (kanji ? 4 : 0)];
  if (mainFont < 0) mainFont = FontNumber(QRawFont::fromFont(font));
  glyph.font = static_cast<std::int16_t>(mainFont);
  quint32 indexes[4] = {};
  int count = 4;
  if (text.size() > 1 || !rawFonts_[glyph.font].glyphIndexesForChars(text.data(), text.size(), indexes, &count) ||
      indexes[0] == 0) {
    // Another font has it, perhaps: the layout knows which.
    QTextLayout layout(text, font);
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
    for (const QGlyphRun& run : layout.glyphRuns()) {
      if (run.glyphIndexes().isEmpty()) continue;
      QRawFont raw = run.rawFont();
      indexes[0] = run.glyphIndexes().first();
      // A foreign character keeps to its cells.
      const qreal room = colWidth_ * static_cast<int>(character.size());
      const qreal width = raw.advancesForGlyphIndexes({indexes[0]}).value(0).x();
      if (!fonts_.natural && width > room * 1.1) raw.setPixelSize(raw.pixelSize() * room / width);
      glyph.font = static_cast<std::int16_t>(FontNumber(raw));
      break;
    }
  }
  glyph.index = indexes[0];
  if (kanji) {
    glyph.x = fonts_.kanjiOffset.x();
    glyph.y = fonts_.kanjiOffset.y();
  }
  if (!fonts_.natural && text[0].category() == QChar::Punctuation_InitialQuote) {
    // Where the font has a narrow one, it would stand away from the word that it opens.
    const qreal room = colWidth_ * static_cast<int>(character.size());
    const qreal width = rawFonts_[glyph.font].advancesForGlyphIndexes({glyph.index}).value(0).x();
    if (width < room * 0.75) glyph.x += static_cast<float>(room - width);
  }
  return glyph;
}

const CellText::Glyph& CellText::GlyphOf(std::string_view character, int style) {
  Glyph* glyph;
  if (character.size() > 2) {
    glyph = &longGlyphs_[style][std::string(character)];
  } else {
    std::unique_ptr<Page>& page = pages_[style][character.size() > 1 ? static_cast<unsigned char>(character[0]) : 0];
    if (!page) page = std::make_unique<Page>();
    glyph = &(*page)[static_cast<unsigned char>(character.back())];
  }
  if (glyph->font == kUnknown) *glyph = FindGlyph(character, style);
  return *glyph;
}

CellText::Batch& CellText::BatchOf(std::vector<Batch>& batches, int font, TColor color) {
  const auto fits = [=](const Batch& batch) { return batch.font == font && batch.color == color; };
  // What is written to a file is read again in the order in which it was drawn.
  const bool inOrder = fonts_.dotsPerInch > 0;
  const auto first = inOrder && !batches.empty() ? batches.end() - 1 : batches.begin();
  const auto place = std::find_if(first, batches.end(), fits);
  return place != batches.end() ? *place : batches.emplace_back(Batch{font, color, {}, {}});
}

int CellText::Width(std::string_view text, TFontStyles style) {
  if (!fonts_.natural) return static_cast<int>(text.size()) * colWidth_;
  int width = 0;
  for (std::size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    width += qRound(GlyphOf(text.substr(at, length), style & kGlyphStyles).width);
  }
  return width;
}

void CellText::Add(std::string_view text, int x, int y, const TextLook& look, int left, int right) {
  const int begin = std::max(x, left), end = std::min(x + Width(text, look.Style), right);
  if (begin >= end) return;
  const int style = look.Style & kGlyphStyles;
  const qreal baseline = y + ascent_;

  Batch* batch = nullptr;
  for (std::size_t at = 0; at < text.size() && x < right;) {
    const std::size_t length = CharacterLength(text, at);
    const int next = x + Width(text.substr(at, length), style);
    if (next > left && text[at] != ' ') {
      const Glyph& glyph = GlyphOf(text.substr(at, length), style);
      if (glyph.font != kBlank) {
        if (!batch || batch->font != glyph.font) batch = &BatchOf(batches_, glyph.font, look.Color);
        batch->glyphs.push_back(glyph.index);
        batch->positions.emplace_back(x + glyph.x, baseline + glyph.y);
        if (look.Outline != clNone && fonts_.outline > 0) {
          Batch& outline = BatchOf(outlines_, glyph.font, look.Outline);
          outline.glyphs.push_back(glyph.index);
          outline.positions.push_back(batch->positions.back());
        }
      }
    }
    at += length;
    x = next;
  }
  if (look.Style & fsUnderline) lines_.push_back({begin, end, y + charHeight_ - 1, look.Color, true});
  if (look.Style & fsStrikeOut) lines_.push_back({begin, end, y + ascent_ * 2 / 3, look.Color, false});
}

void CellText::Stroke(QPainter& canvas, const Batch& batch, qreal width) const {
  QPainterPath letters;
  for (std::size_t i = 0; i < batch.glyphs.size(); ++i)
    letters.addPath(rawFonts_[batch.font].pathForGlyph(batch.glyphs[i]).translated(batch.positions[i]));
  canvas.strokePath(letters, QPen(ToQColor(batch.color), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
}

void CellText::Draw(QPainter& canvas) {
  // A file's letters are thickened by its reader.
  const bool thicken = fonts_.dotsPerInch > 0 && canvas.paintEngine()->type() != QPaintEngine::Pdf;
  QGlyphRun run;
  auto drawAll = [&](std::vector<Batch>& batches, QPointF offset) {
    for (const Batch& batch : batches) {
      if (batch.glyphs.empty()) continue;
      run.setRawFont(rawFonts_[batch.font]);
      run.setRawData(batch.glyphs.data(), batch.positions.data(), static_cast<int>(batch.glyphs.size()));
      canvas.setPen(ToQColor(batch.color));
      canvas.drawGlyphRun(offset, run);
      if (thicken && thin_[batch.font]) Stroke(canvas, batch, rawFonts_[batch.font].pixelSize() / 24);
    }
  };
  if (fonts_.outline > 1) {
    // As wide as on paper, copies of the letters would leave gaps, and be found as text.
    for (const Batch& batch : outlines_) Stroke(canvas, batch, 2 * fonts_.outline);
  } else if (!outlines_.empty()) {
    for (QPointF offset : {QPointF(-1, -1), QPointF(-1, 1), QPointF(1, -1), QPointF(1, 1)}) drawAll(outlines_, offset);
  }
  outlines_.clear();
  drawAll(batches_, {});
  const int dot = std::max(1, fonts_.dotsPerInch / 96);
  for (const Line& line : lines_) {
    const int y = line.y + 1 - dot;
    if (line.dotted) {
      for (int x = line.x1; x < line.x2; x += 2 * dot) canvas.fillRect(x, y, dot, dot, ToQColor(line.color));
    } else {
      canvas.fillRect(line.x1, y, line.x2 - line.x1, dot, ToQColor(line.color));
    }
  }
  lines_.clear();
  // The batches stay, with their memory, for the next time; colours that went out of use don't pile up.
  if (batches_.size() > 64 || fonts_.dotsPerInch > 0) batches_.clear();
  for (Batch& batch : batches_) {
    batch.glyphs.clear();
    batch.positions.clear();
  }
}

}  // namespace vexlor
