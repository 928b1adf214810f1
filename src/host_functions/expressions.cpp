// Regular expressions. 0 or null stands for the object that the whole program shares. Positions count from 0 here, and
// from 1 inside.

#include "foundation/reg_exp.h"
#include "foundation/string_list.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// The functions here that take an engine reach it through this one, apart from Destroy, so a null
// engine works on the same object, with the same letters and last error, as the functions that
// name their letters.
TBRegExp& EngineOf(TBRegExp* engine) {
  return engine ? *engine : GlobalBRegExp();
}

// Every call names its letters, and they stay with the shared object.
TBRegExp& Shared(Text letters) {
  // The letters are set before the object is handed out, so the search that follows runs with
  // them. A later BRegMatch with engine 0 still finds them in force.
  GlobalBRegExp().SetModifier(StrToBRegExpModifiers(letters));
  return GlobalBRegExp();
}

TBRegExp* Create(int32_t slots) {
  // A count out of range is moved to the nearest limit, not refused: 0 gives 1, and 5000 gives
  // 1000.
  return new TBRegExp(std::clamp(slots, 1, 1000));
}

void Destroy(TBRegExp* engine) {
  // The handle goes before the object does. Once the memory is free, the same address may belong
  // to a new object, whose handle would be removed instead.
  Handles().Remove(engine);
  delete engine;
}

std::string GetModifier(TBRegExp* engine) {
  return BRegExpModifiersToStr(EngineOf(engine).GetModifier());
}

void SetModifier(TBRegExp* engine, Text letters) {
  EngineOf(engine).SetModifier(StrToBRegExpModifiers(letters));
}

std::string LastError(TBRegExp* engine) {
  return EngineOf(engine).LastError();
}

std::string Version() {
  return GlobalBRegExp().Version();
}

int CountedFromOne(int32_t start) {
  // Turns a position that counts from 0 into one that counts from 1. The upper limit leaves room
  // for the + 1, which would overflow otherwise: -5 and 0 both give 1, 9 gives 10, and the largest
  // int32_t comes back as itself.
  return std::clamp(start, 0, std::numeric_limits<int32_t>::max() - 1) + 1;
}

// Stores position and length only after a match. When the result is 0 or less, the caller's
// variables keep what they had, and callers that need other values must set them beforehand. A
// match that the engine reports at 5 is stored as 4.
int32_t MatchFrom(TBRegExp* engine, Text pattern, Text target, int32_t start, int32_t& position, int32_t& length) {
  int foundAt = 0, foundLength = 0;
  const int found = EngineOf(engine).MatchEx(pattern, target, CountedFromOne(start), foundAt, foundLength);
  if (found > 0) {
    position = foundAt - 1;
    length = foundLength;
  }
  return found;
}

int32_t Match(TBRegExp* engine, Text pattern, Text target, int32_t& position, int32_t& length) {
  return MatchFrom(engine, pattern, target, 0, position, length);
}

int32_t SubstFrom(TBRegExp* engine, Text pattern, Text replacement, std::string& text, int32_t start) {
  // The engine works on a copy, so a replacement that fails or finds nothing leaves the caller's
  // text as it was, whatever the engine did to the copy.
  std::string changed = text;
  const int result = EngineOf(engine).SubstEx(pattern, replacement, changed, CountedFromOne(start));
  if (result > 0) text = std::move(changed);
  return result;
}

int32_t Subst(TBRegExp* engine, Text pattern, Text replacement, std::string& text) {
  return SubstFrom(engine, pattern, replacement, text, 0);
}

int32_t Trans(TBRegExp* engine, Text from, Text to, std::string& text) {
  // A copy again, for the same reason as in SubstFrom: the text changes only when the result is
  // above 0.
  std::string changed = text;
  const int result = EngineOf(engine).Trans(from, to, changed);
  if (result > 0) text = std::move(changed);
  return result;
}

int32_t Split(TBRegExp* engine, Text pattern, Text target, Strings& pieces) {
  // The pieces of an earlier call stay when the result is 0 or less. SharedSplit empties the list
  // first because of this.
  Strings found;
  const int result = EngineOf(engine).Split(pattern, target, found);
  if (result > 0) pieces = std::move(found);
  return result;
}

// The functions below always store what they found.

