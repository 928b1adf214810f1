/*
 * Asks the user for a line of text or a choice from a list in a small modal dialog. One dialog
 * holds both an edit field and a combo box; each query method fills the one it needs, and Ask then
 * shows that one, hides the other and runs the dialog. The free functions build a new dialog for
 * each question and differ in what a cancel gives back.
 */
#include "controls/input_query.h"

#include "foundation/dialog_look.h"
#include "platform/text.h"

namespace vexlor {

TComboInputQueryDlg::TComboInputQueryDlg() : QDialog(QApplication::activeWindow()) {
  prompt_ = new QLabel;
  // Plain text keeps a prompt with angle brackets from being read as markup.
  prompt_->setTextFormat(Qt::PlainText);
  edit_ = new QLineEdit;
  combo_ = new QComboBox;
  auto* buttons = new QDialogButtonBox;
  buttons->addButton(QStringLiteral("OK"), QDialogButtonBox::AcceptRole)->setDefault(true);
  buttons->addButton(QStringLiteral("キャンセル"), QDialogButtonBox::RejectRole);
  connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

  auto* layout = new QVBoxLayout(this);
  layout->addWidget(prompt_);
  layout->addWidget(edit_);
  layout->addWidget(combo_);
  layout->addWidget(buttons);
  setMinimumWidth(268);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
}

// The field must be edit_ or combo_; with any other, both would be hidden.
bool TComboInputQueryDlg::Ask(const std::string& caption, const std::string& prompt, QWidget& field) {
  setWindowTitle(ToUnicode(caption));
  prompt_->setText(ToUnicode(prompt));
  edit_->setVisible(&field == edit_);
  combo_->setVisible(&field == combo_);
  field.setFocus();
  return exec() == Accepted;
}

std::optional<std::string> TComboInputQueryDlg::InputQuery(const std::string& caption, const std::string& prompt,
                                                           const std::string& value) {
  edit_->setText(ToUnicode(value));
  edit_->selectAll();
  if (!Ask(caption, prompt, *edit_)) return std::nullopt;
  return FromUnicode(edit_->text());
}

std::optional<std::string> TComboInputQueryDlg::ComboInputQuery(const std::string& caption, const std::string& prompt,
                                                                const std::string& value,
                                                                const std::vector<std::string>& history) {
  // This comes first, because a combo box has a line edit only while it is editable.
  combo_->setEditable(true);
  combo_->setInsertPolicy(QComboBox::NoInsert);
  combo_->clear();
  for (const std::string& item : history) combo_->addItem(ToUnicode(item));
  // Adding the first item to an empty box selects it and so fills the edit field; the value has to
  // be set afterwards.
  combo_->setEditText(ToUnicode(value));
  combo_->lineEdit()->selectAll();
  if (!Ask(caption, prompt, *combo_)) return std::nullopt;
  return FromUnicode(combo_->currentText());
}

int TComboInputQueryDlg::ComboSelectQuery(const std::string& caption, const std::string& prompt, int index,
                                          const std::vector<std::string>& items) {
  combo_->setEditable(false);
  combo_->clear();
  for (const std::string& item : items) combo_->addItem(ToUnicode(item));
  // An index past the end selects nothing: with 3 items, 2 picks the last and 3 gives -1.
  combo_->setCurrentIndex(index < combo_->count() ? index : -1);
  // The result is -1 both for a cancel and for an accepted dialog with nothing selected.
  return Ask(caption, prompt, *combo_) ? combo_->currentIndex() : -1;
}

bool ComboInputQuery(const std::string& caption, const std::string& prompt, std::string& text) {
  std::optional<std::string> answer = TComboInputQueryDlg().InputQuery(caption, prompt, text);
  // A cancel leaves the caller's text as it was.
  if (answer) text = std::move(*answer);
  return answer.has_value();
}

bool ComboInputQueryHistory(const std::string& caption, const std::string& prompt,
                            const std::vector<std::string>& history, std::string& text) {
  std::optional<std::string> answer = TComboInputQueryDlg().ComboInputQuery(caption, prompt, text, history);
  if (answer) text = std::move(*answer);
  return answer.has_value();
}

int ComboInputSelect(const std::string& caption, const std::string& prompt, const std::vector<std::string>& items,
                     int index) {
  return TComboInputQueryDlg().ComboSelectQuery(caption, prompt, index, items);
}

std::string ComboInputBox(const std::string& caption, const std::string& prompt, const std::string& defaultText) {
  // A cancel gives the default text, so it looks the same as accepting it unchanged.
  return TComboInputQueryDlg().InputQuery(caption, prompt, defaultText).value_or(defaultText);
}

bool ComboInputBoxHistory(const std::string& caption, const std::string& prompt,
                          const std::vector<std::string>& history, std::string& text, const std::string& defaultText) {
  // The default replaces the caller's text before the question, so it stays there even after a
  // cancel.
  text = defaultText;
  return ComboInputQueryHistory(caption, prompt, history, text);
}

}  // namespace vexlor
