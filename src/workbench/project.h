#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "documents/host.h"
#include "foundation/listeners.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "workbench/project_trust.h"

namespace vexlor {

class StatusLine;
class TAppTabControl;

// The project's tree on the screen.
class ProjectTree {
 public:
  virtual ~ProjectTree() = default;
  virtual void AddFile(const std::string& fileName) = 0;
  virtual void ShowFile(const std::string& fileName) = 0;
  // Whether it shows what is in this node of the project.
  virtual bool IsExpanded(const TORVConfigElement& node) const = 0;
  // All nodes are about to go.
  virtual void Clear() = 0;
};

// Runs the project's commands.
class ProjectRunner {
 public:
  virtual ~ProjectRunner() = default;
  virtual std::vector<std::string> ExecuteFormatNames() = 0;
  // Runs one until it has ended, for its exit code.
  virtual int ProjectExecute(const std::string& name) = 0;
};

// The open project: its files, its options and its folder. An instance has one open or none.
class Project : public DocumentProject {
 public:
  Project(StatusLine& status, TAppTabControl& tabs);

  TORVConfigFile& Config() { return config_; }
  const TORVConfigFile& Config() const { return config_; }
  // What belongs to this user's screen: tabs, carets, histories. Scratch texts are kept nowhere else.
  TORVConfigFile& Desktop() { return desktop_; }
  // Empty without a project.
  const std::string& FileName() const { return fileName_; }
  // The name that the user is asked for begins there: for a new project in the folder that all its files share.
  std::string PlaceToSave();
  // As the main window names it.
  std::string Name() const;
  void SetProjectFileName(const std::string& path);

  // The program has started without one: its window comes back as it was.
  void Start();
  // These return false when the user, or another instance, refuses. What can't be loaded leaves all as it was.
  bool NewProject();
  bool LoadProject(const std::string& path);
  bool SaveProject(const std::string& path);
  // A project without a name gets one from the user.
  bool QuerySaveProject(bool withoutAsking);
  // It has changes that would be written over those of somebody else, such as a version control.
  bool HasOutsideChange() const;
  // Without a question; the status line tells a failure.
  void SaveDesktop();
  // By the clock: neither the user nor scripts and plug-ins are told.
  void SaveDesktopQuietly();
  // The same before the documents close. Asks when a text would go with them that is kept nowhere else: false when the
  // user stays for it.
  bool SaveDesktopToClose();
  // For when the program may end before the user can say anything: writes down what isn't saved. The next one that
  // opens the project goes on with it.
  void LeaveChanges();
  bool KeepsDesktop = true;        // whether there is anything to keep of it
  bool KeepsTabs = true;           // and the scratch texts with them
  int PatchRecordMaxCount = 1000;  // so many changes may stand behind its file before that is written anew

  // Asked before the present project goes; false keeps it.
  void OnClosing(std::function<bool()> mayClose) { closing_.push_back(std::move(mayClose)); }
  // For plug-ins: what happens to the two files. Null stands for the one that it doesn't concern.
  std::function<void(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project)> OnPluginEvent;
  // Another project, or an empty one, has taken its place.
  void OnLoaded(std::function<void()> loaded) { loaded_.push_back(std::move(loaded)); }
  // The same when its options are in force, and files can be read as it wants.
  void OnReady(std::function<void()> ready) { ready_.push_back(std::move(ready)); }
  // Windows without a project share one desktop, and colleagues that of a common project. Before it is written, each
  // subject takes up what others have stored in the file since. True when that lacks something which must be there.
  void OnJoiningDesktop(std::function<bool(TORVConfigFile& others)> join) {
    joiningDesktop_.push_back(std::move(join));
  }
  // The desktop is about to be written: each subject puts its state there.
  void OnSavingDesktop(std::function<void()> save) { savingDesktop_.push_back(std::move(save)); }
  // Here when no project is open, else in another instance.
  void OpenProject(const std::string& path);

