/*
 * Holds a table of the ways in which tools write a place in a file, and draws two things from it.
 * DefaultRegExpTagJumpList joins the patterns that find the place. ErrorRecognizer takes the error
 * patterns instead, behind the words it is given, and tries them on each message until one
 * matches. The two are independent: a message can name a place without being an error. The table
 * is constant, while a recognizer changes with use, since it drops an expression that has run into
 * the limit of the regex engine.
 */
#include "picking/message_forms.h"

#include "foundation/reg_exp.h"
#include "foundation/text_helpers.h"
#include "platform/text.h"

namespace vexlor {

namespace {

// file(line): message
constexpr char InParentheses[] = R"(/^([^\(]+|[^:]+?)\(([0-9]+(?=\)[ \t]?:))\)[ \t]?:(.*)$/$1\n$2\n/)";
// file(line,column): message
constexpr char InParenthesesWithColumn[] =
    R"(/^[ \t]*([^\(:]+|[A-Za-z]:[^\(:]+)\(([0-9]+),([0-9]+)[^\)]*\)[ \t]?: .*$/$1\n$2:$3\n/)";
// file:line:column: message, where some tools write something in front
constexpr char BehindColons[] =
    "/^(?:"
    R"(In file included from | +from )"
    R"(|CMake [^:]* at )"
    R"(|[^\s:]*ld: )"
    R"(|vet: )"
    R"(|thread .* panicked at (?:'.*', )?)"
    R"(| +(?=\S+_test\.go:))"
    R"(|lua[^\s:]*: |\t(?=\S+:[0-9]+: in ))"
    ")?"
    R"(([^\s:][^:]*\.[^\s:.\/]+|[^\s:]*\/[^\s:.\/]+|[Mm]akefile))"
    R"(:([0-9]+)(?::([0-9]+))?(?:[:,]| \().*$/$1\n$2:$3\n/)";
// File "file", line 5
constexpr char OfPython[] = R"x(/^ *File "([^"]+)", line ([0-9]+).*$/$1\n$2\n/)x";
// file: line 5: message
constexpr char OfShells[] = R"(/^([^\s:][^:]*\.[^\s:.\/]+|[^\s:]*\/[^\s:.\/]+): (?:[^\s:]+ )?([0-9]+): .*$/$1\n$2\n/)";
// "file", line 5: message
constexpr char InQuotes[] = R"x(/^"([^"]+\.[^"\s.\/]+)",(?: line )?([0-9]+)[: ].*$/$1\n$2\n/)x";
// message at file line 5.
constexpr char OfPerl[] = R"(/^.* at (\S+) line ([0-9]+)[.,].*$/$1\n$2\n/)";
// message in file on line 5
constexpr char OfPhp[] = R"(/^.* in (\S.*) on line ([0-9]+)$/$1\n$2\n/)";
// file:line and nothing else
constexpr char OfNode[] = R"(/^((?:file:\/\/)?\/[^:]+\.[cm]?[jt]sx?):([0-9]+)$/$1\n$2\n/)";
// --> file:line:column
constexpr char BehindAnArrow[] = R"(/^ *--> (.+):([0-9]+):([0-9]+)$/$1\n$2:$3\n/)";

constexpr MessageForm Forms[] = {
    {.tool = "compilers of other systems",
     .place = InParentheses,
     .example = "src/main.c(120): error C2065: 'x'",
     .file = "src/main.c",
     .line = 120},
    {.tool = "cross compilers with numbered errors",
     .place = InParentheses,
     .example = "main.c(5):E0520020:Identifier \"x\" is undefined",
     .file = "main.c",
     .line = 5,
     .error = uR"(/\([0-9]+\):[CEF][0-9]{7}:/)"},
    {.tool = "C# and TypeScript",
     .place = InParenthesesWithColumn,
     .example = "src/app.ts(12,5): error TS2304: Cannot find name 'x'.",
     .file = "src/app.ts",
     .line = 12,
     .column = 5},
    {.tool = "gcc, clang and many others",
     .place = BehindColons,
     .example = "lib/a.c:5:10: error: expected ';' before '}' token",
     .file = "lib/a.c",
     .line = 5,
     .column = 10},
    {.tool = "cmake",
     .place = BehindColons,
     .example = "CMake Error at lib/CMakeLists.txt:2 (message):",
     .file = "lib/CMakeLists.txt",
     .line = 2},
    {.tool = "make",
     .place = BehindColons,
     .example = "Makefile:3: *** missing separator.  Stop.",
     .file = "Makefile",
     .line = 3,
     .error = uR"(/:[0-9]+: \*\*\* /)"},
    {.tool = "the linker",
     .place = BehindColons,
     .example = "/usr/bin/ld: lib/a.c:2: undefined reference to `f'",
     .file = "lib/a.c",
     .line = 2,
     .error = u"/undefined reference|定義されていない参照/"},
    {.tool = "TeX",
     .place = BehindColons,
     .example = "./a.tex:3: Undefined control sequence.",
     .file = "./a.tex",
     .line = 3,
     .error = u"/[.]tex:[0-9]+: /"},
    {.tool = "Go",
     .place = BehindColons,
     .example = "./x.go:12:3: undefined: y",
     .file = "./x.go",
     .line = 12,
     .column = 3,
     .error = u"/[.]go:[0-9]+:[0-9]+: /"},
    {.tool = "Go's tests",
     .place = BehindColons,
     .example = "vet: ./x.go:7:14: undeclared name: y",
     .file = "./x.go",
     .line = 7,
     .column = 14},  // an error by the expression above
    {.tool = "Go's tests, of a result",
     .place = BehindColons,
     .example = "    x_test.go:12: got 1, want 2",
     .file = "x_test.go",
     .line = 12,
     .error = u"/^ +[^ :]+_test[.]go:[0-9]+: /"},
    {.tool = "Rust's programs and tests",
     .place = BehindColons,
     .example = "thread 'main' panicked at src/main.rs:4:5:",
     .file = "src/main.rs",
     .line = 4,
     .column = 5,
     .error = u"/^thread .* panicked at /"},
    {.tool = "Rust before 1.73",
     .place = BehindColons,
     .example = "thread 'main' panicked at 'index: 5', src/main.rs:4:5",
     .file = "src/main.rs",
     .line = 4},
    {.tool = "Lua",
     .place = BehindColons,
     .example = "lua5.4: lib/a.lua:7: attempt to index a nil value (local 'x')",
     .file = "lib/a.lua",
     .line = 7,
     .error = u"/^lua[^ :]*: [^:]+:[0-9]+: /"},
    {.tool = "Python, which says below the places what is wrong there",
     .place = OfPython,
     .example = "  File \"a.py\", line 7, in <module>",
     .file = "a.py",
     .line = 7,
     .error = u"/^ *File \".+\", line [0-9]/"},
    {.tool = "bash",
     .place = OfShells,
     .example = "./a.sh: line 3: x: command not found",
     .file = "./a.sh",
     .line = 3,
     .error = uR"(/^[^:]+: [^\s:]+ [0-9]+: /)"},
    // Tables and logs may have the same form without the second part.
    {.tool = "sh",
     .place = OfShells,
     .example = "./a.sh: 3: x: not found",
     .file = "./a.sh",
     .line = 3,
     .error = u"/^[^:]+: [0-9]+: (?:.+: |Bad substitution)/"},
    {.tool = "cross compilers",
     .place = InQuotes,
     .example = "\"lib/a.c\", line 5: Error:  #20: identifier \"x\" is undefined",
     .file = "lib/a.c",
     .line = 5},
    {.tool = "other cross compilers",
     .place = InQuotes,
     .example = "\"lib/a.c\",5  Error[Pe020]: identifier \"x\" is undefined",
     .file = "lib/a.c",
     .line = 5},
    {.tool = "Perl",
     .place = OfPerl,
     .example = "Can't locate object method \"x\" via package \"y\" at lib/a.pl line 3.",
     .file = "lib/a.pl",
     .line = 3,
     .error = u"/ at [^ ]+ line [0-9]+[.,]/"},
    {.tool = "PHP",
     .place = OfPhp,
     .example = "  thrown in /srv/a.php on line 7",
     .file = "/srv/a.php",
     .line = 7,
     .error = u"/^ +thrown in /"},
    {.tool = "Node.js, which says below the place what is wrong there",
     .place = OfNode,
     .example = "file:///srv/a%20b.mjs:2",
     .file = "/srv/a b.mjs",
     .line = 2,
     .error = uR"(/^(?:file:\/\/)?\/[^:]+[.][cm]?[jt]sx?:[0-9]+$/)"},
    {.tool = "Rust",
     .place = BehindAnArrow,
     .example = "error[E0425]: cannot find value `y` in this scope\n  --> src/main.rs:14:9",
     .file = "src/main.rs",
     .line = 14,
     .column = 9,
     .error = u"/^ *--> /",
     .above = u"/^error/"},
};

}  // namespace

// The span looks into constant storage and stays valid as long as the program runs.
std::span<const MessageForm> MessageForms() {
  return Forms;
}

// The text is built at the first call and kept, so later calls return the same one. It has ten
// lines, one for each different place in the table, with no line break behind the last.
const std::string& DefaultRegExpTagJumpList() {
  static const std::string list = [] {
    std::string places;
    const char* last = nullptr;
    // This compares addresses, not characters. Rows share a place by naming the same constant; a
    // copy of its text in a row could be listed again.
    for (const MessageForm& form : Forms)
      if (form.place != last) {
        if (last) places += "\r\n";
        places += last = form.place;
      }
    return places;
  }();
  return list;
}

// The given words come before the expressions of the table, and IsError tries them in this order.
ErrorRecognizer::ErrorRecognizer(const std::string& words) {
  for (const std::string& word : SplitText(words, ';', '\\')) {
    // Nothing between two semicolons is no word: error;;warning adds two expressions.
    if (word.empty()) continue;
    // A broken word is left out alone, and those behind it are still read.
    try {
      expressions_.push_back({word, RegexOfPattern(word), {}});
    } catch (const ERegexError&) {  // a broken one finds nothing
    }
  }
  // Unlike the words above, these are compiled without a catch, so an expression in a new row must
  // be a valid one, or no recognizer can be made. A row without an error expression adds nothing
  // here.
  for (const MessageForm& form : Forms) {
    if (!form.error) continue;
    const std::string text = FromUnicode(form.error);
    // The text is kept beside the compiled expression because IsError finds by it what to drop,
    // and GivenUp returns it.
    expressions_.push_back({text, RegexOfPattern(text), {}});
    if (form.above) expressions_.back().above = RegexOfPattern(FromUnicode(form.above));
  }
}

// Each call writes to match_ and givenUp_ and may shorten expressions_, so two threads can't use
// one recognizer at the same time. GivenUp tells only about the latest call.
bool ErrorRecognizer::IsError(std::string_view message, std::string_view above) {
  givenUp_.clear();
  const auto finds = [&](const Expression& expression) {
    try {
      // The message above is looked at only when this one matches. The line "  -->
      // src/main.rs:14:9" counts by the last row of the table below "error[E0425]: ...", but not
      // below a line that begins with "warning".
      return expression.regex.Search(message, 0, match_) &&
             (!expression.above || expression.above->Search(above, 0, match_));
    } catch (const ERegexLimit&) {
      // The text is copied, as the expression itself is erased below. The search then goes on with
      // the next expression, so the message can still prove to be an error.
      givenUp_ = expression.text;
    } catch (const ERegexError&) {  // some prove broken only here
    }
    return false;
  };
  const bool found = std::ranges::any_of(expressions_, finds);
  // Erasing waits until any_of is through, since it moves the elements of the vector that is being
  // read. It goes by the text, so a word that was given twice disappears altogether.
  if (!givenUp_.empty())
    std::erase_if(expressions_, [this](const Expression& expression) { return expression.text == givenUp_; });
  return found;
}

}  // namespace vexlor
