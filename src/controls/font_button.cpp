/*
 * A button that shows a font and lets the user change it: a click opens a dialog, the arrow a menu
 * of families and sizes. Both work on a copy of font_ and hand it to Take, which stores it through
 * SetFont and then calls OnChange. SetFont by itself changes only what the button holds and shows,
 * without that call. Painting leaves the frame to the style and draws the text in the font itself.
 */
#include "controls/font_button.h"

#include <QFontDialog>

#include "controls/font_dialog.h"
#include "foundation/dialog_look.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

TFontButton::TFontButton(QWidget* parent) : QToolButton(parent) {
  setPopupMode(MenuButtonPopup);
  setFocusPolicy(Qt::StrongFocus);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  setMinimumSize(220, 26);
  auto* menu = new QMenu(this);
  setMenu(menu);
  // The menu is filled each time it opens, so its check marks follow the current font.
  connect(menu, &QMenu::aboutToShow, this, [this, menu] { FillMenu(*menu); });
  connect(this, &QToolButton::clicked, this, [this] { Guard([this] { Ask(); }); });
}

void TFontButton::SetFont(const TFont& font, bool chosen) {
  font_ = font;
  chosen_ = chosen;
  const QString name = u"%1 %2pt"_s.arg(ToUnicode(font.Name)).arg(font.Size);
  setText(Sample.isEmpty() ? name : Sample);
  QString hint = name;
  for (const auto& [style, word] : {std::pair(fsBold, u" 太字"), std::pair(fsItalic, u" 斜体"),
                                    std::pair(fsUnderline, u" 下線"), std::pair(fsStrikeOut, u" 打消")})
    if (font.Style & style) hint += QString::fromUtf16(word);
  setToolTip(hint);
}

void TFontButton::Take(const TFont& font) {
  // Picking the font already shown still counts while chosen_ is false, as it turns a mere display
  // into a choice.
  if (font == font_ && chosen_) return;
  SetFont(font, true);
  // Comes after SetFont, so the callback finds the new font in place.
  if (OnChange) Guard(OnChange);
}

void TFontButton::Ask() {
  // A copy, so that cancelling either dialog leaves font_ as it was.
  TFont font = font_;
  if (!WithStyles) {
    if (TFontSettingDlg(window()).ExecuteFont(font)) Take(font);
    return;
  }
  QFontDialog dialog(WithListedNames(ToQFont(font)), window());
  SetDialogFont(dialog);
  if (dialog.exec() != QDialog::Accepted) return;
  const QFont chosen = dialog.selectedFont();
  font.Name = FromUnicode(chosen.family());
  font.Size = chosen.pointSize();
  // Each bool multiplies its flag, giving the flag or 0: bold with underline yields fsBold |
  // fsUnderline. Fields of font that aren't assigned here keep their values.
  font.Style = static_cast<TFontStyles>(chosen.bold() * fsBold | chosen.italic() * fsItalic |
                                        chosen.underline() * fsUnderline | chosen.strikeOut() * fsStrikeOut);
  Take(font);
}

void TFontButton::FillMenu(QMenu& menu) {
  menu.clear();
  // Each entry changes one aspect of the font as it is when the entry is picked: a size keeps the
  // family and style. The change is held by value, because it runs after FillMenu has returned.
  const auto add = [this](QMenu& to, const QString& text, bool checked, auto change) {
    QAction* action = to.addAction(text, this, [this, change] {
      TFont font = font_;
      change(font);
      Take(font);
    });
    action->setCheckable(true);
    action->setChecked(checked);
  };
  const QString current = ToUnicode(font_.Name);
  const auto addFont = [&](QMenu& to, const QString& family) {
    add(to, family, family == current, [family](TFont& font) {
      font.Name = FromUnicode(family);
      font.Charset = 128;
    });
  };
  const QStringList usual = UsualFonts(FontKind::Any);
  for (const QString& family : usual) addFont(menu, family);
  auto* others = new QMenu(u"その他のフォント"_s, &menu);
  for (const QString& family : InstalledFonts(FontKind::Any))
    if (!usual.contains(family)) addFont(*others, family);
  // Hidden when the usual fonts already cover all that are installed.
  others->menuAction()->setVisible(!others->isEmpty());
  menu.addMenu(others);
  menu.addSeparator();
  auto* sizes = menu.addMenu(u"フォントサイズ"_s);
  // A size that isn't listed, such as 13, leaves every entry unchecked.
  for (const int size : {8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48})
    add(*sizes, u"%1 pt"_s.arg(size), size == font_.Size, [size](TFont& font) { font.Size = size; });
}

void TFontButton::keyPressEvent(QKeyEvent* event) {
  // The modifiers must be Alt alone; with Shift or Ctrl added the key goes to the base class.
  if (event->key() == Qt::Key_Down && event->modifiers() == Qt::AltModifier)
    showMenu();
  else
    QToolButton::keyPressEvent(event);
}

void TFontButton::paintEvent(QPaintEvent*) {
  QStylePainter painter(this);
  QStyleOptionToolButton option;
  initStyleOption(&option);
  // Without its text the style draws only the frame and the arrow; the text follows below in the
  // chosen font.
  option.text.clear();
  painter.drawComplexControl(QStyle::CC_ToolButton, option);
  const QRect area = style()->subControlRect(QStyle::CC_ToolButton, &option, QStyle::SC_ToolButton, this);
  // A large font is drawn smaller.
  QFont font = ToQFont(font_);
  // Refers to font, so each call measures the size just set. An area of 200 by 26 leaves 192 by 22
  // for the text. The loop goes down a point at a time, 24, 23, 22, and ends at 8 even if the text
  // is still too wide.
  const auto fits = [&] {
    const QSize size = QFontMetrics(font).size(Qt::TextSingleLine, text());
    return size.width() <= area.width() - 8 && size.height() <= area.height() - 4;
  };
  while (font.pointSize() > 8 && !fits()) font.setPointSize(font.pointSize() - 1);
  painter.setFont(font);
  QColor colour = palette().color(QPalette::ButtonText);
  // A font that wasn't chosen is shown paler, at 60 percent opacity.
  if (!chosen_) colour.setAlphaF(0.6);
  painter.setPen(colour);
  painter.drawText(area, Qt::AlignCenter | Qt::TextSingleLine, text());
}

}  // namespace vexlor
