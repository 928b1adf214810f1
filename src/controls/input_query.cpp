/*
 * Asks for a text or a choice in a small modal dialog that has both a line and a combo box, of
 * which Ask shows one. The three query methods fill their field, call Ask and read the field once
 * the dialog has closed. The functions at the end make a new dialog for each question. That
 * matters, because an answer makes the text fields read-only and nothing makes them editable
 * again.
 */
#include "controls/input_query.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/remembered.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

TComboInputQueryDlg::TComboInputQueryDlg() : QDialog(UsersWindow()) {
  prompt_ = new QLabel;
  prompt_->setTextFormat(Qt::PlainText);
  edit_ = new QLineEdit;
  combo_ = new TAutoCompleteComboBox;
  combo_->SuggestByParts();
  auto* buttons = new QDialogButtonBox(this);
  buttons->addButton(u"OK"_s, QDialogButtonBox::AcceptRole)->setDefault(true);
  buttons->addButton(u"キャンセル"_s, QDialogButtonBox::RejectRole);
  // The dialog stays after the answer as long as the user has set for the dialogs of the search.
  const int delay = RegistryIniFile(RememberedKey("SearchAndReplace")).ReadInteger("Options", "ModalTimeLag", 0);
  // Both buttons end here with their result. The search for line edits also finds the one inside
  // the combo box while that is editable.
  const auto answer = [=, this](int result) {
    // Keys that are already on their way don't change the answer.
    for (QLineEdit* field : findChildren<QLineEdit*>()) field->setReadOnly(true);
    if (delay <= 0) return done(result);
    // During the delay a second click would start another timer or bring a different result, so
    // the buttons are cut off first.
    buttons->disconnect(this);
    QTimer::singleShot(delay, this, [=, this] { done(result); });
  };
  connect(buttons, &QDialogButtonBox::accepted, this, [=] { answer(Accepted); });
  connect(buttons, &QDialogButtonBox::rejected, this, [=] { answer(Rejected); });

  auto* layout = new QVBoxLayout(this);
  layout->addWidget(prompt_);
  layout->addWidget(edit_);
  layout->addWidget(combo_);
  layout->addWidget(buttons);
  setMinimumWidth(268);
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
}

// The field must be edit_ or combo_ itself, as the addresses decide which of the two is shown.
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
  combo_->clear();
  for (const std::string& item : history) combo_->addItem(ToUnicode(item));
  // Set after the items, since the first item added to an empty box becomes its current text.
  combo_->SetText(value);
  combo_->SelectAll();
  if (!Ask(caption, prompt, *combo_)) return std::nullopt;
  return combo_->Text();
}

int TComboInputQueryDlg::ComboSelectQuery(const std::string& caption, const std::string& prompt, int index,
                                          const std::vector<std::string>& items) {
  // Nothing turns this back, so a dialog that has asked for a choice no longer takes typed text.
  combo_->SetEditable(false);
  combo_->clear();
  for (const std::string& item : items) combo_->addItem(ToUnicode(item));
  // An index past the end selects nothing: 5 with three items becomes -1. Confirming without a
  // selection then returns -1, just as cancelling does.
  combo_->setCurrentIndex(index < combo_->count() ? index : -1);
  return Ask(caption, prompt, *combo_) ? combo_->currentIndex() : -1;
}

bool ComboInputQuery(const std::string& caption, const std::string& prompt, std::string& text) {
  std::optional<std::string> answer = TComboInputQueryDlg().InputQuery(caption, prompt, text);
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

// The result alone doesn't tell whether the user cancelled or confirmed the default unchanged.
std::string ComboInputBox(const std::string& caption, const std::string& prompt, const std::string& defaultText) {
  return TComboInputQueryDlg().InputQuery(caption, prompt, defaultText).value_or(defaultText);
}

bool ComboInputBoxHistory(const std::string& caption, const std::string& prompt,
                          const std::vector<std::string>& history, std::string& text, const std::string& defaultText) {
  // The default is stored before the question, so after cancelling text holds it and not its
  // earlier value. The return value tells the two cases apart.
  text = defaultText;
  return ComboInputQueryHistory(caption, prompt, history, text);
}

}  // namespace vexlor
