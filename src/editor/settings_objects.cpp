/*
 * Sets and copies the underline margin, and ties the marks' change events to the object holding
 * them.
 */
#include "editor/settings_objects.h"

namespace vexlor {

void TEditorMargin::SetUnderline(int pixels) {
  pixels = Clamp<0, 100>(pixels);
  // Compared after clamping: at 100, a request for 150 changes nothing and tells nobody.
  if (pixels == underline_) return;
  underline_ = pixels;
  Changed();
}

void TEditorMargin::Assign(const TPersistent& source) {
  auto margin = dynamic_cast<const TEditorMargin*>(&source);
  if (!margin) RaiseAssignError();
  underline_ = margin->underline_;
  TNotifyPersistent::Assign(source);
}

TEditorMarks::TEditorMarks() {
  for (auto mark : {&EofMark, &RetMark, &WrapMark, &HideMark, &Underline}) (*mark)->OnChange = OwnedChange();
}

}  // namespace vexlor
