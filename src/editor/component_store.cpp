#include "editor/component_store.h"

#include "editor/file_ext_component.h"
#include "platform/errors.h"
#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Values = std::map<std::string, std::string, std::less<>>;

void CollectValues(const TPersistent& object, const std::string& path, Values& values) {
  for (const PropertyBase* property : object.Properties()) {
    const std::string name = path + property->Name();
    const PropertyValue value = property->Value();
    if (auto number = std::get_if<int64_t>(&value)) {
      values[name] = std::to_string(*number);
    } else if (auto text = std::get_if<std::string>(&value)) {
      values[name] = *text;
    } else {
      CollectValues(*std::get<TPersistent*>(value), name + '.', values);
    }
  }
  const std::vector<TPersistent*> items = object.Items();
  if (dynamic_cast<const TNotifyCollection*>(&object)) values[path + "Count"] = std::to_string(items.size());
  for (size_t i = 0; i < items.size(); ++i) CollectValues(*items[i], path + std::to_string(i) + '.', values);
}

void ApplyValues(TPersistent& object, const std::string& path, const Values& values) {
  for (PropertyBase* property : object.Properties()) {
    const std::string name = path + property->Name();
    const PropertyValue present = property->Value();
    if (auto inner = std::get_if<TPersistent*>(&present)) {
      ApplyValues(**inner, name + '.', values);
      continue;
    }
    auto stored = values.find(name);
    if (stored == values.end()) continue;
    if (std::holds_alternative<std::string>(present)) {
      property->SetValue(stored->second);
    } else {
      property->SetValue(static_cast<int64_t>(std::strtoll(stored->second.c_str(), nullptr, 10)));
    }
  }
  auto collection = dynamic_cast<TNotifyCollection*>(&object);
  auto count = values.find(path + "Count");
  if (!collection || count == values.end()) return;
  collection->Clear();
  for (int i = 0; i < std::atoi(count->second.c_str()); ++i) {
    ApplyValues(*collection->Add(), path + std::to_string(i) + '.', values);
  }
}

QString IniKey(const std::string& section, const std::string& name) {
  return ToUnicode(section + '/' + name);
}

}  // namespace

std::string ComponentToStream(const TPersistent& component) {
  Values values;
  CollectValues(component, {}, values);
  std::string bytes;
  for (auto& [name, value] : values) bytes += name + '=' + ToStored(value) + '\0';
  return bytes;
}

void StreamToComponent(std::string_view bytes, TPersistent& component) {
  Values values;
  for (size_t end; (end = bytes.find('\0')) != bytes.npos; bytes.remove_prefix(end + 1)) {
    const std::string_view entry = bytes.substr(0, end);
    const size_t equals = entry.find('=');
    if (equals != entry.npos) values.emplace(entry.substr(0, equals), FromStored(entry.substr(equals + 1)));
  }
  ApplyValues(component, {}, values);
}

std::vector<std::string> StreamToStrings(std::string_view bytes) {
  std::vector<std::string> lines;
  for (size_t i = 0; i < bytes.size(); i += 32) {
    const std::string_view part = bytes.substr(i, 32);
    lines.push_back(QByteArray::fromRawData(part.data(), part.size()).toHex().toUpper().toStdString());
  }
  return lines;
}

std::string StringsToStream(const std::vector<std::string>& lines) {
  std::string bytes;
  for (const std::string& line : lines) {
    for (size_t i = 0; i < line.size(); i += 2) {
      bytes += static_cast<char>(QByteArray::fromStdString(line.substr(i, 2)).toInt(nullptr, 16));
    }
  }
  return bytes;
}

void IniWriteStream(std::string_view bytes, const QString& fileName, const std::string& section,
                    const std::string& name) {
  QSettings file(fileName, QSettings::IniFormat);
  const std::vector<std::string> lines = StreamToStrings(bytes);
  const int count = static_cast<int>(lines.size()), oldCount = file.value(IniKey(section, name + "_c")).toInt();
  for (int i = count; i < oldCount; ++i) file.remove(IniKey(section, name + "_d" + std::to_string(i)));
  if (count == 0) {
    file.remove(IniKey(section, name + "_c"));
  } else {
    file.setValue(IniKey(section, name + "_c"), count);
  }
  for (int i = 0; i < count; ++i) {
    file.setValue(IniKey(section, name + "_d" + std::to_string(i)), QString::fromStdString(lines[i]));
  }
  file.sync();
  if (file.status() != QSettings::NoError) throw EWriteError(FromUnicode(fileName) + FromUnicode(u" に書き込めません"));
}

std::string IniReadStream(const QString& fileName, const std::string& section, const std::string& name) {
  const QSettings file(fileName, QSettings::IniFormat);
  std::vector<std::string> lines;
  const int count = file.value(IniKey(section, name + "_c")).toInt();
  for (int i = 0; i < count; ++i) {
    const QVariant line = file.value(IniKey(section, name + "_d" + std::to_string(i)));
    if (!line.isValid()) break;
    lines.push_back(line.toString().toStdString());
  }
  return StringsToStream(lines);
}

void RegWriteStream(std::string_view bytes, const std::string& key, const std::string& subKey,
                    const std::string& name) {
  Registry registry;
  if (!registry.OpenKey(key, true) || !registry.OpenSubKey(subKey, true)) {
    throw ERegistryException(FromUnicode(u"レジストリ キーを開けません: ") + key + '\\' + subKey);
  }
  registry.WriteBinaryData(name, bytes);
}

std::string RegReadStream(const std::string& key, const std::string& subKey, const std::string& name) {
  Registry registry;
  if (!registry.OpenKey(key, false) || !registry.OpenSubKey(subKey, false) || !registry.ValueExists(name)) return {};
  return registry.ReadBinaryData(name);
}

void TStoreComponent::WriteIni(const QString& fileName, const std::string& section, const std::string& ident) const {
  IniWriteStream(ComponentToStream(*this), fileName, section, ident);
}

void TStoreComponent::ReadIni(const QString& fileName, const std::string& section, const std::string& ident) {
  StreamToComponent(IniReadStream(fileName, section, ident), *this);
}

void TStoreComponent::WriteReg(const std::string& key, const std::string& subKey, const std::string& valueName) const {
  RegWriteStream(ComponentToStream(*this), key, subKey, valueName);
}

void TStoreComponent::ReadReg(const std::string& key, const std::string& subKey, const std::string& valueName) {
  StreamToComponent(RegReadStream(key, subKey, valueName), *this);
}

}  // namespace vexlor
