// What variables hold and how they take other values. Elements are in arrays.cpp.

#include "script/variable.h"

#include "platform/text.h"
#include "script/check.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

// Null is allowed and simply isn't counted; the destructor makes the same test.
InterpreterRef::InterpreterRef(TInterpreter* object) : object_(object) {
  if (object_) object_->AddRef();
}

InterpreterRef::~InterpreterRef() {
  if (object_) object_->Release();
}

void CheckGrowth(uint64_t bytes) {
  // Exactly 256 times 2^20, or 268435456 bytes, still pass; one more throws.
  if (bytes > 256u << 20) throw Exception(FromUnicode(u"変数が大きすぎます。"));
}

namespace {

const Ref<ScriptString>& EmptyString() {
  static const Ref<ScriptString> empty = new ScriptString("");
  return empty;
}

INTTYPEDATA StringCell(ScriptString* text) {
  INTTYPEDATA cell;
  cell.Type = TYPE_AUTOSTRING;
  // A null text becomes the shared string, so that a TYPE_AUTOSTRING cell has something to hold
  // and release.
  cell.String = text ? text : EmptyString().get();
  cell.String->Hold();
  return cell;
}

INTTYPEDATA ObjectCell(TInterpreter* object) {
  INTTYPEDATA cell = INTTYPEDATA::OfInterpreter(object);
  // The tag comes before RetainCell, which has to see a counted object and not an uncounted one.
  cell.Type = TYPE_AUTOINTERPRETER;
  RetainCell(cell);
  return cell;
}

// A copy of the object, held once by the cell.
INTTYPEDATA DuplicateCell(TInterpreter* object) {
  // There is no RetainCell here: the copy arrives with the one hold that the cell then owns.
  INTTYPEDATA cell = INTTYPEDATA::OfInterpreter(object ? TInterpreter::Duplicate(object) : nullptr);
  cell.Type = TYPE_AUTOINTERPRETER;
  return cell;
}

INTTYPEDATA EmptyValue(uint8_t kind) {
  INTTYPEDATA cell;
  switch (kind) {
    case KIND_CHAR:
      return INTTYPEDATA::OfChar(0);
    case KIND_INTEGER:
      return INTTYPEDATA::OfInteger(0);
    case KIND_FLOAT:
      return INTTYPEDATA::OfFloat(0);
    case KIND_STRING:
      return StringCell(nullptr);
    case KIND_FUNC:
      return INTTYPEDATA::OfFunc(0);
    case KIND_INTERPRETER:
      return ObjectCell(nullptr);
    case KIND_INTEGERARRAY:
      cell.Integers = new IntegerArray;
      break;
    case KIND_FLOATARRAY:
      cell.Floats = new FloatArray;
      break;
    case KIND_STRINGARRAY:
      cell.Strings = new StringArray;
      break;
    case KIND_FUNCARRAY:
      cell.Funcs = new FuncArray;
      break;
    case KIND_INTERPRETERARRAY:
      cell.Interpreters = new InterpreterArray;
      break;
    default:
      return cell;
  }
  // Both enumerations must list the arrays in the same order: KIND_STRINGARRAY is 9, so its tag is
  // 9 - 7 = 2 past TYPE_INTEGERARRAY. GetKind goes the other way.
  cell.Type = TYPE_INTEGERARRAY + (kind - KIND_INTEGERARRAY);
  return cell;
}

// The last step of a change: what the old value releases may run scripts, and even take the variable with it.
void Replace(TPoolVariable& variable, INTTYPEDATA owned) {
  // The variable already holds its new value when the old one goes, and nothing touches the
  // variable after that.
  const INTTYPEDATA old = std::exchange(variable.value, owned);
  ReleaseCell(old);
}

// The elements of another array of the same kind. The array's own default element stays, but what its elements are
// comes along when it doesn't know that itself.
INTTYPEDATA CopyArray(const TPoolVariable& target, const TPoolVariable& source, bool duplicate) {
  // The tags must be equal before the target's array may be read as one of the source's kind.
  const bool fresh = target.value.Type != source.value.Type;
  INTTYPEDATA cell = EmptyValue(source.GetKind());
  try {
    const auto copyPlain = [&](auto* from, auto* old, auto* to) {
      if (!fresh) to->fill = old->fill;
      to->items = from->items;
    };
    switch (cell.Type) {
      case TYPE_INTEGERARRAY:
        copyPlain(source.value.Integers, target.value.Integers, cell.Integers);
        break;
      case TYPE_FLOATARRAY:
        copyPlain(source.value.Floats, target.value.Floats, cell.Floats);
        break;
      case TYPE_STRINGARRAY:
        copyPlain(source.value.Strings, target.value.Strings, cell.Strings);
        break;
      case TYPE_FUNCARRAY:
        copyPlain(source.value.Funcs, target.value.Funcs, cell.Funcs);
        // Functions are stored as id plus one, so 0 means that the target names no function yet.
        if (cell.Funcs->fill == 0) cell.Funcs->fill = source.value.Funcs->fill;
        break;
      case TYPE_INTERPRETERARRAY: {
        // The unit is chosen before any object is copied, because a script run by the copying
        // could replace either array.
        const InterpreterArray* type =
            fresh || target.value.Interpreters->unitId < 0 ? source.value.Interpreters : target.value.Interpreters;
        cell.Interpreters->layer = type->layer;
        cell.Interpreters->unitId = type->unitId;
        if (!duplicate) {
          cell.Interpreters->items = source.value.Interpreters->items;
          break;
        }
        // Copying runs scripts, which may change the source meanwhile.
        const Elements<InterpreterRef> items = source.value.Interpreters->items;
        for (const InterpreterRef& item : items) {
          // The copy comes with one hold and the InterpreterRef adds its own, so the first is
          // given up after the push.
          const INTTYPEDATA copy = DuplicateCell(item.get());
          cell.Interpreters->items.push_back(InterpreterRef(copy.Interpreter));
          ReleaseCell(copy);
        }
        break;
      }
    }
  } catch (...) {
    // A half filled array belongs to nobody yet and would be lost. The target still has its old
    // value.
    ReleaseCell(cell);
    throw;
  }
  return cell;
}

}  // namespace

