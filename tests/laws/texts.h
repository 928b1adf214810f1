#pragma once

namespace vexlor {

// Random files in all codes, with all line ends, each of which is edited and saved: what wasn't touched must be the
// same, byte by byte, and what was typed stands where it was typed. Undoing everything gives the first file.
int RunTexts(unsigned first, unsigned count);

}  // namespace vexlor
