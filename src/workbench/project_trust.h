#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "documents/project_file.h"

namespace vexlor {

class Project;

// A project may come from anywhere, and opening it must not run what is in it: its macros, those of its diagram, files
// for other programs, and the variables that it would give to the user's own tools. The user is asked once, and again
// when others have changed any of that.
class ProjectTrust {
 public:
  explicit ProjectTrust(Project& project) : project_(project) {}

  // The project's files that are macros.
  std::vector<std::string> MacroFiles() const { return FilesThat(ProjectFile::MacroControl); }
  // There is something that the user may have to allow.
  bool Concerns() const { return !Contents().empty(); }
  bool Given() const { return given_; }
  // Asks the user unless he has answered before; with `again` also when that was a no. False as long as nobody is there
  // to answer.
  bool Ask(bool again);

  // Another project is open.
  void ProjectLoaded();
  // The user has saved it here himself, so it is allowed.
  void FileSaved(const std::string& file);
  void ProjectSaved();

 private:
  using Digests = std::map<std::string, std::string>;  // by the file's name
  Digests Contents() const;
  std::vector<std::string> FilesThat(const std::function<bool(const TORVConfigElement& file)>& are) const;
  void Keep(bool answer, const Digests& digests) const;

  Project& project_;
  bool given_ = true;
  bool refused_ = false;
  Digests known_;  // what is allowed
};

}  // namespace vexlor
