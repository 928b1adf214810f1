#pragma once

#include <functional>
#include <string>
#include <string_view>

class QWidget;

namespace vexlor {

enum class TabConversion { TabsToSpaces, LeadingSpacesToTabs, AllSpacesToTabs };

// One line without its end. Columns are counted in bytes, as in the editor.
std::string ConvertTabs(std::string_view line, TabConversion conversion, int tabWidth);

// Asks for the direction and the width, and gives what converts a line; nothing when the user cancels.
std::function<std::string(const std::string& line)> AskTabConversion(QWidget* owner, int tabWidth);

}  // namespace vexlor
