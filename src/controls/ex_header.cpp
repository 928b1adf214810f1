/*
 * Shows a table header whose sections can share the width of the view among themselves. An index
 * names a section for good, in sections_ and in the model alike; a column is its present place
 * among the shown ones. Widths and moves made by the user arrive in Resized and Moved and are
 * corrected there, while AdjustWidth fits the AutoSize sections to the room that is left.
 * adjusting_ is set around resizes and moves that must not be handled as the user's, because Qt
 * sends the same signals for them.
 */
#include "controls/ex_header.h"

#include <QPainter>
#include <QProxyStyle>
#include <QStandardItemModel>
#include <QStyleOptionHeader>
#include <cmath>

#include "platform/errors.h"

namespace vexlor {

namespace {

// Draws the marks of sorted sections in the program's own ways.
class MarkStyle : public QProxyStyle {
 public:
  // setStyle takes no ownership, so the application does.
  explicit MarkStyle(TMarkType type) : type_(type) { setParent(qApp); }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
    if (element != PE_IndicatorHeaderArrow || !header || header->sortIndicator == QStyleOptionHeader::None)
      return QProxyStyle::drawPrimitive(element, option, painter, widget);
    const bool up = header->sortIndicator == QStyleOptionHeader::SortUp;
    QRectF box(0, 0, 8, 7);
    box.moveCenter(QRectF(option->rect).center());
    const QPointF tip(box.center().x(), up ? box.top() : box.bottom());
    const double base = up ? box.bottom() : box.top();
    const QPointF left(box.left(), base), right(box.right(), base);
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    const QColor dark = option->palette.color(QPalette::Shadow), light = option->palette.color(QPalette::Mid);
    if (type_ == mtFlat) {
      painter->setPen(Qt::NoPen);
      painter->setBrush(dark);
      painter->drawPolygon(QPolygonF({left, tip, right}));
    } else {
      painter->setPen(QPen(light, 1.5));
      // The light edges go first and the dark ones, at the upper left, over them, which makes the
      // mark look sunken.
      painter->drawPolyline(QPolygonF(up ? QList{left, right, tip} : QList{right, tip}));
      painter->setPen(QPen(dark, 1.5));
      painter->drawPolyline(QPolygonF(up ? QList{tip, left} : QList{tip, left, right}));
    }
    painter->restore();
  }

 private:
  const TMarkType type_;
};

}  // namespace

TExHeader::TExHeader(QWidget* parent)
    : QHeaderView(Qt::Horizontal, parent), model_(new QStandardItemModel(0, 0, this)) {
  setModel(model_);
  setSectionsMovable(true);
  setSectionsClickable(true);
  setHighlightSections(false);
  // AdjustWidth may bring a section down to 0, which the style's own minimum would prevent.
  setMinimumSectionSize(0);
  setFixedHeight(fontMetrics().height() + 5);
  connect(this, &QHeaderView::sectionResized, this, [this](int index, int, int width) { Resized(index, width); });
  connect(this, &QHeaderView::sectionMoved, this, [this](int index, int, int column) { Moved(index, column); });
  connect(this, &QHeaderView::sectionClicked, this, [this](int index) {
    if (OnSectionClick && sections_[index].AllowClick) Guard([&] { OnSectionClick(index); });
  });
  connect(this, &QHeaderView::sectionHandleDoubleClicked, this, [this](int index) {
    if (OnDividerDblClick) Guard([&] { OnDividerDblClick(index); });
  });
}

void TExHeader::changeEvent(QEvent* event) {
  QHeaderView::changeEvent(event);
  if (event->type() == QEvent::FontChange) setFixedHeight(fontMetrics().height() + 5);
}

int TExHeader::Add(const TExSection& section) {
  const int index = Count();
  // Both lists grow before the model does, since the signal handlers and initStyleOptionForIndex
  // look sections up by index.
  sections_.push_back(section);
  shares_.push_back(0);
  model_->insertColumn(index);
  model_->setHeaderData(index, Qt::Horizontal, section.Text);
  // All sections go back to their Width in sections_, so one that the user has dragged loses its
  // new width here.
  adjusting_ = true;
  // Their widths give the proportions in which they share the room.
  for (int i = 0; i <= index; ++i) resizeSection(i, sections_[i].Width);
  adjusting_ = false;
  AdjustWidth(-1);
  return index;
}

void TExHeader::SetText(int index, const QString& text) {
  sections_[index].Text = text;
  model_->setHeaderData(index, Qt::Horizontal, text);
}

