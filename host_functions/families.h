#pragma once

// Each file of this folder offers its functions to scripts by one of these.
namespace vexlor {

void AddFiles();
void AddMathematics();
void AddStreams();
void AddTexts();

}  // namespace vexlor
