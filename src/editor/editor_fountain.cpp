#include "editor/editor_fountain.h"

#include "platform/text.h"

namespace vexlor {

TEditorColors::TEditorColors(TFountainColor& reserve) : Reserve(this, "Reserve", reserve) {
  for (TEditorColor* color : {&*Ank, &*Comment, &*DBCS, &*Hit, &*Int, &*Mail, &*Select, &*Str, &*Symbol, &*Url}) {
    color->OnChange = OwnedChange();
  }
  Select->BkColor = clNavy;
  Select->Color = clWhite;
}

void TEditorBracketCollection::SameBkColor(TColor color) {
  BeginUpdate();
  for (int i = 0; i < Count(); ++i) GetBracketItem(i)->ItemColor->BkColor = color;
  EndUpdate();
}

void TEditorBracketCollection::SameColor(TColor color) {
  BeginUpdate();
  for (int i = 0; i < Count(); ++i) GetBracketItem(i)->ItemColor->Color = color;
  EndUpdate();
}

void TEditorBracketCollection::SameStyle(TFontStyles style) {
  BeginUpdate();
  for (int i = 0; i < Count(); ++i) GetBracketItem(i)->ItemColor->Style = style;
  EndUpdate();
}

TEditorFountain::TEditorFountain(QObject* owner) : TFountain(owner, std::make_unique<TEditorBracketCollection>()) {
  Colors->OnChange = NotifyEvents.OwnedChange();
}

std::unique_ptr<TFountainParser> TEditorFountain::NewParser() {
  return std::make_unique<TEditorParser>(this);
}

bool TEditorFountain::TakesSameColor(std::string_view name) const {
  return name != "Select" && name != "Hit";
}

void TEditorFountain::Recolour(const TFountainColor& color, TFountainColorOperations operations) {
  NotifyEvents.BeginUpdate();
  SameFountainColor(*Colors, color, operations);
  NotifyEvents.EndUpdate();
}

void TEditorFountain::SameBkColor(TColor color) {
  TFountainColor same;
  same.BkColor = color;
  Recolour(same, coBkColor);
}

void TEditorFountain::SameColor(TColor color) {
  TFountainColor same;
  same.Color = color;
  Recolour(same, coColor);
}

void TEditorFountain::SameStyle(TFontStyles style) {
  TFountainColor same;
  same.Style = style;
  Recolour(same, coStyle);
}

void TEditorParser::InitMethodTable() {
  TFountainParser::InitMethodTable();
  tokenMethodTable[tokQuotation] = ParseProc<&TEditorParser::QuotationProc>();
  tokenMethodTable[tokControlCode] = ParseProc<&TEditorParser::ControlCodeProc>();
  tokenMethodTable[tokControlCodeHex] = ParseProc<&TEditorParser::ControlCodeHexProc>();
}

void TEditorParser::NormalTokenProc() {
  if (currentBracket >= kNoBracket && IsBracketProc()) return BracketProc();
  if (Settings().Mail && IsMailProc()) return MailProc();
  if (Settings().Url && IsUrlProc()) return UrlProc();
  if (IsCommenterProc()) return CommenterProc();
  if (IsQuotationProc()) return QuotationProc();
  if (IsControlCodeHexProc()) return ControlCodeHexProc();
  if (IsControlCodeProc()) return ControlCodeProc();
  if (IsHexPrefixProc()) return HexProc();
  Run(methodTable[static_cast<unsigned char>(*position)]);
}

ByteSet TEditorParser::IncludeTabToken() const {
  return TFountainParser::IncludeTabToken().set(tokQuotation);
}

bool TEditorParser::IsQuotationProc() {
  const std::string& quotation = Settings().Quotation;
  return !quotation.empty() && Skip(std::string_view(quotation).substr(0, 1));
}

void TEditorParser::QuotationProc() {
  const std::string& quotation = Settings().Quotation;
  if (quotation.empty()) {
    currentToken = tokEof;
  } else {
    ScanQuotation(quotation[0], tokQuotation);
  }
}

bool TEditorParser::IsCommenterProc() {
  const std::string& commenter = Settings().Commenter;
  return !commenter.empty() && Skip(commenter);
}

bool TEditorParser::IsHexPrefixProc() {
  const std::string& prefix = Settings().HexPrefix;
  if (prefix.empty()) return false;
  for (std::size_t i = 0; i < prefix.size(); ++i) {
    if (position[i] == 0 || UpperAscii(position[i]) != UpperAscii(prefix[i])) return false;
  }
  position += prefix.size();
  return true;
}

bool TEditorParser::IsControlCodeHexProc() {
  return Settings().ControlCode && Skip("#$");
}

void TEditorParser::ControlCodeHexProc() {
  HexProc();
  currentToken = tokControlCodeHex;
}

bool TEditorParser::IsControlCodeProc() {
  return Settings().ControlCode && Skip("#");
}

void TEditorParser::ControlCodeProc() {
  currentToken = tokControlCode;
  while (*position >= '0' && *position <= '9') ++position;
}

TFountainColor* TEditorParser::TokenToFountainColor() {
  TEditorColors& colors = *Settings().Colors;
  if (IsReserveWord()) return &*colors.Reserve;
  switch (currentToken) {
    case tokSymbol:
      return &*colors.Symbol;
    case tokInteger:
    case tokFloat:
    case tokHex:
      return &*colors.Int;
    case tokBracket: {
      TFountainBracketCollection& brackets = *fountain->Brackets;
      bool known = currentDrawBracket >= 0 && currentDrawBracket < brackets.Count();
      return known ? &*brackets.GetBracketItem(currentDrawBracket)->ItemColor : nullptr;
    }
    case tokComment:
      return &*colors.Comment;
    case tokReserve:
      return &*colors.Reserve;
    case tokAnk:
      return &*colors.Ank;
    case tokDBSymbol:
    case tokDBDigits:
    case tokDBLatin:
    case tokDBHiragana:
    case tokDBKatakana:
    case tokDBKanji:
    case tokKanaSymbol:
    case tokKana:
      return &*colors.DBCS;
    case tokUrl:
      return &*colors.Url;
    case tokMail:
      return &*colors.Mail;
    case tokQuotation:
    case tokControlCode:
    case tokControlCodeHex:
      return &*colors.Str;
    default:
      return nullptr;
  }
}

}  // namespace vexlor
