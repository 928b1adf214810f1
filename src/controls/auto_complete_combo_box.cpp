#include "controls/auto_complete_combo_box.h"

#include <QCompleter>
#include <QListView>
#include <QSortFilterProxyModel>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// The items from the last one to the first. With SuggestByParts they have their own order, and those that begin with the
// text come before the others.
class Suggestions : public QSortFilterProxyModel {
 public:
  explicit Suggestions(QAbstractItemModel* items, QObject* parent) : QSortFilterProxyModel(parent) {
    setSourceModel(items);
    sort(0, Qt::DescendingOrder);
  }
  void SetText(const QString& text) {
    typed_ = text;
    invalidate();
  }

 protected:
  bool lessThan(const QModelIndex& a, const QModelIndex& b) const override {
    if (sortOrder() == Qt::AscendingOrder && Begins(a) != Begins(b)) return Begins(a);
    return a.row() < b.row();
  }
  // What stands there already is no suggestion: it would only cover the field below.
  bool filterAcceptsRow(int row, const QModelIndex& parent) const override {
    const QString item = sourceModel()->index(row, 0, parent).data(Qt::EditRole).toString();
    return typed_.isEmpty() || (item != typed_ && item.contains(typed_, Qt::CaseInsensitive));
  }

 private:
  bool Begins(const QModelIndex& item) const {
    return item.data(Qt::EditRole).toString().startsWith(typed_, Qt::CaseInsensitive);
  }

  QString typed_;
};

// The toolkit moves the focus for real clicks only.
void FocusByClick(QWidget& target) {
  for (QWidget* widget = &target; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget())
    if (widget->isEnabled() && (widget->focusPolicy() & Qt::ClickFocus) == Qt::ClickFocus)
      return widget->setFocus(Qt::MouseFocusReason);
}

// Puts the suggestions above their box where they would cover the next field below it: a click on that would take one.
void KeepFieldsClear(QWidget& suggestions, const QComboBox& box) {
  const auto onScreen = [](const QWidget& widget) { return QRect(widget.mapToGlobal(QPoint()), widget.size()); };
  const auto covers = [&](const QRect& place) {
    return std::ranges::any_of(box.window()->findChildren<QLineEdit*>(), [&](const QLineEdit* field) {
      return field != box.lineEdit() && field->isVisible() && onScreen(*field).intersects(place);
    });
  };
  QRect above = suggestions.geometry();
  above.moveBottom(onScreen(box).top() - 1);
  if (above.top() >= box.screen()->availableGeometry().top() && covers(suggestions.geometry()) && !covers(above))
    suggestions.move(above.topLeft());
}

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
    if (auto* paste = menu->findChild<QAction*>(u"edit-paste"_s)) {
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
  completer_->setModel(new Suggestions(model(), completer_));
  completer_->setCaseSensitivity(Qt::CaseInsensitive);
  SetEditable(true);
}

void TAutoCompleteComboBox::SetEditable(bool on) {
  setEditable(on);
  if (on) {
    setLineEdit(new TextField(*this));
    // At its end the toolkit would put an item in place of a text that differs from it only in case.
    disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);
    connect(lineEdit(), &QLineEdit::textEdited, this, [this](const QString& text) {
      NeedItems();
      static_cast<Suggestions*>(completer_->model())->SetText(text);
    });
  }
  UpdateAC();
}

void TAutoCompleteComboBox::NeedItems() {
  if (count() > 0 || !OnNeedItems) return;
  // The first item would take the place of the text.
  const QSignalBlocker quiet(this);
  const QString text = currentText();
  OnNeedItems();
  setCurrentIndex(findText(text));
  setCurrentText(text);
}

void TAutoCompleteComboBox::showPopup() {
  NeedItems();
  QComboBox::showPopup();
}

void TAutoCompleteComboBox::wheelEvent(QWheelEvent* event) {
  NeedItems();
  QComboBox::wheelEvent(event);
}

void TAutoCompleteComboBox::SetAutoCompleteEnabled(bool on) {
  enabled_ = on;
  UpdateAC();
}

void TAutoCompleteComboBox::SetAutoCompleteOptions(unsigned options) {
  options_ = options;
  UpdateAC();
}

void TAutoCompleteComboBox::SuggestByParts() {
  completer_->setFilterMode(Qt::MatchContains);
  completer_->model()->sort(0);
}

void TAutoCompleteComboBox::UpdateAC() {
  if (!lineEdit()) return;
  const bool suggest = options_ & acAutoSuggest;
  completer_->setCompletionMode(suggest ? QCompleter::PopupCompletion : QCompleter::InlineCompletion);
  if (suggest) {  // there is no list otherwise
    completer_->popup()->installEventFilter(this);
    // Else it would measure all of them at each letter.
    if (auto* list = qobject_cast<QListView*>(completer_->popup())) list->setUniformItemSizes(true);
  }
  // The box's own completer takes an item of the suggestions for the one at the same place of its list.
  lineEdit()->setCompleter(enabled_ && (options_ & (acAutoSuggest | acAutoAppend)) ? completer_ : nullptr);
}

// The suggestions are there to be taken, not to stand in the way: they close for whatever isn't meant for them, and it
// goes on to where it was meant for.
bool TAutoCompleteComboBox::eventFilter(QObject* object, QEvent* event) {
  QAbstractItemView* const view = completer_->popup();
  if (!view || object != view || !view->isVisible()) return QComboBox::eventFilter(object, event);
  QAbstractItemView& popup = *view;
  if (event->type() == QEvent::Show || event->type() == QEvent::Move || event->type() == QEvent::Resize)
    KeepFieldsClear(popup, *this);
  if (event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->modifiers() & Qt::AltModifier)
    popup.hide();
  if (event->type() == QEvent::KeyPress) {
    const int key = static_cast<QKeyEvent*>(event)->key();
    if ((key != Qt::Key_Return && key != Qt::Key_Enter) || popup.currentIndex().isValid()) return false;
    popup.hide();
    QCoreApplication::sendEvent(lineEdit(), event);
    return true;
  }
  if (event->type() != QEvent::MouseButtonPress) return false;
  const auto& press = *static_cast<QMouseEvent*>(event);
  const QPoint position = press.globalPosition().toPoint();
  if (popup.rect().contains(popup.mapFromGlobal(position))) return false;
  popup.hide();
  if (QWidget* target = QApplication::widgetAt(position); target && target->window() == window()) {
    FocusByClick(*target);
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      const bool pressed = type == QEvent::MouseButtonPress;
      QMouseEvent click(type, target->mapFromGlobal(press.globalPosition()), press.globalPosition(), press.button(),
                        pressed ? press.buttons() : Qt::NoButton, press.modifiers());
      QCoreApplication::sendEvent(target, &click);
    }
  }
  return true;
}

bool TAutoCompleteComboBox::GetDroppedDown() const {
  return view()->isVisible();
}

bool TAutoCompleteComboBox::GetACDroppedDown() const {
  return lineEdit() && lineEdit()->completer() && completer_->popup() && completer_->popup()->isVisible();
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
