/*
 * Gives a file descriptor one owner at a time, which closes it at the end; -1 means none.
 */
#pragma once

#include <unistd.h>

#include <utility>

namespace tracer {

// Owns a file descriptor.
class File {
 public:
  File() = default;
  explicit File(int number) : number_(number) {}
  File(File&& other) : number_(std::exchange(other.number_, -1)) {}
  // The swap leaves the former descriptor with the other object, which closes it later.
  File& operator=(File&& other) {
    std::swap(number_, other.number_);
    return *this;
  }
  ~File() { Close(); }

  explicit operator bool() const { return number_ >= 0; }
  int Number() const { return number_; }
  void Close() {
    if (number_ >= 0) close(std::exchange(number_, -1));
  }

 private:
  int number_ = -1;
};

}  // namespace tracer
