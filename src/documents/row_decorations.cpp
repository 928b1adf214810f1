// What a document window draws over the rows of its panes: marks for tabs and full-width blanks, and the hits that
// are highlighted in the text.

#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "editor/editor_fountain.h"
#include "editor/editor_lines.h"
#include "editor/settings_objects.h"
#include "editor/view_info.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr std::string_view kFullWidthBlank = "\x81\x40";

// Calls visit for each character with its byte index, its x and its width in columns, up to the right edge.
template <class Visit>
void ForEachCell(const TEditor& pane, const TDrawLine& line, std::string_view text, Visit visit) {
  const std::string kinds = pane.StrToAttributes(text);
  const int colWidth = pane.ColWidth();
  int column = 0;
  for (size_t i = 0; i < text.size() && column <= kMaxColumns; i += CharacterLength(text, i)) {
    const int x = line.X + column * colWidth;
    if (x > line.Rect.right()) return;
    int columns = static_cast<int>(CharacterLength(text, i));
    while (column + columns < std::ssize(kinds) && kinds[column + columns] == ckTabFill) ++columns;
    if (x + columns * colWidth > line.Rect.left()) visit(static_cast<int>(i), x, columns);
    column += columns;
  }
}

// Dots up to an arrow head at the next tab stop.
void DrawTabMark(QPainter& canvas, const TEditor& pane, int left, int top, int right, TColor color) {
  const bool small = pane.ColWidth() < 14;
  const int y = top + (pane.GetRowHeight() - pane.Margin().Line) / 2;
  canvas.setPen(QPen(ToQColor(color), small ? 1 : 2));
  for (int side : {-1, 1}) {
    canvas.drawLine(QPoint(right - (small ? 5 : 7), y + side * (small ? 1 : 5)), QPoint(right - 2, y));
  }
  canvas.setPen(QPen(ToQColor(color), small ? 1 : 3));
  for (int x = left + pane.ColWidth() / 2 + 1; x < right - 2; x += pane.ColWidth()) canvas.drawLine(x, y, x + 1, y);
}

void DrawKanjiSpaceMark(QPainter& canvas, const TEditor& pane, int left, int top, TColor color) {
  const int size = 2 * (pane.ColWidth() - pane.Margin().Character) - 4;
  canvas.setPen(ToQColor(color));
  canvas.setBrush(Qt::NoBrush);
  canvas.drawRect(left + 2, top + 2, size, size);
}

void DrawReturnMark(QPainter& canvas, const TEditor& pane, int left, int top, TColor color) {
  const int height = pane.GetRowHeight(), gap = std::max(1, height / 8), head = std::max(gap, 3);
  const int x = left + pane.ColWidth() / 2, bottom = top + height - 2 * gap;
  canvas.setPen(ToQColor(color));
  canvas.drawLine(x, top + 2 * gap, x, bottom);
  canvas.drawLine(x, bottom, x + head, bottom - head);
  canvas.drawLine(x, bottom, x - head, bottom - head);
}

// The colours of a fountain in reverse where it leaves them open, as a selection is drawn.
TextLook HighlightLook(const TEditor& pane, const TFountainColor& colors) {
  const TColor background = colors.BkColor == clNone ? pane.Font().Color : colors.BkColor;
  return {.Color = colors.Color == clNone ? pane.Color() : colors.Color,
          .BkColor = colors.Outline ? clNone : background,
          .Outline = colors.Outline ? background : clNone,
          .Style = fsBold};
}

// Whether the row is a part of the line from that byte on, but for blanks at its end.
bool HoldsRow(std::string_view line, int start, std::string_view row) {
  while (!row.empty() && static_cast<unsigned char>(row.back()) <= ' ') row.remove_suffix(1);
  return static_cast<std::size_t>(start) <= line.size() && line.substr(start).starts_with(row);
}

}  // namespace

void TMDIChild::EditorDrawLine(TEditor& pane, const TDrawLine& line) {
  const bool tabs = group_->TabVisible(), blanks = group_->KanjiSpaceVisible();
  if (!tabs && !blanks && !group_->HasBoldHits()) return;
  QPainter& canvas = line.Canvas;
  canvas.save();
  canvas.setClipRect(line.Rect, Qt::IntersectClip);

  const std::string_view text = pane.ListStr(line.Index).substr(0, kMaxColumns + 2);
  const TEditorColors& colors = *pane.View().Colors;
  auto drawMark = [&](int index, int x, int columns, TColor tabColor, TColor blankColor) {
    if (tabs && text[index] == '\t') {
      DrawTabMark(canvas, pane, x, line.Y, x + columns * pane.ColWidth(), tabColor);
    } else if (blanks && columns == 2 && text.substr(index, 2) == kFullWidthBlank) {
      DrawKanjiSpaceMark(canvas, pane, x, line.Y, blankColor);
    }
  };
  if (tabs || blanks) {
    TColor tabColor = static_cast<TColor>(host_.environment.tabMarkColor);
    TColor blankColor = static_cast<TColor>(host_.environment.kanjiSpaceMarkColor);
    if (line.Selected) {
      tabColor = blankColor = HighlightLook(pane, line.Selected == sstSelected ? *colors.Select : *colors.Hit).Color;
    }
    ForEachCell(pane, line, text,
                [&](int index, int x, int columns) { drawMark(index, x, columns, tabColor, blankColor); });
  }

  // A hit whose row has been edited since is not shown.
  std::vector<const TBoldMessageObject*> hits;
  const int rowStart = pane.ColToChar({line.Index, 0}), rowEnd = rowStart + static_cast<int>(text.size());
  const char* compared = nullptr;
  bool same = false;
  for (const auto& [key, hit] : group_->FindBoldHitRange(pane.RowToLines(line.Index) + 1)) {
    if (hit->HitStart() > rowEnd + 1 || hit->HitStart() + hit->HitLength() <= rowStart) continue;
    if (hit->Text().data() != std::exchange(compared, hit->Text().data())) same = HoldsRow(hit->Text(), rowStart, text);
    if (same) hits.push_back(hit);
  }
  if (!hits.empty()) {
    // Behind a wrapped row comes the next one's first character, but no line end.
    const std::string withEnd = std::string(text) + (pane.ListRows(line.Index) == raWrapped ? "" : "\n");
    ForEachCell(pane, line, withEnd, [&](int index, int x, int columns) {
      const int place = rowStart + index + 1;
      auto hit = std::find_if(hits.begin(), hits.end(), [&](const TBoldMessageObject* hit) {
        return place >= hit->HitStart() && place < hit->HitStart() + hit->HitLength();
      });
      if (hit == hits.end()) return;
      const bool inSelection = line.Selected == sstSelected && (*hit)->InSelectionColors();
      const TextLook look = HighlightLook(pane, inSelection ? *colors.Select : *colors.Hit);
      if (index < static_cast<int>(text.size())) {
        const QRect cell(x, line.Y, columns * pane.ColWidth(), pane.CharHeight());
        const std::string shown =
            text[index] == '\t' ? std::string(columns, ' ') : std::string(text.substr(index, columns));
        pane.DrawTextRect(canvas, cell, x, line.Y, shown, look);
        if (look.Outline == clNone) drawMark(index, x, columns, look.Color, look.Color);
      } else if (look.Outline == clNone) {
        canvas.fillRect(x, line.Y, line.Rect.right() - x + 1, pane.CharHeight(), ToQColor(look.BkColor));
        if (pane.Marks().RetMark->Visible) DrawReturnMark(canvas, pane, x, line.Y, look.Color);
      }
    });
  }
  canvas.restore();
}

}  // namespace vexlor
