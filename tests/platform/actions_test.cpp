/*
 * Checks that an action runs only while it has a handler and is enabled, and that a menu destroys
 * just its own items.
 */
#include <gtest/gtest.h>

#include "platform/actions.h"

namespace vexlor {
namespace {

TEST(Actions, RunOnlyWhileTheyCan) {
  TAction action("Save1");
  EXPECT_FALSE(action.Execute());
  EXPECT_FALSE(action.Enabled());

  int runs = 0;
  bool able = true;
  action.OnExecute = [&] { ++runs; };
  // Execute asks this first: "able" changes without a call to SetEnabled, and the second run is
  // refused.
  action.OnUpdate = [&](TAction& self) { self.SetEnabled(able); };
  EXPECT_TRUE(action.Execute());
  able = false;
  EXPECT_FALSE(action.Execute());
  EXPECT_EQ(runs, 1);
}

TEST(MenuItems, OutliveTheMenuWhenTheyBelongToSomeoneElse) {
  TMenuItem scripts(u"script"_s);
  {
    TMenuItem menu;
    std::weak_ptr<TMenuItem> own = menu.Add(u"own"_s).Watch();
    menu.Insert(0, scripts);
    EXPECT_EQ(scripts.Parent(), &menu);
    // Destroys "own" but merely detaches "scripts".
    menu.Clear();
    EXPECT_TRUE(own.expired());
    EXPECT_EQ(scripts.Parent(), nullptr);
    menu.Insert(-1, scripts);
  }
  EXPECT_EQ(scripts.Parent(), nullptr);
  EXPECT_EQ(scripts.Caption(), u"script");
}

}  // namespace
}  // namespace vexlor
