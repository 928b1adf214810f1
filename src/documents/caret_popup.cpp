#include "documents/caret_popup.h"

#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/monitors.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

// All candidates, sorted, and which of them the list shows now.
class CandidateModel : public QAbstractTableModel {
 public:
  using QAbstractTableModel::QAbstractTableModel;

  void SetItems(std::vector<std::pair<std::string, std::string>> items) {
    items_ = std::move(items);
    Filter({});
  }
  void Filter(std::string_view prefix) {
    beginResetModel();
    shown_.clear();
    for (auto& item : items_) {
      if (std::string_view(item.first).starts_with(prefix)) shown_.push_back(&item);
    }
    endResetModel();
  }
  const std::string& Name(int row) const { return shown_[row]->first; }

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : static_cast<int>(shown_.size());
  }
  int columnCount(const QModelIndex& = {}) const override { return 2; }
  QVariant data(const QModelIndex& index, int role) const override {
    if (role != Qt::DisplayRole || !index.isValid()) return {};  // Ctrl+C asks also when no row is selected
    const auto& item = *shown_[index.row()];
    return ToUnicode(index.column() == 0 ? item.first : item.second);
  }

 private:
  std::vector<std::pair<std::string, std::string>> items_;
  std::vector<const std::pair<std::string, std::string>*> shown_;
};

TCaretPopupForm::TCaretPopupForm(TEditor& editor, std::function<void(const std::string&)> replaceHit)
    : QFrame(&editor, Qt::Popup), editor_(editor), replaceHit_(std::move(replaceHit)) {
  setFrameShape(QFrame::Box);
  candidates_ = new CandidateModel(this);
  listView_ = new QTreeView(this);
  listView_->setModel(candidates_);
  listView_->setHeaderHidden(true);
  listView_->setRootIsDecorated(false);
  listView_->setUniformRowHeights(true);
  listView_->setAllColumnsShowFocus(true);
  listView_->setFrameShape(QFrame::NoFrame);
  listView_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  listView_->header()->setMinimumSectionSize(0);
  listView_->installEventFilter(this);
  setFocusProxy(listView_);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(listView_);
  connect(listView_, &QTreeView::clicked, this, [this] { Guard([this] { Choose(); }); });
}

void TCaretPopupForm::SetItems(const std::vector<std::string>& names, const std::vector<std::string>& descriptions) {
  if (isVisible()) return;
  const QFontMetrics metrics(listView_->font());
  int nameWidth = 0, descriptionWidth = 0;
  std::map<std::string, std::string> items;
  for (size_t i = 0; i < std::min(names.size(), descriptions.size()); ++i) {
    if (names[i].empty()) continue;  // to take it would be the same as to take none
    nameWidth = std::max(nameWidth, metrics.horizontalAdvance(ToUnicode(names[i])));
    descriptionWidth = std::max(descriptionWidth, metrics.horizontalAdvance(ToUnicode(descriptions[i])));
    items[names[i]] = descriptions[i];
  }
  std::vector<std::pair<std::string, std::string>> sorted(items.begin(), items.end());
  std::stable_sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return CompareMBCS(a.first, b.first) < 0; });
  candidates_->SetItems(std::move(sorted));

  listView_->setColumnWidth(0, nameWidth + 10);
  listView_->setColumnWidth(1, descriptionWidth + 12);
  setFixedWidth(listView_->verticalScrollBar()->sizeHint().width() + nameWidth + descriptionWidth + 22 +
                2 * frameWidth());
  FitHeight();
}

void TCaretPopupForm::FitHeight() {
  const int rowHeight =
      candidates_->rowCount() > 0 ? listView_->sizeHintForRow(0) : listView_->fontMetrics().height() + 1;
  setFixedHeight(rowHeight * std::clamp(candidates_->rowCount(), 1, 6) + 2 * frameWidth());
  if (isVisible()) Place();
}

void TCaretPopupForm::Place() {
  const TORVMonitors monitors;
  const TORVMonitor& monitor = monitors.MonitorFromForm(*editor_.window());
  const QRect& free = monitor.WorkArea;
  const int x = std::max(std::min(word_.left(), free.right() + 1 - width()), monitor.Monitor.left());
  const bool fits = word_.bottom() + height() <= free.bottom();
  move(x, std::max(fits ? word_.bottom() + 1 : word_.top() - height(), free.top()));
}

void TCaretPopupForm::Filter(const std::string& prefix) {
  prefix_ = prefix;
  candidates_->Filter(prefix);
  FitHeight();
  if (candidates_->rowCount() > 0 && candidates_->Name(0) == prefix) {
    listView_->setCurrentIndex(candidates_->index(0, 0));
  }
}

