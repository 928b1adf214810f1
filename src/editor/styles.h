#pragma once

namespace vexlor {

enum TEditorHitStyle { hsSelect, hsDraw, hsCaret };  // how a search hit is shown
enum TEditorSelectionMode { smLine, smBox };
enum TScrollStyle { ssNone, ssHorizontal, ssVertical, ssBoth };

}  // namespace vexlor
