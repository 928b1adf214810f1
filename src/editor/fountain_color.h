#pragma once

#include <memory>
#include <string>

#include "foundation/properties.h"
#include "platform/colours.h"
#include "platform/fonts.h"

namespace vexlor {

// How one kind of token is drawn. clNone leaves that colour to the editor.
class TFountainColor : public TNotifyPersistent {
 public:
  Property<TColor> BkColor{this, "BkColor", clNone};
  Property<TColor> Color{this, "Color", clNone};
  Property<TFontStyles> Style{this, "Style", 0};
  Property<bool> Outline{this, "Outline", false};
};

class TFountainColorItem : public TNotifyPersistent {
 public:
  TFountainColorItem() { ItemColor->OnChange = OwnedChange(); }
  ObjectProperty<TFountainColor> ItemColor{this, "ItemColor"};
};

// The texts that open and close a construct which may run over many rows, such as a block comment.
class TFountainBracketItem : public TFountainColorItem {
 public:
  Property<std::string> LeftBracket{this, "LeftBracket"};
  Property<std::string> RightBracket{this, "RightBracket"};
};

// The bracket pairs of a fountain: no more than a row can name in its state.
class TFountainBracketCollection : public TNotifyCollection {
 public:
  static constexpr int kMaxItems = 14;

  // Raises an exception when the collection is full.
  TFountainBracketItem* Add() override;
  TFountainBracketItem* Add(const std::string& left, const std::string& right);
  TFountainBracketItem* GetBracketItem(int index) const { return static_cast<TFountainBracketItem*>(ItemAt(index)); }

 protected:
  std::unique_ptr<TPersistent> CreateItem() override;
};

enum TFountainColorOperation { coBkColor = 1, coColor = 2, coStyle = 4 };
using TFountainColorOperations = unsigned;

}  // namespace vexlor
