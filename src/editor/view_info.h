#pragma once

#include <memory>
#include <string>

#include "editor/editor_fountain.h"
#include "foundation/properties.h"

namespace vexlor {

// A value that lives in another object: setting it here also reports a change of this object.
template <class T>
class ForwardedProperty : public PropertyBase {
 public:
  using Limit = T (*)(T);
  ForwardedProperty(TNotifyPersistent* owner, const char* name, Field<T>& target, Limit limit = nullptr)
      : PropertyBase(owner, name), owner_(owner), target_(target), limit_(limit) {}

  const T& Get() const { return target_.Get(); }
  operator const T&() const { return target_.Get(); }
  ForwardedProperty& operator=(T value) {
    if (limit_) value = limit_(std::move(value));
    if (value == target_.Get()) return *this;
    target_ = std::move(value);
    owner_->Changed();
    return *this;
  }
  ForwardedProperty& operator=(const ForwardedProperty& other) { return *this = other.Get(); }

  PropertyValue Value() const override { return target_.Value(); }
  void SetValue(const PropertyValue& value) override {
    target_.SetValue(value);
    owner_->Changed();
  }
  void Copy(const PropertyBase& other) override { target_ = static_cast<const ForwardedProperty&>(other).Get(); }

 private:
  TNotifyPersistent* owner_;
  Field<T>& target_;
  Limit limit_;
};

// How an editor colours text that has no fountain of its own: the settings of the editor's built-in fountain.
class TEditorViewInfo : public TNotifyPersistent {
  std::unique_ptr<TEditorFountain> fountain_;  // first: the properties below refer to it

 public:
  TEditorViewInfo();
  ~TEditorViewInfo() override;
  TEditorFountain* Fountain() const { return fountain_.get(); }

  ObjectReference<TEditorBracketCollection> Brackets;
  ObjectReference<TEditorColors> Colors;
  ForwardedProperty<std::string> Commenter;
  ForwardedProperty<bool> ControlCode;
  ForwardedProperty<std::string> HexPrefix;
  ForwardedProperty<bool> Mail;
  ForwardedProperty<std::string> Quotation;  // its first character only
  ForwardedProperty<bool> Url;
};

}  // namespace vexlor
