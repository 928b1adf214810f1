#pragma once

#include <string>
#include <vector>

#include "platform/colours.h"
#include "platform/fonts.h"

namespace vexlor {

class TORVConfigElement;

// The colours of one thing on the screen. clNone stands for those of the text and its page, as a gradation for the
// background.
struct ElementColours {
  TColor Front = clNone, Back = clNone, Gradation = clNone;
  TFontStyles Style = 0;
  bool Outline = false;

  bool operator==(const ElementColours&) const = default;
};

// Which of these it has.
enum ColourPart : unsigned { cpFront = 1, cpBack = 2, cpGradation = 4, cpStyle = 8 };

// A thing whose colours the user can choose: how it is called, its name in the settings ("Select" of "Select.Front"),
// and what holds where these say nothing.
struct ColourElement {
  std::u16string caption;
  std::string name;
  unsigned parts;
  ElementColours usual;

  // From "Colors", or from a scheme.
  ElementColours Read(const TORVConfigElement& colours) const;
  // Writes the parts that differ from the usual ones and removes the others.
  void Write(TORVConfigElement& colours, const ElementColours& value) const;
};

// What every program window has, in the order in which it is offered. The first is the text itself.
const std::vector<ColourElement>& FixedColourElements();
// A colour that kinds of files give a name, such as "コメント"; it has other usual colours on a dark page.
ColourElement NamedColourElement(const std::string& name, bool onDark);

// All colours as they are drawn, read once.
class ColourSet {
 public:
  explicit ColourSet(const TORVConfigElement& colours);

  TColor Front() const { return front_; }
  TColor Back() const { return back_; }
  bool IsDark() const;
  // A fixed element's, by its name, as the settings have it.
  ElementColours Stored(std::string_view name, ColourPart part = cpFront) const;
  // With the text's colours in place of clNone.
  TColor Front(std::string_view name) const;
  TColor Back(std::string_view name) const;
  TColor Gradation(std::string_view name) const;

 private:
  const TORVConfigElement& colours_;
  TColor front_, back_;
};

}  // namespace vexlor
