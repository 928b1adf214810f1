/*
 * Checks that the content of a pipe, which has no positions, can be read at an offset through the
 * descriptor ReadableAnywhere returns.
 */
#include "platform/read_file.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

namespace vexlor {

TEST(ReadFile, WhatComesFromStartToEndOnlyCanBeReadAnywhere) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_CLOEXEC), 0);
  ASSERT_EQ(write(ends[1], "one two", 7), 7);
  // While a write end is open, reading the pipe never reaches its end.
  close(ends[1]);
  const int file = ReadableAnywhere(ends[0]);
  char word[4] = {};
  EXPECT_EQ(pread(file, word, 3, 4), 3);
  EXPECT_STREQ(word, "two");
  EXPECT_EQ(lseek(file, 0, SEEK_CUR), 0);
  close(file);
}

}  // namespace vexlor
