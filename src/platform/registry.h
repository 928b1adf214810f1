#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// The numbers by which scripts name the roots.
enum class RegistryRoot : uint32_t {
  ClassesRoot = 0x80000000,
  CurrentUser = 0x80000001,
  LocalMachine = 0x80000002,
  Users = 0x80000003
};

enum class RegistryType { Unknown, String, ExpandString, Integer, Binary, Integer64 };

struct RegistryValue {
  std::string name;
  RegistryType type = RegistryType::Unknown;
  std::string data;    // of texts and binary values
  int64_t number = 0;  // of the others

  bool operator==(const RegistryValue&) const = default;
};

class RegistryFile;

// One open key of the user's registry: typed values and subkeys, kept in a file for each root and shared by all
// running instances. A key path is divided by "\"; names are looked up exactly, then without letter case.
// Reading a missing value or one of another type raises ERegistryException.
class Registry {
 public:
  explicit Registry(RegistryRoot root = RegistryRoot::CurrentUser);
  // Throws EStreamError when the root's file can't be read. Everything seems empty then, and nothing can be written.
  static void Check(RegistryRoot root = RegistryRoot::CurrentUser);

  RegistryRoot Root() const { return root_; }

  // A path that begins with "\" starts at the root, any other at the open key.
  bool OpenKey(std::string_view path, bool canCreate);
  // The name may hold any character, "\" too.
  bool OpenSubKey(std::string_view name, bool canCreate);
  void CloseKey() { OpenKey("\\", false); }
  std::string CurrentPath() const;

  bool KeyExists(std::string_view path) const;
  bool DeleteKey(std::string_view path);  // with everything below it
  bool DeleteSubKey(std::string_view name);
  bool MoveKey(std::string_view from, std::string_view to, bool deleteOld);
  std::vector<std::string> GetKeyNames() const;
  std::vector<std::string> GetValueNames() const;
  std::vector<RegistryValue> GetValues() const;
  bool HasSubKeys() const;
  int64_t LastWriteTime() const;  // milliseconds since 1970

  bool ValueExists(std::string_view name) const;
  bool DeleteValue(std::string_view name);
  RegistryType GetDataType(std::string_view name) const;
  int GetDataSize(std::string_view name) const;  // bytes; -1 when there is no such value

  std::string ReadString(std::string_view name) const;  // empty when there is no such value
  int32_t ReadInteger(std::string_view name) const;
  int64_t ReadInteger64(std::string_view name) const;
  std::string ReadBinaryData(std::string_view name) const;
  void WriteString(std::string_view name, std::string_view value);
  void WriteExpandString(std::string_view name, std::string_view value);
  void WriteInteger(std::string_view name, int32_t value);
  void WriteInteger64(std::string_view name, int64_t value);
  void WriteBinaryData(std::string_view name, std::string_view bytes);

  // OpenSubKey and the writing of values take no name for another one that differs in letter case.
  bool ExactNames = false;
  // Every reader sees a value at once. With this the disk is waited for only by Flush, for many values together.
  bool LazyWrite = false;
  static void Flush();

  // Keeps many changes to a root together: the file is locked once, and written once, by Commit. Without Commit they
  // are dropped. Batches may stand inside one another; the outermost counts.
  class Batch {
   public:
    explicit Batch(RegistryRoot root = RegistryRoot::CurrentUser);
    ~Batch();
    Batch(const Batch&) = delete;
    Batch& operator=(const Batch&) = delete;
    void Commit();

   private:
    RegistryFile& file_;
    bool open_ = true;
  };

 private:
  std::vector<std::string> Resolve(std::string_view path) const;
  bool Open(std::vector<std::string> path, bool canCreate);
  bool Delete(std::vector<std::string> path);
  auto Read(auto read) const;
  void Write(std::string_view name, RegistryType type, std::string_view data, int64_t number);

  RegistryRoot root_;
  std::vector<std::string> path_;
};

// A key under the current user's root used like an INI file: sections are subkeys, all values are texts.
// Missing or unreadable values give the default.
class RegistryIniFile {
 public:
  explicit RegistryIniFile(std::string_view key);

  bool LazyWrite = false;  // as above
  std::string ReadString(std::string_view section, std::string_view name, std::string_view defaultValue) const;
  int ReadInteger(std::string_view section, std::string_view name, int defaultValue) const;
  bool ReadBool(std::string_view section, std::string_view name, bool defaultValue) const;
  void WriteString(std::string_view section, std::string_view name, std::string_view value);
  void WriteInteger(std::string_view section, std::string_view name, int value);
  void WriteBool(std::string_view section, std::string_view name, bool value);
  bool ValueExists(std::string_view section, std::string_view name) const;
  std::vector<std::string> ReadSection(std::string_view section) const;  // the names of its values
  std::vector<std::string> ReadSections() const;
  void DeleteKey(std::string_view section, std::string_view name);
  void EraseSection(std::string_view section);

 private:
  std::optional<Registry> Open(std::string_view section) const;

  std::string key_;
};

}  // namespace vexlor
