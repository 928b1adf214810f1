#pragma once

#include <string>
#include <vector>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

// A list of texts with three pointers beside each. It owns none of what they point to.
class TPointerStringList {
 public:
  int GetCount() const { return static_cast<int>(entries_.size()); }
  const std::string& Get(int index) const { return At(index).text; }

  int Add(std::string text) {
    Insert(GetCount(), std::move(text));
    return GetCount() - 1;
  }
  void Insert(int index, std::string text) {
    if (index != GetCount()) At(index);
    entries_.insert(entries_.begin() + index, Entry{std::move(text)});
  }
  void Delete(int index) {
    At(index);
    entries_.erase(entries_.begin() + index);
  }
  void Clear() { entries_.clear(); }

  void* GetData(int index) const { return At(index).data; }
  void PutData(int index, void* value) { const_cast<Entry&>(At(index)).data = value; }
  void* GetItem(int index) const { return At(index).item; }
  void PutItem(int index, void* value) { const_cast<Entry&>(At(index)).item = value; }
  void* GetItem2(int index) const { return At(index).item2; }
  void PutItem2(int index, void* value) { const_cast<Entry&>(At(index)).item2 = value; }

 private:
  struct Entry {
    std::string text;
    void* data = nullptr;
    void* item = nullptr;
    void* item2 = nullptr;
  };
  const Entry& At(int index) const {
    if (index < 0 || index >= GetCount()) throw EListError(FromUnicode(u"リストのインデックスが範囲を超えています"));
    return entries_[index];
  }

  std::vector<Entry> entries_;
};

}  // namespace vexlor
