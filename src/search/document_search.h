#pragma once

#include <functional>
#include <optional>
#include <string>

#include "search/document_finder.h"

namespace vexlor {

class TAppTabControl;
class TEditor;
class TMDIChild;

// What the user has before him at the caret: what is selected, or the hit that is shown there. Without either it is
// empty and stands where the caret does.
SearchRange PartAtCaret(const TEditor& editor);
SearchRange WholeText(const TEditor& editor);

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

  // Goes on to the next hit in the active document; false when there is none, and nothing has changed then.
  bool FindNext() { return FindNext(options); }
  bool FindNext(SearchOptions with);
  // For plug-ins and scripts: take highlights away, then search from the caret on, or go on to the next hit.
  bool SearchFirst(const std::string& text);
  bool SearchNext();

  // Where a search from the caret on goes, for every command that begins one: forward it begins at the caret, backward
  // in front of what is selected or found there. The hit that is shown isn't found again, even where it is empty.
  SearchRange RangeFromCaret(const TEditor& editor, SearchOptions with) const;
  // The same for replacing, which begins with the hit that the user has before him. With `takesWord` that can also be
  // the word at the caret, from where the dialog has taken the search text.
  SearchRange RangeToReplace(TMDIChild& window, bool takesWord) const;

  // Searches a range and shows the hit.
  bool FindAndShow(TEditor& editor, SearchRange range, bool inSelection, SearchOptions with);
  // Shows a part of the text as the hit, with its length in bytes, or the text that has replaced one.
  void Show(TEditor& editor, int start, int length, bool replaced = false);
  // What the last replacement with this search text has put in is still shown, though it may be nothing.
  bool ShowsReplaced(const TEditor& editor) const { return shown_.replaced && IsShown(editor); }

  // Takes the highlights of the active document away, unless they are a list of tags.
  void ClearHighlights();
  // With a note, which may be empty.
  void ShowNotFound(const std::string& note) const;
  // Tells how many hits stand where a search from the caret on doesn't come; empty for none.
  std::string HitsBefore(const TEditor& editor, SearchRange searched) const;

 private:
  // What was shown last is still what stands at the caret, and belongs to the present search text.
  bool IsShown(const TEditor& editor) const;

  TAppTabControl& tabs_;
  struct Shown {
    const TEditor* editor = nullptr;  // it may be gone
    SearchRange place;
    std::string searchText;
    bool replaced = false;
  };
  Shown shown_;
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
