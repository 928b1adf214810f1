#pragma once

// Each file of this folder offers its functions to scripts by one of these.
namespace vexlor {

void AddMathematics();
void AddTexts();

}  // namespace vexlor
