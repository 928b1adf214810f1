/*
 * Moves bytes between two descriptors through one buffer, pending_. The caller polls what Wait
 * names and hands the events to Continue, which makes one read or one write. Continue reads only
 * when the buffer is empty, so a slow reader holds back the source.
 */
#include "companions/tracer64/relay.h"

#include <fcntl.h>
#include <sys/ioctl.h>

#include <algorithm>
#include <cerrno>
#include <climits>

namespace tracer {

namespace {

constexpr std::size_t ChunkSize = 1 << 18;

std::size_t Available(const File& file) {
  int bytes = 0;
  return ioctl(file.Number(), FIONREAD, &bytes) == 0 && bytes > 0 ? bytes : 0;
}

bool IsPassing(int error) {
  return error == EINTR || error == EAGAIN;
}

}  // namespace

// A pipe that is ready takes this much at once without waiting.
Relay::Relay(File from, File to)
    : from_(std::move(from)),
      to_(std::move(to)),
      mostAtOnce_(fcntl(to_.Number(), F_GETFL) & O_NONBLOCK ? ChunkSize : PIPE_BUF) {}

// Once the relay has finished and closed both, the number is -1, which poll skips.
pollfd Relay::Wait() const {
  if (!pending_.empty()) return {to_.Number(), POLLOUT, 0};
  return {from_.Number(), POLLIN, 0};
}

void Relay::Continue(short events) {
  if (!events) return;
  if (pending_.empty()) {
    Read();
  } else {
    Write();
  }
  if (Finished()) to_.Close();
}

void Relay::Read() {
  const std::size_t before = pending_.size();
  pending_.resize(before + std::min(left_, ChunkSize));
  const ssize_t count = read(from_.Number(), pending_.data() + before, pending_.size() - before);
  const bool ended = count == 0 || (count < 0 && !IsPassing(errno));
  pending_.resize(before + std::max<ssize_t>(count, 0));
  left_ -= std::max<ssize_t>(count, 0);
  if (ended) from_.Close();
  // A limit set by Finish can run out while the source is still open, so it is kept for Rest
  // rather than closed.
  if (left_ == 0) rest_ = std::move(from_);
}

void Relay::Write() {
  const std::size_t size = std::min(pending_.size() - written_, mostAtOnce_);
  const ssize_t count = write(to_.Number(), pending_.data() + written_, size);
  if (count >= 0) {
    written_ += count;
  } else if (!IsPassing(errno)) {  // nobody reads it any more, and the writer is to know
    from_.Close();
    // Counting the rest as written empties the buffer below, so that the relay can finish.
    written_ = pending_.size();
  }
  if (written_ < pending_.size()) return;
  pending_.clear();
  written_ = 0;
}

void Relay::Insert(std::string_view text) {
  if (!to_) return;
  // What already waits in the source goes before the text; without the check, this read could
  // block.
  if (from_ && Available(from_) > 0) Read();
  pending_ += text;
}

void Relay::Finish() {
  if (from_ && isatty(from_.Number())) {  // it doesn't tell how much it holds
    pollfd source = {from_.Number(), POLLIN, 0};
    while (from_ && pending_.size() < ChunkSize && poll(&source, 1, 0) > 0 && source.revents & POLLIN) Read();
    left_ = 0;
  }
  // With 5000 bytes in the pipe, left_ becomes 5000, and later arrivals stay unread.
  left_ = std::min(left_, Available(from_));
  if (left_ == 0) rest_ = std::move(from_);
}

}  // namespace tracer
