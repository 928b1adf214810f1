/*
 * Builds the objects of the running program, ties them together with callbacks and takes them
 * apart again. The constructor makes the shared parts first, connects window and tabs through
 * Connected, and then makes the subsystems on top of the workbench. Its body publishes pointers
 * for scripts and plug-ins, binds commands, settings and the window, and connects the plug-ins at
 * the end. The start proper waits until the window is first shown and StartUp is called from the
 * event loop. The destructor cuts the callbacks before it deletes the documents, while the members
 * still exist.
 */
#include "shell/program.h"

#include "controls/file_finder.h"
#include "controls/menu_view.h"
#include "controls/speed_menu.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/file_notifier.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/backup.h"
#include "foundation/dialog_look.h"
#include "foundation/file_helpers.h"
#include "foundation/input_history.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "host_functions/program.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"
#include "plugin_host/added_files.h"
#include "plugin_host/plugin_dialog.h"
#include "projects/drag_filter.h"
#include "shell/clock_panel.h"
#include "shell/splash.h"
#include "workbench/arrange_commands.h"
#include "workbench/desktop_options.h"
#include "workbench/dialog_colours.h"
#include "workbench/start_instance.h"
#include "workbench/tab_settings.h"
#include "workbench/tool_bar.h"

namespace vexlor {

namespace {

// What follows one of these in a keyboard macro is meant for the place that it finds: without one, playing ends.
constexpr std::string_view seekingCommands[] = {"FindNext1", "FindInverse1", "JumpToNextTag1", "JumpToNextError1"};

constexpr const char* builtInToolBar =
    "FileNew1\nFileOpen1\nFileSave1\nFileSaveAll1\nFilePrint1\n-\n"
    "FileRecentProjects1\nFileOpenProject1\nProjectOption1\nProjectExecute1\n-\n"
    "EditUndo1\nEditRedo1\nEditCut1\nEditCopy1\nEditPaste1\n-\n"
    "FindText1\nFindInverse1\nFindNext1\nReplaceText1\nFindFile1\nTagJump1\nJumpToNextError1\n-\n"
    "EditUnIndent1\nEditIndent1\nInsertTODO1\nInsertMARK1\n-\n"
    "SetShioris1\nGotoShioris1\nShioriMoveToFile1\n-\n"
    "HistoryRollBack1\nHistoryRollForward1\n-\n"
    "MDIWindow1\nWindowSplit1\nWindowFullScreen1\nWindowProjectDiagram1\n-\n"
    "MacroKeyRecord1\nMacroKeyExecute1\n-\nFileEnvironment1";

}  // namespace

// Members are made in the order of the header, not of this list, so a new one must be declared
// below whatever it takes here. The host and the workbench hold references to the parts above
// them. Connected stands in the argument of editorSettings because that is the first member after
// the workbench: its calls run before any subsystem exists.
Program::Program(TVexlorDataModule& dataModule, std::vector<std::string> arguments)
    : dataModule(dataModule),
      status(dataModule),
      menus(commands, settings),
      tabs(window.Strip()),
      project(status, tabs),
      host{.tabs = tabs,
           .frame = window,
           .status = status,
           .project = project,
           .editorProps = editorProps,
           .environmentConfig = settings.Environment(),
           .dataModule = &dataModule},
      workbench{.tabs = tabs,
                .documents = host,
                .commands = commands,
                .menus = menus,
                .toolBar = *new ToolBar(commands, menus),  // the window owns it
                .panels = window,
                .status = status,
                .running = host.running,
                .settings = settings,
                .project = project,
                .dataModule = dataModule},
      editorSettings(Connected()),
      wallpaper(workbench),
      keyboardMacros(workbench),
      files(workbench),
      editCommands(workbench),
      textCommands(workbench, files.opener),
      moveCommands(workbench),
      bookmarks(workbench),
      search(workbench),
      programMacros(workbench, files.saver, search.search.searchText),
      picking(workbench),
      messages(workbench, picking, files.history),
      todo(workbench, picking),
      fileSearch(workbench, files.saver, search.search, messages),
      projects(workbench, files, messages),
      diagram(workbench, picking, todo),
      fileTools(workbench, files, textCommands, projects, messages),
      printing(workbench),
      macros(workbench, messages, projects),
      parserMacros(editorProps,
                   [this](const std::vector<std::string>& lines) { messages.Live.AppendMessageStrings(lines); }),
      settingsFiles(workbench),
      options(workbench),
      arguments_(std::move(arguments)) {
  BindProgramCommands();
  // Has to come before ConnectPlugins: Publish replaces the whole structure, and would wipe out
  // the FindPlugin that is added there.
  Publish();
  // Messages belong to the project that brought them; those of the start itself stay.
  project.OnLoaded([this, starting = true]() mutable {
    messages.ForgetStored();
    // The first load finds starting true, sets it to false and leaves the live messages alone.
    // From the second load on they are cleared, but only when no project is open afterwards.
    if (!std::exchange(starting, false) && project.FileName().empty()) messages.Live.ClearMessages();
  });
  projects.options.ClockText = [this] { return FromUnicode(window.Clock().ClockText()); };
  // Two buttons build their lists themselves, bookmarks and recent projects; the others show the
  // menu they were given. The position is the lower left corner of the button, so the list hangs
  // below it.
  workbench.toolBar.OnSpeedMenu = [this](ToolButton& button, TMenuItem& menu, bool multiColumn) {
    const QPoint position = button.mapToGlobal(QPoint(0, button.height()));
    if (button.Action()->Name() == "ShioriMoveToFile1") return bookmarks.PopupBookmarks(position, multiColumn);
    if (button.Action()->Name() == "FileRecentProjects1")
      return projects.commands.PopupRecentProjects(menu, position, multiColumn);
    TSpeedPopupMenu::Popup(std::make_shared<TSpeedPopupMenu>(menu, multiColumn), position);
  };
  workbench.toolBar.Load(builtInToolBar);
  BindSettings();
  macros.OnProgress = project.OnProgress = [this](const std::string& text) { settings.ShowProgress(ToUnicode(text)); };

  dataModule.OnNotifierStarted = [this](TFileNotifier& notifier) {
    // While something runs or a dialog is open the notifier is told to regard the program as busy,
    // because CheckFiles works on the open documents.
    notifier.IsBusy = [this] { return host.running.Any() || IsDialogOpen(); };
    notifier.OnChange = [this] { files.saver.CheckFiles(); };
    // Documents that were opened before the notifier existed are handed over here.
    for (int i = 0; i < tabs.Count(); ++i) notifier.Add(tabs.Document(i));
  };
  // The notifier may have been started before the handler was set, so the handler is called by
  // hand for it.
  if (TFileNotifier* notifier = dataModule.FileNotifier()) dataModule.OnNotifierStarted(*notifier);

  BindWindow();
  // Made after the subsystems, since an order that arrives is passed to CarryOutOrder, which
  // reaches into settings, files, macros and the diagram.
  listener_ = std::make_unique<InstanceListener>(
      [this](quint32 order, const QByteArray& data, int) { return CarryOutOrder(order, data); });
  // Begins without a project. No plug-in is loaded yet, so none hears of this.
  project.SetProjectFileName({});
  ConnectPlugins();
}

// Hands out plain pointers to members, valid as long as this object. The destructor empties the
// structure again before the members go. It needs the macro layers, so macros and parserMacros
// must already be made.
void Program::Publish() {
  RunningProgram() = {
      .workbench = &workbench,
      .documents = &host,
      .keyboardMacros = &keyboardMacros,
      .files = &files,
      .search = &search,
      .bookmarks = &bookmarks,
      .messages = &messages,
      .projects = &projects,
      .diagram = &diagram,
      .fileTools = &fileTools,
      .macroLayer = &macros.Layer(),
      .parserLayer = &parserMacros.Layer(),
      .IsProjectScript =
          [this](const SessionInterpreter::TInterpreter& script) { return macros.IsProjectScript(&script); },
      .ShowMessages = [this](const std::vector<std::string>& lines) { messages.Live.AppendMessageStrings(lines); },
      .Close = [this] { return Close(); },
      .End = [this] { End(); }};
}

void Program::BindWindow() {
  // Put off to the event loop, so the showing of the window is finished before StartUp begins.
  window.OnFirstShow = [this] { QTimer::singleShot(0, this, [this] { StartUp(); }); };
  window.OnCloseQuery = [this] { return CloseQuery(); };
  window.OnDropFiles = [this](const std::vector<std::string>& names) {
    std::vector<std::string> dropped = WithFilesOfFolders(names);
    // A single file is opened without a question. With several, the user may narrow the list down,
    // and refusing opens nothing.
    if (dropped.size() > 1 && !ChooseKinds(dropped, editorProps, true)) return;
    // The files go in beside the active tab: with index 2 active, the position passed on is 3.
    int index = tabs.ActiveIndex() + 1;
    files.opener.OpenFileList(dropped, index);
  };
  TKeyMacro& macro = keyboardMacros.KeyMacro();
  // Most keys are handled as if they had been typed. For a seeking command the result of Call
  // counts: when it fails, the rest of the macro is cancelled, so that what follows isn't carried
  // out at the wrong place. The answer is true in both cases, because the key has been dealt with.
  macro.RunShortcut = [this, &macro](std::uint16_t key, Qt::KeyboardModifiers shift) {
    const TShortCut shortCut = ToShortCut(key, shift);
    const TAction* command = commands.CommandOf(shortCut);
    if (!command && shortCut != 0) command = commands.OwnerOf(shortCut);  // disabled, with nothing to search in
    if (!command || std::ranges::find(seekingCommands, command->Name()) == std::end(seekingCommands))
      return window.HandleShortCut(shortCut, true);
    if (!commands.Call(command->Name())) macro.CancelExe();
    return true;
  };
  connect(qApp, &QApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
    Guard([&] { state == Qt::ApplicationActive ? Activated() : Deactivated(); });
  });
}

