#include "platform/large_text.h"

#include <sys/mman.h>

namespace vexlor {

std::string ReserveText(size_t size) {
  std::string text;
  text.reserve(size);
  constexpr uintptr_t hugePage = 1 << 21;
  uintptr_t begin = (reinterpret_cast<uintptr_t>(text.data()) + hugePage - 1) / hugePage * hugePage;
  uintptr_t end = (reinterpret_cast<uintptr_t>(text.data()) + size) / hugePage * hugePage;
  // Without them everything works as well.
  if (end > begin) madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
  return text;
}

}  // namespace vexlor
