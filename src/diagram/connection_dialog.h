#pragma once

#include <string>
#include <vector>

class QWidget;

namespace vexlor {

class TChartConnection;
class TVexlorDataModule;

// Lets the user change the looks of one or more arrows; false when he cancels.
bool EditConnections(const std::vector<TChartConnection*>& arrows, TVexlorDataModule& dataModule, QWidget* owner);

// Asks for the ID of the box to look for, and whether on all sheets.
bool AskForChartId(std::string& id, bool& allSheets, QWidget* owner);

}  // namespace vexlor
