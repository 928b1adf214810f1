#pragma once

#include <QTreeWidget>

namespace vexlor {

// A tree of the side panel. It draws its rows itself: dotted lines, buttons of its own, and arrows on the way to the
// current node.
class SideTree : public QTreeWidget {
 public:
  explicit SideTree(QWidget* parent = nullptr);

  struct Look {
    bool plain = false;  // as the system draws trees; the selection shows only while the tree has the focus
    bool lines = true;
    bool arrows = false;
    QColor line = {};  // without a colour that of grey text

    bool operator==(const Look&) const = default;
  };
  void SetLook(const Look& look);

  // Scrolls sideways only as far as it takes to read the name, and never beyond its beginning.
  void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;
  // Where the item's text stands, in the viewport.
  QRect TextRect(const QTreeWidgetItem& item) const;

 protected:
  const Look& GetLook() const { return look_; }
  // Whether the item gets an arrow, when there are any.
  virtual bool IsOnTheWay(const QTreeWidgetItem& item) const { return false; }
  void focusInEvent(QFocusEvent* event) override;
  void drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
  // The text on the colours of the selection, as a drop shows its target, too.
  void DrawSelectedText(QPainter& painter, const QTreeWidgetItem& item, bool active) const;

 private:
  void DrawLines(QPainter& painter, const QRect& row, const QModelIndex& index) const;
  void DrawButton(QPainter& painter, const QRect& row, int left, bool open, bool arrow) const;
  void DrawText(QPainter& painter, const QTreeWidgetItem& item, const QColor& colour) const;
  bool HasArrow(const QTreeWidgetItem& item) const { return look_.arrows && IsOnTheWay(item); }

  Look look_;
};

}  // namespace vexlor
