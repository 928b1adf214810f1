/*
 * Lets the caption of a box be typed in place over the sheet. BeginCaptionEdit fills and shows the
 * field, and from then on a change of the text goes straight into the box. So EndCaptionEdit only
 * has to bring in text still being composed, while CancelCaptionEdit puts back the caption
 * remembered at the start. Between events only the ID of the box is held, and Box() looks it up
 * afresh. Whether the field is visible is the one mark that editing is under way.
 */
#include "diagram/caption_editor.h"

#include "diagram/sheet_painter.h"
#include "diagram/sheet_view.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

CaptionEditor::CaptionEditor(TChartPanel& panel) : QPlainTextEdit(panel.viewport()), panel_(panel) {
  setObjectName(u"CaptionMemo"_s);
  setFrameShape(QFrame::Box);
  setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  setLineWrapMode(NoWrap);
  document()->setDocumentMargin(1);
  hide();
  // Fires once, as it stops itself first. If the box is no longer found, BeginCaptionEdit gets
  // null and opens nothing.
  delay_.OnTimer = [this] {
    delay_.SetEnabled(false);
    BeginCaptionEdit(panel_.Sheet().Objects().Find(id_));
  };
  connect(this, &QPlainTextEdit::textChanged, this, [this] {
    Guard([this] {
      TChartObject* box = Box();
      if (!IsOpen() || !box) return;
      box->SetCaption(WithCrlf(FromUnicode(toPlainText())));
      Arrange();
    });
  });
}

TChartObject* CaptionEditor::Box() const {
  return panel_.Sheet().Objects().Find(id_);
}

void CaptionEditor::BeginLater(const TChartObject& box) {
  id_ = box.GetUuid();
  delay_.SetInterval(QApplication::doubleClickInterval());
  delay_.SetEnabled(true);
}

void CaptionEditor::BeginCaptionEdit(TChartObject* box) {
  EndCaptionEdit();
  if (!box) return;
  id_ = box->GetUuid();
  before_ = box->GetCaption();
  panel_.SelectOnly(box);
  const DiagramOptions& options = panel_.Sheet().Owner().Options();
  setFont(ToQFont(box->GetFont()));
  QPalette colours;
  const QColor face = ToQColor(box->GetColor() == clNone ? options.DefaultObjectColor.Get() : box->GetColor());
  colours.setColor(QPalette::Base, face);
  colours.setColor(QPalette::Text, InkOf(*box, face));
  setPalette(colours);
  // Must come before show(): the textChanged handler ignores changes while the field is hidden, so
  // filling it doesn't write the caption back to the box.
  setPlainText(ToUnicode(before_));
  selectAll();
  show();
  Arrange();
  raise();
  setFocus();
}

void CaptionEditor::Arrange() {
  const TChartObject* box = Box();
  if (!IsOpen() || !box) return;
  // Over the handles of the box.
  const QRect bounds = box->Bounds().translated(-panel_.Top()).adjusted(-3, -3, 3, 3);
  const QFontMetrics font(this->font());
  const int rim = 2 * frameWidth() + 4;
  // Each line is measured with one wide character more, so that the next one typed still fits.
  int width = 0;
  for (const QString& line : toPlainText().split(u'\n'))
    width = std::max(width, font.horizontalAdvance(line + u"漢"_s));
  // Three lines with a spacing of 15 and a frame of 1 give 45 + 6 = 51. The field is never smaller
  // than the box with its handles, and text makes it grow only up to the size of the viewport.
  const int height = font.lineSpacing() * blockCount() + rim;
  const QSize room = panel_.viewport()->size();
  setGeometry(QRect(bounds.topLeft(),
                    bounds.size().expandedTo({std::min(width + rim, room.width()), std::min(height, room.height())})));
  setVerticalScrollBarPolicy(height > room.height() ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
}

void CaptionEditor::EndCaptionEdit() {
  delay_.SetEnabled(false);
  if (!IsOpen()) return;
  // While the field is still open, so that the committed text reaches the box through textChanged.
  QGuiApplication::inputMethod()->commit();
  Close();
}

void CaptionEditor::CancelCaptionEdit() {
  if (!IsOpen()) return;
  // Looked up before Close(), which clears the ID.
  TChartObject* box = Box();
  Close();
  if (box) box->SetCaption(before_);
  panel_.UpdateScreen(false, false);
}

void CaptionEditor::Close() {
  // Asked before hide(), which takes the focus away. The panel gets the focus only if the field
  // had it, so that a click elsewhere keeps its target.
  const bool focused = hasFocus();
  hide();
  id_.clear();
  if (focused) panel_.setFocus();
  panel_.UpdateScreen(false, false);
}

bool CaptionEditor::event(QEvent* event) {
  // Keys of the text belong to it, whatever commands have them.
  if (event->type() == QEvent::ShortcutOverride) event->accept();
  return QPlainTextEdit::event(event);
}

void CaptionEditor::mousePressEvent(QMouseEvent* event) {
  QPlainTextEdit::mousePressEvent(event);
  event->accept();  // on the sheet behind it would end the editing
}

void CaptionEditor::keyPressEvent(QKeyEvent* event) {
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (event->key() == Qt::Key_Escape) return CancelCaptionEdit();
  // Enter without Shift goes on to the base class and breaks the line.
  if (enter && event->modifiers() & Qt::ShiftModifier) return EndCaptionEdit();
  QPlainTextEdit::keyPressEvent(event);
  if (!event->isAccepted() && OnOtherKey) Guard([&] { OnOtherKey(*event); });
  event->accept();  // the sheet behind has other uses for keys
}

void CaptionEditor::focusOutEvent(QFocusEvent* event) {
  QPlainTextEdit::focusOutEvent(event);
  // The editing goes on while the field's own menu is open or another window is active.
  if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
    Guard([this] { EndCaptionEdit(); });
}

}  // namespace vexlor
