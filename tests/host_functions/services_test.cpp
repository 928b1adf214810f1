// Expressions, trees of settings, times, paths and the registry.

#include "foundation/file_helpers.h"
#include "foundation/settings_store.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "platform/text.h"
#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, Expressions) {
  const auto position = New(KIND_INTEGER), length = New(KIND_INTEGER);
  const int engine = Number("BRegCreate", 0);
  EXPECT_EQ(Number("BRegMatch", engine, "b+", "aabbc", *position, *length), 1);
  EXPECT_EQ(position->value.Integer, 2);
  EXPECT_EQ(length->value.Integer, 2);
  EXPECT_EQ(Number("BRegMatch", engine, "x", "aabbc", *position, *length), 0);
  // After a failed BRegMatch the old position stays. BMatch further down sets it to -1 instead.
  EXPECT_EQ(position->value.Integer, 2);
  EXPECT_EQ(Number("BMatchEx", "a", "", "aabbc", 1, *position, *length), 1);
  // The search starts at 1, but the position found is counted from the start of the text.
  EXPECT_EQ(position->value.Integer, 1);
  EXPECT_EQ(Number("BMatch", "x", "i", "aabbc", *position, *length), 0);
  EXPECT_EQ(position->value.Integer, -1);
  // Number 0 stands for the expression shared by the functions without an engine. It still has the
  // "i" from the BMatch call above.
  EXPECT_EQ(Text("BRegGetModifier", 0), "i");
  Call("BRegSetModifier", engine, "igX");
  // Unknown letters are dropped, and the known ones come back in a fixed order.
  EXPECT_EQ(Text("BRegGetModifier", engine), "gi");

  const auto text = NewText("a-b-c"), pieces = List({"old"});
  EXPECT_GT(Number("BSubst", "-", "g", "+", *text), 0);
  EXPECT_EQ(text->GetAsStrVar(), "a+b+c");
  // A broken pattern gives a negative count and leaves the list alone, whereas BSplit below
  // empties it.
  EXPECT_LT(Number("BRegSplit", engine, "(", "a(b", *pieces), 0);
  EXPECT_NE(Text("BRegLastError", engine), "");
  EXPECT_EQ(Items(*pieces), Strings{"old"});
  Call("BSplit", "(", "", "a(b", *pieces);
  EXPECT_EQ(Items(*pieces), Strings{});
  Call("BRegDestroy", engine);
  EXPECT_THROW(Call("BRegLastError", engine), EInvalidHandle);
}

TEST_F(HostFunctions, SettingsTrees) {
  const int file = Number("ConfigFileCreate"), top = Number("ConfigFileGetTop", file);
  EXPECT_EQ(Text("ConfigGetCaption", top), "TOP");
  EXPECT_EQ(Number("ConfigGetParent", top), 0);
  EXPECT_EQ(Number("ConfigFileGetModified", file), 0);
  const int child = Number("ConfigAddChild", top, "colours");
  // Captions are unique among the children of one parent; a second "colours" gives 0 and adds
  // nothing.
  EXPECT_EQ(Number("ConfigAddChild", top, "colours"), 0);
  EXPECT_EQ(Number("ConfigGetChildByCaption", top, "colours"), child);
  EXPECT_EQ(Number("ConfigFileGetModified", file), 1);
  Call("ConfigWriteInteger", child, "red", 5);
  Call("ConfigWriteFloat", child, "alpha", 0.1);
  EXPECT_EQ(Number("ConfigReadInteger", child, "red", 7), 5);
  EXPECT_EQ(Number("ConfigReadInteger", child, "green", 7), 7);
  // The value went through a 32-bit float, which does not hold 0.1 exactly, and must still be
  // shown as "0.1".
  EXPECT_EQ(Text("ConfigReadFloat", child, "alpha", 0.0), "0.1");
  EXPECT_THROW(Call("ConfigRemove", top), Exception);

  // What hangs on something that is gone is gone, too.
  QTemporaryDir folder;
  const std::string path = FromUnicode(folder.path()) + "/tree";
  const int grandchild = Number("ConfigAddChild", child, "x");
  // Saved while the child still exists, so that loading the file later brings it back.
  EXPECT_EQ(Number("ConfigFileSaveToFile", file, path), 1);
  Call("ConfigRemove", child);
  EXPECT_THROW(Call("ConfigGetCaption", grandchild), EInvalidHandle);
  EXPECT_EQ(Number("ConfigFileLoadFromFile", file, path + "x"), 0);
  // A load that fails leaves the old tree and its numbers in place. The one that succeeds builds a
  // new tree, and even the number of the old top is dead.
  EXPECT_EQ(Text("ConfigGetCaption", top), "TOP");
  EXPECT_EQ(Number("ConfigFileLoadFromFile", file, path), 1);
  EXPECT_THROW(Call("ConfigGetCaption", top), EInvalidHandle);
  EXPECT_EQ(Number("ConfigGetChildCount", Number("ConfigFileGetTop", file)), 1);
  Call("ConfigFileDestroy", file);
  EXPECT_THROW(Call("ConfigFileGetTop", file), EInvalidHandle);
  TORVConfigFile theirs;
  // This tree belongs to the program and not to a script. It has a valid number, but a script may
  // not destroy it.
  EXPECT_THROW(Call("ConfigFileDestroy", static_cast<int>(Handles().Add(&theirs))), Exception);
}

