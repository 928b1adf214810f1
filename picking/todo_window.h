#pragma once

#include <QObject>

#include "picking/anchor_lists.h"

namespace vexlor {

class PickingPanel;
class TExHeader;
struct Workbench;

// The pages with the lists of TODO comments and marks, and the commands that write such comments.
class TodoWindow : public QObject {
 public:
  TodoWindow(Workbench& workbench, PickingPanel& panel);
  ~TodoWindow() override;

  AnchorLists Lists;

  void SetSortMode(AnchorOrder::Mode mode);

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  struct Page {
    AnchorKind kind;
    const char* command;
    const char* button;
    const char* view;
    const char16_t* caption;
    TExHeader* header = nullptr;
    VirtualList* list = nullptr;
  };
  void Build(Page& page);
  void OpenSelected(AnchorKind kind);
  bool KeyDown(Page& page, QKeyEvent& event);
  void Sort(AnchorKind kind);
  void SortShown();
  // Writes a comment with this word at the caret, ready for its text.
  void InsertMark(const std::string& word);

  Workbench& workbench_;
  PickingPanel& panel_;
  AnchorOrder::Mode sortMode_ = AnchorOrder::Text;
  std::vector<Page> pages_;
};

}  // namespace vexlor
