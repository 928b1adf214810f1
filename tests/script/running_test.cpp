// What scripts alone can't show: runs inside runs, reports of errors, the life and death of units and objects.
#include <gtest/gtest.h>

#include <deque>
#include <thread>

#include "foundation/text_helpers.h"
#include "platform/errors.h"
#include "platform/text.h"
#include "script/compiler/compile_scripts.h"
#include "script/host.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/run_watch.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {
namespace {

std::string output;

std::string Argument(TCentralInterpretativeLayer& layer) {
  return layer.GetStackVar(0).Text();
}

// Compiles a text into a layer and runs its sections. Scripts print, and run other sections by name.
class Running : public testing::Test, public ScriptHost {
 protected:
  Running() {
    output.clear();
    SetHost(this);
    AddProgramFunction("_RESERVED_print", [](auto& layer) { output += Argument(layer) + " "; });
    AddProgramFunction("_RESERVED_run", [](auto& layer) {
      const std::string name = Argument(layer);
      // Goes over a copy of the list, because a section may end or add units. Every unit that has
      // the label runs it, inside the run that called.
      for (TInterpreter* unit : std::vector(layer.Units()))
        if (unit->LabelExists(name)) unit->ExecuteCodeAt(name);
    });
    AddProgramFunction("_RESERVED_clear", [](auto& layer) { layer.Clear(); });
    AddProgramFunction("_RESERVED_rebuild", [](auto& layer) {
      std::vector<std::string> messages;
      TInterpreter* unit = layer.SearchInterpreter(Argument(layer));
      const std::vector<std::string> source = {"unit " + unit->GetUnitName() + ";", "@global", "ENTRY: { }"};
      unit->firstLine = 0;
      unit->lastLine = -1;
      unit->YYParse(source, messages, "");
    });
  }
  // The layer is cleared while the fixture is still the host, so that whatever is reported then
  // has somewhere to go; the host must be unset before the fixture is gone.
  ~Running() override {
    layer_.Clear();
    SetHost(nullptr);
  }

  void ShowRunTimeError(const std::vector<std::string>& lines) override {
    for (const std::string& line : lines) listed_.push_back(ToUtf8(line));
  }
  bool AskToStop(const std::string&, const std::string& text, bool byEnter) override {
    ++questions_;
    stopsByEnter_ = byEnter;
    return stop_;
  }
  void Sound(Beep beep) override { beeps_ += beep == Beep::Warning ? "w" : "e"; }

  // Any message fails the test, so the scripts given here have to compile without one. Link comes
  // last, after all units of the text are known.
  void Compile(const std::string& text) {
    sources_.push_back(SplitLines(text));
    TCompiler compiler(layer_);
    if (!compiler.CompileStrings("test", sources_.back())) compiler.Compile();
    compiler.Link();
    for (const std::string& message : compiler.messages) ADD_FAILURE() << ToUtf8(message);
  }

  // What the section prints, or the error that reaches the caller.
  std::string Run(std::string_view label, std::string_view unit = "") {
    // The empty name finds the unit of a text without a unit line. An error's message comes after
    // what was printed before it.
    output.clear();
    try {
      layer_.SearchInterpreter(unit)->ExecuteCodeAt(label);
    } catch (const Exception& error) {
      output += ToUtf8(error.Message());
    }
    return output;
  }

  TCentralInterpretativeLayer layer_;
  std::vector<std::string> listed_;
  std::string beeps_;
  int questions_ = 0;
  bool stop_ = false;
  bool stopsByEnter_ = false;

