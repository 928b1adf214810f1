// How the documents share their area, and where the panels around it stand.
#include "controls/cute_splitter.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "foundation/monitors.h"
#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/instances.h"
#include "shell/clock_panel.h"
#include "shell/full_screen.h"
#include "shell/main_window.h"
#include "shell/tile_windows.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// A window that lies exactly on that of another editor would be taken for it.
QRect BesideOthers(QRect bounds) {
  constexpr int step = 32, smallest = 300;
  const std::vector<Instance> others = OtherInstances(InstanceKind::Editor);
  // An instance that is maximized or in full screen gives no corner (see TellOthersPlace) and so
  // is in nobody's way.
  const auto isThere = [&](const Instance& other) {
    return other.corner && std::abs(other.corner->first - bounds.left()) < step &&
           std::abs(other.corner->second - bounds.top()) < step;
  };
  // With both corners at (100, 100) one pass is enough: (132, 132) is 32 away, which no longer
  // counts as there. Moved or shrunk, the corner goes on by 32 each time, so no place is tried
  // twice. Once the smaller side is 300 pixels or less the window stays, even on another's corner.
  while (std::ranges::any_of(others, isThere) && std::min(bounds.width(), bounds.height()) > smallest) {
    const QRect next = bounds.translated(step, step);
    // Where there is no room for all of it, it gets smaller.
    bounds = FitOnMonitor(next) == next ? next : bounds.adjusted(step, step, 0, 0);
  }
  return bounds;
}

}  // namespace

// The lambdas run after this method has returned, so the helpers are copied into them. Several use
// the current document without a check; their commands are enabled only when there is one.
void TVexlorMainForm::BindDocumentWindowCommands() {
  const auto arrange = [this](const char* name, std::function<void()> execute) {
    workbench_->commands.Bind(name, std::move(execute), [this](TAction& action) {
      action.SetVisible(!workbench_->tabs.IsSingleDisplay());
      action.SetEnabled(!workbench_->tabs.IsSingleDisplay() && workbench_->tabs.Count() > 0);
    });
  };
  // Minimized windows get no share of the area.
  const auto shown = [this] {
    QList<QMdiSubWindow*> windows = mdiArea_->subWindowList(QMdiArea::StackingOrder);
    erase_if(windows, [](const QMdiSubWindow* window) { return window->isHidden() || window->isMinimized(); });
    return windows;
  };
  const auto place = [=, this](Tile* tile, bool activeFirst) {
    // Copied first, because scripts may close documents and change the tabs while ShowDocuments
    // goes through them.
    std::vector<TMDIChildWrapper*> documents;
    for (int i = 0; i < workbench_->tabs.Count(); ++i) documents.push_back(workbench_->tabs.Document(i));
    ShowDocuments(documents);
    QList<QMdiSubWindow*> windows = shown();
    // Stacking order ends with the topmost window. Cascade raises in list order and needs it last;
    // tiles give it the first place.
    if (activeFirst) std::ranges::reverse(windows);
    Place(tile, windows);
  };
  arrange("MDIWindow1", [] {});
  arrange("WindowCascade1", [=] { place(&Cascade, false); });
  arrange("WindowTileHorizontal1", [=] { place(&TileHorizontally, true); });
  arrange("WindowTileVertical1", [=] { place(&TileVertically, true); });
  arrange("WindowArrangeAll1", [this] { ArrangeMinimized(*mdiArea_); });
  arrange("WindowMinimizeAll1", [=] {
    // The active one last, so that no other becomes active.
    for (QMdiSubWindow* window : shown()) window->showMinimized();
  });

  for (const auto& [name, tile] : {std::pair("WindowTileToggleHorizontal1", &TileHorizontally),
                                   std::pair("WindowTileToggleVertical1", &TileVertically)})
    workbench_->commands.Bind(
        name, [this, tile = tile] { TileActivePair(tile); },
        [this](TAction& action) {
          const TMDIChildWrapper* old = workbench_->tabs.OldActiveDocument();
          action.SetVisible(!workbench_->tabs.IsSingleDisplay());
          action.SetEnabled(!workbench_->tabs.IsSingleDisplay() && workbench_->tabs.CurrentDocument() && old &&
                            old != workbench_->tabs.CurrentDocument());
        });

  const auto currentWindow = [this]() -> TMDIChild* {
    const TMDIChildWrapper* current = workbench_->tabs.CurrentDocument();
    return current ? current->Window() : nullptr;
  };
  for (const auto& [name, mode] :
       {std::pair("WindowSplit1", SplitMode::Stacked), std::pair("WindowSplitVertical1", SplitMode::SideBySide)})
    workbench_->commands.Bind(
        name,
        [=, mode = mode] {
          // Choosing the present split again removes it; choosing the other one changes over
          // directly.
          TMDIChild& window = *currentWindow();
          window.SetSplit(window.Split() == mode ? SplitMode::None : mode);
        },
        [=, mode = mode](TAction& action) {
          const TMDIChild* window = currentWindow();
          action.SetEnabled(window);
          action.SetChecked(window && window->Split() == mode);
        });
  workbench_->commands.Bind(
      "WindowChangeSplitFocus1",
      [=, this] {
        TMDIChild& window = *currentWindow();
        TEditor* other = window.ActiveEditor() == window.FirstPane() ? window.SecondPane() : window.FirstPane();
        // The pane comes after the document, as the later call decides where the focus ends.
        workbench_->tabs.FocusActiveDocument();
        other->setFocus();
      },
      [=](TAction& action) { action.SetEnabled(currentWindow() && currentWindow()->Split() != SplitMode::None); });
  workbench_->commands.Bind(
      "WindowEditor1", [this] { SetFocusToMainWindow(false); },
      [this](TAction& action) { action.SetEnabled(workbench_->tabs.CurrentDocument()); });
}

