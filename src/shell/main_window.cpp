/*
 * Builds the main window and ties it to the rest of the program. The constructor only makes the
 * widgets; Attach then brings in the workbench and connects its parts through callbacks, so keys,
 * tabs and settings have no effect before it. A key goes from KeyPreview to a command, to the
 * menus or on to the focused control, which plug-ins and scripts may influence on the way. Tab and
 * Escape move the keyboard between the panes and the text. Work that would disturb an event still
 * being handled waits for the next turn of the event loop.
 */
#include "shell/main_window.h"

#include "controls/cute_splitter.h"
#include "controls/file_drag.h"
#include "controls/menu_view.h"
#include "controls/text_drag.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/input.h"
#include "platform/text.h"
#include "shell/classic_tabs.h"
#include "shell/clock_panel.h"
#include "shell/full_screen.h"
#include "shell/input_method_rules.h"
#include "shell/key_preview.h"
#include "shell/menu_panel.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"
#include "workbench/tab_strip.h"
#include "workbench/tool_bar.h"

namespace vexlor {

TVexlorMainForm::TVexlorMainForm() {
  SetMainWindow(this);
  BuildLayout();
}

TVexlorMainForm::~TVexlorMainForm() {
  SetMainWindow(nullptr);
}

void TVexlorMainForm::Attach(Workbench& workbench) {
  // Set first, since the Bind methods below and their callbacks read it. Attach is meant for one
  // call: a second one would install another KeyPreview and add the handlers twice.
  workbench_ = &workbench;
  const DesktopFont mainFont(workbench.settings.Environment(), "Main");
  setFont(mainFont.Font());
  if (mainFont.Chosen()) QApplication::setFont(mainFont.Font(), "QMenu");  // menus have none from what is below them
  workbench.menus.ShowIn(*menuBar());
  topPanel_->layout()->addWidget(&workbench.toolBar);
  editorPopupMenu_ = new MenuView(workbench.menus.EditorPopupMenu, this);
  menuPanel_->Attach(workbench);
  BindTabs();
  BindKeys();
  BindStatus();
  BindDocumentWindowCommands();
  BindPanelCommands();
  workbench.settings.OnApply([this] { ApplySettings(); });
  // When the desktop turns dark or light, the colours of the settings depend on it.
  paletteTimer_.setSingleShot(true);
  paletteTimer_.callOnTimeout(this, [&settings = workbench.settings] {
    settings.WhenUnused([&settings] { settings.ApplyEnvironment(); });
  });
  workbench.project.OnName.Add(this, [this] {
    const QString file = ToUnicode(workbench_->project.FileName());
    menuPanel_->setText(file.isEmpty() ? u"Vexlor"_s : ToUnicode(workbench_->project.Name()));
    menuPanel_->setToolTip(HintText((file.isEmpty() ? QString() : file + u'\n') +
                                    u"<ｸﾘｯｸ> … プロジェクトダイアグラムを表示\n"
                                    u"<Alt>+<ｸﾘｯｸ> … 直前の Vexlor に切替\n"
                                    u"<Ctrl>+<ｸﾘｯｸ> … プロジェクトのフォルダを開く\n"
                                    u"<Shift>+<Ctrl>+<ｸﾘｯｸ> … プロジェクト一覧の 左寄せ／右寄せ の切替"_s));
    // The caption holds the project's name too, so it has to be made anew although the document is
    // the same.
    workbench_->tabs.UpdateMainCaption();
  });
}

// From top to bottom: the tool bar's panel, a splitter with the side panel and the documents above
// the picking lists, and the status row. The panels that depend on the workbench stay empty until
// Attach or others fill them.
void TVexlorMainForm::BuildLayout() {
  setAcceptDrops(true);
  auto column = [](QWidget* parent) {
    auto* layout = new QVBoxLayout(parent);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    return layout;
  };
  auto* all = new QWidget;
  QVBoxLayout* rows = column(all);
  setCentralWidget(all);

  topPanel_ = new QWidget;
  column(topPanel_);
  rows->addWidget(topPanel_);

  pickingSplitter_ = new TCuteSplitter(Qt::Vertical, 1);
  projectSplitter_ = new TCuteSplitter(Qt::Horizontal, 0);
  pickingPanel_ = new QWidget;
  column(pickingPanel_);
  pickingSplitter_->addWidget(projectSplitter_);
  pickingSplitter_->addWidget(pickingPanel_);
  // Added height goes to the upper part, so the picking lists keep theirs when the window grows.
  pickingSplitter_->setStretchFactor(0, 1);
  rows->addWidget(pickingSplitter_, 1);

  leftPanel_ = new QWidget;
  leftPageControl_ = new QTabWidget;
  leftPageControl_->setUsesScrollButtons(false);  // the panel is at least as wide as its tabs
  leftPageControl_->tabBar()->installEventFilter(this);
  menuPanel_ = new MenuPanel;
  QVBoxLayout* leftRows = column(leftPanel_);
  leftRows->addWidget(menuPanel_);
  leftRows->addWidget(leftPageControl_);
  auto* documents = new QWidget;
  documentRows_ = column(documents);
  projectSplitter_->addWidget(leftPanel_);
  projectSplitter_->addWidget(documents);
  // Added width goes to the documents in the same way, and the side panel keeps its own.
  projectSplitter_->setStretchFactor(1, 1);
  projectSplitter_->setSizes({160, 1000});
  pickingPanel_->hide();  // until it has the picking lists

  topTabPanel_ = new QWidget;
  auto* tabRow = new QHBoxLayout(topTabPanel_);
  tabRow->setContentsMargins(0, 0, 0, 0);
  tabRow->setSpacing(0);
  tabStrip_ = new TabStrip;
  tabStrip_->setObjectName(u"TabStrip"_s);
  tabRow->addWidget(tabStrip_, 1);
  classicTabs_ = new ClassicTabs(*tabStrip_);
  classicTabs_->setObjectName(u"TabControl"_s);
  tabRow->addWidget(classicTabs_, 1);
  documentRows_->addWidget(topTabPanel_);

  mdiArea_ = new QMdiArea;
  mdiArea_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setBackground(QBrush(Qt::NoBrush));  // calm, in the window's own colour
  documentRows_->addWidget(mdiArea_, 1);
  clientPanel_ = new QStackedWidget;
  // Shares its place with the MDI area, and starts hidden so that the area gets all the room.
  clientPanel_->hide();
  documentRows_->addWidget(clientPanel_, 1);

  bottomPanel_ = new QWidget;
  auto* bottomRow = new QHBoxLayout(bottomPanel_);
  bottomRow->setContentsMargins(4, 1, 0, 1);
  bottomRow->setSpacing(4);
  listButtons_ = new QHBoxLayout;
  listButtons_->setSpacing(1);
  bottomRow->addLayout(listButtons_);
  bottomStatusBar_ = new QLabel;
  bottomStatusBar_->setTextFormat(Qt::PlainText);
  // Ignored lets the label be narrower than its text. Otherwise a long status text would force the
  // whole window wider.
  bottomStatusBar_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  bottomRow->addWidget(bottomStatusBar_, 1);
  timePanel_ = new ClockPanel;
  timePanel_->setObjectName(u"TimePanel"_s);
  bottomRow->addWidget(timePanel_);
  bottomRow->addWidget(new QSizeGrip(bottomPanel_), 0, Qt::AlignBottom);
  rows->addWidget(bottomPanel_);

  // On a small screen the window fills nearly all of it.
  resize((screen()->availableSize() - QSize(40, 60)).boundedTo({1200, 900}));
}

void TVexlorMainForm::AddTabButton(QWidget& button) {
  topTabPanel_->layout()->addWidget(&button);
}

void TVexlorMainForm::ShowProjectMenu(TMenuItem& menu) {
  menuPanel_->SetMacroMenu(menu);
}

void TVexlorMainForm::AddBar(QWidget& bar) {
  // A bar is hidden on arrival and has to be shown by whoever uses it. Bars stand below the
  // documents in the order they were added.
  bar.hide();
  documentRows_->addWidget(&bar);
}

void TVexlorMainForm::BindTabs() {
  TAppTabControl& tabs = workbench_->tabs;
  DocumentHost& host = workbench_->documents;
  tabs.OnChanging.Add(this, [&host](int index) {
    if (host.events.plugins) host.events.plugins->Raise(PluginEvent::TabChanging, index);
    if (host.events.scripts) host.events.scripts->ExecuteMacroEvent("TAB_ACTIVE_CHANGING");
  });
  tabs.OnChanged.Add(this, [&host] { host.events.Raise(PluginEvent::TabChanged, "TAB_ACTIVE_CHANGED"); });
  tabs.OnMainCaption = [this](const QString& document) { ShowCaption(document); };
  tabs.OnActivated.Add(this, [this, &tabs](TMDIChildWrapper& document) {
    // The notifier has told already what changed, but the user may not have decided then.
    if (!document.AskAgain() && workbench_->dataModule.FileNotifier()) return;
    if (document.NewOutsideChange()) tabs.FocusActiveDocument();  // so that he sees what he is asked about
    document.CheckTimeStamp(false, 0);
  });
  tabs.OnDockActive = [this] {
    // The document is looked up only when the timer fires, not now: by then it may be closed,
    // another may be current, or the program may be on its way down.
    QTimer::singleShot(0, this, [this] {
      TMDIChildWrapper* current = workbench_->tabs.CurrentDocument();
      if (workbench_->documents.phase == ProgramPhase::TakingDown || !current) return;
      Guard([&] {
        current->Activate();
        current->Window()->DockToClientPanel();
        workbench_->tabs.FocusActiveDocument();
      });
    });
  };
  tabStrip_->OnDragOut = [this, &tabs](int index) {
    const TMDIChildWrapper* document = tabs.Document(index);
    if (!document) return;
    // An untitled document has no file to name, so its tab is dragged with an empty text and is
    // known only by its caption.
    const std::string file = document->IsUntitled() ? "" : GetDocumentFileName(*document);
    (new TTextDragControlObject(tabStrip_, TTextDragControlObject::Tab, QByteArray::fromStdString(file),
                                palette().color(QPalette::Base), font(), tabStrip_->At(index).caption))
        ->exec(Qt::MoveAction);
  };
  tabStrip_->OnMiddleClick = [&tabs](int index) {
    Guard([&] { tabs.CloseDocument(tabs.Document(index), Asking::All); });
  };
}

void TVexlorMainForm::ShowCaption(const QString& document) {
  // With a project named demo and the document a.txt this gives "Vexlor - demo - [a.txt]". Without
  // a document the brackets are left out, without a project the middle part.
  QString caption = u"Vexlor"_s;
  if (!workbench_->project.FileName().empty()) caption += u" - "_s + ToUnicode(workbench_->project.Name());
  setWindowTitle(document.isEmpty() ? caption : caption + u" - [%1]"_s.arg(document));
}

void TVexlorMainForm::BindKeys() {
  // Plug-ins and scripts may put another key in the place of the present one, which scripts read.
  DocumentHost& host = workbench_->documents;
  // Plug-ins come first and scripts see their result. If a plug-in turns 65 into 66, the scripts
  // read 66 from the shared field. If they then store 0 there, the key returns to KeyPreview as 0
  // and is swallowed.
  auto fire = [&host](PluginEvent event, const char* label, auto& shared, auto& key, auto... shift) {
    if (host.events.plugins) host.events.plugins->Raise(event, key, shift...);
    if (!host.events.scripts) return;
    shared = key;
    host.events.scripts->FireScriptEvent(label);
    key = shared;
  };
  // This object and the KeyPreview are children of the window, which deletes them, so no pointer
  // is kept.
  new InputMethodRules(this);
  auto* preview = new KeyPreview(*this);
  // Comes up to twice for a key: first with `run` false, only to ask whether the key is taken,
  // then with `run` true at the press. Both answers have to agree, or a key is claimed and then
  // nothing happens.
  preview->OnShortCut = [this, &host](const QKeyEvent& event, bool run) {
    const TShortCut shortCut = ToShortCut(event);
    // False leaves the key to the list or tree that has the keyboard, which can use it for itself.
    if (WritesUnseen(shortCut)) return false;
    if (!HandleShortCut(shortCut, run)) return OpenMenus(shortCut, run);
    // The macro is told at the question and not again at the press, so one key isn't counted
    // twice.
    if (TKeyMacro* macro = host.keyMacro; !run && macro && macro->HasKeyboard()) macro->KeyTaken(event);
    return true;
  };
  // `fire` is copied into this and the next two handlers, because it is a local that ends with
  // BindKeys. The host is only referred to and has to outlive them.
  preview->OnKeyDown = [=, &host](std::uint16_t& key, std::uint8_t shift) {
    fire(PluginEvent::KeyDown, "KEYDOWN", host.events.keyCode, key, shift);
  };
  preview->OnKeyUp = [=, &host](std::uint16_t& key, std::uint8_t shift) {
    fire(PluginEvent::KeyUp, "KEYUP", host.events.keyCode, key, shift);
  };
  preview->OnKeyPress = [=, &host](char& character) {
    fire(PluginEvent::KeyPress, "KEYPRESS", host.events.keyPressCode, character);
  };
}

// Whether the key would write into the text while the keyboard is in a panel beside it.
bool TVexlorMainForm::WritesUnseen(TShortCut shortCut) const {
  const QWidget* const focus = QApplication::focusWidget();
  // With no focus widget neither panel is an ancestor, so the answer is false and the command may
  // run.
  if (!leftPanel_->isAncestorOf(focus) && !pickingPanel_->isAncestorOf(focus)) return false;
  const TAction* const command = workbench_->commands.CommandOf(shortCut);
  return command && WritesIntoText(*command);
}

// Whether the key has a command that could run if nothing else did.
bool TVexlorMainForm::WaitsForEnd(TShortCut shortCut) {
  // The jobs are taken out only for the question, so that CommandOf answers as if nothing ran.
  // They have to be back before Update, which otherwise would set the action's state for an idle
  // program.
  const RunningJobs running = std::exchange(workbench_->running, {});
  TAction* const action = workbench_->commands.CommandOf(shortCut);
  workbench_->running = running;
  if (action) action->Update();
  return action;
}

namespace {

QString TellWhatRuns(const RunningJobs& running, const Commands& commands) {
  // Something must be running, which HandleShortCut checks beforehand: the last case stands for
  // whatever is neither a project nor a file search. If several run, the project is named first.
  // The second value is the command whose key is shown as the one to stop the job.
  const auto [what, stop] = running.project      ? std::pair(u"プロジェクトを実行中"_s, "ProjectExecute1")
                            : running.fileSearch ? std::pair(u"ファイル検索中"_s, "FindFile1")
                                                 : std::pair(u"ファイル置換中"_s, "ReplaceFile1");
  const std::string key = ShortCutToText(commands.FindMenuTag(stop)->ShortCut());
  return what + u"のため、終わるまで使用できません."_s +
         (key.empty() ? QString() : u" (%1 で停止)"_s.arg(ToUnicode(key)));
}

}  // namespace

bool TVexlorMainForm::HandleShortCut(TShortCut shortCut, bool run) {
  const Commands& commands = workbench_->commands;
  // When only asked, having a command is enough. At the press the result of Execute counts, and a
  // false one lets the key go on to the menus or the control.
  if (TAction* action = commands.CommandOf(shortCut)) return !run || action->Execute();
  // A key whose command is only blocked by a running job is taken as well. The user is told why
  // nothing happens, and the key isn't passed on to the text.
  if (!workbench_->running.Any() || !WaitsForEnd(shortCut)) return false;
  if (run) workbench_->status.ShowStatus(FromUnicode(TellWhatRuns(workbench_->running, commands)));
  return true;
}

// Many keyboards have no menu key. What is chosen there is in no keyboard macro, and neither is the key.
bool TVexlorMainForm::OpenMenus(TShortCut shortCut, bool run) {
  // The function keys are numbered in a row, so this is F10. With Shift it opens the context menu,
  // alone the menu bar.
  constexpr TShortCut key = VK_F1 + 9;
  const bool context = shortCut == (scShift | key);
  // An empty menu bar leaves the key alone. The call of first() further down relies on this check.
  if (!context && (shortCut != key || menuBar()->actions().isEmpty())) return false;
  // Sent to the native window and not to a widget: the toolkit passes a context menu event from
  // the keyboard on to the widget with the focus, so the positions can stay empty. The event queue
  // takes over the event and deletes it.
  if (run && context)
    QCoreApplication::postEvent(windowHandle(), new QContextMenuEvent(QContextMenuEvent::Keyboard, {}, {}));
  else if (run)
    menuBar()->setActiveAction(menuBar()->actions().first());
  return true;
}

void TVexlorMainForm::BindStatus() {
  StatusLine& status = workbench_->status;
  status.OnText = [this](const QString& text) { bottomStatusBar_->setText(text); };
  status.OnActivity = [this](const char* activity) { timePanel_->ShowActivity(QString::fromLatin1(activity)); };
  timePanel_->OnInsert = [this](const QString& text) {
    TMDIChildWrapper* current = workbench_->tabs.CurrentDocument();
    // The document is looked up at the click, as it changes while the clock stays. Without one, or
    // without its window, nothing is inserted.
    if (current && current->Window()) Guard([&] { current->Window()->SetSelText(FromUnicode(text)); });
  };
}

void TVexlorMainForm::ApplySettings() {
  TORVConfigFile& environment = workbench_->settings.Environment();
  timePanel_->setFont(DesktopFont(environment, "Clock").Font());
  for (QWidget* tabs : std::initializer_list<QWidget*>{tabStrip_, classicTabs_})
    tabs->setFont(DesktopFont(environment, "Tab").Font());
  // Reaches only the trees that are in the side pages now. One added later keeps its own font
  // until the settings are applied again.
  for (QTreeView* tree : leftPageControl_->findChildren<QTreeView*>())
    tree->setFont(DesktopFont(environment, "Project").Font());
  const DesktopOptions desktop(environment);
  timePanel_->setVisible(desktop.DisplayClock);
  tabStrip_->SetSmoothScrolling(desktop.SmoothTabControl);
  classicTabs_->SetLook(desktop.OldTabFormat, !desktop.IgnoreOldTabColors);
  classicTabs_->SetShown(desktop.DisplayOldTabControl);
  workbench_->tabs.SetSingleDisplayMode(desktop.SingleDisplayMode, LastUsedDocuments());
}

void TVexlorMainForm::SetFocusToMainWindow(bool bringToFront) {
  // Only the minimized bit is cleared, so a window that was maximized before comes back maximized.
  if (isMinimized()) setWindowState(windowState() & ~Qt::WindowMinimized);
  // An open modal dialog stays in front, since the window behind it couldn't be used anyway.
  if (bringToFront && !QApplication::activeModalWidget()) {
    raise();
    activateWindow();
  }
  if (isEnabled()) workbench_->tabs.FocusActiveDocument();
}

void TVexlorMainForm::ReturnToText() {
  // The panels go first. What moves the keyboard while they go is then overruled by the next call,
  // which ends in the text.
  HideAllPullPanels();
  SetFocusToMainWindow(false);
}

void TVexlorMainForm::showEvent(QShowEvent* event) {
  QMainWindow::showEvent(event);
  // Spontaneous events come from the window system, for instance when a minimized window returns.
  // They don't count as the first show.
  if (!OnFirstShow || event->spontaneous()) return;
  // The room of a document's icon, so that the menus don't move when the first one opens.
  auto* iconRoom = new QLabel;
  iconRoom->setFixedSize(16, 16);
  menuBar()->setCornerWidget(iconRoom, Qt::TopLeftCorner);
  // A widget put into a window that is already visible stays hidden until it is shown itself.
  iconRoom->show();
  // The member is emptied before the call, so the function runs once even if it makes the window
  // show again.
  std::exchange(OnFirstShow, nullptr)();
}

void TVexlorMainForm::closeEvent(QCloseEvent* event) {
  // Without a query set the window simply closes. A false answer ignores the event, and the window
  // stays.
  event->setAccepted(!OnCloseQuery || OnCloseQuery());
}

// Escape leads back to the text from everything around it. What is typed next would be lost there, or change an entry.
void TVexlorMainForm::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape) return QMainWindow::keyPressEvent(event);
  Guard([this] { ReturnToText(); });
}

