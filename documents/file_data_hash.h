#pragma once

#include <mutex>
#include <string>
#include <unordered_map>

namespace vexlor {

// Objects by the full name of their file; it does not own them. Any thread may use it.
template <typename Data>
class CFileDataHash {
 public:
  Data* Find(const std::string& fileName) const {
    std::lock_guard lock(mutex_);
    auto [first, last] = entries_.equal_range(fileName);
    return first == last ? nullptr : first->second;
  }

  // False when the object is there under that name already.
  bool Add(const std::string& fileName, Data* data) {
    std::lock_guard lock(mutex_);
    auto [first, last] = entries_.equal_range(fileName);
    for (; first != last; ++first)
      if (first->second == data) return false;
    entries_.emplace(fileName, data);
    return true;
  }

  // Without an object, everything of that name goes.
  bool Remove(const std::string& fileName, Data* data = nullptr) {
    std::lock_guard lock(mutex_);
    if (!data) return entries_.erase(fileName) != 0;
    auto [first, last] = entries_.equal_range(fileName);
    for (; first != last; ++first)
      if (first->second == data) {
        entries_.erase(first);
        return true;
      }
    return false;
  }

  void Clear() {
    std::lock_guard lock(mutex_);
    entries_.clear();
  }

 private:
  mutable std::mutex mutex_;
  std::unordered_multimap<std::string, Data*> entries_;
};

}  // namespace vexlor
