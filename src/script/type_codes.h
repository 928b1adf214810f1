/*
 * Converts type codes into one another by plain arithmetic. The codes of characters, numbers,
 * strings, their arrays and the references to them lie in one low block, for which ParamRange
 * gives 0. Function and object types have four ranges each, PARAM_RANGE apart, in the order
 * scalar, array, reference, reference to an array; the id is the distance from the start of the
 * range. The functions rely on this order and spacing, so a change to the constants must keep
 * both.
 */
#pragma once

#include <string>
#include <string_view>

#include "script/signature.h"
#include "script/variable.h"

// Arithmetic on type codes: arrays, references and ids.
namespace vexlor::SessionInterpreter {

// Of function and object types.
inline int ReferenceId(FUNCPARAMTYPE type) {
  // PARAM_FUNC + 5 lies in the range PARAM_FUNC, so its id is 5.
  return static_cast<int>(type - ParamRange(type));
}

inline bool IsReferenceCode(FUNCPARAMTYPE type) {
  FUNCPARAMTYPE range = ParamRange(type);
  return (type >= PARAM_CHRREF && type <= PARAM_STRARRAYREF) || range == PARAM_FUNCREF || range == PARAM_FUNCARRAYREF ||
         range == PARAM_USEREF || range == PARAM_USEARRAYREF;
}

inline FUNCPARAMTYPE StripReference(FUNCPARAMTYPE type) {
  if (!IsReferenceCode(type)) return type;
  // Two ranges down for functions and objects: PARAM_FUNCARRAYREF + 5 becomes PARAM_FUNCARRAY + 5.
  // The plain references lie one fixed distance above their types.
  return ParamRange(type) ? type - 2 * PARAM_RANGE : type - (PARAM_CHRREF - PARAM_CHR);
}

// Of a scalar or array type; none stays none.
inline FUNCPARAMTYPE ReferenceCode(FUNCPARAMTYPE type) {
  if (type == PARAM_NONE) return type;
  // The inverse of StripReference. A code that is a reference already mustn't come here: a second
  // shift would land on an unrelated code.
  return ParamRange(type) ? type + 2 * PARAM_RANGE : type + (PARAM_CHRREF - PARAM_CHR);
}

// An array of characters is a string.
inline FUNCPARAMTYPE ArrayCode(FUNCPARAMTYPE type) {
  switch (type) {
    case PARAM_NONE:
      return PARAM_NONE;
    case PARAM_CHR:
      return PARAM_STR;
    case PARAM_INT:
      return PARAM_INTARRAY;
    case PARAM_FLT:
      return PARAM_FLTARRAY;
    case PARAM_STR:
      return PARAM_STRARRAY;
    default:
      // Left for function and object scalars: PARAM_USE + 3 becomes PARAM_USEARRAY + 3.
      return type + PARAM_RANGE;
  }
}

// A value that an operator can take.
inline bool IsScalarCode(FUNCPARAMTYPE type) {
  FUNCPARAMTYPE range = ParamRange(type);
  return (type >= PARAM_CHR && type <= PARAM_STR) || range == PARAM_FUNC || range == PARAM_USE;
}

inline FUNCPARAMTYPE CodeOfType(uint8_t type, int subtype) {
  switch (type) {
    case TYPE_CHAR:
      return PARAM_CHR;
    case TYPE_INTEGER:
      return PARAM_INT;
    case TYPE_FLOAT:
      return PARAM_FLT;
    case TYPE_STRING:
      return PARAM_STR;
    case TYPE_FUNC:
      // A negative subtype means that there is no id; added to PARAM_FUNC it would land below the
      // range.
      return subtype < 0 ? PARAM_NONE : PARAM_FUNC + subtype;
    case TYPE_INTERPRETER:
      return subtype < 0 ? PARAM_NONE : PARAM_USE + subtype;
    default:
      return PARAM_NONE;
  }
}

inline uint8_t KindOfCode(FUNCPARAMTYPE type) {
  type = StripReference(type);
  switch (ParamRange(type)) {
    case PARAM_FUNC:
      return KIND_FUNC;
    case PARAM_FUNCARRAY:
      return KIND_FUNCARRAY;
    case PARAM_USE:
      return KIND_INTERPRETER;
    case PARAM_USEARRAY:
      return KIND_INTERPRETERARRAY;
  }
  // Indexed by the code itself, so the entries must keep the order of the plain codes. References
  // were stripped above, and the switch has taken the function and object ranges.
  constexpr uint8_t kKinds[] = {KIND_NONE,   KIND_CHAR,         KIND_INTEGER,    KIND_FLOAT,
                                KIND_STRING, KIND_INTEGERARRAY, KIND_FLOATARRAY, KIND_STRINGARRAY};
  return kKinds[type];
}

// The type of a reference to a variable.
inline FUNCPARAMTYPE ReferenceCodeOfKind(uint8_t kind, int id) {
  switch (kind) {
    case KIND_CHAR:
      return PARAM_CHRREF;
    case KIND_INTEGER:
      return PARAM_INTREF;
    case KIND_FLOAT:
      return PARAM_FLTREF;
    case KIND_STRING:
      return PARAM_STRREF;
    case KIND_INTEGERARRAY:
      return PARAM_INTARRAYREF;
    case KIND_FLOATARRAY:
      return PARAM_FLTARRAYREF;
    case KIND_STRINGARRAY:
      return PARAM_STRARRAYREF;
  }
  // The kinds above ignore the id; those below are nothing without one.
  if (id < 0) return PARAM_NONE;
  switch (kind) {
    case KIND_FUNC:
      return PARAM_FUNCREF + id;
    case KIND_FUNCARRAY:
      return PARAM_FUNCARRAYREF + id;
    case KIND_INTERPRETER:
      return PARAM_USEREF + id;
    case KIND_INTERPRETERARRAY:
      return PARAM_USEARRAYREF + id;
    default:
      return PARAM_NONE;
  }
}

// The name of an operator function: it tells the types that it takes.
inline std::string OperatorSignature(std::string_view text, FUNCPARAMTYPE left, FUNCPARAMTYPE right) {
  std::string name = std::string(text) + "#" + std::to_string(left);
  // "+" with the codes 2 and 3 gives "+#2#3"; a right code of 0 means one operand and gives "+#2".
  return right ? name + "#" + std::to_string(right) : name;
}

}  // namespace vexlor::SessionInterpreter
