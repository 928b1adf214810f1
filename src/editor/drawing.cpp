// Painting: everything on the screen is drawn here from the editor's present state.

#include "editor/editor.h"
#include "editor/editor_fountain.h"
#include "editor/margins.h"
#include "editor/screen_strings.h"
#include "editor/settings_objects.h"
#include "editor/view_info.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// As a column it means a selection that goes on behind the row's end. CutRow tests for it and
// takes the area's right edge instead of turning it into pixels. PaintPreedit uses it as a limit
// in pixels.
constexpr int kPastRight = 1 << 20;

// The usual magenta of marks can't be read on a dark background.
TColor MarkColor(const TEditorMark& mark, TColor text, TColor background) {
  if (mark.Color == clNone) return text;
  const QColor color = ToQColor(mark.Color);
  // Only a dark mark on a dark background is changed, to 1.6 times its brightness; every other
  // pair keeps the mark's own colour.
  return ToQColor(background).lightness() < 128 && color.lightness() < 128 ? FromQColor(color.lighter(160))
                                                                           : mark.Color;
}

}  // namespace

// A row on its way to the screen. Its text is the row's own where it holds no tab, else `expanded`.
struct TEditor::PaintedRow {
  // A stretch of the row in pixels, `right` excluded, that is wholly selected or wholly not.
  struct Piece {
    int left, right;
    bool selected;
  };
  int index = 0;
  int y = 0;
  int length = 0;  // columns
  int shown = 0;   // columns up to the last one that can be shown
  // May point into `expanded` of the same object, so a row must not be copied or moved once this
  // is set. PaintText makes its vector in full size and fills the rows in place for that reason.
  std::string_view text;
  std::string expanded;
  // Three are enough: before, inside and behind the selection.
  Piece pieces[3];
  int pieceCount = 0;
};

void TEditor::paintEvent(QPaintEvent* event) {
  Guard([&] {
    QPainter canvas(viewport());
    const QRegion& region = event->region();
    for (const QRect& rect : region) PaintRect(canvas, rect);
  });
}

void TEditor::PaintRect(QPainter& canvas, const QRect& rect) {
  // The layers count on their order: margins, then background and text, then the marks' lines, and
  // last the caret or the composed text. After the margins the clip shrinks to the text area, so
  // nothing that follows can run into them.
  const int left = LeftMargin(), top = TopMargin();
  canvas.setClipRect(rect);
  if (rect.left() < left || rect.top() < top) margins_->Paint(canvas, rect);
  const QRect area = rect & QRect(left, top, viewport()->width() - left, viewport()->height() - top);
  if (area.isEmpty()) return;

  canvas.setClipRect(area);
  PaintText(canvas, area);
  auto markColor = [&](const TEditorMark& mark) {
    return ToQColor(mark.Color == clNone ? font_.Color : mark.Color.Get());
  };
  if (marks_->Underline->Visible && !GetSelectedData())
    canvas.fillRect(UnderlineRect(row_), markColor(*marks_->Underline));
  if (marks_->WrapMark->Visible) {
    // With WrapByte 80, topCol_ 10 and columns 8 pixels wide the line stands 560 pixels right of
    // the margin. Scrolled further than the wrap column, x falls left of the margin and the line
    // is left out.
    const int x = left + (text_->WrapOption().WrapByte - topCol_) * colWidth_;
    if (x >= left) canvas.fillRect(x, top, 1, viewport()->height(), markColor(*marks_->WrapMark));
  }
  if (!preedit_.isEmpty()) {
    PaintPreedit(canvas);
  } else if (caretLit_ && area.intersects(shownCaret_)) {
    // Difference with white inverts what lies beneath, so the caret shows on any colour. The
    // rectangles of a region don't overlap, and each is the clip in its turn, so no pixel is
    // inverted twice. The mode must be set back because the next rectangle is painted with the
    // same canvas.
    canvas.setCompositionMode(QPainter::CompositionMode_Difference);
    canvas.fillRect(shownCaret_, Qt::white);
    canvas.setCompositionMode(QPainter::CompositionMode_SourceOver);
  }
}

