// A macro as its users write them: it imports what it needs, and works with texts, files and numbers.

#include "platform/read_file.h"
#include "platform/safe_file.h"
#include "script/compiler/compile_scripts.h"
#include "script/unit.h"
#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, AMacroUsesThem) {
  QTemporaryDir folder;
  const std::string path = FromUnicode(folder.path()) + "/";
  WriteFileSafely(path + "in.txt", FromUnicode(u"banana 12\r\nりんご 3\r\napple 5\r\n"));
  // The function below cannot capture a local variable, so it writes into a static. The static
  // outlives the test and must be emptied for another run in the same process.
  static std::string said;
  said.clear();
  // The script imports this as "reserved say"; the prefix _RESERVED_ is what the import adds to
  // the name.
  AddProgramFunction("_RESERVED_say", [](Layer& layer) { said += layer.GetStackVar(0).Text() + "\n"; });

  std::string text = R"(
dllimport("") reserved say(text as str);
dllimport("") reserved LoadStringsFromFile(lines as str&[], path as str) as int;
dllimport("") reserved SaveStringsToFile(lines as str[], path as str) as int;
dllimport("") reserved AlphaSortStrings(lines as str&[]);
dllimport("") reserved BMatch(pattern as str, letters as str, text as str, position as int&, length as int&) as int;
dllimport("") reserved SubStr(text as str, index as int, count as int) as str;
dllimport("") reserved StrToIntDef(text as str, otherwise as int) as int;
dllimport("") reserved Sqrt(x as flt) as flt;
dllimport("") reserved fopen(path as str, mode as str) as int;
dllimport("") reserved fclose(file as int) as int;
dllimport("") reserved fgets(file as int) as str;
dllimport("") stdcall _INTERFACE_ConfigFileCreate() as int;
dllimport("") stdcall _INTERFACE_ConfigFileDestroy(file as int);

@global

ENTRY:
{
  dim lines as str[];
  assert(LoadStringsFromFile(lines, "FOLDER/in.txt"));
  dim sum = 0;
  dim position as int;
  dim length as int;
  foreach (dim line : lines) {
    if (BMatch("[0-9]+", "", line, position, length) > 0) sum += StrToIntDef(SubStr(line, position, length), 0);
  }
  say("sum %d, root %.1f" % sum % Sqrt(flt(sum + 5)));
  AlphaSortStrings(lines);
  assert(SaveStringsToFile(lines, "FOLDER/out.txt"));
  dim file = fopen("FOLDER/out.txt", "r");
  say(fgets(file));
  fclose(file);
  say(str(fclose(0)));
  _INTERFACE_ConfigFileDestroy(_INTERFACE_ConfigFileCreate());
  Sqrt(-1.0);
  say("never");
}
)";
  // The path already ends with a slash, so all 7 letters of "FOLDER/" are replaced. The loop looks
  // from the start each time and ends when none is left.
  for (size_t at; (at = text.find("FOLDER/")) != text.npos;) text.replace(at, 7, path);
  TCompiler compiler(layer);
  const std::vector<std::string> lines = SourceLines(text);
  // Compile runs only if CompileStrings returned false, and linking comes after both. Any message
  // left by the compiler counts as a failure of the test.
  if (!compiler.CompileStrings("macro", lines)) compiler.Compile();
  compiler.Link();
  for (const std::string& message : compiler.messages) ADD_FAILURE() << ToUtf8(message);
  ASSERT_EQ(layer.Units().size(), 1u);
  std::string error;
  try {
    layer.Units()[0]->ExecuteCodeAt("ENTRY");
  } catch (const Exception& exception) {
    error = exception.Message();
  }
  // The numbers in the file are 12, 3 and 5, so the sum is 20 and the root is that of 25. The
  // empty line comes from fgets, which keeps its "\n", and say, which adds another. The root of -1
  // then stops the macro, so "never" is missing.
  EXPECT_EQ(said, "sum 20, root 5.0\napple 5\n\n-1\n");
  EXPECT_TRUE(error.find(FromUnicode(u"浮動小数点演算が無効です。")) != error.npos) << ToUtf8(error);
  // Sorting put "apple" first and the Japanese line last.
  EXPECT_EQ(ReadWholeFile(path + "out.txt"), FromUnicode(u"apple 5\r\nbanana 12\r\nりんご 3\r\n"));
}

}  // namespace vexlor
