/*
 * Calls native functions the way a script does and checks what crosses the border: numbers, texts,
 * arrays and references. An import is declared with its library, convention and types, its
 * arguments go onto the layer's stack, and its result is read from the layer's register. Most
 * functions come from a small test library, while the last test registers one in the program
 * itself.
 */
#include "script/native.h"

#include <gtest/gtest.h>

#include "places.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "script/host.h"
#include "script/layer.h"

namespace vexlor::SessionInterpreter {

class Native : public testing::Test {
 protected:
  Ref<TEntriedDllFunc> Import(const char* name, TCallingConvention convention, FUNCPARAMTYPE result,
                              std::initializer_list<FUNCPARAMTYPE> types,
                              std::string library = FromUtf8(TESTS_FOLDER "libcalc.so")) {
    Ref<TEntriedDllFunc> function = new TEntriedDllFunc(layer.DllEntries(), library, convention, name);
    for (FUNCPARAMTYPE type : types) function->AddParam("", type);
    function->returnType = result;
    return function;
  }
  // The first argument lies on top.
  std::string Call(const Ref<TEntriedDllFunc>& function, std::vector<INTTYPEDATA> arguments = {}) {
    // Pushes from the last to the first. The index is tested before it is lowered, so two
    // arguments go in as 1, then 0, and an empty list pushes nothing.
    for (size_t i = arguments.size(); i-- > 0;) layer.Push(arguments[i]);
    function->Execute(layer);
    layer.Pop(static_cast<int>(arguments.size()));
    // Whatever its type, the result is compared as text, so one helper serves numbers, characters
    // and strings.
    return layer.RegAx().value.ToString().Text();
  }

