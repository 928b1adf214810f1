/*
 * Builds the text that replaces a stretch of a document, without changing the document. All hits
 * are found first, together with their replacements, and then put into ascending order. One pass
 * over the rows copies what lies between them and notes how the lines shift.
 */
#include "search/replace_hits.h"

#include "editor/row_store.h"
#include "foundation/text_helpers.h"

namespace vexlor {

namespace {

// Goes through a text from place to place and copies what lies between.
class Copier {
 public:
  Copier(const RowStore& rows, LinePosition from) : rows_(rows), row_(rows.RowOfLine(from.line)), at_{from.line, 0} {
    MoveTo(from, nullptr);
  }

  void MoveTo(LinePosition to, std::string* copy) {
    while (at_ != to) {
      const std::string_view text = rows_.Text(row_);
      const int rowEnd = rowStart_ + static_cast<int>(text.size());
      const int end = at_.line == to.line ? std::min(to.byte, rowEnd) : rowEnd;
      if (copy && end > at_.byte) *copy += text.substr(at_.byte - rowStart_, end - at_.byte);
      at_.byte = std::max(at_.byte, end);
      if (at_.line == to.line && to.byte <= rowEnd) return;
      if (rows_.Attribute(row_++) == raWrapped) {
        rowStart_ = rowEnd;
      } else {
        if (copy) *copy += "\r\n";
        ++at_.line;
        rowStart_ = at_.byte = 0;
      }
    }
  }

 private:
  const RowStore& rows_;
  int row_;
  int rowStart_ = 0;  // the line's byte at which the row begins
  LinePosition at_;
};

}  // namespace

std::optional<ReplacedPart> ReplaceHits(const RowStore& rows, DocumentFinder& finder, SearchRange range,
                                        std::string_view replaceText, bool all, int movedLines) {
  struct Replacement {
    SearchHit hit;
    std::string text;
  };
  std::vector<Replacement> replacements;
  while (const auto hit = finder.Find(range)) {
    // Replacement isn't told the hit, so it has to be asked before the next Find.
    replacements.push_back({*hit, finder.Replacement(replaceText)});
    if (!all) break;
    range = finder.RestOf(range, *hit);
  }
  if (replacements.empty()) return {};

  // The copier can't go back, so hits found from the end are turned round.
  if (finder.Backward()) std::ranges::reverse(replacements);
  ReplacedPart part{
      replacements.front().hit.start, replacements.back().hit.end, {}, static_cast<int>(replacements.size())};
  Copier copier(rows, part.start);
  for (const Replacement& each : replacements) {
    const auto& [start, end, length] = each.hit;
    copier.MoveTo(start, &part.text);
    copier.MoveTo(end, nullptr);
    const int removed = end.line - start.line;
    // There is a place behind the last line break, but no row.
    const bool before =
        (removed > 0 || length == 0) &&
        (start.byte == 0 || start.byte <= static_cast<int>(Indentation(rows.Text(rows.RowOfLine(start.line)))));
    part.lines.Replace(start.line + movedLines, removed, CountLineBreaks(each.text), before);
    part.text += each.text;
  }
  // Replacing both "ab" in "ab ab" by "xyz" gives "xyz xyz". Forward, the last one put in starts
  // at 4; backward, it is the first in the text and starts at 0.
  const std::string& last = (finder.Backward() ? replacements.front() : replacements.back()).text;
  part.lastLength = static_cast<int>(last.size());
  part.lastStart = finder.Backward() ? 0 : static_cast<int>(part.text.size() - last.size());
  return part;
}

}  // namespace vexlor
