#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

#include "foundation/fast_list.h"
#include "platform/known_by_number.h"
#include "platform/registry.h"

namespace vexlor {

class TORVConfigElement;
class TORVConfigFile;
class TStream;

enum class ConfigType : uint8_t { String, Bool, Integer, Int64, DWORD, Float, Binary };

struct ConfigBinary {
  std::string bytes;
  bool operator==(const ConfigBinary&) const = default;
};

// In the order of ConfigType.
using ConfigContent = std::variant<std::string, bool, int32_t, int64_t, uint32_t, double, ConfigBinary>;

// One named, typed value of an element. Every getter converts; every setter gives the value its own type.
class TORVConfigValue {
 public:
  TORVConfigElement* Element() const { return element_; }
  const std::string& Name() const { return name_; }
  ConfigType Type() const { return static_cast<ConfigType>(content_.index()); }
  const ConfigContent& Content() const { return content_; }

  std::string GetText() const;
  bool GetBool() const;
  int32_t GetInteger() const;
  int64_t GetInt64() const;
  uint32_t GetDWORD() const;
  double GetFloat() const;
  const std::string& GetBinary() const;  // raises for any other type

  void SetString(std::string_view text) { SetContent(std::string(text)); }
  void SetBool(bool value) { SetContent(value); }
  void SetInteger(int32_t value) { SetContent(value); }
  void SetInt64(int64_t value) { SetContent(value); }
  void SetDWORD(uint32_t value) { SetContent(value); }
  void SetFloat(double value) { SetContent(value); }
  void SetBinary(std::string_view bytes) { SetContent(ConfigBinary{std::string(bytes)}); }
  void SetContent(const ConfigContent& content);
  void SetType(ConfigType type);
  void SetName(std::string_view name);
  void AppendText(std::string_view text);
  void Remove();

 private:
  friend class TORVConfigElement;
  TORVConfigValue(TORVConfigElement* element, std::string_view name, ConfigContent content)
      : element_(element), name_(name), content_(std::move(content)) {}

  std::string PathInJournal() const;
  void RecordContent(std::string_view command) const;
  void RecordType() const;
  void RecordAppended(std::string_view text) const;
  void RecordName(std::string_view newName) const;
  void RecordRemoval() const;

  TORVConfigElement* element_;
  std::string name_;
  ConfigContent content_;
};

// The values or the children of one element. Reordering is kept in the change journal.
template <class T>
class TORVConfigEVList : public TFastList<T> {
 public:
  explicit TORVConfigEVList(TORVConfigElement* owner) : owner_(owner) {}
  void Exchange(int index1, int index2) override;
  void Move(int from, int to) override;

  T* Find(std::string_view name) const;

 private:
  friend class TORVConfigElement;
  friend class TORVConfigValue;
  // Around everything that adds, renames or takes out an item.
  void Remember(T* item);
  void Forget(T* item);

  TORVConfigElement* owner_;
  // Name to item, made when a long list is searched; the names are the items' own.
  mutable std::unordered_map<std::string_view, T*> index_;
};

// A named element of a settings tree with its values and child elements. Names are compared exactly.
class TORVConfigElement : public KnownByNumber {
 public:
  ~TORVConfigElement();
  TORVConfigElement(const TORVConfigElement&) = delete;
  TORVConfigElement& operator=(const TORVConfigElement&) = delete;

  TORVConfigFile* File() const { return file_; }
  TORVConfigElement* Parent() const { return parent_; }
  const std::string& Caption() const { return caption_; }
  void SetCaption(std::string_view caption);
  bool Shadow() const { return shadow_; }  // never saved, journaled or counted as a modification
  int GetIndex() const;                    // among the parent's children; -1 for the root

  void* Data = nullptr;  // free for the tree's owner

  int GetValueCount() const { return values_.Count(); }
  TORVConfigValue* GetValueAt(int index) const { return values_.Get(index); }
  TORVConfigValue* GetValueByName(std::string_view name) const { return values_.Find(name); }
  int GetChildCount() const { return children_.Count(); }
  TORVConfigElement* GetChild(int index) const { return children_.Get(index); }
  TORVConfigElement* GetChildByCaption(std::string_view caption) const { return children_.Find(caption); }
  const TFastList<TORVConfigValue>& Values() const { return values_; }
  const TFastList<TORVConfigElement>& Children() const { return children_; }

  // "/" divides the parts, "!" makes the next character literal, "." is this element, ".." its parent. Null when an
  // element is missing and not to be created.
  TORVConfigElement* GetElement(std::string_view path, bool create = false);

  TORVConfigElement* AddElement(std::string_view caption, bool atFront, bool shadow);
  TORVConfigElement* AddChild(std::string_view caption) { return AddElement(caption, false, shadow_); }
  TORVConfigElement* AddChildFirst(std::string_view caption) { return AddElement(caption, true, shadow_); }
  TORVConfigElement* AddShadowChild(std::string_view caption) { return AddElement(caption, false, true); }
  TORVConfigValue* AddValue(std::string_view name, ConfigContent content);

  bool RemoveValue(std::string_view name);
  void DeleteValue(int index);
  void DeleteValueObject(TORVConfigValue* value);
  void ClearValues();
  bool RemoveChild(std::string_view caption);
  void DeleteChild(int index);
  void DeleteChildObject(TORVConfigElement* child);
  void ClearChildren();
  void Clear();
  void Remove();

  // Without a default a missing value raises.
  bool ReadBool(std::string_view name) const;
  std::string ReadString(std::string_view name) const;
  int32_t ReadInteger(std::string_view name) const;
  bool ReadBool(std::string_view name, bool defaultValue) const;
  std::string ReadString(std::string_view name, std::string_view defaultValue) const;
  int32_t ReadInteger(std::string_view name, int32_t defaultValue) const;
  uint32_t ReadDWORD(std::string_view name, uint32_t defaultValue) const;
  double ReadFloat(std::string_view name, double defaultValue) const;
  std::string ReadBase64(std::string_view name) const;  // the bytes

