#pragma once

#include <string>
#include <string_view>
#include <vector>

class QComboBox;

namespace vexlor {

class RegistryIniFile;

// Texts that were entered before and are offered again, newest first. Each list is one section of a registry key.
std::vector<std::string> ReadHistoryList(const RegistryIniFile& file, std::string_view section, int maxCount);
// Writes only what differs from what is stored.
void WriteHistoryList(const std::vector<std::string>& list, RegistryIniFile& file, std::string_view section);

// How many texts a history holds.
int HistoryMaxCount();
void SetHistoryMaxCount(int count);

// Puts the box's text at the head of its list, once.
void AddComboHistory(QComboBox& box);
// Shows the chosen text, which may be longer than the box, as its hint.
void ComboHintFromSelection(QComboBox& box);

}  // namespace vexlor
