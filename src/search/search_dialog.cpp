/*
 * Builds the frame that the search dialogs share and moves values between its controls and a
 * search state. Several methods reach the option boxes by index, so AddOptions has to run before
 * texts are shown or pasted. Text from the document or the clipboard is also kept in its raw form,
 * so that it can be put in anew when the expression mode changes. A button's result goes through
 * Answer, which may hold the dialog open for a while before Run returns.
 */
#include "search/search_dialog.h"

#include "controls/auto_complete_combo_box.h"
#include "foundation/dialog_look.h"
#include "foundation/double_byte.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "search/document_search.h"

namespace vexlor {

namespace {

// How a copied text stands in a box. It is escaped, as all texts there are. Where an expression is asked for, one
// without control characters may be an expression itself and stays as it is.
std::string AsPasted(const std::string& text, bool regExp) {
  // Compared as unsigned, or bytes from 0x80 up in double-byte text could count as negative and
  // pass for control characters. A tab (9) or line feed (10) gets the text escaped in both modes.
  const bool hasControls = std::ranges::any_of(text, [](unsigned char byte) { return byte < 0x20; });
  return regExp && !hasControls ? text : EscapeControlChars(text);
}

}  // namespace

RadioGroup::RadioGroup(const char* name, const QString& title, const QStringList& items, int columns)
    : QGroupBox(title), buttons_(new QButtonGroup(this)) {
  setObjectName(QLatin1String(name));
  auto* layout = new QGridLayout(this);
  for (int index = 0; index < items.size(); ++index) {
    auto* button = new QRadioButton(items[index]);
    buttons_->addButton(button, index);
    layout->addWidget(button, index / columns, index % columns);
  }
  layout->setRowStretch(layout->rowCount(), 1);
  SetItemIndex(0);
  // A change toggles two buttons, one off and one on; the check lets OnClick run once for it. It
  // also runs when SetItemIndex changes the choice.
  connect(buttons_, &QButtonGroup::idToggled, this, [this](int, bool checked) {
    if (checked && OnClick) OnClick();
  });
  // Qt sends idClicked for clicks but not for setChecked, so what SetItemIndex does isn't taken
  // for the user's choice.
  connect(buttons_, &QButtonGroup::idClicked, this, [this] { chosen_ = true; });
}

int RadioGroup::ItemIndex() const {
  return buttons_->checkedId();
}

void RadioGroup::SetItemIndex(int index) {
  if (QAbstractButton* button = buttons_->button(index)) button->setChecked(true);
}

void RadioGroup::SetItemVisible(int index, bool visible) {
  buttons_->button(index)->setVisible(visible);
}

SearchDialog::SearchDialog(const QString& caption) : QDialog(MainWindow()) {
  setWindowTitle(caption);
  auto* layout = new QHBoxLayout(this);
  content_ = new QVBoxLayout;
  texts_ = new QGridLayout;
  buttons_ = new QVBoxLayout;
  layout->addLayout(content_, 1);
  layout->addLayout(buttons_);
  content_->addLayout(texts_);
  texts_->setColumnStretch(1, 1);
  buttons_->addStretch(1);
  layout->setSizeConstraint(QLayout::SetFixedSize);
  searchText_ = AddCombo("SearchTextComboBox", u"検索文字列(&T):"_s);
  closing_.setSingleShot(true);
}

std::string SearchDialog::SearchText() const {
  return searchText_->Text();
}

TAutoCompleteComboBox* SearchDialog::AddCombo(const char* name, const QString& label) {
  auto* box = new TAutoCompleteComboBox;
  box->setObjectName(QLatin1String(name));
  box->setMinimumContentsLength(36);
  box->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
  box->OnPaste = [this, box](bool& handled) {
    handled = true;
    // The raw text is remembered, as RewritePasted works out both forms from it.
    pasted_[box] = FromUnicode(QGuiApplication::clipboard()->text());
    box->SetSelText(AsPasted(pasted_[box], options_[2]->isChecked()));
  };
  auto* caption = new QLabel(label);
  caption->setBuddy(box);
  const int row = texts_->rowCount();
  texts_->addWidget(caption, row, 0);
  texts_->addWidget(box, row, 1);
  return box;
}

QGroupBox* SearchDialog::AddOptions(const QStringList& captions) {
  auto* group = new QGroupBox(u"オプション"_s);
  group->setObjectName(u"GroupBox1"_s);
  auto* layout = new QVBoxLayout(group);
  // Box n stands for option bit n in ShowOptions and ReadOptions, so the captions must come in
  // this order. There must be four: more would run past the names, fewer would leave options_[3]
  // without a box.
  const char* names[] = {"MatchCaseCBox", "WordSearchCBox", "RESearchCBox", "RESearchExtraCBox"};
  for (int index = 0; index < captions.size(); ++index) {
    options_.push_back(new QCheckBox(captions[index]));
    options_.back()->setObjectName(QLatin1String(names[index]));
    layout->addWidget(options_.back());
  }
  layout->addStretch(1);
  options_[3]->setEnabled(false);
  options_[3]->setToolTip(u"空白と # 以下を無視"_s);
  connect(options_[2], &QCheckBox::toggled, options_[3], &QWidget::setEnabled);
  connect(options_[2], &QCheckBox::toggled, this, &SearchDialog::RewritePasted);
  return group;
}

QCheckBox* SearchDialog::AddOption(QGroupBox& options, const char* name, const QString& caption) {
  auto* box = new QCheckBox(caption);
  box->setObjectName(QLatin1String(name));
  auto* layout = static_cast<QVBoxLayout*>(options.layout());
  // Goes in before the stretch that AddOptions put last. The box isn't in options_, so the caller
  // has to show and read it itself.
  layout->insertWidget(layout->count() - 1, box);
  return box;
}

QPushButton* SearchDialog::AddButton(const char* name, const QString& caption, int result) {
  auto* button = new QPushButton(caption);
  button->setObjectName(QLatin1String(name));
  button->setAutoDefault(false);
  if (result == mrOk) button->setDefault(true);
  if (result == mrCancel) cancel_ = button;
  connect(button, &QPushButton::clicked, this, [this, result] { Answer(result); });
  buttons_->insertWidget(buttons_->count() - 1, button);
  return button;
}

void SearchDialog::Answer(int result) {
  if (closing_.isActive()) return;
  // Keys that are already on their way don't change the answer.
  for (QLineEdit* field : findChildren<QLineEdit*>()) field->setReadOnly(true);
  if (closing_.interval() == 0) return done(result);
  // Drops what an earlier answer connected, or the timer would call done with that result, too.
  closing_.disconnect();
  connect(&closing_, &QTimer::timeout, this, [this, result] { done(result); });
  closing_.start();
}

int SearchDialog::Run(const CTransitSearchBase& state) {
  // A stored 25000 becomes 10000, and -5 becomes 0, with which Answer closes the dialog at once.
  closing_.setInterval(std::clamp(state.modalTimeLag, 0, 10'000));
  SetDialogFont(*this);
  ApplyForceWhiteSpace(*this);
  searchText_->setFocus();
  searchText_->SelectAll();
  const int result = exec();
  // Closing the window by its frame ends exec with 0 and doesn't pass through Answer.
  return result == 0 ? mrCancel : result;
}

void SearchDialog::RewritePasted(bool regExp) {
  for (const auto& [box, text] : pasted_) {
    // The argument is the mode just entered, so the box still holds the form for the opposite one.
    // Text with control characters has the same form in both and is left alone, as is a paste that
    // is no longer found because the user has edited it.
    const QString before = ToUnicode(AsPasted(text, !regExp)), now = ToUnicode(AsPasted(text, regExp));
    QString all = box->currentText();
    const qsizetype at = all.indexOf(before);
    if (before != now && at >= 0) box->setCurrentText(all.replace(at, before.size(), now));
  }
}

std::string SearchDialog::Quoted() const {
  CTransitSearchBase state;
  ReadOptions(state);
  return CutSearchText(QuoteSearchText(TextFromDocument, state.options));
}

void SearchDialog::ShowSearchText(const CTransitSearchText& state, const std::string& last) {
  ShowHistory(*searchText_, state.searchItems, CutSearchText(last));
  if (TextFromDocument.empty()) return;
  searchText_->SetText(offered_ = Quoted());
  // It follows the mode until the user changes it.
  for (QCheckBox* mode : {options_[2], options_[3]})
    connect(mode, &QCheckBox::toggled, this, [this] {
      // In either case offered_ takes on the form for the new mode, but the box follows only if it
      // still held the old one. Setting offered_ first lets the handler from ShowRange see the new
      // text as the document's.
      if (SearchText() == std::exchange(offered_, Quoted())) searchText_->SetText(offered_);
    });
}

void SearchDialog::ShowRange(RadioGroup& range, RadioGroup& position, bool hasSelection) {
  range.SetItemVisible(1, hasSelection);
  // With a selection, typing another text moves the range from 0 to 1 and typing the offered one
  // again moves it back, until the user picks a range.
  const auto show = [&range, &position, hasSelection, this] {
    if (range.IsChosen()) return;
    const bool inSelection = hasSelection && !IsFromDocument();
    range.SetItemIndex(inSelection);
    position.SetItemIndex(inSelection);
  };
  show();
  if (hasSelection) connect(searchText_, &QComboBox::editTextChanged, &range, show);
}

void SearchDialog::ShowOptions(const CTransitSearchBase& state) {
  // With options 5, binary 0101, boxes 0 and 2 are checked.
  for (size_t bit = 0; bit < options_.size(); ++bit) options_[bit]->setChecked(state.options >> bit & 1);
}

// A disabled box is read as well, so the fourth option keeps its value while expressions are off.
// Bits without a box stay as they are in the state.
void SearchDialog::ReadOptions(CTransitSearchBase& state) const {
  for (size_t bit = 0; bit < options_.size(); ++bit)
    state.Set(static_cast<SearchOption>(1 << bit), options_[bit]->isChecked());
}

void SearchDialog::keyPressEvent(QKeyEvent* event) {
  // The click takes Escape through Answer and its delay, where the base class would close the
  // dialog at once.
  if (event->key() == Qt::Key_Escape && cancel_)
    cancel_->click();
  else
    QDialog::keyPressEvent(event);
}

void ShowHistory(TAutoCompleteComboBox& box, const std::vector<std::string>& items, const std::string& text) {
  box.clear();
  for (const std::string& item : items) box.addItem(ToUnicode(item));
  // Set last, as the first item added to an empty combo box becomes current and would replace the
  // text.
  box.SetText(text);
}

std::vector<std::string> UpdatedHistory(TAutoCompleteComboBox& box) {
  AddComboHistory(box);
  std::vector<std::string> items;
  for (int index = 0; index < box.count(); ++index) items.push_back(FromUnicode(box.itemText(index)));
  return items;
}

}  // namespace vexlor
