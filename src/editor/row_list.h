#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "editor/row_attributes.h"
#include "editor/row_store.h"

namespace vexlor {

// A list of rows: each has its text, how it ends, the state of the parser at its start, its marks, and a value
// and a text for the list's owner. An index out of range raises EListError.
class TRowAttributeStringList {
 public:
  // Called around a change, or around everything between BeginUpdate and EndUpdate.
  std::function<void()> OnChanging;
  std::function<void()> OnChange;

  TRowAttributeStringList() = default;
  explicit TRowAttributeStringList(RowStore rows) : rows_(std::move(rows)) {}
  TRowAttributeStringList(const TRowAttributeStringList&) = delete;
  TRowAttributeStringList& operator=(const TRowAttributeStringList&) = delete;
  virtual ~TRowAttributeStringList() = default;

  int GetCount() const { return rows_.Count(); }
  // The row's text in place, without a line break. It holds until the list changes. No NUL ends it, but the byte
  // behind it may be read.
  std::string_view Get(int index) const { return rows_.Text(Checked(index)); }
  void Put(int index, std::string_view text);
  int Add(std::string_view text, TRowAttribute attribute = raCrlf);
  void Insert(int index, std::string_view text, TRowAttribute attribute = raCrlf);
  void Delete(int index);
  void Exchange(int first, int second);
  virtual void Clear();

  // The rows from index on joined, with CR LF behind each that ends with a line break.
  // The result has room for further bytes.
  std::string GetText(int index, int count, std::size_t room = 0) const;
  std::string GetTextStr() const { return GetText(0, GetCount()); }

  // For reading in place; it holds until the list changes.
  const RowStore& Rows() const { return rows_; }

  void BeginUpdate();
  void EndUpdate();
  // Inside an update or one of the calls around it.
  bool IsChanging() const { return updateCount_ > 0 || telling_; }
  // Ends the update also when the work throws.
  template <class Work>
  void InUpdate(Work work) {
    BeginUpdate();
    try {
      work();
    } catch (...) {
      EndUpdate();
      throw;
    }
    EndUpdate();
  }

  // None of the following reports a change.
  TRowAttribute GetRows(int index) const { return rows_.Attribute(Checked(index)); }
  void SetRows(int index, TRowAttribute value) { rows_.SetAttribute(Checked(index), value); }
  TRowMarks GetRowMarks(int index) const { return rows_.Marks(Checked(index)); }
  void SetRowMarks(int index, TRowMarks value) { rows_.SetMarks(Checked(index), value); }
  std::intptr_t GetData(int index) const { return rows_.Data(Checked(index)); }
  void PutData(int index, std::intptr_t value) { rows_.SetData(Checked(index), value); }

  // The parser's state at the start of the row; Brackets is kNotComputed for a new row.
  TRowAttributeData GetState(int index) const { return rows_.State(Checked(index)); }
  void SetState(int index, const TRowAttributeData& state) { rows_.SetState(Checked(index), state); }
  TRowAttribute GetPrevRows(int index) const { return GetState(index).PrevRows; }
  int GetBrackets(int index) const { return rows_.Brackets(Checked(index)); }
  int GetElements(int index) const { return GetState(index).Elements; }
  int GetWrappedBytes(int index) const { return GetState(index).WrappedBytes; }
  int GetRemains(int index) const { return GetState(index).Remains; }
  int GetTokens(int index) const { return GetState(index).Tokens; }
  int GetPrevTokens(int index) const { return GetState(index).PrevTokens; }
  std::string GetDataStr(int index) const { return GetState(index).DataStr; }

 protected:
  int Checked(int index) const {
    if (index < 0 || index >= rows_.Count()) RaiseIndexError(index);
    return index;
  }
  [[noreturn]] static void RaiseIndexError(int index);
  // The outermost update has ended and OnChange was called.
  virtual void UpdateEnded() {}

  RowStore rows_;

 private:
  void Tell(const std::function<void()>& event);

  int updateCount_ = 0;
  bool telling_ = false;
};

// The rows that the editor works on while it edits.
using TEditorStringList = TRowAttributeStringList;

}  // namespace vexlor
