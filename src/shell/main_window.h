#pragma once

#include <QMainWindow>
#include <QTimer>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "documents/host.h"
#include "platform/actions.h"
#include "workbench/panels.h"
#include "workbench/workbench.h"

class QLabel;
class QMdiSubWindow;
class QTabWidget;
class QHBoxLayout;
class QVBoxLayout;

namespace vexlor {

class ClassicTabs;
class ClockPanel;
class FullScreenPanels;
class MenuPanel;
class TabStrip;
class TCuteSplitter;

// The main window: where everything stands, how documents share their area, and the full-screen display. What is done
// with files and texts belongs to the subsystems.
class TVexlorMainForm : public QMainWindow, public DocumentFrame, public Panels {
 public:
  TVexlorMainForm();
  ~TVexlorMainForm() override;

  // Binds the window's commands, once there is a program around it.
  void Attach(Workbench& workbench);

  TabStrip& Strip() { return *tabStrip_; }
  ClockPanel& Clock() { return *timePanel_; }

  std::function<void()> OnFirstShow;
  // Stands around every event: calls `handle`, or keeps the event from the window.
  std::function<bool(QEvent& event, const std::function<bool()>& handle)> OnEvent;
  // Whether the program may end.
  std::function<bool()> OnCloseQuery;
  std::function<void(const std::vector<std::string>& names)> OnDropFiles;

  // For those that start later.
  void TellOthersPlace() const;

  // Runs what has the key, or only says whether something has.
  bool HandleShortCut(TShortCut shortCut, bool run);

  // These return whether the command can be used.
  bool MenuToolBarShowing(bool on);
  bool MenuWindowChangeProjectAlign(bool right);
  bool MenuWindowFullScreen(bool on);

  // Panels
  QWidget& Window() override { return *this; }
  void AddSidePage(QWidget& page, const QString& caption, const char* command) override;
  void SetListPanel(QWidget& lists) override;
  void AddListButton(QWidget& button) override;
  void ShowListPanel() override;
  bool IsListPanelPulled() const override;
  void AddBar(QWidget& bar) override;
  void AddTabButton(QWidget& button) override;
  void ShowProjectMenu(TMenuItem& menu) override;
  void SaveLayout(TORVConfigElement& layout) const override;
  void RestoreLayout(const TORVConfigElement& layout) override;
  void SetFocusToMainWindow(bool bringToFront) override;
  void SetFocusToSideWindow() override;
  void SetFocusToBottomWindow() override;
  void HideAllPullPanels() override;

  // What documents ask of the main window.
  QMdiArea* MdiArea() override { return mdiArea_; }
  QStackedWidget* ClientPanel() override { return clientPanel_; }
  QMenu* EditorPopupMenu() override { return editorPopupMenu_; }

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool event(QEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;
  bool focusNextPrevChild(bool next) override;
  void keyPressEvent(QKeyEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  void BuildLayout();
  void BindTabs();
  void BindKeys();
  bool WaitsForEnd(TShortCut shortCut);
  bool WritesUnseen(TShortCut shortCut) const;
  bool OpenMenus(TShortCut shortCut, bool run);
  void ReturnToText();
  void BindStatus();
  void ApplySettings();
  void ShowCaption(const QString& document);
  void BindDocumentWindowCommands();
  void BindPanelCommands();
  using Tile = void(const QMdiArea& area, const QList<QMdiSubWindow*>& windows);
  void ShowDocuments(const std::vector<TMDIChildWrapper*>& documents);
  void Place(Tile* tile, const QList<QMdiSubWindow*>& windows);
  void TileActivePair(Tile* tile);
  std::vector<TMDIChildWrapper*> LastUsedDocuments();
  void ShowSidePanel();
  void SetProjectPanelAlign(bool right);
  void RestorePlace(const TORVConfigElement& layout);
  void EnterFullScreen();
  void LeaveFullScreen();

  Workbench* workbench_ = nullptr;

  // Layout, from top to bottom: tool bar, side panel beside tabs and documents, picking lists, status line.
  QWidget* topPanel_;
  TCuteSplitter* projectSplitter_;
  QWidget* leftPanel_;
  MenuPanel* menuPanel_;
  QTabWidget* leftPageControl_;
  QWidget* topTabPanel_;
  TabStrip* tabStrip_;
  ClassicTabs* classicTabs_;
  QMdiArea* mdiArea_;
  QStackedWidget* clientPanel_;
  QVBoxLayout* documentRows_;
  TCuteSplitter* pickingSplitter_;
  QWidget* pickingPanel_;
  QWidget* bottomPanel_;
  QHBoxLayout* listButtons_;
  QLabel* bottomStatusBar_;
  ClockPanel* timePanel_;
  QMenu* editorPopupMenu_ = nullptr;
  QTimer paletteTimer_;  // the desktop changes one colour after the other
  std::unique_ptr<FullScreenPanels> fullScreen_;  // while the window covers the screen
  Qt::WindowStates stateBeforeFullScreen_;
  QRect storedPlace_, givenPlace_;  // they differ when another editor stood there
};

}  // namespace vexlor
