/*
 * Checks how a history goes into a section of the registry and back, and how AddComboHistory
 * reorders the list of a combo box.
 */
#include "foundation/input_history.h"

#include <gmock/gmock.h>

#include <QComboBox>

#include "platform/registry.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

TEST(InputHistory, IsKeptInTheRegistry) {
  RegistryIniFile file("\\SOFTWARE\\Test\\Histories");
  EXPECT_THAT(ReadHistoryList(file, "Search", 100), ElementsAre());
  WriteHistoryList({"a", "b", "c", "d", "e"}, file, "Search");
  // The shorter list must clear what the longer one left, or Item3 and Item4 would remain.
  WriteHistoryList({"a", "x", "c"}, file, "Search");
  EXPECT_THAT(ReadHistoryList(file, "Search", 100), ElementsAre("a", "x", "c"));
  EXPECT_THAT(ReadHistoryList(file, "Search", 2), ElementsAre("a", "x"));
  EXPECT_FALSE(file.ValueExists("Search", "Item3"));
  // Only three items exist, so reading must not trust the count.
  file.WriteInteger("Search", "Count", 9);
  EXPECT_THAT(ReadHistoryList(file, "Search", 100), ElementsAre("a", "x", "c"));
}

TEST(InputHistory, PutsTheUsedTextFirst) {
  QComboBox box;
  box.setEditable(true);
  box.addItems({u"one"_s, u" "_s, u"two"_s, u"three"_s});
  SetHistoryMaxCount(3);
  auto use = [&](const QString& text) {
    box.setEditText(text);
    AddComboHistory(box);
    EXPECT_EQ(box.currentText(), text);
    QStringList items;
    for (int i = 0; i < box.count(); ++i) items += box.itemText(i);
    return items.join(u'|').toStdString();
  };
  // The used text moves to the front and the blank entry goes.
  EXPECT_EQ(use(u"two"_s), "two|one|three");
  EXPECT_EQ(use(u"new"_s), "new|two|one");
  EXPECT_EQ(use(u"  "_s), "new|two|one");
  // 1025 characters are too long to be kept, 1024 are not; the 8 more are "|new|two".
  EXPECT_EQ(use(QString(1025, u'x')), "new|two|one");
  EXPECT_EQ(use(QString(1024, u'x')).size(), 1024 + 8);
  // The limit outlasts this box, so later tests would keep only three entries.
  SetHistoryMaxCount(100);
}

}  // namespace
}  // namespace vexlor
