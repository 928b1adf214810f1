/*
 * Fills the front of a menu with commands from a settings section, and binds the command that
 * edits such a section. Loading can be repeated: it takes out the items before the named end item,
 * clears the commands and builds both again from the settings. The caller's callback completes
 * each command before its item goes into the menu.
 */
#include "projects/user_menu.h"

#include "controls/menu_images.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/program_menus.h"

namespace vexlor {

void LoadUserMenu(Workbench& workbench, const UserMenu& where, TActionList& commands,
                  const std::function<void(const TORVConfigElement& entry, TAction& action)>& prepare) {
  // The menu has to exist, as the result of the search is used without a test. The end item must
  // be in it too, since only its name stops the loop.
  TMenuItem& menu = **std::ranges::find(workbench.menus.MainMenu1.Items(), where.menu, &TMenuItem::Name);
  while (menu.Items().front()->Name != where.end) {
    MenuImages::Get().FreeMenuIcon(menu.Items().front()->ImageIndex());
    menu.Delete(0);
  }
  // The items that refer to these commands are gone by now, so the commands can go as well.
  commands.Clear();

  const TORVConfigElement& section = workbench.settings.Section(where.section);
  std::vector<const TORVConfigElement*> entries;
  for (int i = 0; i < section.GetChildCount(); ++i)
    if (section.GetChild(i)->GetValueByName("FileName")) entries.push_back(section.GetChild(i));
  // Lower numbers come first, a missing one counts as 0, and equal ones keep the order of the
  // settings.
  std::ranges::stable_sort(entries, {}, [](const auto* entry) { return entry->ReadInteger("Priority", 0); });
  int place = 0;
  for (const TORVConfigElement* entry : entries) {
    TAction& action = commands.Add(std::make_unique<TAction>(entry->ReadString("MenuTag", "")));
    action.SetCaption(ToUnicode(entry->Caption()));
    action.SetHint(ToUnicode(entry->ReadString("Hint", "")));
    action.SetShortCut(static_cast<TShortCut>(entry->ReadInteger("ShortCut", 0)));
    Guard([&] { prepare(*entry, action); });  // a damaged one doesn't keep the others away
    menu.Insert(place++, std::make_unique<TMenuItem>(&action));
  }
}

void BindCustomize(Workbench& workbench, const char* command, const char* section,
                   std::function<bool(QWidget& window, TORVConfigElement& entries)> edit) {
  auto run = [=, &workbench] {
    return workbench.settings.EditSection(
        section, [&](TORVConfigElement& entries) { return edit(workbench.panels.Window(), entries); });
  };
  workbench.commands.BindLater(command, run);
}

}  // namespace vexlor
