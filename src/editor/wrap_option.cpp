/*
 * Supplies the default character sets for the wrapping rules, converted from Unicode literals
 * because the options hold them as std::string.
 */
#include "editor/wrap_option.h"

#include "platform/text.h"

namespace vexlor {

std::string TEditorWrapOption::DefaultFollowStr() {
  return FromUnicode(u"、。，．・？！゛゜ヽヾゝゞ々ー）］｝」』!),.:;?]}｡｣､･ｰﾞﾟ");
}

std::string TEditorWrapOption::DefaultLeadStr() {
  return FromUnicode(u"（［｛「『([{｢");
}

std::string TEditorWrapOption::DefaultPunctuationStr() {
  return FromUnicode(u"、。，．,.｡､");
}

}  // namespace vexlor
