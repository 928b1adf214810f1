// The value stack and its registers.

#include <sys/mman.h>

#include <new>

#include "script/check.h"
#include "script/layer.h"
#include "script/machine.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// Room for the deepest recursion. The system gives memory only for what is touched.
static constexpr size_t kStackCells = 4'000'000;
// The mapping goes on past the cells that limit_ allows, so a write a little beyond limit_ still
// lands in the stack's own memory.
static constexpr size_t kStackRoom = kStackCells + 2 * kStackReserve;

void TCentralInterpretativeLayer::ReserveStack() {
  void* memory = mmap(nullptr, kStackRoom * sizeof(INTTYPEDATA), PROT_READ | PROT_WRITE,
                      MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (memory == MAP_FAILED) throw std::bad_alloc();
  cells_ = top_ = static_cast<INTTYPEDATA*>(memory);
  limit_ = cells_ + kStackCells;
}

void TCentralInterpretativeLayer::FreeStack() {
  munmap(cells_, kStackRoom * sizeof(INTTYPEDATA));
}

// A cell that is no variable moves in with the hold its giver had. Only variables, and what is
// read out of them, are retained here.
void TCentralInterpretativeLayer::Push(INTTYPEDATA cell, bool dereference) {
  if (dereference && cell.Type == TYPE_VARIABLE) {
    cell = cell.Variable->value;
    if (cell.Type >= TYPE_INTEGERARRAY) cell = INTTYPEDATA();
    if (cell.Type == TYPE_INTERPRETER) cell.Type = TYPE_AUTOINTERPRETER;
    RetainCell(cell);
  } else if (cell.Type == TYPE_VARIABLE) {
    RetainCell(cell);
  }
  *top_++ = cell;
}

int TCentralInterpretativeLayer::Pop(int n) {
  for (; n > 0 && top_ > cells_; --n) {
    // The top goes down before the release, since a release can run scripts that push cells of
    // their own.
    const INTTYPEDATA cell = *--top_;
    ReleaseCell(cell);
  }
  return StackCount();
}

void TCentralInterpretativeLayer::ClearStack() {
  Pop(StackCount());
  bp_ = 0;
  TrimStack();
}

void TCentralInterpretativeLayer::TrimStack() {
  // Whole pages, and never those in use.
  const uintptr_t begin = (reinterpret_cast<uintptr_t>(top_) + 0xFFFF) & ~uintptr_t(0xFFFF);
  const uintptr_t end = reinterpret_cast<uintptr_t>(cells_ + kStackRoom);
  if (begin < end) madvise(reinterpret_cast<void*>(begin), end - begin, MADV_DONTNEED);
}

void TCentralInterpretativeLayer::SetStackSlot(int offset, INTTYPEDATA cell) {
  INTTYPEDATA& slot = GetStackSlot(offset);
  if (slot.Type == TYPE_VARIABLE) return slot.Variable->Assign(cell);
  Push(cell, true);
  // The slot takes over the hold that Push made. The old cell is released last, when the slot is
  // valid again.
  const INTTYPEDATA old = std::exchange(slot, *--top_);
  ReleaseCell(old);
}

void TCentralInterpretativeLayer::BaseEnter() {
  // With 10 cells and bp_ at 4, this stores 4 at index 10 and sets bp_ to 11. BaseLeave pops down
  // to 11 cells, reads the 4 back and pops it, which leaves 10.
  Push(INTTYPEDATA::OfInteger(bp_));
  bp_ = StackCount();
}

void TCentralInterpretativeLayer::BaseLeave() {
  const int cnt = StackCount() - bp_;
  SCRIPT_ASSERT("TCentralInterpretativeLayer::BaseLeave", cnt >= 0);
  Pop(cnt);
  bp_ = GetStackVar(0).Integer;
  Pop(1);
}

}  // namespace vexlor::SessionInterpreter
