/*
 * Makes the diagram's window and looks after its sheets, tabs, keys, status line and remembered
 * place. The constructor reads the sheets from the project before it builds the widgets, because
 * the panel and the grid button take their state from them. Clicks, letters and menus meet in a
 * few methods, such as SetActiveSheet, ShowMode and SetGridVisible, which keep sheets, buttons and
 * panel in step. Open shows the window and restores its place the first time, closeEvent saves it,
 * and CloseDiagram lets the sheets go. Marks from the source texts become boxes through
 * ChartMarking, which links each to its document.
 */
#include "diagram/diagram_window.h"

#include "controls/cute_splitter.h"
#include "controls/ex_header.h"
#include "controls/file_dialog.h"
#include "controls/menu_images.h"
#include "controls/menu_items.h"
#include "controls/scrolling_tabs.h"
#include "diagram/caption_editor.h"
#include "diagram/mark_pane.h"
#include "diagram/sheet_painter.h"
#include "documents/data_module.h"
#include "documents/document.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "foundation/monitors.h"
#include "foundation/text_helpers.h"
#include "picking/anchor_view.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/foreign_windows.h"
#include "platform/paths.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/dialog_colours.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// Opening the diagram is no change that the project has to be saved for.
template <class Work>
auto WithoutChange(TORVConfigFile& file, Work work) {
  // Puts back the flag as it was, even if the work throws. A project that had unsaved changes
  // before still has them.
  const bool modified = file.Modified();
  const auto keep = qScopeGuard([&] { file.SetModified(modified); });
  return work();
}

// The tabs of the sheets, which can also look like buttons.
class SheetTabs : public ScrollingTabs {
 public:
  // SetLook casts the TabStyle option to this, so the order must match the option's numbers.
  enum Look { Tabs, Buttons, FlatButtons };
  void SetLook(int look) {
    look_ = static_cast<Look>(look);
    update();
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    // The other looks are merely painted over the same tab rectangles. Clicking, dragging and
    // scrolling remain those of the tab bar.
    if (look_ == Tabs) return QTabBar::paintEvent(event);
    QStylePainter painter(this);
    for (int i = 0; i < count(); ++i) {
      QStyleOptionButton button;
      button.initFrom(this);
      // Leaves a gap between neighbouring buttons, which would otherwise touch.
      button.rect = tabRect(i).adjusted(1, 1, -1, -2);
      button.text = tabText(i);
      button.state.setFlag(i == currentIndex() ? QStyle::State_On : QStyle::State_Raised);
      // initFrom tells whether the mouse is over the bar as a whole, so the flag is set anew for
      // each button from the cursor's place.
      button.state.setFlag(QStyle::State_MouseOver, button.rect.contains(mapFromGlobal(QCursor::pos())));
      if (look_ == FlatButtons) button.features = QStyleOptionButton::Flat;
      painter.drawControl(QStyle::CE_PushButton, button);
    }
  }

 private:
  Look look_ = Tabs;
};

// The key under which a column's width is kept, such as "UuidHeaderWidth.1". RestorePane and
// SaveWindowState must both use it.
std::string ColumnWidth(int column) {
  return "UuidHeaderWidth." + std::to_string(column);
}

}  // namespace

TDiagramForm::TDiagramForm(Workbench& workbench, TodoWindow& todo)
    : workbench_(workbench),
      todo_(todo),
      actions_(
          workbench, todo, [this] { return GetActiveSheet(); }, [this](const std::string& text) { ShowStatus(text); }) {
  setObjectName(u"DiagramForm"_s);
  // Asking for the element and creating a first sheet may write into the project's file, which
  // mustn't count as a change by the user.
  WithoutChange(workbench.project.Config(), [this] {
    TORVConfigElement& sheets = *workbench_.project.Config().GetElement("Diagram/Sheets", true);
    sheets_ = std::make_unique<TChartSheets>(
        sheets, workbench_.settings.Environment(), [this](const std::string& error) { TellLater(error); },
        [this] { return workbench_.project.Folder(); });
    // There must be at least one sheet, since most methods use GetActiveSheet() without a test for
    // null. RemoveSheet keeps to the same rule.
    if (sheets_->Count() == 0) sheets_->Create(FromUnicode(u"(標準)"));
    sheets_->LoadViewState(Desktop());
  });
  BuildLayout();
  UpdateTabs();
  ApplyDiagramOptions();
  // Called once by hand for the present name, and from then on whenever the project gets another.
  FollowProject();
  workbench.project.OnName.Add(this, [this] { FollowProject(); });
}

