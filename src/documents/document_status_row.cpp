#include "documents/document_status_row.h"

namespace vexlor {

namespace {

// A place changes with every key: its figures are set one behind the other, which takes a tenth of laying out a text.
void DrawFigures(QPainter& painter, const QRect& rect, const QString& text) {
  QGlyphRun run;
  run.setRawFont(QRawFont::fromFont(painter.font()));
  const QList<quint32> glyphs = run.rawFont().glyphIndexesForString(text);
  QList<QPointF> places;
  QPointF place;
  for (const QPointF& advance : run.rawFont().advancesForGlyphIndexes(glyphs)) {
    places.append(place);
    place += advance;
  }
  run.setGlyphIndexes(glyphs);
  run.setPositions(places);
  const QFontMetrics metrics = painter.fontMetrics();
  painter.drawGlyphRun(QPointF(rect.right() + 1 - std::ceil(place.x()),
                               rect.top() + (rect.height() - metrics.height()) / 2 + metrics.ascent()),
                       run);
}

}  // namespace

StatusPanel::StatusPanel(QWidget* parent, int width, Qt::Alignment alignment)
    : QWidget(parent), alignment_(alignment | Qt::AlignVCenter) {
  setAttribute(Qt::WA_OpaquePaintEvent);
  setFixedWidth(width);
}

void StatusPanel::SetText(const QString& text) {
  if (text == text_) return;
  text_ = text;
  update();
}

void StatusPanel::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.fillRect(rect(), palette().window());
  painter.fillRect(width() - 1, 3, 1, height() - 6, palette().mid());
  const QRect inside = rect().adjusted(3, 0, -4, 0);
  if (alignment_ & Qt::AlignRight) return DrawFigures(painter, inside, text_);
  painter.drawText(inside, alignment_ | Qt::TextSingleLine, text_);
}

DocumentStatusRow::DocumentStatusRow(QWidget* parent) : QWidget(parent) {
  auto* layout = new QHBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(1);
  position_ = AddPanel(75, Qt::AlignRight);
  state_ = AddPanel(75, Qt::AlignLeft);
  mode_ = AddPanel(std::max(80, fontMetrics().horizontalAdvance(u"フローティング"_s) + 8), Qt::AlignLeft);
  code_ = AddPanel(150, Qt::AlignLeft);
  layout->addStretch();
  grip_ = new QSizeGrip(this);
  layout->addWidget(grip_, 0, Qt::AlignBottom);
  setFixedHeight(fontMetrics().height() + 6);
  // A narrow window cuts the row off rather than scroll everything.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

StatusPanel* DocumentStatusRow::AddPanel(int width, Qt::Alignment alignment) {
  auto* panel = new StatusPanel(this, width, alignment);
  layout()->addWidget(panel);
  return panel;
}

void DocumentStatusRow::SetPosition(LinePosition caret, int lineCount) {
  const int digits = static_cast<int>(QString::number(lineCount + 1).size());
  if (std::exchange(digits_, digits) != digits) {
    int widest = 0;
    for (const QChar character : u": 0123456789"_s)
      widest = std::max(widest, position_->fontMetrics().horizontalAdvance(character));
    position_->setFixedWidth((digits + 5) * widest + 4);
  }
  position_->SetText(QString::asprintf("%d:%4d", caret.line + 1, caret.byte + 1));
}

void DocumentStatusRow::SetState(const QString& text) {
  state_->SetText(text);
}
void DocumentStatusRow::SetMode(const QString& text) {
  mode_->SetText(text);
}
void DocumentStatusRow::SetCode(const QString& text) {
  code_->SetText(text);
}
void DocumentStatusRow::SetGripVisible(bool visible) {
  grip_->setVisible(visible);
}

}  // namespace vexlor
