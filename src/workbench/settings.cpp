/*
 * Keeps one live settings tree, environment_, in step with the registry and the running program.
 * Other trees are filled and checked on the side; then Take runs the release functions and copies
 * the new tree over the live one, and ApplyEnvironment hands it out through the registered
 * functions. The modified mark decides whether SaveEnvironment writes, and other instances are
 * told only after a successful write, as they read the registry. Reloads and work that must wait
 * for dialogs share one timer, later_. The constructor loads straight into the live tree, since
 * nobody uses it yet.
 */
#include "workbench/settings.h"

#include "foundation/file_helpers.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/instance_channel.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char EnvironmentKey[] = "\\SOFTWARE\\Orvana\\Vexlor";

// The mark goes only after the write: when that raises, the settings still count as changed and a
// later SaveEnvironment tries again.
void Save(TORVConfigFile& settings) {
  settings.SaveToRegistry(EnvironmentKey);
  settings.SetModified(false);
}

Settings::Notice UpdateNotice(const TORVConfigFile& settings, bool upgraded) {
  const std::string which = FromUnicode(u"環境設定レジストリ『") + EnvironmentKey + FromUnicode(u"』は、");
  if (!upgraded)
    return {FromUnicode(u"環境設定レジストリ更新のお知らせ"), which + FromUnicode(u"正常に更新されました。")};
  return {FromUnicode(u"環境設定レジストリの自動更新のお知らせ"),
          which + settings.Top()->ReadString("Version", "") + FromUnicode(u" にバージョンアップされました。")};
}

// Files of settings may stand beside the program or in the user's folder.
std::vector<std::string> DefaultFiles() {
  std::vector<std::string> files;
  // The program's folder comes first and so is preferred. Both folders must end with their
  // separator, as the name is appended directly.
  for (const std::string& folder : {GetProgramPath(), UserDataPath()})
    if (FileExists(folder + "Default.qzs")) files.push_back(folder + "Default.qzs");
  return files;
}

}  // namespace

Settings::Settings(Upgrade upgrade) : upgrade_(upgrade) {
  environment_.PatchDisabled = true;
  later_.setSingleShot(true);
  later_.setInterval(500);
  connect(&later_, &QTimer::timeout, this, [this] {
    if (IsDialogOpen()) return later_.start();
    // The request is cleared before loading, so that one arriving meanwhile isn't lost.
    if (std::exchange(reloadDue_, false))
      Guard([this] {
        TORVConfigFile settings;
        Load(settings);
        Take(settings);
        ApplyEnvironment();
        ShowNotice();
      });
    // The list is emptied before it is run: if one piece of work opens a dialog, WhenUnused queues
    // the rest in waiting_ again.
    for (const auto& work : std::exchange(waiting_, {})) WhenUnused(work);
  });
  try {
    Registry::Check();
    Load(environment_);
  } catch (const ERegistryException&) {  // this user's first start
    LoadDefaults();
  } catch (const EStreamError& error) {
    if (upgrade_) upgrade_(environment_);
    notice_ = {"Vexlor", FromUnicode(u"環境設定を読み込めないため、初期設定で起動しました。\n") + error.Message()};
  }
  // Without this, initial settings used after a failed read would be written over the stored ones
  // by the next SaveEnvironment.
  environment_.SetModified(false);
}

// From the registry, brought to the present layout there, too.
void Settings::Load(TORVConfigFile& settings) {
  settings.PatchDisabled = true;
  settings.LoadFromRegistry(EnvironmentKey);
  settings.SetModified(false);
  if (!upgrade_ || !upgrade_(settings)) return;
  Save(settings);
  notice_ = UpdateNotice(settings, true);
}

void Settings::ReadDefaults(TORVConfigFile& defaults) {
  for (const std::string& name : DefaultFiles()) {
    try {
      return defaults.LoadFromFile(name);
    } catch (const Exception&) {  // the next one, as at the first start
      // Drops what a failed file may have left, so that two files don't mix.
      defaults.Top()->Clear();
    }
  }
}

