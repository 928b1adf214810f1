/*
 * Offers a text as a window of lines that moves forward, either over a list reached through
 * callbacks or over a stream read line by line. Advance first fills the window and then slides it;
 * top_ counts the lines that have left it. Near the end the window shrinks, and GetLine accepts
 * only indexes within the filled part.
 */
#include "foundation/line_feeders.h"

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

namespace {

void CheckLine(int index, int count) {
  if (index < 0 || index >= count) throw ERangeError(FromUnicode(u"フィーダの範囲が許される範囲を超えています."));
}

}  // namespace

std::string TLineFeederBase::GetText() const {
  std::string text;
  for (int index = 0; index < GetFilledCount(); ++index) {
    if (index > 0) text += "\r\n";
    text += GetLine(index);
  }
  return text;
}

TStringsLineFeeder::TStringsLineFeeder(std::function<int()> count, std::function<std::string(int)> line, int windowSize)
    : count_(std::move(count)), line_(std::move(line)), windowSize_(std::max(windowSize, 1)) {}

void TStringsLineFeeder::SetWindowSize(int size) {
  windowSize_ = std::max(size, 1);
  // The count is asked for anew, so a list that has become shorter shortens the window too.
  filled_ = std::min({filled_, windowSize_, count_() - top_});
}

std::string TStringsLineFeeder::GetLine(int index) const {
  CheckLine(index, filled_);
  return line_(top_ + index);
}

// The window fills first, then it slides, and it gets shorter at the end of the list.
void TStringsLineFeeder::Advance(int count) {
  if (count == 0) return;
  int available = count_() - top_;
  int capacity = std::min(windowSize_, available);
  // One call moves by no more than a window, however large the count.
  count = std::min(count, capacity);
  if (filled_ < capacity) {
    int filled = filled_ + count;
    filled_ = std::min(filled, capacity);
    // What is left after filling slides the window: with 2 of 3 lines filled, a step of 2 fills
    // one and moves top_ by one.
    count = filled - filled_;
  }
  top_ += std::min(available, count);
  filled_ = std::min({filled_, windowSize_, count_() - top_});
}

TStreamLineFeeder::TStreamLineFeeder(TStream& stream, int windowSize, int bufferSize)
    : input_(stream, bufferSize), windowSize_(std::max(windowSize, 1)) {}

// The reader is given *owned_, since `stream` is empty once it has been moved.
TStreamLineFeeder::TStreamLineFeeder(std::unique_ptr<TStream> stream, int windowSize)
    : owned_(std::move(stream)), input_(*owned_), windowSize_(std::max(windowSize, 1)) {}

void TStreamLineFeeder::SetWindowSize(int size) {
  windowSize_ = std::max(size, 1);
  for (; GetFilledCount() > windowSize_; ++top_) lines_.pop_front();
}

std::string TStreamLineFeeder::GetLine(int index) const {
  CheckLine(index, GetFilledCount());
  return lines_[index];
}

void TStreamLineFeeder::Advance(int count) {
  // As over a list: a short text fills the window as far as it goes, and only further steps take lines away.
  int held = GetFilledCount(), read = 0;
  // Each line read pushes the oldest out once the window is full, which SetWindowSize does.
  for (; read < count && !IsEnd(); ++read) {
    lines_.push_back(ReadLine());
    SetWindowSize(windowSize_);
  }
  int steps = std::min({count, windowSize_, held + read});
  for (; steps > read && !lines_.empty(); --steps, ++top_) lines_.pop_front();
}

std::string TStreamLineFeeder::ReadLine() {
  std::string line;
  // A line can span several buffers, so pieces are added until a line end or the end of the
  // stream.
  while (!IsEnd()) {
    std::string_view window = input_.Peek();
    size_t length = std::min(window.find_first_of("\r\n"), window.size());
    line += window.substr(0, length);
    bool ended = length < window.size();
    bool cr = ended && window[length] == '\r';
    input_.Skip(length + ended);
    // Peeks again because the "\n" of a "\r\n" may lie in the next buffer; the pair counts as one
    // line end.
    if (cr && input_.Peek().starts_with('\n')) input_.Skip(1);
    if (ended) break;
  }
  return line;
}

namespace {

// Converts the rest of the stream in one go, so no character is cut at a buffer's edge; the text
// is held in memory as a whole.
std::unique_ptr<TStream> Converted(TStream& stream, const TTextConverter& converter) {
  auto text = std::make_unique<TVectorStream>();
  text->GetMemory() = converter.ToInternal(stream.ReadRest());
  return text;
}

}  // namespace

// The source is read during construction; afterwards the feeder works on the converted text, which
// it owns.
TConvStreamLineFeeder::TConvStreamLineFeeder(TStream& stream, const TTextConverter& converter, int windowSize)
    : TStreamLineFeeder(Converted(stream, converter), windowSize) {}

}  // namespace vexlor
