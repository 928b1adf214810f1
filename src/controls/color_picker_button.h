#pragma once

#include <QToolButton>
#include <functional>

#include "platform/colours.h"

namespace vexlor {

// Shows a colour. A click asks for another one with a dialog, the arrow beside it offers the usual ones.
class TColorPickerButton : public QToolButton {
  Q_OBJECT

 public:
  // Asks for a colour; false when the user cancelled. There are two dialogs for that: the middle button opens the other
  // one, and so does Ctrl.
  using Choose = std::function<bool(TColor& colour, bool other, QWidget* owner)>;
  explicit TColorPickerButton(Choose choose, QWidget* parent = nullptr);

  TColor SelectionColor() const { return colour_; }
  void SetSelectionColor(TColor colour);  // clNone for none
  std::function<void()> OnChange;         // the user has chosen another one

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void Ask(bool other);
  void Take(TColor colour);
  QWidget* MakeSwatches();

  Choose choose_;
  TColor colour_ = clNone;
};

}  // namespace vexlor
