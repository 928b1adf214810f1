/*
 * Turns incoming text into blocks, one string with the ranges of its lines, adds them to the list
 * and tells plug-ins and scripts. Appending() runs before an addition and Appended() after it,
 * which also trims the list. Output of tools skips Appending(), so a waiting OnNext stays for the
 * next message of another kind.
 */
#include "picking/messages.h"

#include "documents/host.h"
#include "documents/message_entry.h"
#include "documents/window_group.h"
#include "foundation/text_helpers.h"

namespace vexlor {

// A program that writes without end must not take all memory, and neither must a day's searches.
constexpr std::size_t MostBytes = 100'000'000;

Messages::Messages(DocumentHost& host) : host_(host), list_(host) {}

void Messages::AppendMessage(std::string text) {
  Appending();
  AddText(std::move(text), EditClock());
}

void Messages::AppendOutput(std::string text) {
  AddText(std::move(text), host_.lastSaved);
}

void Messages::AddText(std::string text, double timeStamp) {
  if (text.empty()) text = "\n";
  auto block = std::make_shared<MessageBlock>();
  block->text = std::move(text);
  ForEachLine(block->text, [&](std::string_view line) {
    // Ranges count from the start of the block's own text: "ab\ncd" gives {0, 2} and {3, 2}.
    block->lines.push_back(
        {static_cast<std::uint32_t>(line.data() - block->text.data()), static_cast<std::uint32_t>(line.size())});
  });
  block->timeStamp = timeStamp;
  AddBlocks({std::move(block)});
}

void Messages::AppendMessageStrings(const std::vector<std::string>& lines) {
  if (lines.empty()) return;
  auto block = std::make_shared<MessageBlock>();
  for (const std::string& line : lines) {
    // The start is the size before the line is added: "ab" and "c" give {0, 2} and {2, 1} in
    // "abc", with no line ends between.
    block->lines.push_back({static_cast<std::uint32_t>(block->text.size()), static_cast<std::uint32_t>(line.size())});
    block->text += line;
  }
  block->timeStamp = EditClock();
  AppendBlocks({std::move(block)});
}

void Messages::AppendBlocks(const MessageBlocks& blocks) {
  Appending();
  AddBlocks(blocks);
}

void Messages::AddBlocks(const MessageBlocks& blocks) {
  list_.AddBlocks(blocks);
  Appended();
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
  // OnNext is emptied before it is called, so a message that it writes itself does not call it
  // again.
  if (const auto next = std::exchange(OnNext, nullptr)) next();
}

void Messages::Appended() {
  list_.KeepBelow(MostBytes);
  // Whoever answers a message with a message would never end.
  if (raising_) return;
  raising_ = true;
  // The guard resets the flag even if a handler throws; otherwise no later message would raise an
  // event.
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