TEST_F(HostFunctions, DatesAndTheirFormats) {
  // The first of January 2000 was a Saturday, so the days count from Sunday as 1.
  EXPECT_EQ(Number("DayOfWeek", 2000, 1, 1), 7);
  EXPECT_THROW(Call("DayOfWeek", 2001, 2, 29), EConvertError);
  const int fileDate = Number("DateTimeToFileDate", 2015, 3, 3, 12, 34, 57);
  // File dates store seconds in steps of two: 57 becomes 56. Years before 1980 cannot be stored
  // and give 0.
  EXPECT_EQ(fileDate, Number("DateTimeToFileDate", 2015, 3, 3, 12, 34, 56));
  EXPECT_EQ(Number("DateTimeToFileDate", 1979, 3, 3, 0, 0, 0), 0);
  std::vector<Ref<TPoolVariable>> parts;
  for (int i = 0; i < 6; ++i) parts.push_back(New(KIND_INTEGER));
  Call("FileDateToDateTime", fileDate, *parts[0], *parts[1], *parts[2], *parts[3], *parts[4], *parts[5]);
  std::vector<int> values;
  for (const auto& part : parts) values.push_back(part->value.Integer);
  EXPECT_EQ(values, (std::vector<int>{2015, 3, 3, 12, 34, 56}));

  const auto low = New(KIND_INTEGER), high = New(KIND_INTEGER);
  // Scripts have no 64-bit numbers. The functions with _f64_ and _i64_ pass such a value as two
  // integers, the low half first.
  Call("_f64_FileDateToDateTime", fileDate, *low, *high);
  // The cases cover what is easily confused: "mm" behind an hour means minutes, elsewhere the
  // month; the Japanese era counts 2015 as year 27; quoted letters are copied as they are.
  const std::pair<const char*, const char16_t*> formats[] = {{"yyyy/mm/dd hh:nn:ss", u"2015/03/03 12:34:56"},
                                                             {"c", u"2015/03/03 12:34:56"},
                                                             {"yy-m-d h:mm a/p", u"15-3-3 12:34 p"},
                                                             {"ampm h:n", u"午後 12:34"},
                                                             {"gge'年'm月 (dddd)", u"平成27年3月 (火曜日)"},
                                                             {"dddddd", u"2015年3月3日"},
                                                             {"zzz 'yyyy' \"dd\"", u"000 yyyy dd"}};
  for (const auto& [format, expected] : formats) {
    const std::string text = FromUtf8(format);
    EXPECT_EQ(Text("_f64_GetDateTimeFormatString", low->value.Integer, high->value.Integer, text),
              FromUnicode(expected))
        << format;
  }
  Call("SetDateSeparator", '-');
  // "ddddd" stands for the short date format, so this format would expand into itself without end.
  // The result is empty instead.
  Call("SetShortDateFormat", "ddddd");  // names itself
  EXPECT_EQ(Text("_f64_GetDateString", low->value.Integer, high->value.Integer), "");
  Call("SetShortDateFormat", "yyyy/mm/dd");
  // The "/" in a format is a placeholder for the separator, which is "-" at the moment.
  EXPECT_EQ(Text("_f64_GetDateString", low->value.Integer, high->value.Integer), "2015-03-03");
  EXPECT_EQ(Text("GetCurrentDateTimeString").substr(4, 1), "-");
  // The separator is put back for whatever runs next; month names are counted from 0 to 11.
  Call("SetDateSeparator", '/');
  EXPECT_EQ(Text("GetShortMonthNames", 0), FromUnicode(u"1月"));
  EXPECT_THROW(Call("GetShortMonthNames", 12), ERangeError);
}

