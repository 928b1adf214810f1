// Random expressions give the same whatever their values are: literals, which are worked out while the unit compiles,
// constants, variables, elements, parameters, results of functions, or some of each.
#include <gtest/gtest.h>

#include <array>
#include <map>
#include <numeric>
#include <random>

#include "platform/text.h"
#include "result_of_units.h"

namespace vexlor::SessionInterpreter {
namespace {

// Two numbers of different types meet as the later one, and so do a character and a text.
enum Type { Chr, Int, Flt, Str };
const std::string kTypes[] = {"chr", "int", "flt", "str"};

struct Expression {
  std::string source;  // of a value, or with A and B for the parts
  Type type;
  std::vector<Expression> parts = {};
  size_t way = 0;  // of a value when the ways are mixed
};

// The ways to write a value V of type T: what they need in the object, the unit, the parameters, the function and the
// arguments, and how the expression then has it.
const std::array<std::string, 6> kWays[] = {
    {"", "", "", "", "", "V"},
    {"", "const N = V;\n", "", "", "", "N"},
    {"", "dim N = V;\n", "", "", "", "N"},
    {"dim N = V;\n", "", "", "", "", "o.N"},
    {"", "", "", "  dim N = V;\n", "", "N"},
    {"", "", "", "  dim N[] = {V};\n", "", "N[0]"},
    {"", "", ", N as T", "", ", V", "N"},
    {"", "dim N = V;\n", ", rN as T&", "", ", N", "rN"},
    {"", "function N() as T { return V; }\n", "", "", "", "N()"},
};
constexpr size_t kMixed = std::size(kWays), kKnown = kMixed + 1;  // the last one: the whole is a template's value

class Maker {
 public:
  explicit Maker(unsigned seed) : random_(seed) {}

  Expression Make(int depth) {
    static const std::vector<Expression> values = {
        {"0", Int},       {"1", Int},    {"5", Int},      {"64", Int},     {"-70000", Int}, {"2147483647", Int},
        {"0.0", Flt},     {"2.5", Flt},  {"-0.1", Flt},   {"3.0e+9", Flt}, {"'a'", Chr},    {"'@'", Chr},
        {"'\\xE9'", Chr}, {"\"\"", Str}, {"\"ab\"", Str}, {"\"12\"", Str}};
    // Not a power of two: when it is known, it divides by a shift, which rounds down.
    static const std::vector<Expression> divisors = {{"3", Int}, {"-7", Int}, {"-1", Int}, {"2.5", Flt}, {"'a'", Chr}};
    if (depth == 0 || Random(8) == 0) return Value(values);
    const bool divides = Random(8) == 0;
    const Expression a = Make(depth - 1), b = divides ? Value(divisors) : Make(depth - 1);
    const Type less = std::min(a.type, b.type), more = std::max(a.type, b.type), to = Type(Random(4));
    const bool numbers = more < Str, alike = numbers || less == Str;
    const struct {
      bool fits;
      Type type;
      std::vector<std::string> sources;
    } operations[] = {
        {true, to, {kTypes[to] + "(A)"}},
        {true, Int, {"(!A)", "(!!A)"}},
        {true, Int, {"(A && B)", "(A || B)"}},
        {true, Str, {"(\"%d %s\" % int(A) % str(B))"}},
        {alike, Int, {"(A < B)", "(A <= B)", "(A == B)", "(A != B)", "(A >= B)", "(A > B)"}},
        {alike || less == Chr, more, {"(A + B)"}},
        {numbers, more, {"(A - B)", "(A * B)"}},
        {numbers && divides, more, {"(A / B)", "(A % B)"}},
        {more < Flt, more, {"(A & B)", "(A | B)", "(A ^ B)"}},
        {a.type < Flt && b.type == Int, a.type, {"(A << B)", "(A >> B)"}},
        {a.type < Flt, a.type, {"(- A)", "(~A)"}},
        {a.type == b.type, a.type, {"(A ? B : A)", "(A < B ? A : B)"}},
    };
    const auto& [fits, type, sources] = operations[Random(std::size(operations))];
    if (!fits) return Make(depth);
    const std::string& source = sources[Random(sources.size())];
    if (source.find('B') == source.npos) return {source, type, {a}};
    return {source, type, {a, b}};
  }

