/*
 * Carries a whole set of editor settings into and out of an editor, and between sets. AssignFrom
 * and AssignTo go through the same settings in opposite directions, so a setting added to one
 * belongs in the other too. The constructor also packs the font into one text and unpacks it
 * again.
 */
#include "editor/settings_set.h"

#include <algorithm>

#include "editor/editor.h"

namespace vexlor {

TEditorProp::TEditorProp(QObject* owner)
    : TFileExtComponent(owner),
      publishedFont_(
          this, "Font",
          [this] {
            std::string text;
            for (int number : {Font.Size, int{Font.Style}, Font.Color, Font.Charset})
              text += std::to_string(number) + ' ';
            return text + Font.Name;
          },
          [this](const std::string& text) {
            int style = 0, name = 0;
            // %n stores how many characters come before the name, so a name with spaces stays
            // whole: in "10 1 0 128 Courier New" name becomes 11. The order of the numbers must
            // match the getter's.
            std::sscanf(text.c_str(), "%d %d %d %d %n", &Font.Size, &style, &Font.Color, &Font.Charset, &name);
            Font.Style = static_cast<TFontStyles>(style);
            Font.Name = text.substr(name);
          }) {
  // Assign on this list then keeps one of the words differing only in case: from BEGIN and begin,
  // BEGIN stays, being first in byte order.
  ReserveWordList.IgnoreDuplicates = true;
}

void TEditorProp::AssignFrom(const TEditor& editor) {
  Color = editor.Color();
  Caret->Assign(editor.Caret());
  Font = editor.Font();
  HitStyle = editor.HitStyle();
  Imagebar->Assign(editor.Imagebar());
  Leftbar->Assign(editor.Leftbar());
  Margin->Assign(editor.Margin());
  Marks->Assign(editor.Marks());
  Outline = editor.Outline();
  ReserveWordList.Assign(editor.GetReserveWordList());
  Ruler->Assign(editor.Ruler());
  ScrollBars = editor.ScrollBars();
  Speed->Assign(editor.Speed());
  View->Assign(editor.View());
  WordWrap = editor.GetWordWrap();
  WrapOption->Assign(editor.GetWrapOption());
  KanjiFontName = editor.KanjiFontName();
  KanjiXMargin = editor.KanjiXMargin();
  KanjiYMargin = editor.KanjiYMargin();
  KanjiSizeMargin = editor.KanjiSizeMargin();
}

void TEditorProp::AssignTo(TEditor& editor) const {
  editor.SetColor(Color);
  editor.Caret().Assign(*Caret);
  editor.SetFont(Font);
  editor.SetHitStyle(HitStyle);
  editor.Imagebar().Assign(*Imagebar);
  editor.Leftbar().Assign(*Leftbar);
  editor.Margin().Assign(*Margin);
  editor.Marks().Assign(*Marks);
  editor.SetOutline(Outline);
  editor.GetReserveWordList().Assign(ReserveWordList);
  editor.Ruler().Assign(*Ruler);
  editor.SetScrollBars(ScrollBars);
  editor.Speed().Assign(*Speed);
  editor.View().Assign(*View);
  // The wrap options change while the text isn't wrapped, so that it is wrapped once at most.
  if (!WordWrap) editor.SetWordWrap(false);
  // Wrapping anew takes the selection away.
  TEditorWrapOption& wrapping = editor.GetWrapOption();
  // Compares the option values pairwise in list order; equal lists skip the assignment, and with
  // it the loss of the selection.
  if (!std::ranges::equal(wrapping.Properties(), WrapOption->Properties(), {}, &PropertyBase::Value,
                          &PropertyBase::Value)) {
    wrapping.Assign(*WrapOption);
  }
  if (WordWrap) editor.SetWordWrap(true);
  editor.SetKanjiFontName(KanjiFontName);
  editor.SetKanjiXMargin(KanjiXMargin);
  editor.SetKanjiYMargin(KanjiYMargin);
  editor.SetKanjiSizeMargin(KanjiSizeMargin);
}

void TEditorProp::Assign(const TPersistent& source) {
  auto set = dynamic_cast<const TEditorProp*>(&source);
  if (!set) RaiseAssignError();
  if (set == this) return;
  // Held across the base's copy and put back afterwards, so that copying cannot change it.
  const bool matchCase = MatchCase;
  TFileExtComponent::Assign(source);
  MatchCase = matchCase;
}

}  // namespace vexlor
