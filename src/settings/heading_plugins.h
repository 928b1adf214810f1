#pragma once

#include <functional>
#include <string>
#include <vector>

class QWidget;

namespace vexlor {

class TORVConfigElement;

// A plug-in that finds headings, as the page for kinds of files offers it. Its settings are those for one kind.
struct HeadingPlugin {
  std::string name;  // by which the settings know it
  std::string caption;
  // Any of these may be empty. The first puts its controls into the panel, the second writes what the user has set
  // there and takes them out again.
  std::function<void(QWidget&panel, TORVConfigElement&settings)> enter, leave;
  std::function<void(QWidget& owner, TORVConfigElement& settings)> showDialog = {};
};

// Those that are there now. Whoever loads plug-ins sets it.
inline std::function<std::vector<HeadingPlugin>()> InstalledHeadingPlugins;

}  // namespace vexlor
