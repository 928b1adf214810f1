/*
 * Paints the rows of a tree by hand and keeps its sideways scrolling small. Unless the look is
 * plain, drawRow puts a row together in a fixed order: dotted lines, the button over them, an
 * arrow, the picture, then the text. TextRect says where a name stands for both drawing and
 * scrolling, so its offsets have to change together with those in drawRow. SetLook stores the look
 * that the next painting reads.
 */
#include "controls/side_tree.h"

#include <QHeaderView>
#include <QPainter>

namespace vexlor {

namespace {

constexpr int kIcon = 16, kArrow = 10;
constexpr int kLineToItem = 12;  // from the line that connects siblings to their pictures

// Every second pixel from the middle of the row on, so that the dots of all rows look alike.
void DrawDots(QPainter& painter, QPoint from, QPoint to) {
  // Down for equal x, else to the right; nothing is drawn when the end lies before the start.
  const QPoint step = from.x() == to.x() ? QPoint(0, 2) : QPoint(2, 0);
  for (QPoint at = from; at.x() <= to.x() && at.y() <= to.y(); at += step) painter.drawPoint(at);
}

void DrawArrow(QPainter& painter, QPoint centre, bool down) {
  const QPolygon right({{-2, -4}, {2, 0}, {-2, 4}}), below({{-4, -2}, {0, 2}, {4, -2}});
  painter.save();
  painter.setPen(QColor(0xC0, 0, 0));
  painter.setBrush(QColor(0xFF, 0x30, 0x30));
  painter.drawPolygon((down ? below : right).translated(centre));
  painter.restore();
}

}  // namespace

SideTree::SideTree(QWidget* parent) : QTreeWidget(parent) {
  setHeaderHidden(true);
  setIndentation(19);
  setUniformRowHeights(true);
  // A panel too narrow for a name scrolls.
  header()->setStretchLastSection(false);
  header()->setSectionResizeMode(QHeaderView::ResizeToContents);
}

void SideTree::SetLook(const Look& look) {
  if (look == look_) return;
  look_ = look;
  viewport()->update();
}

void SideTree::scrollTo(const QModelIndex& index, ScrollHint hint) {
  // The toolkit's own scrolling may move sideways, too. The old place is put back before
  // measuring, as the rectangles below depend on it.
  const int before = horizontalScrollBar()->value();
  QTreeWidget::scrollTo(index, hint);
  horizontalScrollBar()->setValue(before);
  const QTreeWidgetItem* item = itemFromIndex(index);
  if (!item) return;
  // To the side only as far from the beginning as it takes to read the name.
  const int room = visualRect(index).left() - indentation(), hidden = TextRect(*item).right() + 1 - viewport()->width();
  // The room is what can be scrolled until the row, with one indentation before it, meets the left
  // edge; that edge wins over the end of the name. From 40, with 60 of room, 25 hidden pixels lead
  // to 65, but 100 hidden ones only to 100. With a room of -10 and a hidden of -80 the bar goes
  // back to 0.
  if (room < 0 || hidden > 0) horizontalScrollBar()->setValue(before + std::min(room, std::max(hidden, -before)));
}

QRect SideTree::TextRect(const QTreeWidgetItem& item) const {
  QRect rect = visualItemRect(&item);
  // An item at 40 with an arrow has its text rectangle at 69. The width gets four extra pixels,
  // two for either side, as DrawText starts two further in.
  rect.setLeft(rect.left() + kIcon + 3 + (HasArrow(item) ? kArrow : 0));
  const QVariant own = item.data(0, Qt::FontRole);
  const QFontMetrics metrics(own.isValid() ? own.value<QFont>() : font());
  rect.setWidth(metrics.horizontalAdvance(item.text(0)) + 4);
  return rect;
}

void SideTree::drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
  const QTreeWidgetItem& item = *itemFromIndex(index);
  if (look_.plain) {
    QStyleOptionViewItem row(option);
    if (!hasFocus()) {
      // Without the focus a selected row takes the colours of the others, so the toolkit paints a
      // selection that doesn't show.
      row.palette.setColor(QPalette::Highlight, palette().color(QPalette::Base));
      row.palette.setColor(QPalette::HighlightedText, palette().color(QPalette::Text));
    }
    QTreeWidget::drawRow(painter, row, index);
    if (HasArrow(item)) DrawArrow(*painter, {visualItemRect(&item).left() - 2, row.rect.center().y()}, false);
    return;
  }
  const QRect row = option.rect;
  const int left = visualItemRect(&item).left();
  const bool arrow = HasArrow(item);
  // The lines come first, since the button wipes a patch of them.
  if (look_.lines) DrawLines(*painter, row, index);
  if (model()->hasChildren(index)) DrawButton(*painter, row, left - kLineToItem, item.isExpanded(), arrow);
  if (arrow) DrawArrow(*painter, {left + kArrow / 2, row.center().y()}, false);
  const int picture = left + (arrow ? kArrow : 0);
  item.icon(0).paint(painter, picture, row.top() + (row.height() - kIcon) / 2, kIcon, kIcon);
  if (item.isSelected())
    DrawSelectedText(*painter, item, hasFocus());
  else
    DrawText(*painter, item, palette().color(QPalette::Text));
}

