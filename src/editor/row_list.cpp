#include "editor/row_list.h"

#include <QScopedValueRollback>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

void TRowAttributeStringList::RaiseIndexError(int index) {
  throw EListError(FromUnicode(u"リストのインデックスが範囲を超えています (%1)"_s.arg(index)));
}

void TRowAttributeStringList::BeginUpdate() {
  if (updateCount_ == 0) Tell(OnChanging);
  ++updateCount_;
}

void TRowAttributeStringList::EndUpdate() {
  if (--updateCount_ > 0) return;
  Tell(OnChange);
  UpdateEnded();
}

void TRowAttributeStringList::Tell(const std::function<void()>& event) {
  if (!event) return;
  const QScopedValueRollback telling(telling_, true);
  event();
}

void TRowAttributeStringList::Put(int index, std::string_view text) {
  Checked(index);
  BeginUpdate();
  rows_.ReplaceText(index, 0, rows_.Text(index).size(), text);
  EndUpdate();
}

int TRowAttributeStringList::Add(std::string_view text, TRowAttribute attribute) {
  int index = GetCount();
  Insert(index, text, attribute);
  return index;
}

void TRowAttributeStringList::Insert(int index, std::string_view text, TRowAttribute attribute) {
  if (index != GetCount()) Checked(index);
  BeginUpdate();
  rows_.Insert(index, text, attribute);
  EndUpdate();
}

void TRowAttributeStringList::Delete(int index) {
  Checked(index);
  BeginUpdate();
  rows_.Erase(index, 1);
  EndUpdate();
}

void TRowAttributeStringList::Exchange(int first, int second) {
  Checked(first);
  Checked(second);
  if (first == second) return;
  BeginUpdate();
  struct Row {
    std::string text;
    TRowAttributeData state;
    TRowMarks marks;
    std::intptr_t data;
  };
  auto take = [&](int index) {
    return Row{std::string(Get(index)), GetState(index), GetRowMarks(index), GetData(index)};
  };
  auto put = [&](int index, const Row& row) {
    rows_.ReplaceText(index, 0, rows_.Text(index).size(), row.text);
    rows_.SetAttribute(index, row.state.Rows);
    rows_.SetState(index, row.state);
    rows_.SetMarks(index, row.marks);
    rows_.SetData(index, row.data);
  };
  Row moved = take(first);
  put(first, take(second));
  put(second, moved);
  EndUpdate();
}

void TRowAttributeStringList::Clear() {
  if (GetCount() == 0) return;
  BeginUpdate();
  rows_.Clear();
  EndUpdate();
}

std::string TRowAttributeStringList::GetText(int index, int count, std::size_t room) const {
  std::string text;
  if (count <= 0) return text;
  Checked(index);
  Checked(index + count - 1);
  text.reserve(rows_.BytesBefore(index + count) - rows_.BytesBefore(index) + room);
  for (int i = index; i < index + count; ++i) {
    text += rows_.Text(i);
    if (rows_.Attribute(i) == raCrlf) text += "\r\n";
  }
  return text;
}

}  // namespace vexlor
