#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace vexlor {

// Numbers as scripts read and write them: with a point, whatever the desktop's language. Integers may be decimal, or
// hexadecimal after "$" or "0x"; what isn't a number from end to end gives nothing.
std::optional<int64_t> TextToInteger(std::string_view text);
std::optional<double> TextToFloat(std::string_view text);

enum FloatFormat : uint8_t { ffGeneral, ffExponent, ffFixed, ffNumber, ffCurrency };
// At most `precision` digits that count; `digits` after the point, or in the exponent.
std::string FloatToText(double value, uint8_t format = ffGeneral, int precision = 15, int digits = 0);

}  // namespace vexlor
