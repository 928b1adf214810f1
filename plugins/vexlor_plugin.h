/*
 * How a plug-in and the editor talk to each other.
 *
 * A plug-in is a shared library whose file name ends in ".qzx", in the folder "Plugins" beside the editor or in the
 * user's data folder. It defines those of the functions _CALLBACK_... below that it needs, and calls the editor's
 * functions _INTERFACE_... as if they were its own: sample.c shows both. One that this editor lacks is null. They can
 * also be looked up by name (dlsym) in the module that _CALLBACK_EntryPoint is given. The editor's help menu has the
 * list of plug-ins: it says why one could not be loaded.
 *
 *   Texts             end with NUL and are in the editor's code, Japanese code page 932. A null one counts as "".
 *                     So are the names of files, which the system's own functions want in UTF-8: iconv converts them.
 *                     A character that this code lacks has a number that means something only while the editor runs:
 *                     VXJStreamStrictConvertJCode writes it in UTF-8, VXStringsSaveToFile so that the editor reads it.
 *   Yes and no        are 1 and 0.
 *   Texts as results  go into a buffer, with their NUL as far as its size allows; the result is the number of bytes
 *                     copied. With a null buffer it is the size needed.
 *   const char*       as a result belongs to the editor: valid until what holds the text is changed, and for a line of
 *                     a document until 16 others have been asked for.
 *   Failures          give 0 or "". The reason becomes a line of the plug-in's errors in the list of plug-ins.
 *   Objects           are known by their addresses. One that is gone, null or of another kind is a failure.
 *   Itself            _INTERFACE_PluginsFindByInstanceHandle takes any address inside the plug-in, such as that of one
 *                     of its functions; _INTERFACE_PluginErrorOut then adds lines of its own to the errors.
 *   Threads           The editor calls on its main thread, and wants to be called there; VexlorSynchronize leads to it.
 *                     Texts, lists of one's own, streams, settings, logs and headings are free to all threads.
 */
#ifndef VEXLOR_PLUGIN_H
#define VEXLOR_PLUGIN_H

#include <stdint.h>

/* The editor itself reads the list of its functions with a meaning of its own. */
#ifndef VX_FUNCTION
#define VX_FUNCTION(result, name, arguments) extern __attribute__((weak)) result _INTERFACE_##name arguments;
#endif

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

/* Objects of the editor. */
typedef struct VXPlugin VXPlugin;
typedef struct VXFountain VXFountain;     /* a kind of files: its extensions, words, brackets and colours */
typedef struct VXParser VXParser;         /* reads the rows of such a file */
typedef struct VXColor VXColor;           /* null for the editor's own colours */
typedef struct VXDocument VXDocument;     /* an open file */
typedef struct VXEditor VXEditor;         /* shows it; a split window has two */
typedef struct VXConfigFile VXConfigFile; /* a tree of settings */
typedef struct VXConfig VXConfig;         /* an element of one */
typedef struct VXString VXString;         /* a text that may hold NULs */
typedef struct VXStrings VXStrings;       /* a list of lines */
typedef struct VXStream VXStream;
typedef struct VXRegExp VXRegExp;
typedef struct VXProgress VXProgress;
typedef struct VXChartSheet VXChartSheet;     /* a page of the project's diagram */
typedef struct VXChartObjects VXChartObjects; /* its boxes */
typedef struct VXChartObject VXChartObject;
typedef struct VXChartGlyph VXChartGlyph;             /* the picture of a box */
typedef struct VXChartConnections VXChartConnections; /* its arrows */
typedef struct VXChartConnection VXChartConnection;
typedef struct VXAction VXAction;     /* a command */
typedef struct VXMenuItem VXMenuItem; /* an entry of a menu, and the menu below it */
typedef struct VXMessages VXMessages; /* messages that were stored under a name */
typedef struct VXLog VXLog;           /* writes lines to a file, on a thread of its own */
typedef struct VXScripts VXScripts;   /* scripts that are compiled together */
typedef struct VXScript VXScript;     /* one of them */
typedef struct VXMacro VXMacro;       /* one that a plug-in has compiled */
typedef VXScripts VXCall;             /* of a script that calls a function of the plug-in */
typedef struct VXVariable VXVariable; /* of a script */

/* ---- What the editor calls. All of it is optional. ---- */

#define PluginInfoVersion 0x10000
enum { pfWordHeader = 1, pfParser = 2, pfEventHandler = 4 };

/* What the plug-in says of itself. The editor copies the texts. */
typedef struct PluginInfo {
  uint32_t Filter; /* its kinds, added up */
  const char* Caption;
  const char* Version;
  const char* Author;
  const char* Description;
} PluginInfo;

void _CALLBACK_EntryPoint(void* editorModule, void* mainWindow); /* the first call; the window is a QWidget* */
void _CALLBACK_PluginEntryPoint(uint32_t version, PluginInfo* info);
void _CALLBACK_PluginAllEntried(void);                /* all plug-ins are there and can find one another */
void _CALLBACK_PluginLoadSetting(VXConfig* settings); /* at the start, and whenever settings have changed */
int32_t _CALLBACK_PluginSettingDialog(void* owner, VXConfig* settings); /* 1 when it has changed them */
void _CALLBACK_FreeResult(void* text); /* a text that a function has given to a script */

/*
 * pfWordHeader: finds the headings of those kinds of files for which the user chooses it in the options, ファイル判別.
 * Several files may be read at once, each on a thread of its own. The panel, a QWidget*, stands in these options: Enter
 * fills it and Leave clears it. Without Enter there is a button for the dialog.
 */
void _CALLBACK_WordHeaderEnterSetting(void* panel, VXConfig* settings);
void _CALLBACK_WordHeaderLeaveSetting(void* panel, VXConfig* settings);
void _CALLBACK_WordHeaderSettingDialog(void* owner, VXConfig* settings);
void* _CALLBACK_WordHeaderBeginRecognize(uint32_t id, VXConfig* settings, VXDocument* document); /* gives the state */
void _CALLBACK_WordHeaderRecognize(uint32_t id, int32_t line, void* state, const char* text);
void _CALLBACK_WordHeaderEndRecognize(uint32_t id, void* state);

/* pfParser: describes a kind of files, once. */
void _CALLBACK_FountainInitFileExtsProc(VXFountain* fountain);
void _CALLBACK_FountainInitBracketsProc(VXFountain* fountain);
void _CALLBACK_FountainInitReservedWordsProc(VXFountain* fountain);
void _CALLBACK_FountainCreateColorsProc(VXFountain* fountain);

/*
 * pfParser: reads its files. Each takes the place of a procedure of the editor's own, which it can call itself as
 * ParserDefault... . One that reads a token moves the scan position behind it and sets its kind.
 */
void _CALLBACK_ParserInitMethodTable(VXParser* parser);
uint8_t _CALLBACK_ParserNextToken(VXParser* parser); /* a whole step: the kind of the token, 0 at the row's end */
VXColor* _CALLBACK_ParserTokenToDrawColor(VXParser* parser); /* of the current token */
int32_t _CALLBACK_ParserIsBracketProc(VXParser* parser);
int32_t _CALLBACK_ParserIsMailProc(VXParser* parser);
int32_t _CALLBACK_ParserIsUrlProc(VXParser* parser);
void _CALLBACK_ParserNormalTokenProc(VXParser* parser);
void _CALLBACK_ParserStartTokenProc(VXParser* parser); /* goes on with a token of the row before */
void _CALLBACK_ParserBracketProc(VXParser* parser);
void _CALLBACK_ParserMailProc(VXParser* parser);
void _CALLBACK_ParserUrlProc(VXParser* parser);
void _CALLBACK_ParserReserveWordProc(VXParser* parser);
void _CALLBACK_ParserEofProc(VXParser* parser);
void _CALLBACK_ParserTabProc(VXParser* parser);
void _CALLBACK_ParserLFProc(VXParser* parser);
void _CALLBACK_ParserCrProc(VXParser* parser);
void _CALLBACK_ParserCommenterProc(VXParser* parser);
void _CALLBACK_ParserHexProc(VXParser* parser);
void _CALLBACK_ParserIntegerProc(VXParser* parser);
void _CALLBACK_ParserAnkProc(VXParser* parser);
void _CALLBACK_ParserDBSymbolProc(VXParser* parser);
void _CALLBACK_ParserDBProc(VXParser* parser);
void _CALLBACK_ParserDBKanjiProc(VXParser* parser);
void _CALLBACK_ParserKanaSymbolProc(VXParser* parser);
void _CALLBACK_ParserKanaProc(VXParser* parser);
void _CALLBACK_ParserSymbolProc(VXParser* parser);
void _CALLBACK_ParserSingleQuotationProc(VXParser* parser);
void _CALLBACK_ParserDoubleQuotationProc(VXParser* parser);

/* Kinds of tokens. A plug-in may use other numbers for kinds of its own. */
enum {
  tokEof = 0,
  tokSymbol = 1,
  tokInteger = 3,
  tokFloat = 4,
  tokBracket = 6,
  tokComment = 7,
  tokReserve = 8,
  tokTab = 9,
  tokAnk = 11,
  tokDBSymbol = 12,
  tokDBDigits = 14,
  tokDBLatin = 15,
  tokDBHiragana = 16,
  tokDBKatakana = 17,
  tokDBKanji = 18,
  tokKanaSymbol = 19,
  tokKana = 20,
  tokUrl = 21,
  tokMail = 22,
  tokHex = 23,
  tokSingleQuotation = 24,
  tokDoubleQuotation = 25
};

/* A key, a mouse event, a change of the focus or the wish to close, with the numbers that Windows gives them. */
typedef struct VXMessage {
  void* Window; /* a QWidget* */
  uint32_t Message;
  uintptr_t WParam;
  intptr_t LParam;
  uint32_t Time; /* milliseconds */
  int32_t X, Y;  /* of the mouse, on the screen */
  intptr_t Result;
} VXMessage;

/*
 * pfEventHandler: the plug-in puts its functions into the empty table. `shift` adds up 1 Shift, 2 Alt, 4 Ctrl, 8 left,
 * 16 right and 32 middle button, 64 double click; `button` is 0 left, 1 right, 2 middle. Where there is a `handled`,
 * the first plug-in that sets it takes the message away from the editor and from the plug-ins behind it.
 */
#define PluginEventTableVersion 0x20007
typedef struct PluginEventTable {
  /* Keys typed into the main window. They may be changed; 0 takes them away. */
  void (*KeyPress)(char* character);
  void (*KeyUp)(uint16_t* key, uint32_t shift);
  void (*KeyDown)(uint16_t* key, uint32_t shift);
  void (*ProjectOptionsUpdated)(void);
  void (*EnvironmentUpdated)(void);
  /* Any window of the editor, and the main window alone. */
  void (*ApplicationMessage)(VXMessage* message, int32_t* handled);
  void (*Idle)(int32_t* done); /* set to 0, it comes again at once */
  void (*WindowMessageBefore)(VXMessage* message, int32_t* handled);
  void (*WindowMessageAfter)(VXMessage* message);
  void (*CaretMoved)(VXEditor* editor);
  void (*Changing)(VXEditor* editor);
  void (*Changed)(VXEditor* editor);
  void (*Click)(VXEditor* editor);
  void (*DoubleClick)(VXEditor* editor);
  void (*MouseUp)(VXEditor* editor, int32_t button, uint32_t shift, int32_t x, int32_t y);
  void (*MouseDown)(VXEditor* editor, int32_t button, uint32_t shift, int32_t x, int32_t y);
  void (*MouseMove)(VXEditor* editor, uint32_t shift, int32_t x, int32_t y);
  void (*MessageBefore)(VXEditor* editor, VXMessage* message, int32_t* handled);
  void (*MessageAfter)(VXEditor* editor, VXMessage* message);
  void (*Activated)(VXDocument* document); /* for the first time, with its editor; later ones are a TabChanged */
  void (*ProjectOptionsApplied)(VXDocument* document);
  void (*Unused)(void);
  void (*Closed)(VXDocument* document);
  void (*NewDocument)(VXDocument* document);
  void (*Loading)(VXDocument* document);
  void (*Loaded)(VXDocument* document);
  void (*Saving)(VXDocument* document);
  void (*Saved)(VXDocument* document);
  /* The search for TODO comments, marks and headings. */
  void (*RecognizeStarting)(VXDocument* document);
  void (*RecognizeStopping)(VXDocument* document);
  void (*Recognized)(VXDocument* document);
  /* The row of the message list with the next error from `start` on; -1 when the plug-in knows none. */
  void (*FindError)(int32_t start, int32_t* row);
  void (*MessageDoubleClick)(void);
  void (*MessagesCleared)(void);
  void (*MessageAppended)(void);
  void (*TabChanging)(int32_t index); /* the tab that becomes the active one */
  void (*TabChanged)(void);
  /* What only concerns the desktop file leaves `project` null; what writes no desktop file leaves `desktop` null. */
  void (*ProjectLoading)(VXConfigFile* desktop, VXConfigFile* project);
  void (*ProjectLoaded)(VXConfigFile* desktop, VXConfigFile* project);
  void (*ProjectSaving)(VXConfigFile* desktop, VXConfigFile* project);
  void (*ProjectSaved)(VXConfigFile* desktop, VXConfigFile* project);
  void (*ProjectExecuting)(void);
  void (*ProjectExecuted)(void);
  void (*ProjectExecutingAll)(void);
  void (*ProjectExecutedAll)(void);
  void (*SearchFileExecuting)(void);
  void (*SearchFileExecuted)(void);
  void (*ReplaceFileExecuting)(void);
  void (*ReplaceFileExecuted)(void);
  void (*FileBackup)(const char* file, VXString* backup); /* the backup may get another name */
  void (*MacrosReloaded)(void);
  void (*ProjectMacrosReloaded)(void);
} PluginEventTable;

