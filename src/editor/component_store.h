#pragma once

#include <QString>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

class TPersistent;

// An object's published properties as bytes, with those of the objects and collections it holds. Reading leaves alone
// what the bytes don't name.
std::string ComponentToStream(const TPersistent& component);
void StreamToComponent(std::string_view bytes, TPersistent& component);

// Bytes as lines of hexadecimal digits, 32 bytes to a line. What is no digit reads as 0.
std::vector<std::string> StreamToStrings(std::string_view bytes);
std::string StringsToStream(const std::vector<std::string>& lines);

// Keep bytes under a name in a section of an INI file, or as one value of the registry. Nothing stored reads as
// nothing.
void IniWriteStream(std::string_view bytes, const QString& fileName, const std::string& section,
                    const std::string& name);
std::string IniReadStream(const QString& fileName, const std::string& section, const std::string& name);
void RegWriteStream(std::string_view bytes, const std::string& key, const std::string& subKey, const std::string& name);
std::string RegReadStream(const std::string& key, const std::string& subKey, const std::string& name);

}  // namespace vexlor
