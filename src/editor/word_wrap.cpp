/*
 * Decides where a row of a logical line ends. CutRow lays the text out in columns, puts a cursor
 * on the last column of the width and moves it as the options ask; its place then gives the length
 * in bytes. Word break, hanging punctuation and leading run in this order, each from where the one
 * before left the cursor.
 */
#include "editor/word_wrap.h"

#include <algorithm>

#include "foundation/double_byte.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// To the last column of the character before.
void StepBack(TEditorAttributeArray& cursor) {
  while (cursor.Attribute() == ckTrail) cursor.Prior();
  cursor.Prior();
}

bool EndsCharacter(TEditorAttributeArray& cursor) {
  cursor.Next();
  const bool ends = cursor.Attribute() != ckTrail;
  cursor.Prior();
  return ends;
}

}  // namespace

std::size_t CutRow(std::string_view rest, const TEditorWrapOption& option, const ColumnRules& rules) {
  const int width = rules.wrapByte;
  rest = rest.substr(0, kCutLookAhead);
  const std::string_view row = rest.substr(0, width);
  const bool tabs = row.find('\t') != std::string_view::npos;
  if (!tabs && rest.size() < static_cast<std::size_t>(width)) return 0;
  const bool rulesOn = option.WordBreak || option.FollowPunctuation || option.Leading;
  if (!tabs && !rulesOn && std::none_of(row.begin(), row.end(), [](char byte) { return IsLeadByte(byte); }))
    return width;
  TEditorAttributeArray cursor(rest, StrToAttributes(rest, rules));
  const int size = cursor.GetSize();
  // Tabs can make a line wider than its byte count, so only the layout shows whether it fills the
  // row.
  if (size < width) return 0;

  // The character at the cursor is the last one that the row will hold.
  cursor.SetPosition(width);
  if (!EndsCharacter(cursor)) {
    StepBack(cursor);
  } else if (option.WordBreak && size > width) {
    auto breaks = [&] {
      char kind = cursor.Attribute();
      // A row may end after any double-byte character, so its trail column counts as a break.
      return kind == ckDelimiter || kind == ckTabFill || kind == ckTrail;
    };
    while (!breaks() && cursor.Position() > width / 3) StepBack(cursor);
  }
  if (option.FollowPunctuation) {
    // At a width of 80 a hanging mark may begin in column 82 at the latest.
    while (cursor.Position() < width + 2 && IsInclude(cursor.NextPositionString(), option.PunctuationStr.Get())) {
      do cursor.Next();
      while (!EndsCharacter(cursor));
    }
  }
  if (option.Leading && cursor.Position() < size) {
    const std::string& leads = option.LeadStr;
    const std::string& follows = option.FollowStr;
    // A width of 80 gives 64: the loops stop once the cursor is there or before it.
    const int limit = width / 5 * 4;
    while (cursor.Position() > limit && IsInclude(cursor.PositionString(), leads)) StepBack(cursor);
    std::string_view next = cursor.NextPositionString();
    if (cursor.Position() + 1 < size && IsInclude(next, follows)) {
      std::string_view last = cursor.PositionString();
      // Each step back turns last into the next row's first character, so both are tested again.
      // If 。 would begin a row, the character before it moves down with it.
      while (cursor.Position() > limit && (IsInclude(last, leads) || IsInclude(next, follows))) {
        StepBack(cursor);
        next = last;
        last = cursor.PositionString();
      }
    }
  }
  return cursor.Index();
}

}  // namespace vexlor
