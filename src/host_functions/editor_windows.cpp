// Documents, their editors and kinds of files, and updates that plug-ins put around changes.

#include <map>

#include "editor/editor_lines.h"
#include "editor/undo.h"
#include "files/files.h"
#include "foundation/file_helpers.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"
#include "host_functions/host_functions.h"
#include "platform/threads.h"

namespace vexlor {

namespace {

using Text = std::string_view;

TEditor* GetActiveEditor(TMDIChildWrapper& document) {
  return &GetDocumentEditor(document);
}

TEditor* GetPrimaryEditor(TMDIChildWrapper& document) {
  return GetDocumentWindow(document).FirstPane();
}

TEditor* GetSecondaryEditor(TMDIChildWrapper& document) {
  return GetDocumentWindow(document).SecondPane();
}

void Recognize(TMDIChildWrapper& document) {
  document.Anchors().StartRecognize();
}

bool GetRecognizing(TMDIChildWrapper& document) {
  return document.Anchors().IsRecognizing();
}

bool AbortRecognize(TMDIChildWrapper& document) {
  return document.Anchors().StopRecognize(false);
}

bool Close(TMDIChildWrapper& document) {
  // A window that is already closing refuses, so handlers running meanwhile can't start closing it
  // a second time. A document without a window goes straight on to the closer.
  if (document.Window() && document.Window()->Closing()) return false;
  return Needed(RunningProgram().files).closer.TabClose(&document, Asking::Changes);
}

TMDIChildWrapper* GetOwnerWindow(TEditor& editor) {
  return &WindowOf(editor).Document();
}

// Without a list the result is the number of all windows, so that callers can make room. With a
// list it is the number of entries written: 3 windows and a capacity of 2 fill two entries and
// return 2.
uint32_t EnumUnitedOwnerWindows(TEditor& editor, TMDIChildWrapper** list, uint32_t capacity) {
  const std::vector<TMDIChild*>& windows = WindowOf(editor).Group().Windows();
  const auto count = static_cast<uint32_t>(windows.size());
  if (!list) return count;
  for (uint32_t i = 0; i < std::min(count, capacity); ++i) list[i] = Handles().Lend(&windows[i]->Document());
  return std::min(count, capacity);
}

TVXFountain* GetFountain(TEditor& editor) {
  return Known(editor.Fountain());
}

void SetFountain(TEditor& editor, TVXFountain* fountain) {
  WindowOf(editor).Group().SetFountain(fountain, true);
}

TVXFountain* GetDefaultFountain(TEditor& editor) {
  return Known(WindowOf(editor).Document().GetDefaultFountain());
}

TVXFountain* GetForcedFountain(TEditor& editor) {
  return Known(WindowOf(editor).Document().GetForcedFountain());
}

// The step through QWidget fixes which address is handed out, since a void pointer forgets its
// type. The receiver has to cast it back to QWidget and not to TEditor.
void* GetWindowHandle(TEditor& editor) {
  return static_cast<QWidget*>(&editor);
}

bool Save(TEditor& editor) {
  return InPane(editor, [](TMDIChild& window) { return window.Save(); });
}

bool SaveToFile(TEditor& editor, Text path) {
  return InPane(editor, [&](TMDIChild& window) { return window.SaveToFile(FullFileName(path)); });
}

// All changes of the text until the last of them ends are one step to undo.
class OpenUpdate {
 public:
  // The undo step is opened before the update begins. At the end the order is reversed: the
  // destructor's body ends the update first, and only then does step_ go, so the whole update lies
  // within the step.
  explicit OpenUpdate(TEditor& editor) : editor_(&editor), step_(editor.ScreenStrings()) {
    editor.Lines().BeginUpdate();
  }
  ~OpenUpdate() {
    // The QPointer becomes null when the editor is destroyed first; then there is nothing left to
    // end.
    if (editor_) editor_->Lines().EndUpdate();
  }
  // A copy would end the same update twice; the map therefore builds its entries in place.
  OpenUpdate(const OpenUpdate&) = delete;
  int Depth = 0;

