// Searching in the active document, as the main window's commands do it, and the options that they all share.

#include "foundation/remembered.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "platform/registry.h"
#include "search/search_commands.h"

namespace vexlor {

namespace {

using Text = std::string_view;

SearchCommands& Search() {
  return Needed(RunningProgram().search);
}

RegistryIniFile StoredOptions() {
  return RegistryIniFile(RememberedKey("SearchAndReplace"));
}

// Changes the options of the running search alone; storing them is left to the caller.
void SetOption(SearchOption option, bool on) {
  SearchOptions& options = Search().search.options;
  options = on ? options | option : options & ~option;
}

// Makes a pair of plain functions for each option, which the name lists below can take like any
// other function. Get asks the stored value, not the running search, while Set changes both.
template <SearchOption option, const char* name>
struct Option {
  static bool Get() { return StoredOptions().ReadBool("Options", name, false); }
  static void Set(bool on) {
    StoredOptions().WriteBool("Options", name, on);
    SetOption(option, on);
  }
};

// These are named arrays because a string literal can't be a template argument.
constexpr char matchCase[] = "MatchCase", wholeWord[] = "WholeWord", expression[] = "REMatch",
               expressionExtra[] = "REMatchExtra";
using MatchCase = Option<soMatchCase, matchCase>;
using WholeWord = Option<soWholeWord, wholeWord>;
using REMatch = Option<soRegExp, expression>;
using REMatchExtra = Option<soRegExpExtra, expressionExtra>;

// Pairs each outer name with its function. The list is expanded once to define the plug-in
// functions and twice in AddSearching, so a new option needs its lines only here.
#define OPTION_NAMES(ONE)                       \
  ONE(SearchGetMatchCase, MatchCase::Get)       \
  ONE(SearchSetMatchCase, MatchCase::Set)       \
  ONE(SearchGetWholeWord, WholeWord::Get)       \
  ONE(SearchSetWholeWord, WholeWord::Set)       \
  ONE(SearchGetREMatch, REMatch::Get)           \
  ONE(SearchSetREMatch, REMatch::Set)           \
  ONE(SearchGetREMatchExtra, REMatchExtra::Get) \
  ONE(SearchSetREMatchExtra, REMatchExtra::Set)

// Turns an Exception into false, so the caller can't tell a search that failed from one that found
// nothing.
template <class Work>
bool Finds(Work work) {
  try {
    return work();
  } catch (const Exception&) {
    return false;
  }
}

}  // namespace

OPTION_NAMES(PLUGIN_FUNCTION)

HOST_FUNCTION(int32_t, SearchGetDirection, ()) {
  return StoredOptions().ReadInteger("Options", "Direction", 0);
}

HOST_FUNCTION(void, SearchSetDirection, (int32_t direction)) {
  // The number is stored as given, but the running search knows only backward or not: 0 clears
  // soBackward, and both 1 and 5 set it, though 5 is still read back as 5.
  StoredOptions().WriteInteger("Options", "Direction", direction);
  SetOption(soBackward, direction != 0);
}

HOST_FUNCTION(std::string, SearchGetSearchValue, ()) {
  // Comes from the running search, unlike the options above, which are read from the store.
  return Search().search.searchText;
}

HOST_FUNCTION(std::string, SearchGetReplaceValue, ()) {
  return Search().search.replaceText;
}

HOST_FUNCTION(bool, SearchFirst, (Text text)) {
  // The lambda holds text by reference, which is enough because Finds calls it before returning.
  return Finds([&] { return Search().search.SearchFirst(std::string(text)); });
}

HOST_FUNCTION(bool, SearchNext, ()) {
  return Finds([] { return Search().search.SearchNext(); });
}

HOST_FUNCTION(bool, SearchAndReplace, (Text text, Text replacement)) {
  return Finds([&] { return Search().replacer.SearchAndReplace(std::string(text), std::string(replacement)); });
}

void AddSearching() {
  // Both lines use the same list, so scripts and the interface get the same names and functions.
  OPTION_NAMES(SCRIPT_FUNCTION)
  OPTION_NAMES(INTERFACE_FUNCTION)
}

}  // namespace vexlor
