#pragma once

#include <QWidget>
#include <string>
#include <vector>

class QCheckBox;
class QComboBox;

namespace vexlor {

class TFontButton;
class TORVConfigFile;
struct Workbench;

// The fonts of the main window's parts and of the dialogs, as a tab of the desktop page.
class DesktopFonts : public QWidget {
 public:
  explicit DesktopFonts(Workbench& workbench);

  void Load(TORVConfigFile& settings);
  void Store(TORVConfigFile& settings);

 private:
  struct Part {
    const char* name;
    TFontButton* button;
    bool touched = false;
  };
  // What the part has now.
  QFont Shown(const std::string& part) const;
  void StoreDialogFont(TORVConfigFile& settings) const;

  Workbench& workbench_;
  std::vector<Part> parts_;
  QCheckBox *reset_, *useDialogFonts_;
  QComboBox* dialogFont_;
  bool dialogFontTouched_ = false;
};

}  // namespace vexlor
