// Random programs, each built together with a model that tells what it prints: assignments inside expressions, steps,
// references, calls, loops, switches and texts in every order that the language allows.
#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <random>

#include "result_of_units.h"

namespace vexlor::SessionInterpreter {
namespace {

// Makes random script programs and, from the same draws, functions that work out in C++ what each
// program prints. Each Piece pairs a bit of source with its effect on a Frame, and larger pieces
// are put together from smaller ones up to whole functions. Program builds everything in its
// constructor; Run then plays the model once, changing its globals and collecting its output. A
// model that takes too many steps or makes too long a text throws this type, and the test goes on
// to the next seed without running that script.
struct TooLong {};

// The variables of one call: its own, and those of others that it has as references.
struct Frame {
  // Numbers are reached through these pointers, so that a global, a reference and a variable of
  // the call are used alike. Most lead into own of the same Frame, so a copied Frame would still
  // work on the old one.
  std::array<int32_t*, 64> numbers{};
  std::array<int32_t, 64> own{};
  // Place 0 stays unused, since TextAt sends it to the global text.
  std::array<std::string, 16> texts;
  std::array<int32_t, 4> list{};
  int32_t result = 0;
};

// How a statement ended. A loop takes up Break and Continue, a switch only Break, and Return goes
// through to the function with its value in Frame::result.
enum class Flow { Next, Break, Continue, Return };

// A piece of the program and what it does.
template <class T>
struct Piece {
  std::string source;
  // Must have the effects of source in the same order. It looks variables up when it runs, not
  // when it is built.
  std::function<T(Frame&)> run;
};
using Number = Piece<int32_t>;
using Text = Piece<std::string>;
using Statement = Piece<Flow>;

class Program {
 public:
  explicit Program(unsigned seed) : random_(seed) {
    // These starting values must agree with globals_ and global_, where 1 is the n of Box.
    source_ =
        "unit Box();\n@global\ndim n = 1;\n@end\nunit Main;\ndllimport(\"\") reserved print(text as str);\n"
        "dim g0 = 3, g1 = -70000;\ndim o as use<Box>;\ndim h = \"global\";\n";
    // ENTRY and Run both use the last of the four, f3.
    for (int i = 0; i < 4; ++i) AddFunction();
    source_ +=
        "@global\nENTRY: {\n  dim x = 5;\n  print(str(f3(x, 7, \"t\")));\n  print(str(x) + \" \" + str(g0) + "
        "\" \" + str(g1) + \" \" + str(o.n) + h);\n}\n";
  }

  const std::string& Source() const { return source_; }

  // To be called once, as it leaves the globals, output_ and steps_ changed.
  std::string Run() {
    int32_t x = 5;
    // Called before the output is put together, because the call adds printed lines to output_ and
    // may change x through its reference.
    const int32_t result = functions_[3](x, 7, "t");
    const auto number = [](int32_t value) { return std::to_string(value); };
    return output_ + number(result) + "\n" + number(x) + " " + number(globals_[0]) + " " + number(globals_[1]) + " " +
           number(globals_[2]) + global_ + "\n";
  }

 private:
  int Random(int count) { return static_cast<int>(random_() % count); }
  template <class T>
  const T& OneOf(const std::vector<T>& list) {
    // The list must not be empty. The result refers into it, so callers copy what they keep.
    return list[Random(static_cast<int>(list.size()))];
  }

  // A variable is known by its name and its place in the frame.
  struct Variable {
    std::string name;
    // An index into Frame::numbers or Frame::texts, depending on which list the variable is in.
    int place;
    bool counts = false;  // of a loop: only read
  };

