// The open documents in the order of their tabs, and bookmarks.

#include <QScopeGuard>

#include "documents/document.h"
#include "editing/bookmarks.h"
#include "files/files.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/workbench.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// The control is looked up anew on every call, so nothing here keeps a reference to it from one
// call to the next.
TAppTabControl& Tabs() {
  return Needed(RunningProgram().workbench).tabs;
}

Files& OpenFiles() {
  return Needed(RunningProgram().files);
}

// Focus stays where it is while the tab control reports a window update. TabOpenFiles therefore
// calls this only after its guard has ended the update.
void ShowMainWindow() {
  if (!Tabs().IsWindowUpdating()) Needed(RunningProgram().workbench).panels.SetFocusToMainWindow(true);
}

// Whatever the list held before is dropped, so that entry i is the file name of tab i. With no
// tabs the list comes back empty and the result is 0.
int32_t EnumFileNames(Strings& names) {
  names.clear();
  for (int i = 0; i < Tabs().Count(); ++i) names.push_back(GetDocumentFileName(*Tabs().Document(i)));
  return Tabs().Count();
}

TMDIChildWrapper* NewFile(Text name, bool scratch) {
  TMDIChildWrapper* const document = OpenFiles().opener.TabNewFile(std::string(name), -1, "", true);
  // The pointer may be stale by now, so it is only looked up among the tabs. SetScratch may touch
  // the document only once a tab for it has been found.
  if (Tabs().IndexOf(document) < 0) return nullptr;  // an event has closed it
  document->SetScratch(scratch);
  ShowMainWindow();
  return document;
}

TMDIChildWrapper* OpenFile(Text name) {
  TMDIChildWrapper* const document = OpenFiles().opener.TabOpenFile(std::string(name), true);
  ShowMainWindow();
  // The lookup comes after the change of focus, so a document that has lost its tab by then gives
  // null and not a pointer to something gone.
  return Tabs().IndexOf(document) < 0 ? nullptr : document;
}

// What goes wrong while a document closes or is saved is told by the result.
template <class Work>
bool Succeeds(Work work) {
  try {
    // A refusal by the work itself and a thrown Exception look the same to the caller. Exceptions
    // of other types pass through.
    return work();
  } catch (const Exception&) {
    return false;
  }
}

// All documents of that name.
bool CloseFile(Text name) {
  return Succeeds([name] {
    const TMDIChildWrapper* const first = OpenFiles().opener.FindOpenFile(std::string(name));
    if (!first) return false;
    // The name is copied before the loop, because the first close may destroy the document that
    // `first` points to. From here on the document's own name counts, not the spelling that the
    // caller gave.
    const std::string fileName = GetDocumentFileName(*first);
    // Each round searches again, since a close changes the tabs: two documents of one name take
    // two closes and a third search that finds nothing. A refused close must leave the loop, or
    // the same document would be found forever. Those closed before it stay closed.
    while (TMDIChildWrapper* const document = Tabs().FindDocumentByName(fileName, false, true))
      if (!OpenFiles().closer.TabClose(document, Asking::Changes)) return false;
    return true;
  });
}

}  // namespace

HOST_FUNCTION(int32_t, TabGetCount, ()) {
  return Tabs().Count();
}

HOST_FUNCTION(int32_t, TabGetActiveIndex, ()) {
  return Tabs().ActiveIndex();
}

HOST_FUNCTION(void, TabSetActiveIndex, (int32_t index)) {
  Tabs().ActivateDocument(index);
}

HOST_FUNCTION(int32_t, TabGetOldActiveIndex, ()) {
  return Tabs().OldActiveIndex();
}

HOST_FUNCTION(void, TabSetOldActiveIndex, (int32_t index)) {
  Tabs().SetOldActiveIndex(index);
}

// They come behind the active tab, one after another; the last one becomes active.
HOST_FUNCTION(int32_t, TabOpenFiles, (const Strings& names)) {
  TAppTabControl& tabs = Tabs();
  std::vector<TMDIChildWrapper*> opened;
  {
    tabs.BeginUpdate();
    tabs.BeginWindowUpdate();
    // The guard ends both updates in reverse order, also when opening a file throws. Its block
    // closes before the activation below, which so happens outside the updates.
    const auto done = qScopeGuard([&tabs] {
      tabs.EndWindowUpdate();
      tabs.EndUpdate();
    });
    int place = tabs.ActiveIndex() + 1;
    for (const std::string& name : names) {
      TMDIChildWrapper* const document = OpenFiles().opener.TabOpenFile(name, false);
      if (!document) continue;
      const int index = tabs.IndexOf(document);
      // Taking a tab away from in front of the target moves the target down by one. With tab 2
      // active, `place` is 3; a file already open at tab 0 lowers it to 2 and goes there, right
      // behind the active tab, which is now tab 1. The next file then goes to 3.
      if (index < place) --place;
      tabs.MoveTab(index, place++, false);
      opened.push_back(document);
    }
  }
  // Indexes are looked up again from the pointers, because later moves may have shifted tabs that
  // were placed earlier.
  if (!opened.empty()) tabs.ActivateDocument(tabs.IndexOf(opened.back()));
  // The last file but one becomes the previously active one. This follows ActivateDocument, so
  // that it stands whatever the activation leaves there.
  if (opened.size() > 1) tabs.SetOldActiveIndex(tabs.IndexOf(opened[opened.size() - 2]));
  ShowMainWindow();
  return static_cast<int32_t>(opened.size());
}

