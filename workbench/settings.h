#pragma once

#include <QObject>
#include <QTimer>
#include <functional>
#include <string_view>
#include <vector>

#include "foundation/settings_store.h"

namespace vexlor {

// The environment settings: one tree, kept in the user's registry, and the pass that gives it to the running program.
class Settings : public QObject {
 public:
  Settings();

  TORVConfigFile& Environment() { return environment_; }
  // A section of the tree to read from; an empty one when the settings lack it, since reading adds nothing: a run that
  // changes no setting leaves none to write.
  const TORVConfigElement& Section(std::string_view path);

  void LoadEnvironment();
  // Why they could not be read, and the built-in ones hold; told once.
  std::string TakeLoadError() { return std::exchange(loadError_, {}); }
  // Writes them when they have changed; false when that fails, and the user knows.
  bool SaveEnvironment();

  // Each subject gives the program its part of the settings in a function of its own, called by every pass, in the
  // order of adding.
  void OnApply(std::function<void()> apply) { appliers_.push_back(std::move(apply)); }
  void ApplyEnvironment();
  // A moment later: other instances may be writing still.
  void ApplyEnvironmentLater() { later_.start(500); }

 private:
  TORVConfigFile environment_;
  std::string loadError_;
  std::vector<std::function<void()>> appliers_;
  QTimer later_;
};

}  // namespace vexlor
