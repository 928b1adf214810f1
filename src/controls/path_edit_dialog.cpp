/*
 * Splits a line of text into a list, lets the user edit it in a dialog and joins it again on
 * confirmation. The entry field follows the current item, and UpdateButtons works out from field
 * and list which commands are allowed, so that the buttons add no empty text and no second equal
 * one. Moving and removing rows block the list's signals, because a change of the current item
 * would overwrite what is typed in the field.
 */
#include "controls/path_edit_dialog.h"

#include "controls/dialog_buttons.h"
#include "foundation/dialog_look.h"
#include "foundation/folder_browser.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

TPathEditDlg::TPathEditDlg(QWidget* owner) : QDialog(owner) {
  setObjectName(u"PathEditDlg"_s);
  title_ = new QLabel;
  title_->setTextFormat(Qt::PlainText);
  list_ = new QListWidget;
  // Ctrl with an arrow and Delete must reach eventFilter before the list handles them itself.
  list_->installEventFilter(this);
  entry_ = new QLineEdit;
  browseButton_ = new QToolButton;
  browseButton_->setText(u"..."_s);
  auto arrow = [this](Qt::ArrowType type, int step) {
    auto* made = new QToolButton;
    made->setArrowType(type);
    made->setAutoRaise(true);
    made->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    connect(made, &QToolButton::clicked, this, [=, this] { Move(step); });
    return made;
  };
  replace_ = MakeButton(u"置換(&R)"_s, "", [this] {
    // There is a current item here, since the button is enabled only with one. Afterwards the text
    // is in the list, so replace and append are disabled.
    list_->currentItem()->setText(entry_->text());
    UpdateButtons();
  });
  append_ = MakeButton(u"追加(&A)"_s, "", [this] { Append(); });
  remove_ = MakeButton(u"削除(&D)"_s, "", [this] { Remove(); });

  auto* top = new QHBoxLayout;
  top->addWidget(title_, 1);
  top->addWidget(MakeButton(u"ソート(&S)"_s, "", [this] { list_->sortItems(); }));
  top->addWidget(MakeButton(u"クリア(&C)"_s, "", [this] {
    Clear();
    UpdateButtons();
  }));
  auto* arrows = new QVBoxLayout;
  arrows->addWidget(arrow(Qt::UpArrow, -1));
  arrows->addWidget(arrow(Qt::DownArrow, 1));
  auto* changes = new QHBoxLayout;
  changes->addStretch();
  for (QPushButton* change : {replace_, append_, remove_}) changes->addWidget(change);
  QDialogButtonBox* buttons = MakeDialogButtons(*this, u"OK"_s, u"ｷｬﾝｾﾙ"_s);

  auto* layout = new QGridLayout(this);
  layout->addLayout(top, 0, 0);
  layout->addWidget(list_, 1, 0);
  layout->addLayout(arrows, 1, 1);
  layout->addWidget(entry_, 2, 0);
  layout->addWidget(browseButton_, 2, 1);
  layout->addLayout(changes, 3, 0);
  layout->addWidget(buttons, 4, 0, 1, 2);
  resize(420, 340);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);

  connect(list_, &QListWidget::currentItemChanged, this, [this] { SelectionChanged(); });
  connect(entry_, &QLineEdit::textChanged, this, [this] { UpdateButtons(); });
}

bool TPathEditDlg::Execute(const std::string& what, std::string& line, BrowseFunction browse) {
  setWindowTitle(ToUnicode(what) + u"の編集"_s);
  title_->setText(ToUnicode(what) + u"の一覧:"_s);
  browseButton_->setVisible(static_cast<bool>(browse));
  // The handler refers to the arguments of this call. That of an earlier run is dropped first, or
  // a click would start it as well.
  browseButton_->disconnect(this);
  connect(browseButton_, &QToolButton::clicked, this,
          [&] { Guard([&] { entry_->setText(ToUnicode(browse(what, FromUnicode(entry_->text())))); }); });
  Clear();
  for (const std::string& item : SplitText(line, Separator, EscapeChar)) list_->addItem(ToUnicode(item));
  UpdateButtons();
  entry_->setFocus();
  if (exec() != Accepted) return false;
  if (append_->isEnabled()) Append();  // typed, but not added
  // Reached only on confirmation; after a cancel the caller's line is unchanged. Items "src" and
  // "lib" become "src;lib" with the usual separator, and an empty list gives an empty line.
  line.clear();
  for (int i = 0; i < list_->count(); ++i) {
    if (i > 0) line += Separator;
    line += FromUnicode(list_->item(i)->text());
  }
  return true;
}

