#include "picking/todo_window.h"

#include "controls/ex_header.h"
#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/fountain.h"
#include "foundation/dialog_look.h"
#include "foundation/messages.h"
#include "picking/picking_panel.h"
#include "picking/term_dialog.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/program_menus.h"
#include "workbench/project.h"
#include "workbench/settings.h"
#include "workbench/status_line.h"

namespace vexlor {

namespace {

std::string PlaceText(const TTodoAnchor& anchor) {
  return GetDocumentFileName(anchor.owner.Document()) + "(" + std::to_string(anchor.mark.place.line + 1) + ")";
}

}  // namespace

TodoWindow::TodoWindow(Workbench& workbench, PickingPanel& panel)
    : Lists(workbench.documents),
      workbench_(workbench),
      panel_(panel),
      pages_{{AnchorKind::Todo, "WindowTodo1", "TODOBtn", "TodoListView", u"TODO"},
             {AnchorKind::Marker, "WindowMark1", "MARKBtn", "MarkListView", u"MARK"},
             {AnchorKind::Header, "WindowHeader1", "HEADERBtn", "HeaderListView", u"HEAD"}} {
  // Build stores references to the elements in callbacks, so pages_ must not be moved or resized
  // afterwards.
  for (Page& page : pages_) Build(page);

  const auto canInsert = [this] {
    const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
    // Inserting needs a window to type into, a document that may be changed, and a language that
    // knows at least one form of comment.
    return document && document->Window() && !IsDocumentReadOnly(*document) &&
           !CommentsOf(document->GetFountain()).empty();
  };
  workbench_.commands.BindWhen(
      "InsertTODO1", [this] { InsertMark("TODO"); }, canInsert);
  workbench_.commands.BindWhen(
      "InsertMARK1", [this] { InsertMark(WordOfMark(Lists.Rules().primary)); }, canInsert);

  constexpr const char* sorting[] = {"WindowSortPickingDescriptionAscend1", "WindowSortPickingDescriptionDescend1",
                                     "WindowSortPickingModuleAscend1", "WindowSortPickingModuleDescend1"};
  // The index is the sort mode itself. Half of it is the column and the remainder the direction,
  // so 3 is column 1 (module), descending. OnSectionClick and SetSortMode rely on the same layout.
  for (int i = 0; i < 4; ++i)
    workbench_.commands.Bind(
        sorting[i], [this, i] { SetSortMode(static_cast<AnchorOrder::Mode>(i)); },
        [this, i](TAction& action) {
          action.SetEnabled(true);
          action.SetChecked(sortMode_ == i);
        });

  workbench_.settings.OnApply([this] {
    const TORVConfigElement& desktop = workbench_.settings.Section("Desktop");
    // Starts from the rules in force, so that what the settings don't cover, such as the search
    // for TERM that TermDialog turns on, is kept.
    MarkRules rules = Lists.Rules();
    rules.todo = desktop.ReadBool("RecognizeTodo", true);
    rules.marker = desktop.ReadBool("RecognizeMarker", true);
    rules.SetMarkers(desktop.ReadString("Markers", "MARK;NOTE:clRed"));
    const int most = desktop.ReadInteger("RecognizeMaxActive", 8);
    // Zero or a negative number leaves the choice to Qt, which goes by the processors.
    Lists.Workers().setMaxThreadCount(most > 0 ? most : QThread::idealThreadCount());
    // Brings the stored number into 0 to 6 before it becomes an enumerator.
    Lists.Priority = static_cast<ThreadPriority>(std::clamp(desktop.ReadInteger("RecognizePriority", 0), 0, 6));
    Lists.RecognizeHeadings = desktop.ReadBool("RecognizeWordHeader", true);
    DocumentEnvironment& environment = workbench_.documents.environment;
    environment.recognizeWordHeaderCurrentOnly = desktop.ReadBool("RecognizeWordHeaderCurrentOnly", true);
    environment.recognizeWordHeaderCurrentOnlyStacking =
        desktop.ReadBool("RecognizeWordHeaderCurrentOnlyStacking", false);
    Lists.SetRules(std::move(rules));
  });
  workbench_.project.OnLoaded([this] { LoadDesktop(); });
  workbench_.project.OnSavingDesktop([this] { SaveDesktop(); });
  const auto fillWords = [this](TMenuItem& menu) {
    for (const auto& marker : Lists.Rules().markers) {
      TMenuItem& item = menu.Add(ToUnicode(WordOfMark(marker.first)));
      item.RadioItem = true;
      item.Default = marker.first == Lists.Rules().primary;
      item.SetChecked(item.Default);
      // The code is captured by value, as the loop variable is gone when the item is clicked.
      item.OnClick = [this, code = marker.first](TMenuItem&) { SetPrimary(code); };
    }
  };
  workbench_.menus.FillMenu("InsertMARK1", fillWords);
  workbench_.menus.FillMenu("SelectMARK1", fillWords);

  followTimer_.setSingleShot(true);
  followTimer_.setInterval(250);
  connect(&followTimer_, &QTimer::timeout, this, [this] { Guard([this] { FollowCaret(); }); });
  const auto follow = [this] {
    // A running timer is not restarted. While the caret keeps moving, the lists follow about every
    // 250 ms instead of waiting for it to rest.
    if (followCaret_ && !followTimer_.isActive()) followTimer_.start();
  };
  Lists.OnRecognized = follow;
  workbench_.documents.onCaretMoved.push_back([follow](bool active) {
    if (active) follow();
  });
  panel_.OnFindPicking.push_back([this] {
    // The find command goes to the TERM dialog if that is the active window; false lets the panel
    // open its own filter bar.
    if (!terms_ || !terms_->isActiveWindow()) return false;
    terms_->OpenPickingFilter();
    return true;
  });
  panel_.OnIsRecognitionStopped = [this] { return stopped_; };
  panel_.OnKeepHeadingsOf = [this](TMDIChildWrapper& document) { Lists.KeepHeadingsOf(document); };
  // The hook holds a single function, so the earlier one is kept and called first.
  const auto others = workbench_.tabs.OnRefreshAnchorViews;
  workbench_.tabs.OnRefreshAnchorViews = [this, others] {
    if (others) others();
    SortShown();
  };
}

TodoWindow::~TodoWindow() {
  // The dialog's destructor still uses a list in Lists, so it has to run while Lists exists.
  delete terms_;
  // The filters go from all views before the first page is deleted. eventFilter searches pages_
  // through the list pointers, and an event from a later page would make it read a view already
  // gone.
  for (const Page& page : pages_) page.list->viewport()->removeEventFilter(this);
  workbench_.tabs.OnRefreshAnchorViews = {};
  panel_.OnKeepHeadingsOf = {};
  panel_.OnIsRecognitionStopped = {};
  for (const Page& page : pages_) {
    // The list lets go of its view first, because RemovePage deletes the page widget together with
    // that view.
    Lists.List(page.kind).SetListView(nullptr);
    panel_.RemovePage(page.command);
  }
}

void TodoWindow::Build(Page& page) {
  auto* widget = new QWidget;
  auto* rows = new QVBoxLayout(widget);
  rows->setContentsMargins({});
  rows->setSpacing(0);
  page.header = new TExHeader;
  page.header->Add({.Text = u"すべきこと"_qs, .Width = 616, .AutoSize = true});
  page.header->Add({.Text = u"モジュール"_qs, .Width = 158, .AutoSize = true});
  page.header->SetAutoSizeMode(asExtend2);
  page.header->SetMark(0, mkAscend);
  page.list = new VirtualList;
  page.list->setObjectName(QLatin1String(page.view));
  page.list->setFrameShape(QFrame::NoFrame);
  rows->addWidget(page.header);
  rows->addWidget(page.list, 1);
  // The page command sets the focus on the page widget, and the proxy hands it on to the list.
  widget->setFocusProxy(page.list);

  TTodoAnchorList& list = Lists.List(page.kind);
  list.SetHeader(page.header);
  list.SetListView(page.list);
  page.header->OnSectionResize = [view = page.list](int) { view->viewport()->update(); };
  page.header->OnSectionClick = [this](int section) {
    const int first = section * 2;
    // A click on the sorted column flips the direction, one on the other column starts ascending.
    // In mode 2, section 1 gives 2 + 1 - 0 = 3, and once more 2 + 1 - 1 = 2; section 0 gives 0.
    SetSortMode(static_cast<AnchorOrder::Mode>(sortMode_ / 2 == section ? first + 1 - sortMode_ % 2 : first));
  };
  page.list->OnOpen = [this, kind = page.kind] { OpenSelected(kind); };
  page.list->OnKeyDown = [this, &page](QKeyEvent& event) { return KeyDown(page, event); };
  page.list->OnPopupMenu = [this, &page](QPoint position) { ShowMenu(page, position); };
  page.list->viewport()->installEventFilter(this);

  // The onShow callback sorts the page just before it appears, which makes up for SortShown
  // passing over hidden pages.
  panel_.AddPage({.command = page.command,
                  .button = page.button,
                  .caption = QString::fromUtf16(page.caption),
                  .widget = widget,
                  .list = [&list]() -> TFindPickingFilterBase* { return &list; },
                  .onShow = [this, kind = page.kind] { Sort(kind); }});
}

void TodoWindow::OpenSelected(AnchorKind kind) {
  const AnchorLists::Anchors selected = Lists.Selected(kind);
  // With several entries selected there is no single target, so nothing happens.
  if (selected.size() != 1) return;
  const TTodoAnchor& anchor = *selected[0];
  // The text is made before the jump, so the message does not depend on the anchor afterwards.
  const std::string place = PlaceText(anchor);
  Lists.GoTo(anchor);
  workbench_.status.ShowStatus(place + FromUnicode(u" へジャンプしました."));
  panel_.KeepFilterText(Lists.List(kind));
}

bool TodoWindow::KeyDown(Page& page, QKeyEvent& event) {
  // Keys on the number pad carry an extra modifier. Without it they count like the others, as with
  // Delete or Alt and an arrow.
  const Qt::KeyboardModifiers modifiers = event.modifiers() & ~Qt::KeypadModifier;
  if (event.key() == Qt::Key_Space && modifiers == Qt::NoModifier && page.kind == AnchorKind::Todo) {
    Lists.ToggleDone(Lists.Selected(page.kind));
    return true;
  }
  if (event.key() == Qt::Key_Escape) {
    page.list->Select(-1);
    return true;
  }
  if (event.matches(QKeySequence::Copy)) {
    CopyTexts(page);
    return true;
  }
  if (modifiers == Qt::NoModifier) {
    if (event.key() == Qt::Key_Delete) return Delete(page), true;
    // R searches backward and F forward. The comma runs the action and then reports the key as
    // handled.
    if (event.key() == Qt::Key_R || event.key() == Qt::Key_F) return MoveActive(page, event.key() == Qt::Key_R), true;
  }
  if (modifiers != Qt::AltModifier || (event.key() != Qt::Key_Left && event.key() != Qt::Key_Right)) return false;
  // The key counts as handled even at the last page, where CyclePage finds nothing to show.
  panel_.CyclePage(event.key() == Qt::Key_Left);
  return true;
}

void TodoWindow::MoveActive(Page& page, bool back) {
  TTodoAnchorList& list = Lists.List(page.kind);
  const int selected = page.list->SelectedRow(), step = back ? -1 : 1;
  // Starts beside the selection, or at the end the search comes from if there is none. With row 3
  // of 10 selected, going forward tries rows 4 to 9. The search does not wrap, and the message
  // below appears when it runs out.
  for (int row = selected < 0 ? (back ? list.Count() - 1 : 0) : selected + step; row >= 0 && row < list.Count();
       row += step)
    if (&list.GetItem(row)->owner.Document() == workbench_.tabs.CurrentDocument()) return page.list->Select(row);
  ShowMessageBox(FromUnicode(back ? u"前のアクティブ項目はありません。" : u"次のアクティブ項目はありません。"),
                 FromUnicode(u"アクティブ項目の検索"), MB_ICONINFORMATION, MB_TOPMOST | MB_SETFOREGROUND);
  page.list->setFocus();
}

// Selects in each list the last entry above the caret, or the first one below.
void TodoWindow::FollowCaret() {
  TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  // While recognition is running the anchors are not used; OnRecognized starts the timer again.
  if (!followCaret_ || !document || !document->Window() || document->Anchors().IsRecognizing()) return;
  const int caret = document->Window()->ActiveEditor()->LineCol().line;
  for (const Page& page : pages_) {
    if (!page.list->isVisible()) continue;
    TTodoAnchorList& list = Lists.List(page.kind);
    const TTodoAnchor* nearest = nullptr;
    for (const auto& anchor : static_cast<TTodoAnchors&>(document->Anchors()).All()) {
      const int line = anchor->mark.place.line;
      if (anchor->mark.kind != page.kind || !list.IsShown(*anchor)) continue;
      if (!nearest || (line <= caret && line > nearest->mark.place.line)) nearest = anchor.get();
    }
    const int row = nearest ? list.IndexOf(nearest) : -1;
    // An entry hidden by the filter was passed over above. A row that is already selected is not
    // selected again.
    if (row >= 0 && row != page.list->SelectedRow()) page.list->Select(row);
  }
}

bool TodoWindow::eventFilter(QObject* object, QEvent* event) {
  // The filter sits on the viewports, so the viewport tells which page the event belongs to.
  const auto page = std::ranges::find(pages_, object, [](const Page& each) { return each.list->viewport(); });
  if (page == pages_.end()) return false;
  TTodoAnchorList& list = Lists.List(page->kind);
  if (event->type() == QEvent::ToolTip) {
    const auto& help = static_cast<const QHelpEvent&>(*event);
    const int row = page->list->indexAt(help.pos()).row();
    if (row < 0 || row >= list.Count()) return false;
    const TTodoAnchor& anchor = *list.GetItem(row);
    QToolTip::showText(help.globalPos(), HintText(ToUnicode(PlaceText(anchor))), page->list);
    return true;
  }
  // A click on a check box; a double click there is nothing more.
  if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick) return false;
  const auto& mouse = static_cast<const QMouseEvent&>(*event);
  const int row = page->list->indexAt(mouse.position().toPoint()).row();
  if (page->kind != AnchorKind::Todo || mouse.button() != Qt::LeftButton || row < 0 ||
      mouse.position().x() >= TTodoAnchorList::checkWidth)
    return false;
  if (event->type() == QEvent::MouseButtonPress)
    Guard([&] {
      // ToggleDone works on the selection, so the clicked row has to be selected first.
      page->list->Select(row);
      Lists.ToggleDone(Lists.Selected(page->kind));
    });
  // True keeps the event from the view, also for the second press of a double click, which would
  // otherwise reach it after the first has toggled the entry.
  return true;
}