TEST_F(HostFunctions, WideNumbers) {
  const auto low = New(KIND_INTEGER), high = New(KIND_INTEGER), list = New(KIND_INTEGERARRAY);
  const auto real = [&] { return Text("_f64_FloatToStr", low->value.Integer, high->value.Integer); };
  const auto whole = [&] { return Text("_i64_IntToStr", low->value.Integer, high->value.Integer); };
  const auto fill = [&](std::initializer_list<int> halves) {
    list->SetCount(0);
    for (int half : halves) list->SetAsIntArray(list->GetCount(), half);
  };
  Call("_f64_StrToFloat", "1", *low, *high);
  EXPECT_EQ(low->value.Integer, 0);
  // The upper half of the double 1.0, 0x3FF00000; its lower half is 0.
  EXPECT_EQ(high->value.Integer, 1072693248);
  // The arguments are the halves of 1 and then those of 0, which gives a quarter turn, half of pi.
  Call("_f64_ArcTan2", 0, 1072693248, 0, 0, *low, *high);
  EXPECT_EQ(real(), "1.5707963267949");
  fill({0, 1072693248, 0, 1073741824, 0, 1074266112, 77});  // 1, 2, 3 and a half
  Call("_f64_Variance", *list, *low, *high);
  // The squared distances from the mean 2 add up to 2 and are divided by 3 - 1. The spare half,
  // 77, is ignored.
  EXPECT_EQ(real(), "1");
  Call("_f64_MaxValue", *list, *low, *high);
  EXPECT_EQ(real(), "3");
  // One half alone is no number, so these functions see an empty list and answer with NAN.
  list->SetCount(1);
  for (const char* name : {"_f64_Mean", "_f64_Variance", "_f64_TotalVariance"}) {
    Call(name, *list, *low, *high);
    EXPECT_EQ(real(), "NAN") << name;
  }
  // A low half of -1 with a high half of 0 is 4294967295, not -1. Adding 1 must carry into the
  // high half.
  fill({-1, 0, 1, 0});
  Call("_i64_SumInt", *list, *low, *high);
  EXPECT_EQ(whole(), "4294967296");
  fill({-5, -1, -3, -1});
  Call("_i64_MaxIntValue", *list, *low, *high);
  EXPECT_EQ(whole(), "-3");
  // The default is a wide number as well, so 5 and 0 are its two halves.
  Call("_i64_StrToIntDef", "nothing", 5, 0, *low, *high);
  EXPECT_EQ(whole(), "5");
  Call("_i64_StrToIntDef", "-9223372036854775808", 5, 0, *low, *high);
  EXPECT_EQ(whole(), "-9223372036854775808");
  // The 4 is the least number of digits, not the greatest: all 16 are shown.
  EXPECT_EQ(Text("_i64_IntToHex", -1, -1, 4), "FFFFFFFFFFFFFFFF");
  EXPECT_EQ(Text("_f64_Ceil", 0, -1074266112), "-1");  // of -1.5
}

TEST_F(HostFunctions, PathsMayBeDividedByBackslashes) {
  const std::string odd = FromUnicode(u"ソ.x");  // its second byte is a backslash
  // Numbers are fetched as text too, so that one table holds all the cases. They check that
  // backslashes come out as slashes, that a dot in a folder's name starts no extension, and that a
  // backslash inside a letter of two bytes divides nothing.
  const std::pair<std::string, std::string> cases[] = {
      {Text("ExtractFileName", "a\\b/" + odd), odd},
      {Text("ExtractFilePath", "a\\b/" + odd), "a/b/"},
      {Text("ExtractFileExt", "a.b\\c.d.e"), ".e"},
      {Text("ExtractFileExt", "a.b\\c"), ""},
      {Text("ChangeFileExt", "c.d", ""), "c"},
      {Text("ExtractRelativePath", "/a/b/base.txt", "/a\\c\\d"), "../c/d"},
      {Text("ExtractRelativePath", "/a/b/base.txt", "/a/b/"), "./"},
      {Text("ExcludeTrailingBackslash", "/a\\"), "/a"},
      {Text("IsPathDelimiter", odd, 1), "0"},
      {Text("IsPathDelimiter", "a\\", 1), "1"},
      {Text("MatchesMask", "a.txt", "*.TXT"), "1"},
  };
  for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected) << &result - &cases[0].first;
}

