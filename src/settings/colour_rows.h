#pragma once

#include <string>
#include <vector>

#include "workbench/colour_table.h"

namespace vexlor {

// The colours as the options dialog edits them: the program's own, then those that kinds of files name.
class ColourRows {
 public:
  explicit ColourRows(const std::vector<std::string>& names);

  struct Row {
    ColourElement element;
    ElementColours value;
    bool touched = false;
  };
  const std::vector<Row>& Rows() const { return rows_; }
  // Takes the colours of the settings, of which none is touched then, or those of a scheme: all are, since what a
  // scheme lacks is as usual.
  void Load(const TORVConfigElement& colours, bool isScheme);
  void Store(TORVConfigElement& colours, bool all) const;
  void Set(int row, const ElementColours& value);

  // What is seen: the text's colours stand in for clNone, and what has only a front or a back borrows the other.
  ElementColours Shown(int row) const;

 private:
  int Find(const char* name) const;
  void FollowPage();

  std::vector<Row> rows_;
};

}  // namespace vexlor
