/*
 * Gives objects numbers that can be checked, and remembers which addresses were lent out. A number
 * leads to a place in the table, and it is good only while its generation and kind match that
 * place. Removing an object ends its numbers and its loans together. One lock guards the table,
 * except for a small per-thread memory of loans that a counter keeps up to date.
 */
#include "platform/handles.h"

#include "platform/text.h"

namespace vexlor {

namespace {

// A number is the generation above the slot, which counts from 1. It stays positive, as scripts expect.
constexpr int slotBits = 20;
// 20 bits of slot and 11 of generation make 31, which leaves the sign bit clear.
constexpr uint32_t slotMask = (1u << slotBits) - 1;
constexpr uint32_t generationMask = 0x7FF;

}  // namespace

KnownByNumber::~KnownByNumber() {
  // The pointer is null unless the object was given a number or lent, so other objects don't touch
  // the table.
  if (object_) Handles().Remove(object_);
}

uint32_t HandleTable::Add(void* object, std::type_index kind) {
  if (!object) return 0;
  const std::lock_guard lock(lock_);
  // An address asked for as another kind gets a second number, so the kind must match too.
  auto [first, last] = handles_.equal_range(object);
  for (; first != last; ++first)
    if (entries_[(first->second & slotMask) - 1].kind == kind) return first->second;

  uint32_t slot;
  // Places are reused late, so that an old number stays wrong for long.
  if (free_.size() > 1000 || entries_.size() >= slotMask) {
    if (free_.empty()) throw EInvalidHandle(FromUnicode(u"これ以上ハンドルを作成できません。"));
    slot = free_.front();
    free_.pop_front();
  } else {
    slot = static_cast<uint32_t>(entries_.size());
    entries_.emplace_back();
  }
  Entry& entry = entries_[slot];
  entry.object = object;
  entry.kind = kind;
  // The fifth place in its third use has index 4 and generation 2: 2 << 20 | 5 is 2097157. After
  // 2048 uses of a place its numbers repeat.
  uint32_t handle = (entry.generation & generationMask) << slotBits | (slot + 1);
  handles_.emplace(object, handle);
  return handle;
}

void* HandleTable::Find(uint32_t handle, std::type_index kind) const {
  const std::lock_guard lock(lock_);
  // For 0 this wraps round to the largest value, which is past the end, so 0 finds nothing.
  uint32_t slot = (handle & slotMask) - 1;
  if (slot >= entries_.size()) return nullptr;
  const Entry& entry = entries_[slot];
  bool alive = entry.kind == kind && (entry.generation & generationMask) == handle >> slotBits;
  return alive ? entry.object : nullptr;
}

void HandleTable::Lend(const void* object, std::type_index kind) {
  const std::lock_guard lock(lock_);
  lent_.emplace(object, kind);
}

// A parser is asked for at every character, so the last answers are kept until anything goes.
bool HandleTable::IsLent(const void* address, std::type_index kind) const {
  struct Answer {
    const HandleTable* table = nullptr;
    const void* address = nullptr;
    std::type_index kind = typeid(void);
    uint64_t removals = 0;
  };
  static thread_local Answer answers[8];
  Answer& answer = answers[reinterpret_cast<uintptr_t>(address) / 16 % std::size(answers)];
  // Read before the search: if something is removed meanwhile, the stored answer is already out of
  // date. Only a yes is stored, so a later loan is seen at once.
  const uint64_t removals = removals_;
  if (answer.table == this && answer.address == address && answer.removals == removals && answer.kind == kind)
    return true;
  const std::lock_guard lock(lock_);
  auto [first, last] = lent_.equal_range(address);
  for (; first != last; ++first) {
    if (first->second != kind) continue;
    answer = {this, address, kind, removals};
    return true;
  }
  return false;
}

void HandleTable::Remove(const void* object) {
  const std::lock_guard lock(lock_);
  // Drops the loans of every kind. The new count makes the answers kept by all threads useless.
  if (lent_.erase(object) > 0) ++removals_;
  auto [first, last] = handles_.equal_range(object);
  for (auto at = first; at != last; ++at) {
    uint32_t slot = (at->second & slotMask) - 1;
    entries_[slot].object = nullptr;
    // From here on the old number no longer matches, even when the place is used again.
    ++entries_[slot].generation;
    free_.push_back(slot);
  }
  handles_.erase(first, last);
}

void HandleTable::RaiseInvalid(uint32_t handle) {
  throw EInvalidHandle(FromUnicode(u"ハンドル %1 は、無効です。"_s.arg(handle)));
}

HandleTable& Handles() {
  static HandleTable table;
  return table;
}

}  // namespace vexlor
