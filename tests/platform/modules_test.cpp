/*
 * Finds and loads a small test library and calls its functions by types that are stated only at
 * run time, with arguments and results passed as NativeValue.
 */
#include "platform/modules.h"

#include <gtest/gtest.h>

#include "places.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

TEST(Modules, AreFoundUnderTheNamesOfOtherSystemsButNotInTheCurrentFolder) {
  const std::string folder = FromUtf8(TESTS_FOLDER), calc = folder + "libcalc.so";
  for (const char* name : {"calc.dll", "CALC.DLL", "Calc", "libcalc.so", ".\\calc.dll"})
    EXPECT_EQ(ExpandFileName(FindModuleFile(name, {"", "/nowhere", folder})), calc) << name;
  EXPECT_EQ(FindModuleFile(folder + "calc.dll", {}), calc);
  EXPECT_EQ(FindModuleFile("calc.dll", {"/nowhere"}), "");
  EXPECT_EQ(FindModuleFile("", {folder}), "");

  const QString before = QDir::currentPath();
  // The library now lies in the current folder, so both loads below would succeed if that folder
  // were searched.
  QDir::setCurrent(TESTS_FOLDER u""_s);
  std::string error;
  EXPECT_EQ(Module::Load("./libcalc.so", &error), nullptr);
  EXPECT_EQ(Module::Load("libcalc.so", &error), nullptr);
  EXPECT_NE(error, "");
  QDir::setCurrent(before);
}

TEST(Modules, CallFunctionsByTheirTypes) {
  auto module = Module::Load(FromUtf8(TESTS_FOLDER "libcalc.so"));
  ASSERT_NE(module, nullptr);
  EXPECT_EQ(module->Find("system"), nullptr);  // the C library's, not the module's own
  EXPECT_EQ(Module::Find(ProgramModule(), "system"), nullptr);

  std::vector<NativeValue> arguments(2);
  arguments[0].integer = -5;
  arguments[1].integer = 3;
  NativeCall add(module->Find("Add"), NativeType::Int, {NativeType::Int, NativeType::Int});
  EXPECT_EQ(add(arguments.data()).integer, -2);
  // The array is used again: each call reads the member that fits its parameter type, and with one
  // parameter the second value is ignored.
  arguments[0].number = 3;
  EXPECT_EQ(NativeCall(module->Find("Half"), NativeType::Float, {NativeType::Float})(arguments.data()).number, 1.5f);
  // Negative going in and coming out, so a char that lost its sign on the way would show.
  arguments[0].character = -2;
  EXPECT_EQ(NativeCall(module->Find("Next"), NativeType::Char, {NativeType::Char})(arguments.data()).character, -1);
}

}  // namespace vexlor
