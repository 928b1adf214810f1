/*
 * Checks that Listeners calls functions in the order of their addition and skips those whose owner
 * is gone, even one deleted during the call.
 */
#include "foundation/listeners.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace vexlor {
namespace {

TEST(Listeners, HearInTheOrderInWhichTheyCameForAsLongAsTheirOwnersLive) {
  std::string heard;
  Listeners<char> event;
  auto first = std::make_unique<QObject>(), second = std::make_unique<QObject>();
  event.Add(first.get(), [&](char c) {
    heard += c;
    second.reset();  // while the event goes on
  });
  event.Add(second.get(), [&](char) { heard += "gone"; });
  event.Add(first.get(), [&](char c) { heard += static_cast<char>(c + 1); });
  // Gives "a" and "b"; the second owner dies in between.
  event('a');
  first.reset();
  event('x');
  EXPECT_EQ(heard, "ab");
}

}  // namespace
}  // namespace vexlor
