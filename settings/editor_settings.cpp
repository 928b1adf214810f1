/*
 * Puts the user's settings into the editor properties, the document environment and the kinds of
 * files that the workbench shares. The constructor first copies both editor property sets while
 * they are still unchanged, then registers three handlers with the settings. Each handler reads
 * its sections afresh and overwrites the shared objects, so applying again replaces what the last
 * round wrote. Colours fall back to the copies or to fixed defaults, ways of working to the
 * defaults written in the calls.
 */
#include "settings/editor_settings.h"

#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// A colour that isn't set is that of the text or of the page.
struct Colours {
  const TORVConfigElement& section;
  // Members are initialised in the order of their declaration, so the section has to stay above
  // these two, which read from it.
  const TColor front = section.ReadInteger("Color.Front", clWindowText);
  const TColor back = section.ReadInteger("Color.Back", clWindow);

  TColor Front(const char* name, TColor usual) const { return Read(name, usual, front); }
  TColor Back(const char* name, TColor usual) const { return Read(name, usual, back); }

 private:
  // Two fallbacks follow each other: a missing entry gives the usual colour, and clNone, whether
  // stored or usual, gives the other one. With "LeftBar.Back" stored as clNone the left bar takes
  // the page colour, while without an entry it takes clBtnFace.
  TColor Read(const char* name, TColor usual, TColor otherwise) const {
    const TColor colour = section.ReadInteger(name, usual);
    return colour == clNone ? otherwise : colour;
  }
};

// Here clNone is kept as it is, unlike in Colours, so a part can go without a colour of its own.
void ReadFountainColor(TFountainColor& colour, const TFountainColor& usual, const TORVConfigElement& section,
                       const std::string& name) {
  colour.Color = section.ReadInteger(name + ".Front", usual.Color);
  colour.BkColor = section.ReadInteger(name + ".Back", usual.BkColor);
  // The mask keeps the four lowest bits, so that a stored 19 becomes 3 and nothing outside the
  // style bits reaches the cast.
  colour.Style = static_cast<TFontStyles>(section.ReadInteger(name + ".Style", usual.Style) & 15);
  colour.Outline = section.ReadBool(name + ".Outline", false);
}

// The usual values must come from an untouched copy. Were they read from the property being
// written, a setting that was removed would keep its last colour.
void Colour(TEditorProp& prop, const TEditorProp& usual, const Colours& colours) {
  prop.Font.Color = colours.front;
  prop.Color = colours.back;
  prop.Font.Style = static_cast<TFontStyles>(colours.section.ReadInteger("Color.Style", usual.Font.Style) & 15);
  prop.Outline = colours.section.ReadBool("Color.Outline", false);
  prop.Marks->Underline->Color = colours.Front("Underline.Front", usual.Marks->Underline->Color);
  prop.Marks->EofMark->Color = colours.Front("EOF.Front", usual.Marks->EofMark->Color);
  prop.Marks->RetMark->Color = colours.Front("NewLineCode.Front", usual.Marks->RetMark->Color);
  prop.Marks->WrapMark->Color = colours.Front("RightMargin.Front", usual.Marks->WrapMark->Color);
  ReadFountainColor(*prop.View->Colors->Select, *usual.View->Colors->Select, colours.section, "Select");
  ReadFountainColor(*prop.View->Colors->Hit, *usual.View->Colors->Hit, colours.section, "Hit");
  prop.Leftbar->Color = colours.Front("LeftBar.Front", clBtnText);
  prop.Leftbar->BkColor = colours.Back("LeftBar.Back", clBtnFace);
  prop.Ruler->Color = colours.Front("Ruler.Front", clBtnText);
  prop.Ruler->BkColor = colours.Back("Ruler.Back", clBtnFace);
  // The mark is read as a back colour, so clNone turns it into the page colour and not the text
  // colour.
  prop.Ruler->MarkColor = colours.Back("RulerMarker.Back", clHighlight);
}

// Both property sets are filled from the same section, so the code editor and the plain one differ
// here in nothing but what the caller adds afterwards.
void SetWays(TEditorProp& prop, const TORVConfigElement& section) {
  TEditorCaret& caret = *prop.Caret;
  caret.FreeCaret = section.ReadBool("FreeCaret", true);
  caret.KeepCaret = section.ReadBool("KeepCaret", false);
  caret.AutoIndent = section.ReadBool("AutoIndent", true);
  caret.Style = section.ReadBool("BRIEFCursor", true) ? csBrief : csDefault;
  caret.TabSpaceCount = section.ReadInteger("TabSize", 4);
  caret.TabIndent = section.ReadBool("TabIndent", true);
  caret.SoftTab = section.ReadBool("SoftTab", false);
  prop.Marks->RetMark->Visible = section.ReadBool("DisplayCRLF", false);
  prop.Marks->EofMark->Visible = section.ReadBool("DisplayEOF", true);
  prop.Marks->Underline->Visible = section.ReadBool("DisplayUnderline", true);
  prop.Marks->WrapMark->Visible = section.ReadBool("DisplayRightMargin", false);
  prop.WrapOption->WrapByte = section.ReadInteger("RightMarginLocation", 80);
  prop.Leftbar->Visible = section.ReadBool("DisplayLineNumber", true);
  prop.Ruler->Visible = section.ReadBool("DisplayIndicator", true);
}

}  // namespace

