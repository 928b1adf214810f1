#pragma once

#include <QPixmap>
#include <QSize>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "documents/events.h"
#include "foundation/listeners.h"

class QMdiArea;
class QMenu;
class QStackedWidget;

namespace vexlor {

class TBoldMessageObject;
class TEditorProps;
class TKeyMacro;
class TMDIChild;
class TMDIChildWrapper;
class TORVConfigElement;
class TORVConfigFile;
class TVexlorDataModule;

// The list of open documents in the order of their tabs.
class DocumentTabs {
 public:
  virtual ~DocumentTabs() = default;

  virtual int Count() const = 0;
  virtual TMDIChildWrapper* Document(int index) const = 0;
  virtual int IndexOf(const TMDIChildWrapper* document) const = 0;
  virtual int ActiveIndex() const = 0;
  // That of the document that was active before.
  virtual int OldActiveIndex() const = 0;
  virtual void SetOldActiveIndex(int index) = 0;
  virtual TMDIChildWrapper* FindDocumentByName(const std::string& fileName, bool skipScratch = false,
                                               bool exactOnly = false) const = 0;

  virtual void AddDocument(TMDIChildWrapper* document) = 0;
  virtual void RemoveDocument(TMDIChildWrapper* document) = 0;
  virtual void ActivateDocument(int index) = 0;
  // The user has made this window the active one.
  virtual void WindowActivated(TMDIChild& window) = 0;

  // Index -1 stands for all tabs.
  virtual void UpdateTabCaptions(int index) = 0;
  virtual void UpdateDocumentTab(TMDIChildWrapper* document) = 0;
  virtual void UpdateMainCaption() = 0;

  virtual bool IsWindowUpdating() const = 0;
  virtual bool IsBigFont() const = 0;
  virtual int GetWheelScrollLines() const = 0;
};

// The picking lists that a word from the text can be looked up in.
enum class PickingList { Message, Todo, Mark, Header, Diagram };

// What documents and their windows ask of the main window.
class DocumentFrame {
 public:
  virtual ~DocumentFrame() = default;
  // Document windows live in this area, or, in single-display mode, put their contents into the panel.
  virtual QMdiArea* MdiArea() = 0;
  virtual QStackedWidget* ClientPanel() = 0;
  virtual QMenu* EditorPopupMenu() = 0;
  virtual void SetFocusToMainWindow(bool bringToFront) = 0;
};

// The status line.
class DocumentStatus {
 public:
  virtual ~DocumentStatus() = default;
  virtual void ShowStatus(const std::string& text) = 0;
  // Shows "LOAD", "NEW", "SAVE" or "CLOSE" on the status panel, at once.
  virtual void ShowActivity(const char* activity) = 0;
};

// Opening and saving as the user does it.
class DocumentFiles {
 public:
  virtual ~DocumentFiles() = default;
  virtual TMDIChildWrapper* TabOpenFile(const std::string& fileName, bool activate = true) = 0;
  virtual TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName) = 0;
  // An #include "net/socket.h" leaves out a folder that only the compiler knows. Of several such files in the project
  // the one nearest to the current document is meant.
  virtual TMDIChildWrapper* OpenProjectFile(const std::string& pathEnd) = 0;
  // Asks for a new name and saves the window's document under it; true when saved.
  virtual bool SaveWindowAs(TMDIChild& window) = 0;
  virtual void RemoveFromHistory(TMDIChildWrapper& document) = 0;
  // The known kinds of files, for a dialog that opens one.
  virtual std::string FileTypeFilter() = 0;
};

// A place that a message text names: a file as written there, and a 1-based line and column, 0 for none.
struct TagJumpCandidate {
  std::string fileName;
  int line = 0;
  int column = 0;
};

// Messages and lines that lead to a place in a file.
class TagJumps {
 public:
  virtual ~TagJumps() = default;
  virtual TMDIChildWrapper* TagJump(const std::string& text) = 0;
  virtual TMDIChildWrapper* TagJumpMessage(TBoldMessageObject& message) = 0;
  // The places that a message text names, in the order in which they are to be tried.
  virtual std::vector<TagJumpCandidate> ExtractTagJumpCandidates(const std::string& text) = 0;
};

// The lists of TODO comments, marks and headings of all documents.
class PickingLists {
 public:
  virtual ~PickingLists() = default;
  // The user has switched the recognition off.
  virtual bool IsRecognitionStopped() const = 0;
  // Takes the headings of every other document off the heading list.
  virtual void KeepHeadingsOf(TMDIChildWrapper& document) = 0;
  // Shows the list with its filter set to the word; false when that list cannot be shown now.
  virtual bool Pick(PickingList list, const std::string& word) = 0;
};

