#include "documents/code_field.h"

#include "documents/editor_props.h"
#include "editor/editor.h"
#include "editor/editor_font.h"
#include "editor/margins.h"
#include "editor/settings_set.h"

namespace vexlor {

TEditor* MakeCodeField(const TEditorProps& props, TORVConfigFile& environment, std::string_view extension) {
  auto* editor = new TEditor;
  props.DefProp.AssignTo(*editor);
  editor->Ruler().Visible = false;
  editor->Leftbar().Visible = false;
  editor->Imagebar().Visible = false;
  editor->Margin().Left = 2;
  editor->Margin().Top = 2;
  TFountain* fountain = props.FountainByExt(extension);
  editor->SetFountain(fountain ? fountain : props.FountainByExt(".TXT"));
  ApplyEditorFont(*editor, environment, false);
  return editor;
}

}  // namespace vexlor
