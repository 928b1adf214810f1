#include "script/compiler/expressions.h"

#include "script/check.h"

// What all expressions share: instructions on their way into the unit, and messages.
namespace vexlor::SessionInterpreter {

CodeList ExpressionCompiler::Op(uint8_t opcode, const Operand& operand) {
  TParseNode* node = Make<TParseNode>({opcode, operand});
  return {node, node};
}

CodeList ExpressionCompiler::Join(std::initializer_list<CodeList> parts) {
  CodeList whole;
  for (const CodeList& part : parts) {
    if (!part.first) continue;
    (whole.last ? whole.last->next : whole.first) = part.first;
    whole.last = part.last;
  }
  if (whole.last) whole.last->next = nullptr;  // it may have stood before something that was given up
  return whole;
}

// A call, "&&" or "?:" goes on at a label of its own: each copy has others.
CodeList ExpressionCompiler::Copy(const CodeList& code) {
  std::map<const TPoolLabel*, TPoolLabel*> labels;
  for (const TParseNode* node = code.first; node; node = node->next) {
    if (node->kind != OP_END_MARK) continue;
    TPoolLabel* label = MakeLabel();
    label->flags = node->value.Label->flags;
    labels[node->value.Label] = label;
  }
  CodeList copy;
  for (const TParseNode* node = code.first; node; node = node->next) {
    Operand value = node->value;
    if (value.Type == TYPE_LABEL && labels.contains(value.Label)) value = labels[value.Label];
    copy = Join({copy, Op(node->kind, value)});
  }
  return copy;
}

void ExpressionCompiler::Emit(uint8_t opcode, const Operand& operand) {
  code_.Emit(opcode, operand, line_);
}

void ExpressionCompiler::Write(const CodeList& code) {
  for (TParseNode* node = code.first; node; node = node->next) {
    SCRIPT_ASSERT("ExpressionCompiler::Write", !node->written);
    node->written = true;
    if (node->kind == OP_END_MARK)
      Place(node->value.Label);
    else
      Emit(node->kind, node->value);
  }
}

void ExpressionCompiler::Place(TPoolLabel* label) {
  label->position = static_cast<int32_t>(code_.size());
  lastLabel_ = label->position;
}

TPoolLabel* ExpressionCompiler::MakeReturnLabel() {
  TPoolLabel* label = MakeLabel();
  label->flags |= LABEL_KEEP;
  return label;
}

void ExpressionCompiler::Report(const std::string& message, int line) {
  unit_.state |= UNIT_NOT_RUNNABLE;
  bool first = errors_++ == 0;
  // A unit that is compiled again later says then what is wrong.
  if (unit_.state & UNIT_SILENT || quiet_ || baseless_) return;
  if (first && !unit_.unitName.empty()) unit_.AddCompileMessage(FromUnicode(u": ユニット ") + unit_.unitName);
  std::string text = "(" + std::to_string(line) + FromUnicode(u"): エラー ") + message;
  // Several checks of one construct may stumble over the same thing.
  if (text == lastMessage_) return;
  unit_.AddCompileMessage(text);
  lastMessage_ = std::move(text);
}

}  // namespace vexlor::SessionInterpreter