uint8_t TPoolVariable::GetKind() const {
  switch (value.Type) {
    case TYPE_CHAR:
      return KIND_CHAR;
    case TYPE_INTEGER:
      return KIND_INTEGER;
    case TYPE_FLOAT:
      return KIND_FLOAT;
    case TYPE_AUTOSTRING:
      return KIND_STRING;
    case TYPE_FUNC:
      return KIND_FUNC;
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      return KIND_INTERPRETER;
  }
  return value.Type >= TYPE_INTEGERARRAY ? KIND_INTEGERARRAY + (value.Type - TYPE_INTEGERARRAY) : KIND_NONE;
}

void TPoolVariable::SetKind(uint8_t kind) {
  fill = 0;
  Replace(*this, EmptyValue(kind));
}

uint8_t TPoolVariable::GetElementType() const {
  switch (value.Type) {
    case TYPE_AUTOSTRING:
      return TYPE_CHAR;
    case TYPE_INTEGERARRAY:
      return TYPE_INTEGER;
    case TYPE_FLOATARRAY:
      return TYPE_FLOAT;
    case TYPE_STRINGARRAY:
      return TYPE_STRING;
    case TYPE_FUNCARRAY:
      return TYPE_FUNC;
    case TYPE_INTERPRETERARRAY:
      return TYPE_INTERPRETER;
  }
  return TYPE_NONE;
}

int TPoolVariable::GetReferenceId() const {
  switch (value.Type) {
    case TYPE_FUNC:
      // Takes back the one that CreateInstance adds: a stored 0, which is no function, gives -1.
      return value.Func - 1;
    case TYPE_FUNCARRAY:
      return value.Funcs->fill - 1;
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      return value.Interpreter ? value.Interpreter->unitId : -1;
    case TYPE_INTERPRETERARRAY:
      return value.Interpreters->unitId;
  }
  return -1;
}

// The new cell is complete, with its own holds, before Replace releases the old one, so assigning
// a variable to itself keeps its value. A bare array tag fails here: arrays come only by way of
// TYPE_VARIABLE.
void TPoolVariable::Assign(INTTYPEDATA source, bool duplicate) {
  switch (source.Type) {
    case TYPE_INTEGER:
    case TYPE_FLOAT:
    case TYPE_CHAR:
    case TYPE_FUNC:
      return Replace(*this, source);
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      // A variable that was a string already keeps its fill byte; any other starts with 0.
      if (value.Type != TYPE_AUTOSTRING) fill = 0;
      return Replace(*this, StringCell(source.String));
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      return Replace(*this, duplicate ? DuplicateCell(source.Interpreter) : ObjectCell(source.Interpreter));
    case TYPE_VARIABLE: {
      const TPoolVariable* const other = source.Variable;
      constexpr uint8_t taken = VARIABLE_TYPED | VARIABLE_FUNC;
      // Only the two taken flags follow the value. A target with 0x09 and a source with 0x20 give
      // 0x08 | 0x20 = 0x28, so VARIABLE_AUTO stays with the target.
      flags = (flags & ~taken) | (other->flags & taken);
      if (other->IsArray() && other->value.Type != TYPE_AUTOSTRING)
        return Replace(*this, CopyArray(*this, *other, duplicate));
      // An empty source has to be caught here, as the call below would fail on TYPE_NONE.
      if (other->value.Type == TYPE_NONE) return Replace(*this, INTTYPEDATA());
      return Assign(other->value, duplicate);
    }
  }
  SCRIPT_FAIL("TPoolVariable::Assign", u"このタイプの要素はアサインできない。");
}

