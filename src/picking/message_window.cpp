/*
 * Puts the live messages and the stored ones on one page of the picking panel and jumps to the
 * places they name. historyMode_ decides what View(), List() and BufferName() return, so a change
 * of mode redirects them together. Stored messages belong to the history tree, and the tabs are
 * rebuilt from its names and found by the same index. One list serves the tabs by turns: LeaveTab
 * saves place and filter under the shown name, and ShowTab fills the list again, so LeaveTab has
 * to run before the tabs are rebuilt.
 */
#include "picking/message_window.h"

#include "controls/input_query.h"
#include "controls/menu_items.h"
#include "controls/scrolling_tabs.h"
#include "controls/virtual_list.h"
#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/message_entry.h"
#include "editor/clipboard.h"
#include "editor/settings_set.h"
#include "files/file_history.h"
#include "files/history_tree.h"
#include "foundation/messages.h"
#include "foundation/text_helpers.h"
#include "picking/message_forms.h"
#include "picking/picking_panel.h"
#include "platform/errors.h"
#include "platform/fonts.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

VirtualList* NewView(const char* name) {
  auto* view = new VirtualList;
  view->setObjectName(QLatin1String(name));
  view->setFrameShape(QFrame::NoFrame);
  // Compilers point to a place by a mark in the line below it, which only stands right with letters of one width.
  QFont font = view->font();
  font.setFamily(InstalledFamily({}, true));
  font.setStyleStrategy(QFont::PreferNoShaping);  // see ToQFont
  view->setFont(font);
  return view;
}

void Tell(QStringView text, QStringView caption) {
  ShowMessageBox(FromUnicode(text), FromUnicode(caption), MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
}

// A tab bar takes a single ampersand as the mark of a shortcut letter, so a name like "a&b" would
// lose it without the escape.
QString TabCaption(const std::string& name) {
  return ToUnicode(EscapeAmpersands(name));
}

}  // namespace

MessageWindow::MessageWindow(Workbench& workbench, PickingPanel& panel, FileHistory& history)
    : Live(workbench.documents),
      Jumps(workbench.documents),
      workbench_(workbench),
      panel_(panel),
      history_(history),
      historyList_(workbench.documents) {
  page_ = new QWidget;
  auto* rows = new QVBoxLayout(page_);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  liveView_ = NewView("MessageListView");
  rows->addWidget(liveView_);
  // This creates historyView_ and tabs_, so it must come before the loop below, which binds both
  // views.
  BuildHistory(*page_);
  for (VirtualList* view : {liveView_, historyView_}) BindView(*view);
  page_->setFocusProxy(liveView_);
  Live.List().SetListView(liveView_);

  panel_.AddPage({.command = "WindowMessage1",
                  .button = "MSGBtn",
                  .kind = PickingList::Message,
                  .pick = "CursorWordMessagePicking1",
                  .caption = u"MSG"_s,
                  .widget = page_,
                  .list = [this]() -> TFindPickingFilterBase* { return List(); },
                  .onDoubleClick =
                      [this] {
                        if (QApplication::keyboardModifiers() & Qt::ControlModifier)
                          OpenAsDocument();
                        else
                          SetHistoryMode(!historyMode_);
                      }});
  // The folders come from the list in use at the time of the jump, since the same jumps serve live
  // and stored messages.
  Jumps.OnFolders = [this](const TBoldMessageObject& entry) {
    return List() ? List()->FoldersOf(entry) : std::vector<std::string>();
  };
  BindCommands();
  workbench_.settings.OnApply([this] {
    // Messages have the colours of a text, not those of the other lists.
    const TEditorProp& text = workbench_.documents.editorProps.DefProp;
    QPalette palette;
    palette.setColor(QPalette::Text, ToQColor(text.Font.Color));
    palette.setColor(QPalette::Base, ToQColor(text.Color));
    for (VirtualList* view : {liveView_, historyView_}) view->setPalette(palette);
    Live.List().Update();
    historyList_.Update();
  });

  HistoryTree& tree = history_.Tree();
  tree.OnExpandMessages = [this](const std::string& name, const TMessageList::Entries& entries) {
    ShowStored(name, entries);
  };
  tree.OnMessagesChanging = [this] {
    LeaveTab();
    return true;
  };
  tree.OnMessagesChanged = [this] { UpdateTabs(); };
}

