#pragma once

#include <functional>
#include <string>
#include <vector>

#include "documents/host.h"
#include "foundation/listeners.h"
#include "foundation/settings_store.h"
#include "foundation/tool_macros.h"
#include "workbench/desktop_file.h"
#include "workbench/project_files.h"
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

// The open project: its files, its options and its folder. An instance has one open or none. Here it is opened, saved
// and closed. Beside it stand:
//   stored_project.h   how its tree is written in its file
//   desktop_file.h     the file beside that one, for what belongs to the user's screen
//   unsaved_changes.h  what is left when the program had to end without asking
//   project_files.h    the files in its tree
//   project_trust.h    what of it may run
class Project : public DocumentProject {
 public:
  Project(StatusLine& status, TAppTabControl& tabs);

  TORVConfigFile& Config() { return config_; }
  const TORVConfigFile& Config() const { return config_; }
  // Empty without a project.
  const std::string& FileName() const { return fileName_; }
  // The name that the user is asked for begins there: for a new project in the folder that all its files share, or
  // beside the file in front.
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
  // It has unsaved changes here, and another program has changed its file since, such as a version control.
  bool HasOutsideChange() const { return config_.Modified() && IsFileChanged(); }
  // For when the program may end before the user can answer a question: writes down what isn't saved. Whoever opens the
  // project next goes on with it.
  void LeaveChanges();
  // Here when no project is open, else in another instance: in the one that has it, or a new one. The present one is
  // read again when its file was changed outside.
  void OpenProject(const std::string& path);

  // Asked before the present project goes; false keeps it.
  void OnClosing(std::function<bool()> mayClose) { closing_.push_back(std::move(mayClose)); }
  // For plug-ins: what happens to the two files. Null stands for the one that it doesn't concern.
  std::function<void(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project)> OnPluginEvent;
  // Gives an empty project what the user wants every new one to begin with.
  std::function<void()> OnEmpty;
  // Another project, or an empty one, has taken its place.
  void OnLoaded(std::function<void()> loaded) { loaded_.push_back(std::move(loaded)); }
  // Called after those: its options are in force now, and its files can be opened.
  void OnReady(std::function<void()> ready) { ready_.push_back(std::move(ready)); }

  ProjectFiles files{*this};

  DesktopFile desktopFile;
  TORVConfigFile& Desktop() { return desktopFile.Tree(); }
  // Saves it without a question; the status line tells a failure.
  void SaveDesktop();
  // The same by the clock: neither the user nor scripts and plug-ins are told.
  void SaveDesktopQuietly();
  // The same before all documents close. Scratch texts are lost then if that file can't keep them: the user is asked,
  // and false means that he wants to stay.
  bool SaveDesktopToClose();
  bool KeepsDesktop = true;  // whether the user wants any part of it saved
  bool KeepsTabs = true;     // and the tabs among them, with the scratch texts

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

  // What documents ask of it.
  TORVConfigElement* FindProjectFile(const std::string& fileName) override;
  TORVConfigElement& Options() override;
  void ApplyProjectOptions() override;
  std::string Folder() override;

 private:
  std::string DesktopFileName() const;
  bool IsFileChanged() const;  // since it was read or written here
  bool MayOverwrite();
  void Reopen();
  bool MayWriteDesktop() const;
  bool WriteDesktop(bool tell = true);  // false when nothing was written
  void TellPlugins(PluginEvent event, TORVConfigFile* desktop, TORVConfigFile* project) {
    if (OnPluginEvent) OnPluginEvent(event, desktop, project);
  }
  bool BackUp(const std::string& name);
  bool ClosePresent(const std::string& next);
  void GoOnWithChanges();
  void Announce();

  StatusLine& status_;
  TAppTabControl& tabs_;
  TORVConfigFile config_;
  std::string fileName_;
  std::vector<std::function<void()>> appliers_;
  int optionsUpdateCount_ = 0;
  std::vector<std::function<bool()>> closing_;
  std::vector<std::function<void()>> loaded_;
  std::vector<std::function<void()>> ready_;
  std::string backedUp_;       // the file of which there is a copy as it was before this program changed it
  std::int64_t fileTime_ = 0;  // of the file as it was read or written
  // Its documents are being opened or closed one by one. Nothing is stored meanwhile: some of them would be missing.
  bool changing_ = false;
};

}  // namespace vexlor
