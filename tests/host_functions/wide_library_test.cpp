// Scripts compute with wide numbers by the library beside the program.

#include "places.h"
#include "script/compiler/compile_scripts.h"
#include "script/unit.h"
#include "script_call.h"

namespace vexlor {

TEST_F(HostFunctions, ALibraryGivesScriptsWideNumbers) {
  static std::string said;
  said.clear();
  AddProgramFunction("_RESERVED_say", [](Layer& layer) { said += layer.GetStackVar(0).Text() + "\n"; });
  std::string source = R"(
dllimport("") reserved say(text as str);
)";
  for (const char* name : {"add", "sub", "mul", "div", "mod"})
    source += std::string("dllimport(\"LIBRARY\") stdcall _i64_") + name +
              "(la as int, ha as int, lb as int, hb as int, l as int&, h as int&);\n";
  source += R"(
dllimport("LIBRARY") stdcall _i64_shl(la as int, ha as int, count as int, l as int&, h as int&);
dllimport("LIBRARY") stdcall _i64_shr(la as int, ha as int, count as int, l as int&, h as int&);
dllimport("LIBRARY") stdcall _f64_from_flt(x as flt, l as int&, h as int&);
dllimport("LIBRARY") stdcall _f64_to_int(l as int, h as int) as int;
dllimport("LIBRARY") stdcall _f64_div(la as int, ha as int, lb as int, hb as int, l as int&, h as int&);
dllimport("LIBRARY") stdcall _f64_isnan(l as int, h as int) as int;
dllimport("LIBRARY") reserved _i64_itos(l as int, h as int, radix as int) as str;
dllimport("LIBRARY") reserved _i64_stoi(text as str, radix as int, l as int&, h as int&);
dllimport("LIBRARY") reserved _i64_op_str_mod(format as str, l as int, h as int) as str;
dllimport("LIBRARY") reserved _f64_op_str_mod(format as str, l as int, h as int) as str;
@global
ENTRY:
{
  dim l as int;
  dim h as int;
  _i64_add(-1, 2147483647, 1, 0, l, h);  say(_i64_itos(l, h, 10));
  _i64_mul(-1, -1, 1000000007, 5, l, h); say(_i64_itos(l, h, 16));
  _i64_div(-7, -1, 2, 0, l, h);          say(_i64_itos(l, h, 10));
  _i64_mod(-7, -1, 2, 0, l, h);          say(_i64_itos(l, h, 10));
  _i64_div(7, 0, 0, 0, l, h);            say(_i64_itos(l, h, 10));
  _i64_mod(7, 0, 0, 0, l, h);            say(_i64_itos(l, h, 10));
  _i64_div(0, -2147483648, -1, -1, l, h); say(_i64_itos(l, h, 10));
  _i64_shl(1, 0, 64, l, h);              say(_i64_itos(l, h, 10));
  _i64_shr(-8, -1, 256, l, h);           say(_i64_itos(l, h, 10));
  _i64_shr(-8, -1, 100, l, h);           say(_i64_itos(l, h, 10));
  _i64_stoi(" -0x10", 0, l, h);          say(_i64_itos(l, h, 10));
  say(_i64_itos(l, h, 99) + "!");
  say(_i64_op_str_mod("%I64d apples, 100%% %d", 5, 1));
  say(_i64_op_str_mod("%s %n %d", 5, 0));
  say(_i64_op_str_mod("%3c = %d", 65, 0));
  _f64_from_flt(0.5, l, h);
  say(_f64_op_str_mod("100%% of %.2f", l, h));
  _f64_from_flt(3000000000.0, l, h);     say(str(_f64_to_int(l, h)));
  _f64_div(0, 0, 0, 0, l, h);            say(str(_f64_isnan(l, h)));
  return;
}
)";
  for (size_t at; (at = source.find("LIBRARY")) != source.npos;)
    source.replace(at, 7, FromUtf8(TESTS_FOLDER "../_num64ops.dll"));
  TCompiler compiler(layer);
  if (!compiler.CompileStrings("macro", SourceLines(source))) compiler.Compile();
  compiler.Link();
  for (const std::string& message : compiler.messages) ADD_FAILURE() << ToUtf8(message);
  ASSERT_EQ(layer.Units().size(), 1u);
  layer.Units()[0]->ExecuteCodeAt("ENTRY");
  EXPECT_EQ(said,
            "-9223372036854775808\nfffffffac46535f9\n-3\n-1\n0\n7\n-9223372036854775808\n0\n-8\n-1\n-16\n!\n"
            "4294967301 apples, 100% %d\n%s %n %d\n  A = %d\n100% of 0.50\n-2147483648\n1\n");
}

}  // namespace vexlor
