#pragma once

#include <QAbstractSpinBox>
#include <QLineEdit>
#include <functional>

namespace vexlor {

// A field whose text can stand at the right or in the middle, and at the left while it is typed in.
class TAlignmentEdit : public QLineEdit {
 public:
  explicit TAlignmentEdit(QWidget* parent = nullptr) : QLineEdit(parent) {}

  void SetAlignment(Qt::Alignment alignment);
  void SetLeftOnFocus(bool left);

 protected:
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  void Align(bool focused);

  Qt::Alignment alignment_ = Qt::AlignLeft;
  bool leftOnFocus_ = false;
};

// A number that is typed, or stepped with the arrows within its range. What is typed counts as it stands, also outside
// the range: that limits the arrows only. A text that is no number counts as the last number that was in the range.
class TNumberField : public QAbstractSpinBox {
 public:
  TNumberField(int lowest, int highest, int value, QWidget* parent = nullptr);

  int Value() const;
  void SetValue(int value);
  void SetRange(int lowest, int highest);
  TAlignmentEdit& Edit() const { return *edit_; }
  std::function<void()> OnChange;  // typed, stepped or set: the text is another one

  void stepBy(int steps) override;
  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  StepEnabled stepEnabled() const override;

 private:
  TAlignmentEdit* edit_;
  int lowest_;
  int highest_;
  int position_;
};

}  // namespace vexlor
