#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

class TEditor;
class TMDIChildWrapper;

// The text of a document that has no window yet: the whole text once, and 8 bytes for each line as soon as lines
// are asked for; a document that gets its window at once never needs them. Lines can be read but not edited.
class TMDIChildStartupStrings {
 public:
  std::string Get(int index) const;
  int GetCount() const { return static_cast<int>(Lines().size()); }
  const std::string& GetTextStr() const { return text_; }
  void SetTextStr(std::string text);
  void Clear();
  // Hands the text over to the editor and forgets it.
  void AssignTextTo(TEditor& editor);

 private:
  struct Line {
    std::uint32_t start;
    std::uint32_t length;
  };
  const std::vector<Line>& Lines() const;

  std::string text_;
  mutable std::vector<Line> lines_;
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

  void SetTextStr(std::string text);
  void Clear();
  // These edit line by line, which only a document with a window allows.
  void Put(int index, const std::string& text);
  int Add(const std::string& text);
  void Insert(int index, const std::string& text);
  void Delete(int index);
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
  void EditAt(TEditor& editor, int line, const std::function<void()>& edit);

  TMDIChildWrapper& document_;
};

}  // namespace vexlor