void TPathEditDlg::Clear() {
  list_->clear();
  list_->setCurrentIndex({});  // else the keyboard takes the first item on its way through the list
}

void TPathEditDlg::SelectionChanged() {
  entry_->setText(list_->currentItem() ? list_->currentItem()->text() : QString());
  // Needed even though setText can lead here too: when the text stays the same there is no signal,
  // yet replace and remove depend on the current item.
  UpdateButtons();
}

void TPathEditDlg::UpdateButtons() {
  const QString text = entry_->text();
  // Case counts, so "Src" can be added beside "src".
  const bool isNew = !text.isEmpty() && list_->findItems(text, Qt::MatchExactly | Qt::MatchCaseSensitive).isEmpty();
  append_->setEnabled(isNew);
  replace_->setEnabled(isNew && list_->currentItem());
  remove_->setEnabled(list_->currentItem());
}

void TPathEditDlg::Append() {
  const int row = list_->currentRow();
  // Goes in before the current item, which moves down by one, or to the end when there is none.
  list_->insertItem(row < 0 ? list_->count() : row, entry_->text());
  UpdateButtons();
}

void TPathEditDlg::Remove() {
  const int row = list_->currentRow();
  if (row < 0) return;
  // The button still tells the state before the removal: once the item is gone, its own text would
  // count as new.
  const bool isNew = append_->isEnabled();
  {
    const QSignalBlocker quiet(list_);
    delete list_->takeItem(row);
    // The next item moves up into the row and becomes current. Removing row 2 of three gives
    // min(2, 1) = 1, the new last one; an emptied list gives -1, no current item.
    list_->setCurrentRow(std::min(row, list_->count() - 1));
  }
  // What was typed or chosen in place of the last item stays, to be added.
  if (list_->currentItem() || !isNew) return SelectionChanged();
  UpdateButtons();
}

void TPathEditDlg::Move(int step) {
  const int row = list_->currentRow(), to = row + step;
  if (row < 0 || to < 0 || to >= list_->count()) return;
  const QSignalBlocker quiet(list_);
  // The item is taken out before the insertion, so the target counts in the shortened list. Moving
  // row 0 of a, b, c down leaves b, c, and inserting at 1 gives b, a, c.
  list_->insertItem(to, list_->takeItem(row));
  list_->setCurrentRow(to);
}

bool TPathEditDlg::eventFilter(QObject* object, QEvent* event) {
  if (object != list_ || event->type() != QEvent::KeyPress) return QDialog::eventFilter(object, event);
  const auto* key = static_cast<QKeyEvent*>(event);
  // Arrows of the keypad carry this extra modifier and would fail the comparison with Ctrl alone.
  const auto modifiers = key->modifiers() & ~Qt::KeypadModifier;
  if (modifiers == Qt::ControlModifier && (key->key() == Qt::Key_Up || key->key() == Qt::Key_Down)) {
    Move(key->key() == Qt::Key_Up ? -1 : 1);
  } else if (key->key() == Qt::Key_Delete) {
    Remove();
  } else {
    // Hands the key on to the list; true would swallow it.
    return false;
  }
  return true;
}

std::string BrowsePathEditFolder(const std::string& what, const std::string& text) {
  TFolderBrowser browser(QApplication::activeWindow());
  browser.Folder = text;
  return browser.Execute(what + ":") ? browser.Folder : text;
}

}  // namespace vexlor
