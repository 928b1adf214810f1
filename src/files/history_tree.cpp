/*
 * Shows two branches in a side panel: files by recent use, and lists of messages under names. The
 * file branch mirrors the "History" element of the desktop configuration, and an item and its
 * entry belong together only by having the same index, so an insertion, move or removal must be
 * made on both sides. Messages live in their tree items, which hold references to them. Menu, keys
 * and mouse lead to the same few commands, and these hand opening and closing to callbacks that
 * the owner sets.
 */
#include "files/history_tree.h"

#include "controls/tree_pictures.h"
#include "documents/message_entry.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/shell.h"
#include "platform/text.h"

namespace vexlor {

// Holds one reference to each message in its list for as long as the message is in it; deleting
// the item gives them back.
class HistoryTree::MessageItem : public QTreeWidgetItem {
 public:
  ~MessageItem() override { Set({}); }
  void Set(const Messages& messages) {
    // New references come before the old ones are released, so a message that is in both lists
    // can't drop to zero in between.
    for (TBoldMessageObject* message : messages) message->AddRef();
    for (TBoldMessageObject* message : messages_) message->Release();
    messages_ = messages;
  }
  const Messages& Get() const { return messages_; }

 private:
  Messages messages_;
};

HistoryTree::HistoryTree(TORVConfigFile& desktop, QWidget* parent) : SideTree(parent), desktop_(desktop) {
  setObjectName(u"HistoryTreeView"_s);
  connect(this, &QTreeWidget::itemExpanded, this,
          [](QTreeWidgetItem* item) { item->setIcon(0, TreeIcon(TreePicture::Open)); });
  connect(this, &QTreeWidget::itemCollapsed, this,
          [](QTreeWidgetItem* item) { item->setIcon(0, TreeIcon(TreePicture::Shut)); });
  // The branch in use stands out.
  connect(this, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
    // All roots are set anew, so the one that was bold before goes back to normal. Without a
    // current item none is bold.
    for (int i = 0; i < topLevelItemCount(); ++i) {
      QTreeWidgetItem* root = topLevelItem(i);
      QFont rootFont = font();
      rootFont.setBold(item && (item == root || item->parent() == root));
      root->setFont(0, rootFont);
    }
  });
}

HistoryTree::~HistoryTree() {
  // The base classes are taken down after this, and a signal sent then would run the handlers on
  // an object that is partly gone.
  disconnect(this, nullptr, this, nullptr);
}

QTreeWidgetItem* HistoryTree::NewRoot(int index, const QString& caption) {
  auto* root = new QTreeWidgetItem({caption});
  root->setIcon(0, TreeIcon(TreePicture::Shut));
  // Shows the expand mark even while the branch has no children.
  root->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
  insertTopLevelItem(index, root);
  return root;
}

// Makes only the tree's half: the caller must have put, or be about to put, the entry at the same
// index of the configuration. fileRoot_ must exist.
QTreeWidgetItem* HistoryTree::NewFileItem(int index, const std::string& fileName) {
  auto* item = new QTreeWidgetItem({ToUnicode(ExtractFileName(fileName))});
  item->setIcon(0, TreeIcon(TreePicture::Page));
  item->setToolTip(0, HintText(ToUnicode(fileName)));
  fileRoot_->insertChild(index, item);
  return item;
}

// Null once the file branch has been deleted, so callers that get an element may use fileRoot_
// without a check of their own.
TORVConfigElement* HistoryTree::Entries() const {
  return fileRoot_ ? desktop_.Top()->GetChildByCaption("History") : nullptr;
}

// Finds the entry by the item's position, so it gives the right one only while both sides are in
// step. Roots and message items give null.
TORVConfigElement* HistoryTree::EntryOf(const QTreeWidgetItem* item) const {
  TORVConfigElement* entries = Entries();
  return entries && item && item->parent() == fileRoot_
             ? entries->GetChild(fileRoot_->indexOfChild(const_cast<QTreeWidgetItem*>(item)))
             : nullptr;
}

