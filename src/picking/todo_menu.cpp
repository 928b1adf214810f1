#include "controls/ex_header.h"
#include "controls/input_query.h"
#include "controls/menu_items.h"
#include "documents/document.h"
#include "documents/document_options.h"
#include "documents/document_window.h"
#include "documents/project_file.h"
#include "editor/clipboard.h"
#include "editor/editor.h"
#include "editor/fountain.h"
#include "foundation/text_helpers.h"
#include "picking/anchor_view.h"
#include "picking/picking_panel.h"
#include "picking/term_dialog.h"
#include "picking/todo_window.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/project.h"
#include "workbench/settings.h"

namespace vexlor {

void TodoWindow::AddMarkWords(QMenu& menu, MarkCode chosen, std::function<void(MarkCode)> choose) {
  for (const auto& marker : Lists.Rules().markers) {
    // The capture copies the marker that the reference stands for, so the handler doesn't depend
    // on the loop or on later changes to the rules.
    QAction* item = AddItem(menu, ToUnicode(WordOfMark(marker.first)), true, [=] { choose(marker.first); });
    if (marker.first == chosen) menu.setDefaultAction(item);
  }
}

void TodoWindow::AddPrimaryWords(QMenu& menu) {
  AddMarkWords(menu, Lists.Rules().primary, [this](MarkCode word) { Lists.SetPrimaryWord(word); });
}

// Needs at least one selected entry, as the first decides which items are checked. ShowMenu calls
// it with exactly one.
void TodoWindow::AddBookmarks(QMenu& menu, AnchorKind kind) {
  // Bookmarks are kept by row. With an open window the editor converts the line to its row;
  // without one the line number itself serves.
  const auto rowOf = [](const TTodoAnchor& anchor) {
    const TMDIChild* window = anchor.owner.Document().Window();
    return window ? LineColToRowCol(*window->ActiveEditor(), anchor.mark.place).row : anchor.mark.place.line;
  };
  const TTodoAnchor& anchor = *Lists.Selected(kind)[0];
  for (int i = 0; i < 10; ++i) {
    QAction* item = AddItem(menu, u"しおり &%1 に設定"_s.arg(i), true, [=, this] {
      for (const TTodoAnchor* each : Lists.Selected(kind)) each->owner.Document().PutRowMark(rowOf(*each), i);
    });
    // A negative index means that the bookmark isn't set. One that is already on the entry's own
    // row becomes the default item.
    const int bookmark = anchor.owner.Document().GetRowMarkIndex(i);
    item->setCheckable(true);
    item->setChecked(bookmark >= 0);
    if (bookmark == rowOf(anchor)) menu.setDefaultAction(item);
  }
}

// Which mark words are looked for.
void TodoWindow::AddFilter(QMenu& menu) {
  const std::set<MarkCode> excluded = Lists.Rules().excluded;
  std::set<MarkCode> all;
  for (const auto& marker : Lists.Rules().markers) {
    const MarkCode code = marker.first;
    // Each item carries the whole set that holds after its click. With A excluded, the item for A
    // carries an empty set and the item for B carries A and B.
    std::set<MarkCode> others = excluded;
    if (others.erase(code) == 0) others.insert(code);
    AddSwitch(menu, ToUnicode(WordOfMark(code)), !excluded.contains(code), [this, others] { Exclude(others); });
    all.insert(code);
  }
  menu.addSeparator();
  AddItem(menu, u"すべて有効(&E)"_s, true, [this] { Exclude({}); });
  AddItem(menu, u"すべて無効(&D)"_s, true, [this, all] { Exclude(all); });
}

void TodoWindow::ShowMenu(AnchorView& view, QPoint position) {
  const AnchorKind kind = view.Kind;
  const bool marker = kind == AnchorKind::Marker, heading = kind == AnchorKind::Header;
  const auto selected = Lists.Selected(kind);
  const bool any = !selected.empty(), one = selected.size() == 1, changes = any && !stopped_;

  QMenu menu;
  menu.setDefaultAction(AddItem(menu, u"移動(&G)\tEnter"_s, one, [=, this] { OpenSelected(kind); }));
  if (!heading) AddItem(menu, u"削除(&D)\tDelete"_s, changes, [=, this] { Delete(kind); });
  // Capturing view by reference works because exec below returns after the menu has closed, and
  // the menu ends with this function.
  AddItem(menu, u"前のアクティブ(&P)\tR"_s, true, [&] { MoveActive(view, true); });
  AddItem(menu, u"次のアクティブ(&N)\tF"_s, true, [&] { MoveActive(view, false); });
  menu.addSeparator();
  if (!heading && any) {
    QMenu* words = menu.addMenu(marker ? u"マーカーヘッダの切替(&M)"_s : u"マーカーへ移動(&M)"_s);
    words->setEnabled(changes);
    AddMarkWords(*words, marker ? selected[0]->mark.code : Lists.Rules().primary,
                 [=, this](MarkCode word) { ChangeWords(kind, word); });
  }
  if (marker && any) AddItem(menu, u"TODOへ移動(&T)"_s, changes, [=, this] { ChangeWords(kind, TodoCode); });
  if (heading && one) AddItem(menu, u"マークする(&M)"_s, changes, [this] { MarkHeading(); });
  if (heading && one && OnMarkChart)
    AddItem(menu, u"チャートマーキング(&O)"_s, changes, [this] {
      // The selection is read again at the click. Text and document are taken from the entry
      // before GoTo, so that nothing after it depends on the entry still being there.
      const AnchorLists::Anchors headings = Lists.Selected(AnchorKind::Header);
      if (headings.size() != 1) return;
      const std::string text = Trim(headings[0]->mark.text);
      TMDIChildWrapper& document = headings[0]->owner.Document();
      Lists.GoTo(*headings[0]);
      if (Lists.MayChange(document)) OnMarkChart(document, text);
    });
  AddItem(menu, u"テキストとしてコピー(&C)\tCtrl+C"_s, any, [=, this] { CopyTexts(kind); });
  if (!heading) AddItem(menu, u"プレフィックス(&P)..."_s, changes, [=, this] { ChangePrefix(kind); });
  if (one) AddBookmarks(*menu.addMenu(u"しおりに設定(&I)"_s), kind);
  menu.addSeparator();
  if (!heading) AddItem(menu, u"TERMから復元(&R)..."_s, !stopped_, [this] { ShowTerms(); });
  AddItem(menu, u"ピッキングフィルタ(&P)"_s, true, [this] { panel_.ShowFilterBar(); });
  if (marker) AddFilter(*menu.addMenu(u"マーカーフィルター(&F)"_s));
  menu.addSeparator();
  if (!heading)
    AddSwitch(menu, u"ヘッダを表示(&H)"_s, showMarkWord_, [this] {
      showMarkWord_ = !showMarkWord_;
      SortShown();
    });
  AddListSwitches(menu);
  menu.exec(position);
}

void TodoWindow::AddListSwitches(QMenu& menu) {
  // The setting refers to a member of Lists, so the handler can use it long after addFlip has
  // returned.
  const auto addFlip = [&](const QString& caption, bool& setting) {
    AddSwitch(menu, caption, setting, [this, &setting] {
      setting = !setting;
      SortShown();
    });
  };
  addFlip(u"現行を強調表示(&B)"_s, Lists.ActiveBold);
  addFlip(u"モジュールパスを表示(&U)"_s, Lists.ShowModulePath);
  AddSwitch(menu, u"自動走査モード(&A)"_s, followCaret_, [this] {
    followCaret_ = !followCaret_;
    FollowCaret(true);
  });
  AddSwitch(menu, u"自動解析を一時停止(&S)"_s, stopped_, [this] {
    // Pausing also disables the restore buttons of an open dialog. Ending the pause recognizes
    // everything again to catch up.
    stopped_ = !stopped_;
    if (terms_) terms_->EnableRestoreButtons(!stopped_);
    if (!stopped_) Lists.RecognizeAll();
  });
  AddItem(menu, u"再解析(&E)"_s, true, [this] { Lists.RecognizeAll(); });
}

void TodoWindow::ChangeWords(AnchorKind kind, MarkCode word) {
  // Taken before the change, as its size decides below whether the selection is adjusted.
  const AnchorLists::Anchors selected = Lists.Selected(kind);
  Lists.ChangeMarkWords(selected, [=](const FoundMark&) { return word; });
  VirtualList* view = Lists.List(kind).GetListView();
  if (selected.size() < 2 || !view) return;
  // After a change of several entries, the selection is narrowed to those in read-only documents:
  // of five entries with two in such documents, those two rows stay selected. With a single entry,
  // or without a view, the selection is left alone.
  std::vector<int> refused;
  for (const TTodoAnchor* anchor : Lists.List(kind).Selected())
    if (IsDocumentReadOnly(anchor->owner.Document())) refused.push_back(Lists.List(kind).IndexOf(anchor));
  view->SelectRows(refused);
}

// What is done becomes a TERM comment, which the lists don't show.
void TodoWindow::Delete(AnchorKind kind) {
  // Checks for itself what the menu also checks, so that the rule holds for calls from elsewhere.
  if (!stopped_ && kind != AnchorKind::Header) ChangeWords(kind, TermCode);
}

void TodoWindow::CopyTexts(AnchorKind kind) {
  std::string text;
  for (const TTodoAnchor* anchor : Lists.Selected(kind)) text += Lists.List(kind).TextOf(*anchor) + "\r\n";
  // With nothing selected the clipboard keeps its content.
  if (!text.empty()) CopyText(std::move(text), false);
}

void TodoWindow::ChangePrefix(AnchorKind kind) {
  const AnchorLists::Anchors selected = Lists.Selected(kind);
  if (selected.empty()) return;
  std::string prefix = selected[0]->mark.text;
  // A single entry offers its first word: "Bob: fix this" gives "Bob:", and a text without a space
  // gives an empty prefix.
  if (selected.size() == 1) prefix.resize(prefix.find(' ') == prefix.npos ? 0 : prefix.find(' '));
  // What they have in common in the lines where they begin.
  for (const TTodoAnchor* anchor : selected) {
    const LinePosition place = anchor->mark.textPlace;
    const std::string text = anchor->owner.Document().Lines().Get(place.line).substr(place.byte);
    // Shortens the prefix to what each text shares with it. "Bob: fix" and "Bob: add" leave "Bob:
    // ", and the trimming after the loop makes it "Bob:".
    std::size_t same = 0;
    while (same < prefix.size() && same < text.size()) {
      // Goes on by whole characters, so that the prefix never ends inside a multi-byte one.
      const std::size_t next = same + CharacterLength(prefix, same);
      if (prefix.compare(same, next - same, text, same, next - same) != 0) break;
      same = next;
    }
    // Keeps the length within the prefix, even if the last step has counted past its end; a larger
    // value would lengthen it.
    prefix.resize(std::min(same, prefix.size()));
  }
  while (!prefix.empty() && static_cast<unsigned char>(prefix.back()) <= ' ') prefix.pop_back();
  // The query edits a copy, because the old prefix is still needed to find what to replace.
  // Cancelling changes nothing.
  std::string changed = prefix;
  if (!ComboInputQuery(FromUnicode(u"TODOプレフィックス"), FromUnicode(u"プレフィックス："), changed)) return;
  // Asks for the selection again, as the entries from before the query may be gone. Each line is
  // compared once more and left alone if it no longer has the prefix there. An empty prefix fits
  // everywhere, so the new one is then inserted before the text.
  Lists.EditLines(Lists.Selected(kind), [&](const FoundMark& mark, std::string& line) {
    // A text that begins on the next line stays as it is.
    if (mark.textPlace.line == mark.place.line && line.compare(mark.textPlace.byte, prefix.size(), prefix) == 0)
      line.replace(mark.textPlace.byte, prefix.size(), changed);
  });
}

void TodoWindow::MarkHeading() {
  const AnchorLists::Anchors selected = Lists.Selected(AnchorKind::Header);
  if (selected.size() != 1) return;
  TMDIChildWrapper& document = selected[0]->owner.Document();
  // Copied before GoTo and MayChange, after which the selected entry is no longer used.
  const std::string text = "MARK : " + Trim(selected[0]->mark.text);
  Lists.GoTo(*selected[0]);
  if (!Lists.MayChange(document)) return;
  // A line of its own above the heading, which keeps its indentation.
  TMDIChild& window = GetDocumentWindow(document);
  TEditor& editor = *window.ActiveEditor();
  const int row = editor.LineCol().line;
  const std::string line = document.Lines().Get(row);
  // The caret goes to the start of the line, so that the inserted line, which ends in a line
  // break, pushes the heading down whole.
  editor.SetRowCol(LineColToRowCol(editor, {row, 0}));
  const TFountain* fountain = document.GetFountain();
  // Without a comment syntax for the document, the mark is written as plain text after two spaces.
  if (!fountain || CommentsOf(fountain).empty()) return window.SetSelText("  " + text + "\r\n");
  const auto [left, right] = MarkComment(*fountain, true);
  // For a line of nothing but blanks, find_first_not_of returns npos, and the minimum makes the
  // whole line the indentation.
  const std::string indent = line.substr(0, std::min(line.find_first_not_of(" \t"), line.size()));
  window.SetSelText(indent + left + " " + text + " " + right + "\r\n");
}

void TodoWindow::ShowTerms() {
  if (!terms_) {
    terms_ = new TermDialog(*this, workbench_.panels.Window());
    // The constructor doesn't look at stopped_, so a new dialog has to be told. A dialog that
    // already exists is just shown and brought to the front.
    terms_->EnableRestoreButtons(!stopped_);
  }
  terms_->show();
  terms_->activateWindow();
}

void TodoWindow::Exclude(const std::set<MarkCode>& codes) {
  MarkRules rules = Lists.Rules();
  rules.excluded = codes;
  Lists.SetRules(std::move(rules));
}

// What the user has chosen for this project

static std::string HeaderWidth(int section) {
  return "TodoHeaderWidth." + std::to_string(section);
}

void TodoWindow::LoadDesktop() {
  // An empty configuration stands in when the project stores no desktop or the option is off, so
  // that each read below falls back to its default. It must live as long as `desktop` refers to
  // it.
  const TORVConfigFile none;
  const TORVConfigElement* stored = nullptr;
  if (AutoSaveOptions(workbench_.settings.Environment()).ProjectDesktop)
    stored = workbench_.project.Desktop().GetElement("Desktop");
  const TORVConfigElement& desktop = stored ? *stored : *none.Top();
  showMarkWord_ = desktop.ReadBool("TodoShowHeader", false);
  Lists.ShowModulePath = desktop.ReadBool("TodoShowModulePath", false);
  Lists.ActiveBold = desktop.ReadBool("TodoActiveBold", true);
  followCaret_ = desktop.ReadBool("TodoAutoScanMode", false);
  // Stored the other way round: the file says whether recognition runs, the member whether it is
  // stopped.
  stopped_ = !desktop.ReadBool("TodoAutoRecognize", true);
  if (terms_) terms_->EnableRestoreButtons(!stopped_);
  // The mask keeps any stored number between 0 and 3, so 5 becomes 1. Without a stored value the
  // current mode stays.
  SetSortMode(static_cast<AnchorOrder::Mode>(desktop.ReadInteger("TodoSortMode", sortMode_) & 3));

  // All changes are gathered in one copy and handed over once below.
  MarkRules rules = Lists.Rules();
  // A project without an open dialog doesn't look for TERM comments.
  rules.term = !terms_.isNull();
  // The diagram shows them.
  rules.uuid = DesktopLayout::DiagramVisible(desktop);
  rules.excluded.clear();
  // "MARK;NOTE" gives two codes. A word that isn't exactly four bytes long is dropped.
  for (const std::string& word : SplitText(desktop.ReadString("TodoExcludeMarks", ""), ';'))
    if (word.size() == 4) rules.excluded.insert(CodeOfMark(word));
  // A stored word is taken if it has four bytes and is a marker by the current rules; otherwise
  // the primary word stays what it was.
  if (const std::string word = desktop.ReadString("TodoPrimaryMark", "MARK");
      word.size() == 4 && rules.IsMarker(CodeOfMark(word)))
    rules.primary = CodeOfMark(word);
  Lists.SetRules(std::move(rules));
  SortShown();

  // The window may be wider or narrower now.
  if (const int total = desktop.ReadInteger("TodoHeaderTotalWidth", 0); total > 0)
    for (const Page& page : pages_)
      for (int i = 0; i + 1 < page.view->Header.Count(); ++i)
        if (const int width = desktop.ReadInteger(HeaderWidth(i), 0); width > 0 && width < total)
          page.view->Header.SetWidth(i, static_cast<int>(std::int64_t{width} * page.view->Header.width() / total));
}

void TodoWindow::SaveDesktop() {
  TORVConfigElement& desktop = *workbench_.project.Desktop().GetElement("Desktop", true);
  // The header of the first page speaks for all, and LoadDesktop gives its widths to every page.
  // The total is stored too, so that columns can be scaled: 200 of 800 becomes 100 in a header
  // that is now 400 wide.
  const TExHeader& header = pages_[0].view->Header;
  desktop.WriteInteger("TodoHeaderTotalWidth", header.width());
  for (int i = 0; i < header.Count(); ++i) desktop.WriteInteger(HeaderWidth(i), header.Width(i));
  desktop.WriteBool("TodoShowHeader", showMarkWord_);
  desktop.WriteBool("TodoShowModulePath", Lists.ShowModulePath);
  desktop.WriteBool("TodoActiveBold", Lists.ActiveBold);
  desktop.WriteBool("TodoAutoScanMode", followCaret_);
  desktop.WriteBool("TodoAutoRecognize", !stopped_);
  desktop.WriteInteger("TodoSortMode", sortMode_);
  desktop.WriteString("TodoPrimaryMark", WordOfMark(Lists.Rules().primary));
  std::string excluded;
  // Joined with ";", the separator at which LoadDesktop splits the text again.
  for (const MarkCode code : Lists.Rules().excluded) excluded += (excluded.empty() ? "" : ";") + WordOfMark(code);
  desktop.WriteString("TodoExcludeMarks", excluded);
}

}  // namespace vexlor