// Runs a script text; its messages show the name. False when it has errors, which are listed then.
class MacroRunner {
 public:
  virtual ~MacroRunner() = default;
  virtual bool ExecuteMacros(const std::string& name, const std::string& script) = 0;
};

// The open project as documents see it.
class DocumentProject {
 public:
  virtual ~DocumentProject() = default;
  // The project's entry of that file, or null.
  virtual TORVConfigElement* FindProjectFile(const std::string& fileName) = 0;
  // The project's element "Options", made when missing.
  virtual TORVConfigElement& Options() = 0;
  // Gives changed options to all open documents.
  virtual void ApplyProjectOptions() = 0;
  // The folder of the open project file with its final "/"; empty without one.
  virtual std::string Folder() = 0;
};

// What a command must not be mixed with. Set and cleared by those who do it.
struct RunningJobs {
  bool project = false;
  bool fileSearch = false;
  bool fileReplace = false;
  bool Any() const { return project || fileSearch || fileReplace; }
};

// The TODO comments, marks and headings of one document and their recognizer. This base recognizes nothing.
class DocumentAnchors {
 public:
  virtual ~DocumentAnchors() = default;
  virtual bool IsRecognizing() const { return false; }
  // True when a recognizer was running.
  virtual bool StopRecognize(bool erase) { return false; }
  virtual void StartRecognize() {}
  virtual void RequestRecognize() {}
  virtual void EditorChanging() {}
};

// Values that the last pass over the environment settings has left for the documents.
struct DocumentEnvironment {
  bool displayTab = false;
  bool displayKanjiSpace = false;
  int indentWidth = 2;
  bool indentUseTab = false;
  std::uint32_t tabMarkColor = 0xFF00FF;
  std::uint32_t kanjiSpaceMarkColor = 0xFF00FF;
  bool backgroundHold = false;
  bool recognizeWordHeaderCurrentOnly = true;
  bool recognizeWordHeaderCurrentOnlyStacking = false;
};

// How far the program is. `phase >= ProgramPhase::Ending` holds from that step on.
enum class ProgramPhase {
  Starting,
  Running,    // windows may take the keyboard
  Ending,     // the user has let it end: nothing is asked any more
  TakingDown  // documents and windows go: nothing is refreshed any more
};

// What the user is asked when a document is closed or saved. Whoever closes or saves it says so.
enum class Asking {
  All,      // whether to save changes, and before a scratch text is lost: he closes this one document himself
  Changes,  // whether to save changes: a script closes it, or he has been asked about all scratch texts before
  Nothing   // he has answered all questions before, or nobody is there
};

// All that documents know of the program around them. The program fills it in once, before the first document.
struct DocumentHost {
  DocumentTabs& tabs;
  DocumentFrame& frame;
  DocumentStatus& status;
  DocumentProject& project;
  TEditorProps& editorProps;
  TORVConfigFile& environmentConfig;
  // Watching, reading ahead and the status log; any of them may be switched off.
  TVexlorDataModule* dataModule = nullptr;

  // Each is set by the subsystem that answers to it, and null without one.
  DocumentFiles* files = nullptr;
  TagJumps* jumps = nullptr;
  PickingLists* lists = nullptr;
  MacroRunner* macros = nullptr;
  // Records and plays the keys of the active editor.
  TKeyMacro* keyMacro = nullptr;

  RunningJobs running = {};
  DocumentEnvironment environment = {};
  DocumentEvents events = {};
  // The caret of an editor has moved; `active` when it is in the active document.
  Listeners<bool> onCaretMoved = {};
  // The tiled background picture for a text area of that size.
  std::function<QPixmap(QSize textArea)> backgroundTile = {};
  std::function<std::unique_ptr<DocumentAnchors>(TMDIChildWrapper&)> createAnchors = {};
  // The character code that the file being loaded is to be read in, by name; empty to recognize it. Scripts may set
  // it while the file is loading.
  std::string forcedLoadCharCode = {};

  ProgramPhase phase = ProgramPhase::Starting;
  // When a document was last saved or read again (see EditClock). Compilers speak of lines as they were then.
  double lastSaved = 0;

  // The event document when there is one, else the document of the active tab.
  TMDIChildWrapper* CurrentDocument() const;
  bool IsRecognitionStopped() const { return lists && lists->IsRecognitionStopped(); }
};

}  // namespace vexlor