// The tree's callbacks hold this object and are emptied first. Then the lists let go of their
// views, before the page that holds these views is taken out of the panel.
MessageWindow::~MessageWindow() {
  HistoryTree& tree = history_.Tree();
  tree.OnExpandMessages = {};
  tree.OnMessagesChanging = {};
  tree.OnMessagesChanged = {};
  Live.List().SetListView(nullptr);
  historyList_.SetListView(nullptr);
  panel_.RemovePage("WindowMessage1");
}

void MessageWindow::BindCommands() {
  Commands& commands = workbench_.commands;
  const auto hasMessages = [this] { return List() && List()->Count() > 0; };
  commands.BindWhen(
      "JumpToNextError1", [this] { return JumpToNextError(); }, hasMessages);
  commands.BindWhen(
      "JumpToNextTag1", [this] { return JumpToNextTag(); }, hasMessages);
  // Unlike its neighbours this jumps from the text of the current document, not from the messages;
  // the condition ensures the document and window that the action uses without a test.
  commands.BindWhen(
      "TagJump1", [this] { GetDocumentWindow(*workbench_.tabs.CurrentDocument()).TagJump(); },
      [this] {
        const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
        return document && document->Window();
      });
  commands.BindWhen(
      "WindowTagMessage1", [this] { OpenAsDocument(); }, [this] { return List() && !BufferName().empty(); });
  commands.Bind(
      "MessageHistoryMode1", [this] { SetHistoryMode(!historyMode_); },
      [this](TAction& action) {
        action.SetEnabled(true);
        action.SetChecked(historyMode_);
      });
}

void MessageWindow::BindView(VirtualList& view) {
  view.OnOpen = [this] { OpenSelected(); };
  view.OnKeyDown = [this, &view](QKeyEvent& event) { return KeyDown(view, event); };
  view.OnPopupMenu = [this, &view](QPoint position) { ShowMenu(view, position); };
}

TMessageList* MessageWindow::List() {
  if (!historyMode_) return &Live.List();
  return historyName_.empty() ? nullptr : &historyList_;
}

void MessageWindow::Show() {
  panel_.ShowPage("WindowMessage1");
}

void MessageWindow::BringUpLive() {
  Live.OnNext = nullptr;  // a macro that starts a build begins no run of its own in it
  // SwitchView and not SetHistoryMode, which would also move the focus to the list and interrupt
  // the user's typing.
  SwitchView(false);
  // A panel that was pulled out from the edge goes back there unless it gets the keyboard.
  if (workbench_.panels.IsListPanelPulled())
    Show();
  else
    panel_.BringUp("WindowMessage1");
}

void MessageWindow::BeginRun(const std::string& folder) {
  BringUpLive();
  Live.List().BeginRun(folder);
}

void MessageWindow::BeginSearch() {
  BringUpLive();
  Live.List().BeginSearch();
}

// Jumps

void MessageWindow::OpenSelected() {
  TMessageList* list = List();
  if (!list) return;
  if (const int row = list->GetSelectedIndex(); row >= 0 && Jumps.TagJumpMessage(*list->GetItem(row)))
    panel_.KeepFilterText(*list);
  // The event is raised even when no row was selected or the jump failed; only a missing list ends
  // the method earlier.
  workbench_.documents.events.Raise(PluginEvent::MessageDoubleClick, "MESSAGE_DBLCLICK");
}

// A row with an entry of its own counts by its line number, where 0 means no place. A row of mere
// text is searched for candidates, which are only possible places: the jump to one can still fail.
bool MessageWindow::NamesPlace(const TMessageList& list, int row) {
  if (!list.IsOnlyText(row)) return list.GetItem(row)->Line() > 0;
  return !Jumps.ExtractTagJumpCandidates(std::string(list.GetText(row))).empty();
}