// The page decides which of the two colours is given: "数値" yields 0x005C96 on a light page and
// 0x66C0E6 on a dark one. A name that isn't in the table yields clNone.
TColor UsualFront(std::string_view name, bool onDark) {
  struct Usual {
    const char16_t* name;
    TColor onLight;
    TColor onDark;
  };
  static constexpr Usual usual[] = {
      {u"コメント", 0x2F7A2F, 0x84BD84},   {u"文字列", 0x2030B0, 0x8CA6F0},
      {u"数値", 0x005C96, 0x66C0E6},       {u"予約語", 0xC03818, 0xFFB480},
      {u"追加予約語", 0x7A6A00, 0xC8CC70}, {u"プリプロセッサ", 0x9A2E86, 0xE6A0DA},
  };
  // The names are kept as UTF-16 and converted for the comparison, since the fountain's names come
  // as narrow strings.
  for (const Usual& each : usual)
    if (FromUnicode(each.name) == name) return onDark ? each.onDark : each.onLight;
  return clNone;
}

namespace {

// The kind is const, but its named colours are reached through pointers, so this does change them.
void ReadNamedColours(const TVXFountain& kind, const TORVConfigElement& section) {
  // Lightness runs from 0 to 255, and a grey of 127 still counts as dark while 128 counts as
  // light. It is taken from the stored page colour, so the usual colours follow the user's page.
  const bool onDark = ToQColor(section.ReadInteger("Color.Back", clWindow)).lightness() < 128;
  for (const auto& [name, colour] : kind.NamedColors) {
    // Made anew for each name: back colour and style start from the type's own defaults, and
    // nothing carries over from the name before.
    TFountainColor usual;
    usual.Color = UsualFront(name, onDark);
    ReadFountainColor(*colour, usual, section, name);
  }
}

}  // namespace

EditorSettings::EditorSettings(Workbench& workbench) : workbench_(workbench) {
  // The copies are taken before a handler is registered, because the handlers overwrite the very
  // properties copied here.
  coder_.Assign(workbench.documents.editorProps.CoderProp);
  plain_.Assign(workbench.documents.editorProps.DefProp);
  // The handlers hold this object's address, so it has to exist for as long as the settings may
  // call them.
  workbench.settings.OnApply([this] { ApplyColours(); });
  workbench.settings.OnApply([this] { ApplyFileKinds(); });
  workbench.settings.OnApply([this] { ApplyEditor(); });
}

void EditorSettings::ApplyColours() {
  const Colours colours{workbench_.settings.Section("Colors")};
  TEditorProps& props = workbench_.documents.editorProps;
  Colour(props.CoderProp, coder_, colours);
  Colour(props.DefProp, plain_, colours);
  DocumentEnvironment& environment = workbench_.documents.environment;
  // A fresh environment supplies the built-in mark colours, as the shared one may already hold
  // those of an earlier round.
  const DocumentEnvironment usual;
  environment.tabMarkColor = colours.Front("TabCode.Front", usual.tabMarkColor);
  environment.kanjiSpaceMarkColor = colours.Front("KanjiSpace.Front", usual.kanjiSpaceMarkColor);
}

void EditorSettings::ApplyFileKinds() {
  TEditorProps& props = workbench_.documents.editorProps;
  const TORVConfigElement& section = workbench_.settings.Section("Fountain");
  const TORVConfigElement& colours = workbench_.settings.Section("Colors");
  for (TVXFountain* kind : EnumerateFountains(props)) {
    const TORVConfigElement* own = section.GetChildByCaption(kind->Caption);
    // This stands before the test of "Handled", so the colours reach kinds for which the user has
    // set nothing else.
    ReadNamedColours(*kind, colours);
    // Written even when there is no element, so that no pointer from an earlier round stays
    // behind.
    kind->CodeTemplates = own ? own->GetChildByCaption("CodeTemplates") : nullptr;
    if (!own || !own->ReadBool("Handled", false)) continue;
    // One call sets both lists, so both must be stored. With one of them missing the kind keeps
    // the extensions it has.
    if (own->GetValueByName("SourceExts") && own->GetValueByName("HeaderExts"))
      kind->SetFileExts(own->ReadString("SourceExts"), own->ReadString("HeaderExts"));
    if (own->GetValueByName("Keywords")) kind->SetDefaultKeywords(own->ReadString("Keywords"));
  }
  // Comes after the loop, when the extensions of all the kinds are settled.
  props.CollectFileExts();
}

void EditorSettings::ApplyEditor() {
  const TORVConfigElement& section = workbench_.settings.Section("Editor");
  TEditorProps& props = workbench_.documents.editorProps;
  SetWays(props.CoderProp, section);
  // Has no setting of its own and follows AutoIndent, so it must come after SetWays has read that.
  // The plain editor's value is left alone.
  props.CoderProp.Caret->BackSpaceUnIndent = props.CoderProp.Caret->AutoIndent;
  SetWays(props.DefProp, section);
  DocumentEnvironment& environment = workbench_.documents.environment;
  environment.displayTab = section.ReadBool("DisplayTab", false);
  environment.displayKanjiSpace = section.ReadBool("DisplayKanjiSpace", false);
  // A missing width gives 2, a stored 0 becomes 1 and 5000 becomes 1000, so an indent is at least
  // one column wide.
  environment.indentWidth = std::clamp(section.ReadInteger("IndentWidth", 2), 1, 1000);
  environment.indentUseTab = section.ReadBool("IndentUseTab", false);
}

}  // namespace vexlor
