#include "foundation/string_list.h"

#include <array>
#include <utility>

#include "platform/errors.h"
#include "platform/text.h"

namespace vexlor {

void TStrings::Assign(const std::vector<std::string>& lines) {
  BeginUpdate();
  while (Count() > 0) Delete(Count() - 1);
  for (const std::string& line : lines) Add(line);
  EndUpdate();
}

const char* TStrings::Characters(int index) const {
  static thread_local std::array<std::string, 16> shown;
  static thread_local size_t last = 0;
  last = (last + 1) % shown.size();
  shown[last] = Get(index);
  return shown[last].c_str();
}

std::vector<std::string> TStrings::Lines() const {
  std::vector<std::string> lines;
  for (int i = 0; i < Count(); ++i) lines.push_back(Get(i));
  return lines;
}

int TStringList::Add(std::string_view line) {
  lines_.emplace_back(line);
  return Count() - 1;
}

void TStringList::Delete(int index) {
  At(index);
  lines_.erase(lines_.begin() + index);
}

const std::string& TStringList::At(int index) const {
  if (index < 0 || index >= Count())
    throw EStringListError(FromUnicode(u"リストのインデックスが範囲を超えています。(%1)"_s.arg(index)));
  return lines_[index];
}

}  // namespace vexlor
