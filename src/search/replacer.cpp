/*
 * Replaces hits in the active document, either in one change or with a question before each. A Job
 * carries the byte range, the count and the last refusal through these steps, while texts and
 * options are shared through the DocumentSearch. Both ways find hits in a RowStore and hand the
 * new text to Put, which writes it to the editor. A floating job works on a copy of the selection,
 * and the result is put back as one edit. Questions let events run, so a document window may close
 * meanwhile and is checked through a QPointer before its editor is used again.
 */
#include "search/replacer.h"

#include <QMessageBox>

#include "documents/document.h"
#include "documents/document_window.h"
#include "documents/editor_props.h"
#include "documents/floating_area.h"
#include "editor/edit_messages.h"
#include "editor/editor.h"
#include "editor/editor_font.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "editor/settings_set.h"
#include "foundation/messages.h"
#include "foundation/tool_macros.h"
#include "platform/text.h"
#include "search/document_search.h"
#include "search/replace_hits.h"
#include "search/replace_text_dialog.h"
#include "workbench/document_tabs.h"
#include "workbench/panels.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// Selects without scrolling.
void SelectQuietly(TEditor& editor, int start, int length) {
  // Read before the selection is set and put back after it, since setting it may scroll the view.
  const int topRow = editor.TopRow(), topColumn = editor.TopCol();
  editor.SetSelStart(start);
  editor.SetSelLength(length);
  editor.SetTopRow(topRow);
  editor.SetTopCol(topColumn);
}

int OffsetIn(const RowStore& rows, LinePosition place) {
  // Bytes before the line plus the byte within it: a line that begins at 120 and byte 5 give 125.
  // It takes any RowStore, so it also works for a text older than the editor's.
  return static_cast<int>(rows.BytesBefore(rows.RowOfLine(place.line))) + place.byte;
}

}  // namespace

bool Replacer::CanReplace() const {
  const TMDIChildWrapper* document = workbench_.tabs.CurrentDocument();
  return document && !IsDocumentReadOnly(*document);
}

bool Replacer::MenuSearchReplaceText() {
  if (!CanReplace()) return false;
  TMDIChild& active = GetDocumentWindow(*workbench_.tabs.CurrentDocument());
  if (active.Group().TagJumpMode()) return false;
  // Becomes null if the window is destroyed while the dialog is open; it is tested before the
  // editor is fetched again.
  const QPointer<TMDIChild> window = &active;
  TReplaceTextDlg dialog;
  // Who replaces one after another goes on with the same text.
  if (!search_.ShowsReplaced(*active.ActiveEditor())) dialog.TextFromDocument = TextToSearch(active);
  const bool confirmed =
      dialog.Execute(search_.searchText, search_.replaceText, active.ActiveEditor()->GetSelLength() > 0);
  const auto focus = qScopeGuard([this] { workbench_.panels.SetFocusToMainWindow(true); });
  if (!confirmed || !window) return false;
  search_.SetSearchText(dialog.SearchText());
  search_.options = dialog.GetOptions();
  search_.replaceText = dialog.ReplaceText();
  search_.ClearHighlights();

  TEditor& editor = *window->ActiveEditor();
  Job job{editor, window};
  job.all = dialog.result() == mrAll;
  // Without selected text the choice of "selection" has no effect, and the range comes from the
  // other two cases.
  job.inSelection = dialog.InSelection() && editor.GetSelLength() > 0;
  SetRange(job, job.inSelection      ? PartAtCaret(editor)
                : dialog.FromStart() ? WholeText(editor)
                                     : search_.RangeToReplace(*window, dialog.IsFromDocument()));
  // Only a copy keeps what lies beside a box out of the search.
  const bool floating = job.inSelection && (dialog.SelFloating() || editor.SelectionMode() == smBox);
  // False means that the window has gone, and the editor with it, so nothing below may run.
  if (!(floating ? ReplaceFloating(*window, job) : Replace(job))) return true;

  std::string note;
  if (!job.inSelection && (job.all || job.count == 0))
    note = search_.HitsBefore(editor, {PlaceAt(editor, job.start), PlaceAt(editor, job.end)});
  // A refused hit was found all the same, so the message then gives the count, even 0, instead of
  // "not found".
  if (job.count == 0 && !job.refused)
    search_.ShowNotFound(note);
  else
    ShowMessageBox(std::to_string(job.count) + FromUnicode(u" 個の文字列を置換しました。") +
                       (search_.problem.empty() ? "" : "\n\n" + search_.problem),
                   "Vexlor", MB_OK, 0, note);
  return true;
}