  void WriteBool(std::string_view name, bool value) { Write(name, value); }
  void WriteString(std::string_view name, std::string_view value) { Write(name, std::string(value)); }
  void WriteInteger(std::string_view name, int32_t value) { Write(name, value); }
  void WriteDWORD(std::string_view name, uint32_t value) { Write(name, value); }
  void WriteFloat(std::string_view name, double value) { Write(name, value); }
  void WriteBase64(std::string_view name, std::string_view bytes) { Write(name, ConfigBinary{std::string(bytes)}); }

  TORVConfigValue* CopyValue(const TORVConfigValue& value) { return Write(value.Name(), value.Content()); }
  bool MoveValueTo(std::string_view name, TORVConfigElement& target);
  void CopyFrom(const TORVConfigElement& source, bool valuesOnly);
  void Assign(const TORVConfigElement& source, bool valuesOnly);

  // Without a compare function: by caption, letter case ignored.
  void SortChildren(bool recursive, const TFastList<TORVConfigElement>::Compare& compare = {});
  void ExchangeChildren(int index1, int index2) { children_.Exchange(index1, index2); }
  void ExchangeValues(int index1, int index2) { values_.Exchange(index1, index2); }
  void MoveChild(int from, int to) { children_.Move(from, to); }
  void MoveValue(int from, int to) { values_.Move(from, to); }

 private:
  friend class TORVConfigFile;
  friend class TORVConfigValue;
  template <class T>
  friend class TORVConfigEVList;
  TORVConfigElement(TORVConfigFile* file, TORVConfigElement* parent, bool shadow, std::string_view caption);
  TORVConfigValue* Write(std::string_view name, const ConfigContent& content);
  const TORVConfigValue& Required(std::string_view name, const char* operation) const;
  void Changed();  // after every change of its own, its values or the order of its children
  void CheckReorder(QStringView refusal, bool shadowComes = false) const;

  bool Journaled() const;
  std::string PathInJournal() const;
  void RecordCreation() const;
  void RecordCaption(std::string_view newCaption) const;
  void RecordRemoval() const;
  void RecordReorder(std::string_view command, int from, int to) const;

  TORVConfigFile* file_;
  TORVConfigElement* parent_;
  std::string caption_;
  bool shadow_;
  int depth_;
  int shadowChildCount_ = 0;
  TORVConfigEVList<TORVConfigValue> values_;
  TORVConfigEVList<TORVConfigElement> children_;
};

// A tree of settings with where it came from, whether it was changed, and the journal of its changes. Saved back
// to its own file, a tree may append the journal instead of writing everything; loading replays it.
class TORVConfigFile : public KnownByNumber {
 public:
  enum class Source : uint8_t { None, File, Registry, Stream };

  TORVConfigFile();
  ~TORVConfigFile();
  TORVConfigFile(const TORVConfigFile&) = delete;
  TORVConfigFile& operator=(const TORVConfigFile&) = delete;

  TORVConfigElement* Top() const { return top_.get(); }
  Source SourceKind() const { return sourceKind_; }
  const std::string& FileName() const { return fileName_; }
  const std::string& RegistryKey() const { return registryKey_; }
  bool Modified() const { return modified_; }
  void SetModified(bool modified);  // false also empties the journal
  const std::string& Patch() const { return patch_; }
  void ClearPatch() { patch_.clear(); }
  void CheckWhole() const;                        // raises when the text that was read last ends before its tree does
  int PatchCount() const { return patchCount_; }  // journal commands that the last load replayed

  bool PatchDisabled = false;  // changes are not journaled; the owner always writes the whole file

  // Called while reading, with the position and the size in bytes.
  std::function<void(TORVConfigFile&, int64_t position, int64_t size)> OnProgress;

  // A load that fails raises and leaves the tree as it was. Loading leaves Modified set; owners clear it.
  void LoadFromFile(std::string_view name);
  void LoadFromStream(TStream& stream);  // PatchDisabled stays set afterwards
  void LoadFromRegistry(std::string_view key, RegistryRoot root = RegistryRoot::CurrentUser);

  // The file on disk is the old one or the new one, whole.
  void SaveToFile(std::string_view name, bool pretty);
  void SaveToRegistry(std::string_view key, RegistryRoot root = RegistryRoot::CurrentUser, bool keepExtra = false);
  void PatchOverwrite();  // appends the journal to FileName

  // From the root: "Colors/Font", or with its caption "/TOP/Colors/Font". The last part of a value's path is its name.
  TORVConfigElement* GetElement(std::string_view path, bool create = false);
  TORVConfigValue* GetValue(std::string_view path, bool create = false);

 private:
  friend class TORVConfigElement;
  friend class TORVConfigValue;
  template <class T>
  friend class TORVConfigEVList;
  friend class SettingsReader;
  void Load(const std::function<void()>& load);  // into a new tree, kept only when that succeeds
  void Read(std::string_view bytes);
  std::string PrefixOfRoot() const;

  std::unique_ptr<TORVConfigElement> top_;
  Source sourceKind_ = Source::None;
  std::string fileName_, registryKey_;
  bool modified_ = false;
  bool pretty_ = true;
  bool whole_ = true;
  bool patchIncomplete_ = false;  // a journal cannot go on behind the file: part of it is unreadable, or it is UTF-8
  std::string patch_;
  int patchCount_ = 0;
};

std::string EscapeConfigPathComponent(std::string_view name);

}  // namespace vexlor
