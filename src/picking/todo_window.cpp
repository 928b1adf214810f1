/*
 * Puts pages for three kinds of anchors into the picking panel and keeps their lists in step with
 * the settings, the current document and the caret. The constructor hooks up the callbacks that
 * drive this: ApplySettings turns options into rules for Lists, while caret moves and finished
 * recognition start followTimer_, which ends in FollowCaret. The lists share sortMode_, and
 * SortShown passes over hidden ones, which get sorted when their page comes up. InsertMark goes
 * the other way and writes a mark into the text as a comment.
 */
#include "picking/todo_window.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/fountain.h"
#include "foundation/messages.h"
#include "picking/anchor_view.h"
#include "picking/picking_panel.h"
#include "picking/recognition_options.h"
#include "picking/term_dialog.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/desktop_options.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

TodoWindow::TodoWindow(Workbench& workbench, PickingPanel& panel)
    : Lists(workbench.documents),
      workbench_(workbench),
      panel_(panel),
      sortMode_(
          static_cast<AnchorOrder::Mode>(DesktopOptions(workbench.settings.Environment()).FirstTodoSortMode.Get())) {
  AddPage(new AnchorView(*this, AnchorKind::Todo, u"TodoListView"_s, u"すべきこと"_s),
          &RecognitionOptions::RecognizeTodo,
          {.command = "WindowTodo1",
           .button = "TODOBtn",
           .kind = PickingList::Todo,
           .pick = "CursorWordTodoPicking1",
           .caption = u"TODO"_s});
  AddPage(new AnchorView(*this, AnchorKind::Marker, u"MarkListView"_s, u"マーカー"_s),
          &RecognitionOptions::RecognizeMarker,
          {.command = "WindowMark1",
           .button = "MARKBtn",
           .kind = PickingList::Mark,
           .pick = "CursorWordMarkPicking1",
           .caption = u"MARK"_s});
  AddPage(new AnchorView(*this, AnchorKind::Header, u"HeaderListView"_s, u"ワードヘッダ"_s),
          &RecognitionOptions::RecognizeWordHeader,
          {.command = "WindowHeader1",
           .button = "HEADERBtn",
           .kind = PickingList::Header,
           .pick = "CursorWordHeaderPicking1",
           .caption = u"HEAD"_s});

  BindTodoCommands();
  workbench_.settings.OnReplace([this] { Lists.StopRecognizing(); });
  workbench_.settings.OnApply([this] { ApplySettings(); });
  workbench_.project.OnLoaded([this] { LoadDesktop(); });
  workbench_.project.OnApplyOptions([this] { Lists.SetPrimaryWord(Lists.Rules().ShownPrimary()); });
  workbench_.project.desktopFile.OnSaving([this] { SaveDesktop(); });

  followTimer_.setSingleShot(true);
  // The timer is not restarted while it runs, so during steady typing the lists still follow about
  // every 250 ms instead of waiting for a pause.
  followTimer_.setInterval(250);
  connect(&followTimer_, &QTimer::timeout, this, [this] { Guard([this] { FollowCaret(false); }); });
  const auto follow = [this] {
    if (followCaret_ && !followTimer_.isActive()) followTimer_.start();
  };
  Lists.OnRecognized = [this, follow] {
    // Even without other marks, the document may have changed since, or been saved.
    for (int kind = 0; kind < AnchorKindCount; ++kind)
      if (VirtualList* view = Lists.List(AnchorKind(kind)).GetListView()) view->viewport()->update();
    follow();
  };
  workbench_.documents.onCaretMoved.Add(this, [follow](bool active) {
    if (active) follow();
  });
  // Takes the request only while the term dialog is the active window. The dialog is held by a
  // QPointer, so terms_ reads as null once it has been destroyed.
  panel_.OnFindPicking.push_back([this] {
    if (!terms_ || !terms_->isActiveWindow()) return false;
    terms_->OpenPickingFilter();
    return true;
  });
  panel_.OnIsRecognitionStopped = [this] { return stopped_; };
  panel_.OnKeepHeadingsOf = [this](TMDIChildWrapper& document) { Lists.KeepHeadingsOf(document); };
  workbench_.tabs.OnRefreshAnchorViews.Add(this, [this] {
    if (!Lists.IsEditing()) SortShown();
  });
}

