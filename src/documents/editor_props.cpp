#include "documents/editor_props.h"

#include "documents/vx_fountain.h"
#include "editor/editor_fountain.h"
#include "editor/settings_set.h"
#include "foundation/text_helpers.h"

namespace vexlor {

namespace {

void SetCommonValues(TEditorProp& prop) {
  prop.Caret->PrevSpaceIndent = true;
  prop.Caret->TabIndent = true;
  prop.HitStyle = hsDraw;
  prop.Leftbar->BkColor = clBtnFace;
  prop.Leftbar->Color = clBtnText;
  prop.Leftbar->Visible = true;
  prop.Margin->Left = 4;
  prop.Marks->EofMark->Color = clFuchsia;
  prop.Marks->RetMark->Color = clFuchsia;
  prop.Marks->WrapMark->Visible = true;
  prop.Marks->Underline->Color = clSilver;
  prop.Ruler->BkColor = clBtnFace;
  prop.Ruler->Color = clBtnText;
  prop.Ruler->MarkColor = clHighlight;
  prop.Ruler->Visible = true;
  prop.ScrollBars = ssBoth;
  prop.WrapOption->FollowRetMark = true;
  prop.WrapOption->Leading = true;
  prop.WrapOption->WordBreak = true;
  prop.View->Colors->Hit->BkColor = clLime;
  prop.View->Colors->Hit->Color = clBlack;
  prop.View->Colors->Select->BkColor = clHighlight;
  prop.View->Colors->Select->Color = clHighlightText;
}

}  // namespace

TEditorProps::TEditorProps() : CoderProp(*new TEditorProp(this)), DefProp(*new TEditorProp(this)) {
  SetCommonValues(DefProp);
  DefProp.Font.Size = 9;

  SetCommonValues(CoderProp);
  CoderProp.FileExtList.Assign({".c", ".cpp", ".dpr", ".qzm", ".h", ".hpp", ".inc", ".pas"});
  CoderProp.Caret->Style = csBrief;
  CoderProp.Caret->TabSpaceCount = 4;
  CoderProp.Font.Name = "Terminal";
  CoderProp.Font.Size = 10;
  CoderProp.Leftbar->Column = 5;
  CoderProp.Leftbar->ShowNumberMode = nmLine;
  CoderProp.Marks->EofMark->Visible = true;
  CoderProp.Marks->Underline->Visible = true;
}

TFountain* TEditorProps::FountainByExt(std::string_view ext) const {
  for (QObject* component : children()) {
    auto fountain = dynamic_cast<TFountain*>(component);
    if (fountain && fountain->HasExt(ext)) return fountain;
  }
  return nullptr;
}

void TEditorProps::CollectFileExts() {
  std::vector<std::string> extensions;
  for (QObject* component : children()) {
    auto fountain = dynamic_cast<TFountain*>(component);
    if (fountain) extensions.insert(extensions.end(), fountain->FileExtList.begin(), fountain->FileExtList.end());
  }
  CoderProp.FileExtList.Assign(std::move(extensions));
}

std::vector<TVXFountain*> EnumerateFountains(const TEditorProps& props) {
  std::vector<TVXFountain*> fountains;
  for (QObject* component : props.children()) {
    if (auto fountain = dynamic_cast<TVXFountain*>(component)) fountains.push_back(fountain);
  }
  std::stable_sort(fountains.begin(), fountains.end(), [](const TVXFountain* a, const TVXFountain* b) {
    return CompareMBCSNoCase(a->Caption, b->Caption) < 0;
  });
  return fountains;
}

TVXFountain* FountainByCaption(const TEditorProps& props, std::string_view caption) {
  for (TVXFountain* fountain : EnumerateFountains(props))
    if (fountain->Caption == caption) return fountain;
  return nullptr;
}

bool GetArtisticStyleEnabled(const TFountain* fountain) {
  auto kind = dynamic_cast<const TVXFountain*>(fountain);
  return kind && kind->ArtisticStyleEnabled;
}

std::string GetArtisticStyleOptions(const TFountain* fountain) {
  return GetArtisticStyleEnabled(fountain) ? static_cast<const TVXFountain*>(fountain)->ArtisticStyleOptions : "";
}

}  // namespace vexlor
