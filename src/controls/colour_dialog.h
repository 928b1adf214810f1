#pragma once

#include <array>

#include "controls/colour_model.h"

class QWidget;

namespace vexlor {

// Asks for a colour with the program's own dialog. The colours of its palette and how it is arranged last as long as
// this object.
class TColorPickerDialog {
 public:
  TColor Color = clBlack;
  TColorSwitch ColorSwitch = csBrightness;
  std::array<TColor, 28> TemporaryPalette{};

  // True when the user confirmed; only then any of the above has changed.
  bool Execute(QWidget* owner);
};

}  // namespace vexlor
