#pragma once

#include <functional>
#include <string>

#include "editor/file_ext_component.h"
#include "editor/settings_objects.h"
#include "editor/styles.h"
#include "editor/view_info.h"
#include "editor/wrap_option.h"
#include "platform/fonts.h"

namespace vexlor {

class TEditor;

// A field that can be watched by itself.
template <class T>
class WatchedField : public Field<T> {
 public:
  WatchedField(TPersistent* owner, const char* name, T initial) : Field<T>(owner, name, initial), owner_(owner) {}
  using Field<T>::operator=;
  void Copy(const PropertyBase& other) override { Set(static_cast<const WatchedField&>(other).Get()); }
  TNotifyEvent OnChange;

 protected:
  void Set(T value) override {
    if (value == this->value_) return;
    this->value_ = value;
    if (OnChange) OnChange(owner_);
  }

 private:
  TPersistent* owner_;
};

// A whole set of editor settings apart from any editor: kept, copied and given to editors as one.
class TEditorProp : public TFileExtComponent {
 public:
  explicit TEditorProp(QObject* owner = nullptr);

  // Take all settings from an editor, and give them to one.
  void AssignFrom(const TEditor& editor);
  void AssignTo(TEditor& editor) const;
  // Takes all settings and the extensions of another set, but not its MatchCase.
  void Assign(const TPersistent& source) override;

  WatchedField<TColor> Color{this, "Color", clWindow};
  ObjectProperty<TEditorCaret> Caret{this, "Caret"};
  TFont Font;
  WatchedField<TEditorHitStyle> HitStyle{this, "HitStyle", hsSelect};
  ObjectProperty<TEditorImagebar> Imagebar{this, "Imagebar"};
  ObjectProperty<TEditorLeftbar> Leftbar{this, "Leftbar"};
  ObjectProperty<TEditorMargin> Margin{this, "Margin"};
  ObjectProperty<TEditorMarks> Marks{this, "Marks"};
  WatchedField<bool> Outline{this, "Outline", false};
  SortedStrings ReserveWordList;
  ObjectProperty<TEditorRuler> Ruler{this, "Ruler"};
  WatchedField<TScrollStyle> ScrollBars{this, "ScrollBars", ssNone};
  ObjectProperty<TEditorSpeed> Speed{this, "Speed"};
  ObjectProperty<TEditorViewInfo> View{this, "View"};
  WatchedField<bool> WordWrap{this, "WordWrap", false};
  ObjectProperty<TEditorWrapOption> WrapOption{this, "WrapOption"};
  Field<std::string> KanjiFontName{this, "KanjiFontName"};
  Field<int> KanjiXMargin{this, "KanjiXMargin", 0};
  Field<int> KanjiYMargin{this, "KanjiYMargin", 0};
  Field<int> KanjiSizeMargin{this, "KanjiSizeMargin", 0};

 private:
  TextProperty publishedFont_;
  WordsProperty publishedReserveWordList_{this, "ReserveWordList", ReserveWordList};
};

}  // namespace vexlor