bool TVexlorMainForm::event(QEvent* event) {
  // A menu's hint takes the place of the status text for as long as it shows.
  if (event->type() == QEvent::StatusTip && workbench_) {
    QString tip = static_cast<QStatusTipEvent*>(event)->tip();
    // An empty tip means that the menu's hint is over, so the status line writes its own text
    // again.
    if (tip.isEmpty())
      workbench_->status.Refresh();
    else
      bottomStatusBar_->setText(tip);
    return true;
  }
  // Each of these events starts the timer over, so several in quick succession lead to one new
  // reading of the colours.
  if (event->type() == QEvent::ApplicationPaletteChange) paletteTimer_.start();
  // OnEvent gets the ordinary handling as a function. It can act before or after it or leave it
  // out, and its result is what the toolkit sees.
  const auto handle = [&] { return QMainWindow::event(event); };
  return OnEvent ? OnEvent(*event, handle) : handle();
}

// The letter of a side page leads into the page: the tab bar alone would only show it, and the next keys edit the text.
bool TVexlorMainForm::eventFilter(QObject* object, QEvent* event) {
  // Queued, because this filter runs before the tab bar has handled the letter. When the call
  // comes, the new page is the current one and gets the keyboard instead of the old one.
  if (event->type() == QEvent::Shortcut)
    QMetaObject::invokeMethod(this, &TVexlorMainForm::SetFocusToSideWindow, Qt::QueuedConnection);
  return QMainWindow::eventFilter(object, event);
}

