/*
 * A small plug-in. It colours files that end in ".trace", and brings the editor back from the task bar when a command of
 * the project has ended. Try it:
 *
 *     ./build sample.c --install
 *     echo '[2026-01-31 12:00] error 5 in "disk"' > a.trace     and open that
 */
#include "vexlor_plugin.h"

void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info) {
  if (version != PluginInfoVersion) return;
  info->Filter = pfParser | pfEventHandler;
  info->Caption = "トレース";
  info->Version = "1.0";
  info->Description = "トレースファイルを色分けし、コマンドの終了時にウィンドウを元に戻します。";
}

/* ---- A kind of files ---- */

enum { tokTime = 100 }; /* a kind of token that only this plug-in knows */
static VXColor *word, *number, *text, *time;

void _CALLBACK_FountainInitFileExtsProc(VXFountain* fountain) {
  _INTERFACE_FountainAddSourceFileExt(fountain, ".trace");
}

void _CALLBACK_FountainInitReservedWordsProc(VXFountain* fountain) {
  static const char* const words[] = {"fatal", "error", "warning", "warn", "failed"};
  for (unsigned i = 0; i < sizeof words / sizeof *words; ++i) _INTERFACE_FountainAddReservedWord(fountain, words[i]);
}

/* The editor has fitting colours for these names; one of your own has that of the text until the user sets it. */
void _CALLBACK_FountainCreateColorsProc(VXFountain* fountain) {
  word = _INTERFACE_FountainCreateColor(fountain, "予約語");
  number = _INTERFACE_FountainCreateColor(fountain, "数値");
  text = _INTERFACE_FountainCreateColor(fountain, "文字列");
  time = _INTERFACE_FountainCreateColor(fountain, "コメント");
}

/* [2026-01-31 12:00] is one token. */
static void ReadTime(VXParser* parser) {
  while (_INTERFACE_ParserGetCurrentChar(parser) && _INTERFACE_ParserGetCurrentChar(parser) != ']')
    _INTERFACE_ParserIncCurrentPos(parser);
  _INTERFACE_ParserIncCurrentPos(parser);
  _INTERFACE_ParserSetCurrentToken(parser, tokTime);
}

void _CALLBACK_ParserInitMethodTable(VXParser* parser) {
  _INTERFACE_ParserDefaultInitMethodTable(parser);
  _INTERFACE_ParserSetMethod(parser, '[', ReadTime);
  _INTERFACE_ParserSetMethod(parser, '"', _INTERFACE_ParserDefaultDoubleQuotationProc);
}

VXColor* _CALLBACK_ParserTokenToDrawColor(VXParser* parser) {
  if (_INTERFACE_ParserCurrentIsReservedWord(parser)) return word;
  switch (_INTERFACE_ParserGetCurrentToken(parser)) {
    case tokInteger:
    case tokFloat: return number;
    case tokDoubleQuotation: return text;
    case tokTime: return time;
  }
  return 0;
}

/* ---- Events ---- */

static void ProjectExecuted(void) {
  if (_INTERFACE_VexlorGetWindowState() == 1) _INTERFACE_VexlorRestore();
}

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table) {
  if (version == PluginEventTableVersion) table->ProjectExecuted = ProjectExecuted;
}
