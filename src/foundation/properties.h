#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace vexlor {

class TPersistent;
class PropertyBase;

// A property's value without its type: every number, switch, colour and choice is an integer.
using PropertyValue = std::variant<int64_t, std::string, TPersistent*>;

using TNotifyEvent = std::function<void(TPersistent* sender)>;

// An object with published properties. The properties are members that enter themselves into its table.
class TPersistent {
 public:
  TPersistent() = default;
  TPersistent(const TPersistent&) = delete;
  TPersistent& operator=(const TPersistent&) = delete;
  virtual ~TPersistent() = default;

  // In the order in which they are declared, a base's before its descendant's.
  const std::vector<PropertyBase*>& Properties() const { return properties_; }
  // The items of a collection; nothing for other objects.
  virtual std::vector<TPersistent*> Items() const { return {}; }

  // Takes over the values of an object with the same properties; any other raises EConvertError.
  virtual void Assign(const TPersistent& source);

 private:
  friend class PropertyBase;
  std::vector<PropertyBase*> properties_;
};

// Calls visit for every published property of the object, sorted by name without regard to case, and after
// each property that holds an object for that object's own and its items' properties.
void EnumProperties(TPersistent& object, const std::function<void(TPersistent& owner, PropertyBase& property)>& visit);

// A persistent object that tells its owner when it changes. Between BeginUpdate and EndUpdate it keeps still
// and reports once at the end.
class TNotifyPersistent : public TPersistent {
 public:
  TNotifyEvent OnChange;

  virtual void Changed();
  void BeginUpdate() { ++updateCount_; }
  void EndUpdate() {
    --updateCount_;
    Changed();
  }
  // The OnChange of an object that this one owns: its changes are changes of this one.
  void ChangedProc(TPersistent* sender) {
    if (sender != this) Changed();
  }
  TNotifyEvent OwnedChange() {
    return [this](TPersistent* sender) { ChangedProc(sender); };
  }
  void Assign(const TPersistent& source) override;

 protected:
  bool Updating() const { return updateCount_ != 0; }

 private:
  int updateCount_ = 0;
};

class PropertyBase {
 public:
  PropertyBase(TPersistent* owner, const char* name) : name_(name) { owner->properties_.push_back(this); }
  PropertyBase(const PropertyBase&) = delete;
  PropertyBase& operator=(const PropertyBase&) = delete;
  virtual ~PropertyBase() = default;

  const char* Name() const { return name_; }
  virtual PropertyValue Value() const = 0;
  // Sets it as its owner's users do: limited, and reported when it changed. An object takes over the other's
  // values. A value of another kind raises EConvertError.
  virtual void SetValue(const PropertyValue& value) = 0;
  // Takes over the value as it stands and reports nothing.
  virtual void Copy(const PropertyBase& other) = 0;

 private:
  const char* name_;
};

// A published value that is read and set like a plain member: `margin.Left = 4`, `int left = margin.Left`.
template <class T>
class Field : public PropertyBase {
 public:
  Field(TPersistent* owner, const char* name, T initial = T())
      : PropertyBase(owner, name), value_(std::move(initial)) {}

  const T& Get() const { return value_; }
  operator const T&() const { return value_; }
  Field& operator=(T value) {
    Set(std::move(value));
    return *this;
  }
  Field& operator=(const Field& other) { return *this = other.value_; }

  PropertyValue Value() const override {
    if constexpr (std::is_same_v<T, std::string>) {
      return value_;
    } else {
      return static_cast<int64_t>(value_);
    }
  }
  void SetValue(const PropertyValue& value) override;
  void Copy(const PropertyBase& other) override { value_ = static_cast<const Field&>(other).value_; }

 protected:
  virtual void Set(T value) { value_ = std::move(value); }
  T value_;
};

// A field that limits what it is given and tells its owner about every change.
template <class T>
class Property : public Field<T> {
 public:
  using Limit = T (*)(T);
  Property(TNotifyPersistent* owner, const char* name, T initial = T(), Limit limit = nullptr)
      : Field<T>(owner, name, std::move(initial)), owner_(owner), limit_(limit) {}
  Property& operator=(T value) {
    Set(std::move(value));
    return *this;
  }
  Property& operator=(const Property& other) { return *this = other.value_; }

