#pragma once

#include <functional>
#include <vector>

namespace vexlor {

struct DocumentHost;
struct EditorOptions;

// An editor setting that a project may have of its own, and a place where the program keeps it for its editors.
struct EditorSettingPlace {
  std::function<int(const EditorOptions& options)> read;
  std::function<bool(const EditorOptions& options)> isStored;
  std::function<int()> get;
  std::function<void(int value)> set;
};
std::vector<EditorSettingPlace> EditorSettingPlaces(DocumentHost& host);

}  // namespace vexlor
