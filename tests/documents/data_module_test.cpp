/*
 * Builds the data module from settings put in the registry beforehand, then reads the log files it
 * leaves behind. The registry key is closed before the module is constructed, and the module is
 * destroyed before the files are read, because the closing line of a log is written no later than
 * that.
 */
#include "documents/data_module.h"

#include <gtest/gtest.h>

#include "platform/read_file.h"
#include "platform/registry.h"
#include "test_host.h"

namespace vexlor {
namespace {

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
    // An empty name ends logging, so the next line goes to no file.
    services.SetStatusLogFileName("");
    services.WriteStatusLog("unheard");
  }
  Registry().DeleteKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Extra");
  const std::string number = std::to_string(QCoreApplication::applicationPid());
  auto lines = [](const std::string& file) { return ToUnicode(ReadWholeFile(file)).split(u"\r\n"_s); };
  const QStringList log = lines(first);
  // Start, message and finish make three lines, and the split adds an empty piece behind the last
  // line end. The second log has no message, so it gives 3.
  ASSERT_EQ(log.size(), 4);
  EXPECT_TRUE(log[0].endsWith(ToUnicode("[" + number + "] -- Logging started (PID:" + number + ") --")));
  EXPECT_EQ(log[1], ToUnicode("2024/01/02 03:04:05.006 [" + number + "] Opened abc"));
  EXPECT_TRUE(log[2].endsWith(ToUnicode("[" + number + "] -- Logging finished (PID:" + number + ") --")));
  EXPECT_EQ(lines(second).size(), 3);
}

}  // namespace
}  // namespace vexlor
