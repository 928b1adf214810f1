#pragma once

class QWidget;

namespace vexlor {

class TChartSheet;
struct Workbench;

// Lets the user change a sheet, how all diagrams look, and the shared pictures. False when he cancels. The options of
// all diagrams come into force by themselves.
bool EditSheetProperties(TChartSheet& sheet, Workbench& workbench, QWidget* owner);

}  // namespace vexlor
