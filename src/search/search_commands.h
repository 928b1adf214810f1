#pragma once

#include "search/document_search.h"
#include "search/replacer.h"
#include "workbench/workbench.h"

namespace vexlor {

class SearchBar;
class TFindTextDlg;
class TMDIChild;

// Finding and replacing in the active document.
class SearchCommands {
 public:
  explicit SearchCommands(Workbench& workbench);
  ~SearchCommands();

  DocumentSearch search;
  Replacer replacer;

  // What the commands do, for plug-ins and scripts, too. Each returns false when it could not run, when the user has
  // cancelled and, for those that find the next hit, when there is none.
  bool MenuSearchFindText();
  bool MenuSearchFindNext();
  bool MenuSearchFindInverse();
  bool MenuSearchReplaceText();
  bool MenuSearchIncremental(bool show);

 private:
  bool Find(const TFindTextDlg& dialog, TMDIChild& window);
  int HighlightAll(TMDIChild& window, SearchRange range, bool inSelection);

  Workbench& workbench_;
  SearchBar* bar_;  // in the main window, which goes later
};

}  // namespace vexlor
