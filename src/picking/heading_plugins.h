#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

namespace vexlor {

class TMDIChildWrapper;

// A plug-in that looks for the headings of one text. It hears of all lines in their order, on any one thread, and is
// done when this object goes.
class HeadingRun {
 public:
  virtual ~HeadingRun() = default;
  virtual void Line(int line, const std::string& text) = 0;

  // By which the plug-in names this run when it tells what it has found.
  const std::uint32_t Id = ++lastId_;

 private:
  static inline std::atomic<std::uint32_t> lastId_ = 0;
};

// The plug-ins that know the headings of some kinds of files.
class HeadingPlugins {
 public:
  virtual ~HeadingPlugins() = default;
  // On the main thread. Null when no plug-in, but expressions find the headings of this document.
  virtual std::unique_ptr<HeadingRun> Begin(TMDIChildWrapper& document) = 0;
};

// What a plug-in tells from within HeadingRun::Line. Whatever else it tells, by the number of an earlier run perhaps,
// is ignored.
void TellHeading(std::uint32_t run, int line, std::string text);
// There is a comment at this byte; -1 makes a heading of the whole line. True when that is a mark or heading.
bool TellComment(std::uint32_t run, int line, int byte);

}  // namespace vexlor
