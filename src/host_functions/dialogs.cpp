// Questions to the user, and windows that show how far a long job is.

#include <QApplication>
#include <QPointer>
#include <QPushButton>

#include "controls/file_dialog.h"
#include "controls/input_query.h"
#include "controls/path_edit_dialog.h"
#include "controls/progressor.h"
#include "documents/host.h"
#include "foundation/folder_browser.h"
#include "foundation/messages.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/macro_entry.h"
#include "host_functions/program.h"
#include "platform/text.h"
#include "projects/drag_filter.h"
#include "script/run_watch.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using SessionInterpreter::WatchedQuestion;

// Packs the listed buttons into a bit set, one bit for each position in the order below. Buttons
// {0, 1, 3} give 1 | 2 | 8 = 11, which is Yes, No and Cancel. A number named twice sets the same
// bit again, and one outside 0 to 9 is skipped.
int32_t MessageDlg(Text text, int32_t type, const Numbers& buttons) {
  unsigned set = 0;
  // Yes, No, OK, Cancel, Abort, Retry, Ignore, All, NoToAll, YesToAll
  for (const int32_t button : buttons)
    if (const int8_t number = static_cast<int8_t>(button); number >= 0 && number <= 9) set |= 1u << number;
  // Only the low byte counts, so 257 is taken as 1. After the mask the value can't be negative,
  // and everything from mtCustom up becomes mtCustom, which keeps the cast below within the known
  // kinds.
  type &= 0xFF;
  // It needs a name: an unnamed temporary would be gone before the dialog opens, while this one
  // lasts until the answer is in.
  const WatchedQuestion question;
  return ShowMessageDialog(text, type < mtCustom ? static_cast<MessageDialogType>(type) : mtCustom, set);
}

// The same from one number: the kind, a beep, and a bit for each button.
int32_t MessageDlgByFlags(Text text, int32_t flags) {
  // Bits 0 to 2 index this table, bit 3 asks for the beep and bits 4 to 13 are the buttons, in the
  // same order as in MessageDlg. Flags 0x3A give kind 2, mtConfirmation, a beep, and 0x3A >> 4 =
  // 3, which is Yes and No. Kinds 5 to 7 lie past the table and become mtCustom.
  constexpr MessageDialogType kinds[] = {mtCustom, mtError, mtConfirmation, mtWarning, mtInformation};
  const int kind = flags & 7;
  if (flags & 8) QApplication::beep();
  return ShowMessageDialog(text, kind < 5 ? kinds[kind] : mtCustom, flags >> 4 & 0x3FF);
}

int32_t MessageBox(Text text, Text caption, int32_t flags) {
  const WatchedQuestion question;
  return ShowMessageBox(text, caption, flags, MB_SETFOREGROUND | MB_TOPMOST);
}

// The value works both ways: it goes in as the caller has it and carries the answer back. InputBox
// below builds on that.
bool InputQuery(Text caption, Text prompt, std::string& value) {
  const WatchedQuestion question;
  return ComboInputQuery(std::string(caption), std::string(prompt), value);
}

bool InputQueryWithHistory(Text caption, Text prompt, const Strings& history, std::string& value) {
  const WatchedQuestion question;
  return ComboInputQueryHistory(std::string(caption), std::string(prompt), history, value);
}

int32_t SelectBox(Text caption, Text prompt, const Strings& items, int32_t index) {
  const WatchedQuestion question;
  return ComboInputSelect(std::string(caption), std::string(prompt), items, index);
}

bool BrowseFolder(Text title, std::string& folder) {
  // The window the user is in comes first as owner, and the main window stands in when there is
  // none.
  TFolderBrowser browser(UsersWindow() ? UsersWindow() : MainWindow());
  browser.Folder = folder;
  if (!browser.Execute(title)) return false;
  // Written only after a choice, so a cancelled dialog leaves the caller's path as it was.
  folder = browser.Folder;
  return true;
}

bool EditPaths(Text subject, std::string& list, bool browse) {
  TPathEditDlg dialog(MainWindow());
  // Without browse the dialog gets an empty function in place of BrowsePathEditFolder.
  return dialog.Execute(std::string(subject), list, browse ? BrowsePathEditFolder : TPathEditDlg::BrowseFunction());
}

// The kind is a template argument, so each sort of dialog becomes a function of its own that can
// be registered without an extra parameter. The list goes in as the proposed names and is replaced
// only when the user accepts.
template <int kind>
bool AskForFiles(Text title, Text filter, Strings& files) {
  TBriskFileDialog dialog(nullptr, kind);
  dialog.Title = title;
  // With no filter given, the dialog keeps the one it was built with.
  if (!filter.empty()) dialog.Filter = filter;
  dialog.Files = files;
  if (!dialog.Execute()) return false;
  files = dialog.Files;
  return true;
}

