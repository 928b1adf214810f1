#pragma once

#include <string>
#include <string_view>

namespace vexlor {

class RowStore;
class EditorClient;

// The text of an editor as logical lines, whatever the wrapping. Put, Add, Insert and Delete can be undone and
// leave the caret behind the new text; loading a text and clearing can't be undone. Lines come without their
// line break; an index out of range raises EListError.
class TEditorStrings {
 public:
  explicit TEditorStrings(EditorClient& editor) : editor_(editor) {}

  int GetCount() const;
  std::string Get(int index) const;
  int LinesToRow(int index) const;
  int IndexOf(std::string_view text) const;

  void Put(int index, std::string_view text);
  int Add(std::string_view text);
  void Insert(int index, std::string_view text);
  void Delete(int index, int count = 1);
  void Exchange(int first, int second);
  void Move(int from, int to);
  void Clear();

  // The whole text, with CR LF behind each line that has a break.
  std::string GetTextStr() const;
  // Takes the text over; lines may end with CR LF, CR or LF. Pass it with std::move: a large text is not copied.
  void SetTextStr(std::string text);
  void SetText(RowStore text);
  // SetTextStr, then the caret behind the last character.
  void Assign(std::string text);
  // The bytes of the file as they are.
  void LoadFromFile(const std::string& fileName);

  // Everything between the two is painted and reported once.
  void BeginUpdate();
  void EndUpdate();
  bool GetUpdating() const { return updateCount_ != 0; }

 private:
  EditorClient& editor_;
  int updateCount_ = 0;
};

}  // namespace vexlor
