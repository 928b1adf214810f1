#pragma once

#include <map>
#include <string>
#include <vector>

#include "workbench/workbench.h"

namespace vexlor {

class TBriskFileDialog;
class TMDIChildWrapper;

// Files and folders become documents: by name, by a part of it, from a dialog or dropped on the window.
class FileOpener {
 public:
  explicit FileOpener(Workbench& workbench);

  // The text that has this name without being a file, else the open file, as seen from the current folder.
  TMDIChildWrapper* FindOpenFile(const std::string& path, bool skipScratch = false) const;
  // `windowFirst` makes the window before the text is read. Null when it can't be read: the user is told, or with
  // `errors` the caller, who shows them together.
  TMDIChildWrapper* TabOpenFile(const std::string& path, bool activate, bool windowFirst = false,
                                std::vector<std::string>* errors = nullptr);
  static void ShowErrors(const std::vector<std::string>& errors);
  // Index -1 stands for the place that the settings give to new tabs.
  TMDIChildWrapper* TabNewFile(const std::string& name, int index, const std::string& text, bool activate);
  // Opens files; insertIndex moves on behind them. Returns how many were reached.
  int OpenFileList(const std::vector<std::string>& names, int& insertIndex);
  // The same for files that are there, whatever they hold.
  int OpenFiles(const std::vector<std::string>& names, int& insertIndex) {
    return OpenFiles(names, !newTabAtEnd_, insertIndex);
  }
  bool MenuFileNew();
  bool MenuFileOpen();

  // Looks for the file among those of the project, then in the folders of its source path.
  TMDIChildWrapper* OpenFileOnSourcePath(const std::string& relativeName, bool activate);
  // The project's file whose path ends so, the nearest to the current document.
  TMDIChildWrapper* OpenProjectFile(const std::string& pathEnd);
  bool MenuFileFindOpen();
  TMDIChildWrapper* FindProjectFileByName(const std::string& name);
  // The header of the current source file, or the source of the current header.
  TMDIChildWrapper* FindSourceHeaderCounterpart();

  // Another window on the text of this document, in a tab of its own.
  void OpenInNewWindow(TMDIChildWrapper& document, int index);
  // Offers the known kinds of files, and chooses that of the file that the dialog names.
  void SetFileTypeFilters(TBriskFileDialog& dialog) const;
  std::string FileTypeFilter() const;

 private:
  TMDIChildWrapper& OpenDocument(const std::string& fileName, bool windowFirst);
  int OpenFiles(const std::vector<std::string>& names, bool atInsertIndex, int& insertIndex);
  TMDIChildWrapper* OpenIfThere(const std::string& path, bool activate);
  // What the user means by a text. The files that he can choose from stand under their short names, which `names` has
  // in the order of the list.
  TMDIChildWrapper* OpenByText(const std::string& text, const std::vector<std::string>& names,
                               const std::map<std::string, std::string>& files);

  Workbench& workbench_;
  TAppTabControl& tabs_;
  bool newTabAtEnd_ = false;
};

}  // namespace vexlor
