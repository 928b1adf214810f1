/*
 * Turns the user's mark words from settings text into codes with colours, and decides which list a
 * word found in a comment belongs to. NormalMarkers tidies the text itself, while SetMarkers
 * parses it into the rules. KindOf then combines the switches, the word list and the exclusions.
 */
#include "picking/mark_rules.h"

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

std::string WordOfMark(MarkCode code) {
  std::string word;
  for (int shift = 24; shift >= 0; shift -= 8) word += static_cast<char>(code >> shift);
  return word;
}

std::string NormalMarkers(std::string_view text) {
  std::vector<std::string> kept;
  for (const std::string& entry : SplitText(text, ';')) {
    const std::vector<std::string> parts = SplitText(entry, ':');
    if (parts.empty()) continue;
    std::string word = AnsiUpperCase(parts[0]);
    // Cutting at a character's start may leave three bytes; the next step fills them up to four.
    if (word.size() > 4) word.resize(CharacterStart(word, 4));
    word.resize(4, '_');
    if (word == "TODO" || word == "DONE" || word == "TERM" || std::ranges::count(kept, word)) continue;
    kept.push_back(parts.size() == 2 ? word + ":" + parts[1] : word);
  }
  std::string result;
  for (const std::string& entry : kept) result += (result.empty() ? "" : ";") + entry;
  return result.empty() ? "MARK" : result;
}

void MarkRules::SetMarkers(std::string_view text) {
  markers.clear();
  for (const std::string& entry : SplitText(text, ';')) {
    const std::vector<std::string> parts = SplitText(entry, ':');
    if (parts.empty() || parts[0].empty() || parts[0].size() > 4 ||
        !std::ranges::all_of(parts[0], [](unsigned char c) { return c < 0x80 && (std::isalnum(c) || c == '_'); }))
      continue;
    const MarkCode code = CodeOfMark(parts[0] + std::string(4 - parts[0].size(), '_'));
    TColor colour = clNone;
    if (parts.size() == 2) try {
        // An unreadable colour leaves clNone, but the word stays.
        colour = StringToColor(parts[1]);
      } catch (const Exception&) {
      }
    // A repeated word keeps its first position and takes the last colour.
    const auto known = std::ranges::find(markers, code, &std::pair<MarkCode, TColor>::first);
    if (known == markers.end())
      markers.emplace_back(code, colour);
    else
      known->second = colour;
  }
  // The former primary word may be missing from the new list.
  primary = ShownPrimary();
}

MarkCode MarkRules::ShownPrimary() const {
  // With MARK and NOTE listed and MARK excluded, a primary MARK gives way to NOTE.
  if (IsMarker(primary) && !excluded.contains(primary)) return primary;
  for (const auto& marker : markers)
    if (!excluded.contains(marker.first)) return marker.first;
  return markers.empty() ? CodeOfMark("MARK") : markers[0].first;
}

bool MarkRules::IsMarker(MarkCode code) const {
  return std::ranges::any_of(markers, [=](const auto& marker) { return marker.first == code; });
}

TColor MarkRules::ColourOf(MarkCode code) const {
  for (const auto& [marker, colour] : markers)
    if (marker == code) return colour;
  return clNone;
}

AnchorKind MarkRules::KindOf(MarkCode code) const {
  const bool isTodo = code == TodoCode || code == DoneCode, isMarker = IsMarker(code);
  const bool counts =
      (todo && isTodo) || (term && code == TermCode) || (marker && isMarker && !excluded.contains(code));
  if (!counts) return AnchorKind::None;
  return code == TermCode ? AnchorKind::Term : isMarker ? AnchorKind::Marker : AnchorKind::Todo;
}

}  // namespace vexlor
