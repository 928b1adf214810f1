// A tree as a key of the registry: elements are subkeys.

#include "foundation/settings_store.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// What Save wrote comes back in fewer types: Bool and DWORD return as Integer, Int64 and Float as
// String. The getters of a value convert, so readers still ask for the type they need.
void Load(TORVConfigElement& element, const Registry& key) {
  for (RegistryValue& value : key.GetValues()) {
    switch (value.type) {
      case RegistryType::String:
      case RegistryType::ExpandString:
        element.AddValue(value.name, std::move(value.data));
        break;
      case RegistryType::Integer:
        // Keeps the 32 bits, not the sign: 0xFFFFFFFF is taken as -1.
        element.AddValue(value.name, static_cast<int32_t>(value.number));
        break;
      case RegistryType::Binary:
        element.AddValue(value.name, ConfigBinary{std::move(value.data)});
        break;
      default:
        break;
    }
  }
  for (const std::string& name : key.GetKeyNames()) {
    Registry subKey = key;
    if (!subKey.OpenSubKey(name, false))
      throw ERegistryException(FromUnicode(u"レジストリからのロード処理に失敗しました。"));
    Load(*element.AddChild(name), subKey);
  }
}

void Save(const TORVConfigElement& element, Registry& key, bool keepExtra) {
  // Also a name that has changed in letter case only: the registry would leave it as it was.
  if (!keepExtra) {
    for (const std::string& name : key.GetKeyNames())
      if (!element.GetChildByCaption(name)) key.DeleteSubKey(name);
    for (const std::string& name : key.GetValueNames())
      if (!element.GetValueByName(name)) key.DeleteValue(name);
  }
  for (const TORVConfigValue* value : element.Values()) {
    switch (value->Type()) {
      case ConfigType::Bool:
      case ConfigType::Integer:
      case ConfigType::DWORD:
        key.WriteInteger(value->Name(), value->GetInteger());
        break;
      case ConfigType::Binary:
        key.WriteBinaryData(value->Name(), value->GetBinary());
        break;
      // Text, and also Int64 and Float, which the 32 bits of GetInteger could not hold in full.
      default:
        key.WriteString(value->Name(), value->GetText());
    }
  }
  for (const TORVConfigElement* child : element.Children()) {
    // Its caption was still found above, so a subkey of that name is neither deleted nor written.
    if (child->Shadow()) continue;
    Registry subKey = key;
    subKey.OpenSubKey(child->Caption(), true);
    Save(*child, subKey, keepExtra);
  }
}

std::string LastPart(std::string_view key) {
  size_t start = 0;
  // Goes by whole characters, since the second byte of a double-byte character can have the code
  // of a backslash. "\Software\Tool" gives "Tool", and a key that ends in a backslash gives an
  // empty name.
  for (size_t at = 0; at < key.size(); at += CharacterLength(key, at))
    if (key[at] == '\\' || key[at] == ':') start = at + 1;
  return std::string(key.substr(start));
}

std::string FromRoot(std::string_view key) {
  return (key.starts_with('\\') ? "" : "\\") + std::string(key);
}

}  // namespace

void TORVConfigFile::LoadFromRegistry(std::string_view key, RegistryRoot root) {
  // A copy, as key may be a view of registryKey_, which is replaced below.
  const std::string name(key);
  Load([&] {
    Registry registry(root);
    if (!registry.OpenKey(FromRoot(name), false))
      throw ERegistryException(FromUnicode(u"レジストリからのロード処理に失敗しました。"));
    Top()->SetCaption(LastPart(name));
    vexlor::Load(*Top(), registry);
  });
  // Reached only after a load that succeeded; otherwise the old source stays.
  sourceKind_ = Source::Registry;
  registryKey_ = name;
}

void TORVConfigFile::SaveToRegistry(std::string_view key, RegistryRoot root, bool keepExtra) {
  const std::string name(key);
  try {
    Registry::Batch batch(root);
    Registry registry(root);
    registry.OpenKey(FromRoot(name), true);
    registry.ExactNames = true;  // two commands or tools may differ in no more than letter case
    Save(*Top(), registry, keepExtra);
    // An exception above leaves the block before this, so an unfinished save is not committed.
    batch.Commit();
  } catch (const EStreamError& error) {
    throw ERegistryException(FromUnicode(u"レジストリ \"") + name + FromUnicode(u"\" への保存処理に失敗しました。\n") +
                             error.Message());
  }
  // The new caption follows from the key, so it must not leave a RENAME line for the root. A
  // changed caption still marks the tree as modified, which is why SetModified(false) comes last.
  const bool wasDisabled = std::exchange(PatchDisabled, true);
  Top()->SetCaption(LastPart(name));
  PatchDisabled = wasDisabled;
  sourceKind_ = Source::Registry;
  registryKey_ = name;
  SetModified(false);
}

}  // namespace vexlor
