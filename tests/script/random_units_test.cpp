// Random units that inherit from each other, hold objects of each other and use each other, in circles and in any
// order, each built together with a model that tells what its functions give.
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <memory>
#include <random>

#include "result_of_units.h"

namespace vexlor::SessionInterpreter {
namespace {

// Functions are numbered through all units. Each calls only those with a smaller number, so that all of them end.
class Units {
 public:
  // The steps build on each other: units first, then the lists between them, then constants, then
  // functions whose terms draw on both, and last the source. Objects take the first places in
  // units_ and plain units the rest: with 3 objects and 2 plain ones the names are O0, O1, O2, P3
  // and P4.
  explicit Units(unsigned seed) : random_(seed) {
    const int objects = 2 + Random(7), plain = 1 + Random(6);
    for (int i = 0; i < objects + plain; ++i) {
      Unit& unit = *units_.emplace_back(std::make_unique<Unit>());
      unit.name = (i < objects ? "O" : "P") + std::to_string(i);
      unit.object = i < objects;
      unit.value = 1 + Random(1000);
      unit.constant = 1 + Random(1000);
      unit.hidden = 1 + Random(1000);
      // A base comes from the objects already made, so a chain of bases has no circle and the
      // loops over base in Find and Is end.
      if (i > 0 && i < objects && Random(3)) unit.base = units_[Random(i)].get();
    }
    for (const auto& unit : units_) {
      for (int count = Random(4); count > 0; --count) {
        Unit& other = *units_[Random(static_cast<int>(units_.size()))];
        if (other.object)
          unit->holds.push_back(&other);
        else if (&other != unit.get() && !std::ranges::count(unit->uses, &other))
          unit->uses.push_back(&other);
        // A plain unit that is used names its user as a friend, which later lets Terms read its
        // hidden variable from there. Drawing the same pair again adds another friends line.
        if (!unit->object && !other.object && &other != unit.get()) other.friends.push_back(unit.get());
      }
    }
    for (int i = Random(30); i > 0; --i) AddConstant();
    const int functions = 4 + Random(12);
    for (int i = 0; i < functions; ++i) AddFunction(i);
    WriteSource();
  }

  const std::vector<std::string>& Files() const { return files_; }

  std::string Expected() const {
    std::string text;
    for (const Call& call : calls_) text += std::to_string(call.function->Value(*call.unit)) + "\n";
    return text;
  }

 private:
  struct Unit;
  // What a function adds up: numbers, and calls on an object or on itself.
  struct Term {
    std::string source;
    int value = 0;
    int called = -1;             // the number of a function
    const Unit* on = nullptr;    // whose object it is called on; null: on the same one
    const Unit* from = nullptr;  // an "inherited" call: the unit to look in first
  };
  struct Function {
    int number = 0;
    bool isVirtual = false;
    std::vector<Term> terms;
    // The function is looked up from the unit of the object, not from the one that wrote the call,
    // so overrides count as in a virtual call. An inherited call starts the search at from but
    // still runs on the same object, so calls inside it reach the overrides again.
    int Value(const Unit& self) const {
      int sum = 0;
      for (const Term& term : terms) {
        const Unit& on = term.on ? *term.on : self;
        const Unit& from = term.from ? *term.from : on;
        // Reducing after every addition gives the remainder that the script gets by reducing once
        // at the end: 1000000 + 5 + 1 goes over 2 to 3, as 1000006 % 1000003 does.
        sum = (sum + (term.called < 0 ? term.value : from.Find(term.called)->Value(on))) % 1000003;
      }
      return sum;
    }
  };
  struct Constant {
    std::string name, source;
    int value;
  };
  struct Unit {
    std::string name;
    bool object = false;
    Unit* base = nullptr;
    int value = 0, constant = 0, hidden = 0;
    std::vector<Unit*> holds, uses, friends;
    std::map<int, Function> functions;
    std::vector<Constant> constants;
    // The nearest unit in the chain wins, which is how an override hides what it overrides. Null
    // means that none has the number; Value doesn't check, because Terms writes only calls that it
    // has found.
    const Function* Find(int number) const {
      for (const Unit* unit = this; unit; unit = unit->base)
        if (const auto found = unit->functions.find(number); found != unit->functions.end()) return &found->second;
      return nullptr;
    }
    bool Is(const Unit* other) const {
      for (const Unit* unit = this; unit; unit = unit->base)
        if (unit == other) return true;
      return false;
    }
  };
  struct Call {
    const Unit* unit;
    const Function* function;
  };

  // Gives 0 to count - 1; count must be above 0, so callers look for empty lists first. All
  // choices come from the one generator, hence a draw added or moved changes what a seed gives
  // after it.
  int Random(int count) { return static_cast<int>(random_() % count); }