template <int kind>
bool AskForFile(Text title, Text filter, std::string& file) {
  Strings files;
  // An empty name is left out, or the dialog would be offered a list with one blank file in it.
  if (!file.empty()) files.push_back(file);
  // The list is tested after the dialog has filled it. An accepted dialog with no names counts as
  // a refusal, since files[0] must not be read from an empty list.
  if (!AskForFiles<kind>(title, filter, files) || files.empty()) return false;
  file = files[0];
  return true;
}

constexpr auto OpenQuery = AskForFile<TBriskFileDialog::Open>;
constexpr auto SaveQuery = AskForFile<TBriskFileDialog::Save>;
constexpr auto MultiOpenQuery = AskForFiles<TBriskFileDialog::MultiOpen>;
constexpr auto MultiSaveQuery = AskForFiles<TBriskFileDialog::MultiSave>;

// One for the whole program, which keeps the last choice.
TDragFilterDlg& DragFilter() {
  // QPointer becomes null when the dialog is deleted, for instance along with its parent, the main
  // window. The next call then builds a new one instead of using a dead pointer.
  static QPointer<TDragFilterDlg> dialog;
  if (!dialog) {
    dialog = new TDragFilterDlg(Needed(RunningProgram().documents).editorProps);
    // The flags are passed along because setParent with a parent alone would clear them and turn
    // the dialog into a child widget inside the main window.
    dialog->setParent(MainWindow(), dialog->windowFlags());
  }
  return *dialog;
}

void DragFilterInit(Text filter) {
  DragFilter().Init(std::string(filter));
}

void DragFilterInitFromFiles(const Strings& names) {
  DragFilter().InitFromFiles(names);
}

bool DragFilterModal() {
  return DragFilter().Modal();
}

std::string DragFilterValidFilters() {
  return DragFilter().GetValidFilters();
}

bool DragFilterValidFileCheck(Text name) {
  return DragFilter().ValidFileCheck(std::string(name));
}

// Nothing here keeps track of the window, so whoever calls this has to end it with
// ProgressorDestroy.
TProgressor* ProgressorCreate() {
  return new TProgressor(MainWindow());
}

// It goes with the macro that has made it, and when that has failed the user can close it.
TProgressor* ProgressorCreateForMacro(Layer& layer) {
  TProgressor* const window = ProgressorCreate();
  // With no macro running there is no entry to tie the window to, so it stays with the caller.
  if (!layer.currentInterpreter) return window;
  // The depth is read at the time of each call, not now. The layer is held by reference and so has
  // to outlive the window.
  window->IsWorking = [&layer] { return layer.runDepth > 0; };
  EntryOf(layer).Windows.emplace_back(window);
  return window;
}

void ProgressorDestroy(TProgressor* window) {
  if (!window) return;
  // The number is withdrawn while the window is still there, and after End() the pointer isn't
  // touched again.
  Handles().Remove(window);
  window->End();
}

void ProgressorShow(TProgressor& window) {
  window.show();
}

void ProgressorHide(TProgressor& window) {
  // AllowClose is true only while hide() runs and is false afterwards, whatever it was before.
  window.AllowClose = true;
  window.hide();
  window.AllowClose = false;
}

void ProgressorSetTitle(TProgressor& window, Text title) {
  window.setWindowTitle(ToUnicode(title));
}

void ProgressorSetCaption(TProgressor& window, Text text) {
  window.SetCaption(std::string(text));
}

void ProgressorAddCaption(TProgressor& window, Text line) {
  window.AddCaption(std::string(line));
}

void ProgressorSetGaugeVisible(TProgressor& window, bool visible) {
  window.GaugePanel->setVisible(visible);
}

void ProgressorSetPos(TProgressor& window, int32_t position) {
  window.SetPosition(position);
}

void ProgressorAddPos(TProgressor& window, int32_t step) {
  // Added in 64 bits, because 2147483000 + 1000 would overflow an int; the sum is then cut to
  // 2147483647. A negative step moves back but stops at 0, so 5 and -10 give 0.
  const int64_t position = int64_t{window.GetPosition()} + step;
  window.SetPosition(static_cast<int>(std::clamp<int64_t>(position, 0, INT32_MAX)));
}

void ProgressorSetMax(TProgressor& window, int32_t max) {
  window.SetMax(max);
}

void ProgressorSetCancelEnabled(TProgressor& window, bool enabled) {
  window.CancelButton->setEnabled(enabled);
}

// Asking doesn't reset the flag, so a job that wants to go on after a cancel has to call
// ProgressorClearCanceled.
bool ProgressorIsCanceled(TProgressor& window) {
  return window.Canceled;
}

void ProgressorClearCanceled(TProgressor& window) {
  window.Canceled = false;
}

}  // namespace

// In these tables the first name is the one outsiders use and the second is the function here.
// Each list is expanded once for plug-ins, once for scripts and once for the interface, so a new
// row reaches all three.
#define DRAG_FILTER_NAMES(ONE)                          \
  ONE(DragFilterInit, DragFilterInit)                   \
  ONE(DragFilterInitFromFiles, DragFilterInitFromFiles) \
  ONE(DragFilterModal, DragFilterModal)                 \
  ONE(DragFilterValidFilters, DragFilterValidFilters)   \
  ONE(DragFilterValidFileCheck, DragFilterValidFileCheck)

