#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "script/shared.h"

// What the compiler, the machine and the calls of native functions know about a callable thing.
namespace vexlor::SessionInterpreter {

// The type of a parameter, a result or an expression. 1 to 14 are the types below; function and object types carry
// the id of their function or unit and lie in eight ranges above, in the order of the enumeration.
using FUNCPARAMTYPE = uint32_t;

enum : FUNCPARAMTYPE {
  PARAM_NONE = 0,
  PARAM_CHR = 1,
  PARAM_INT = 2,
  PARAM_FLT = 3,
  PARAM_STR = 4,
  PARAM_INTARRAY = 5,
  PARAM_FLTARRAY = 6,
  PARAM_STRARRAY = 7,
  PARAM_CHRREF = 8,
  PARAM_INTREF = 9,
  PARAM_FLTREF = 10,
  PARAM_STRREF = 11,
  PARAM_INTARRAYREF = 12,
  PARAM_FLTARRAYREF = 13,
  PARAM_STRARRAYREF = 14,

  PARAM_RANGE = 0x10000000,  // how many ids each range holds
  PARAM_FUNC = 15,
  PARAM_FUNCARRAY = PARAM_FUNC + PARAM_RANGE,
  PARAM_FUNCREF = PARAM_FUNC + 2 * PARAM_RANGE,
  PARAM_FUNCARRAYREF = PARAM_FUNC + 3 * PARAM_RANGE,
  PARAM_USE = PARAM_FUNC + 4 * PARAM_RANGE,
  PARAM_USEARRAY = PARAM_FUNC + 5 * PARAM_RANGE,
  PARAM_USEREF = PARAM_FUNC + 6 * PARAM_RANGE,
  PARAM_USEARRAYREF = PARAM_FUNC + 7 * PARAM_RANGE,
};

// The start of the range that a function or object type lies in, else 0; the code minus it is the id.
inline FUNCPARAMTYPE ParamRange(FUNCPARAMTYPE type) {
  return type < PARAM_FUNC ? 0 : PARAM_FUNC + (type - PARAM_FUNC) / PARAM_RANGE * PARAM_RANGE;
}

class TBaseFunc {
 public:
  explicit TBaseFunc(std::string functionName) : name(std::move(functionName)) {}

  std::string name;
  std::vector<std::pair<std::string, FUNCPARAMTYPE>> params;
  FUNCPARAMTYPE returnType = PARAM_NONE;

  void AddParam(std::string paramName, FUNCPARAMTYPE type) { params.emplace_back(std::move(paramName), type); }
  // -1 for "" and for a name that no parameter has.
  int IndexOfParam(std::string_view paramName) const;
};

}  // namespace vexlor::SessionInterpreter
