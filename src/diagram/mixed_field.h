#pragma once

#include <QStackedWidget>
#include <algorithm>
#include <functional>
#include <vector>

#include "platform/colours.h"

class QToolButton;

namespace vexlor {

class TColorPickerButton;
class TVexlorDataModule;

// A field of a dialog that changes several items at once. Where they differ it is covered, and each keeps its own value
// until the user clicks there.
class MixedField : public QStackedWidget {
 public:
  MixedField(QWidget* field, bool differs, const QString& cover = u"※ 変更しない ※"_s);

  bool IsKept() const { return currentIndex() == 1; }
  std::function<void()> OnOpen;
};

// Whether the items differ in what the function reads.
template <class Item, class Get>
bool Differ(const std::vector<Item*>& items, Get get) {
  return std::ranges::any_of(items, [&](const Item* item) { return get(*item) != get(*items[0]); });
}

// A colour, or that of the diagram, which may change later.
class OwnColourField : public QWidget {
 public:
  OwnColourField(TVexlorDataModule& dataModule, TColor colour, TColor usual);

  TColor Colour() const;  // clNone for that of the diagram
  TColor Shown() const;
  std::function<void()> OnChange;

 private:
  TColorPickerButton* picker_;
  QToolButton* usual_;
};

TColorPickerButton* MakeColourPicker(TVexlorDataModule& dataModule, TColor colour);

// Of a font in a box.
void ColourSample(QWidget& sample, TColor back, TColor fore);

}  // namespace vexlor
