/*
 * Turns stored colour settings into the colours to draw, and back again. A ColourElement knows the
 * settings name, the parts and the usual values of one thing; Read fills gaps with the usual
 * values and Write stores only what departs from them. ColourSet finds a fixed element by name and
 * part, and puts the text's own colours, taken from the first element at construction, in place of
 * clNone.
 */
#include "workbench/colour_table.h"

#include <algorithm>

#include "foundation/settings_store.h"
#include "platform/text.h"

namespace vexlor {

ElementColours ColourElement::Read(const TORVConfigElement& colours) const {
  const auto number = [&](ColourPart part, const char* suffix, TColor standard) {
    return parts & part ? colours.ReadInteger(name + suffix, standard) : standard;
  };
  ElementColours read{.Front = number(cpFront, ".Front", usual.Front),
                      .Back = number(cpBack, ".Back", usual.Back),
                      .Gradation = number(cpGradation, ".Gradation", usual.Gradation),
                      .Style = static_cast<TFontStyles>(number(cpStyle, ".Style", usual.Style) & 15),
                      .Outline = parts & cpStyle && colours.ReadBool(name + ".Outline", false)};
  if (read.Gradation == read.Back) read.Gradation = clNone;  // a plain face stays plain when it gets another colour
  return read;
}

void ColourElement::Write(TORVConfigElement& colours, const ElementColours& value) const {
  const auto write = [&](ColourPart part, const char* suffix, int number, int standard) {
    // Two elements are named "ActiveTab". Without this check, writing the one for the front would
    // also touch the .Back and .Gradation that belong to the other.
    if (!(parts & part)) return;
    // A usual value is removed rather than stored, so Read follows the usual colours if these
    // change later.
    if (number == standard) {
      colours.RemoveValue(name + suffix);
    } else {
      colours.WriteInteger(name + suffix, number);
    }
  };
  write(cpFront, ".Front", value.Front, usual.Front);
  write(cpBack, ".Back", value.Back, usual.Back);
  write(cpGradation, ".Gradation", value.Gradation, usual.Gradation);
  write(cpStyle, ".Style", value.Style, usual.Style);
  if (!(parts & cpStyle)) return;
  // Outline has no usual value to compare with: Read takes a missing entry as false, so false is
  // stored by removing it.
  if (value.Outline) {
    colours.WriteBool(name + ".Outline", true);
  } else {
    colours.RemoveValue(name + ".Outline");
  }
}

// The list is built at the first call and shared by later ones. The text has to stay first, since
// ColourSet reads index 0.
const std::vector<ColourElement>& FixedColourElements() {
  constexpr unsigned text = cpFront | cpBack | cpStyle, face = cpBack | cpGradation;
  static const std::vector<ColourElement> elements = {
      {u"ホワイトスペース", "Color", text, {.Front = clWindowText, .Back = clWindow}},
      {u"選択範囲", "Select", text, {.Front = clHighlightText, .Back = clHighlight}},
      {u"検索一致領域", "Hit", text, {.Front = clBlack, .Back = clLime}},
      {u"ツリーライン", "Treeline", cpFront, {}},
      {u"アンダーライン", "Underline", cpFront, {.Front = clSilver}},
      {u"右マージン", "RightMargin", cpFront, {.Front = clGray}},
      {u"タブ文字", "TabCode", cpFront, {.Front = clFuchsia}},
      {u"改行コード", "NewLineCode", cpFront, {.Front = clFuchsia}},
      {u"全角スペース", "KanjiSpace", cpFront, {.Front = clFuchsia}},
      {u"[EOF]", "EOF", cpFront, {.Front = clFuchsia}},
      {u"タブ", "Tab", cpFront | face, {.Front = clBtnText, .Back = clBtnFace}},
      {u"タブ(発光色)", "ActiveTab", cpFront, {.Front = clGreen}},
      {u"タブ(変更あり)", "ModifiedTab", cpFront, {.Front = clMaroon}},
      {u"タブ(雑記モード)", "ScratchTab", cpFront, {.Front = clGray}},
      {u"アクティブタブ", "ActiveTab", face, {.Back = clAqua}},
      {u"オールドタブ", "OldActiveTab", face, {.Back = clYellow}},
      {u"行番号", "LeftBar", cpFront | cpBack, {.Front = clBtnText, .Back = clBtnFace}},
      {u"ルーラー", "Ruler", cpFront | cpBack, {.Front = clBtnText, .Back = clBtnFace}},
      {u"ルーラー現在位置", "RulerMarker", cpBack, {.Back = clHighlight}},
  };
  return elements;
}

ColourElement NamedColourElement(const std::string& name, bool onDark) {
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
  ColourElement element{ToUnicode(name).toStdU16String(), name, cpFront | cpBack | cpStyle, {}};
  // "コメント" gets 0x84BD84 on a dark page and 0x2F7A2F on a light one; a name that is not in the
  // table keeps clNone.
  for (const Usual& each : usual)
    if (element.caption == each.name) element.usual.Front = onDark ? each.onDark : each.onLight;
  return element;
}

// The set keeps a reference to the settings, which must outlive it, because named colours are read
// from them at each call.
ColourSet::ColourSet(const TORVConfigElement& colours) : colours_(colours) {
  const ElementColours text = FixedColourElements()[0].Read(colours);
  // The text itself may be stored as clNone. Replacing that here gives the fallbacks in Front and
  // Back something to end on.
  front_ = text.Front == clNone ? clWindowText : text.Front;
  back_ = text.Back == clNone ? clWindow : text.Back;
}

bool ColourSet::IsDark() const {
  return ToQColor(back_).lightness() < 128;
}

// The part decides between elements that share a name: "ActiveTab" with cpFront finds the green
// entry, with cpBack the aqua one. Where no element fits, all colours are clNone.
ElementColours ColourSet::Stored(std::string_view name, ColourPart part) const {
  for (const ColourElement& element : FixedColourElements())
    if (element.name == name && element.parts & part) return element.Read(colours_);
  return {};
}

TColor ColourSet::Front(std::string_view name) const {
  const TColor colour = Stored(name, cpFront).Front;
  return colour == clNone ? front_ : colour;
}

TColor ColourSet::Back(std::string_view name) const {
  const TColor colour = Stored(name, cpBack).Back;
  return colour == clNone ? back_ : colour;
}

// With nothing stored, "Tab" has no gradation, so Back("Tab") is asked and gives clBtnFace; if
// that were clNone too, back_ would follow.
TColor ColourSet::Gradation(std::string_view name) const {
  const TColor colour = Stored(name, cpGradation).Gradation;
  return colour == clNone ? Back(name) : colour;
}

}  // namespace vexlor
