/*
 * Makes a fountain and ties the view info's properties to its fields, so that the forwarded
 * settings exist only once, in the fountain.
 */
#include "editor/view_info.h"

#include "editor/editor_fountain.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// Takes as many bytes as the first character has, since one byte could be half of a double-byte
// character.
std::string FirstCharacter(std::string text) {
  return text.substr(0, CharacterLength(text, 0));
}

}  // namespace

TEditorViewInfo::TEditorViewInfo()
    : fountain_(MakeFountain<TEditorFountain>()),
      Brackets(this, "Brackets", fountain_->EditorBrackets()),
      Colors(this, "Colors", *fountain_->Colors),
      Commenter(this, "Commenter", fountain_->Commenter),
      ControlCode(this, "ControlCode", fountain_->ControlCode),
      HexPrefix(this, "HexPrefix", fountain_->HexPrefix),
      Mail(this, "Mail", fountain_->Mail),
      Quotation(this, "Quotation", fountain_->Quotation, FirstCharacter),
      Url(this, "Url", fountain_->Url) {
  fountain_->NotifyEvents.Add(this, OwnedChange());
}

TEditorViewInfo::~TEditorViewInfo() = default;

}  // namespace vexlor
