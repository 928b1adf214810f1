#pragma once

#include <deque>
#include <functional>
#include <string>

#include "foundation/text_converter.h"

namespace vexlor {

// A window of some consecutive lines that slides forward through a text, so that a search can match over several
// lines without holding the whole text. It starts empty: call Fill, then Advance(1) until GetFilledCount is 0.
class TLineFeederBase {
 public:
  virtual ~TLineFeederBase() = default;

  virtual int GetTop() const = 0;  // the window's first line, counted in the text
  virtual int GetWindowSize() const = 0;
  virtual void SetWindowSize(int size) = 0;
  virtual int GetFilledCount() const = 0;
  virtual std::string GetLine(int index) const = 0;  // raises ERangeError outside the window
  virtual void Advance(int count) = 0;
  std::string GetText() const;  // the lines joined by CR LF
  void Fill() { Advance(GetWindowSize() - GetFilledCount()); }
};

// Over lines that are in memory, in whatever kind of list.
class TStringsLineFeeder : public TLineFeederBase {
 public:
  TStringsLineFeeder(std::function<int()> count, std::function<std::string(int)> line, int windowSize);

  int GetTop() const override { return top_; }
  int GetWindowSize() const override { return windowSize_; }
  void SetWindowSize(int size) override;
  int GetFilledCount() const override { return filled_; }
  std::string GetLine(int index) const override;
  void Advance(int count) override;

 private:
  std::function<int()> count_;
  std::function<std::string(int)> line_;
  int top_ = 0;
  int windowSize_;
  int filled_ = 0;
};

// Over the lines of a stream from its position on; a line ends at CR LF, CR or LF.
class TStreamLineFeeder : public TLineFeederBase {
 public:
  TStreamLineFeeder(TStream& stream, int windowSize, int bufferSize = 8192);

  int GetTop() const override { return top_; }
  int GetWindowSize() const override { return windowSize_; }
  void SetWindowSize(int size) override;
  int GetFilledCount() const override { return static_cast<int>(lines_.size()); }
  std::string GetLine(int index) const override;
  void Advance(int count) override;

  bool IsEnd() const { return input_.AtEnd(); }
  std::string ReadLine();

 protected:
  TStreamLineFeeder(std::unique_ptr<TStream> stream, int windowSize);

 private:
  std::unique_ptr<TStream> owned_;
  StreamByteArray input_;
  std::deque<std::string> lines_;
  int top_ = 0;
  int windowSize_;
};

using TBufferedStreamLineFeeder = TStreamLineFeeder;

// Over the lines of a file in its own character code, as the program's text.
class TConvStreamLineFeeder : public TStreamLineFeeder {
 public:
  TConvStreamLineFeeder(TStream& stream, const TTextConverter& converter, int windowSize);
};

}  // namespace vexlor