 private:
  const QPointer<TEditor> editor_;
  const UndoStep step_;
};

class OpenUpdates {
 public:
  // Only the first call for an editor builds an OpenUpdate; later ones just count. Begin, Begin,
  // End, End runs through depths 1, 2, 1, 0, and only the 0 ends the update.
  void Begin(TEditor& editor) { ++updates_.try_emplace(&editor, editor).first->second.Depth; }
  void End(TEditor& editor) {
    // An End without a Begin finds no entry and is ignored.
    const auto update = updates_.find(&editor);
    if (update != updates_.end() && --update->second.Depth == 0) updates_.erase(update);
  }
  // The ends are events, whose handlers may begin others.
  void EndAll() { std::map<TEditor*, OpenUpdate>().swap(updates_); }

 private:
  // EndAll swaps this map with a temporary one, whose entries end as it is destroyed; what
  // handlers begin meanwhile lands in the map that is now empty.
  std::map<TEditor*, OpenUpdate> updates_;
};

// Kept apart, so that the end of a plug-in's run doesn't close what a script still holds open, and
// the other way round.
OpenUpdates ofPlugins, ofScripts;
// Counted for each thread by itself, as runs may be nested.
thread_local int pluginRuns = 0;

void BeginUpdate(TEditor& editor) {
  ofPlugins.Begin(editor);
}

void EndUpdate(TEditor& editor) {
  ofPlugins.End(editor);
}

}  // namespace

PluginRun::PluginRun() {
  ++pluginRuns;
}

PluginRun::~PluginRun() {
  // Only the end of the outermost run closes what plug-ins left open: with two nested runs the
  // inner one goes from 2 to 1 and closes nothing. Other threads leave the updates alone.
  if (--pluginRuns == 0 && OnMainThread()) ofPlugins.EndAll();
}

#define DOCUMENT_NAMES(ONE)                   \
  ONE(GetActiveEditor, GetActiveEditor)       \
  ONE(GetPrimaryEditor, GetPrimaryEditor)     \
  ONE(GetSecondaryEditor, GetSecondaryEditor) \
  ONE(Recognize, Recognize)                   \
  ONE(GetRecognizing, GetRecognizing)         \
  ONE(AbortRecognize, AbortRecognize)         \
  ONE(Close, Close)

#define EDITOR_NAMES(ONE)                     \
  ONE(GetOwnerWindow, GetOwnerWindow)         \
  ONE(GetFountain, GetFountain)               \
  ONE(SetFountain, SetFountain)               \
  ONE(GetDefaultFountain, GetDefaultFountain) \
  ONE(GetForcedFountain, GetForcedFountain)   \
  ONE(BeginUpdate, BeginUpdate)               \
  ONE(EndUpdate, EndUpdate)                   \
  ONE(Save, Save)                             \
  ONE(SaveToFile, SaveToFile)

DOCUMENT_NAMES(DOCUMENT_FUNCTION)
EDITOR_NAMES(EDITOR_FUNCTION)
EDITOR_FUNCTION(EnumUnitedOwnerWindows, EnumUnitedOwnerWindows)
EDITOR_FUNCTION(GetWindowHandle, GetWindowHandle)

void AddEditorWindows() {
  DOCUMENT_NAMES(DOCUMENT_INTERFACE)
  EDITOR_NAMES(EDITOR_INTERFACE)
  Script("BeginUpdateEditor", [](Layer& layer) {
    if (!CurrentEditor()) return;
    ofScripts.Begin(*CurrentEditor());
    // Whatever the script leaves open ends with its run, even without EndUpdateEditor.
    layer.OnRunEnd = [] { ofScripts.EndAll(); };
  });
  // Ends the update of the editor that is current now. If that has changed since
  // BeginUpdateEditor, the earlier editor's update stays open until the run ends.
  Script("EndUpdateEditor", [] {
    if (CurrentEditor()) ofScripts.End(*CurrentEditor());
  });
}

}  // namespace vexlor
