#include "host_functions/file_texts.h"

#include "platform/text.h"

namespace vexlor {

std::string ToFileText(std::string_view text) {
  bool lost = false;
  std::string bytes = ToShiftJis(text, &lost);
  return lost ? ToStored(text) : bytes;
}

std::string FromFileText(std::string_view bytes) {
  return FromStored(FromShiftJis(bytes));
}

}  // namespace vexlor
