#include "picking/picking_panel.h"

#include "controls/auto_complete_combo_box.h"
#include "controls/menu_images.h"
#include "controls/shine_speed_button.h"
#include "controls/virtual_list.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "foundation/dialog_look.h"
#include "foundation/text_helpers.h"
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
  BuildFilterBar();
  rows->addWidget(filterBar_);
  workbench_.panels.SetListPanel(*panel_);
  workbench_.documents.lists = this;

  TAction& find = workbench_.commands.BindWhen("FindPicking1", [this] {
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
          constexpr const char* pages[] = {"WindowMessage1", "WindowTodo1", "WindowMark1", "WindowHeader1"};
          const bool there = workbench_.commands.CanRun(pages[static_cast<int>(list)]);
          action.SetVisible(there);
          const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
          action.SetEnabled(there && document && document->Window());
        });

  workbench_.settings.OnApply([this] {
    completion_ = workbench_.settings.Section("Desktop").ReadInteger("PickingAutoCompleteMode", 0);
    filter_->SetAutoCompleteEnabled(completion_ != 0 && completion_ < 4);
    filter_->SetAutoCompleteOptions(completion_ & 3);
    ApplyForceWhiteSpace(*panel_);
    const TORVConfigElement& font = workbench_.settings.Section("Desktop/Font/Picking");
    if (font.GetValueByName("Name") && font.GetValueByName("Size"))
      for (VirtualList* view : panel_->findChildren<VirtualList*>())
        view->setFont(ToQFont({.Name = font.ReadString("Name"), .Size = font.ReadInteger("Size")}));
    SyncFilterBar();
  });
  connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
    const bool focused = panel_ && now && panel_->isAncestorOf(now);
    if (std::exchange(focused_, focused) != focused && panel_) ShowCaptions();
  });
}

PickingPanel::~PickingPanel() {
  workbench_.documents.lists = nullptr;
  scanTimer_.SetEnabled(false);
  delete panel_;
}

void PickingPanel::BuildFilterBar() {
  filterBar_ = new QWidget;
  filterBar_->setObjectName(u"PickingFilterPanel"_qs);
  auto* row = new QHBoxLayout(filterBar_);
  row->setContentsMargins(2, 1, 4, 1);
  row->setSpacing(4);
  auto* close = new TShineSpeedButton;
  close->setObjectName(u"PickingFilterCloseBtn"_qs);
  close->SetCaption(u"×"_qs);
  close->setToolTip(u"ピッキングフィルタを閉じる"_qs);
  close->setFixedSize(20, 20);
  close->OnClick = [this] { CloseFilterBar(); };
  filter_ = new TAutoCompleteComboBox;
  filter_->setObjectName(u"PickingFilterCombo"_qs);
  filter_->SetEditable(true);
  filter_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  filter_->installEventFilter(this);
  condition_ = new QPushButton;
  condition_->setObjectName(u"PickingFilterMenuBtn"_qs);
  condition_->setToolTip(u"フレーズではなく、スペースで区切られた語句をAND条件でフィルタ掛けする"_qs);
  condition_->setFlat(true);
  condition_->installEventFilter(this);
  confirm_ = new QPushButton;
  confirm_->setObjectName(u"PickingFilterExecBtn"_qs);
  confirm_->setFlat(true);
  matchCase_ = new QCheckBox;
  matchCase_->setObjectName(u"PickingFilterMatchCaseCBox"_qs);
  row->addWidget(close);
  row->addWidget(new QLabel(u"ﾌｨﾙﾀ："_qs));
  row->addWidget(filter_, 1);
  for (QWidget* widget : std::initializer_list<QWidget*>{condition_, confirm_, matchCase_}) row->addWidget(widget);
  filterBar_->hide();

  scanTimer_.OnTimer = [this] { ApplyFilterText(); };
  connect(filter_, &QComboBox::editTextChanged, this, [this] {
    scanTimer_.SetEnabled(false);
    scanTimer_.SetEnabled(true);
  });
  connect(condition_, &QPushButton::clicked, this, [this] { Guard([this] { ToggleAndCondition(); }); });
  connect(confirm_, &QPushButton::clicked, this, [this] { Guard([this] { OpenSelected(); }); });
  connect(matchCase_, &QCheckBox::clicked, this, [this](bool on) {
    Guard([&] {
      ApplyFilterText();
      if (TFindPickingFilterBase* list = ActiveList()) list->SetMatchCase(on);
    });
  });
}

// Pages

