#pragma once

#include "foundation/properties.h"
#include "platform/colours.h"

namespace vexlor {

// Mouse cursors by the numbers that settings store.
using TCursor = int;
inline constexpr TCursor crDefault = 0;
inline constexpr TCursor crIBeam = -4;
inline constexpr TCursor crDrag = -12;
inline constexpr TCursor crRightArrow = 1;
inline constexpr TCursor crDragSelCopy = 2;

enum TDragMode { dmManual, dmAutomatic };
enum TEditorCaretStyle { csDefault, csBrief };
enum TEditorShowNumberMode { nmRow, nmLine };

template <int Low, int High>
int ClampEven(int value) {
  return Clamp<Low, High>(value) & ~1;
}

// The mouse cursors over an editor's areas.
class TEditorCursors : public TNotifyPersistent {
 public:
  Field<TCursor> DefaultCursor{this, "DefaultCursor", crIBeam};
  Field<TCursor> DragSelCursor{this, "DragSelCursor", crDrag};
  Field<TCursor> DragSelCopyCursor{this, "DragSelCopyCursor", crDragSelCopy};
  Field<TCursor> InSelCursor{this, "InSelCursor", crDefault};
  Field<TCursor> LeftMarginCursor{this, "LeftMarginCursor", crRightArrow};
  Field<TCursor> TopMarginCursor{this, "TopMarginCursor", crDefault};
};

// How the caret looks and moves, and how typing indents. Only Style and TabSpaceCount change what is on the
// screen; the others are read when they are needed.
class TEditorCaret : public TNotifyPersistent {
 public:
  Field<bool> AutoCursor{this, "AutoCursor", true};
  Field<bool> AutoIndent{this, "AutoIndent", true};
  Field<bool> BackSpaceUnIndent{this, "BackSpaceUnIndent", true};
  ObjectProperty<TEditorCursors> Cursors{this, "Cursors"};
  Field<bool> FreeCaret{this, "FreeCaret", true};
  Field<bool> FreeRow{this, "FreeRow", false};
  Field<bool> InTab{this, "InTab", false};
  Field<bool> KeepCaret{this, "KeepCaret", false};
  Field<bool> LockScroll{this, "LockScroll", false};
  Field<bool> NextLine{this, "NextLine", false};
  Field<bool> PrevSpaceIndent{this, "PrevSpaceIndent", false};
  Field<bool> RowSelect{this, "RowSelect", true};
  Field<TDragMode> SelDragMode{this, "SelDragMode", dmAutomatic};
  Field<bool> SelMove{this, "SelMove", true};
  Field<bool> SoftTab{this, "SoftTab", false};
  Property<TEditorCaretStyle> Style{this, "Style", csDefault};
  // While SoftTab is off: the Tab key indents a line as those above it are.
  Field<bool> TabAsAbove{this, "TabAsAbove", false};
  Field<bool> TabIndent{this, "TabIndent", false};
  Property<int> TabSpaceCount{this, "TabSpaceCount", 8, ClampEven<2, 8>};
};

// The space around the text, its rows and its characters, in pixels.
class TEditorMargin : public TNotifyPersistent {
 public:
  Property<int> Character{this, "Character", 0, Clamp<0, 100>};
  Property<int> Left{this, "Left", 19, Clamp<0, 100>};
  Property<int> Line{this, "Line", 0, Clamp<0, 100>};
  Property<int> Top{this, "Top", 2, Clamp<0, 100>};

  // Space for the line under the caret row. The editor keeps it at 1 while that line is shown.
  int Underline() const { return underline_; }
  void SetUnderline(int pixels);
  void Assign(const TPersistent& source) override;

 private:
  int underline_ = 0;
};

class TEditorMark : public TNotifyPersistent {
 public:
  Property<TColor> Color{this, "Color", clGray};
  Property<bool> Visible{this, "Visible", false};
};

// The marks at row ends, the line at the wrap width (with WrapMark) and the line under the caret row.
class TEditorMarks : public TNotifyPersistent {
 public:
  TEditorMarks();
  ObjectProperty<TEditorMark> EofMark{this, "EofMark"};
  ObjectProperty<TEditorMark> RetMark{this, "RetMark"};
  ObjectProperty<TEditorMark> WrapMark{this, "WrapMark"};
  ObjectProperty<TEditorMark> HideMark{this, "HideMark"};
  ObjectProperty<TEditorMark> Underline{this, "Underline"};
};

class TEditorRuler : public TNotifyPersistent {
 public:
  Property<TColor> BkColor{this, "BkColor", clSilver};
  Property<TColor> Color{this, "Color", clBlack};
  Property<bool> Edge{this, "Edge", true};
  Property<int> GaugeRange{this, "GaugeRange", 10, ClampEven<8, 10>};
  Property<TColor> MarkColor{this, "MarkColor", clBlack};
  Property<bool> Visible{this, "Visible", false};
};

// The bar with line numbers.
class TEditorLeftbar : public TNotifyPersistent {
 public:
  Property<TColor> BkColor{this, "BkColor", clSilver};
  Property<TColor> Color{this, "Color", clBlack};
  Property<int> Column{this, "Column", 4, Clamp<1, 8>};
  Property<bool> Edge{this, "Edge", true};
  Property<int> LeftMargin{this, "LeftMargin", 8, Clamp<0, 100>};
  Property<int> RightMargin{this, "RightMargin", 4, Clamp<0, 100>};
  Property<bool> ShowNumber{this, "ShowNumber", true};
  Property<TEditorShowNumberMode> ShowNumberMode{this, "ShowNumberMode", nmRow};
  Property<bool> Visible{this, "Visible", false};
  Property<bool> ZeroBase{this, "ZeroBase", false};
  Property<bool> ZeroLead{this, "ZeroLead", false};
};

// The bar with the pictures of row marks.
class TEditorImagebar : public TNotifyPersistent {
 public:
  Property<int> DigitWidth{this, "DigitWidth", 8, Clamp<0, 100>};
  Property<int> LeftMargin{this, "LeftMargin", 2, Clamp<0, 100>};
  Property<int> MarkWidth{this, "MarkWidth", 0, Clamp<0, 100>};
  Property<int> RightMargin{this, "RightMargin", 2, Clamp<0, 100>};
  Property<bool> Visible{this, "Visible", true};
};

// How far held keys move, and how much colouring is prepared ahead. Tells nobody about changes.
class TEditorSpeed : public TPersistent {
 public:
  Field<int> CaretVerticalAc{this, "CaretVerticalAc", 2};
  Field<bool> InitBracketsFull{this, "InitBracketsFull", false};
  Field<int> PageVerticalRange{this, "PageVerticalRange", 2};
  Field<int> PageVerticalRangeAc{this, "PageVerticalRangeAc", 2};
};

}  // namespace vexlor
