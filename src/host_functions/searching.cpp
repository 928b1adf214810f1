// Searching in the active document, as the main window's commands do it, and the options that they all share.

#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "platform/registry.h"
#include "search/search_commands.h"

namespace vexlor {

namespace {

SearchCommands& Search() {
  return Needed(RunningProgram().search);
}

RegistryIniFile StoredOptions() {
  return RegistryIniFile("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace");
}

void SetOption(SearchOption option, bool on) {
  SearchOptions& options = Search().search.options;
  options = on ? options | option : options & ~option;
}

template <SearchOption option>
void Option(const std::string& name) {
  static const std::string key = name;
  Script(("SearchGet" + name).c_str(), [] { return StoredOptions().ReadBool("Options", key, false); });
  Script(("SearchSet" + name).c_str(), [](bool on) {
    StoredOptions().WriteBool("Options", key, on);
    SetOption(option, on);
  });
}

template <class Work>
bool Finds(Work work) {
  try {
    return work();
  } catch (const Exception&) {
    return false;
  }
}

}  // namespace

void AddSearching() {
  using Text = std::string_view;
  Option<soMatchCase>("MatchCase");
  Option<soWholeWord>("WholeWord");
  Option<soRegExp>("REMatch");
  Option<soRegExpExtra>("REMatchExtra");
  Script("SearchGetDirection", [] { return StoredOptions().ReadInteger("Options", "Direction", 0); });
  Script("SearchSetDirection", [](int32_t direction) {
    StoredOptions().WriteInteger("Options", "Direction", direction);
    SetOption(soBackward, direction != 0);
  });
  Script("SearchGetSearchValue", [] { return Search().search.searchText; });
  Script("SearchGetReplaceValue", [] { return Search().search.replaceText; });
  Script("SearchFirst",
         [](Text text) { return Finds([&] { return Search().search.SearchFirst(std::string(text)); }); });
  Script("SearchNext", [] { return Finds([] { return Search().search.SearchNext(); }); });
  Script("SearchAndReplace", [](Text text, Text replacement) {
    return Finds([&] { return Search().replacer.SearchAndReplace(std::string(text), std::string(replacement)); });
  });
}

}  // namespace vexlor
