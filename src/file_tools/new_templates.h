#pragma once

#include <functional>
#include <string>
#include <vector>

class QWidget;

namespace vexlor {

// What scripts offer when a new file is made: each entry runs its script.
struct NewTemplate {
  std::string category, name, description, author;
  std::string iconFile;
  const void* owner;  // the script, whose templates go with it
  std::function<void()> run;
};

struct NewTemplates {
  std::vector<NewTemplate> all;
  int nextUnit = 1;  // for the names of files that have none yet
  std::string NextPrefix() const { return "Unit" + std::to_string(nextUnit); }
  void Add(NewTemplate added) { all.push_back(std::move(added)); }
  void RemoveOf(const void* owner) {
    std::erase_if(all, [=](const NewTemplate& each) { return each.owner == owner; });
  }
};

// A new file's name, as the user gives it.
struct NewUnit {
  std::string prefix = {};  // the name without its extension
  // Without a dot; only asked for when it isn't known.
  bool asksExtension = false;
  std::string extension = "txt";
  bool asksNamespace = false;
  std::string nameSpace = {};  // empty when the user wants none
  bool scratch = false;
};
// False when the user cancels; the unit is as he has left it all the same.
bool AskNewUnit(QWidget* owner, const std::string& title, NewUnit& unit);

}  // namespace vexlor
