// How a unit is compiled: what happens before and after the parser reads it.

#include <algorithm>

#include "foundation/file_helpers.h"
#include "foundation/text_helpers.h"
#include "platform/paths.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "script/check.h"
#include "script/compiler/compile_scripts.h"
#include "script/compiler/scopes.h"
#include "script/host.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {

namespace {

// Runs its work at the end of a block, whatever happens in it.
template <class Work>
struct AtEnd {
  Work work;
  ~AtEnd() { work(); }
};
// Lets the compiler deduce the lambda's type, which can't be written out.
template <class Work>
AtEnd(Work) -> AtEnd<Work>;

}  // namespace

// The encoding is recognized from the bytes themselves, and the converter is updated with it
// before it converts anything.
std::vector<std::string> SourceLines(std::string_view bytes) {
  TTextConverter converter = Host().Converter();
  converter.Recognize("", bytes);
  converter.Update();
  return SplitLines(converter.ToInternal(bytes));
}

// Compiles the unit anew from `source`, whose first element is line `sourceLine` of the file. The
// transition only points to `source` and `messages`, so both must last until the end of the call.
void TInterpreter::YYParse(const std::vector<std::string>& source, std::vector<std::string>& messages,
                           const std::string& inlineUses, int sourceLine) {
  // compilingUnit, the names and the compile variables belong to the whole layer, so one
  // compilation at a time can use them.
  if (FCIL && FCIL->compilingUnit) SCRIPT_FAIL("TInterpreter::YYParse", u"コンパイラの二重起動はできません。");
  // While it still counts as compiled: its last section must run.
  FinalizeListed();
  MakePackages();
  unitName.clear();
  // UNIT_DEFERRED isn't among the cleared flags: it tells the next pass that this unit has been
  // put off before.
  state &= ~(UNIT_NOT_RUNNABLE | UNIT_SILENT | UNIT_RESOLVED);
  Clear();
  state &= ~(UNIT_INITIALIZED | UNIT_FINALIZED);

  // Units that inherit from it know its variables by their places.
  if (FCIL)
    for (TInterpreter* heir : FCIL->Units())
      if (heir->InheritsFrom(this)) heir->state = (heir->state & ~UNIT_RESOLVED) | UNIT_DEFERRED;

  if (FCIL) FCIL->compilingUnit = this;
  FYYTransition = std::make_unique<TYYTransition>();
  FYYTransition->source = &source;
  FYYTransition->messages = &messages;
  FYYTransition->line = firstLine - sourceLine;
  {
    const AtEnd finish{[&] {
      GarbageCorrectPoolVariables();
      // Needs the transition, which is therefore released last.
      YYClearAutoVariables();
      if (FCIL) {
        FCIL->ClearNames();
        FCIL->ClearCompileVariables();
        FCIL->compilingUnit = nullptr;
        ++FCIL->changes;
      }
      FYYTransition.reset();
    }};
    parseunit(*this, inlineUses);

    // The closing return has a line of its own, behind the last one.
    const int end = (lastLine < 0 ? static_cast<int>(source.size()) + sourceLine : lastLine) + 1;
    INTOPCODES& code = FPackages->code;
    code.Emit(OP_RETURN, {}, end);
    TPoolLabel* endLabel = MakePoolLabel("@END");
    endLabel->flags |= LABEL_KEEP;
    FPackages->endLabel = endLabel;
    code.Emit(OP_END_MARK, endLabel, end);
    // The label stands behind the end mark. CorrectLabels would report a negative position as an
    // unresolved label.
    endLabel->position = static_cast<int32_t>(code.size());
    // Has to come before the test below, since an undefined function makes the unit not runnable.
    YYPrototypeFuncCheck();
    code.Compact();

    const bool known = FPackages->global.uses.Unresolved().empty() && FPackages->local.uses.Unresolved().empty() &&
                       FPackages->inlineUses.Unresolved().empty();
    if (!(state & UNIT_NOT_RUNNABLE) && known) {
      // Provisional: CorrectLabels takes it back when a label is missing.
      state |= UNIT_RESOLVED;
      CorrectLabels();
    }
  }
  if (templateKind != 1) return;
  // The end is exclusive and both bounds are clamped to the source. With firstLine 10, lastLine 30
  // and sourceLine 0, elements 10 to 29 are kept for YYParseTemplate.
  const size_t end = lastLine < 0 ? source.size() : std::min<size_t>(lastLine - sourceLine, source.size());
  const size_t begin = std::min<size_t>(firstLine - sourceLine, end);
  templateSource = std::make_unique<std::vector<std::string>>(source.begin() + begin, source.begin() + end);
}