bool MessageWindow::JumpToNextTag() {
  return JumpOrStay(
      [this](TMessageList& list) {
        for (int row = list.NextRow(); row < list.Count(); ++row) {
          // A row whose jump fails is passed over, so the search ends at the first place that
          // could really be opened.
          if (!NamesPlace(list, row) || !Jumps.TagJumpMessage(*list.GetItem(row))) continue;
          // The jump may have changed the list, so the row is tested against the count again
          // before it is selected.
          if (row < list.Count()) list.SetSelectedIndex(row);
          return true;
        }
        return false;
      },
      u"次のタグはありません。", u"タグ検索");
}

bool MessageWindow::JumpToNextError() {
  // Without a TagJumpAtError this counts as nothing found, and the user gets the same notice.
  return JumpOrStay([this](TMessageList& list) { return TagJumpAtError && TagJumpAtError(list.NextErrorRow(), false); },
                    u"次のエラーはありません。", u"エラー検索");
}

int MessageWindow::FindError(const TMessageList& list, int startRow, const std::string& words) {
  ErrorRecognizer errors(words);
  // F4 takes the errors that a search has left above, and then the hits only from the user's place on.
  const int place = startRow == list.NextErrorRow() ? list.NextRow() : startRow;
  std::string_view tested;
  for (int row = startRow; row < list.Count(); ++row) {
    if (row < place && list.IsFromSearch(row)) continue;
    const std::string_view text = list.GetText(row);
    // Hits on one long line share its text.
    if (text.data() == tested.data() && text.size() == tested.size()) continue;
    tested = text;
    const bool isError = errors.IsError(text, list.GetTextAbove(row));
    // The search goes on after the recognizer has given up. The note, which counts rows from 1, is
    // kept in errorsMissed_, and JumpOrStay or SelectNextError shows it only if no error is found.
    if (!errors.GivenUp().empty()) {
      errorsMissed_ =
          u"%1 行目のメッセージで正規表現が複雑すぎるため、中止しました: "_s.arg(row + 1) + ToUnicode(errors.GivenUp());
      workbench_.status.ShowStatus(FromUnicode(errorsMissed_));
    }
    if (isError && NamesPlace(list, row)) return row;  // "make: *** Error 1" leads nowhere
  }
  return -1;
}

// Who jumps from a text and finds nothing more goes on typing there, not in the messages that have come up.
bool MessageWindow::JumpOrStay(const std::function<bool(TMessageList& list)>& jump, QStringView nothing,
                               QStringView caption) {
  TMessageList* list = List();
  if (!list || list->Count() == 0) return false;
  // Taken before Show(), which moves the focus. The QPointer turns null if the jump destroys the
  // widget, and then the focus stays where it is.
  const QPointer<QWidget> focused = QApplication::focusWidget();
  Show();
  // A note from an earlier search must not be told as the result of this one.
  errorsMissed_.clear();
  if (jump(*list)) return true;
  Tell(errorsMissed_.isEmpty() ? nothing : QStringView(errorsMissed_), caption);
  if (focused) focused->setFocus();
  return false;
}

void MessageWindow::SelectTag(int direction) {
  if (!List()) return;  // gone while a menu was open
  TMessageList& list = *List();
  const int selected = list.GetSelectedIndex();
  // Backwards the search begins above the selected row, or at the last row if none is selected:
  // with 5 rows and no selection at row 4, and with row 0 selected at -1, which ends the loop at
  // once.
  for (int row = direction > 0 ? list.NextRow() : (selected < 0 ? list.Count() : selected) - 1;
       row >= 0 && row < list.Count(); row += direction)
    if (NamesPlace(list, row)) return list.SetSelectedIndex(row);
  Tell(direction < 0 ? u"前のタグはありません。" : u"次のタグはありません。", u"タグ検索");
  View().setFocus();
}

void MessageWindow::SelectNextError() {
  if (!List()) return;
  errorsMissed_.clear();
  // The second argument asks for the selection alone, so the document is not opened as it is by
  // JumpToNextError.
  if (TagJumpAtError && TagJumpAtError(List()->NextErrorRow(), true)) return;
  Tell(errorsMissed_.isEmpty() ? u"次のエラーはありません。"_s : errorsMissed_, u"エラー検索");
  View().setFocus();
}

