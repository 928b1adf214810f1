/*
 * Finds the element of one settings group when made, and creates a missing one only at the first
 * write.
 */
#include "foundation/settings_section.h"

namespace vexlor {

SettingsSection::SettingsSection(TORVConfigElement& root, std::string_view path)
    : root_(root), path_(path), element_(path.empty() ? &root : root.GetElement(path)) {}

TORVConfigElement& SettingsSection::ElementToWrite() {
  if (!element_) element_ = root_.GetElement(path_, true);
  return *element_;
}

}  // namespace vexlor