void PickingPanel::AddPage(PickingPage added) {
  PickingPage& page = *all_.emplace_back(std::make_unique<PickingPage>(std::move(added)));
  pages_->addWidget(page.widget);
  TAction& action = workbench_.commands.Bind(
      page.command,
      [this, &page] {
        const bool shown = pages_->currentWidget() == page.widget && page.widget->isVisible();
        if (page.onShow && !shown) page.onShow();
        pages_->setCurrentWidget(page.widget);
        workbench_.panels.ShowListPanel();
        if (!page.widget->isVisible()) return;
        page.widget->setFocus();
        if (page.widget->window()->isActiveWindow()) page.widget->activateWindow();
        if (!shown) SyncFilterBar();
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
  follow();
  workbench_.panels.AddListButton(*button);
}

void PickingPanel::RemovePage(const char* command) {
  const auto page = std::ranges::find(all_, std::string_view(command), [](const auto& each) { return each->command; });
  if (page == all_.end()) return;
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
  if (index >= std::size(commands) || !workbench_.commands.Run(commands[index])) return false;
  ShowFilterBar();
  filter_->SetText(word);
  filter_->SelectAll();
  return true;
}

// The filter bar

void PickingPanel::SyncFilterBar() {
  TFindPickingFilterBase* list = ActiveList();
  const QSignalBlocker quiet(filter_);
  filter_->clear();
  if (list) {
    list->SetFilterEnabled(!filterBar_->isHidden());
    if (completion_ != 0)
      for (const std::string& text : list->GetFilterCandidates()) filter_->addItem(ToUnicode(text));
  }
  filter_->SetText(list && !filterBar_->isHidden() ? list->GetFilterText() : std::string());
  filter_->SelectAll();
  scanTimer_.SetEnabled(false);
  ShowCaptions();
}

void PickingPanel::ShowFilterBar() {
  workbench_.panels.ShowListPanel();
  filterBar_->show();
  SyncFilterBar();
  filter_->setFocus();
  if (filter_->window()->isActiveWindow()) filter_->activateWindow();
}

void PickingPanel::CloseFilterBar() {
  filterBar_->hide();
  SyncFilterBar();
  if (const TFindPickingFilterBase* list = ActiveList(); list && list->GetListView()) list->GetListView()->setFocus();
}

void PickingPanel::ApplyFilterText() {
  if (!scanTimer_.Enabled()) return;
  scanTimer_.SetEnabled(false);
  if (TFindPickingFilterBase* list = ActiveList()) list->SetFilterText(filter_->Text());
}

void PickingPanel::KeepFilterText(TFindPickingFilterBase& list) {
  if (!list.GetFilterEnabled() || completion_ == 0) return;
  list.AddFilterCandidate(Trim(list.GetFilterText()),
                          workbench_.settings.Section("Desktop").ReadInteger("SearchHistoryMaxCount", 100));
  SyncFilterBar();
}

void PickingPanel::OpenSelected() {
  ApplyFilterText();
  const TFindPickingFilterBase* list = ActiveList();
  VirtualList* view = list ? list->GetListView() : nullptr;
  if (view && view->SelectedRow() >= 0 && view->OnOpen) view->OnOpen();
}

void PickingPanel::MoveSelection(int rows) {
  VirtualList& view = *ActiveList()->GetListView();
  if (view.RowCount() == 0) return;
  const int selected = view.SelectedRow(), last = view.RowCount() - 1;
  const int row = selected < 0 ? (rows > 0 ? 0 : last) : std::clamp(selected + rows, 0, last);
  if (row != selected) view.Select(row);
}

bool PickingPanel::FilterKeyDown(QKeyEvent& event) {
  const TFindPickingFilterBase* list = ActiveList();
  if (filter_->GetDroppedDown() || filter_->GetACDroppedDown()) return false;
  if (event.key() == Qt::Key_Escape) {
    CloseFilterBar();
    return true;
  }
  if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) {
    OpenSelected();
    return true;
  }
  if (!list || !list->GetListView()) return false;
  const int page = std::max(list->GetListView()->VisibleRowCount() - 1, 1);
  const bool alt = (event.modifiers() & ~Qt::KeypadModifier) == Qt::AltModifier;
  switch (event.key()) {
    case Qt::Key_Up:
      MoveSelection(-1);
      return true;
    case Qt::Key_Down:
      MoveSelection(1);
      return true;
    case Qt::Key_PageUp:
      MoveSelection(-page);
      return true;
    case Qt::Key_PageDown:
      MoveSelection(page);
      return true;
    case Qt::Key_Left:
    case Qt::Key_Right:
      if (!alt) return false;
      CyclePage(event.key() == Qt::Key_Left);
      filter_->setFocus();
      return true;
    default:
      return false;
  }
}

bool PickingPanel::eventFilter(QObject* object, QEvent* event) {
  bool taken = false;
  if (object == filter_ && event->type() == QEvent::KeyPress)
    Guard([&] { taken = FilterKeyDown(static_cast<QKeyEvent&>(*event)); });
  if (object == condition_ && event->type() == QEvent::MouseButtonRelease) {
    const Qt::MouseButton button = static_cast<QMouseEvent*>(event)->button();
    if (button != Qt::LeftButton) Guard([&] { ShowConditionMenu(button == Qt::MiddleButton); });
  }
  return taken || QObject::eventFilter(object, event);
}

void PickingPanel::ToggleAndCondition() {
  ApplyFilterText();
  if (TFindPickingFilterBase* list = ActiveList()) list->SetAndCondition(!list->GetAndCondition());
  ShowCaptions();
}

void PickingPanel::ShowConditionMenu(bool) {
  QMenu menu;
  const TFindPickingFilterBase* list = ActiveList();
  QAction* item = menu.addAction(u"AND条件(&A)"_qs);
  item->setCheckable(true);
  item->setChecked(list && list->GetAndCondition());
  if (menu.exec(condition_->mapToGlobal(QPoint(condition_->width(), condition_->height())))) ToggleAndCondition();
}

// The buttons have access keys only while the keyboard is in the panel; a document keeps them for itself.
void PickingPanel::ShowCaptions() {
  const TFindPickingFilterBase* list = ActiveList();
  const auto caption = [this](QString text, QStringView key) { return focused_ ? text + key.toString() : text; };
  condition_->setText(caption(!list ? u"条件"_qs : list->GetAndCondition() ? u"AND条件"_qs : u"フレーズ"_qs, u"(&A)"));
  confirm_->setText(caption(u"確定"_qs, u"(&X)"));
  matchCase_->setText(caption(u"大/小文字区別"_qs, u"(&C)"));
  matchCase_->setChecked(list && list->GetMatchCase());
}

}  // namespace vexlor
