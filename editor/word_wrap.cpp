#include "editor/word_wrap.h"

#include "platform/text.h"

namespace vexlor {

namespace {

bool IsIn(std::string_view character, std::string_view list) {
  if (character.empty()) return false;
  for (std::size_t i = 0; i < list.size();) {
    std::size_t length = CharacterLength(list, i);
    if (list.substr(i, length) == character) return true;
    i += length;
  }
  return false;
}

// To the last column of the character before.
void StepBack(TEditorAttributeArray& cursor) {
  cursor.Prior();
  if (cursor.Attribute() == ckLead) cursor.Prior();
}

}  // namespace

std::size_t CutRow(std::string_view rest, const TEditorWrapOption& option, const ColumnRules& rules) {
  const int width = rules.wrapByte;
  rest = rest.substr(0, kCutLookAhead);
  if (rest.size() < static_cast<std::size_t>(width) && rest.find('\t') == std::string_view::npos) return 0;
  TEditorAttributeArray cursor(rest, StrToAttributes(rest, rules));
  const int size = cursor.GetSize();
  if (size < width) return 0;

  // The character at the cursor is the last one that the row will hold.
  cursor.SetPosition(width);
  if (cursor.Attribute() == ckLead) {
    cursor.Prior();
  } else if (option.WordBreak && size > width) {
    auto breaks = [&] {
      char kind = cursor.Attribute();
      return kind == ckDelimiter || kind == ckTabFill || kind == ckTrail;
    };
    while (!breaks() && cursor.Position() > width / 3) StepBack(cursor);
  }
  if (option.FollowPunctuation) {
    while (cursor.Position() < width + 2 && IsIn(cursor.NextPositionString(), option.PunctuationStr.Get())) {
      cursor.Next();
      if (cursor.Attribute() == ckLead) cursor.Next();
    }
  }
  if (option.Leading && cursor.Position() < size) {
    const std::string& leads = option.LeadStr;
    const std::string& follows = option.FollowStr;
    const int limit = width / 5 * 4;
    while (cursor.Position() > limit && IsIn(cursor.PositionString(), leads)) StepBack(cursor);
    std::string_view next = cursor.NextPositionString();
    if (cursor.Position() + 1 < size && IsIn(next, follows)) {
      std::string_view last = cursor.PositionString();
      while (cursor.Position() > limit && (IsIn(last, leads) || IsIn(next, follows))) {
        StepBack(cursor);
        next = last;
        last = cursor.PositionString();
      }
    }
  }
  return cursor.Index();
}

}  // namespace vexlor
