#pragma once

#include <QToolButton>
#include <functional>

#include "platform/fonts.h"

namespace vexlor {

// Shows a font by its name. A click asks for another one with a dialog, the arrow beside it offers the usual ones.
class TFontButton : public QToolButton {
  Q_OBJECT

 public:
  explicit TFontButton(QWidget* parent = nullptr);

  const TFont& Font() const { return font_; }
  // One that the user hasn't chosen is pale.
  void SetFont(const TFont& font, bool chosen);
  bool WithStyles = false;         // bold, italic and so on can be chosen, too
  QString Sample;                  // shown in place of the font's name
  std::function<void()> OnChange;  // the user has chosen another one

 protected:
  void paintEvent(QPaintEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override { showMenu(); }
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void FillMenu(QMenu& menu);
  void Ask();
  void Take(const TFont& font);

  TFont font_;
  bool chosen_ = false;
};

}  // namespace vexlor
