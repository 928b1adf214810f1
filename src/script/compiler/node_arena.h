#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <type_traits>
#include <vector>

namespace vexlor::SessionInterpreter {

// Memory for what the grammar builds while it reads a statement. Reset gives all of it back at once.
class NodeArena {
 public:
  template <class T>
  T* Make(const T& value) {
    static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= alignof(std::max_align_t));
    return new (Allocate(sizeof(T))) T(value);
  }

  void Reset() {
    block_ = 0;
    used_ = 0;
  }

 private:
  static constexpr size_t kFirstBlock = 16384;

  void* Allocate(size_t size) {
    constexpr size_t kAlign = alignof(std::max_align_t);
    size = (size + kAlign - 1) / kAlign * kAlign;
    if (blocks_.empty() || used_ + size > kFirstBlock << block_) {
      if (!blocks_.empty()) ++block_;
      if (block_ == blocks_.size()) blocks_.emplace_back(new std::byte[kFirstBlock << block_]);
      used_ = 0;
    }
    void* place = blocks_[block_].get() + used_;
    used_ += size;
    return place;
  }

  std::vector<std::unique_ptr<std::byte[]>> blocks_;  // each twice as large as the one before
  size_t block_ = 0;
  size_t used_ = 0;
};

}  // namespace vexlor::SessionInterpreter
