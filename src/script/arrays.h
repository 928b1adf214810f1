#pragma once

#include <cstdint>
#include <vector>

#include "script/value.h"

// What array variables hold. The machine reads these directly for speed; everyone else goes through TPoolVariable.
namespace vexlor::SessionInterpreter {

class TCentralInterpretativeLayer;

// No variable grows beyond 256 MB: a wrong index must not take all memory.
void CheckGrowth(uint64_t bytes);

// A vector that also gains and loses elements at its front cheaply.
template <class T>
class Elements {
 public:
  T* data() { return items_.data() + first_; }
  const T* data() const { return items_.data() + first_; }
  uint32_t size() const { return static_cast<uint32_t>(items_.size() - first_); }
  T& operator[](size_t index) { return items_[first_ + index]; }
  const T& operator[](size_t index) const { return items_[first_ + index]; }
  auto begin() { return items_.begin() + first_; }
  auto end() { return items_.end(); }
  auto begin() const { return items_.begin() + first_; }
  auto end() const { return items_.end(); }
  void push_back(T value) { items_.push_back(std::move(value)); }
  void resize(size_t count, const T& fill) { items_.resize(first_ + count, fill); }
  void insert(size_t index, T value) {
    if (index != 0 || size() == 0) {
      items_.insert(begin() + index, std::move(value));
      return;
    }
    if (first_ == 0) {
      first_ = size() / 2 + 1;
      items_.insert(items_.begin(), first_, T());
    }
    items_[--first_] = std::move(value);
  }
  void erase(size_t index, size_t count) {
    if (index != 0) {
      items_.erase(begin() + index, begin() + index + count);
      return;
    }
    for (size_t i = 0; i < count; ++i) items_[first_ + i] = T();
    first_ += count;
    if (first_ * 2 <= items_.size()) return;
    items_.erase(items_.begin(), begin());
    first_ = 0;
  }

 private:
  std::vector<T> items_;
  size_t first_ = 0;
};

struct IntegerArray {
  int32_t fill = 0;
  Elements<int32_t> items;
};

struct FloatArray {
  float fill = 0;
  Elements<float> items;
};

struct StringArray {
  Ref<ScriptString> fill;  // an element without a string is ""
  Elements<Ref<ScriptString>> items;
};

// Function ids + 1; the fill element is the array's function type.
struct FuncArray {
  int32_t fill = 0;
  Elements<int32_t> items;
};

// One counted reference on an object, or nil.
class InterpreterRef {
 public:
  InterpreterRef() = default;
  explicit InterpreterRef(TInterpreter* object);
  InterpreterRef(const InterpreterRef& other) : InterpreterRef(other.object_) {}
  InterpreterRef(InterpreterRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  InterpreterRef& operator=(InterpreterRef other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~InterpreterRef();
  TInterpreter* get() const { return object_; }

 private:
  TInterpreter* object_ = nullptr;
};

struct InterpreterArray {
  TCentralInterpretativeLayer* layer = nullptr;
  int32_t unitId = -1;  // whose objects the array holds; not a reference, so that a unit can have lists of its own kind
  Elements<InterpreterRef> items;
};

}  // namespace vexlor::SessionInterpreter