void _CALLBACK_PluginEventEntryPoint(uint32_t version, PluginEventTable* table);

/* ---- What plug-ins can call. ---- */

/* clang-format off */

/* Plug-ins find themselves by the module that holds them, others by their file's name without ".qzx". */
VX_FUNCTION(VXPlugin*, PluginsFindByDllPrefix, (const char* name))
VX_FUNCTION(VXPlugin*, PluginsFindByInstanceHandle, (void* module))
VX_FUNCTION(void, PluginErrorOut, (VXPlugin* plugin, const char* error))
VX_FUNCTION(void, PluginDisable, (VXPlugin* plugin)) /* until the editor is started again */
VX_FUNCTION(int32_t, PluginGetEnabled, (VXPlugin* plugin))
VX_FUNCTION(void*, PluginGetProcAddress, (VXPlugin* plugin, const char* name))
VX_FUNCTION(uint32_t, PluginGetFilter, (VXPlugin* plugin))
VX_FUNCTION(uint32_t, PluginGetDllPrefix, (VXPlugin* plugin, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, PluginGetDllFileName, (VXPlugin* plugin, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, PluginGetCaption, (VXPlugin* plugin, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, PluginGetVersion, (VXPlugin* plugin, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, PluginGetAuthor, (VXPlugin* plugin, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, PluginGetDescription, (VXPlugin* plugin, char* buffer, uint32_t size))

/* While a heading plug-in reads a line: there is a heading, or a comment from that byte on, which begins as comments of
   such files do (FountainAddCommentBracket). Only in these the editor looks for TODO comments and marks; the result is
   whether there was one. -1 makes a heading of the whole line. */
VX_FUNCTION(void, WordHeaderEntry, (uint32_t id, int32_t line, const char* heading))
VX_FUNCTION(int32_t, WordHeaderCommenterProc, (uint32_t id, int32_t line, int32_t byte))

/* Kinds of files. */
VX_FUNCTION(uint32_t, FountainGetCaption, (VXFountain* fountain, char* buffer, uint32_t size))
/* The user can set the colour by this name. */
VX_FUNCTION(VXColor*, FountainCreateColor, (VXFountain* fountain, const char* name))
VX_FUNCTION(int32_t, FountainAddBracket, (VXFountain* fountain, const char* left, const char* right))
VX_FUNCTION(int32_t, FountainAddCommentBracket, (VXFountain* fountain, const char* left, const char* right))
VX_FUNCTION(int32_t, FountainGetMatchCase, (VXFountain* fountain))
VX_FUNCTION(void, FountainSetMatchCase, (VXFountain* fountain, int32_t on))
VX_FUNCTION(int32_t, FountainAddReservedWord, (VXFountain* fountain, const char* word))
VX_FUNCTION(int32_t, FountainHasReservedWord, (VXFountain* fountain, const char* word))
VX_FUNCTION(int32_t, FountainHasAdditionalReservedWord, (VXFountain* fountain, const char* word))
VX_FUNCTION(int32_t, FountainGetHasHeader, (VXFountain* fountain))
VX_FUNCTION(void, FountainSetHasHeader, (VXFountain* fountain, int32_t has))
/* Extensions begin with their dot. Files whose extension several plug-ins know belong to the one that stands first in the
   list of plug-ins. */
VX_FUNCTION(int32_t, FountainAddSourceFileExt, (VXFountain* fountain, const char* extension))
VX_FUNCTION(int32_t, FountainAddHeaderFileExt, (VXFountain* fountain, const char* extension))
VX_FUNCTION(int32_t, FountainHasSourceFileExt, (VXFountain* fountain, const char* extension))
VX_FUNCTION(int32_t, FountainHasHeaderFileExt, (VXFountain* fountain, const char* extension))
/* These fill the lists that are not null, and count. */
VX_FUNCTION(int32_t, FountainEnumSourceFileExts, (VXFountain* fountain, VXStrings* list))
VX_FUNCTION(int32_t, FountainEnumHeaderFileExts, (VXFountain* fountain, VXStrings* list))
VX_FUNCTION(int32_t, FountainEnumReservedWords, (VXFountain* fountain, VXStrings* list))
VX_FUNCTION(int32_t, FountainEnumBrackets, (VXFountain* fountain, VXStrings* left, VXStrings* right))
VX_FUNCTION(int32_t, FountainEnumCommentBrackets, (VXFountain* fountain, VXStrings* left, VXStrings* right))
/* Whether the code formatter takes such files, and with what options. */
VX_FUNCTION(int32_t, FountainGetAStyleEnabled, (VXFountain* fountain))
VX_FUNCTION(void, FountainSetAStyleEnabled, (VXFountain* fountain, int32_t on))
VX_FUNCTION(uint32_t, FountainGetAStyleMode, (VXFountain* fountain, char* buffer, uint32_t size))
VX_FUNCTION(void, FountainSetAStyleMode, (VXFountain* fountain, const char* options))
/* All kinds, by their captions: the number copied, or without a buffer the number that there is. */
VX_FUNCTION(int32_t, FountainsEnumerate, (VXFountain** buffer, int32_t capacity))
VX_FUNCTION(VXFountain*, FountainsByExt, (const char* extension))
VX_FUNCTION(VXFountain*, FountainsByCaption, (const char* caption))

/* A parser binds procedures to the first bytes of tokens, and to the kinds that go on from the row before. */
VX_FUNCTION(VXFountain*, ParserGetFountain, (VXParser* parser))
VX_FUNCTION(void, ParserSetMethod, (VXParser* parser, int32_t first, void (*procedure)(VXParser* parser)))
VX_FUNCTION(void, ParserSetTokenMethod, (VXParser* parser, int32_t kind, void (*procedure)(VXParser* parser)))
/* The kinds that may hold tabs, those that run to the end of the row, and what stands between tokens. */
VX_FUNCTION(void, ParserEntryIncludeTabTokens, (VXParser* parser, const char* kinds, int32_t count))
VX_FUNCTION(void, ParserEntryEolTokens, (VXParser* parser, const char* kinds, int32_t count))
VX_FUNCTION(void, ParserEntryBlankChars, (VXParser* parser, const char* characters, int32_t count))
/* What the next rows find as this one leaves it: numbered texts and a number. */
VX_FUNCTION(uint32_t, ParserGetParsingRegister, (VXParser* parser, int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(void, ParserSetParsingRegister, (VXParser* parser, int32_t index, const char* text))
VX_FUNCTION(int32_t, ParserGetElementIndex, (VXParser* parser))
VX_FUNCTION(void, ParserSetElementIndex, (VXParser* parser, int32_t index))

/* The editor's own procedures. The first three move behind what they find. */
VX_FUNCTION(int32_t, ParserDefaultIsBracketProc, (VXParser* parser))
VX_FUNCTION(int32_t, ParserDefaultIsMailProc, (VXParser* parser))
VX_FUNCTION(int32_t, ParserDefaultIsUrlProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultInitMethodTable, (VXParser* parser))
VX_FUNCTION(uint8_t, ParserDefaultNextToken, (VXParser* parser))
VX_FUNCTION(VXColor*, ParserDefaultTokenToDrawColor, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultNormalTokenProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultStartTokenProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultBracketProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultMailProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultUrlProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultReservedWordProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultEofProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultTabProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultLFProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultCrProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultCommenterProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultHexProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultIntegerProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultAnkProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultDBSymbolProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultDBProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultDBKanjiProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultKanaSymbolProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultKanaProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultSymbolProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultSingleQuotationProc, (VXParser* parser))
VX_FUNCTION(void, ParserDefaultDoubleQuotationProc, (VXParser* parser))

/* The current token: its kind, its place in the row and its text, which is empty until a procedure has read it. */
VX_FUNCTION(uint8_t, ParserGetCurrentToken, (VXParser* parser))
VX_FUNCTION(void, ParserSetCurrentToken, (VXParser* parser, uint8_t kind))
VX_FUNCTION(uint8_t, ParserGetPrevToken, (VXParser* parser))
VX_FUNCTION(void, ParserSetPrevToken, (VXParser* parser, uint8_t kind))
VX_FUNCTION(uint8_t, ParserGetStartToken, (VXParser* parser)) /* goes on from the row before; 0 when none does */
VX_FUNCTION(int32_t, ParserCurrentIsStartToken, (VXParser* parser))
VX_FUNCTION(int32_t, ParserGetCurrentSourcePos, (VXParser* parser))
VX_FUNCTION(int32_t, ParserGetCurrentTokenLength, (VXParser* parser))
VX_FUNCTION(uint32_t, ParserGetCurrentTokenString, (VXParser* parser, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, ParserCurrentIsReservedWord, (VXParser* parser))
VX_FUNCTION(int32_t, ParserCurrentIsAdditionalReservedWord, (VXParser* parser))
/* What stands at the scan position. On success that moves behind it. */
VX_FUNCTION(int32_t, ParserCurrentIsKeyWord, (VXParser* parser, const char* word))
VX_FUNCTION(int32_t, ParserCurrentIsBracketProc, (VXParser* parser))
VX_FUNCTION(int32_t, ParserCurrentIsMailProc, (VXParser* parser))
VX_FUNCTION(int32_t, ParserCurrentIsUrlProc, (VXParser* parser))

/* The scan position, which stays in the row. At the row's end the character is 0; whoever reads by the pointer finds
   NUL, CR or LF there. */
VX_FUNCTION(char, ParserGetCurrentChar, (VXParser* parser))
VX_FUNCTION(int32_t, ParserGetCurrentPos, (VXParser* parser))
VX_FUNCTION(void, ParserSetCurrentPos, (VXParser* parser, int32_t place))
VX_FUNCTION(void, ParserIncCurrentPos, (VXParser* parser))
VX_FUNCTION(void, ParserDecCurrentPos, (VXParser* parser))
VX_FUNCTION(void, ParserAddCurrentPos, (VXParser* parser, int32_t count))
VX_FUNCTION(const char*, ParserGetCurrentPtr, (VXParser* parser))
VX_FUNCTION(void, ParserSetCurrentPtr, (VXParser* parser, const char* place))
VX_FUNCTION(const char**, ParserGetCurrentPtrRef, (VXParser* parser))
/* The pair of brackets that is open at the scan position, and the one of the current token; -1 for none. */
VX_FUNCTION(int32_t, ParserGetCurrentBracket, (VXParser* parser))
VX_FUNCTION(void, ParserSetCurrentBracket, (VXParser* parser, int32_t pair))
VX_FUNCTION(int32_t, ParserGetCurrentDrawBracket, (VXParser* parser))
VX_FUNCTION(void, ParserSetCurrentDrawBracket, (VXParser* parser, int32_t pair))

/* The main window. Its state is 0 normal, 1 minimised, 2 maximised. What it is working on adds up 1 the project's
   commands, 2 a search in files, 4 a replacement there. */
VX_FUNCTION(int32_t, VexlorIsExclusiveWorking, (void))
VX_FUNCTION(int32_t, VexlorGetWindowState, (void))
VX_FUNCTION(void, VexlorSetWindowState, (int32_t state))
VX_FUNCTION(void, VexlorRestore, (void))
VX_FUNCTION(void, VexlorMinimize, (void))
VX_FUNCTION(void, VexlorTerminate, (void))
VX_FUNCTION(void, VexlorSetFocusToMainWindow, (int32_t bringToFront))
VX_FUNCTION(void, VexlorSetFocusToSideWindow, (void))
VX_FUNCTION(void, VexlorSetFocusToBottomWindow, (void))
VX_FUNCTION(void, VexlorProcessMessages, (void))
VX_FUNCTION(void, VexlorHandleMessage, (void))
VX_FUNCTION(void*, VexlorGetApplicationHandle, (void))
VX_FUNCTION(void*, VexlorGetMainWindowHandle, (void))
/* Runs the procedure on the main thread and waits for its answer; from there it runs at once. When the editor ends, a
   function of the plug-in that is __attribute__((destructor)) can end its threads and wait for them. */
VX_FUNCTION(void*, VexlorSynchronize, (void* (*procedure)(void* parameter), void* parameter))
/* How often the settings and the options of projects have been applied since the start. */
VX_FUNCTION(void, VexlorGetOptionsUpdateCount, (int32_t* environment, int32_t* project))

/* The open files, in the order of their tabs. The old active one is that which was active before. */
VX_FUNCTION(int32_t, TabGetCount, (void))
VX_FUNCTION(VXDocument*, TabGetWindows, (int32_t index))
VX_FUNCTION(int32_t, TabGetIndexOf, (VXDocument* document)) /* -1 when it has no tab */
VX_FUNCTION(int32_t, TabGetActiveIndex, (void))             /* -1 when nothing is open */
VX_FUNCTION(void, TabSetActiveIndex, (int32_t index))
VX_FUNCTION(VXDocument*, TabGetActive, (void)) /* in an event, the file that it is about */
VX_FUNCTION(void, TabSetActive, (VXDocument* document))
VX_FUNCTION(int32_t, TabGetOldActiveIndex, (void))
VX_FUNCTION(void, TabSetOldActiveIndex, (int32_t index))
VX_FUNCTION(VXDocument*, TabGetOldActive, (void))
VX_FUNCTION(void, TabSetOldActive, (VXDocument* document))
VX_FUNCTION(VXDocument*, TabNewFile, (const char* name, int32_t scratch))
VX_FUNCTION(VXDocument*, TabOpenFile, (const char* name))
VX_FUNCTION(int32_t, TabOpenFiles, (VXStrings* names)) /* the number opened */
VX_FUNCTION(VXDocument*, TabFindByFileName, (const char* name, int32_t skipScratch, int32_t exactOnly))
VX_FUNCTION(int32_t, TabCloseAll, (int32_t scratchToo)) /* 0 when the user keeps one open */
VX_FUNCTION(int32_t, TabGetSDIMode, (void))             /* one document fills the window */
VX_FUNCTION(void, TabCheckFileUpdates, (void))

/* An open file. Until it is first activated it has no editor, and its lines can only be read. */
VX_FUNCTION(int32_t, EditorWindowGetActivated, (VXDocument* document))
VX_FUNCTION(void, EditorWindowActivate, (VXDocument* document)) /* makes its editor */
VX_FUNCTION(VXEditor*, EditorWindowGetActiveEditor, (VXDocument* document)) /* the part that was used last */
VX_FUNCTION(VXEditor*, EditorWindowGetPrimaryEditor, (VXDocument* document))
VX_FUNCTION(VXEditor*, EditorWindowGetSecondaryEditor, (VXDocument* document)) /* null unless the window is split */
VX_FUNCTION(VXStrings*, EditorWindowGetLines, (VXDocument* document)) /* the text itself, for as long as it is open */
VX_FUNCTION(uint32_t, EditorWindowGetFileName, (VXDocument* document, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, EditorWindowGetScratch, (VXDocument* document)) /* a text that is never asked about */
VX_FUNCTION(int32_t, EditorWindowSetScratch, (VXDocument* document, int32_t on)) /* 0 when it is write-protected */
VX_FUNCTION(int32_t, EditorWindowGetReadOnly, (VXDocument* document))
VX_FUNCTION(void, EditorWindowSetReadOnly, (VXDocument* document, int32_t on))
VX_FUNCTION(int32_t, EditorWindowGetTagJumpMode, (VXDocument* document)) /* its lines lead to places, as messages do */
VX_FUNCTION(void, EditorWindowSetTagJumpMode, (VXDocument* document, int32_t on))
/* The code and line ends for saving, with the numbers of streams; 0 when the project doesn't want them recognized. */
VX_FUNCTION(int32_t, EditorWindowGetCharCode, (VXDocument* document, int32_t* code, int32_t* lineBreak))
VX_FUNCTION(int32_t, EditorWindowSetCharCode, (VXDocument* document, uint8_t code, uint8_t lineBreak))
/* The search for TODO comments, marks and headings. */
VX_FUNCTION(void, EditorWindowRecognize, (VXDocument* document))
VX_FUNCTION(int32_t, EditorWindowGetRecognizing, (VXDocument* document))
VX_FUNCTION(int32_t, EditorWindowAbortRecognize, (VXDocument* document)) /* 1 when one was running */
VX_FUNCTION(int32_t, EditorWindowClose, (VXDocument* document)) /* 0 when the user keeps it open */

/* An editor and what it belongs to. Several windows can show one text: the list of their documents is copied as far as
   it has room, and without a list the result is their number. */
VX_FUNCTION(VXDocument*, EditorGetOwnerWindow, (VXEditor* editor))
VX_FUNCTION(uint32_t, EditorEnumUnitedOwnerWindows, (VXEditor* editor, VXDocument** list, uint32_t capacity))
VX_FUNCTION(VXFountain*, EditorGetFountain, (VXEditor* editor))
VX_FUNCTION(void, EditorSetFountain, (VXEditor* editor, VXFountain* fountain))
VX_FUNCTION(VXFountain*, EditorGetDefaultFountain, (VXEditor* editor)) /* by the file's extension */
VX_FUNCTION(VXFountain*, EditorGetForcedFountain, (VXEditor* editor))  /* by the project; else null */
VX_FUNCTION(void*, EditorGetWindowHandle, (VXEditor* editor))          /* a QWidget* */

/* Options: what new files begin with, and what an editor has. Those of a split window go to both its parts. */
VX_FUNCTION(int32_t, EditorGetDefaultTabSize, (void))
VX_FUNCTION(int32_t, EditorGetTabSize, (VXEditor* editor))
VX_FUNCTION(void, EditorSetTabSize, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultIndentWidth, (void))
VX_FUNCTION(int32_t, EditorGetIndentWidth, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSetIndentWidth, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultTabIndent, (void))
VX_FUNCTION(int32_t, EditorGetTabIndent, (VXEditor* editor))
VX_FUNCTION(void, EditorSetTabIndent, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultIndentUseTab, (void))
VX_FUNCTION(int32_t, EditorGetIndentUseTab, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSetIndentUseTab, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultSoftTab, (void))
VX_FUNCTION(int32_t, EditorGetSoftTab, (VXEditor* editor))
VX_FUNCTION(void, EditorSetSoftTab, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultAutoIndent, (void))
VX_FUNCTION(int32_t, EditorGetAutoIndent, (VXEditor* editor))
VX_FUNCTION(void, EditorSetAutoIndent, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultFreeCaret, (void))
VX_FUNCTION(int32_t, EditorGetFreeCaret, (VXEditor* editor))
VX_FUNCTION(void, EditorSetFreeCaret, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultKeepCaret, (void))
VX_FUNCTION(int32_t, EditorGetKeepCaret, (VXEditor* editor))
VX_FUNCTION(void, EditorSetKeepCaret, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultSaveTerminalSpaces, (void))
VX_FUNCTION(int32_t, EditorGetSaveTerminalSpaces, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSetSaveTerminalSpaces, (VXEditor* editor, int32_t value)) /* 1 when they are taken away now */
VX_FUNCTION(int32_t, EditorGetDefaultTabVisible, (void))
VX_FUNCTION(int32_t, EditorGetTabVisible, (VXEditor* editor))
VX_FUNCTION(void, EditorSetTabVisible, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultCRLFVisible, (void))
VX_FUNCTION(int32_t, EditorGetCRLFVisible, (VXEditor* editor))
VX_FUNCTION(void, EditorSetCRLFVisible, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultKanjiSpaceVisible, (void))
VX_FUNCTION(int32_t, EditorGetKanjiSpaceVisible, (VXEditor* editor))
VX_FUNCTION(void, EditorSetKanjiSpaceVisible, (VXEditor* editor, int32_t value))
VX_FUNCTION(int32_t, EditorGetDefaultEOFVisible, (void))
VX_FUNCTION(int32_t, EditorGetEOFVisible, (VXEditor* editor))
VX_FUNCTION(void, EditorSetEOFVisible, (VXEditor* editor, int32_t value))

/* Rows are those on the screen, lines those of the text, columns and places in a line count bytes, all from 0. A place in
   the whole text counts bytes, two for the end of a line. x and y are pixels in the editor. */
VX_FUNCTION(uint32_t, EditorGetSelText, (VXEditor* editor, char* buffer, uint32_t size))
VX_FUNCTION(void, EditorSetSelText, (VXEditor* editor, const char* text)) /* in place of what is selected */
VX_FUNCTION(void, EditorSetSelTextBox, (VXEditor* editor, const char* text)) /* line below line */
VX_FUNCTION(int32_t, EditorGetSelStart, (VXEditor* editor))
VX_FUNCTION(void, EditorSetSelStart, (VXEditor* editor, int32_t place)) /* moves the caret */
VX_FUNCTION(int32_t, EditorGetSelLength, (VXEditor* editor))
VX_FUNCTION(void, EditorSetSelLength, (VXEditor* editor, int32_t length))
VX_FUNCTION(int32_t, EditorGetHitSelLength, (VXEditor* editor)) /* what a search has found, from the caret on */
VX_FUNCTION(void, EditorSetHitSelLength, (VXEditor* editor, int32_t length))
VX_FUNCTION(void, EditorHitToSelected, (VXEditor* editor))
VX_FUNCTION(void, EditorSelectAll, (VXEditor* editor))
/* The kind and the text of a token; with Bracket, what stands in brackets or quotation marks counts as one. */
VX_FUNCTION(char, EditorTokenFromCaret, (VXEditor* editor))
VX_FUNCTION(char, EditorTokenFromPos, (VXEditor* editor, int32_t x, int32_t y))
VX_FUNCTION(char, EditorTokenBracketFromCaret, (VXEditor* editor))
VX_FUNCTION(char, EditorTokenBracketFromPos, (VXEditor* editor, int32_t x, int32_t y))
VX_FUNCTION(uint32_t, EditorTokenStringFromCaret, (VXEditor* editor, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, EditorTokenStringFromPos, (VXEditor* editor, int32_t x, int32_t y, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, EditorTokenStringBracketFromCaret, (VXEditor* editor, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, EditorTokenStringBracketFromPos, (VXEditor* editor, int32_t x, int32_t y, char* buffer, uint32_t size))
/* These select: 1 when there was something. With own, a word is what the editor's window takes for one in paths. */
VX_FUNCTION(int32_t, EditorSelectTokenFromCaret, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSelectTokenFromPos, (VXEditor* editor, int32_t x, int32_t y))
VX_FUNCTION(int32_t, EditorSelectTokenBracketFromCaret, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSelectTokenBracketFromPos, (VXEditor* editor, int32_t x, int32_t y))
VX_FUNCTION(int32_t, EditorSelectUuidFromCaret, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSelectWordFromCaret, (VXEditor* editor, int32_t own))
VX_FUNCTION(int32_t, EditorSelectWordFromPos, (VXEditor* editor, int32_t x, int32_t y, int32_t own))
VX_FUNCTION(int32_t, EditorGetRow, (VXEditor* editor))
VX_FUNCTION(void, EditorSetRow, (VXEditor* editor, int32_t row))
VX_FUNCTION(int32_t, EditorGetCol, (VXEditor* editor))
VX_FUNCTION(void, EditorSetCol, (VXEditor* editor, int32_t column))
VX_FUNCTION(int32_t, EditorGetTopRow, (VXEditor* editor))
VX_FUNCTION(void, EditorSetTopRow, (VXEditor* editor, int32_t row))
VX_FUNCTION(int32_t, EditorGetTopCol, (VXEditor* editor))
VX_FUNCTION(void, EditorSetTopCol, (VXEditor* editor, int32_t column))
VX_FUNCTION(int32_t, EditorGetRowCount, (VXEditor* editor)) /* of the whole text */
VX_FUNCTION(int32_t, EditorGetColCount, (VXEditor* editor)) /* that fit beside one another */
VX_FUNCTION(int32_t, EditorLinesToRow, (VXEditor* editor, int32_t line))
VX_FUNCTION(void, EditorLinesToRowCol, (VXEditor* editor, int32_t line, int32_t place, int32_t* row, int32_t* column))
VX_FUNCTION(int32_t, EditorRowToLines, (VXEditor* editor, int32_t row))
VX_FUNCTION(int32_t, EditorColToChar, (VXEditor* editor, int32_t row, int32_t column)) /* -1 below the text */
/* Bookmarks, 0 to 9. */
VX_FUNCTION(void, EditorSetShiori, (VXEditor* editor, int32_t row, int32_t bookmark, int32_t on))
VX_FUNCTION(int32_t, EditorGetShiori, (VXEditor* editor, int32_t bookmark)) /* its row, or -1 */
VX_FUNCTION(void, EditorGotoShiori, (VXEditor* editor, int32_t bookmark))
/* In pixels. */
VX_FUNCTION(int32_t, EditorGetLeftMargin, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorGetTopMargin, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorGetColWidth, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorGetRowHeight, (VXEditor* editor))

VX_FUNCTION(int32_t, EditorGetOverWrite, (VXEditor* editor))
VX_FUNCTION(void, EditorSetOverWrite, (VXEditor* editor, int32_t on))
VX_FUNCTION(int32_t, EditorGetWordWrap, (VXEditor* editor))
VX_FUNCTION(void, EditorSetWordWrap, (VXEditor* editor, int32_t on))
VX_FUNCTION(int32_t, EditorGetBoxSelectionMode, (VXEditor* editor))
VX_FUNCTION(void, EditorSetBoxSelectionMode, (VXEditor* editor, int32_t on))
VX_FUNCTION(int32_t, EditorGetModified, (VXEditor* editor))
VX_FUNCTION(void, EditorSetModified, (VXEditor* editor, int32_t modified))
VX_FUNCTION(int32_t, EditorGetSDIMode, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorMDIGetWindowState, (VXEditor* editor)) /* 0 normal, 1 minimised, 2 maximised */
/* The marker shows where the caret goes and is left out. */
VX_FUNCTION(void, EditorInsertCodeTemplate, (VXEditor* editor, VXStrings* lines, char marker))
/* Lets the user complete the word at the caret: the index of the one that he chooses, or -1. What he has typed is taken
   away then, and the plug-in puts in what the word stands for. */
VX_FUNCTION(int32_t, EditorPopupCaret, (VXEditor* editor, VXStrings* words, VXStrings* descriptions))
/* What changes between these is shown at once and is one step to undo. An update ends with the call of the plug-in. */
VX_FUNCTION(void, EditorBeginUpdate, (VXEditor* editor))
VX_FUNCTION(void, EditorEndUpdate, (VXEditor* editor))
VX_FUNCTION(void, EditorUpdate, (VXEditor* editor)) /* draws it anew */
VX_FUNCTION(int32_t, EditorSave, (VXEditor* editor))
VX_FUNCTION(int32_t, EditorSaveToFile, (VXEditor* editor, const char* path))

/* The open project. A node is named by the path to it, "Sources/Parser". Those that return a number give 0 for a node
   that isn't there. */
VX_FUNCTION(uint32_t, ProjectGetFileName, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, ProjectEnumNodeNames, (VXStrings* names))
VX_FUNCTION(int32_t, ProjectEnumNodeFileNames, (const char* node, VXStrings* files))
VX_FUNCTION(int32_t, ProjectAddNode, (const char* node))
VX_FUNCTION(int32_t, ProjectRemoveNode, (const char* node))
VX_FUNCTION(int32_t, ProjectAddNodeFile, (const char* node, const char* file))
VX_FUNCTION(int32_t, ProjectAddNodeFiles, (const char* node, VXStrings* files))
VX_FUNCTION(int32_t, ProjectRemoveNodeFile, (const char* node, const char* file))
VX_FUNCTION(int32_t, ProjectRemoveNodeFiles, (const char* node, VXStrings* files))
VX_FUNCTION(uint32_t, ProjectFindParentNode, (const char* file, int32_t visibleOnly, char* buffer, uint32_t size))
VX_FUNCTION(void, ProjectBeginUpdateNodes, (void))
VX_FUNCTION(void, ProjectEndUpdateNodes, (void))
/* Settings in the project's file: of one file, and for plug-ins under names of their own. */
VX_FUNCTION(VXConfig*, ProjectNodeFileGetConfig, (const char* node, const char* file))
VX_FUNCTION(VXConfig*, ProjectUserOptionsGetConfig, (const char* name))
/* Variables of commands. `defined` says whether there is one. A null value removes it. */
VX_FUNCTION(uint32_t, ProjectGetEnvironment, (const char* name, char* buffer, uint32_t size, int32_t* defined))
VX_FUNCTION(int32_t, ProjectSetEnvironment, (const char* name, const char* value))
VX_FUNCTION(uint32_t, ProjectExpandEnvironmentText, (const char* text, char* buffer, uint32_t size))
/* Recipes: the sets of commands that the project can run. */
VX_FUNCTION(int32_t, ProjectEnumExecuteFormats, (VXStrings* names))
VX_FUNCTION(uint32_t, ProjectGetActiveExecuteFormat, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, ProjectSetActiveExecuteFormat, (const char* name))
VX_FUNCTION(int32_t, ProjectGetSourcePathList, (VXStrings* folders))

/* The status line and the list of messages. Bold is a part of the text, by bytes from 0; lines of files count from 1. */
VX_FUNCTION(void, SetStatusText, (const char* text))
VX_FUNCTION(void, OutputMessage, (const char* text)) /* and shows the list */
VX_FUNCTION(void, AppendMessage, (const char* text))
VX_FUNCTION(void, AppendBoldMessage, (const char* text, int32_t start, int32_t length))
VX_FUNCTION(void, AppendTagMessage, (const char* text, const char* file, int32_t line)) /* leads there */
VX_FUNCTION(void, AppendBoldTagMessage, (const char* text, int32_t start, int32_t length, const char* file,
            int32_t line))
VX_FUNCTION(void, ClearMessage, (void))
/* The messages by their index. Filtered are those that the user's filter lets through; -1 stands for no selection. */
VX_FUNCTION(uint32_t, GetMessageHint, (char* buffer, uint32_t size)) /* the name under which they are stored */
VX_FUNCTION(void, SetMessageHint, (const char* name))
VX_FUNCTION(void, HistoryMessage, (void)) /* stores them */
VX_FUNCTION(int32_t, GetMessageCount, (void))
VX_FUNCTION(uint32_t, GetMessageText, (int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetFilteredMessageCount, (void))
VX_FUNCTION(uint32_t, GetFilteredMessageText, (int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetSelectedMessageIndex, (void))
VX_FUNCTION(void, SetSelectedMessageIndex, (int32_t index))
/* Stored messages. The user sees one set of them in history mode. */
VX_FUNCTION(int32_t, GetHistoryMessagesCount, (void))
VX_FUNCTION(VXMessages*, GetHistoryMessages, (int32_t index))
VX_FUNCTION(void, RemoveHistoryMessage, (VXMessages* stored))
VX_FUNCTION(VXMessages*, GetActiveHistoryMessage, (void))
VX_FUNCTION(int32_t, SetActiveHistoryMessage, (VXMessages* stored))
VX_FUNCTION(uint32_t, GetHistoryMessageHint, (VXMessages* stored, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetHistoryMessageCount, (VXMessages* stored))
VX_FUNCTION(uint32_t, GetHistoryMessageText, (VXMessages* stored, int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetFilteredHistoryMessageCount, (VXMessages* stored))
VX_FUNCTION(uint32_t, GetFilteredHistoryMessageText, (VXMessages* stored, int32_t index, char* buffer, uint32_t size))
/* What the user sees now: the messages, or with mode 1 the stored ones. */
VX_FUNCTION(int32_t, GetCurrentMessageMode, (void))
VX_FUNCTION(void, SetCurrentMessageMode, (int32_t mode))
VX_FUNCTION(uint32_t, GetCurrentMessageHint, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetCurrentMessageCount, (void))
VX_FUNCTION(uint32_t, GetCurrentMessageText, (int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetFilteredCurrentMessageCount, (void))
VX_FUNCTION(uint32_t, GetFilteredCurrentMessageText, (int32_t index, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, GetSelectedCurrentMessageIndex, (void))
VX_FUNCTION(void, SetSelectedCurrentMessageIndex, (int32_t index))
/* To the first error from a message on (-1: from the selected one), with further words that mark errors, divided by ";";
   to a line of a file; to the place that a text names. 1 when there was one. */
VX_FUNCTION(int32_t, TagJumpAtError, (int32_t start, const char* words))
VX_FUNCTION(int32_t, ManualTagJump, (const char* file, int32_t line))
VX_FUNCTION(int32_t, TagJump, (const char* message))

/* Texts. Whoever gets a new one destroys it. A length of 0 means up to the NUL; places count from 0. */
VX_FUNCTION(VXString*, VXStringCreate, (const char* text, int32_t length))
VX_FUNCTION(VXString*, VXStringDuplicate, (VXString* text))
VX_FUNCTION(void, VXStringDestroy, (VXString* text))
VX_FUNCTION(void, VXStringCopyFrom, (VXString* target, VXString* source))
VX_FUNCTION(VXString*, VXStringSubString, (VXString* text, int32_t index, int32_t count))
VX_FUNCTION(const char*, VXStringGetCStr, (VXString* text))
VX_FUNCTION(void, VXStringSetCStr, (VXString* target, const char* text))
VX_FUNCTION(char, VXStringGetChar, (VXString* text, int32_t index))
VX_FUNCTION(void, VXStringSetChar, (VXString* text, int32_t index, char character))
VX_FUNCTION(void, VXStringCat, (VXString* target, VXString* source))
VX_FUNCTION(void, VXStringCatCStr, (VXString* target, const char* text))
VX_FUNCTION(void, VXStringCatChar, (VXString* target, char character))
VX_FUNCTION(const char*, VXStringGetData, (VXString* text))
VX_FUNCTION(int32_t, VXStringGetLength, (VXString* text))
VX_FUNCTION(int32_t, VXStringCompare, (VXString* a, VXString* b))
VX_FUNCTION(int32_t, VXStringCompareIC, (VXString* a, VXString* b))

/* Lists of lines. */
VX_FUNCTION(VXStrings*, VXStringsCreate, (void))
VX_FUNCTION(void, VXStringsDestroy, (VXStrings* list))
VX_FUNCTION(void, VXStringsCopyFrom, (VXStrings* target, VXStrings* source))
VX_FUNCTION(int32_t, VXStringsGetCount, (VXStrings* list))
VX_FUNCTION(VXString*, VXStringsGetStrings, (VXStrings* list, int32_t index))
VX_FUNCTION(void, VXStringsSetStrings, (VXStrings* list, int32_t index, VXString* text))
VX_FUNCTION(const char*, VXStringsGetStringsCStr, (VXStrings* list, int32_t index))
VX_FUNCTION(void, VXStringsSetStringsCStr, (VXStrings* list, int32_t index, const char* text))
VX_FUNCTION(int32_t, VXStringsAdd, (VXStrings* list, VXString* text))
VX_FUNCTION(int32_t, VXStringsAddCStr, (VXStrings* list, const char* text))
VX_FUNCTION(void, VXStringsDelete, (VXStrings* list, int32_t index))
VX_FUNCTION(void, VXStringsBeginUpdate, (VXStrings* list))
VX_FUNCTION(void, VXStringsEndUpdate, (VXStrings* list))
VX_FUNCTION(void, VXStringsSaveToFile, (VXStrings* list, const char* path))
VX_FUNCTION(void, VXStringsLoadFromFile, (VXStrings* list, const char* path))

/* Streams. The mode of a file adds 0 read, 1 write or 2 both to what others may do meanwhile: 0x10 nothing, 0x20 read,
   0x30 write, 0x40 both; 0xFFFF makes it anew. The origin is 0 the start, 1 the position, 2 the end. */
VX_FUNCTION(VXStream*, VXStreamOpenMemory, (void))
VX_FUNCTION(VXStream*, VXStreamTemporaryFile, (void))
VX_FUNCTION(VXStream*, VXStreamOpenFile, (const char* name, int32_t mode))
VX_FUNCTION(void, VXStreamClose, (VXStream* stream))
VX_FUNCTION(int32_t, VXStreamGetPosition, (VXStream* stream))
VX_FUNCTION(void, VXStreamSetPosition, (VXStream* stream, int32_t position))
VX_FUNCTION(int32_t, VXStreamGetSize, (VXStream* stream))
VX_FUNCTION(void, VXStreamSetSize, (VXStream* stream, int32_t size))
VX_FUNCTION(int32_t, VXStreamSeek, (VXStream* stream, int32_t offset, int32_t origin))
VX_FUNCTION(int32_t, VXStreamCopyFrom, (VXStream* target, VXStream* source, int32_t count))
/* Exactly so many bytes, which is the result, or none. */
VX_FUNCTION(int32_t, VXStreamReadBuffer, (VXStream* stream, void* buffer, int32_t count))
VX_FUNCTION(int32_t, VXStreamWriteBuffer, (VXStream* stream, const void* buffer, int32_t count))

/* Character codes: 0 binary, 1 ASCII, 2 and 3 JIS, 4 EUC, 5 Shift-JIS, 6 one of these two, 8 UTF-8, 9 UTF-16LE,
   10 UTF-16BE. Line breaks: 0 none, 1 CR LF, 2 CR, 3 LF. Marks at the start: 0 none, 1 UTF-8, 2 UTF-16LE, 3 UTF-16BE.
   A conversion and a line begin at the position of the stream and leave it behind what they have read; a check doesn't
   move it. A quick one ends as soon as a single code is left. */
VX_FUNCTION(int32_t, VXJStreamCheckJCode, (VXStream* stream, int32_t quick))
VX_FUNCTION(int32_t, VXJStreamCheckRCode, (VXStream* stream, int32_t quick))
VX_FUNCTION(void, VXJStreamCheckJRCode, (VXStream* stream, int32_t* code, int32_t* lineBreak, int32_t quick))
VX_FUNCTION(int32_t, VXJStreamCheckBOM, (VXStream* stream))
VX_FUNCTION(void, VXJStreamStrictConvertJCode, (VXStream* source, VXStream* target, int32_t code, int32_t lineBreak,
            int32_t targetCode))
VX_FUNCTION(void, VXJStreamConvertJCode, (VXStream* source, VXStream* target, int32_t targetCode, int32_t quick))
VX_FUNCTION(void, VXJStreamStrictConvertRCode, (VXStream* source, VXStream* target, int32_t code, int32_t lineBreak,
            int32_t targetBreak))
VX_FUNCTION(void, VXJStreamConvertRCode, (VXStream* source, VXStream* target, int32_t targetBreak, int32_t quick))
VX_FUNCTION(void, VXJStreamStrictConvertJRCode, (VXStream* source, VXStream* target, int32_t code, int32_t lineBreak,
            int32_t targetCode, int32_t targetBreak))
VX_FUNCTION(void, VXJStreamConvertJRCode, (VXStream* source, VXStream* target, int32_t targetCode,
            int32_t targetBreak, int32_t quick))
VX_FUNCTION(void, VXJStreamReadLine, (VXStream* source, VXStream* target, int32_t code, int32_t lineBreak,
            int32_t keepBreak))
VX_FUNCTION(void, VXJStreamWriteBOM, (VXStream* stream, int32_t kind))

/* Settings. A key of the registry begins with "\\"; the root is 0x80000001, the user's. */
VX_FUNCTION(VXConfigFile*, ConfigFileCreate, (void))
VX_FUNCTION(void, ConfigFileDestroy, (VXConfigFile* file))
VX_FUNCTION(int32_t, ConfigFileLoadFromFile, (VXConfigFile* file, const char* path))
VX_FUNCTION(int32_t, ConfigFileSaveToFile, (VXConfigFile* file, const char* path))
VX_FUNCTION(int32_t, ConfigFileLoadFromRegistry, (VXConfigFile* file, const char* key, int32_t root))
VX_FUNCTION(int32_t, ConfigFileSaveToRegistry, (VXConfigFile* file, const char* key, int32_t root))
VX_FUNCTION(VXConfig*, ConfigFileGetTop, (VXConfigFile* file))
VX_FUNCTION(int32_t, ConfigFileGetModified, (VXConfigFile* file))
VX_FUNCTION(void, ConfigFileSetModified, (VXConfigFile* file, int32_t modified))
VX_FUNCTION(uint32_t, ConfigGetCaption, (VXConfig* element, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, ConfigSetCaption, (VXConfig* element, const char* caption))
VX_FUNCTION(void, ConfigRemove, (VXConfig* element))
VX_FUNCTION(VXConfig*, ConfigGetParent, (VXConfig* element))
VX_FUNCTION(int32_t, ConfigGetChildCount, (VXConfig* element))
VX_FUNCTION(VXConfig*, ConfigGetChildren, (VXConfig* element, int32_t index))
VX_FUNCTION(VXConfig*, ConfigGetChildByCaption, (VXConfig* element, const char* caption))
VX_FUNCTION(VXConfig*, ConfigAddChild, (VXConfig* element, const char* caption))
VX_FUNCTION(int32_t, ConfigReadInteger, (VXConfig* element, const char* name, int32_t otherwise))
VX_FUNCTION(void, ConfigWriteInteger, (VXConfig* element, const char* name, int32_t value))
VX_FUNCTION(double, ConfigReadFloat, (VXConfig* element, const char* name, double otherwise))
VX_FUNCTION(void, ConfigWriteFloat, (VXConfig* element, const char* name, double value))
VX_FUNCTION(uint32_t, ConfigReadString, (VXConfig* element, const char* name, const char* otherwise, char* buffer,
            uint32_t size))
VX_FUNCTION(void, ConfigWriteString, (VXConfig* element, const char* name, const char* value))
VX_FUNCTION(int32_t, ConfigRemoveValue, (VXConfig* element, const char* name))
VX_FUNCTION(int32_t, ConfigReadBool, (VXConfig* element, const char* name, int32_t otherwise))
VX_FUNCTION(void, ConfigWriteBool, (VXConfig* element, const char* name, int32_t value))
VX_FUNCTION(uint32_t, ConfigReadDWORD, (VXConfig* element, const char* name, uint32_t otherwise))
VX_FUNCTION(void, ConfigWriteDWORD, (VXConfig* element, const char* name, uint32_t value))

/* Regular expressions; null stands for the one object that the whole editor shares. One of the plug-in's own keeps as many
   compiled expressions as it has slots. The letters are those that follow an expression, such as "i" and "g". */
VX_FUNCTION(VXRegExp*, BRegCreate, (int32_t slots))
VX_FUNCTION(void, BRegDestroy, (VXRegExp* engine))
/* A text ends at `end`, or with null at its NUL. Places count from 0; -1 for none. The results are above 0 when something
   was found, 0 when not, -1 for an error in the expression. */
VX_FUNCTION(int32_t, BRegMatch, (VXRegExp* engine, const char* pattern, const char* text, int32_t* place,
            int32_t* length, const char* end))
VX_FUNCTION(int32_t, BRegMatchEx, (VXRegExp* engine, const char* pattern, const char* text, int32_t start,
            int32_t* place, int32_t* length, const char* end))
VX_FUNCTION(int32_t, BRegSplit, (VXRegExp* engine, const char* pattern, const char* text, VXStrings* pieces,
            const char* end)) /* the pieces come behind what the list holds */
VX_FUNCTION(void*, BRegGetModule, (void)) /* null: the expressions are part of the editor */
VX_FUNCTION(uint32_t, BRegGetModifier, (VXRegExp* engine, char* buffer, uint32_t size))
VX_FUNCTION(void, BRegSetModifier, (VXRegExp* engine, const char* letters))
VX_FUNCTION(uint32_t, BRegLastError, (VXRegExp* engine, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, BRegVersion, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, BRegSubst, (VXRegExp* engine, const char* pattern, const char* replacement, VXString* text))
VX_FUNCTION(int32_t, BRegSubstEx, (VXRegExp* engine, const char* pattern, const char* replacement, VXString* text,
            int32_t start))
VX_FUNCTION(int32_t, BRegTrans, (VXRegExp* engine, const char* from, const char* to, VXString* text))

/* Searching in the active document, and the options that the search dialogs show, too. Direction is 0 forward, 1
   backward. Searches give 1 when they have found something. */
VX_FUNCTION(uint32_t, SearchGetSearchValue, (char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, SearchGetReplaceValue, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, SearchGetDirection, (void))
VX_FUNCTION(void, SearchSetDirection, (int32_t direction))
VX_FUNCTION(int32_t, SearchGetMatchCase, (void))
VX_FUNCTION(void, SearchSetMatchCase, (int32_t on))
VX_FUNCTION(int32_t, SearchGetWholeWord, (void))
VX_FUNCTION(void, SearchSetWholeWord, (int32_t on))
VX_FUNCTION(int32_t, SearchGetREMatch, (void))
VX_FUNCTION(void, SearchSetREMatch, (int32_t on))
VX_FUNCTION(int32_t, SearchGetREMatchExtra, (void))
VX_FUNCTION(void, SearchSetREMatchExtra, (int32_t on))
VX_FUNCTION(int32_t, SearchFirst, (const char* text))
VX_FUNCTION(int32_t, SearchNext, (void))
VX_FUNCTION(int32_t, SearchAndReplace, (const char* text, const char* replacement))

/* Questions to the user. Those with a value change it when the answer is 1. */
VX_FUNCTION(int32_t, InputQuery, (const char* caption, const char* prompt, VXString* value))
VX_FUNCTION(int32_t, ComboInputQuery, (const char* caption, const char* prompt, VXStrings* history, VXString* value))
VX_FUNCTION(int32_t, ComboSelectBox, (const char* caption, const char* prompt, VXStrings* items, int32_t index)) /* or -1 */
VX_FUNCTION(int32_t, PathEditDlg, (const char* subject, VXString* list, int32_t browse)) /* divided by ";" */
/* The flags add up the buttons, 0 OK, 1 OK and Cancel, 2 Abort, Retry and Ignore, 3 Yes, No and Cancel, 4 Yes and No,
   5 Retry and Cancel; the picture, 0x10 error, 0x20 question, 0x30 warning, 0x40 information; and the button that Enter
   presses, 0x100 the second, 0x200 the third. The answer is 1 OK, 2 Cancel, 3 Abort, 4 Retry, 5 Ignore, 6 Yes, 7 No. */
VX_FUNCTION(int32_t, VXMessageBox, (const char* text, const char* caption, int32_t flags))
/* The same with other flags: the picture, 1 error, 2 question, 3 warning, 4 information; 8 a beep; and the buttons, 0x10
   Yes, 0x20 No, 0x40 OK, 0x80 Cancel, 0x100 Abort, 0x200 Retry, 0x400 Ignore, 0x800 All, 0x1000 No to all, 0x2000 Yes to
   all. The answer can also be 8 All, 9 No to all, 10 Yes to all. */
VX_FUNCTION(int32_t, VXMessageDlg, (const char* text, int32_t flags))
/* Names and folders begin with what the text or the list holds. A filter is "C (*.c;*.h)|*.c;*.h|All (*.*)|*.*". */
VX_FUNCTION(int32_t, BrowseFolderQuery, (const char* title, VXString* folder))
VX_FUNCTION(int32_t, FileOpenQuery, (const char* title, const char* filter, VXString* file))
VX_FUNCTION(int32_t, FileSaveQuery, (const char* title, const char* filter, VXString* file))
VX_FUNCTION(int32_t, FileMultiOpenQuery, (const char* title, const char* filter, VXStrings* files))
VX_FUNCTION(int32_t, FileMultiSaveQuery, (const char* title, const char* filter, VXStrings* files))

/* A window that shows how far a long work is. */
VX_FUNCTION(VXProgress*, ProgressorCreate, (void))
VX_FUNCTION(void, ProgressorDestroy, (VXProgress* progress))
VX_FUNCTION(void, ProgressorShow, (VXProgress* progress))
VX_FUNCTION(void, ProgressorHide, (VXProgress* progress))
VX_FUNCTION(void, ProgressorSetTitle, (VXProgress* progress, const char* title))
VX_FUNCTION(void, ProgressorSetCaption, (VXProgress* progress, const char* text))
VX_FUNCTION(void, ProgressorAddCaption, (VXProgress* progress, const char* line))
VX_FUNCTION(void, ProgressorSetGaugeVisible, (VXProgress* progress, int32_t visible))
VX_FUNCTION(void, ProgressorSetPos, (VXProgress* progress, int32_t position))
VX_FUNCTION(void, ProgressorAddPos, (VXProgress* progress, int32_t step))
VX_FUNCTION(void, ProgressorSetMax, (VXProgress* progress, int32_t max))
VX_FUNCTION(void, ProgressorSetCancelEnabled, (VXProgress* progress, int32_t enabled))
VX_FUNCTION(int32_t, ProgressorIsCanceled, (VXProgress* progress))
VX_FUNCTION(void, ProgressorClearCanceled, (VXProgress* progress))

/* What the user drags in, by the kinds of files that he chooses. The filter "*.c;*.h" ticks these for him, "**.**" keeps
   his last choice. */
VX_FUNCTION(void, DragFilterInit, (const char* filter))
VX_FUNCTION(void, DragFilterInitFromFiles, (VXStrings* names))
VX_FUNCTION(int32_t, DragFilterModal, (void)) /* asks him: 1 when he goes on */
VX_FUNCTION(uint32_t, DragFilterValidFilters, (char* buffer, uint32_t size))
VX_FUNCTION(int32_t, DragFilterValidFileCheck, (const char* name))

/* Runs command lines, one a line, while the window lives on, and gives the last exit code; -1 for a failure. The output
   goes to the lists, what has no list to the messages. Without a list of errors they come with the output. */
VX_FUNCTION(int32_t, ExecuteCommands, (const char* lines))
VX_FUNCTION(int32_t, ExecuteCommands64, (const char* lines))
VX_FUNCTION(int32_t, ExecuteCommandsEx, (const char* lines, VXStrings* output, VXStrings* errors))
VX_FUNCTION(int32_t, ExecuteCommandsEx64, (const char* lines, VXStrings* output, VXStrings* errors))
VX_FUNCTION(int32_t, GetLastResult, (void)) /* the exit code of the project's last run */
VX_FUNCTION(void, SetLastResultCode, (int32_t code))

/* Logs. Lines wait until they are written; closing waits for them. A line ends with CR LF unless it is told otherwise. */
VX_FUNCTION(VXLog*, AsyncLogOpen, (const char* path))
VX_FUNCTION(void, AsyncLogClose, (VXLog* log))
VX_FUNCTION(void, AsyncLogPutLine, (VXLog* log, const char* text))
VX_FUNCTION(void, AsyncLogPutTimeLine, (VXLog* log, const char* text)) /* behind the time */
VX_FUNCTION(void, AsyncLogSetReturnCode, (VXLog* log, const char* lineEnd))

/* Scripts: 0 stands for the macros, 1 for those that colour files. These two names come without their NUL in the count:
   with a null buffer the result is the length alone. */
VX_FUNCTION(VXScripts*, GetCIL, (int32_t number))
VX_FUNCTION(VXScript*, GetCurrentScript, (VXScripts* scripts)) /* the one that runs */
VX_FUNCTION(int32_t, GetScriptCount, (VXScripts* scripts))
VX_FUNCTION(VXScript*, GetScripts, (VXScripts* scripts, int32_t index))
VX_FUNCTION(uint32_t, GetScriptFileName, (VXScript* script, char* buffer, uint32_t size))
VX_FUNCTION(uint32_t, GetScriptUnitName, (VXScript* script, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, IsProjectScript, (VXScript* script))
VX_FUNCTION(int32_t, ExecuteScript, (VXScript* script, const char* label)) /* 1 when it has run */
VX_FUNCTION(int32_t, ScriptLabelExists, (VXScript* script, const char* label))
VX_FUNCTION(int32_t, ExecuteMacros, (const char* script)) /* a text as a script of its own */
/* A script from a file. `uses` are names of units that it needs, divided by ",". Running gives 0, or -1 for a failure. */
VX_FUNCTION(VXMacro*, DynamicMacroCompile, (const char* path, const char* uses))
VX_FUNCTION(void, DynamicMacroDestroy, (VXMacro* macro))
VX_FUNCTION(int32_t, DynamicMacroParseResolved, (VXMacro* macro)) /* it is compiled */
VX_FUNCTION(int32_t, DynamicMacroYY2PassOrdered, (VXMacro* macro)) /* it waits for others, and for the next function */
VX_FUNCTION(int32_t, DynamicMacroRecompileParse2PassAll, (void)) /* 0; -1 for a failure, or when none waits */
VX_FUNCTION(int32_t, DynamicMacroExecutable, (VXMacro* macro))
VX_FUNCTION(int32_t, DynamicMacroExecute, (VXMacro* macro))
VX_FUNCTION(int32_t, DynamicMacroExecuteAt, (VXMacro* macro, const char* label))

/* Commands of the plug-in's own. Under its name the user can place one in menus and on the tool bar and give it a key, and
   scripts can run it. The procedure for its state is called whenever the command is about to be shown or run. */
typedef void (*VXActionProc)(VXAction* action);
typedef void (*VXActionMenuProc)(VXAction* action, VXMenuItem* item);
typedef void (*VXMenuItemProc)(VXMenuItem* item);
VX_FUNCTION(VXAction*, ActionCreate, (const char* name)) /* letters, digits and "_" */
VX_FUNCTION(void, ActionDestroy, (VXAction* action))
VX_FUNCTION(void, ActionEntryCaption, (VXAction* action, const char* caption)) /* "&" marks its letter */
VX_FUNCTION(uint32_t, ActionGetHint, (VXAction* action, char* buffer, uint32_t size))
VX_FUNCTION(void, ActionSetHint, (VXAction* action, const char* hint))
VX_FUNCTION(int32_t, ActionGetChecked, (VXAction* action))
VX_FUNCTION(void, ActionSetChecked, (VXAction* action, int32_t on))
VX_FUNCTION(int32_t, ActionGetVisible, (VXAction* action))
VX_FUNCTION(void, ActionSetVisible, (VXAction* action, int32_t on))
VX_FUNCTION(int32_t, ActionGetEnabled, (VXAction* action))
VX_FUNCTION(void, ActionSetEnabled, (VXAction* action, int32_t on))
VX_FUNCTION(void, ActionEntryMenuIcon, (VXAction* action, int32_t icon)) /* from LoadMenuIcon; -1 for none */
VX_FUNCTION(void, ActionEntryShortCut, (VXAction* action, const char* keys)) /* "Shift+Ctrl+K" */
VX_FUNCTION(void, ActionEntryUpdateProc, (VXAction* action, VXActionProc procedure))
VX_FUNCTION(void, ActionEntryExecuteProc, (VXAction* action, VXActionProc procedure))
/* Called when the command has got a place in a menu: items can be put below it. */
VX_FUNCTION(void, ActionEntryEditorMenuRegisterProc, (VXAction* action, VXActionMenuProc procedure))
VX_FUNCTION(void, ActionEntryMainMenuRegisterProc, (VXAction* action, VXActionMenuProc procedure))
VX_FUNCTION(int32_t, ActionUpdate, (VXAction* action))
VX_FUNCTION(int32_t, ActionExecute, (VXAction* action)) /* 1 when it has run */
/* A menu on the command's button, once; the procedure is called before it shows. */
VX_FUNCTION(VXMenuItem*, ActionMakeToolBarDropdown, (VXAction* action, VXActionProc procedure, int32_t opensOnClick))

/* Menus, each known by the item above it. Index -1 stands for the whole menu bar. Settings that are applied may build the
   menus anew, without the items of plug-ins: EnvironmentUpdated, which follows, is the time to destroy and make these. */
VX_FUNCTION(VXMenuItem*, MainMenuGetHandle, (int32_t index))
VX_FUNCTION(int32_t, MainMenuClear, (int32_t index)) /* the number of menus */
VX_FUNCTION(VXMenuItem*, EditorMenuGetHandle, (void))
VX_FUNCTION(void, EditorMenuClear, (void))
VX_FUNCTION(VXMenuItem*, SubMenuCreate, (VXMenuItem* parent, VXMenuItemProc procedure))
VX_FUNCTION(VXMenuItem*, SubMenuCreateInsert, (VXMenuItem* parent, VXMenuItemProc procedure, int32_t index))
VX_FUNCTION(void, SubMenuDestroy, (VXMenuItem* item)) /* and the items below it */
VX_FUNCTION(int32_t, SubMenuHookMenuTag, (VXMenuItem* item, const char* command)) /* lets it run a command; null: none */
VX_FUNCTION(void, SubMenuEntryCaption, (VXMenuItem* item, const char* caption)) /* "-" draws a line */
VX_FUNCTION(void, SubMenuEntryMenuIcon, (VXMenuItem* item, int32_t icon))
VX_FUNCTION(void, SubMenuEntryShortCut, (VXMenuItem* item, const char* keys))
VX_FUNCTION(int32_t, SubMenuGetEnabled, (VXMenuItem* item))
VX_FUNCTION(void, SubMenuSetEnabled, (VXMenuItem* item, int32_t on))
VX_FUNCTION(int32_t, SubMenuGetVisible, (VXMenuItem* item))
VX_FUNCTION(void, SubMenuSetVisible, (VXMenuItem* item, int32_t on))
VX_FUNCTION(int32_t, SubMenuGetChecked, (VXMenuItem* item))
VX_FUNCTION(void, SubMenuSetChecked, (VXMenuItem* item, int32_t on))
VX_FUNCTION(uint32_t, SubMenuGetHint, (VXMenuItem* item, char* buffer, uint32_t size))
VX_FUNCTION(void, SubMenuSetHint, (VXMenuItem* item, const char* hint))
VX_FUNCTION(int32_t, SubMenuGetTag, (VXMenuItem* item)) /* a number of the plug-in's own */
VX_FUNCTION(void, SubMenuSetTag, (VXMenuItem* item, int32_t tag))
VX_FUNCTION(int32_t, LoadMenuIcon, (const char* path)) /* -1 when it can't be read */

/* The tool bar. New buttons come before the others. Settings that are applied may arrange it anew: EnvironmentUpdated is
   the time to add yours. One that is there already stays as it is. */
VX_FUNCTION(void, ToolBarClear, (void))
VX_FUNCTION(void, ToolBarAddMenuTag, (const char* command))
VX_FUNCTION(void, ToolBarAddSeparator, (void))

/* The commands of the menus: 1 when the command has run. ExecuteMenu runs any command by its name. */
VX_FUNCTION(int32_t, ExecuteMenu, (const char* command))
VX_FUNCTION(int32_t, UpdateMenu, (const char* command)) /* brings its state up to date */
VX_FUNCTION(int32_t, MenuFileReopen, (void))
VX_FUNCTION(int32_t, MenuFileProjectExecuteAll, (void))
VX_FUNCTION(int32_t, MenuFileChangeSourceAndHeader, (void))
VX_FUNCTION(int32_t, MenuFileSelectActive, (void))
VX_FUNCTION(int32_t, MenuEditUndo, (void))
VX_FUNCTION(int32_t, MenuEditRedo, (void))
VX_FUNCTION(int32_t, MenuEditCut, (void))
VX_FUNCTION(int32_t, MenuEditCopy, (void))
VX_FUNCTION(int32_t, MenuEditPaste, (void))
VX_FUNCTION(int32_t, MenuEditBoxPaste, (void))
VX_FUNCTION(int32_t, MenuEditDelete, (void))
VX_FUNCTION(int32_t, MenuEditUpperSort, (void))
VX_FUNCTION(int32_t, MenuEditLowerSort, (void))
VX_FUNCTION(int32_t, MenuEditReverseSort, (void))
VX_FUNCTION(int32_t, MenuEditUpperCase, (void))
VX_FUNCTION(int32_t, MenuEditLowerCase, (void))
VX_FUNCTION(int32_t, MenuEditIndent, (void))
VX_FUNCTION(int32_t, MenuEditUnIndent, (void))
VX_FUNCTION(int32_t, MenuEditExecuteCodeStyling, (void))
VX_FUNCTION(int32_t, MenuEditSelectAll, (void))
VX_FUNCTION(int32_t, MenuEditSelectScratch, (void))
VX_FUNCTION(int32_t, MenuEditInsertSeparator, (void))
VX_FUNCTION(int32_t, MenuEditInsertSubSeparator, (void))
VX_FUNCTION(int32_t, MenuEditInsertTodo, (void))
VX_FUNCTION(int32_t, MenuEditInsertMark, (void))
VX_FUNCTION(int32_t, MenuEditInsertDate, (void))
VX_FUNCTION(int32_t, MenuEditInsertChartObject, (void))
VX_FUNCTION(int32_t, MenuSearchClearBoldHitResults, (void))
VX_FUNCTION(int32_t, MenuSearchJumpToLineNumber, (void))
VX_FUNCTION(int32_t, MenuSearchTagJump, (void))
VX_FUNCTION(int32_t, MenuSearchFindPicking, (void))
VX_FUNCTION(int32_t, MenuWindowCascade, (void))
VX_FUNCTION(int32_t, MenuWindowTileHorizontal, (void))
VX_FUNCTION(int32_t, MenuWindowTileVertical, (void))
VX_FUNCTION(int32_t, MenuWindowTileToggleHorizontal, (void))
VX_FUNCTION(int32_t, MenuWindowTileToggleVertical, (void))
VX_FUNCTION(int32_t, MenuWindowOpenFromNewOtherWindow, (void))
VX_FUNCTION(int32_t, MenuWindowMinimizeAll, (void))
VX_FUNCTION(int32_t, MenuWindowArrangeAll, (void))
VX_FUNCTION(int32_t, MenuWindowMessage, (void))
VX_FUNCTION(int32_t, MenuWindowTodo, (void))
VX_FUNCTION(int32_t, MenuWindowMark, (void))
VX_FUNCTION(int32_t, MenuWindowWordHeader, (void))
VX_FUNCTION(int32_t, MenuWindowSortPickingDescriptionAscend, (void))
VX_FUNCTION(int32_t, MenuWindowSortPickingDescriptionDescend, (void))
VX_FUNCTION(int32_t, MenuWindowSortPickingModuleAscend, (void))
VX_FUNCTION(int32_t, MenuWindowSortPickingModuleDescend, (void))
VX_FUNCTION(int32_t, MenuWindowProject, (void))
VX_FUNCTION(int32_t, MenuWindowHistory, (void))
VX_FUNCTION(int32_t, MenuWindowEditor, (void))
VX_FUNCTION(int32_t, MenuWindowTagMessage, (void))
VX_FUNCTION(int32_t, MenuWindowLineUp, (void))
VX_FUNCTION(int32_t, MenuWindowLineDown, (void))
VX_FUNCTION(int32_t, MenuWindowSetCenterCursor, (void))
VX_FUNCTION(int32_t, MenuWindowToggleTab, (void))
VX_FUNCTION(int32_t, MenuWindowMoveToRightTab, (void))
VX_FUNCTION(int32_t, MenuWindowMoveToLeftTab, (void))
VX_FUNCTION(int32_t, MenuWindowMoveTabToRight, (void))
VX_FUNCTION(int32_t, MenuWindowMoveTabToLeft, (void))
VX_FUNCTION(int32_t, MenuWindowChangeSplitFocus, (void))
VX_FUNCTION(int32_t, MenuWindowHistoryRollBack, (void))
VX_FUNCTION(int32_t, MenuWindowHistoryRollForward, (void))
VX_FUNCTION(int32_t, MenuWindowToggleVexlor, (void))
VX_FUNCTION(int32_t, MenuWindowShowVXSwitcher, (void))
VX_FUNCTION(int32_t, MenuMacroKeyExecute, (void))
VX_FUNCTION(int32_t, MenuMacroKeySave, (void))
VX_FUNCTION(int32_t, MenuMacroKeyLoad, (void))
VX_FUNCTION(int32_t, MenuPluginAbout, (void))
VX_FUNCTION(int32_t, MenuHelpAbout, (void))
VX_FUNCTION(int32_t, MenuCursorFileOpen, (void))
VX_FUNCTION(int32_t, MenuCursorKeywordEntry, (void))
VX_FUNCTION(int32_t, MenuCursorWordMessagePicking, (void))
VX_FUNCTION(int32_t, MenuCursorWordTodoPicking, (void))
VX_FUNCTION(int32_t, MenuCursorWordMarkPicking, (void))
VX_FUNCTION(int32_t, MenuCursorWordHeaderPicking, (void))
VX_FUNCTION(int32_t, MenuCursorWordUuidPicking, (void))
VX_FUNCTION(int32_t, MenuCursorCodeTemplate, (void))
VX_FUNCTION(int32_t, MenuFileNew, (void))
VX_FUNCTION(int32_t, MenuFileOpen, (void))
VX_FUNCTION(int32_t, MenuFileFindOpen, (void))
VX_FUNCTION(int32_t, MenuFileClose, (void))
VX_FUNCTION(int32_t, MenuFileCloseAll, (void))
VX_FUNCTION(int32_t, MenuFileCloseNoProjectFiles, (void))
VX_FUNCTION(int32_t, MenuFileCloseBetweenTabsFromActiveToOldActive, (void))
VX_FUNCTION(int32_t, MenuFileSave, (void))
VX_FUNCTION(int32_t, MenuFileSaveAs, (void))
VX_FUNCTION(int32_t, MenuFileSaveAll, (void))
VX_FUNCTION(int32_t, MenuFileNewProject, (void))
VX_FUNCTION(int32_t, MenuFileOpenProject, (void))
VX_FUNCTION(int32_t, MenuFileSaveProject, (void))
VX_FUNCTION(int32_t, MenuFileProjectExecute, (void))
VX_FUNCTION(int32_t, MenuFileAddToProject, (void))
VX_FUNCTION(int32_t, MenuFileRemoveFromProject, (void))
VX_FUNCTION(int32_t, MenuFileProjectOption, (void))
VX_FUNCTION(int32_t, MenuFilePrint, (void))
VX_FUNCTION(int32_t, MenuFileEnvironment, (void))
VX_FUNCTION(int32_t, MenuFileReadEnvironmentSetting, (void))
VX_FUNCTION(int32_t, MenuFileWriteEnvironmentSetting, (void))
VX_FUNCTION(int32_t, MenuEditCodeStyling, (void))
VX_FUNCTION(int32_t, MenuEditTabConvert, (void))
VX_FUNCTION(int32_t, MenuSearchFindText, (void))
VX_FUNCTION(int32_t, MenuSearchFindFile, (void))
VX_FUNCTION(int32_t, MenuSearchReplaceText, (void))
VX_FUNCTION(int32_t, MenuSearchReplaceFile, (void))
VX_FUNCTION(int32_t, MenuSearchFindNext, (void))
VX_FUNCTION(int32_t, MenuSearchFindInverse, (void))
VX_FUNCTION(int32_t, MenuSearchJumpToNextTag, (void))
VX_FUNCTION(int32_t, MenuSearchJumpToNextError, (void))
VX_FUNCTION(int32_t, MenuToolCustomize, (void))
VX_FUNCTION(int32_t, MenuHelpCustomize, (void))
VX_FUNCTION(int32_t, MenuEditSetBoxSelectMode, (int32_t on))
VX_FUNCTION(int32_t, MenuEditSetScratchMode, (int32_t on))
VX_FUNCTION(int32_t, MenuEditSetOverwriteMode, (int32_t on))
VX_FUNCTION(int32_t, MenuEditSetReadOnlyMode, (int32_t on))
VX_FUNCTION(int32_t, MenuEditSetWordWrapMode, (int32_t on))
VX_FUNCTION(int32_t, MenuSearchIncremental, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowFullScreen, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowChangeProjectAlign, (int32_t on))
VX_FUNCTION(int32_t, MenuMacroKeyRecord, (int32_t on))
VX_FUNCTION(int32_t, MenuToolBarShowing, (int32_t on))
VX_FUNCTION(void, MenuFileSetAutoSaveMode, (int32_t on))
VX_FUNCTION(int32_t, MenuEditSetFloatingMode, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowSplit, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowSplitVertical, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowMinimizePickingWindow, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowMinimizeProjectSplitter, (int32_t on))
VX_FUNCTION(int32_t, MenuWindowProjectDiagram, (int32_t on)) /* to the diagram, and back to the text */
VX_FUNCTION(int32_t, MenuWindowMessageHistoryMode, (int32_t on))
VX_FUNCTION(int32_t, MenuMacroKeySaveToFile, (const char* path))
VX_FUNCTION(int32_t, MenuMacroKeyLoadFromFile, (const char* path))

/* Scripts can call functions of a plug-in; in C++ these are extern "C". dllimport("Plugin:trim") stdcall Twice(a as int)
   as int is int32_t Twice(int32_t a). With reserved in place of stdcall it is void _RESERVED_Twice(VXCall* call), which
   uses these: the arguments, counted from 0, the result, and the variables among the arguments. */
VX_FUNCTION(void*, GetStackVar, (VXCall* call, int32_t index))
VX_FUNCTION(int32_t, GetStackAsInt, (VXCall* call, int32_t index))
VX_FUNCTION(char, GetStackAsChr, (VXCall* call, int32_t index))
VX_FUNCTION(float, GetStackAsFlt, (VXCall* call, int32_t index))
VX_FUNCTION(const char*, GetStackAsStr, (VXCall* call, int32_t index))
VX_FUNCTION(void, SetResultAsInt, (VXCall* call, int32_t value))
VX_FUNCTION(void, SetResultAsFlt, (VXCall* call, float value))
VX_FUNCTION(void, SetResultAsChr, (VXCall* call, char value))
VX_FUNCTION(void, SetResultAsStr, (VXCall* call, const char* text))
VX_FUNCTION(int32_t, GetAsIntVar, (VXVariable* variable))
VX_FUNCTION(int32_t, SetAsIntVar, (VXVariable* variable, int32_t value))
VX_FUNCTION(float, GetAsFltVar, (VXVariable* variable))
VX_FUNCTION(float, SetAsFltVar, (VXVariable* variable, float value))
VX_FUNCTION(char, GetAsChrVar, (VXVariable* variable))
VX_FUNCTION(char, SetAsChrVar, (VXVariable* variable, char value))
VX_FUNCTION(const char*, GetAsStrVar, (VXVariable* variable))
VX_FUNCTION(void, SetAsStrVar, (VXVariable* variable, const char* text))
VX_FUNCTION(char, GetAsChrArray, (VXVariable* variable, int32_t index))
VX_FUNCTION(void, SetAsChrArray, (VXVariable* variable, int32_t index, char value))
VX_FUNCTION(int32_t, GetAsIntArray, (VXVariable* variable, int32_t index))
VX_FUNCTION(void, SetAsIntArray, (VXVariable* variable, int32_t index, int32_t value))
VX_FUNCTION(float, GetAsFltArray, (VXVariable* variable, int32_t index))
VX_FUNCTION(void, SetAsFltArray, (VXVariable* variable, int32_t index, float value))
VX_FUNCTION(const char*, GetAsStrArray, (VXVariable* variable, int32_t index))
VX_FUNCTION(void, SetAsStrArray, (VXVariable* variable, int32_t index, const char* text))
VX_FUNCTION(int32_t, GetCountOf, (VXVariable* variable))
VX_FUNCTION(void, SetCountOf, (VXVariable* variable, int32_t count))

/*
 * The project's diagram. But for the first three, these need its window: its objects are gone when that closes. Changes
 * show after ChartRedraw or ChartProcessAfterObjectMoved, which also brings the selection back onto the sheet and into
 * view. The functions with a buffer and a count give the number of objects for a null buffer, else how many they stored.
 */
VX_FUNCTION(int32_t, ChartIsActive, (void))
VX_FUNCTION(void, ChartActivate, (void))
VX_FUNCTION(void, ChartDeactivate, (void))
VX_FUNCTION(int32_t, ChartGetGridSize, (void))
VX_FUNCTION(int32_t, ChartGetClientWidth, (void))
VX_FUNCTION(int32_t, ChartGetClientHeight, (void))
VX_FUNCTION(void, ChartRedraw, (void))
VX_FUNCTION(void, ChartProcessAfterObjectMoved, (int32_t keep, int32_t scroll))
VX_FUNCTION(VXChartSheet*, ChartSheetsGetActive, (void))
VX_FUNCTION(void, ChartSheetsSetActive, (VXChartSheet* sheet))
VX_FUNCTION(int32_t, ChartSheetsGetActiveIndex, (void))
VX_FUNCTION(void, ChartSheetsSetActiveIndex, (int32_t index))
VX_FUNCTION(int32_t, ChartSheetsGetCount, (void))
VX_FUNCTION(VXChartSheet*, ChartSheetsGetItems, (int32_t index))
VX_FUNCTION(int32_t, ChartSheetsEnumerate, (VXChartSheet** buffer, uint32_t count))
VX_FUNCTION(VXChartSheet*, ChartSheetsByCaption, (const char* caption))
VX_FUNCTION(VXChartSheet*, ChartSheetsCreate, (const char* caption))
VX_FUNCTION(void, ChartSheetsRemove, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetsDelete, (int32_t index))
VX_FUNCTION(uint32_t, ChartSheetGetCaption, (VXChartSheet* sheet, char* buffer, uint32_t size))
VX_FUNCTION(void, ChartSheetSetCaption, (VXChartSheet* sheet, const char* caption))
VX_FUNCTION(int32_t, ChartSheetGetIndex, (VXChartSheet* sheet))
VX_FUNCTION(int32_t, ChartSheetGetTopX, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetTopX, (VXChartSheet* sheet, int32_t x))
VX_FUNCTION(int32_t, ChartSheetGetTopY, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetTopY, (VXChartSheet* sheet, int32_t y))
VX_FUNCTION(int32_t, ChartSheetGetScreenAutoSize, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetScreenAutoSize, (VXChartSheet* sheet, int32_t on))
VX_FUNCTION(int32_t, ChartSheetGetScreenAutoSpace, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetScreenAutoSpace, (VXChartSheet* sheet, int32_t value))
VX_FUNCTION(int32_t, ChartSheetGetScreenWidth, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetScreenWidth, (VXChartSheet* sheet, int32_t value))
VX_FUNCTION(int32_t, ChartSheetGetScreenHeight, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetSetScreenHeight, (VXChartSheet* sheet, int32_t value))
VX_FUNCTION(void, ChartSheetClearSelected, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetUpdateHidden, (VXChartSheet* sheet))
VX_FUNCTION(void, ChartSheetTranslateSelected, (VXChartSheet* sheet, int32_t x, int32_t y))
VX_FUNCTION(void, ChartSheetResizeSelected, (VXChartSheet* sheet, int32_t width, int32_t height))
VX_FUNCTION(int32_t, ChartSheetScreenAutoResize, (VXChartSheet* sheet))
VX_FUNCTION(VXChartObjects*, ChartSheetGetObjects, (VXChartSheet* sheet))
VX_FUNCTION(VXChartConnections*, ChartSheetGetConnections, (VXChartSheet* sheet))
VX_FUNCTION(int32_t, ChartObjectsGetCount, (VXChartObjects* objects))
VX_FUNCTION(VXChartObject*, ChartObjectsGetItems, (VXChartObjects* objects, int32_t index))
VX_FUNCTION(VXChartObject*, ChartObjectsFind, (VXChartObjects* objects, const char* id))
VX_FUNCTION(int32_t, ChartObjectsEnumerate, (VXChartObjects* objects, VXChartObject** buffer, uint32_t count))
VX_FUNCTION(int32_t, ChartObjectsEnumSelected, (VXChartObjects* objects, VXChartObject** buffer, uint32_t count))
VX_FUNCTION(void, ChartObjectsClearSelected, (VXChartObjects* objects))
VX_FUNCTION(void, ChartObjectsTranslateSelected, (VXChartObjects* objects, int32_t x, int32_t y))
VX_FUNCTION(void, ChartObjectsResizeSelected, (VXChartObjects* objects, int32_t width, int32_t height))
VX_FUNCTION(VXChartObject*, ChartObjectsCreate, (VXChartObjects* objects))
VX_FUNCTION(VXChartObject*, ChartObjectsCreateByUuid, (VXChartObjects* objects, const char* id))
VX_FUNCTION(void, ChartObjectsRemove, (VXChartObjects* objects, VXChartObject* object))
VX_FUNCTION(void, ChartObjectsDelete, (VXChartObjects* objects, int32_t index))
VX_FUNCTION(uint32_t, ChartObjectGetUuid, (VXChartObject* object, char* buffer, uint32_t size))
VX_FUNCTION(int32_t, ChartObjectSetUuid, (VXChartObject* object, const char* text))
/* What a box does: 0 nothing, 1 run a macro, 2 lead to a place, 3 what another box does. */
VX_FUNCTION(int32_t, ChartObjectGetType, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetType, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectUnitJumpGetAbsolute, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectUnitJumpSetAbsolute, (VXChartObject* object, int32_t on))
VX_FUNCTION(uint32_t, ChartObjectUnitJumpGetPath, (VXChartObject* object, char* buffer, uint32_t size))
VX_FUNCTION(void, ChartObjectUnitJumpSetPath, (VXChartObject* object, const char* text))
VX_FUNCTION(uint32_t, ChartObjectMacroGetCode, (VXChartObject* object, char* buffer, uint32_t size))
VX_FUNCTION(void, ChartObjectMacroSetCode, (VXChartObject* object, const char* text))
VX_FUNCTION(uint32_t, ChartObjectImitateGetUuid, (VXChartObject* object, char* buffer, uint32_t size))
VX_FUNCTION(void, ChartObjectImitateSetUuid, (VXChartObject* object, const char* id))
/* The text stands 0 left or at the top, 1 in the middle, 2 right or at the bottom; the picture 0 left of it, 1 right, 2
   above, 3 below. The edge is 0 round, 1 square. Colours are 0xBBGGRR. The charset of Japanese fonts is 128. */
VX_FUNCTION(int32_t, ChartObjectGetHorizonAlignment, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetHorizonAlignment, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetVerticalAlignment, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetVerticalAlignment, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetTransparent, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetTransparent, (VXChartObject* object, int32_t on))
VX_FUNCTION(int32_t, ChartObjectGetEdge, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetEdge, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetLeft, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetLeft, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetTop, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetTop, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetWidth, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetWidth, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetHeight, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetHeight, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetMargin, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetMargin, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetSpacing, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetSpacing, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetLayout, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetLayout, (VXChartObject* object, int32_t value))
VX_FUNCTION(uint32_t, ChartObjectGetCaption, (VXChartObject* object, char* buffer, uint32_t size))
VX_FUNCTION(void, ChartObjectSetCaption, (VXChartObject* object, const char* text))
VX_FUNCTION(int32_t, ChartObjectGetColor, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetColor, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetForeColor, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetForeColor, (VXChartObject* object, int32_t value))
VX_FUNCTION(int32_t, ChartObjectGetSelected, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetSelected, (VXChartObject* object, int32_t on))
VX_FUNCTION(int32_t, ChartObjectGetHiddenVisible, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetHiddenVisible, (VXChartObject* object, int32_t on))
VX_FUNCTION(int32_t, ChartObjectGetCenterX, (VXChartObject* object))
VX_FUNCTION(int32_t, ChartObjectGetCenterY, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSetOriginalFont, (VXChartObject* object, const char* name, int32_t charset, int32_t size))
VX_FUNCTION(void, ChartObjectClearOriginalFont, (VXChartObject* object))
VX_FUNCTION(VXChartGlyph*, ChartObjectGetGlyph, (VXChartObject* object))
VX_FUNCTION(int32_t, ChartObjectGetIndex, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectAutoCaptioning, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectAutoSizing, (VXChartObject* object, int32_t width, int32_t height, int32_t grid))
VX_FUNCTION(void, ChartObjectBringToFront, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSendToBack, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectUnlink, (VXChartObject* object))
VX_FUNCTION(void, ChartObjectSelectHierarchy, (VXChartObject* object, int32_t select))
VX_FUNCTION(void, ChartObjectDoAction, (VXChartObject* object))
/* Pictures. Their format is 0 none, 1 one of those that all boxes share, by its index, 2 BMP, 3 GIF, 4 JPEG, 5 PNG. One
   that isn't kept is read from its file each time. */
VX_FUNCTION(void, ChartGlyphLoadFromFile, (VXChartGlyph* glyph, const char* path, int32_t keep))
VX_FUNCTION(int32_t, ChartGlyphGetFormat, (VXChartGlyph* glyph))
VX_FUNCTION(void, ChartGlyphSetFormatToUnited, (VXChartGlyph* glyph, int32_t index))
VX_FUNCTION(int32_t, ChartGlyphGetPathAbsolute, (VXChartGlyph* glyph))
VX_FUNCTION(void, ChartGlyphSetPathAbsolute, (VXChartGlyph* glyph, int32_t on))
VX_FUNCTION(int32_t, ChartGlyphGetUnitedIndex, (VXChartGlyph* glyph))
VX_FUNCTION(int32_t, ChartGlyphGetOutline, (VXChartGlyph* glyph))
VX_FUNCTION(void, ChartGlyphSetOutline, (VXChartGlyph* glyph, int32_t on))
VX_FUNCTION(int32_t, ChartGlyphGetScalingMin, (VXChartGlyph* glyph))
VX_FUNCTION(void, ChartGlyphSetScalingMin, (VXChartGlyph* glyph, int32_t on))
VX_FUNCTION(int32_t, ChartGlyphGetScalingMag, (VXChartGlyph* glyph))
VX_FUNCTION(void, ChartGlyphSetScalingMag, (VXChartGlyph* glyph, int32_t on))
VX_FUNCTION(int32_t, ChartGlyphGetWidth, (VXChartGlyph* glyph))
VX_FUNCTION(int32_t, ChartGlyphGetHeight, (VXChartGlyph* glyph))
VX_FUNCTION(int32_t, ChartConnectionsGetCount, (VXChartConnections* connections))
VX_FUNCTION(VXChartConnection*, ChartConnectionsGetItems, (VXChartConnections* connections, int32_t index))
VX_FUNCTION(VXChartConnection*, ChartConnectionsCreate, (VXChartConnections* connections))
VX_FUNCTION(void, ChartConnectionsRemove, (VXChartConnections* connections, VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionsDelete, (VXChartConnections* connections, int32_t index))
VX_FUNCTION(int32_t, ChartConnectionsEnumerate, (VXChartConnections* connections, VXChartConnection** buffer, uint32_t count))
VX_FUNCTION(int32_t, ChartConnectionsEnumSource, (VXChartConnections* connections, VXChartObject* object, VXChartConnection** buffer, uint32_t count))
VX_FUNCTION(int32_t, ChartConnectionsEnumDest, (VXChartConnections* connections, VXChartObject* object, VXChartConnection** buffer, uint32_t count))
VX_FUNCTION(int32_t, ChartConnectionsEnumSelected, (VXChartConnections* connections, VXChartConnection** buffer, uint32_t count))
VX_FUNCTION(int32_t, ChartConnectionsEnumHidden, (VXChartConnections* connections, VXChartConnection** buffer, uint32_t count))
VX_FUNCTION(void, ChartConnectionsClearSelected, (VXChartConnections* connections))
VX_FUNCTION(void, ChartConnectionsTranslateSelected, (VXChartConnections* connections, int32_t x, int32_t y))
VX_FUNCTION(int32_t, ChartConnectionGetIndex, (VXChartConnection* connection))
VX_FUNCTION(uint32_t, ChartConnectionGetUuid, (VXChartConnection* connection, char* buffer, uint32_t size))
/* An arrow ends in 0 an arrow head, 1 a rhombus, 2 a circle; its link is 0 for one way, 1 for both. */
VX_FUNCTION(int32_t, ChartConnectionGetShape, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetShape, (VXChartConnection* connection, int32_t value))
VX_FUNCTION(int32_t, ChartConnectionGetLink, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetLink, (VXChartConnection* connection, int32_t value))
VX_FUNCTION(int32_t, ChartConnectionGetHidden, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetHidden, (VXChartConnection* connection, int32_t on))
VX_FUNCTION(int32_t, ChartConnectionGetColor, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetColor, (VXChartConnection* connection, int32_t value))
VX_FUNCTION(int32_t, ChartConnectionGetSelected, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetSelected, (VXChartConnection* connection, int32_t on))
VX_FUNCTION(VXChartObject*, ChartConnectionGetSourceObject, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetSourceObject, (VXChartConnection* connection, VXChartObject* object))
VX_FUNCTION(VXChartObject*, ChartConnectionGetDestObject, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSetDestObject, (VXChartConnection* connection, VXChartObject* object))
VX_FUNCTION(void, ChartConnectionInsertPoint, (VXChartConnection* connection, int32_t index, int32_t x, int32_t y))
VX_FUNCTION(void, ChartConnectionDeletePoint, (VXChartConnection* connection, int32_t index))
VX_FUNCTION(int32_t, ChartConnectionGetPointCount, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionGetPoints, (VXChartConnection* connection, int32_t index, int32_t* x, int32_t* y))
VX_FUNCTION(void, ChartConnectionRemoveInvalidPoints, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionTranslate, (VXChartConnection* connection, int32_t x, int32_t y))
VX_FUNCTION(void, ChartConnectionReverse, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionBringToFront, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSendToBack, (VXChartConnection* connection))
VX_FUNCTION(void, ChartConnectionSelectHierarchy, (VXChartConnection* connection, int32_t select))
/* clang-format on */

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif

#endif