// The callbacks are set first and the plug-ins loaded after them, so a plug-in that calls back
// while loading finds them in place.
void Program::ConnectPlugins() {
  macros.OnReload = [this] {
    // The result is kept until the settings are applied: documents get their kinds even when one
    // of the parser macros has errors, and the caller still learns of these.
    const bool compiled = LoadParserMacros();
    settings.ApplyEnvironment();  // gives documents their kinds, and the kinds their colours
    return compiled;
  };
  host.events.plugins = &plugins;
  todo.Lists.Plugins = &headingFinders;
  InstalledHeadingPlugins = [this] { return HeadingPluginsOf(plugins); };
  window.OnEvent = [this](QEvent& event, const std::function<bool()>& handle) {
    return host.events.Pass(nullptr, window, event, handle);
  };
  // Gives null when no plug-in has that name.
  RunningProgram().FindPlugin = [this](const std::string& name) {
    const TPluginBase* const plugin = plugins.FindByDllPrefix(name);
    return plugin ? plugin->ModuleHandle() : nullptr;
  };
  project.OnPluginEvent = [this](PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* file) {
    // Looked up at each event instead of captured, because the destructor sets this pointer to
    // null before the plug-ins go.
    if (host.events.plugins) host.events.plugins->Raise(event, desktop, file);
  };
  // Plug-ins are told first and receive both file names; scripts get just the name of the event.
  CurrentBackup().OnFileBackup = [this] {
    BackupNames& names = CurrentBackup();
    if (host.events.plugins) host.events.plugins->Raise(PluginEvent::FileBackup, names.original, names.estimated);
    if (host.events.scripts) host.events.scripts->ExecuteMacroEvent("FILE_BACKUP");
  };
  plugins.LoadPlugins(AddedFolders("Plugins"), settings.Section("Plugins").ReadString("Exclude", ""), &window);
  // The actions of plug-ins exist only after loading, so their default keys can't be captured
  // earlier.
  std::vector<TAction*> pluginActions;
  for (const auto& action : commands.PluginActionList.Actions()) pluginActions.push_back(action.get());
  commands.DefaultHotKeys().Capture(DefaultShortCuts::Plugins, pluginActions);
}