void TodoWindow::BindTodoCommands() {
  // Inserting needs an open window, a writable text and at least one comment form for its kind of
  // file.
  const auto canInsert = [this] {
    const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
    return document && document->Window() && !IsDocumentReadOnly(*document) &&
           !CommentsOf(document->GetFountain()).empty();
  };
  workbench_.commands.BindWhen(
      "InsertTODO1", [this] { InsertMark("TODO"); }, canInsert);
  // The word is looked up when the command runs, so a newly chosen primary word counts at once.
  workbench_.commands.BindWhen(
      "InsertMARK1", [this] { InsertMark(WordOfMark(Lists.Rules().primary)); }, canInsert);

  // The position in this array is the AnchorOrder::Mode that the command sets: entry 2,
  // WindowSortPickingModuleAscend1, sets mode 2. The names must therefore keep the order of the
  // enum.
  constexpr const char* sorting[] = {"WindowSortPickingDescriptionAscend1", "WindowSortPickingDescriptionDescend1",
                                     "WindowSortPickingModuleAscend1", "WindowSortPickingModuleDescend1"};
  for (int i = 0; i < 4; ++i)
    workbench_.commands.Bind(
        sorting[i], [this, i] { SetSortMode(static_cast<AnchorOrder::Mode>(i)); },
        [this, i](TAction& action) {
          // An action with its own update function has to enable itself, because TAction::Update
          // then skips its default.
          action.SetEnabled(true);
          action.SetChecked(sortMode_ == i);
        });

  const auto fillWords = [this](TMenuItem& menu) {
    for (const auto& marker : Lists.Rules().markers) {
      TMenuItem& item = menu.Add(ToUnicode(WordOfMark(marker.first)));
      item.RadioItem = true;
      item.Default = marker.first == Lists.Rules().primary;
      item.SetChecked(item.Default);
      // The code is captured by value, since the marker belongs to rules that may be replaced
      // before the item is clicked.
      item.OnClick = [this, code = marker.first](TMenuItem&) { Lists.SetPrimaryWord(code); };
    }
  };
  workbench_.menus.FillMenu("InsertMARK1", fillWords);
  workbench_.menus.FillMenu("SelectMARK1", fillWords);
}

// Works on a copy of the present rules, so that whatever is not set here is kept, and hands them
// over in one go through SetRules.
void TodoWindow::ApplySettings() {
  const RecognitionOptions options(workbench_.settings.Environment());
  MarkRules rules = Lists.Rules();
  rules.todo = options.RecognizeTodo;
  rules.marker = options.RecognizeMarker;
  rules.SetMarkers(options.Markers.Get());
  const int most = options.RecognizeMaxActive;
  // Zero or a negative number means no fixed limit: 3 gives three threads, 0 as many as Qt finds
  // suitable for the machine.
  Lists.Workers().setMaxThreadCount(most > 0 ? most : QThread::idealThreadCount());
  Lists.Priority = static_cast<ThreadPriority>(options.RecognizePriority.Get());
  Lists.RecognizeHeadings = options.RecognizeWordHeader;
  DocumentEnvironment& environment = workbench_.documents.environment;
  environment.recognizeWordHeaderCurrentOnly = options.RecognizeWordHeaderCurrentOnly;
  environment.recognizeWordHeaderCurrentOnlyStacking = options.RecognizeWordHeaderCurrentOnlyStacking;
  Lists.SetRules(std::move(rules));
  for (const Page& page : pages_) {
    // The page holds a pointer to its option's member, so one loop serves pages with different
    // switches.
    panel_.SetPageUsed(page.command, options.*page.used);
    page.view->Header.SetMarkType(MarkType());
  }
}

// Scales the first column by the ratio of the viewports, rounding down. With 100 of 400 pixels in
// the given header, a header 200 pixels wide gets 100 * 200 / 400 = 50.
void TodoWindow::ShareWidths(const TExHeader& header) {
  // Setting a width can bring the other header back here. The flag ends that round at once, or the
  // headers would keep adjusting each other.
  if (std::exchange(sharingWidths_, true)) return;
  // A header not yet laid out may have no width, and the division below needs at least 1.
  const int width = std::max(header.viewport()->width(), 1);
  for (const Page& page : pages_)
    if (TExHeader& other = page.view->Header; &other != &header)
      other.SetWidth(0, header.Width(0) * other.viewport()->width() / width);
  sharingWidths_ = false;
}

TMarkType TodoWindow::MarkType() const {
  return static_cast<TMarkType>(DesktopOptions(workbench_.settings.Environment()).ExHeaderMarkType.Get());
}

TodoWindow::~TodoWindow() {
  // The dialog goes while Lists and the other members still exist, as they are destroyed only
  // after this body. Deleting null does nothing.
  delete terms_;
  panel_.OnKeepHeadingsOf = {};
  panel_.OnIsRecognitionStopped = {};
  for (const Page& page : pages_) panel_.RemovePage(page.command);
}

