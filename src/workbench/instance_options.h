/*
 * Declares how several running instances get along, four switches that are off by default and one
 * placement word; the values come either from the environment file's Association section or
 * straight from a section element.
 */
#pragma once

#include "foundation/settings_section.h"

namespace vexlor {

// Several instances beside one another.
struct InstanceOptions : SettingsSection {
  explicit InstanceOptions(TORVConfigFile& environment) : SettingsSection(environment, "Association") {}
  explicit InstanceOptions(TORVConfigElement& section) : SettingsSection(section, "") {}

  Setting<bool> PreventDoubleStandup{this, "PreventDoubleStandup", false};
  Setting<bool> NewProjectPreventDoubleCreate{this, "NewProjectPreventDoubleCreate", false};
  Setting<bool> ParentProjectForceOpen{this, "ParentProjectForceOpen", false};
  Setting<std::string> DocumentPlacement{this, "DocumentPlacement", "NewProject"};
  Setting<bool> VXSwitcherAutoStandup{this, "VXSwitcherAutoStandup", false};
};

}  // namespace vexlor