HistoryTree::MessageItem* HistoryTree::MessagesOf(QTreeWidgetItem* item) const {
  // The cast holds because StoreMessages, which fills this branch, puts nothing but MessageItems
  // into it.
  return messageRoot_ && item && item->parent() == messageRoot_ ? static_cast<MessageItem*>(item) : nullptr;
}

void HistoryTree::BuildFileHistoryRoot(bool stored) {
  TORVConfigElement* entries = desktop_.Top()->GetChildByCaption("History");
  // An element of the wrong kind, a shadow where a stored one is wanted or the reverse, is removed
  // with its entries and made anew. One of the right kind stays and fills the branch below.
  if (entries && entries->Shadow() == stored) {
    entries->Remove();
    entries = nullptr;
  }
  if (!entries) entries = stored ? desktop_.Top()->AddChild("History") : desktop_.Top()->AddShadowChild("History");
  // Deleting the old root also takes its items out of the tree, so this method can run again after
  // each load.
  delete fileRoot_;
  fileRoot_ = NewRoot(0, u"ファイル閲覧履歴"_s);
  for (int i = 0; i < entries->GetChildCount(); ++i) NewFileItem(i, entries->GetChild(i)->Caption());
  fileRoot_->setExpanded(entries->ReadBool("Expanded", false));
}

void HistoryTree::StoreExpanded() {
  // Until this is called, the widget alone knows whether the branch is open; BuildFileHistoryRoot
  // reads the value back.
  if (TORVConfigElement* entries = Entries()) entries->WriteBool("Expanded", fileRoot_->isExpanded());
}

QTreeWidgetItem* HistoryTree::FindFile(const std::string& fileName) const {
  const TORVConfigElement* entries = Entries();
  for (int i = 0; entries && i < entries->GetChildCount(); ++i)
    if (SameFile(entries->GetChild(i)->Caption(), fileName)) return fileRoot_->child(i);
  return nullptr;
}

// Cuts from the end, where the files used longest ago are. With 5 entries and a count of 3,
// indexes 4 and 3 go. At least one entry stays even for a count of 0, because UseFile goes on to
// use the item it has just put on top. Entries() must not be null here.
void HistoryTree::KeepFiles(int count) {
  TORVConfigElement& entries = *Entries();
  for (int last = entries.GetChildCount() - 1; last >= std::max(count, 1); --last) {
    entries.DeleteChild(last);
    delete fileRoot_->child(last);
  }
}

void HistoryTree::JoinFiles(const TORVConfigElement& others, int maxCount) {
  TORVConfigElement* entries = Entries();
  if (!entries) return;
  // The index before which the next unknown file goes. Walking backwards, a known file sets it to
  // its own index, so that new ones land next to their neighbours: A, B, C joined with X, B, Y
  // puts Y at 3, then X at 1, and gives A, X, B, C, Y.
  int place = entries->GetChildCount();
  for (int i = others.GetChildCount() - 1; i >= 0; --i) {
    const TORVConfigElement& other = *others.GetChild(i);
    if (const QTreeWidgetItem* item = FindFile(other.Caption())) {
      place = fileRoot_->indexOfChild(const_cast<QTreeWidgetItem*>(item));
      continue;
    }
    entries->AddChild(other.Caption())->CopyFrom(other, true);
    // AddChild appends, so the entry is moved to where its item is about to be inserted.
    entries->MoveChild(entries->GetChildCount() - 1, place);
    NewFileItem(place, other.Caption());
  }
  KeepFiles(maxCount);
}

