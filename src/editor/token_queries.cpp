// The token or word under a point, by the colouring's own parser or as plain words.

#include "editor/editor.h"
#include "editor/editor_fountain.h"
#include "editor/fountain.h"
#include "editor/screen_strings.h"

namespace vexlor {

// The whole logical line is read, so a wrapped token is found whole.
TEditor::FoundToken TEditor::FindToken(QPoint point, TokenQuery query) const {
  const std::optional<TextPosition> place = ListInfoFromPos(point);
  if (!place) return {};
  const int first = text_->RowStart(place->row);
  const std::string line = text_->ListInfo(first, -1).text;
  // The point's place in the joined logical line: with the line starting at offset 100, its
  // wrapped row at 180 and the point at byte 5 of that row, this is 85.
  const int offset = static_cast<int>(text_->RowToOffset(place->row) - text_->RowToOffset(first) + place->byte);

  // Plain words know no fountain of the user's.
  const auto plain = query == TokenQuery::Word ? MakeFountain<TEditorFountain>() : nullptr;
  TRowAttributeData state;
  state.Brackets = kNotComputed;
  if (query != TokenQuery::Word) {
    // Brackets are worked out on demand, which must happen before the state is read.
    if (text_->GetBrackets(first) == kNotComputed) text_->UpdateBrackets(first);
    state = text_->GetState(first);
    // A plain query hides the bracket state from the parser, as a word query does.
    if (query == TokenQuery::Plain) state.Brackets = kNotComputed;
  }
  auto parser = query == TokenQuery::Word ? plain->CreateParser() : GetActiveFountain()->CreateParser();
  parser->NewData(line.c_str(), state);
  while (const std::uint8_t kind = parser->NextToken()) {
    const int start = parser->SourcePos(), length = parser->TokenLength();
    // Tokens come in text order, so one starting past offset means that the point lies between
    // tokens.
    if (start > offset || length == 0) break;
    // The end is exclusive: a token at 4 with length 3 covers offsets 4 to 6.
    if (offset < start + length)
      return {{first, static_cast<std::size_t>(start)}, std::string(parser->TokenString()), static_cast<char>(kind)};
  }
  return {};
}

void TEditor::SelectToken(QPoint point, TokenQuery query) {
  const FoundToken token = FindToken(point, query);
  if (token.text.empty()) return;
  const CaretUpdate update(*this);
  CleanSelection();
  // The row is the logical line's first, while the byte counts on through its wrapped rows and can
  // exceed that row's length.
  SetSelIndex(token.start.row, static_cast<int>(token.start.byte));
  SetSelLength(static_cast<int>(token.text.size()));
}

char TEditor::TokenFromPos(QPoint point) const {
  return FindToken(point, TokenQuery::Plain).kind;
}
char TEditor::TokenBracketFromPos(QPoint point) const {
  return FindToken(point, TokenQuery::Bracket).kind;
}
std::string TEditor::TokenStringFromPos(QPoint point) const {
  return FindToken(point, TokenQuery::Plain).text;
}
std::string TEditor::TokenStringBracketFromPos(QPoint point) const {
  return FindToken(point, TokenQuery::Bracket).text;
}
std::string TEditor::WordFromPos(QPoint point) const {
  return FindToken(point, TokenQuery::Word).text;
}
void TEditor::SelectTokenFromPos(QPoint point) {
  SelectToken(point, TokenQuery::Plain);
}
void TEditor::SelectTokenBracketFromPos(QPoint point) {
  SelectToken(point, TokenQuery::Bracket);
}
void TEditor::SelectWordFromPos(QPoint point) {
  SelectToken(point, TokenQuery::Word);
}

void TEditor::SelectClickedWord() {
  // Elsewhere the right half of a letter stands for the place behind it.
  const int x = pressPoint_.x() - (colWidth_ / 2 - 1);
  // With columns 8 wide x moves 3 to the left, so 103 becomes 100. The lower limit keeps a press
  // on the first letter from slipping into the margin; a press in the margin itself selects
  // nothing.
  if (pressPoint_.x() >= LeftMargin()) SelectWordFromPos({std::max(x, LeftMargin()), pressPoint_.y()});
}

}  // namespace vexlor
