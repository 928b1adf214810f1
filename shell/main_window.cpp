#include "shell/main_window.h"

#include "controls/cute_splitter.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/file_notifier.h"
#include "editor/editor.h"
#include "editor/key_macro.h"
#include "foundation/messages.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "shell/classic_tabs.h"
#include "shell/clock_panel.h"
#include "shell/full_screen.h"
#include "shell/history_tree.h"
#include "shell/key_preview.h"
#include "shell/menu_panel.h"
#include "shell/program_macros.h"
#include "shell/program_menus.h"
#include "shell/splash.h"
#include "shell/tab_strip.h"
#include "shell/text_drag.h"

namespace vexlor {

namespace {

void SetUpTree(TORVConfigFile& file, const char* caption, const char* version) {
  file.Top()->SetCaption(caption);
  file.Top()->WriteString("Version", version);
  file.PatchDisabled = true;
  file.SetModified(false);
}

// Lists the open files: in a plain menu, and in the program's own on the right and the middle button.
class FileListButton : public QToolButton {
 public:
  explicit FileListButton(TVexlorMainForm& program) : program_(program) {
    setArrowType(Qt::DownArrow);
    setAutoRaise(true);
    setFocusPolicy(Qt::NoFocus);
    setToolTip(QStringLiteral("アクティブ選択"));
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  }

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    const bool left = event->button() == Qt::LeftButton, middle = event->button() == Qt::MiddleButton;
    const bool other = event->modifiers() & (Qt::ShiftModifier | Qt::AltModifier | Qt::ControlModifier);
    setDown(true);
    Guard([&] { program_.PopupFileSelectActive(left, middle != other); });
    setDown(false);
  }

 private:
  TVexlorMainForm& program_;
};

}  // namespace

