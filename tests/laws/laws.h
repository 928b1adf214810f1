#pragma once

#include <array>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "user.h"

namespace vexlor {

class TMDIChildList;
class TMDIChildWrapper;

// For messages.
std::string Quoted(const std::string& text);

struct BrokenLaw : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// What must hold whatever the user does. All of these throw BrokenLaw.
class Laws {
 public:
  explicit Laws(User& user) : user_(user) {}
  // After each step.
  void Check(const QString& step);
  // When all is done. This goes on working with the program.
  void CheckEnd();

 private:
  // A text as it was after the last step.
  struct Text {
    std::optional<std::string> first;      // after undoing everything, none when it was read anew
    std::optional<std::string> firstEnds;  // how its lines ended then; none when they were converted
    std::string shown;
    std::string whole;  // differs while a selection floats
    std::array<int, 10> bookmarks;
    double time;
    bool floating;
  };
  std::vector<TMDIChildList*> Groups() const;
  static Text Now(TMDIChildList& group);
  void CheckPanes(TMDIChildList& group, const std::string& text);
  void CheckLines(TMDIChildList& group, const Text& before, const Text& now, const QString& step);
  void CheckFile(TMDIChildList& group, const std::string& text);
  void CheckUndo(TMDIChildList& group);
  void CheckClipboard();
  void CheckRows();
  void CheckColours();
  void CheckMarks(TMDIChildWrapper& document);
  void CheckProject();
  void CheckMacro();

  User& user_;
  std::map<TMDIChildList*, Text> texts_;
  TMDIChildList* active_ = nullptr;
  // The keyboard is neither in a text's window nor in the search bar, whose keys reach the text.
  bool elsewhere_ = false;
};

}  // namespace vexlor
