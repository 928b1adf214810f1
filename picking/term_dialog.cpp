#include "picking/term_dialog.h"

#include "controls/ex_header.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char appearance[] = "\\SOFTWARE\\Orvana\\VexlorTransition\\Appearance";
constexpr char section[] = "TermImportFilterDlg";

}  // namespace

TermDialog::TermDialog(AnchorLists& lists, QWidget& parent)
    : QDialog(&parent, Qt::Tool), lists_(lists), list_(lists.List(AnchorKind::Term)) {
  setObjectName(u"TermImportFilterDlg"_qs);
  setWindowTitle(u"TERM から復元"_qs);
  // Closing destroys the dialog, so the destructor is the place where the size is stored and the
  // list is detached.
  setAttribute(Qt::WA_DeleteOnClose);
  setMinimumSize(357, 124);
  auto* rows = new QVBoxLayout(this);
  rows->addWidget(new QLabel(u"リストから抽出したい終端子を選択してください:"_qs));

  auto* frame = new QFrame;
  frame->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
  auto* inside = new QVBoxLayout(frame);
  inside->setContentsMargins({});
  inside->setSpacing(0);
  header_ = new TExHeader;
  header_->Add({.Text = u"やり終えたこと"_qs, .Width = 371, .AutoSize = true});
  header_->Add({.Text = u"モジュール"_qs, .Width = 151, .AutoSize = true});
  header_->SetAutoSizeMode(asExtend2);
  view_ = new VirtualList;
  view_->setObjectName(u"TermListView"_qs);
  view_->setFrameShape(QFrame::NoFrame);
  header_->OnSectionResize = [this](int) { view_->viewport()->update(); };
  view_->OnOpen = [this] { Open(); };

  filterBar_ = new QWidget;
  auto* bar = new QHBoxLayout(filterBar_);
  bar->setContentsMargins(2, 1, 4, 1);
  filter_ = new QLineEdit;
  filter_->setObjectName(u"PickingFilterEd"_qs);
  auto* all = new QCheckBox(u"AND条件(&A)"_qs);
  // Both boxes take their state before they are connected, so this does not write back to the
  // list.
  all->setChecked(list_.GetAndCondition());
  auto* matchCase = new QCheckBox(u"大/小文字区別(&C)"_qs);
  matchCase->setChecked(list_.GetMatchCase());
  bar->addWidget(new QLabel(u"ﾌｨﾙﾀ："_qs));
  bar->addWidget(filter_, 1);
  bar->addWidget(all);
  bar->addWidget(matchCase);
  filterBar_->hide();
  inside->addWidget(header_);
  inside->addWidget(view_, 1);
  inside->addWidget(filterBar_);
  rows->addWidget(frame, 1);

  auto* buttons = new QHBoxLayout;
  auto* find = new QPushButton(u"ピッキングフィルタ(&P)"_qs);
  todo_ = new QPushButton(u"TODOに復元(&T)"_qs);
  mark_ = new QPushButton(u"マーカーに復元(&M)"_qs);
  buttons->addWidget(find);
  buttons->addStretch();
  buttons->addWidget(todo_);
  buttons->addWidget(mark_);
  rows->addLayout(buttons);
  // Push buttons in a dialog are auto-default, and Enter in the filter field or the list would
  // otherwise click one of them.
  for (QPushButton* button : {find, todo_, mark_}) button->setAutoDefault(false);

  connect(find, &QPushButton::clicked, this, [this] { Guard([this] { OpenPickingFilter(); }); });
  connect(todo_, &QPushButton::clicked, this, [this] { Guard([this] { Restore(TodoCode); }); });
  // The primary mark is looked up at the click, so a change made while the dialog is open counts.
  connect(mark_, &QPushButton::clicked, this, [this] { Guard([this] { Restore(lists_.Rules().primary); }); });
  connect(all, &QCheckBox::toggled, this, [this](bool on) { list_.SetAndCondition(on); });
  connect(matchCase, &QCheckBox::toggled, this, [this](bool on) { list_.SetMatchCase(on); });
  filterTimer_.setSingleShot(true);
  filterTimer_.setInterval(250);
  connect(&filterTimer_, &QTimer::timeout, this, [this] { list_.SetFilterText(FromUnicode(filter_->text())); });
  // Each edit restarts the 250 ms, so three letters typed 100 ms apart filter once, 250 ms after
  // the last. The signal textEdited does not fire for setText, so filling the field in
  // OpenPickingFilter starts no timer.
  connect(filter_, &QLineEdit::textEdited, this, [this] { filterTimer_.start(); });
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  const RegistryIniFile place(appearance);
  // A stored size is brought into range before use: a width of 100 becomes 357, the minimum set
  // above.
  resize(std::clamp(place.ReadInteger(section, "Width", 560), 357, 4000),
         std::clamp(place.ReadInteger(section, "Height", 280), 124, 4000));

  list_.SetHeader(header_);
  list_.SetListView(view_);
  // Works on a copy of the current rules, so that apart from the search for TERM everything stays
  // as set.
  MarkRules rules = lists_.Rules();
  rules.term = true;
  lists_.SetRules(std::move(rules));
  view_->setFocus();
}

TermDialog::~TermDialog() {
  // The widgets are destroyed by the base class after this body, and the list must not hold
  // pointers to them by then.
  list_.SetListView(nullptr);
  list_.SetHeader(nullptr);
  Guard([this] {
    RegistryIniFile place(appearance);
    place.WriteInteger(section, "Width", width());
    place.WriteInteger(section, "Height", height());
  });
}

void TermDialog::EnableRestoreButtons(bool on) {
  todo_->setEnabled(on);
  mark_->setEnabled(on);
}

void TermDialog::OpenPickingFilter() {
  filterBar_->show();
  list_.SetFilterEnabled(true);
  // The text from the last use comes back selected, so typing replaces it.
  filter_->setText(ToUnicode(list_.GetFilterText()));
  filter_->selectAll();
  filter_->setFocus();
}

void TermDialog::Restore(MarkCode code) {
  lists_.ChangeMarkWords(lists_.Selected(AnchorKind::Term), [=](const FoundMark&) { return code; });
}

void TermDialog::Open() {
  // With several entries selected, the jump goes to the first. Afterwards the dialog takes
  // activation and focus back.
  if (const auto selected = lists_.Selected(AnchorKind::Term); !selected.empty()) lists_.GoTo(*selected[0]);
  activateWindow();
  view_->setFocus();
}

// Escape leaves the filter first, then the selection, then the dialog.
void TermDialog::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && filterBar_->isVisible()) {
    filterBar_->hide();
    list_.SetFilterEnabled(false);
    view_->setFocus();
  } else if (event->key() == Qt::Key_Escape && view_->FocusedRow() >= 0) {
    view_->Select(-1);
  } else {
    // For Escape the base class rejects the dialog, which closes it.
    QDialog::keyPressEvent(event);
  }
}

}  // namespace vexlor
