#include "search/document_search.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/edit_messages.h"
#include "editor/editor.h"
#include "editor/screen_strings.h"
#include "foundation/double_byte.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "workbench/document_tabs.h"

namespace vexlor {

LinePosition PlaceAt(const TEditor& editor, int offset) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  const int line = text.RowToLines(text.OffsetToRow(offset));
  return {line, static_cast<int>(offset - text.RowToOffset(text.LinesToRow(line)))};
}

SearchRange SelectedRange(const TEditor& editor) {
  const LinePosition anchor = RowColToLineCol(editor, editor.SelAnchor()), caret = editor.LineCol();
  return {std::min(anchor, caret), std::max(anchor, caret)};
}

int OffsetOf(const TEditor& editor, LinePosition place) {
  const TEditorScreenStrings& text = editor.ScreenStrings();
  return static_cast<int>(text.RowToOffset(text.LinesToRow(place.line))) + place.byte;
}

DocumentSearch::DocumentSearch(TAppTabControl& tabs) : tabs_(tabs) {}

void DocumentSearch::SetSearchText(const std::string& text) {
  searchText = CutSearchText(text);
}

int SelectedLength(const TEditor& editor) {
  return editor.IsCaretAtHit() ? editor.HitSelLength() : editor.GetSelLength();
}

SearchRange DocumentSearch::RangeFromCaret(const TEditor& editor, SearchOptions with) const {
  SearchRange range{{}, DocumentFinder(editor.ScreenStrings().Rows(), "", with).End()};
  // What is selected has been found before. A hit that is shown as a caret begins there.
  const int start = editor.GetSelStart();
  if (with & soBackward)
    range.end = SelectedLength(editor) > 0 ? PlaceAt(editor, start) : editor.LineCol();
  else
    range.start = editor.IsCaretAtHit() ? PlaceAt(editor, start + editor.HitSelLength()) : editor.LineCol();
  return range;
}

std::optional<LinePosition> DocumentSearch::ShownEmptyHit(const TEditor& editor) const {
  const bool there = &editor == emptyHitEditor_ && !editor.GetSelectedData() && editor.LineCol() == emptyHit_;
  return there ? std::optional(emptyHit_) : std::nullopt;
}

void DocumentSearch::Show(TEditor& editor, const SearchHit& hit) {
  editor.SetHitSelLength(0);
  editor.SetSelStart(OffsetOf(editor, hit.start));
  editor.SetHitSelLength(hit.length);
  editor.Perform(EM_SCROLLCARET);
}

bool DocumentSearch::FindAndShow(TEditor& editor, SearchRange range, bool inSelection, SearchOptions with) {
  DocumentFinder finder(editor.ScreenStrings().Rows(), searchText, with);
  std::optional<SearchHit> hit = finder.Find(range, ShownEmptyHit(editor));
  while (hit && inSelection && !IsInSelection(editor, *hit)) {
    (finder.Backward() ? range.end : range.start) = finder.Backward() ? hit->start : hit->end;
    hit = finder.Find(range, hit->start);
  }
  problem = finder.Problem();
  if (!hit) return false;
  Show(editor, *hit);
  emptyHitEditor_ = hit->length == 0 ? &editor : nullptr;
  emptyHit_ = hit->start;
  return true;
}

bool DocumentSearch::FindNext(SearchOptions with) {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  if (!document) return false;
  TEditor& editor = GetDocumentEditor(*document);
  return FindAndShow(editor, RangeFromCaret(editor, with), false, with);
}

bool DocumentSearch::SearchFirst(const std::string& text) {
  SetSearchText(text);
  return SearchNext();
}

bool DocumentSearch::SearchNext() {
  ClearHighlights();
  return FindNext();
}

void DocumentSearch::ClearHighlights() {
  const TMDIChildWrapper* document = tabs_.CurrentDocument();
  TMDIChildList* group = document ? document->Group() : nullptr;
  if (group && !group->TagJumpMode()) group->ClearBoldHits(true);
}

std::string DocumentSearch::HitsBefore(const TEditor& editor, SearchRange searched) const {
  if (!problem.empty()) return {};
  DocumentFinder finder(editor.ScreenStrings().Rows(), searchText, options);
  const bool backward = finder.Backward();
  SearchRange range = backward ? SearchRange{searched.end, finder.End()} : SearchRange{{}, searched.start};
  // The hit at which the user is isn't news.
  const std::optional<LinePosition> shown =
      editor.IsCaretAtHit() ? std::optional(PlaceAt(editor, editor.GetSelStart())) : std::nullopt;
  std::optional<LinePosition> notHere;
  int count = 0;
  while (const auto hit = finder.Find(range, notHere)) {
    count += hit->start != shown;
    notHere = hit->length == 0 ? std::optional(hit->start) : std::nullopt;
    (backward ? range.end : range.start) = backward ? hit->start : hit->end;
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

bool IsInSelection(const TEditor& editor, const SearchHit& hit) {
  if (editor.SelectionMode() != smBox) return true;
  const auto isSelected = [&](LinePosition place) { return editor.IsSelectedArea(LineColToRowCol(editor, place)); };
  return isSelected(hit.start) && isSelected(hit.end);
}

std::string CutSearchText(std::string text) {
  constexpr size_t longest = 32766;
  if (text.size() > longest) text.resize(CharacterStart(text, longest));
  return text;
}

std::string QuoteSearchText(std::string_view text, SearchOptions options) {
  std::string escaped = EscapeControlChars(text);
  if (!(options & soRegExp)) return escaped;
  // Control characters and backslashes are quoted by now.
  const std::string_view signs = options & soRegExpExtra ? ".*+?^$|(){}[]# " : ".*+?^$|(){}[]";
  std::string quoted;
  for (size_t at = 0, length; (length = CharacterLength(escaped, at)) != 0; at += length) {
    if (length == 1 && signs.find(escaped[at]) != signs.npos) quoted += '\\';
    quoted += escaped.substr(at, length);
  }
  return quoted;
}

std::string TextToSearch(TMDIChild& window) {
  const TEditor& editor = *window.ActiveEditor();
  const int start = editor.GetSelStart(), length = SelectedLength(editor);
  if (PlaceAt(editor, start).line != PlaceAt(editor, start + length).line) return {};
  const std::string word = window.GetCaretWord(false, true);
  const auto isWord = [](char byte) { return byte < 0 || IsWordByte(byte); };
  return length > 0 || std::ranges::any_of(word, isWord) ? word : std::string();
}

std::string TextForMessage(std::string text) {
  constexpr size_t longest = 256;
  if (text.size() <= longest) return text;
  text.resize(CharacterStart(text, longest));
  return text + FromUnicode(u"…（以下略");
}

}  // namespace vexlor
