#pragma once

#include <optional>
#include <string>

#include "editor/line_history.h"
#include "search/document_finder.h"

namespace vexlor {

// A part of a text from the first replaced hit to the last, with everything between them.
struct ReplacedPart {
  LinePosition start;
  LinePosition end;
  std::string text;   // what takes its place
  int count = 0;      // of hits
  int lastStart = 0;  // the place in `text` of what was put in last
  int lastLength = 0;
  LineMap lines = {};  // tells where each line of the document stands afterwards
};

// Replaces all hits in a range, or only the first; nothing where there is none. The text itself stays as it is. In the
// document, whose lines are told, they may have moved by some since.
std::optional<ReplacedPart> ReplaceHits(const RowStore& rows, DocumentFinder& finder, SearchRange range,
                                        std::string_view replaceText, bool all, int movedLines = 0);

}  // namespace vexlor