// A document gets its window when someone looks at it. Scripts that hear of it may close any of them.
void TVexlorMainForm::ShowDocuments(const std::vector<TMDIChildWrapper*>& documents) {
  TAppTabControl& tabs = workbench_->tabs;
  tabs.BeginWindowUpdate();
  for (TMDIChildWrapper* const document : documents) {
    // Activate may run a script that closes this document or a later one, so the tabs are asked
    // again before each use.
    if (tabs.IndexOf(document) >= 0) document->Activate();
    if (tabs.IndexOf(document) >= 0) document->Window()->ShowInArea();
  }
  tabs.EndWindowUpdate();
}

// Nobody hears of windows that come back until all have their places.
void TVexlorMainForm::Place(Tile* tile, const QList<QMdiSubWindow*>& windows) {
  workbench_->tabs.BeginWindowUpdate();
  tile(*mdiArea_, windows);
  workbench_->tabs.EndWindowUpdate();
}

void TVexlorMainForm::TileActivePair(Tile* tile) {
  TAppTabControl& tabs = workbench_->tabs;
  TMDIChildWrapper *const old = tabs.OldActiveDocument(), *const current = tabs.CurrentDocument();
  ShowDocuments({old, current});
  // After the scripts a document may be gone, or still in the tabs with its window closing;
  // neither can be tiled.
  const auto isOpen = [&](const TMDIChildWrapper* document) {
    return tabs.IndexOf(document) >= 0 && !document->Window()->Closing();
  };
  if (!isOpen(old) || !isOpen(current)) return;
  // Raised in this order the current document ends on top and both lie above the rest.
  old->Window()->raise();
  current->Window()->raise();
  // Two windows make one strip, so the current document, being first, gets the upper half with
  // TileHorizontally and the left half with TileVertically.
  Place(tile, {current->Window(), old->Window()});
}

// Goes through the history in its stored order. Names without a document are passed over, a
// document named twice counts once, and a project without a history gives an empty list.
std::vector<TMDIChildWrapper*> TVexlorMainForm::LastUsedDocuments() {
  std::vector<TMDIChildWrapper*> documents;
  const TORVConfigElement* history = workbench_->project.Desktop().GetElement("History");
  for (int i = 0; history && i < history->GetChildCount(); ++i)
    if (TMDIChildWrapper* document = workbench_->tabs.FindDocumentByName(history->GetChild(i)->Caption(), false, true))
      if (std::ranges::count(documents, document) == 0) documents.push_back(document);
  return documents;
}

// Panels

