/*
 * A button that shows the editors' font by drawing its own caption with it. SetFont makes the
 * caption, SetColours the look, and paintEvent draws both through a hidden editor, so the sample
 * looks as it does in an editor. A click asks for another font and reports it through OnChange,
 * which SetFont alone doesn't call.
 */
#include "settings/editor_font_button.h"

#include <QPainter>

#include "controls/font_dialog.h"
#include "editor/cell_text.h"
#include "editor/editor.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

EditorFontButton::EditorFontButton() : sample_(new TEditor(this)) {
  sample_->hide();  // it only draws
  setFocusPolicy(Qt::StrongFocus);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  connect(this, &QAbstractButton::clicked, this, [this] {
    Guard([this] {
      // The dialog changes a copy, so a cancelled one leaves font_ as it was.
      EditorFont font = font_;
      if (!TFontSettingDlg(window()).Execute(font, front, back)) return;
      SetFont(font);
      if (OnChange) OnChange();
    });
  });
}

void EditorFontButton::SetFont(const EditorFont& font) {
  font_ = font;
  QString name = ToUnicode(font.font.Name);
  // The second name is shown only if it differs, as in "A + B 10pt".
  if (!font.kanjiName.empty() && font.kanjiName != font.font.Name) name += u" + "_s + ToUnicode(font.kanjiName);
  name += u" %1pt"_s.arg(font.font.Size);
  setText(name);
  setToolTip(name);
  update();
}

void EditorFontButton::SetColours(const ElementColours& colours) {
  colours_ = colours;
  update();
}

void EditorFontButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  QLinearGradient face(0, 0, 0, height());
  // An outlined text has its background around its letters only.
  face.setColorAt(0, ToQColor(colours_.Outline ? back : colours_.Back));
  face.setColorAt(1, ToQColor(colours_.Outline ? back : colours_.Gradation));
  painter.fillRect(rect(), face);
  painter.setPen(palette().color(hasFocus() || underMouse() ? QPalette::Highlight : QPalette::Mid));
  painter.drawRect(rect().adjusted(0, 0, -1, -1));

  const std::string text = FromUnicode(this->text());
  EditorFont fitting = font_;
  // Sets the sample to the trial font and counts one column for each byte of the text.
  const auto measure = [&] {
    fitting.ApplyTo(*sample_);
    return QSize(int(text.size()) * sample_->ColWidth(), sample_->CharHeight());
  };
  QSize size = measure();
  // At 260 by 34 the text may take 252 by 30: 20 bytes need 280 with columns of 14, but fit with
  // 12. Shrinking ends at size 8 even if the text is still too large, and font_ keeps its real
  // size.
  while (fitting.font.Size > 8 && (size.width() > width() - 8 || size.height() > height() - 4)) {
    --fitting.font.Size;
    size = measure();
  }
  // isDown counts as 0 or 1, so a pressed button moves its text by one pixel.
  const int pressed = isDown();
  const QPoint at((width() - size.width()) / 2 + pressed, (height() - size.height()) / 2 + pressed);
  sample_->DrawTextRect(
      painter, rect().adjusted(1, 1, -1, -1), at.x(), at.y(), text,
      {.Color = colours_.Front, .Outline = colours_.Outline ? colours_.Back : clNone, .Style = colours_.Style});
}

}  // namespace vexlor