TDiagramForm::~TDiagramForm() {
  CloseDiagram();
}

TORVConfigElement& TDiagramForm::Desktop() const {
  return *workbench_.project.Desktop().GetElement("Diagram", true);
}

// The hint holds two texts parted by a bar: the part before it becomes the tool tip, the part
// after it the status line's text. Without a bar both get the whole. The name matters too, as
// Letter finds the button by it.
QToolButton* TDiagramForm::AddTool(const char* name, const char* icon, const QString& hint,
                                   std::function<void()> click) {
  auto* button = new QToolButton(toolPanel_);
  button->setObjectName(QLatin1String(name));
  button->setAutoRaise(true);
  // The keyboard stays with the sheet after a click, so the letter keys go on working.
  button->setFocusPolicy(Qt::NoFocus);
  button->setIcon(ProgramIcon(QLatin1String(icon)));
  button->setIconSize({16, 16});
  button->setToolTip(hint.section(u'|', 0, 0));
  button->setStatusTip(hint.section(u'|', -1));
  button->setFixedSize(25, 25);
  connect(button, &QToolButton::clicked, this, [click = std::move(click)] { Guard(click); });
  toolPanel_->layout()->addWidget(button);
  return button;
}

void TDiagramForm::BuildTools() {
  toolPanel_ = new QWidget;
  // The layout must be there before the first AddTool, which adds its button to it.
  auto* tools = new QVBoxLayout(toolPanel_);
  tools->setContentsMargins(1, 2, 1, 2);
  tools->setSpacing(0);
  const auto addMode = [this](EditMode mode, const char* name, const char* icon, const QString& hint) {
    // A click on a checkable button toggles it by itself. ShowMode then sets all four, so a click
    // on the mode already in use leaves its button checked.
    QToolButton* button = AddTool(name, icon, hint, [this, mode] { ShowMode(mode); });
    button->setCheckable(true);
    modeButtons_[static_cast<int>(mode)] = button;
  };
  // The letters in brackets tell the user the keys, which Letter maps to the same buttons. Change
  // both together.
  addMode(EditMode::Select, "SelectSB", "diagram-select", u"選択モード[S]|選択したオブジェクトの実行や編集を行う"_s);
  addMode(EditMode::PlaceObject, "PutObjectSB", "diagram-box",
          u"オブジェクトを配置[A]|カーソル位置にオブジェクトを配置する"_s);
  addMode(EditMode::Connect, "ConnectObjectSB", "diagram-arrow",
          u"コネクションを配置[D]|二つのオブジェクトを繋いで関連付けを行う"_s);
  addMode(EditMode::Scroll, "HandSB", "diagram-hand", u"スクロール[F]|ドラッグ操作で画面をスクロールする"_s);
  tools->addSpacing(7);
  gridButton_ = AddTool("GridSB", "diagram-grid", u"グリッドを表示[G]|グリッドの格子を画面に表示する"_s,
                        [this] { SetGridVisible(!sheets_->GridVisible); });
  gridButton_->setCheckable(true);
  tools->addSpacing(7);
  AddTool("SheetPropertySB", "diagram-sheet-options",
          u"シートのプロパティ[V]|チャートシートの設定と配置の基本設定を行う"_s, [this] { EditSheet(); });
  AddTool("CreateSheetSB", "diagram-sheet-new", u"新しいシート[C]|チャートシートの新規作成を行う"_s,
          [this] { CreateSheet(); });
  AddTool("DelSheetSB", "diagram-sheet-delete", u"シートを削除[X]|現行のチャートシートを削除する"_s,
          [this] { DeleteSheet(GetActiveSheet()); });
  tools->addSpacing(7);
  AddTool("SaveImageSB", "diagram-picture", u"画像として保存[Z]|チャートシートを画像として保存する"_s,
          [this] { SaveImage(); });
  tools->addStretch();
}

