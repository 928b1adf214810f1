#pragma once

#include <QMdiArea>
#include <QStackedWidget>
#include <QTemporaryDir>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/host.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "foundation/settings_store.h"
#include "platform/text.h"

namespace vexlor {

// The smallest program that documents can live in. It keeps what they tell it, in order.
class TestHost : public DocumentTabs,
                 public DocumentFrame,
                 public DocumentStatus,
                 public DocumentFiles,
                 public TagJumps,
                 public PickingLists,
                 public DocumentProject,
                 public PluginEvents,
                 public ScriptEvents {
 public:
  TestHost() {
    host.events.plugins = this;
    host.events.scripts = this;
    host.files = this;
    host.jumps = this;
    host.lists = this;
    host.phase = ProgramPhase::Running;
  }
  ~TestHost() override {
    host.phase = ProgramPhase::TakingDown;
    while (!documents.empty()) {
      TMDIChildWrapper* document = documents.back();
      documents.pop_back();
      delete document;
    }
  }

  TMDIChildWrapper& NewDocument(const std::string& name, const std::string& text, bool activate = true) {
    auto* document = new TMDIChildWrapper(host, false);
    document->NewFile(name, activate, text);
    return *document;
  }
  TMDIChildWrapper& OpenDocument(const std::string& name) {
    auto* document = new TMDIChildWrapper(host, false);
    document->Load(name);
    return *document;
  }
  std::string WriteFile(const std::string& name, const std::string& bytes) {
    const QString path = folder.filePath(QString::fromStdString(name));
    QFile file(path);
    (void)file.open(QIODevice::WriteOnly);
    file.write(bytes.data(), static_cast<qint64>(bytes.size()));
    return FromUnicode(path);
  }

  // DocumentTabs
  int Count() const override { return static_cast<int>(documents.size()); }
  TMDIChildWrapper* Document(int index) const override {
    return index >= 0 && index < Count() ? documents[index] : nullptr;
  }
  int IndexOf(const TMDIChildWrapper* document) const override {
    const auto found = std::ranges::find(documents, document);
    return found == documents.end() ? -1 : static_cast<int>(found - documents.begin());
  }
  int ActiveIndex() const override { return active; }
  int OldActiveIndex() const override { return active; }
  void SetOldActiveIndex(int) override {}
  TMDIChildWrapper* FindDocumentByName(const std::string& fileName, bool, bool) const override {
    for (TMDIChildWrapper* document : documents)
      if (GetDocumentFileName(*document) == fileName) return document;
    return nullptr;
  }
  void AddDocument(TMDIChildWrapper* document) override { documents.push_back(document); }
  void RemoveDocument(TMDIChildWrapper* document) override {
    std::erase(documents, document);
    active = std::min(active, Count() - 1);
  }
  void ActivateDocument(int index) override {
    active = index;
    documents[index]->Activate();
  }
  void WindowActivated(TMDIChild&) override {}
  void UpdateTabCaptions(int) override {}
  void UpdateDocumentTab(TMDIChildWrapper*) override {}
  void UpdateMainCaption() override {}
  bool IsWindowUpdating() const override { return false; }
  bool IsBigFont() const override { return false; }
  int GetWheelScrollLines() const override { return 3; }

  // DocumentFrame
  QMdiArea* MdiArea() override { return &area; }
  QStackedWidget* ClientPanel() override { return &clientPanel; }
  QMenu* EditorPopupMenu() override { return nullptr; }
  void SetFocusToMainWindow(bool) override {}

  // DocumentStatus
  void ShowStatus(const std::string& text) override { status = text; }
  void ShowActivity(const char*) override {}

  // DocumentFiles
  TMDIChildWrapper* TabOpenFile(const std::string& fileName, bool) override {
    TMDIChildWrapper* document = FindDocumentByName(fileName, false, false);
    return document ? document : &OpenDocument(fileName);
  }
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName) override {
    soughtOnSourcePath = relativeName;
    return nullptr;
  }
  TMDIChildWrapper* OpenProjectFile(const std::string&) override { return nullptr; }
  bool SaveWindowAs(TMDIChild&) override { return false; }
  void RemoveFromHistory(TMDIChildWrapper&) override {}
  std::string FileTypeFilter() override { return {}; }

  // TagJumps
  TMDIChildWrapper* TagJump(const std::string& text) override {
    jumpedTo = text;
    return nullptr;
  }
  TMDIChildWrapper* TagJumpMessage(TBoldMessageObject&) override { return nullptr; }
  std::vector<TagJumpCandidate> ExtractTagJumpCandidates(const std::string&) override { return candidates; }

  // PickingLists
  bool IsRecognitionStopped() const override { return false; }
  void KeepHeadingsOf(TMDIChildWrapper&) override {}
  bool Pick(PickingList, const std::string& word) override {
    picked = word;
    return true;
  }

  // DocumentProject
  TORVConfigElement* FindProjectFile(const std::string& fileName) override {
    return project.Top()->GetChildByCaption(fileName);
  }
  TORVConfigElement& Options() override { return *project.Top()->GetElement("Options", true); }
  void ApplyProjectOptions() override {}
  std::string Folder() override { return FromUnicode(folder.path() + u'/'); }

  // PluginEvents
  void Raise(PluginEvent event) override { Note(event); }
  void Raise(PluginEvent event, TEditor&) override { Note(event); }
  void Raise(PluginEvent event, TEditor&, const EditorMouse&) override { Note(event); }
  void Raise(PluginEvent event, TMDIChildWrapper&) override { Note(event); }
  bool MessageBefore(TEditor*, InputMessage& message) override { return takeMessage && takeMessage(message); }
  void MessageAfter(TEditor*, InputMessage& message) override {
    if (noteAfter) noteAfter(message);
  }

  // ScriptEvents
  void FireScriptEvent(const char* label) override { Script(label); }
  void ExecuteMacroEvent(const char* label) override { Script(label); }

  QTemporaryDir folder;
  QMdiArea area;
  QStackedWidget clientPanel;
  TORVConfigFile project;
  TORVConfigFile environment;
  TEditorProps editorProps;
  DocumentHost host{*this, *this, *this, *this, editorProps, environment};

  std::vector<TMDIChildWrapper*> documents;
  int active = -1;
  std::string status;
  std::string soughtOnSourcePath;
  std::string jumpedTo;
  std::string picked;
  std::vector<TagJumpCandidate> candidates;
  // Entry numbers of the plug-ins' events and labels of the scripts'.
  std::vector<std::string> events;
  std::function<void(const std::string& label)> onScript;
  std::function<bool(InputMessage&)> takeMessage;
  std::function<void(InputMessage&)> noteAfter;

 private:
  void Note(PluginEvent event) { events.push_back(std::to_string(static_cast<int>(event))); }
  void Script(const char* label) {
    events.emplace_back(label);
    if (onScript) onScript(label);
  }
};

}  // namespace vexlor
