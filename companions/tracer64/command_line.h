#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace tracer {

// What the runner is asked to do: options, which begin with "/", and then the command.
struct Options {
  bool exceptions = false;     // report the signals that end programs
  bool debug = false;          // run the child under ptrace
  bool debugChildren = false;  // and what it starts
  bool window = false;         // the child is a program to look at: it writes as to a terminal
  bool shell = false;          // the command is a text for the command interpreter
  bool terminateAll = false;   // at the end stop everything the child has left running
  std::string terminateFile;   // stop when it exists
  std::string keepAliveFile;   // stop when it doesn't
  std::string input, output, error;
  std::set<std::uint64_t> restartAddresses, skipAddresses;

  std::vector<std::string> command;  // with `shell` one text
};

// The first argument may be "@" and the name of a parameter file, whose text then stands in its place. Raises
// std::runtime_error when that file cannot be read.
Options ParseArguments(const std::vector<std::string>& arguments);

// A word of a parameter file: without its quotes, and where it begins.
struct Word {
  std::string text;
  std::size_t begin;
};
std::vector<Word> SplitWords(std::string_view text);

// 0 when anything but hexadecimal digits is in the text.
std::uint64_t ParseHexAddress(std::string_view text);

}  // namespace tracer