TextLook TEditor::SelectionLook() const {
  const TEditorColors& colors = *view_->Colors;
  const TFountainColor& color = GetHitSelected() ? *colors.Hit : *colors.Select;
  TextLook look;
  // Colours that aren't set are exchanged: the text's colour becomes the background and the
  // editor's background becomes the text.
  look.BkColor = color.BkColor == clNone ? font_.Color : color.BkColor.Get();
  look.Color = color.Color == clNone ? color_ : color.Color.Get();
  // The background colour becomes the outline, and BkColor takes the value that Outline starts
  // with.
  if (color.Outline) std::swap(look.Outline, look.BkColor);
  return look;
}

// The part of a row that is shown as selected, in columns; `to` may lie behind everything.
bool TEditor::SelectedColumns(int row, int& from, int& to) const {
  if (!GetSelectedDraw() || row < drawn_.startRow || row > drawn_.endRow) return false;
  if (selectionMode_ == smBox) {
    const auto [first, last] = BoxPart(row);
    from = ByteToColumn(row, first);
    to = ByteToColumn(row, last);
  } else {
    // With a selection from row 3, column 4 to row 5, column 7, row 3 gives 4 to kPastRight, row 4
    // gives 0 to kPastRight and row 5 gives 0 to 7. An empty range counts as not selected.
    from = row == drawn_.startRow ? drawn_.startCol : 0;
    to = row == drawn_.endRow ? drawn_.endCol : kPastRight;
  }
  return from < to;
}

void TEditor::CutRow(PaintedRow& row, const QRect& area) const {
  // Column 0 in pixels, which lies left of the view when scrolled; `end` is one past the area, as
  // QRect::right() is still inside. With origin 50, columns 8 wide, 2 to 5 selected and an area
  // from 50 to 249, the pieces are 50-66, 66-90 and 90-250. Empty ones are dropped, and the rest
  // cover the area from left to right without a gap.
  const int origin = LeftMargin() - topCol_ * colWidth_, end = area.right() + 1;
  auto add = [&](int left, int right, bool selected) {
    left = std::max(left, area.left());
    right = std::min(right, end);
    if (left < right) row.pieces[row.pieceCount++] = {left, right, selected};
  };
  int from, to;
  if (!SelectedColumns(row.index, from, to)) return add(area.left(), end, false);
  const int x1 = origin + from * colWidth_, x2 = to == kPastRight ? end : origin + to * colWidth_;
  add(area.left(), x1, false);
  add(x1, x2, true);
  add(x2, end, false);
}

