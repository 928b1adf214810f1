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

StatusPanel::StatusPanel(QWidget* parent, Qt::Alignment alignment)
    : QWidget(parent), alignment_(alignment | Qt::AlignVCenter) {
  setAttribute(Qt::WA_OpaquePaintEvent);
}

void StatusPanel::FitTo(int least, const QStringList& texts) {
  int width = least;
  for (const QString& text : texts) width = std::max(width, fontMetrics().horizontalAdvance(text) + 8);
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
  position_ = AddPanel(Qt::AlignRight);
  state_ = AddPanel(Qt::AlignLeft);
  mode_ = AddPanel(Qt::AlignLeft);
  code_ = AddPanel(Qt::AlignLeft);
  layout->addStretch();
  grip_ = new QSizeGrip(this);
  layout->addWidget(grip_, 0, Qt::AlignBottom);
  // A narrow window cuts the row off rather than scroll everything.
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  FitToFont();
}

StatusPanel* DocumentStatusRow::AddPanel(Qt::Alignment alignment) {
  auto* panel = new StatusPanel(this, alignment);
  layout()->addWidget(panel);
  return panel;
}

void DocumentStatusRow::FitToFont() {
  setFixedHeight(fontMetrics().height() + 6);
  FitPosition();
  state_->FitTo(75, {u"変更あり"_s, u"雑記モード"_s});
  mode_->FitTo(80, {u"フローティング"_s, u"タグジャンプ"_s, u"書き込み禁止"_s});
  code_->FitTo(150, {u"UTF-16BE CRLF"_s});
}

void DocumentStatusRow::FitPosition() {
  position_->FitTo(0, {QString(positionLength_, u'0')});
}

// The document's window gets the main window's font when it is put there.
void DocumentStatusRow::changeEvent(QEvent* event) {
  if (event->type() == QEvent::FontChange) FitToFont();
  QWidget::changeEvent(event);
}

void DocumentStatusRow::SetPosition(LinePosition caret, int lineCount) {
  const QString text = QString::asprintf("%d:%4d", caret.line + 1, caret.byte + 1);
  // Room for each line and the usual columns: the row seldom moves.
  const qsizetype length = std::max(QString::number(lineCount + 1).size() + 5, text.size());
  if (std::exchange(positionLength_, length) != length) FitPosition();
  position_->SetText(text);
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
