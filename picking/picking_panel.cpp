/*
 * Builds the panel that stacks the picking pages and puts one filter bar below them. AddPage
 * stores a page record, adds its widget to the stack and binds a command and a button to it.
 * Switching then goes through that command, whether it comes from a button, from CyclePage, from
 * ShowPage or from Pick. The filter bar is given no fixed list but asks ActiveList, which looks up
 * the record of the current widget. Records and stack therefore have to keep the same order and
 * contents.
 */
#include "picking/picking_panel.h"

#include "controls/menu_images.h"
#include "controls/shine_speed_button.h"
#include "controls/virtual_list.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/dialog_look.h"
#include "picking/filter_bar.h"
#include "picking/picking_filter.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"

namespace vexlor {

PickingPanel::PickingPanel(Workbench& workbench) : workbench_(workbench) {
  panel_ = new QWidget;
  panel_->setObjectName(u"PickingClientPanel"_qs);
  auto* rows = new QVBoxLayout(panel_);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  pages_ = new QStackedWidget;
  rows->addWidget(pages_, 1);
  filterBar_ = new FilterBar([this] { return ActiveList(); });
  filterBar_->OnCyclePage = [this](bool back) { CyclePage(back); };
  rows->addWidget(filterBar_);
  workbench_.panels.SetListPanel(*panel_);
  workbench_.documents.lists = this;

  TAction& find = workbench_.commands.BindWhen("FindPicking1", [this] {
    // The handlers are asked in order, and the first that returns true has taken the command. If
    // none does, the filter bar of this panel opens.
    for (const auto& takes : OnFindPicking)
      if (takes()) return;
    ShowFilterBar();
  });
  auto* button = new TShineSpeedButton;
  button->setObjectName(u"PickingFilterBtn"_qs);
  button->SetGlyph(MenuImages::Get().Icon(find.ImageIndex()));
  button->setToolTip(HintText(find.ShortHint()));
  button->setFixedSize(22, 20);
  button->OnClick = [&find] { find.Execute(); };
  workbench_.panels.AddListButton(*button);
  const std::pair<const char*, PickingList> picks[] = {{"CursorWordMessagePicking1", PickingList::Message},
                                                       {"CursorWordTodoPicking1", PickingList::Todo},
                                                       {"CursorWordMarkPicking1", PickingList::Mark},
                                                       {"CursorWordHeaderPicking1", PickingList::Header}};
  for (const auto& [command, list] : picks)
    workbench_.commands.Bind(
        command, [this, list = list] { GetDocumentWindow(*workbench_.tabs.CurrentDocument()).PickWordAtCursor(list); },
        [this, list = list](TAction& action) {
          // The PickingList value is the index, so these names have to stand in the order of its
          // enumerators. The same holds for the table in Pick.
          constexpr const char* pages[] = {"WindowMessage1", "WindowTodo1", "WindowMark1", "WindowHeader1"};
          const bool there = workbench_.commands.CanRun(pages[static_cast<int>(list)]);
          action.SetVisible(there);
          const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
          // Running the command dereferences the current document and asks for its window, so both
          // have to exist before it is enabled.
          action.SetEnabled(there && document && document->Window());
        });

  workbench_.settings.OnApply([this] {
    filterBar_->SetCompletion(workbench_.settings.Section("Desktop").ReadInteger("PickingAutoCompleteMode", 0));
    ApplyForceWhiteSpace(*panel_);
    const TORVConfigElement& font = workbench_.settings.Section("Desktop/Font/Picking");
    // A font needs both a name and a size. If either is missing, the views keep the font they
    // have.
    if (font.GetValueByName("Name") && font.GetValueByName("Size"))
      for (VirtualList* view : panel_->findChildren<VirtualList*>())
        view->setFont(ToQFont({.Name = font.ReadString("Name"), .Size = font.ReadInteger("Size")}));
    filterBar_->Sync();
  });
}

PickingPanel::~PickingPanel() {
  workbench_.documents.lists = nullptr;
  delete filterBar_;  // asks for the pages as long as it is there
  // By its own deletion the bar has left the children of panel_, so it isn't deleted a second time
  // here.
  delete panel_;
}

// Pages

void PickingPanel::AddPage(PickingPage added) {
  // The record is held by pointer because the callbacks below keep a reference to it, which must
  // stay valid when all_ grows.
  PickingPage& page = *all_.emplace_back(std::make_unique<PickingPage>(std::move(added)));
  pages_->addWidget(page.widget);
  TAction& action = workbench_.commands.Bind(
      page.command,
      [this, &page] {
        // This has to be read before the switch. A page that was not on screen gets onShow before
        // it appears, and the filter bar is synchronised after it has appeared.
        const bool shown = pages_->currentWidget() == page.widget && page.widget->isVisible();
        if (page.onShow && !shown) page.onShow();
        pages_->setCurrentWidget(page.widget);
        workbench_.panels.ShowListPanel();
        if (!page.widget->isVisible()) return;
        page.widget->setFocus();
        if (page.widget->window()->isActiveWindow()) page.widget->activateWindow();
        if (!shown) filterBar_->Sync();
      },
      [this, &page](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(pages_->currentWidget() == page.widget);
      });
  auto* button = new TShineSpeedButton;
  button->setObjectName(QLatin1String(page.button));
  button->SetCaption(page.caption);
  button->setToolTip(HintText(action.ShortHint()));
  button->SetGroupIndex(1);
  button->setFixedSize(button->fontMetrics().horizontalAdvance(page.caption) + 14, 20);
  button->OnClick = [&action] { action.Execute(); };
  button->OnDblClick = page.onDoubleClick;
  const auto follow = [this, button, widget = page.widget] { button->SetDown(pages_->currentWidget() == widget); };
  connect(pages_, &QStackedWidget::currentChanged, button, follow);
  // A stack makes its first widget current while adding it, which was before the connection above,
  // so the button has to take its state once directly.
  follow();
  workbench_.panels.AddListButton(*button);
}

void PickingPanel::RemovePage(const char* command) {
  // The string_view makes this a comparison of texts; two plain pointers would be compared by
  // address. An unknown command changes nothing.
  const auto page = std::ranges::find(all_, std::string_view(command), [](const auto& each) { return each->command; });
  if (page == all_.end()) return;
  // The record leaves all_ before its widget is deleted. Deleting may change the current page, and
  // whoever then asks ShownPage must not meet the dying one.
  const std::unique_ptr<PickingPage> removed = std::move(*page);
  all_.erase(page);
  delete removed->widget;
}

PickingPage* PickingPanel::ShownPage() const {
  for (const auto& page : all_)
    if (page->widget == pages_->currentWidget()) return page.get();
  return nullptr;
}

void PickingPanel::ShowPage(const char* command) {
  workbench_.commands.Run(command);
}

bool PickingPanel::IsShown(const char* command) const {
  const PickingPage* page = ShownPage();
  return page && std::string_view(page->command) == command;
}

bool PickingPanel::CyclePage(bool backward) {
  // Indexes of the stack are used for all_ as well. A page whose command does not run is skipped:
  // going forward from page 1 of 4, page 2 is tried, then page 3. There is no wrapping around, so
  // the result at either end is false.
  for (int i = pages_->currentIndex() + (backward ? -1 : 1); i >= 0 && i < pages_->count(); i += backward ? -1 : 1)
    if (workbench_.commands.Run(all_[i]->command)) return true;
  return false;
}

void PickingPanel::ShowInitialPage() {
  const std::string initial = workbench_.settings.Section("Desktop").ReadString("InitialPicking", "");
  if (initial.empty()) return;
  for (const auto& page : all_)
    if ("Window" + initial + "1" == page->command) ShowPage(page->command);
}

TFindPickingFilterBase* PickingPanel::ActiveList() const {
  const PickingPage* page = ShownPage();
  return page ? page->list() : nullptr;
}

bool PickingPanel::Pick(PickingList which, const std::string& word) {
  constexpr const char* commands[] = {"WindowMessage1", "WindowTodo1", "WindowMark1", "WindowHeader1"};
  const auto index = static_cast<std::size_t>(which);
  // The cast to an unsigned index lets one comparison reject values on both sides of the table. If
  // the command does not run, the filter text stays untouched.
  if (index >= std::size(commands) || !workbench_.commands.Run(commands[index])) return false;
  // The command has switched the page by now, so the word reaches the list of the new page.
  ShowFilterBar();
  filterBar_->SetText(word);
  return true;
}

// The filter bar

void PickingPanel::ShowFilterBar() {
  workbench_.panels.ShowListPanel();
  filterBar_->Open();
}

void PickingPanel::KeepFilterText(TFindPickingFilterBase& list) {
  filterBar_->KeepText(list, workbench_.settings.Section("Desktop").ReadInteger("SearchHistoryMaxCount", 100));
}

}  // namespace vexlor