void TDiagramForm::BuildTabs() {
  tabs_ = new SheetTabs;
  tabs_->setObjectName(u"TabControl"_s);
  tabs_->setMovable(true);
  tabs_->setDrawBase(false);
  tabs_->setExpanding(false);
  tabs_->setFocusPolicy(Qt::NoFocus);
  tabs_->setContextMenuPolicy(Qt::CustomContextMenu);
  connect(tabs_, &QTabBar::currentChanged, this, [this](int index) {
    Guard([&] {
      // Does nothing when the tab's sheet is active already, so that a change which began with the
      // sheets doesn't start another switch.
      if (TChartSheet* sheet = sheets_->Get(index); sheet && sheet != GetActiveSheet()) SetActiveSheet(sheet);
    });
  });
  // The bar has moved its tab by now, and the sheets follow. A tab's index must equal its sheet's,
  // as every lookup goes by it.
  connect(tabs_, &QTabBar::tabMoved, this, [this](int from, int to) { Guard([&] { sheets_->Move(from, to); }); });
  connect(tabs_, &QTabBar::customContextMenuRequested, this,
          [this](QPoint position) { Guard([&] { ShowTabMenu(position); }); });
}

// The panel draws and edits, and leaves to this window through its callbacks what concerns menus,
// actions, messages and dropped marks. It keeps a reference to the sheets, so they must exist
// first.
void TDiagramForm::BuildPanel() {
  panel_ = new TChartPanel(*sheets_);
  panel_->OnExecute = [this] { actions_.DoAction(GetActiveSheet()->Objects().EnumSelected()); };
  panel_->OnPopupMenu = [this](QPoint position) { ShowPanelMenu(position); };
  panel_->OnLetter = [this](char letter) { return Letter(letter); };
  panel_->OnConnected = [] {
    ShowMessageBox(FromUnicode(u"すでに矢印が引かれています。"), FromUnicode(u"オブジェクトの連結"), MB_ICONWARNING,
                   MB_TOPMOST);
  };
  // Only drags that carry the mark pane's own format are taken. OnDrop can thus read the marks
  // from the pane's selection and needs just the place.
  panel_->OnTakesDrop = [](const QMimeData& data) { return data.hasFormat(QLatin1String(MarkPane::MimeType)); };
  panel_->OnDrop = [this](QPoint place) {
    panel_->setFocus();
    ChartMarking(place);
  };
  panel_->Caption().OnOtherKey = [this](QKeyEvent& event) {
    const TAction* command = workbench_.commands.OwnerOf(ToShortCut(event));
    static constexpr std::string_view allowed[] = {"WindowProjectDiagram1", "FileSave1", "FileSaveAs1", "FileSaveAll1",
                                                   "FileSaveProject1"};
    // While a caption is being typed, only saving and the diagram's own window command get
    // through. Other shortcuts are dropped here, so they can't act on the sheet in the middle of a
    // name.
    if (command && std::ranges::find(allowed, command->Name()) != std::end(allowed)) RunKey(event);
  };
}

void TDiagramForm::BuildMarks() {
  marks_ = new MarkPane(todo_);
  // Without a place, new boxes go to the middle of the visible part instead of where something was
  // dropped.
  marks_->OnMark = [this] { ChartMarking({}); };
  marks_->OnFind = [this](const std::string& id) { FindObject(id); };
  marks_->OnOpened = [this](const std::string& place) {
    workbench_.panels.SetFocusToMainWindow(true);
    ShowStatus(place + FromUnicode(u" へジャンプしました."));
  };
  marks_->OnHover = [this](const std::string& place) { ShowHint(ToUnicode(place)); };
}

void TDiagramForm::BuildLayout() {
  BuildTools();
  BuildTabs();
  BuildPanel();
  auto* sheetArea = new QWidget;
  auto* sheetRows = new QVBoxLayout(sheetArea);
  sheetRows->setContentsMargins({});
  sheetRows->setSpacing(0);
  sheetRows->addWidget(tabs_);
  sheetRows->addWidget(panel_, 1);

  BuildMarks();
  splitter_ = new TCuteSplitter(Qt::Vertical, 1);
  splitter_->setObjectName(u"PickingSplitter"_s);
  splitter_->addWidget(sheetArea);
  splitter_->addWidget(marks_);
  // Room gained when the window grows goes to the sheet, and the mark pane keeps its height.
  splitter_->setStretchFactor(0, 1);

  status_ = new QLabel;
  status_->setObjectName(u"BottomStatusBar"_s);
  // Captions and paths may hold characters that would otherwise be read as markup.
  status_->setTextFormat(Qt::PlainText);
  // A long message is cut off instead of making the window wider.
  status_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  auto* bottom = new QHBoxLayout;
  bottom->setContentsMargins(4, 1, 0, 1);
  bottom->addWidget(status_, 1);
  auto* grip = new QSizeGrip(this);
  grip->setObjectName(u"FormResizeGrip"_s);
  bottom->addWidget(grip, 0, Qt::AlignBottom);

  auto* columns = new QHBoxLayout;
  columns->setSpacing(1);
  columns->addWidget(toolPanel_);
  columns->addWidget(splitter_, 1);
  auto* rows = new QVBoxLayout(this);
  rows->setContentsMargins(0, 2, 0, 0);
  rows->setSpacing(0);
  rows->addLayout(columns, 1);
  rows->addLayout(bottom);
  // Focus given to the window goes on to the sheet, where the selection keys and letters are
  // handled.
  setFocusProxy(panel_);
  modeButtons_[0]->setChecked(true);
  gridButton_->setChecked(sheets_->GridVisible);
}

