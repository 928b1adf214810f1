#include "picking/messages.h"

#include "documents/host.h"
#include "documents/message_entry.h"
#include "documents/window_group.h"
#include "foundation/text_helpers.h"

namespace vexlor {

// A program that writes without end must not take all memory.
constexpr int MostLines = 5'000'000;

Messages::Messages(DocumentHost& host) : host_(host), list_(host) {}

void Messages::AppendMessage(std::string text) {
  Appending();
  if (text.empty()) text = "\n";
  list_.AddLines(std::move(text));
  if (list_.TotalCount() > MostLines) list_.RemoveOldest(MostLines / 10);
  Appended();
}

void Messages::AppendMessageStrings(std::vector<std::string> lines) {
  if (lines.empty()) return;
  TMessageList::Entries entries;
  const double now = EditClock();
  entries.reserve(lines.size());
  for (std::string& line : lines)
    entries.push_back(
        new TBoldMessageObject(host_, std::make_shared<const std::string>(std::move(line)), 1, 0, {}, 0, now));
  Append(entries, true);
}

void Messages::AppendBoldTagMessage(const std::string& text, int boldStart, int boldLength, const std::string& tagFile,
                                    int tagLine) {
  Append({new TBoldMessageObject(host_, text, boldStart, boldLength, tagFile, tagLine, true)}, true);
}

void Messages::Append(const TMessageList::Entries& entries, bool takeOver) {
  Appending();
  list_.AddRange(entries, takeOver);
  Appended();
}

void Messages::Appending() {
  if (const auto next = std::exchange(OnNext, nullptr)) next();
}

void Messages::Appended() {
  // Whoever answers a message with a message would never end.
  if (raising_) return;
  raising_ = true;
  const auto done = qScopeGuard([this] { raising_ = false; });
  if (host_.events.plugins) host_.events.plugins->Raise(PluginEvent::MessageAppended);
  if (host_.events.scripts) host_.events.scripts->FireScriptEvent("MESSAGE_APPEND");
}

void Messages::ClearMessages() {
  list_.Clear();
  BufferName.clear();
  host_.events.Raise(PluginEvent::MessagesCleared, "MESSAGE_CLEAR");
}

}  // namespace vexlor
