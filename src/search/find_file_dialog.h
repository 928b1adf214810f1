#pragma once

#include "search/search_dialog.h"

namespace vexlor {

// Where files are searched, in the order in which the dialogs offer it.
enum class FileSearchTarget { Project, ExpandedNodes, OpenFiles, Folder, ActiveFile, SearchPath };

// What the two dialogs for many files have in common: where to search.
class FileSearchDialog : public SearchDialog {
 public:
  FileSearchTarget GetTarget() const { return static_cast<FileSearchTarget>(target_->ItemIndex()); }
  void SetTarget(FileSearchTarget target) { target_->SetItemIndex(static_cast<int>(target)); }
  // A folder, or a folder and masks: "/src/*.c;*.h".
  std::string FileMask() const;
  bool SubDirectories() const;
  // Set before it is shown. Without files in a project the open ones take their place, until there are some again.
  bool ProjectHasFiles = true;
  // Proposed until a folder has been searched.
  std::string FirstFolder;

 protected:
  explicit FileSearchDialog(const QString& caption);

  void AddTargets(QGridLayout& groups, QGroupBox* options, const QStringList& targets);
  void ShowFiles(const CTransitSearchFileMask& files, int target);
  void ReadFiles(CTransitSearchFileMask& files, int& target) const;
  // The user has chosen another target, or it was set.
  std::function<void()> OnTarget;

 private:
  bool IsReplaced(int target) const;
  void UpdateTarget();
  void Browse();
  void EditMasks();
  void SetFolderAndMasks(const std::string& folder, const std::string& masks);

  RadioGroup* target_ = nullptr;
  QGroupBox* folderGroup_ = nullptr;
  TAutoCompleteComboBox* fileMask_ = nullptr;
  QCheckBox* subDirectories_ = nullptr;
};

// Asks what to find in files.
class TFindFileDlg : public FileSearchDialog {
 public:
  TFindFileDlg();

  // True when the user has confirmed a text.
  bool Execute(const std::string& searchText);
  SearchOptions GetOptions() const;
};

// Asks what to replace in files.
class TReplaceFileDlg : public FileSearchDialog {
 public:
  TReplaceFileDlg();

  bool Execute(const std::string& searchText, const std::string& replaceText);
  std::string ReplaceText() const;
  SearchOptions GetOptions() const;
  // Changed files are opened as edited documents before anything is written.
  bool OpenReplacedFiles() const;
  bool Simulation() const;

 private:
  TAutoCompleteComboBox* replaceText_;
  QCheckBox* openReplacedFiles_;
  QCheckBox* simulation_;
};

}  // namespace vexlor