 private:
  size_t Random(size_t count) { return random_() % count; }
  Expression Value(const std::vector<Expression>& list) {
    Expression value = list[Random(list.size())];
    value.way = Random(kMixed);
    return value;
  }

  std::mt19937 random_;
};

std::string Filled(const std::string& pattern, const std::map<char, std::string>& pieces) {
  std::string text;
  for (const char letter : pattern) text += pieces.contains(letter) ? pieces.at(letter) : std::string(1, letter);
  return text;
}

// A script that prints the expression once for each way.
class Script {
 public:
  Script(const Expression& expression, const std::vector<size_t>& ways) {
    for (const size_t way : ways) {
      std::string source = Write(expression, way == kKnown ? 0 : way);
      if (way == kKnown && source.find('?') == source.npos) {
        sections_[3] += "  dim whole = use<Known<(" + std::exchange(source, "whole.value") + ")>>();\n";
        template_ = "@end\nunit Known<Value>();\n@global\ndim value = Value;\n";
      }
      sections_[3] += way % 2 ? "  { dim r = " + source + "; print(str(r)); }\n" : "  print(str(" + source + "));\n";
    }
  }

  std::string Source() const {
    const auto& [object, unit, parameters, function, arguments] = sections_;
    return "unit Box();\n@global\n" + object + "@end\nunit Main;\ndllimport(\"\") reserved print(text as str);\n" +
           unit + "function show(o as use<Box>" + parameters + ") {\n" + function +
           "}\n@global\nENTRY: {\n  show(use<Box>()" + arguments + ");\n}\n" + template_;
  }

 private:
  std::string Write(const Expression& expression, size_t way) {
    std::map<char, std::string> pieces;
    for (const Expression& part : expression.parts) pieces[pieces.empty() ? 'A' : 'B'] = Write(part, way);
    if (!pieces.empty()) return Filled(expression.source, pieces);
    pieces = {{'N', "v" + std::to_string(++values_)}, {'T', kTypes[expression.type]}, {'V', expression.source}};
    const auto& written = kWays[way == kMixed ? expression.way : way];
    for (size_t i = 0; i < sections_.size(); ++i) sections_[i] += Filled(written[i], pieces);
    return Filled(written.back(), pieces);
  }

  int values_ = 0;
  std::array<std::string, 5> sections_;
  std::string template_;
};

// Whether the output isn't one text as often as there are ways.
bool Differ(const Expression& expression, const std::vector<size_t>& ways) {
  const std::string output = ResultOf({Script(expression, ways).Source()});
  const size_t length = output.size() / ways.size();
  return length * ways.size() != output.size() || output.substr(length) != output.substr(0, output.size() - length);
}

// Puts a part in the place of the whole, here or further in, when the results still differ.
bool Shorten(Expression& all, Expression& here, const std::vector<size_t>& ways) {
  const Expression whole = here;
  for (const Expression& part : whole.parts) {
    if (part.type != whole.type && &here != &all) continue;
    here = part;
    if (Differ(all, ways)) return true;
    here = whole;
  }
  return std::ranges::any_of(here.parts, [&](Expression& part) { return Shorten(all, part, ways); });
}

TEST(RandomExpressions, GiveTheSameWithAllKindsOfValues) {
  static unsigned next = 0;
  for (int i = 0; i < 2000; ++i) {
    const unsigned seed = next++;
    Expression expression = Maker(seed).Make(5);
    std::vector<size_t> ways(kKnown + 1);
    std::iota(ways.begin(), ways.end(), 0);
    if (!Differ(expression, ways)) continue;
    for (size_t way = kKnown; way > 0; --way)
      if (Differ(expression, {0, way})) ways = {0, way};
    while (Shorten(expression, expression, ways)) continue;
    const std::string source = Script(expression, ways).Source();
    ADD_FAILURE() << seed << ":\n" << source << "gives\n" << ToUtf8(ResultOf({source}));
  }
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
