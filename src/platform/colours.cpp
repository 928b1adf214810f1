/*
 * Converts between stored colours and QColor. ToQColor sorts out the special values first, then
 * looks system colours up in the application's palette by their index, and takes all others apart
 * into bytes. FromQColor gives back plain colours or clNone, so a system colour that goes both
 * ways becomes the fixed colour it had on the screen.
 */
#include "platform/colours.h"

#include <QGuiApplication>
#include <QPalette>

namespace vexlor {

namespace {

QColor SystemColourOnScreen(int index) {
  // Fetched anew at each call, so a changed palette takes effect with the next conversion.
  const QPalette palette = QGuiApplication::palette();
  switch (index) {
    case 0:   // scroll bar
    case 4:   // menu
    case 10:  // window borders
    case 11:
    case 15:  // button face
      return palette.color(QPalette::Button);
    case 1:  // desktop
      return palette.color(QPalette::Mid);
    case 2:  // active caption
    case 13:
      return palette.color(QPalette::Highlight);
    case 3:  // inactive caption
      return palette.color(QPalette::Inactive, QPalette::Dark);
    case 12:  // behind pages, which are as dark as that in a dark desktop
      return palette.color(QPalette::Inactive,
                           palette.color(QPalette::Base).lightness() < 128 ? QPalette::Window : QPalette::Dark);
    case 5:
      return palette.color(QPalette::Base);
    case 8:
      return palette.color(QPalette::Text);
    case 6:
    case 7:
      return palette.color(QPalette::WindowText);
    case 9:
    case 14:
      return palette.color(QPalette::HighlightedText);
    case 16:
      return palette.color(QPalette::Dark);
    case 17:
    case 19:
      return palette.color(QPalette::Disabled, QPalette::Text);
    case 18:
      return palette.color(QPalette::ButtonText);
    case 20:
      return palette.color(QPalette::Light);
    case 21:
      return palette.color(QPalette::Shadow);
    case 22:
      return palette.color(QPalette::Midlight);
    case 23:
      return palette.color(QPalette::ToolTipText);
    case 24:
      return palette.color(QPalette::ToolTipBase);
    default:
      return palette.color(QPalette::Window);
  }
}

}  // namespace

QColor ToQColor(TColor colour) {
  // clNone and clDefault are positive numbers, so they must be caught before the bytes are split:
  // clNone, 0x1FFFFFFF, would come out as opaque white.
  if (colour == clNone) return QColor(0, 0, 0, 0);
  if (colour == clDefault) return SystemColourOnScreen(5);
  // SystemColour sets the sign bit; the low byte is the index, so clBtnFace, 0x8000000F, gives 15.
  if (colour < 0) return SystemColourOnScreen(colour & 0xFF);
  // Red is the low byte: 0xF0CAA6 has red A6, green CA and blue F0.
  return QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
}

TColor FromQColor(const QColor& colour) {
  // Partial transparency is lost: any alpha but 0 gives the opaque colour.
  return colour.alpha() == 0 ? clNone : colour.red() | colour.green() << 8 | colour.blue() << 16;
}

}  // namespace vexlor