  // It may need constants that its unit sees and that stand before it.
  void AddConstant() {
    Unit& unit = *units_[Random(static_cast<int>(units_.size()))];
    const int value = Random(100);
    Constant constant{"k" + std::to_string(constants_++), std::to_string(value), value};
    // The unit itself, its base and the units it uses. Only constants that already exist are
    // drawn, so they can't need each other in a circle even where their units do. With k0 = 5, a
    // new 17 may become 17 + k0, worth 22.
    std::vector<const Unit*> seen = {&unit, unit.base};
    seen.insert(seen.end(), unit.uses.begin(), unit.uses.end());
    for (const Unit* other : seen) {
      if (!other || other->constants.empty()) continue;
      const Constant& one = other->constants[Random(static_cast<int>(other->constants.size()))];
      constant.source += " + " + one.name;
      constant.value += one.value;
    }
    unit.constants.push_back(constant);
  }

  void AddFunction(int number) {
    Unit& unit = *units_[Random(static_cast<int>(units_.size()))];
    const bool isVirtual = unit.object && Random(2);
    unit.functions[number] = {number, isVirtual, Terms(unit, number)};
    if (!isVirtual) return;
    // Bases stand before their heirs in units_, so an override nearer to the base is already there
    // when an heir's terms are made, and inherited may call it.
    for (const auto& heir : units_)
      if (heir.get() != &unit && heir->Is(&unit) && Random(2))
        heir->functions[number] = {number, true, Terms(*heir, number)};
  }

  std::vector<Term> Terms(Unit& unit, int number) {
    // The number itself comes first, so that the sum is never empty and functions without other
    // terms still differ.
    std::vector<Term> terms{{std::to_string(number), number}};
    for (const Constant& constant : unit.constants) terms.push_back({constant.name, constant.value});
    // What an object, or what the unit sees without one, offers.
    const auto member = [&](Unit& owner, const std::string& path, Unit* on, bool variables = true) {
      const Unit* from = &owner;
      while (from->base && Random(2)) from = from->base;
      std::vector<int> callable;
      for (const Unit* at = &owner; at; at = at->base)
        for (const auto& [known, function] : at->functions)
          if (known < number) callable.push_back(known);
      if (!callable.empty() && Random(3)) {
        const int called = callable[Random(static_cast<int>(callable.size()))];
        // With a null on, the call stays on the object that runs, which may be an heir with its
        // own version.
        terms.push_back({path + "f" + std::to_string(called) + "()", 0, called, on});
      } else if (Random(3) == 0 || !variables) {
        terms.push_back({path + "p" + from->name, from->value});
      } else if (Random(3) == 0 && path.empty()) {
        terms.push_back({"c" + from->name, from->constant});
      } else {
        terms.push_back({path + "v" + from->name, from->value});
      }
    };
    if (unit.base && unit.base->Find(number) && Random(2))
      terms.push_back({"inherited f" + std::to_string(number) + "()", 0, number, nullptr, unit.base});
    for (int count = 1 + Random(4); count > 0; --count) {
      Unit* from = &unit;
      while (from->base && Random(2)) from = from->base;
      switch (Random(4)) {
        case 0:
          member(unit, "", nullptr);
          break;
        case 1:
          if (!from->uses.empty()) {
            Unit* used = from->uses[Random(static_cast<int>(from->uses.size()))];
            // The hidden variable, which is declared before @global, is named only by a friend and
            // only through its own uses list.
            if (from == &unit && std::ranges::count(used->friends, &unit) && Random(2))
              terms.push_back({"h" + used->name, used->hidden});
            else
              member(*used, "", used, from == &unit);  // variables aren't found through the base's list
          }
          break;
        default: {
          // Through objects that are held, by the unit or by one that it inherits from.
          std::string path;
          Unit* on = &unit;
          // Goes one to three objects deep. A holder without objects uses up a step without
          // lengthening the path, so the loop ends and the path may stay empty.
          for (int length = 1 + Random(3); length > 0; --length) {
            const Unit* holder = on;
            while (holder->base && Random(2)) holder = holder->base;
            if (holder->holds.empty()) continue;
            const int place = Random(static_cast<int>(holder->holds.size()));
            // o is the variable and q the property that reads it, so both lead to the same object.
            // Every third place is wrapped in a Box by WriteSource, hence the extra inner.
            path += (Random(3) ? "o" : "q") + holder->name + "_" + std::to_string(place) + ".";
            if (place % 3 == 2) path += "inner.";
            on = holder->holds[place];
          }
          if (!path.empty()) member(*on, path, on);
        }
      }
    }
    return terms;
  }

