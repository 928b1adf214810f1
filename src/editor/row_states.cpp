#include "editor/row_states.h"

#include "editor/fountain.h"

namespace vexlor {

RowStates::RowStates(const TRowAttributeStringList& list, TFountain& fountain, int row, TRowAttributeData state)
    : list_(list),
      parser_(fountain.CreateParser()),
      independent_(parser_->LinesAreIndependent()),
      row_(row),
      state_(std::move(state)) {}

void RowStates::StartFor(int row) {
  const auto wrappedBefore = [&](int index) { return index > 0 && list_.GetRows(index - 1) == raWrapped; };
  if (independent_) {
    while (wrappedBefore(row) && list_.GetBrackets(row - 1) == kNotComputed) --row;
  } else {
    row = list_.Rows().LastComputed(row - 1) + 1;
  }
  row_ = row;
  state_ = {};
  if (row == 0 || (independent_ && !wrappedBefore(row))) return;
  state_ = list_.GetState(--row_);
  Next();
}

const TRowAttributeData& RowStates::State() {
  if (row_ < list_.GetCount()) state_.Rows = list_.GetRows(row_);
  return state_;
}

void RowStates::Next() {
  State();
  if (independent_ && state_.Rows != raWrapped) {
    state_ = {};
  } else {
    parser_->LastTokenBracket(row_, list_, state_);
  }
  state_.PrevRows = list_.GetRows(row_);
  ++row_;
}

}  // namespace vexlor
