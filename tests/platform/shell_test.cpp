/*
 * Puts a script named xdg-open first in PATH and checks from which folder and with which argument
 * it is started, for a file and for a URL.
 */
#include "platform/shell.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/read_file.h"
#include "platform/text.h"

namespace vexlor {

// A desktop's "open" command that writes down what it was asked for.
TEST(Shell, OpensFilesFromTheirFolderAndUrlsFromNone) {
  QTemporaryDir temporary;
  const std::string folder = std::filesystem::canonical(temporary.path().toStdString()), log = folder + "/log";
  // The script writes to another name and then moves the file, so the loop in Asked can't read a
  // log that is half written.
  std::ofstream(folder + "/xdg-open") << "#!/bin/sh\nprintf '%s %s' \"$PWD\" \"$1\" > " << log << ".new\nmv " << log
                                      << ".new " << log << "\n";
  std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
  // The hyphen, the space and $(b) would show if the name were split or passed through a shell.
  std::ofstream(folder + "/-a $(b).txt") << "x";
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", QByteArray::fromStdString(folder) + ":" + path);

  const auto Asked = [&](const std::string& what) {
    std::filesystem::remove(log);
    EXPECT_TRUE(OpenWithShell(FromUtf8(what)));
    for (int i = 0; i < 500 && !std::filesystem::exists(log); ++i) usleep(10000);
    return ReadWholeFile(FromUtf8(log));
  };
  EXPECT_EQ(Asked(folder + "/-a $(b).txt"), folder + " " + folder + "/-a $(b).txt");
  EXPECT_EQ(Asked("https://example.org/?a=1&b"),
            std::filesystem::current_path().string() + " https://example.org/?a=1&b");
  EXPECT_FALSE(OpenWithShell(FromUtf8(folder + "/missing")));
  qputenv("PATH", path);
}

}  // namespace vexlor