// Tab leads back to the text. With Shift, or without a text, it leads on to the next pane.
bool TVexlorMainForm::focusNextPrevChild(bool next) {
  const QWidget* const focus = QApplication::focusWidget();
  // A pane counts when the keyboard is in it or on the pane itself. A pane that doesn't exist
  // gives false.
  const auto in = [focus](const QWidget* pane) {
    return focus && pane && (pane == focus || pane->isAncestorOf(focus));
  };
  const bool side = in(leftPageControl_->currentWidget());
  const bool search = focus && focus->objectName() == u"IncrementalSearchEd";
  const bool filter = in(findChild<QWidget*>(u"PickingFilterPanel"_s));
  // The filter is kept apart from the lists, because Tab and Shift+Tab lead elsewhere from there.
  const bool list = !filter && in(pickingPanel_);
  std::function<void()> go;
  // The filter isn't among these, so a plain Tab in it takes the toolkit's way to the next widget.
  if ((side || search || list) && next && workbench_->tabs.CurrentDocument()) {
    go = [this] { ReturnToText(); };
  } else if (side) {
    go = [&] {
      // In the full-screen display the pull panels go back first, so the pane being left doesn't
      // stay out beside the next one. The same holds for the way from the filter below.
      if (fullScreen_) ReturnToText();
      const QWidget* bar = findChild<QWidget*>(u"IncrementalSearchPanel"_s);
      // The search field is next only if its bar shows and its command runs. If either fails, the
      // way leads straight on to the bottom.
      if (!bar || bar->isHidden() || !workbench_->commands.Run("IncrementalSearch1")) SetFocusToBottomWindow();
    };
  } else if (search) {
    go = [this] { SetFocusToBottomWindow(); };
  } else if (list && !next) {
    go = [this] { workbench_->commands.Run("FindPicking1"); };
  } else if (filter && !next) {
    go = [&] {
      if (fullScreen_) ReturnToText();
      SetFocusToSideWindow();
    };
  }
  // Nothing was chosen when the keyboard is in the text, or in a list with Tab pressed and no
  // document open. The toolkit then picks the next widget.
  if (!go) return QMainWindow::focusNextPrevChild(next);
  Guard(go);
  // True tells the toolkit that the focus has been dealt with, so it doesn't move it once more.
  return true;
}

void TVexlorMainForm::dragEnterEvent(QDragEnterEvent* event) {
  // Only a drag with files or other addresses is taken up here. Text and the like is left
  // unaccepted.
  if (event->mimeData()->hasUrls()) AcceptFiles(*event);
}

void TVexlorMainForm::dragMoveEvent(QDragMoveEvent* event) {
  AcceptFiles(*event);
}

void TVexlorMainForm::dropEvent(QDropEvent* event) {
  AcceptFiles(*event);
  // The program that the files come from waits until the drop is over.
  QTimer::singleShot(0, this, [this, names = FilesOf(event->mimeData()->urls())] {
    // The names were read from the drop before the timer was set, since its data may be gone when
    // this runs.
    Guard([&] {
      if (OnDropFiles) OnDropFiles(names);
    });
  });
}

}  // namespace vexlor
