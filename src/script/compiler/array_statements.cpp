#include "script/compiler/expressions.h"
#include "script/layer.h"
#include "script/type_codes.h"

// What scripts do with whole arrays, with nil and with the references on an object.
namespace vexlor::SessionInterpreter {

// Whether the path names an array that may be changed. `action` stands in the message for a subscript too many.
bool ExpressionCompiler::CheckArray(const Target& target, const char16_t* action, const char16_t* change) {
  const std::string& name = target.variable->name;
  if (HasFailed(*target.variable)) return false;
  if (!target.Typed())
    Error(u"配列変数 `", name, u"[]' は、初期化されていない。");
  else if (change && target.variable->flags & VARIABLE_READONLY)
    Error(u"変数 `", name, u"' は、定数であるため、値は", change, u"できない。");
  else if (!target.variable->IsArray())
    Error(u"変数 `", name, u"' は、配列型として扱えない。");
  else if (target.subscripts)
    Error(u"次元配列要素自体に", action);
  else
    return true;
  return false;
}

void ExpressionCompiler::SetDefaultElement(PathElement* path, Expression* value) {
  Target target = Resolve(path);
  const std::string& name = target.variable->name;
  if (!target.Typed()) return Error(u"変数 `", name, u"' は、初期化されていない。");
  if (!CheckArray(target, u" default は、指定できない。", u"代入")) return;
  if (!SameType(ElementTypeOf(*target.variable), TypeOf(*value)))
    return Error(u"変数 `", name, u"' は、既に初期化済であるため、他の型として扱えない。");
  Write(Join({value->code, Op(OP_PUSH, -1), Access(target, Do::SetElementPop)}));
}

void ExpressionCompiler::SetNil(PathElement* path) {
  if (Evaluating()) return Error(u"定数演算に `nil' が使われている。");
  Target target = Resolve(path);
  const std::string& name = target.variable->name;
  if (!target.Typed()) return Error(u"変数 `", name, u"' は、初期化されていない。");
  if (target.subscripts) {
    if (!CheckWritable(target) || !CheckElement(target, false)) return;
    if (target.variable->GetElementType() != TYPE_INTERPRETER)
      return Error(u"配列要素に `nil' を代入する場合は、要素がオブジェクト型のものに限られる。");
    return Write(Join({target.subscripts->value->code, Access(target, Do::NilElement)}));
  }
  if (target.variable->flags & VARIABLE_READONLY)
    return Error(u"変数 `", name, u"' は、定数であるため、`nil' は、代入できない。");
  if (target.Auto()) return Error(u"自動変数 `", name, u"' に `nil' は、代入できない。");
  if (target.index < 0) return Error(u"外部変数(usesでインポートした外部unitの変数)には `nil' は、代入できない。");
  Write(Access(target, Do::Nil));
}

Expression* ExpressionCompiler::IsNil(PathElement* path) {
  if (Evaluating()) return Refuse(u"定数演算に、動的演算子 `isnil' が含まれている。");
  Target target = Resolve(path);
  if (!target.Typed()) return Refuse(u"変数 `", target.variable->name, u"' は、初期化されていない。");
  if (target.subscripts) {
    if (!CheckElement(target, false)) return Empty();
    if (target.variable->GetElementType() != TYPE_INTERPRETER)
      return Refuse(u"配列要素に演算子 `isnil' を利用する場合は、要素がオブジェクト型のものに限られる。");
    return Value(Join({target.subscripts->value->code, Access(target, Do::ElementIsNil)}), {TYPE_INTEGER});
  }
  if (target.Auto()) return Refuse(u"自動変数には、演算子 `isnil' は利用できない。");
  if (target.index < 0)
    return Refuse(u"外部変数(usesでインポートした外部unitの変数)には、演算子 `isnil' は利用できない。");
  return Value(Access(target, Do::IsNil), {TYPE_INTEGER});
}

Expression* ExpressionCompiler::IsType(PathElement* path, FUNCPARAMTYPE type) {
  if (CodeToTypeInfo(type).type == TYPE_NONE) return Refuse(u"is 演算子の右辺の型情報が不明のため、型を比較できない。");
  Expression* value = MakeVariableRefExpr(path);
  return Value(Join({value->code, Op(OP_IS, static_cast<int32_t>(type))}), {TYPE_INTEGER});
}

void ExpressionCompiler::InsertInto(PathElement* path, Expression* index, Expression* value) {
  Target target = Resolve(path);
  if (!CheckArray(target, u" ins は、使えない。", u"代入")) return;
  if (!Is(*index, TYPE_INTEGER)) return Error(u"ins の2番目の引数インデックスを整数型として扱えない。");
  if (!SameType(TypeOf(*value), ElementTypeOf(*target.variable)))
    return Error(u"ins の3番目の引数と配列変数 `", target.variable->name, u"[]' の要素型が一致しない。");
  Write(Join({value->code, index->code, Access(target, Do::Insert)}));
}

void ExpressionCompiler::PushTo(PathElement* path, Expression* value) {
  Target target = Resolve(path);
  if (!CheckArray(target, u" push は、使えない。", u"代入")) return;
  if (!SameType(TypeOf(*value), ElementTypeOf(*target.variable)))
    return Error(u"push の2番目の引数と配列変数 `", target.variable->name, u"[]' の要素型が一致しない。");
  Write(Join({value->code, Access(target, Do::Append)}));
}

Expression* ExpressionCompiler::PopFrom(PathElement* path) {
  Target target = Resolve(path);
  if (!CheckArray(target, u" pop は、使えない。", u"削除")) return Empty();
  if (Evaluating()) return Refuse(u"定数演算に、動的変数 `", target.variable->name, u"' が含まれている。");
  return Value(Access(target, Do::TakeLast), ElementTypeOf(*target.variable));
}

// A start and a count; without a count `otherwise` stands for it.
Argument* ExpressionCompiler::Slice(Expression* start, Expression* count, int otherwise, const char16_t* startError,
                                    const char16_t* countError) {
  if (!Is(*start, TYPE_INTEGER)) Error(startError);
  if (count && !Is(*count, TYPE_INTEGER)) Error(countError);
  Argument* slice = Make<Argument>({start});
  slice->next = Make<Argument>({count ? count : IntegerLiteral(otherwise)});
  return slice;
}

Argument* ExpressionCompiler::DeleteArguments(Expression* index, Expression* count) {
  return Slice(index, count, 1, u"配列削除オペレーション 2番目の引数:削除インデックス は、整数型でなければならない。",
               u"配列削除オペレーション 3番目の引数:削除サイズ は、整数型でなければならない。");
}

// Without a count up to the end.
Argument* ExpressionCompiler::SliceArguments(Expression* start, Expression* count) {
  return Slice(start, count, INT32_MAX,
               u"配列オペレーション 3番目の引数:スライスインデックス は、整数型でなければならない。",
               u"配列オペレーション 4番目の引数:スライスサイズ は、整数型でなければならない。");
}

void ExpressionCompiler::DeleteFrom(PathElement* path, Argument* slice) {
  Target target = Resolve(path);
  if (!CheckArray(target, u" del は、使えない。", u"削除")) return;
  Write(Join({slice->value->code, slice->next->value->code, Op(OP_REVERSE, 2), Access(target, Do::Erase)}));
}

void ExpressionCompiler::ChangeReferences(Expression* value, bool up) {
  if (!Is(*value, TYPE_INTERPRETER))
    return Error(up ? u"incref は、オブジェクト型以外には利用できない。"
                    : u"decref は、オブジェクト型以外には利用できない。");
  Write(Join({value->code, Op(up ? OP_ADD_REFERENCE : OP_RELEASE_REFERENCE)}));
}

void ExpressionCompiler::CopyArray(ArrayCopy copy, PathElement* destinationPath, PathElement* sourcePath,
                                   Argument* slice) {
  bool moves = copy == ArrayCopy::Move || copy == ArrayCopy::MoveAppend;
  bool replaces = copy == ArrayCopy::Replace || copy == ArrayCopy::Move;
  Target destination = Resolve(destinationPath);
  Target source = Resolve(sourcePath);
  if (!CheckArray(destination, u"配列オペレショーンは、利用できない。", u"代入") ||
      !CheckArray(source, u"配列オペレショーンは、利用できない(2番目の引数)。", moves ? u"消去" : nullptr))
    return;
  if (!SameType(ElementTypeOf(*destination.variable), ElementTypeOf(*source.variable)))
    return Error(u"配列オペレショーンに利用する配列型が双方一致しない。");

  // A whole array that moves is taken out of its place, too: the path there is followed only once.
  if (moves && !slice) slice = SliceArguments(IntegerLiteral(0), nullptr);
  CodeList operands = Access(source, Do::Reference);
  if (slice) operands = Join({operands, slice->value->code, slice->next->value->code, Op(OP_REVERSE, 3)});
  CodeList work = Plain(destination, moves ? Do::SliceMove : slice ? Do::SliceCat : Do::Cat);
  if (replaces) {
    // What there was goes when the new elements are there: they may come from the same array. Its count waits below
    // the operands.
    const int above = slice ? 3 : 1;
    work = Join({Plain(destination, Do::Count), Op(OP_REVERSE, above + 1), Op(OP_REVERSE, above), work, Op(OP_PUSH, 0),
                 Plain(destination, Do::Erase)});
  }
  Write(Join({operands, destination.enter, work, Leave(destination.contexts)}));
}

}  // namespace vexlor::SessionInterpreter
