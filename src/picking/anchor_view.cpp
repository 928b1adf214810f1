/*
 * Shows one list of marks below a header with two columns and turns clicks into commands. The
 * constructor hands header and view to the shared TTodoAnchorList, which supplies the rows, and
 * the destructor takes both back. An event filter on the rows handles tool tips and check boxes
 * before the view sees them.
 */
#include "picking/anchor_view.h"

#include "controls/ex_header.h"
#include "foundation/dialog_look.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

AnchorView::AnchorView(TodoWindow& window, AnchorKind kind, const QString& listName, const QString& caption)
    : Kind(kind), Header(*new TExHeader), List(*new VirtualList), window_(window) {
  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  rows->addWidget(&Header);
  rows->addWidget(&List, 1);
  setFocusProxy(&List);
  Header.SetAutoSizeMode(asExtend2);
  Header.Add({.Text = caption, .Width = 616, .AutoSize = true});
  Header.Add({.Text = u"モジュール"_s, .Width = 158, .AutoSize = true});
  Header.FixColumn = Header.Count() - 1;  // the rows' own stay where they are
  Header.SetMarkType(window.MarkType());
  Header.OnSectionResize = [this](int) {
    List.viewport()->update();
    window_.ShareWidths(Header);
  };
  // A second click turns the order round.
  Header.OnSectionClick = [this](int section) {
    // Each column has two modes, rising and falling. A click on section 1 leads from Text (0) to
    // 2, the next one to 2 + 1 - 0 = 3, and one more to 2 + 1 - 1 = 2.
    const int mode = window_.SortMode(), first = section * 2;
    window_.SetSortMode(static_cast<AnchorOrder::Mode>(mode / 2 == section ? first + 1 - mode % 2 : first));
  };
  List.setObjectName(listName);
  List.setFrameShape(QFrame::NoFrame);
  List.viewport()->installEventFilter(this);

  TTodoAnchorList& list = window_.Lists.List(kind);
  list.SetHeader(&Header);
  list.ShowSortMode(window_.SortMode());
  list.SetListView(&List);
}

AnchorView::~AnchorView() {
  List.viewport()->removeEventFilter(this);
  // The view and the header are children and die after this body, so the list must let go of them
  // here.
  TTodoAnchorList& list = window_.Lists.List(Kind);
  list.SetListView(nullptr);
  list.SetHeader(nullptr);
}

bool AnchorView::eventFilter(QObject*, QEvent* event) {
  const TTodoAnchorList& list = window_.Lists.List(Kind);
  if (event->type() == QEvent::ToolTip) {
    const auto& help = static_cast<const QHelpEvent&>(*event);
    const int row = List.indexAt(help.pos()).row();
    // Until the next ShowChanges the view may still have rows that the list has lost.
    if (row < 0 || row >= list.Count()) return false;
    QToolTip::showText(help.globalPos(), HintText(ToUnicode(PlaceText(*list.GetItem(row)))), &List);
    return true;
  }
  // A double click on a check box is nothing more than a click.
  const bool press = event->type() == QEvent::MouseButtonPress;
  if (Kind != AnchorKind::Todo || (!press && event->type() != QEvent::MouseButtonDblClick)) return false;
  const auto& mouse = static_cast<const QMouseEvent&>(*event);
  const int row = List.indexAt(mouse.position().toPoint()).row();
  if (mouse.button() != Qt::LeftButton || row < 0 || mouse.position().x() >= TTodoAnchorList::checkWidth) return false;
  if (press)
    Guard([&] {
      // ToggleDone gets the selection, so the clicked row must be in it first.
      List.Select(row);
      window_.Lists.ToggleDone(window_.Lists.Selected(Kind));
    });
  return true;
}

}  // namespace vexlor
