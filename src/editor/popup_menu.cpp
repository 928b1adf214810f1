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

  addMarks(u"しおりの設定"_s, "Ctrl+Shift+", setMark_, [this](TRowMark mark) {
    int row = editor_->Row();
    if (editor_->GetListRowMarks(row) & MarkBit(mark)) {
      editor_->DeleteRowMark(row, mark);
    } else {
      editor_->PutRowMark(row, mark);
    }
  });
  addMarks(u"しおりに移動"_s, "Ctrl+", gotoMark_, [this](TRowMark mark) { editor_->GotoRowMark(mark); });
  addSeparator();
  undo_ = add(this, u"元に戻す(&U)"_s, "Ctrl+Z", [this] { editor_->Undo(); });
  redo_ = add(this, u"やり直し(&R)"_s, "Ctrl+Shift+Z", [this] { editor_->Redo(); });
  addSeparator();
  cut_ = add(this, u"切り取り(&T)"_s, "Ctrl+X", [this] { editor_->CutToClipboard(); });
  copy_ = add(this, u"コピー(&C)"_s, "Ctrl+C", [this] { editor_->CopyToClipboard(); });
  paste_ = add(this, u"貼り付け(&P)"_s, "Ctrl+V", [this] { editor_->PasteFromClipboard(); });
  boxPaste_ = add(this, u"矩形貼り付け(&B)"_s, "Ctrl+B", [this] { editor_->PasteBox(); });
  delete_ = add(this, u"削除(&D)"_s, nullptr, [this] { editor_->ClearSelection(); });
  addSeparator();
  selAll_ = add(this, u"すべて選択(&A)"_s, "Ctrl+A", [this] { editor_->SelectAll(); });
  addSeparator();
  selMode_ = add(this, u"矩形選択モード(&K)"_s, "Ctrl+K",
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
