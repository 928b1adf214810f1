/*
 * Stacks the picking lists as pages above a common filter bar and gives each page a button and two
 * commands. Buttons, page cycling and Pick go through a page's command, whose handler calls
 * BringUp, so the enabled state of the command follows whether the page is in use. The filter bar
 * asks ActiveList for its list, and therefore needs a Sync after the page, its list or the
 * settings change. The pages_ stack and all_ must keep the same order, as CyclePage uses an index
 * of the one in the other.
 */
#include "picking/picking_panel.h"

#include "controls/menu_images.h"
#include "controls/shine_speed_button.h"
#include "controls/virtual_list.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/dialog_look.h"
#include "foundation/input_history.h"
#include "picking/filter_bar.h"
#include "picking/picking_filter.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/dialog_colours.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"

namespace vexlor {

PickingPanel::PickingPanel(Workbench& workbench) : workbench_(workbench) {
  panel_ = new QWidget;
  panel_->setObjectName(u"PickingClientPanel"_s);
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
    // Handlers are asked in the order of the vector, and the first that returns true keeps the
    // filter bar from opening.
    for (const auto& takes : OnFindPicking)
      if (takes()) return;
    ShowFilterBar();
  });
  filterButton_ = new TShineSpeedButton;
  filterButton_->setObjectName(u"PickingFilterBtn"_s);
  filterButton_->SetGlyph(MenuImages::Get().Icon(find.ImageIndex()));
  filterButton_->setToolTip(HintText(find.ShortHint()));
  filterButton_->setFixedHeight(20);
  MakeFlat(*filterButton_);
  // The action is captured by reference and must outlive the button.
  filterButton_->OnClick = [&find] { find.Execute(); };
  workbench_.panels.AddListButton(*filterButton_);
  workbench_.settings.OnApply([this] { ApplySettings(); });
}

PickingPanel::~PickingPanel() {
  // The documents hold a plain pointer to this object, so it is cleared before anything is torn
  // down.
  workbench_.documents.lists = nullptr;
  delete filterBar_;  // asks for the pages as long as it is there
  delete panel_;
}

void PickingPanel::ApplySettings() {
  const int completion = DesktopOptions(workbench_.settings.Environment()).PickingAutoCompleteMode;
  // Mode 0 wipes the stored history of every named list, each time the settings are applied.
  if (completion == 0) TFindPickingFilterBase::ForgetFilterCandidates();
  filterBar_->SetCompletion(completion);
  const DesktopFont font(workbench_.settings.Environment(), "Picking");
  const QPalette palette = ListPalette(workbench_);
  // The search goes through all levels below the panel. A view made later keeps its own palette
  // and font until the settings are applied again.
  for (VirtualList* view : panel_->findChildren<VirtualList*>()) {
    view->setPalette(palette);
    // Without a setting they have the font that they were made with.
    if (!fonts_.contains(view)) fonts_[view] = view->font();
    view->setFont(font.Chosen() ? font.Font() : fonts_[view]);
  }
  ArrangeButtons();
  filterBar_->Sync();
}

void PickingPanel::ArrangeButtons() {
  const DesktopOptions desktop(workbench_.settings.Environment());
  const int width = desktop.PickingButtonWidth;
  filterButton_->setFixedWidth(width);
  filterButton_->setVisible(desktop.DisplayPickingFilter);
  for (const auto& page : all_) {
    const QFontMetrics letters = page->tab->fontMetrics();
    // The setting is a minimum: with 40 set and a caption 50 pixels wide, the button gets 58.
    page->tab->setFixedSize(std::max(width, letters.horizontalAdvance(page->caption) + 8),
                            std::max(20, letters.height()));
    page->tab->setVisible(desktop.DisplayPickingSwitcher && page->used);
  }
}

// Pages

