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

TAppTabControl& Tabs() {
  return Needed(RunningProgram().workbench).tabs;
}

Files& OpenFiles() {
  return Needed(RunningProgram().files);
}

void ShowMainWindow() {
  if (!Tabs().IsWindowUpdating()) Needed(RunningProgram().workbench).panels.SetFocusToMainWindow(true);
}

int32_t EnumFileNames(Strings& names) {
  names.clear();
  for (int i = 0; i < Tabs().Count(); ++i) names.push_back(GetDocumentFileName(*Tabs().Document(i)));
  return Tabs().Count();
}

int32_t NewFile(Text name, bool scratch) {
  TMDIChildWrapper* const document = OpenFiles().opener.TabNewFile(std::string(name), -1, "", true);
  const int index = Tabs().IndexOf(document);
  if (index >= 0) document->SetScratch(scratch);
  ShowMainWindow();
  return index;
}

int32_t OpenFile(Text name) {
  const int index = Tabs().IndexOf(OpenFiles().opener.TabOpenFile(std::string(name), true));
  ShowMainWindow();
  return index;
}

// What goes wrong while a document closes or is saved is told by the result.
template <class Work>
bool Succeeds(Work work) {
  try {
    return work();
  } catch (const Exception&) {
    return false;
  }
}

// All documents of that name.
bool CloseFile(Text name) {
  return Succeeds([name] {
    TMDIChildWrapper* closed = nullptr;
    while (TMDIChildWrapper* const document = Tabs().FindDocumentByName(std::string(name), false, true)) {
      // One that an event is about goes only after the event.
      if (document == closed) break;
      if (!OpenFiles().closer.TabClose(document)) return false;
      closed = document;
    }
    return closed != nullptr;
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
    const auto done = qScopeGuard([&tabs] {
      tabs.EndWindowUpdate();
      tabs.EndUpdate();
    });
    int place = tabs.ActiveIndex() + 1;
    for (const std::string& name : names) {
      TMDIChildWrapper* const document = OpenFiles().opener.TabOpenFile(name, false);
      if (!document) continue;
      const int index = tabs.IndexOf(document);
      if (index < place) --place;
      tabs.MoveTab(index, place++, false);
      opened.push_back(document);
    }
  }
  if (!opened.empty()) tabs.ActivateDocument(tabs.IndexOf(opened.back()));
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

void AddTabs() {
  Script<EnumFileNames>("TabEnumFileNames");
  Script("TabGetIndexOf",
         [](Text name) { return Tabs().IndexOf(Tabs().FindDocumentByName(std::string(name), false, true)); });
  Script("TabGetActiveFileName",
         [] { return CurrentWindow() ? GetDocumentFileName(*CurrentDocument()) : std::string(); });
  Script("TabGetOldActiveFileName", [] {
    const TMDIChildWrapper* const document = Tabs().OldActiveDocument();
    return document ? GetDocumentFileName(*document) : std::string();
  });
  Script("GetSDIMode", [] { return CurrentWindow() && Tabs().IsSingleDisplay(); });
  Script<NewFile>("TabNewFile");
  Script<OpenFile>("TabOpenFile");
  Script<CloseFile>("TabCloseFile");
  Script("TabCloseActive", [] { return CurrentWindow() && OpenFiles().closer.MenuFileClose(); });
  Script("TabClose", [](int32_t index) {
    // A closed one leaves the tabs only when the events of its window are over.
    TMDIChildWrapper* const document = Tabs().Document(index);
    if (!document || (document->Window() && document->Window()->Closing())) return false;
    return Succeeds([document] { return OpenFiles().closer.TabClose(document); });
  });
  Script("TabSaveActiveAs", [](Text name) {
    return Succeeds(
        [name] { return CurrentWindow() && OpenFiles().saver.SaveWindowAs(*CurrentWindow(), std::string(name)); });
  });

  Script("ShioriSet", [](char bookmark, bool on) {
    return Needed(RunningProgram().bookmarks).ShioriSet(static_cast<uint8_t>(bookmark), true, on);
  });
  Script("ShioriGoto",
         [](char bookmark) { return Needed(RunningProgram().bookmarks).ShioriGoto(static_cast<uint8_t>(bookmark)); });
}

}  // namespace vexlor
