#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/native.h"
#include "script/type_codes.h"

// Properties: names that read and write through a variable, an element of an array or a function.
namespace vexlor::SessionInterpreter {

PropertySection* UnitCompiler::SectionOf(PropertySections& sections, const std::string& name) {
  PropertySection* section = name == "read" ? &sections.read : name == "write" ? &sections.write : nullptr;
  if (!section) {
    Error(u"プロパティ ", name, u" セクションは、サポートされていない。");
  } else if (section->accessor.Type != TYPE_NONE) {
    Error(u"プロパティ ", name, u" セクションが二重定義されている。");
    return nullptr;
  }
  return section;
}

void UnitCompiler::AddAccessor(PropertySections& sections, const std::string& name, const std::string& accessor) {
  VisitedUses visited;
  Operand found;
  if (TEntriedDllFunc* dllFunction = unit_.SearchDllFunc(accessor, true, visited))
    found = dllFunction;
  else if (TEntriedFunc* function = SearchFunc(accessor))
    found = function;
  else if (TPoolVariable* variable = SearchVariable(accessor))
    found = variable;
  else
    Error(u"未定義の識別子 `", accessor, u"'");
  if (PropertySection* section = SectionOf(sections, name)) section->accessor = found;
}

void UnitCompiler::AddElementAccessor(PropertySections& sections, const std::string& name, const std::string& accessor,
                                      Expression* index) {
  TPoolVariable* variable = SearchVariable(accessor);
  if (!variable) Error(u"未定義の変数 `", accessor, u"'");
  PropertySection* section = SectionOf(sections, name);
  if (!section || !variable) return;
  section->accessor = variable;
  if (!variable->IsArray())
    Error(u"プロパティ ", name, u" セクションは、配列変数ではないものを指定している。");
  else if (index->type.type != TYPE_INTEGER || !index->constant)
    Error(u"プロパティ ", name, u" セクションの配列インデックスは、整数型でなければならない。");
  else if (index->code.first->value.Integer < 0)
    Error(u"プロパティ ", name, u" セクションの配列インデックスは、マイナス値であってはならない。");
  else
    section->index = index->code.first->value.Integer;
}

// Whether the variable can stand behind the property; `order` and `fixedIndex` say how its element is chosen.
bool UnitCompiler::BindVariable(const TEntriedProperty& property, const PropertySection& section, const char16_t* name,
                                std::vector<int32_t>& order, int32_t& fixedIndex) {
  const TPoolVariable& variable = *section.accessor.Variable;
  TYPEINFO type = CodeToTypeInfo(property.returnType);
  bool whole =
      !variable.IsArray() || (variable.GetKind() == KIND_STRING && section.index < 0 && property.params.empty());
  auto refuse = [&](auto... pieces) {
    Error(pieces...);
    return false;
  };
  if (whole) {
    if (!SameType(TypeOf(variable), type)) return refuse(name, u"用変数 `", variable.name, u"' の要素型が一致しない。");
    if (!property.params.empty())
      return refuse(u"プロパティー `", property.name, u"' は、配列であってはならない（", name,
                    u" セクションが変数）。");
    return true;
  }
  if (!SameType(ElementTypeOf(variable), type))
    return refuse(name, name == kRead ? u"用配列変数 `" : u"用変数 `", variable.name, u"' の要素型が一致しない。");
  if (section.index >= 0) {
    if (!property.params.empty())
      return refuse(u"プロパティー `", property.name, u"' に、配列要素は指定できない（", name,
                    u" セクションがインデックス付配列変数）。");
    fixedIndex = section.index;
    return true;
  }
  if (property.params.size() != 1)
    return refuse(u"プロパティー `", property.name, u"' の配列次元数は、1次元でなければならない（", name,
                  u" セクションが配列変数）。");
  if (property.params[0].second != PARAM_INT)
    return refuse(u"プロパティー `", property.name, u"' の配列引数の型は、整数型でなければならない（", name,
                  u" セクションが配列変数）。");
  order.push_back(0);
  return true;
}

// Finds for each index of the property the parameter that receives it: the one of the same name, else the first free
// one of the type. `used` tells which are taken.
bool UnitCompiler::MatchIndexes(const TEntriedProperty& property, const TBaseFunc& function, const char16_t* name,
                                std::vector<int32_t>& order, std::vector<bool>& used) {
  bool found = true;
  used.assign(function.params.size(), false);
  for (size_t k = 0; k < property.params.size(); ++k) {
    const std::string& indexName = property.params[k].first;
    auto fits = [&](int position) {
      return !used[position] && function.params[position].second == property.params[k].second;
    };
    int position = function.IndexOfParam(indexName);
    if (position < 0 || !fits(position)) {
      position = 0;
      while (position < static_cast<int>(used.size()) && !fits(position)) ++position;
    }
    if (position < static_cast<int>(used.size())) {
      order.push_back(position);
      used[position] = true;
      continue;
    }
    found = false;
    std::string quoted = indexName.empty() ? indexName : " `" + indexName + "' ";
    Error(name, u"用関数 `", function.name, u"' への", static_cast<int>(k) + 1, u"番目のパラメタ", quoted,
          u"が見つからない。");
  }
  return found;
}

bool UnitCompiler::BindReader(TEntriedProperty& property, const PropertySection& section) {
  if (section.accessor.Type == TYPE_VARIABLE)
    return BindVariable(property, section, kRead, property.readArguments, property.readIndex);
  const TBaseFunc& function = *FunctionOfAccessor(section.accessor);
  std::vector<bool> used;
  if (function.returnType != property.returnType)
    Error(u"read用関数 `", function.name, u"' の戻り値の型が一致しない。");
  else if (function.params.size() != property.params.size())
    Error(u"read用関数 `", function.name, u"' のパラメタの数が一致しない。");
  else
    return MatchIndexes(property, function, kRead, property.readArguments, used);
  return false;
}

bool UnitCompiler::BindWriter(TEntriedProperty& property, const PropertySection& section) {
  if (section.accessor.Type == TYPE_VARIABLE)
    return BindVariable(property, section, kWrite, property.writeArguments, property.writeIndex);
  const TBaseFunc& function = *FunctionOfAccessor(section.accessor);
  std::vector<bool> used;
  if (function.params.size() != property.params.size() + 1) {
    Error(u"write用関数 `", function.name, u"' のパラメタの数が一致しない。");
    return false;
  }
  if (!MatchIndexes(property, function, kWrite, property.writeArguments, used)) return false;
  int value = static_cast<int>(std::find(used.begin(), used.end(), false) - used.begin());
  if (function.params[value].second != property.returnType) {
    Error(u"write用関数 `", function.name, u"' へのストア型が一致しない。");
    return false;
  }
  property.valueParameter = value;
  return true;
}

void UnitCompiler::DeclareProperty(const std::string* name, Parameter* indexes, FUNCPARAMTYPE type,
                                   const PropertySections& sections) {
  if (!name) return Error(u"この関数は、既に定義されている。");
  TEntriedProperty& property = *unit_.MakeProperty(*name);
  for (; indexes; indexes = indexes->next) property.AddParam(*indexes->name, indexes->type);
  property.returnType = type;
  bool reads = sections.read.accessor.Type != TYPE_NONE;
  bool writes = sections.write.accessor.Type != TYPE_NONE;
  if (reads && BindReader(property, sections.read)) property.read = sections.read.accessor;
  if (writes && BindWriter(property, sections.write)) property.write = sections.write.accessor;
  if (!reads && !writes) Error(u"プロパティー `", *name, u"' のセクションが定義されていない。");
}

}  // namespace vexlor::SessionInterpreter