  void WriteSource() {
    std::vector<std::string> texts;
    for (const auto& unit : units_) {
      std::string text = "unit " + unit->name;
      if (unit->object) text += "(" + (unit->base ? unit->base->name : "") + ")";
      text += ";\n";
      for (const Unit* other : unit->friends) text += "friends " + other->name + ";\n";
      for (const Unit* used : unit->uses) text += "uses " + used->name + ";\n";
      text += "dim h" + unit->name + " = " + std::to_string(unit->hidden) + ";\n@global\n";
      text += "dim v" + unit->name + " = " + std::to_string(unit->value) + ";\n";
      text += "const c" + unit->name + " = " + std::to_string(unit->constant) + ";\n";
      for (const Constant& one : unit->constants) text += "const " + one.name + " = " + one.source + ";\n";
      text += "property p" + unit->name + " as int read v" + unit->name + ";\n";
      for (size_t i = 0; i < unit->holds.size(); ++i) {
        const std::string name = unit->name + "_" + std::to_string(i);
        std::string type = "use<" + unit->holds[i]->name + ">";
        if (i % 3 == 2) type = "use<Box<" + type + ">>";
        text += "dim o" + name + " as " + type + ";\nproperty q" + name + " as " + type + " read o" + name + ";\n";
      }
      for (const auto& [number, function] : unit->functions) {
        text += std::string(function.isVirtual ? "virtual " : "") + "function f" + std::to_string(number) +
                "() as int { return (";
        for (size_t i = 0; i < function.terms.size(); ++i) text += (i ? " + " : "") + function.terms[i].source;
        text += ") % 1000003; }\n";
      }
      texts.push_back(text);
    }
    std::string main = "unit Main;\ndllimport(\"\") reserved print(text as str);\n", body;
    for (const auto& unit : units_) {
      if (!unit->object) main += "uses " + unit->name + ";\n";
      for (const auto& [number, function] : unit->functions) {
        const std::string call = "f" + std::to_string(number) + "()";
        if (unit->object)
          body += "{ dim o = use<" + unit->name + ">(); print(str(o." + call + ")); }\n";
        else
          body += "print(str(" + call + "));\n";
        // Must be added in step with the lines of body, as Expected goes by this order. The
        // pointer lasts because a map doesn't move its entries and no function is added any more.
        calls_.push_back({unit.get(), &function});
      }
    }
    texts.push_back("unit Box<Thing>();\n@global\ndim inner as Thing;\n");
    texts.push_back(main + "@global\nENTRY: {\n" + body + "}\n");
    std::ranges::shuffle(texts, random_);
    files_.emplace_back();
    for (const std::string& text : texts) {
      if (!files_.back().empty() && Random(3) == 0) files_.emplace_back();
      if (!files_.back().empty()) files_.back() += "@end\n";
      files_.back() += text;
    }
  }

  std::mt19937 random_;
  // Units point to each other, so they live on the heap, where a growing vector doesn't move them.
  std::vector<std::unique_ptr<Unit>> units_;
  std::vector<Call> calls_;
  int constants_ = 0;
  std::vector<std::string> files_;
};

std::string Joined(const std::vector<std::string>& files) {
  std::string text;
  for (const std::string& file : files) text += file + "------\n";
  return text;
}

TEST(RandomUnits, GiveWhatTheirModelsSay) {
  // Goes on across repeats: the first run takes seeds 0 to 499, the next 500 to 999. The seed
  // alone is enough to build the same units again.
  static unsigned next = 0;
  for (int i = 0; i < 500; ++i) {
    const unsigned seed = next++;
    const Units units(seed);
    ASSERT_EQ(ResultOf(units.Files()), units.Expected()) << "seed " << seed << ":\n" << Joined(units.Files());
  }
}

// What is wrong doesn't depend on the order of the units.
TEST(RandomUnits, TellTheSameErrorsInAnyOrder) {
  static unsigned next = 0;
  for (int i = 0; i < 300; ++i) {
    const unsigned seed = next++;
    const Units units(seed);
    std::mt19937 random(seed);
    std::vector<std::string> files;
    // Each unit becomes a file of its own, so that shuffling files shuffles units. The 5 is the
    // length of the separator.
    for (const std::string& file : units.Files())
      for (size_t begin = 0, end; begin < file.size(); begin = end + 5) {
        end = std::min(file.find("@end\n", begin), file.size());
        files.push_back(file.substr(begin, end - begin));
      }
    // A line is cut short.
    std::string& text = files[random() % files.size()];
    const size_t place = random() % text.size();
    // The line break stays, so the lines after it keep their numbers. If place falls on the break
    // itself, nothing is cut.
    text.erase(place, text.find('\n', place) - place);
    const std::string before = ResultOf(files);
    std::ranges::shuffle(files, random);
    ASSERT_EQ(ResultOf(files), before) << "seed " << seed << ":\n" << Joined(files);
  }
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