void TVexlorMainForm::BindPanelCommands() {
  // A panel that the mouse pulls out of the edge can't be folded away.
  const auto minimize = [this](const char* name, TCuteSplitter& splitter, QWidget& panel) {
    // The captures refer to the splitter and the panel themselves, which have to live as long as
    // the commands.
    workbench_->commands.Bind(
        name, [&splitter = splitter] { splitter.SetCollapsed(!splitter.Collapsed()); },
        [&splitter = splitter, &panel = panel](TAction& action) {
          const bool there = splitter.isAncestorOf(&panel);
          action.SetVisible(there);
          action.SetEnabled(there && !panel.isHidden());
          action.SetChecked(there && splitter.Collapsed());
        });
  };
  minimize("WindowMinimizeProjectSplitter1", *projectSplitter_, *leftPanel_);
  minimize("WindowMinimizePickingSplitter1", *pickingSplitter_, *pickingPanel_);
  workbench_->commands.Bind(
      "ToolBarShowing1", [this] { topPanel_->setVisible(topPanel_->isHidden()); },
      [this](TAction& action) {
        action.SetEnabled(true);
        // isHidden tells what was chosen for the bar itself; isVisible would also be false while
        // the main window is hidden.
        action.SetChecked(!topPanel_->isHidden());
      });
  workbench_->commands.Bind(
      "WindowToggleProjectAlign1", [this] { SetProjectPanelAlign(projectSplitter_->PanelPlace() == 0); },
      [this](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(projectSplitter_->PanelPlace() == 1);
      });
  workbench_->commands.Bind(
      "WindowFullScreen1", [this] { fullScreen_ ? LeaveFullScreen() : EnterFullScreen(); },
      [this](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(fullScreen_ != nullptr);
      });
  // Whoever chooses a page by hand wants to see it.
  connect(leftPageControl_, &QTabWidget::tabBarClicked, this, [this] { ShowSidePanel(); });
}

void TVexlorMainForm::AddSidePage(QWidget& page, const QString& caption, const char* command) {
  if (auto* frame = dynamic_cast<QFrame*>(&page)) frame->setFrameShape(QFrame::NoFrame);  // the tabs have one
  // The later a subsystem comes, the closer it is to the project's own files.
  leftPageControl_->insertTab(0, &page, caption);
  // A tab inserted before the current one leaves that one current, so the new page is chosen here.
  leftPageControl_->setCurrentIndex(0);
  workbench_->commands.Bind(
      command,
      [this, &page] {
        // The panel has to be out before the page asks for the focus, which a hidden widget
        // doesn't get.
        ShowSidePanel();
        leftPageControl_->setCurrentWidget(&page);
        page.setFocus();
      },
      [this, &page](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(leftPageControl_->currentWidget() == &page);
      });
}

void TVexlorMainForm::SetListPanel(QWidget& lists) {
  pickingPanel_->layout()->addWidget(&lists);
  pickingPanel_->show();
  // A window 600 high gives the lists 80 pixels, one 180 high gives them 60.
  const int wanted = std::min(80, height() / 3);
  pickingSplitter_->setSizes({height() - wanted, wanted});
}

void TVexlorMainForm::AddListButton(QWidget& button) {
  listButtons_->addWidget(&button);
}

void TVexlorMainForm::ShowListPanel() {
  if (IsListPanelPulled())
    fullScreen_->bottom->ComeOut();
  else
    pickingSplitter_->SetCollapsed(false);
}

bool TVexlorMainForm::IsListPanelPulled() const {
  // Full screen alone isn't enough: bottom stays null unless FullScreenPullDown is set.
  return fullScreen_ && fullScreen_->bottom;
}

void TVexlorMainForm::ShowSidePanel() {
  if (fullScreen_ && fullScreen_->side)
    fullScreen_->side->ComeOut();
  else
    projectSplitter_->SetCollapsed(false);
}

void TVexlorMainForm::SetFocusToSideWindow() {
  workbench_->commands.RunChecked({"WindowProject1", "WindowHistory1"});
}

void TVexlorMainForm::SetFocusToBottomWindow() {
  workbench_->commands.RunChecked({"WindowMessage1", "WindowTodo1", "WindowMark1", "WindowHeader1"});
}

void TVexlorMainForm::SetProjectPanelAlign(bool right) {
  // The splitter is told in full screen too: SaveLayout and EnterFullScreen read the side from it.
  projectSplitter_->SetPanelPlace(right ? 1 : 0);
  if (fullScreen_ && fullScreen_->side) fullScreen_->side->SetEdge(right ? Qt::RightEdge : Qt::LeftEdge);
}

bool TVexlorMainForm::MenuToolBarShowing(bool on) {
  return workbench_->commands.Switch("ToolBarShowing1", on);
}

bool TVexlorMainForm::MenuWindowChangeProjectAlign(bool right) {
  return workbench_->commands.Switch("WindowToggleProjectAlign1", right);
}

bool TVexlorMainForm::MenuWindowFullScreen(bool on) {
  return workbench_->commands.Switch("WindowFullScreen1", on);
}

// Layout