// Sheets and their tabs

void TDiagramForm::UpdateTabs() {
  // Adding, removing and choosing tabs would signal a change of the current one and lead back into
  // SetActiveSheet, which calls this itself.
  const QSignalBlocker quiet(tabs_);
  while (tabs_->count() > sheets_->Count()) tabs_->removeTab(tabs_->count() - 1);
  for (int i = 0; i < sheets_->Count(); ++i) {
    // A single ampersand in a tab's text marks a shortcut letter, so those in the caption are
    // escaped to be seen.
    const QString caption = ToUnicode(EscapeAmpersands(sheets_->Get(i)->GetCaption()));
    // Tabs that exist are renamed in place. With five tabs and three sheets, the last two have
    // gone above and the first three get their captions here.
    i < tabs_->count() ? tabs_->setTabText(i, caption) : void(tabs_->addTab(caption));
  }
  tabs_->setCurrentIndex(sheets_->GetActiveIndex());
}

void TDiagramForm::SetActiveSheet(TChartSheet* sheet) {
  if (sheets_->IndexOf(sheet) < 0) return;  // gone while a menu was open
  // The caption being edited belongs to a box of the sheet that is about to be left, so it has to
  // be finished before the switch.
  panel_->Caption().EndCaptionEdit();
  sheets_->SetActive(sheet);
  UpdateTabs();
  ShowMode(EditMode::Select);
  panel_->SheetChanged();
}

void TDiagramForm::CreateSheet() {
  const std::string name = FromUnicode(u"新規シート");
  std::string caption = name;
  // Tries the bare name first, then the name with "(1)", "(2)" and so on, until no sheet has that
  // caption.
  for (int i = 1; sheets_->Element().GetChildByCaption(caption); ++i) caption = name + "(" + std::to_string(i) + ")";
  SetActiveSheet(sheets_->Create(caption));
}

void TDiagramForm::DeleteSheet(TChartSheet* sheet) {
  if (sheets_->IndexOf(sheet) < 0) return;
  // The key X deletes a sheet. Somebody who types a name over a box without opening its caption, such as "index" or
  // "proxy", gets here, and must not answer the question with the next letter.
  if (ShowUnexpectedQuestion(
          FromUnicode(u"チャートシート \"") + sheet->GetCaption() + FromUnicode(u"\" を削除しますか？"), mbYes | mbNo,
          mrNo, FromUnicode(u"チャートシートの削除")) != IDYES)
    return;
  RemoveSheet(sheet);
}

void TDiagramForm::RemoveSheet(TChartSheet* sheet) {
  // Must come before the removal, which may take away the box whose caption is being edited.
  panel_->Caption().EndCaptionEdit();
  sheets_->Remove(sheet);
  if (sheets_->Count() == 0) sheets_->Create(FromUnicode(u"(標準)"));
  // Another sheet is active now. Passing it in once more brings the tabs, the mode and the panel
  // up to date.
  SetActiveSheet(GetActiveSheet());
}

void TDiagramForm::ShowTabMenu(QPoint position) {
  panel_->Caption().EndCaptionEdit();
  // Beside the tabs tabAt gives -1 and there is no sheet. The items that need one are then left
  // out.
  TChartSheet* const sheet = sheets_->Get(tabs_->tabAt(position));
  QMenu menu;
  if (sheet)
    AddItem(menu, ToUnicode(EscapeAmpersands(sheet->GetCaption())) + u" をアクティブに設定(&A)"_s, true,
            [=, this] { SetActiveSheet(sheet); });
  AddItem(menu, u"新しいチャートシート(&N)"_s, true, [this] { CreateSheet(); });
  if (sheet) AddItem(menu, u"削除(&D)"_s, true, [=, this] { DeleteSheet(sheet); });
  menu.addSeparator();
  QMenu& choice = *menu.addMenu(u"選択(&S)"_s);
  for (int i = 0; i < sheets_->Count(); ++i) {
    TChartSheet* const each = sheets_->Get(i);
    // Sheets may go while the menu is open. SetActiveSheet and DeleteSheet both look the pointer
    // up before they use it.
    AddSwitch(choice, ToUnicode(EscapeAmpersands(each->GetCaption())), each == GetActiveSheet(),
              [=, this] { SetActiveSheet(each); });
  }
  menu.exec(tabs_->mapToGlobal(position));
}