bool TPoolVariable::SetKindFromType(uint8_t tag) {
  // Set before the switch, so a tag without a case marks the variable too but leaves its value
  // alone.
  flags |= VARIABLE_TYPED;
  switch (tag) {
    case TYPE_INTEGER:
      SetKind(KIND_INTEGER);
      break;
    case TYPE_FLOAT:
      SetKind(KIND_FLOAT);
      break;
    case TYPE_CHAR:
      SetKind(KIND_CHAR);
      break;
    case TYPE_STRING:
    case TYPE_AUTOSTRING:
      SetKind(KIND_STRING);
      break;
    case TYPE_FUNC:
      SetKind(KIND_FUNC);
      break;
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      SetKind(KIND_INTERPRETER);
      break;
  }
  return true;
}

bool TPoolVariable::CreateInstance(TCentralInterpretativeLayer* layer, int id, bool duplicate) {
  if (id < 0) return false;
  switch (GetKind()) {
    case KIND_FUNC:
    case KIND_FUNCARRAY: {
      // Functions are never duplicated, and an unknown id leaves the variable as it was.
      if (duplicate || !layer->GetFuncById(id)) return false;
      (value.Type == TYPE_FUNC ? value.Func : value.Funcs->fill) = id + 1;
      return true;
    }
    case KIND_INTERPRETER: {
      TInterpreter* unit = layer->GetInterpreterById(id);
      if (!unit) return false;
      if (duplicate) {
        Replace(*this, DuplicateCell(unit));
        return true;
      }
      // An object that isn't constructed yet: the layer does so once its unit can run.
      INTTYPEDATA object = INTTYPEDATA::OfInterpreter(new TInterpreter(layer, true));
      object.Type = TYPE_AUTOINTERPRETER;
      // The id and the source are set before Replace, which may run scripts that already see the
      // new object.
      object.Interpreter->unitId = id;
      object.Interpreter->SetDupSrc(unit);
      Replace(*this, object);
      return true;
    }
    case KIND_INTERPRETERARRAY:
      // An object array only notes whose objects it will hold; the id isn't looked up and no
      // object is made here.
      value.Interpreters->layer = layer;
      value.Interpreters->unitId = id;
      return true;
  }
  return false;
}

// The new array is empty, so an integer 5 turns into an array without elements. Only a function,
// or the unit of an object, is carried over as what the elements are.
void TPoolVariable::ToArray() {
  const uint8_t kind = GetKind();
  if (kind < KIND_CHAR || kind > KIND_INTERPRETER)
    SCRIPT_FAIL("TPoolVariable::ToArray", u"このタイプの要素は配列に変換できない。");
  // Indexed by the kind, which the test above keeps between 1 and 6. KIND_CHAR becomes a string,
  // whose elements are chars.
  static constexpr uint8_t arrays[] = {
      0, KIND_STRING, KIND_INTEGERARRAY, KIND_FLOATARRAY, KIND_STRINGARRAY, KIND_FUNCARRAY, KIND_INTERPRETERARRAY};
  INTTYPEDATA array = EmptyValue(arrays[kind]);
  if (kind == KIND_FUNC) array.Funcs->fill = value.Func;
  if (kind == KIND_INTERPRETER && value.Interpreter) {
    array.Interpreters->layer = value.Interpreter->GetLayer();
    array.Interpreters->unitId = value.Interpreter->unitId;
  }
  fill = 0;
  Replace(*this, array);
}

INTTYPEDATA TPoolVariable::ToINTTYPEDATA(TInterpreter* unit) const {
  switch (value.Type) {
    case TYPE_CHAR:
    case TYPE_INTEGER:
    case TYPE_FLOAT:
    case TYPE_FUNC:
      return value;
    case TYPE_INTERPRETER:
    case TYPE_AUTOINTERPRETER:
      // No hold is taken here, so the result is good only while something else keeps the object.
      return INTTYPEDATA::OfInterpreter(value.Interpreter);
    case TYPE_AUTOSTRING: {
      INTTYPEDATA constant;
      constant.Type = TYPE_STRING;
      constant.String = unit->MakePoolString(value.Text());
      return constant;
    }
  }
  SCRIPT_FAIL("TPoolVariable::ToINTTYPEDATA", u"このタイプはサポートされていない。");
}

void TPoolVariable::Inc() {
  switch (value.Type) {
    case TYPE_CHAR:
      ++value.Char;
      return;
    case TYPE_INTEGER:
      // The detour through unsigned makes an overflow wrap: 2147483647 goes to -2147483648 instead
      // of being undefined.
      value.Integer = static_cast<uint32_t>(value.Integer) + 1;
      return;
    case TYPE_FLOAT:
      value.Float += 1;
      return;
  }
  SCRIPT_FAIL("TPoolVariable::Inc", u"このタイプはインクリメントできない。");
}

void TPoolVariable::Dec() {
  switch (value.Type) {
    case TYPE_CHAR:
      --value.Char;
      return;
    case TYPE_INTEGER:
      // Wraps like Inc, from -2147483648 to 2147483647.
      value.Integer = static_cast<uint32_t>(value.Integer) - 1;
      return;
    case TYPE_FLOAT:
      value.Float -= 1;
      return;
  }
  SCRIPT_FAIL("TPoolVariable::Dec", u"このタイプはデクリメントできない。");
}

}  // namespace vexlor::SessionInterpreter
