#include <algorithm>
#include <charconv>
#include <cmath>

#include "script/compiler/expressions.h"
#include "script/compiler/lexer.h"
#include "script/layer.h"
#include "script/type_codes.h"

// Other units that a unit names. They come in any order: one that isn't compiled yet puts this unit off to the next
// pass instead of being an error.
namespace vexlor::SessionInterpreter {
namespace {

// A template may ask for itself with ever new arguments.
constexpr int kMostTemplateInstances = 1000;
constexpr size_t kLongestUnitName = 4096;

}  // namespace

// The first time that a unit is compiled, others may still be missing: it is compiled again, and tells its errors then.
void ExpressionCompiler::Defer() {
  unit_.state |= UNIT_DEFERRED | UNIT_SILENT | UNIT_NOT_RUNNABLE;
}

// What the other unit declares isn't all known before it is compiled.
void ExpressionCompiler::AwaitUnit(const TInterpreter& other) {
  if (&other != &unit_ && !(other.state & UNIT_RESOLVED) && FirstAttempt()) Defer();
}

// A constant as it stands in the name and in the text of a template's instance.
std::string ExpressionCompiler::ConstantText(const Operand& value) {
  if (value.Type == TYPE_CHAR) {
    const auto code = static_cast<unsigned char>(value.Char);
    if (code > ' ' && code < 0x7F && code != '\'' && code != '\\') return std::string("'") + value.Char + "'";
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    return std::string("'\\x") + kDigits[code >> 4] + kDigits[code & 15] + "'";
  }
  if (value.Type == TYPE_FLOAT) {
    char digits[32];
    std::string text(digits, std::to_chars(digits, std::end(digits), value.Float).ptr);
    if (!std::isfinite(value.Float)) return value.Float < 0 ? "-9.9e+99" : "9.9e+99";
    // Without a point it would be a whole number.
    if (text.find('.') == text.npos) text.insert(std::min(text.find('e'), text.size()), ".0");
    return text;
  }
  if (value.Type != TYPE_STRING) {
    INTTYPEDATA text = ToValue(value).ToString();
    std::string result = text.Text();
    ReleaseCell(text);
    return result;
  }
  return Quoted(value.String->text);
}

std::string ExpressionCompiler::TemplateArgumentText(const TemplateArgument& argument) {
  if (argument.value)
    return argument.value->constant || argument.value->type.type == TYPE_STRING
               ? ConstantText(argument.value->code.first->value)
               : "";
  static constexpr const char* kNames[] = {"", "chr", "int", "flt", "str", "int[]", "flt[]", "str[]"};
  FUNCPARAMTYPE range = ParamRange(argument.type);
  if (!range) return kNames[argument.type];
  bool array = range == PARAM_FUNCARRAY || range == PARAM_USEARRAY;
  std::string name;
  if (range >= PARAM_USE) {
    if (const TInterpreter* unit = layer_.GetInterpreterById(ReferenceId(argument.type)))
      name = "use<" + unit->GetUnitName() + ">";
  } else if (const TEntriedFunc* function = layer_.GetFuncById(ReferenceId(argument.type))) {
    name = "fun<" + function->unit->GetUnitName() + "." + function->name + ">";
  }
  return array ? name + "[]" : name;
}

// The name of the unit that is meant; a template's instance is asked for. "" after an error.
std::string ExpressionCompiler::FullUnitName(const UnitReference& unit) {
  const std::string& name = *unit.name;
  if (!unit.arguments) return name;
  std::vector<std::string> arguments;
  for (const TemplateArgument* argument = unit.arguments; argument; argument = argument->next) {
    arguments.push_back(TemplateArgumentText(*argument));
    if (!arguments.back().empty()) continue;
    Error(u"ユニット ", name, u" の ", static_cast<int>(arguments.size()), u" 番目の特化テンプレート引数の型が不明。");
    return {};
  }
  std::string fullName = TCentralInterpretativeLayer::MakeTemplateUnitName(name, arguments);
  if (!layer_.SearchInterpreter(fullName)) {
    const auto& units = layer_.Units();
    if (fullName.size() > kLongestUnitName || std::count_if(units.begin(), units.end(), [](TInterpreter* unit) {
                                                return unit->templateKind == 2;
                                              }) >= kMostTemplateInstances) {
      Error(u"テンプレートの特化が多すぎる。");
      return {};
    }
    layer_.AddTemplateRequest(name, arguments);
  }
  if (const TInterpreter* definition = layer_.SearchInterpreter(name + "<>")) {
    int parameters = definition->GetTemplateArgCount(), count = static_cast<int>(arguments.size());
    if (count > parameters) Error(u"ユニット ", name, u" への特化テンプレート引数が多すぎる。");
    if (count < parameters) Error(u"ユニット ", name, u" への特化テンプレート引数が足りない。");
  }
  return fullName;
}

// A unit that a script compiles while it runs keeps alive what it uses.
void ExpressionCompiler::KeepUsedUnit(TInterpreter* used) {
  if (!(unit_.life & LIFE_DYNAMIC)) return;
  TPoolVariable* holder = unit_.MakePoolVariable(std::string(), true);
  holder->Assign(INTTYPEDATA::OfInterpreter(used));
  holder->flags |= VARIABLE_TYPED;
}

// An object unit that a type, a base or a call names; null when it isn't there.
TInterpreter* ExpressionCompiler::ResolveUnit(const UnitReference& reference) {
  std::string name = FullUnitName(reference);
  TInterpreter* unit = !name.empty() && unit_.EntryInlineUse(name) ? layer_.SearchInterpreter(name) : nullptr;
  if (!unit) {
    if (FirstAttempt())
      Defer();
    else if (!name.empty())
      Error(u"検出できないユニット ", name, u" は、存在しないか、参照状況が交差している。");
    return nullptr;
  }
  KeepUsedUnit(unit);
  bool unread = unit != &unit_ && unit->GetPackages()->code.size() == 0;  // a new instance of a template
  if (unit->state & UNIT_OBJECTIFIED || unread)
    AwaitUnit(*unit);
  else
    Error(u"ユニット ", name, u" は、オブジェクト化されていない為、利用できない。");
  return unit;
}

FUNCPARAMTYPE ExpressionCompiler::ObjectTypeCode(const UnitReference& reference) {
  const TInterpreter* unit = ResolveUnit(reference);
  return unit ? PARAM_USE + unit->unitId : PARAM_NONE;
}

// A function type; `reference` names the unit that has it when that is another one.
FUNCPARAMTYPE ExpressionCompiler::FunctionTypeCode(const UnitReference* reference, const std::string& name) {
  VisitedUses visited;
  const TEntriedFunc* function = nullptr;
  if (!reference) {
    function = unit_.SearchFuncDef(name, true, visited);
  } else if (const std::string unitName = FullUnitName(*reference); !unitName.empty()) {
    TInterpreter* const unit = unitName == unit_.GetUnitName() ? &unit_ : layer_.SearchInterpreter(unitName);
    if (unit) function = unit->SearchFuncDef(name, false, visited);
    if (function && unit != &unit_) unit_.EntryInlineUse(unitName);
    if (!function && FirstAttempt()) return Defer(), PARAM_NONE;
  }
  if (function) return PARAM_FUNC + function->id;
  Error(u"検出できない関数定義 \"", name, u"\"");
  return PARAM_NONE;
}

}  // namespace vexlor::SessionInterpreter