// Ties a view to its list and to the panel. The command names the page again in SetPageUsed and
// RemovePage, and Page stores only a pointer to it, so it must be a string that lasts, such as a
// literal.
void TodoWindow::AddPage(AnchorView* view, Setting<bool> RecognitionOptions::*used, PickingPage page) {
  const AnchorKind kind = view->Kind;
  view->List.OnOpen = [this, kind] { OpenSelected(kind); };
  view->List.OnKeyDown = [this, view](QKeyEvent& event) { return KeyDown(*view, event); };
  view->List.OnPopupMenu = [this, view](QPoint position) { ShowMenu(*view, position); };
  // This has to come before the page is moved into the panel below.
  pages_.push_back({page.command, used, view});
  page.widget = view;
  page.list = [this, kind]() -> TFindPickingFilterBase* { return &Lists.List(kind); };
  page.onShow = [this, kind] { Sort(kind); };
  panel_.AddPage(std::move(page));
}

void TodoWindow::OpenSelected(AnchorKind kind, bool markWord) {
  const AnchorLists::Anchors selected = Lists.Selected(kind);
  if (selected.size() != 1) return;
  // Written down before the jump, which may change the active document and with it the lists.
  const std::string place = PlaceText(*selected[0]);
  Lists.GoTo(*selected[0], markWord);
  // The list may have got another order for the document that is active now.
  TTodoAnchorList& list = Lists.List(kind);
  if (VirtualList* view = list.GetListView()) view->Select(view->SelectedRow());
  workbench_.status.ShowStatus(place + FromUnicode(u" へジャンプしました."));
  panel_.KeepFilterText(list);
}

// Returns true when the key is used up. The user's own undo and redo keys are tested before copy,
// Delete, R and F, so they win if they share a key.
bool TodoWindow::KeyDown(AnchorView& view, QKeyEvent& event) {
  // Qt may flag arrow and number pad keys with the keypad modifier, which would spoil the exact
  // comparisons below.
  const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
  if (event.key() == Qt::Key_Space && modifiers == Qt::NoModifier && view.Kind == AnchorKind::Todo) {
    Lists.ToggleDone(Lists.Selected(view.Kind));
    return true;
  }
  if (event.key() == Qt::Key_Escape) {
    view.List.Select(-1);
    return false;  // the window goes on with it
  }
  if (IsKeyOf("EditUndo1", event)) return Lists.UndoEdit(), true;
  if (IsKeyOf("EditRedo1", event)) return Lists.RedoEdit(), true;
  if (event.matches(QKeySequence::Copy)) {
    CopyTexts(view.Kind);
    return true;
  }
  if (modifiers == Qt::NoModifier) {
    if (event.key() == Qt::Key_Delete) return Delete(view.Kind), true;
    if (event.key() == Qt::Key_R || event.key() == Qt::Key_F) return MoveActive(view, event.key() == Qt::Key_R), true;
  }
  // Alt+Left passes true to CyclePage and Alt+Right false.
  if (modifiers != Qt::AltModifier || (event.key() != Qt::Key_Left && event.key() != Qt::Key_Right)) return false;
  panel_.CyclePage(event.key() == Qt::Key_Left);
  return true;
}

// Asks which command owns the key now, so reassigned keys are followed. An event that yields
// shortcut 0 matches nothing.
bool TodoWindow::IsKeyOf(const char* command, const QKeyEvent& event) const {
  const TShortCut key = ToShortCut(event);
  return key != 0 && workbench_.commands.OwnerOf(key) == workbench_.commands.FindMenuTag(command);
}