  // The walk over all nodes: what lies in the nodes below comes before a node's own files. With `lastFirst` nodes and
  // files come from the last to the first. Stops when the function returns true, and gives that file's element.
  struct File {
    TORVConfigElement& element;
    bool shown;  // the project's tree is open there
  };
  TORVConfigElement* ForEachFile(const std::function<bool(const File& file)>& visit, bool lastFirst = false);
  std::string FullName(const TORVConfigElement& file);
  // The full names of all files.
  struct FileEntry {
    std::string path;
    bool shown;
  };
  std::vector<FileEntry> Files();

  // The project's variables for the tools and commands that are started; without the user's trust only those of
  // scripts.
  ToolVariables AdditionalEnvironmentVariables;
  // Those that stand in its options.
  ToolVariables StoredVariables() const;
  // For what the project itself wants: its commands and its source path.
  ToolVariables OwnVariables() const;
  ProjectTrust trust{*this};
  // Null while there is none on the screen.
  ProjectTree* tree = nullptr;
  ProjectRunner* runner = nullptr;
  // What is being done while a project opens.
  std::function<void(const std::string& text)> OnProgress;
  // The project has got another name, or none.
  Listeners<> OnName;

  // Each subject takes up the project's options in a function of its own, in the order of adding; then the scripts and
  // plug-ins are told.
  void OnApplyOptions(std::function<void()> apply) { appliers_.push_back(std::move(apply)); }
  std::function<void()> OnOptionsApplied;
  // How often the options have been applied, for those who look whether they have changed.
  int OptionsUpdateCount() const { return optionsUpdateCount_; }

  // Whoever adds or removes a file says so: they are looked up in an index.
  void FileAdded(TORVConfigElement& file);
  void FileGoes(const TORVConfigElement& file);
  // After other changes of files and nodes, and of what is kept for them. Macros of the project follow them.
  void FilesChanged() {
    index_.clear();
    OnFilesChanged();
  }
  Listeners<> OnFilesChanged;

  // What documents ask of it.
  TORVConfigElement* FindProjectFile(const std::string& fileName) override;
  TORVConfigElement& Options() override;
  void ApplyProjectOptions() override;
  std::string Folder() override;

 private:
  std::string DesktopFileName() const;
  // True when it came from an older version. What is to be told of a damaged one goes into the text.
  bool LoadDesktop(std::string* damage = nullptr);
  bool MayOverwrite();
  bool MayWriteDesktop() const;
  void JoinDesktop();
  bool WriteDesktop(bool tell = true);  // false when nothing was written
  void TellPlugins(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) {
    if (OnPluginEvent) OnPluginEvent(event, desktop, project);
  }
  bool BackUp(const std::string& name);
  bool ClosePresent(const std::string& next);
  bool TakeUpChanges();
  void GoOnWithChanges();
  void Announce();

  StatusLine& status_;
  TAppTabControl& tabs_;
  TORVConfigFile config_;
  TORVConfigFile desktop_;
  std::string fileName_;
  std::vector<std::function<void()>> appliers_;
  int optionsUpdateCount_ = 0;
  std::vector<std::function<bool()>> closing_;
  std::vector<std::function<void()>> loaded_;
  std::vector<std::function<void()>> ready_;
  std::vector<std::function<bool(TORVConfigFile& others)>> joiningDesktop_;
  std::vector<std::function<void()>> savingDesktop_;
  std::unordered_map<std::string, TORVConfigElement*> index_;  // by the full name; empty until a file is looked up
  bool inTwoNodes_ = false;                                    // a file of the index
  std::string backedUp_;          // the file of which there is a copy as it was before this program changed it
  std::int64_t fileTime_ = 0;     // of the file as it was read or written
  std::int64_t desktopTime_ = 0;  // of the desktop's file, likewise
  bool changing_ = false;         // its texts open or close one by one, and the desktop's file has all of them
};

}  // namespace vexlor
