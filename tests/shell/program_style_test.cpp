/*
 * Polishes palettes and checks that a page colour too close to its window's is replaced, by white
 * in light palettes and a darker grey in dark ones.
 */
#include "shell/program_style.h"

#include <gtest/gtest.h>

namespace vexlor {
namespace {

TEST(ProgramStyle, PagesStandOutFromTheirWindow) {
  ProgramStyle style;
  const struct {
    const char *window, *page, *shown;
  } cases[] = {{"#efefef", "#fffff0", "#fffff0"},
               {"#202326", "#141618", "#141618"},
               {"#faf9f8", "#faf9f8", "#ffffff"},
               {"#faf9f8", "#f6f5f4", "#ffffff"},  // fields
               {"#323232", "#323232", "#242424"}};
  // A page of #fffff0 on #efefef differs enough and stays.
  for (const auto& [window, page, shown] : cases) {
    QPalette palette;
    palette.setColor(QPalette::Window, QColor(QLatin1String(window)));
    palette.setColor(QPalette::Base, QColor(QLatin1String(page)));
    style.polish(palette);
    EXPECT_EQ(palette.color(QPalette::Base).name().toStdString(), shown) << window << " " << page;
  }
}

}  // namespace
}  // namespace vexlor
