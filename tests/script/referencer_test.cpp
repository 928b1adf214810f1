/*
 * Checks, with a subclass that notes its calls, that a counted object gets ready, releases its
 * references and is deleted with its last holder, and that Release doesn't delete one that isn't
 * owned.
 */
#include "script/referencer.h"

#include <gtest/gtest.h>

#include <string>

namespace vexlor {

struct Noting : TReferencer {
  explicit Noting(std::string& heard) : heard(heard) {}
  ~Noting() override { heard += "gone"; }
  void BeforeDestruction() override { heard += "before "; }
  void ReleaseReferences() override { heard += "release "; }
  std::string& heard;
};

TEST(Referencer, EndsWithItsLastHolder) {
  std::string heard;
  auto* const object = new Noting(heard);
  object->AddRef(2);
  EXPECT_FALSE(object->Release());
  EXPECT_EQ(heard, "");
  // Taking back five, more than were added, still ends it once.
  EXPECT_TRUE(object->Release(5));
  EXPECT_EQ(heard, "before release gone");

  heard.clear();
  {
    Noting ofSomebody(heard);
    ofSomebody.owned = false;
    EXPECT_FALSE(ofSomebody.Release());
    EXPECT_EQ(heard, "before ");
  }
}

}  // namespace vexlor
