/* Colours plain texts: their addresses, as linkspot finds them, and the user's own words. */
#include "../plugin_kit.h"

namespace {

// The scanning procedures set this kind, the method table leads it back to the normal token
// procedure, and the colour function gives it textColour.
enum : uint8_t { tokText = 127 };

/* linkspot's functions. */
int32_t (*isUrl)(const char* text);
int32_t (*isMail)(const char* text);
// Unlike the two tests above, these move the scan position behind the address and set the token's
// kind.
int32_t (*takeUrl)(VXParser* parser);
int32_t (*takeMail)(VXParser* parser);

VXColor *urlColour, *mailColour, *textColour, *wordColour, *addedWordColour;

// The type comes from the pointer passed in and the cast checks nothing, so the declarations above
// must match linkspot's exports.
template <class Function>
void Find(VXPlugin* plugin, const char* name, Function*& function) {
  function = reinterpret_cast<Function*>(_INTERFACE_PluginGetProcAddress(plugin, name));
  if (!function) kit::Errors().push_back(std::string(name) + " not loaded.");
}

bool IsWordByte(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}
// The first byte of a two-byte character in CP932. Half-width katakana, 0xA1 to 0xDF, are single
// bytes and fall between the ranges. The cast is needed because a plain char may be negative.
bool IsLeadByte(char c) {
  const auto byte = static_cast<unsigned char>(c);
  return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
}

// When this returns true the token is complete, and the caller must return without touching it.
bool TakeAddress(VXParser* parser) {
  const char* const text = _INTERFACE_ParserGetCurrentPtr(parser);
  if (isUrl(text)) return takeUrl(parser), true;
  if (isMail(text)) return takeMail(parser), true;
  return false;
}

// Doesn't ask isUrl again: the rest of a wrapped address no longer begins with its protocol.
void GoOnWithUrl(VXParser* parser) {
  takeUrl(parser);
}
void GoOnWithMail(VXParser* parser) {
  takeMail(parser);
}

}  // namespace

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  kit::Introduce(version, info, pfParser, "テキスト", "1.1", "汎用テキストパーサー");
  kit::Need({EDITOR_FUNCTION(PluginsFindByDllPrefix),
             EDITOR_FUNCTION(PluginGetProcAddress),
             EDITOR_FUNCTION(FountainAddCommentBracket),
             EDITOR_FUNCTION(FountainSetMatchCase),
             EDITOR_FUNCTION(FountainSetHasHeader),
             EDITOR_FUNCTION(FountainAddSourceFileExt),
             EDITOR_FUNCTION(FountainCreateColor),
             EDITOR_FUNCTION(FountainEnumReservedWords),
             EDITOR_FUNCTION(FountainHasReservedWord),
             EDITOR_FUNCTION(ParserGetFountain),
             EDITOR_FUNCTION(ParserDefaultInitMethodTable),
             EDITOR_FUNCTION(ParserDefaultNormalTokenProc),
             EDITOR_FUNCTION(ParserSetTokenMethod),
             EDITOR_FUNCTION(ParserDefaultAnkProc),
             EDITOR_FUNCTION(ParserDefaultIntegerProc),
             EDITOR_FUNCTION(ParserSetCurrentToken),
             EDITOR_FUNCTION(ParserGetCurrentToken),
             EDITOR_FUNCTION(ParserGetCurrentPtr),
             EDITOR_FUNCTION(ParserGetCurrentPtrRef),
             EDITOR_FUNCTION(ParserCurrentIsReservedWord),
             EDITOR_FUNCTION(ParserCurrentIsAdditionalReservedWord)});
}

// linkspot is looked up here and not at the entry point, since it may be entered after this
// plug-in.
void _CALLBACK_PluginAllEntried(void) {
  // With an error already noted, the functions used for the lookup may themselves be null.
  if (kit::Errors().empty()) {
    if (VXPlugin* const linkspot = _INTERFACE_PluginsFindByDllPrefix("linkspot")) {
      Find(linkspot, "_INTERFACE_ProtocolIsUrl", isUrl);
      Find(linkspot, "_INTERFACE_ProtocolIsMail", isMail);
      Find(linkspot, "_INTERFACE_ProtocolUrlProc", takeUrl);
      Find(linkspot, "_INTERFACE_ProtocolMailProc", takeMail);
    } else {
      kit::Errors().push_back("Plugin Dll \"linkspot.QZX\" is still not loaded.");
    }
  }
  // The scanning procedures call the four pointers without a check, so a missing one has to be
  // reported here, where the plug-in gets disabled.
  kit::ReportErrors();
}

void _CALLBACK_FountainInitBracketsProc(VXFountain* fountain) {
  _INTERFACE_FountainAddCommentBracket(fountain, "#", "");
}