 protected:
  void Set(T value) override {
    if (limit_) value = limit_(std::move(value));
    if (value == this->value_) return;
    this->value_ = std::move(value);
    owner_->Changed();
  }

 private:
  TNotifyPersistent* owner_;
  Limit limit_;
};

// The usual limit.
template <int Low, int High>
int Clamp(int value) {
  return value < Low ? Low : value > High ? High : value;
}

// A published value of any other kind, such as a list or a font, known to the table by its text.
class TextProperty : public PropertyBase {
 public:
  TextProperty(TPersistent* owner, const char* name, std::function<std::string()> get,
               std::function<void(const std::string&)> set)
      : PropertyBase(owner, name), get_(std::move(get)), set_(std::move(set)) {}

  PropertyValue Value() const override { return get_(); }
  void SetValue(const PropertyValue& value) override;
  void Copy(const PropertyBase& other) override { set_(static_cast<const TextProperty&>(other).get_()); }

 private:
  std::function<std::string()> get_;
  std::function<void(const std::string&)> set_;
};

// A published object that another object owns.
template <class T>
class ObjectReference : public PropertyBase {
 public:
  ObjectReference(TPersistent* owner, const char* name, T& object) : PropertyBase(owner, name), object_(object) {}

  T* operator->() const { return &object_; }
  T& operator*() const { return object_; }

  PropertyValue Value() const override { return static_cast<TPersistent*>(&object_); }
  void SetValue(const PropertyValue& value) override;
  void Copy(const PropertyBase& other) override { object_.Assign(*static_cast<const ObjectReference&>(other)); }

 private:
  T& object_;
};

// A published object that lives in the object that publishes it: `marks.EofMark->Visible = true`.
template <class T>
class ObjectProperty : public ObjectReference<T> {
 public:
  template <class... Arguments>
  ObjectProperty(TPersistent* owner, const char* name, Arguments&&... arguments)
      : ObjectReference<T>(owner, name, object_), object_(std::forward<Arguments>(arguments)...) {}

 private:
  T object_;
};

// Reports that a value doesn't fit where it is assigned.
[[noreturn]] void RaiseAssignError();

template <class T>
void Field<T>::SetValue(const PropertyValue& value) {
  if constexpr (std::is_same_v<T, std::string>) {
    if (auto text = std::get_if<std::string>(&value)) return Set(*text);
  } else {
    if (auto number = std::get_if<int64_t>(&value)) return Set(static_cast<T>(*number));
  }
  RaiseAssignError();
}

template <class T>
void ObjectReference<T>::SetValue(const PropertyValue& value) {
  auto object = std::get_if<TPersistent*>(&value);
  if (!object || !*object) RaiseAssignError();
  object_.Assign(**object);
}

// A list of owned items that reports its own changes and, through OwnedChange, those of its items.
class TNotifyCollection : public TNotifyPersistent {
 public:
  int Count() const { return static_cast<int>(items_.size()); }
  std::vector<TPersistent*> Items() const override;
  virtual TPersistent* Add();
  void Delete(int index);
  void Clear();
  // Takes over copies of the other's items.
  void Assign(const TPersistent& source) override;

 protected:
  virtual std::unique_ptr<TPersistent> CreateItem() = 0;
  TPersistent* ItemAt(int index) const;

 private:
  std::vector<std::unique_ptr<TPersistent>> items_;
};

// Tells many listeners about the changes of one owner, such as all editors that use a fountain.
class TNotifyEventList : public TNotifyPersistent {
 public:
  explicit TNotifyEventList(TPersistent* owner) : owner_(owner) {}
  // The listener names its event for Remove, which takes away the last one it added.
  void Add(const void* listener, TNotifyEvent event) { events_.emplace_back(listener, std::move(event)); }
  void Remove(const void* listener);
  // Calls every event in the order of their adding, with the owner as sender.
  void Changed() override;

 private:
  TPersistent* owner_;
  std::vector<std::pair<const void*, TNotifyEvent>> events_;
};

}  // namespace vexlor
