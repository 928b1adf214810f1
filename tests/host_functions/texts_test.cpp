#include <cmath>

#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, Mathematics) {
  EXPECT_EQ(Text("Sqrt", 6.25), "2.5");
  EXPECT_EQ(Text("Ceil", -1.5), "-1");
  EXPECT_EQ(Text("Floor", -1.5), "-2");
  EXPECT_EQ(Text("_nextafter", 1.0, 2.0), "1");
  EXPECT_EQ(Text("Poly", 2.0, *List({1, 0, 3})), "13");
  EXPECT_EQ(Text("Sum", *List({1.5, 2.5})), "4");
  EXPECT_EQ(Text("MaxValue", *List({-3, -1, -2})), "-1");
  EXPECT_EQ(Text("MinValue", *New(KIND_FLOATARRAY)), "3.40282e+38");
  EXPECT_EQ(Text("MaxIntValue", *New(KIND_INTEGERARRAY)), "-2147483648");
  EXPECT_EQ(Text("StdDev", *List({2, 4, 4, 4, 5, 5, 7, 9})), "2.13809");
  const auto sine = New(KIND_FLOAT), cosine = New(KIND_FLOAT);
  Call("SinCos", 0.0, *sine, *cosine);
  EXPECT_EQ(sine->value.Float, 0);
  EXPECT_EQ(cosine->value.Float, 1);
  EXPECT_EQ(Text("Random", 0), "0");
  for (int i = 0; i < 100; ++i) {
    const int drawn = Call("Random", -10).Integer;
    EXPECT_TRUE(drawn >= 0 && drawn < 10) << drawn;
  }
  const auto numbers = New(KIND_INTEGERARRAY);
  numbers->SetAsIntArray(0, INT32_MAX);
  numbers->SetAsIntArray(1, 1);
  EXPECT_THROW(Call("SumInt", *numbers), Exception);
}

TEST_F(HostFunctions, ScriptsChooseWhichFloatingPointErrorsEndThem) {
  EXPECT_EQ(Text("_default87"), "4914");
  EXPECT_THROW(Call("Sqrt", -1.0), Exception);
  EXPECT_THROW(Call("Log10", 0.0), Exception);
  EXPECT_THROW(Call("Power", 10.0, 100.0), Exception);
  EXPECT_THROW(Call("Mean", *New(KIND_FLOATARRAY)), Exception);
  Call("_clear87");
  Call("_control87", 0x3F, 0x3F);
  EXPECT_TRUE(std::isnan(Call("Sqrt", -1.0).Float));
  EXPECT_EQ(Call("_clear87").Integer & 1, 1);
  EXPECT_EQ(Text("_status87"), "0");
  Call("_fpreset");
  EXPECT_THROW(Call("Sqrt", -1.0), Exception);
}

