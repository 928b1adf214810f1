#pragma once

#include <memory>

#include "editor/fountain_parser.h"
#include "editor/row_list.h"

namespace vexlor {

// Goes through the rows of a list with the state that the parser has at the start of each. The list may grow at its end
// meanwhile; the fountain must stay.
class RowStates {
 public:
  // Begins at a row whose state is known: at the start of a text it is the usual one.
  RowStates(const TRowAttributeStringList& list, TFountain& fountain, int row = 0, TRowAttributeData state = {});

  // Goes to this row, or to one before it from which the way there begins: behind the nearest one that has its state in
  // the list, or where no earlier row matters.
  void StartFor(int row);

  int Row() const { return row_; }
  // As the list keeps it for the row, which may be the one behind its last.
  const TRowAttributeData& State();
  void Next();

 private:
  const TRowAttributeStringList& list_;
  std::unique_ptr<TFountainParser> parser_;
  bool independent_;
  int row_;
  TRowAttributeData state_;
};

}  // namespace vexlor
