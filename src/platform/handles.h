#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "platform/errors.h"
#include "platform/known_by_number.h"

namespace vexlor {

VEXLOR_EXCEPTION(EInvalidHandle, Exception);

// Scripts hold objects as 32-bit numbers. A number names a place in this table and how often that place was used
// before, so a number of an object that is gone, or of another kind, is an error and never a stray pointer.
// An object has one number for as long as it is in the table.
//
// Plug-ins hold the same objects by their addresses. The table knows which of them they were given.
class HandleTable {
 public:
  // The object's number, given out at the first call; 0 for null. The kind is the type it is asked for as.
  template <class T>
  uint32_t Add(T* object) {
    Mark(object);
    return Add(object, typeid(T));
  }

  // The object behind the number, null when the number is not of a living object of that kind.
  template <class T>
  T* Find(uint32_t handle) const {
    return static_cast<T*>(Find(handle, typeid(T)));
  }

  // The same, but a wrong number raises EInvalidHandle.
  template <class T>
  T& Get(uint32_t handle) const {
    T* object = Find<T>(handle);
    if (!object) RaiseInvalid(handle);
    return *object;
  }

  // Gives the object to a plug-in by its address.
  template <class T>
  T* Lend(T* object) {
    if (object && !IsLent(object)) {
      Mark(object);
      Lend(object, typeid(T));
    }
    return object;
  }
  // Whether it is the address of a living object of that kind that a plug-in was given.
  template <class T>
  bool IsLent(const T* address) const {
    return IsLent(address, typeid(T));
  }

  // Objects that are not in the table may be passed too.
  void Remove(const void* object);

 private:
  template <class T>
  static void Mark(T* object) {
    if constexpr (std::is_base_of_v<KnownByNumber, T>)
      if (object) static_cast<KnownByNumber*>(object)->object_ = object;
  }
  void Lend(const void* object, std::type_index kind);
  bool IsLent(const void* address, std::type_index kind) const;

  struct Entry {
    void* object = nullptr;
    std::type_index kind = typeid(void);
    uint32_t generation = 0;
  };

  uint32_t Add(void* object, std::type_index kind);
  void* Find(uint32_t handle, std::type_index kind) const;
  [[noreturn]] static void RaiseInvalid(uint32_t handle);

  std::vector<Entry> entries_;
  std::deque<uint32_t> free_;
  std::unordered_multimap<const void*, uint32_t> handles_;
  std::unordered_multimap<const void*, std::type_index> lent_;
  std::atomic<uint64_t> removals_ = 1;
  mutable std::mutex lock_;
};

HandleTable& Handles();

}  // namespace vexlor
