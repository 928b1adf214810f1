#pragma once

#include <QMainWindow>
#include <QPointer>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "documents/host.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "platform/actions.h"
#include "platform/instance_channel.h"
#include "platform/timer.h"
#include "shell/command_table.h"
#include "shell/document_tabs.h"

class QLabel;
class QMdiSubWindow;
class QStackedWidget;
class QTabWidget;
class QToolButton;
class QTreeWidgetItem;
class QVBoxLayout;

namespace vexlor {

class ClassicTabs;
class ClockPanel;
class FullScreenPanels;
class HistoryTree;
class MenuPanel;
class ProgramMacros;
class TBriskFileDialog;
class TCuteSplitter;
class TVexlorDataModule;
class TVexlorSplash;
class TKeyMacro;
class ProgramMenus;
class TabStrip;
class ToolBar;

// The main window: it owns the open documents, the settings and the project, and carries out the commands.
// Each subject has a file of its own:
//   main_window.cpp      construction, layout, what documents ask of it
//   start_up.cpp         from the first showing to the first key; command lines
//   other_instances.cpp  what instances ask of one another
//   shut_down.cpp        closing and restarting
//   status_line.cpp      status texts and the clock
//   activation.cpp       the program comes to the front and goes
//   open_files.cpp       files and folders become documents
//   find_files.cpp       files are found by a part of their name
//   save_files.cpp       documents become files
//   close_files.cpp      documents go
//   tab_menu.cpp         the menu of a tab, and the list of all of them
//   file_history.cpp     what was used before is found again
//   file_commands.cpp    the commands of these
//   edit_commands.cpp    the clipboard, undo and the ways of editing
//   text_commands.cpp    lines are sorted, cased, indented, formatted and put in
//   move_commands.cpp    to a line, and by lines
//   bookmarks.cpp        the numbered bookmarks of all documents
//   keyboard_macros.cpp  keys are recorded and played back
//   environment.cpp      the settings are loaded, applied and written
//   dialog_colours.cpp   the editors' colours in dialogs
//   project.cpp          the open project
//   window_layout.cpp    windows side by side, panels, full screen
//   external_tools.cpp   the user's own programs in the menu
//   commands.cpp         the commands and what carries them out
class TVexlorMainForm : public QMainWindow, public DocumentFrame, public DocumentProject {
  Q_OBJECT

 public:
  TVexlorMainForm(TVexlorDataModule& dataModule, std::vector<std::string> arguments);
  ~TVexlorMainForm() override;

  // What a command must not be mixed with. Set and cleared by those who do it.
  struct Running {
    bool project = false;
    bool fileSearch = false;
    bool fileReplace = false;
    bool Any() const { return project || fileSearch || fileReplace; }
  };
  Running running;
  int lastExitCode = 0;  // of the project's commands

  DocumentHost& Host() { return *host_; }
  TAppTabControl& Tabs() { return *tabs_; }
  TKeyMacro& KeyMacro() { return *keyMacro_; }
  TORVConfigFile& Environment() { return environment_; }
  TORVConfigFile& ProjectConfig() { return project_; }
  TORVConfigFile& DesktopConfig() { return desktop_; }
  // A section of the environment to read from; an empty one when the settings lack it.
  const TORVConfigElement& EnvironmentSection(std::string_view path);

  // Commands: their names and texts stand in command_table.cpp, what they do is bound in the file of their subject:
  //   ActionList1.Bind("EditUndo1", [this] { ... }, [this](TAction& action) { action.SetEnabled(...); });
  TActionList ActionList1;
  TActionList ToolActionList;
  TActionList HelpActionList;
  TActionList PluginActionList;
  TActionList MacroActionList;
  // The first command of that name in these lists; null when there is none.
  TAction* FindMenuTag(std::string_view name) const;
  std::vector<TAction*> ActionCatalogue() const;
  // Runs the first command that has this hot key and can run; false when there is none.
  bool RunShortCut(TShortCut shortCut);
  DefaultShortCuts& DefaultHotKeys() { return defaultShortCuts_; }
  ProgramMenus& Menus() { return *menus_; }
  ToolBar& ToolBar1() { return *toolBar_; }
  bool MenuToolBarShowing(bool on);

