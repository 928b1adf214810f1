#include "controls/auto_complete_combo_box.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QSortFilterProxyModel>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

class LastFirst : public QSortFilterProxyModel {
 public:
  explicit LastFirst(QAbstractItemModel* items, QObject* parent) : QSortFilterProxyModel(parent) {
    setSourceModel(items);
    sort(0, Qt::DescendingOrder);
  }

 protected:
  bool lessThan(const QModelIndex& a, const QModelIndex& b) const override { return a.row() < b.row(); }
};

}  // namespace

// Lets the owner take a paste, whichever way it comes.
class TAutoCompleteComboBox::TextField : public QLineEdit {
 public:
  explicit TextField(TAutoCompleteComboBox& box) : box_(box) {}

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    if (event->matches(QKeySequence::Paste))
      Paste();
    else
      QLineEdit::keyPressEvent(event);
  }
  void contextMenuEvent(QContextMenuEvent* event) override {
    std::unique_ptr<QMenu> menu(createStandardContextMenu());
    if (auto* paste = menu->findChild<QAction*>(QStringLiteral("edit-paste"))) {
      paste->disconnect(this);
      connect(paste, &QAction::triggered, this, [this] { Paste(); });
    }
    menu->exec(event->globalPos());
  }

 private:
  void Paste() {
    bool handled = false;
    if (box_.OnPaste) Guard([&] { box_.OnPaste(handled); });
    if (!handled) paste();
  }

  TAutoCompleteComboBox& box_;
};

TAutoCompleteComboBox::TAutoCompleteComboBox(QWidget* parent) : QComboBox(parent) {
  setInsertPolicy(NoInsert);
  setMaxVisibleItems(8);
  completer_ = new QCompleter(this);
  completer_->setModel(new LastFirst(model(), completer_));
  completer_->setCaseSensitivity(Qt::CaseInsensitive);
  SetEditable(true);
}

void TAutoCompleteComboBox::SetEditable(bool on) {
  setEditable(on);
  if (on) setLineEdit(new TextField(*this));
  UpdateAC();
}

void TAutoCompleteComboBox::SetAutoCompleteEnabled(bool on) {
  enabled_ = on;
  UpdateAC();
}

void TAutoCompleteComboBox::SetAutoCompleteOptions(unsigned options) {
  options_ = options;
  UpdateAC();
}

void TAutoCompleteComboBox::UpdateAC() {
  if (!lineEdit()) return;
  const bool suggest = options_ & acAutoSuggest;
  completer_->setCompletionMode(suggest ? QCompleter::PopupCompletion : QCompleter::InlineCompletion);
  // The box's own completer takes an item of the suggestions for the one at the same place of its list.
  lineEdit()->setCompleter(enabled_ && (options_ & (acAutoSuggest | acAutoAppend)) ? completer_ : nullptr);
}

bool TAutoCompleteComboBox::GetDroppedDown() const {
  return view()->isVisible();
}

bool TAutoCompleteComboBox::GetACDroppedDown() const {
  return lineEdit() && lineEdit()->completer() && completer_->popup()->isVisible();
}

std::string TAutoCompleteComboBox::Text() const {
  return FromUnicode(currentText());
}

void TAutoCompleteComboBox::SetText(const std::string& text) {
  setCurrentText(ToUnicode(text));
}

void TAutoCompleteComboBox::SelectAll() {
  if (lineEdit()) lineEdit()->selectAll();
}

int TAutoCompleteComboBox::GetSelStart() const {
  if (!lineEdit()) return 0;
  const int start = lineEdit()->hasSelectedText() ? lineEdit()->selectionStart() : lineEdit()->cursorPosition();
  return static_cast<int>(FromUnicode(currentText().left(start)).size());
}

int TAutoCompleteComboBox::GetSelLength() const {
  return static_cast<int>(GetSelText().size());
}

void TAutoCompleteComboBox::SetSelection(int start, int length) {
  if (!lineEdit()) return;
  const std::string text = Text();
  const auto characters = [&](size_t bytes) {
    return static_cast<int>(ToUnicode(std::string_view(text).substr(0, bytes)).size());
  };
  const int first = characters(std::max(start, 0));
  lineEdit()->setSelection(first, characters(std::max(start, 0) + std::max(length, 0)) - first);
}

std::string TAutoCompleteComboBox::GetSelText() const {
  return lineEdit() ? FromUnicode(lineEdit()->selectedText()) : std::string();
}

void TAutoCompleteComboBox::SetSelText(const std::string& text) {
  if (lineEdit()) lineEdit()->insert(ToUnicode(text));
}

}  // namespace vexlor
