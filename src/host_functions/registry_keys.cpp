// The registry, and files of sections and keys.

#include <QApplication>
#include <QTimer>
#include <bit>

#include "foundation/text_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/date_values.h"
#include "host_functions/families.h"
#include "host_functions/ini_file.h"
#include "host_functions/number_texts.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;

// What is written lazily is on the disk when the key is closed or the run has ended.
void FlushAfterRun() {
  // The timer is made at the first call and then kept; it belongs to qApp, so the application
  // object must exist by then.
  static QTimer* const runEnd = [] {
    auto* const timer = new QTimer(qApp);
    timer->setSingleShot(true);
    QObject::connect(timer, &QTimer::timeout, &Registry::Flush);
    return timer;
  }();
  // A timeout of 0 fires when control is back in the event loop. Starting it again while it waits
  // only restarts it, so a script that writes a hundred values causes one flush.
  runEnd->start(0);
}

// What a script holds as an open key. Functions that change values must go through ForWriting,
// which refuses keys opened for reading and arranges the flush; functions that read use the
// registry directly.
struct OpenKey {
  Registry registry;
  bool readOnly = false;

  Registry& ForWriting() {
    if (readOnly) throw ERegistryException(FromUnicode(u"読み取り専用で開いたキーには書き込めません。"));
    // Without lazy writing no flush is arranged here.
    if (registry.LazyWrite) FlushAfterRun();
    return registry;
  }
};

Registry Root(int32_t root) {
  return Registry(static_cast<RegistryRoot>(root));
}

// Returns null when the key can't be opened, and frees the record itself then. Otherwise the
// script owns it until CloseKey.
OpenKey* Open(int32_t root, Text path, bool canCreate) {
  auto key = std::make_unique<OpenKey>(OpenKey{Root(root)});
  key->registry.LazyWrite = true;
  return key->registry.OpenKey(path, canCreate) ? key.release() : nullptr;
}

// Never creates the key. That it can't be written to rests on this flag alone, which ForWriting
// tests.
OpenKey* OpenReadOnly(int32_t root, Text path) {
  OpenKey* const key = Open(root, path, false);
  if (key) key->readOnly = true;
  return key;
}

// A null key is accepted and changes nothing. Otherwise the flush comes last, after the key is
// closed, so that whatever it wrote lazily reaches the disk now and not only at the end of the
// run.
void CloseKey(OpenKey* key) {
  if (!key) return;
  Handles().Remove(key);
  delete key;
  Registry::Flush();
}

// Serves both kinds of files below. The handle goes before the object, so that no handle leads to
// freed memory.
template <class T>
void Close(T* object) {
  Handles().Remove(object);
  delete object;
}

// Collects counts and maximums over all names. Values "A" with 4 bytes and "Path" with 20 give a
// count of 2, a longest name of 4 and largest data of 20. Lengths are in bytes, without a closing
// NUL.
bool GetKeyInfo(OpenKey& key, int32_t& keys, int32_t& longestKey, int32_t& values, int32_t& longestValue,
                int32_t& largestData, int32_t& lastWrite) {
  const Strings keyNames = key.registry.GetKeyNames(), valueNames = key.registry.GetValueNames();
  keys = static_cast<int32_t>(keyNames.size());
  values = static_cast<int32_t>(valueNames.size());
  // The maximums start at 0, which is what a key without subkeys or values reports.
  longestKey = longestValue = largestData = 0;
  for (const std::string& name : keyNames) longestKey = std::max(longestKey, static_cast<int32_t>(name.size()));
  for (const std::string& name : valueNames) {
    longestValue = std::max(longestValue, static_cast<int32_t>(name.size()));
    largestData = std::max(largestData, key.registry.GetDataSize(name));
  }
  lastWrite = ToFileDate(QDateTime::fromMSecsSinceEpoch(key.registry.LastWriteTime()));
  return true;
}

// As it is written here, or as eight bytes.
float ReadFloat(OpenKey& key, Text name) {
  // RegistryWriteFloat stores text, so its values are read here. Text that is no number falls
  // through to the bytes below.
  if (key.registry.GetDataType(name) == RegistryType::String)
    if (const auto number = TextToFloat(key.registry.ReadString(name))) return static_cast<float>(*number);
  const std::string bytes = key.registry.ReadBinaryData(name);
  if (bytes.size() != sizeof(double)) throw ERegistryException(FromUnicode(u"値の型が違います。"));
  double value;
  // Copied rather than read through a cast pointer, because the bytes of a string need not be
  // aligned for a double.
  std::memcpy(&value, bytes.data(), sizeof(value));
  return static_cast<float>(value);
}

