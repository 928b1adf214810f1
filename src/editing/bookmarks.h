#pragma once

#include <QPoint>

#include "workbench/workbench.h"

namespace vexlor {

class TMDIChildWrapper;
class TMenuItem;

// The numbered bookmarks of all documents.
class Bookmarks {
 public:
  explicit Bookmarks(Workbench& workbench);

  // Bookmarks 0 to 9 of the current document. Without `explicitly` one that is set on the caret's row goes; else `on`
  // tells. False without a document.
  bool ShioriSet(int bookmark, bool explicitly, bool on);
  bool ShioriGoto(int bookmark);
  // The bookmarks of all documents.
  void BuildShioriMoveToFileMenu(TMenuItem& menu);
  // The same in the program's own menu, where each bookmark has a menu on the right mouse button.
  void PopupBookmarks(QPoint position, bool multiColumn);

 private:
  void ClickBookmark(TMDIChildWrapper* document, int number, bool remove);

  Workbench& workbench_;
  TAppTabControl& tabs_;
};

}  // namespace vexlor
