#pragma once

#include <functional>
#include <optional>
#include <string>

#include "search/document_finder.h"

namespace vexlor {

class TAppTabControl;
class TEditor;
class TMDIChild;

// What is selected.
SearchRange SelectedRange(const TEditor& editor);
// The length of what is selected, or of the hit at the caret.
int SelectedLength(const TEditor& editor);
// A place counted in bytes of the text, a line break being two.
int OffsetOf(const TEditor& editor, LinePosition place);
LinePosition PlaceAt(const TEditor& editor, int offset);

// What the user searches for, shared by all commands, and the search from the caret of the active document on. Texts
// are in their escaped form.
class DocumentSearch {
 public:
  explicit DocumentSearch(TAppTabControl& tabs);

  std::string searchText;
  std::string replaceText;
  SearchOptions options = 0;
  // Why the last search has ended early; empty for one that went on to its end.
  std::string problem;

  void SetSearchText(const std::string& text);
  // After a command elsewhere has changed these.
  std::function<void()> OnChanged;

  // Shows the next hit in the active document; false when there is none, and nothing has changed then.
  bool FindNext() { return FindNext(options); }
  bool FindNext(SearchOptions with);
  // For plug-ins and scripts: take highlights away, then the same.
  bool SearchFirst(const std::string& text);
  bool SearchNext();

  // The part of the text that is searched from the caret on.
  SearchRange RangeFromCaret(const TEditor& editor, SearchOptions with) const;
  // Searches a range and shows the hit.
  bool FindAndShow(TEditor& editor, SearchRange range, bool inSelection, SearchOptions with);
  static void Show(TEditor& editor, const SearchHit& hit);
  // An empty match at the caret has been shown already.
  std::optional<LinePosition> ShownEmptyHit(const TEditor& editor) const;

  // Takes the highlights of the active document away, unless they are a list of tags.
  void ClearHighlights();
  // With a note, which may be empty.
  void ShowNotFound(const std::string& note) const;
  // Tells how many hits stand where a search from the caret on doesn't come; empty for none.
  std::string HitsBefore(const TEditor& editor, SearchRange searched) const;

 private:
  TAppTabControl& tabs_;
  // The empty match that was shown last: the next search from there goes on behind it.
  const TEditor* emptyHitEditor_ = nullptr;
  LinePosition emptyHit_;
};

// False for what lies beside a selected box.
bool IsInSelection(const TEditor& editor, const SearchHit& hit);

// A text as it can be searched for: not too long, and never half a character at its end.
std::string CutSearchText(std::string text);

// A text as it is searched for with these options, whatever signs are in it.
std::string QuoteSearchText(std::string_view text, SearchOptions options);

// What the search dialogs offer from a text: what is selected within a line, or the word at the caret. Where more is
// selected, they keep the text that was searched for last.
std::string TextToSearch(TMDIChild& window);

// A text in a message: not too long.
std::string TextForMessage(std::string text);

}  // namespace vexlor
