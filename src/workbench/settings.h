#pragma once

#include <QObject>
#include <QTimer>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/settings_store.h"

namespace vexlor {

// The environment settings: one tree, kept in the user's registry, and the pass that gives it to the running program.
class Settings : public QObject {
 public:
  // Brings loaded settings to the present layout and tells whether it had to; raises when it can't.
  using Upgrade = bool (*)(TORVConfigFile& settings);
  // Raises when the stored settings come from a newer version: they stay as they are, and the program must not start.
  explicit Settings(Upgrade upgrade = nullptr);

  TORVConfigFile& Environment() { return environment_; }
  // A section of the tree to read from; an empty one when the settings lack it, since reading adds nothing: a run that
  // changes no setting leaves none to write.
  const TORVConfigElement& Section(std::string_view path);

  // What a new user begins with; nothing where the program brings no settings.
  static void ReadDefaults(TORVConfigFile& defaults);

  // What the user is to know: that the stored settings were upgraded, or can't be read. Told once.
  struct Notice {
    std::string caption, text;
  };
  Notice TakeNotice() { return std::exchange(notice_, {}); }
  void ShowNotice();

  // Another instance has written them: they are loaded and applied a moment later, since it may be writing still.
  void ReloadEnvironment();
  // Called before others take the place of the settings: threads that use parts of them must have ended then.
  void OnReplace(std::function<void()> release) { releases_.push_back(std::move(release)); }
  // Takes the place of all settings, of which nothing stays, and applies them. Raises when they can't be used.
  void ReplaceEnvironment(TORVConfigFile& settings);
  // Dialogs and menus hold parts of the settings. Runs this when none is open: now, or later.
  void WhenUnused(std::function<void()> work);
  // Writes them when they have changed; false when that fails, and the user knows.
  bool SaveEnvironment();
  // After the user has changed something: applies it, writes it and tells the other instances. False when it can't be
  // written, and the user knows.
  bool ApplyAndShare();
  // For a dialog that was open for a while: `store` puts what the user has touched into the settings as they are stored
  // now, since other windows may have changed others. When it raises, everything stays as it was.
  bool Change(const std::function<void(TORVConfigFile& settings)>& store);
  // For a dialog that edits a whole section, in a copy of it. False when `edit` says that nothing is to be stored.
  bool EditSection(const std::string& path, const std::function<bool(TORVConfigElement& section)>& edit);

  // Each subject gives the program its part of the settings in a function of its own, called by every pass, in the
  // order of adding. One that fails doesn't keep the others from theirs.
  void OnApply(std::function<void()> apply) { appliers_.push_back(std::move(apply)); }
  void ApplyEnvironment();
  // What the pass is at, for the user who waits for the start.
  void ShowProgress(const QString& text) const {
    if (OnProgress) OnProgress(text);
  }
  std::function<void(const QString& text)> OnProgress;
  // How many passes there were: plug-ins and scripts notice by it that something may have changed.
  int UpdateCount() const { return updateCount_; }

 private:
  void Load(TORVConfigFile& settings);
  void LoadDefaults();
  bool Prepare(TORVConfigFile& settings) const;
  void Take(TORVConfigFile& settings);

  Upgrade upgrade_;
  TORVConfigFile environment_;
  Notice notice_;
  std::vector<std::function<void()>> appliers_, releases_;
  int updateCount_ = 0;
  bool reloadDue_ = false;
  std::vector<std::function<void()>> waiting_;
  QTimer later_;
};

}  // namespace vexlor
