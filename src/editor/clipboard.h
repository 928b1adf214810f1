#pragma once

#include <string>

namespace vexlor {

// The clipboard's text in the inner form. A box of text carries a second format, which tells that it is one.
void CopyText(std::string text, bool box);
bool ClipboardHasText();
// The same without asking another program, which may be hanging: then this one would, too. For what is updated when
// idle.
bool ClipboardMayHaveText();
bool ClipboardHasBox();
std::string ClipboardText();
// The last text that was asked for, also of the mouse's selection, hasn't come: its program didn't answer in time.
bool ClipboardWasSilent();

}  // namespace vexlor
