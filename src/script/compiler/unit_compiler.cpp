#include "script/compiler/unit_compiler.h"

#include <utility>

#include "foundation/text_helpers.h"
#include "script/compiler/grammar.h"
#include "script/compiler/scopes.h"
#include "script/layer.h"

namespace vexlor::SessionInterpreter {
namespace {

bool BeginsDeclaration(int token) {
  return token == '@' || (token >= T_UNIT && token <= T_PROPERTY && (token < T_CDECL || token > T_RESERVED));
}

// Whether a ";" must come before the next declaration.
bool MayEndDeclaration(int token) {
  return (token >= T_IDENT && token <= T_FLOAT) || (token >= T_INT && token <= T_STR) || token == ')' || token == ']' ||
         token == '>';
}

}  // namespace

UnitCompiler::UnitCompiler(TInterpreter& unit)
    : ExpressionCompiler(unit),
      lexer_(*unit.FYYTransition->source, unit.FYYTransition->line, unit.firstLine + 1, *this) {}

void UnitCompiler::Compile(const std::string& inlineUses) {
  line_ = nextLine_ = lexer_.Line();
  for (size_t begin = 0; begin < inlineUses.size();) {
    size_t end = std::min(inlineUses.find(',', begin), inlineUses.size());
    std::string name = Trim(std::string_view(inlineUses).substr(begin, end - begin));
    begin = end + 1;
    if (name.empty() && begin > inlineUses.size()) break;
    if (TInterpreter* used = unit_.EntryUses(name))
      Emit(unit_.life & LIFE_GLOBAL_SESSION ? OP_USES_GLOBAL : OP_USES_LOCAL, used);
    else
      Error(u"インライン参照ユニット `", name, u"' が解決できない。");
  }
  script_parse(*this);

  // The text of a template is kept for its instances; here only its end is looked for.
  if (unit_.templateKind != 1) return;
  SCRIPT_STYPE value;
  for (int token = lexer_.Next(value); token != 0;) {
    bool directive = token == '@';
    token = lexer_.Next(value);
    if (!directive || token != T_IDENT || *value.name != "end") continue;
    unit_.lastLine = lexer_.Line();
    return;
  }
}

// Behind a syntax error in a block the next token is the one that closes it: what the parser would make of the rest
// are false errors.
int UnitCompiler::NextToken(SCRIPT_STYPE& value) {
  line_ = nextLine_;
  if (ended_) misread_ = false;
  if (declares_) quiet_ = false;
  lexer_.textsEndWithLine = skipping_;
  int token;
  do {
    const int again = std::exchange(outside_, 0);
    token = again ? again : lexer_.Next(value);
    if (token == '{') ++openBraces_;
    if (token == '}' && openBraces_ > 0) --openBraces_;
    // Directives and functions stand outside every block, so braces are missing.
    if ((token == '@' || (token == T_FUNCTION && (skipping_ || again))) && openBraces_ > 0) {
      if (!again && !skipping_ && !misread_) Report(FromUnicode(u"文法が間違っている。"), lexer_.Line());
      outside_ = token;
      --openBraces_;
      token = '}';
    }
  } while (skipping_ && openBraces_ > 0 && !outside_ && token != 0);
  skipping_ = false;
  nextLine_ = lexer_.Line();
  errorLine_ = needsEnd_ ? line_ : nextLine_;
  if (openBraces_ == 0 && needsEnd_ && BeginsDeclaration(token)) {
    if (!misread_) Report(FromUnicode(u"文法が間違っている。"), errorLine_);
    misread_ = true;
    outside_ = std::exchange(token, ';');
  }
  declares_ = openBraces_ == 0 && token != T_DIM && BeginsDeclaration(token);
  needsEnd_ = !std::exchange(directive_, token == '@') && MayEndDeclaration(token);
  ended_ = token == ';' || token == '}';
  return token;
}

void UnitCompiler::SyntaxError(const char* message) {
  skipping_ = openBraces_ > 0;
  if (misread_) return;
  if (lexer_.OpenComment() > 0) return Report(FromUnicode(u"コメントが閉じられていない。"), lexer_.OpenComment());
  bool overflow = std::string_view(message) == "memory exhausted";
  Report(overflow ? "parser stack overflow" : FromUnicode(u"文法が間違っている。"), errorLine_);
  // What follows of a declaration isn't code of its own.
  if (blocks_.empty() && !ended_) quiet_ = true;
}

// The parser has given up whatever was open: the next ones are unit-level items again.
void UnitCompiler::Recover() {
  unit_.YYClearAutoVariables();
  unit_.YYCurrentFuncEnd();
  unit_.FYYTransition->jumps.clear();
  unit_.FYYTransition->switches.clear();
  blocks_.clear();
  untyped_.clear();
  evaluations_.clear();
  evaluating_ = false;
}

const std::string* UnitCompiler::InternName(std::string_view name) {
  return layer_.InternName(name);
}

ScriptString* UnitCompiler::InternText(std::string text) {
  return unit_.MakePoolString(text);
}

void UnitCompiler::LexicalError(const std::string& message) {
  if (skipping_) return;
  Report(message, lexer_.Line());
  misread_ = true;
}

}  // namespace vexlor::SessionInterpreter