void TEditor::PaintText(QPainter& canvas, const QRect& area) {
  const int left = LeftMargin(), top = TopMargin(), count = text_->GetCount();
  const QPixmap tile = OnTiling ? OnTiling(*this) : QPixmap();
  if (tile.isNull()) {
    canvas.fillRect(area, ToQColor(color_));
  } else {
    // The picture scrolls with the text from the top left corner, or stands in the middle of the view.
    const QSize size = tile.deviceIndependentSize().toSize();
    // The point of the tile that falls on the corner of the text area. Held in the middle, a tile
    // 100 wide in a space of 400 gives -150, so one copy starts 150 pixels in. The area's own
    // distance from the corner is added below, so partial repaints fit together.
    QPoint offset(topCol_ * colWidth_, topRow_ * rowHeight_);
    if (holdTilingMode_)
      offset = -QPoint(viewport()->width() - left - size.width(), viewport()->height() - top - size.height()) / 2;
    canvas.drawTiledPixmap(area, tile, offset + area.topLeft() - QPoint(left, top));
  }

  // What can be shown, and a word more, so that one cut off at the edge is coloured as a whole.
  const int lastColumn = std::min(topCol_ + (area.right() - left) / colWidth_ + 1, kMaxColumns + 1);
  const std::size_t readable = lastColumn + 256;
  const int first = topRow_ + (area.top() - top) / rowHeight_;
  const int last = topRow_ + (area.bottom() - top) / rowHeight_;

  auto parser = GetActiveFountain()->CreateParser();
  // Where the text ends above the area, count - first is negative and no row is made: 10 rows and
  // a first row of 12 give none.
  std::vector<PaintedRow> rows(std::clamp(count - first, 0, last - first + 1));
  const TextLook selection = SelectionLook();
  const int selectedHeight = charHeight_ + margin_->Underline();
  for (int row = first; row < first + static_cast<int>(rows.size()); ++row)
    if (text_->GetBrackets(row) == kNotComputed) text_->UpdateBrackets(row);
  int index = first;
  for (PaintedRow& row : rows) {
    row.index = index;
    row.y = RowTop(index);
    row.text = text_->Get(index);
    const bool joined = GetWordWrap() && index + 1 < count && text_->GetRows(index) == raWrapped;
    const bool cut = row.text.size() > readable;
    const bool composing = index == row_ && !preedit_.isEmpty();
    std::string_view shown = row.text.substr(0, readable);
    // The length 2 is needed, or the set would end before its NUL. A cut row needs a copy too: the
    // parser gets a bare pointer and reads up to a NUL, so a shortened view wouldn't stop it.
    if (joined || cut || composing || shown.find_first_of(std::string_view("\t\0", 2)) != std::string_view::npos) {
      row.expanded = ExpandTab(shown);
      if (composing) {
        // What the input method composes stands in the row as if it were typed.
        if (static_cast<int>(row.expanded.size()) < col_) row.expanded.resize(col_, ' ');
        // Inserting behind the end of a string throws, which is why a row shorter than a free
        // caret's column is filled with blanks first.
        row.expanded.insert(col_, FromUnicode(preedit_));
      }
      // Taken before the start of the next row is added. That part lets the parser see a wrapped
      // word as a whole, and PaintTokens cuts it off again at this length.
      row.length = static_cast<int>(row.expanded.size());
      if (joined) row.expanded += text_->Get(index + 1).substr(0, 256);
      // The parser reads up to the first NUL, which is a character like others here.
      std::replace(row.expanded.begin(), row.expanded.end(), '\0', '\x01');
      row.text = row.expanded;
    } else {
      row.length = static_cast<int>(row.text.size());
    }

    row.shown = row.length;
    if (row.length > kMaxColumns) {
      // A double-byte character on both sides of the limit is still shown.
      std::size_t at = 0;
      while (at < kMaxColumns) at += CharacterLength(row.text, at);
      // A double-byte character that starts at kMaxColumns - 1 leaves `at` at kMaxColumns + 1, the
      // same limit that lastColumn allows for.
      row.shown = static_cast<int>(at);
    }

    CutRow(row, area);
    for (int i = 0; i < row.pieceCount; ++i) {
      const PaintedRow::Piece& piece = row.pieces[i];
      // Filled by piece and not by token, so the selection also shows where the row has no text.
      if (piece.selected && selection.BkColor != clNone)
        canvas.fillRect(piece.left, row.y, piece.right - piece.left, selectedHeight, ToQColor(selection.BkColor));
    }
    PaintTokens(canvas, row, area, *parser);
    ++index;
  }
  // The rows' backgrounds are all filled by now, so none can cover the characters. End marks and
  // the handler's own drawing come later and lie on top.
  cells_.Draw(canvas);

  for (const PaintedRow& row : rows) {
    PaintRowEnd(canvas, row, area);
    if (!OnDrawLine) continue;
    // Whatever the handler changes in the painter's state is undone before the next row.
    canvas.save();
    for (int i = 0; i < row.pieceCount; ++i) {
      const PaintedRow::Piece& piece = row.pieces[i];
      const QRect rect(piece.left, row.y, piece.right - piece.left, charHeight_);
      OnDrawLine(*this, {canvas, row.text, left - topCol_ * colWidth_, row.y, row.index, rect,
                         piece.selected ? selectionState_ : sstNone});
    }
    canvas.restore();
  }
  // Behind a final line break the end mark has a row of its own.
  if (last >= count && first <= count && marks_->EofMark->Visible &&
      (count == 0 || text_->GetRows(count - 1) != raEof)) {
    // Text being composed in the empty last row pushes the end mark to the right by its own width,
    // a column for each byte.
    const int composed = row_ == count ? FromUnicode(preedit_).size() : 0;
    PaintEof(canvas, left + (composed - topCol_) * colWidth_, RowTop(count));
  }
}

