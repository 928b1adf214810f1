/*
 * Builds a row of controls that narrows whatever list list_() returns at that moment. Typing
 * starts scanTimer_; when it fires, or when a command needs the result sooner, ApplyText hands the
 * text to the list. Sync goes the other way and fills the controls from the list, with the panel's
 * visibility deciding whether filtering is on. Keys pressed in the field pass through eventFilter
 * to KeyDown, which moves or opens the selection in the list's view.
 */
#include "picking/filter_bar.h"

#include "controls/auto_complete_combo_box.h"
#include "controls/shine_speed_button.h"
#include "controls/virtual_list.h"
#include "foundation/text_helpers.h"
#include "picking/picking_filter.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

FilterBar::FilterBar(List list) : list_(std::move(list)) {
  setObjectName(u"PickingFilterPanel"_s);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(2, 1, 4, 1);
  row->setSpacing(4);
  auto* close = new TShineSpeedButton;
  close->setObjectName(u"PickingFilterCloseBtn"_s);
  close->SetCaption(u"×"_s);
  close->setToolTip(u"ピッキングフィルタを閉じる"_s);
  close->setFixedSize(20, 20);
  MakeFlat(*close);
  close->OnClick = [this] { Close(); };
  text_ = new TAutoCompleteComboBox;
  text_->setObjectName(u"PickingFilterCombo"_s);
  text_->SetEditable(true);
  text_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  text_->installEventFilter(this);
  condition_ = new QPushButton;
  condition_->setObjectName(u"PickingFilterMenuBtn"_s);
  condition_->setToolTip(u"フレーズではなく、スペースで区切られた語句をAND条件でフィルタ掛けする"_s);
  condition_->setFlat(true);
  condition_->installEventFilter(this);
  confirm_ = new QPushButton;
  confirm_->setObjectName(u"PickingFilterExecBtn"_s);
  confirm_->setFlat(true);
  matchCase_ = new QCheckBox;
  matchCase_->setObjectName(u"PickingFilterMatchCaseCBox"_s);
  row->addWidget(close);
  row->addWidget(new QLabel(u"ﾌｨﾙﾀ："_s));
  row->addWidget(text_, 1);
  for (QWidget* widget : std::initializer_list<QWidget*>{condition_, confirm_, matchCase_}) row->addWidget(widget);
  // Starts closed; Sync takes a hidden bar to mean that the filter is off.
  hide();

  scanTimer_.OnTimer = [this] { ApplyText(); };
  connect(text_, &QComboBox::editTextChanged, this, [this] {
    // Switching the timer off and on restarts the wait, so a fast typist triggers one filtering
    // after the last key.
    scanTimer_.SetEnabled(false);
    scanTimer_.SetEnabled(true);
  });
  connect(condition_, &QPushButton::clicked, this, [this] { Guard([this] { ToggleAndCondition(); }); });
  connect(confirm_, &QPushButton::clicked, this, [this] { Guard([this] { OpenSelected(); }); });
  connect(matchCase_, &QCheckBox::clicked, this, [this](bool on) {
    Guard([&] {
      // Pending text goes first, so that the list has it when the new setting arrives.
      ApplyText();
      if (TFindPickingFilterBase* list = list_()) list->SetMatchCase(on);
      text_->setFocus();
    });
  });
  connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
    // The bar and its list share a parent, so focus in either one counts.
    const bool focused = now && parentWidget() && parentWidget()->isAncestorOf(now);
    if (std::exchange(focused_, focused) != focused) ShowCaptions();
  });
}

// The field that goes with it may have the keyboard, whose way must not lead back here.
FilterBar::~FilterBar() {
  // Qt would drop the connection only in the base class destructors, where the child widgets go
  // and the members used by the handler no longer exist.
  qApp->disconnect(this);
}

void FilterBar::Open() {
  // Has to come before Sync, which reads isHidden() to switch the filter on.
  show();
  Sync();
  text_->setFocus();
}

void FilterBar::Close() {
  hide();
  // With the bar hidden, this switches the list's filter off and empties the field.
  Sync();
  if (const TFindPickingFilterBase* list = list_(); list && list->GetListView()) list->GetListView()->setFocus();
}

void FilterBar::Sync() {
  TFindPickingFilterBase* list = list_();
  // Filling the field must not look like typing, which would start the timer and send the text
  // back.
  const QSignalBlocker quiet(text_);
  text_->clear();
  if (list) {
    list->SetFilterEnabled(!isHidden());
    if (completion_ != 0)
      for (const std::string& text : list->GetFilterCandidates()) text_->addItem(ToUnicode(text));
  }
  text_->SetText(list && !isHidden() ? list->GetFilterText() : std::string());
  text_->SelectAll();
  // Text typed for the list shown before must not reach the one that is shown now.
  scanTimer_.SetEnabled(false);
  ShowCaptions();
}

// Signals stay on here, unlike in Sync, so a changed text starts the timer and reaches the list
// through ApplyText.
void FilterBar::SetText(const std::string& text) {
  text_->SetText(text);
  text_->SelectAll();
}

void FilterBar::SetCompletion(int mode) {
  completion_ = mode;
  // Modes 1 to 3 complete while typing, with the mode itself as options. Mode 4 gives no
  // completion, but being nonzero it still lets Sync fill the drop-down list.
  text_->SetAutoCompleteEnabled(mode != 0 && mode < 4);
  text_->SetAutoCompleteOptions(mode & 3);
}