void TExHeader::SetMark(int index, TMark mark) {
  if (std::exchange(sections_[index].Mark, mark) != mark) viewport()->update();
}

void TExHeader::SetMarkType(TMarkType type) {
  // One pair serves all headers. The type is the index, so the order must match the values of mt3D
  // and mtFlat.
  static const QPointer<QStyle> styles[] = {new MarkStyle(mt3D), new MarkStyle(mtFlat)};
  setStyle(type == mtOS ? nullptr : styles[type].data());
}

void TExHeader::SetImage(int index, const QIcon& image) {
  sections_[index].Image = image;
  viewport()->update();
}

void TExHeader::SetWidth(int index, int width) {
  resizeSection(index, std::clamp(width, sections_[index].MinWidth, sections_[index].MaxWidth));
}

// The shown sections in their visual order: if they stand as 2, 0, 1 and 0 is hidden, this gives
// 2, 1, so section 1 is column 1 and section 0 has none (-1).
std::vector<int> TExHeader::ShownColumns() const {
  std::vector<int> shown;
  for (int place = 0; place < count(); ++place)
    if (!isSectionHidden(logicalIndex(place))) shown.push_back(logicalIndex(place));
  return shown;
}

int TExHeader::Column(int index) const {
  const std::vector<int> shown = ShownColumns();
  const auto found = std::ranges::find(shown, index);
  return found == shown.end() ? -1 : static_cast<int>(found - shown.begin());
}

int TExHeader::SectionOfColumn(int column) const {
  const std::vector<int> shown = ShownColumns();
  return column >= 0 && column < static_cast<int>(shown.size()) ? shown[column] : -1;
}

void TExHeader::MoveColumn(int index, int column) {
  if (column == Column(index)) return;
  adjusting_ = true;
  setSectionHidden(index, column < 0);
  if (column >= 0) {
    std::vector<int> shown = ShownColumns();
    std::erase(shown, index);
    // A visual place is needed, as hidden sections take places too. Moving towards the end, the
    // section first leaves its old place: with 0, 1, 2, 3, section 0 for column 2 must come before
    // 3, so it goes to 3 - 1 = 2.
    const int before = column < static_cast<int>(shown.size()) ? visualIndex(shown[column]) : count();
    moveSection(visualIndex(index), before - (visualIndex(index) < before ? 1 : 0));
  }
  adjusting_ = false;
  AdjustWidth(-1);
  if (OnColumnChange) OnColumnChange();
}

void TExHeader::SetAutoSizeMode(TAutoSizeMode mode) {
  autoSizeMode_ = mode;
  AdjustWidth(-1);
}

void TExHeader::initStyleOptionForIndex(QStyleOptionHeader* option, int index) const {
  QHeaderView::initStyleOptionForIndex(option, index);
  const TExSection& section = sections_[index];
  option->textAlignment = section.Alignment | Qt::AlignVCenter;
  option->icon = section.Image;
  option->sortIndicator = section.Mark == mkNone     ? QStyleOptionHeader::None
                          : section.Mark == mkAscend ? QStyleOptionHeader::SortUp
                                                     : QStyleOptionHeader::SortDown;
}

void TExHeader::mousePressEvent(QMouseEvent* event) {
  const int index = logicalIndexAt(event->pos());
  // Qt knows movable only for the whole header, so it is set anew for the section under the mouse,
  // before the base class decides whether the press starts a move.
  setSectionsMovable(index >= 0 && Column(index) > FixColumn && sections_[index].AllowClick);
  QHeaderView::mousePressEvent(event);
}

void TExHeader::resizeEvent(QResizeEvent* event) {
  QHeaderView::resizeEvent(event);
  AdjustWidth(-1);
}

// The columns behind the section must still be able to fill the header.
int TExHeader::CheckedWidth(int index, int width) const {
  width = std::clamp(width, sections_[index].MinWidth, sections_[index].MaxWidth);
  if (autoSizeMode_ == asStandard) return width;
  // 64 bits, as several MaxWidth together may exceed an int.
  std::int64_t least = 0, most = 0;
  const std::vector<int> shown = ShownColumns();
  for (std::size_t column = Column(index) + 1; column < shown.size(); ++column) {
    const TExSection& section = sections_[shown[column]];
    least += section.AutoSize ? section.MinWidth : Width(shown[column]);
    most += section.AutoSize ? section.MaxWidth : Width(shown[column]);
  }
  // With 500 left from the section's edge and 150 to 300 possible behind it, it may have 200 to
  // 350. This range wins over its own limits, and with nothing behind it the section takes all the
  // room.
  const std::int64_t room = viewport()->width() - Left(index);
  return static_cast<int>(
      std::max<std::int64_t>(std::clamp<std::int64_t>(width, room - most, std::max(room - least, room - most)), 0));
}

