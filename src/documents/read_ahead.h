#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "foundation/text_converter.h"

namespace vexlor {

// A file as it was read ahead.
struct ReadAheadFile {
  // The program's text with its code in `converter`, or, when not converted, the bytes of the file.
  std::string text;
  bool converted = false;
  TTextConverter converter;
  std::string lineEnds;  // of that text, as in JConvert::FileToInner
};

// Reads files on a thread of its own before they are needed. It stops for a while when much waits to be fetched.
class TFileReadAheadThread {
 public:
  TFileReadAheadThread();
  ~TFileReadAheadThread();
  TFileReadAheadThread(const TFileReadAheadThread&) = delete;
  TFileReadAheadThread& operator=(const TFileReadAheadThread&) = delete;

  // Whether character codes are recognized, and how, as the project's options say.
  void SetOptions(TORVConfigElement& options);
  // From now on files are converted too. Not before the options of the detection itself are in force.
  void StartConversion();
  // An urgent file comes first. The code is the one that the project gives the file, empty to recognize it.
  void AddFile(const std::string& fileName, bool urgent = false, const std::string& charCode = {});

 private:
  friend class TFileReadAheadCache;

  // What tells one state of a file from another.
  struct State {
    std::uint64_t device = 0;
    std::uint64_t file = 0;
    std::int64_t size = -1;
    std::int64_t time = 0;
    bool operator==(const State&) const = default;
  };
  struct Entry {
    std::string charCode;
    bool reading = false;
    // Taken before the file was read.
    State state;
    std::unique_ptr<ReadAheadFile> file;
  };

  static State StateOf(const std::string& fileName);
  std::unique_ptr<ReadAheadFile> Fetch(const std::string& fileName);
  void Execute();

  std::mutex mutex_;
  std::condition_variable work_;
  std::condition_variable read_;
  std::deque<std::string> requests_;
  std::unordered_map<std::string, Entry> entries_;
  // What was read and not fetched yet.
  size_t waitingBytes_ = 0;
  bool recognize_ = true;
  bool convert_ = false;
  bool ending_ = false;
  TTextConverter converter_;
  std::thread thread_;
};

// The readers at work. Whoever opens a file asks here first.
class TFileReadAheadCache {
 public:
  // The reader works as long as its maker holds it.
  std::shared_ptr<TFileReadAheadThread> AddThread();

  // Hands over the file as it is on the disk now, or null when no reader has it: then read it yourself. Waits only
  // while the file is just being read. Any thread may call this.
  std::unique_ptr<ReadAheadFile> FindStream(const std::string& fileName);

 private:
  std::mutex mutex_;
  std::vector<std::weak_ptr<TFileReadAheadThread>> threads_;
};

}  // namespace vexlor
