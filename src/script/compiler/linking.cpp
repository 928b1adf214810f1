#include <algorithm>
#include <map>

#include "platform/text.h"
#include "script/layer.h"
#include "script/unit.h"

// The units of a layer among each other: in which order they are compiled, and how code that was compiled against a
// unit finds its things again after that unit was compiled anew.
namespace vexlor::SessionInterpreter {
namespace {

bool DependsOn(const TInterpreter& unit, const TInterpreter& other) {
  if (unit.InheritsFrom(&other)) return true;
  const TPackages* packages = unit.GetPackages();
  if (!packages) return false;
  const std::string& name = other.GetUnitName();
  return packages->global.uses.Mentions(name) || packages->local.uses.Mentions(name) ||
         packages->inlineUses.Mentions(name);
}

// What takes the place of an object: of the same kind and type, else none.
Operand SameSort(const Operand& old, const Operand& found) {
  if (old.Type != found.Type || !found.Object) return {};
  auto sameSignature = [](const TBaseFunc& a, const TBaseFunc& b) {
    return a.returnType == b.returnType &&
           std::equal(a.params.begin(), a.params.end(), b.params.begin(), b.params.end(),
                      [](const auto& one, const auto& other) { return one.second == other.second; });
  };
  bool same = old.Type == TYPE_VARIABLE  ? old.Variable->GetKind() == found.Variable->GetKind()
              : old.Type == TYPE_FUNC    ? sameSignature(*old.Func, *found.Func)
              : old.Type == TYPE_DLLFUNC ? sameSignature(*old.DllFunc, *found.DllFunc)
                                         : false;
  return same ? found : Operand();
}

// Looks the referenced object up by its name, in the unit where it was found or through the uses lists.
Operand FindAgain(TInterpreter& unit, const TUses::Reference& reference) {
  const TCentralInterpretativeLayer& layer = *unit.GetLayer();
  TInterpreter* where = reference.unit.empty() ? &unit : layer.SearchInterpreter(reference.unit);
  if (!where || !where->GetPackages()) return {};
  const bool throughUses = reference.unit.empty();
  VisitedUses visited;
  const Operand& old = *reference.object;
  const std::string& name = reference.name;
  Operand found;
  if (name.starts_with("@r:") || name.starts_with("@w:")) {
    const TEntriedProperty* property = where->SearchProperty(name.substr(3), throughUses, visited);
    if (property) found = name[1] == 'r' ? *property->read : *property->write;
  } else if (old.Type == TYPE_VARIABLE) {
    found = where->SearchPoolVariable(name, throughUses, visited);
  } else if (old.Type == TYPE_FUNC) {
    found = where->SearchFunc(name, throughUses, visited);
  } else if (old.Type == TYPE_DLLFUNC) {
    found = where->SearchDllFunc(name, throughUses, visited);
  }
  if (!found.Object || (reference.place >= 0 && TUses::PlaceIn(*where, found) != reference.place)) return {};
  return SameSort(old, found);
}

}  // namespace

// Each unit comes behind those that it depends on, and else stays where it was. Units without a name keep their place.
void TCentralInterpretativeLayer::YYSortFor2PassOrder(std::vector<TInterpreter*>* list, bool skipCompiled) {
  std::vector<TInterpreter*>& units = list ? *list : units_;
  std::vector<size_t> places;
  std::vector<TInterpreter*> open, sorted;
  for (size_t i = 0; i < units.size(); ++i) {
    const TInterpreter& unit = *units[i];
    if (unit.IsInstance() || unit.GetUnitName().empty() || (skipCompiled && unit.state & UNIT_RESOLVED)) continue;
    places.push_back(i);
    open.push_back(units[i]);
  }
  // Depth first; a unit of a cycle counts as placed once it has been met.
  std::vector<bool> met(open.size());
  std::vector<std::pair<size_t, size_t>> path;  // a unit, and the next one to compare it with
  for (size_t i = 0; i < open.size(); ++i) {
    if (!met[i]) path.push_back({i, 0});
    met[i] = true;
    while (!path.empty()) {
      auto& [unit, other] = path.back();
      while (other < open.size() && (met[other] || !DependsOn(*open[unit], *open[other]))) ++other;
      if (other == open.size()) {
        sorted.push_back(open[unit]);
        path.pop_back();
      } else {
        met[other] = true;
        path.push_back({other, 0});
      }
    }
  }
  for (size_t i = 0; i < places.size(); ++i) units[places[i]] = sorted[i];
}

bool TCentralInterpretativeLayer::HasDeferredUnits() const {
  return std::any_of(units_.begin(), units_.end(), [](TInterpreter* unit) { return unit->state & UNIT_DEFERRED; });
}

void TCentralInterpretativeLayer::ClearDeferralMarks() {
  for (TInterpreter* unit : units_) unit->state &= ~UNIT_DEFERRED;
}

bool TCentralInterpretativeLayer::YYUpdateParsedAnkors(std::vector<std::string>& messages) {
  const bool wasBusy = std::exchange(busy, false);
  bool good = true;
  ++changes;
  for (TInterpreter* unit : units_) {
    if (unit->IsInstance() || !unit->GetExecutableStrictly()) continue;
    TPackages& packages = *unit->GetPackages();
    // The local sessions of its friends are open to it as they were when it was compiled.
    compilingUnit = unit;
    std::map<const void*, Operand> moved;
    for (TUses* uses : {&packages.global.uses, &packages.local.uses, &packages.inlineUses}) {
      for (const auto& [object, reference] : std::exchange(uses->references, {})) {
        const Operand found = FindAgain(*unit, reference);
        if (!found.Object) {
          messages.push_back(unit->GetFileName() + FromUnicode(u": エラー 参照 `") +
                             reference.name.substr(reference.name.starts_with("@") ? 3 : 0) +
                             FromUnicode(u"' が解決できない。"));
          unit->state &= ~UNIT_RESOLVED;
          good = false;
          continue;
        }
        uses->references.insert_or_assign(found.Object,
                                          TUses::Reference{found, reference.name, reference.unit, reference.place});
        if (found.Object != object) moved[object] = found;
      }
    }
    compilingUnit = nullptr;
    if (moved.empty()) continue;
    for (uint32_t i = 0; i < packages.code.size(); ++i) {
      const Operand& operand = packages.code[i].operand;
      if (operand.Type != TYPE_VARIABLE && operand.Type != TYPE_FUNC && operand.Type != TYPE_DLLFUNC) continue;
      if (const auto found = moved.find(operand.Object); found != moved.end())
        packages.code.SetOperand(i, found->second);
    }
    for (const auto& property : packages.properties) {
      for (HeldOperand* accessor : {&property->read, &property->write})
        if (const auto found = moved.find((*accessor)->Object); found != moved.end()) *accessor = found->second;
    }
  }
  ++changes;
  busy = wasBusy;
  return good;
}

}  // namespace vexlor::SessionInterpreter