void Replacer::SetRange(Job& job, const SearchRange& range) {
  job.start = OffsetOf(job.editor, range.start);
  job.end = OffsetOf(job.editor, range.end);
  job.notHere = range.notHere;
}

// Replaces at most one hit, as job.all stays false, and asks nothing even if soConfirm is set,
// because ReplaceAtOnce is called directly. Both texts are stored before the document is checked,
// so they change even when false is returned.
bool Replacer::SearchAndReplace(const std::string& text, const std::string& replacement) {
  search_.SetSearchText(text);
  search_.replaceText = replacement;
  if (!CanReplace()) return false;
  search_.ClearHighlights();
  TMDIChild& window = GetDocumentWindow(*workbench_.tabs.CurrentDocument());
  TEditor& editor = *window.ActiveEditor();
  Job job{editor, &window};
  SetRange(job, search_.RangeFromCaret(editor, search_.options));
  ReplaceAtOnce(job);
  return job.count > 0;
}

bool Replacer::ReplaceFloating(TMDIChild& window, Job& result) {
  const QPointer<TMDIChild> alive = &window;
  TEditor& editor = *window.ActiveEditor();
  TSelectFloatingArea area(&workbench_.panels.Window());
  TEditor& copy = area.Editor();
  window.Document().GetCoderProp().AssignTo(copy);
  // Comes after AssignTo, so that the copy can be edited whatever that call has set; Put skips a
  // read-only editor.
  copy.SetReadOnly(false);
  copy.SetFountain(editor.Fountain());
  ApplyEditorFont(copy, workbench_.settings.Environment(), workbench_.tabs.IsBigFont());
  const std::string selected = editor.GetSelText();
  copy.Lines().SetTextStr(selected);
  if (search_.options & soConfirm) {
    const QWidget& main = workbench_.panels.Window();
    area.move(main.mapToGlobal(main.rect().center()) - area.rect().center());
    area.show();
    // Only then its place is known, and that of the questions beside it.
    QElapsedTimer time;
    time.start();
    // Waits at most half a second, in steps of 20 ms, and leaves out user input so that no click
    // or key acts before the question is there.
    while (!area.windowHandle()->isExposed() && !time.hasExpired(500))
      QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 20);
  }

  // Without a window, Put writes straight to the copy. Replace can't notice then that the document
  // was closed, hence the check of alive after it.
  Job job{copy, nullptr};
  SetRange(job, WholeText(copy));
  job.all = result.all;
  Replace(job);
  if (!alive) return false;
  // If the selection no longer holds the text that was copied, the result would overwrite
  // something else. It is dropped: the count becomes 0, and refused keeps the caller from
  // reporting "not found".
  const bool changed = editor.GetSelText() != selected;  // behind a question
  result.count = changed ? 0 : job.count;
  result.refused = changed || job.refused;
  if (result.count == 0) return true;
  const std::string text = copy.Lines().GetTextStr();
  const bool box = editor.SelectionMode() == smBox;
  const int start = editor.GetSelStart();
  window.EditText([&] { box ? editor.ChangeSelectedBox(text) : editor.SetSelText(text); });
  if (!box) SelectQuietly(editor, start, static_cast<int>(text.size()));
  return true;
}

bool Replacer::Replace(Job& job) {
  // A hit that is shown as a caret would hide what is replaced.
  const TEditorHitStyle style = job.editor.HitStyle();
  if (style == hsCaret) job.editor.SetHitStyle(hsDraw);
  // ReplaceAtOnce returns nothing and can't lose the window, so the comma expression yields true
  // for it.
  const bool open = search_.options & soConfirm ? ReplaceAsked(job) : (ReplaceAtOnce(job), true);
  // The editor no longer exists here, so neither the selection nor the hit style is restored.
  if (!open) return false;
  // job.end has moved with each replacement, so the selection covers the new text of the range.
  if (job.inSelection) SelectQuietly(job.editor, job.start, job.end - job.start);
  if (style == hsCaret) job.editor.SetHitStyle(style);
  return true;
}

