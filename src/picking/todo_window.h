#pragma once

#include <QObject>
#include <QPointer>
#include <QTimer>

#include "controls/ex_header.h"
#include "foundation/settings_section.h"
#include "picking/anchor_lists.h"

class QMenu;

namespace vexlor {

class AnchorView;
class PickingPanel;
class TFountain;
class TermDialog;
struct PickingPage;
struct RecognitionOptions;
struct Workbench;

// The pages with the lists of TODO comments and marks, and the commands that write such comments.
class TodoWindow : public QObject {
 public:
  TodoWindow(Workbench& workbench, PickingPanel& panel);
  ~TodoWindow() override;

  AnchorLists Lists;

  // The order of all the lists. Those that nobody sees are sorted when they come up.
  AnchorOrder::Mode SortMode() const { return sortMode_; }
  // How the headers of the lists mark the order.
  TMarkType MarkType() const;
  // The user has given a column of one list another width: the others follow.
  void ShareWidths(const TExHeader& header);
  void SetSortMode(AnchorOrder::Mode mode);
  void Sort(AnchorKind kind);

  // Goes to the selected entry if there is only one.
  void OpenSelected(AnchorKind kind, bool markWord = false);
  // Gives all selected marks another word. Those in write-protected texts stay selected.
  void ChangeWords(AnchorKind kind, MarkCode word);
  // The mark words, of which the user chooses the one for new marks.
  void AddPrimaryWords(QMenu& menu);

  // What the menus of all the lists offer.
  void Delete(AnchorKind kind);
  void CopyTexts(AnchorKind kind);
  void AddListSwitches(QMenu& menu);
  // A box of the diagram is to lead to the caret of this document, where a heading stands.
  std::function<void(TMDIChildWrapper& document, const std::string& heading)> OnMarkChart;
  // The user has this key for the command.
  bool IsKeyOf(const char* command, const QKeyEvent& event) const;
  // Texts are looked through only when the user asks.
  bool IsStopped() const { return stopped_; }

 private:
  struct Page {
    const char* command;
    Setting<bool> RecognitionOptions::*used;  // whether its marks are looked for
    AnchorView* view;
  };
  void AddPage(AnchorView* view, Setting<bool> RecognitionOptions::*used, PickingPage page);
  void BindTodoCommands();
  void ApplySettings();
  bool KeyDown(AnchorView& view, QKeyEvent& event);
  void MoveActive(AnchorView& view, bool back);

  // In todo_menu.cpp.
  void ShowMenu(AnchorView& view, QPoint position);
  void AddMarkWords(QMenu& menu, MarkCode chosen, std::function<void(MarkCode)> choose);
  void AddBookmarks(QMenu& menu, AnchorKind kind);
  void AddFilter(QMenu& menu);
  void ChangePrefix(AnchorKind kind);
  void MarkHeading();
  void ShowTerms();
  void Exclude(const std::set<MarkCode>& codes);
  void LoadDesktop();
  void SaveDesktop();

  void FollowCaret(bool alsoFocused);
  void SortShown();
  // How marks are written into such files: as a comment that ends with its line, where there is one.
  static CommentBracket MarkComment(const TFountain& fountain, bool atLineEnd);
  // Writes a comment with this word at the caret, ready for its text.
  void InsertMark(const std::string& word);

  Workbench& workbench_;
  PickingPanel& panel_;
  AnchorOrder::Mode sortMode_;
  bool showMarkWord_ = false;
  bool stopped_ = false;
  bool sharingWidths_ = false;
  bool followCaret_ = false;  // the lists show what is at the caret
  QTimer followTimer_;
  QPointer<TermDialog> terms_;
  std::vector<Page> pages_;
};

}  // namespace vexlor
