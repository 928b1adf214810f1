#include "workbench/settings.h"

#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/paths.h"

namespace vexlor {

namespace {

constexpr char EnvironmentKey[] = "\\SOFTWARE\\Orvana\\Vexlor";

}  // namespace

Settings::Settings() {
  environment_.PatchDisabled = true;
  later_.setSingleShot(true);
  connect(&later_, &QTimer::timeout, this, [this] { Guard([this] { ApplyEnvironment(); }); });
  LoadEnvironment();
}

void Settings::LoadEnvironment() {
  try {
    environment_.LoadFromRegistry(EnvironmentKey);
  } catch (const ERegistryException&) {  // this user's first start
    std::string defaults = GetProgramPath() + "Default.qzs";
    if (FileExists(defaults)) environment_.LoadFromFile(defaults);
  } catch (const Exception& error) {
    loadError_ = error.Message();
  }
  environment_.SetModified(false);
}

bool Settings::SaveEnvironment() {
  if (!environment_.Modified()) return true;
  return Guard([this] {
    environment_.SaveToRegistry(EnvironmentKey);
    environment_.SetModified(false);
  });
}

const TORVConfigElement& Settings::Section(std::string_view path) {
  static const TORVConfigFile none;
  const TORVConfigElement* section = environment_.GetElement(path);
  return section ? *section : *none.Top();
}

void Settings::ApplyEnvironment() {
  for (const auto& apply : appliers_) apply();
}

}  // namespace vexlor
