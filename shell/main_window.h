#pragma once

#include <QMainWindow>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "documents/host.h"
#include "foundation/settings_store.h"
#include "platform/actions.h"
#include "platform/instance_channel.h"
#include "platform/timer.h"
#include "shell/command_table.h"
#include "shell/document_tabs.h"

class QLabel;
class QSplitter;
class QStackedWidget;
class QVBoxLayout;

namespace vexlor {

class ClockPanel;
class ProgramMacros;
class TVexlorDataModule;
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
//   save_files.cpp       documents become files
//   environment.cpp      the settings are loaded, applied and written
//   project.cpp          the open project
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
  // Shows the dialog of the environment settings.
  std::function<void()> EnvironmentDialog;

  // Command line: one argument an item, exactly as given.
  void ProcessCommandLine(const std::vector<std::string>& arguments);
  void RunQueuedExecuteFormats();

  // Opening. `windowFirst` makes the window before the text is read.
  TMDIChildWrapper* TabOpenFile(const std::string& fileName, bool activate, bool windowFirst = false);
  TMDIChildWrapper* TabOpenFile(const std::string& fileName) override { return TabOpenFile(fileName, true); }
  // Index -1 stands for the place that the settings give to new tabs.
  TMDIChildWrapper* TabNewFile(const std::string& name, int index, const std::string& text, bool activate);
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName) override;
  // Files and the files of folders; insertIndex moves on behind them. Returns how many were reached.
  int OpenFileList(const std::vector<std::string>& names, int& insertIndex);
  bool MenuFileOpen();

  // Saving and closing.
  bool MenuFileSave();
  bool MenuFileSaveAs();
  bool SaveWindowAs(TMDIChild& window, const std::string& fileName) override;
  // Closes a document and activates the one that was active before it.
  bool TabClose(TMDIChildWrapper* document);
  bool MenuFileClose() { return TabClose(tabs_->CurrentDocument()); }
  // Looks whether other programs have changed the open files.
  void CheckFiles();

  // Windows.
  void SetFocusToMainWindow(bool bringToFront) override;
  void ToggleVexlor1Execute();
  void ShowVXSwitcher1Execute();
  void FileRestart1Execute();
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

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  bool event(QEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  void BuildLayout();
  void BindTabs();
  void BindKeys();
  void BuildCommands();
  void BindCommands();
  void BindProgramCommands();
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
  // Asks all that must be asked before the program may end.
  bool CloseQuery();
  void StopWork();
  void SetStatusText(const std::string& text, bool fromThread);
  void ShowPendingStatus();
  void ShowHint(const QString& hint);  // in place of the status until it is empty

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
  QSplitter* projectSplitter_;
  QWidget* leftPanel_;
  QWidget* topTabPanel_;
  TabStrip* tabStrip_;
  QMdiArea* mdiArea_;
  QStackedWidget* clientPanel_;
  QSplitter* pickingSplitter_;
  QWidget* pickingPanel_;
  QLabel* bottomStatusBar_;
  ClockPanel* timePanel_;
  QMenu* editorPopupMenu_;
  ToolBar* toolBar_;

  std::unique_ptr<TAppTabControl> tabs_;
  std::unique_ptr<TEditorProps> editorProps_;
  std::unique_ptr<DocumentHost> host_;
  std::unique_ptr<TKeyMacro> keyMacro_;
  std::unique_ptr<ProgramMacros> toolMacros_;
  std::unique_ptr<InstanceListener> listener_;
  std::unique_ptr<ProgramMenus> menus_;
  DefaultShortCuts defaultShortCuts_;

  std::vector<std::string> queuedFormats_;
  bool allFormatsQueued_ = false;
  bool configurationRequested_ = false;
  bool closeRequested_ = false;
  bool newTabAtEnd_ = false;

  QTimer applyTimer_;  // settings that another instance has written are applied a moment later

  std::mutex statusLock_;
  std::string pendingStatus_;  // the last text, with its time
  bool statusPosted_ = false;
};

}  // namespace vexlor
