#pragma once

#include <memory>
#include <string>

#include "editor/fountain.h"
#include "editor/fountain_parser.h"

namespace vexlor {

class TEditorFountain;

// The colour of one class of tokens in an editor's own colouring.
using TEditorColor = TFountainColor;

// The colours of an editor's built-in fountain, with those of the selection and of search hits.
class TEditorColors : public TNotifyPersistent {
 public:
  explicit TEditorColors(TFountainColor& reserve);

  ObjectProperty<TEditorColor> Ank{this, "Ank"};
  ObjectProperty<TEditorColor> Comment{this, "Comment"};
  ObjectProperty<TEditorColor> DBCS{this, "DBCS"};
  ObjectProperty<TEditorColor> Hit{this, "Hit"};
  ObjectProperty<TEditorColor> Int{this, "Int"};
  ObjectProperty<TEditorColor> Mail{this, "Mail"};
  ObjectReference<TFountainColor> Reserve;  // the fountain's
  ObjectProperty<TEditorColor> Select{this, "Select"};
  ObjectProperty<TEditorColor> Str{this, "Str"};
  ObjectProperty<TEditorColor> Symbol{this, "Symbol"};
  ObjectProperty<TEditorColor> Url{this, "Url"};
};

class TEditorBracketCollection : public TFountainBracketCollection {
 public:
  // Give every pair the same background, colour or style.
  void SameBkColor(TColor color);
  void SameColor(TColor color);
  void SameStyle(TFontStyles style);
};

// The fountain that an editor uses as long as none is assigned to it; the editor's View configures it.
class TEditorFountain : public TFountain {
 public:
  explicit TEditorFountain(QObject* owner = nullptr);

  TEditorBracketCollection& EditorBrackets() { return static_cast<TEditorBracketCollection&>(*Brackets); }

  ObjectProperty<TEditorColors> Colors{this, "Colors", *Reserve};
  Field<std::string> Commenter{this, "Commenter"};      // opens a comment to the end of the line
  Field<bool> ControlCode{this, "ControlCode", false};  // "#13" and "#$0D"
  Field<std::string> HexPrefix{this, "HexPrefix"};
  Field<bool> Mail{this, "Mail", false};
  Field<std::string> Quotation{this, "Quotation"};  // the first character delimits strings
  Field<bool> Url{this, "Url", false};

  // Give all token colours the same background, colour or style; those of selection and hits stay.
  void SameBkColor(TColor color);
  void SameColor(TColor color);
  void SameStyle(TFontStyles style);

 protected:
  std::unique_ptr<TFountainParser> NewParser() override;
  bool TakesSameColor(std::string_view name) const override;

 private:
  void Recolour(const TFountainColor& color, TFountainColorOperations operations);
};

// Kinds that only the built-in fountain's parser produces.
enum : std::uint8_t { tokQuotation = 26, tokControlCode = 27, tokControlCodeHex = 28 };

class TEditorParser : public TFountainParser {
 public:
  explicit TEditorParser(TEditorFountain* fountain) : TFountainParser(fountain) {}

  TFountainColor* TokenToFountainColor() override;
  bool OnlyBracketsCarry() const override { return true; }
  void InitMethodTable() override;
  void NormalTokenProc() override;
  ByteSet IncludeTabToken() const override;

 protected:
  virtual bool IsQuotationProc();
  virtual void QuotationProc();
  virtual bool IsCommenterProc();
  virtual bool IsHexPrefixProc();
  virtual bool IsControlCodeHexProc();
  virtual void ControlCodeHexProc();
  virtual bool IsControlCodeProc();
  virtual void ControlCodeProc();

 private:
  TEditorFountain& Settings() const { return static_cast<TEditorFountain&>(*fountain); }
};

}  // namespace vexlor
