/*
 * Ties editor options to the places in the host that hold the matching settings. Each entry has
 * four functions: the option's value, whether it is stored, and reading and writing the place,
 * with values passed as int. The last two refer to the host's own variables, so the list must not
 * outlive the host.
 */
#include "workbench/editor_places.h"

#include "documents/editor_props.h"
#include "documents/host.h"
#include "editor/editor_options.h"
#include "editor/settings_set.h"

namespace vexlor {

std::vector<EditorSettingPlace> EditorSettingPlaces(DocumentHost& host) {
  std::vector<EditorSettingPlace> places;
  // The pointer to the option is copied, but the place is captured by reference, so a write
  // through the last function changes the host itself.
  const auto add = [&places](auto setting, auto& place) {
    places.push_back({[=](const EditorOptions& options) { return static_cast<int>((options.*setting).Get()); },
                      [=](const EditorOptions& options) { return (options.*setting).Stored(); },
                      [&place] { return static_cast<int>(place); }, [&place](int value) { place = value; }});
  };
  using Options = EditorOptions;
  for (TEditorProp* prop : {&host.editorProps.CoderProp, &host.editorProps.DefProp}) {
    add(&Options::FreeCaret, prop->Caret->FreeCaret);
    add(&Options::KeepCaret, prop->Caret->KeepCaret);
    add(&Options::AutoIndent, prop->Caret->AutoIndent);
    add(&Options::DisplayCRLF, prop->Marks->RetMark->Visible);
    add(&Options::DisplayEOF, prop->Marks->EofMark->Visible);
    add(&Options::DisplayUnderline, prop->Marks->Underline->Visible);
    add(&Options::DisplayRightMargin, prop->Marks->WrapMark->Visible);
    add(&Options::RightMarginLocation, prop->WrapOption->WrapByte);
    add(&Options::DisplayLineNumber, prop->Leftbar->Visible);
    add(&Options::DisplayIndicator, prop->Ruler->Visible);
    add(&Options::TabSize, prop->Caret->TabSpaceCount);
    add(&Options::TabIndent, prop->Caret->TabIndent);
    add(&Options::SoftTab, prop->Caret->SoftTab);
  }
  // AutoIndent thus has three places: one in each of the two properties and, for CoderProp alone,
  // BackSpaceUnIndent.
  add(&Options::AutoIndent, host.editorProps.CoderProp.Caret->BackSpaceUnIndent);
  add(&Options::DisplayTab, host.environment.displayTab);
  add(&Options::DisplayKanjiSpace, host.environment.displayKanjiSpace);
  add(&Options::IndentWidth, host.environment.indentWidth);
  add(&Options::IndentUseTab, host.environment.indentUseTab);
  return places;
}

}  // namespace vexlor