void TExHeader::Resized(int index, int width) {
  if (adjusting_) return;
  adjusting_ = true;
  if (const int checked = CheckedWidth(index, width); checked != width) resizeSection(index, checked);
  adjusting_ = false;
  if (autoSizeMode_ != asStandard) AdjustWidth(Column(index));
  if (OnSectionResize) Guard([&] { OnSectionResize(index); });
}

void TExHeader::Moved(int index, int column) {
  if (adjusting_) return;
  adjusting_ = true;
  // Dropped among the fixed columns, the section goes right behind them.
  if (column <= FixColumn) moveSection(column, FixColumn + 1);
  adjusting_ = false;
  AdjustWidth(-1);
  if (OnColumnChange) Guard(OnColumnChange);
}

// Fits the AutoSize sections behind anchorColumn, or all of them when it is -1, to the room the
// others leave.
void TExHeader::AdjustWidth(int anchorColumn) {
  if (adjusting_) return;
  const std::vector<int> shown = ShownColumns();
  int room = viewport()->width() - (anchorColumn >= 0 ? Right(shown[anchorColumn]) : 0);
  std::vector<int> sharing;
  for (std::size_t column = anchorColumn + 1; column < shown.size(); ++column) {
    if (sections_[shown[column]].AutoSize)
      sharing.push_back(shown[column]);
    else
      room -= Width(shown[column]);
  }
  const bool proportional = autoSizeMode_ == asExtend2;
  // A share is a section's part of the room from itself to the end, not of the whole: widths 100,
  // 100, 200 give 1/4, 1/3 and 1, which `fractions` turns back into 1/4, 1/4 and 1/2.
  const auto shareOf = [&](int index, int behind) {
    const int width = Width(index);
    return width > 0 ? static_cast<double>(width) / (width + behind) : 0;
  };
  int behind = 0;
  // Read from the widths only when everything is fitted. While one column is dragged the stored
  // shares stay, so that sections squeezed to 0 come back in their old proportion.
  if (proportional && anchorColumn < 0)
    for (auto index = sharing.rbegin(); index != sharing.rend(); ++index) {
      shares_[*index] = shareOf(*index, behind);
      behind += Width(*index);
    }
  std::map<int, double> fractions;
  double remaining = 1;
  for (const int index : sharing) remaining -= fractions[index] = shares_[index] * remaining;

  adjusting_ = true;
  for (bool again = true; again && !sharing.empty();) {
    double total = 0;
    for (const int index : sharing) total += fractions[index];
    std::vector<int> widths;
    int rest = room;
    for (const int index : sharing) {
      const int count = static_cast<int>(sharing.size());
      widths.push_back(!proportional ? room / count
                       : total > 0   ? static_cast<int>(std::nearbyint(fractions[index] * room / total))
                                     : 0);
      rest -= widths.back();
    }
    // What rounding left over goes to the first: 100 for three equal ones is 34, 33, 33.
    widths[0] += rest;
    // Those that reach a limit leave the others to share what is left.
    again = false;
    // Backwards, so that erasing doesn't shift the entries still to come. Each further round has
    // fewer sections, so the loop ends: of 300 for three equal ones, one limited to 60 leaves 240,
    // and the others get 120 each.
    for (int i = static_cast<int>(sharing.size()) - 1; i >= 0; --i) {
      const int index = sharing[i];
      const int width = std::clamp(widths[i], sections_[index].MinWidth, sections_[index].MaxWidth);
      resizeSection(index, std::max(width, 0));
      if (width == widths[i]) continue;
      room -= width;
      sharing.erase(sharing.begin() + i);
      widths.erase(widths.begin() + i);
      again = true;
    }
  }
  adjusting_ = false;
  if (!proportional || anchorColumn < 0) return;
  behind = 0;
  for (std::size_t column = anchorColumn + 1; column < shown.size(); ++column)
    if (sections_[shown[column]].AutoSize) behind += Width(shown[column]);
  // The drag changed how the anchor stands to those behind it, so its share alone is renewed.
  shares_[shown[anchorColumn]] = shareOf(shown[anchorColumn], behind);
}

}  // namespace vexlor
