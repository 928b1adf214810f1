#pragma once

#include <QPoint>
#include <QScopeGuard>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

class QEvent;
class QObject;
class QWidget;

namespace vexlor {

class TEditor;
class TMDIChildWrapper;
class TORVConfigFile;
struct InputMessage;

// What event-handler plug-ins can hear: the places in the table of functions that each of them fills in.
enum class PluginEvent {
  KeyPress = 0,
  KeyUp = 1,
  KeyDown = 2,
  ProjectOptionsUpdated = 3,
  EnvironmentUpdated = 4,
  ApplicationMessage = 5,
  Idle = 6,
  WindowMessageBefore = 7,
  WindowMessageAfter = 8,
  CaretMoved = 9,
  Changing = 10,
  Changed = 11,
  Click = 12,
  DoubleClick = 13,
  MouseUp = 14,
  MouseDown = 15,
  MouseMove = 16,
  MessageBefore = 17,
  MessageAfter = 18,
  Activated = 19,
  ProjectOptionsApplied = 20,
  Closed = 22,
  NewDocument = 23,
  Loading = 24,
  Loaded = 25,
  Saving = 26,
  Saved = 27,
  // The recognition of TODO comments, marks and headings.
  RecognizeStarting = 28,
  RecognizeStopping = 29,
  Recognized = 30,
  FindError = 31,
  MessageDoubleClick = 32,
  MessagesCleared = 33,
  MessageAppended = 34,
  TabChanging = 35,
  TabChanged = 36,
  ProjectLoading = 37,
  ProjectLoaded = 38,
  ProjectSaving = 39,
  ProjectSaved = 40,
  ProjectExecuting = 41,
  ProjectExecuted = 42,
  ProjectExecutingAll = 43,
  ProjectExecutedAll = 44,
  SearchFileExecuting = 45,
  SearchFileExecuted = 46,
  ReplaceFileExecuting = 47,
  ReplaceFileExecuted = 48,
  FileBackup = 49,
  MacrosReloaded = 50,
  ProjectMacrosReloaded = 51,
};

// A mouse event of an editor as plug-ins and scripts see it.
struct EditorMouse {
  int button = 0;          // 0 left, 1 right, 2 middle
  std::uint8_t shift = 0;  // a sum of ShiftState
  QPoint position;
};

// The loaded event-handler plug-ins. Each call reaches all of them, in their order.
class PluginEvents {
 public:
  virtual ~PluginEvents() = default;
  // Whether any of them wants it, for those who have to prepare an event.
  virtual bool Hears(PluginEvent event) const { return true; }
  // Whether one of them is at work on an event.
  virtual bool IsHandling() const { return false; }
  virtual void Raise(PluginEvent event) = 0;
  virtual void Raise(PluginEvent event, TEditor& editor) = 0;
  virtual void Raise(PluginEvent event, TEditor& editor, const EditorMouse& mouse) = 0;
  virtual void Raise(PluginEvent event, TMDIChildWrapper& document) = 0;
  // A message of an editor, or with null of the main window. True when a plug-in has dealt with it; nobody else sees it
  // then.
  virtual bool MessageBefore(TEditor* editor, InputMessage& message) = 0;
  virtual void MessageAfter(TEditor* editor, InputMessage& message) = 0;
  // Keys typed into the main window; they may be changed, and 0 takes them away.
  virtual void Raise(PluginEvent event, std::uint16_t& key, std::uint8_t shift) {}
  virtual void Raise(PluginEvent event, char& character) {}
  virtual void Raise(PluginEvent event, int index) {}
  // Null stands for the one that it doesn't concern.
  virtual void Raise(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) {}
  virtual void Raise(PluginEvent event, const std::string& file, std::string& backup) {}
  // The row of the message list that holds the next error from that row on, -1 when no plug-in knows one.
  virtual int FindError(int startRow) { return -1; }
};

// The scripts, which know an event by its label.
class ScriptEvents {
 public:
  virtual ~ScriptEvents() = default;
  // Runs the label in the scripts that handle the editor's input events.
  virtual void FireScriptEvent(const char* label) = 0;
  // Runs the label in every script of the macro layer.
  virtual void ExecuteMacroEvent(const char* label) = 0;
  // Whether one of them is at work on an event.
  virtual bool IsHandling() const { return false; }
};

// Raises the events of documents in the one order that holds everywhere: plug-ins first, then scripts. While one of
// them handles an event of a document, that document is the event document.
class DocumentEvents {
 public:
  PluginEvents* plugins = nullptr;
  ScriptEvents* scripts = nullptr;

  // What the present input event carries; scripts read it and may change the two codes.
  std::uint16_t keyCode = 0;
  char keyPressCode = 0;
  int mouseButton = 0;
  QPoint mousePosition;

  void RaisePlugins(PluginEvent event, TMDIChildWrapper& document);
  void RaiseScripts(const char* label, TMDIChildWrapper& document);
  void Raise(PluginEvent event, const char* label, TMDIChildWrapper& document);
  // An event of the program itself.
  void Raise(PluginEvent event, const char* label);
  // Shows plug-ins what happens to the window before and after it is handled. Without `editor` it is the main window.
  bool Pass(TEditor* editor, QWidget& window, QEvent& event, const std::function<bool()>& handle);

  // The document whose event is being handled, or null.
  TMDIChildWrapper* EventDocument() const { return running_.empty() ? nullptr : running_.back(); }
  // A document that dies inside its own event is no longer anyone's event document.
  void Forget(const TMDIChildWrapper& document);
  // Whoever has raised an event of the document goes on with it afterwards, so it must not be deleted while the result
  // lives: a handler may let the user close it.
  [[nodiscard]] auto Hold(const TMDIChildWrapper& document) {
    handling_.push_back(&document);
    return qScopeGuard([this] { handling_.pop_back(); });
  }
  // So may a dialog or a menu, and whoever has opened it, and a handler of any other event.
  bool IsHandling(const TMDIChildWrapper& document) const;
  // Does this when that is over. `owner` is a part of the document.
  void WhenLeft(const TMDIChildWrapper& document, QObject& owner, std::function<void()> work, int delay = 0);

 private:
  // Events stand inside one another, so the outer one gets its document back.
  std::vector<TMDIChildWrapper*> running_;
  std::vector<const TMDIChildWrapper*> handling_;
};

}  // namespace vexlor
