#pragma once

#include <functional>
#include <string>

#include "editor/file_ext_component.h"
#include "editor/settings_objects.h"
#include "editor/view_info.h"
#include "editor/wrap_option.h"
#include "platform/fonts.h"

namespace vexlor {

class TEditor;

// A whole set of editor settings apart from any editor: kept, copied and given to editors as one.
class TEditorProp : public TFileExtComponent {
 public:
  explicit TEditorProp(QObject* owner = nullptr);

  // Take all settings from an editor, and give them to one.
  void Assign(TEditor& source);
  void AssignTo(TEditor& editor) const;
  // Takes all settings and the extensions of another set, but not its MatchCase.
  void Assign(const TEditorProp& source);

  Field<TColor> Color{this, "Color", clWindow};
  ObjectProperty<TEditorCaret> Caret{this, "Caret"};
  TFont Font;
  Field<TEditorHitStyle> HitStyle{this, "HitStyle", hsSelect};
  ObjectProperty<TEditorImagebar> Imagebar{this, "Imagebar"};
  ObjectProperty<TEditorLeftbar> Leftbar{this, "Leftbar"};
  ObjectProperty<TEditorMargin> Margin{this, "Margin"};
  ObjectProperty<TEditorMarks> Marks{this, "Marks"};
  Field<bool> Outline{this, "Outline", false};
  SortedStrings ReserveWordList;
  ObjectProperty<TEditorRuler> Ruler{this, "Ruler"};
  Field<TScrollStyle> ScrollBars{this, "ScrollBars", ssNone};
  ObjectProperty<TEditorSpeed> Speed{this, "Speed"};
  ObjectProperty<TEditorViewInfo> View{this, "View"};
  Field<bool> WordWrap{this, "WordWrap", false};
  ObjectProperty<TEditorWrapOption> WrapOption{this, "WrapOption"};
  Field<std::string> KanjiFontName{this, "KanjiFontName"};
  Field<int> KanjiXMargin{this, "KanjiXMargin", 0};
  Field<int> KanjiYMargin{this, "KanjiYMargin", 0};
  Field<int> KanjiSizeMargin{this, "KanjiSizeMargin", 0};
};

}  // namespace vexlor
