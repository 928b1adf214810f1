#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

// The program's list of pointers that it doesn't own. A wrong index and a missing item raise EListError. Every
// reordering, sorting too, goes through Exchange and Move, so that a subclass can keep record of it.
template <class T>
class TFastList {
 public:
  using Compare = std::function<int(T* item, T* pivot)>;  // negative: the item sorts before the pivot

  virtual ~TFastList() = default;

  int Count() const { return static_cast<int>(items_.size()); }
  T* Get(int index) const {
    CheckIndex(index, Count());
    return items_[index];
  }
  T* operator[](int index) const { return Get(index); }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

  int IndexOf(const T* item) const {
    for (int i = 0; i < Count(); ++i)
      if (items_[i] == item) return i;
    throw EListError(FromUnicode(u"TFastList:\n  インデックスが見つかりません。"));
  }

  int Add(T* item) {
    items_.push_back(item);
    return Count() - 1;
  }
  int Insert(int index, T* item) {
    CheckIndex(index, Count() + 1);
    items_.insert(items_.begin() + index, item);
    return index;
  }
  void Delete(int index) {
    CheckIndex(index, Count());
    if (NilOnDelete)
      items_[index] = nullptr;
    else
      items_.erase(items_.begin() + index);
  }
  void Remove(const T* item) { Delete(IndexOf(item)); }
  void Clear() { items_.clear(); }

  virtual void Exchange(int index1, int index2) {
    CheckIndex(index1, Count());
    CheckIndex(index2, Count());
    std::swap(items_[index1], items_[index2]);
  }
  virtual void Move(int from, int to) {
    CheckIndex(from, Count());
    CheckIndex(to, Count());
    auto first = items_.begin();
    if (from < to)
      std::rotate(first + from, first + from + 1, first + to + 1);
    else
      std::rotate(first + to, first + from, first + from + 1);
  }

  void Sort(const Compare& compare) {
    if (Count() > 1) Sort(0, Count() - 1, compare);
  }

  bool NilOnDelete = false;  // Delete leaves an empty place, so that a running loop keeps its indexes

 private:
  static void CheckIndex(int index, int count) {
    if (index < 0 || index >= count)
      throw EListError(FromUnicode(u"TFastList:\n  インデックスの範囲が許される領域を超えています。"));
  }

  // The inner loops stay inside the range even when the compare function contradicts itself.
  void Sort(int low, int high, const Compare& compare) {
    while (low < high) {
      T* pivot = items_[low + (high - low) / 2];
      int i = low, j = high;
      while (true) {
        while (i < high && compare(items_[i], pivot) < 0) ++i;
        while (j > low && compare(items_[j], pivot) > 0) --j;
        if (j <= i) break;
        Exchange(i++, j--);
      }
      // The smaller part recursively, the larger one in this loop: the stack stays shallow.
      if (i - low < high - j) {
        Sort(low, i - 1, compare);
        low = j + 1;
      } else {
        Sort(j + 1, high, compare);
        high = i - 1;
      }
    }
  }

  std::vector<T*> items_;
};

}  // namespace vexlor