QTreeWidgetItem* HistoryTree::UseFile(const std::string& fileName, bool readOnly, bool moveToTop, int maxCount) {
  TORVConfigElement* entries = Entries();
  if (!entries) return nullptr;
  QTreeWidgetItem* item = FindFile(fileName);
  if (!item) {
    // A new file goes on top whatever moveToTop says.
    entries->AddChildFirst(fileName);
    item = NewFileItem(0, fileName);
    KeepFiles(maxCount);
  } else if (const int index = fileRoot_->indexOfChild(item); moveToTop && index > 0) {
    entries->MoveChild(index, 0);
    QTreeWidgetItem* current = currentItem();
    // Taking out an item can change the current one. The signals are held back and the current
    // item is set again, so the move isn't noticed as a change of selection.
    const QSignalBlocker quiet(this);
    fileRoot_->insertChild(0, fileRoot_->takeChild(index));
    setCurrentItem(current);
  }
  // Looked up after the move, because the entry is found by its index.
  TORVConfigElement* entry = EntryOf(item);
  if (readOnly)
    entry->WriteBool("ReadOnly", true);
  else
    entry->RemoveValue("ReadOnly");
  return item;
}

void HistoryTree::ForgetFile(const std::string& fileName) {
  if (QTreeWidgetItem* item = FindFile(fileName)) DeleteItem(item, false);
}

void HistoryTree::ForgetFiles(const std::function<bool(const std::string& fileName)>& which) {
  const TORVConfigElement* entries = Entries();
  // Backwards, so that a deletion doesn't shift the entries still to be asked about. The files
  // themselves aren't closed.
  for (int i = entries ? entries->GetChildCount() : 0; --i >= 0;)
    if (which(entries->GetChild(i)->Caption())) DeleteItem(fileRoot_->child(i), false);
}

std::string HistoryTree::NextFile(const std::string& fileName, int step,
                                  const std::function<bool(const std::string& fileName)>& accepts) const {
  QTreeWidgetItem* item = FindFile(fileName);
  if (!item) return {};
  const TORVConfigElement& entries = *Entries();
  const int count = entries.GetChildCount(), start = fileRoot_->indexOfChild(item);
  // Goes round the list once, leaving out the file itself. Adding count * 2 keeps the sum positive
  // for steps of 1 and -1: from index 0 of 3 with step -1 come (0 - 1 + 6) % 3 = 2 and then (0 - 2
  // + 6) % 3 = 1.
  for (int i = 1; i < count; ++i) {
    const std::string& next = entries.GetChild((start + step * i + count * 2) % count)->Caption();
    if (accepts(next)) return next;
  }
  return {};
}

void HistoryTree::StoreMessages(const std::string& name, const Messages& messages) {
  const bool newRoot = !messageRoot_;
  if (newRoot) messageRoot_ = NewRoot(topLevelItemCount(), u"メッセージバッファ"_s);
  const QString caption = ToUnicode(name);
  MessageItem* item = FindMessages(name);
  if (item) {
    // This takes the item out without deleting it, so it can return on top with its new messages.
    messageRoot_->removeChild(item);
  } else {
    item = new MessageItem;
    item->setText(0, caption);
    item->setToolTip(0, HintText(caption));
    item->setIcon(0, TreeIcon(TreePicture::Page));
  }
  item->Set(messages);
  messageRoot_->insertChild(0, item);
  if (newRoot) messageRoot_->setExpanded(true);
}

std::vector<std::string> HistoryTree::MessageNames() const {
  std::vector<std::string> names;
  for (int i = 0; messageRoot_ && i < messageRoot_->childCount(); ++i)
    names.push_back(FromUnicode(messageRoot_->child(i)->text(0)));
  return names;
}

HistoryTree::MessageItem* HistoryTree::FindMessages(const std::string& name) const {
  const QString caption = ToUnicode(name);
  for (int i = 0; messageRoot_ && i < messageRoot_->childCount(); ++i)
    if (messageRoot_->child(i)->text(0) == caption) return static_cast<MessageItem*>(messageRoot_->child(i));
  return nullptr;
}

