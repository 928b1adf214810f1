#pragma once

#include <optional>
#include <string>

#include "search/document_finder.h"
#include "workbench/workbench.h"

namespace vexlor {

class DocumentSearch;
class LineMap;
class TEditor;
class TMDIChild;

// Replacing in the active document.
class Replacer {
 public:
  Replacer(Workbench& workbench, DocumentSearch& search) : workbench_(workbench), search_(search) {}

  bool CanReplace() const;
  // Asks what to replace and does it; false when the user cancels or the document cannot be changed now.
  bool MenuSearchReplaceText();
  // Replaces the next hit, for plug-ins and scripts.
  bool SearchAndReplace(const std::string& text, const std::string& replacement);

 private:
  // What is replaced, counted in bytes of the text; it grows and shrinks with the hits replaced.
  struct Job {
    TEditor& editor;
    TMDIChild* window;  // null for the floating copy of a selection
    int start = 0;
    int end = 0;
    std::optional<LinePosition> notHere = {};  // see SearchRange
    bool inSelection = false;
    bool all = false;
    int count = 0;
    bool refused = false;  // the user has answered No to the last question
  };

  static void SetRange(Job& job, const SearchRange& range);
  // False when the window has been closed meanwhile.
  bool Replace(Job& job);
  bool ReplaceFloating(TMDIChild& window, Job& result);
  // One by one, with a question each, until the user says "all".
  bool ReplaceAsked(Job& job);
  // All hits, or the first one, in one change of the text.
  void ReplaceAtOnce(Job& job);
  // The same by a text as it was before others were replaced, since when what follows has moved by some bytes.
  void ReplaceAtOnce(Job& job, const RowStore& rows, const SearchRange& range, int moved);
  int Ask(const Job& job, const SearchHit& hit, const std::string& replacement);
  void Put(const Job& job, int start, int length, const std::string& text, const LineMap* lines = nullptr);

  Workbench& workbench_;
  DocumentSearch& search_;
};

}  // namespace vexlor
