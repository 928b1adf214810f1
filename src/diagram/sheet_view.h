#pragma once

#include <QAbstractScrollArea>
#include <functional>
#include <memory>

#include "diagram/gestures.h"
#include "diagram/sheets.h"
#include "platform/timer.h"

namespace vexlor {

class CaptionEditor;

// What the mouse does on the sheet.
enum class EditMode : std::uint8_t { Select, Scroll, PlaceObject, Connect };

// The looks that new boxes and arrows get; the user chooses them in the menus of these modes.
struct NewItemLooks {
  bool transparent = false;
  int textAlign = 5;  // vertical times 4 and horizontal
  int layout = 0;
  int edge = 0;
  int shape = 0;
  bool bothWays = false;
};

// The active sheet of the diagram, to be looked at and changed by mouse and keyboard.
class TChartPanel : public QAbstractScrollArea {
 public:
  explicit TChartPanel(TChartSheets& sheets);
  ~TChartPanel() override;

  TChartSheet& Sheet() const { return *sheets_.GetActive(); }
  // Another sheet has become the active one.
  void SheetChanged();
  // After every change of the sheet: shows it. `fit` pulls the selection back onto the sheet, with `scroll` it comes
  // into view as well.
  void UpdateScreen(bool fit, bool scroll);
  // When colours, fonts or pictures have changed.
  void Repaint() { viewport()->update(); }

  EditMode Mode() const { return mode_; }
  void SetMode(EditMode mode);
  NewItemLooks Looks;

  QPoint Top() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }
  void ScrollTo(QPoint top);
  // The place below a pixel of the view, and the part of the sheet that is seen.
  QPoint ToSheet(QPoint pixel) const { return pixel + Top(); }
  QRect VisiblePart() const { return {Top(), viewport()->size()}; }
  // Brings the selected boxes back onto the sheet; true when it had to move them.
  bool FitSelectionToSheet(bool scroll);

  CaptionEditor& Caption() const { return *caption_; }
  void SelectOnly(TChartObject* box);

  std::function<void()> OnExecute;                         // a double click, or Enter
  std::function<void(QPoint position)> OnPopupMenu;        // on the screen
  std::function<bool(char letter)> OnLetter;               // false for one without meaning
  std::function<void()> OnConnected;                       // two boxes are connected already
  std::function<bool(const QMimeData& data)> OnTakesDrop;  // whether these can be dropped here
  std::function<void(QPoint place)> OnDrop;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void wheelEvent(QWheelEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override { event->acceptProposedAction(); }
  void dropEvent(QDropEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool focusNextPrevChild(bool next) override { return false; }

 private:
  void UpdateScrollBars();
  void ShowCursor();

  std::unique_ptr<Gesture> BeginSelecting(const ChartPointer& press, Qt::KeyboardModifiers modifiers);
  // These show what has changed, too.
  void MoveGesture();
  void EndGesture(bool cancel);
  void AutoScroll();

  bool KeyDown(const QKeyEvent& event);
  bool ArrowKey(int key, Qt::KeyboardModifiers modifiers);
  void SelectNext(bool backward);
  void SelectTowards(int key);

  TChartSheets& sheets_;
  EditMode mode_ = EditMode::Select;
  std::unique_ptr<Gesture> gesture_;
  std::optional<QPoint> hand_;  // where the sheet is held while it is dragged
  QPoint pointer_;              // of the last movement
  bool free_ = false;
  bool menuSuppressed_ = false;  // the click has ended a gesture
  Timer dragTimer_{100, false};
  QSize sheetSize_;
  CaptionEditor* caption_;
};

}  // namespace vexlor
