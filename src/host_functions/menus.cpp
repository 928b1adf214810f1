// The commands of the main window, by the names that scripts and plug-ins know.

#include "diagram/diagram.h"
#include "diagram/diagram_window.h"
#include "editing/keyboard_macros.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "platform/text.h"
#include "search/search_commands.h"
#include "workbench/commands.h"
#include "workbench/workbench.h"

// Each line pairs a public function name with the name of the command it runs. The list is
// expanded three times: to define the functions, to export them to plug-ins and to offer them to
// scripts, so one new line does all of it. The two names often differ by more than the prefix, as
// with MenuEditExecuteCodeStyling and EditArtisticStyleGo1.
#define COMMAND_NAMES(ONE)                                                                       \
  ONE(MenuFileReopen, FileReopen1)                                                               \
  ONE(MenuFileProjectExecuteAll, ProjectExecuteAll1)                                             \
  ONE(MenuFileChangeSourceAndHeader, FileChangeSourceAndHeader1)                                 \
  ONE(MenuFileSelectActive, FileSelectActive1)                                                   \
  ONE(MenuEditUndo, EditUndo1)                                                                   \
  ONE(MenuEditRedo, EditRedo1)                                                                   \
  ONE(MenuEditCut, EditCut1)                                                                     \
  ONE(MenuEditCopy, EditCopy1)                                                                   \
  ONE(MenuEditPaste, EditPaste1)                                                                 \
  ONE(MenuEditBoxPaste, EditBoxPaste1)                                                           \
  ONE(MenuEditDelete, EditDelete1)                                                               \
  ONE(MenuEditUpperSort, EditUpperSort1)                                                         \
  ONE(MenuEditLowerSort, EditLowerSort1)                                                         \
  ONE(MenuEditReverseSort, EditReverseSort1)                                                     \
  ONE(MenuEditUpperCase, EditUpperCase1)                                                         \
  ONE(MenuEditLowerCase, EditLowerCase1)                                                         \
  ONE(MenuEditIndent, EditIndent1)                                                               \
  ONE(MenuEditUnIndent, EditUnIndent1)                                                           \
  ONE(MenuEditExecuteCodeStyling, EditArtisticStyleGo1)                                          \
  ONE(MenuEditSelectAll, EditSelectAll1)                                                         \
  ONE(MenuEditSelectScratch, EditSelectScratch1)                                                 \
  ONE(MenuEditInsertSeparator, InsertSeparator1)                                                 \
  ONE(MenuEditInsertSubSeparator, InsertSubSeparator1)                                           \
  ONE(MenuEditInsertTodo, InsertTODO1)                                                           \
  ONE(MenuEditInsertMark, InsertMARK1)                                                           \
  ONE(MenuEditInsertDate, InsertDate1)                                                           \
  ONE(MenuEditInsertChartObject, InsertChartObject1)                                             \
  ONE(MenuSearchClearBoldHitResults, ClearBoldHitResults1)                                       \
  ONE(MenuSearchJumpToLineNumber, JumpToLineNumber1)                                             \
  ONE(MenuSearchTagJump, TagJump1)                                                               \
  ONE(MenuSearchFindPicking, FindPicking1)                                                       \
  ONE(MenuWindowCascade, WindowCascade1)                                                         \
  ONE(MenuWindowTileHorizontal, WindowTileHorizontal1)                                           \
  ONE(MenuWindowTileVertical, WindowTileVertical1)                                               \
  ONE(MenuWindowTileToggleHorizontal, WindowTileToggleHorizontal1)                               \
  ONE(MenuWindowTileToggleVertical, WindowTileToggleVertical1)                                   \
  ONE(MenuWindowOpenFromNewOtherWindow, WindowOpenFromNewOtherWindow1)                           \
  ONE(MenuWindowMinimizeAll, WindowMinimizeAll1)                                                 \
  ONE(MenuWindowArrangeAll, WindowArrangeAll1)                                                   \
  ONE(MenuWindowMessage, WindowMessage1)                                                         \
  ONE(MenuWindowTodo, WindowTodo1)                                                               \
  ONE(MenuWindowMark, WindowMark1)                                                               \
  ONE(MenuWindowWordHeader, WindowHeader1)                                                       \
  ONE(MenuWindowSortPickingDescriptionAscend, WindowSortPickingDescriptionAscend1)               \
  ONE(MenuWindowSortPickingDescriptionDescend, WindowSortPickingDescriptionDescend1)             \
  ONE(MenuWindowSortPickingModuleAscend, WindowSortPickingModuleAscend1)                         \
  ONE(MenuWindowSortPickingModuleDescend, WindowSortPickingModuleDescend1)                       \
  ONE(MenuWindowProject, WindowProject1)                                                         \
  ONE(MenuWindowHistory, WindowHistory1)                                                         \
  ONE(MenuWindowEditor, WindowEditor1)                                                           \
  ONE(MenuWindowTagMessage, WindowTagMessage1)                                                   \
  ONE(MenuWindowLineUp, LineUp1)                                                                 \
  ONE(MenuWindowLineDown, LineDown1)                                                             \
  ONE(MenuWindowSetCenterCursor, SetCenterCursor1)                                               \
  ONE(MenuWindowToggleTab, WindowToggleTab1)                                                     \
  ONE(MenuWindowMoveToRightTab, MoveToRightTab1)                                                 \
  ONE(MenuWindowMoveToLeftTab, MoveToLeftTab1)                                                   \
  ONE(MenuWindowMoveTabToRight, MoveTabToRight1)                                                 \
  ONE(MenuWindowMoveTabToLeft, MoveTabToLeft1)                                                   \
  ONE(MenuWindowChangeSplitFocus, WindowChangeSplitFocus1)                                       \
  ONE(MenuWindowHistoryRollBack, HistoryRollBack1)                                               \
  ONE(MenuWindowHistoryRollForward, HistoryRollForward1)                                         \
  ONE(MenuWindowToggleVexlor, ToggleVexlor1)                                                     \
  ONE(MenuWindowShowVXSwitcher, ShowVXSwitcher1)                                                 \
  ONE(MenuMacroKeyExecute, MacroKeyExecute1)                                                     \
  ONE(MenuMacroKeySave, MacroKeySave1)                                                           \
  ONE(MenuMacroKeyLoad, MacroKeyLoad1)                                                           \
  ONE(MenuPluginAbout, PluginAbout1)                                                             \
  ONE(MenuHelpAbout, HelpAbout1)                                                                 \
  ONE(MenuCursorFileOpen, CursorFileOpen1)                                                       \
  ONE(MenuCursorKeywordEntry, CursorKeywordEntry1)                                               \
  ONE(MenuCursorWordMessagePicking, CursorWordMessagePicking1)                                   \
  ONE(MenuCursorWordTodoPicking, CursorWordTodoPicking1)                                         \
  ONE(MenuCursorWordMarkPicking, CursorWordMarkPicking1)                                         \
  ONE(MenuCursorWordHeaderPicking, CursorWordHeaderPicking1)                                     \
  ONE(MenuCursorWordUuidPicking, CursorWordUuidPicking1)                                         \
  ONE(MenuCursorCodeTemplate, CursorCodeTemplate1)                                               \
  ONE(MenuFileNew, FileNew1)                                                                     \
  ONE(MenuFileOpen, FileOpen1)                                                                   \
  ONE(MenuFileFindOpen, FileFindOpen1)                                                           \
  ONE(MenuFileCloseAll, FileCloseAll1)                                                           \
  ONE(MenuFileCloseNoProjectFiles, FileCloseNoProjectFiles1)                                     \
  ONE(MenuFileCloseBetweenTabsFromActiveToOldActive, FileCloseBetweenTabsFromActiveToOldActive1) \
  ONE(MenuFileSave, FileSave1)                                                                   \
  ONE(MenuFileSaveAs, FileSaveAs1)                                                               \
  ONE(MenuFileSaveAll, FileSaveAll1)                                                             \
  ONE(MenuFileNewProject, FileNewProject1)                                                       \
  ONE(MenuFileOpenProject, FileOpenProject1)                                                     \
  ONE(MenuFileSaveProject, FileSaveProject1)                                                     \
  ONE(MenuFileProjectExecute, ProjectExecute1)                                                   \
  ONE(MenuFileAddToProject, AddToProject1)                                                       \
  ONE(MenuFileRemoveFromProject, RemoveFromProject1)                                             \
  ONE(MenuFileProjectOption, ProjectOption1)                                                     \
  ONE(MenuFilePrint, FilePrint1)                                                                 \
  ONE(MenuFileEnvironment, FileEnvironment1)                                                     \
  ONE(MenuFileReadEnvironmentSetting, FileReadEnvironmentSetting1)                               \
  ONE(MenuFileWriteEnvironmentSetting, FileWriteEnvironmentSetting1)                             \
  ONE(MenuEditCodeStyling, EditArtisticStyle1)                                                   \
  ONE(MenuEditTabConvert, EditTabConvert1)                                                       \
  ONE(MenuSearchFindText, FindText1)                                                             \
  ONE(MenuSearchFindFile, FindFile1)                                                             \
  ONE(MenuSearchReplaceText, ReplaceText1)                                                       \
  ONE(MenuSearchReplaceFile, ReplaceFile1)                                                       \
  ONE(MenuSearchFindNext, FindNext1)                                                             \
  ONE(MenuSearchFindInverse, FindInverse1)                                                       \
  ONE(MenuSearchJumpToNextTag, JumpToNextTag1)                                                   \
  ONE(MenuSearchJumpToNextError, JumpToNextError1)                                               \
  ONE(MenuToolCustomize, ToolCustomize1)                                                         \
  ONE(MenuHelpCustomize, HelpCustomize1)

