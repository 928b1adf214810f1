/*
 * Holds the choices for printing as typed settings with their defaults and limits. Each section
 * reads from the same configuration element under its own name, and PrintOptions puts the sections
 * together. The code that lays out and draws pages uses the values directly, so the ranges given
 * here are what it can count on.
 */
#pragma once

#include "foundation/settings_section.h"
#include "platform/colours.h"
#include "platform/text.h"

namespace vexlor {

// The numbers are what the settings store, so their order must not change. The first and last
// values also serve as the limits of the setting below; a new one at the end has to be entered
// there.
enum TStringsPrinterPageOption { poBoth, poOdd, poEven };
// Stored as a number, too, with haNone and haRight as its limits. DrawHeader draws nothing for
// haNone.
enum TStringsPrinterHeaderAlign { haNone, haLeft, haCenter, haRight };

// How texts are printed, as the user has chosen. Lengths are millimetres, but points where the name says so.
struct PrintOptions {
  // Each setting names its section, its key, its default and, where needed, its limits. The keys
  // are what stored settings are found by, so a renamed key would lose the user's value.
  struct FontSection : SettingsSection {
    explicit FontSection(TORVConfigElement& all) : SettingsSection(all, "Font") {}
    Setting<std::string> Name{this, "Name", FromUnicode(u"ＭＳ ゴシック")};
    Setting<int> Charset{this, "Charset", 128};
    Setting<int> Size{this, "Size", 12, Clamp<1, 400>};
    Setting<int> Style{this, "Style", 0, Clamp<0, 15>};
    Setting<bool> Fixed{this, "Fixed", true};                         // each byte one cell
    Setting<int> FixedPoints{this, "FixedPoints", 1, Clamp<0, 100>};  // added to each cell
    Setting<int> OutlinePoints{this, "OutlinePoints", 1, Clamp<0, 100>};
  };
  // ColorPrint decides in TStringsPrinter::Look whether a token keeps its colours; its style is
  // kept either way.
  struct OptionSection : SettingsSection {
    explicit OptionSection(TORVConfigElement& all) : SettingsSection(all, "Option") {}
    Setting<bool> ColorPrint{this, "ColorPrint", false};
    Setting<bool> Background{this, "Background", false};             // the wallpaper, too
    Setting<TColor> IndicatorColor{this, "IndicatorColor", clGray};  // header, footer and line numbers
    Setting<bool> WordBreak{this, "WordBreak", true};
  };
  // From Start to End, which counts only when Limited.
  struct PageSection : SettingsSection {
    explicit PageSection(TORVConfigElement& all) : SettingsSection(all, "Page") {}
    Setting<int> Start{this, "Start", 1, Clamp<1, 999999>};
    Setting<bool> Limited{this, "Limited", false};
    // Kept apart from Limited, so that a user who switches the limit off and on again finds the
    // same number.
    Setting<int> End{this, "End", 32767, Clamp<1, 999999>};
    Setting<int> Option{this, "Option", poBoth, Clamp<poBoth, poEven>};
  };
  struct LineSection : SettingsSection {
    explicit LineSection(TORVConfigElement& all) : SettingsSection(all, "Line") {}
    // Counts from 1 like the numbers in the margin, whereas rows are counted from 0 when they are
    // drawn.
    Setting<int> Start{this, "Start", 1, Clamp<1, 999999999>};
    Setting<bool> Limited{this, "Limited", false};
    Setting<int> End{this, "End", 32767, Clamp<1, 999999999>};
    Setting<bool> Display{this, "Display", true};
  };
  // From the edges of the paper, and between the rows.
  struct MarginSection : SettingsSection {
    explicit MarginSection(TORVConfigElement& all) : SettingsSection(all, "Margin") {}
    Setting<int> Left{this, "Left", 15, Clamp<0, 100>};
    Setting<int> Right{this, "Right", 15, Clamp<0, 100>};
    Setting<int> Top{this, "Top", 10, Clamp<0, 100>};
    Setting<int> Bottom{this, "Bottom", 10, Clamp<0, 100>};
    Setting<int> Line{this, "Line", 0, Clamp<0, 100>};
  };
  struct ColumnSection : SettingsSection {
    explicit ColumnSection(TORVConfigElement& all) : SettingsSection(all, "Column") {}
    // At least 1, because DrawPage multiplies by it to find the first row of a page and loops over
    // it: with 0 no text would be drawn at all.
    Setting<int> Count{this, "Count", 1, Clamp<1, 3>};
    Setting<int> Margin{this, "Margin", 5, Clamp<0, 100>};
  };
  // The text may name the page, the file and the date: TStringsPrinter::ParseHeader.
  struct HeaderSection : SettingsSection {
    HeaderSection(TORVConfigElement& all, const char* name, int location, const char* indicator)
        : SettingsSection(all, name),
          Location(this, "Location", location, Clamp<haNone, haRight>),
          Indicator(this, "Indicator", indicator) {}
    Setting<int> Location;
    Setting<std::string> Indicator;
  };

  // `all` is handed on to each section. By default there is no header, and the footer stands in
  // the centre: "- %p -" becomes "- 3 -" on page 3.
  explicit PrintOptions(TORVConfigElement& all)
      : Font(all),
        Option(all),
        Page(all),
        Line(all),
        Margin(all),
        Column(all),
        Header(all, "Header", haNone, ""),
        Footer(all, "Footer", haCenter, "- %p -") {}

  FontSection Font;
  OptionSection Option;
  PageSection Page;
  LineSection Line;
  MarginSection Margin;
  ColumnSection Column;
  HeaderSection Header;
  HeaderSection Footer;
};

}  // namespace vexlor