TEST_F(HostFunctions, NoFileIsReplacedUnasked) {
  QTemporaryDir temporary;
  const std::string folder = FromUnicode(temporary.path()) + "/";
  EXPECT_EQ(Number("ForceDirectories", folder + "x\\y"), 1);
  WriteFileSafely(folder + "a", "first");
  WriteFileSafely(folder + "b", "second");
  // Renaming onto an existing file fails, and so does copying when the last argument is 1. With 0,
  // CopyFile replaces the target.
  EXPECT_EQ(Number("RenameFile", folder + "a", folder + "b"), 0);
  EXPECT_EQ(Number("CopyFile", folder + "a", folder + "b", 1), 0);
  // Copying a file onto itself is refused even with 0. Otherwise opening the target could empty
  // the source.
  EXPECT_EQ(Number("CopyFile", folder + "a", folder + "a", 0), 0);
  EXPECT_EQ(ReadWholeFile(folder + "a") + ReadWholeFile(folder + "b"), "firstsecond");
  EXPECT_EQ(Number("CopyFile", folder + "a", folder + "b", 0), 1);
  EXPECT_EQ(ReadWholeFile(folder + "b"), "first");
  EXPECT_EQ(Number("MoveFile", folder + "b", folder + "x/y/c"), 1);
  // DeleteFile does not remove folders, and RemoveDir does not remove one that still holds
  // something, here y with the file c.
  EXPECT_EQ(Number("DeleteFile", folder + "x"), 0);
  EXPECT_EQ(Number("RemoveDir", folder + "x"), 0);
  EXPECT_EQ(Number("DirectoryExists", ""), 0);

  Strings found;
  int search = Number("FindFirst", folder + "*.*", 0x10);
  // FindNext returns 0 behind the last hit, so the first number is kept in search for FindClose.
  for (int next = search; next; next = Number("FindNext", next)) found.push_back(Text("FoundName", next));
  // The mask "*.*" also finds names without a dot, and the entries "." and ".." are left out.
  EXPECT_EQ(found, (Strings{"a", "x"}));
  Call("FindClose", search);
  EXPECT_THROW(Call("FoundName", search), EInvalidHandle);
  search = Number("FindFirst", folder + "none", 0);
  EXPECT_EQ(search, 0);

  const auto drive = New(KIND_CHAR), place = New(KIND_STRING), file = New(KIND_STRING);
  Call("ProcessPath", folder + "x\\y/*.c", *drive, *place, *file);
  // The folder comes back with slashes and without one at its end. It must exist, though the file
  // part may be a mask.
  EXPECT_EQ(place->GetAsStrVar(), folder + "x/y");
  EXPECT_EQ(file->GetAsStrVar(), "*.c");
  EXPECT_THROW(Call("ProcessPath", folder + "none/c", *drive, *place, *file), Exception);
}