  // Status line. The second may be called from any thread.
  void ShowStatus(const std::string& text) override;
  void ShowStatusFromThread(const std::string& text);

  // Shown in the window that covers a long start, if there is one.
  void ShowSplashProgress(const std::string& text);

  // Settings.
  void LoadEnvironment();
  void ApplyEnvironment();
  void ApplyEnvironmentLater() { applyTimer_.start(500); }
  // Writes them when they have changed; false when that fails, and the user knows.
  bool SaveEnvironment();

  // Project. An instance has one open or none.
  const std::string& ProjectFileName() const { return projectFileName_; }
  void SetProjectFileName(const std::string& path);
  // These return false when the user, or another instance, refuses.
  bool NewProject(bool ask);
  bool LoadProject(const std::string& path);
  bool SaveProject(const std::string& path);
  bool QuerySaveProject(bool withoutAsking);
  // Here when no project is open, else in another instance.
  void OpenProject(const std::string& path);
  // The project's commands by name, and running one until it has ended, for its exit code.
  std::function<std::vector<std::string>()> ExecuteFormatNames;
  std::function<int(const std::string& name)> ProjectExecute;
  // The project's variables for the tools and commands that are started.
  ToolVariables AdditionalEnvironmentVariables;
  // Shows the dialog of the environment settings.
  std::function<void()> EnvironmentDialog;

  // Command line: one argument an item, exactly as given.
  void ProcessCommandLine(const std::vector<std::string>& arguments);
  void RunQueuedExecuteFormats();

