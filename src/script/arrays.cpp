// Elements of variables, one by one and in slices. A string is an array of characters here.
//
// Letting go of an object may run a script, which may change the same array or end the variable: elements are taken out
// first and let go last.

#include "script/arrays.h"

#include "platform/text.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/unit.h"
#include "script/variable.h"

namespace vexlor::SessionInterpreter {

namespace {

// The string for writing: a copy of its own when others hold it too.
std::string& Own(INTTYPEDATA& string) {
  // The count of holders is kept by hand here. The text is copied before the old string is
  // dropped, and the other holders keep the old text unchanged.
  if (string.String->Holders() > 1) {
    ScriptString* own = new ScriptString(string.String->text);
    own->Hold();
    string.String->Drop();
    string.String = own;
  }
  return string.String->text;
}

std::string& Own(Ref<ScriptString>& string) {
  // A null element becomes an empty string first, so the result can always be written to. The
  // reference does the counting itself.
  if (!string || string->Holders() > 1) string = new ScriptString(string ? string->text : "");
  return string->text;
}

[[noreturn]] void RefuseNegative() {
  throw Exception(FromUnicode(u"負の配列要素は、利用できない。"));
}

// Appends copies of the fill element up to `count`.
template <class Array>
void Grow(Array& array, uint64_t count) {
  using Element = std::decay_t<decltype(array.items[0])>;
  // Only ever makes the array longer; shrinking goes through Remove.
  if (count <= array.items.size()) return;
  // Asked in bytes before anything is allocated: 1000 integers of four bytes ask for 4000.
  CheckGrowth(count * sizeof(Element));
  if constexpr (std::is_same_v<Array, InterpreterArray>) {
    // Arrays of objects have no fill element, so new places are empty references. GetArray may
    // create the object when such a place is read.
    array.items.resize(count, InterpreterRef());
  } else {
    array.items.resize(count, array.fill);
  }
}

void GrowText(TPoolVariable& variable, uint64_t count) {
  if (count <= variable.value.Text().size()) return;
  CheckGrowth(count);
  Own(variable.value).resize(count, variable.fill);
}

// Where an element lies. Every access at or past the end makes the array longer.
template <class Array>
auto& Place(Array& array, int index) {
  // A negative index means the fill element. With three elements, writing 7 to index -1 and then
  // reading index 5 makes the array six long, and elements 3 to 5 are 7. Arrays of objects have no
  // fill and refuse it.
  if constexpr (std::is_same_v<Array, InterpreterArray>) {
    if (index < 0) throw Exception(FromUnicode(u"負の配列要素は、抽象化オブジェクトには利用できない。"));
  } else {
    if (index < 0) return array.fill;
  }
  // Widened before the 1 is added, so the largest int does not overflow. The returned reference
  // holds only until the array grows again or loses elements.
  Grow(array, static_cast<uint64_t>(index) + 1);
  return array.items[index];
}

// Gives a place for writing, so the string is made the variable's own first. Reading goes through
// GetArray, which does not copy a shared string unless it has to grow.
char& CharPlace(TPoolVariable& variable, int index) {
  if (index < 0) return variable.fill;
  GrowText(variable, static_cast<uint64_t>(index) + 1);
  return Own(variable.value)[index];
}

// What a cell holds as an element of the array.
int32_t ElementOf(IntegerArray&, INTTYPEDATA cell) {
  // The array argument only picks the overload. For strings and objects the result is a counted
  // reference, so the value stays alive while it is being put in.
  return cell.Integer;
}
float ElementOf(FloatArray&, INTTYPEDATA cell) {
  return cell.Float;
}
Ref<ScriptString> ElementOf(StringArray&, INTTYPEDATA cell) {
  return cell.String;
}
int32_t ElementOf(FuncArray&, INTTYPEDATA cell) {
  return cell.Func;
}
InterpreterRef ElementOf(InterpreterArray&, INTTYPEDATA cell) {
  return InterpreterRef(cell.Interpreter);
}

// Calls `work` with the array itself. False when the variable holds none, or a string.
template <class Work>
bool WithArray(const TPoolVariable& variable, Work work) {
  switch (variable.value.Type) {
    case TYPE_INTEGERARRAY:
      work(*variable.value.Integers);
      return true;
    case TYPE_FLOATARRAY:
      work(*variable.value.Floats);
      return true;
    case TYPE_STRINGARRAY:
      work(*variable.value.Strings);
      return true;
    case TYPE_FUNCARRAY:
      work(*variable.value.Funcs);
      return true;
    case TYPE_INTERPRETERARRAY:
      work(*variable.value.Interpreters);
      return true;
  }
  return false;
}

template <class Array>
Array& ArrayOf(const TPoolVariable& variable, const char* function) {
  // The callback is compiled for every kind of array, but only the one of the wanted type sets the
  // pointer. It stays null for any other kind and for a string.
  Array* found = nullptr;
  WithArray(variable, [&](auto& array) {
    if constexpr (std::is_same_v<std::decay_t<decltype(array)>, Array>) found = &array;
  });
  if (!found) SCRIPT_FAIL(function, u"このタイプはサポートされていない。");
  return *found;
}

void NeedString(const TPoolVariable& variable, const char* function) {
  if (variable.value.Type != TYPE_AUTOSTRING) SCRIPT_FAIL(function, u"このタイプはサポートされていない。");
}

// Elements take values of exactly their own type; whoever calls has converted them.
void CheckElement(const TPoolVariable& variable, INTTYPEDATA value, const char* function, const char16_t* name) {
  const uint8_t wanted = variable.GetElementType();
  // No element type means that the variable is not an array at all.
  if (wanted == TYPE_NONE) SCRIPT_FAIL(function, u"このタイプはサポートされていない。");
  if (value.Type == wanted) return;
  if (wanted == TYPE_STRING && value.IsString()) return;
  if (wanted == TYPE_INTERPRETER && value.IsInterpreter()) return;
  // Builds the text of the failed condition with the caller's name for the argument, such as
  // "val.Type==TYPE_FLOAT".
  const auto condition = [&](const char16_t* type) { return name + std::u16string(u".Type==") + type; };
  std::u16string text;
  switch (wanted) {
    case TYPE_CHAR:
      text = condition(u"TYPE_CHAR");
      break;
    case TYPE_INTEGER:
      text = condition(u"TYPE_INTEGER");
      break;
    case TYPE_FLOAT:
      text = condition(u"TYPE_FLOAT");
      break;
    case TYPE_FUNC:
      text = condition(u"TYPE_FUNC");
      break;
    case TYPE_STRING:
      text = condition(u"TYPE_STRING") + u"||" + condition(u"TYPE_AUTOSTRING");
      break;
    default:
      text = condition(u"TYPE_INTERPRETER") + u"||" + condition(u"TYPE_AUTOINTERPRETER");
      break;
  }
  SCRIPT_FAIL(function, u"Assertion: " + text);
}

// Removes elements that are there, and lets them go when the array is whole again.
template <class Array>
void Remove(Array& array, size_t start, size_t count) {
  using Element = std::decay_t<decltype(array.items[0])>;
  // Object references are moved out before the gap is closed. This vector is destroyed at the end
  // of the function, after erase, so a script started by a dying object finds the array complete.
  std::vector<Element> removed;
  if constexpr (std::is_same_v<Element, InterpreterRef>) {
    removed.reserve(count);
    for (size_t i = 0; i < count; ++i) removed.push_back(std::move(array.items[start + i]));
  }
  array.items.erase(start, count);
}

// How much of a slice lies inside.
int CutCount(int64_t size, int64_t start, int64_t count) {
  // Counted in 64 bits so the subtraction can't overflow. Size 10, start 8 and count 5 give 2; a
  // start of 12 gives -2 and so 0, and a negative count gives 0 as well.
  return static_cast<int>(std::max<int64_t>(0, std::min(count, size - start)));
}

}  // namespace

INTTYPEDATA TPoolVariable::GetArray(int index) {
  switch (value.Type) {
    case TYPE_AUTOSTRING:
      // Reading past the end makes the string longer, just as for the other arrays; a negative
      // index reads the fill character.
      if (index >= 0) GrowText(*this, static_cast<uint64_t>(index) + 1);
      return INTTYPEDATA::OfChar(index < 0 ? fill : value.Text()[index]);
    case TYPE_INTEGERARRAY:
      return INTTYPEDATA::OfInteger(Place(*value.Integers, index));
    case TYPE_FLOATARRAY:
      return INTTYPEDATA::OfFloat(Place(*value.Floats, index));
    case TYPE_FUNCARRAY:
      return INTTYPEDATA::OfFunc(Place(*value.Funcs, index));
    case TYPE_STRINGARRAY: {
      Ref<ScriptString>& element = Place(*value.Strings, index);
      if (!element) return INTTYPEDATA("");
      INTTYPEDATA text;
      text.Type = TYPE_AUTOSTRING;
      text.String = element.get();
      // The cell gets a hold of its own, so the text outlives a later change of the element.
      text.String->Hold();
      return text;
    }
    case TYPE_INTERPRETERARRAY: {
      INTTYPEDATA object = INTTYPEDATA::OfInterpreter(Place(*value.Interpreters, index).get());
      object.Type = TYPE_AUTOINTERPRETER;
      // A unit is looked up only when the place is empty and the array knows a layer. In the other
      // cases the cell, with or without an object, is returned as it is.
      TInterpreter* const unit = object.Interpreter || !value.Interpreters->layer
                                     ? nullptr
                                     : value.Interpreters->layer->GetInterpreterById(value.Interpreters->unitId);
      if (!unit) {
        RetainCell(object);
        return object;
      }
      // The new object's constructor may change the array, or end the variable.
      const Ref<TPoolVariable> kept = Holders() > 0 ? this : nullptr;
      object.Interpreter = TInterpreter::Duplicate(unit);
      // The type is tested again, since the constructor may have made something else of the
      // variable. The place is searched anew by index for the same reason.
      if (value.Type == TYPE_INTERPRETERARRAY) SetAsInterpreterArray(index, object.Interpreter);
      return object;
    }
  }
  SCRIPT_FAIL("TPoolVariable::GetArray", u"このタイプはサポートされていない。");
}

void TPoolVariable::SetArray(int index, INTTYPEDATA element) {
  CheckElement(*this, element, "TPoolVariable::SetArray", u"ATypeData");
  if (value.Type == TYPE_AUTOSTRING) {
    CharPlace(*this, index) = element.Char;
    return;
  }
  WithArray(*this, [&](auto& array) {
    // The new value is held before the array is touched. After the swap the old element is in
    // taken and is let go when the new one is already in place.
    auto taken = ElementOf(array, element);
    std::swap(Place(array, index), taken);
  });
}

int TPoolVariable::GetCount() const {
  if (value.Type == TYPE_AUTOSTRING) return static_cast<int>(value.Text().size());
  int count = 0;
  if (!WithArray(*this, [&](auto& array) { count = static_cast<int>(array.items.size()); }))
    SCRIPT_FAIL("TPoolVariable::GetCount", u"このタイプの配列要素数は取得できない。");
  return count;
}

void TPoolVariable::SetCount(int count) {
  if (!IsArray()) SCRIPT_FAIL("TPoolVariable::SetCount", u"このタイプの配列要素数は設定できない。");
  if (count < 0) RefuseNegative();
  if (value.Type == TYPE_AUTOSTRING) {
    // Only one of these two lines has an effect: the first when the string is too short, the
    // second when it is too long. At the same length a shared string is not copied.
    GrowText(*this, count);
    if (value.Text().size() > static_cast<size_t>(count)) Own(value).resize(count);
    return;
  }
  WithArray(*this, [&](auto& array) {
    const size_t size = array.items.size();
    if (static_cast<size_t>(count) < size) {
      Remove(array, count, size - count);
    } else {
      Grow(array, count);
    }
  });
}

std::string TPoolVariable::GetAsStrVar() const {
  NeedString(*this, "TPoolVariable::GetAsStrVar");
  return value.Text();
}

void TPoolVariable::SetAsStrVar(std::string text) {
  NeedString(*this, "TPoolVariable::SetAsStrVar");
  // A shared string is left to its other holders and a new one takes its place. Own would do too,
  // but would copy a text that is thrown away at once.
  if (value.String->Holders() > 1) {
    value.String->Drop();
    value.String = new ScriptString(std::move(text));
    value.String->Hold();
  } else {
    value.String->text = std::move(text);
  }
}

char TPoolVariable::GetAsChrArray(int index) {
  NeedString(*this, "TPoolVariable::GetAsChrArray");
  return GetArray(index).Char;
}

void TPoolVariable::SetAsChrArray(int index, char element) {
  NeedString(*this, "TPoolVariable::SetAsChrArray");
  CharPlace(*this, index) = element;
}

int TPoolVariable::GetAsIntArray(int index) {
  return Place(ArrayOf<IntegerArray>(*this, "TPoolVariable::GetAsIntArray"), index);
}

void TPoolVariable::SetAsIntArray(int index, int element) {
  Place(ArrayOf<IntegerArray>(*this, "TPoolVariable::SetAsIntArray"), index) = element;
}

float TPoolVariable::GetAsFltArray(int index) {
  return Place(ArrayOf<FloatArray>(*this, "TPoolVariable::GetAsFltArray"), index);
}

void TPoolVariable::SetAsFltArray(int index, float element) {
  Place(ArrayOf<FloatArray>(*this, "TPoolVariable::SetAsFltArray"), index) = element;
}

std::string TPoolVariable::GetAsStrArray(int index) {
  const Ref<ScriptString>& text = Place(ArrayOf<StringArray>(*this, "TPoolVariable::GetAsStrArray"), index);
  // A place never written may be null, which reads as an empty text.
  return text ? text->text : "";
}

void TPoolVariable::SetAsStrArray(int index, std::string text) {
  // Puts in a new string instead of changing the old one, which others may hold.
  Place(ArrayOf<StringArray>(*this, "TPoolVariable::SetAsStrArray"), index) = new ScriptString(std::move(text));
}

TInterpreter* TPoolVariable::GetAsInterpreterArray(int index) {
  // The pointer is borrowed from the array. Unlike GetArray this makes no object for an empty
  // place and returns null for it.
  return Place(ArrayOf<InterpreterArray>(*this, "TPoolVariable::GetAsInterpreterArray"), index).get();
}

void TPoolVariable::SetAsInterpreterArray(int index, TInterpreter* object) {
  // Swapped as in SetArray, so the old object is let go when the array already holds the new one.
  InterpreterRef taken(object);
  std::swap(Place(ArrayOf<InterpreterArray>(*this, "TPoolVariable::SetAsInterpreterArray"), index), taken);
}

void TPoolVariable::AppendStrVar(std::string_view text) {
  NeedString(*this, "TPoolVariable::AppendStrVar");
  CheckGrowth(value.Text().size() + text.size());
  // The text may be this very string.
  const Ref<ScriptString> kept = text.data() == value.Text().data() ? value.String : nullptr;
  Own(value).append(text);
}

void TPoolVariable::AppendStrArray(int index, std::string_view text) {
  Ref<ScriptString>& element = Place(ArrayOf<StringArray>(*this, "TPoolVariable::AppendStrArray"), index);
  CheckGrowth((element ? element->text.size() : 0) + text.size());
  // The same care as in AppendStrVar, for an element appended to itself.
  const Ref<ScriptString> kept = element && text.data() == element->text.data() ? element : nullptr;
  Own(element).append(text);
}

void TPoolVariable::ArrayPush(INTTYPEDATA element) {
  CheckElement(*this, element, "TPoolVariable::ArrayPush", u"ATypeData");
  if (value.Type == TYPE_AUTOSTRING) return AppendStrVar({&element.Char, 1});
  WithArray(*this, [&](auto& array) {
    // The 1ull makes the whole product 64 bits wide before it is checked.
    CheckGrowth((array.items.size() + 1ull) * sizeof(array.items[0]));
    array.items.push_back(ElementOf(array, element));
  });
}

void TPoolVariable::ArrayInsert(int index, INTTYPEDATA element) {
  CheckElement(*this, element, "TPoolVariable::ArrayInsert", u"val");
  if (value.Type == TYPE_AUTOSTRING) {
    // For strings a negative index means the front; the other arrays refuse it.
    index = std::max(index, 0);
    // A gap is filled up first: with fill '.', inserting 'x' at 4 into "ab" gives "ab..", then
    // "ab..x".
    GrowText(*this, index);
    CheckGrowth(value.Text().size() + 1);
    Own(value).insert(index, 1, element.Char);
    return;
  }
  if (index < 0) RefuseNegative();
  WithArray(*this, [&](auto& array) {
    Grow(array, index);
    CheckGrowth((array.items.size() + 1ull) * sizeof(array.items[0]));
    array.items.insert(index, ElementOf(array, element));
  });
}

void TPoolVariable::ArrayDelete(int index) {
  if (!IsArray()) SCRIPT_FAIL("TPoolVariable::ArrayDelete", u"この配列のタイプが認識できない。");
  // A negative index stands for the fill element, which can't be removed, so nothing happens.
  // Arrays of objects have none and refuse it.
  if (index < 0 && value.Type == TYPE_INTERPRETERARRAY) RefuseNegative();
  if (index >= 0) ArrayErase(index, 1);
}

void TPoolVariable::ArrayErase(int start, int count) {
  if (start < 0)
    SCRIPT_FAIL("TPoolVariable::ArrayErase",
                u"TPoolVariable::ArrayErase() ArrayErase に負のインデックス要素は指定できない。");
  // Cuts the range to what is there, so unlike reading or writing this does not make the array
  // longer. A start past the end removes nothing.
  count = CutCount(GetCount(), start, count);
  if (count == 0) return;
  if (value.Type == TYPE_AUTOSTRING) {
    Own(value).erase(start, count);
    return;
  }
  WithArray(*this, [&](auto& array) { Remove(array, start, count); });
}

void TPoolVariable::Cat(TPoolVariable& source) {
  if (GetKind() != source.GetKind())
    SCRIPT_FAIL("TPoolVariable::Cat", u"TPoolVariable::Cat() Cat に利用する双方のタイプが違う。");
  if (!IsArray()) SCRIPT_FAIL("TPoolVariable::Cat", u"このタイプの配列要素数は設定できない。");
  // The count is taken before anything is appended, so a variable can be joined to itself and
  // doubles once.
  SliceCat(source, 0, source.GetCount(), false);
}

void TPoolVariable::SliceCat(TPoolVariable& source, int start, int count, bool move) {
  if (GetKind() != source.GetKind())
    SCRIPT_FAIL("TPoolVariable::SliceCat", u"TPoolVariable::SliceCat() SliceCat に利用する双方のタイプが違う。");
  if (start < 0)
    SCRIPT_FAIL("TPoolVariable::SliceCat",
                u"TPoolVariable::SliceCat() SliceCat に負のインデックス要素は指定できない。");
  if (!IsArray()) SCRIPT_FAIL("TPoolVariable::SliceCat", u"このタイプの配列要素数は設定できない。");
  count = CutCount(source.GetCount(), start, count);
  if (count == 0) return;
  if (value.Type == TYPE_AUTOSTRING) {
    // Holding the source keeps the characters in place while this string grows. When both are the
    // same string, the hold also makes Own copy it first.
    const Ref<ScriptString> text = source.value.String;
    AppendStrVar(std::string_view(text->text).substr(start, count));
  } else {
    WithArray(*this, [&](auto& array) {
      // Elements are reached by index each time, as push_back may move them. The count was fixed
      // before, so appending an array to itself ends: 1, 2 becomes 1, 2, 1, 2.
      auto& from = ArrayOf<std::decay_t<decltype(array)>>(source, "TPoolVariable::SliceCat").items;
      CheckGrowth((array.items.size() + static_cast<uint64_t>(count)) * sizeof(array.items[0]));
      // Both may be the same array.
      for (int i = 0; i < count; ++i) array.items.push_back(from[start + i]);
    });
  }
  // Done last, when the copies are in place. Within one array this moves the slice to the end:
  // taking one element from 0 of 1, 2, 3 gives 1, 2, 3, 1 and then 2, 3, 1.
  if (move) source.ArrayErase(start, count);
}

void TPoolVariable::IncIndexed(int index) {
  switch (value.Type) {
    case TYPE_AUTOSTRING:
      // As with other writes, index -1 changes the fill character and an index past the end makes
      // the string longer first.
      ++CharPlace(*this, index);
      return;
    case TYPE_FLOATARRAY:
      Place(*value.Floats, index) += 1;
      return;
    case TYPE_INTEGERARRAY: {
      int32_t& place = Place(*value.Integers, index);
      // Added as unsigned, because signed overflow is undefined in C++. So 2147483647 goes on to
      // -2147483648.
      place = static_cast<uint32_t>(place) + 1;
      return;
    }
  }
  SCRIPT_FAIL("TPoolVariable::IncIndexed", u"この配列はインクリメントできない。");
}

void TPoolVariable::DecIndexed(int index) {
  switch (value.Type) {
    case TYPE_AUTOSTRING:
      --CharPlace(*this, index);
      return;
    case TYPE_FLOATARRAY:
      Place(*value.Floats, index) -= 1;
      return;
    case TYPE_INTEGERARRAY: {
      int32_t& place = Place(*value.Integers, index);
      // Wraps the other way for the same reason: -2147483648 goes to 2147483647.
      place = static_cast<uint32_t>(place) - 1;
      return;
    }
  }
  SCRIPT_FAIL("TPoolVariable::DecIndexed", u"この配列はデクリメントできない。");
}

}  // namespace vexlor::SessionInterpreter