TEST_F(HostFunctions, SectionsAndKeys) {
  QTemporaryDir temporary;
  const std::string path = FromUnicode(temporary.path()) + "/settings.ini";
  WriteFileSafely(path, "; mine\r\n[One]\r\nA = 0x1F \r\nb=\"x y\"\r\n\r\n[two] ; not [One]\r\n");
  const int file = Number("IniFileOpen", path);
  // Sections and keys are found in any case, spaces round the value are ignored, and 0x1F is read
  // as 31. A value that is no number, like that of "b", gives the default.
  EXPECT_EQ(Number("IniFileReadInteger", file, "one", "a", 7), 31);
  EXPECT_EQ(Number("IniFileReadInteger", file, "one", "b", 7), 7);
  EXPECT_EQ(Text("IniFileReadString", file, "One", "b", ""), "x y");
  // A break inside the value would start a new line and so forge a section. Its two bytes become
  // two spaces, as the file below shows.
  Call("IniFileWriteString", file, "one", "c", "1\r\n[evil]");
  // What has no name is no comment.
  Call("IniFileWriteString", file, "one", "", "x");
  Call("IniFileDeleteKey", file, "one", " ");
  for (const std::string& section : {std::string(), FromUnicode(u"1〜2")}) {
    // The second write must find the key of the first and replace its value. The sections tried
    // are one without a name and one with a letter beyond ASCII.
    for (const int n : {1, 2}) Call("IniFileWriteInteger", file, section, "n" + section, n);
    EXPECT_EQ(Number("IniFileReadInteger", file, section, "n" + section, 7), 2);
    Call("IniFileEraseSection", file, section);
  }
  Call("IniFileWriteInteger", file, "new", "n", 5);
  Call("IniFileDeleteKey", file, "One", "b");
  Call("IniFileEraseSection", file, "TWO");
  // The file is read before IniFileClose, so each change must already be on disk. Comments, spaces
  // and the order of untouched lines are kept.
  EXPECT_EQ(ReadWholeFile(path), "; mine\r\n[One]\r\nA = 0x1F \r\nc=1  [evil]\r\n\r\n[new]\r\nn=5\r\n");
  const auto names = List({"old", "names", "here"});
  Call("IniFileReadSectionValues", file, "one", *names);
  // The old items of the list are gone, and the spaces round "=" are cut off here, although the
  // file keeps them.
  EXPECT_EQ(Items(*names), (Strings{"A=0x1F", "c=1  [evil]"}));
  Call("IniFileClose", file);
  // The second byte of "能" is a "\", and yet this is no path. That of "評" is a "]".
  const std::string name = FromUnicode(u"機能.ini"), section = FromUnicode(u"評価[1].c");
  for (const int n : {1, 2}) Call("IniFileWriteInteger", Number("IniFileOpen", name), section, "a", n);
  // A name without a folder is looked up in the user's configuration folder. The second round must
  // find the section again, or the file would hold it twice.
  EXPECT_EQ(ReadWholeFile(UserConfigPath() + name), "[" + section + "]\r\na=2\r\n");
}

TEST_F(HostFunctions, TheRegistry) {
  // The predefined number of the current user's root key in the Windows registry.
  const int user = static_cast<int>(0x80000001);
  // With 0 as the last argument a missing key is not created, and 0 is returned. The next call
  // passes 1 and creates it.
  EXPECT_EQ(Number("RegistryOpenKey", user, "Scripts\\Test", 0), 0);
  const int key = Number("RegistryOpenKey", user, "Scripts\\Test", 1);
  Call("RegistryWriteInteger", key, "n", 5);
  Call("RegistryWriteFloat", key, "f", 0.5);
  Call("RegistryWriteString", key, FromUnicode(u"表示"), "");
  EXPECT_EQ(Number("RegistryReadInteger", key, "n"), 5);
  EXPECT_EQ(Text("RegistryReadString", key, "f"), "0.5");
  EXPECT_EQ(Call("RegistryReadFloat", key, "f").Float, 0.5f);
  Call("RegistryWriteString", key, "t", "text");
  EXPECT_THROW(Call("RegistryReadFloat", key, "t"), ERegistryException);
  EXPECT_EQ(Number("RegistryValueExists", user, "Scripts\\Test\\f"), 1);
  // The last part of the path is the name of the value. In "表" the second byte is a backslash, and
  // the path must not be split there.
  EXPECT_EQ(Number("RegistryValueExists", user, FromUnicode(u"Scripts\\Test\\表示")), 1);
  EXPECT_EQ(Number("RegistryGetDataType", key, "n"), 3);
  EXPECT_EQ(Number("RegistryGetDataSize", key, "none"), -1);
  Call("RegistryCloseKey", key);
  const int shown = Number("RegistryOpenKeyReadOnly", user, "Scripts\\Test");
  // The key exists and can be opened, but not written through this number.
  EXPECT_THROW(Call("RegistryWriteInteger", shown, "n", 6), ERegistryException);
  Call("RegistryCloseKey", shown);

  const int file = Number("RegIniFileOpen", "Scripts");
  Call("RegIniFileWriteInteger", file, "Test", "m", 6);
  EXPECT_EQ(Text("RegIniFileReadString", file, "Test", "m", ""), "6");
  Call("RegIniFileClose", file);
  // This removes Scripts together with Test below it. The first check of this test needs both to
  // be absent.
  EXPECT_EQ(Number("RegistryDeleteKey", user, "Scripts"), 1);
}

}  // namespace vexlor
