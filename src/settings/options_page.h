#pragma once

#include <QWidget>
#include <functional>
#include <memory>

#include "controls/setting_fields.h"

class QFormLayout;

namespace vexlor {

struct Workbench;

// A page of the options dialog: it builds its controls when the user first looks at it. Most pages are their fields and
// nothing more.
class OptionsPage : public QWidget {
 public:
  // Shows what the settings hold: at first, and again after 適用. Applying them remakes menus and the actions of tools,
  // macros and plug-ins, so a page looks for them here and keeps no pointer into the settings.
  virtual void Load(TORVConfigFile& settings) { fields.Load(*settings.Top()); }
  // Puts into the settings what the user has touched and nothing else: other windows may have changed the rest. Raises
  // what the user has to mend first; then nothing is stored.
  virtual void Store(TORVConfigFile& settings) { fields.Store(*settings.Top()); }
  // What the page shows now, for the dialog's caption, when it has pages of its own.
  virtual QString SubItem() const { return {}; }
  std::function<void()> OnSubItemChanged;

 protected:
  // Captions with their fields, which are no wider than they need to be.
  static QFormLayout* MakeRows(QWidget* in);

  SettingFields fields;
};

// One function a page, each in a file of its own.
using MakeOptionsPage = std::unique_ptr<OptionsPage>(Workbench& workbench);
MakeOptionsPage MakeDesktopPage;
MakeOptionsPage MakeAutoSavePage;
MakeOptionsPage MakeFileKindsPage;
MakeOptionsPage MakeColoursPage;
MakeOptionsPage MakeEditorSettingsPage;
MakeOptionsPage MakeEditorPopupPage;
MakeOptionsPage MakeMainMenuPage;
MakeOptionsPage MakeToolBarPage;
MakeOptionsPage MakeHotKeyPage;
MakeOptionsPage MakeAssociationPage;

}  // namespace vexlor