void TDiagramForm::SaveImage() {
  panel_->Caption().EndCaptionEdit();
  const std::string name =
      SaveFileDialogBox(FromUnicode(u"チャートイメージ書き出し"),
                        FromUnicode(u"ビットマップ (*.bmp)|*.bmp|すべてのファイル(*.*)|*.*"), {}, ".bmp", this);
  // An empty name means that the dialog was cancelled.
  if (name.empty()) return;
  QByteArray content;
  // The picture is encoded in memory first, so the file is written in one go from finished
  // content.
  QBuffer buffer(&content);
  buffer.open(QIODevice::WriteOnly);
  const QImage image = PaintToBitmap(*GetActiveSheet());
  // As the name's ending says, where that is a kind of picture.
  if (!image.save(&buffer, QByteArray::fromStdString(ExtractFileExt(name)).mid(1).constData()))
    image.save(&buffer, "bmp");
  WriteFileSafely(name, std::string_view(content.constData(), content.size()));
  ShowStatus(name + FromUnicode(u" を保存しました."));
}

// Modes and keys

void TDiagramForm::ShowMode(EditMode mode) {
  // The buttons form no exclusive group, so each is set here. Their indexes are the numbers of the
  // modes.
  for (int i = 0; i < 4; ++i) modeButtons_[i]->setChecked(i == static_cast<int>(mode));
  panel_->SetMode(mode);
}

void TDiagramForm::SetGridVisible(bool visible) {
  sheets_->GridVisible = visible;
  // The click has already toggled the button, but the key and other callers haven't, so it is set
  // to the new state in any case.
  gridButton_->setChecked(visible);
  panel_->Repaint();
}

// Clicks the button instead of calling its method, so key and mouse take the same way. The names
// must be those given in BuildTools, or no button is found. False means that the letter has no
// meaning here.
bool TDiagramForm::Letter(char letter) {
  constexpr std::pair<char, const char*> letters[] = {
      {'A', "PutObjectSB"}, {'C', "CreateSheetSB"},   {'D', "ConnectObjectSB"}, {'F', "HandSB"},     {'G', "GridSB"},
      {'S', "SelectSB"},    {'V', "SheetPropertySB"}, {'X', "DelSheetSB"},      {'Z', "SaveImageSB"}};
  for (const auto& [key, button] : letters)
    if (key == letter) return toolPanel_->findChild<QToolButton*>(QLatin1String(button))->click(), true;
  return false;
}

// What the sheet has no use for are the program's own keys. One may open another project, and this window goes.
void TDiagramForm::keyPressEvent(QKeyEvent* event) {
  Guard([&] {
    // The selection keys count only while the sheet has the keyboard. Whatever they don't use goes
    // to the program's commands.
    if (!panel_->hasFocus() || !SelectionKey(*event)) RunKey(*event);
  });
}

void TDiagramForm::RunKey(const QKeyEvent& event) {
  const Commands& commands = workbench_.commands;
  const TShortCut key = ToShortCut(event);
  // What is drawn stands in the project, and who saves here means that, whether a text is open or not. Without a file
  // it asks for one, as when it is closed.
  const TAction* owner = key ? commands.OwnerOf(key) : nullptr;
  // This doesn't return: after the project has been dealt with, the key may still run its usual
  // command below.
  if (owner && owner->Name() == "FileSave1")
    workbench_.project.QuerySaveProject(!workbench_.project.FileName().empty());
  // The key that closes a document closes this window, since the user doesn't see the text behind it.
  if (owner && owner->Name() == "FileClose1") return void(close());
  const TAction* command = commands.CommandOf(key);
  // Commands that write into the text behind this window don't run, but for the one that also makes a box here.
  if (command && (!WritesIntoText(*command) || command->Name() == "InsertChartObject1")) commands.RunShortCut(key);
}

