// What describes a kind of files: for parser macros, and for plug-ins, which can ask about the other kinds, too.

#include <algorithm>

#include "documents/editor_props.h"
#include "documents/host.h"
#include "foundation/string_list.h"
#include "host_functions/program.h"
#include "platform/text.h"
#include "plugin_host/current_parser.h"

namespace vexlor {

namespace {

using Text = std::string_view;

std::string GetCaption(TVXFountain& fountain) {
  return fountain.Caption;
}

// Only macros get this one, under the name ParserEntryCaption; the plug-in lists below offer just
// GetCaption.
void SetCaption(TVXFountain& fountain, Text caption) {
  fountain.Caption = caption;
}

// The fountain makes the colour, and NamedColors keeps the same pointer under the name. Nothing
// looks for an earlier entry, so a name that is used twice stands in the list twice.
TFountainColor* CreateColor(TVXFountain& fountain, Text name) {
  TFountainColor* const colour = fountain.CreateFountainColor();
  fountain.NamedColors.emplace_back(name, colour);
  return colour;
}

// Returns the index of the last pair, counted from 0: when the collection holds three pairs after
// the call, the result is 2.
int32_t AddPair(TFountainBracketCollection& pairs, Text left, Text right) {
  pairs.Add(std::string(left), std::string(right));
  return pairs.Count() - 1;
}

int32_t AddBracket(TVXFountain& fountain, Text left, Text right) {
  return AddPair(*fountain.Brackets, left, right);
}

int32_t AddCommentBracket(TVXFountain& fountain, Text left, Text right) {
  return AddPair(fountain.CommentBrackets, left, right);
}

bool GetMatchCase(TVXFountain& fountain) {
  return fountain.MatchCase;
}

void SetMatchCase(TVXFountain& fountain, bool on) {
  fountain.MatchCase = on;
}

// Searches from the front for exactly this text. One that isn't there gives the size of the list,
// not -1: in a list of five the result is 5.
int32_t IndexOf(const SortedStrings& list, const std::string& text) {
  return static_cast<int32_t>(std::ranges::find(list, text) - list.begin());
}

// The place is looked up after the word has gone in, so it fits the list as it stands now. Don't
// take it for a lasting number, since the list may change with the next word.
int32_t AddReservedWord(TVXFountain& fountain, Text word) {
  const std::string text(word);
  fountain.AddReservedWord(text);
  return IndexOf(fountain.ReserveWordList, text);
}

bool HasReservedWord(TVXFountain& fountain, Text word) {
  return fountain.HasReserveWord(word);
}

bool HasAdditionalReservedWord(TVXFountain& fountain, Text word) {
  return fountain.IsAdditionalKeyword(word);
}

bool GetHasHeader(TVXFountain& fountain) {
  return fountain.HasHeader;
}

void SetHasHeader(TVXFountain& fountain, bool has) {
  fountain.HasHeader = has;
}

// Enters the extension twice: in the list of its own sort and in FileExtList, which source and
// header files share. The index returned belongs to the first of these, not to FileExtList.
int32_t AddExtension(TVXFountain& fountain, SortedStrings& list, Text extension) {
  const std::string text(extension);
  list.Add(text);
  fountain.FileExtList.Add(text);
  return IndexOf(list, text);
}

int32_t AddSourceFileExt(TVXFountain& fountain, Text extension) {
  return AddExtension(fountain, fountain.SourceExts, extension);
}

int32_t AddHeaderFileExt(TVXFountain& fountain, Text extension) {
  return AddExtension(fountain, fountain.HeaderExts, extension);
}

// Asks only the source list. An extension added through AddHeaderFileExt isn't found here,
// although FileExtList has got both.
bool HasSourceFileExt(TVXFountain& fountain, Text extension) {
  return fountain.SourceExts.Has(extension);
}

bool HasHeaderFileExt(TVXFountain& fountain, Text extension) {
  return fountain.HeaderExts.Has(extension);
}

// A null list is allowed and leaves just the count, so a caller can ask for the number alone.
// Otherwise the former content of the list is replaced.
int32_t Enumerate(const SortedStrings& words, TStrings* list) {
  if (list) list->Assign(Strings(words.begin(), words.end()));
  return words.Count();
}

int32_t EnumSourceFileExts(TVXFountain& fountain, TStrings* list) {
  return Enumerate(fountain.SourceExts, list);
}

int32_t EnumHeaderFileExts(TVXFountain& fountain, TStrings* list) {
  return Enumerate(fountain.HeaderExts, list);
}

int32_t EnumReservedWords(TVXFountain& fountain, TStrings* list) {
  return Enumerate(fountain.ReserveWordList, list);
}

// Writes the halves of each pair to two lists, in step: entry i on the left belongs to entry i on
// the right. Either list may be null, and the count comes back all the same.
int32_t EnumeratePairs(const TFountainBracketCollection& pairs, TStrings* left, TStrings* right) {
  // Both are emptied before the first pair is added, so nothing from an earlier call is left over.
  for (TStrings* list : {left, right})
    if (list) list->Assign({});
  for (int i = 0; i < pairs.Count(); ++i) {
    if (left) left->Add(static_cast<const std::string&>(pairs.GetBracketItem(i)->LeftBracket));
    if (right) right->Add(static_cast<const std::string&>(pairs.GetBracketItem(i)->RightBracket));
  }
  return pairs.Count();
}

int32_t EnumBrackets(TVXFountain& fountain, TStrings* left, TStrings* right) {
  return EnumeratePairs(*fountain.Brackets, left, right);
}

int32_t EnumCommentBrackets(TVXFountain& fountain, TStrings* left, TStrings* right) {
  return EnumeratePairs(fountain.CommentBrackets, left, right);
}

bool GetAStyleEnabled(TVXFountain& fountain) {
  return fountain.ArtisticStyleEnabled;
}

void SetAStyleEnabled(TVXFountain& fountain, bool on) {
  fountain.ArtisticStyleEnabled = on;
}

std::string GetAStyleMode(TVXFountain& fountain) {
  return fountain.ArtisticStyleOptions;
}

// The options are stored as they come; nothing here checks them.
void SetAStyleMode(TVXFountain& fountain, Text options) {
  fountain.ArtisticStyleOptions = options;
}

// With a null buffer this returns how many there are, so that the caller can make room and call
// again. With a buffer it returns how many it has written: of 12 kinds and a capacity of 5, the
// first 5.
int32_t EnumerateAll(TVXFountain** buffer, int32_t capacity) {
  const std::vector<TVXFountain*> all = EnumerateFountains(RunningProgram().Kinds());
  if (!buffer) return static_cast<int32_t>(all.size());
  // A negative capacity must become 0 before the cast. As a size_t, -1 would be a huge number, and
  // the copy would run past the end of the buffer.
  const auto count = std::min(all.size(), static_cast<size_t>(std::max(capacity, 0)));
  std::ranges::transform(all.begin(), all.begin() + count, buffer,
                         [](TVXFountain* each) { return Handles().Lend(each); });
  return static_cast<int32_t>(count);
}

// Null when the fountain for this extension isn't a TVXFountain, so callers must be ready for
// that.
TVXFountain* ByExt(Text extension) {
  return dynamic_cast<TVXFountain*>(RunningProgram().Kinds().FountainByExt(extension));
}

TVXFountain* ByCaption(Text caption) {
  return FountainByCaption(RunningProgram().Kinds(), caption);
}

}  // namespace

// The same for plug-ins, which know them as _INTERFACE_Fountain..., and for parser macros.
#define FOUNTAIN_NAMES(ONE)                                 \
  ONE(CreateColor, CreateColor)                             \
  ONE(AddBracket, AddBracket)                               \
  ONE(AddCommentBracket, AddCommentBracket)                 \
  ONE(SetMatchCase, SetMatchCase)                           \
  ONE(AddReservedWord, AddReservedWord)                     \
  ONE(HasReservedWord, HasReservedWord)                     \
  ONE(HasAdditionalReservedWord, HasAdditionalReservedWord) \
  ONE(SetHasHeader, SetHasHeader)                           \
  ONE(AddSourceFileExt, AddSourceFileExt)                   \
  ONE(AddHeaderFileExt, AddHeaderFileExt)                   \
  ONE(SetAStyleEnabled, SetAStyleEnabled)                   \
  ONE(SetAStyleMode, SetAStyleMode)

// These go to plug-ins only, as AddFountainFunctions doesn't use this list. Each entry pairs the
// public name with the function above that does the work.
#define FOUNTAIN_QUESTIONS(ONE)                 \
  ONE(GetCaption, GetCaption)                   \
  ONE(GetMatchCase, GetMatchCase)               \
  ONE(GetHasHeader, GetHasHeader)               \
  ONE(HasSourceFileExt, HasSourceFileExt)       \
  ONE(HasHeaderFileExt, HasHeaderFileExt)       \
  ONE(EnumSourceFileExts, EnumSourceFileExts)   \
  ONE(EnumHeaderFileExts, EnumHeaderFileExts)   \
  ONE(EnumReservedWords, EnumReservedWords)     \
  ONE(EnumBrackets, EnumBrackets)               \
  ONE(EnumCommentBrackets, EnumCommentBrackets) \
  ONE(GetAStyleEnabled, GetAStyleEnabled)       \
  ONE(GetAStyleMode, GetAStyleMode)

// Joins the prefix to the public name: GetCaption becomes FountainGetCaption.
#define EXPORT_FOUNTAIN(name, function) PLUGIN_FUNCTION(Fountain##name, function)

// An entry added to FOUNTAIN_NAMES reaches plug-ins here and macros in AddFountainFunctions; one
// in FOUNTAIN_QUESTIONS gets no further than this.
FOUNTAIN_NAMES(EXPORT_FOUNTAIN)
FOUNTAIN_QUESTIONS(EXPORT_FOUNTAIN)
PLUGIN_FUNCTION(FountainsEnumerate, EnumerateAll)
PLUGIN_FUNCTION(FountainsByExt, ByExt)
PLUGIN_FUNCTION(FountainsByCaption, ByCaption)

void AddFountainFunctions() {
  // Here the fountain argument falls away: AddBracket(fountain, left, right) becomes
  // AddBracket(left, right) for a script.
  FOUNTAIN_NAMES(CURRENT_FUNCTION)
  CURRENT_FUNCTION(ParserEntryCaption, SetCaption)
}

}  // namespace vexlor