// start and length count bytes in the editor's present text, not in an earlier copy. With a window
// the change runs inside its EditText, otherwise directly.
void Replacer::Put(const Job& job, int start, int length, const std::string& text, const LineMap* lines) {
  TEditor& editor = job.editor;
  const auto put = [&] {
    if (editor.ReadOnly()) return;
    editor.CleanSelection();
    const TEditorScreenStrings& rows = editor.ScreenStrings();
    editor.Replace(rows.PositionAt(0, start), rows.PositionAt(0, start + length), WithCrlf(text), lines);
  };
  job.window ? job.window->EditText(put) : put();
}

void Replacer::ReplaceAtOnce(Job& job) {
  const TEditor& editor = job.editor;
  ReplaceAtOnce(job, editor.ScreenStrings().Rows(), {PlaceAt(editor, job.start), PlaceAt(editor, job.end), job.notHere},
                0);
}

void Replacer::ReplaceAtOnce(Job& job, const RowStore& rows, const SearchRange& range, int moved) {
  QApplication::setOverrideCursor(Qt::WaitCursor);  // a long log takes seconds
  const auto done = qScopeGuard([] { QApplication::restoreOverrideCursor(); });
  TEditor& editor = job.editor;
  DocumentFinder finder(rows, search_.searchText, search_.options);
  // Lines added by earlier answers: 102 lines now against 100 in rows give 2. Going backward,
  // those changes lie behind the hits still to come, so nothing has moved.
  const int movedLines = finder.Backward() ? 0 : editor.ScreenStrings().Rows().LineCount() - rows.LineCount();
  const std::optional<ReplacedPart> part = ReplaceHits(rows, finder, range, search_.replaceText, job.all, movedLines);
  search_.problem = finder.Problem();
  // Nothing was found: job stays untouched, but search_.problem has already been set for the
  // message.
  if (!part) return;
  // The part is measured in the old rows and then shifted. With moved = 3, a part from 40 to 52
  // starts at 43 and keeps its length of 12.
  const int start = OffsetIn(rows, part->start) + moved, length = OffsetIn(rows, part->end) + moved - start;
  Put(job, start, length, part->text, &part->lines);
  // A part of 12 bytes replaced by 15 moves the end by 3.
  job.end += static_cast<int>(part->text.size()) - length;
  job.count += part->count;
  search_.Show(editor, start + part->lastStart, part->lastLength, true);
}

// Searches the text as it was, like replacing all at once: "^ " is the first blank of a line, and not the next one,
// too, as soon as that has gone.
bool Replacer::ReplaceAsked(Job& job) {
  const QPointer<TMDIChild> window = job.window;
  TEditor& editor = job.editor;
  const bool backward = search_.options & soBackward;
  // from and to are offsets in the present text, whereas range holds places in before. Both are
  // kept up to date, so that the search can start again if the text changes behind a question.
  int from = job.start, to = job.end;
  RowStore before = editor.ScreenStrings().Rows();
  SearchRange range{PlaceAt(editor, from), PlaceAt(editor, to), job.notHere};
  int moved = 0;  // by so much the rest of the text has moved since
  while (true) {
    DocumentFinder finder(before, search_.searchText, search_.options);
    const auto hit = finder.Find(range);
    search_.problem = finder.Problem();
    if (!hit) return true;
    const std::string text = finder.Replacement(search_.replaceText);
    const int start = OffsetIn(before, hit->start) + moved;
    int length = hit->length;
    search_.Show(editor, start, length);
    const RowStore shown = editor.ScreenStrings().Rows();
    const int answer = Ask(job, {PlaceAt(editor, start), PlaceAt(editor, start + length), length}, text);
    // Must come before any further use of editor, which dies with its window.
    if (job.window && !window) return false;
    job.refused = answer == mrNo;
    if (answer == mrCancel) return true;
    // The file may have been loaded anew behind the question.
    const RowStore& now = editor.ScreenStrings().Rows();
    // The answer was given for a text that is gone, so it is dropped. The search starts again on
    // the new text with what is left between from and to, and the shift returns to 0.
    if (!now.HasSameText(shown)) {
      before = now;
      range = {PlaceAt(editor, from), PlaceAt(editor, to)};
      moved = 0;
      continue;
    }

    if (answer == mrAll) {
      // rest.end starts at 0 and so collects just the growth, which is added to job.end below. The
      // range has not been advanced yet, so the hit in question is replaced too.
      Job rest{editor, job.window};
      rest.all = true;
      ReplaceAtOnce(rest, before, range, moved);
      job.count += rest.count;
      job.end += rest.end;
      return true;
    }
    if (answer == mrYes) {
      Put(job, start, length, text);
      length = static_cast<int>(text.size());
      search_.Show(editor, start, length, true);
      // Replacing 3 bytes by 5 moves both ends by 2. Going forward, later hits move by 2 as well;
      // going backward, the next ones lie before the change and stay in place.
      job.end += length - hit->length;
      to += length - hit->length;
      if (!backward) moved += length - hit->length;
      ++job.count;
    }
    if (!job.all) return true;
    (backward ? to : from) = backward ? start : start + length;
    // Goes on in the old text, past the hit, whether it was replaced or not.
    range = finder.RestOf(range, *hit);
  }
}

