#pragma once

#include <string>

#include "script/arrays.h"
#include "script/value.h"

// A variable of a script. The compiler makes them through TInterpreter, the machine, built-ins and plug-ins change
// them through the operations below; element places follow one rule (see GetArray).
namespace vexlor::SessionInterpreter {

class TCentralInterpretativeLayer;

// What a variable holds.
enum TKind : uint8_t {
  KIND_NONE = 0,
  KIND_CHAR = 1,
  KIND_INTEGER = 2,
  KIND_FLOAT = 3,
  KIND_STRING = 4,
  KIND_FUNC = 5,
  KIND_INTERPRETER = 6,
  KIND_INTEGERARRAY = 7,
  KIND_FLOATARRAY = 8,
  KIND_STRINGARRAY = 9,
  KIND_FUNCARRAY = 10,
  KIND_INTERPRETERARRAY = 11,
};

enum : uint8_t {
  VARIABLE_TYPED = 0x01,
  VARIABLE_READONLY = 0x02,
  VARIABLE_CONSTANT = 0x04,   // shared by all instances of a unit
  VARIABLE_AUTO = 0x08,       // lives in the frame of a function or block
  VARIABLE_PARAMETER = 0x10,  // an auto variable that is a reference parameter
  VARIABLE_FUNC = 0x20,       // holds one of the unit's virtual functions
};

class TPoolVariable : public Shared<TPoolVariable>, public Recycled<TPoolVariable> {
 public:
  TPoolVariable() = default;
  explicit TPoolVariable(std::string variableName, uint8_t kind = KIND_NONE) : name(std::move(variableName)) {
    if (kind != KIND_NONE) SetKind(kind);
  }
  TPoolVariable(const TPoolVariable&) = delete;
  ~TPoolVariable() { ReleaseCell(value); }

  // The value itself, owned by its tag: TYPE_AUTOSTRING (never null) for strings, TYPE_AUTOINTERPRETER for counted
  // and TYPE_INTERPRETER for uncounted objects ("this"), one of the array tags, or TYPE_NONE. Read it freely; the
  // machine also writes plain numbers over plain numbers.
  INTTYPEDATA value;
  char fill = 0;  // of a string
  uint8_t flags = 0;
  std::string name;

  uint8_t GetKind() const;
  // A new, empty value of this kind, also when it is the kind already.
  void SetKind(uint8_t kind);
  bool IsArray() const { return value.Type >= TYPE_INTEGERARRAY || value.Type == TYPE_AUTOSTRING; }
  uint8_t GetElementType() const;
  // The function id of a function (array), the unit id of an object (array), else -1.
  int GetReferenceId() const;

  // An index at or past the end grows the array by copies of its fill element, on reading too; a negative index is
  // the fill element itself (an error in object arrays). The result is owned by its tag.
  INTTYPEDATA GetArray(int index);
  void SetArray(int index, INTTYPEDATA value);
  int GetCount() const;
  void SetCount(int count);

  std::string GetAsStrVar() const;
  void SetAsStrVar(std::string text);
  char GetAsChrArray(int index);
  void SetAsChrArray(int index, char value);
  int GetAsIntArray(int index);
  void SetAsIntArray(int index, int value);
  float GetAsFltArray(int index);
  void SetAsFltArray(int index, float value);
  std::string GetAsStrArray(int index);
  void SetAsStrArray(int index, std::string text);
  TInterpreter* GetAsInterpreterArray(int index);
  void SetAsInterpreterArray(int index, TInterpreter* object);
  void AppendStrVar(std::string_view text);
  void AppendStrArray(int index, std::string_view text);

  // The variable takes the value and its kind; what the cell owns is counted anew, the caller keeps his own. With
  // `duplicate` objects are copied.
  void Assign(INTTYPEDATA value, bool duplicate = false);
  bool SetKindFromType(uint8_t tag);
  bool CreateInstance(TCentralInterpretativeLayer* layer, int id, bool duplicate);
  void ToArray();
  void ArrayPush(INTTYPEDATA value);
  void ArrayInsert(int index, INTTYPEDATA value);
  void ArrayDelete(int index);
  void ArrayErase(int start, int count);
  void Cat(TPoolVariable& source);
  void SliceCat(TPoolVariable& source, int start, int count, bool move);
  void Inc();
  void Dec();
  void IncIndexed(int index);
  void DecIndexed(int index);
  // For folding constants; a text becomes a constant of the unit.
  INTTYPEDATA ToINTTYPEDATA(TInterpreter* unit) const;
};

}  // namespace vexlor::SessionInterpreter