// Keys and the menu

void MessageWindow::ScrollSideways(VirtualList& view, int direction, bool far) {
  // In a view 800 wide a near step is 100 and a far one 700, so that an eighth of the old view
  // stays in sight. The scroll bar itself keeps the value in its range.
  const int width = view.viewport()->width(), near = width / 8;
  QScrollBar& bar = *view.horizontalScrollBar();
  bar.setValue(bar.value() + direction * (far ? width - near : near));
}

bool MessageWindow::KeyDown(VirtualList& view, QKeyEvent& event) {
  if (event.matches(QKeySequence::Copy)) {
    CopySelected();
    return true;
  }
  // Arrow keys of the number pad carry the keypad modifier, which would make the exact comparisons
  // with Alt below fail.
  const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
  const bool sideways = event.key() == Qt::Key_Left || event.key() == Qt::Key_Right;
  const int direction = event.key() == Qt::Key_Left ? -1 : 1;
  // Left and Right scroll with any modifiers but Alt alone; Ctrl makes the step far.
  if (sideways && modifiers != Qt::AltModifier) {
    ScrollSideways(view, direction, modifiers & Qt::ControlModifier);
    return true;
  }
  if (modifiers != Qt::AltModifier) return false;
  if (sideways) {
    const int tab = tabs_->currentIndex() + direction;
    // Alt+Left and Alt+Right walk through the tabs of stored messages. With 3 tabs and the last
    // one current, Right gives 3, which is no tab, and so moves on to another page of the panel.
    // Left at the first tab, or in the live view, does nothing, but the key still counts as
    // handled.
    if (&view == historyView_ && tab >= 0 && tab < tabs_->count())
      tabs_->setCurrentIndex(tab);
    else if (direction > 0)
      panel_.CyclePage(false);
    return true;
  }
  if (event.key() != Qt::Key_Up && event.key() != Qt::Key_Down) return false;
  // Alt+Up goes to the stored messages and Alt+Down back to the live ones.
  SetHistoryMode(event.key() == Qt::Key_Up);
  return true;
}

void MessageWindow::CopySelected() {
  if (!List()) return;
  TMessageList& list = *List();
  const std::vector<int> rows = View().SelectedRows();
  std::string text;
  for (const int row : rows) {
    AppendToCopy(text, list.GetText(row));
    // A single row is copied without a line end, to be pasted within a line; of several rows each
    // gets one, the last too.
    if (rows.size() > 1) text += "\r\n";
  }
  // With nothing selected the clipboard keeps what it has.
  if (!rows.empty()) CopyText(std::move(text), false);
}

void MessageWindow::Paste() {
  TMessageList& list = Live.List();
  const std::string text = ClipboardText();
  if (text.empty()) return;
  // While something is running, the pasted text joins the present run instead of beginning another
  // in the middle of its output.
  if (!workbench_.running.Any()) list.BeginRun();  // it may be what a compiler has said elsewhere
  const int first = list.Count();
  Live.AppendMessage(text);
  // No row has been added to those the list counts, so there is nothing to select.
  if (list.Count() == first) return;
  list.SetSelectedIndex(first);
  liveView_->SelectRange(first, list.Count() - 1);
}

