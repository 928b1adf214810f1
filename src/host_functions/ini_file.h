#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// A file of sections and keys, whose names go without letter case. It is read at each call and written at each change;
// comments and the order of lines stay.
class IniFile {
 public:
  // A bare name lies in the user's configuration folder.
  explicit IniFile(std::string_view name);

  std::string ReadString(std::string_view section, std::string_view key, std::string_view otherwise) const;
  void WriteString(std::string_view section, std::string_view key, std::string_view value);
  void DeleteKey(std::string_view section, std::string_view key);
  void EraseSection(std::string_view section);
  bool ValueExists(std::string_view section, std::string_view key) const;
  std::vector<std::string> ReadSections() const;
  std::vector<std::string> ReadSection(std::string_view section) const;        // its keys
  std::vector<std::string> ReadSectionValues(std::string_view section) const;  // as "key=value"

 private:
  struct Range {
    size_t start = 0, end = 0;  // the lines behind the section's name
    bool found = false;
  };
  std::vector<std::string> Load() const;
  void Save(const std::vector<std::string>& lines) const;
  static Range Find(const std::vector<std::string>& lines, std::string_view section);

  std::string path_;
};

}  // namespace vexlor