  // Starts a new set of names with the globals and parameters. The places listed here are those
  // that the lambda below fills, and places_ and textPlaces_ are the next free ones.
  void AddFunction() {
    variables_ = {{"g0", 0}, {"g1", 1}, {"o.n", 2}, {"r", 3}, {"p", 4}};
    texts_ = {{"h", 0}, {"t", 1}};
    places_ = 5;
    textPlaces_ = 2;
    inLoop_ = false;
    const Statement body = Block(3, 5);
    // Drawn after the block, whose inner variables are gone from the lists by then, so the final
    // return names only globals and parameters.
    const Number result = MakeNumber(2);
    source_ += "function f" + std::to_string(functions_.size()) +
               "(r as int&, p as int, t as str) as int {\n  dim v as int[];\n  countof(v) = 4;\n" + body.source +
               "  return " + result.source + ";\n}\n";
    // Added only after its body is built, so a function can call only those before it and there is
    // no recursion.
    functions_.push_back([this, body, result](int32_t& r, int32_t p, const std::string& t) {
      const auto frame = std::make_unique<Frame>();
      // Places 0 to 2 are the globals shared by all calls, the rest belong to this call.
      for (size_t i = 0; i < frame->own.size(); ++i) frame->numbers[i] = i < 3 ? &globals_[i] : &frame->own[i];
      // The caller's variable itself, which may also be a global: after f1(g0, ...) both r and g0
      // lead to the same int.
      frame->numbers[3] = &r;
      frame->own[4] = p;
      frame->texts[1] = t;
      // The last return counts only when the body did not return by itself. Break and Continue do
      // not get this far, as they are drawn only inside loops.
      if (body.run(*frame) != Flow::Return) frame->result = result.run(*frame);
      return frame->result;
    });
  }

  std::string& TextAt(Frame& frame, int place) { return place == 0 ? global_ : frame.texts[place]; }

  void Count() {
    // Counts over the whole run: calls, prints and tests of loops. This bounds nested loops and
    // functions that call each other in turn.
    if (++steps_ > 20000) throw TooLong();
  }

  // Ends because g0 is in the list and is no counter. Keeping counters out, also as reference
  // arguments, leaves the number of turns to the loop.
  const Variable& Writable() {
    for (;;)
      if (const Variable& variable = OneOf(variables_); !variable.counts) return variable;
  }

