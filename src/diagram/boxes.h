#pragma once

#include <optional>
#include <set>

#include "diagram/geometry.h"
#include "diagram/items.h"
#include "diagram/pictures.h"
#include "platform/fonts.h"

namespace vexlor {

class TChartObjects;
class TChartSheet;

// What a double click on a box does.
enum class ChartAction : std::int8_t { None, Macro, UnitJump, Imitate };

// A box of a sheet.
class TChartObject : public ChartItem {
 public:
  TChartObject(TChartObjects& owner, TORVConfigElement& element);

  TChartObjects& Owner() const { return owner_; }
  // Arrows and boxes that refer to it follow. Raises when another box has that ID.
  void SetUuid(const std::string& id);

  ChartAction GetType() const { return static_cast<ChartAction>(Number("Type", 0)); }
  void SetType(ChartAction type) { SetValue("Type", static_cast<int>(type), 0); }
  bool GetUnitJumpAbsolute() const { return Flag("UnitJump.Absolute", false); }
  void SetUnitJumpAbsolute(bool absolute) { SetValue("UnitJump.Absolute", absolute, false); }
  std::string GetUnitJumpPath() const { return Element().ReadString("UnitJump.Path", ""); }
  void SetUnitJumpPath(const std::string& path) { SetText("UnitJump.Path", path); }
  std::string GetMacroCode() const { return Element().ReadString("Macro.Code", ""); }
  void SetMacroCode(const std::string& code) { SetText("Macro.Code", code); }
  std::string GetImitateUuid() const { return Element().ReadString("Imitate.Uuid", ""); }
  void SetImitateUuid(const std::string& id) { SetText("Imitate.Uuid", id); }

  // The caption's lines: 0 left or top, 1 centred, 2 right or at the bottom.
  int GetHorizonAlignment() const { return std::clamp(Number("HAlign", 1), 0, 2); }
  void SetHorizonAlignment(int alignment) { SetValue("HAlign", alignment, 1); }
  int GetVerticalAlignment() const { return std::clamp(Number("VAlign", 1), 0, 2); }
  void SetVerticalAlignment(int alignment) { SetValue("VAlign", alignment, 1); }
  // Only the caption and the picture are drawn.
  bool GetTransparent() const { return Flag("Transparent", false); }
  void SetTransparent(bool transparent) { SetValue("Transparent", transparent, false); }
  int GetEdge() const { return Number("Edge", 0); }  // 0 with round corners, 1 with square ones, else no frame
  void SetEdge(int edge) { SetValue("Edge", edge, 0); }
  int GetLeft() const { return Place("Left"); }
  void SetLeft(int left) { SetValue("Left", left, 0); }
  int GetTop() const { return Place("Top"); }
  void SetTop(int top) { SetValue("Top", top, 0); }
  int GetWidth() const { return std::min(Number("Width", -1), mostPlace); }
  void SetWidth(int width) { SetValue("Width", std::clamp(width, 1, mostPlace), -1); }
  int GetHeight() const { return std::min(Number("Height", -1), mostPlace); }
  void SetHeight(int height) { SetValue("Height", std::clamp(height, 1, mostPlace), -1); }
  QRect Bounds() const { return {GetLeft(), GetTop(), GetWidth(), GetHeight()}; }
  void SetBounds(const QRect& bounds);
  // Inside the frame, and between picture and caption; -1 divides the room evenly.
  int GetMargin() const { return std::clamp(Number("Margin", -2), -2, mostPlace); }
  void SetMargin(int margin) { SetValue("Margin", std::max(margin, -1), -2); }
  int GetSpacing() const { return std::clamp(Number("Spacing", -2), -2, mostPlace); }
  void SetSpacing(int spacing) { SetValue("Spacing", std::max(spacing, -1), -2); }
  // Where the picture stands: 0 left of the caption, 1 right of it, 2 above, 3 below.
  int GetLayout() const { return Number("Layout", 0); }
  void SetLayout(int layout) { SetValue("Layout", layout, 0); }
  std::string GetCaption() const { return Element().ReadString("Caption", ""); }
  void SetCaption(const std::string& caption) { SetText("Caption", caption); }
  // clNone for the diagram's own.
  TColor GetColor() const { return Number("Color", clNone); }
  void SetColor(TColor colour) { SetValue("Color", colour, clNone); }
  TColor GetForeColor() const { return Number("ForeColor", clNone); }
  void SetForeColor(TColor colour) { SetValue("ForeColor", colour, clNone); }

  bool HasOriginalFont() const { return Element().GetChildByCaption("Font"); }
  TFont GetFont() const;
  // None for the diagram's own.
  void SetOriginalFont(const std::optional<TFont>& font);

  TChartGlyphImage& Glyph() { return glyph_; }
  const TChartGlyphImage& Glyph() const { return glyph_; }
  void SetGlyph(const TChartGlyphImage& glyph);
  // Stores the picture. To be called after Glyph() has been changed in place.
  void SaveGlyph();

  // Shown although only hidden arrows lead there. Lasts as long as the diagram is open.
  bool GetHiddenVisible() const { return hiddenVisible_; }
  void SetHiddenVisible(bool visible) { Set(hiddenVisible_, visible); }

  // "Object1", or the next number that no box has.
  void AutoCaptioning();
  // Fits the box to its caption and picture.
  void AutoSizing(bool fitWidth, bool fitHeight, bool snapToGrid);
  // Removes all arrows that begin or end here.
  void Unlink();
  // With everything that can be reached from it along the arrows.
  void SelectHierarchy(bool selected, std::set<TChartObject*>& visited);

 private:
  int Place(std::string_view name) const { return std::clamp(Number(name, 0), -mostPlace, mostPlace); }
  void SetText(std::string_view name, const std::string& text) { SetValue(name, std::string_view(text)); }

  TChartObjects& owner_;
  bool hiddenVisible_ = false;
  TChartGlyphImage glyph_;
};

class TChartObjects : public ChartItems<TChartObject> {
 public:
  TChartObjects(TChartSheet& sheet, TORVConfigElement& element);

  TChartSheet& Sheet() const { return sheet_; }
  // On top of the others, with a new ID for an empty one. Raises when a box has it.
  TChartObject* Create(const std::string& id = {}, const TORVConfigElement* like = nullptr);
  void Remove(TChartObject* box);

  TChartObject* ObjectAt(QPoint point) const;
  // A handle of a selected box wins over what lies above it.
  std::pair<TChartObjectHit, TChartObject*> HitTest(QPoint point) const;
  void TranslateSelected(QPoint offset) const;
  void ResizeSelected(int width, int height) const;

 private:
  TChartSheet& sheet_;
};

}  // namespace vexlor
