#include "settings/editor_settings.h"

#include "documents/editor_props.h"
#include "documents/host.h"
#include "documents/vx_fountain.h"
#include "editor/editor_options.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"
#include "settings/file_kind.h"
#include "workbench/settings.h"

namespace vexlor {

namespace {

// A colour that isn't set is that of the text or of the page.
struct Colours {
  const TORVConfigElement& section;
  const TColor front, back;

  TColor Front(const char* name, TColor usual) const { return Read(name, usual, front); }
  TColor Back(const char* name, TColor usual) const { return Read(name, usual, back); }

 private:
  TColor Read(const char* name, TColor usual, TColor otherwise) const {
    const TColor colour = section.ReadInteger(name, usual);
    return colour == clNone ? otherwise : colour;
  }
};

void ReadFountainColor(TFountainColor& colour, const TFountainColor& usual, const TORVConfigElement& section,
                       const std::string& name) {
  colour.Color = section.ReadInteger(name + ".Front", usual.Color);
  colour.BkColor = section.ReadInteger(name + ".Back", usual.BkColor);
  colour.Style = static_cast<TFontStyles>(section.ReadInteger(name + ".Style", usual.Style) & 15);
  colour.Outline = section.ReadBool(name + ".Outline", false);
}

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
  prop.Ruler->MarkColor = colours.Back("RulerMarker.Back", clHighlight);
}

void SetWays(TEditorProp& prop, const EditorOptions& options) {
  TEditorCaret& caret = *prop.Caret;
  caret.FreeCaret = options.FreeCaret;
  caret.KeepCaret = options.KeepCaret;
  caret.AutoIndent = options.AutoIndent;
  caret.Style = options.BRIEFCursor ? csBrief : csDefault;
  caret.TabSpaceCount = options.TabSize;
  caret.TabIndent = options.TabIndent;
  caret.SoftTab = options.SoftTab;
  prop.Marks->RetMark->Visible = options.DisplayCRLF;
  prop.Marks->EofMark->Visible = options.DisplayEOF;
  prop.Marks->Underline->Visible = options.DisplayUnderline;
  prop.Marks->WrapMark->Visible = options.DisplayRightMargin;
  prop.WrapOption->WrapByte = options.RightMarginLocation;
  prop.Leftbar->Visible = options.DisplayLineNumber;
  prop.Ruler->Visible = options.DisplayIndicator;
}

}  // namespace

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
      {u"URL", 0xAD5C0B, 0xFFB87F},        {u"メール", 0x6E760F, 0xC4D17F},
      {u"キーワード", 0xC03818, 0xFFB480}, {u"追加のキーワード", 0x7A6A00, 0xC8CC70},
  };
  for (const Usual& each : usual)
    if (FromUnicode(each.name) == name) return onDark ? each.onDark : each.onLight;
  return clNone;
}

namespace {

void ReadNamedColours(const TVXFountain& kind, const TORVConfigElement& section, bool onDark) {
  for (const auto& [name, colour] : kind.NamedColors) {
    TFountainColor usual;
    usual.Color = UsualFront(name, onDark);
    ReadFountainColor(*colour, usual, section, name);
  }
}

}  // namespace

EditorSettings::EditorSettings(Workbench& workbench) : workbench_(workbench) {
  coder_.Assign(workbench.documents.editorProps.CoderProp);
  plain_.Assign(workbench.documents.editorProps.DefProp);
  workbench.settings.OnApply([this] { ApplyColours(); });
  workbench.settings.OnApply([this] { ApplyFileKinds(); });
  workbench.settings.OnApply([this] { ApplyEditor(); });
}

void EditorSettings::ApplyColours() {
  workbench_.settings.ShowProgress(u"コーディング環境を初期化しています..."_qs);
  const ColourOptions base(workbench_.settings.Environment());
  const Colours colours{workbench_.settings.Section("Colors"), base.Front, base.Back};
  TEditorProps& props = workbench_.documents.editorProps;
  Colour(props.CoderProp, coder_, colours);
  Colour(props.DefProp, plain_, colours);
  DocumentEnvironment& environment = workbench_.documents.environment;
  const DocumentEnvironment usual;
  environment.tabMarkColor = colours.Front("TabCode.Front", usual.tabMarkColor);
  environment.kanjiSpaceMarkColor = colours.Front("KanjiSpace.Front", usual.kanjiSpaceMarkColor);
}

void EditorSettings::ApplyFileKinds() {
  workbench_.settings.ShowProgress(u"構文解析 ファイル環境を初期化しています..."_qs);
  TEditorProps& props = workbench_.documents.editorProps;
  const TORVConfigElement& section = workbench_.settings.Section("Fountain");
  const TORVConfigElement& colours = workbench_.settings.Section("Colors");
  const bool onDark = ToQColor(ColourOptions(workbench_.settings.Environment()).Back).lightness() < 128;
  // The templates of former settings are gone.
  for (TVXFountain* kind : EnumerateFountains(props)) {
    const TORVConfigElement* own = section.GetChildByCaption(kind->Caption);
    kind->CodeTemplates = own ? own->GetChildByCaption("CodeTemplates") : nullptr;
  }
  for (TVXFountain* kind : EnumerateFountains(props)) {
    const TORVConfigElement* own = section.GetChildByCaption(kind->Caption);
    ReadNamedColours(*kind, colours, onDark);
    kind->SetLists(ReadFileKindLists(own, *kind));
  }
  props.CollectFileExts();
}

void EditorSettings::ApplyEditor() {
  workbench_.settings.ShowProgress(u"エディター環境を初期化しています..."_qs);
  const EditorOptions options(workbench_.settings.Environment());
  TEditorProps& props = workbench_.documents.editorProps;
  SetWays(props.CoderProp, options);
  props.CoderProp.Caret->BackSpaceUnIndent = props.CoderProp.Caret->AutoIndent;
  SetWays(props.DefProp, options);
  DocumentEnvironment& environment = workbench_.documents.environment;
  environment.displayTab = options.DisplayTab;
  environment.displayKanjiSpace = options.DisplayKanjiSpace;
  environment.indentWidth = options.IndentWidth;
  environment.indentUseTab = options.IndentUseTab;
}

}  // namespace vexlor
