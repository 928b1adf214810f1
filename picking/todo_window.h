#pragma once

#include <QObject>
#include <QPointer>
#include <QTimer>

#include "picking/anchor_lists.h"

class QMenu;

namespace vexlor {

class PickingPanel;
class TExHeader;
class TFountain;
class TermDialog;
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
  void MoveActive(Page& page, bool back);

  // In todo_menu.cpp.
  void ShowMenu(Page& page, QPoint position);
  void AddMarkWords(QMenu& menu, MarkCode chosen, std::function<void(MarkCode)> choose);
  void Delete(const Page& page);
  void CopyTexts(const Page& page);
  void ChangePrefix(const Page& page);
  void MarkHeading();
  void ShowTerms();
  void SetBookmark(const TTodoAnchor& anchor, int bookmark);
  void SetPrimary(MarkCode code);
  void Exclude(const std::set<MarkCode>& codes);
  void LoadDesktop();
  void SaveDesktop();

  void FollowCaret();
  void Sort(AnchorKind kind);
  void SortShown();
  // How marks are written into such files: as a comment that ends with its line, where there is one.
  static CommentBracket MarkComment(const TFountain& fountain);
  // Writes a comment with this word at the caret, ready for its text.
  void InsertMark(const std::string& word);

  Workbench& workbench_;
  PickingPanel& panel_;
  AnchorOrder::Mode sortMode_ = AnchorOrder::Text;
  bool showMarkWord_ = false;
  bool stopped_ = false;      // texts are looked through only when the user asks
  bool followCaret_ = false;  // the lists show what is at the caret
  QTimer followTimer_;
  QPointer<TermDialog> terms_;
  std::vector<Page> pages_;
};

}  // namespace vexlor