// These get a command into the state that is asked for.
#define MODE_NAMES(ONE)                                        \
  ONE(MenuEditSetBoxSelectMode, EditBoxSelection1)             \
  ONE(MenuEditSetScratchMode, EditScratch1)                    \
  ONE(MenuEditSetOverwriteMode, EditOverWrite1)                \
  ONE(MenuEditSetReadOnlyMode, EditReadOnly1)                  \
  ONE(MenuEditSetWordWrapMode, EditWordWrap1)                  \
  ONE(MenuWindowFullScreen, WindowFullScreen1)                 \
  ONE(MenuWindowChangeProjectAlign, WindowToggleProjectAlign1) \
  ONE(MenuToolBarShowing, ToolBarShowing1)

namespace vexlor {

namespace {

using Text = std::string_view;

// Gives false when there is no workbench, so callers needn't check for one. The functions below
// follow the same rule for the parts of the program that they need.
bool Run(Text command) {
  return RunningProgram().workbench && RunningProgram().workbench->commands.Run(command);
}

// The counterpart of Run for commands with a state: the wanted state is passed on, and the
// workbench's commands decide what has to be done for it.
bool Switch(Text command, bool on) {
  return RunningProgram().workbench && RunningProgram().workbench->commands.Switch(command, on);
}

// Runs a command that toggles, and does nothing when all is as wanted.
bool Toggle(Text command, bool on) {
  // A missing workbench and an unknown command both end as a null action, and so as false.
  TAction* const action =
      RunningProgram().workbench ? RunningProgram().workbench->commands.FindMenuTag(command) : nullptr;
  if (!action) return false;
  // Checked may be out of date until the action has been updated, and the comparison below would
  // then toggle the wrong way.
  action->Update();
  // True means that something was really toggled. If the command is already in the wanted state,
  // the result is false, the same as for a failure, so callers can't tell these apart.
  return action->Checked() != on && action->Execute();
}

// Turns a line of COMMAND_NAMES into a function without arguments. The command's name is made into
// text by #command, so a misspelt one compiles and shows only at run time. Unlike ExecuteMenu,
// these functions use Call and not Run.
#define DEFINE_COMMAND(name, command)                                                         \
  bool name() {                                                                               \
    return RunningProgram().workbench && RunningProgram().workbench->commands.Call(#command); \
  }
// Turns a line of MODE_NAMES into a function that takes the wanted state, so calling it twice with
// the same value asks for the same state and doesn't toggle back.
#define DEFINE_MODE(name, command) \
  bool name(bool on) {             \
    return Switch(#command, on);   \
  }
// Example: the line for MenuEditUndo becomes a function that calls Call("EditUndo1"), and the one
// for MenuEditSetReadOnlyMode becomes one that calls Switch("EditReadOnly1", on).
COMMAND_NAMES(DEFINE_COMMAND)
MODE_NAMES(DEFINE_MODE)

// Without the question about a scratch text, which is the script's own.
bool MenuFileClose() {
  // The command is only asked whether it could run now; the closing itself goes straight to the
  // closer, because that is where Asking::Changes can be given. The order matters: files and the
  // current document are looked at only after the command has agreed.
  return RunningProgram().workbench && RunningProgram().workbench->commands.CanRun("FileClose1") &&
         Needed(RunningProgram().files).closer.TabClose(CurrentDocument(), Asking::Changes);
}

// The only function of its kind here without a result, so a caller doesn't learn whether the
// switch succeeded.
void MenuFileSetAutoSaveMode(bool on) {
  Switch("FileAutoSave1", on);
}

// Tells three cases apart: no current document gives false, a document that has no window yet
// throws, and otherwise the window is set and the result is true, whether or not its state has
// changed.
bool MenuEditSetFloatingMode(bool on) {
  TMDIChildWrapper* const document = CurrentDocument();
  if (!document) return false;
  if (!document->Window())
    throw Exception(FromUnicode(u"アクティベートされていない子ウィンドウを参照しようとしています。"));
  // Floating is a matter of the group that holds the window, so the request goes to the group with
  // the window as its argument.
  document->Window()->Group().SetFloating(*document->Window(), on);
  return true;
}

// Shared by both split functions. The result says whether there is a current window, not whether
// the split has changed.
bool SetSplit(SplitMode mode) {
  TMDIChild* const window = CurrentWindow();
  if (!window) return false;
  // A window that is already split this way is left alone, so its panes aren't set up again for
  // nothing.
  if (window->Split() != mode) window->SetSplit(mode);
  return true;
}

// Off means no split of any kind, so MenuWindowSplit(false) also ends a side-by-side split.
bool MenuWindowSplit(bool on) {
  return SetSplit(on ? SplitMode::Stacked : SplitMode::None);
}

// The two kinds exclude each other: turning this one on in a window with stacked panes replaces
// them.
bool MenuWindowSplitVertical(bool on) {
  return SetSplit(on ? SplitMode::SideBySide : SplitMode::None);
}

// Goes through Toggle, so it returns false when the window is already as wanted.
bool MenuWindowMinimizePickingWindow(bool on) {
  return Toggle("WindowMinimizePickingSplitter1", on);
}

// The result has the same meaning as in the function above: true only if the command had to be
// executed and succeeded.
bool MenuWindowMinimizeProjectSplitter(bool on) {
  return Toggle("WindowMinimizeProjectSplitter1", on);
}

// The command leads from the text to the diagram and back.
bool MenuWindowProjectDiagram(bool on) {
  const Diagram* const diagram = RunningProgram().diagram;
  // A diagram that doesn't exist, or has no form yet, counts as not active. Asking for it then
  // runs the command, and asking to leave it does nothing.
  const bool isActive = diagram && diagram->Form() && diagram->Form()->isActiveWindow();
  // The command is run only if the diagram's state differs from the wanted one. With the diagram
  // in front, true gives false without running anything, and false leads back to the text.
  return on != isActive && Run("WindowProjectDiagram1");
}

// Handled by the search part of the program and not by a command of the workbench, so only the
// former has to exist.
bool MenuSearchIncremental(bool on) {
  return RunningProgram().search && RunningProgram().search->MenuSearchIncremental(on);
}

bool MenuWindowMessageHistoryMode(bool on) {
  // If nothing was toggled, because the mode was already as wanted or the command wasn't found,
  // the message window's command is run instead. The result is true in either case, so it says
  // nothing about success.
  if (Toggle("MessageHistoryMode1", on)) return true;
  Run("WindowMessage1");
  return true;
}

// The recorder gets the wanted state, and its answer is passed on. Without keyboard macros the
// result is false.
bool MenuMacroKeyRecord(bool on) {
  return RunningProgram().keyboardMacros && RunningProgram().keyboardMacros->SetKeyMacroRecording(on);
}

bool MenuMacroKeySaveToFile(Text path) {
  // The path is made a full one before it is handed over, so the recorder doesn't have to deal
  // with relative names.
  return RunningProgram().keyboardMacros && RunningProgram().keyboardMacros->MacroKeySaveToFile(FullFileName(path));
}

bool MenuMacroKeyLoadFromFile(Text path) {
  // Treats the path as the saving function does, so a name that was used for saving finds the same
  // file as long as the base for relative names is the same.
  return RunningProgram().keyboardMacros && RunningProgram().keyboardMacros->MacroKeyLoadFromFile(FullFileName(path));
}

// Expects the name of a command, such as EditUndo1, and not that of a function, such as
// MenuEditUndo. This reaches commands that have no function of their own in the lists.
bool ExecuteMenu(Text command) {
  return Run(command);
}

// Brings a command's state up to date without executing it. The result is what Update returns, or
// false if there is no such command.
bool UpdateMenu(Text command) {
  TAction* const action =
      RunningProgram().workbench ? RunningProgram().workbench->commands.FindMenuTag(command) : nullptr;
  return action && action->Update();
}

}  // namespace

// The functions written out by hand above. Both columns are the same because the macros that
// expand this list use only the first; the second is there so that it has the same form as the
// other lists. A new function must be defined above and entered here, or neither scripts nor
// plug-ins will find it.
#define MORE_MENU_NAMES(ONE)                                                \
  ONE(MenuFileClose, MenuFileClose)                                         \
  ONE(MenuFileSetAutoSaveMode, MenuFileSetAutoSaveMode)                     \
  ONE(MenuEditSetFloatingMode, MenuEditSetFloatingMode)                     \
  ONE(MenuWindowSplit, MenuWindowSplit)                                     \
  ONE(MenuWindowSplitVertical, MenuWindowSplitVertical)                     \
  ONE(MenuWindowMinimizePickingWindow, MenuWindowMinimizePickingWindow)     \
  ONE(MenuWindowMinimizeProjectSplitter, MenuWindowMinimizeProjectSplitter) \
  ONE(MenuWindowProjectDiagram, MenuWindowProjectDiagram)                   \
  ONE(MenuSearchIncremental, MenuSearchIncremental)                         \
  ONE(MenuWindowMessageHistoryMode, MenuWindowMessageHistoryMode)           \
  ONE(MenuMacroKeyRecord, MenuMacroKeyRecord)                               \
  ONE(MenuMacroKeySaveToFile, MenuMacroKeySaveToFile)                       \
  ONE(MenuMacroKeyLoadFromFile, MenuMacroKeyLoadFromFile)                   \
  ONE(ExecuteMenu, ExecuteMenu)                                             \
  ONE(UpdateMenu, UpdateMenu)

// The command's name isn't needed any more at this point, since the function of that name already
// contains it.
#define EXPORT_COMMAND(name, command) PLUGIN_FUNCTION(name, name)
// Makes two registrations of the same function, one for scripts and one for the interface. There
// is no semicolon between them or after them, so the macros used here have to bring their own.
#define OFFER_COMMAND(name, command) SCRIPT_FUNCTION(name, name) INTERFACE_FUNCTION(name, name)

// Plug-in functions are defined at namespace level, outside AddMenus, and after the functions they
// refer to. The script side can be registered only by a call, which is why the same three lists
// appear again below.
COMMAND_NAMES(EXPORT_COMMAND)
MODE_NAMES(EXPORT_COMMAND)
MORE_MENU_NAMES(EXPORT_COMMAND)

void AddMenus() {
  // Here the lists expand to statements inside the function. MenuWindowToggleProjectAlign, added
  // after them, is for scripts only and always toggles, while MenuWindowChangeProjectAlign from
  // the list of modes takes the wanted state for the same command.
  COMMAND_NAMES(OFFER_COMMAND)
  MODE_NAMES(OFFER_COMMAND)
  MORE_MENU_NAMES(OFFER_COMMAND)
  Script("MenuWindowToggleProjectAlign", [] { return Run("WindowToggleProjectAlign1"); });
  // Takes the name of a command, as ExecuteMenu does. It tells whether the command is known, not
  // whether it can run at the moment.
  Script("MenuExists", [](Text command) {
    // The && turns the pointer that was found into a bool, so the script gets true or false and
    // never an address.
    return RunningProgram().workbench && RunningProgram().workbench->commands.FindMenuTag(command);
  });
}

}  // namespace vexlor