void TInterpreter::YYParseFile(const std::string& name, std::vector<std::string>& messages,
                               const std::string& inlineUses) {
  if (IsInstance()) return;
  if (!FileExists(name)) {
    messages.push_back(FromUnicode(u"ファイル \"") + name + FromUnicode(u"\" が存在しない。"));
    state &= ~UNIT_RESOLVED;
    return;
  }
  // Changed only once the file is known to exist, so a failed call keeps the former name.
  fileName = ExpandFileName(name);
  YYParse(SourceLines(ReadWholeFile(fileName)), messages, inlineUses);
}

void TInterpreter::YYParseTemplate(std::vector<std::string>& messages, const std::string& inlineUses) {
  if (IsInstance()) return;
  if (!templateSource) {
    messages.push_back(FromUnicode(u"テンプレートが存在しない。"));
    state &= ~UNIT_RESOLVED;
    return;
  }
  // A copy, because YYParse replaces templateSource while it still has a reference to its source.
  const std::vector<std::string> source = *templateSource;
  YYParse(source, messages, inlineUses, firstLine);
}

// Hands the source to the lexer piece by piece and returns 0 at its end. With room for 4 bytes the
// line "abcde" comes as "abcd", and the next call begins with "e" and a line feed.
size_t TInterpreter::YYInput(char* buffer, size_t capacity) {
  TYYTransition& state = *FYYTransition;
  const std::vector<std::string>& source = *state.source;
  size_t count = 0;
  while (count < capacity && state.line < source.size()) {
    const std::string& text = source[state.line];
    const size_t part = std::min(capacity - count, text.size() - state.column);
    text.copy(buffer + count, part, state.column);
    count += part;
    state.column += part;
    // A line that fills the buffer exactly isn't finished yet: the next call copies nothing more
    // of it and begins with its line feed.
    if (count == capacity) break;
    buffer[count++] = '\n';
    ++state.line;
    state.column = 0;
  }
  return count;
}

// Outside a compilation the text is dropped.
void TInterpreter::AddCompileMessage(std::string_view text) {
  if (FYYTransition && FYYTransition->messages)
    FYYTransition->messages->push_back(OriginalSource()->GetFileName() + std::string(text));
}

void TInterpreter::CorrectLabels() {
  SCRIPT_ASSERT("TInterpreter::CorrectLabels", FPackages != NULL);
  INTOPCODES& code = FPackages->code;
  // Gives the line of the first instruction that refers to the label, or 0 when none does.
  const auto lineOf = [&](const TPoolLabel* label) {
    for (uint32_t i = 0; i < code.size(); ++i)
      if (code[i].operand.Type == TYPE_LABEL && code[i].operand.Label == label) return code[i].line;
    return 0;
  };
  bool missing = false;
  for (TParsingPackage* package : {&FPackages->local, &FPackages->global}) {
    for (const auto& [name, label] : package->labels) {
      if (label->position >= 0) continue;
      AddCompileMessage("(" + std::to_string(lineOf(label.get())) + FromUnicode(u"): エラー ラベル `") + name +
                        FromUnicode(u"' が未解決。"));
      missing = true;
    }
  }
  // All missing labels have been reported by now. The jumps keep their label operands, and the
  // unit is marked as not runnable.
  if (missing) {
    state &= ~UNIT_RESOLVED;
    state |= UNIT_NOT_RUNNABLE;
    return;
  }
  // Jumps get the position itself, as long as the labels are still there to be read.
  for (uint32_t i = 0; i < code.size(); ++i) {
    const Instruction& instruction = code[i];
    if (instruction.opcode >= OP_JUMP && instruction.opcode <= OP_JUMP_TRUE && instruction.operand.Type == TYPE_LABEL)
      code.SetOperand(i, instruction.operand.Label->position);
  }
  // Mere jump targets have done their work.
  const auto done = [](const Ref<TPoolLabel>& label) { return !(label->flags & LABEL_KEEP); };
  for (TParsingPackage* package : {&FPackages->local, &FPackages->global})
    std::erase_if(package->labels, [&](const auto& entry) { return done(entry.second); });
  std::erase_if(FPackages->labels, done);
  FPackages->construct = FindLabel("CONSTRUCT");
  FPackages->destruct = FindLabel("DESTRUCT");
  FPackages->duplicate = FindLabel("DUPLICATE");
}

void TInterpreter::YYPrototypeFuncCheck() {
  SCRIPT_ASSERT("TInterpreter::YYPrototypeFuncCheck", FPackages != NULL);
  for (const auto& function : FPackages->functions) {
    if (!function->declaredOnly) continue;
    AddCompileMessage(FromUnicode(u": エラー 関数 `") + function->name + FromUnicode(u"' が定義されていない。"));
    state &= ~UNIT_RESOLVED;
    state |= UNIT_NOT_RUNNABLE;
  }
}

}  // namespace vexlor::SessionInterpreter
