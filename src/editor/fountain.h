#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "editor/file_ext_component.h"
#include "editor/fountain_color.h"

namespace vexlor {

class TFountainParser;

// How files of one kind are coloured: their extensions, bracket pairs, reserved words, colours, and the parser
// that cuts their rows into tokens. Whoever constructs one calls Initialise next; MakeFountain does both.
class TFountain : public TFileExtComponent {
 public:
  explicit TFountain(QObject* owner = nullptr, std::unique_ptr<TFountainBracketCollection> brackets =
                                                   std::make_unique<TFountainBracketCollection>());
  ~TFountain() override;

  // Calls InitFileExtList, InitBracketItems, InitReserveWordList and CreateFountainColors, in this order.
  void Initialise() override;

 private:
  std::unique_ptr<TFountainBracketCollection> brackets_;

 public:
  ObjectReference<TFountainBracketCollection> Brackets;
  ObjectProperty<TFountainColor> Reserve{this, "Reserve"};
  SortedStrings ReserveWordList;
  // Called, with the fountain as sender, for every change of a colour, a bracket or a reserved word.
  TNotifyEventList NotifyEvents{this};

  // Whether the word is reserved, by the fountain's case rule.
  bool HasReserveWord(std::string_view word) const;

  // A colour of this fountain, which owns it.
  TFountainColor* CreateFountainColor();
  std::unique_ptr<TFountainParser> CreateParser();

  // Whether a colour somewhere in the object is italic.
  static bool HasItalicFontStyle(TPersistent& object);
  bool HasItalicFontStyle();
  // Gives every colour in the object the chosen values of this one.
  void SameFountainColor(TPersistent& object, const TFountainColor& color, TFountainColorOperations operations);

 protected:
  virtual void InitBracketItems() {}
  virtual void InitReserveWordList() {}
  virtual void CreateFountainColors() {}
  virtual std::unique_ptr<TFountainParser> NewParser() = 0;
  // Whether SameFountainColor changes the colour published under this name.
  virtual bool TakesSameColor(std::string_view name) const { return true; }

 private:
  WordsProperty publishedReserveWordList_{this, "ReserveWordList", ReserveWordList};
  std::vector<std::unique_ptr<TFountainColor>> colors_;
};

template <class Fountain, class... Arguments>
std::unique_ptr<Fountain> MakeFountain(Arguments&&... arguments) {
  auto fountain = std::make_unique<Fountain>(std::forward<Arguments>(arguments)...);
  fountain->Initialise();
  return fountain;
}

}  // namespace vexlor
