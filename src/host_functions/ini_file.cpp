#include "host_functions/ini_file.h"

#include <algorithm>
#include <optional>

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "host_functions/file_texts.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using Lines = std::vector<std::string>;

// Shift-JIS has one code for some characters that look alike, such as 〜 and ～: its files give the other one back.
bool SameName(Text a, Text b) {
  bool lost = false;
  const std::string first = ToShiftJis(a, &lost), second = ToShiftJis(b, &lost);
  return lost ? SameText(a, b) : SameText(first, second);
}

// None when the line begins no section. A name may be empty, or have brackets of its own, as that of a file, and a
// comment may stand behind it.
std::optional<std::string> SectionOf(Text line) {
  const std::string text = Trim(line);
  std::optional<std::string> name;
  for (size_t at = 0; text.starts_with('[') && at < text.size(); at += CharacterLength(text, at)) {
    if (text[at] != ']') continue;
    name = text.substr(1, at - 1);
    if (Trim(text.substr(at + 1)).starts_with(';')) break;
  }
  return name;
}

std::string KeyOf(Text line) {
  const std::string text = Trim(line);
  const size_t equals = text.find('=');
  return text.starts_with(';') || equals == text.npos ? std::string() : Trim(text.substr(0, equals));
}

// A comment or a blank line has no name, and is never what is meant by an empty one.
bool HasKey(Text line, Text key) {
  const std::string name = KeyOf(line);
  return !name.empty() && SameName(name, Trim(key));
}

std::string ValueOf(Text line) {
  std::string value = Trim(line.substr(line.find('=') + 1));
  const bool quoted = value.size() >= 2 && value.front() == value.back() && (value[0] == '"' || value[0] == '\'');
  return quoted ? value.substr(1, value.size() - 2) : value;
}

// A line end would begin another key.
std::string OneLine(Text text) {
  std::string line(text);
  std::replace_if(
      line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return line;
}

}  // namespace

IniFile::IniFile(Text name)
    : path_(ToUtf8(name).find_first_of("/\\") == std::string::npos ? UserConfigPath() + std::string(name)
                                                                   : FullFileName(name)) {}

Lines IniFile::Load() const {
  return FileExists(path_) ? SplitLines(ReadFileText(path_)) : Lines();
}

void IniFile::Save(const Lines& lines) const {
  std::string text;
  for (const std::string& line : lines) text.append(line) += "\r\n";
  WriteFileText(path_, text);
}

IniFile::Range IniFile::Find(const Lines& lines, Text section) {
  Range range;
  const std::string wanted = Trim(section);
  for (size_t i = 0; i < lines.size(); ++i) {
    const std::optional<std::string> name = SectionOf(lines[i]);
    if (!name) continue;
    if (range.found) {
      range.end = i;
      return range;
    }
    if (!SameName(Trim(*name), wanted)) continue;
    range.found = true;
    range.start = i + 1;
  }
  range.end = lines.size();
  if (!range.found) range.start = range.end;
  return range;
}

std::string IniFile::ReadString(Text section, Text key, Text otherwise) const {
  const Lines lines = Load();
  const Range range = Find(lines, section);
  for (size_t i = range.start; i < range.end; ++i)
    if (HasKey(lines[i], key)) return ValueOf(lines[i]);
  return std::string(otherwise);
}

void IniFile::WriteString(Text section, Text key, Text value) {
  const std::string name = OneLine(Trim(key)), line = name + '=' + OneLine(value);
  if (name.empty()) return;  // it could not be read
  Lines lines = Load();
  Range range = Find(lines, section);
  if (!range.found) {
    lines.push_back('[' + OneLine(Trim(section)) + ']');
    range.start = range.end = lines.size();
  }
  for (size_t i = range.start; i < range.end; ++i) {
    if (!HasKey(lines[i], name)) continue;
    // Scripts store all their settings at each end, and the disk takes its time for every change.
    if (lines[i] == line) return;
    lines[i] = line;
    return Save(lines);
  }
  // Before the blank lines that part the section from the next.
  while (range.end > range.start && Trim(lines[range.end - 1]).empty()) --range.end;
  lines.insert(lines.begin() + range.end, line);
  Save(lines);
}

void IniFile::DeleteKey(Text section, Text key) {
  Lines lines = Load();
  const Range range = Find(lines, section);
  for (size_t i = range.start; i < range.end; ++i) {
    if (!HasKey(lines[i], key)) continue;
    lines.erase(lines.begin() + i);
    return Save(lines);
  }
}

void IniFile::EraseSection(Text section) {
  Lines lines = Load();
  const Range range = Find(lines, section);
  if (!range.found) return;
  lines.erase(lines.begin() + range.start - 1, lines.begin() + range.end);
  Save(lines);
}

bool IniFile::ValueExists(Text section, Text key) const {
  const Lines keys = ReadSection(section);
  return std::any_of(keys.begin(), keys.end(), [&](const std::string& known) { return SameName(known, Trim(key)); });
}

Lines IniFile::ReadSections() const {
  Lines names;
  for (const std::string& line : Load())
    if (const auto name = SectionOf(line)) names.push_back(*name);
  return names;
}

Lines IniFile::ReadSection(Text section) const {
  const Lines lines = Load();
  const Range range = Find(lines, section);
  Lines keys;
  for (size_t i = range.start; i < range.end; ++i)
    if (const std::string key = KeyOf(lines[i]); !key.empty()) keys.push_back(key);
  return keys;
}

Lines IniFile::ReadSectionValues(Text section) const {
  const Lines lines = Load();
  const Range range = Find(lines, section);
  Lines values;
  for (size_t i = range.start; i < range.end; ++i)
    if (const std::string key = KeyOf(lines[i]); !key.empty()) values.push_back(key + '=' + ValueOf(lines[i]));
  return values;
}

}  // namespace vexlor
