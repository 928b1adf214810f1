/*
 * Turns what stands at the caret into a range, lets a DocumentFinder search it and shows the hit
 * in the editor. A search begins with RangeFromCaret or RangeToReplace, both built on PartAtCaret,
 * and goes on in FindAndShow, which keeps the finder's problem and lets Show record the place.
 * That record decides later whether an empty match at the caret is an old one and whether a text
 * just put in may be replaced again. HitsBefore belongs after the search, since it reads the
 * problem which that has left. The free functions at the end prepare search texts and cut them to
 * length.
 */
#include "search/document_search.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/edit_messages.h"
#include "editor/editor.h"
#include "editor/editor_view.h"
#include "editor/screen_strings.h"
#include "foundation/double_byte.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"

namespace vexlor {

// A shown hit goes before a selection, and a selection before the bare caret.
SearchRange PartAtCaret(const TEditor& editor) {
  const bool hit = editor.IsCaretAtHit();
  if (!hit && !editor.GetSelected()) return {editor.LineCol(), editor.LineCol()};
  if (!hit && editor.SelectionMode() == smBox) {
    // From its upper left corner to the lower right one, wherever it was begun.
    const RowPosition anchor = editor.SelAnchor(), caret = editor.RowCol();
    // A box drawn from row 5, column 2 to row 3, column 8 gives the corners (3, 2) and (5, 8).
    const auto [top, bottom] = std::minmax(anchor.row, caret.row);
    const auto [left, right] = std::minmax(anchor.column, caret.column);
    return {RowColToLineCol(editor, {top, left}), RowColToLineCol(editor, {bottom, right})};
  }
  // The caret may be elsewhere: a click on a line's number leaves it at the line's beginning.
  const int start = editor.GetSelStart(), length = hit ? editor.HitSelLength() : editor.GetSelLength();
  return {PlaceAt(editor, start), PlaceAt(editor, start + length)};
}

SearchRange WholeText(const TEditor& editor) {
  return {{}, PlaceAt(editor, editor.GetTextLen())};
}

DocumentSearch::DocumentSearch(TAppTabControl& tabs) : tabs_(tabs) {}

void DocumentSearch::SetSearchText(const std::string& text) {
  searchText = CutSearchText(text);
}

// Takes the whole text and moves one of its ends to the caret. With a hit shown at bytes 4 to 7 of
// a line and no selection, a forward range begins at 7 and a backward one ends at 4.
SearchRange DocumentSearch::RangeFromCaret(const TEditor& editor, SearchOptions with) const {
  const SearchRange here = PartAtCaret(editor);
  SearchRange range = WholeText(editor);
  const bool backward = with & soBackward;
  if (backward)
    range.end = here.start;
  else  // a selection may have been made towards its beginning, where the caret is then
    range.start = editor.GetSelected() ? editor.LineCol() : here.end;
  // Without a shown hit an empty match at the caret counts, so "^" can be found right where the
  // user stands.
  if (IsShown(editor)) range.notHere = backward ? here.start : here.end;
  return range;
}

// Widens the range over the part at the caret, provided that exactly this part is a hit. For bytes
// 4 to 7 a forward range then begins at 4 instead of 7, and a backward one ends at 7 instead of 4.
SearchRange DocumentSearch::RangeToReplace(TMDIChild& window, bool takesWord) const {
  TEditor& editor = *window.ActiveEditor();
  SearchRange range = RangeFromCaret(editor, options);
  // A text just put in may match again, as when "a" becomes "aa", and would otherwise be replaced
  // once more.
  if (ShowsReplaced(editor)) return range;
  SearchRange here = PartAtCaret(editor);
  if (takesWord && here.start == here.end) {
    // GetCaretWord changes the selection, so the view is kept before it and put back once the
    // word's place is known.
    const EditorView before(editor);
    window.GetCaretWord(false, false);  // which selects it
    here = PartAtCaret(editor);
    before.Restore(editor);
  }
  // Up to the end of its lines, since an expression may look at what follows.
  DocumentFinder finder(editor.ScreenStrings().Rows(), searchText, options & ~soBackward);
  // The finder above goes forward whatever the options say: backward it would give the last hit in
  // these lines, not the one that begins at here.start.
  const auto hit = finder.Find({here.start, {here.end.line + 1, 0}});
  if (!hit || hit->start != here.start || hit->end != here.end) return range;
  // Neither range carries notHere over, so an empty hit at the caret can be replaced too.
  return options & soBackward ? SearchRange{range.start, here.end} : SearchRange{here.start, range.end};
}

// The editor is compared by its address alone, because the recorded one may no longer exist.
bool DocumentSearch::IsShown(const TEditor& editor) const {
  if (&editor != shown_.editor || searchText != shown_.searchText) return false;
  const SearchRange here = PartAtCaret(editor);
  return here.start == shown_.place.start && here.end == shown_.place.end;
}

void DocumentSearch::Show(TEditor& editor, int start, int length, bool replaced) {
  editor.SetSelStart(start);
  editor.SetHitSelLength(length);
  editor.Perform(EM_SCROLLCARET);
  // The search text is recorded as a copy, so changing searchText is enough to make IsShown false.
  shown_ = {&editor, {PlaceAt(editor, start), PlaceAt(editor, start + length)}, searchText, replaced};
}

// Hits beside a selected box are passed over by searching what is left of the range. For other
// selections IsInSelection accepts each hit, so there the range itself must keep to the selection.
// The problem is set in either case, which clears that of an earlier search.
bool DocumentSearch::FindAndShow(TEditor& editor, SearchRange range, bool inSelection, SearchOptions with) {
  DocumentFinder finder(editor.ScreenStrings().Rows(), searchText, with);
  std::optional<SearchHit> hit = finder.Find(range);
  while (hit && inSelection && !IsInSelection(editor, *hit)) hit = finder.Find(range = finder.RestOf(range, *hit));
  problem = finder.Problem();
  if (hit) Show(editor, OffsetOf(editor, hit->start), hit->length);
  return hit.has_value();
}

bool DocumentSearch::FindNext(SearchOptions with) {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  if (!document) return false;
  TEditor& editor = GetDocumentEditor(*document);
  SearchRange range = RangeFromCaret(editor, with);
  // Who goes on doesn't want to stay, even if something has been typed since: "$" would find the end of the same line.
  range.notHere = with & soBackward ? range.end : range.start;
  return FindAndShow(editor, range, false, with);
}

// An empty match at the caret counts here unless it is the hit already shown, while FindNext
// passes over it in either case.
bool DocumentSearch::SearchFirst(const std::string& text) {
  SetSearchText(text);
  ClearHighlights();
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  if (!document) return false;
  TEditor& editor = GetDocumentEditor(*document);
  return FindAndShow(editor, RangeFromCaret(editor, options), false, options);
}

bool DocumentSearch::SearchNext() {
  ClearHighlights();
  return FindNext();
}

// Does nothing without a document or its group, so callers needn't look for one first.
void DocumentSearch::ClearHighlights() {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  TMDIChildList* group = document ? document->Group() : nullptr;
  if (group && !group->TagJumpMode()) group->ClearBoldHits(true);
}

// Searches the side that the range left out: up to its start when going forward, from its end on
// when going backward.
std::string DocumentSearch::HitsBefore(const TEditor& editor, SearchRange searched) const {
  if (!problem.empty()) return {};
  DocumentFinder finder(editor.ScreenStrings().Rows(), searchText, options);
  const bool backward = finder.Backward();
  SearchRange range = backward ? SearchRange{searched.end, finder.End()} : SearchRange{{}, searched.start};
  // The hit at which the user is isn't news, and an empty one where the search began was in the part that was searched,
  // but for the one in front of a line when searching backward.
  const SearchRange here = PartAtCaret(editor);
  const LinePosition began = backward ? searched.end : searched.start;
  const bool wasSearched = !backward || began.byte > 0;
  int count = 0;
  while (const auto hit = finder.Find(range)) {
    // With hits of 3 bytes at 0, 10 and 20 and the last one shown, a forward search began at 23.
    // All three lie before that, but the shown one is left out, which gives 2.
    count += (hit->start != here.start || hit->end != here.end) &&
             (!wasSearched || hit->start != began || hit->end != began);
    range = finder.RestOf(range, *hit);
  }
  if (count == 0) return {};
  return FromUnicode(u"検索開始位置より%1に %2 個あります。"_s.arg(backward ? u"後"_s : u"前"_s).arg(count));
}

void DocumentSearch::ShowNotFound(const std::string& note) const {
  ShowMessageBox(
      FromUnicode(u"検索文字列  『") + TextForMessage(searchText) +
          (problem.empty() ? FromUnicode(u"』\r\nは見つかりませんでした。") : FromUnicode(u"』\r\n\r\n") + problem),
      "Vexlor", MB_OK, 0, note);
}

// Only the two ends are tested, as rows and columns, since a box is a rectangle on the screen and
// not one stretch of text.
bool IsInSelection(const TEditor& editor, const SearchHit& hit) {
  if (editor.SelectionMode() != smBox) return true;
  const auto isSelected = [&](LinePosition place) { return editor.IsSelectedArea(LineColToRowCol(editor, place)); };
  return isSelected(hit.start) && isSelected(hit.end);
}

std::string CutSearchText(std::string text) {
  constexpr size_t longest = 32766;
  // With a double-byte character at bytes 32765 and 32766 the text is cut to 32765.
  if (text.size() > longest) text.resize(CharacterStart(text, longest));
  return text;
}

std::string QuoteSearchText(std::string_view text, SearchOptions options) {
  // Escaping comes first, or it would escape the backslashes added below. With soRegExp "a.b"
  // becomes "a\.b".
  std::string escaped = EscapeControlChars(text);
  if (!(options & soRegExp)) return escaped;
  // Control characters and backslashes are quoted by now.
  const std::string_view signs = options & soRegExpExtra ? ".*+?^$|(){}[]# " : ".*+?^$|(){}[]";
  std::string quoted;
  for (size_t at = 0, length; (length = CharacterLength(escaped, at)) != 0; at += length) {
    // The second byte of a double-byte character can have the value of a sign, like "|" in
    // Shift_JIS, so only characters of one byte are compared.
    if (length == 1 && signs.find(escaped[at]) != signs.npos) quoted += '\\';
    quoted += escaped.substr(at, length);
  }
  return quoted;
}

std::string TextToSearch(TMDIChild& window) {
  const SearchRange here = PartAtCaret(*window.ActiveEditor());
  if (here.start.line != here.end.line) return {};
  const std::string word = window.GetCaretWord(false, true);
  // Where char is signed, bytes from 0x80 on are negative and count as part of a word. Punctuation
  // alone is offered only when it is selected.
  const auto isWord = [](char byte) { return byte < 0 || IsWordByte(byte); };
  return here.start != here.end || std::ranges::any_of(word, isWord) ? word : std::string();
}

std::string TextForMessage(std::string text) {
  constexpr size_t longest = 256;
  if (text.size() <= longest) return text;
  text.resize(CharacterStart(text, longest));
  return text + FromUnicode(u"…（以下略");
}

}  // namespace vexlor
