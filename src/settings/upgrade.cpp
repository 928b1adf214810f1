/*
 * Brings a settings tree from the version in its "Version" value to the present one by running the
 * steps of kSteps in order. Steps rename, move or drop elements and values inside the tree; one
 * also moves dialog state to registry keys of its own. A backup is written before the first step
 * touches anything.
 */
#include "settings/upgrade.h"

#include "documents/document_options.h"
#include "foundation/remembered.h"
#include "foundation/settings_store.h"
#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr char kPresent[] = "Talvern-2015.03.03";

// The tree of an older version stays beside it, when the user wants backups.
void MakeBackup(TORVConfigFile& settings, const std::string& version) {
  if (!AutoSaveOptions(settings).OriginalBackup || version == kPresent) return;
  // The backup must not make changed settings look stored, so the flag is put back afterwards.
  const bool modified = settings.Modified();
  try {
    settings.SaveToFile(UserDataPath() + version + "-Backup.qzs", true);
  } catch (const Exception&) {  // a backup that can't be written keeps nobody from his settings
  }
  settings.SetModified(modified);
}

void MoveElement(TORVConfigElement& top, const char* from, const char* to) {
  // Without the old element nothing happens, and no empty target is created either.
  TORVConfigElement* old = top.GetChildByCaption(from);
  if (!old) return;
  TORVConfigElement& target = *top.GetElement(to, true);
  target.Assign(*old, false);
  old->Remove();
}

void MoveRootValuesToAbout(TORVConfigElement& top) {
  if (TORVConfigElement* misspelt = top.GetChildByCaption("Daigram")) {
    // An element that already has the right name gives way, so that the renamed one doesn't become
    // a second "Diagram".
    top.RemoveChild("Diagram");
    misspelt->SetCaption("Diagram");
  }
  TORVConfigElement& about = *top.GetElement("About", true);
  for (const char* name : {"BirthdayVisible", "SplashVisible", "Birthday"}) top.MoveValueTo(name, about);
}

void MoveWindowValuesToDesktop(TORVConfigElement& top) {
  TORVConfigElement& editor = *top.GetElement("Editor", true);
  TORVConfigElement& desktop = *top.GetElement("Desktop", true);
  for (const char* name : {"SingleDisplayMode", "PullSideAnimationKind", "PullSideAnimationTime", "FullScreenPullUp",
                           "FullScreenPullDown", "FullScreenPullLeft", "SmoothTabControl", "DisplayOldTabControl",
                           "IgnoreOldTabColors", "OldTabFormat", "SearchHistoryMaxCount", "ExHeaderMarkType"})
    editor.MoveValueTo(name, desktop);
  desktop.RemoveValue("StandupProjectRightAlign");
}

void GatherFonts(TORVConfigElement& top) {
  MoveElement(top, "ClockFont", "Desktop/Font/Clock");
  MoveElement(top, "NormalFont", "Colors/Font/Normal");
  MoveElement(top, "BigFont", "Colors/Font/Big");
}

// Dialogs keep their own state apart from the settings, where histories may stand already: only these two are written.
void MoveDialogState(TORVConfigElement& top) {
  const auto store = [](const TORVConfigElement& element, const char* name) {
    // Each state goes through a tree of its own, whose top takes over the element's content, so it
    // lands directly under the dialog's key.
    TORVConfigFile state;
    state.PatchDisabled = true;
    state.Top()->CopyFrom(element, false);
    state.SaveToRegistry(RememberedKey(name));
  };
  if (TORVConfigElement* formatter = top.GetChildByCaption("ArtisticStyle")) {
    store(*formatter, "ArtisticStyle");
    formatter->Remove();
  }
  try {
    TORVConfigFile old;
    old.LoadFromRegistry("\\SOFTWARE\\Orvana\\Delphi");
    const TORVConfigElement* search = old.Top()->GetChildByCaption("TStrings Property Editor");
    if (!search) return;
    store(*search, "SearchAndReplace");
    // The old key goes only after its content was stored under the new one; an exception on the
    // way leaves it in place.
    Registry().DeleteKey("\\SOFTWARE\\Orvana\\Delphi\\TStrings Property Editor");
    Registry key;
    // The parent key may hold state of others, so it is deleted only when no subkey is left.
    if (key.OpenKey("\\SOFTWARE\\Orvana\\Delphi", false) && key.GetKeyNames().empty())
      Registry().DeleteKey("\\SOFTWARE\\Orvana\\Delphi");
  } catch (const ERegistryException&) {  // there is no such state
  }
}

void DropPluginDialog(TORVConfigElement& top) {
  TORVConfigElement* plugins = top.GetChildByCaption("Plugins");
  if (!plugins) return;
  for (const char* name : {"Dialog.Width", "Dialog.Height", "Dialog.LVColumnWidth.0", "Dialog.LVColumnWidth.1",
                           "Dialog.LVColumnWidth.2", "Dialog.LVColumnWidth.3", "Dialog.LVColumnWidth.4"})
    plugins->RemoveValue(name);
}

// Each row starts from the tag that the row before ends with, so a single pass is enough, provided
// the rows stay in this order. A tree with the third row's starting tag skips two rows and runs
// the last three. A new step goes to the end, and the row before it needs a fixed tag instead of
// kPresent.
constexpr struct {
  const char *from, *to;
  void (*upgrade)(TORVConfigElement& top);
} kSteps[] = {
    {"", "Talvern-2010.02.01", MoveRootValuesToAbout},
    {"Talvern-2010.02.01", "Talvern-2013.06.14", MoveWindowValuesToDesktop},
    {"Talvern-2013.06.14", "Talvern-2013.08.20", GatherFonts},
    {"Talvern-2013.08.20", "Talvern-2014.05.14", MoveDialogState},
    {"Talvern-2014.05.14", kPresent, DropPluginDialog},
};

}  // namespace

bool MigrateEnvironmentRegistry(TORVConfigFile& settings) {
  TORVConfigElement& top = *settings.Top();
  // An empty tree has nothing to convert. It gets the present tag, but doesn't count as modified
  // for that.
  if (top.GetChildCount() == 0 && top.GetValueCount() == 0) {
    top.WriteString("Version", kPresent);
    settings.SetModified(false);
    return false;
  }
  // A tree without a tag reads as an empty string, which is where the first step starts.
  const std::string before = top.ReadString("Version", "");
  MakeBackup(settings, before);
  std::string version = before;
  for (const auto& [from, to, upgrade] : kSteps) {
    if (version != from) continue;
    upgrade(top);
    // The tag moves on only after its step went through, so it tells how far the tree has come if
    // a later step raises.
    top.WriteString("Version", to);
    version = to;
  }
  // A tag that no row starts from, such as one of a newer version, runs no step and ends up here
  // unchanged.
  if (version != kPresent)
    throw Exception(FromUnicode(u"環境設定レジストリ ") + version + FromUnicode(u" の更新に失敗しました。"));
  return version != before;
}

}  // namespace vexlor