TEST_F(HostFunctions, Texts) {
  const std::string a = FromUnicode(u"ア"), doubled = "A" + a + "A";  // its second byte is an A
  const struct {
    std::string result, expected;
  } cases[] = {
      {Text("SubStr", "abcdef", 2, 3), "cde"},
      {Text("SubStr", "abcdef", -1, 2), "ab"},
      {Text("SubStr", "abcdef", 10, 3), ""},
      {Text("SubStr", "abcdef", 4, INT32_MAX), "ef"},
      {Text("StrPos", "abcabc", "ca"), "2"},
      {Text("StrPos", "abcabc", "x"), "-1"},
      {Text("StrPos", doubled, "AA"), "2"},
      {Text("AnsiStrPos", doubled, "AA"), "-1"},
      {Text("StrScan", a, 'A'), "1"},
      {Text("AnsiStrScan", a, 'A'), "-1"},
      {Text("AnsiStrRScan", doubled, 'A'), "3"},
      {Text("IsDelimiter", ",", "a,b", 1), "1"},
      {Text("IsDelimiter", ",", "a,b", 7), "0"},
      {Text("LastDelimiter", "/", "a/b/c"), "3"},
      {Text("StrByteType", a, 0) + Text("StrByteType", a, 1) + Text("StrByteType", "a", 0), "120"},
      {Text("Trim", " \t a \r\n"), "a"},
      {Text("TrimRight", " a "), " a"},
      {Text("LowerCase", doubled), "a" + a + "a"},
      {Text("StrComp", "a", "B"), "1"},
      {Text("StrIComp", "a", "B"), "-1"},
      {Text("StrLIComp", "abX", "ABy", 2), "0"},
      {Text("IntToHex", -1, 4), "FFFFFFFF"},
      {Text("IntToHex", 10, 4), "000A"},
      {Text("StrToInt", " -12"), "-12"},
      {Text("StrToInt", "$FFFFFFFF"), "-1"},
      {Text("StrToIntDef", "12x", 7), "7"},
      {Text("StrToIntDef", "4294967295", 7), "7"},
      {Text("StrToIntDef", "", 7), "7"},
      {Text("StrToFloat", "1.5e1"), "15"},
      {Text("stoi", " -0x1Fz", 0), "-31"},
      {Text("stoi", "99999999999", 10), "2147483647"},
      {Text("itos", -255, 16), "ffffff01"},
      {Text("itos", -255, 10), "-255"},
      {Text("itos", 5, 99), ""},
      {Text("FloatToStr", 0.5), "0.5"},
      {Text("FloatToStr", 1e20), "1.00000002004088E20"},
      {Text("FloatToStrF", 1234567.0, 3, 15, 2), "1,234,567.00"},
      {Text("FloatToStrF", -1234.5, 4, 15, 0), "-\\1,235"},
      {Text("FloatToStrF", 0.0012345, 1, 4, 3), "1.234E-003"},
      {Text("FloatToStrF", -0.001, 2, 15, 2), "0.00"},
      {Text("FloatToStrF", 1.5, 2, 2, 4), "1.5000"},
      {Text("AdjustLineBreaks", "a\nb"), "a\r\nb"},
      {(Call("ClipboardSetText", "a\r\nb"), Text("ClipboardGetText")), "a\r\nb"},
      {Text("AdjustKanjiCodes", ToUtf8(a + a + a)), a + a + a},
  };
  for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected) << "case " << &result - &cases[0].result;
  EXPECT_EQ(Text("CreateUuidString").size(), 36u);

  // The text itself changes, and no constant that shares it.
  const auto variable = New(KIND_STRING), other = New(KIND_STRING);
  variable->SetAsStrVar("abc");
  other->Assign(variable->value);
  Call("StrUpper", *variable);
  EXPECT_EQ(variable->GetAsStrVar() + other->GetAsStrVar(), "ABCabc");
}

TEST_F(HostFunctions, ListsAndTheirFiles) {
  const auto list = List({"b", "B", "a"});
  Call("AlphaSortStrings", *list);
  EXPECT_EQ(Items(*list), (Strings{"B", "a", "b"}));
  EXPECT_EQ(Text("StringsToText", *list), "B\r\na\r\nb\r\n");
  Call("TextToStrings", *list, "a\n\nb\r\n");
  EXPECT_EQ(Items(*list), (Strings{"a", "", "b"}));

  QTemporaryDir folder;
  const std::string path = FromUnicode(folder.path()) + "/lines.txt";
  // A character that Shift-JIS lacks, too.
  const Strings lines = {FromUnicode(u"日本"), "", FromUnicode(u"한"), "a\nb", "c\r\nd", "last"};
  for (size_t i = 0; i < lines.size(); ++i) list->SetAsStrArray(static_cast<int>(i), lines[i]);
  EXPECT_EQ(Text("SaveStringsToFile", *list, path), "1");
  const auto read = New(KIND_STRINGARRAY);
  EXPECT_EQ(Text("LoadStringsFromFile", *read, path), "1");
  EXPECT_EQ(Items(*read), (Strings{lines[0], "", lines[2], "a", "b", "c", "d", "last"}));
  EXPECT_EQ(Text("LoadStringsFromFile", *read, path + "x"), "0");
  EXPECT_EQ(read->GetCount(), 8);
  EXPECT_EQ(Text("SaveStringsToFile", *list, "/nowhere/at/all"), "0");
}

TEST_F(HostFunctions, WrongDeclarationsAreErrorsOfTheScript) {
  EXPECT_THROW(Call("Sum", 5), Exception);
  EXPECT_THROW(Call("SinCos", 1.0), Exception);
  EXPECT_THROW(Call("Random", *New(KIND_INTEGER)), Exception);
  EXPECT_THROW(Call("Trim", 5), Exception);
}

}  // namespace vexlor