// The list is a copy but brings no references of its own: its pointers hold while the entry, or
// another holder, keeps the messages.
HistoryTree::Messages HistoryTree::MessagesNamed(const std::string& name) const {
  const MessageItem* item = FindMessages(name);
  return item ? item->Get() : Messages();
}

void HistoryTree::RenameMessages(const std::string& name, const std::string& newName) {
  MessageItem* item = FindMessages(name);
  if (!item) return;
  item->setText(0, ToUnicode(newName));
  item->setToolTip(0, HintText(ToUnicode(newName)));
}

void HistoryTree::MoveMessages(int from, int to) {
  // The target index counts after the item has been taken out: from 0 to 2 turns A, B, C into B,
  // C, A.
  if (messageRoot_ && from < messageRoot_->childCount()) messageRoot_->insertChild(to, messageRoot_->takeChild(from));
}

bool HistoryTree::RemoveMessages(const std::string& name) {
  // An unknown name gives a null item, which RemoveHistoryMessage answers with false.
  return RemoveHistoryMessage(FindMessages(name));
}

// Drops the lowest entries, those stored longest ago unless they were moved. Unlike
// RemoveHistoryMessage, it neither asks nor reports through the callbacks.
void HistoryTree::KeepMessages(int count) {
  while (messageRoot_ && messageRoot_->childCount() > count) delete messageRoot_->child(messageRoot_->childCount() - 1);
}

bool HistoryTree::RemoveHistoryMessage(QTreeWidgetItem* item) {
  // OnMessagesChanging can refuse by returning false; when it isn't set, the removal goes ahead.
  if (!MessagesOf(item) || (OnMessagesChanging && !OnMessagesChanging())) return false;
  delete item;
  if (OnMessagesChanged) OnMessagesChanged();
  return true;
}

void HistoryTree::OpenItem(QTreeWidgetItem* item) {
  if (!item) return;
  if (MessageItem* messages = MessagesOf(item)) {
    if (OnOpenMessages) OnOpenMessages(FromUnicode(item->text(0)), messages->Get());
  } else if (const TORVConfigElement* entry = EntryOf(item)) {
    // Opening changes the history.
    const std::string fileName = entry->Caption();
    if (OnOpenFile) OnOpenFile(fileName, entry->ReadBool("ReadOnly", false));
  } else {
    // What is neither a message list nor a file entry is a root.
    item->setExpanded(true);
  }
}

void HistoryTree::OpenFromShell(QTreeWidgetItem* item) {
  // The history comes with the project, and an address in it would start any program that takes one.
  if (const TORVConfigElement* entry = EntryOf(item)) OpenWithShell(ExpandFileName(entry->Caption()));
}

void HistoryTree::OpenFolder(QTreeWidgetItem* item) {
  if (const TORVConfigElement* entry = EntryOf(item)) ShowFileInExplorer(entry->Caption());
}

void HistoryTree::ExpandMessages(QTreeWidgetItem* item) {
  MessageItem* messages = MessagesOf(item);
  if (messages && OnExpandMessages) OnExpandMessages(FromUnicode(item->text(0)), messages->Get());
}

// A branch takes all its entries along, and nothing brings them back.
void HistoryTree::AskToDelete(QTreeWidgetItem* item, bool closeFile) {
  // An entry, or a branch without children, goes without a question.
  if (item && item->childCount() > 0) {
    const QString question =
        u"『%1』を、含まれている %2 件の履歴ごと削除しますか？"_s.arg(item->text(0)).arg(item->childCount());
    const int answer = ShowMessageBox(FromUnicode(question), FromUnicode(u"履歴の削除"),
                                      MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, MB_SETFOREGROUND | MB_TOPMOST);
    // The tree may have changed while the question was open. The pointer is only compared here, so
    // an item that has gone isn't touched.
    if (answer != IDYES || item != currentItem()) return;
  }
  DeleteItem(item, closeFile);
}

