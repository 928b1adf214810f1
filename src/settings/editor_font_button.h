#pragma once

#include <QAbstractButton>
#include <functional>

#include "editor/editor_font.h"
#include "workbench/colour_table.h"

namespace vexlor {

class TEditor;

// Shows the font of the editors in the colours that the user is at, and asks for another one.
class EditorFontButton : public QAbstractButton {
 public:
  EditorFontButton();

  const EditorFont& Font() const { return font_; }
  void SetFont(const EditorFont& font);
  void SetColours(const ElementColours& colours);
  // The dialog's sample has these.
  TColor front = clWindowText, back = clWindow;
  std::function<void()> OnChange;  // the user has chosen another one

  QSize sizeHint() const override { return {260, 34}; }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  EditorFont font_;
  ElementColours colours_;
  TEditor* sample_;
};

}  // namespace vexlor
