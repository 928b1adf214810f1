/*
 * Selects items at different depths of a narrow tree and checks how far it scrolls sideways for
 * each. It moves just far enough to show the end of a name, but never so far that the beginning is
 * lost.
 */
#include "controls/side_tree.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QScrollBar>

namespace vexlor {
namespace {

TEST(SideTree, ScrollsSidewaysAsFarAsItTakesToReadAName) {
  SideTree tree;
  tree.resize(200, 200);
  auto* top = new QTreeWidgetItem(&tree, {u"top"_s});
  QTreeWidgetItem* item = top;
  for (int depth = 0; depth < 5; ++depth) item = new QTreeWidgetItem(item, {u"folder"_s});
  auto* file = new QTreeWidgetItem(item, {u"event_355.lua"_s});
  auto* shallow = new QTreeWidgetItem(top, {u"a.c"_s});
  auto* longOne = new QTreeWidgetItem(item, {QString(100, u'x')});
  tree.expandAll();
  tree.show();
  QApplication::processEvents();
  // Selecting does the scrolling, so the position is read afterwards, measured in the visible
  // area.
  const auto left = [&](QTreeWidgetItem* shown) {
    tree.setCurrentItem(shown);
    return tree.visualItemRect(shown).left();
  };
  EXPECT_GE(left(file), tree.indentation());
  EXPECT_EQ(tree.TextRect(*file).right() + 1, tree.viewport()->width());
  // This name is wider than the view, so its beginning wins and its end stays outside.
  EXPECT_EQ(left(longOne), tree.indentation());
  // A shallow item brings the view back to where it started: one step for the root level, one for
  // its own.
  EXPECT_EQ(left(shallow), 2 * tree.indentation());
  EXPECT_EQ(left(top), tree.indentation());
  EXPECT_EQ(tree.horizontalScrollBar()->value(), 0);
}

}  // namespace
}  // namespace vexlor
