/*
 * Keeps a number as the text of a line edit, whose alignment can change with the focus, and
 * remembers a number within the range for when the text is none. Typing, stepping and SetValue
 * meet in the textChanged handler, which refreshes the arrows and calls OnChange; setting the same
 * text again calls nothing.
 */
#include "controls/number_field.h"

#include "platform/errors.h"

namespace vexlor {

void TAlignmentEdit::SetAlignment(Qt::Alignment alignment) {
  alignment_ = alignment;
  Align(hasFocus());
}

void TAlignmentEdit::SetLeftOnFocus(bool left) {
  leftOnFocus_ = left;
  Align(hasFocus());
}

void TAlignmentEdit::focusInEvent(QFocusEvent* event) {
  Align(true);
  QLineEdit::focusInEvent(event);
}

void TAlignmentEdit::focusOutEvent(QFocusEvent* event) {
  QLineEdit::focusOutEvent(event);
  Align(false);
}

void TAlignmentEdit::Align(bool focused) {
  setAlignment((leftOnFocus_ && focused ? Qt::AlignLeft : alignment_) | Qt::AlignVCenter);
}

TNumberField::TNumberField(int lowest, int highest, int value, QWidget* parent)
    : QAbstractSpinBox(parent), edit_(new TAlignmentEdit), lowest_(lowest), highest_(highest), position_(lowest) {
  setLineEdit(edit_);
  edit_->SetAlignment(Qt::AlignRight);
  edit_->SetLeftOnFocus(true);
  connect(edit_, &QLineEdit::textChanged, this, [this](const QString& text) {
    bool number;
    const int typed = text.toInt(&number);
    if (number && typed >= lowest_ && typed <= highest_) position_ = typed;
    update();  // the arrows
    if (OnChange) Guard(OnChange);
  });
  SetValue(value);
}

int TNumberField::Value() const {
  bool number;
  const int typed = edit_->text().toInt(&number);
  return number ? typed : position_;
}

void TNumberField::SetValue(int value) {
  // Only the remembered number is limited, not the text. With a range of 1 to 100, SetValue(150)
  // shows 150 and Value() gives 150; once the text is emptied, it gives 100.
  position_ = std::clamp(value, lowest_, highest_);
  edit_->setText(QString::number(value));
}

void TNumberField::SetRange(int lowest, int highest) {
  lowest_ = lowest;
  highest_ = highest;
  position_ = std::clamp(position_, lowest, highest);
  updateGeometry();
  update();
}

void TNumberField::stepBy(int steps) {
  // The sum is made in 64 bits, as a step from a number near the end of int would overflow. From
  // 150 in a range of 1 to 100, a step down goes to 149 and is limited to 100.
  const std::int64_t next = std::int64_t{Value()} + steps;
  SetValue(static_cast<int>(std::clamp<std::int64_t>(next, lowest_, highest_)));
  selectAll();
}

QAbstractSpinBox::StepEnabled TNumberField::stepEnabled() const {
  StepEnabled enabled;
  if (Value() > lowest_) enabled |= StepDownEnabled;
  if (Value() < highest_) enabled |= StepUpEnabled;
  return enabled;
}

QSize TNumberField::sizeHint() const {
  // Leaves room for one character more than the longer bound, whose minus sign counts too: four
  // for 1 to 100.
  const int digits = std::max(QString::number(lowest_).size(), QString::number(highest_).size());
  QStyleOptionSpinBox option;
  initStyleOption(&option);
  const QSize text(fontMetrics().horizontalAdvance(QString(digits + 1, u'0')), edit_->sizeHint().height());
  return style()->sizeFromContents(QStyle::CT_SpinBox, &option, text, this);
}

}  // namespace vexlor
