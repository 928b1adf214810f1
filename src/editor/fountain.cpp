/*
 * Holds the colouring rules for one kind of file and makes the parsers that apply them. Changes of
 * brackets, reserved words and colours run together in NotifyEvents. Construction only connects
 * these handlers; the contents come from virtual hooks that Initialise calls afterwards. Colours
 * are reached through published properties, which lets one operation treat those of a fountain and
 * of other objects alike.
 */
#include "editor/fountain.h"

#include "editor/fountain_parser.h"
#include "platform/errors.h"

namespace vexlor {

TFountainBracketItem* TFountainBracketCollection::Add() {
  if (Count() >= kMaxItems) {
    throw Exception("TFountainBracketCollection\r\nYou can not add item over " + std::to_string(kMaxItems));
  }
  return static_cast<TFountainBracketItem*>(TNotifyCollection::Add());
}

TFountainBracketItem* TFountainBracketCollection::Add(const std::string& left, const std::string& right) {
  // The item and its two texts form one update. It is closed on the way out of an exception too,
  // for instance when Add finds the collection full, or BeginUpdate would stay without its
  // EndUpdate.
  BeginUpdate();
  TFountainBracketItem* item = nullptr;
  try {
    item = Add();
    item->LeftBracket = left;
    item->RightBracket = right;
  } catch (...) {
    EndUpdate();
    throw;
  }
  EndUpdate();
  return item;
}

std::unique_ptr<TPersistent> TFountainBracketCollection::CreateItem() {
  auto item = std::make_unique<TFountainBracketItem>();
  item->OnChange = OwnedChange();
  return item;
}

TFountain::TFountain(QObject* owner, std::unique_ptr<TFountainBracketCollection> brackets)
    : TFileExtComponent(owner), brackets_(std::move(brackets)), Brackets(this, "Brackets", *brackets_) {
  Brackets->OnChange = NotifyEvents.OwnedChange();
  Reserve->OnChange = NotifyEvents.OwnedChange();
  KeepClean(ReserveWordList);
  // Wraps the handler that KeepClean has just set: the list is cleaned first, then listeners are
  // told. Calling KeepClean after this would replace the wrapper and end the notification.
  ReserveWordList.OnChange = [this, clean = ReserveWordList.OnChange] {
    clean();
    NotifyEvents.Changed();
  };
}

TFountain::~TFountain() = default;

void TFountain::Initialise() {
  NotifyEvents.BeginUpdate();
  TFileExtComponent::Initialise();
  InitBracketItems();
  InitReserveWordList();
  CreateFountainColors();
  NotifyEvents.EndUpdate();
}

bool TFountain::HasReserveWord(std::string_view word) const {
  return MatchCase ? ReserveWordList.HasExact(word) : ReserveWordList.Has(word);
}

TFountainColor* TFountain::CreateFountainColor() {
  colors_.push_back(std::make_unique<TFountainColor>());
  colors_.back()->OnChange = NotifyEvents.OwnedChange();
  return colors_.back().get();
}

std::unique_ptr<TFountainParser> TFountain::CreateParser() {
  std::unique_ptr<TFountainParser> parser = NewParser();
  parser->Initialise();
  return parser;
}

// Calls visit for every colour that is published somewhere in the object, with the name it has there.
static void EnumColors(TPersistent& object, const std::function<void(TFountainColor&, const char*)>& visit) {
  EnumProperties(object, [&](TPersistent&, PropertyBase& property) {
    PropertyValue value = property.Value();
    auto inner = std::get_if<TPersistent*>(&value);
    if (!inner) return;
    if (auto color = dynamic_cast<TFountainColor*>(*inner)) visit(*color, property.Name());
  });
}

bool TFountain::HasItalicFontStyle(TPersistent& object) {
  bool found = false;
  EnumColors(object, [&](TFountainColor& color, const char*) { found |= (color.Style & fsItalic) != 0; });
  return found;
}

bool TFountain::HasItalicFontStyle() {
  auto italic = [](const auto& color) { return (color->Style & fsItalic) != 0; };
  // Colours made by CreateFountainColor need not be published, so colors_ is searched as well.
  return HasItalicFontStyle(*this) || std::any_of(colors_.begin(), colors_.end(), italic);
}

void TFountain::SameFountainColor(TPersistent& object, const TFountainColor& color,
                                  TFountainColorOperations operations) {
  EnumColors(object, [&](TFountainColor& each, const char* name) {
    if (!TakesSameColor(name)) return;
    // The operations are bits: 5 is coBkColor with coStyle (1 + 4) and leaves Color as it was.
    if (operations & coBkColor) each.BkColor = color.BkColor;
    if (operations & coColor) each.Color = color.Color;
    if (operations & coStyle) each.Style = color.Style;
  });
}

}  // namespace vexlor