  TCentralInterpretativeLayer layer;
};

TEST_F(Native, FunctionsAreFoundByTheirConventionAndCalledByTheirTypes) {
  const auto I = INTTYPEDATA::OfInteger;
  const std::vector<INTTYPEDATA> both = {I(40), I(-2)};
  EXPECT_EQ(Call(Import("Add", CALL_STDCALL, PARAM_INT, {PARAM_INT, PARAM_INT}), both), "38");
  // The same name and arguments as above give 1038 instead of 38, which shows that the convention
  // takes part in choosing the function.
  EXPECT_EQ(Call(Import("Add", CALL_CDECL, PARAM_INT, {PARAM_INT, PARAM_INT}), both), "1038");
  EXPECT_EQ(Call(Import("Half", CALL_CDECL, PARAM_FLT, {PARAM_FLT}), {INTTYPEDATA::OfFloat(5)}), "2.5");
  EXPECT_EQ(Call(Import("Negate", CALL_PASCAL, PARAM_INT, {PARAM_INT}), {I(7)}), "-7");
  EXPECT_EQ(Call(Import("Next", CALL_CDECL, PARAM_CHR, {PARAM_CHR}), {INTTYPEDATA::OfChar('a')}), "b");
  // The C library has a function of this name, and a plain dlsym also searches what a library
  // depends on. The import must stay unresolved all the same.
  EXPECT_FALSE(Import("system", CALL_STDCALL, PARAM_INT, {PARAM_STR})->Resolved());
  EXPECT_FALSE(Import("system", CALL_STDCALL, PARAM_INT, {PARAM_STR}, "")->Resolved());
  // A library that can't be loaded does no harm while the import is declared; only the call
  // throws.
  const auto missing = Import("Add", CALL_CDECL, PARAM_INT, {}, "nowhere.so");
  EXPECT_FALSE(missing->Loaded());
  EXPECT_THROW(Call(missing), Exception);
}

TEST_F(Native, TextsAreCopiedBothWaysAndGivenBack) {
  const INTTYPEDATA text("hello");
  // The pop in Call gives up the stack's holder. This extra one keeps the text alive for the
  // comparison after the call, and ReleaseCell ends it.
  RetainCell(text);  // the stack takes one holder
  EXPECT_EQ(Call(Import("Shout", CALL_CDECL, PARAM_STR, {PARAM_STR}), {text}), "HELLO");
  EXPECT_EQ(text.Text(), "hello");
  ReleaseCell(text);
  EXPECT_EQ(Call(Import("Freed", CALL_CDECL, PARAM_INT, {})), "1");
  EXPECT_EQ(Call(Import("Nothing", CALL_CDECL, PARAM_STR, {})), "");
  // The count is the same as before the call that gave an empty text, so that call had nothing to
  // give back.
  EXPECT_EQ(Call(Import("Freed", CALL_CDECL, PARAM_INT, {})), "1");
  EXPECT_EQ(Call(Import("Entered", CALL_CDECL, PARAM_INT, {})), "1");
}

TEST_F(Native, WhatIsPassedByReferenceComesBackWithinItsLength) {
  // The references are made from bare pointers, so this list has to keep the variables alive until
  // the last check.
  std::vector<Ref<TPoolVariable>> variables;
  std::vector<INTTYPEDATA> references;
  for (uint8_t kind :
       {KIND_CHAR, KIND_INTEGER, KIND_FLOAT, KIND_STRING, KIND_INTEGERARRAY, KIND_FLOATARRAY, KIND_STRINGARRAY}) {
    variables.push_back(new TPoolVariable("", kind));
    references.push_back(INTTYPEDATA::OfVariable(variables.back().get()));
  }
  variables[1]->value.Integer = 21;
  variables[2]->value.Float = 3;
  variables[3]->SetAsStrVar("abc");
  variables[4]->SetAsIntArray(0, 5);
  variables[4]->SetAsIntArray(1, 6);
  variables[5]->SetAsFltArray(0, 0.5f);
  variables[6]->SetAsStrArray(0, "xyz");
  const auto sum = Import("Sum", CALL_CDECL, PARAM_INT, {PARAM_INTARRAY, PARAM_FLTARRAY, PARAM_STRARRAY});
  EXPECT_EQ(Call(sum, {references[4], references[5], references[6]}), "14");
  const auto fill = Import("Fill", CALL_CDECL, PARAM_INT,
                           {PARAM_CHRREF, PARAM_INTREF, PARAM_FLTREF, PARAM_STRREF, PARAM_INTARRAYREF,
                            PARAM_FLTARRAYREF, PARAM_STRARRAYREF});
  // The references go in the order of the kinds above, which has to match the parameter types of
  // Fill one by one.
  EXPECT_EQ(Call(fill, references), "2");
  EXPECT_EQ(variables[0]->value.Char, 'z');
  EXPECT_EQ(variables[1]->value.Integer, 42);
  EXPECT_EQ(variables[2]->value.Float, 1.5f);
  EXPECT_EQ(variables[3]->GetAsStrVar(), "###");
  EXPECT_EQ(variables[4]->GetAsIntArray(1), -6);
  EXPECT_EQ(variables[5]->GetAsFltArray(0), 1.5f);
  // Only the first character changes; the rest of the element comes back as it was.
  EXPECT_EQ(variables[6]->GetAsStrArray(0), "!yz");
}

TEST_F(Native, OnlyNamedFunctionsOfTheProgramAreReached) {
  AddProgramFunction("_RESERVED_Answer", [](TCentralInterpretativeLayer& caller) {
    // Call leaves the first argument on top, where index 0 finds it, and reads the result from
    // this register: 41 becomes 42.
    caller.SetRegAx(INTTYPEDATA::OfInteger(caller.GetStackVar(0).Integer + 1));
  });
  EXPECT_EQ(Call(Import("Answer", CALL_RESERVED, PARAM_INT, {PARAM_INT}, ""), {INTTYPEDATA::OfInteger(41)}), "42");
  // The reserved convention finds the function without its prefix; with another convention the
  // same name stays unresolved.
  EXPECT_FALSE(Import("Answer", CALL_STDCALL, PARAM_INT, {}, "")->Resolved());
}

}  // namespace vexlor::SessionInterpreter
