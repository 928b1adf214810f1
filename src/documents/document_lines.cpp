#include "documents/document_lines.h"

#include "documents/document.h"
#include "documents/document_window.h"
#include "editor/editor.h"
#include "editor/editor_lines.h"
#include "editor/screen_strings.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"

namespace vexlor {

[[noreturn]] static void ThrowNotActivated() {
  throw EStringListError(FromUnicode(u"アクティベートされていない領域を編集しようとしています。"));
}

static void CheckIndex(int index, int count) {
  if (index >= 0 && index < count) return;
  throw EStringListError(FromUnicode(u"リストのインデックスが範囲を超えています (%1)"_s.arg(index)));
}

std::string TMDIChildStartupStrings::Get(int index) const {
  if (index < 0 || index >= GetCount())
    throw EStringListError("List index out of bounds (" + std::to_string(index) + ")");
  return std::string(rows_.Text(index));
}

std::string TMDIChildStartupStrings::GetTextStr() const {
  std::string text;
  text.reserve(rows_.Bytes());
  // Nothing was edited, so the line breaks still stand behind the lines.
  for (int row = 0; row < rows_.Count(); ++row)
    text.append(rows_.Text(row).data(), rows_.Text(row).size() + rows_.BreakLength(row));
  return text;
}

void TMDIChildStartupStrings::AssignTextTo(TEditor& editor) {
  editor.Lines().SetText(std::exchange(rows_, {}));
}

TEditor* TMDIChildWrapperStrings::Editor() const {
  return document_.Window() ? document_.Window()->ActiveEditor() : nullptr;
}

std::string TMDIChildWrapperStrings::Get(int index) const {
  TEditor* editor = Editor();
  if (!editor) return document_.Startup().lines.Get(index);
  CheckIndex(index, editor->Lines().GetCount());
  return editor->Lines().Get(index);
}

int TMDIChildWrapperStrings::GetCount() const {
  return Editor() ? Editor()->Lines().GetCount() : document_.Startup().lines.GetCount();
}

std::string TMDIChildWrapperStrings::GetTextStr() const {
  return Editor() ? Editor()->Lines().GetTextStr() : document_.Startup().lines.GetTextStr();
}

RowStore TMDIChildWrapperStrings::Snapshot() const {
  return Editor() ? Editor()->ScreenStrings().Snapshot() : document_.Startup().lines.Rows();
}

int TMDIChildWrapperStrings::IndexOf(std::string_view text) const {
  for (int i = 0; i < GetCount(); ++i)
    if (Get(i) == text) return i;
  return -1;
}

void TMDIChildWrapperStrings::SetText(RowStore text) {
  if (Editor()) return Editor()->Lines().SetText(std::move(text));
  document_.Anchors().EditorChanging();  // there is no editor that tells of it
  document_.Startup().lines.SetText(std::move(text));
}

TEditor& TMDIChildWrapperStrings::EditorToEdit() const {
  TEditor* editor = Editor();
  if (!editor) ThrowNotActivated();
  return *editor;
}

void TMDIChildWrapperStrings::Put(int index, const std::string& text) {
  TEditor& editor = EditorToEdit();
  CheckIndex(index, GetCount());
  const RowPosition caret = editor.RowCol();
  const LinePosition place = editor.LineCol();
  editor.Lines().Put(index, text);
  // Whoever types while a script tidies up goes on where he was.
  if (place.line == index)
    editor.SetRowCol({std::min(caret.row, editor.ScreenStrings().RowEnd(editor.LinesToRow(index))), caret.column});
  else
    editor.SetRowCol(LineColToRowCol(editor, place));
}

int TMDIChildWrapperStrings::Add(const std::string& text) {
  return EditorToEdit().Lines().Add(text);
}

void TMDIChildWrapperStrings::Insert(int index, const std::string& text) {
  TEditor& editor = EditorToEdit();
  CheckIndex(index, GetCount() + 1);
  editor.Lines().Insert(index, text);
}

void TMDIChildWrapperStrings::Delete(int index, int count) {
  TEditor& editor = EditorToEdit();
  const int all = GetCount();
  CheckIndex(index, all);
  CheckIndex(static_cast<int>(std::min<std::int64_t>(std::int64_t{index} + count - 1, INT_MAX)), all);
  editor.Lines().Delete(index, count);
}

void TMDIChildWrapperStrings::Exchange(int first, int second) {
  const std::string text = Get(first);
  Put(first, Get(second));
  Put(second, text);
}

void TMDIChildWrapperStrings::Move(int from, int to) {
  if (from == to) return;
  const std::string text = Get(from);
  CheckIndex(to, GetCount());
  Delete(from);
  Insert(to, text);
}

void TMDIChildWrapperStrings::LoadFromFile(const std::string& fileName) {
  SetTextStr(FromShiftJis(ReadWholeFile(fileName)));
}

void TMDIChildWrapperStrings::SaveToFile(const std::string& fileName) const {
  WriteFileSafely(fileName, ToShiftJis(GetTextStr()));
}

void TMDIChildWrapperStrings::BeginUpdate() {
  if (Editor()) Editor()->Lines().BeginUpdate();
}

void TMDIChildWrapperStrings::EndUpdate() {
  if (Editor()) Editor()->Lines().EndUpdate();
}

}  // namespace vexlor
