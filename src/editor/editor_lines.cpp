#include "editor/editor_lines.h"

#include "editor/editor_client.h"
#include "editor/screen_strings.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// One edit through the lines: the selection goes, and the caret ends behind the new text.
void EditRows(EditorClient& editor, int row, int count, std::string_view text) {
  editor.CleanSelection();
  const CaretUpdate update(editor);
  const std::int64_t start = editor.ScreenStrings().RowToOffset(row);
  editor.ScreenStrings().UpdateList(row, count, text);
  editor.SetSelIndex(0, start + static_cast<std::int64_t>(text.size()));
}

}  // namespace

int TEditorStrings::GetCount() const {
  return editor_.ScreenStrings().LineCount();
}

int TEditorStrings::LinesToRow(int index) const {
  if (index < 0 || index >= GetCount()) {
    throw EListError(FromUnicode(u"リストのインデックスが範囲を超えています (%1)"_s.arg(index)));
  }
  return editor_.ScreenStrings().LinesToRow(index);
}

std::string TEditorStrings::Get(int index) const {
  TEditorScreenStrings& text = editor_.ScreenStrings();
  int row = LinesToRow(index);
  std::string line(text.Get(row));
  while (text.GetRows(row) == raWrapped) line += text.Get(++row);
  return line;
}

int TEditorStrings::IndexOf(std::string_view text) const {
  for (int i = 0; i < GetCount(); ++i) {
    if (Get(i) == text) return i;
  }
  return -1;
}

void TEditorStrings::Put(int index, std::string_view text) {
  TEditorScreenStrings& rows = editor_.ScreenStrings();
  int row = LinesToRow(index);
  int last = rows.RowEnd(row);
  std::string line(text);
  rows.CheckCrlf(last, line);
  EditRows(editor_, row, last - row + 1, line);
}

int TEditorStrings::Add(std::string_view text) {
  TEditorScreenStrings& rows = editor_.ScreenStrings();
  int lines = GetCount();
  int last = rows.GetCount() - 1;
  if (last >= 0 && rows.GetRows(last) != raCrlf) {
    // An empty line at the end is one only with a line break of its own.
    const bool endsEmpty = text.empty() || text.ends_with('\n');
    EditRows(editor_, last, 1, std::string(rows.Get(last)) + "\r\n" + std::string(text) + (endsEmpty ? "\r\n" : ""));
  } else {
    EditRows(editor_, last + 1, 0, std::string(text) + "\r\n");
  }
  return lines;
}

void TEditorStrings::Insert(int index, std::string_view text) {
  if (index == GetCount()) {
    Add(text);
  } else {
    EditRows(editor_, LinesToRow(index), 0, std::string(text) + "\r\n");
  }
}

void TEditorStrings::Delete(int index, int count) {
  const int row = LinesToRow(index), last = LinesToRow(index + count - 1);
  EditRows(editor_, row, editor_.ScreenStrings().RowEnd(last) - row + 1, {});
}

void TEditorStrings::Exchange(int first, int second) {
  const UndoStep step(editor_.ScreenStrings());
  std::string moved = Get(first);
  Put(first, Get(second));
  Put(second, moved);
}

void TEditorStrings::Move(int from, int to) {
  if (from == to) return;
  LinesToRow(to);
  std::string moved = Get(from);
  const UndoStep step(editor_.ScreenStrings());
  Delete(from);
  Insert(to, moved);
}

void TEditorStrings::Clear() {
  editor_.ScreenStrings().Clear();
}

std::string TEditorStrings::GetTextStr() const {
  return editor_.ScreenStrings().GetTextStr();
}

void TEditorStrings::SetTextStr(std::string text) {
  editor_.ScreenStrings().SetTextStr(std::move(text));
}

void TEditorStrings::SetText(RowStore text) {
  editor_.ScreenStrings().SetText(std::move(text));
}

void TEditorStrings::Assign(std::string text) {
  SetTextStr(std::move(text));
  editor_.SetRow(editor_.ScreenStrings().GetCount() - 1);
  editor_.SetCol(0);
}

void TEditorStrings::LoadFromFile(const std::string& fileName) {
  std::string text;
  try {
    text = ReadWholeFile(fileName);
  } catch (const EFOpenError&) {
    throw EFOpenError(FromUnicode(u"ファイル ") + fileName + FromUnicode(u" は、開けません。"));
  }
  SetTextStr(std::move(text));
}

void TEditorStrings::BeginUpdate() {
  if (updateCount_++ > 0) return;
  editor_.ScreenStrings().BeginUpdate();
  editor_.CaretBeginUpdate();
  editor_.SetUpdating(true);
}

void TEditorStrings::EndUpdate() {
  if (--updateCount_ > 0) return;
  editor_.ScreenStrings().EndUpdate();
  editor_.SetUpdating(false);
  editor_.CaretEndUpdate();
  for (EditorClient* client : std::vector(editor_.ScreenStrings().Clients())) client->InitView();
}

}  // namespace vexlor