void FilterBar::KeepText(TFindPickingFilterBase& list, int most) {
  // Works with the text the list has, not with the field. Typing still pending has to be applied
  // before, since Sync replaces the field's text and stops the timer.
  if (!list.GetFilterEnabled() || completion_ == 0) return;
  list.AddFilterCandidate(Trim(list.GetFilterText()), most);
  Sync();
}

void FilterBar::ApplyText() {
  // The running timer is the sign that text is pending, so calling this again, or without any
  // typing, costs nothing.
  if (!scanTimer_.Enabled()) return;
  scanTimer_.SetEnabled(false);
  if (TFindPickingFilterBase* list = list_()) list->SetFilterText(text_->Text());
}

void FilterBar::OpenSelected() {
  // Filtering first, because it may change which row is selected.
  ApplyText();
  const TFindPickingFilterBase* list = list_();
  VirtualList* view = list ? list->GetListView() : nullptr;
  if (view && view->SelectedRow() >= 0 && view->OnOpen) view->OnOpen();
}

void FilterBar::MoveSelection(int rows) {
  ApplyText();
  // KeyDown has made sure that there is a list with a view.
  VirtualList& view = *list_()->GetListView();
  if (view.RowCount() == 0) return;
  const int selected = view.SelectedRow(), last = view.RowCount() - 1;
  // Without a selection, down starts at the first row and up at the last. Otherwise the move stops
  // at the ends: from row 3, -10 gives row 0.
  const int row = selected < 0 ? (rows > 0 ? 0 : last) : std::clamp(selected + rows, 0, last);
  if (row != selected) view.Select(row);
}

bool FilterBar::KeyDown(QKeyEvent& event) {
  const TFindPickingFilterBase* list = list_();
  // An open drop-down list needs these keys for itself.
  if (text_->GetDroppedDown() || text_->GetACDroppedDown()) return false;
  if (event.key() == Qt::Key_Escape) {
    Close();
    return true;
  }
  if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) {
    OpenSelected();
    return true;
  }
  if (!list || !list->GetListView()) return false;
  // One row less than fits, so that a row stays in view for orientation: 10 visible rows move by
  // 9. At least 1, or the key would do nothing in a tiny list.
  const int page = std::max(list->GetListView()->VisibleRowCount() - 1, 1);
  // Arrow keys of the numeric keypad carry a modifier of their own, which must not spoil the
  // comparison.
  const bool alt = (event.modifiers() & ~Qt::KeypadModifier) == Qt::AltModifier;
  switch (event.key()) {
    case Qt::Key_Up:
      MoveSelection(-1);
      return true;
    case Qt::Key_Down:
      MoveSelection(1);
      return true;
    case Qt::Key_PageUp:
      MoveSelection(-page);
      return true;
    case Qt::Key_PageDown:
      MoveSelection(page);
      return true;
    case Qt::Key_Left:
    case Qt::Key_Right:
      // Without Alt, the key moves the cursor in the field.
      if (!alt) return false;
      if (OnCyclePage) OnCyclePage(event.key() == Qt::Key_Left);
      text_->setFocus();
      return true;
    default:
      return false;
  }
}

bool FilterBar::eventFilter(QObject* object, QEvent* event) {
  bool taken = false;
  if (object == text_ && event->type() == QEvent::KeyPress)
    Guard([&] { taken = KeyDown(static_cast<QKeyEvent&>(*event)); });
  if (object == condition_ && event->type() == QEvent::MouseButtonRelease) {
    const Qt::MouseButton button = static_cast<QMouseEvent*>(event)->button();
    // The left button is left to the clicked signal. The event is passed on in either case.
    if (button != Qt::LeftButton) Guard([&] { ShowConditionMenu(); });
  }
  return taken || QWidget::eventFilter(object, event);
}

void FilterBar::ToggleAndCondition() {
  ApplyText();
  if (TFindPickingFilterBase* list = list_()) list->SetAndCondition(!list->GetAndCondition());
  ShowCaptions();
}

void FilterBar::ShowConditionMenu() {
  QMenu menu;
  const TFindPickingFilterBase* list = list_();
  QAction* item = menu.addAction(u"AND条件(&A)"_s);
  item->setCheckable(true);
  item->setChecked(list && list->GetAndCondition());
  // exec returns null when the menu is dismissed. The item's own check mark is not read; choosing
  // it toggles the state, and ToggleAndCondition asks for the list anew.
  if (menu.exec(condition_->mapToGlobal(QPoint(condition_->width(), condition_->height())))) ToggleAndCondition();
}

// The buttons have access keys only while the keyboard is in the panel; a document keeps them for itself.
void FilterBar::ShowCaptions() {
  const TFindPickingFilterBase* list = list_();
  const auto caption = [this](QString text, QStringView key) { return focused_ ? text + key.toString() : text; };
  condition_->setText(caption(!list ? u"条件"_s : list->GetAndCondition() ? u"AND条件"_s : u"フレーズ"_s, u"(&A)"));
  confirm_->setText(caption(u"確定"_s, u"(&X)"));
  matchCase_->setText(caption(u"大/小文字区別"_s, u"(&C)"));
  // setChecked doesn't emit clicked, so this doesn't set off the handler that writes to the list.
  matchCase_->setChecked(list && list->GetMatchCase());
}

}  // namespace vexlor
