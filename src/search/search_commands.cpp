/*
 * Binds the menu commands for finding, replacing and highlighting to one DocumentSearch, which the
 * search bar uses as well. A command takes its text and options from the dialog or from the last
 * search, moves the caret to the hit or says why there is none, and then has the bar begin anew,
 * so that its steps fit the new caret. Results tell a keyboard macro whether to go on.
 */
#include "search/search_commands.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/message_entry.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/key_macro.h"
#include "editor/screen_strings.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "search/find_text_dialog.h"
#include "search/search_bar.h"
#include "search/search_state.h"
#include "workbench/commands.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/status_line.h"

namespace vexlor {

SearchCommands::SearchCommands(Workbench& workbench)
    : search(workbench.tabs),
      replacer(workbench, search),
      workbench_(workbench),
      bar_(new SearchBar(workbench, search)) {
  CTransitSearchBase state;
  state.Load();
  search.options = state.options;
  workbench.panels.AddBar(*bar_);
  // Find and MenuSearchReplaceText call this without a check, so it has to be set. A hidden bar is
  // left alone, as Open takes the text itself.
  search.OnChanged = [this] {
    if (bar_->isVisible()) bar_->Reset(true);
  };

  Commands& commands = workbench.commands;
  TAppTabControl& tabs = workbench.tabs;
  auto hasDocument = [&tabs] { return tabs.CurrentDocument() != nullptr; };
  // Repeating needs a text from an earlier search, not only a document.
  auto canRepeat = [&tabs, this] { return tabs.CurrentDocument() && !search.searchText.empty(); };
  commands.BindWhen(
      "FindText1", [this] { return MenuSearchFindText(); }, hasDocument);
  commands.BindWhen(
      "ReplaceText1", [this] { return MenuSearchReplaceText(); }, [this] { return replacer.CanReplace(); });
  commands.BindWhen(
      "FindNext1",
      [this] {
        const bool found = MenuSearchFindNext();
        // Only after the search, so that the bar's first step is the view at the hit.
        bar_->Reset(true);
        return found;
      },
      canRepeat);
  commands.BindWhen(
      "FindInverse1",
      [this] {
        const bool found = MenuSearchFindInverse();
        bar_->Reset(true);
        return found;
      },
      canRepeat);
  commands.BindWhen("IncrementalSearch1", [this] { MenuSearchIncremental(true); });
  commands.Bind(
      "ClearBoldHitResults1", [this] { search.ClearHighlights(); },
      [&tabs](TAction& action) {
        const TMDIChildWrapper* document = tabs.CurrentDocument();
        const TMDIChildList* group = document ? document->Group() : nullptr;
        // A tag list is left out even when its group has highlights.
        const bool enabled = group && !group->TagJumpMode() && group->HasBoldHits();
        action.SetEnabled(enabled);
        QString hint = u"強調表示の状態を解除"_s;
        if (enabled) hint += u"|計 %1 箇所の強調表示の状態を解除"_s.arg(group->BoldHitCount());
        action.SetHint(hint);
      });
}

SearchCommands::~SearchCommands() {
  // The bar holds a reference to `search`, so it has to go before the members do.
  delete bar_;
}

bool SearchCommands::MenuSearchFindText() {
  TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  if (!document) return false;
  // The window may be closed while the dialog is open; the pointer is then null, and nothing is
  // searched.
  const QPointer<TMDIChild> window = &GetDocumentWindow(*document);
  TFindTextDlg dialog;
  dialog.TextFromDocument = TextToSearch(*window);
  dialog.SetAllEnabled(!window->Group().TagJumpMode());
  const bool confirmed = dialog.Execute(search.searchText, window->ActiveEditor()->GetSelLength() > 0);
  const bool found = confirmed && window && Find(dialog, *window);
  // What a keyboard macro types next belongs to the hit.
  if (TKeyMacro* macro = workbench_.documents.keyMacro; macro && !found) macro->CancelExe();
  workbench_.panels.SetFocusToMainWindow(true);
  // Tells whether the dialog was confirmed, not whether there was a hit; a macro has been stopped
  // above for a miss.
  return confirmed;
}

bool SearchCommands::Find(const TFindTextDlg& dialog, TMDIChild& window) {
  // With mrYesToAll the new highlights are added to those already there; any other result starts
  // afresh.
  if (dialog.result() != mrYesToAll) search.ClearHighlights();
  search.SetSearchText(dialog.SearchText());
  search.options = dialog.GetOptions();

  TEditor& editor = *window.ActiveEditor();
  // The range from the caret is the default; a selection goes before the wish to start at the
  // beginning.
  SearchRange range = search.RangeFromCaret(editor, search.options);
  if (dialog.InSelection())
    range = PartAtCaret(editor);
  else if (dialog.FromStart())
    range = WholeText(editor);

  // Looks for hits ahead of the range, and runs only where its note is shown. Within a selection
  // there is nothing to tell of.
  const auto hitsBefore = [&] { return dialog.InSelection() ? std::string() : search.HitsBefore(editor, range); };
  if (dialog.result() == mrOk) {
    const bool found = search.FindAndShow(editor, range, dialog.InSelection(), search.options);
    if (!found) search.ShowNotFound(hitsBefore());
    search.OnChanged();
    return found;
  }
  const int count = HighlightAll(window, range, dialog.InSelection());
  if (count == 0) {
    search.ShowNotFound(hitsBefore());
    return false;
  }
  // An open bar would clear the new highlights as soon as its field got the keyboard, through
  // Begin.
  bar_->Close();
  editor.SetSelLength(0);
  const std::string note = hitsBefore();
  workbench_.status.ShowStatus(FromUnicode(u"計 ") + std::to_string(count) +
                               FromUnicode(u" 箇所を強調表示に設定しました.") + search.problem +
                               (note.empty() ? "" : " " + note));
  return true;
}

int SearchCommands::HighlightAll(TMDIChild& window, SearchRange range, bool inSelection) {
  const TEditor& editor = *window.ActiveEditor();
  DocumentFinder finder(editor.ScreenStrings().Rows(), search.searchText, search.options);
  std::vector<TMDIChildList::TextPart> hits;
  while (const auto hit = finder.Find(range)) {
    // Narrowed to what lies beyond the hit, so that the loop goes on and comes to an end.
    range = finder.RestOf(range, *hit);
    // The search runs over the selection's range, but each hit must also lie in the selection
    // itself; others are passed over and not counted.
    if (!inSelection || IsInSelection(editor, *hit)) hits.push_back({hit->start, hit->end});
  }
  // Kept for the message that Find puts together afterwards.
  search.problem = finder.Problem();
  window.Group().AddBoldHits(editor, hits, true);
  window.Group().InvalidatePanes();
  return static_cast<int>(hits.size());
}

bool SearchCommands::MenuSearchFindNext() {
  if (!workbench_.tabs.CurrentDocument() || search.searchText.empty()) return false;
  // Uses the shared text and options as they are; the note about hits elsewhere is worked out only
  // after a miss.
  const bool found = search.FindNext();
  if (!found) {
    const TEditor& editor = GetDocumentEditor(*workbench_.tabs.CurrentDocument());
    search.ShowNotFound(search.HitsBefore(editor, search.RangeFromCaret(editor, search.options)));
  }
  workbench_.panels.SetFocusToMainWindow(true);
  return found;
}

bool SearchCommands::MenuSearchFindInverse() {
  if (!workbench_.tabs.CurrentDocument() || search.searchText.empty()) return false;
  CTransitSearchBase state;
  state.Load();
  // The turned direction is saved and stays: called twice from a forward search, this goes
  // backward and then forward again. The shared options are replaced as a whole by the stored
  // ones.
  state.options ^= soBackward;
  state.Save();
  search.options = state.options;
  return MenuSearchFindNext();
}

bool SearchCommands::MenuSearchReplaceText() {
  const bool done = replacer.MenuSearchReplaceText();
  // A replacement that wasn't carried out leaves the bar and its steps as they were.
  if (done) search.OnChanged();
  return done;
}

bool SearchCommands::MenuSearchIncremental(bool show) {
  if (show)
    bar_->Open();
  else if (bar_->isVisible())
    bar_->Close();
  return true;
}

}  // namespace vexlor