void HistoryTree::DeleteItem(QTreeWidgetItem* item, bool closeFile) {
  if (!item) return;
  if (MessagesOf(item)) {
    RemoveHistoryMessage(item);
  } else if (item == messageRoot_) {
    // A refusal ends the whole deletion and leaves the root with the entries that remain.
    while (messageRoot_->childCount() > 0)
      if (!RemoveHistoryMessage(messageRoot_->child(0))) return;
    delete std::exchange(messageRoot_, nullptr);
  } else if (item == fileRoot_) {
    // The element goes first, since Entries() finds it only while fileRoot_ is set. From then on
    // UseFile and the other users of Entries() do nothing, until BuildFileHistoryRoot makes the
    // branch again.
    Entries()->Remove();
    delete std::exchange(fileRoot_, nullptr);
  } else if (TORVConfigElement* entry = EntryOf(item)) {
    // Copied because the entry is gone by the time the callback gets the name. Entry and item are
    // both removed before that call, so whatever closing does to the history finds the two sides
    // in step.
    const std::string fileName = entry->Caption();
    entry->Remove();
    delete item;
    if (!closeFile || !OnCloseFile) return;
    const bool focused = hasFocus();
    OnCloseFile(fileName);
    // The next text takes the keyboard, and would get the next Shift+Del.
    if (focused) QTimer::singleShot(0, this, [this] { setFocus(); });
  }
}

void HistoryTree::contextMenuEvent(QContextMenuEvent* event) {
  // The menu is for the current item, not for the one under the pointer.
  QTreeWidgetItem* item = currentItem();
  if (!item) return;
  QMenu menu;
  const auto add = [&](const QString& caption, auto command) {
    // The entry may have gone while the menu was open.
    connect(menu.addAction(caption), &QAction::triggered, this, [=, this] {
      if (item == currentItem()) Guard([&] { command(item); });
    });
  };
  add(u"開く(&O)"_s, [this](QTreeWidgetItem* item) { OpenItem(item); });
  if (EntryOf(item)) add(u"シェルから開く(&S)"_s, [this](QTreeWidgetItem* item) { OpenFromShell(item); });
  if (MessagesOf(item) && OnExpandMessages)
    add(u"メッセージに展開(&M)"_s, [this](QTreeWidgetItem* item) { ExpandMessages(item); });
  if (EntryOf(item)) add(u"一つ上のフォルダを開く(&I)"_s, [this](QTreeWidgetItem* item) { OpenFolder(item); });
  menu.addSeparator();
  // Shift is read when the command is chosen, not when the menu opens; held down, it closes the
  // file as well.
  add(u"削除(&D)"_s,
      [this](QTreeWidgetItem* item) { AskToDelete(item, QApplication::keyboardModifiers() & Qt::ShiftModifier); });
  menu.exec(event->globalPos());
}

void HistoryTree::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Delete)
    Guard([&] { AskToDelete(currentItem(), event->modifiers() & Qt::ShiftModifier); });
  else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
    Guard([&] { OpenItem(currentItem()); });
  else
    QTreeWidget::keyPressEvent(event);
}

void HistoryTree::mouseDoubleClickEvent(QMouseEvent* event) {
  QTreeWidgetItem* item = itemAt(event->pos());
  // Empty space, roots and other buttons keep the tree's usual behaviour.
  if (!item || !item->parent() || event->button() != Qt::LeftButton) return QTreeWidget::mouseDoubleClickEvent(event);
  Guard([&] {
    // Both are called without asking for the kind of item, as each ignores the items of the other
    // branch.
    if (event->modifiers() & Qt::ControlModifier) {
      ExpandMessages(item);
      OpenFromShell(item);
    } else if (event->modifiers() & Qt::ShiftModifier) {
      OpenFolder(item);
    } else {
      OpenItem(item);
    }
  });
}

}  // namespace vexlor