void TVexlorMainForm::SaveLayout(TORVConfigElement& layout) const {
  // Writes only what is missing or different, so that saving an unchanged layout doesn't touch it.
  const auto set = [&](const char* name, auto value) {
    // The type of the argument chooses how it is stored, so a flag must be passed as a bool, not
    // as 0 or 1.
    if constexpr (std::is_same_v<decltype(value), bool>) {
      if (!layout.GetValueByName(name) || layout.ReadBool(name) != value) layout.WriteBool(name, value);
    } else {
      if (!layout.GetValueByName(name) || layout.ReadInteger(name) != value) layout.WriteInteger(name, value);
    }
  };
  QRect bounds = normalGeometry();
  // What the user hasn't changed stays as it was.
  if (bounds.size() == givenPlace_.size()) bounds.setSize(storedPlace_.size());
  if (bounds.topLeft() == givenPlace_.topLeft()) bounds.moveTopLeft(storedPlace_.topLeft());
  set("WindowLeft", bounds.left());
  set("WindowTop", bounds.top());
  set("WindowWidth", bounds.width());
  set("WindowHeight", bounds.height());
  set("WindowMaximized", isMaximized() || fullScreen_ != nullptr);
  set("ToolBarVisible", !topPanel_->isHidden());
  const auto setPanel = [&](const char* visible, const char* position, const TCuteSplitter& splitter) {
    set(visible, !splitter.Collapsed());
    set(position, splitter.PanelSize());
  };
  setPanel("ProjectSplitterVisible", "ProjectSplitterPosition", *projectSplitter_);
  setPanel("PickingSplitterVisible", "PickingSplitterPosition", *pickingSplitter_);
  const std::string side = projectSplitter_->PanelPlace() == 0 ? "Left" : "Right";
  if (layout.ReadString("ProjectWindowSide", "") != side) layout.WriteString("ProjectWindowSide", side);
}

void TVexlorMainForm::RestorePlace(const TORVConfigElement& layout) {
  const QRect present = normalGeometry();
  // Missing values are taken from the present place. The limits keep odd entries usable: a width
  // of 50 becomes 200.
  const QRect bounds(layout.ReadInteger("WindowLeft", present.left()), layout.ReadInteger("WindowTop", present.top()),
                     std::clamp(layout.ReadInteger("WindowWidth", present.width()), 200, 20000),
                     std::clamp(layout.ReadInteger("WindowHeight", present.height()), 150, 20000));
  // A layout that isn't maximized doesn't undo StandupMaximized while the window is still
  // maximized.
  const bool maximize = layout.ReadBool("WindowMaximized", false) ||
                        (isMaximized() && DesktopOptions(workbench_->settings.Environment()).StandupMaximized);
  // The window manager wouldn't move a maximized window, but the toolkit would draw it as if it had.
  if (!maximize || !isMaximized()) {
    // The maximized state is left first and taken up again last, so that the geometry set between
    // them is the one the window returns to.
    const Qt::WindowStates normal = windowState() & ~Qt::WindowMaximized;
    setWindowState(normal);
    // Without a stored width the layout is taken to hold no place, and the geometry isn't set.
    if (layout.GetValueByName("WindowWidth")) {
      storedPlace_ = FitOnMonitor(bounds);
      // Both are kept, since SaveLayout has to tell a shift made here from one made by the user.
      givenPlace_ = BesideOthers(storedPlace_);
      setGeometry(givenPlace_);
    }
    if (maximize) setWindowState(normal | Qt::WindowMaximized);
  }
  TellOthersPlace();
}

void TVexlorMainForm::RestoreLayout(const TORVConfigElement& layout) {
  if (!fullScreen_) RestorePlace(layout);
  topPanel_->setVisible(layout.ReadBool("ToolBarVisible", true));
  // On a smaller screen than before a panel would leave no room for the text.
  constexpr int smallest = 40, others = 250;
  // After a change of state the window may still have its old size, so the screen's is used.
  const bool fills = windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen);
  const QSize whole = fills ? screen()->availableSize() : size();
  const auto setPanel = [&](const char* visible, const char* position, TCuteSplitter& splitter) {
    const int room = splitter.orientation() == Qt::Horizontal ? whole.width() : whole.height();
    // A width of 1000 allows at most 750. At 200 the upper limit would be -50; the inner max
    // raises it to 40, as std::clamp needs a lower limit that isn't above the upper one.
    if (layout.GetValueByName(position))
      splitter.SetPanelSize(std::clamp(layout.ReadInteger(position), smallest, std::max(room - others, smallest)));
    splitter.SetCollapsed(!layout.ReadBool(visible, true));
  };
  setPanel("ProjectSplitterVisible", "ProjectSplitterPosition", *projectSplitter_);
  setPanel("PickingSplitterVisible", "PickingSplitterPosition", *pickingSplitter_);
  const std::string side = layout.ReadString("ProjectWindowSide", "");
  if (SameText(side, "Left") || SameText(side, "Right")) SetProjectPanelAlign(SameText(side, "Right"));
}

