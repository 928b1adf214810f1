// How a function of a library, called with a script's layer alone, reads its arguments and sets its result.

#include "host_functions/binding.h"
#include "host_functions/families.h"
#include "script/variable.h"

namespace vexlor {

namespace {

using namespace SessionInterpreter;
using Text = std::string_view;

// Those whose variables have been asked for.
std::vector<Layer*>& Callers() {
  // The latest caller stands last. Layers that are no longer lent may stay in the list for a
  // while, so whoever walks it must ask Handles().IsLent first.
  static std::vector<Layer*> callers;
  return callers;
}

// The variable for an argument by reference, else the value's own bits.
void* GetStackVar(Layer& layer, int32_t index) {
  std::vector<Layer*>& callers = Callers();
  // A function that reads several arguments in a row finds its layer at the end already and leaves
  // the list alone.
  if (callers.empty() || callers.back() != &layer) {
    // An earlier entry for this layer goes before the layer is put at the end, so it never stands
    // here twice. Entries that are no longer lent go at the same time, which keeps the list from
    // growing with every call.
    std::erase_if(callers, [&](const Layer* each) { return each == &layer || !Handles().IsLent(each); });
    callers.push_back(&layer);
  }
  return reinterpret_cast<void*>(binding::Cell(layer, index).Bits);
}

// The cell is converted first, so the member that is read is the one that the conversion has
// filled, whatever type the script passed.
int32_t GetStackAsInt(Layer& layer, int32_t index) {
  return binding::Cell(layer, index).ToInteger().Integer;
}

char GetStackAsChr(Layer& layer, int32_t index) {
  return binding::Cell(layer, index).ToChar().Char;
}

float GetStackAsFlt(Layer& layer, int32_t index) {
  return binding::Cell(layer, index).ToFloat().Float;
}

// The pointer leads into the string that TextIn finds. It must not be used after that string has
// changed or gone.
const char* GetStackAsStr(Layer& layer, int32_t index) {
  return binding::TextIn(binding::Cell(layer, index))->text.c_str();
}

void SetResultAsInt(Layer& layer, int32_t value) {
  binding::SetResult(layer, value);
}

void SetResultAsFlt(Layer& layer, float value) {
  binding::SetResult(layer, value);
}

void SetResultAsChr(Layer& layer, char value) {
  binding::SetResult(layer, value);
}

// A view need not end in a zero and may lie in the caller's own buffer, so the characters are
// copied into a string for the result.
void SetResultAsStr(Layer& layer, Text text) {
  binding::SetResult(layer, std::string(text));
}

int32_t GetAsIntVar(Variable& variable) {
  return variable.value.ToInteger().Integer;
}

// The result is the value as passed in. It isn't read back from the variable.
int32_t SetAsIntVar(Variable& variable, int32_t value) {
  variable.Assign(INTTYPEDATA::OfInteger(value));
  return value;
}

float GetAsFltVar(Variable& variable) {
  return variable.value.ToFloat().Float;
}

float SetAsFltVar(Variable& variable, float value) {
  variable.Assign(INTTYPEDATA::OfFloat(value));
  return value;
}

char GetAsChrVar(Variable& variable) {
  return variable.value.ToChar().Char;
}

char SetAsChrVar(Variable& variable, char value) {
  variable.Assign(INTTYPEDATA::OfChar(value));
  return value;
}

const char* GetAsStrVar(Variable& variable) {
  return binding::TextIn(variable.value)->text.c_str();
}

void SetAsStrVar(Variable& variable, Text text) {
  variable.SetAsStrVar(std::string(text));
}

char GetAsChrArray(Variable& variable, int32_t index) {
  return variable.GetAsChrArray(index);
}

void SetAsChrArray(Variable& variable, int32_t index, char value) {
  variable.SetAsChrArray(index, value);
}

int32_t GetAsIntArray(Variable& variable, int32_t index) {
  return variable.GetAsIntArray(index);
}

void SetAsIntArray(Variable& variable, int32_t index, int32_t value) {
  variable.SetAsIntArray(index, value);
}

float GetAsFltArray(Variable& variable, int32_t index) {
  return variable.GetAsFltArray(index);
}

void SetAsFltArray(Variable& variable, int32_t index, float value) {
  variable.SetAsFltArray(index, value);
}

// The element itself keeps the characters.
const char* GetAsStrArray(Variable& variable, int32_t index) {
  // This cell has a hold on the string of its own, which ReleaseCell gives back below.
  const INTTYPEDATA text = variable.GetArray(index);
  // More than one holder means that something besides this cell keeps the string, so its
  // characters outlive the release. With a single holder the release would end the string, and an
  // empty literal is returned instead of a dangling pointer.
  const bool kept = text.String->Holders() > 1;
  const char* const characters = kept ? text.String->text.c_str() : "";
  ReleaseCell(text);
  return characters;
}

void SetAsStrArray(Variable& variable, int32_t index, Text text) {
  variable.SetAsStrArray(index, std::string(text));
}

int32_t GetCountOf(Variable& variable) {
  return variable.GetCount();
}

void SetCountOf(Variable& variable, int32_t count) {
  variable.SetCount(count);
}

}  // namespace

// The pointer comes from a plug-in, so it is compared with the arguments of known callers before
// anything follows it. The addresses alone are compared.
Variable& binding::FromPlugin<Variable&>::Get(Type value) {
  constexpr int kMostArguments = 256;
  for (Layer* caller : Callers()) {
    // A layer that is no longer lent may be gone, and its stack must not be read.
    if (!Handles().IsLent(caller)) continue;
    // Arguments after the first 256 aren't searched. A variable among them goes on to CheckLent
    // like any other pointer.
    const int count = std::min(caller->StackCount(), kMostArguments);
    for (int i = 0; i < count; ++i)
      if (const INTTYPEDATA& cell = caller->GetStackVar(i); cell.Type == TYPE_VARIABLE && cell.Variable == value)
        return *value;
  }
  // The pointer isn't an argument of a known caller, so CheckLent has its say before it is
  // followed.
  CheckLent(false);
  return *value;
}

PLUGIN_FUNCTION(GetStackVar, GetStackVar)
PLUGIN_FUNCTION(GetStackAsInt, GetStackAsInt)
PLUGIN_FUNCTION(GetStackAsChr, GetStackAsChr)
PLUGIN_FUNCTION(GetStackAsFlt, GetStackAsFlt)
PLUGIN_FUNCTION(GetStackAsStr, GetStackAsStr)
PLUGIN_FUNCTION(SetResultAsInt, SetResultAsInt)
PLUGIN_FUNCTION(SetResultAsFlt, SetResultAsFlt)
PLUGIN_FUNCTION(SetResultAsChr, SetResultAsChr)
PLUGIN_FUNCTION(SetResultAsStr, SetResultAsStr)
PLUGIN_FUNCTION(GetAsIntVar, GetAsIntVar)
PLUGIN_FUNCTION(SetAsIntVar, SetAsIntVar)
PLUGIN_FUNCTION(GetAsFltVar, GetAsFltVar)
PLUGIN_FUNCTION(SetAsFltVar, SetAsFltVar)
PLUGIN_FUNCTION(GetAsChrVar, GetAsChrVar)
PLUGIN_FUNCTION(SetAsChrVar, SetAsChrVar)
PLUGIN_FUNCTION(GetAsStrVar, GetAsStrVar)
PLUGIN_FUNCTION(SetAsStrVar, SetAsStrVar)
PLUGIN_FUNCTION(GetAsChrArray, GetAsChrArray)
PLUGIN_FUNCTION(SetAsChrArray, SetAsChrArray)
PLUGIN_FUNCTION(GetAsIntArray, GetAsIntArray)
PLUGIN_FUNCTION(SetAsIntArray, SetAsIntArray)
PLUGIN_FUNCTION(GetAsFltArray, GetAsFltArray)
PLUGIN_FUNCTION(SetAsFltArray, SetAsFltArray)
PLUGIN_FUNCTION(GetAsStrArray, GetAsStrArray)
PLUGIN_FUNCTION(SetAsStrArray, SetAsStrArray)
PLUGIN_FUNCTION(GetCountOf, GetCountOf)
PLUGIN_FUNCTION(SetCountOf, SetCountOf)

// There is nothing here for scripts themselves; the call keeps this file in the program.
void AddCallValues() {}

}  // namespace vexlor