 private:
  // A deque, so that a text compiled earlier stays in place when others are added.
  std::deque<std::vector<std::string>> sources_;
};

constexpr const char* kImports =
    "dllimport(\"\") reserved print(t as str);\n"
    "dllimport(\"\") reserved run(t as str);\n"
    "dllimport(\"\") reserved clear(); "
    "dllimport(\"\") reserved rebuild(t as str);\n";

TEST_F(Running, AnErrorNamesItsLineAndEveryCaller) {
  Compile(std::string("unit Main;\nuses Tools;\n") + kImports +
          "function half(n as int) as int {\n"  // 6
          "  return 100 / n;\n"
          "}\n"
          "@global\n"
          "function through(n as int) as int {\n"  // 10
          "  dim result = half(n);\n"
          "  return result;\n"
          "}\n"
          "EVENT: {\n"  // 14
          "  twice(0); return;\n"
          "}\n"
          "ENTRY: {\n"  // 17
          "  run(\"EVENT\");\n"
          "}\n"
          "@end\n"
          "unit Tools;\n"  // 21
          "uses Main;\n"
          "@global\n"
          "function twice(n as int) as int {\n"
          "  return through(n) * 2;\n"
          "}\n");
  EXPECT_EQ(Run("EVENT", "Main"), "test(7): 実行時エラー 0 で除算しようとしている。");
  EXPECT_EQ(listed_, (std::vector<std::string>{
                         "test(7): 実行時エラー 0 で除算しようとしている。", "test(11): 実行時エラー発生時の呼び出し元",
                         "test(25): 実行時エラー発生時の呼び出し元", "test(15): 実行時エラー発生時の呼び出し元",
                         "イベント呼び出し元: EVENT(test)"}));
  // Nothing is left behind.
  EXPECT_EQ(layer_.StackCount(), 0);
  EXPECT_EQ(layer_.currentInterpreter, nullptr);
  EXPECT_EQ(layer_.runDepth, 0);
  // From inside a run the first line reaches the outer one, as an error of its own.
  Run("ENTRY", "Main");
  // Five lines are left from the first Run, five come again from the inner EVENT and two from
  // ENTRY around it.
  EXPECT_EQ(listed_.size(), 5u + 5u + 2u);
}

TEST_F(Running, AnErrorInAnObjectIsToldOnce) {
  Compile(std::string("unit Broken();\n@global\ndim zero = 0, n = 0;\n"
                      "CONSTRUCT: {\n  n = 1 / zero; return;\n}\n"  // 5
                      "@end\nunit Nested();\n@global\n"
                      "CONSTRUCT: { dim more = use<Nested>(); return; }\n@end\nunit Main;\n") +
          "@global\n"
          "ENTRY: {\n  dim o = use<Broken>(); return;\n}\n"  // 15
          "DEEP: { dim o = use<Nested>(); return; }\n");
  EXPECT_EQ(Run("ENTRY", "Main"), "test(5): 実行時エラー 0 で除算しようとしている。");
  EXPECT_EQ(listed_, (std::vector<std::string>{
                         "test(5): 実行時エラー 0 で除算しようとしている。", "イベント呼び出し元: CONSTRUCT(test)",
                         "test(15): 実行時エラー発生時の呼び出し元", "イベント呼び出し元: ENTRY(test)"}));
  listed_.clear();
  // Nested makes another of itself in its own CONSTRUCT, so the error passes through many levels,
  // yet its message must stand in the list just once.
  EXPECT_EQ(Run("DEEP", "Main"), "test(10): 実行時エラー スタックオーバーフローによりプロセスを中断しました。");
  EXPECT_EQ(std::count_if(listed_.begin(), listed_.end(),
                          [](const std::string& line) { return line.find("オーバーフロー") != line.npos; }),
            1);
}

// value runs a section in the middle of an expression, and both reads of a around it must still
// give 1: 1 + 7 + 1 is 9. The exit in LEAVE ends ENTRY too, so the last print isn't reached, but
// it leaves no stop behind for the next run.
TEST_F(Running, RunsInsideRunsLeaveTheOuterOneWhole) {
  Compile(std::string(kImports) +
          "dim depth = 0;\n"
          "function value() as int { run(\"SILENT\"); return 7; }\n"
          "@global\n"
          "SILENT: { dim text = \"x\"; text += \"y\"; print(text); return; }\n"
          "LEAVE: { print(\"out\"); exit; }\n"
          "DEEPER: { depth++; run(\"DEEPER\"); return; }\n"
          "ENTRY: { dim a = 1; print(str(a + value() + a)); run(\"LEAVE\"); print(\"never\"); return; }\n"
          "COUNT: { print(str(depth)); }\n");
  EXPECT_EQ(Run("ENTRY"), "xy 9 out ");
  EXPECT_FALSE(layer_.stop);
  EXPECT_NE(Run("DEEPER").find("スタックオーバーフローによりプロセスを中断しました。"), std::string::npos);
  // depth counts the runs that began: 200 of them may be nested, and the next one is refused with
  // the overflow error.
  EXPECT_EQ(Run("COUNT"), "200 ");
}

// Recursion within a unit and gosub end with the error without asking; calls between units ask the
// host and go on if it doesn't want to stop. there(1500) makes 1500 calls to back and gets as many
// in return, well over the thousand, and ends by itself.
TEST_F(Running, EndlessRecursionEndsWithAMessage) {
  Compile(std::string("unit Main;\nuses Other;\n") + kImports +
          "@global\n"
          "function deeper(n as int) as int { return deeper(n + 1) + 1; }\n"
          "function there(n as int) { if (n > 0) back(n - 1); }\n"
          "ENTRY: { deeper(0); return; }\n"
          "SUB: { gosub SUB; return; }\n"
          "ACROSS: { there(1500); print(\"back\"); }\n"
          "@end\n"
          "unit Other;\nuses Main;\n"
          "@global\n"
          "function back(n as int) { there(n); }\n");
  const std::string overflow = "スタックオーバーフローによりプロセスを中断しました。";
  EXPECT_NE(Run("ENTRY", "Main").find(overflow), std::string::npos);
  EXPECT_EQ(listed_.size(), 1u + 1000 + 1 + 1);  // the error, its callers, that there are more, the section
  EXPECT_NE(Run("SUB", "Main").find(overflow), std::string::npos);
  // Between units the user is asked once, after a thousand calls.
  EXPECT_EQ(Run("ACROSS", "Main"), "back ");
  EXPECT_EQ(questions_, 1);
  stop_ = true;
  EXPECT_NE(Run("ACROSS", "Main").find(overflow), std::string::npos);
}

TEST_F(Running, TheUserEndsWhatGoesOnForEver) {
  stop_ = true;
  // Short enough that an endless loop soon leads to a question. The setting isn't part of the
  // fixture, so a test that depends on it sets its own.
  longestSilence = 0.1;
  Compile(std::string("unit Again();\n@global\nDESTRUCT: { dim next = use<Again>(); return; }\n@end\nunit Main;\n") +
          kImports +
          "@global\n"
          "LOOP: { run(\"INNER\"); print(\"never\"); return; }\n"  // 11
          "INNER: { while (1) {}\n"
          "}\n"
          "OBJECTS: { { dim first = use<Again>(); } print(\"never\"); return; }\n"
          "ENTRY: { print(\"alive\"); return; }\n");
  EXPECT_EQ(Run("LOOP", "Main"), "");
  EXPECT_EQ(listed_, std::vector<std::string>{"test(11): マクロを中断しました。"});
  // Here the end of each object makes the next one, so the endless part lies in DESTRUCT and not
  // in the section.
  EXPECT_EQ(Run("OBJECTS", "Main"), "");
  EXPECT_EQ(questions_, 2);
  EXPECT_TRUE(stopsByEnter_);
  EXPECT_EQ(Run("ENTRY", "Main"), "alive ");
}

TEST_F(Running, TheUserEndsWhatAsksHimForEver) {
  stop_ = true;
  // So long that silence can't be what leads to the question; here it is the endless row of
  // WatchedQuestions.
  longestSilence = 1000;
  AddProgramFunction("_RESERVED_ask", [](auto&) {
    const WatchedQuestion question;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  });
  Compile("dllimport(\"\") reserved ask();\n@global\nENTRY: { while (1) ask(); }\n");
  EXPECT_EQ(Run("ENTRY"), "");
  EXPECT_EQ(questions_, 1);
  EXPECT_FALSE(stopsByEnter_);  // by which he may have answered so far
}

TEST_F(Running, ScriptsTakeBackOnlyTheirOwnReferences) {
  Compile(std::string("unit Thing();\n") + kImports +
          "@global\n"
          "dim name = \"thing\";\n"
          "DESTRUCT: { print(\"end\"); return; }\n@end\nunit Main;\n" +
          kImports +
          "@global\n"
          "ENTRY: { { dim o = use<Thing>(); incref(o); decref(o); decref(o); decref(o); print(o.name); } "
          "print(\"after\"); return; }\n");
  // One incref allows one decref; the two others must not take the reference that o holds. So name
  // can still be read, and the object ends only with its block.
  EXPECT_EQ(Run("ENTRY", "Main"), "thing end after ");
}

// rebuild compiles Main while more and ENTRY are still running in it. Both finish with the old
// code; only the next Run meets the new, empty ENTRY.
TEST_F(Running, ASectionMayReplaceTheCodeItRunsIn) {
  Compile(std::string("unit Main;\n") + kImports +
          "dim kept = \"still \";\n"
          "function more(t as str) as str { rebuild(\"Main\"); return t + \"here\"; }\n"
          "@global\n"
          "ENTRY: { dim text = kept; print(more(text)); }\n");
  EXPECT_EQ(Run("ENTRY", "Main"), "still here ");
  EXPECT_EQ(Run("ENTRY", "Main"), "");
}

// clear takes away the units while an object, texts and two calls are still open. The run ends
// there without an error, nothing stays on the stack, and the layer can take new units afterwards.
TEST_F(Running, ASectionMayEndAllUnits) {
  Compile(std::string("unit Point();\n@global\ndim n = 1;\n@end\nunit Main;\n") + kImports +
          "dim kept as use<Point>;\n"
          "function deeper(t as str) as str { dim p = use<Point>(); clear(); print(\"never\"); return t; }\n"
          "@global\n"
          "ENTRY: { dim text = \"a\"; print(text + deeper(text)); return; }\n");
  EXPECT_EQ(Run("ENTRY", "Main"), "");
  EXPECT_TRUE(layer_.Units().empty());
  EXPECT_EQ(layer_.StackCount(), 0);
  Compile("@global\nENTRY: { }\n");
  EXPECT_EQ(layer_.Units().size(), 1u);
}

// In ENTRY, b is a second holder of the same object, so its change shows in a, and the end of the
// inner block ends nothing. end:ab comes only after kept, when a goes too.
TEST_F(Running, ObjectsEndWithTheirLastHolder) {
  Compile(std::string("unit Node();\n") + kImports +
          "@global\n"
          "dim next as use<Node>;\n"
          "dim name as str;\ndim zero = 0;\n"
          "CONSTRUCT: { print(\"new\"); return; }\n"
          "DESTRUCT: { print(\"end:\" + name); if (name == \"bad\") print(str(1 / zero)); return; }\n"
          "@end\n"
          "unit Chain();\n"
          "@global\n"
          "dim next as use<Chain>;\n"
          "@end\n"
          "unit Main;\n" +
          kImports +
          "@global\n"
          "ENTRY: {\n"
          "  dim a = use<Node>();\n"
          "  a.name = \"a\";\n"
          "  { dim b = a; b.name += \"b\"; }\n"
          "  print(\"kept\"); return;\n"
          "}\n"
          "BAD: { { dim a = use<Node>(); a.name = \"bad\"; } print(\"on\"); return; }\n"
          "LONG: {\n"
          "  dim first = use<Chain>();\n"
          "  for (dim i = 0; i < 50000; i++) { dim node = use<Chain>(); node.next = first; first = node; }\n"
          "  return;\n"
          "}\n"
          "RING: {\n"
          "  dim a = use<Chain>();\n"
          "  a.next = a;\n"
          "  dim b = dupfrom a;\n"
          "  print(str(b.next == b) + str(b.next == a));\n"
          "  a.next = nil;\n"
          "  b.next = nil;\n"
          "}\n");
  const std::string printed = Run("ENTRY", "Main");
  EXPECT_NE(printed.find("kept end:ab "), std::string::npos) << printed;
  // An error at the end of an object is listed; whoever let go of it doesn't notice.
  EXPECT_NE(Run("BAD", "Main").find("on "), std::string::npos);
  ASSERT_FALSE(listed_.empty());
  EXPECT_NE(listed_[0].find("0 で除算"), std::string::npos);
  // Letting go of first ends 50001 objects one through another; ending each inside the end of the
  // one before would go as deep as the chain.
  EXPECT_EQ(Run("LONG", "Main"), "");
  // The copy of an object that points to itself points to the copy, not to the original, hence 1
  // and 0. Setting next to nil breaks both rings, so that the objects can end.
  EXPECT_EQ(Run("RING", "Main"), "10 ");
}

TEST_F(Running, UnitsEndTogetherWithObjectsThatHoldEachOther) {
  Compile(std::string("unit A();\n@global\ndim other as use<A>;\n@end\nunit C;\n") + kImports +
          "@global\nENTRY: { dim a = use<A>(); dim b = use<A>(); a.other = b; b.other = a; return; }\n"
          "FINALIZE: { print(\"bye\"); }\n");
  // a and b hold each other and so outlive the section; DestroyAll has to end them with their
  // units. FINALIZE still runs, one warning sounds, and numbering starts at 0 again.
  Run("ENTRY", "C");
  output.clear();
  layer_.DestroyAll();
  EXPECT_EQ(output, "bye ");
  EXPECT_TRUE(layer_.Units().empty());
  EXPECT_EQ(beeps_, "w");
  EXPECT_EQ(layer_.NewInterpreter()->unitId, 0);
}

// Heir inherits from Base and User makes one, so both stop being executable when Base goes, while
// Alone, which names neither, stays. The number that Base had is given out again.
TEST_F(Running, WhatAUnitLosesItCannotUse) {
  Compile(
      "unit Base();\n@global\ndim n = 5;\n@end\n"
      "unit Heir(Base);\n@global\n@end\n"
      "unit User;\n@global\nENTRY: { dim b = use<Base>(); }\n@end\n"
      "unit Alone;\n@global\nENTRY: { }\n");
  TInterpreter* heir = layer_.SearchInterpreter("Heir");
  TInterpreter* user = layer_.SearchInterpreter("User");
  EXPECT_TRUE(heir->GetExecutableStrictly() && user->GetExecutableStrictly());
  const int id = layer_.SearchInterpreter("Base")->unitId;
  layer_.DestroyInterpreters({layer_.SearchInterpreter("Base")});
  EXPECT_FALSE(heir->GetExecutableStrictly());
  EXPECT_FALSE(user->GetExecutableStrictly());
  EXPECT_TRUE(layer_.SearchInterpreter("Alone")->GetExecutableStrictly());
  EXPECT_EQ(layer_.NewInterpreter()->unitId, id);
}

TEST_F(Running, FunctionsKeepTheirNumbersWhenTheirUnitIsCompiledAgain) {
  Compile(std::string("unit Tools;\n@global\nfundef Work() as int;\nfunction one() as int { return 1; }\n@end\n") +
          "unit Main;\nuses Tools;\n" + kImports +
          "dim work as fun<Work>;\n@global\n"
          "SET: { work = one; return; }\nENTRY: { print(str(work())); }\n");
  EXPECT_NE(Run("ENTRY", "Main").find("関数型参照変数の値が無効"), std::string::npos);
  Run("SET", "Main");
  EXPECT_EQ(Run("ENTRY", "Main"), "1 ");
  std::vector<std::string> messages;
  // Compiles Tools alone, so work in Main keeps what SET gave it.
  const auto compile = [&](const std::string& function) {
    TInterpreter* tools = layer_.SearchInterpreter("Tools");
    tools->firstLine = 0;
    tools->lastLine = -1;
    const std::vector<std::string> source = SplitLines("unit Tools;\n@global\nfundef Work() as int;\n" + function);
    tools->YYParse(source, messages, "");
  };
  // one now stands second, behind other. The variable must follow the function and give 2, not the
  // place and give 3.
  compile("function other() as int { return 3; } function one() as int { return 2; } const k = 1;");
  EXPECT_EQ(Run("ENTRY", "Main"), "2 ");
  // With one gone, the variable becomes invalid rather than falling to other.
  compile("function other() as int { return 3; }");
  EXPECT_NE(Run("ENTRY", "Main").find("関数型参照変数の値が無効"), std::string::npos);
  EXPECT_TRUE(messages.empty());
}

}  // namespace
}  // namespace vexlor::SessionInterpreter
