/*
 * Checks the values that scripts compute with: how texts, numbers and characters are converted,
 * which types an operator takes and how its result wraps, and how a format is filled in. Short
 * makers build one value of a given type. For operators, a helper runs the work and turns its
 * value or its refusal into a text, so that one table can hold both; conversions and formats are
 * compared directly.
 */
#include "script/value.h"

#include <gtest/gtest.h>

#include "platform/text.h"
#include "script/check.h"
#include "script/variable.h"

namespace vexlor::SessionInterpreter {

namespace {

INTTYPEDATA I(int32_t value) {
  return INTTYPEDATA::OfInteger(value);
}
INTTYPEDATA F(float value) {
  return INTTYPEDATA::OfFloat(value);
}
INTTYPEDATA C(int value) {
  return INTTYPEDATA::OfChar(static_cast<char>(value));
}
INTTYPEDATA S(std::string text) {
  return INTTYPEDATA(std::move(text));  // tests may leak
}

// "int 5", "flt 0.5", "chr 97", "str abc", or what a refusal says at its end.
template <class Work>
std::string Result(Work work) {
  try {
    const INTTYPEDATA value = work();
    switch (value.Type) {
      case TYPE_INTEGER:
        return "int " + value.ToString().Text();
      case TYPE_FLOAT:
        return "flt " + value.ToString().Text();
      case TYPE_CHAR:
        // A char is shown by its number, so that negative ones can be read.
        return "chr " + value.ToInteger().ToString().Text();
    }
    return "str " + value.Text();
  } catch (const Exception& error) {
    // Keeps what follows the last "MSG: " of the message, or the whole message if there is none,
    // so that cases can give just the refusal itself.
    return error.Message().substr(
        error.Message().rfind("MSG: ") == std::string::npos ? 0 : error.Message().rfind("MSG: ") + 5);
  }
}

}  // namespace

// A text is read as far as it fits, and nothing readable gives 0. 08 is octal and stops before the
// 8; 4294967297 is 2^32 + 1 and wraps to 1. Blanks may stand between the sign and the digits.
TEST(Values, ConvertTextsToNumbersAsCDoes) {
  const std::pair<const char*, int32_t> integers[] = {
      {"  -0x1F", -31},  {"0b101", 5},         {"017", 15},
      {"08", 0},         {"12abc", 12},        {"abc", 0},
      {"", 0},           {"+ 7", 7},           {"- 12", -12},
      {"4294967297", 1}, {"\t\r\n0XfFz", 255}, {"-2147483648", INT32_MIN}};
  for (const auto& [text, value] : integers) EXPECT_EQ(S(text).ToInteger().Integer, value) << text;
  const std::pair<const char*, float> floats[] = {{" 1.5e2x", 150}, {"-.25", -0.25}, {"x", 0}, {"", 0}, {"1,5", 1}};
  for (const auto& [text, value] : floats) EXPECT_EQ(S(text).ToFloat().Float, value) << text;
}

TEST(Values, ConvertNumbers) {
  EXPECT_EQ(F(-2.9f).ToInteger().Integer, -2);
  EXPECT_EQ(F(4294967296.0f * 3).ToInteger().Integer, 0);
  // 6442450944 is 2^32 + 2^31; without the 2^32, what is left is the bit pattern of INT32_MIN.
  EXPECT_EQ(F(6442450944.0f).ToInteger().Integer, INT32_MIN);
  EXPECT_EQ(F(1e30f).ToInteger().Integer, 0);
  EXPECT_EQ(F(NAN).ToInteger().Integer, 0);
  EXPECT_EQ(C(0xFF).ToInteger().Integer, -1);
  EXPECT_EQ(I(INT32_MIN).ToString().Text(), "-2147483648");
  EXPECT_EQ(F(0.5f).ToString().Text(), "0.5");
  EXPECT_EQ(F(1e20f).ToString().Text(), "1e+20");
  EXPECT_EQ(F(0.1f).ToString().Text(), "0.1");
  EXPECT_FALSE(S("").CheckBoolean());
  // A text counts by being empty or not, so even "0" is true.
  EXPECT_TRUE(S("0").CheckBoolean());
  EXPECT_FALSE(F(-0.0f).CheckBoolean());
  EXPECT_FALSE(INTTYPEDATA::OfInterpreter(nullptr).CheckBoolean());
  EXPECT_THROW(INTTYPEDATA().CheckBoolean(), EScriptCheck);
}

// Results keep to the width of their type: two chars give a char, so 97 + 98 = 195 comes out as
// -61, and 1 << 33 shifts by 33 - 32 = 1. Texts compare by unsigned bytes, which puts z, 0x7A,
// before 0x82.
TEST(Values, OperatorsGoByTheTypesOfTheirOperands) {
  const auto refused = [](const std::u16string& sign) {
    return FromUnicode(u"このタイプの'" + sign + u"'演算はサポートされていない。");
  };
  const std::string zero = FromUnicode(u"0 で除算しようとしている。");
  const std::pair<std::string, std::string> cases[] = {
      {Result([] { return C('a') + I(1); }), "int 98"},
      {Result([] { return C('a') + C('b'); }), "chr -61"},
      {Result([] { return I(1) + F(2.5); }), "flt 3.5"},
      {Result([] { return S("ab") + C('c'); }), "str abc"},
      {Result([] { return C('c') + S("ab"); }), "str cab"},
      {Result([] { return I(1) + S("2"); }), refused(u"+")},
      {Result([] { return I(INT32_MAX) + I(1); }), "int -2147483648"},
      {Result([] { return I(65536) * I(65536); }), "int 0"},
      {Result([] { return I(-7) / I(2); }), "int -3"},
      {Result([] { return I(-7) % I(2); }), "int -1"},
      {Result([] { return I(INT32_MIN) / I(-1); }), "int -2147483648"},
      {Result([] { return I(INT32_MIN) % I(-1); }), "int 0"},
      {Result([] { return C(-128) / C(-1); }), "chr -128"},
      {Result([] { return F(7.5) % I(2); }), "flt 1.5"},
      {Result([] { return I(1) / I(0); }), zero},
      {Result([] { return C(1) % C(0); }), zero},
      {Result([] { return F(1) / F(0); }), zero},
      {Result([] { return I(1) << I(33); }), "int 2"},
      {Result([] { return C('a') << I(8); }), "chr 0"},
      {Result([] { return I(-8) >> I(1); }), "int -4"},
      {Result([] { return I(1) << C('a'); }), refused(u"<<")},
      {Result([] { return F(1) & I(1); }), refused(u"&")},
      {Result([] { return -C(-128); }), "chr -128"},
      {Result([] { return -I(INT32_MIN); }), "int -2147483648"},
      {Result([] { return ~I(5); }), "int -6"},
      {Result([] { return -S("1"); }), refused(u"-")},
      {Result([] { return I(S("B") < S("a")); }), "int 1"},
      {Result([] { return I(S("z") < S("\x82")); }), "int 1"},
      {Result([] { return I(I(1) == F(1)); }), "int 1"},
      {Result([] { return I(C('A') == I(65)); }), "int 1"},
      {Result([] { return I(I(1) == S("1")); }), FromUnicode(u"この型の論理計算は、サポートされていない。")},
  };
  // The number shown counts strings, two to a case: 6 means the fourth case.
  for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected) << &result - &cases[0].first;
}

