#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

class TChartConnection;
class TChartObject;
class TChartSheet;

// Boxes and arrows on their way to another instance. Their lists begin with the topmost.
std::string WriteObjectStream(const std::vector<TChartObject*>& boxes, const std::vector<TChartConnection*>& arrows,
                              const std::string& projectFolder);

// Puts them on the sheet, selected: all of them or, when the bytes are damaged or an ID is known there, none. Then it
// raises. An arrow comes only when both of its boxes are there.
void ReadObjectStream(std::string_view bytes, TChartSheet& sheet, const std::string& projectFolder);

}  // namespace vexlor