  // The depth falls with each level and must not start below 0. Each result is a name, a literal,
  // an element, a call or in parentheses, so it can be put into a larger expression without regard
  // to precedence.
  Number MakeNumber(int depth) {
    if (depth == 0 || Random(6) == 0) {
      if (Random(3) == 0) {
        // Copied at once, since the list is gone after this statement.
        const int32_t value = OneOf<int32_t>({0, 1, 2, 3, 7, 8, 100, 65536, 2147483647});
        return {std::to_string(value), [=](Frame&) { return value; }};
      }
      const Variable variable = OneOf(variables_);
      return {variable.name, [=](Frame& frame) { return *frame.numbers[variable.place]; }};
    }
    // Drawn even where a case needs only one of them. An unused piece is neither written nor run.
    const Number a = MakeNumber(depth - 1), b = MakeNumber(depth - 1);
    const auto with = [&](const std::string& sign, auto work) {
      return Number{"(" + a.source + " " + sign + " " + b.source + ")", [=](Frame& frame) {
                      // In a statement of its own, because C++ does not fix the order of the two
                      // operands and either may assign a variable that the other reads.
                      const int32_t left = a.run(frame);
                      // Worked out in 64 bits and cut to 32, so 2147483647 + 1 gives -2147483648
                      // without overflow in C++.
                      return static_cast<int32_t>(work(left, b.run(frame)));
                    }};
    };
    using Wide = int64_t;
    switch (Random(24)) {
      case 0:
      case 1:
        return with("+", [](Wide x, Wide y) { return x + y; });
      case 2:
        return with("-", [](Wide x, Wide y) { return x - y; });
      case 3:
        return with("*", [](Wide x, Wide y) { return x * y; });
      case 4:
        return with("&", [](int x, int y) { return x & y; });
      case 5:
        return with("^", [](int x, int y) { return x ^ y; });
      case 6:
        return with("<", [](int x, int y) { return x < y; });
      case 7:
        return with("==", [](int x, int y) { return x == y; });
      case 8:
        // The program has no mask, so its >> is expected to use the low five bits of the count
        // too: 33 shifts by 1.
        return with(">>", [](int x, int y) { return x >> (y & 31); });
      case 9:
        // The right side, with its assignments, is left out when the left one is 0.
        return {"(" + a.source + " && " + b.source + ")", [=](Frame& frame) { return a.run(frame) && b.run(frame); }};
      case 10:
        return {"(" + a.source + " || " + b.source + ")", [=](Frame& frame) { return a.run(frame) || b.run(frame); }};
      case 11:
        return {"(!" + a.source + ")", [=](Frame& frame) { return !a.run(frame); }};
      case 12:
        return {"(-" + a.source + ")", [=](Frame& frame) { return static_cast<int32_t>(-Wide{a.run(frame)}); }};
      case 13: {
        // Neither 0 nor -1, so no division can fail or overflow. Both round towards zero: -7 / 3
        // is -2 and -7 % 3 is -1.
        const int by = OneOf<int>({3, 7, -5});
        const bool rest = Random(2);
        return {"(" + a.source + (rest ? " % " : " / ") + "(" + std::to_string(by) + "))",
                [=](Frame& frame) { return rest ? a.run(frame) % by : a.run(frame) / by; }};
      }
      case 14: {
        const Number c = MakeNumber(depth - 1);
        return {"(" + c.source + " ? " + a.source + " : " + b.source + ")",
                [=](Frame& frame) { return c.run(frame) ? a.run(frame) : b.run(frame); }};
      }
      case 15:
      case 16: {
        const Variable variable = Writable();
        return {"(" + variable.name + " = " + a.source + ")",
                [=](Frame& frame) { return *frame.numbers[variable.place] = a.run(frame); }};
      }
      case 17: {
        // The variable is read before the value is worked out.
        const Variable variable = Writable();
        return {"(" + variable.name + " += " + a.source + ")", [=](Frame& frame) {
                  // With 5 in x, x += (x = 7) gives 5 + 7 = 12, not 14.
                  const Wide before = *frame.numbers[variable.place];
                  return *frame.numbers[variable.place] = static_cast<int32_t>(before + a.run(frame));
                }};
      }
      case 18:
      case 19: {
        const Variable variable = Writable();
        const bool up = Random(2), first = Random(2);
        const std::string sign = up ? "++" : "--";
        return {"(" + (first ? sign + variable.name : variable.name + sign) + ")", [=](Frame& frame) {
                  int32_t& value = *frame.numbers[variable.place];
                  const int32_t before = value;
                  // Widened first, so that a step beyond either end wraps around.
                  value = static_cast<int32_t>(Wide{value} + (up ? 1 : -1));
                  return first ? value : before;
                }};
      }
      case 20: {
        const bool adds = Random(2);
        // The mask keeps the index within the four elements, for negative numbers too: -1 & 3 is
        // 3.
        const std::string element = "v[" + a.source + " & 3]";
        // The place of a plain assignment is worked out behind its value.
        return {"(" + element + (adds ? " += " : " = ") + b.source + ")", [=](Frame& frame) {
                  if (!adds) {
                    // With 2 in x, v[(x = 1) & 3] = x stores the old 2 in v[1].
                    const int32_t value = b.run(frame);
                    return frame.list[a.run(frame) & 3] = value;
                  }
                  // With += it is the other way round: index, old element, then the value to add.
                  const int index = a.run(frame) & 3;
                  const Wide before = frame.list[index];
                  return frame.list[index] = static_cast<int32_t>(before + b.run(frame));
                }};
      }
      case 21:
        return {"v[" + a.source + " & 3]", [=](Frame& frame) { return frame.list[a.run(frame) & 3]; }};
      case 22: {
        const Text left = MakeText(depth - 1), right = MakeText(depth - 1);
        return {"(" + left.source + " < " + right.source + ")", [=](Frame& frame) {
                  // A copy, so an assignment in the right text no longer changes the left one.
                  const std::string text = left.run(frame);
                  return text < right.run(frame);
                }};
      }
      default: {
        // While f0 is built there is nothing to call yet.
        if (functions_.empty()) return a;
        const int callee = Random(static_cast<int>(functions_.size()));
        const Variable reference = Writable();
        const Text text = MakeText(depth - 1);
        return {"f" + std::to_string(callee) + "(" + reference.name + ", " + a.source + ", " + text.source + ")",
                [=, this](Frame& frame) {
                  Count();
                  // The number comes before the text, and the reference is bound to the variable
                  // rather than its value: in f0(x, (x = 3), t) the function finds 3 in r.
                  const int32_t value = a.run(frame);
                  return functions_[callee](*frame.numbers[reference.place], value, text.run(frame));
                }};
      }
    }
  }