// Formats take the values in turn. One that can't take its value stays as text but still uses it
// up: in %n%s%d%.1f the 1 goes to %n, 2 to %s, x to %d and 3 to %.1f. When the values run out, the
// rest stays as it is, even %%. A precision doesn't cut a two-byte character in half.
TEST(Values, FormatsWhatFits) {
  const struct {
    const char* format;
    std::vector<INTTYPEDATA> values;
    const char* expected;
  } cases[] = {
      {"%05d|%s", {I(42)}, "00042|%s"},
      {"%d of %d", {I(3), I(5)}, "3 of 5"},
      {"100%% of %d", {I(7)}, "100% of 7"},
      {"%d %d 100%%", {I(1)}, "1 %d 100%%"},
      {"100%%", {I(7)}, "100%"},
      {"%-5s|%5.2s|", {S("ab"), S("xyz")}, "ab   |   xy|"},
      {"%-4.3s|%.2s|", {S("\x93\xFA\x96\x7B"), S("\x93\xFA\x96\x7B")}, "\x93\xFA  |\x93\xFA|"},
      {"%.2f %g %e", {F(1.005), F(0.1), F(1)}, "1.00 0.1 1.000000e+00"},
      {"%x %#o %+d % d %ld %I64d", {I(-1), I(8), I(5), I(5), I(6), I(7)}, "ffffffff 010 +5  5 6 7"},
      {"%c%3c%d", {C('a'), I('b'), C(-1)}, "a  b-1"},
      // What a real printf would take memory for, or lose its way with.
      {"%n%s%d%.1f", {I(1), I(2), S("x"), I(3)}, "%n2%d3.0"},
      {"%*d %d", {I(1), I(2)}, "%*d 2"},
      {"50%", {I(1)}, "50%"},
      {"", {I(1)}, ""},
  };
  for (const auto& test : cases) {
    std::vector<const INTTYPEDATA*> values;
    for (const INTTYPEDATA& value : test.values) values.push_back(&value);
    EXPECT_EQ(FormatValues(test.format, values.data(), static_cast<int>(values.size())), test.expected);
  }
  // Width and precision end at 4096. The float nearest to 1e38 is a little below it and so has 38
  // digits before the point.
  EXPECT_EQ((S("%99999999999d") % I(1)).Text().size(), 4096u);
  EXPECT_EQ((S("%.99999f") % F(1e38f)).Text().size(), 38u + 1 + 4096);
  EXPECT_THROW(S("%d") % INTTYPEDATA::OfInterpreter(nullptr), EScriptCheck);
}

}  // namespace vexlor::SessionInterpreter
