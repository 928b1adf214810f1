#pragma once

#include <functional>

#include "workbench/workbench.h"

namespace vexlor {

class FileHistory;
class TMDIChildWrapper;
enum class Asking;

// Documents go. Each returns false when the user refuses.
class FileCloser {
 public:
  FileCloser(Workbench& workbench, FileHistory& history);

  // Closes a document and activates the one that was active before it.
  bool TabClose(TMDIChildWrapper* document, Asking asking);
  bool MenuFileClose();
  bool MenuFileCloseAll(bool askAboutScratch);
  bool MenuFileCloseNoProjectFiles();
  bool MenuFileCloseBetweenTabsFromActiveToOldActive();
  // Closes these tabs after asking about the scratch texts among them.
  bool CloseTabs(int first, int last);
  bool CloseOtherTabs(int index);
  // Reads the file again; asks before edits are lost.
  bool ReopenDocument(TMDIChildWrapper& document);

 private:
  bool AskAboutScratch(bool found, bool& discard);
  bool CloseAfterAsking(const std::function<bool(TMDIChildWrapper& document)>& takes);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  FileHistory& history_;
};

}  // namespace vexlor