void TodoWindow::MoveActive(AnchorView& view, bool back) {
  const TTodoAnchorList& list = Lists.List(view.Kind);
  const int selected = view.List.SelectedRow(), step = back ? -1 : 1;
  // Without a selection the search starts at the end it comes from: the last row going back, the
  // first going forward. It does not wrap: with row 4 of five selected, a step forward gives row 5
  // and the message. An empty list ends there too.
  for (int row = selected < 0 ? (back ? list.Count() - 1 : 0) : selected + step; row >= 0 && row < list.Count();
       row += step)
    if (&list.GetItem(row)->owner.Document() == workbench_.tabs.CurrentDocument()) return view.List.Select(row);
  ShowMessageBox(FromUnicode(back ? u"前のアクティブ項目はありません。" : u"次のアクティブ項目はありません。"),
                 FromUnicode(u"アクティブ項目の検索"), MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
  view.List.setFocus();
}

// Selects in each list the last entry above the caret, or the first one below. Whoever ticks off one after another in a
// list wants to stay there.
void TodoWindow::FollowCaret(bool alsoFocused) {
  TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  // During recognition nothing is selected; OnRecognized starts the timer again afterwards.
  if (!followCaret_ || !document || !document->Window() || document->Anchors().IsRecognizing()) return;
  const int caret = document->Window()->ActiveEditor()->LineCol().line;
  for (const AnchorKind kind : {AnchorKind::Todo, AnchorKind::Marker, AnchorKind::Header, AnchorKind::Term}) {
    TTodoAnchorList& list = Lists.List(kind);
    if (!list.GetListView() || (!alsoFocused && list.GetListView()->hasFocus())) continue;
    const TTodoAnchor* nearest = nullptr;
    for (const auto& anchor : static_cast<TTodoAnchors&>(document->Anchors()).All()) {
      const int line = anchor->mark.place.line;
      if (anchor->mark.kind != kind || !list.IsShown(*anchor)) continue;
      if (!nearest || (line <= caret && line > nearest->mark.place.line)) nearest = anchor.get();
    }
    const int row = nearest ? list.IndexOf(nearest) : -1;
    if (row >= 0 && row != list.GetListView()->SelectedRow()) list.GetListView()->Select(row);
  }
}

// The order depends on the current and the previous document as well as the mode, so it goes stale
// when the user changes tabs.
void TodoWindow::Sort(AnchorKind kind) {
  Lists.List(kind).Sort({.mode = sortMode_,
                         .active = workbench_.tabs.CurrentDocument(),
                         .previous = workbench_.tabs.OldActiveDocument(),
                         .showMarkWord = showMarkWord_});
}

void TodoWindow::SortShown() {
  for (int kind = 0; kind < AnchorKindCount; ++kind)
    if (VirtualList* view = Lists.List(AnchorKind(kind)).GetListView(); view && view->isVisible()) {
      Sort(AnchorKind(kind));
      view->viewport()->update();
    }
}

void TodoWindow::SetSortMode(AnchorOrder::Mode mode) {
  if (mode == sortMode_) return;
  sortMode_ = mode;
  // Hidden lists show the new mode too, though their rows are sorted later.
  for (int kind = 0; kind < AnchorKindCount; ++kind) Lists.List(AnchorKind(kind)).ShowSortMode(mode);
  SortShown();
}

CommentBracket TodoWindow::MarkComment(const TFountain& fountain, bool atLineEnd) {
  const std::vector<CommentBracket> comments = CommentsOf(&fountain);
  for (const CommentBracket& comment : comments)
    if (comment.right.empty() == atLineEnd) return comment;
  return comments.empty() ? CommentBracket() : comments[0];
}

void TodoWindow::InsertMark(const std::string& word) {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  if (!document || !document->Window()) return;
  TMDIChild& window = *document->Window();
  TEditor& editor = *window.ActiveEditor();
  const TFountain* fountain = document->GetFountain();
  // Drops the selection, so that the new text does not overwrite it.
  editor.SetSelLength(0);
  if (!fountain) return window.SetSelText(word + " : ");
  LinePosition caret = editor.LineCol();
  const CommentPlace place = FindCommentPlace(window.Document().Lines().Snapshot(), CommentsOf(fountain), caret);
  const auto lineAt = [&](int line) { return line < editor.Lines().GetCount() ? editor.Lines().Get(line) : ""; };
  const std::string line = lineAt(caret.line);
  // A place that is not free counts as a line end, because the comment then gets its own line.
  // Otherwise only blanks may follow the caret.
  const bool atLineEnd =
      !place.free || caret.byte >= static_cast<int>(line.size()) || Trim(line.substr(caret.byte)).empty();
  const auto [left, right] = MarkComment(*fountain, atLineEnd);
  if (left.empty()) return;
  const std::string comment = left + " " + word + " :  " + right;
  if (!place.free || (right.empty() && !atLineEnd)) {
    // It would make a comment of what follows, so it gets a line of its own above.
    const std::string below = lineAt(place.line), indent = below.substr(0, below.find_first_not_of(" \t"));
    caret.line = place.line;
    // The comment goes in behind the old indent, and a copy of that indent is put before the code
    // pushed down. For a blank line find_first_not_of gives npos, so the whole line is the indent.
    editor.SetRowCol(LineColToRowCol(editor, {caret.line, static_cast<int>(indent.size())}));
    window.SetSelText(comment + "\r\n" + indent);
    caret.byte = static_cast<int>(indent.size() + comment.size());
  } else {
    window.SetSelText(comment);
    caret = editor.LineCol();
  }
  caret.byte -= static_cast<int>(right.size()) + 1;
  editor.SetRowCol(LineColToRowCol(editor, caret));
}

}  // namespace vexlor
