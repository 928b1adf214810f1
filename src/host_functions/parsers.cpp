// How kinds of files are coloured, as far as scripts ask for it.

#include "documents/editor_props.h"
#include "documents/window_group.h"
#include "editor/editor.h"
#include "host_functions/current_editor.h"
#include "host_functions/families.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// Scripts receive each kind as the number of its handle. The list is emptied first, so what the
// caller had in it is replaced, and the return value is its new length.
int32_t EnumerateParsers(Numbers& list) {
  list.clear();
  for (TVXFountain* kind : EnumerateFountains(RunningProgram().Kinds()))
    list.push_back(static_cast<int32_t>(Handles().Add(kind)));
  return static_cast<int32_t>(list.size());
}

// A null source, which the callers pass when there is no kind, gives an empty list and 0 instead
// of leaving old entries behind.
int32_t Copy(const SortedStrings* from, Strings& to) {
  to.clear();
  if (from) to.assign(from->begin(), from->end());
  return static_cast<int32_t>(to.size());
}

// The two lists run in parallel: lefts[i] and rights[i] belong to the same pair, so both must be
// cleared and filled together. Null brackets end the loop before its first round.
int32_t CopyBrackets(const TFountainBracketCollection* brackets, Strings& lefts, Strings& rights) {
  lefts.clear();
  rights.clear();
  for (int i = 0; brackets && i < brackets->Count(); ++i) {
    lefts.push_back(brackets->GetBracketItem(i)->LeftBracket);
    rights.push_back(brackets->GetBracketItem(i)->RightBracket);
  }
  return static_cast<int32_t>(lefts.size());
}

}  // namespace

void AddParsers() {
  // Without an editor the answer is null, which the query functions below accept as a kind.
  Script("ParserGetCurrent", [] { return CurrentEditor() ? Known(CurrentEditor()->Fountain()) : nullptr; });
  // The kind is set on the group of the current window, not on a single editor; without a window
  // nothing happens.
  Script("ParserSetCurrent", [](TVXFountain* kind) {
    if (CurrentWindow()) CurrentWindow()->Group().SetFountain(kind, true);
  });
  // The default and the forced kind are asked of the document, so they need no editor, only an
  // open document.
  Script("ParserGetDefaultCurrent",
         [] { return CurrentDocument() ? Known(CurrentDocument()->GetDefaultFountain()) : nullptr; });
  Script("ParserGetForcedCurrent",
         [] { return CurrentDocument() ? Known(CurrentDocument()->GetForcedFountain()) : nullptr; });
  Script<EnumerateParsers>("ParserEnumerate");
  Script("ParserByExt", [](Text extension) { return Known(RunningProgram().Kinds().FountainByExt(extension)); });
  Script("ParserByCaption", [](Text caption) { return FountainByCaption(RunningProgram().Kinds(), caption); });
  Script("ParserGetCaption", [](TVXFountain* kind) { return kind ? kind->Caption : std::string(); });
  // Here and in the tests that follow, a null kind answers false, so false doesn't prove that a
  // kind was found.
  Script("ParserGetMatchCase", [](TVXFountain* kind) { return kind && kind->MatchCase; });
  Script("ParserGetHasHeader", [](TVXFountain* kind) { return kind && kind->HasHeader; });
  Script("ParserHasHeaderExt", [](TVXFountain* kind, Text ext) { return kind && kind->HeaderExts.Has(ext); });
  Script("ParserHasSourceExt", [](TVXFountain* kind, Text ext) { return kind && kind->SourceExts.Has(ext); });
  Script("ParserHasReservedWord", [](TVXFountain* kind, Text word) { return kind && kind->HasReserveWord(word); });
  Script("ParserHasAdditionalReservedWord",
         [](TVXFountain* kind, Text word) { return kind && kind->IsAdditionalKeyword(word); });
  // The lists handed to scripts are copies, so a script may change them without touching the kind
  // itself.
  Script("ParserEnumSourceExts",
         [](TVXFountain* kind, Strings& list) { return Copy(kind ? &kind->SourceExts : nullptr, list); });
  Script("ParserEnumHeaderExts",
         [](TVXFountain* kind, Strings& list) { return Copy(kind ? &kind->HeaderExts : nullptr, list); });
  Script("ParserEnumReservedWords",
         [](TVXFountain* kind, Strings& list) { return Copy(kind ? &kind->ReserveWordList : nullptr, list); });
  Script("ParserEnumBrackets", [](TVXFountain* kind, Strings& lefts, Strings& rights) {
    // Brackets is reached through a pointer and CommentBrackets is a direct member, hence the two
    // ways of taking the address. The check for a null kind must come before either.
    return CopyBrackets(kind ? &*kind->Brackets : nullptr, lefts, rights);
  });
  Script("ParserEnumCommentBrackets", [](TVXFountain* kind, Strings& lefts, Strings& rights) {
    return CopyBrackets(kind ? &kind->CommentBrackets : nullptr, lefts, rights);
  });
}

}  // namespace vexlor