void TDiagramForm::closeEvent(QCloseEvent*) {
  Guard([this] {
    // What is being typed is taken over before the window goes. The sheets stay loaded, as closing
    // hides the window and CloseDiagram is what frees them.
    panel_->Caption().EndCaptionEdit();
    SaveWindowState();
  });
}

void TDiagramForm::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  // The palette can also change before the sheets are read or after CloseDiagram, when there is
  // nothing to paint.
  if (event->type() == QEvent::PaletteChange && sheets_) panel_->Repaint();
}

// When a dialog closes, some window managers leave out windows that aren't in the task bar, and what the user types
// would go into his source. The next dialog may follow before the window manager has answered.
bool TDiagramForm::event(QEvent* event) {
  // Tips of the tool buttons and menus end up in this window's own status line. An empty one, sent
  // when the mouse leaves, brings the last message back.
  if (event->type() == QEvent::StatusTip) return ShowHint(static_cast<QStatusTipEvent*>(event)->tip()), true;
  // Remembers whether the user was working here when the dialog came up. Only then is this window
  // brought back afterwards.
  if (event->type() == QEvent::WindowBlocked) activeBeforeDialog_ = UsersWindow() == this;
  if (event->type() == QEvent::WindowUnblocked && activeBeforeDialog_) ReturnTo(*this);
  return QWidget::event(event);
}

// The window

void TDiagramForm::Open(bool inFront) {
  // Must be set before show, which is where Qt looks at it.
  setAttribute(Qt::WA_ShowWithoutActivating, !inFront);
  if (isMinimized()) setWindowState(windowState() & ~Qt::WindowMinimized);
  // The saved place is read the first time only. Later the window's own geometry is the newer one.
  if (!shownOnce_)
    RestoreWindowState();
  else if (!isVisible())
    PutAt(Place(), isMaximized());  // else the window manager finds a new place for it
  show();
  // Done once, and after show, because the splitter has no real height before.
  if (!std::exchange(shownOnce_, true)) RestorePane();
  if (!sheets_->Options().ShowInTaskBar && QGuiApplication::platformName() == u"xcb"_s)
    KeepOffTaskBar(static_cast<std::uint32_t>(winId()));
  if (!inFront) return;
  raise();
  activateWindow();
  panel_->Caption().EndCaptionEdit();  // in a window that isn't active yet it doesn't notice that the keyboard goes
  panel_->setFocus();
}

// No message may come up while boxes are being made, nor before this window is in front: it would cover it with the
// main window.
void TDiagramForm::TellLater(const std::string& pictureError) {
  // Only the first error starts the timer. Those that follow are added to the text and come up in
  // the same message.
  if (pictureErrors_.empty())
    QTimer::singleShot(isActiveWindow() ? 0 : 300, this, [this] {
      // The text is emptied before the message opens, so an error that arrives while it is being
      // read starts a timer of its own.
      const std::string errors = std::exchange(pictureErrors_, {});
      Guard([&] { ShowExceptionMessage(Trim(errors)); });
    });
  pictureErrors_ += pictureError + "\n";
}

// A project that was saved in another folder names the boxes' pictures from there.
void TDiagramForm::FollowProject() {
  // The project may change its name after CloseDiagram has let the sheets go.
  if (!sheets_) return;
  setWindowTitle(ToUnicode(workbench_.project.Name()) + u" のダイアグラム"_s);
  for (int i = 0; i < sheets_->Count(); ++i)
    for (TChartObject* box : sheets_->Get(i)->Objects().All()) box->Glyph().ReadPath(box->Element());
}

// May be called again, as the destructor does, and then does nothing. The caption editor still
// needs its box, so it ends before the sheets go. SaveWindowState does nothing without sheets, so
// it has to run earlier if the place is to be kept.
void TDiagramForm::CloseDiagram() {
  if (!sheets_) return;
  panel_->Caption().EndCaptionEdit();
  hide();
  sheets_.reset();
}

void TDiagramForm::RestoreWindowState() {
  const TORVConfigElement& desktop = Desktop();
  const QRect place(desktop.ReadInteger("WindowLeft", INT_MIN), desktop.ReadInteger("WindowTop", 0),
                    desktop.ReadInteger("WindowWidth", 668), desktop.ReadInteger("WindowHeight", 620));
  const bool maximized = desktop.ReadBool("WindowMaximized", false);
  // INT_MIN stands for a place that was never saved. Then only the size is set, at most what fits
  // on the monitor, and the window manager chooses where.
  if (place.left() != INT_MIN) return PutAt(place, maximized);
  resize(FitOnMonitor({{}, place.size()}).size());
  if (maximized) setWindowState(Qt::WindowMaximized);
}

