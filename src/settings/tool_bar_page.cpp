/*
 * Builds the options page on which the user picks and orders the buttons of the tool bar. Load
 * fills two models: entries_ is the bar as it is, offered_ is what can be put on it. The view
 * edits entries_ and reports changes, which set touched_ and mark the commands in use. Store turns
 * the rows back into a list of names, one a line, with "-" for a separator.
 */
#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "settings/arrange_view.h"
#include "settings/command_list.h"
#include "settings/commands_page.h"
#include "settings/menu_tree.h"
#include "workbench/commands.h"
#include "workbench/tool_bar.h"

namespace vexlor {

namespace {

// Arranges the tool bar.
class TOptionToolBarFrame : public CommandsPage {
 public:
  explicit TOptionToolBarFrame(Workbench& workbench) : CommandsPage(workbench), entries_(workbench.commands) {
    view_ =
        new ArrangeView(offered_, nullptr, u"ツールバーに登録されている項目(&T):"_s, u"ツールバーから削除"_s, false);
    view_->SetTree(entries_);
    view_->OnChange = [this] {
      touched_ = true;
      view_->Offered().Commands().SetTaken(entries_.CommandNames());
    };
    SetContents(view_, view_->Offered().FilterAction(), u"ツールバーは、再起動後に規定値へ初期化されます…"_s);
  }

  void Load(TORVConfigFile& settings) override {
    const ArrangeView::Place place = view_->GetPlace();
    const TORVConfigValue* stored = settings.GetValue("ToolBar/ActionList");
    entries_.clear();
    // Without a stored list the page starts from what the tool bar itself gives. Commands that are
    // gone get no row, but their names stay in the settings until the user changes something.
    for (const std::string& name : SplitLines(stored ? stored->GetText() : workbench_.toolBar.ActionList())) {
      if (name == "-")
        entries_.appendRow(NewMenuEntry(MenuEntry::Separator));
      else if (!workbench_.commands.IsGone(name))
        entries_.appendRow(entries_.NewRow(name));
    }
    entries_.appendRow(NewMenuEntry(MenuEntry::End));

    offered_.clear();
    offered_.appendRow(NewMenuEntry(MenuEntry::Separator));
    std::set<QString> taken = entries_.CommandNames(), left = taken;
    for (const TAction* command : workbench_.commands.ActionCatalogue()) {
      const QString name = ToUnicode(command->Name());
      // A command without a picture is offered only if it is on the bar already.
      if (command->ImageIndex() >= 0 || taken.contains(name)) offered_.appendRow(NewCommandRow(*command));
      left.erase(name);
    }
    // What the catalogue lacks can be taken out and put back, too.
    for (const QString& name : left) offered_.appendRow(entries_.NewRow(FromUnicode(name)));
    view_->Offered().Commands().SetTaken(std::move(taken));
    // Cleared after the models are filled, so that nothing reported meanwhile counts as the user's
    // change.
    touched_ = false;
    view_->SetPlace(place);
  }

  void Store(TORVConfigFile& settings) override {
    if (WantsBuiltIn()) {
      if (TORVConfigElement* section = settings.GetElement("ToolBar")) section->RemoveValue("ActionList");
      return;
    }
    if (!touched_) return;
    std::string names;
    // The last row is the End entry that Load appended and is not stored. One command, a separator
    // and End give the command's name and "-".
    for (int row = 0; row < entries_.rowCount() - 1; ++row) {
      const std::string name = FromUnicode(MenuTree::CommandName(*entries_.item(row)));
      names += (name.empty() ? "-" : name) + "\r\n";
    }
    settings.GetElement("ToolBar", true)->WriteString("ActionList", names);
  }

 private:
  MenuTree entries_;
  QStandardItemModel offered_;
  ArrangeView* view_;
  bool touched_ = false;
};

}  // namespace

std::unique_ptr<OptionsPage> MakeToolBarPage(Workbench& workbench) {
  return std::make_unique<TOptionToolBarFrame>(workbench);
}

}  // namespace vexlor
