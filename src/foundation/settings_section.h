#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "foundation/properties.h"
#include "foundation/settings_store.h"

namespace vexlor {

// The settings of one subject. Each is declared once, with its name, its default and its limits:
//
//   struct AutoSaveOptions : SettingsSection {
//     explicit AutoSaveOptions(TORVConfigFile& environment) : SettingsSection(environment, "AutoSave") {}
//     Setting<int> AutoSaveTiming{this, "AutoSaveTiming", 10, Clamp<1, 1000>};
//   };
//
// Making one reads what is stored and adds nothing; assigning to a member stores it.
class SettingsSection : public TPersistent {
 public:
  // The path is that of the element within the file, or below another element; an empty one means that itself.
  SettingsSection(TORVConfigFile& file, std::string_view path) : SettingsSection(*file.Top(), path) {}
  SettingsSection(TORVConfigElement& root, std::string_view path);

  // Null while nothing is stored.
  const TORVConfigElement* Element() const { return element_; }
  TORVConfigElement& ElementToWrite();
  const std::string& Path() const { return path_; }

 private:
  TORVConfigElement& root_;
  std::string path_;
  TORVConfigElement* element_;
};

template <class T>
class Setting : public Field<T> {
 public:
  using Limit = T (*)(T);
  Setting(SettingsSection* section, const char* name, T standard = T(), Limit limit = nullptr)
      : Field<T>(section, name, std::move(standard)), section_(*section), limit_(limit) {
    const TORVConfigValue* value = section->Element() ? section->Element()->GetValueByName(name) : nullptr;
    stored_ = value != nullptr;
    if (value) this->value_ = Limited(Read(*section->Element(), name));
  }
  Setting& operator=(T value) {
    Set(std::move(value));
    return *this;
  }

  bool Stored() const { return stored_; }
  const SettingsSection& Section() const { return section_; }
  T Limited(T value) const { return limit_ ? limit_(std::move(value)) : value; }
  // For a reader who has another default, such as the program's setting behind a project's.
  T Or(T other) const { return stored_ ? this->value_ : std::move(other); }

 protected:
  void Set(T value) override {
    this->value_ = Limited(std::move(value));
    stored_ = true;
    TORVConfigElement& element = section_.ElementToWrite();
    if constexpr (std::is_same_v<T, bool>) {
      element.WriteBool(this->Name(), this->value_);
    } else if constexpr (std::is_same_v<T, std::string>) {
      element.WriteString(this->Name(), this->value_);
    } else if constexpr (std::is_floating_point_v<T>) {
      element.WriteFloat(this->Name(), this->value_);
    } else {
      element.WriteInteger(this->Name(), static_cast<int>(this->value_));
    }
  }

 private:
  static T Read(const TORVConfigElement& element, const char* name) {
    if constexpr (std::is_same_v<T, bool>) {
      return element.ReadBool(name);
    } else if constexpr (std::is_same_v<T, std::string>) {
      return element.ReadString(name);
    } else if constexpr (std::is_floating_point_v<T>) {
      return element.ReadFloat(name, 0);
    } else {
      return static_cast<T>(element.ReadInteger(name));
    }
  }

  SettingsSection& section_;
  Limit limit_;
  bool stored_;
};

}  // namespace vexlor
