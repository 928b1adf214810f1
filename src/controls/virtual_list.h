#pragma once

#include <QAbstractItemView>
#include <functional>
#include <string>
#include <vector>

namespace vexlor {

// What a VirtualList shows: its owner draws the rows that are in view, and nothing exists of the others.
class VirtualRows {
 public:
  virtual ~VirtualRows() = default;
  virtual void DrawRow(QPainter& painter, const QRect& rect, int row, bool selected) = 0;
  // For screen readers.
  virtual std::string RowText(int row) = 0;
};

// A list of any number of rows of one height. Adding, selecting and scrolling cost the same however many there are.
class VirtualList : public QAbstractItemView {
  Q_OBJECT

 public:
  explicit VirtualList(QWidget* parent = nullptr);
  ~VirtualList() override;

  VirtualRows* Rows() const { return rows_; }
  void SetRows(VirtualRows* rows);
  int RowCount() const;
  // Rows that stay keep their selection.
  void SetRowCount(int count);
  int RowHeight() const;
  int VisibleRowCount() const;  // those that fit as a whole
  // The width that can be scrolled through; the view's own when that is larger.
  void SetContentWidth(int width);

  int TopRow() const { return verticalScrollBar()->value(); }
  void SetTopRow(int row) { verticalScrollBar()->setValue(row); }
  // Lets one scroll until this row stands at the top, however few come below it.
  void SetLastTopRow(int row);
  bool IsAtEnd() const { return TopRow() == verticalScrollBar()->maximum(); }

  // -1 when there is none.
  int FocusedRow() const { return currentIndex().row(); }
  void SetFocusedRow(int row);
  int SelectedRow() const;  // the first one
  std::vector<int> SelectedRows() const;
  bool IsSelected(int row) const;
  // Selects just this row, focuses it and scrolls it into view; -1 takes selection and focus away.
  void Select(int row);
  void SelectRows(const std::vector<int>& rows);
  void SelectRange(int first, int last);  // adds to the selection

  // Where the user is in the list, for lists that take turns in one view.
  struct Place {
    int top = 0;
    int focused = -1;
    std::vector<int> selected = {};
  };
  Place GetPlace() const { return {TopRow(), FocusedRow(), SelectedRows()}; }
  void SetPlace(const Place& place);

  std::function<void()> OnOpen;                     // double click or Enter
  std::function<bool(QKeyEvent& event)> OnKeyDown;  // true when it has taken the key
  std::function<void(QPoint position)> OnPopupMenu;

  QRect visualRect(const QModelIndex& index) const override;
  void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;
  QModelIndex indexAt(const QPoint& point) const override;

 protected:
  QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
  int horizontalOffset() const override { return horizontalScrollBar()->value(); }
  int verticalOffset() const override { return TopRow() * RowHeight(); }
  bool isIndexHidden(const QModelIndex&) const override { return false; }
  void setSelection(const QRect& rect, QItemSelectionModel::SelectionFlags flags) override;
  QRegion visualRegionForSelection(const QItemSelection& selection) const override;
  void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
  void updateGeometries() override;
  void scrollContentsBy(int dx, int dy) override;
  void resizeEvent(QResizeEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  class Model;
  int LastRow() const { return RowCount() - 1; }

  Model* model_;
  VirtualRows* rows_ = nullptr;
  int contentWidth_ = 0;
  int lastTopRow_ = 0;
  int start_ = -1;        // from which Shift selects on
  int wantedTopRow_ = 0;  // to which the user has scrolled, also while the list has no room for that
};

}  // namespace vexlor