  Text MakeText(int depth) {
    const Variable variable = OneOf(texts_);
    const auto kept = [](std::string text) {
      // Repeated += could double a text again and again.
      if (text.size() > 1000) throw TooLong();
      return text;
    };
    if (depth <= 0) return {variable.name, [=, this](Frame& frame) { return TextAt(frame, variable.place); }};
    switch (Random(4)) {
      case 0:
        return {"\"lit\"", [](Frame&) { return "lit"; }};
      case 1: {
        const Number value = MakeNumber(depth - 1);
        return {"str(" + value.source + ")", [=](Frame& frame) { return std::to_string(value.run(frame)); }};
      }
      case 2: {
        const Text a = MakeText(depth - 1), b = MakeText(depth - 1);
        return {"(" + a.source + " + " + b.source + ")", [=](Frame& frame) {
                  const std::string left = a.run(frame);
                  return kept(left + b.run(frame));
                }};
      }
      default: {
        const Text value = MakeText(depth - 1);
        const bool adds = Random(2);
        return {"(" + variable.name + (adds ? " += " : " = ") + value.source + ")", [=, this](Frame& frame) {
                  // Unlike +=  on numbers, the value comes first and the target is read after it:
                  // h += (h = "lit") gives "litlit".
                  const std::string text = value.run(frame);
                  std::string& target = TextAt(frame, variable.place);
                  return target = kept(adds ? target + text : text);
                }};
      }
    }
  }

  Statement Block(int depth, int count) {
    std::vector<Statement> parts;
    Statement block;
    for (int i = 0; i < count; ++i) {
      parts.push_back(MakeStatement(depth));
      block.source += parts.back().source;
    }
    block.run = [parts](Frame& frame) {
      // The first part that does not end with Next ends the block and passes its Flow on.
      for (const Statement& part : parts)
        if (const Flow flow = part.run(frame); flow != Flow::Next) return flow;
      return Flow::Next;
    };
    return block;
  }

  // With variables of its own, which end with it.
  Statement Scope(int depth) {
    const std::vector<Variable> variables = variables_, texts = texts_;
    // Both starting values are drawn before the new names are in the lists, so they cannot refer
    // to them.
    const Number value = MakeNumber(2);
    const Text text = MakeText(1);
    const Variable number{"n" + std::to_string(places_), places_}, word{"s" + std::to_string(textPlaces_), textPlaces_};
    // Leaves the places within the arrays of Frame. Without room the block gets no variables and
    // the two values are dropped.
    const bool room = places_ < 60 && textPlaces_ < 15;
    if (room) {
      ++places_, ++textPlaces_;
      variables_.push_back(number);
      texts_.push_back(word);
    }
    const Statement body = Block(depth - 1, 3);
    // Only the names end here. places_ and textPlaces_ keep counting, so names and places are not
    // used twice within a function.
    variables_ = variables;
    texts_ = texts;
    if (!room) return {"{\n" + body.source + "}\n", body.run};
    return {"{\ndim " + number.name + " = " + value.source + ", " + word.name + " = " + text.source + ";\n" +
                body.source + "}\n",
            [=](Frame& frame) {
              *frame.numbers[number.place] = value.run(frame);
              // The starting values are worked out anew each time the block is entered, as in a
              // loop.
              frame.texts[word.place] = text.run(frame);
              return body.run(frame);
            }};
  }

