#pragma once

#include <QTimer>
#include <string>
#include <vector>

#include "workbench/workbench.h"

class QTreeWidgetItem;

namespace vexlor {

class FileOpener;
class HistoryTree;
class TBoldMessageObject;
class TMDIChildWrapper;

// What was used before is found again: the files in the order of their use, and messages stored under a name.
class FileHistory {
 public:
  FileHistory(Workbench& workbench, FileOpener& opener);

  HistoryTree& Tree() { return tree_; }
  // Finds the document's entry, the current one's without a document, and moves or adds it; null when there is none.
  QTreeWidgetItem* UpdateFileHistory(bool moveToTop, bool add, TMDIChildWrapper* document = nullptr);
  void Remove(const TMDIChildWrapper& document);
  // The open document that was used before (1) or after (-1) this one; null when there is none.
  TMDIChildWrapper* Next(const TMDIChildWrapper& document, int step);
  // Activates it for the current document.
  void RollHistory(int step);
  // Shows messages as a document in which every line leads to its place.
  TMDIChildWrapper* OpenTagDocument(const std::string& name, const std::vector<TBoldMessageObject*>& messages);
  // The same where that document is open, without going there.
  void RefreshTagDocument(const std::string& name, const std::vector<TBoldMessageObject*>& messages);

 private:
  Workbench& workbench_;
  TAppTabControl& tabs_;
  FileOpener& opener_;
  HistoryTree& tree_;    // the side panel's
  bool rolled_ = false;  // the history itself has activated the document
  QTimer timer_;
};

}  // namespace vexlor
