/*
 * Sets up a unit from the statements that describe it: its name and template parameters, its base,
 * its session lifetime, and the units it uses or befriends. Names of other units go through
 * FullUnitName, or ResolveUnit for a base, so a template's instance is requested on the way. A
 * unit that can't be found or isn't compiled yet puts this one off through Defer, and a later pass
 * reports what is still missing. The results are kept in unit_, whose life flags decide which
 * opcode Uses emits, so a session directive affects the uses that come after it.
 */
#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/type_codes.h"

// What a unit says about itself and which units it needs.
namespace vexlor::SessionInterpreter {

// Returns false only for a template definition. An ordinary unit gives true, and so does a name
// that is already taken, in which case unit_ keeps its former name and state. "List" with template
// parameters is registered as "List<>", the name under which FullUnitName looks for the
// definition.
bool UnitCompiler::UnitHeader(const std::string& name, const ScriptString* suffix, const NameList* templateParameters,
                              UnitReference* base) {
  std::string unitName = name + (suffix ? suffix->text : "") + (templateParameters ? "<>" : "");
  if (const TInterpreter* other = layer_.SearchInterpreter(unitName)) {
    Error(u"このユニット名は、ファイル `", other->GetFileName(), u"' で既に使われている。");
    return true;
  }
  unit_.unitName = unitName;
  // Set or cleared each time, because YYParse leaves this flag as the last compilation had it. A
  // base without a name makes an object unit that inherits nothing.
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
    // In the first attempt ResolveUnit has already put this unit off.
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
    return;
  }
  // The base may be waiting for this unit, and look for what the unit inherits from it. Not all of that is known yet.
  if (base && base != &unit_ && !base->InheritsFrom(&unit_)) unit_.SetInheritance(base);
  // Reached by each failure above, even when a provisional base has just been set.
  baseless_ = true;
}

bool UnitCompiler::SessionDirective(const std::string& name) {
  if (name == "global") {
    unit_.life |= LIFE_GLOBAL_SESSION;
  } else if (name == "local") {
    unit_.life &= ~LIFE_GLOBAL_SESSION;
  } else if (name == "end") {
    // The next unit begins with the token that has been read already.
    unit_.lastLine = nextLine_ - 1;
    // Only "end" gives false; an unknown session is reported and still gives true.
    return false;
  } else {
    Error(u"不明なセッション `", name, u"'");
  }
  return true;
}

void UnitCompiler::CheckNotBase(const std::string& name) {
  if (unit_.InheritsFromUnit(name))
    Error(u"ユニット `", name, u"' は、現行ユニットの継承元として既に利用されている為、参照に組み込むことはできない。");
}

void UnitCompiler::Uses(UnitReference* units) {
  std::string missing, objects;
  auto add = [](std::string& names, const std::string& name) { names += (names.empty() ? "" : ", ") + name; };
  std::vector<const TInterpreter*> found;
  bool allFound = true;
  for (; units; units = units->next) {
    std::string name = FullUnitName(*units);
    if (name.empty()) {
      // FullUnitName has reported this one already, so it only keeps the list from counting as
      // complete and adds no name to the message.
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
    // The flag is left from an earlier pass: a unit that was put off once gets the error now.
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

// Enters names only. A friend that doesn't exist isn't reported here and doesn't put the unit off.
void UnitCompiler::Friends(UnitReference* units) {
  for (; units; units = units->next) {
    std::string name = FullUnitName(*units);
    if (name.empty()) continue;
    CheckNotBase(name);
    unit_.EntryFriend(name);
  }
}

}  // namespace vexlor::SessionInterpreter