// Draws the row's tokens in their colours; selected columns keep only the style.
void TEditor::PaintTokens(QPainter& canvas, const PaintedRow& row, const QRect& area, TFountainParser& parser) {
  const int origin = LeftMargin() - topCol_ * colWidth_;
  const int limit = std::min(area.right() + 1, origin + row.shown * colWidth_);
  const TextLook selection = SelectionLook();
  const TextLook plain{.Color = font_.Color, .Outline = outline_ ? color_ : clNone, .Style = font_.Style};
  parser.NewData(row.text.data(), text_->GetState(row.index));
  while (parser.NextToken() != tokEof) {
    const int start = parser.SourcePos();
    const int x = origin + start * colWidth_;
    // Both tests end the row: the token starts in the part borrowed from the next row, or right of
    // all that is to be drawn.
    if (start >= row.length || x >= limit) break;
    // In a row of 80 columns, a word of 10 that starts at 76 gets its colour as a whole, but only
    // 4 bytes of it are drawn here.
    const std::string_view token = parser.TokenString().substr(0, row.length - start);
    if (token.empty()) break;
    const int end = x + static_cast<int>(token.size()) * colWidth_;
    // Tokens left of the area are still parsed, as the later ones can only be reached through
    // them.
    if (end <= area.left()) continue;

    const TextLook look = TokenLook(parser.TokenToFountainColor(), plain, color_);
    for (int i = 0; i < row.pieceCount; ++i) {
      const PaintedRow::Piece& piece = row.pieces[i];
      // A token over the edge of a selection is added once for each piece, in full and from its
      // own x, with different bounds: one from 50 to 90 with the edge at 66 is added for 50-66 and
      // for 66-90.
      const int from = std::max(x, piece.left), to = std::min({end, piece.right, limit});
      if (from >= to) continue;
      if (piece.selected) {
        TextLook selected = selection;
        selected.Style = look.Style;
        cells_.Add(token, x, row.y, selected, from, to);
      } else {
        // The editor's own background colour isn't filled again, which also leaves a tiled picture
        // visible behind the text.
        if (look.BkColor != clNone && look.BkColor != color_)
          canvas.fillRect(from, row.y, to - from, charHeight_, ToQColor(look.BkColor));
        cells_.Add(token, x, row.y, look, from, to);
      }
    }
  }
}

void TEditor::PaintEof(QPainter& canvas, int x, int y) const {
  const TColor color = MarkColor(*marks_->EofMark, font_.Color, color_);
  cells_.Add("[EOF]", x, y, {.Color = color, .Style = font_.Style}, LeftMargin(), viewport()->width());
  // Both callers come after PaintText has drawn its collected cells, so the mark has to be drawn
  // at once.
  cells_.Draw(canvas);
}

// The mark behind the row's text: end of the text, line break, wrap, or text that goes on out of reach.
void TEditor::PaintRowEnd(QPainter& canvas, const PaintedRow& row, const QRect& area) const {
  const int left = LeftMargin(), origin = left - topCol_ * colWidth_;
  const int x = origin + row.shown * colWidth_, y = row.y;
  if (x > area.right() || x < left) return;

  const TRowAttribute attribute = text_->GetRows(row.index);
  const TEditorMark* mark = nullptr;
  // Text out of reach goes before all else, even in the last row, since the other marks would
  // claim that the row ends here.
  if (row.shown < row.length) {
    mark = &*marks_->HideMark;
  } else if (attribute == raEof) {
    if (marks_->EofMark->Visible) PaintEof(canvas, x, y);
    return;
  } else {
    mark = attribute == raWrapped ? &*marks_->WrapMark : &*marks_->RetMark;
  }
  // Nothing else tells of a text out of reach.
  if (!mark->Visible && row.shown >= row.length) return;

  TColor color = MarkColor(*mark, font_.Color, color_);
  // A mark inside a selected piece stands on the selection's background and so takes the
  // selection's text colour.
  for (int i = 0; i < row.pieceCount; ++i)
    if (row.pieces[i].selected && x >= row.pieces[i].left && x < row.pieces[i].right) color = SelectionLook().Color;
  canvas.setPen(ToQColor(color));
  const int w = colWidth_, h = charHeight_, middle = y + h / 2, arm = std::max(2, 3 * w / 5);
  if (mark == &*marks_->RetMark) {
    // A cell 10 wide and 20 high gives a gap of 4 and a head of 3: a shaft from y + 4 to y + 16 in
    // the middle, with an arrowhead pointing down.
    const int gap = 2 * std::max(1, h / 8), head = std::max(gap / 2, 3), centre = x + w / 2, tip = y + h - gap;
    canvas.drawLine(centre, y + gap, centre, tip);
    canvas.drawLine(centre, tip, centre + head, tip - head);
    canvas.drawLine(centre, tip, centre - head, tip - head);
  } else {
    // The same two places serve both marks with their roles exchanged. With w = 10, arm is 6: the
    // wrap mark has its point at x + 4 and opens at x + 10, like "<"; the other has its point at x
    // + 10 and opens at x + 4, like ">".
    const int point = mark == &*marks_->WrapMark ? x + w - arm : x + w, open = 2 * x + 2 * w - arm - point;
    canvas.drawLine(open, middle - arm, point, middle);
    canvas.drawLine(point, middle, open, middle + arm);
  }
}

