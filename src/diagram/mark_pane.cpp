#include "diagram/mark_pane.h"

#include "controls/ex_header.h"
#include "controls/menu_items.h"
#include "controls/text_drag.h"
#include "controls/virtual_list.h"
#include "foundation/input_history.h"
#include "picking/anchor_view.h"
#include "picking/filter_bar.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

MarkPane::MarkPane(TodoWindow& todo) : todo_(todo) {
  setObjectName(u"PickingPanel"_s);
  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  view_ = new AnchorView(todo, AnchorKind::Uuid, u"UuidListView"_s, u"ユニバーサルユニークID"_s);
  view_->Header.setObjectName(u"UuidHeader"_s);
  view_->List.OnOpen = [this] { Open(); };
  view_->List.OnPopupMenu = [this](QPoint position) { ShowMenu(position); };
  view_->List.OnKeyDown = [this](QKeyEvent& event) { return KeyDown(event); };
  // A press on one of several selected rows keeps them all for the drag.
  view_->List.setDragEnabled(true);
  // Without tracking, moves would come only while a button is down, and OnHover would hear
  // nothing.
  view_->List.viewport()->setMouseTracking(true);
  view_->List.viewport()->installEventFilter(this);
  view_->List.installEventFilter(this);
  filterBar_ = new FilterBar([this] { return &todo_.Lists.List(AnchorKind::Uuid); });
  rows->addWidget(view_, 1);
  rows->addWidget(filterBar_);
  filterBar_->Sync();
  todo_.Sort(AnchorKind::Uuid);

  // The pane needs the rule for these IDs. It is switched on in a copy, and the rules are set
  // again only if it was off.
  MarkRules rules = todo_.Lists.Rules();
  if (rules.uuid) return;
  rules.uuid = true;
  todo_.Lists.SetRules(std::move(rules));
}

// Left to the QWidget base, the two would be deleted only after the members of this class, which
// their callbacks use. The filters go first, so that no event of the dying list comes back here.
MarkPane::~MarkPane() {
  view_->List.viewport()->removeEventFilter(this);
  view_->List.removeEventFilter(this);
  delete filterBar_;
  delete view_;
}

std::vector<TTodoAnchor*> MarkPane::Selected() const {
  return todo_.Lists.Selected(AnchorKind::Uuid);
}

void MarkPane::ShowPickingFilter() {
  filterBar_->Open();
}

void MarkPane::SetFilterText(const std::string& text) {
  filterBar_->SetText(text);
}

void MarkPane::ApplySettings(int completion, const QPalette& palette, const QFont& font) {
  filterBar_->SetCompletion(completion);
  filterBar_->Sync();
  view_->List.setPalette(palette);
  view_->List.setFont(font);
  view_->Header.SetMarkType(todo_.MarkType());
}

void MarkPane::Open() {
  const std::vector<TTodoAnchor*> selected = Selected();
  if (selected.empty()) return;
  // The place is read before the jump and kept as a string, so OnOpened doesn't depend on the
  // anchor still being there.
  const std::string place = PlaceText(*selected[0]);
  todo_.Lists.GoTo(*selected[0]);
  filterBar_->KeepText(todo_.Lists.List(AnchorKind::Uuid), HistoryMaxCount());
  if (OnOpened) OnOpened(place);
}

bool MarkPane::KeyDown(QKeyEvent& event) {
  // The result tells whether the key was used here. Delete counts only without modifiers, so
  // Shift+Delete is not taken.
  if (event.key() == Qt::Key_Escape)
    view_->List.Select(-1);
  else if (event.key() == Qt::Key_Delete && event.modifiers() == Qt::NoModifier)
    todo_.Delete(AnchorKind::Uuid);
  else if (event.matches(QKeySequence::Copy))
    todo_.CopyTexts(AnchorKind::Uuid);
  else
    return false;
  return true;
}

void MarkPane::ShowMenu(QPoint position) {
  const std::vector<TTodoAnchor*> selected = Selected();
  // The menu searches for the ID of the first selected row, copied before the menu opens; without
  // a selection it is empty.
  const std::string id = selected.empty() ? "" : SplitUuidText(selected[0]->mark).first;
  QMenu menu;
  menu.setDefaultAction(AddItem(menu, u"移動(&G)\tEnter"_s, !selected.empty(), [this] { Open(); }));
  // OnMark here and OnFind below are called without a check, so the owner has to set both before
  // the menu can be used.
  AddItem(menu, u"チャートマーキング(&M)"_s, !selected.empty(), [this] { OnMark(); });
  AddItem(menu, u"削除(&D)\tDelete"_s, !selected.empty() && !todo_.IsStopped(),
          [this] { todo_.Delete(AnchorKind::Uuid); });
  menu.addSeparator();
  AddItem(menu, u"ピッキングフィルタ(&P)"_s, true, [this] { ShowPickingFilter(); });
  AddItem(menu, u"チャートを検索(&F)..."_s, true, [this, id] { OnFind(id); });
  menu.addSeparator();
  todo_.AddListSwitches(menu);
  menu.exec(position);
}

// Returning true keeps the event from the list. Presses and moves without the left button pass
// through; moves with it are all swallowed, so the list never starts a drag of its own.
bool MarkPane::eventFilter(QObject*, QEvent* event) {
  // The toolkit would go to the next field.
  if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Backtab) {
    Guard([this] { ShowPickingFilter(); });
    return true;
  }
  if (event->type() == QEvent::Leave && OnHover) OnHover({});
  if (event->type() != QEvent::MouseMove && event->type() != QEvent::MouseButtonPress) return false;
  const auto& mouse = static_cast<const QMouseEvent&>(*event);
  if (event->type() == QEvent::MouseButtonPress) {
    // The start of a possible drag; the press itself goes on to the list, which selects the row.
    press_ = mouse.pos();
    return false;
  }
  if (!(mouse.buttons() & Qt::LeftButton)) {
    const TTodoAnchorList& list = todo_.Lists.List(AnchorKind::Uuid);
    const int row = view_->List.indexAt(mouse.pos()).row();
    // Below the last row indexAt gives -1, and the view may still show more rows than the list
    // has; both count as no place.
    if (OnHover) OnHover(row >= 0 && row < list.Count() ? PlaceText(*list.GetItem(row)) : "");
    return false;
  }
  const QPoint way = mouse.pos() - press_;
  // The larger of the two distances decides: a way of (3, 2) is still a click, (4, 0) starts the
  // drag.
  if (std::max(std::abs(way.x()), std::abs(way.y())) < 4) return true;
  // The row may be older than the text, and its mark gone.
  if (const std::vector<TTodoAnchor*> selected = Selected(); !selected.empty()) {
    // The dragged text's top left corner is at the mouse, where that of the first box will be.
    const auto [id, caption] = SplitUuidText(selected[0]->mark);
    auto* drag = new TTextDragControlObject(&view_->List, MimeType, {}, palette().color(QPalette::Highlight), font(),
                                            ToUnicode(caption.empty() ? id : caption));
    drag->setHotSpot({});
    drag->exec(Qt::CopyAction);
  }
  return true;
}

}  // namespace vexlor
