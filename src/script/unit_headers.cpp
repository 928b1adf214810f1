#include <algorithm>

#include "script/layer.h"
#include "script/type_codes.h"
#include "script/unit_compiler.h"

// What a unit says about itself and which units it needs. Units come in any order: one that isn't compiled yet puts
// this unit off to the next pass instead of being an error.
namespace vexlor::SessionInterpreter {
namespace {

// A template may ask for itself with ever new arguments.
constexpr int kMostTemplateInstances = 1000;
constexpr size_t kLongestUnitName = 4096;

}  // namespace

// The unit is compiled again, and tells its errors then.
void UnitCompiler::Defer() {
  unit_.state |= UNIT_DEFERRED | UNIT_SILENT | UNIT_NOT_RUNNABLE;
}

// It waits for the unit, which is known but not compiled yet.
void UnitCompiler::AwaitUnit(const TInterpreter& other) {
  if (&other == &unit_ || other.state & UNIT_RESOLVED || unit_.state & (UNIT_SILENT | UNIT_AWAITS)) return;
  unit_.state |= UNIT_DEFERRED | UNIT_AWAITS | UNIT_SILENT;
  // What the other one declares isn't all known yet.
  if (other.state & UNIT_NOT_RUNNABLE) unit_.state |= UNIT_NOT_RUNNABLE;
}

bool UnitCompiler::UnitHeader(const std::string& name, const ScriptString* suffix, const NameList* templateParameters,
                              UnitReference* base) {
  std::string unitName = name + (suffix ? suffix->text : "") + (templateParameters ? "<>" : "");
  if (const TInterpreter* other = layer_.SearchInterpreter(unitName)) {
    Error(u"このユニット名は、ファイル `", other->GetFileName(), u"' で既に使われている。");
    return true;
  }
  unit_.unitName = unitName;
  unit_.state = base ? unit_.state | UNIT_OBJECTIFIED : unit_.state & ~UNIT_OBJECTIFIED;
  if (base && base->name) Inherit(*base);
  if (!templateParameters) return true;
  for (; templateParameters; templateParameters = templateParameters->next)
    unit_.AddTemplateArg(*templateParameters->name);
  unit_.templateKind = 1;
  return false;
}

void UnitCompiler::Inherit(const UnitReference& reference) {
  TInterpreter* base = ResolveUnit(reference);
  if (!base) {
    if (!FirstAttempt()) Error(u"検出できない継承ユニット `", *reference.name, u"' 。");
  } else if (!(base->state & UNIT_RESOLVED)) {
    if (FirstAttempt())
      Defer();
    else
      Error(u"継承ユニット `", base->GetUnitName(), u"' は、コンパイルに成功していない為、継承できない。");
  } else if (!(base->state & UNIT_OBJECTIFIED)) {
    Error(u"継承ユニット `", base->GetUnitName(), u"' は、オブジェクト化されていない為、継承できない。");
  } else {
    unit_.SetInheritance(base);
  }
}

bool UnitCompiler::SessionDirective(const std::string& name) {
  if (name == "global") {
    unit_.life |= LIFE_GLOBAL_SESSION;
  } else if (name == "local") {
    unit_.life &= ~LIFE_GLOBAL_SESSION;
  } else if (name == "end") {
    // The next unit begins with the token that has been read already.
    unit_.lastLine = nextLine_ - 1;
    return false;
  } else {
    Error(u"不明なセッション `", name, u"'");
  }
  return true;
}

// A constant as it stands in the name and in the text of a template's instance.
std::string UnitCompiler::ConstantText(const Operand& value) {
  if (value.Type != TYPE_STRING) {
    INTTYPEDATA text = ToValue(value).ToString();
    std::string result = text.Text();
    ReleaseCell(text);
    return result;
  }
  const std::string& text = value.String->text;
  std::string quoted = "\"";
  for (size_t at = 0, length; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    char c = text[at];
    if (c == '\n') {
      quoted += "\\n";  // a backslash at the end of a line would join it with the next
      continue;
    }
    if (length == 1 && (c == '"' || c == '\\' || c == '\t' || c == '\r')) quoted += '\\';
    quoted.append(text, at, length);
  }
  return quoted + "\"";
}

std::string UnitCompiler::TemplateArgumentText(const TemplateArgument& argument) {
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
std::string UnitCompiler::FullUnitName(const UnitReference& unit) {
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

void UnitCompiler::CheckNotBase(const std::string& name) {
  if (unit_.InheritsFromUnit(name))
    Error(u"ユニット `", name, u"' は、現行ユニットの継承元として既に利用されている為、参照に組み込むことはできない。");
}

// A unit that a script compiles while it runs keeps alive what it uses.
void UnitCompiler::KeepUsedUnit(TInterpreter* used) {
  if (!(unit_.life & LIFE_DYNAMIC)) return;
  TPoolVariable* holder = unit_.MakePoolVariable(std::string(), true);
  holder->Assign(INTTYPEDATA::OfInterpreter(used));
  holder->flags |= VARIABLE_TYPED;
}

void UnitCompiler::Uses(UnitReference* units) {
  std::string missing, objects;
  auto add = [](std::string& names, const std::string& name) { names += (names.empty() ? "" : ", ") + name; };
  std::vector<const TInterpreter*> found;
  bool allFound = true;
  for (; units; units = units->next) {
    std::string name = FullUnitName(*units);
    if (name.empty()) {
      allFound = false;
      continue;
    }
    CheckNotBase(name);
    TInterpreter* used = unit_.EntryUses(name);
    if (!used) {
      add(missing, name);
      continue;
    }
    Emit(unit_.life & LIFE_GLOBAL_SESSION ? OP_USES_GLOBAL : OP_USES_LOCAL, used);
    KeepUsedUnit(used);
    found.push_back(used);
    if (used->state & UNIT_OBJECTIFIED) add(objects, name);
  }
  if (!missing.empty() || !allFound) {
    if (!(unit_.state & UNIT_DEFERRED))
      Defer();
    else if (!missing.empty())
      Error(u"検出できないユニット ", missing, u" は、存在しないか、参照状況が交差している。");
  } else {
    for (const TInterpreter* used : found) AwaitUnit(*used);
  }
  if (!objects.empty())
    Error(u"ユニット ", objects, u" は、オブジェクト化されている為、直接利用できない。(asuse 予約語が必要)");
}

void UnitCompiler::Friends(UnitReference* units) {
  for (; units; units = units->next) {
    std::string name = FullUnitName(*units);
    if (name.empty()) continue;
    CheckNotBase(name);
    unit_.EntryFriend(name);
  }
}

// An object unit that a type, a base or a call names; null when it isn't there.
TInterpreter* UnitCompiler::ResolveUnit(const UnitReference& reference) {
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

FUNCPARAMTYPE UnitCompiler::ObjectTypeCode(const UnitReference& reference) {
  const TInterpreter* unit = ResolveUnit(reference);
  return unit ? PARAM_USE + unit->unitId : PARAM_NONE;
}

FUNCPARAMTYPE UnitCompiler::FunctionTypeCode(const std::string& name) {
  VisitedUses visited;
  if (const TEntriedFunc* function = unit_.SearchFuncDef(name, true, visited)) return PARAM_FUNC + function->id;
  Error(u"検出できない関数定義 \"", name, u"\"");
  return PARAM_NONE;
}

}  // namespace vexlor::SessionInterpreter