  Statement Loop(int depth) {
    // No place left for a counter, so a plain block is made instead.
    if (places_ >= 60) return Scope(depth);
    const Number end = MakeNumber(1);
    const Variable counter{"i" + std::to_string(places_), places_, true};
    ++places_;
    variables_.push_back(counter);
    // Put back afterwards instead of set to false, because this loop may stand in another.
    const bool wasInLoop = std::exchange(inLoop_, true);
    const Statement body = Scope(depth);
    // Drawn while the counter is still known, so the condition of a for loop may read it. The end
    // of a foreach was drawn before and cannot.
    const Number more = MakeNumber(1);
    inLoop_ = wasInLoop;
    std::erase_if(variables_, [&](const Variable& variable) { return variable.place == counter.place; });
    const int turns = 1 + Random(4);
    const std::string &name = counter.name, limit = std::to_string(turns);
    const int kind = Random(4);
    const std::string heads[] = {
        "for (dim " + name + " = 0; " + name + " < " + limit + " && " + more.source + "; " + name + "++) ",
        "{ dim " + name + " = 0;\nwhile (" + name + "++ < " + limit + ") ", "{ dim " + name + " = 0;\ndo ",
        "foreach (dim " + name + " : 1 .. " + limit + " + (" + end.source + " & 1)) "};
    const std::string ends[] = {"", "}\n", "while (" + name + "++ < " + limit + ");\n}\n", ""};
    return {heads[kind] + body.source + ends[kind], [=, this](Frame& frame) {
              int32_t& i = *frame.numbers[counter.place];
              // The range of foreach starts at 1, the other kinds at 0.
              i = kind == 3 ? 1 : 0;
              const auto goesOn = [&] {
                Count();
                // The end belongs to the range and is worked out again before each turn, with its
                // side effects. With turns 2 an even end gives 1, 2 and an odd one 1, 2, 3.
                if (kind == 3) return i <= turns + (end.run(frame) & 1);
                // The ++ also happens in the test that fails. With turns 2 the body of while sees
                // 1 and 2, and the counter ends at 3.
                return kind == 0 ? i < turns && more.run(frame) : i++ < turns;
              };
              // A do loop skips the test before its first turn, so with turns 2 its body sees 0,
              // 1, 2.
              for (bool first = kind == 2; first || goesOn(); first = false) {
                const Flow flow = body.run(frame);
                if (flow == Flow::Return) return flow;
                if (flow == Flow::Break) break;
                // Continue comes here as well, so it does not skip the step.
                if (kind == 0 || kind == 3) ++i;
              }
              return Flow::Next;
            }};
  }

