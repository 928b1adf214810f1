#pragma once

#include <string>

namespace vexlor {

// The clipboard's text in the inner form. A box of text carries a second format, which tells that it is one.
void CopyText(const std::string& text, bool box);
bool ClipboardHasText();
bool ClipboardHasBox();
std::string ClipboardText();

}  // namespace vexlor
