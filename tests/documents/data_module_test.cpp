#include "documents/data_module.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "documents/todo_scheduler.h"
#include "platform/read_file.h"
#include "platform/registry.h"
#include "test_host.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

TEST(DataModule, WritesTheStatusLogFromStartToEnd) {
  QTemporaryDir folder;
  const std::string first = FromUnicode(folder.path()) + "/first.log",
                    second = FromUnicode(folder.path()) + "/second.log";
  {
    Registry key;
    key.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Extra", true);
    key.WriteInteger("OutputStatusLog", 1);
    key.WriteString("StatusLogFileName", first);
    key.WriteInteger("FileReadAheadCaching", 1);
    key.WriteInteger("NotifyFilesBackground", 1);
  }
  {
    TVexlorDataModule services;
    EXPECT_TRUE(services.ReadAheadCache() && services.FileNotifier());
    services.WriteStatusLog("Opened abc", QDateTime({2024, 1, 2}, {3, 4, 5, 6}));
    services.SetStatusLogFileName(second);
    services.SetStatusLogFileName("");
    services.WriteStatusLog("unheard");
  }
  Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Extra");
  const std::string number = std::to_string(QCoreApplication::applicationPid());
  auto lines = [](const std::string& file) { return ToUnicode(ReadWholeFile(file)).split(u"\r\n"_qs); };
  const QStringList log = lines(first);
  ASSERT_EQ(log.size(), 4);
  EXPECT_TRUE(log[0].endsWith(ToUnicode("[" + number + "] -- Logging started (PID:" + number + ") --")));
  EXPECT_EQ(log[1], ToUnicode("2024/01/02 03:04:05.006 [" + number + "] Opened abc"));
  EXPECT_TRUE(log[2].endsWith(ToUnicode("[" + number + "] -- Logging finished (PID:" + number + ") --")));
  EXPECT_EQ(lines(second).size(), 3);
}

// Counts as a running recognizer from its start until the test ends it.
class SlowAnchors : public DocumentAnchors {
 public:
  SlowAnchors(std::vector<std::string>& started, TMDIChildWrapper& document) : started_(started), document_(document) {}
  void RequestRecognize() override { started_.push_back(GetDocumentFileName(document_)); }

 private:
  std::vector<std::string>& started_;
  TMDIChildWrapper& document_;
};

TEST(TodoScheduler, StartsWaitingDocumentsByNameAsOthersEnd) {
  std::vector<std::string> started;
  int ended = 0;
  TestHost test;
  test.host.environment.recognizeMaxActive = 2;
  test.host.createAnchors = [&](TMDIChildWrapper& document) {
    return std::make_unique<SlowAnchors>(started, document);
  };
  test.host.runningRecognizers = [&] { return static_cast<int>(started.size()) - ended; };
  for (const char* name : {"x/e", "d", "y/B", "a", "closed", "c"}) test.NewDocument(name, "", false);
  for (TMDIChildWrapper* document : test.documents) document->TimerTick();
  test.documents[3]->TimerTick();
  EXPECT_THAT(started, ElementsAre("x/e", "d"));
  delete test.documents[4];
  while (test.host.todoScheduler) {
    ++ended;
    test.host.todoScheduler->StartBatch();
    if (test.host.todoScheduler->IsEmpty()) break;
  }
  EXPECT_THAT(started, ElementsAre("x/e", "d", "a", "y/B", "c"));
}

}  // namespace
}  // namespace vexlor