void MessageWindow::ShowMenu(VirtualList& view, QPoint position) {
  // Both lists are members of this object, so the pointer that two of the items capture stays
  // valid even if the mode changes while the menu is open.
  TMessageList* list = List();
  const bool any = list && list->TotalCount() > 0, selected = any && view.SelectedRow() >= 0;
  QMenu menu;
  AddItem(menu, u"タグジャンプ(&G)"_s, selected, [this] { OpenSelected(); });
  AddItem(menu, u"前のタグを選択(&I)"_s, any, [this] { SelectTag(-1); });
  AddItem(menu, u"次のタグを選択(&T)"_s, any, [this] { SelectTag(1); });
  AddItem(menu, u"次のエラーを選択(&E)"_s, any, [this] { SelectNextError(); });
  menu.addSeparator();
  AddItem(menu, u"コピー(&C)"_s, selected, [this] { CopySelected(); });
  // With rows selected this clears the selection; with only a focused row it takes away that
  // focus.
  if (selected || view.FocusedRow() >= 0)
    AddItem(menu, u"選択を解除(&S)"_s, true,
            [&view, selected] { selected ? view.SelectRows({}) : view.SetFocusedRow(-1); });
  AddItem(menu, u"メッセージ全文をコピー(&A)"_s, any, [list] { CopyText(list->GetAllText(), false); });
  if (!historyMode_) {
    AddItem(menu, u"カットバッファの内容を転送(&P)"_s, ClipboardMayHaveText(), [this] { Paste(); });
    AddItem(menu, u"メッセージ全文を消去(&D)"_s, any, [this] { Live.ClearMessages(); });
  }
  menu.addSeparator();
  AddItem(menu, u"ピッキングフィルタ(&P)"_s, true, [this] { panel_.ShowFilterBar(); });
  AddItem(menu, u"別ウィンドウで開く(&W)"_s, list && !BufferName().empty(), [this] { OpenAsDocument(); });
  AddSwitch(menu, u"履歴バッファリングモード"_s, historyMode_, [this] { SetHistoryMode(!historyMode_); });
  if (historyMode_)
    AddItem(menu, u"この履歴を削除(&X)"_s, !historyName_.empty(), [this] { RemoveStored(historyName_); });
  else
    AddItem(menu, u"履歴に登録(&H)..."_s, any, [this] { Register(); });
  AddItem(menu, u"リロード(&R)"_s, any, [list] { list->Update(); });
  menu.exec(position);
}

// Stored messages

void MessageWindow::BuildHistory(QWidget& page) {
  historyPage_ = new QWidget;
  historyPage_->setObjectName(u"MessageHistoryTabControl"_s);
  auto* rows = new QVBoxLayout(historyPage_);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  tabs_ = new ScrollingTabs;
  tabs_->setExpanding(false);
  tabs_->setMovable(true);
  tabs_->setDrawBase(false);
  tabs_->setUsesScrollButtons(true);
  tabs_->setContextMenuPolicy(Qt::CustomContextMenu);
  tabs_->addTab(u"なし"_s);
  historyView_ = NewView("MessageHistoryListView");
  rows->addWidget(tabs_);
  rows->addWidget(historyView_, 1);
  historyPage_->hide();
  page.layout()->addWidget(historyPage_);
  // Connected after the first tab has been added, because that addition emits currentChanged too,
  // and ShowTab would run before historyView_ exists.
  QObject::connect(tabs_, &QTabBar::currentChanged, historyPage_, [this](int index) {
    Guard([&] {
      LeaveTab();
      ShowTab(index);
    });
  });
  // The tree is told of the move because ShowTab and ShowHistory take the index of a tab for the
  // index in MessageNames().
  QObject::connect(tabs_, &QTabBar::tabMoved, historyPage_,
                   [this](int from, int to) { history_.Tree().MoveMessages(from, to); });
  QObject::connect(tabs_, &QTabBar::tabBarDoubleClicked, historyPage_, [this] { Guard([this] { OpenAsDocument(); }); });
  QObject::connect(tabs_, &QTabBar::customContextMenuRequested, historyPage_,
                   [this](QPoint position) { Guard([&] { ShowTabMenu(position); }); });
}

void MessageWindow::HistoryMessage() {
  HistoryTree& tree = history_.Tree();
  const std::string& name = Live.BufferName;
  LeaveTab();
  // Live messages without a name, or with no entries, are not stored, but the limit is still
  // applied and the tabs are still rebuilt.
  if (!name.empty() && Live.List().TotalCount() > 0) {
    tree.StoreMessages(name, Live.List().All());
    // The place and filter saved under this name belonged to the messages it had before, and would
    // not fit the new ones.
    tabStates_.erase(name);
    history_.RefreshTagDocument(name, Live.List().All());
  }
  const int limit = AutoSaveOptions(workbench_.settings.Environment()).MessageMaxHistoryCount;
  tree.KeepMessages(limit);
  UpdateTabs();
}