// Of the root itself, or of a key below it: "Software\\Name\\Value".
bool ValueExists(int32_t root, Text name) {
  Registry registry = Root(root);
  // The whole name is tried first, since the name of a value may itself contain a backslash.
  if (registry.ValueExists(name)) return true;
  const int end = LastPos("\\", name);
  // LastPos counts from 1. In "Software\Name\Value" the last backslash is at 14, so the key is the
  // first 13 bytes, "Software\Name", and the value starts at offset 14. A name without a
  // backslash, or with only a leading one that leaves an empty key, depends on what the registry
  // says to it.
  return end > 0 && registry.OpenKey(name.substr(0, end - 1), false) && registry.ValueExists(name.substr(end));
}

int32_t GetDataType(OpenKey& key, Text name) {
  const RegistryType type = key.registry.GetDataType(name);
  // Scripts get 0 for a 64-bit integer; the other types go out under their own numbers.
  return type == RegistryType::Integer64 ? 0 : static_cast<int32_t>(type);
}

int32_t NumberOr(const std::string& text, int32_t otherwise) {
  const auto number = TextToInteger(text);
  // A number that changes in the cast to 32 bits counts as no number: "3000000000" gives the other
  // value, just as "abc" or an empty text does.
  return number && *number == static_cast<int32_t>(*number) ? static_cast<int32_t>(*number) : otherwise;
}

void AddRegistry() {
  Script<Open>("RegistryOpenKey");
  Script<OpenReadOnly>("RegistryOpenKeyReadOnly");
  Script<CloseKey>("RegistryCloseKey");
  // Functions that take a root work on a registry object of their own for the one call, so the
  // script has nothing to close.
  Script("RegistryKeyExists", [](int32_t root, Text key) { return Root(root).KeyExists(key); });
  Script<ValueExists>("RegistryValueExists");
  Script("RegistryDeleteKey", [](int32_t root, Text key) { return Root(root).DeleteKey(key); });
  Script("RegistryMoveKey",
         [](int32_t root, Text from, Text to, bool deleteOld) { Root(root).MoveKey(from, to, deleteOld); });
  // Binary images of keys belong to another system, which refuses them to most users, too.
  for (const char* name : {"RegistryLoadKey", "RegistrySaveKey"})
    Script(name, [](int32_t root, Text key, Text file) { return false; });
  Script("RegistryUnLoadKey", [](int32_t root, Text key) { return false; });

  // From here on the functions take an opened key. This one changes it and so goes through
  // ForWriting, like the writing functions below.
  Script("RegistryDeleteValue", [](OpenKey& key, Text name) { return key.ForWriting().DeleteValue(name); });
  Script<GetDataType>("RegistryGetDataType");
  Script("RegistryGetDataSize", [](OpenKey& key, Text name) { return int32_t{key.registry.GetDataSize(name)}; });
  Script<GetKeyInfo>("RegistryGetKeyInfo");
  Script("RegistryGetKeyNames", [](OpenKey& key, Strings& names) { names = key.registry.GetKeyNames(); });
  Script("RegistryGetValueNames", [](OpenKey& key, Strings& names) { names = key.registry.GetValueNames(); });
  Script("RegistryHasSubKeys", [](OpenKey& key) { return key.registry.HasSubKeys(); });
  Script("RegistrySubKeyExists", [](OpenKey& key, Text path) { return key.registry.KeyExists(path); });
  Script("RegistryGetLazyWriteMode", [](OpenKey& key) { return key.registry.LazyWrite; });
  // Open turns lazy writing on for each key. ForWriting looks at the flag at every write, so a
  // change here applies to the writes that follow.
  Script("RegistrySetLazyWriteMode", [](OpenKey& key, bool lazy) { key.registry.LazyWrite = lazy; });
  Script<ReadFloat>("RegistryReadFloat");
  Script("RegistryReadInteger", [](OpenKey& key, Text name) { return key.registry.ReadInteger(name); });
  Script("RegistryReadString", [](OpenKey& key, Text name) { return key.registry.ReadString(name); });
  // Written as text, which ReadFloat tries first.
  Script("RegistryWriteFloat",
         [](OpenKey& key, Text name, float value) { key.ForWriting().WriteString(name, FloatToText(value)); });
  Script("RegistryWriteInteger",
         [](OpenKey& key, Text name, int32_t value) { key.ForWriting().WriteInteger(name, value); });
  Script("RegistryWriteString", [](OpenKey& key, Text name, Text value) { key.ForWriting().WriteString(name, value); });
  Script("RegistryWriteExpandString",
         [](OpenKey& key, Text name, Text value) { key.ForWriting().WriteExpandString(name, value); });
}

