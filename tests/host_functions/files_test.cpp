/*
 * Checks the file, stream and plug-in functions on real files in a temporary folder. Scripts hold
 * files and streams as numbers, which stop being valid once closed, while plug-ins bind the
 * exported functions by name and work with addresses. The tests write through one function and
 * read back through another, or compare the bytes on disk. Bad numbers, sizes and paths are tried
 * as well, since scripts may pass anything.
 */
#include <dlfcn.h>

#include "foundation/character_codes.h"
#include "foundation/file_helpers.h"
#include "foundation/reg_exp.h"
#include "foundation/streams.h"
#include "places.h"
#include "platform/modules.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "script_call.h"

namespace vexlor {

class Files : public HostFunctions {
 protected:
  std::string Path(const char* name) { return FromUnicode(folder.path()) + "/" + name; }
  QTemporaryDir folder;
};

TEST_F(Files, TextFilesHaveOneEndOfLineInsideAndTwoBytesOutside) {
  const std::string path = Path("text.txt");
  int file = Number("fopen", path, "w");
  ASSERT_GT(file, 0);
  // Inside, a line ends with "\n" alone. The line is long and mixes Japanese with Korean, and
  // fgets must give it back whole.
  const std::string line = std::string(3000, 'x') + FromUnicode(u"日本한\n");
  EXPECT_GE(Number("fputs", line, file), 0);
  EXPECT_EQ(Number("fputc", 'a', file), 'a');
  EXPECT_EQ(Number("fputs", "\nlast", file), 0);
  EXPECT_EQ(Number("fclose", file), 0);
  // Each "\n" written in text mode is "\r\n" on disk, so the ending checked here is that of both
  // later writes.
  EXPECT_TRUE(ReadWholeFile(path).ends_with("\r\na\r\nlast"));

  file = Number("fopen", path, "r");
  EXPECT_EQ(Text("fgets", file), line);
  EXPECT_EQ(Number("fgetc", file), 'a');
  // fgetc took the "a", so only the break of that line is left, and fgets returns the break as
  // part of the line.
  EXPECT_EQ(Text("fgets", file), "\n");
  EXPECT_EQ(Number("feof", file), 0);
  EXPECT_EQ(Text("fgets", file), "last");
  EXPECT_EQ(Text("fgets", file), "");
  EXPECT_EQ(Number("feof", file), 32);
  EXPECT_EQ(Number("fclose", file), 0);
  // The order matters: the file ends up writable again.
  for (const int readOnly : {1, 0}) {
    EXPECT_EQ(Number("FileSetAttr", path, readOnly), 0);
    EXPECT_EQ(Number("FileGetAttr", path) & 1, readOnly);
  }
}

// One value or line more must not leave a file of another program in two codes.
TEST_F(Files, TextFilesKeepTheirCodeAndTheirLineEnds) {
  using namespace JConvert;
  const std::string path = Path("text.ini"), name = FromUnicode(u"名前"), value = FromUnicode(u"山田太郎");
  const std::string before =
      ';' + std::string(70'000, '-') + "\r\n[" + FromUnicode(u"設定") + "]\r\n" + name + '=' + value + "\r\n";
  const std::string added = FromUnicode(u"町=新宿"), last = FromUnicode(u"; 終わり");
  for (const uint16_t codes : {JRPair(JCI_UTF8, JRI_LF), JRPair(JCI_UTF8, JRI_CRLF), JRPair(JCI_SJIS, JRI_LF)}) {
    WriteFileSafely(path, InnerToFile(before, codes));
    int file = Number("IniFileOpen", path);
    EXPECT_EQ(Text("IniFileReadString", file, FromUnicode(u"設定"), name, "?"), value);
    Call("IniFileWriteString", file, FromUnicode(u"設定"), FromUnicode(u"町"), FromUnicode(u"新宿"));
    Call("IniFileClose", file);
    file = Number("fopen", path, "a");
    // The text handed to fputs ends with "\r\n" in every round; on disk it must still be the break
    // that the file already uses, "\n" alone in two of the three.
    Call("fputs", last + "\r\n", file);
    Call("fclose", file);
    EXPECT_EQ(ReadWholeFile(path), InnerToFile(before + added + "\r\n" + last + "\r\n", codes));
    const auto lines = New(KIND_STRINGARRAY);
    EXPECT_EQ(Number("LoadStringsFromFile", *lines, path), 1);
    EXPECT_EQ(Items(*lines).back(), last);
  }
}

TEST_F(Files, BinaryFilesMoveWholeItems) {
  const int file = Number("fopen", Path("data"), "w+b");
  const auto buffer = NewText("0123\r\n6789");
  // Three items of 3 bytes are 9 bytes, "0123\r\n678". ftell confirms that binary mode does not
  // touch the break.
  EXPECT_EQ(Number("fwrite", *buffer, 3, 3, file), 3);
  EXPECT_EQ(Number("ftell", file), 9);
  EXPECT_EQ(Number("fseek", file, 1, 0), 0);
  // From position 1 only 8 bytes are left. That is one whole item of 5, so 1 is returned, but the
  // other 3 bytes are stored too. The last two bytes of the buffer, "89", stay as they were.
  EXPECT_EQ(Number("fread", *buffer, 5, 2, file), 1);
  EXPECT_EQ(buffer->GetAsStrVar(), "123\r\n67889");
  EXPECT_EQ(Number("fread", *buffer, 0, 99, file), 0);
  // The text's own length is the size of the buffer. It has 10 bytes, so 11 are refused before
  // they could be written behind its end.
  EXPECT_THROW(Call("fread", *buffer, 11, 1, file), ERangeError);
  // The product of both numbers does not fit into 32 bits and must not wrap round to a size that
  // looks small enough.
  EXPECT_THROW(Call("fwrite", *buffer, INT32_MAX, INT32_MAX, file), ERangeError);
  EXPECT_EQ(Number("fchsize", file, 4), 0);
  EXPECT_EQ(Number("flength", file), 4);
  // The packed date counts years from 1980 and seconds in steps of two, so 28 stands for 56
  // seconds.
  const int time = (2015 - 1980) << 25 | 3 << 21 | 3 << 16 | 12 << 11 | 34 << 5 | 28;
  EXPECT_EQ(Number("fsetdate", file, time), 0);
  EXPECT_EQ(Number("fgetdate", file), time);
  EXPECT_EQ(Number("fclose", file), 0);
}

TEST_F(Files, NumbersThatAreNoFileAreAnError) {
  EXPECT_EQ(Number("fopen", Path("missing"), "r"), 0);
  // An empty name leaves the path of the folder itself, which cannot be opened as a file.
  EXPECT_EQ(Number("fopen", Path(""), "r"), 0);
  EXPECT_EQ(Number("fopen", "", "w"), 0);
  for (const int wrong : {0, -1, 12345678}) {
    for (const char* name : {"fgetc", "feof", "fgets", "flength"}) EXPECT_THROW(Call(name, wrong), Exception) << name;
    EXPECT_THROW(Call("fputs", "x", wrong), Exception);
  }
  // For 0, fclose returns -1 where the functions above throw. A number that was valid once and is
  // closed does throw.
  EXPECT_EQ(Number("fclose", 0), -1);
  const int file = Number("fopen", Path("data"), "w");
  EXPECT_EQ(Number("fclose", file), 0);
  EXPECT_THROW(Call("fclose", file), EInvalidHandle);
  EXPECT_THROW(Call("StreamGetSize", file), EInvalidHandle);
}

TEST_F(Files, TemporaryFilesEndWithTheirHandlesAndTheirLayer) {
  qputenv("TMP", folder.path().toUtf8());
  // The first name is taken already, so the temporary files must start at 2 and leave this one
  // alone.
  WriteFileSafely(Path("~tmp1.$$$"), "someone's");
  // The three are made in this order, which gives closed the number 2, forgotten 3 and stream 4.
  const int closed = Number("tmpfile"), forgotten = Number("tmpfile"), stream = Number("StreamTemporaryFile");
  EXPECT_GT(forgotten, 0);
  for (const char* name : {"~tmp2.$$$", "~tmp3.$$$", "~tmp4.$$$"}) EXPECT_TRUE(FileExists(Path(name))) << name;
  Call("StreamClose", stream);
  Call("fclose", closed);
  EXPECT_TRUE(FileExists(Path("~tmp3.$$$")));
  // Nobody closed the file number 3; clearing the layer closes it and removes it from the folder.
  layer.Clear();
  EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList(u"~tmp1.$$$"_s));
  EXPECT_EQ(ReadWholeFile(Path("~tmp1.$$$")), "someone's");
  qunsetenv("TMP");
}

TEST_F(Files, StreamsAndTheirCodes) {
  const int source = Number("StreamOpenMemory"), target = Number("StreamOpenMemory");
  const std::string utf8 = ToUtf8(FromUnicode(u"日本語\n한\n"));
  Call("StreamWriteBuffer", source, *NewText(utf8), static_cast<int>(utf8.size()));
  Call("StreamSetPosition", source, 0);
  const auto code = New(KIND_INTEGER), lineBreak = New(KIND_INTEGER);
  Call("JStreamCheckJRCode", source, *code, *lineBreak, 0);
  EXPECT_EQ(code->value.Integer, 8);
  EXPECT_EQ(lineBreak->value.Integer, 3);
  // Finding out the codes reads from the stream, but the position is put back.
  EXPECT_EQ(Number("StreamGetPosition", source), 0);
  Call("JStreamReadLine", source, target, 8, 3, 1);
  Call("JStreamConvertJRCode", source, target, 9, 1, 0);
  // The first line was copied unchanged: three letters of 3 bytes and a "\n" make 10. The second
  // was converted to two bytes a letter with "\r\n" as its break, which makes 6.
  EXPECT_EQ(Number("StreamGetSize", target), 10 + 6);
  // A count of 0 copies the whole target from its start, wherever its position is. The 16 bytes go
  // behind the 14 that source already has.
  EXPECT_EQ(Number("StreamCopyFrom", source, target, 0), 16);
  EXPECT_EQ(Number("StreamSeek", source, -2, 2), static_cast<int>(utf8.size()) + 14);

  const auto buffer = NewText("abc");
  Call("StreamReadBuffer", source, *buffer, 3);
  // Only two bytes were left, the wide "\n". The third byte of the buffer keeps its "c", and a
  // short read is no error.
  EXPECT_EQ(buffer->GetAsStrVar(), std::string("\n\0c", 3));
  EXPECT_THROW(Call("StreamReadBuffer", source, *buffer, 4), ERangeError);
  EXPECT_THROW(Call("StreamOpenFile", Path("missing"), 0), EFOpenError);
  EXPECT_THROW(Call("StreamSetSize", source, INT32_MAX), Exception);
  // A position far behind the end may be set; only writing there fails.
  Call("StreamSetPosition", source, INT32_MAX);
  EXPECT_THROW(Call("StreamWriteBuffer", source, *buffer, 1), Exception);
  Call("StreamClose", source);
  // Closing 0 does nothing, while closing the same stream twice throws.
  Call("StreamClose", 0);
  EXPECT_THROW(Call("StreamClose", source), EInvalidHandle);
  Call("StreamClose", target);
}

// A plug-in binds the same functions by name, and gets addresses instead of numbers.
TEST_F(Files, PluginsCallTheSameFunctions) {
  const auto bind = [](auto*& function, const char* name) {
    function = reinterpret_cast<std::decay_t<decltype(function)>>(dlsym(ProgramModule(), name));
    // ASSERT_NE leaves only this lambda, not the test that called it.
    ASSERT_NE(function, nullptr) << name;
  };
  TStream* (*openFile)(const char*, int32_t);
  TStream* (*openMemory)();
  int32_t (*getSize)(TStream*);
  void (*checkCodes)(TStream*, int32_t*, int32_t*, int32_t);
  void (*close)(TStream*);
  bind(openFile, "_INTERFACE_VXStreamOpenFile");
  bind(openMemory, "_INTERFACE_VXStreamOpenMemory");
  bind(getSize, "_INTERFACE_VXStreamGetSize");
  bind(checkCodes, "_INTERFACE_VXJStreamCheckJRCode");
  bind(close, "_INTERFACE_VXStreamClose");

  TStream* const stream = openMemory();
  stream->WriteBuffer("a\r\nb\r\n");
  stream->Seek(0, soBeginning);
  EXPECT_EQ(getSize(stream), 6);
  int32_t lineBreak = 0;
  // A plug-in may pass null for a result it does not want.
  checkCodes(stream, nullptr, &lineBreak, 0);
  EXPECT_EQ(lineBreak, 1);
  close(stream);

  std::string* (*create)(const char*, int32_t);
  uint32_t (*getModifier)(TBRegExp*, char*, uint32_t);
  int32_t (*substitute)(TBRegExp*, const char*, const char*, std::string*);
  bind(create, "_INTERFACE_VXStringCreate");
  bind(getModifier, "_INTERFACE_BRegGetModifier");
  bind(substitute, "_INTERFACE_BRegSubst");
  // The length is given, so the null byte in the middle belongs to the text. The caller owns the
  // string and deletes it below.
  std::string* const text = create("a\0b-", 4);
  EXPECT_EQ(substitute(nullptr, "-", "+", text), 1);
  EXPECT_EQ(*text, std::string("a\0b+", 4));
  delete text;
  char buffer[2] = "x";
  // Null stands for the global expression, whose modifier may have been set by an earlier test.
  // The result counts the closing null, so it is one more than the letters.
  EXPECT_EQ(getModifier(nullptr, nullptr, 0), GlobalBRegExp().GetModifier() ? 2u : 1u);
  EXPECT_EQ(getModifier(nullptr, buffer, 1), 1u);

  // Nothing is thrown into it.
  static std::string failure;
  SetPluginErrorSink([](const void* caller, const std::string& message) { failure = message; });
  EXPECT_EQ(openFile("/nowhere", 0), nullptr);
  EXPECT_EQ(failure, FromUnicode(u"ファイル 『/nowhere』 は、開けません。"));
  EXPECT_EQ(getSize(nullptr), 0);
  SetPluginErrorSink(nullptr);
}

// Scripts may import what is made for plug-ins, too. Numbers take the place of addresses.
TEST_F(Files, ScriptsCallWhatIsMadeForPlugins) {
  const auto call = [&](const char* name, std::initializer_list<INTTYPEDATA> arguments) {
    const Ref<TEntriedDllFunc> function = new TEntriedDllFunc(layer.DllEntries(), "", CALL_STDCALL, name);
    // Pushed from the last to the first, so that the first argument lies on top, as in
    // HostFunctions::Call.
    for (auto cell = std::rbegin(arguments); cell != std::rend(arguments); ++cell) layer.Push(*cell);
    function->Execute(layer);
    layer.Pop(static_cast<int>(arguments.size()));
    return layer.RegAx().value.Integer;
  };
  // A length of 0 takes the text up to its closing null, here 3 letters; the next call appends 3
  // more.
  const int text = call("_INTERFACE_VXStringCreate", {Value("abc"), Value(0)});
  call("_INTERFACE_VXStringCatCStr", {Value(text), Value("def")});
  EXPECT_EQ(call("_INTERFACE_VXStringGetLength", {Value(text)}), 6);
  call("_INTERFACE_VXStringDestroy", {Value(text)});
  EXPECT_THROW(call("_INTERFACE_VXStringGetLength", {Value(text)}), EInvalidHandle);

  const int file = call("_INTERFACE_ConfigFileCreate", {}), top = call("_INTERFACE_ConfigFileGetTop", {Value(file)});
  // Without a buffer the needed size is returned: "TOP" and its null, 4 bytes.
  EXPECT_EQ(call("_INTERFACE_ConfigGetCaption", {Value(top), Value(0), Value(0)}), 4);
  const auto buffer = NewText("12345"), small = NewText("1");
  // The script claims 99 bytes, but the true length of its text is the limit. Four bytes are
  // written here and the "5" stays; the smaller text below has room for the "T" alone.
  EXPECT_EQ(call("_INTERFACE_ConfigGetCaption", {Value(top), Value(*buffer), Value(99)}), 4);
  EXPECT_EQ(buffer->GetAsStrVar(), std::string("TOP\0005", 5));
  EXPECT_EQ(call("_INTERFACE_ConfigGetCaption", {Value(top), Value(*small), Value(99)}), 1);
  EXPECT_EQ(small->GetAsStrVar(), "T");
  call("_INTERFACE_ConfigFileDestroy", {Value(file)});
}

TEST_F(HostFunctions, LibrariesReadTheArgumentsOfAScriptsCall) {
  const Ref<TEntriedDllFunc> repeat =
      new TEntriedDllFunc(layer.DllEntries(), FromUtf8(TESTS_FOLDER "libcalc.so"), CALL_RESERVED, "Repeat");
  ASSERT_TRUE(repeat->Resolved());
  const auto list = New(KIND_STRINGARRAY);
  // The list is the last argument and so goes in first; the text is the first and ends on top.
  layer.Push(Value(*list));
  layer.Push(Value(3));
  layer.Push(Value("again"));
  repeat->Execute(layer);
  EXPECT_EQ(layer.RegAx().value.Text(), "again");
  EXPECT_EQ(Items(*list), (Strings{"again", "again", "again"}));
  layer.Pop(3);
}

}  // namespace vexlor