void MessageWindow::ForgetStored() {
  LeaveTab();
  history_.Tree().KeepMessages(0);
  UpdateTabs();
}

void MessageWindow::ShowStored(const std::string& name, const TMessageList::Entries& entries) {
  Live.ClearMessages();
  // The name is set after ClearMessages(), which empties it.
  Live.BufferName = name;
  // The tree's entries are only lent, hence no takeover. An empty set is not appended, as that
  // would still raise the event for new messages.
  if (!entries.empty()) Live.Append(entries, false);
  SetHistoryMode(false);
}

void MessageWindow::ShowHistory(const std::string& name) {
  const std::vector<std::string> names = history_.Tree().MessageNames();
  const auto found = std::ranges::find(names, name);
  // The change of tab emits currentChanged, whose handler does the leaving and filling. An unknown
  // name changes nothing, and the mode stays as it is.
  if (found != names.end()) tabs_->setCurrentIndex(static_cast<int>(found - names.begin()));
}

// The tabs follow the tree, the last stored messages first.
void MessageWindow::UpdateTabs() {
  const std::vector<std::string> names = history_.Tree().MessageNames();
  // States of names that are gone are dropped, so that a later set stored under the same name
  // starts without an old filter.
  std::erase_if(tabStates_, [&](const auto& state) { return std::ranges::count(names, state.first) == 0; });
  {
    // Each removal or addition may emit currentChanged and load a tab of a half-built bar. The
    // signals are held back, and ShowTab is called once by hand at the end.
    const QSignalBlocker quiet(tabs_);
    while (tabs_->count() > 0) tabs_->removeTab(0);
    for (const std::string& name : names) tabs_->addTab(TabCaption(name));
    // This tab stands for no stored messages: ShowTab(0) finds no name for it and leaves
    // historyName_ empty.
    if (names.empty()) tabs_->addTab(u"なし"_s);
    tabs_->setCurrentIndex(0);
  }
  ShowTab(0);
}

// A second call in a row does nothing, as the name is empty by then; so several steps of one
// change may each call it. The place is read while the view still has its list. Afterwards List()
// is null in history mode until ShowTab sets a name.
void MessageWindow::LeaveTab() {
  if (historyName_.empty()) return;
  tabStates_[historyName_] = {historyView_->GetPlace(), historyList_.GetFilterText(), historyList_.GetMatchCase(),
                              historyList_.GetAndCondition()};
  historyList_.SetListView(nullptr);
  historyName_.clear();
}

void MessageWindow::ShowTab(int index) {
  const std::vector<std::string> names = history_.Tree().MessageNames();
  if (index >= 0 && index < static_cast<int>(names.size())) {
    historyName_ = names[index];
    // A name seen for the first time gets a default state here: no filter text, and the conditions
    // joined by "and".
    const TabState& state = tabStates_[historyName_];
    historyList_.Clear();
    historyList_.SetFilterText(state.filterText);
    historyList_.SetMatchCase(state.matchCase);
    historyList_.SetAndCondition(state.andCondition);
    // The filter is in force before the entries arrive, and the place is restored last, once the
    // view has its list again.
    historyList_.Assign(history_.Tree().MessagesNamed(historyName_));
    historyList_.SetListView(historyView_);
    historyView_->SetPlace(state.place);
  }
  if (historyMode_ && panel_.IsShown("WindowMessage1")) panel_.SyncFilterBar();
}

// The page is shown even if the mode already fits, so a command given from elsewhere still brings
// it up. Only a real change moves the focus into the list.
void MessageWindow::SetHistoryMode(bool on) {
  Show();
  if (on == historyMode_) return;
  SwitchView(on);
  View().setFocus();
}

void MessageWindow::SwitchView(bool history) {
  if (history == historyMode_) return;
  // Set first, because View() below, and List() when the panel asks for it, go by this value.
  historyMode_ = history;
  liveView_->setVisible(!history);
  historyPage_->setVisible(history);
  page_->setFocusProxy(&View());
  panel_.SyncFilterBar();
}