void AddIniFiles() {
  // The file object belongs to the script until IniFileClose frees it.
  Script("IniFileOpen", [](Text name) { return new IniFile(name); });
  Script<Close<IniFile>>("IniFileClose");
  Script("IniFileDeleteKey", [](IniFile& file, Text section, Text key) { file.DeleteKey(section, key); });
  Script("IniFileEraseSection", [](IniFile& file, Text section) { file.EraseSection(section); });
  Script("IniFileReadSection", [](IniFile& file, Text section, Strings& names) { names = file.ReadSection(section); });
  Script("IniFileReadSections", [](IniFile& file, Strings& names) { names = file.ReadSections(); });
  Script("IniFileReadSectionValues",
         [](IniFile& file, Text section, Strings& lines) { lines = file.ReadSectionValues(section); });
  // A section counts as existing only if it has at least one key, so an empty one is reported as
  // missing.
  Script("IniFileSectionExists", [](IniFile& file, Text section) { return !file.ReadSection(section).empty(); });
  Script("IniFileValueExists", [](IniFile& file, Text section, Text key) { return file.ValueExists(section, key); });
  Script("IniFileUpdateFile", [](IniFile& file) {});
  Script("IniFileReadString", [](IniFile& file, Text section, Text key, Text otherwise) {
    return file.ReadString(section, key, otherwise);
  });
  Script("IniFileReadFloat", [](IniFile& file, Text section, Text key, float otherwise) {
    // The empty default makes a missing key look like text that is no number, so both end in the
    // caller's value.
    return static_cast<float>(TextToFloat(file.ReadString(section, key, "")).value_or(otherwise));
  });
  Script("IniFileReadInteger", [](IniFile& file, Text section, Text key, int32_t otherwise) {
    return NumberOr(file.ReadString(section, key, ""), otherwise);
  });
  Script("IniFileWriteString",
         [](IniFile& file, Text section, Text key, Text value) { file.WriteString(section, key, value); });
  Script("IniFileWriteFloat", [](IniFile& file, Text section, Text key, float value) {
    file.WriteString(section, key, FloatToText(value));
  });
  // Numbers are stored as plain text, so IniFileReadString can read them, too.
  Script("IniFileWriteInteger", [](IniFile& file, Text section, Text key, int32_t value) {
    file.WriteString(section, key, std::to_string(value));
  });
}

using KeyFile = RegistryIniFile;

KeyFile* OpenKeyFile(Text key) {
  // The true creates the key if it is missing, before the file object below works on it. The
  // registry object itself is gone after this line.
  Registry().OpenKey(key, true);
  auto* const file = new KeyFile(key);
  // Makes writes lazy, which is why WriteKey has to arrange the flush.
  file->LazyWrite = true;
  return file;
}

// Both writing functions of this group come through here. The flush may be arranged before the
// write, because the timer can't fire until control is back in the event loop.
void WriteKey(KeyFile& file, Text section, Text key, Text value) {
  FlushAfterRun();
  file.WriteString(section, key, value);
}

void AddRegistryAsIniFile() {
  Script<OpenKeyFile>("RegIniFileOpen");
  Script<Close<KeyFile>>("RegIniFileClose");
  Script("RegIniFileDeleteKey", [](KeyFile& file, Text section, Text key) { file.DeleteKey(section, key); });
  Script("RegIniFileEraseSection", [](KeyFile& file, Text section) { file.EraseSection(section); });
  Script("RegIniFileReadInteger", [](KeyFile& file, Text section, Text key, int32_t otherwise) {
    return NumberOr(file.ReadString(section, key, ""), otherwise);
  });
  Script("RegIniFileReadSection",
         [](KeyFile& file, Text section, Strings& names) { names = file.ReadSection(section); });
  Script("RegIniFileReadSections", [](KeyFile& file, Strings& names) { names = file.ReadSections(); });
  Script("RegIniFileReadSectionValues", [](KeyFile& file, Text section, Strings& lines) {
    // The lines are put together here from names and values: a key "Size" with the value 3 becomes
    // "Size=3". Whatever the list held before is dropped.
    lines.clear();
    for (const std::string& name : file.ReadSection(section))
      lines.push_back(name + '=' + file.ReadString(section, name, ""));
  });
  Script("RegIniFileReadString", [](KeyFile& file, Text section, Text key, Text otherwise) {
    return file.ReadString(section, key, otherwise);
  });
  Script("RegIniFileWriteInteger", [](KeyFile& file, Text section, Text key, int32_t value) {
    WriteKey(file, section, key, std::to_string(value));
  });
  Script<WriteKey>("RegIniFileWriteString");
}

}  // namespace

// Each group works with its own kind of object, OpenKey, IniFile or KeyFile, so a handle from one
// group's open function is meant for that group's functions and its own close function.
void AddRegistryKeys() {
  AddRegistry();
  AddIniFiles();
  AddRegistryAsIniFile();
}

}  // namespace vexlor