void Settings::LoadDefaults() {
  for (const std::string& name : DefaultFiles()) {
    try {
      TORVConfigFile defaults;
      defaults.LoadFromFile(name);
      // An empty file raises here, before the live tree is touched, and the next file gets its
      // turn.
      const bool upgraded = Prepare(defaults);
      Take(defaults);
      Save(environment_);
      if (upgraded) notice_ = UpdateNotice(defaults, true);
      return;
    } catch (const Exception& error) {  // the program has settings of its own
      notice_ = {"Vexlor", name + "\n" + error.Message()};
    }
  }
  if (upgrade_) upgrade_(environment_);  // new settings are of this version, too
}

void Settings::ShowNotice() {
  const Notice notice = TakeNotice();
  if (!notice.text.empty())
    ShowMessageBox(notice.text, notice.caption, MB_OK | MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
}

void Settings::ReloadEnvironment() {
  // Starting a running timer begins its 500 ms anew, so a burst of requests ends in one reload.
  reloadDue_ = true;
  later_.start();
}

void Settings::WhenUnused(std::function<void()> work) {
  if (!IsDialogOpen()) {
    Guard(work);
    return;
  }
  waiting_.push_back(std::move(work));
  later_.start();
}

void Settings::Take(TORVConfigFile& settings) {
  for (const auto& release : releases_) Guard(release);
  environment_.Top()->Assign(*settings.Top(), false);
  // The mark comes along: a freshly loaded tree stays unmodified, an edited one still has to be
  // written.
  environment_.SetModified(settings.Modified());
}

// Those of a file: any other text reads as an empty tree, half a file as half the settings. True when they were
// upgraded.
bool Settings::Prepare(TORVConfigFile& settings) const {
  const TORVConfigElement& top = *settings.Top();
  if (top.GetChildCount() == 0 && top.GetValueCount() == 0)
    throw Exception(FromUnicode(u"設定ファイルに環境設定がありません。"));
  settings.CheckWhole();
  return upgrade_ && upgrade_(settings);
}

void Settings::ReplaceEnvironment(TORVConfigFile& settings) {
  const bool upgraded = Prepare(settings);
  Take(settings);
  // A file's tree isn't in the registry yet, whatever its own mark says.
  environment_.SetModified(true);
  if (SaveEnvironment()) notice_ = UpdateNotice(settings, upgraded);
  ApplyEnvironment();
}

bool Settings::SaveEnvironment() {
  return !environment_.Modified() || Guard([this] { Save(environment_); });
}

bool Settings::ApplyAndShare() {
  ApplyEnvironment();
  // Asked after the pass, so that anything the pass has changed in the tree is written too.
  if (!environment_.Modified()) return true;
  if (!SaveEnvironment()) return false;
  BroadcastAppOrder(OrderLoadEnvironment);
  return true;
}

bool Settings::Change(const std::function<void(TORVConfigFile& settings)>& store) {
  TORVConfigFile next;
  next.PatchDisabled = true;
  bool loaded = false;
  // Loading would lose unsaved changes of the live tree, so that tree is the base then. When a
  // reload is due, the stored settings win all the same.
  if (reloadDue_ || !environment_.Modified()) {
    try {
      Load(next);
      loaded = true;
    } catch (const ERegistryException&) {  // none are stored
    }
  }
  if (!loaded) {
    next.Top()->Assign(*environment_.Top(), false);
    next.SetModified(environment_.Modified());
  }
  store(next);
  // The base was already read afresh, so the timer needn't load again. This stays behind `store`:
  // when that raises, the reload is still due.
  reloadDue_ = false;
  Take(next);
  return ApplyAndShare();
}

bool Settings::EditSection(const std::string& path, const std::function<bool(TORVConfigElement& section)>& edit) {
  TORVConfigFile edited;
  edited.PatchDisabled = true;
  edited.Top()->Assign(Section(path), false);
  if (!edit(*edited.Top())) return false;
  Change([&](TORVConfigFile& settings) { settings.GetElement(path, true)->Assign(*edited.Top(), false); });
  return true;
}

const TORVConfigElement& Settings::Section(std::string_view path) {
  static const TORVConfigFile none;
  const TORVConfigElement* section = environment_.GetElement(path);
  return section ? *section : *none.Top();
}

void Settings::ApplyEnvironment() {
  // Counted first, so the functions of this pass see the new number. None of them may call
  // OnApply, which could move appliers_ under the loop.
  ++updateCount_;
  for (const auto& apply : appliers_) Guard(apply);
}

}  // namespace vexlor