void MessageWindow::Register() {
  // A copy, so that a cancelled or empty input leaves the name of the live messages alone.
  std::string name = Live.BufferName;
  if (!ComboInputQuery(FromUnicode(u"メッセージ履歴の登録"), FromUnicode(u"履歴の表題を入力してください。"), name))
    return;
  if (name.empty()) {
    ShowMessageDialog(FromUnicode(u"空の表題は登録できません。"), mtInformation, mbOK);
    return;
  }
  // HistoryMessage() stores under this name, so it must be set before. Unlike in RenameStored, a
  // name already in use is not refused here.
  Live.BufferName = name;
  HistoryMessage();
  SetHistoryMode(true);
}

void MessageWindow::ShowTabMenu(QPoint position) {
  // Without a shown name the only tab is the placeholder, which must not be looked up in the tree;
  // tabAt() also gives -1 beside the tabs.
  const int tab = historyName_.empty() ? -1 : tabs_->tabAt(position);
  QMenu menu;
  if (tab >= 0) {
    // A macro may store or remove others while the menu is open.
    const std::string name = history_.Tree().MessageNames()[tab];
    // The tab's text still has its ampersands escaped, which a menu item needs just as much.
    AddItem(menu, tabs_->tabText(tab) + u" をアクティブに設定(&A)"_s, true, [=, this] { ShowHistory(name); });
    AddItem(menu, u"削除(&D)"_s, true, [=, this] { RemoveStored(name); });
    AddItem(menu, u"表題の変更(&M)..."_s, true, [=, this] { RenameStored(name); });
  }
  if (!historyName_.empty()) {
    QMenu* choose = menu.addMenu(u"選択(&S)"_s);
    for (int i = 0; i < tabs_->count(); ++i)
      AddSwitch(*choose, tabs_->tabText(i), i == tabs_->currentIndex(), [=, this] { tabs_->setCurrentIndex(i); });
  }
  // With nothing stored the menu has no items and does not open.
  if (!menu.isEmpty()) menu.exec(tabs_->mapToGlobal(position));
}

void MessageWindow::RenameStored(const std::string& old) {
  // The name lives outside the loop's body, so after a refusal the dialog opens again with what
  // the user typed.
  for (std::string name = old;;) {
    if (!ComboInputQuery(FromUnicode(u"メッセージ履歴の表題変更"), FromUnicode(u"表題を入力してください。"), name) ||
        name == old)
      return;
    // Read anew after each dialog, since the stored messages may have changed while it was open;
    // if the old name is gone, the renaming ends.
    const std::vector<std::string> names = history_.Tree().MessageNames();
    const auto renamed = std::ranges::find(names, old);
    if (renamed == names.end()) return;
    if (!name.empty() && std::ranges::count(names, name) == 0) {
      history_.Tree().RenameMessages(old, name);
      // The node is taken out and put back under the new key, so the tab keeps its saved place and
      // filter.
      if (auto state = tabStates_.extract(old)) {
        state.key() = name;
        tabStates_.insert(std::move(state));
      }
      tabs_->setTabText(static_cast<int>(renamed - names.begin()), TabCaption(name));
      // LeaveTab saves under historyName_, which therefore has to follow the new name.
      if (historyName_ == old) historyName_ = name;
      return;
    }
    ShowMessageDialog(
        FromUnicode(name.empty() ? u"空の表題は登録できません。"
                                 : u"既に同じ表題の履歴が存在します。\n他の履歴と重ならない表題を入力してください。"),
        mtInformation, mbOK);
  }
}

void MessageWindow::RemoveStored(const std::string& name) {
  history_.Tree().RemoveMessages(name);
}

// Messages without a name are not opened, whichever of the command, menu or double clicks asks for
// it.
void MessageWindow::OpenAsDocument() {
  TMessageList* list = List();
  if (list && !BufferName().empty()) history_.OpenTagDocument(BufferName(), list->All());
}

}  // namespace vexlor
