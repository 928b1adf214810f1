#include "editor/mouse_wheel.h"

#include "editor/editor.h"

namespace vexlor {

namespace {

constexpr int kNotch = 120;

// What finer wheels have turned since the last whole notch, and over which control.
QPointer<QAbstractScrollArea> lastControl;
int remainder = 0;

}  // namespace

bool HandleMouseWheel(QAbstractScrollArea& control, const QWheelEvent& event, bool swap, int lines) {
  if (!control.isVisible()) return false;
  if (lines == 0) lines = QApplication::wheelScrollLines();
  bool page = lines < 0, horizontal = false;
  // Alt turns the wheel's own direction as well, which isn't meant here.
  const bool alt = event.modifiers() & Qt::AltModifier;
  const QPoint angle = alt ? event.angleDelta().transposed() : event.angleDelta();
  int delta = angle.y();
  if (delta == 0) {
    delta = angle.x();
    horizontal = true;
  }
  if (alt) {
    lines = 1;
    page = false;
  }
  if (event.buttons() & Qt::MiddleButton) horizontal = true;
  if (event.modifiers() & Qt::ControlModifier) horizontal = page = true;
  if (event.modifiers() & Qt::ShiftModifier) page = true;
  const QWidget& client = *control.viewport();
  if (!client.rect().contains(client.mapFromGlobal(event.globalPosition().toPoint()))) return false;

  if (lastControl != &control || (delta < 0) != (remainder < 0)) remainder = 0;
  lastControl = &control;
  const int total = remainder + delta, notches = total / kNotch;
  remainder = total % kNotch;
  if (swap) horizontal = !horizontal;

  QScrollBar& bar = horizontal ? *control.horizontalScrollBar() : *control.verticalScrollBar();
  auto editor = dynamic_cast<TEditor*>(&control);
  if (editor && horizontal) {
    editor->ScrollSideways(-notches * (page ? bar.pageStep() : lines));
  } else if (page) {
    const auto action = notches > 0 ? QAbstractSlider::SliderPageStepSub : QAbstractSlider::SliderPageStepAdd;
    for (int i = std::abs(notches); i > 0; --i) bar.triggerAction(action);
  } else if (editor) {
    editor->SetTopRow(editor->TopRow() - notches * lines);
  } else {
    bar.setValue(bar.value() - notches * lines * bar.singleStep());
  }
  return true;
}

}  // namespace vexlor
