#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/known_by_number.h"

namespace vexlor {

// A list of lines that plug-ins may read and change: one of their own, or what some part of the program lends them,
// such as the lines of a document. A wrong index raises EStringListError.
class TStrings : public KnownByNumber {
 public:
  virtual ~TStrings() = default;
  virtual int Count() const = 0;
  virtual std::string Get(int index) const = 0;
  virtual void Set(int index, std::string_view line) = 0;
  virtual int Add(std::string_view line) = 0;  // the new line's index
  virtual void Delete(int index) = 0;
  virtual void Assign(const std::vector<std::string>& lines);
  // Around several changes, so that whoever shows the list does so once.
  virtual void BeginUpdate() {}
  virtual void EndUpdate() {}
  // The line's characters, valid until it is changed, or 16 others have been asked for.
  virtual const char* Characters(int index) const;

  std::vector<std::string> Lines() const;
};

class TStringList : public TStrings {
 public:
  int Count() const override { return static_cast<int>(lines_.size()); }
  std::string Get(int index) const override { return At(index); }
  void Set(int index, std::string_view line) override { At(index) = line; }
  int Add(std::string_view line) override;
  void Delete(int index) override;
  void Assign(const std::vector<std::string>& lines) override { lines_ = lines; }
  const char* Characters(int index) const override { return At(index).c_str(); }

 private:
  const std::string& At(int index) const;
  std::string& At(int index) { return const_cast<std::string&>(std::as_const(*this).At(index)); }

  std::vector<std::string> lines_;
};

}  // namespace vexlor
