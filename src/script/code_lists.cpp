#include "script/unit_compiler.h"

// Instructions on their way from the expressions into the unit.
namespace vexlor::SessionInterpreter {

CodeList UnitCompiler::Op(uint8_t opcode, const Operand& operand) {
  TParseNode* node = Make<TParseNode>({opcode, operand});
  return {node, node};
}

CodeList UnitCompiler::Join(std::initializer_list<CodeList> parts) {
  CodeList whole;
  for (const CodeList& part : parts) {
    if (!part.first) continue;
    (whole.last ? whole.last->next : whole.first) = part.first;
    whole.last = part.last;
  }
  return whole;
}

CodeList UnitCompiler::Copy(const CodeList& code) {
  CodeList copy;
  for (const TParseNode* node = code.first; node; node = node->next) copy = Join({copy, Op(node->kind, node->value)});
  return copy;
}

void UnitCompiler::Emit(uint8_t opcode, const Operand& operand) {
  code_.Emit(opcode, operand, line_);
}

void UnitCompiler::Write(const CodeList& code) {
  for (const TParseNode* node = code.first; node; node = node->next) {
    if (node->kind == OP_END_MARK)
      Place(node->value.Label);
    else
      Emit(node->kind, node->value);
  }
}

void UnitCompiler::Place(TPoolLabel* label) {
  label->position = static_cast<int32_t>(code_.size());
  lastLabel_ = label->position;
}

TPoolLabel* UnitCompiler::MakeReturnLabel() {
  TPoolLabel* label = MakeLabel();
  label->flags |= LABEL_KEEP;
  return label;
}

}  // namespace vexlor::SessionInterpreter
