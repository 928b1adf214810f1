#include "picking/term_dialog.h"

#include "controls/ex_header.h"
#include "foundation/dialog_look.h"
#include "foundation/remembered.h"
#include "picking/anchor_view.h"
#include "picking/filter_bar.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char section[] = "TermImportFilterDlg";

std::string ColumnWidth(int column) {
  return "LVColumnWidth." + std::to_string(column);
}

}  // namespace

TermDialog::TermDialog(TodoWindow& window, QWidget& parent) : QDialog(&parent), window_(window) {
  setObjectName(u"TermImportFilterDlg"_s);
  setWindowTitle(u"TERM から復元"_s);
  // Closing destroys the dialog, so its size is stored at each closing and ShowTerms has to make a
  // new one afterwards.
  setAttribute(Qt::WA_DeleteOnClose);
  setMinimumSize(357, 124);
  setSizeGripEnabled(true);
  auto* rows = new QVBoxLayout(this);
  rows->addWidget(new QLabel(u"リストから抽出したい終端子を選択してください:"_s));

  auto* frame = new QFrame;
  frame->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
  auto* inside = new QVBoxLayout(frame);
  inside->setContentsMargins({});
  inside->setSpacing(0);
  view_ = new AnchorView(window, AnchorKind::Term, u"TermListView"_s, u"やり終えたこと"_s);
  // It looks like the lists of the main window.
  if (const VirtualList* other = window.Lists.List(AnchorKind::Todo).GetListView()) view_->List.setFont(other->font());
  // Opening an entry can move the focus to its document. The dialog takes it back, so that the
  // user can go on through the list.
  view_->List.OnOpen = [this] {
    window_.OpenSelected(AnchorKind::Term, true);
    activateWindow();
    view_->setFocus();
  };
  view_->List.installEventFilter(this);
  filterBar_ = new FilterBar([this] { return &window_.Lists.List(AnchorKind::Term); });
  inside->addWidget(view_, 1);
  inside->addWidget(filterBar_);
  filterBar_->Sync();
  rows->addWidget(frame, 1);

  auto* buttons = new QHBoxLayout;
  auto* find = new QPushButton(u"ピッキングフィルタ(&P)"_s);
  todo_ = new QPushButton(u"TODOに復元(&T)"_s);
  mark_ = new QPushButton(u"マーカーに復元(&M)"_s);
  auto* words = new QToolButton;
  words->setObjectName(u"MarkListSB"_s);
  words->setArrowType(Qt::DownArrow);
  words->setAutoRaise(true);
  buttons->addWidget(find);
  buttons->addStretch();
  buttons->addWidget(todo_);
  buttons->addWidget(mark_);
  buttons->addWidget(words);
  rows->addLayout(buttons);
  // Push buttons in a QDialog are auto-default, and Enter would press one of them while the focus
  // is elsewhere in the dialog.
  for (QPushButton* button : {find, todo_, mark_}) button->setAutoDefault(false);

  connect(find, &QPushButton::clicked, this, [this] { Guard([this] { OpenPickingFilter(); }); });
  connect(todo_, &QPushButton::clicked, this, [this] { Guard([this] { Restore(TodoCode); }); });
  // The primary word is asked for at the click, since the menu of the arrow button can change it
  // while the dialog is open.
  connect(mark_, &QPushButton::clicked, this, [this] { Guard([this] { Restore(window_.Lists.Rules().primary); }); });
  connect(words, &QToolButton::clicked, this, [this, words] {
    QMenu menu;
    window_.AddPrimaryWords(menu);
    // Lines up the right edges: with a button 20 wide and a menu 100 wide, the menu starts 80
    // pixels left of the button.
    menu.exec(words->mapToGlobal(QPoint(words->width() - menu.sizeHint().width(), words->height())));
  });
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  const RegistryIniFile place(RememberedKey("Appearance"));
  // A stored width of 100 becomes 357, the minimum set above, and without a stored value the
  // dialog is 560 wide.
  resize(std::clamp(place.ReadInteger(section, "Width", 560), 357, 4000),
         std::clamp(place.ReadInteger(section, "Height", 280), 124, 4000));
  for (int i = 0; i < 2; ++i)
    if (const int width = place.ReadInteger(section, ColumnWidth(i), 0); width > 0)
      view_->Header.SetWidth(i, std::min(width, 4000));

  window_.Sort(AnchorKind::Term);
  // Switched on here because ShowTerms assigns terms_ after this constructor has returned, so the
  // flag can't be derived from that pointer yet.
  MarkRules rules = window_.Lists.Rules();
  rules.term = true;
  window_.Lists.SetRules(std::move(rules));
  view_->setFocus();
}

TermDialog::~TermDialog() {
  // Must come before the deletions below, as the column widths are read from view_.
  StoreRemembered([this] {
    RegistryIniFile place(RememberedKey("Appearance"));
    place.WriteInteger(section, "Width", width());
    place.WriteInteger(section, "Height", height());
    for (int i = 0; i < 2; ++i) place.WriteInteger(section, ColumnWidth(i), view_->Header.Width(i));
  });
  // Removed first, so that events sent while the view is destroyed don't come to a dialog that is
  // itself going.
  view_->List.removeEventFilter(this);
  // Both are deleted here, the bar before the view, instead of being left to the QWidget
  // destructor, which runs when this class's part is already gone.
  delete filterBar_;
  delete view_;
}

void TermDialog::EnableRestoreButtons(bool on) {
  todo_->setEnabled(on);
  mark_->setEnabled(on);
}

void TermDialog::OpenPickingFilter() {
  filterBar_->Open();
}

void TermDialog::Restore(MarkCode word) {
  window_.ChangeWords(AnchorKind::Term, word);
}

// Shift+Tab goes from the list to the filter.
bool TermDialog::eventFilter(QObject* object, QEvent* event) {
  // Returning false lets an event go on to the list. True for Shift+Tab, which Qt reports as
  // Key_Backtab, keeps Qt from moving the focus as well.
  if (object != &view_->List || event->type() != QEvent::KeyPress) return false;
  if (static_cast<QKeyEvent&>(*event).key() != Qt::Key_Backtab) return false;
  OpenPickingFilter();
  return true;
}

// Escape leaves the selection first, then the dialog.
void TermDialog::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && view_->List.FocusedRow() >= 0)
    view_->List.Select(-1);
  else if (window_.IsKeyOf("FindPicking1", *event))
    OpenPickingFilter();
  else
    QDialog::keyPressEvent(event);
}

}  // namespace vexlor
