/*
 * Lets a test call a host function by its script name, with plain C++ values as arguments. Value
 * turns each argument into a cell, Call puts the cells on the stack of the fixture's own layer and
 * runs the function, and Text and Number read the result. Arguments that a function changes are
 * passed as pool variables, made by New, NewText or List and inspected after the call.
 */
#pragma once

#include <gtest/gtest.h>

#include "host_functions/binding.h"
#include "host_functions/host_functions.h"
#include "platform/text.h"
#include "script/native.h"

namespace vexlor {

using namespace SessionInterpreter;

// Calls functions as the machine does for a script.
class HostFunctions : public testing::Test {
 protected:
  HostFunctions() {
    // A static is initialised once, so the functions are added once per process, although each
    // test makes a new fixture.
    static const bool added = (AddHostFunctions(), true);
    (void)added;
  }

  static INTTYPEDATA Value(int value) { return INTTYPEDATA::OfInteger(value); }
  static INTTYPEDATA Value(double value) { return INTTYPEDATA::OfFloat(static_cast<float>(value)); }
  static INTTYPEDATA Value(char value) { return INTTYPEDATA::OfChar(value); }
  static INTTYPEDATA Value(const char* value) { return INTTYPEDATA(std::string(value)); }
  static INTTYPEDATA Value(const std::string& value) { return INTTYPEDATA(value); }
  // The cell holds the address, not a copy. This is how results get back to the test, and the
  // variable must outlive the call.
  static INTTYPEDATA Value(TPoolVariable& variable) { return INTTYPEDATA::OfVariable(&variable); }

  // The first argument lies on top.
  template <class... Arguments>
  INTTYPEDATA Call(const char* name, Arguments&&... arguments) {
    const Ref<TEntriedDllFunc> function = new TEntriedDllFunc(layer.DllEntries(), "", CALL_RESERVED, name);
    if (!function->Resolved()) {
      ADD_FAILURE() << name;
      return INTTYPEDATA();
    }
    const std::vector<INTTYPEDATA> cells{Value(arguments)...};
    for (size_t i = cells.size(); i-- > 0;) layer.Push(cells[i]);
    try {
      function->Execute(layer);
    } catch (...) {
      // The arguments are taken off even when the function throws, so a test can expect an
      // exception and go on with the same stack.
      layer.Pop(static_cast<int>(cells.size()));
      throw;
    }
    layer.Pop(static_cast<int>(cells.size()));
    return layer.RegAx().value;
  }
  template <class... Arguments>
  std::string Text(const char* name, Arguments&&... arguments) {
    // ToString converts results of other kinds, so numbers can be compared as text as well.
    return Call(name, arguments...).ToString().Text();
  }
  template <class... Arguments>
  int Number(const char* name, Arguments&&... arguments) {
    // Nothing is converted here: the result must be an integer already.
    return Call(name, arguments...).Integer;
  }

  static Ref<TPoolVariable> List(std::initializer_list<const char*> items) {
    const Ref<TPoolVariable> list = new TPoolVariable("", KIND_STRINGARRAY);
    // Writing at the index GetCount appends one item.
    for (const char* item : items) list->SetAsStrArray(list->GetCount(), item);
    return list;
  }
  static Ref<TPoolVariable> List(std::initializer_list<double> items) {
    const Ref<TPoolVariable> list = new TPoolVariable("", KIND_FLOATARRAY);
    for (double item : items) list->SetAsFltArray(list->GetCount(), static_cast<float>(item));
    return list;
  }
  static Strings Items(TPoolVariable& list) {
    Strings items;
    for (int i = 0; i < list.GetCount(); ++i) items.push_back(list.GetAsStrArray(i));
    return items;
  }
  static Ref<TPoolVariable> New(uint8_t kind) { return new TPoolVariable("", kind); }
  static Ref<TPoolVariable> NewText(std::string text) {
    const Ref<TPoolVariable> variable = New(KIND_STRING);
    variable->SetAsStrVar(std::move(text));
    return variable;
  }

  TCentralInterpretativeLayer layer;
};

}  // namespace vexlor
