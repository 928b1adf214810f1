#pragma once

#include "foundation/settings_section.h"
#include "platform/colours.h"

namespace vexlor {

// How editors behave and what they show. A project's own options may have some of these, too.
struct EditorOptions : SettingsSection {
  explicit EditorOptions(TORVConfigFile& environment) : SettingsSection(environment, "Editor") {}
  explicit EditorOptions(TORVConfigElement& projectOptions) : SettingsSection(projectOptions, "Editor") {}

  Setting<bool> FreeCaret{this, "FreeCaret", true};
  Setting<bool> KeepCaret{this, "KeepCaret", false};
  Setting<bool> AutoIndent{this, "AutoIndent", true};
  Setting<bool> BRIEFCursor{this, "BRIEFCursor", true};
  Setting<int> TabSize{this, "TabSize", 4};  // each user has limits of its own
  Setting<bool> TabIndent{this, "TabIndent", true};
  Setting<bool> SoftTab{this, "SoftTab", false};
  Setting<int> IndentWidth{this, "IndentWidth", 2, Clamp<1, 1000>};
  Setting<bool> IndentUseTab{this, "IndentUseTab", false};
  Setting<bool> SaveTerminalSpaces{this, "SaveTerminalSpaces", false};
  Setting<int> UndoBufferDepth{this, "UndoBufferDepth", 256, Clamp<1, 32767>};
  Setting<bool> LineScrollEnabled{this, "LineScrollEnabled", true};
  Setting<int> LineScrollSize{this, "LineScrollSize", 3, Clamp<-1, 100>};

  Setting<bool> DisplayTab{this, "DisplayTab", false};
  Setting<bool> DisplayCRLF{this, "DisplayCRLF", false};
  Setting<bool> DisplayEOF{this, "DisplayEOF", true};
  Setting<bool> DisplayKanjiSpace{this, "DisplayKanjiSpace", false};
  Setting<bool> DisplayUnderline{this, "DisplayUnderline", true};
  Setting<bool> DisplayLineNumber{this, "DisplayLineNumber", true};
  Setting<bool> DisplayIndicator{this, "DisplayIndicator", true};
  Setting<bool> DisplayRightMargin{this, "DisplayRightMargin", false};
  Setting<int> RightMarginLocation{this, "RightMarginLocation", 80};

  Setting<std::string> MainSeparator{this, "MainSeparator", "="};
  Setting<int> MainSeparatorDigits{this, "MainSeparatorDigits", 75, Clamp<1, 800>};
  Setting<std::string> SubSeparator{this, "SubSeparator", "-"};
  Setting<int> SubSeparatorDigits{this, "SubSeparatorDigits", 75, Clamp<1, 800>};
};

// The colours that others fall back to, and how far they reach beyond the text.
struct ColourOptions : SettingsSection {
  explicit ColourOptions(TORVConfigFile& environment) : SettingsSection(environment, "Colors") {}

  Setting<TColor> Front{this, "Color.Front", clWindowText};
  Setting<TColor> Back{this, "Color.Back", clWindow};
  Setting<TColor> TreeLine{this, "Treeline.Front", clNone};
  Setting<bool> ForceWhiteSpace{this, "ForceWhiteSpace", false};  // the main window's lists and trees
  Setting<bool> ForceWhiteSpaceDialogToo{this, "ForceWhiteSpaceDialogToo", false};
  Setting<bool> ForceColorAnotherTabControls{this, "ForceColorAnotherTabControls", false};
};

// The font of the text areas, or the big one in its place.
struct EditorFontOptions : SettingsSection {
  EditorFontOptions(TORVConfigFile& environment, bool big)
      : SettingsSection(environment, big ? "Colors/Font/Big" : "Colors/Font/Normal"),
        Size(this, "Size", big ? 14 : 11, Clamp<1, 999>) {}

  Setting<std::string> KanjiName{this, "KanjiName"};  // empty: one font for all characters
  Setting<std::string> Name{this, "Name"};
  Setting<int> Charset{this, "Charset", 128};
  Setting<int> Size;
  Setting<int> XPitch{this, "XPitch", 0, Clamp<0, 48>};
  Setting<int> YPitch{this, "YPitch", 0, Clamp<0, 48>};
  Setting<int> KanjiXMargin{this, "KanjiXMargin", 0, Clamp<-24, 24>};
  Setting<int> KanjiYMargin{this, "KanjiYMargin", 0, Clamp<-24, 24>};
  Setting<int> KanjiSizeMargin{this, "KanjiSizeMargin", 0, Clamp<-24, 24>};
};

}  // namespace vexlor
