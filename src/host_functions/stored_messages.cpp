// Messages that were stored under a name.

#include <map>

#include "documents/message_entry.h"
#include "files/files.h"
#include "files/history_tree.h"
#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "host_functions/program.h"
#include "picking/message_window.h"

namespace vexlor {

namespace {

// What scripts hold; it goes with the name.
struct StoredMessages : KnownByNumber {
  // The name is constant because Named also uses it as the key, and the two must stay equal.
  explicit StoredMessages(std::string name) : Name(std::move(name)) {}
  const std::string Name;
};

HistoryTree& Tree() {
  return Needed(RunningProgram().files).history.Tree();
}

// Null when there are none of that name.
StoredMessages* Named(const std::string& name) {
  // Keeps one object for each name, so asking twice gives the same pointer. A std::map doesn't
  // move its entries, so pointers stay valid while others come and go.
  static std::map<std::string, StoredMessages> known;
  const std::vector<std::string> names = Tree().MessageNames();
  // Each call first drops the objects whose names are gone from the tree, whichever name was asked
  // for. A pointer to one of those is dead from then on.
  std::erase_if(known, [&](const auto& each) { return std::ranges::count(names, each.first) == 0; });
  return std::ranges::count(names, name) == 0 ? nullptr : &known.try_emplace(name, name).first->second;
}

// Those that the filter of their tab lets through, while they are shown.
HistoryTree::Messages Shown(const StoredMessages& stored) {
  MessageWindow& window = Needed(RunningProgram().messages);
  // All three must hold for the filter to count: the window shows history, it shows this name, and
  // it has a list. Otherwise the result is everything stored under the name.
  if (window.IsHistoryMode() && window.BufferName() == stored.Name && window.List()) return window.List()->Shown();
  return Tree().MessagesNamed(stored.Name);
}

std::string TextOf(const HistoryTree::Messages& messages, int32_t index) {
  // An index outside the list gives an empty text, where GetHistoryMessages throws. The text is
  // copied, so it outlives the list.
  return index >= 0 && index < static_cast<int32_t>(messages.size()) ? std::string(messages[index]->Text())
                                                                     : std::string();
}

bool SetActive(StoredMessages& stored) {
  Needed(RunningProgram().messages).ShowHistory(stored.Name);
  // Asks the window what it shows now, so the result is true only if the change took place.
  return Needed(RunningProgram().messages).ShownHistory() == stored.Name;
}

// The same without the result, for scripts.
void SetActiveForScript(StoredMessages& stored) {
  SetActive(stored);
}

}  // namespace

HOST_FUNCTION(int32_t, GetHistoryMessagesCount, ()) {
  return static_cast<int32_t>(Tree().MessageNames().size());
}

// Null when nothing is stored.
HOST_FUNCTION(StoredMessages*, GetHistoryMessages, (int32_t index)) {
  const std::vector<std::string> names = Tree().MessageNames();
  // This comes before the range check, so with nothing stored even index 0 gives null. With three
  // names, 0 to 2 are valid and 3 throws.
  if (names.empty()) return nullptr;
  if (index < 0 || index >= static_cast<int32_t>(names.size()))
    throw Exception(FromUnicode(u"メッセージ履歴の位置が範囲を超えています。"));
  return Named(names[index]);
}

HOST_FUNCTION(void, RemoveHistoryMessage, (StoredMessages & stored)) {
  // A copy is needed, since Named deletes the object behind stored and still uses the name
  // afterwards. The caller must not use stored again.
  const std::string name = stored.Name;
  Tree().RemoveMessages(name);
  Named(name);  // lets go of it
}

HOST_FUNCTION(StoredMessages*, GetActiveHistoryMessage, ()) {
  // Null too when the name shown is no longer in the tree.
  return Named(Needed(RunningProgram().messages).ShownHistory());
}

HOST_FUNCTION(std::string, GetHistoryMessageHint, (StoredMessages & stored)) {
  return stored.Name;
}

HOST_FUNCTION(int32_t, GetHistoryMessageCount, (StoredMessages & stored)) {
  return static_cast<int32_t>(Tree().MessagesNamed(stored.Name).size());
}

HOST_FUNCTION(std::string, GetHistoryMessageText, (StoredMessages & stored, int32_t index)) {
  return TextOf(Tree().MessagesNamed(stored.Name), index);
}

HOST_FUNCTION(int32_t, GetFilteredHistoryMessageCount, (StoredMessages & stored)) {
  // Goes with GetFilteredHistoryMessageText: both ask Shown, so their indexes agree as long as the
  // filter and the window stay the same.
  return static_cast<int32_t>(Shown(stored).size());
}

HOST_FUNCTION(std::string, GetFilteredHistoryMessageText, (StoredMessages & stored, int32_t index)) {
  return TextOf(Shown(stored), index);
}

PLUGIN_FUNCTION(SetActiveHistoryMessage, SetActive)

void AddStoredMessages() {
  INTERFACE_FUNCTION(SetActiveHistoryMessage, SetActive)
  SCRIPT_FUNCTION(SetActiveHistoryMessage, SetActiveForScript)
}

}  // namespace vexlor
