// A tree as a key of the registry: elements are subkeys.

#include <set>

#include "foundation/settings_store.h"
#include "foundation/text_helpers.h"

namespace vexlor {

namespace {

void Load(TORVConfigElement& element, const Registry& key) {
  for (RegistryValue& value : key.GetValues()) {
    switch (value.type) {
      case RegistryType::String:
      case RegistryType::ExpandString:
        element.AddValue(value.name, std::move(value.data));
        break;
      case RegistryType::Integer:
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
  std::multiset<std::string, LessNoCase> captions, names;
  for (const TORVConfigElement* child : element.Children()) captions.insert(child->Caption());
  for (const TORVConfigValue* value : element.Values()) names.insert(value->Name());
  if (!keepExtra) {
    const std::vector<std::string> keys = key.GetKeyNames();
    for (const std::string& name : keys) {
      // Letter case doesn't matter, unless a child has a key of exactly its name beside this one.
      const auto child = captions.find(name);
      const bool isChild = element.GetChildByCaption(name) ||
                           (child != captions.end() && std::find(keys.begin(), keys.end(), *child) == keys.end());
      if (!isChild) key.DeleteSubKey(name);
    }
    for (const std::string& name : key.GetValueNames())
      if (!names.count(name)) key.DeleteValue(name);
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
      default:
        key.WriteString(value->Name(), value->GetText());
    }
  }
  for (const TORVConfigElement* child : element.Children()) {
    if (child->Shadow()) continue;
    Registry subKey = key;
    // Two captions that differ only in letter case need a key each.
    subKey.OpenSubKey(child->Caption(), true, captions.count(child->Caption()) > 1);
    Save(*child, subKey, keepExtra);
  }
}

std::string LastPart(std::string_view key) {
  size_t start = 0;
  for (size_t at = 0; at < key.size(); at += CharacterLength(key, at))
    if (key[at] == '\\' || key[at] == ':') start = at + 1;
  return std::string(key.substr(start));
}

std::string FromRoot(std::string_view key) {
  return (key.starts_with('\\') ? "" : "\\") + std::string(key);
}

}  // namespace

void TORVConfigFile::LoadFromRegistry(std::string_view key, RegistryRoot root) {
  const std::string name(key);
  Load([&] {
    Registry registry(root);
    if (!registry.OpenKey(FromRoot(name), false))
      throw ERegistryException(FromUnicode(u"レジストリからのロード処理に失敗しました。"));
    Top()->SetCaption(LastPart(name));
    vexlor::Load(*Top(), registry);
  });
  sourceKind_ = Source::Registry;
  registryKey_ = name;
}

void TORVConfigFile::SaveToRegistry(std::string_view key, RegistryRoot root, bool keepExtra) {
  const std::string name(key);
  try {
    Registry::Batch batch(root);
    Registry registry(root);
    registry.OpenKey(FromRoot(name), true);
    Save(*Top(), registry, keepExtra);
    batch.Commit();
  } catch (const EStreamError& error) {
    throw ERegistryException(FromUnicode(u"レジストリ \"") + name + FromUnicode(u"\" への保存処理に失敗しました。\n") +
                             error.Message());
  }
  const bool wasDisabled = std::exchange(PatchDisabled, true);
  Top()->SetCaption(LastPart(name));
  PatchDisabled = wasDisabled;
  sourceKind_ = Source::Registry;
  registryKey_ = name;
  SetModified(false);
}

}  // namespace vexlor
