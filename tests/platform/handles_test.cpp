/*
 * Checks that a handle leads back only to the object it was given for, under the right type, both
 * in a table of its own and in the shared one from Handles(), which objects derived from
 * KnownByNumber leave when they are destroyed.
 */
#include "platform/handles.h"

#include <gtest/gtest.h>

namespace vexlor {

TEST(Handles, OnlyLivingObjectsOfTheRightKindAreFound) {
  HandleTable table;
  int number = 1;
  double other = 2;
  const uint32_t handle = table.Add(&number);
  EXPECT_EQ(table.Add(&number), handle);
  EXPECT_EQ(&table.Get<int>(handle), &number);
  EXPECT_EQ(table.Find<double>(handle), nullptr);
  EXPECT_THROW(table.Get<int>(0), EInvalidHandle);
  EXPECT_THROW(table.Get<int>(0xFFFFFFFF), EInvalidHandle);
  EXPECT_EQ(table.Add<int>(nullptr), 0u);

  table.Remove(&number);
  table.Remove(&other);  // was never in it
  EXPECT_EQ(table.Find<int>(handle), nullptr);
  for (int i = 0; i < 5000; ++i) {  // places are used again, old numbers stay dead
    EXPECT_NE(table.Add(&other), handle);
    table.Remove(&other);
  }
  EXPECT_EQ(table.Find<double>(handle), nullptr);
}

TEST(Handles, ObjectsMayLeaveByThemselves) {
  struct Padding {
    virtual ~Padding() = default;
  };
  // Padding comes first, so the KnownByNumber part need not start at the object's address; removal
  // must still find what Add was given.
  struct Object : Padding, KnownByNumber {};
  uint32_t handle;
  {
    Object object;
    handle = Handles().Add(&object);
    // The copy was never added and must not disturb the original's entry.
    const Object copy = object;
    EXPECT_EQ(Handles().Find<Object>(handle), &object);
  }
  EXPECT_EQ(Handles().Find<Object>(handle), nullptr);
}

}  // namespace vexlor