void TEditor::DrawTextRect(QPainter& canvas, const QRect& rect, int x, int y, std::string_view text,
                           const TextLook& look) const {
  canvas.save();
  // Narrows the clip the caller has set instead of replacing it; restore() brings that one back.
  canvas.setClipRect(rect, Qt::IntersectClip);
  if (look.BkColor != clNone) {
    const QRect cells(x, y, static_cast<int>(text.size()) * colWidth_, charHeight_);
    canvas.fillRect(cells & rect, ToQColor(look.BkColor));
  }
  cells_.Add(text, x, y, look, rect.left(), rect.right() + 1);
  cells_.Draw(canvas);
  canvas.restore();
}

// Where the characters stand that the input method is composing, and at the end the place behind them. At the right
// edge they go on over the next row.
std::vector<TEditor::ComposedCharacter> TEditor::PlacePreedit() const {
  std::vector<ComposedCharacter> characters;
  QPoint place = CaretPos();
  for (int at = 0;;) {
    // `at` counts UTF-16 units, and a surrogate pair is taken as one character. Widths come from
    // the encoded bytes, a column each.
    const int length = at + 1 < preedit_.size() && preedit_[at].isHighSurrogate() ? 2 : 1;
    const std::string text = FromUnicode(QStringView(preedit_).mid(at, length));
    const int width = static_cast<int>(text.size()) * colWidth_;
    // The end place has no width but still needs one pixel for the cursor, so at the very edge it
    // moves to the next row too.
    if (place.x() + std::max(width, 1) > viewport()->width()) place = {LeftMargin(), place.y() + rowHeight_};
    characters.push_back({at, text, place});
    // The entry for the end has been added by now, with empty text, so the list is never empty.
    if (at >= preedit_.size()) return characters;
    place.rx() += width;
    at += length;
  }
}

QPoint TEditor::PreeditCursorPos() const {
  QPoint cursor;
  // The places come in rising order, so the last match wins; a cursor inside a surrogate pair
  // stands before it.
  for (const ComposedCharacter& character : PlacePreedit())
    if (character.at <= preeditCursor_) cursor = character.place;
  return cursor;
}

// Paints over the row in which PaintText has already put the composed text. There it runs on past
// the right edge, while here it breaks to the next row.
void TEditor::PaintPreedit(QPainter& canvas) {
  const QColor background = ToQColor(color_), ink = ToQColor(font_.Color);
  const std::vector<ComposedCharacter> characters = PlacePreedit();
  for (std::size_t i = 0; i < characters.size(); ++i) {
    const auto& [at, text, place] = characters[i];
    if (text.empty()) continue;
    const int width = static_cast<int>(text.size()) * colWidth_;
    // There is an entry i + 1, because the last one has empty text and was skipped above.
    const bool atEdge = characters[i + 1].place.y() != place.y();
    canvas.fillRect(place.x(), place.y(), atEdge ? viewport()->width() : width, rowHeight_, background);
    cells_.Add(text, place.x(), place.y(), {.Color = font_.Color, .Style = font_.Style}, 0, kPastRight);
    // The part in preeditFocus_, its end excluded, gets an underline of two pixels instead of one.
    const bool converting = at >= preeditFocus_.first && at < preeditFocus_.second;
    canvas.fillRect(place.x(), place.y() + charHeight_ - (converting ? 2 : 1), width, converting ? 2 : 1, ink);
  }
  cells_.Draw(canvas);
  canvas.fillRect(QRect(PreeditCursorPos(), QSize(1, charHeight_)), ink);
}

}  // namespace vexlor
