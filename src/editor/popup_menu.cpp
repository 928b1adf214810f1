#include "editor/popup_menu.h"

#include "editor/clipboard.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "platform/errors.h"

namespace vexlor {

TEditorPopupMenu::TEditorPopupMenu(TEditor* editor) : QMenu(editor), editor_(editor) {
  auto add = [](QMenu* menu, const QString& caption, const char* shortcut, std::function<void()> click) {
    QAction* item = menu->addAction(caption, [click = std::move(click)] { Guard(click); });
    item->setShortcut(QKeySequence(QLatin1String(shortcut)));
    item->setShortcutContext(Qt::WidgetShortcut);
    return item;
  };
  auto addMarks = [&](const QString& caption, const char* keys, std::array<QAction*, 10>& items, auto click) {
    QMenu* menu = addMenu(caption);
    for (int i = 0; i < 10; ++i) {
      items[i] = add(menu, QString::number(i), nullptr, [click, mark = static_cast<TRowMark>(i)] { click(mark); });
      items[i]->setShortcut(QKeySequence(QLatin1String(keys) + QString::number(i)));
      items[i]->setCheckable(true);
    }
  };

  addMarks(QStringLiteral("しおりの設定"), "Ctrl+Shift+", setMark_, [this](TRowMark mark) {
    int row = editor_->Row();
    if (editor_->GetListRowMarks(row) & MarkBit(mark)) {
      editor_->DeleteRowMark(row, mark);
    } else {
      editor_->PutRowMark(row, mark);
    }
  });
  addMarks(QStringLiteral("しおりに移動"), "Ctrl+", gotoMark_, [this](TRowMark mark) { editor_->GotoRowMark(mark); });
  addSeparator();
  undo_ = add(this, QStringLiteral("元に戻す(&U)"), "Ctrl+Z", [this] { editor_->Undo(); });
  redo_ = add(this, QStringLiteral("やり直し(&R)"), "Ctrl+Shift+Z", [this] { editor_->Redo(); });
  addSeparator();
  cut_ = add(this, QStringLiteral("切り取り(&T)"), "Ctrl+X", [this] { editor_->CutToClipboard(); });
  copy_ = add(this, QStringLiteral("コピー(&C)"), "Ctrl+C", [this] { editor_->CopyToClipboard(); });
  paste_ = add(this, QStringLiteral("貼り付け(&P)"), "Ctrl+V", [this] { editor_->PasteFromClipboard(); });
  boxPaste_ = add(this, QStringLiteral("矩形貼り付け(&B)"), "Ctrl+B", [this] { editor_->PasteBox(); });
  delete_ = add(this, QStringLiteral("削除(&D)"), nullptr, [this] { editor_->ClearSelection(); });
  addSeparator();
  selAll_ = add(this, QStringLiteral("すべて選択(&A)"), "Ctrl+A", [this] { editor_->SelectAll(); });
  addSeparator();
  selMode_ = add(this, QStringLiteral("矩形選択モード(&K)"), "Ctrl+K",
                 [this] { editor_->SetSelectionMode(selMode_->isChecked() ? smBox : smLine); });
  selMode_->setCheckable(true);

  // Lets the items' shortcuts work while the editor has the focus and the menu is closed.
  editor->addAction(menuAction());
  connect(this, &QMenu::aboutToShow, this, [this] { Guard([this] { SetMenu(); }); });
}

void TEditorPopupMenu::SetMenu() {
  const bool writable = !editor_->ReadOnly(), selected = editor_->GetSelLength() > 0;
  const bool pastable = writable && ClipboardHasText();
  undo_->setEnabled(writable && editor_->CanUndo());
  redo_->setEnabled(writable && editor_->CanRedo());
  cut_->setEnabled(writable && selected);
  copy_->setEnabled(selected);
  paste_->setEnabled(pastable);
  boxPaste_->setEnabled(pastable);
  delete_->setEnabled(writable && selected);
  selAll_->setEnabled(editor_->GetTextLen() > 0);
  selMode_->setChecked(editor_->SelectionMode() == smBox);
  const TRowMarks marks = editor_->ScreenStrings().ValidRowMarks();
  for (int i = 0; i < 10; ++i) {
    const bool set = marks & MarkBit(static_cast<TRowMark>(i));
    setMark_[i]->setChecked(set);
    gotoMark_[i]->setChecked(set);
  }
}

}  // namespace vexlor
