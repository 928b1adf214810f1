#include <algorithm>

#include "foundation/file_helpers.h"
#include "platform/errors.h"
#include "platform/read_file.h"
#include "platform/text.h"
#include "script/compiler/compile_scripts.h"
#include "script/compiler/unit_compiler.h"
#include "script/layer.h"
#include "script/unit.h"

namespace vexlor::SessionInterpreter {
namespace {

bool IsBlank(const std::string& line) {
  return std::all_of(line.begin(), line.end(), [](unsigned char c) { return c <= ' '; });
}

}  // namespace

void parseunit(TInterpreter& unit, const std::string& inlineUses) {
  UnitCompiler(unit).Compile(inlineUses);
}

bool TCompiler::CompileUnit(TInterpreter& unit) {
  try {
    if (auto source = sources_.find(&unit); source != sources_.end() && source->second)
      unit.YYParse(*source->second, messages, inlineUses_);
    else if (unit.templateKind == 2)
      unit.YYParseTemplate(messages, inlineUses_);
    else
      unit.YYParseFile(unit.GetFileName(), messages, inlineUses_);
  } catch (const Exception& exception) {
    // A unit that the compiler can't cope with must not keep the others from compiling.
    unit.state = (unit.state | UNIT_NOT_RUNNABLE) & ~UNIT_RESOLVED;
    messages.push_back(unit.GetFileName() + FromUnicode(u": エラー ") + exception.Message());
  }
  ++layer_.changes;
  return unit.state & UNIT_RESOLVED;
}

bool TCompiler::CompileStrings(const std::string& fileName, const std::vector<std::string>& lines,
                               std::vector<TInterpreter*>* created) {
  bool good = true;
  int first = 0, end = 0;
  do {
    TInterpreter* unit = layer_.NewInterpreter();
    if (created) created->push_back(unit);
    sources_[unit] = &lines;
    unit->firstLine = first;
    unit->fileName = fileName;
    good &= CompileUnit(*unit);
    // Every unit but the last ends in "@end".
    if (unit->lastLine <= first) break;
    first = end = unit->lastLine;
    while (end < static_cast<int>(lines.size()) && IsBlank(lines[end])) ++end;
  } while (end < static_cast<int>(lines.size()));
  return good;
}

bool TCompiler::CompileFile(const std::string& fileName, std::vector<TInterpreter*>* created) {
  try {
    if (FileExists(fileName)) return CompileBytes(fileName, ReadWholeFile(fileName), created);
  } catch (const Exception&) {
  }
  messages.push_back(fileName + FromUnicode(u": エラー ファイルを読み込めない。"));
  return false;
}

bool TCompiler::CompileBytes(const std::string& fileName, std::string_view bytes, std::vector<TInterpreter*>* created) {
  return CompileStrings(fileName, loaded_.emplace_back(SourceLines(bytes)), created);
}

// True when there are new ones.
bool TCompiler::MakeTemplateInstances(std::vector<TInterpreter*>* created) {
  std::vector<TInterpreter*> made;
  layer_.InstantiateTemplates(made);
  layer_.ClearTemplateRequests();
  for (TInterpreter* unit : made) sources_[unit] = nullptr;
  if (created) created->insert(created->end(), made.begin(), made.end());
  return !made.empty();
}

// How many units wait that inherit one from the other. What the first declares reaches one more of them in each pass.
int TCompiler::WaitingHeirs() const {
  int most = 0;
  for (const TInterpreter* unit : layer_.Units()) {
    int heirs = -1;
    for (; unit && !(unit->state & UNIT_RESOLVED); unit = unit->GetInheritance()) ++heirs;
    most = std::max(most, heirs);
  }
  return most;
}

bool TCompiler::Compile(std::vector<TInterpreter*>* created, bool ownOnly) {
  if (!layer_.HasDeferredUnits()) return false;
  const auto isOther = [&](TInterpreter* unit) { return ownOnly && !sources_.contains(unit); };
  const auto isDone = [&](TInterpreter* unit) { return unit->state & UNIT_RESOLVED || isOther(unit); };
  bool good, again, checked = false;
  int more = 0;
  do {
    layer_.YYSortFor2PassOrder(nullptr, true);
    MakeTemplateInstances(created);
    messages.clear();
    again = false;
    // Instances that a unit asks for are compiled in the same pass.
    for (size_t i = 0; i < layer_.Units().size(); ++i) {
      TInterpreter* unit = layer_.Units()[i];
      if (isDone(unit)) continue;
      // Others may have waited for it, or it tells its errors next time.
      again |= CompileUnit(*unit) || unit->state & UNIT_SILENT;
      again |= MakeTemplateInstances(created);
    }
    // Here, since a unit that is compiled again sends its heirs back.
    good = std::ranges::all_of(layer_.Units(), isDone);
    if (!good && !again) again = more++ < WaitingHeirs();
    if (!good && again) continue;
    // Of units that need each other, one was compiled when not all was known of the other.
    if (checked) break;
    checked = true;
    for (TInterpreter* unit : layer_.Units()) {
      if (isOther(unit) || !layer_.IsOutdated(*unit)) continue;
      unit->state = (unit->state & ~UNIT_RESOLVED) | UNIT_DEFERRED;
      good = false;
      again = true;
    }
  } while (!good && again);
  layer_.ClearDeferralMarks();
  for (TInterpreter* unit : layer_.Units())
    if (unit->templateKind == 2 && unit->state & UNIT_RESOLVED) unit->SetTemplateSource(nullptr);
  if (ownOnly) {
    const bool wasBusy = std::exchange(layer_.busy, false);  // nothing can run while it is set
    for (const auto& [unit, source] : sources_) good &= unit->GetExecutableStrictly();
    layer_.busy = wasBusy;
  }
  return good;
}

bool TCompiler::Link() {
  bool good = layer_.YYUpdateParsedAnkors(messages);
  layer_.RefreshDuplicates();
  layer_.InitializeAll();
  layer_.SortInterpreters();
  return good;
}

}  // namespace vexlor::SessionInterpreter
