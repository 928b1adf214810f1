/*
 * Fills script variables through their own calls, changes them and reads them back as plain C++
 * values to compare. An array type that fills itself from a list and two small readers serve as
 * shorthand. Within a test the steps build on what earlier ones left, so they cannot be reordered
 * freely.
 */
#include "script/variable.h"

#include <gtest/gtest.h>

#include "platform/text.h"
#include "script/check.h"

namespace vexlor::SessionInterpreter {

namespace {

struct Integers : TPoolVariable {
  Integers(std::initializer_list<int> values) : TPoolVariable("", KIND_INTEGERARRAY) {
    for (int item : values) ArrayPush(INTTYPEDATA::OfInteger(item));
  }
};

std::vector<int> List(TPoolVariable& variable) {
  std::vector<int> values;
  // Reading past the end makes an array grow, so the loop has to stay below the count, or looking
  // would change the variable.
  for (int i = 0; i < variable.GetCount(); ++i) values.push_back(variable.GetAsIntArray(i));
  return values;
}

std::string TextOf(TPoolVariable& variable) {
  return variable.GetAsStrVar();
}

using Values = std::vector<int>;

}  // namespace

TEST(Variables, GrowByTheirFillElementWhenTheyAreReadOrWrittenPastTheEnd) {
  Integers array({});
  EXPECT_EQ(array.GetAsIntArray(2), 0);
  EXPECT_EQ(array.GetCount(), 3);
  array.SetCount(0);
  // Index -1 sets the fill element and no place in the array: with 7 there, writing index 3 of the
  // empty array gives 7, 7, 7, 1.
  array.SetAsIntArray(-1, 7);
  array.SetAsIntArray(3, 1);
  EXPECT_EQ(List(array), (Values{7, 7, 7, 1}));

  TPoolVariable text("", KIND_STRING);
  text.SetAsStrVar("ab");
  text.SetAsChrArray(-1, '.');
  text.SetAsChrArray(4, 'x');
  EXPECT_EQ(TextOf(text), "ab..x");
  text.SetCount(3);
  EXPECT_EQ(TextOf(text), "ab.");

  TPoolVariable objects("", KIND_INTERPRETERARRAY);
  EXPECT_EQ(objects.GetAsInterpreterArray(2), nullptr);
  EXPECT_EQ(objects.GetCount(), 3);
  EXPECT_THROW(objects.GetArray(-1), Exception);
}

TEST(Variables, RefuseToEatAllMemory) {
  for (uint8_t kind = KIND_INTEGERARRAY; kind <= KIND_INTERPRETERARRAY; ++kind) {
    TPoolVariable array("", kind);
    EXPECT_THROW(array.GetArray(2000000000), Exception);
    EXPECT_THROW(array.SetCount(INT32_MAX), Exception);
    EXPECT_THROW(array.SetCount(-1), Exception);
    EXPECT_EQ(array.GetCount(), 0);
  }
  TPoolVariable text("", KIND_STRING);
  EXPECT_THROW(text.ArrayInsert(INT32_MAX, INTTYPEDATA::OfChar('x')), Exception);
  // The length claims 314,572,800 bytes behind a literal of ten characters, so the refusal has to
  // come before a byte of it is read.
  EXPECT_THROW(text.AppendStrVar({"never read", 300 << 20}), Exception);
}

TEST(Variables, TakeOnlyElementsOfTheirType) {
  TPoolVariable floats("", KIND_FLOATARRAY);
  try {
    floats.SetArray(5, INTTYPEDATA::OfInteger(1));
    FAIL();
  } catch (const EScriptCheck& error) {
    EXPECT_TRUE(error.Message().ends_with("   MSG: Assertion: ATypeData.Type==TYPE_FLOAT")) << error.Message();
  }
  // The refused write at index 5 must not have grown the array first.
  EXPECT_EQ(floats.GetCount(), 0);
  Integers array{1};
  EXPECT_THROW(array.Cat(floats), EScriptCheck);
  EXPECT_THROW(TPoolVariable("", KIND_INTEGER).GetCount(), EScriptCheck);
}

TEST(Variables, SlicesAreCutAtTheEnd) {
  Integers source{10, 20, 30, 40}, target{1};
  target.SliceCat(source, 1, 2, true);
  EXPECT_EQ(List(target), (Values{1, 20, 30}));
  EXPECT_EQ(List(source), (Values{10, 40}));
  // Start 5 lies behind the two elements left in the source, so nothing is added and nothing
  // removed.
  target.SliceCat(source, 5, 9, true);
  // Here source and target are the same: 99 is cut to the two elements present before the call, so
  // the copies are not copied again.
  target.SliceCat(target, 1, 99, false);
  EXPECT_EQ(List(target), (Values{1, 20, 30, 20, 30}));
  target.ArrayErase(2, 10);
  EXPECT_EQ(List(target), (Values{1, 20}));
  EXPECT_THROW(target.ArrayErase(-1, 1), EScriptCheck);

  TPoolVariable text("", KIND_STRING), other("", KIND_STRING);
  text.SetAsStrVar("abcdef");
  other.SliceCat(text, 4, 9, false);
  other.SliceCat(text, 9, 1, false);
  other.Cat(other);
  EXPECT_EQ(TextOf(other), "efef");
}

TEST(Variables, InsertAndDeleteAtBothEnds) {
  Integers array({});
  array.ArrayInsert(3, INTTYPEDATA::OfInteger(5));
  EXPECT_EQ(List(array), (Values{0, 0, 0, 5}));
  array.ArrayDelete(-1);
  array.ArrayDelete(99);
  EXPECT_THROW(array.ArrayInsert(-1, INTTYPEDATA::OfInteger(5)), Exception);
  array.SetCount(0);

  Values expected;
  // The vector mirrors each step. A round adds one element on balance, so at the second insertion
  // i elements are present and i / 9 is a valid place in both.
  for (int i = 0; i < 300; ++i) {
    array.ArrayInsert(0, INTTYPEDATA::OfInteger(i));
    expected.insert(expected.begin(), i);
    if (i % 3 != 0) continue;
    array.ArrayDelete(0);
    expected.erase(expected.begin());
    array.ArrayInsert(i / 9, INTTYPEDATA::OfInteger(-i));
    expected.insert(expected.begin() + i / 9, -i);
  }
  EXPECT_EQ(List(array), expected);
}

TEST(Variables, StringsAreCopiedWhenTheyAreWrittenTo) {
  TPoolVariable a("", KIND_STRING), b, list("", KIND_STRINGARRAY);
  a.SetAsStrVar("text");
  b.Assign(INTTYPEDATA::OfVariable(&a));
  list.ArrayPush(a.value);
  // All three hold "text" by now; each is changed in turn, and none of the changes may show in the
  // other two.
  a.SetAsChrArray(0, 'T');
  b.AppendStrVar("s");
  list.AppendStrArray(0, "!");
  EXPECT_EQ(TextOf(a), "Text");
  EXPECT_EQ(TextOf(b), "texts");
  EXPECT_EQ(list.GetAsStrArray(0), "text!");
  // The text to append belongs to the variable that grows, so it must still be readable while that
  // happens.
  a.AppendStrVar(a.value.Text());
  EXPECT_EQ(TextOf(a), "TextText");
}

TEST(Variables, TakeTheKindOfWhatIsAssigned) {
  TPoolVariable a("", KIND_STRING);
  Integers b{1, 2};
  a.Assign(INTTYPEDATA::OfInteger(5));
  EXPECT_EQ(a.GetKind(), KIND_INTEGER);
  a.Assign(INTTYPEDATA::OfVariable(&b));
  a.IncIndexed(1);
  EXPECT_EQ(List(a), (Values{1, 3}));
  EXPECT_EQ(List(b), (Values{1, 2}));
  EXPECT_THROW(a.Assign(INTTYPEDATA()), EScriptCheck);
  a.Assign(INTTYPEDATA::OfFunc(8));
  a.ToArray();
  // The reference id is one below the function number: 8 gives 7, while the element itself keeps
  // 8.
  EXPECT_EQ(a.GetReferenceId(), 7);
  EXPECT_EQ(a.GetArray(0).Func, 8);
}

}  // namespace vexlor::SessionInterpreter