void SideTree::DrawLines(QPainter& painter, const QRect& row, const QModelIndex& index) const {
  painter.setPen(look_.line.isValid() ? look_.line : palette().color(QPalette::Disabled, QPalette::Text));
  // An even distance from the middle, so that a dot falls where the line to the picture begins. A
  // row from 100 to 118 has its middle at 109 and its dots from 101 on.
  const int middle = row.center().y(), above = middle - (middle - row.top()) / 2 * 2;
  int x = visualRect(index).left() - kLineToItem;
  DrawDots(painter, {x, middle}, {x + kLineToItem - 2, middle});
  // One level to the left for each ancestor. One that is the last of its siblings gets no line, as
  // there is nothing further down to connect.
  for (QModelIndex at = index; at.isValid(); at = at.parent(), x -= indentation()) {
    const bool last = at.row() + 1 == model()->rowCount(at.parent());
    const bool first = at.row() == 0 && !at.parent().isValid();
    if (at == index)
      DrawDots(painter, {x, first ? middle : above}, {x, last ? middle : row.bottom()});
    else if (!last)
      DrawDots(painter, {x, above}, {x, row.bottom()});
  }
}

// x is the middle of the button. With arrow set, an arrow replaces the box and points down when
// the node is open; otherwise a second stroke turns the minus of a closed node into a plus.
void SideTree::DrawButton(QPainter& painter, const QRect& row, int x, bool open, bool arrow) const {
  const QPoint centre(x, row.center().y());
  const QColor base = palette().color(QPalette::Base), text = palette().color(QPalette::Text);
  painter.fillRect(QRect(centre - QPoint(6, 6), QSize(13, 13)), base);
  if (arrow) return DrawArrow(painter, centre, open);
  painter.setPen(palette().color(QPalette::Disabled, QPalette::Text));
  painter.setBrush(base);
  painter.drawRect(QRect(centre - QPoint(4, 4), QSize(8, 8)));
  painter.setPen(text);
  painter.drawLine(centre - QPoint(2, 0), centre + QPoint(2, 0));
  if (!open) painter.drawLine(centre - QPoint(0, 2), centre + QPoint(0, 2));
}

void SideTree::DrawText(QPainter& painter, const QTreeWidgetItem& item, const QColor& colour) const {
  const QVariant own = item.data(0, Qt::FontRole);
  painter.setFont(own.isValid() ? own.value<QFont>() : font());
  painter.setPen(colour);
  painter.drawText(TextRect(item).adjusted(2, 0, 0, 0), Qt::AlignVCenter | Qt::TextSingleLine, item.text(0));
}

// The toolkit doesn't show at which node the keys begin. When the user only comes back from a menu or a dialog, nothing
// changes: the command that he has chosen there may be for what was selected, or for nothing.
void SideTree::focusInEvent(QFocusEvent* event) {
  QTreeWidget::focusInEvent(event);
  const QList byKeys = {Qt::TabFocusReason, Qt::BacktabFocusReason, Qt::ShortcutFocusReason, Qt::OtherFocusReason};
  if (byKeys.contains(event->reason()) && selectedItems().isEmpty())
    setCurrentItem(currentItem() ? currentItem() : topLevelItem(0));
}

void SideTree::DrawSelectedText(QPainter& painter, const QTreeWidgetItem& item, bool active) const {
  const QRect rect = TextRect(item);
  // Without the focus the selection only shows where it is.
  const auto colour = [&](QPalette::ColorRole selected, QPalette::ColorRole other) {
    // The active colours are asked for explicitly, so that a drop target stands out even in a
    // window that isn't active.
    return active ? palette().color(QPalette::Active, selected) : palette().color(other);
  };
  painter.fillRect(rect, colour(QPalette::Highlight, QPalette::Button));
  DrawText(painter, item, colour(QPalette::HighlightedText, QPalette::ButtonText));
  if (!active) return;
  QStyleOptionFocusRect focus;
  focus.initFrom(this);
  focus.rect = rect;
  style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, this);
}

}  // namespace vexlor