bool TCaretPopupForm::Popup(QRect word) {
  if (isVisible()) return false;
  chosen_ = false;
  editor_.HitToSelected();
  const std::string prefix = editor_.GetSelText();
  editor_.SetHitSelLength(static_cast<int>(prefix.size()));
  Filter(prefix);
  if (SelectedRow() >= 0) {
    Choose();
    return chosen_;
  }
  word_ = word;
  Place();
  // The editor may go while the list is open, and this with it.
  const QPointer<TCaretPopupForm> self(this);
  QEventLoop loop;
  loop_ = &loop;
  connect(this, &QObject::destroyed, &loop, &QEventLoop::quit);
  show();
  listView_->setFocus();
  listView_->selectionModel()->clearCurrentIndex();  // the focus has made the first row the current one
  loop.exec();
  if (!self) return false;
  loop_ = nullptr;
  if (!chosen_) {
    // The user goes on behind the word that he has typed.
    editor_.SetHitSelLength(0);
    editor_.SetSelStart(editor_.GetSelStart() + static_cast<int>(prefix_.size()));
  }
  return chosen_;
}

void TCaretPopupForm::hideEvent(QHideEvent* event) {
  QFrame::hideEvent(event);
  if (loop_) loop_->quit();
}

bool TCaretPopupForm::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return QFrame::eventFilter(object, event);
  bool taken = true;
  Guard([&] { taken = PressKey(*static_cast<QKeyEvent*>(event)); });
  return taken;
}

bool TCaretPopupForm::PressKey(const QKeyEvent& key) {
  const bool hit = editor_.GetHitSelected();
  switch (key.key()) {
    case Qt::Key_Escape:
      hide();
      editor_.setFocus();
      return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (SelectedRow() >= 0) {
        Choose();
      } else {
        QApplication::beep();
      }
      return true;
    case Qt::Key_Down:
      if (SelectedRow() >= 0) return false;
      listView_->setCurrentIndex(candidates_->index(0, 0));
      return true;
    case Qt::Key_Backspace:
      if (hit) {
        size_t last = 0;
        for (size_t i = 0; i < prefix_.size(); i += CharacterLength(prefix_, i)) last = i;
        ChangePrefix(prefix_.substr(0, last));
      } else {
        QApplication::beep();
      }
      return true;
    case Qt::Key_Delete:
      if (hit) {
        ChangePrefix({});
      } else {
        QApplication::beep();
      }
      return true;
  }
  const std::string text = FromUnicode(key.text());
  if (text.size() != 1 || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return false;
  const auto byte = static_cast<unsigned char>(text[0]);
  if (byte >= 0x80 || (!std::isalnum(byte) && byte != '_')) return false;
  ChangePrefix(prefix_ + text);
  return true;
}

void TCaretPopupForm::ChangePrefix(const std::string& prefix) {
  const std::string before = prefix_;
  Filter(prefix);
  if (candidates_->rowCount() == 0) {
    Filter(before);
    QApplication::beep();
  } else {
    replaceHit_(prefix);
  }
}

// The view may have a current row that nobody chose; only a selected one counts.
int TCaretPopupForm::SelectedRow() const {
  const QModelIndexList rows = listView_->selectionModel()->selectedRows();
  return rows.isEmpty() ? -1 : rows.first().row();
}

void TCaretPopupForm::Choose() {
  const int row = SelectedRow();
  if (row < 0) return;
  const std::string name = candidates_->Name(row);
  chosen_ = true;
  hide();
  replaceHit_(name);
  editor_.setFocus();
}

std::string TMDIChild::PopupCaret(const std::vector<std::string>& names, const std::vector<std::string>& descriptions) {
  TEditor& editor = *ActiveEditor();
  editor.setFocus();
  editor.SelectHitAtCaret();
  editor.SetSelLength(1);
  editor.SetSelLength(0);
  SelectTypedWord(names);
  const int length = editor.GetSelLength();
  editor.SetHitSelLength(length);

  const QPoint caret = editor.viewport()->mapToGlobal(editor.CaretPos());
  const QRect word(caret.x() - length * editor.ColWidth(), caret.y(), length * editor.ColWidth(),
                   editor.GetRowHeight());
  const QPointer<TCaretPopupForm> popup =
      new TCaretPopupForm(editor, [this](const std::string& text) { ReplaceHit(text); });
  popup->SetItems(names, descriptions);
  const bool chosen = popup->Popup(word);
  if (!popup) return {};
  delete popup;
  if (!chosen) return {};
  editor.HitToSelected();
  const std::string name = editor.GetSelText();
  SetSelText({});
  return name;
}

}  // namespace vexlor
