// The options dialog in the program.

#include <QPushButton>
#include <QSpinBox>

#include "main_window_fixture.h"
#include "platform/registry.h"
#include "settings/options_dialog.h"

namespace vexlor {

class OptionsInWindow : public MainWindowTest {
 protected:
  OptionsInWindow() { program.settings.ApplyEnvironment(); }
  ~OptionsInWindow() override { Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor"); }

  template <class Control>
  Control& Named(const char* name) {
    return *dialog.findChild<Control*>(QString::fromLatin1(name));
  }
  // What is stored for all windows, as NAME=VALUE of one section.
  static std::string Stored(const char* section) {
    TORVConfigFile stored;
    stored.LoadFromRegistry("\\SOFTWARE\\Orvana\\Vexlor");
    std::string text;
    if (const TORVConfigElement* element = stored.GetElement(section))
      for (int i = 0; i < element->GetValueCount(); ++i)
        text += element->GetValueAt(i)->Name() + "=" + element->GetValueAt(i)->GetText() + " ";
    return text;
  }

  TOptionDlg dialog{program.workbench};
};

TEST_F(OptionsInWindow, StoresWhatTheUserHasTouchedBesideWhatOthersHave) {
  Registry other;
  other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor", true);
  other.WriteString("Version", "Talvern-2015.03.03");
  other.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\AutoSave", true);
  other.WriteInteger("MessageMaxHistoryCount", 77);
  Named<QSpinBox>("AutoSaveTimingEd").setValue(5);
  Named<QPushButton>("AdoptBtn").click();
  EXPECT_EQ(Stored("AutoSave"), "MessageMaxHistoryCount=77 AutoSaveTiming=5 ");
  EXPECT_EQ(Named<QSpinBox>("MessageMaxHistoryCountEd").value(), 77);
  dialog.accept();
  EXPECT_EQ(Stored("AutoSave"), "MessageMaxHistoryCount=77 AutoSaveTiming=5 ");
}

}  // namespace vexlor
