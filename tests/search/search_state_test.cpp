/*
 * Checks that search settings survive a Save and a Load, that the search and replace types share
 * one stored state, that an older layout is still read, and that a failed write raises no
 * exception. The tests work on one registry key and don't clean up after themselves, so each
 * prepares what it depends on.
 */
#include "search/search_state.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(SearchState, ComesBackAndIsShared) {
  Registry().DeleteKey("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace");
  CTransitReplaceText first;
  first.Load();
  EXPECT_EQ(first.options, 0);
  EXPECT_EQ(first.modalTimeLag, 0);
  EXPECT_THAT(first.searchItems, IsEmpty());

  first.options = soWholeWord | soBackward | soConfirm;
  // Lossy encoding, unescaping or trimming would each change one of these items.
  first.searchItems = {FromUnicode(u"表示😀"), "\\r\\n", " a", "b", "c"};
  first.replaceItems = {"x"};
  first.selFloating = true;
  first.Save();

  CTransitSearchText search;
  search.Load();
  EXPECT_EQ(search.options, soWholeWord | soBackward);
  EXPECT_EQ(search.searchItems, first.searchItems);
  search.searchItems.resize(2);
  search.Set(soRegExp, true);
  search.Save();

  CTransitReplaceText again;
  again.Load();
  // The plain search loaded no soConfirm, yet its Save has kept that bit for the replace dialogs.
  EXPECT_EQ(again.options, soWholeWord | soRegExp | soBackward | soConfirm);
  EXPECT_EQ(again.searchItems.size(), 2u);
  EXPECT_THAT(again.replaceItems, ElementsAre("x"));
  EXPECT_TRUE(again.selFloating);
  CTransitReplaceFile files;
  files.Load();
  EXPECT_TRUE(files.openReplacedFiles);
}

TEST(SearchState, ReadsOlderHistories) {
  RegistryIniFile file("\\SOFTWARE\\Orvana\\VexlorTransition\\SearchAndReplace");
  file.EraseSection("SearchItems");
  file.WriteString("SearchItems", "Text", "one\r\ntwo");
  file.WriteString("Options", "ModalTimeLag", "soon");
  CTransitSearchText state;
  state.Load();
  EXPECT_THAT(state.searchItems, ElementsAre("one", "two"));
  EXPECT_EQ(state.modalTimeLag, 0);
  state.Save();
  // Save drops the single joined value, so the second Load reads the present layout.
  EXPECT_FALSE(file.ValueExists("SearchItems", "Text"));
  state.Load();
  EXPECT_THAT(state.searchItems, ElementsAre("one", "two"));
}

TEST(SearchState, AFullDiskStopsNoSearch) {
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  // Only the soft limit becomes 0; keeping the hard one lets the test raise it again.
  const rlimit full{0, limit.rlim_max};
  // By default this signal would end the process at the write.
  const auto before = signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  int errors = 0;
  SetErrorReporter([&](const std::string&, const std::string&) { ++errors; });
  CTransitSearchText state;
  state.searchItems = {"not kept"};
  EXPECT_NO_THROW(state.Save());
  EXPECT_NO_THROW(state.Save());
  QCoreApplication::processEvents();
  EXPECT_EQ(errors, 1);
  // The reporter refers to a local variable and mustn't outlive it.
  SetErrorReporter({});
  setrlimit(RLIMIT_FSIZE, &limit);
  signal(SIGXFSZ, before);
}

}  // namespace vexlor