void _CALLBACK_FountainInitReservedWordsProc(VXFountain* fountain) {
  _INTERFACE_FountainSetMatchCase(fountain, 0);
}

void _CALLBACK_FountainInitFileExtsProc(VXFountain* fountain) {
  _INTERFACE_FountainSetHasHeader(fountain, 0);
  _INTERFACE_FountainAddSourceFileExt(fountain, ".txt");
  _INTERFACE_FountainAddSourceFileExt(fountain, ".log");
}

void _CALLBACK_FountainCreateColorsProc(VXFountain* fountain) {
  const auto create = [=](const char* name) {
    return _INTERFACE_FountainCreateColor(fountain, kit::Text(name).c_str());
  };
  urlColour = create("URL");
  mailColour = create("メール");
  textColour = create("テキスト");
  wordColour = create("キーワード");
  addedWordColour = create("追加のキーワード");
}

void _CALLBACK_ParserInitMethodTable(VXParser* parser) {
  // The defaults come first, so that the entries below replace them.
  _INTERFACE_ParserDefaultInitMethodTable(parser);
  /* What was wrapped keeps its kind. */
  _INTERFACE_ParserSetTokenMethod(parser, tokUrl, GoOnWithUrl);
  _INTERFACE_ParserSetTokenMethod(parser, tokMail, GoOnWithMail);
  _INTERFACE_ParserSetTokenMethod(parser, tokText, _CALLBACK_ParserNormalTokenProc);
}

void _CALLBACK_ParserAnkProc(VXParser* parser) {
  if (TakeAddress(parser)) return;
  // The default procedure moves the position; the kind is then overwritten, so that the word
  // counts as text.
  _INTERFACE_ParserDefaultAnkProc(parser);
  _INTERFACE_ParserSetCurrentToken(parser, tokText);
}

void _CALLBACK_ParserIntegerProc(VXParser* parser) {
  // A mail address may begin with a digit: in "42@host" the test passes "42" and stops at the "@".
  if (isMail(_INTERFACE_ParserGetCurrentPtr(parser))) return void(takeMail(parser));
  _INTERFACE_ParserDefaultIntegerProc(parser);
  _INTERFACE_ParserSetCurrentToken(parser, tokText);
}

/* A text runs to the end of the row, to an address or to one of the user's words. */
void _CALLBACK_ParserNormalTokenProc(VXParser* parser) {
  // A reference to the parser's own position: moving it moves the scan, and the default
  // procedure's steps show up in it.
  const char*& place = *_INTERFACE_ParserGetCurrentPtrRef(parser);
  // An address at the very start is taken here, because the loop below looks for one only behind
  // the start.
  if (IsWordByte(*place) && TakeAddress(parser)) return;
  VXFountain* const kind = _INTERFACE_ParserGetFountain(parser);
  const bool hasWords = _INTERFACE_FountainEnumReservedWords(kind, nullptr) > 0;
  const char* const start = place;
  while (*place && *place != '\r' && *place != '\n') {
    const char* const word = place;
    if (IsWordByte(*place)) {
      if (word != start && (isMail(word) || isUrl(word))) break;
      while (IsWordByte(*place)) ++place;
    } else if (hasWords && *place < 0) {
      _INTERFACE_ParserDefaultNormalTokenProc(parser); /* parts kanji and kana as the editor does */
    }
    if (place == word) {
      // Nothing has moved yet, so this step keeps the loop going. Both bytes of a character go
      // together, since the second can look like a letter: 0x83 0x41 ends in "A". The test of
      // place[1] keeps a lone lead byte from stepping over the terminating zero.
      place += IsLeadByte(*place) && place[1] ? 2 : 1;
    } else if (hasWords && _INTERFACE_FountainHasReservedWord(kind, std::string(word, place).c_str())) {
      // One of the user's words must be a token of its own. With "error" among them, "an error"
      // first ends behind "an " and the position goes back to the "e"; the next time the word is
      // at the start and is kept whole.
      if (word != start) place = word;
      break;
    }
  }
  _INTERFACE_ParserSetCurrentToken(parser, tokText);
}

VXColor* _CALLBACK_ParserTokenToDrawColor(VXParser* parser) {
  // The words are asked for before the kind, because they carry tokText like the text around them.
  // A word in both lists gets the colour of the added ones.
  if (_INTERFACE_ParserCurrentIsAdditionalReservedWord(parser)) return addedWordColour;
  if (_INTERFACE_ParserCurrentIsReservedWord(parser)) return wordColour;
  switch (_INTERFACE_ParserGetCurrentToken(parser)) {
    case tokUrl:
      return urlColour;
    case tokMail:
      return mailColour;
    case tokText:
      return textColour;
  }
  return nullptr;
}