TVexlorMainForm::TVexlorMainForm(TVexlorDataModule& dataModule, std::vector<std::string> arguments)
    : dataModule_(dataModule), arguments_(std::move(arguments)) {
  SetMainWindow(this);
  BuildLayout();
  SetUpTree(project_, "Vexlor.ProjectFile", "Talvern-2013.05.31");
  SetUpTree(desktop_, "Vexlor.DesktopFile", "Talvern-2015.02.22");
  environment_.PatchDisabled = true;
  LoadEnvironment();

  tabs_ = std::make_unique<TAppTabControl>(*tabStrip_);
  editorProps_ = std::make_unique<TEditorProps>();
  host_.reset(new DocumentHost{.tabs = *tabs_,
                               .frame = *this,
                               .project = *this,
                               .editorProps = *editorProps_,
                               .environmentConfig = environment_,
                               .dataModule = &dataModule_});
  keyMacro_ = std::make_unique<TKeyMacro>();
  keyMacro_->ShowDialog = true;
  toolMacros_ = std::make_unique<ProgramMacros>(*this);
  BindTabs();
  BindKeys(*this);
  BuildCommands();
  BindDialogLook();
  BindHistory();
  dataModule_.OnNotifierStarted = [this](TFileNotifier& notifier) {
    notifier.IsBusy = [this] { return running.Any(); };
    notifier.OnChange = [this] { CheckFiles(); };
    for (int i = 0; i < tabs_->Count(); ++i) notifier.Add(tabs_->Document(i));
  };
  if (TFileNotifier* notifier = dataModule_.FileNotifier()) dataModule_.OnNotifierStarted(*notifier);

  applyTimer_.setSingleShot(true);
  connect(&applyTimer_, &QTimer::timeout, this, [this] { Guard([this] { ApplyEnvironment(); }); });
  connect(qApp, &QApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
    Guard([&] { state == Qt::ApplicationActive ? Activated() : Deactivated(); });
  });
  listener_ = std::make_unique<InstanceListener>(
      [this](quint32 order, const QByteArray& data, int) { return CarryOutOrder(order, data); });
  SetProjectFileName({});
}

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
  pickingSplitter_->setStretchFactor(0, 1);
  rows->addWidget(pickingSplitter_, 1);

  leftPanel_ = new QWidget;
  leftPageControl_ = new QTabWidget;
  menuPanel_ = new MenuPanel(*this);
  QVBoxLayout* leftRows = column(leftPanel_);
  leftRows->addWidget(menuPanel_);
  leftRows->addWidget(leftPageControl_);
  historyTreeView_ = new HistoryTree(desktop_);
  leftPageControl_->addTab(historyTreeView_, QStringLiteral("履歴(&R)"));
  auto* documents = new QWidget;
  QVBoxLayout* documentRows = column(documents);
  projectSplitter_->addWidget(leftPanel_);
  projectSplitter_->addWidget(documents);
  projectSplitter_->setStretchFactor(1, 1);
  projectSplitter_->setSizes({160, 1000});
  pickingPanel_->hide();  // until it has the picking lists

  topTabPanel_ = new QWidget;
  auto* tabRow = new QHBoxLayout(topTabPanel_);
  tabRow->setContentsMargins(0, 0, 0, 0);
  tabRow->setSpacing(0);
  tabStrip_ = new TabStrip;
  tabRow->addWidget(tabStrip_, 1);
  classicTabs_ = new ClassicTabs(*tabStrip_);
  tabRow->addWidget(classicTabs_, 1);
  fileSelectActiveBtn_ = new FileListButton(*this);
  tabRow->addWidget(fileSelectActiveBtn_);
  auto* close = new QToolButton;  // FileCloseBtn
  close->setIcon(style()->standardIcon(QStyle::SP_TitleBarCloseButton));
  close->setAutoRaise(true);
  close->setFocusPolicy(Qt::NoFocus);
  close->setToolTip(QStringLiteral("閉じる"));
  close->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  connect(close, &QToolButton::clicked, this, [this] { Guard([this] { MenuFileClose(); }); });
  tabRow->addWidget(close);
  documentRows->addWidget(topTabPanel_);

  mdiArea_ = new QMdiArea;
  mdiArea_->setHorizontalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
  mdiArea_->setBackground(palette().color(QPalette::Dark));
  documentRows->addWidget(mdiArea_, 1);
  clientPanel_ = new QStackedWidget;
  clientPanel_->hide();
  documentRows->addWidget(clientPanel_, 1);

  bottomPanel_ = new QWidget;
  auto* bottomRow = new QHBoxLayout(bottomPanel_);
  bottomRow->setContentsMargins(4, 1, 0, 1);
  bottomRow->setSpacing(4);
  bottomStatusBar_ = new QLabel;
  bottomStatusBar_->setTextFormat(Qt::PlainText);
  bottomStatusBar_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  bottomRow->addWidget(bottomStatusBar_, 1);
  timePanel_ = new ClockPanel;
  timePanel_->OnInsert = [this](const QString& text) {
    TMDIChildWrapper* current = tabs_->CurrentDocument();
    if (current && current->Window()) Guard([&] { current->Window()->SetSelText(FromUnicode(text)); });
  };
  bottomRow->addWidget(timePanel_);
  bottomRow->addWidget(new QSizeGrip(bottomPanel_), 0, Qt::AlignBottom);
  rows->addWidget(bottomPanel_);

  QSize room = screen()->availableSize();
  resize(std::min(room.width() * 4 / 5, 1200), std::min(room.height() * 4 / 5, 900));
}

