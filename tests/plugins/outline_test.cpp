/*
 * Feeds short pieces of source text to an Outline, one line at a time, and compares what it
 * reports with lists written by hand. A row of the table gives the text, the expected reports and,
 * where the defaults won't do, a function that changes the options. Read puts headings and
 * comments into one list, so their order counts as well as their wording. The rows share nothing:
 * options and outline are made anew for each.
 */
#include "cppoutline/outline.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAreArray;

namespace {

// The text is taken from a literal up to its first zero byte, so a case can't hold one.
struct Case {
  const char* name;
  std::string_view text;
  std::vector<std::string> headings;  // "row text"
  void (*change)(Outline::Options& options) = [](Outline::Options&) {};
};

std::vector<std::string> Read(std::string_view text, const Outline::Options& options) {
  std::vector<std::string> headings;
  // Both callbacks write into one list: "int x; // c" gives "0 int x;" and then "0 comment 7", as
  // the comment begins at byte 7.
  Outline outline(
      options, [&](int row, const std::string& heading) { headings.push_back(std::to_string(row) + " " + heading); },
      [&](int row, int byte) { headings.push_back(std::to_string(row) + " comment " + std::to_string(byte)); });
  for (int row = 0; !text.empty(); ++row) {
    // The last line may lack its break: find then gives npos, substr takes all that is left and
    // the text becomes empty, which ends the loop. A break at the very end adds no empty row.
    const std::size_t end = text.find('\n');
    outline.Line(row, text.substr(0, end));
    text.remove_prefix(end == text.npos ? text.size() : end + 1);
  }
  return headings;
}

// A heading has the row where its statement begins and, with the default options, ends just before
// the brace. So "int main(int argc,\n\t\tchar* argv[])\n{" is reported in row 0, with the break
// and the tabs drawn together to one blank and another blank left at the end.
const Case cases[] = {
    {"a statement over lines", "int main(int argc,\n\t\tchar* argv[])\n{\n}", {"0 int main(int argc, char* argv[]) "}},
    {"members",
     "class A : public B {\n  void f() {\n    if (x) {}\n  }\npublic:\n  int g() { return 1; }\n};",
     {"0 class A : public B ", "1   void f() ", "5   int g() "}},
    {"no members",
     "class A {\n  void f() {}\n};\nint g() {}",
     {"0 class A ", "3 int g() "},
     [](Outline::Options& options) { options.AnalyzeClassAndStruct = false; }},
    {"a function that gives a structure",
     "struct point* find(int x) {\n  if (x) {\n  }\n}\nstruct a b = {\n  {1}, {2}\n};",
     {"0 struct point* find(int x) ", "4 struct a b = "}},
    {"linkage",
     "extern \"C\" {\nvoid f() {}\n}\nextern \"C\" void g() {\n  h() {}\n}",
     {"0 extern \"C\" ", "1 void f() ", "3 extern \"C\" void g() "}},
    {"declarations and comments",
     "int x; // c\n/* {\n*/ void f(); typedef int y;",
     {"0 int x;", "0 comment 7", "1 comment 0", "2 void f();", "2 typedef int y;"},
     [](Outline::Options& options) { options.IncludePrototypes = true; }},
    {"strings",
     "const char* a = \"{ // \\\"\"; char b = '{';\nauto c = R\"x(}{\n{)x\"; int n = 1'000;\nvoid f() {}",
     {"3 void f() "}},
    {"verbatim strings", "var a = @\"c:\\\"; var b = @\"say \"\"{\"\" {\n{\"; void f() {}", {"1 void f() "}},
    {"directives", "#define X { \\\n  { void no() {\n#error don't\nvoid f() {}", {"3 void f() "}},
    {"a brace in each branch",
     "#ifdef A\nvoid f(int a) {\n#else\nvoid f() {\n#endif\n}\nvoid g() {\n}",
     {"1 void f(int a) ", "3 void f() ", "6 void g() "}},
    {"a brace not closed yet",
     "namespace n {\nvoid f() {\n  if (a) {\n}\nvoid g() {\n}\n}\nvoid h() {}",
     {"0 namespace n ", "1 void f() ", "4 void g() ", "7 void h() "}},
    {"a function not closed yet",
     "void f() { if (a) {\nvoid g(int a)\n{\nif (a) {\n}\nelse if (b(a)) {\n}\n}\nstatic int* h() {\nint i() {}",
     {"0 void f() ", "1 void g(int a) ", "8 static int* h() ", "9 int i() "}},
    {"bytes of no text", "\x01\nvoid f() {}\n\x1b\x01 {\n}", {"1 void f() "}},
    {"braces too many", "}\n}}\nvoid f() {}\n)]>}\nvoid g() {}", {"2 void f() ", "4 void g() "}},
    {"values in braces",
     "Box::Box() : a{1}, b{} {\n}\nint x{2};\nvoid f(Box b = {}) {\n}",
     {"0 Box::Box() : a{1}, b{} ", "3 void f(Box b = {}) "}},
    {"labels",
     "class A {\n  Q_OBJECT\n public:\n  int a : 3;\n  enum : int { b };\n};",
     {"0 class A ", "1   public:", "4   enum : int "},
     [](Outline::Options& options) { options.IncludeClassScopes = true; }},
    {"excluded words",
     "  static void g() {}\nvoid f() {}",
     {"1 void f() "},
     [](Outline::Options& options) { options.ExcludePrefix = {"static"}; }},
    {"properties",
     "class A {\n__property int Size = {read=FSize};\n};",
     {"0 class A ", "1 __property int Size = {read=FSize};"},
     [](Outline::Options& options) { options.IncludePrototypes = true; }},
    {"ends and enclosing classes",
     "namespace app {\n  class Box {\n    int size() const;\n  };\n}",
     {"0 namespace app { // begin-of namespace app", "1   class Box { @ namespace app // begin-of class Box",
      "2     int size() const; @ class Box @ namespace app", "3   } @ namespace app // end-of class Box",
      "4 } // end-of namespace app"},
     [](Outline::Options& options) {
       // With these three a closing brace gets a heading too, and the names behind "@" go from the
       // innermost scope outwards: "@ class Box @ namespace app".
       options.IncludePrototypes = options.IncludeBraceBrackets = options.VerboseMemberStructure = true;
     }},
    // The second byte of this character is a backslash.
    {"Japanese texts", "const char* a = \"\x95\x5C\"; void \x95\x5C() {}", {"0 void \x95\x5C() "}},
};

TEST(Outline, FindsHeadings) {
  for (const Case& one : cases) {
    Outline::Options options;
    one.change(options);
    EXPECT_THAT(Read(one.text, options), ElementsAreArray(one.headings)) << one.name;
  }
}

}  // namespace
