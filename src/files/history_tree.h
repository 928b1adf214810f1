#pragma once

#include <functional>
#include <string>
#include <vector>

#include "controls/side_tree.h"

namespace vexlor {

class TBoldMessageObject;
class TORVConfigElement;
class TORVConfigFile;

// The side panel's tree of what can be gone back to: the files that were used, the last one first, as the project's
// desktop keeps them, and copies of the message list that the user has stored under a name.
class HistoryTree : public SideTree {
 public:
  using Messages = std::vector<TBoldMessageObject*>;

  explicit HistoryTree(TORVConfigFile& desktop, QWidget* parent = nullptr);
  ~HistoryTree() override;

  std::function<void(const std::string& fileName, bool readOnly)> OnOpenFile;
  std::function<void(const std::string& fileName)> OnCloseFile;
  // As a document, or back into the message list.
  std::function<void(const std::string& name, const Messages& messages)> OnOpenMessages;
  std::function<void(const std::string& name, const Messages& messages)> OnExpandMessages;
  // Stored messages are about to change, which may be refused, and have changed.
  std::function<bool()> OnMessagesChanging;
  std::function<void()> OnMessagesChanged;

  // Shows the files that the desktop holds. Unless they are to be stored, they are forgotten with the desktop.
  void BuildFileHistoryRoot(bool stored);
  // Whether its branch is open goes into the desktop, too.
  void StoreExpanded();
  // Each gives the file's entry, or null when there is none.
  QTreeWidgetItem* FindFile(const std::string& fileName) const;
  QTreeWidgetItem* UseFile(const std::string& fileName, bool readOnly, bool moveToTop, int maxCount);
  void ForgetFile(const std::string& fileName);
  void ForgetFiles(const std::function<bool(const std::string& fileName)>& which);
  // Takes up the files that only the others have, in front of the file that follows them there.
  void JoinFiles(const TORVConfigElement& others, int maxCount);
  // The first file behind this one (before it for a step of -1) that the function accepts, round to itself.
  std::string NextFile(const std::string& fileName, int step,
                       const std::function<bool(const std::string& fileName)>& accepts) const;

  // The tree shares the messages. A name that exists gets the new ones; it is the first from now on.
  void StoreMessages(const std::string& name, const Messages& messages);
  std::vector<std::string> MessageNames() const;
  // Empty when there is none of that name.
  Messages MessagesNamed(const std::string& name) const;
  void RenameMessages(const std::string& name, const std::string& newName);
  void MoveMessages(int from, int to);
  // Forgets all but the first ones.
  void KeepMessages(int count);
  bool RemoveMessages(const std::string& name);
  // False when refused.
  bool RemoveHistoryMessage(QTreeWidgetItem* item);

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

 private:
  class MessageItem;

  TORVConfigElement* Entries() const;  // null when the files' branch was deleted
  TORVConfigElement* EntryOf(const QTreeWidgetItem* item) const;
  MessageItem* MessagesOf(QTreeWidgetItem* item) const;
  MessageItem* FindMessages(const std::string& name) const;
  void KeepFiles(int count);
  QTreeWidgetItem* NewRoot(int index, const QString& caption);
  QTreeWidgetItem* NewFileItem(int index, const std::string& fileName);

  void OpenItem(QTreeWidgetItem* item);
  void OpenFromShell(QTreeWidgetItem* item);
  void OpenFolder(QTreeWidgetItem* item);
  void ExpandMessages(QTreeWidgetItem* item);
  void AskToDelete(QTreeWidgetItem* item, bool closeFile);
  void DeleteItem(QTreeWidgetItem* item, bool closeFile);

  TORVConfigFile& desktop_;
  QTreeWidgetItem* fileRoot_ = nullptr;
  QTreeWidgetItem* messageRoot_ = nullptr;
};

}  // namespace vexlor