void TVexlorMainForm::BindTabs() {
  tabs_->SetHost(*host_);
  tabs_->OnChanging = [this](int) {
    if (host_->events.scripts) host_->events.scripts->ExecuteMacroEvent("TAB_ACTIVE_CHANGING");
  };
  tabs_->OnChanged = [this] {
    if (host_->events.scripts) host_->events.scripts->ExecuteMacroEvent("TAB_ACTIVE_CHANGED");
  };
  tabs_->OnMainCaption = [this](const QString& document) {
    setWindowTitle(document.isEmpty() ? mainCaption_ : mainCaption_ + QStringLiteral(" - [%1]").arg(document));
  };
  tabs_->OnFocus = [this] { TakeKeysFromPanel(); };
  tabs_->OnActivated = [this](TMDIChildWrapper& document) {
    // The notifier has told already what changed.
    if (!dataModule_.FileNotifier()) document.CheckTimeStamp(false, 0);
  };
  tabs_->OnDockActive = [this] {
    QTimer::singleShot(0, this, [this] {
      TMDIChildWrapper* current = tabs_->CurrentDocument();
      if (host_->terminating || !current) return;
      Guard([&] {
        current->Activate();
        current->Window()->DockToClientPanel();
        tabs_->FocusActiveDocument();
      });
    });
  };
  tabStrip_->OnMenu = [this](int index, QPoint position) { Guard([&] { ShowTabMenu(index, position); }); };
  tabStrip_->OnDragOut = [this](int index) {
    (new TTextDragControlObject(tabStrip_, index, palette().color(QPalette::Base), font(),
                                tabStrip_->At(index).caption))
        ->exec(Qt::MoveAction);
  };
  tabStrip_->OnMiddleClick = [this](int index) { Guard([&] { tabs_->CloseDocument(tabs_->Document(index)); }); };
}

void TVexlorMainForm::BindKeys(QWidget& window) {
  // Scripts read the key of the present event, and may put another in its place.
  auto fire = [this](const char* label, auto& shared, auto& key) {
    if (!host_->events.scripts) return;
    shared = key;
    host_->events.scripts->FireScriptEvent(label);
    key = shared;
  };
  auto* preview = new KeyPreview(window);
  preview->OnShortCut = [this](const QKeyEvent& event, bool run) {
    const TShortCut shortCut = ToShortCut(event);
    if (run) return RunShortCut(shortCut);
    if (!CommandOf(shortCut)) return false;
    if (keyMacro_->Control() && keyMacro_->Control()->hasFocus()) keyMacro_->KeyTaken(event);
    return true;
  };
  preview->OnKeyDown = [=, this](std::uint16_t& key, std::uint8_t) { fire("KEYDOWN", host_->events.keyCode, key); };
  preview->OnKeyUp = [=, this](std::uint16_t& key, std::uint8_t) { fire("KEYUP", host_->events.keyCode, key); };
  preview->OnKeyPress = [=, this](char& character) { fire("KEYPRESS", host_->events.keyPressCode, character); };
}

void TVexlorMainForm::SetFocusToMainWindow(bool bringToFront) {
  if (isMinimized()) setWindowState(windowState() & ~Qt::WindowMinimized);
  if (bringToFront) {
    QWidget* front = QApplication::activeWindow() ? QApplication::activeWindow() : this;
    front->raise();
    front->activateWindow();
  }
  if (isEnabled()) tabs_->FocusActiveDocument();
}

void TVexlorMainForm::BindKeyMacro(TEditor* editor) {
  keyMacro_->SetControl(editor);
}

// Subsystems above fill these in once they exist; until then there is nothing to do.
QPixmap TVexlorMainForm::BackgroundTile(QSize) {
  return {};
}
void TVexlorMainForm::CaretMoved(bool) {}
void TVexlorMainForm::KeepHeadingsOf(TMDIChildWrapper&) {}
TMDIChildWrapper* TVexlorMainForm::TagJump(const std::string&) {
  return nullptr;
}
TMDIChildWrapper* TVexlorMainForm::TagJumpMessage(TBoldMessageObject&) {
  return nullptr;
}
bool TVexlorMainForm::Pick(PickingList, const std::string&) {
  return false;
}
void TVexlorMainForm::ExecuteMacros(const std::string&, const std::string&) {}

}  // namespace vexlor
