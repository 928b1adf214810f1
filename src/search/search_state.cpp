/*
 * Moves search settings between the state classes and one registry key. Load and Save call the
 * virtual LoadFrom and SaveTo; an override runs its base class first and then handles its own
 * values, so classes with a common base share what that base stores. Simple values stand together
 * in one section, while each history has a section to itself.
 */
#include "search/search_state.h"

#include <limits>
#include <utility>

#include "foundation/input_history.h"
#include "foundation/remembered.h"
#include "foundation/text_helpers.h"
#include "platform/registry.h"

namespace vexlor {

namespace {

constexpr std::string_view section = "Options";

// One table serves loading and saving, so that the names agree. soBackward and soConfirm are
// handled apart: the first is stored as a number, the second belongs to the replacing classes
// alone.
constexpr std::pair<const char*, SearchOption> optionNames[] = {
    {"MatchCase", soMatchCase}, {"WholeWord", soWholeWord}, {"REMatch", soRegExp}, {"REMatchExtra", soRegExpExtra}};

// The value "Text" held the whole history in older versions.
std::vector<std::string> LoadHistory(const RegistryIniFile& file, std::string_view name) {
  std::vector<std::string> items = SplitLines(file.ReadString(name, "Text", ""));
  for (std::string& item : ReadHistoryList(file, name, std::numeric_limits<int>::max()))
    items.push_back(std::move(item));
  return items;
}

void SaveHistory(RegistryIniFile& file, std::string_view name, const std::vector<std::string>& items) {
  WriteHistoryList(items, file, name);
  // LoadHistory has already merged this value into the items. If it stayed, a history of a and b
  // would come back as a, b, a, b at the next load.
  file.DeleteKey(name, "Text");
}

}  // namespace

void CTransitSearchBase::Load() {
  LoadFrom(RegistryIniFile(RememberedKey("SearchAndReplace")));
}

void CTransitSearchBase::Save() const {
  StoreRemembered([this] {
    Registry::Batch batch;
    RegistryIniFile file(RememberedKey("SearchAndReplace"));
    SaveTo(file);
    // Comes last, so that the batch is committed with all the values in it. If SaveTo throws, this
    // isn't reached.
    batch.Commit();
  });
}

void CTransitSearchBase::LoadFrom(const RegistryIniFile& file) {
  for (const auto& [name, option] : optionNames) Set(option, file.ReadBool(section, name, false));
  Set(soBackward, file.ReadInteger(section, "Direction", 0) != 0);
  // Without a stored value the present one stays, whereas the options above are switched off.
  // SaveTo doesn't write it, so saving leaves the stored delay as it is.
  modalTimeLag = file.ReadInteger(section, "ModalTimeLag", modalTimeLag);
}

void CTransitSearchBase::SaveTo(RegistryIniFile& file) const {
  for (const auto& [name, option] : optionNames) file.WriteBool(section, name, Has(option));
  file.WriteInteger(section, "Direction", Has(soBackward));
}

void CTransitSearchText::LoadFrom(const RegistryIniFile& file) {
  CTransitSearchBase::LoadFrom(file);
  searchItems = LoadHistory(file, "SearchItems");
}

void CTransitSearchText::SaveTo(RegistryIniFile& file) const {
  CTransitSearchBase::SaveTo(file);
  SaveHistory(file, "SearchItems", searchItems);
}

void CTransitReplaceTextBase::LoadFrom(const RegistryIniFile& file) {
  CTransitSearchText::LoadFrom(file);
  Set(soConfirm, file.ReadBool(section, "Confirm", false));
  replaceItems = LoadHistory(file, "ReplaceItems");
}

void CTransitReplaceTextBase::SaveTo(RegistryIniFile& file) const {
  CTransitSearchText::SaveTo(file);
  file.WriteBool(section, "Confirm", Has(soConfirm));
  SaveHistory(file, "ReplaceItems", replaceItems);
}

void CTransitReplaceText::LoadFrom(const RegistryIniFile& file) {
  CTransitReplaceTextBase::LoadFrom(file);
  selFloating = file.ReadBool(section, "SelFloating", false);
}

void CTransitReplaceText::SaveTo(RegistryIniFile& file) const {
  CTransitReplaceTextBase::SaveTo(file);
  file.WriteBool(section, "SelFloating", selFloating);
}

void CTransitSearchFileMask::LoadFrom(const RegistryIniFile& file) {
  // Searching and replacing in files both come through here and so share the masks and the switch
  // for subdirectories. Their targets are stored under separate names.
  fileMaskItems = LoadHistory(file, "FileMaskItems");
  subDirectories = file.ReadBool(section, "FileSearchSubDirectory", false);
}

void CTransitSearchFileMask::SaveTo(RegistryIniFile& file) const {
  SaveHistory(file, "FileMaskItems", fileMaskItems);
  file.WriteBool(section, "FileSearchSubDirectory", subDirectories);
}

void CTransitSearchFile::LoadFrom(const RegistryIniFile& file) {
  CTransitSearchText::LoadFrom(file);
  files.LoadFrom(file);
  target = file.ReadInteger(section, "FileSearchTarget", 0);
}

void CTransitSearchFile::SaveTo(RegistryIniFile& file) const {
  CTransitSearchText::SaveTo(file);
  files.SaveTo(file);
  file.WriteInteger(section, "FileSearchTarget", target);
}

void CTransitReplaceFile::LoadFrom(const RegistryIniFile& file) {
  CTransitReplaceTextBase::LoadFrom(file);
  files.LoadFrom(file);
  target = file.ReadInteger(section, "FileReplaceTarget", 0);
  // The default matches the member's initial value; a false here would turn the option off for
  // users who have nothing stored.
  openReplacedFiles = file.ReadBool(section, "OpenReplacedFiles", true);
  simulation = file.ReadBool(section, "FileReplaceSimulation", false);
}

void CTransitReplaceFile::SaveTo(RegistryIniFile& file) const {
  CTransitReplaceTextBase::SaveTo(file);
  files.SaveTo(file);
  file.WriteInteger(section, "FileReplaceTarget", target);
  file.WriteBool(section, "OpenReplacedFiles", openReplacedFiles);
  file.WriteBool(section, "FileReplaceSimulation", simulation);
}

}  // namespace vexlor