// Plug-ins may pass a part of a text.
Text Until(const char* text, const char* end) {
  // A null text counts as an empty one. An end that is null or lies before the text is ignored,
  // and the text then runs to its terminating zero; an end equal to the start gives an empty text.
  if (!text) return "";
  return end && end >= text ? Text(text, end - text) : Text(text);
}

int32_t MatchTextFrom(TBRegExp* engine, Text pattern, const char* text, int32_t start, int32_t& position,
                      int32_t& length, const char* end) {
  // MatchFrom leaves both alone when nothing matches, so they get their values for "not found"
  // first. Position 0 would not do, as it is a real place.
  position = -1;
  length = 0;
  return MatchFrom(engine, pattern, Until(text, end), start, position, length);
}

int32_t MatchText(TBRegExp* engine, Text pattern, const char* text, int32_t& position, int32_t& length,
                  const char* end) {
  return MatchTextFrom(engine, pattern, text, 0, position, length, end);
}

int32_t SplitText(TBRegExp* engine, Text pattern, const char* text, TStrings& pieces, const char* end) {
  Strings found;
  // The pieces go behind whatever the list already holds, since nothing here clears it.
  const int result = EngineOf(engine).Split(pattern, Until(text, end), found);
  if (result > 0)
    for (const std::string& piece : found) pieces.Add(piece);
  return result;
}

void* GetModule() {
  return nullptr;
}

int32_t SharedMatchFrom(Text pattern, Text letters, Text target, int32_t start, int32_t& position, int32_t& length) {
  // Set before the search for the same reason as in MatchTextFrom. BRegMatchEx in scripts goes
  // straight to MatchFrom and keeps the old values instead.
  position = -1;
  length = 0;
  return MatchFrom(&Shared(letters), pattern, target, start, position, length);
}

int32_t SharedMatch(Text pattern, Text letters, Text target, int32_t& position, int32_t& length) {
  return SharedMatchFrom(pattern, letters, target, 0, position, length);
}

int32_t SharedSplit(Text pattern, Text letters, Text target, Strings& pieces) {
  // After a split that fails, the script sees an empty list and not the pieces of its last call.
  pieces.clear();
  return Split(&Shared(letters), pattern, target, pieces);
}

}  // namespace

// The functions that plug-ins and scripts call with the same parameters. Matching and splitting
// are left out, because plug-ins pass a pointer with an end where scripts pass a whole text; they
// are listed one by one for each side. A name added here reaches every kind of caller that the
// list is expanded for.
#define EXPRESSION_NAMES(ONE)       \
  ONE(BRegCreate, Create)           \
  ONE(BRegDestroy, Destroy)         \
  ONE(BRegGetModifier, GetModifier) \
  ONE(BRegSetModifier, SetModifier) \
  ONE(BRegLastError, LastError)     \
  ONE(BRegVersion, Version)         \
  ONE(BRegSubst, Subst)             \
  ONE(BRegSubstEx, SubstFrom)       \
  ONE(BRegTrans, Trans)

EXPRESSION_NAMES(PLUGIN_FUNCTION)
PLUGIN_FUNCTION(BRegMatch, MatchText)
PLUGIN_FUNCTION(BRegMatchEx, MatchTextFrom)
PLUGIN_FUNCTION(BRegSplit, SplitText)
PLUGIN_FUNCTION(BRegGetModule, GetModule)

void AddExpressions() {
  EXPRESSION_NAMES(SCRIPT_FUNCTION)
  EXPRESSION_NAMES(INTERFACE_FUNCTION)
  Script<Match>("BRegMatch");
  Script<MatchFrom>("BRegMatchEx");
  Script<Split>("BRegSplit");
  Script<SharedMatch>("BMatch");
  Script<SharedMatchFrom>("BMatchEx");
  // The letters come second for the script, but go to the shared object and not to Subst. The
  // lambda exists to sort the parameters out.
  Script("BSubst", [](Text pattern, Text letters, Text replacement, std::string& text) {
    return Subst(&Shared(letters), pattern, replacement, text);
  });
  Script("BSubstEx", [](Text pattern, Text letters, Text replacement, std::string& text, int32_t start) {
    return SubstFrom(&Shared(letters), pattern, replacement, text, start);
  });
  // Here the letters stand between the two character lists, so the order differs from that of
  // BSubst.
  Script("BTrans",
         [](Text from, Text letters, Text to, std::string& text) { return Trans(&Shared(letters), from, to, text); });
  Script<SharedSplit>("BSplit");
}

}  // namespace vexlor
