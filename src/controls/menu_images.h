#pragma once

#include <QIcon>
#include <deque>
#include <map>
#include <string>
#include <vector>

namespace vexlor {

// The pictures that menus, the tool bar and the lists share, by number. The program's own are drawn in the colours
// of the desktop, sharp at every size.
class MenuImages {
 public:
  static MenuImages& Get();

  // The number of one of the program's own pictures ("save"); -1 for an unknown name.
  int Index(const std::string& name);
  QIcon Icon(int index) const;  // null for -1

  // The icon of a file becomes a picture. Numbers that are free again are used first, in the order of their freeing.
  int LoadMenuIcon(const std::string& path);
  void FreeMenuIcon(int index);

 private:
  std::vector<QIcon> icons_;
  std::map<std::string, int> named_;
  std::deque<int> free_;
};

// One of the program's own pictures, for widgets that have no number for it.
QIcon ProgramIcon(const QString& name);

}  // namespace vexlor
