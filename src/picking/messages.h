#pragma once

#include <string>
#include <vector>

#include "picking/message_list.h"

namespace vexlor {

struct DocumentHost;

// The messages of compilers, tools, searches, scripts and plug-ins. All of it is for the main thread.
class Messages {
 public:
  explicit Messages(DocumentHost& host);

  TMessageList& List() { return list_; }
  // The name that the present messages have, and get when they are stored.
  std::string BufferName;

  // Called once, before the next message comes that is no output.
  std::function<void()> OnNext;

  // Each call raises its event once, however many lines it adds. An empty text is one empty line.
  // The oldest go when all together have become too large.
  void AppendMessage(std::string text);
  // The same for what a compiler or tool says: it speaks of the files as they were saved last.
  void AppendOutput(std::string text);
  void AppendMessageStrings(const std::vector<std::string>& lines);
  void AppendBlocks(const MessageBlocks& blocks);
  // The bold part by its first byte (from 1) and length. Without a line (0) the place comes from the text.
  void AppendBoldTagMessage(const std::string& text, int boldStart, int boldLength, const std::string& tagFile,
                            int tagLine);
  void AppendMessageObject(TBoldMessageObject& entry) { Append({&entry}, false); }
  // With `takeOver` the caller's references pass to the list.
  void Append(const TMessageList::Entries& entries, bool takeOver);
  void ClearMessages();

 private:
  void AddText(std::string text, double timeStamp);
  void AddBlocks(const MessageBlocks& blocks);
  void Appending();
  void Appended();

  DocumentHost& host_;
  TMessageList list_;
  bool raising_ = false;
};

}  // namespace vexlor
