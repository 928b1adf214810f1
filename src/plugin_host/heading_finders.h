#pragma once

#include "picking/heading_plugins.h"
#include "plugin_host/plugins.h"
#include "settings/heading_plugins.h"

namespace vexlor {

struct DocumentHost;

// Lets a plug-in of the kind pfWordHeader look for the headings of a document, when the settings of its kind of files
// name one.
class HeadingFinders : public HeadingPlugins {
 public:
  HeadingFinders(DocumentHost& host, const Plugins& plugins) : host_(host), plugins_(plugins) {}
  std::unique_ptr<HeadingRun> Begin(TMDIChildWrapper& document) override;

 private:
  DocumentHost& host_;
  const Plugins& plugins_;
};

// Those that can be chosen for a kind of files, with their settings.
std::vector<HeadingPlugin> HeadingPluginsOf(const Plugins& plugins);

}  // namespace vexlor
