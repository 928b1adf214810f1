#pragma once

#include <QPointer>
#include <functional>
#include <map>
#include <string>

#include "picking/message_jumps.h"
#include "picking/messages.h"

class QTabBar;

namespace vexlor {

class FileHistory;
class PickingPanel;
struct Workbench;

// The page with the messages: the live ones, or, in history mode, those that were stored under a name, one tab each.
// It jumps to what they name.
class MessageWindow {
 public:
  MessageWindow(Workbench& workbench, PickingPanel& panel, FileHistory& history);
  ~MessageWindow();
  MessageWindow(const MessageWindow&) = delete;
  MessageWindow& operator=(const MessageWindow&) = delete;

  Messages Live;
  MessageJumps Jumps;

  // The view in use; its list is null in history mode while nothing is stored.
  VirtualList& View() const { return historyMode_ ? *historyView_ : *liveView_; }
  TMessageList* List();
  // The name of what the view in use shows.
  const std::string& BufferName() const { return historyMode_ ? historyName_ : Live.BufferName; }

  // Shows the page and goes there.
  void Show();
  // The user has started a search, a build or the like, whose messages come now: he sees them, and goes on typing.
  void BeginRun(const std::string& folder = {});
  void BeginSearch();
  // Stores the live messages under their name.
  void HistoryMessage();
  // Another project begins without the messages of this one.
  void ForgetStored();
  bool IsHistoryMode() const { return historyMode_; }
  // The stored messages whose tab shows in history mode; an empty name when there are none.
  const std::string& ShownHistory() const { return historyName_; }
  void ShowHistory(const std::string& name);
  // In place of the live messages.
  void ShowStored(const std::string& name, const TMessageList::Entries& entries);

  // Each goes to the first message behind the selected one that it can use, and tells the user when there is none.
  bool JumpToNextTag();
  bool JumpToNextError();
  // Selects the first message from a row on that the project's commands take for an error, and goes where it leads
  // unless `selectOnly`; false when there is none. Whoever runs these commands sets it.
  std::function<bool(int startRow, bool selectOnly)> TagJumpAtError;
  // The first error from a row on that names a place, by these words of a recipe or by its form; -1 when there is none.
  int FindError(const TMessageList& list, int startRow, const std::string& words);

 private:
  void BringUpLive();
  bool JumpOrStay(const std::function<bool(TMessageList& list)>& jump, QStringView nothing, QStringView caption);
  void BuildHistory(QWidget& page);
  void BindCommands();
  void BindView(VirtualList& view);
  void OpenSelected();
  bool KeyDown(VirtualList& view, QKeyEvent& event);
  void ScrollSideways(VirtualList& view, int direction, bool far);

  void ShowMenu(VirtualList& view, QPoint position);
  void CopySelected();
  void Paste();
  bool NamesPlace(const TMessageList& list, int row);
  void SelectTag(int direction);
  void SelectNextError();
  void Register();
  void OpenAsDocument();

  void SetHistoryMode(bool on);
  void SwitchView(bool history);
  void UpdateTabs();
  void ShowTab(int index);
  void LeaveTab();
  void ShowTabMenu(QPoint position);
  void RenameStored(const std::string& old);
  void RemoveStored(const std::string& name);

  Workbench& workbench_;
  PickingPanel& panel_;
  FileHistory& history_;
  QString errorsMissed_;  // why the search for errors may have missed one; told in place of "there is none"

  QPointer<QWidget> page_;  // the panel owns it
  VirtualList* liveView_;
  QWidget* historyPage_;
  QTabBar* tabs_;
  VirtualList* historyView_;
  bool historyMode_ = false;

  TMessageList historyList_;
  std::string historyName_;  // of the tab shown, empty for none
  // How the user has left the other tabs.
  struct TabState {
    VirtualList::Place place;
    std::string filterText;
    bool matchCase = false;
    bool andCondition = true;
  };
  std::map<std::string, TabState> tabStates_;
};

}  // namespace vexlor
