/*
 * Turns texts into chart IDs, stores values only where they differ, and moves items in the drawing
 * order by moving their elements.
 */
#include "diagram/items.h"

#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

std::string ToChartId(std::string_view text) {
  // A shorter text is taken whole; lower case makes IDs that differ only in case equal.
  return LowerAscii(std::string(text.substr(0, 36)));
}

// The standard counts as the stored value where none is found, so storing 0 with a standard of 0
// adds no entry.
void Store(TORVConfigElement& element, std::string_view name, int value, int standard) {
  if (element.ReadInteger(name, standard) != value) element.WriteInteger(name, value);
}

void Store(TORVConfigElement& element, std::string_view name, bool value, bool standard) {
  if (element.ReadBool(name, standard) != value) element.WriteBool(name, value);
}

void Store(TORVConfigElement& element, std::string_view name, std::string_view value, std::string_view standard) {
  if (element.ReadString(name, standard) != value) element.WriteString(name, value);
}

void ChartItem::BringToFront() {
  TORVConfigElement& all = *element_.Parent();
  // The last child is drawn topmost; an item already there isn't marked as changed.
  if (GetIndex() == all.GetChildCount() - 1) return;
  all.MoveChild(GetIndex(), all.GetChildCount() - 1);
  Changed();
}

void ChartItem::SendToBack() {
  if (GetIndex() == 0) return;
  element_.Parent()->MoveChild(GetIndex(), 0);
  Changed();
}

std::vector<std::string> StoredSelection(const TORVConfigElement& desktop) {
  return SplitLines(desktop.ReadString("SelectedList", ""));
}

}  // namespace vexlor
