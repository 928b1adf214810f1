#pragma once

#include <poll.h>

#include <string>
#include <string_view>

#include "companions/tracer64/file.h"

namespace tracer {

// Copies what arrives at one descriptor to another, without ever waiting for either of them. When one side ends, the
// other is closed.
class Relay {
 public:
  Relay(File from, File to);

  // The next event that it can go on with.
  pollfd Wait() const;
  void Continue(short events);

  // Puts a text between two chunks, after what has been written so far.
  void Insert(std::string_view text);
  // From now on it copies only what has been written by now: a process that lives on may hold the pipe open.
  void Finish();
  bool Finished() const { return !from_ && pending_.empty(); }
  // What it has read from, when it has finished before that was closed.
  File& Rest() { return rest_; }

 private:
  void Read();
  void Write();

  File from_, to_, rest_;
  std::size_t mostAtOnce_;  // to write
  std::string pending_;
  std::size_t written_ = 0;                          // of the pending bytes
  std::size_t left_ = static_cast<std::size_t>(-1);  // bytes to read yet
};

}  // namespace tracer