// Returns the workbench so that it can be called from the initialiser list. At that time nothing
// declared after the workbench exists, so code added here must not touch a subsystem.
Workbench& Program::Connected() {
  tabs.SetHost(host);
  BindTabSettings(settings, tabs);
  BindDialogLook(settings, tabs);
  window.Attach(workbench);
  return workbench;
}

// This body runs while the members are still whole. The callbacks and global hooks lead into them,
// so they are taken off first; otherwise deleting a document could call into plug-ins or scripts
// that are being taken down.
Program::~Program() {
  host.phase = ProgramPhase::TakingDown;
  dataModule.OnNotifierStarted = nullptr;
  host.events.plugins = nullptr;
  window.OnEvent = nullptr;
  todo.Lists.Plugins = nullptr;
  InstalledHeadingPlugins = nullptr;
  project.OnPluginEvent = nullptr;
  CurrentBackup().OnFileBackup = nullptr;
  RunningProgram() = {};
  SetDialogLook({}, {});
  SetKeyOwners({});
  // The keyboard macro lets go of its editor before the documents are deleted.
  keyboardMacros.KeyMacro().SetControl(nullptr);
  // The focus leaves the window when there is no menu bar any more.
  QObject::disconnect(qApp, nullptr, &editCommands, nullptr);
  // A set, because the three sources can name the same document: those leaving, those with a tab,
  // and those whose window is still in the area. Each is deleted once.
  std::set<TMDIChildWrapper*> documents = tabs.Leaving();
  for (int i = 0; i < tabs.Count(); ++i) documents.insert(tabs.Document(i));
  // Closed ones whose events are not over stand there alone.
  for (const TMDIChild* closed : window.MdiArea()->findChildren<TMDIChild*>()) documents.insert(&closed->Document());
  // The loop runs over the collected set and not over the tabs, so deleting can't disturb it.
  for (TMDIChildWrapper* document : documents) delete document;  // they no longer leave the list themselves
}