  Statement Switch(int depth) {
    struct Case {
      int first, last;
      Statement body;
    };
    const Number value = MakeNumber(2);
    std::vector<Case> cases;
    std::string source = "switch (" + value.source + " & 7) {\n";
    const int otherwise = Random(4);
    for (int i = 0; i < 4; ++i) {
      // The range 9 to 8 holds no number, so default never matches by itself. Other ranges may
      // overlap, in which case the first that fits is taken.
      const int first = i == otherwise ? 9 : Random(8), last = i == otherwise ? 8 : first + Random(3);
      Statement body = Scope(depth);
      // The rest have no break at the end and fall through into the next case.
      if (Random(2))
        body = {body.source + "break;\n", [run = body.run](Frame& frame) {
                  const Flow flow = run(frame);
                  return flow == Flow::Next ? Flow::Break : flow;
                }};
      source += (i == otherwise  ? "default:\n"
                 : first == last ? "case " + std::to_string(first) + ":\n"
                                 : "case " + std::to_string(first) + " .. " + std::to_string(last) + ":\n") +
                body.source;
      cases.push_back({first, last, body});
    }
    return {source + "}\n", [=](Frame& frame) {
              const int wanted = value.run(frame) & 7;
              size_t at = 0;
              while (at < cases.size() && (wanted < cases[at].first || wanted > cases[at].last)) ++at;
              // Default is taken only when no case fits, including those written after it.
              if (at == cases.size()) at = otherwise;
              for (; at < cases.size(); ++at) {
                const Flow flow = cases[at].body.run(frame);
                // A break ends just the switch. Continue and Return go on to the loop or function
                // around it.
                if (flow == Flow::Break) return Flow::Next;
                if (flow != Flow::Next) return flow;
              }
              return Flow::Next;
            }};
  }

  Statement MakeStatement(int depth) {
    // At depth 0 only statements without blocks are drawn, which ends the nesting. Scope lowers
    // the depth for what it contains.
    const int kind = depth == 0 ? Random(5) : Random(12);
    if (kind <= 1) {
      const Number value = MakeNumber(3);
      return {value.source + ";\n", [=](Frame& frame) { return value.run(frame), Flow::Next; }};
    }
    if (kind <= 3) {
      const Text text = MakeText(3);
      return {"print(" + text.source + ");\n", [=, this](Frame& frame) {
                Count();
                // The text is complete before its line is added, so lines printed by calls inside
                // it come first.
                return output_ += text.run(frame) + "\n", Flow::Next;
              }};
    }
    if (kind == 4) {
      const Number condition = MakeNumber(2), result = MakeNumber(2);
      // Outside a loop only return is allowed.
      const int way = Random(inLoop_ ? 3 : 1);
      const std::string words[] = {"return " + result.source, "break", "continue"};
      return {"if (" + condition.source + ") " + words[way] + ";\n", [=](Frame& frame) {
                if (!condition.run(frame)) return Flow::Next;
                // The value is worked out only when the condition holds, as its side effects must
                // not happen otherwise.
                if (way == 0) frame.result = result.run(frame);
                return way == 0 ? Flow::Return : way == 1 ? Flow::Break : Flow::Continue;
              }};
    }
    if (kind <= 6) {
      const Number condition = MakeNumber(2);
      const Statement yes = Scope(depth), no = Scope(depth);
      return {"if (" + condition.source + ") " + yes.source + "else " + no.source,
              [=](Frame& frame) { return condition.run(frame) ? yes.run(frame) : no.run(frame); }};
    }
    return kind <= 9 ? Loop(depth) : Switch(depth);
  }

  std::mt19937 random_;
  std::string source_;
  std::vector<Variable> variables_, texts_;
  int places_ = 0, textPlaces_ = 0;
  bool inLoop_ = false;
  // The models of f0 to f3 by index. They hold this, so the Program must stay where it was built.
  std::vector<std::function<int32_t(int32_t& r, int32_t p, const std::string& t)>> functions_;

  std::array<int32_t, 3> globals_{3, -70000, 1};
  std::string global_ = "global", output_;
  int steps_ = 0;
};

TEST(RandomPrograms, PrintWhatTheirModelsSay) {
  static unsigned next = 0;
  for (int compared = 0; compared < 300;) {
    const unsigned seed = next++;
    Program program(seed);
    std::string expected;
    try {
      // The model goes first, so a program that runs too long is given up before the script is
      // started.
      expected = program.Run();
    } catch (const TooLong&) {
      continue;
    }
    // Only programs that were compared count, so skipped seeds do not make the test smaller.
    ++compared;
    ASSERT_EQ(ResultOf({program.Source()}), expected) << "seed " << seed << ":\n" << program.Source();
  }
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
