#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <utility>

namespace vexlor::SessionInterpreter {

// Keeps the room of objects that are gone for the next ones of their class: scripts make and lose very many. No more
// than a few thousand, so that a peak doesn't hold memory for ever.
template <class T>
class Recycled {
 public:
  static void* operator new(size_t size) {
    if (!free_ || size != sizeof(T)) return ::operator new(size);
    --count_;
    return std::exchange(free_, free_->next);
  }
  static void operator delete(void* room, size_t size) {
    if (count_ >= 4096 || size != sizeof(T)) return ::operator delete(room);
    ++count_;
    free_ = new (room) Room{free_};
  }

 private:
  struct Room {
    Room* next;
  };
  static inline Room* free_ = nullptr;
  static inline int count_ = 0;
};

// A small object that dies with its last holder. Scripts run on one thread, so counting is plain.
template <class T>
class Shared {
 public:
  Shared() = default;
  Shared(const Shared&) {}
  Shared& operator=(const Shared&) { return *this; }
  void Hold() { ++holders_; }
  void Drop() {
    if (--holders_ == 0) delete static_cast<T*>(this);
  }
  int32_t Holders() const { return holders_; }

 private:
  int32_t holders_ = 0;
};

// One holder of a Shared object, or none.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(T* object) : object_(object) {
    if (object_) object_->Hold();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  ~Ref() {
    if (object_) object_->Drop();
  }
  T* get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }
  // Gives the object away with its holder counted: the taker drops it.
  T* Give() { return std::exchange(object_, nullptr); }

 private:
  T* object_ = nullptr;
};

}  // namespace vexlor::SessionInterpreter
