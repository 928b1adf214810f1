#include "search/hit_list.h"

#include "documents/message_entry.h"

namespace vexlor {

HitList::~HitList() {
  for (TBoldMessageObject* entry : entries_) entry->Release();
}

void HitList::Add(std::string_view lineText, int line, std::size_t start, std::size_t length) {
  if (std::exchange(line_, line) != line || !text_) {
    std::string text = fileName_ + "(" + std::to_string(line) + "): ";
    prefix_ = text.size();
    text += lineText;
    std::replace_if(
        text.begin() + static_cast<std::ptrdiff_t>(prefix_), text.end(), [](char c) { return c >= 0 && c < ' '; }, ' ');
    text_ = std::make_shared<const std::string>(std::move(text));
  }
  entries_.push_back(new TBoldMessageObject(host_, text_, static_cast<int>(prefix_ + start + 1),
                                            static_cast<int>(length), fileName_, line, timeStamp_));
}

}  // namespace vexlor
