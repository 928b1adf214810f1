#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "script/operand.h"

// The units that a unit uses, and what it found in them. The compiler searches through it and links by it.
namespace vexlor::SessionInterpreter {

class TEntriedProperty;
class TUses;

// Ends searches through units that use each other: made empty by the first caller, passed down.
using VisitedUses = std::set<const TUses*>;

class TUses {
 public:
  explicit TUses(TInterpreter* owner) : owner_(owner) {}

  void Entry(TInterpreter* unit);
  // The unit of this name, entered when the layer has it; else null, and the name counts as unresolved.
  TInterpreter* Use(const std::string& name);
  bool HasUnit(std::string_view name) const;
  bool HasUnresolved(std::string_view name) const;
  bool Mentions(std::string_view name) const { return HasUnit(name) || HasUnresolved(name); }
  void Clear();
  // The unit is about to die: it is unresolved from here on.
  void Forget(const TInterpreter* unit, const std::string& name);

  TPoolVariable* SearchVariable(std::string_view name, VisitedUses& visited);
  TEntriedFunc* SearchFunction(std::string_view name, VisitedUses& visited);
  TEntriedFunc* SearchFuncDef(std::string_view name, VisitedUses& visited);
  TEntriedDllFunc* SearchDllFunction(std::string_view name, VisitedUses& visited);
  TEntriedProperty* SearchProperty(std::string_view name, VisitedUses& visited);

  // `unit`: the object path that led to the member ended in this unit.
  void EntryVariable(TPoolVariable* variable, TInterpreter* unit = nullptr);
  void EntryFunc(TEntriedFunc* function, TInterpreter* unit = nullptr);
  void EntryDllFunc(TEntriedDllFunc* function, TInterpreter* unit = nullptr);
  void EntryProperty(TEntriedProperty* property, TInterpreter* unit = nullptr);

  const std::vector<TInterpreter*>& Units() const { return units_; }
  const std::vector<std::string>& Unresolved() const { return unresolved_; }

  // Objects of other units that the owner's code refers to, with the names they were found by ("@r:" and "@w:"
  // before a property's name for its accessors).
  struct Reference {
    HeldOperand object;
    std::string name;
    std::string unit = {};  // where a member was found; "" for what came through the uses lists
    int place = -1;         // PlaceIn that unit
  };
  std::map<const void*, Reference> references;

  // The place of a variable or virtual function in the objects of the unit, which code for them holds; else -1.
  static int PlaceIn(TInterpreter& unit, const Operand& object);

 private:
  void Note(const Operand& object, std::string name, TInterpreter* unit);

  TInterpreter* owner_;
  std::vector<TInterpreter*> units_;
  std::vector<std::string> unresolved_;
};

}  // namespace vexlor::SessionInterpreter