void Program::BindProgramCommands() {
  commands.BindWhen("FileExit1", [this] { Close(); });
  commands.BindWhen("FileRestart1", [this] { Restart(); });
  commands.BindWhen("ToggleVexlor1", [] {
    std::vector<Instance> others = OtherInstances(InstanceKind::Editor);
    // Goes to the first of the other editors; when this is the only one, nothing happens.
    if (!others.empty()) ActivateInstance(others.front());
  });
  commands.BindWhen(
      "ShowVXSwitcher1",
      [] {
        // A switcher that is already running is brought up; one is started only when the message
        // reaches none.
        if (!NotifySwitcher(scActivate)) StartSwitcher({});
      },
      [] { return FileExists(GetProgramPath() + "switcher"); });
  commands.BindWhen("PluginAbout1", [this] {
    // The dialog works on the element that EditSection lends it, and its answer is handed back to
    // EditSection.
    settings.EditSection("Plugins", [this](TORVConfigElement& own) { return ExecutePluginDlg(&window, plugins, own); });
    window.SetFocusToMainWindow(false);
  });
  commands.BindWhen("HelpAbout1",
                    [this] { TVexlorSplash(settings.Environment(), TVexlorSplash::Mode::About, &window).RunAbout(); });
}

// After the subsystems: commands are arranged that these may have made from their settings.
void Program::BindSettings() {
  SetKeyOwners([this](TShortCut shortCut) { return commands.OwnerOf(shortCut); });
  settings.OnApply([this] {
    dataModule.ApplySettings(settings.Environment());
    const DesktopOptions desktop(settings.Environment());
    SetHistoryMaxCount(desktop.SearchHistoryMaxCount);
    // The option is worded the other way round: asking for the old menus turns own drawing off.
    // The value is shared by all menu views.
    MenuView::OwnerDrawn = !desktop.DisplayOldMenuPopup;
  });
  settings.OnApply([this] {
    settings.ShowProgress(u"プラグインの設定を読み込んでいます..."_s);
    plugins.LoadSettings(settings.Environment());
  });
  settings.OnApply([this] {
    settings.ShowProgress(u"エディター子モジュール環境を初期化しています..."_s);
    // A document may have no window and is then passed over. Guard stands around each one
    // separately, so an error in one editor doesn't keep the others from their options.
    for (int i = 0; i < tabs.Count(); ++i)
      if (TMDIChild* child = tabs.Document(i)->Window()) Guard([&] { child->ApplyEnvironmentOptions(); });
  });
  // Arranging is repeated whenever settings are applied, so changed settings reach the commands
  // without a restart.
  settings.OnApply([this] { ArrangeCommands(workbench); });
  settings.OnApply([this] {
    settings.ShowProgress(u"エンバイロンメントの初期化を完了しました."_s);
    host.events.Raise(PluginEvent::EnvironmentUpdated, "UPDATE_ENVIRONMENT_OPTIONS");
  });
}

}  // namespace vexlor
