/*
 * A button that shows a font's name and size and, on a click, asks for another in Qt's font
 * dialog, calls OnChange once the chosen one is held and shown, and changes nothing when the
 * dialog is cancelled.
 */
#pragma once

#include <QFontDialog>
#include <QToolButton>
#include <functional>

#include "platform/fonts.h"
#include "platform/text.h"

namespace vexlor {

// Shows a font and asks for another one.
class FontField : public QToolButton {
 public:
  FontField() {
    connect(this, &QToolButton::clicked, this, [this] {
      bool confirmed;
      const QFont chosen = QFontDialog::getFont(&confirmed, ToQFont(font_), window());
      if (!confirmed) return;
      font_.Name = FromUnicode(chosen.family());
      font_.Size = chosen.pointSize();
      font_.Style = static_cast<TFontStyles>(chosen.bold() * fsBold | chosen.italic() * fsItalic |
                                             chosen.underline() * fsUnderline | chosen.strikeOut() * fsStrikeOut);
      SetFont(font_, true);
      if (OnChange) OnChange();
    });
  }

  const TFont& Font() const { return font_; }
  // Doesn't call OnChange, so an owner can fill the field without hearing of its own change.
  void SetFont(const TFont& font, bool) {
    font_ = font;
    setText(u"%1 %2pt"_qs.arg(ToUnicode(font.Name)).arg(font.Size));
  }
  bool WithStyles = false;
  std::function<void()> OnChange;

 private:
  TFont font_;
};

}  // namespace vexlor
