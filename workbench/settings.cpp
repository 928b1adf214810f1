/*
 * Holds the environment settings as one tree, read from the user's registry or, on a first start,
 * from a Default.qzs. Every change reaches the program through ApplyEnvironment, which runs the
 * registered functions in order. ReloadEnvironment reads the registry at once, but the timer swaps
 * the new tree in later.
 */
#include "workbench/settings.h"

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char EnvironmentKey[] = "\\SOFTWARE\\Orvana\\Vexlor";

void Save(TORVConfigFile& settings) {
  settings.SaveToRegistry(EnvironmentKey);
  settings.SetModified(false);
}

}  // namespace

Settings::Settings(Upgrade upgrade) : upgrade_(upgrade) {
  environment_.PatchDisabled = true;
  later_.setSingleShot(true);
  later_.setInterval(500);
  // Each ReloadEnvironment starts the 500 ms again, so a quick series ends in one pass with the
  // tree read last.
  connect(&later_, &QTimer::timeout, this, [this] {
    // A dialog that edits the settings holds parts of the old ones.
    if (QApplication::activeModalWidget()) return later_.start();
    Guard([this] {
      Take(*std::exchange(reloaded_, nullptr));
      ApplyEnvironment();
    });
  });
  try {
    Load(environment_);
  } catch (const ERegistryException&) {  // this user's first start
    // The program's folder goes first, and the first Default.qzs found ends the search.
    for (const std::string& folder : {GetProgramPath(), UserDataPath()}) {
      const std::string defaults = folder + "Default.qzs";
      if (!FileExists(defaults)) continue;
      environment_.LoadFromFile(defaults);
      if (upgrade_) upgrade_(environment_);
      Save(environment_);
      break;
    }
    if (upgrade_) upgrade_(environment_);  // new settings are of this version, too
  } catch (const EStreamError& error) {
    startNotice_ = FromUnicode(u"環境設定を読み込めないため、初期設定で起動しました。\n") + error.Message();
  }
  environment_.SetModified(false);
}

// From the registry, brought to the present layout there, too.
void Settings::Load(TORVConfigFile& settings) {
  settings.PatchDisabled = true;
  settings.LoadFromRegistry(EnvironmentKey);
  settings.SetModified(false);
  // Only a true result from upgrade_ writes the registry again and leaves a notice.
  if (!upgrade_ || !upgrade_(settings)) return;
  Save(settings);
  startNotice_ = FromUnicode(u"環境設定レジストリ『") + EnvironmentKey + FromUnicode(u"』は、") +
                 settings.Top()->ReadString("Version", "") + FromUnicode(u" にバージョンアップされました。");
}

void Settings::ReloadEnvironment() {
  auto settings = std::make_unique<TORVConfigFile>();
  Load(*settings);
  reloaded_ = std::move(settings);
  later_.start();
}

void Settings::Take(TORVConfigFile& settings) {
  environment_.Top()->Assign(*settings.Top(), false);
  environment_.SetModified(settings.Modified());
}

void Settings::ReplaceEnvironment(TORVConfigFile& settings) {
  const TORVConfigElement& top = *settings.Top();
  if (top.GetChildCount() == 0 && top.GetValueCount() == 0)
    throw Exception(FromUnicode(u"設定ファイルに環境設定がありません。"));
  if (upgrade_) upgrade_(settings);
  Take(settings);
  // Take copies the flag of the given tree, and SaveEnvironment would write nothing if that were
  // false.
  environment_.SetModified(true);
  SaveEnvironment();
  ApplyEnvironment();
}

bool Settings::SaveEnvironment() {
  return !environment_.Modified() || Guard([this] { Save(environment_); });
}

void Settings::ApplyAndShare() {
  ApplyEnvironment();
  // Sent only after a successful saving, since ReloadEnvironment reads the registry and would find
  // the old values there.
  if (environment_.Modified() && SaveEnvironment()) BroadcastAppOrder(OrderLoadEnvironment, 0);
}

// The result points into environment_, so don't keep it beyond a Take, which assigns the tree
// anew.
const TORVConfigElement& Settings::Section(std::string_view path) {
  static const TORVConfigFile none;
  const TORVConfigElement* section = environment_.GetElement(path);
  return section ? *section : *none.Top();
}

void Settings::ApplyEnvironment() {
  ++updateCount_;
  for (const auto& apply : appliers_) Guard(apply);
}

}  // namespace vexlor
