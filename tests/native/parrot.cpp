// A plug-in of all kinds that notes how it is called. Its tests load copies of it under several names.
#include <stdexcept>
#include <string>

#include "plugins/vexlor_plugin.h"

extern "C" {

// Every handler that reports adds a word and a space, so the order of calls can be read from one
// string. Default visibility lets the tests look it up in the loaded copy.
__attribute__((visibility("default"))) std::string parrotHeard;

void _CALLBACK_EntryPoint(void* editorModule, void* mainWindow) {
  parrotHeard += editorModule ? "entry " : "no editor ";
}

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  parrotHeard += version == PluginInfoVersion && !info->Filter && !info->Author ? "info " : "bad info ";
  // Static because Caption keeps pointing at it after this function has returned.
  static char name[20];
  _INTERFACE_PluginGetDllPrefix(_INTERFACE_PluginsFindByInstanceHandle(&parrotHeard), name, sizeof name);
  // The name a copy is loaded under decides its kinds: only "headings" asks for pfWordHeader as
  // well.
  info->Filter = pfParser | pfEventHandler | (std::string(name) == "headings" ? pfWordHeader : 0);
  info->Caption = name;
  info->Version = "";
}

void _CALLBACK_PluginAllEntried() {
  parrotHeard += "all ";
}

void _CALLBACK_PluginLoadSetting(VXConfig* settings) {
  parrotHeard += "settings " + std::to_string(_INTERFACE_ConfigReadInteger(settings, "value", 0)) + " ";
}

// ---- Events ----

static void KeyDown(uint16_t* key, uint32_t shift) {
  // Notes the key as it arrived, before it is replaced through the pointer.
  parrotHeard += std::to_string(*key) + "+" + std::to_string(shift) + " ";
  *key = 'B';
}

static void ApplicationMessage(VXMessage* message, int32_t* handled) {
  *handled = message->Message == 0x10;
}

// Lets an exception out of an event, to show how the program copes with a plug-in that throws.
static void Changed(VXEditor*) {
  throw std::runtime_error("changed");
}

static void FindError(int32_t start, int32_t* row) {
  parrotHeard += "error ";
  *row = start - 1;
}

static void FileBackup(const char* file, VXString* backup) {
  _INTERFACE_VXStringCatCStr(backup, file);
}

static void ProjectMacrosReloaded() {
  parrotHeard += "last ";
}

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table) {
  parrotHeard += version == PluginEventTableVersion && !table->Saved ? "events " : "bad events ";
  table->KeyDown = KeyDown;
  table->ApplicationMessage = ApplicationMessage;
  table->Changed = Changed;
  table->FindError = FindError;
  table->FileBackup = FileBackup;
  table->ProjectMacrosReloaded = ProjectMacrosReloaded;
}

// ---- Headings ----

void* _CALLBACK_WordHeaderBeginRecognize(uint32_t, VXConfig* settings, VXDocument* document) {
  parrotHeard += document ? "begin " : "no document ";
  return new int(_INTERFACE_ConfigReadInteger(settings, "value", 0));
}

void _CALLBACK_WordHeaderRecognize(uint32_t id, int32_t line, void* state, const char* text) {
  parrotHeard += std::to_string(line + *static_cast<int*>(state)) + text + " ";
}

void _CALLBACK_WordHeaderEndRecognize(uint32_t, void* state) {
  delete static_cast<int*>(state);
  parrotHeard += "end ";
}

// ---- Kinds of files ----

static VXColor* color;

void _CALLBACK_FountainInitFileExtsProc(VXFountain* fountain) {
  _INTERFACE_FountainAddSourceFileExt(fountain, ".Parrot");
  _INTERFACE_FountainSetMatchCase(fountain, 1);
}

void _CALLBACK_FountainInitBracketsProc(VXFountain* fountain) {
  _INTERFACE_FountainAddBracket(fountain, "/*", "*/");
  _INTERFACE_FountainAddCommentBracket(fountain, "/*", "*/");
}

void _CALLBACK_FountainInitReservedWordsProc(VXFountain* fountain) {
  _INTERFACE_FountainAddReservedWord(fountain, "word");
}

void _CALLBACK_FountainCreateColorsProc(VXFountain* fountain) {
  color = _INTERFACE_FountainCreateColor(fountain, "parrot");
}

// The next four are token methods that misbehave: this one doesn't advance, Leave jumps a million
// characters on, Return sets a null position, and Throw fails after it has already moved by 2.
static void Stay(VXParser*) {}

static void Leave(VXParser* parser) {
  *_INTERFACE_ParserGetCurrentPtrRef(parser) += 1000000;
}

static void Return(VXParser* parser) {
  _INTERFACE_ParserSetCurrentPtr(parser, nullptr);
}

static void Throw(VXParser* parser) {
  _INTERFACE_ParserAddCurrentPos(parser, 2);
  throw std::runtime_error("token");
}

static void ReadToEnd(VXParser* parser) {
  while (_INTERFACE_ParserGetCurrentChar(parser)) _INTERFACE_ParserIncCurrentPos(parser);
  // Token 100 is the plug-in's own kind, which ParserTokenToDrawColor looks for.
  _INTERFACE_ParserSetCurrentToken(parser, 100);
}

void _CALLBACK_ParserInitMethodTable(VXParser* parser) {
  // The defaults go in first, since they would otherwise replace the methods set below.
  _INTERFACE_ParserDefaultInitMethodTable(parser);
  _INTERFACE_ParserSetMethod(parser, 's', Stay);
  _INTERFACE_ParserSetMethod(parser, 'l', Leave);
  _INTERFACE_ParserSetMethod(parser, 'r', Return);
  _INTERFACE_ParserSetMethod(parser, 't', Throw);
  _INTERFACE_ParserSetMethod(parser, '#', ReadToEnd);
  _INTERFACE_ParserSetMethod(parser, '"', _INTERFACE_ParserDefaultDoubleQuotationProc);
  _INTERFACE_ParserSetMethod(parser, 'n', Throw);
  // Takes back the method set just above, so an 'n' must not end in Throw.
  _INTERFACE_ParserSetMethod(parser, 'n', nullptr);
  // The length is given because a zero character is one of the three blanks and would end the text
  // early.
  _INTERFACE_ParserEntryBlankChars(parser, " ,\0", 3);
}

VXColor* _CALLBACK_ParserTokenToDrawColor(VXParser* parser) {
  const uint8_t kind = _INTERFACE_ParserGetCurrentToken(parser);
  // A token of exactly 9 characters makes the colouring throw, whatever its kind.
  if (_INTERFACE_ParserGetCurrentTokenLength(parser) == 9) throw std::runtime_error("colour");
  return _INTERFACE_ParserCurrentIsReservedWord(parser) || kind == 100 || kind == tokDoubleQuotation ? color : nullptr;
}

}  // extern "C"
