// Dragging: within the project's tree, a tab onto a node, or files of other programs.
#include "controls/file_drag.h"
#include "controls/file_finder.h"
#include "controls/text_drag.h"
#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "projects/drag_filter.h"
#include "projects/project_tree.h"

namespace vexlor {

void ProjectTreeView::startDrag(Qt::DropActions) {
  if (!currentItem()) return;
  dragTimer_.start();
  // Set before exec, which returns only when the drag is over: FindDrop reads it for each mouse
  // move in between.
  dragged_ = Selected();
  (new TTextDragControlObject(this, "application/x-vexlor-project-item", {}, palette().color(QPalette::Base), font(),
                              currentItem()->text(0)))
      ->exec(Qt::MoveAction);
  dragTimer_.stop();
  // A drag can end without a drop on this tree, and the mark must not stay behind.
  ShowDrop({});
}

// Works out the item and the place for a mouse position and tells whether a drop is possible
// there. Moving and dropping both ask here, so the mark shown and the result follow the same
// rules.
bool ProjectTreeView::FindDrop(const QDropEvent& event, Drop& drop) const {
  const QPoint point = event.position().toPoint();
  drop.item = itemAt(point);
  const Element* target = ElementOf(drop.item);
  const bool onFile = target && NodeTree::IsFile(*target);
  // Files from elsewhere are taken anywhere. Over a file they go to the node that holds it, and
  // over empty space the item stays null.
  if (event.mimeData()->hasUrls()) {
    if (onFile) drop.item = drop.item->parent();
    return true;
  }
  if (!target || onFile) return false;
  // A drag from another widget counts only when it starts in this program and carries the name of
  // a tab.
  if (event.source() != this)
    return event.source() && !event.mimeData()->data(QLatin1String(TTextDragControlObject::Tab)).isEmpty();
  if (!dragged_) return false;
  // Walks from the target up to the top. With A dragged onto A/B/C it passes C and B, meets A and
  // refuses, as a node cannot end up inside itself.
  for (const Element* above = target; above; above = NodeTree::Owner(*above))
    if (above == dragged_) return false;
  // A node goes beside another one where the mouse is at the edge of its row.
  if (!NodeTree::IsFile(*dragged_)) {
    // The outer quarters of a row mean beside, the middle means into. For a row at 100 with height
    // 20, y from 100 to 104 is Before, 105 to 114 Into, and 115 to 119 After.
    const QRect row = visualItemRect(drop.item);
    if (point.y() < row.top() + row.height() / 4)
      drop.place = Drop::Before;
    else if (point.y() >= row.top() + row.height() - row.height() / 4)
      drop.place = Drop::After;
  }
  // Dropping into the owner it already has would change nothing and is refused. Beside a sibling
  // it is a new order, so that is allowed.
  return drop.place != Drop::Into || target != NodeTree::Owner(*dragged_);
}

void ProjectTreeView::ShowDrop(const Drop& drop) {
  // Mouse moves come in quick succession, so the view is repainted only when the mark really
  // changes.
  if (drop == drop_) return;
  drop_ = drop;
  viewport()->update();
}

void ProjectTreeView::paintEvent(QPaintEvent* event) {
  SideTree::paintEvent(event);
  if (!drop_.item) return;
  QPainter painter(viewport());
  const QColor colour = palette().color(QPalette::Text);
  if (drop_.place == Drop::Into) {
    DrawSelectedText(painter, *drop_.item, true);
    painter.setPen(colour);
    painter.drawRect(TextRect(*drop_.item).adjusted(-1, -1, 0, 0));
    return;
  }
  const QRect row = visualItemRect(drop_.item);
  // QRect::bottom is the last row of pixels inside, hence the 1. For a row at 100 with height 20
  // the two pixel line lies on 99 and 100, or on 119 and 120.
  const int y = drop_.place == Drop::Before ? row.top() : row.bottom() + 1;
  painter.fillRect(1, y - 1, viewport()->width() - 2, 2, colour);
}

void ProjectTreeView::dragEnterEvent(QDragEnterEvent* event) {
  // Drags from other places don't pass through startDrag, so scrolling at the edges has to be
  // started here.
  dragTimer_.start();
  dragMoveEvent(event);
  // Otherwise nothing more is heard of it.
  event->accept();
}

void ProjectTreeView::dragMoveEvent(QDragMoveEvent* event) {
  Drop drop;
  const bool possible = FindDrop(*event, drop);
  ShowDrop(possible ? drop : Drop());
  if (!possible) return event->ignore();
  if (event->mimeData()->hasUrls()) return AcceptFiles(*event);
  event->setDropAction(Qt::MoveAction);
  event->accept();
}

void ProjectTreeView::dragLeaveEvent(QDragLeaveEvent*) {
  ShowDrop({});
}

// While something is dragged near the edges or beyond them.
void ProjectTreeView::ScrollToMouse() {
  constexpr int kEdge = 8;
  // Leaving the tree does not stop the timer, since scrolling goes on beyond the edges. The first
  // tick with no button down ends it.
  if (QGuiApplication::mouseButtons() == Qt::NoButton) return dragTimer_.stop();
  const QPoint mouse = viewport()->mapFromGlobal(QCursor::pos());
  // Positions outside the viewport are negative or past its size and scroll as well. At a width of
  // 200, x below 8 steps back and x from 192 steps forward.
  const auto scroll = [](QScrollBar* bar, int at, int size) {
    if (at < kEdge)
      bar->triggerAction(QAbstractSlider::SliderSingleStepSub);
    else if (at >= size - kEdge)
      bar->triggerAction(QAbstractSlider::SliderSingleStepAdd);
  };
  scroll(horizontalScrollBar(), mouse.x(), viewport()->width());
  scroll(verticalScrollBar(), mouse.y(), viewport()->height());
}

void ProjectTreeView::dropEvent(QDropEvent* event) {
  dragTimer_.stop();
  Drop drop;
  const bool possible = FindDrop(*event, drop);
  ShowDrop({});
  if (!possible) return event->ignore();
  event->accept();
  Element* const target = ElementOf(drop.item);
  if (event->mimeData()->hasUrls()) {
    AcceptFiles(*event);
    // The deferred call gets nothing but names, so the target is passed on as the current item of
    // the tree.
    setCurrentItem(const_cast<QTreeWidgetItem*>(drop.item));
    // The program that the files come from waits until the drop is over.
    QTimer::singleShot(0, this,
                       [this, names = FilesOf(event->mimeData()->urls())] { Guard([&] { DropFiles(names); }); });
    return;
  }
  if (event->source() != this) {
    // Copied out now, because the event and its data are gone when the timer fires.
    const std::string name = event->mimeData()->data(QLatin1String(TTextDragControlObject::Tab)).toStdString();
    setCurrentItem(const_cast<QTreeWidgetItem*>(drop.item));
    QTimer::singleShot(0, this, [this, name] { Guard([&] { AddFiles({name}); }); });
    return;
  }
  // A copy for the timer, as the member may stand for another drag by then. The change count tells
  // whether target and dragged can still be used; when it differs, the move is dropped.
  Element* const dragged = dragged_;
  // A refusal is told, and the drag has to be over by then.
  QTimer::singleShot(0, this, [=, this, seen = changes_] {
    if (seen != changes_) return;
    Guard([&] {
      // A file only goes into a node; FindDrop gives it no place beside one.
      if (NodeTree::IsFile(*dragged))
        return Change(u"移動操作の中止"_s, [&] { return &nodes_.MoveFile(*target, *dragged); });
      if (drop.place == Drop::Into) return MoveNode(target, *dragged, -1);
      Element* owner = NodeTree::Owner(*target);
      std::vector<Element*> siblings = nodes_.NodesOf(owner);
      // The place is counted without the dragged node. With A, B, C, D and A dropped after C, the
      // rest is B, C, D, C has index 1, and A goes to 2: B, C, A, D.
      std::erase(siblings, dragged);
      const auto place = std::ranges::find(siblings, target) - siblings.begin();
      MoveNode(owner, *dragged, static_cast<int>(place) + (drop.place == Drop::After));
    });
  });
}

void ProjectTreeView::DropFiles(std::vector<std::string> names) {
  names = WithFilesOfFolders(names);
  // A single file is taken without asking. Otherwise the user chooses kinds and may cancel; the
  // choice can also leave no names, which is why emptiness is tested afterwards.
  if (names.size() > 1 && !ChooseKinds(names, workbench_.documents.editorProps)) return;
  if (!names.empty()) AddFiles(names);
}

}  // namespace vexlor