// Where it is while it isn't maximized.
QRect TDiagramForm::Place() const {
  return isMaximized() ? normalGeometry() : geometry();
}

void TDiagramForm::PutAt(const QRect& place, bool maximized) {
  // The order matters: the window takes its normal place first and is maximized after that, so
  // that it returns to this place when the user restores it.
  setWindowState(Qt::WindowNoState);
  setGeometry(FitOnMonitor(place));
  if (maximized) setWindowState(Qt::WindowMaximized);
}

// The pane's room is known only when the window shows.
void TDiagramForm::RestorePane() {
  const TORVConfigElement& desktop = Desktop();
  // The numbers come from a file and are kept within bounds: 5 becomes 20, and 9000 becomes 4000.
  // A column width of 0 or less counts as not saved and leaves the header's own.
  splitter_->SetPanelSize(std::clamp(desktop.ReadInteger("PickingSplitterPosition", 80), 20, 4000));
  splitter_->SetCollapsed(!desktop.ReadBool("PickingSplitterVisible", true));
  for (int i = 0; i < 2; ++i)
    if (const int width = desktop.ReadInteger(ColumnWidth(i), 0); width > 0)
      marks_->View().Header.SetWidth(i, std::min(width, 4000));
}

void TDiagramForm::SaveWindowState() {
  // A window that has never been shown has no place of its own yet, and saving would overwrite the
  // remembered one.
  if (!sheets_ || !shownOnce_) return;
  TORVConfigElement& desktop = Desktop();
  const QRect place = Place();
  Store(desktop, "WindowMaximized", isMaximized(), false);
  Store(desktop, "WindowLeft", place.left(), INT_MIN);
  Store(desktop, "WindowTop", place.top(), INT_MIN);
  Store(desktop, "WindowWidth", place.width(), 0);
  Store(desktop, "WindowHeight", place.height(), 0);
  Store(desktop, "PickingSplitterVisible", !splitter_->Collapsed(), true);
  Store(desktop, "PickingSplitterPosition", splitter_->PanelSize(), 0);
  Store(desktop, "UuidHeaderTotalWidth", marks_->View().Header.width(), 0);
  for (int i = 0; i < 2; ++i) Store(desktop, ColumnWidth(i), marks_->View().Header.Width(i), 0);
  sheets_->SaveViewState(desktop);
}

void TDiagramForm::ApplyDiagramOptions() {
  TORVConfigFile& environment = workbench_.settings.Environment();
  // Comes first, since the look of the tabs is read from these options further down. The widgets
  // must have been built by now.
  sheets_->ReloadOptions();
  setFont(workbench_.panels.Window().font());
  tabs_->setFont(DesktopFont(environment, "Tab").Font());
  marks_->ApplySettings(DesktopOptions(environment).PickingAutoCompleteMode, ListPalette(workbench_),
                        DesktopFont(environment, "Picking").Font());
  // BuildTabs made this object as a SheetTabs, which is what allows the cast.
  static_cast<SheetTabs*>(tabs_)->SetLook(sheets_->Options().TabStyle);
  ApplyForceColorTabControls(*this);
  UpdateScreen(false, false);
  panel_->Repaint();
}

void TDiagramForm::ShowStatus(const std::string& text) {
  const QDateTime now = QDateTime::currentDateTime();
  // Shown as "[14:05:09] text". Kept apart from the label, so that it can come back after a hint.
  // An empty text clears the line and isn't logged.
  statusText_ = text.empty() ? QString() : u"["_s + now.toString(u"HH:mm:ss"_s) + u"] "_s + ToUnicode(text);
  ShowCurrentStatus();
  if (!text.empty()) workbench_.dataModule.WriteStatusLog(text, now);
}

void TDiagramForm::ShowHint(const QString& hint) {
  // A hint covers the last message but doesn't replace it.
  hint.isEmpty() ? ShowCurrentStatus() : status_->setText(hint);
}

void TDiagramForm::ShowCurrentStatus() {
  status_->setText(statusText_);
  // Paints at once, so the message is seen even if long work follows before the event loop runs
  // again.
  status_->repaint();
}

// Boxes for places in the sources