// ComboInputQuery in this table leads to InputQueryWithHistory, not to the function of that name
// that InputQuery calls.
#define DIALOG_NAMES(ONE)                                     \
  ONE(InputQuery, InputQuery)                                 \
  ONE(ComboInputQuery, InputQueryWithHistory)                 \
  ONE(ComboSelectBox, SelectBox)                              \
  ONE(PathEditDlg, EditPaths)                                 \
  ONE(FileOpenQuery, OpenQuery)                               \
  ONE(FileSaveQuery, SaveQuery)                               \
  ONE(ProgressorDestroy, ProgressorDestroy)                   \
  ONE(ProgressorShow, ProgressorShow)                         \
  ONE(ProgressorHide, ProgressorHide)                         \
  ONE(ProgressorSetTitle, ProgressorSetTitle)                 \
  ONE(ProgressorSetCaption, ProgressorSetCaption)             \
  ONE(ProgressorAddCaption, ProgressorAddCaption)             \
  ONE(ProgressorSetGaugeVisible, ProgressorSetGaugeVisible)   \
  ONE(ProgressorSetPos, ProgressorSetPos)                     \
  ONE(ProgressorAddPos, ProgressorAddPos)                     \
  ONE(ProgressorSetMax, ProgressorSetMax)                     \
  ONE(ProgressorSetCancelEnabled, ProgressorSetCancelEnabled) \
  ONE(ProgressorIsCanceled, ProgressorIsCanceled)             \
  ONE(ProgressorClearCanceled, ProgressorClearCanceled)

// Scripts have other names for these.
#define PLUGIN_DIALOG_NAMES(ONE)          \
  ONE(VXMessageBox, MessageBox)           \
  ONE(VXMessageDlg, MessageDlgByFlags)    \
  ONE(ProgressorCreate, ProgressorCreate) \
  ONE(BrowseFolderQuery, BrowseFolder)    \
  ONE(FileMultiOpenQuery, MultiOpenQuery) \
  ONE(FileMultiSaveQuery, MultiSaveQuery)

// These stand at namespace scope and so have to expand to declarations, whereas the ones in
// AddDialogs are statements.
DIALOG_NAMES(PLUGIN_FUNCTION)
PLUGIN_DIALOG_NAMES(PLUGIN_FUNCTION)
DRAG_FILTER_NAMES(PLUGIN_FUNCTION)

void AddDialogs() {
  DIALOG_NAMES(SCRIPT_FUNCTION)
  DRAG_FILTER_NAMES(SCRIPT_FUNCTION)
  DRAG_FILTER_NAMES(INTERFACE_FUNCTION)
  DIALOG_NAMES(INTERFACE_FUNCTION)
  PLUGIN_DIALOG_NAMES(INTERFACE_FUNCTION)
  Script("ShowMessage", [](Text text) {
    const WatchedQuestion question;
    ShowMessageBox(text, "Vexlor", MB_OK);
  });
  Script<MessageDlg>("MessageDlg");
  // Scripts get the version tied to their macro, while plug-ins and the interface get plain
  // ProgressorCreate under the same name.
  Script<ProgressorCreateForMacro>("ProgressorCreate");
  Script<MessageBox>("MessageBox");
  Script("InputBox", [](Text caption, Text prompt, Text otherwise) {
    // The yes or no of the query is dropped. The script gets whatever the value holds afterwards,
    // and that starts out as the fallback text.
    std::string value(otherwise);
    InputQuery(caption, prompt, value);
    return value;
  });
  Script("ComboInputBox", [](Text caption, Text prompt, const Strings& history, Text otherwise) {
    std::string value(otherwise);
    InputQueryWithHistory(caption, prompt, history, value);
    return value;
  });
  Script("FolderBrowseBox", [](Text title) {
    // Starts empty and is filled only on success, so a cancelled dialog returns an empty string.
    // FileOpenBox and FileSaveBox work the same way.
    std::string folder;
    BrowseFolder(title, folder);
    return folder;
  });
  Script<BrowseFolder>("FolderBrowseQuery");
  Script("FileOpenBox", [](Text title, Text filter) {
    std::string file;
    OpenQuery(title, filter, file);
    return file;
  });
  Script("FileSaveBox", [](Text title, Text filter) {
    std::string file;
    SaveQuery(title, filter, file);
    return file;
  });
  // Scripts pass the list first, the query takes it last. On cancel the script's list stays as it
  // was.
  Script("FileMultiOpenBox",
         [](Strings& files, Text title, Text filter) { return MultiOpenQuery(title, filter, files); });
  Script("FileMultiSaveBox",
         [](Strings& files, Text title, Text filter) { return MultiSaveQuery(title, filter, files); });
}

}  // namespace vexlor