void TVexlorMainForm::TellOthersPlace() const {
  ChangeOwnInstance([this](Instance& own) {
    // Taken without the frame, like the bounds for setGeometry with which BesideOthers compares
    // it.
    const QPoint corner = geometry().topLeft();
    // Cleared first, so that a maximized or full screen window leaves none.
    own.corner.reset();
    if (!(windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen))) own.corner = {corner.x(), corner.y()};
  });
}

// Full screen

void TVexlorMainForm::EnterFullScreen() {
  timePanel_->MakeOpaque();
  const DesktopOptions desktop(workbench_->settings.Environment());
  const auto kind = static_cast<PullPanel::Kind>(desktop.PullSideAnimationKind.Get());
  fullScreen_ = std::make_unique<FullScreenPanels>(*centralWidget(), kind, desktop.PullSideAnimationTime);
  fullScreen_->OnGone = [this] { SetFocusToMainWindow(false); };
  // Each panel is taken along only if its option is set. The others keep their places in the
  // window and their pointers stay null, which LeaveFullScreen and the methods that show a panel
  // test.
  if (desktop.FullScreenPullUp) {
    fullScreen_->top = fullScreen_->NewPanel(Qt::TopEdge);
    fullScreen_->toolBar = topPanel_;
    fullScreen_->top->Add(*topPanel_);
  }
  if (desktop.FullScreenPullLeft) {
    fullScreen_->side = fullScreen_->NewPanel(projectSplitter_->PanelPlace() ? Qt::RightEdge : Qt::LeftEdge);
    fullScreen_->side->SetSize(projectSplitter_->PanelSize() + projectSplitter_->handleWidth());
    fullScreen_->side->Add(*projectSplitter_->TakePanel(), 1);
  }
  if (desktop.FullScreenPullDown) {
    fullScreen_->bottom = fullScreen_->NewPanel(Qt::BottomEdge);
    // A hidden picking panel has no size worth taking over; otherwise the bottom row's height is
    // added, because both share this pull panel.
    if (!pickingPanel_->isHidden())
      fullScreen_->bottom->SetSize(pickingSplitter_->PanelSize() + pickingSplitter_->handleWidth() +
                                   bottomPanel_->height());
    fullScreen_->bottom->Add(*pickingSplitter_->TakePanel(), 1);
    fullScreen_->bottom->Add(*bottomPanel_);
  }

  // Kept so that LeaveFullScreen can return to a maximized window as well as to a normal one.
  stateBeforeFullScreen_ = windowState();
  // The screen that holds the centre of the window.
  const QScreen* wanted = QApplication::screenAt(frameGeometry().center());
  if (!wanted) wanted = QApplication::primaryScreen();
  // Full screen fills the screen that the window is on, so it goes there first.
  if (wanted != screen()) move(wanted->geometry().topLeft());
  showFullScreen();
  workbench_->tabs.FocusActiveDocument();
}

void TVexlorMainForm::LeaveFullScreen() {
  timePanel_->MakeOpaque();
  // From here on fullScreen_ is null and the other methods see the normal window. The panels
  // themselves live until this method ends; by then their contents must be back in the window,
  // since Qt deletes children with their parent.
  const std::unique_ptr<FullScreenPanels> panels = std::move(fullScreen_);
  auto* rows = static_cast<QVBoxLayout*>(centralWidget()->layout());
  // The tool bar goes back above the rest; the bottom row is added at the end of the layout.
  if (panels->top) rows->insertWidget(0, topPanel_);
  if (panels->side) projectSplitter_->PutPanel(leftPanel_);
  if (panels->bottom) {
    pickingSplitter_->PutPanel(pickingPanel_);
    rows->addWidget(bottomPanel_);
  }
  setWindowState(stateBeforeFullScreen_);
  workbench_->tabs.FocusActiveDocument();
}

void TVexlorMainForm::HideAllPullPanels() {
  if (fullScreen_) fullScreen_->HideAll();
}

}  // namespace vexlor
