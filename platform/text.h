#pragma once

#include <QString>
#include <string>
#include <string_view>

namespace vexlor {

// Text inside the program is bytes in code page 932 with CR LF line ends; these two lead to and from Unicode,
// and nothing else does. Every character survives the way there and back: one that the code page lacks gets
// an unassigned double-byte pair for as long as the process runs.
QString ToUnicode(std::string_view text);
std::string FromUnicode(QStringView text);

// A byte of a double-byte character: the first, or one that can follow it.
bool IsLeadByte(unsigned char byte);
bool IsTrailByte(unsigned char byte);

}  // namespace vexlor
