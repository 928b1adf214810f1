#pragma once

#include <QObject>
#include <memory>
#include <string>
#include <vector>

#include "diagram/diagram.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "editing/bookmarks.h"
#include "editing/edit_commands.h"
#include "editing/keyboard_macros.h"
#include "editing/move_commands.h"
#include "editing/text_commands.h"
#include "file_tools/file_tools.h"
#include "files/files.h"
#include "files/program_macros.h"
#include "macros/macros.h"
#include "picking/message_window.h"
#include "picking/picking_panel.h"
#include "picking/todo_window.h"
#include "plugin_host/heading_finders.h"
#include "plugin_host/parser_macros.h"
#include "plugin_host/plugins.h"
#include "printing/printing.h"
#include "projects/projects.h"
#include "search/file_search_commands.h"
#include "search/search_commands.h"
#include "settings/editor_settings.h"
#include "settings/options.h"
#include "settings/settings_files.h"
#include "settings/upgrade.h"
#include "settings/wallpaper.h"
#include "shell/main_window.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/workbench.h"

namespace vexlor {

class InstanceListener;
class TVexlorSplash;

// The running program: the main window, the workbench, and one object of each subsystem. What is below is how it
// starts, ends and hears other instances.
//   program.cpp          puts it together
//   start_up.cpp         from the first showing to the first key; command lines
//   shut_down.cpp        closing and restarting
//   other_instances.cpp  what instances ask of one another
//   activation.cpp       the program comes to the front and goes
class Program : public QObject {
  Q_OBJECT

 public:
  Program(TVexlorDataModule& dataModule, std::vector<std::string> arguments);
  ~Program() override;

  // The order is that of their needs; they go in reverse.
  TVexlorDataModule& dataModule;
  Settings settings{MigrateEnvironmentRegistry};
  StatusLine status;
  Commands commands;
  ProgramMenus menus;
  TVexlorMainForm window;
  TAppTabControl tabs;
  Project project;
  TEditorProps editorProps;
  DocumentHost host;
  Workbench workbench;

  EditorSettings editorSettings;
  Wallpaper wallpaper;
  KeyboardMacros keyboardMacros;
  Files files;
  EditCommands editCommands;
  TextCommands textCommands;
  MoveCommands moveCommands;
  Bookmarks bookmarks;
  SearchCommands search;
  ProgramMacros programMacros;
  PickingPanel picking;
  MessageWindow messages;
  TodoWindow todo;
  FileSearchCommands fileSearch;
  Projects projects;
  Diagram diagram;
  FileTools fileTools;
  Printing printing;
  Plugins plugins;
  HeadingFinders headingFinders{host, plugins};
  Macros macros;
  ParserMacros parserMacros;
  SettingsFiles settingsFiles;
  Options options;

  // One argument an item, exactly as given.
  void ProcessCommandLine(const std::vector<std::string>& arguments);
  // Ends the program unless the user wants it to stay, or a dialog waits for an answer.
  bool Close();
  // The same for the end of the session or a signal, which wait for what is in the way.
  bool End();
  // What EndSignals asks for when nobody may be there to answer.
  void KeepDesktop();
  void LeaveUnsaved(int& next);

 private Q_SLOTS:
  void PrepareForSleep(bool going);

 private:
  // Before the first subsystem is made: the window and the tabs come to know the program around them.
  Workbench& Connected();
  // To the functions of scripts and plug-ins.
  void Publish();
  void BindWindow();
  void BindProgramCommands();
  void ConnectPlugins();
  void BindSettings();
  void StartUp();           // one of three steps, each from the event loop
  bool LoadParserMacros();  // false when one has errors: these are shown
  void StartFirst();
  void StartSecond();
  void RunRequests();
  QByteArray CarryOutOrder(quint32 order, const QByteArray& data);
  void Activated();
  void Deactivated();
  void WatchForSleep();
  // Asks all that must be asked before the program may end.
  bool CloseQuery();
  bool MayClose();
  bool AskToSave(TAppTabControl::Answers& saves);
  void TellUnsaved();
  void StopWork();
  void Restart();

  std::vector<std::string> arguments_;
  // What other starts of the program have handed over, until it is carried out.
  std::deque<std::vector<std::string>> commandLines_;
  int startUpStep_ = 0;
  bool active_ = false;
  QElapsedTimer inactive_;
  bool askingToClose_ = false;
  bool endWaits_ = false;
  int exitCode_ = 0;
  // What the command line has asked for, to be done when the files are open.
  std::vector<std::string> queuedFormats_;
  bool allFormatsQueued_ = false;
  bool projectMissing_ = false;  // the one that was named beside them isn't open
  bool configurationRequested_ = false;
  bool closeRequested_ = false;

  std::unique_ptr<InstanceListener> listener_;
  std::unique_ptr<TVexlorSplash> splash_;
};

}  // namespace vexlor