void TodoWindow::Sort(AnchorKind kind) {
  // The order depends on the current and the previous document as well as on the mode, so it has
  // to be renewed when the anchor views are refreshed.
  Lists.List(kind).Sort({.mode = sortMode_,
                         .active = workbench_.tabs.CurrentDocument(),
                         .previous = workbench_.tabs.OldActiveDocument(),
                         .showMarkWord = showMarkWord_});
}

void TodoWindow::SortShown() {
  for (const Page& page : pages_)
    if (page.list->isVisible()) {
      Sort(page.kind);
      page.list->viewport()->update();
    }
}

void TodoWindow::SetSortMode(AnchorOrder::Mode mode) {
  if (mode == sortMode_) return;
  for (const Page& page : pages_) {
    // The old mark is cleared first. From mode 0 to 1 both calls concern column 0, and the other
    // way round the new mark would be wiped out. sortMode_ must keep its old value until the loop
    // is done.
    page.header->SetMark(sortMode_ / 2, mkNone);
    page.header->SetMark(mode / 2, mode % 2 ? mkDescend : mkAscend);
  }
  sortMode_ = mode;
  SortShown();
}

CommentBracket TodoWindow::MarkComment(const TFountain& fountain) {
  const std::vector<CommentBracket> comments = CommentsOf(&fountain);
  for (const CommentBracket& comment : comments)
    if (comment.right.empty()) return comment;
  return comments.empty() ? CommentBracket() : comments[0];
}

void TodoWindow::InsertMark(const std::string& word) {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  if (!document || !document->Window()) return;
  TMDIChild& window = *document->Window();
  TEditor& editor = *window.ActiveEditor();
  const TFountain* fountain = document->GetFountain();
  // Drops the selection, so that the mark is inserted and doesn't replace selected text.
  editor.SetSelLength(0);
  // Without a language there is no comment to wrap the word in, so it goes in bare.
  if (!fountain) return window.SetSelText(word + " : ");
  const auto [left, right] = MarkComment(*fountain);
  if (left.empty()) return;
  window.SetSelText(left + " " + word + " :  " + right);
  LinePosition caret = editor.LineCol();
  caret.byte -= static_cast<int>(right.size()) + 1;
  editor.SetRowCol(LineColToRowCol(editor, caret));
}

}  // namespace vexlor
