#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "foundation/listeners.h"
#include "foundation/settings_store.h"

namespace vexlor {

class Project;

// The files that stand in the nodes of the project's tree.
class ProjectFiles {
 public:
  explicit ProjectFiles(Project& project) : project_(project) {}

  // Goes through all nodes: what lies in the nodes below comes before a node's own files. With `lastFirst` nodes and
  // files come from the last to the first. Stops when the function returns true, and gives that file's element.
  struct File {
    TORVConfigElement& element;
    bool shown;  // the project's tree is open there
  };
  TORVConfigElement* ForEach(const std::function<bool(const File& file)>& visit, bool lastFirst = false);
  std::string FullName(const TORVConfigElement& file);
  // All of them by their full names.
  struct Entry {
    std::string path;
    bool shown;
  };
  std::vector<Entry> All();
  // By its full name; null when the project doesn't have it.
  TORVConfigElement* Find(const std::string& fileName);

  // Whoever adds or removes a file says so: they are looked up in an index.
  void Added(TORVConfigElement& file);
  void Goes(const TORVConfigElement& file);
  // After other changes of files and nodes, and of what is kept for them. Macros of the project follow them.
  void Changed() {
    index_.clear();
    OnChanged();
  }
  Listeners<> OnChanged;

 private:
  Project& project_;
  std::unordered_map<std::string, TORVConfigElement*> index_;  // by the full name; empty until a file is looked up
  bool inTwoNodes_ = false;                                    // one of them
};

}  // namespace vexlor
