#pragma once

#include <bitset>
#include <string>
#include <string_view>

namespace vexlor {

// Nothing of a row is shown beyond this column as long as rows are not wrapped.
inline constexpr int kMaxColumns = 20000;

// What decides where the bytes of a row stand on the screen.
struct ColumnRules {
  int tabWidth = 8;
  int wrapByte = 0;                              // the width at which rows are wrapped, 0 when they aren't
  const std::bitset<256>* delimiters = nullptr;  // bytes that separate words
};

// The kinds of a row's columns, as StrToAttributes gives them.
enum TColumnKind : char {
  ckNone = '0',  // past the end
  ckOrdinary = '1',
  ckDelimiter = '2',
  ckTabFill = '3',  // a further column of a tab
  ckLead = '4',     // the first column of a character that takes several, and the others
  ckTrail = '5',
};

// The row's text with each tab as blanks up to the next tab stop, and the length of that without building it.
std::string ExpandTab(std::string_view text, const ColumnRules& rules);
int ExpandTabLength(std::string_view text, const ColumnRules& rules);
// One TColumnKind for each display column. It ends soon after the last column that can be shown.
std::string StrToAttributes(std::string_view text, const ColumnRules& rules);
// The index of the byte that stands in a column (counted from 0), at most the length of the text.
int ColumnToByte(std::string_view attributes, int column, std::size_t textLength);

// A cursor over the columns of a row.
class TEditorAttributeArray {
 public:
  TEditorAttributeArray(std::string_view text, std::string attributes) { NewData(text, std::move(attributes)); }
  // The text stays where it is and must outlive the use of the cursor.
  void NewData(std::string_view text, std::string attributes);

  int Position() const { return position_; }  // the column, counted from 1
  int Index() const { return index_; }        // the byte there, counted from 1; a tab's on all its columns
  char Attribute() const { return attributes_[position_ - 1]; }
  int GetSize() const { return static_cast<int>(attributes_.size()) - 1; }

  void Next();
  void Prior();
  void SetPosition(int column);
  // The character in this column, and in the next one.
  std::string_view PositionString() const;
  std::string_view NextPositionString();

 private:
  std::string_view text_;
  std::string attributes_;
  int position_ = 1;
  int index_ = 1;
};

}  // namespace vexlor