HOST_FUNCTION(bool, TabCloseAll, (bool scratchToo)) {
  return Tabs().CloseRange(scratchToo, 0, -1);
}

HOST_FUNCTION(void, TabCheckFileUpdates, ()) {
  OpenFiles().saver.TabCheckFileUpdates();
}

HANDLE_FUNCTION(TMDIChildWrapper*, TabGetWindows, (int32_t index)) {
  // Both a negative index and the count itself are refused with an exception before Document is
  // asked.
  if (index < 0 || index >= Tabs().Count())
    throw EListError("TFastList:\n  " + FromUnicode(u"インデックスの範囲が許される領域を超えています。"));
  return Tabs().Document(index);
}

HANDLE_FUNCTION(TMDIChildWrapper*, TabGetActive, ()) {
  return Tabs().CurrentDocument();
}

HANDLE_FUNCTION(void, TabSetActive, (TMDIChildWrapper & document)) {
  const int index = Tabs().IndexOf(&document);
  if (index >= 0) Tabs().ActivateDocument(index);
}

HANDLE_FUNCTION(TMDIChildWrapper*, TabGetOldActive, ()) {
  return Tabs().OldActiveDocument();
}

HANDLE_FUNCTION(void, TabSetOldActive, (TMDIChildWrapper & document)) {
  Tabs().SetOldActiveIndex(Tabs().IndexOf(&document));
}

HANDLE_FUNCTION(TMDIChildWrapper*, TabFindByFileName, (Text name, bool skipScratch, bool exactOnly)) {
  const std::string file(name);
  // `exactOnly` chooses which search is used, the opener's or the tab control's; `skipScratch` is
  // handed to either.
  return exactOnly ? OpenFiles().opener.FindOpenFile(file, skipScratch) : Tabs().FindDocumentByName(file, skipScratch);
}

HANDLE_FUNCTION(bool, TabGetSDIMode, ()) {
  return Tabs().IsSingleDisplay();
}

namespace {

// A document that is gone has no tab, which is no failure.
int32_t IndexOfAddress(void* document) {
  return Tabs().IndexOf(static_cast<TMDIChildWrapper*>(document));
}

int32_t IndexOf(TMDIChildWrapper& document) {
  return Tabs().IndexOf(&document);
}

}  // namespace

PLUGIN_FUNCTION(TabGetIndexOf, IndexOfAddress)
PLUGIN_FUNCTION(TabNewFile, NewFile)
PLUGIN_FUNCTION(TabOpenFile, OpenFile)

void AddTabs() {
  // The interface entry takes a living document by reference, while the plug-in entry of the same
  // name takes an address.
  INTERFACE_FUNCTION(TabGetIndexOf, IndexOf)
  INTERFACE_FUNCTION(TabNewFile, NewFile)
  INTERFACE_FUNCTION(TabOpenFile, OpenFile)
  Script<EnumFileNames>("TabEnumFileNames");
  Script("TabGetIndexOf", [](Text name) { return Tabs().IndexOf(OpenFiles().opener.FindOpenFile(std::string(name))); });
  // Also of one that is just being loaded, and has no window yet.
  Script("TabGetActiveFileName",
         [] { return CurrentDocument() ? GetDocumentFileName(*CurrentDocument()) : std::string(); });
  Script("TabGetOldActiveFileName", [] {
    const TMDIChildWrapper* const document = Tabs().OldActiveDocument();
    return document ? GetDocumentFileName(*document) : std::string();
  });
  // Scripts know a document by its tab index, so the pointer that plug-ins receive is turned into
  // one here.
  Script("TabNewFile", [](Text name, bool scratch) { return Tabs().IndexOf(NewFile(name, scratch)); });
  Script("TabOpenFile", [](Text name) { return Tabs().IndexOf(OpenFile(name)); });
  Script<CloseFile>("TabCloseFile");
  Script("TabCloseActive",
         [] { return CurrentWindow() && OpenFiles().closer.TabClose(CurrentDocument(), Asking::Changes); });
  Script("TabClose", [](int32_t index) {
    TMDIChildWrapper* const document = Tabs().Document(index);
    // A window that is already closing is refused, so a script that runs during the close doesn't
    // start a second one. A document without a window may be closed.
    if (!document || (document->Window() && document->Window()->Closing())) return false;
    return Succeeds([document] { return OpenFiles().closer.TabClose(document, Asking::Changes); });
  });
  Script("TabSaveActiveAs", [](Text name) {
    return Succeeds(
        [name] { return CurrentWindow() && OpenFiles().saver.SaveWindowAs(*CurrentWindow(), std::string(name)); });
  });

  Script("ShioriSet", [](char bookmark, bool on) {
    // The cast keeps bytes from 0x80 on positive where `char` is signed.
    return Needed(RunningProgram().bookmarks).ShioriSet(static_cast<uint8_t>(bookmark), true, on);
  });
  Script("ShioriGoto",
         [](char bookmark) { return Needed(RunningProgram().bookmarks).ShioriGoto(static_cast<uint8_t>(bookmark)); });
}

}  // namespace vexlor
