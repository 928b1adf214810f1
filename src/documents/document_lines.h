#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "editor/row_store.h"

namespace vexlor {

class TEditor;
class TMDIChildWrapper;

// The text of a document that has no window yet. Lines can be read but not edited.
class TMDIChildStartupStrings {
 public:
  std::string Get(int index) const;
  int GetCount() const { return rows_.Count(); }
  std::string GetTextStr() const;
  void SetText(RowStore text) { rows_ = std::move(text); }
  void SetTextStr(std::string text) { SetText(RowStore::FromText(std::move(text))); }
  void ForgetLineEnds() { rows_.SetFileLineEnds({}); }
  const RowStore& Rows() const { return rows_; }
  // Hands the text over to the editor and forgets it.
  void AssignTextTo(TEditor& editor);

 private:
  RowStore rows_;
};

// The lines of a document, wherever its text is at present: in its editor, or not yet there. Line indexes count
// logical lines from 0; texts come without their line end.
class TMDIChildWrapperStrings {
 public:
  explicit TMDIChildWrapperStrings(TMDIChildWrapper& document) : document_(document) {}

  std::string Get(int index) const;
  int GetCount() const;
  std::string GetTextStr() const;
  int IndexOf(std::string_view text) const;
  // The rows as they are now. The copy costs next to nothing and may be read on another thread.
  RowStore Snapshot() const;

  void SetText(RowStore text);
  void SetTextStr(std::string text) { SetText(RowStore::FromText(std::move(text))); }
  // These edit line by line, which only a document with a window allows.
  void Put(int index, const std::string& text);
  int Add(const std::string& text);
  void Insert(int index, const std::string& text);
  void Delete(int index, int count = 1);
  void Exchange(int first, int second);
  void Move(int from, int to);

  void BeginUpdate();
  void EndUpdate();

  // Always as Shift-JIS, apart from the document's own file and code.
  void LoadFromFile(const std::string& fileName);
  void SaveToFile(const std::string& fileName) const;

 private:
  // Null while the document has no window; EditorToEdit throws then.
  TEditor* Editor() const;
  TEditor& EditorToEdit() const;

  TMDIChildWrapper& document_;
};

}  // namespace vexlor