  // Opening. `windowFirst` makes the window before the text is read.
  TMDIChildWrapper* TabOpenFile(const std::string& path, bool activate, bool windowFirst = false);
  TMDIChildWrapper* TabOpenFile(const std::string& fileName) override { return TabOpenFile(fileName, true); }
  // Index -1 stands for the place that the settings give to new tabs.
  TMDIChildWrapper* TabNewFile(const std::string& name, int index, const std::string& text, bool activate);
  // Looks for the file among those of the project, then in the folders of its source path.
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName, bool activate);
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName) override {
    return OpenFileOnSourcePath(relativeName, true);
  }
  // Opens files; insertIndex moves on behind them. Returns how many were reached.
  int OpenFileList(const std::vector<std::string>& names, int& insertIndex);
  bool MenuFileNew();
  bool MenuFileOpen();
  bool MenuFileFindOpen();
  TMDIChildWrapper* FindProjectFileByName(const std::string& name);
  // The header of the current source file, or the source of the current header.
  TMDIChildWrapper* FindSourceHeaderCounterpart();
  // Offers the known kinds of files, and chooses that of the file that the dialog names.
  void SetFileTypeFilters(TBriskFileDialog& dialog) const;
  // Dialogs of their own; without them a new file is an empty text, and all dropped files are taken.
  std::function<bool()> NewTemplateDialog;
  std::function<bool(std::vector<std::string>& names)> DragFilterDialog;  // false when the user cancels
  // Whether the tree shows what is in this node of the project.
  std::function<bool(const TORVConfigElement& node)> IsProjectNodeExpanded;

  // Saving.
  bool MenuFileSave();
  bool MenuFileSaveAs();
  bool SaveWindowAs(TMDIChild& window) override;
  bool SaveWindowAs(TMDIChild& window, const std::string& path);
  bool MenuFileSaveAll();
  std::function<bool(TMDIChild& window)> PrintDialog;
  bool MenuFilePrint();
  // Looks whether other programs have changed the open files.
  void CheckFiles();
  void TabCheckFileUpdates();

  // Closing. Each returns false when the user refuses.
  // Closes a document and activates the one that was active before it.
  bool TabClose(TMDIChildWrapper* document);
  bool MenuFileClose() { return TabClose(tabs_->CurrentDocument()); }
  bool MenuFileCloseAll(bool askAboutScratch);
  bool MenuFileCloseNoProjectFiles();
  bool MenuFileCloseBetweenTabsFromActiveToOldActive();
  // Reads the file again; asks before edits are lost.
  bool ReopenDocument(TMDIChildWrapper& document);
  // Closes these tabs after asking about the scratch texts among them.
  bool CloseTabs(int first, int last);
  bool CloseOtherTabs(int index);

  // The code and line end that the current document is saved in from now on.
  void ConvertDocument(int code, int lineEnd);

  // Tabs. The project's tree adds a file to itself, and shows where it has one.
  std::function<void(const std::string& fileName)> AddToProject;
  std::function<void(const std::string& fileName)> ShowInProject;
  void ShowTabMenu(int index, QPoint position);
  // Asks for another name for a text that has no file.
  void RenameDocument(TMDIChildWrapper& document);
  // The list of open files at its button, as a plain menu or in the program's own; false when none is open.
  bool PopupFileSelectActive(bool plain, bool columns);

  // History of the files.
  // Finds the document's entry, the current one's without a document, and moves or adds it; null when there is none.
  QTreeWidgetItem* UpdateFileHistory(bool moveToTop, bool add, TMDIChildWrapper* document = nullptr);
  // Activates the open document that was used before (1) or after (-1) the current one.
  void RollHistory(int step);
  HistoryTree& HistoryTreeView() { return *historyTreeView_; }
  // Shows messages as a document in which every line leads to its place.
  TMDIChildWrapper* OpenTagDocument(const std::string& name, const std::vector<TBoldMessageObject*>& messages);

  // Editing. Those that set a mode or ask return false while their command cannot run.
  bool MenuEditSetOverwriteMode(bool on);
  bool MenuEditSetReadOnlyMode(bool on);
  bool MenuEditSetBoxSelectMode(bool on);
  bool MenuEditSetWordWrapMode(bool on);
  bool MenuEditSetScratchMode(bool on);
  bool MenuEditCodeStyling();
  bool MenuEditTabConvert();
  // The selection of the current document, else the word at its caret; see TMDIChild::GetCaretWord.
  std::string GetActiveCaretWord(bool pathMode, bool restore);
  // Puts the text in place of the search hit or the selection, and marks it as a hit.
  void ReplaceSelectedText(const std::string& text);
  // The formatter is an outside library; its commands show while it is there.
  struct CodeFormatter {
    std::function<bool()> IsInstalled;
    std::function<bool()> AskOptions;  // true when the user wants to format now
    std::function<std::vector<std::string>(const std::vector<std::string>& lines, const std::string& options)> Format;
  };
  CodeFormatter codeFormatter;
  // Asks how tabs are to change, and gives what changes a line; nothing when the user cancels.
  using LineConversion = std::function<std::string(const std::string& line)>;
  std::function<LineConversion()> TabConvertDialog;

  // Bookmarks 0 to 9 of the current document. Without `explicitly` one that is set on the caret's row goes; else `on`
  // tells. False without a document.
  bool ShioriSet(int bookmark, bool explicitly, bool on);
  bool ShioriGoto(int bookmark);
  // The bookmarks of all documents.
  void BuildShioriMoveToFileMenu(TMenuItem& menu);

  // Keyboard macros.
  bool SetKeyMacroRecording(bool start);
  bool MacroKeyLoadFromFile(const std::string& fileName);
  bool MacroKeySaveToFile(const std::string& fileName);

  // Windows.
  void SetFocusToMainWindow(bool bringToFront) override;
  void ToggleVexlor1Execute();
  void ShowVXSwitcher1Execute();
  void FileRestart1Execute();
  void HelpAbout1Execute();
  void SetFocusToSideWindow();
  void SetFocusToBottomWindow();
  // Gives the side panel a page's command: it shows the panel with this page and goes there.
  void BindSidePage(const char* command, QWidget& page);
  // These return whether the command can be used.
  bool MenuWindowChangeProjectAlign(bool right);
  bool MenuWindowFullScreen(bool on);
  // In the full-screen display, where they cover the text.
  void HideAllPullPanels();
  // Another window on the text of this document, in a tab of its own.
  void OpenInNewWindow(TMDIChildWrapper& document, int index);

  // The documents' other instance: where they can move to, and moving one there.
  struct MoveTarget {
    Instance instance;
    QString caption;
  };
  std::vector<MoveTarget> MoveTargets() const;
  bool MoveToOtherInstance(TMDIChildWrapper& document, const Instance& target);

  // What documents ask of the main window.
  void ShowActivity(const char* activity) override;
  QMdiArea* MdiArea() override { return mdiArea_; }
  QStackedWidget* ClientPanel() override { return clientPanel_; }
  QMenu* EditorPopupMenu() override { return editorPopupMenu_; }
  QPixmap BackgroundTile(QSize textArea) override;
  void CaretMoved(bool active) override;
  void BindKeyMacro(TEditor* editor) override;
  bool IsStarted() const override { return startUpStep_ >= 2; }
  bool IsRecognitionStopped() const override { return false; }
  bool IsSearchingFiles() const override { return running.fileSearch; }
  bool IsReplacingInFiles() const override { return running.fileReplace; }
  void RemoveFromHistory(TMDIChildWrapper& document) override;
  void KeepHeadingsOf(TMDIChildWrapper& document) override;
  TMDIChildWrapper* TagJump(const std::string& text) override;
  TMDIChildWrapper* TagJumpMessage(TBoldMessageObject& message) override;
  bool Pick(PickingList list, const std::string& word) override;
  void ExecuteMacros(const std::string& name, const std::string& script) override;

  // What documents ask of the project.
  TORVConfigElement* FindProjectFile(const std::string& fileName) override;
  TORVConfigElement& Options() override;
  void ApplyProjectOptions() override;
  std::string Folder() override;
  std::vector<TagJumpCandidate> ExtractTagJumpCandidates(const std::string& text) override;

 private Q_SLOTS:
  void PrepareForSleep(bool going);

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool event(QEvent* event) override;
  bool focusNextPrevChild(bool next) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  void BuildLayout();
  void BindTabs();
  void BindKeys(QWidget& window);
  void BindDialogLook();
  void BuildCommands();
  void BindCommands();
  void BindWindowCommands();
  void BindDocumentWindowCommands();
  void BindPanelCommands();
  using Tile = void(const QMdiArea& area, const QList<QMdiSubWindow*>& windows);
  void TileActivePair(Tile* tile);
  std::vector<TMDIChildWrapper*> LastUsedDocuments();
  void ShowSidePanel();
  void SetProjectPanelAlign(bool right);
  void RunChecked(std::initializer_list<const char*> commands);
  bool SwitchCommand(const char* command, bool wanted);
  struct Tool;
  void LoadTools();
  void RunTool(const Tool& tool);
  void TakeKeysFromPanel();
  void EnterFullScreen();
  void LeaveFullScreen();
  void BindProgramCommands();
  void BindEditCommands();
  void BindEditModes();
  void BindTextCommands();
  void BindFormatter();
  // The selection, or the whole text, in a tab of its own.
  void OpenSelectionAsScratch(TMDIChildWrapper& source);
  void BindMoveCommands();
  void BindBookmarks();
  void BindKeyMacroCommands();
  bool CanRun(std::string_view command);
  // The editor that edit commands work on, and its window when it shows the current document.
  struct EditTarget {
    TEditor* editor = nullptr;
    TMDIChild* window = nullptr;
  };
  EditTarget FindEditTarget() const;
  void JumpToLineNumber1Execute();
  void ClickBookmark(TMDIChildWrapper* document, int number, bool remove);
  void PopupBookmarks(QPoint position, bool multiColumn);
  std::vector<const TActionList*> CommandLists() const;
  TAction* CommandOf(TShortCut shortCut) const;
  void LoadShortCuts();
  void StartUp();  // one of three steps, each from the event loop
  void StartFirst();
  void StartSecond();
  void StartThird();
  QByteArray CarryOutOrder(quint32 order, const QByteArray& data);
  QByteArray TakeOverDocument(const QByteArray& data);
  void Activated();
  void Deactivated();
  void WatchForSleep();
  // Asks all that must be asked before the program may end.
  bool CloseQuery();
  void StopWork();
  void SetStatusText(const std::string& text, bool fromThread);
  void ShowPendingStatus();

  // Files.
  struct ProjectFile {
    std::string path;
    bool shown;  // the project's tree is open there
  };
  std::vector<ProjectFile> ProjectFiles();
  void BindFileCommands();
  void BindHistory();
  TMDIChildWrapper& OpenDocument(const std::string& fileName, bool windowFirst);
  int OpenFiles(const std::vector<std::string>& names, bool atInsertIndex, int& insertIndex);
  TMDIChildWrapper* OpenIfThere(const std::string& path, bool activate);
  TMDIChildWrapper* NextInHistory(const TMDIChildWrapper& document, int step);
  bool AskAboutScratch(bool found, bool& discard);
  bool CloseAfterAsking(const std::function<bool(TMDIChildWrapper& document)>& takes);
  void FillTabMenu(TMenuItem& menu, int index);
  void RefreshGroup(TMDIChildWrapper& document);

  TVexlorDataModule& dataModule_;
  std::vector<std::string> arguments_;
  int startUpStep_ = 0;
  bool active_ = false;
  bool projectAsked_ = false;  // a restart has asked about the project already
  int exitCode_ = 0;

  TORVConfigFile environment_;
  TORVConfigFile project_;
  TORVConfigFile desktop_;
  std::string projectFileName_;
  QString mainCaption_;

  // Layout, from top to bottom: tool bar, side panel beside tabs and documents, picking lists, status line.
  QWidget* topPanel_;
  TCuteSplitter* projectSplitter_;
  QWidget* leftPanel_;
  MenuPanel* menuPanel_;
  QToolButton* fileSelectActiveBtn_;
  QTabWidget* leftPageControl_;
  HistoryTree* historyTreeView_;
  QWidget* topTabPanel_;
  TabStrip* tabStrip_;
  ClassicTabs* classicTabs_;
  QMdiArea* mdiArea_;
  QStackedWidget* clientPanel_;
  TCuteSplitter* pickingSplitter_;
  QWidget* pickingPanel_;
  QWidget* bottomPanel_;
  QLabel* bottomStatusBar_;
  ClockPanel* timePanel_;
  QMenu* editorPopupMenu_;
  ToolBar* toolBar_;
  std::unique_ptr<FullScreenPanels> fullScreen_;  // while the window covers the screen
  Qt::WindowStates stateBeforeFullScreen_;

  std::unique_ptr<TAppTabControl> tabs_;
  std::unique_ptr<TEditorProps> editorProps_;
  std::unique_ptr<DocumentHost> host_;
  std::unique_ptr<TKeyMacro> keyMacro_;
  std::unique_ptr<ProgramMacros> toolMacros_;
  std::unique_ptr<InstanceListener> listener_;
  std::unique_ptr<TVexlorSplash> splash_;
  std::unique_ptr<ProgramMenus> menus_;
  DefaultShortCuts defaultShortCuts_;
  QPointer<QWidget> focusBeforeMenus_;  // the menu bar takes it for the time of choosing by keys

  std::vector<std::string> queuedFormats_;
  bool allFormatsQueued_ = false;
  bool configurationRequested_ = false;
  bool closeRequested_ = false;
  bool newTabAtEnd_ = false;
  unsigned openFilter_ = 0;  // chosen in the dialog for opening files
  TMenuItem tabsPopupMenu_;
  TMenuItem fileListMenu_;
  Timer autoSaveTimer_{600000, false};
  bool historyRolled_ = false;  // the history itself has activated the document
  QTimer historyTimer_;

  QTimer applyTimer_;  // settings that another instance has written are applied a moment later

  std::mutex statusLock_;
  std::string pendingStatus_;  // the last text, with its time
  bool statusPosted_ = false;
};

}  // namespace vexlor
