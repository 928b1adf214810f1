/*
 * Keeps lists of earlier inputs, both in the registry and in combo boxes. A stored list is a
 * section with a Count and the values Item0, Item1 and so on, which reading and writing must agree
 * on. The combo functions work on the box alone; storing its texts is up to the caller.
 */
#include "foundation/input_history.h"

#include "foundation/dialog_look.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int kLongestText = 1024;  // bytes
int historyMaxCount = 100;

std::string ItemName(int index) {
  return "Item" + std::to_string(index);
}

}  // namespace

int HistoryMaxCount() {
  return historyMaxCount;
}
void SetHistoryMaxCount(int count) {
  historyMaxCount = count;
}

std::vector<std::string> ReadHistoryList(const RegistryIniFile& file, std::string_view section, int maxCount) {
  std::vector<std::string> list;
  // A negative Count gives an empty list. Empty items are skipped, so the result can be shorter
  // than Count.
  const int count = std::min(file.ReadInteger(section, "Count", 0), maxCount);
  for (int i = 0; i < count; ++i) {
    std::string item = file.ReadString(section, ItemName(i), "");
    if (!item.empty()) list.push_back(std::move(item));
  }
  return list;
}

void WriteHistoryList(const std::vector<std::string>& list, RegistryIniFile& file, std::string_view section) {
  Registry::Batch batch;
  const int count = static_cast<int>(list.size()), oldCount = file.ReadInteger(section, "Count", 0);
  for (int i = 0; i < count; ++i) {
    // A missing value reads as "", which would pass for a stored empty text, hence the extra test.
    if (!file.ValueExists(section, ItemName(i)) || file.ReadString(section, ItemName(i), "") != list[i]) {
      file.WriteString(section, ItemName(i), list[i]);
    }
  }
  if (count != oldCount || !file.ValueExists(section, "Count")) file.WriteInteger(section, "Count", count);
  // Going from 5 texts to 3 deletes Item3 and Item4, which is why the old count is read before it
  // is overwritten.
  for (int i = count; i < oldCount; ++i) file.DeleteKey(section, ItemName(i));
  batch.Commit();
}

void AddComboHistory(QComboBox& box) {
  const QString text = box.currentText();
  if (text.trimmed().isEmpty() || FromUnicode(text).size() > kLongestText) return;
  const QSignalBlocker quiet(box);  // the text in the box stays the same
  // Backward, so that a removal doesn't shift the entries still to be visited.
  for (int i = box.count() - 1; i >= 0; --i) {
    if (box.itemText(i) == text || box.itemText(i).trimmed().isEmpty()) box.removeItem(i);
  }
  box.insertItem(0, text);
  while (box.count() > historyMaxCount) box.removeItem(box.count() - 1);
  box.setCurrentIndex(0);
  if (box.isEditable()) box.setEditText(text);
}

void ComboHintFromSelection(QComboBox& box) {
  // HintText keeps Qt from taking the text for markup.
  const QString text = box.currentIndex() < 0 ? QString() : box.itemText(box.currentIndex());
  box.setToolTip(HintText(text));
}

}  // namespace vexlor