int Replacer::Ask(const Job& job, const SearchHit& hit, const std::string& replacement) {
  TEditor& editor = job.editor;
  editor.setFocus();
  if (job.window) job.window->UpdateStatusBar(true);
  const int start = OffsetOf(editor, hit.start);
  // Selects the hit to read its text for the question. Then the caret goes back to its start,
  // which gives the place for the box, and the hit is marked again.
  editor.HitToSelected();
  const std::string found = TextForMessage(EscapeControlChars(editor.GetSelText()));
  editor.SetSelStart(start);
  const QPoint caret = editor.viewport()->mapToGlobal(editor.CaretPos());
  editor.SetHitSelLength(hit.length);
  const bool markRange = job.inSelection && job.window;
  if (markRange) {
    // The range is selected, the hit highlighted in it.
    job.window->Group().AddBoldHits(editor, false);
    SelectQuietly(editor, job.start, job.end - job.start);
  }

  QMessageBox box(QMessageBox::Question, u"確認"_s,
                  ToUnicode(FromUnicode(u"『") + found + FromUnicode(u"』 を\n『") +
                            TextForMessage(EscapeControlChars(replacement)) + FromUnicode(u"』 に 置き換えますか？")),
                  QMessageBox::NoButton, &workbench_.panels.Window());
  // Keeps Qt from reading found text such as <b> as markup.
  box.setTextFormat(Qt::PlainText);
  const std::pair<MessageResult, QPushButton*> buttons[] = {
      {mrYes, box.addButton(u"はい(&Y)"_s, QMessageBox::YesRole)},
      {mrNo, box.addButton(u"いいえ(&N)"_s, QMessageBox::NoRole)},
      {mrCancel, box.addButton(u"キャンセル"_s, QMessageBox::RejectRole)},
      {mrAll, box.addButton(u"すべて(&A)"_s, QMessageBox::AcceptRole)}};
  box.setDefaultButton(buttons[0].second);
  box.setEscapeButton(buttons[2].second);
  // Beside the hit, so that it stays visible.
  box.adjustSize();
  const QRect screen = editor.screen()->availableGeometry();
  const int row = editor.GetRowHeight(), frame = 2 * row;
  const int lines = hit.end.line - hit.start.line;
  // Two rows above the hit if there is room, else just below its last line. With rows of 20 and a
  // box 150 high, a caret at 500 gives 310; at 100 it would give -90, so a hit within one line
  // gets 120.
  int top = caret.y() - box.height() - frame;
  if (top < screen.top()) top = caret.y() + row * (lines + 1);
  // The inner max keeps the upper limit from falling below the lower one when the box is wider
  // than the screen, as std::clamp requires.
  box.move(std::clamp(caret.x() + 2, screen.left(), std::max(screen.left(), screen.right() - box.width() - 4)), top);
  const QPointer<TMDIChild> window = job.window;
  box.exec();
  // Stands if no button of the list was clicked, so an unanswered question ends the replacing.
  int answer = mrCancel;
  for (const auto& [result, button] : buttons)
    if (box.clickedButton() == button) answer = result;
  if (markRange && window) window->Group().ClearBoldHits(true);
  return answer;
}

}  // namespace vexlor
