#pragma once

#include <string>
#include <string_view>

namespace vexlor {

class TORVConfigElement;

// A named recipe of the project: commands, or a script, and the words by which its errors are found in the output.
// Stored as a child of the project's "Options/ExecuteFormats".
struct TExecFormat {
  enum Kinds { Command, Macro, Unknown };

  // An empty one; every missing value of an element has its default.
  explicit TExecFormat(std::string name) : Name(std::move(name)) {}
  explicit TExecFormat(const TORVConfigElement& element);
  void SaveTo(TORVConfigElement& element) const;

  Kinds Kind = Command;
  std::string Name;
  std::string Commands;
  std::string Macros;
  bool ViaBatch = false;
  bool ViaX64 = false;
  std::string ViaBatchOption;
  std::string ViaBatchParameter;
  std::string AutoTagJumpWord;
};

// Lines of the commands that every new project has. They fit folders without the project's own makefile, and without a
// program of its name, too, also when the user has written more around them.
inline constexpr std::string_view MakeProjectLine = "make -f \"./%PROJECT_PREFIX%.mak\"";
inline constexpr std::string_view RunProgramLine = "/Dw \"%PROJECT_SHORTPATH%%PROJECT_SHORTPREFIX%\"";

// The recipe that a project has when it has no other. The second writes no more of it than differs from the defaults.
TExecFormat DefaultExecFormat();
void AddDefaultExecFormat(TORVConfigElement& formats);

}  // namespace vexlor