TChartObject* TDiagramForm::CreateUnitJumpObject(const TMDIChildWrapper& document, const std::string& id) {
  // The ID mustn't be in use on this sheet. ChartMarking looks for it before it calls.
  TChartObject* box = GetActiveSheet()->Objects().Create(id);
  box->AutoCaptioning();
  // The visible part is cut to the sheet, so the middle lies on it: if 800 to 1400 is seen of a
  // sheet 1000 wide, the box is centred at about 900.
  const QRect seen =
      panel_->VisiblePart() & QRect(0, 0, GetActiveSheet()->GetScreenWidth(), GetActiveSheet()->GetScreenHeight());
  QRect bounds = box->Bounds();
  bounds.moveCenter(seen.center());
  const int grid = sheets_->Options().GridSize;
  bounds.moveTopLeft(SnapToGrid(bounds.topLeft(), grid));
  // Not exactly over another box, such as the one made before.
  const auto boxes = GetActiveSheet()->Objects().All();
  // Moves on by one grid step right and down until no box has the same corner, so several made in
  // a row form a staircase. The grid size must be above zero for the loop to end. Boxes may still
  // overlap.
  while (std::ranges::any_of(boxes,
                             [&](const TChartObject* each) { return each->Bounds().topLeft() == bounds.topLeft(); }))
    bounds.translate(grid, grid);
  box->SetBounds(bounds);
  actions_.LinkToDocument(*box, document);
  ShowMode(EditMode::Select);
  box->SetSelected(true);
  return box;
}

// Makes a box for each selected mark, or links the existing box with its ID anew if the user
// agrees. With a place, the new boxes start there; without one, CreateUnitJumpObject chooses.
void TDiagramForm::ChartMarking(std::optional<QPoint> place) {
  // While the user is asked, the marks may be found anew, and boxes and documents may go.
  struct Mark {
    std::string id, caption;
    const TMDIChildWrapper* document;
  };
  std::vector<Mark> marks;
  for (const TTodoAnchor* mark : marks_->Selected()) {
    auto [id, caption] = SplitUuidText(mark->mark);
    marks.push_back({ToChartId(id), std::move(caption), &mark->owner.Document()});
  }
  ShowMode(EditMode::Select);
  // Afterwards exactly the boxes made or linked here are to be selected.
  GetActiveSheet()->ClearSelected();
  const int grid = sheets_->Options().GridSize;
  for (const auto& [id, caption, document] : marks) {
    TChartObject* box = GetActiveSheet()->Objects().Find(id);
    const bool known = box;
    if (known && ShowMessageBox(
                     FromUnicode(u"ユニバーサルユニークID \"") + id + FromUnicode(u"\" は、\nチャートオブジェクト \"") +
                         box->GetCaption() +
                         FromUnicode(u"\" で既に使用済みです。\nこのチャートオブジェクトの動作設定を置き換えますか？"),
                     FromUnicode(u"チャートマーキング"), MB_YESNO | MB_ICONQUESTION, MB_TOPMOST) != IDYES)
      continue;
    // The document may have been closed during a question, this one's or an earlier one's. Until
    // it is found among the tabs, the pointer serves only for comparison.
    if (workbench_.tabs.IndexOf(document) < 0) continue;
    if (known) {
      // Looked up once more, as the box found before the question may be gone.
      box = GetActiveSheet()->Objects().Find(id);
      if (!box) continue;
      // Only the action is replaced. Caption, size and place stay as the user left them.
      actions_.LinkToDocument(*box, *document);
      box->SetSelected(true);
      continue;
    }
    box = CreateUnitJumpObject(*document, id);
    if (!caption.empty()) {
      box->SetCaption(caption);
      // The size was made for the automatic caption, so it is fitted to the new one. This comes
      // before the placing below, which keeps the size.
      box->AutoSizing(true, true, false);
    }
    if (!place) continue;
    // Taken as dropped, without snapping. The next new box goes one grid step further: with a grid
    // of 10, (100, 100) is followed by (110, 110). Boxes that were known take up no step.
    box->SetBounds({*place, box->Bounds().size()});
    *place += QPoint(grid, grid);
  }
  UpdateScreen(true, true);
}

void TDiagramForm::ShowPickingFilter(const std::string* text) {
  // The pane must be open before its filter can be used. Null leaves the filter's text alone,
  // while an empty text replaces it.
  if (splitter_->Collapsed()) splitter_->SetCollapsed(false);
  marks_->ShowPickingFilter();
  if (text) marks_->SetFilterText(*text);
}

}  // namespace vexlor