void PickingPanel::AddPage(PickingPage added) {
  // The handlers below keep a reference to the page. It lives in a unique_ptr, so its address
  // stays the same when all_ grows.
  Page& page = *all_.emplace_back(std::make_unique<Page>(Page{std::move(added)}));
  pages_->addWidget(page.widget);
  TAction& action = workbench_.commands.Bind(
      page.command,
      [this, &page] {
        BringUp(page);
        if (page.widget->isVisible()) page.widget->setFocus();
      },
      [this, &page](TAction& action) {
        action.SetEnabled(page.used);
        action.SetChecked(pages_->currentWidget() == page.widget);
      });
  workbench_.commands.Bind(
      page.pick, [this, &page] { GetDocumentWindow(*workbench_.tabs.CurrentDocument()).PickWordAtCursor(page.kind); },
      [this, &page](TAction& pick) {
        // The command is hidden when the page's own command can't run, and shown but disabled
        // while there is no current document with a window.
        const bool there = workbench_.commands.CanRun(page.command);
        pick.SetVisible(there);
        const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
        pick.SetEnabled(there && document && document->Window());
      });
  TShineSpeedButton* const button = page.tab = new TShineSpeedButton;
  button->setObjectName(QLatin1String(page.button));
  button->SetCaption(page.caption);
  button->setToolTip(HintText(action.ShortHint()));
  button->SetGroupIndex(1);
  MakeFlat(*button);
  button->OnClick = [&action] { action.Execute(); };
  button->OnDblClick = page.onDoubleClick;
  // Copies the widget pointer instead of using page, because RemovePage erases the page before it
  // deletes the widget, and that deletion can change the current page and run this.
  const auto follow = [this, button, widget = page.widget] { button->SetDown(pages_->currentWidget() == widget); };
  connect(pages_, &QStackedWidget::currentChanged, button, follow);
  // Sets the first state by hand: the stack has already made its first widget current in
  // addWidget, before the connection existed.
  follow();
  workbench_.panels.AddListButton(*button);
  ArrangeButtons();
}

void PickingPanel::BringUp(const Page& page) {
  // Must be found out before the switch. A current page in a hidden panel counts as not shown, so
  // onShow and Sync run for it too.
  const bool shown = pages_->currentWidget() == page.widget && page.widget->isVisible();
  if (page.onShow && !shown) page.onShow();
  pages_->setCurrentWidget(page.widget);
  workbench_.panels.ShowListPanel();
  if (!shown) filterBar_->Sync();
}

void PickingPanel::RemovePage(const char* command) {
  const Page* page = FindPage(command);
  if (!page) return;
  // Copied because the page is destroyed by the erase. The page leaves all_ before its widget
  // goes, so that ShownPage can't return it while the stack picks another one.
  QWidget* const widget = page->widget;
  std::erase_if(all_, [page](const auto& each) { return each.get() == page; });
  delete widget;
}

void PickingPanel::SetPageUsed(const char* command, bool used) {
  // The command must belong to a page that has been added.
  Page& page = *FindPage(command);
  page.used = used;
  ArrangeButtons();
  if (used || ShownPage() != &page) return;
  // Switches the stack directly instead of through BringUp, so a hidden panel stays hidden and
  // onShow isn't called.
  pages_->setCurrentWidget(all_.front()->widget);
  filterBar_->Sync();
}

PickingPanel::Page* PickingPanel::FindPage(const char* command) const {
  for (const auto& page : all_)
    if (std::string_view(page->command) == command) return page.get();
  return nullptr;
}

PickingPanel::Page* PickingPanel::ShownPage() const {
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
  // From page 1 of 4, going forward tries 2 and then 3 and stops there without wrapping round. A
  // page whose command doesn't run is passed over.
  for (int i = pages_->currentIndex() + (backward ? -1 : 1); i >= 0 && i < pages_->count(); i += backward ? -1 : 1)
    if (workbench_.commands.Run(all_[i]->command)) return true;
  return false;
}

void PickingPanel::ShowInitialPage() {
  const std::string initial = DesktopOptions(workbench_.settings.Environment()).InitialPicking;
  if (initial.empty()) return;
  // A setting of "Message" finds the page with the command "WindowMessage1". If no page in use
  // fits, the current one stays.
  for (const auto& page : all_)
    if (page->used && "Window" + initial + "1" == page->command) BringUp(*page);
}

TFindPickingFilterBase* PickingPanel::ActiveList() const {
  const PickingPage* page = ShownPage();
  // Every page needs its list function set, since calling an empty std::function throws.
  return page ? page->list() : nullptr;
}

bool PickingPanel::Pick(PickingList which, const std::string& word) {
  if (which == PickingList::Diagram) return OnPickInDiagram && OnPickInDiagram(word);
  const auto page = std::ranges::find(all_, which, [](const auto& each) { return each->kind; });
  // The page has to come up before the text is set, because the filter bar works on the list of
  // the page shown. If the command doesn't run, the filter stays untouched.
  if (page == all_.end() || !workbench_.commands.Run((*page)->command)) return false;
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
  filterBar_->KeepText(list, HistoryMaxCount());
}

}  // namespace vexlor
