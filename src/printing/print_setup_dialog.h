#pragma once

#include <functional>
#include <string>

#include "platform/colours.h"

class QWidget;

namespace vexlor {

struct PrintOptions;

struct PrintActions {
  // True when all pages have gone where they should.
  std::function<bool(const PrintOptions& options, QWidget* owner)> Print;
  std::function<void(const PrintOptions& options, QWidget* owner)> Preview = {};
  std::function<void(QWidget* owner)> SetUpPrinter = {};
  std::function<bool(TColor& colour, bool other, QWidget* owner)> ChooseColour = {};
};

// Asks how a text is printed, and prints it: the window stays until that has worked, or the user gives up. What was
// chosen is kept for the next time, the lines and pages only for the same text. True when printed.
bool ShowPrintSetup(const std::string& fileName, const PrintActions& actions, QWidget* owner);

}  // namespace vexlor
