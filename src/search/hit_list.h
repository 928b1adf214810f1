#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

class TBoldMessageObject;
struct DocumentHost;

// Makes the messages for what was found in one file: "file(line): text", with the found part to be highlighted. Any
// thread may do so.
class HitList {
 public:
  // Edits after that time (see EditClock) move the places.
  HitList(DocumentHost& host, std::string fileName, double timeStamp)
      : host_(host), fileName_(std::move(fileName)), timeStamp_(timeStamp) {}
  ~HitList();
  HitList(const HitList&) = delete;
  HitList& operator=(const HitList&) = delete;

  // The line counts from 1, the place in it from 0. Hits on one line follow one another and share its text.
  void Add(std::string_view lineText, int line, std::size_t start, std::size_t length);
  std::vector<TBoldMessageObject*> Take() { return std::move(entries_); }

 private:
  DocumentHost& host_;
  const std::string fileName_;
  const double timeStamp_;
  std::vector<TBoldMessageObject*> entries_;
  std::shared_ptr<const std::string> text_;  // of the last line
  std::size_t prefix_ = 0;                   // bytes before the line's own text
  int line_ = 0;
};

}  // namespace vexlor
