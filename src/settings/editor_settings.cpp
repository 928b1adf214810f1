/*
 * Carries the settings into the documents' editors whenever they are applied. The constructor
 * registers three steps: colours, file kinds, and the remaining editor options. Each reads its own
 * section and writes to the properties that the workbench's documents share. The file kinds also
 * read the colour section, since their named colours are stored there.
 */
#include "settings/editor_settings.h"

#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor_options.h"
#include "editor/settings_set.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "settings/file_kind.h"
#include "workbench/colour_table.h"
#include "workbench/editor_places.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

void Take(TFountainColor& colour, const ElementColours& value) {
  colour.Color = value.Front;
  colour.BkColor = value.Back;
  colour.Style = value.Style;
  colour.Outline = value.Outline;
}

// Spreads one colour set over an editor's properties. Text, selection and hits take a style and an
// outline too, while marks, left bar and ruler take plain colours. The ruler's marker is drawn in
// the back colour of its element, not the front one.
void Colour(TEditorProp& prop, const ColourSet& colours) {
  const ElementColours text = colours.Stored("Color");
  prop.Font.Color = colours.Front();
  prop.Color = colours.Back();
  prop.Font.Style = text.Style;
  prop.Outline = text.Outline;
  prop.Marks->Underline->Color = colours.Front("Underline");
  prop.Marks->EofMark->Color = colours.Front("EOF");
  prop.Marks->RetMark->Color = colours.Front("NewLineCode");
  prop.Marks->WrapMark->Color = colours.Front("RightMargin");
  Take(*prop.View->Colors->Select, colours.Stored("Select"));
  Take(*prop.View->Colors->Hit, colours.Stored("Hit"));
  prop.Leftbar->Color = colours.Front("LeftBar");
  prop.Leftbar->BkColor = colours.Back("LeftBar");
  prop.Ruler->Color = colours.Front("Ruler");
  prop.Ruler->BkColor = colours.Back("Ruler");
  prop.Ruler->MarkColor = colours.Back("RulerMarker");
}

}  // namespace

EditorSettings::EditorSettings(Workbench& workbench) : workbench_(workbench) {
  // The callbacks hold this object, so it has to live for as long as settings can be applied.
  workbench.settings.OnApply([this] { ApplyColours(); });
  workbench.settings.OnApply([this] { ApplyFileKinds(); });
  workbench.settings.OnApply([this] { ApplyEditor(); });
}

void EditorSettings::ApplyColours() {
  workbench_.settings.ShowProgress(u"コーディング環境を初期化しています..."_s);
  const ColourSet colours(workbench_.settings.Section("Colors"));
  // Both sets of properties get the same colours, so a new one added to Colour reaches both.
  Colour(workbench_.documents.editorProps.CoderProp, colours);
  Colour(workbench_.documents.editorProps.DefProp, colours);
  workbench_.documents.environment.tabMarkColor = colours.Front("TabCode");
  workbench_.documents.environment.kanjiSpaceMarkColor = colours.Front("KanjiSpace");
}

void EditorSettings::ApplyFileKinds() {
  workbench_.settings.ShowProgress(u"構文解析 ファイル環境を初期化しています..."_s);
  TEditorProps& props = workbench_.documents.editorProps;
  const TORVConfigElement& section = workbench_.settings.Section("Fountain");
  const TORVConfigElement& colours = workbench_.settings.Section("Colors");
  const bool onDark = ColourSet(colours).IsDark();
  // The templates of former settings are gone.
  for (TVXFountain* kind : EnumerateFountains(props)) {
    const TORVConfigElement* own = section.GetChildByCaption(kind->Caption);
    kind->CodeTemplates = own ? own->GetChildByCaption("CodeTemplates") : nullptr;
  }
  for (TVXFountain* kind : EnumerateFountains(props)) {
    const TORVConfigElement* own = section.GetChildByCaption(kind->Caption);
    // The name and the darkness of the background together pick the element to read, so a kind's
    // colours depend on the general ones.
    for (const auto& [name, colour] : kind->NamedColors) Take(*colour, NamedColourElement(name, onDark).Read(colours));
    // own may be null here; the kind is passed along as well, and its lists are set in either
    // case.
    kind->SetLists(ReadFileKindLists(own, *kind));
  }
  // This has to follow the loop, when the lists of the last kind are in place.
  props.CollectFileExts();
}

void EditorSettings::ApplyEditor() {
  workbench_.settings.ShowProgress(u"エディター環境を初期化しています..."_s);
  const EditorOptions options(workbench_.settings.Environment());
  // Each place pairs a reader of the options with a setter for the documents, so a setting listed
  // there needs no code here.
  for (const EditorSettingPlace& place : EditorSettingPlaces(workbench_.documents)) place.set(place.read(options));
  // The caret's style is derived from a switch and set apart from the table, for both sets of
  // properties.
  for (TEditorProp* prop : {&workbench_.documents.editorProps.CoderProp, &workbench_.documents.editorProps.DefProp})
    prop->Caret->Style = options.BRIEFCursor ? csBrief : csDefault;
}

}  // namespace vexlor
