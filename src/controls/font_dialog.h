#pragma once

#include <QDialog>

#include "editor/editor_font.h"

class QComboBox;
class QLabel;
class QSpinBox;

namespace vexlor {

class TAutoCompleteComboBox;
class TEditor;

// Chooses the font of editors, which may be one for letters and another for Japanese characters, or a plain font. A
// sample follows what is chosen.
class TFontSettingDlg : public QDialog {
 public:
  explicit TFontSettingDlg(QWidget* owner);

  // True when the user confirmed; only then the font has changed. The sample has these colours.
  bool Execute(EditorFont& font, TColor front, TColor back);
  bool ExecuteFont(TFont& font);

 private:
  QSpinBox* AddPitch(const char* name, int lowest, int highest, const QString& hint);
  bool Run(const TFont& font);
  bool TwoFonts() const;
  FontKind KindOfFont() const;
  void ChangeComposition();
  EditorFont Chosen() const;
  void ShowSample();

  QLabel *compositionLabel_, *fontLabel_, *kanjiFontLabel_, *pitchLabel_, *kanjiMarginLabel_;
  QComboBox* composition_;
  TAutoCompleteComboBox *font_, *kanjiFont_;
  QComboBox* size_;
  QSpinBox *xPitch_, *yPitch_, *kanjiXMargin_, *kanjiYMargin_, *kanjiSizeMargin_;
  TEditor* sampleEditor_;
  QLabel* sampleText_;
  bool plain_ = false;
  int usualSize_ = 10;
};

}  // namespace vexlor
