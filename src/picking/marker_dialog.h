#pragma once

#include <string>

class QWidget;

namespace vexlor {

class TVexlorDataModule;

// Lets the user edit a mark word with its colour, as it stands in the settings: "NOTE:clRed". Gives the entry as it was
// when he cancels.
std::string EditMarkerEntry(const std::string& entry, TVexlorDataModule& dataModule, QWidget* owner);

}  // namespace vexlor
