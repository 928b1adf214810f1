/*
 * Keeps the colours in one list, the fixed elements first and the named ones behind them. Row 0 is
 * the page: its background decides which defaults the named rows have, so both Load and Set call
 * FollowPage when it changes. The touched flags tell Store what to write, and Shown works out the
 * visible colours without changing a row.
 */
#include "settings/colour_rows.h"

#include <algorithm>

namespace vexlor {

ColourRows::ColourRows(const std::vector<std::string>& names) {
  for (const ColourElement& element : FixedColourElements()) rows_.push_back({element, element.usual});
  for (const std::string& name : names) rows_.push_back({NamedColourElement(name, false), {}});
}

// Languages have other default colours on a dark page. The rows that the user hasn't changed get them.
void ColourRows::FollowPage() {
  const TColor back = rows_[0].value.Back;
  // Lightness runs from 0 to 255, so 127 is dark and 128 is not.
  const bool dark = ToQColor(back == clNone ? clWindow : back).lightness() < 128;
  for (size_t i = FixedColourElements().size(); i < rows_.size(); ++i) {
    Row& row = rows_[i];
    // Must be asked before the element is replaced, as the old default is lost then.
    const bool usual = row.value == row.element.usual;
    row.element = NamedColourElement(row.element.name, dark);
    if (usual) row.value = row.element.usual;
  }
}

void ColourRows::Load(const TORVConfigElement& colours, bool isScheme) {
  for (Row& row : rows_) row.value = row.element.usual;
  // Row 0 comes first, since FollowPage needs its background to choose the elements that the loop
  // below reads with.
  rows_[0].value = rows_[0].element.Read(colours);
  FollowPage();
  for (Row& row : rows_) {
    row.value = row.element.Read(colours);
    row.touched = isScheme;
  }
}

void ColourRows::Store(TORVConfigElement& colours, bool all) const {
  for (const Row& row : rows_)
    if (all || row.touched) row.element.Write(colours, row.value);
}

void ColourRows::Set(int index, const ElementColours& value) {
  Row& row = rows_[index];
  row.value = value;
  row.touched = true;
  if (index == 0) FollowPage();
}

int ColourRows::Find(const char* name) const {
  const auto is = [name](const Row& row) { return row.element.name == name; };
  // A name without a row gives the size of the list, which is no valid index, so callers ask only
  // for names that exist.
  return static_cast<int>(std::ranges::find_if(rows_, is) - rows_.begin());
}

ElementColours ColourRows::Shown(int index) const {
  const Row& row = rows_[index];
  const std::string& name = row.element.name;
  ElementColours colours = row.value;
  // Where these are seen: on tabs, on the ruler, and else on the page.
  const bool onTab = name.ends_with("Tab") && name != "Tab";
  if (onTab && !(row.element.parts & cpBack)) {
    colours.Back = rows_[Find("Tab")].value.Back;
    colours.Gradation = rows_[Find("Tab")].value.Gradation;
  }
  if (onTab && !(row.element.parts & cpFront)) colours.Front = rows_[Find("Tab")].value.Front;
  if (name == "RulerMarker") colours.Front = rows_[Find("Ruler")].value.Front;
  const ElementColours& text = rows_[0].value;
  if (colours.Front == clNone) colours.Front = text.Front == clNone ? clWindowText : text.Front;
  // Back is settled before Gradation, which falls back to the result.
  if (colours.Back == clNone) colours.Back = text.Back == clNone ? clWindow : text.Back;
  if (colours.Gradation == clNone) colours.Gradation = colours.Back;
  return colours;
}

}  // namespace vexlor
