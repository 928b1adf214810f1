#pragma once

#include <QWidget>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace vexlor {

class TEditorProps;
class TORVConfigElement;
class TORVConfigFile;

// The parts of the project's options that a scheme can hold without the others.
enum OptionSections : unsigned {
  osDescription = 1,
  osKeywords = 2,
  osEnvironments = 4,
  osTagJumps = 8,
  osExecFormats = 16,
  osEditor = 32,
  osSourcePath = 64,
  osCharCodes = 128,
  osControlCodes = 256,
  osAll = 511
};

// What the pages need of the program.
struct ProjectOptionsHost {
  TEditorProps& editorProps;
  TORVConfigFile& environment;
  std::string& currentFormat;              // the recipe that runs now; a new name of it gets in here
  std::function<std::string()> clockText;  // date and time as the main window shows them
};

// One page of the project's options.
class ProjectOptionsPage : public QWidget {
 public:
  // Of a scheme only what it holds takes the place of what is shown.
  virtual void Load(TORVConfigElement& options, bool isScheme) = 0;
  virtual void Save(TORVConfigElement& options, unsigned sections) = 0;
  // Those of its sections that hold something of the project's own.
  virtual unsigned UsedSections() { return 0; }
  // The name of what is shown now, where the page shows one thing of several.
  virtual QString SubItem() const { return {}; }
  std::function<void()> OnSubItemChanged;
};

std::unique_ptr<ProjectOptionsPage> MakeDescriptionPage(const ProjectOptionsHost& host);
std::unique_ptr<ProjectOptionsPage> MakeKeywordPage(const ProjectOptionsHost& host);
std::unique_ptr<ProjectOptionsPage> MakeEnvironmentPage();
std::unique_ptr<ProjectOptionsPage> MakeTagJumpPage();
std::unique_ptr<ProjectOptionsPage> MakeExecutePage(const ProjectOptionsHost& host);
std::unique_ptr<ProjectOptionsPage> MakeEditorPage(const ProjectOptionsHost& host);
std::unique_ptr<ProjectOptionsPage> MakeConditionPage();

}  // namespace vexlor
