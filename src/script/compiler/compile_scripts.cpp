#include <algorithm>
#include <set>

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

// Units that change each other without end have to stop some time; real ones are done after a few rounds.
constexpr int kMostRounds = 200;

bool IsBlank(const std::string& line) {
  return std::all_of(line.begin(), line.end(), [](unsigned char c) { return c <= ' '; });
}

// Everything that a unit declares, as far as the code of other units depends on it. It is only ever compared.
class Outlook {
 public:
  explicit Outlook(const TInterpreter& unit) : unit_(unit) {
    Add(unit.GetUnitName(), unit.state & UNIT_OBJECTIFIED, unit.templateKind);
    Add(unit.GetInheritance() ? unit.GetInheritance()->unitId : -1);
    const TPackages* packages = unit.GetPackages();
    if (!packages) return;
    for (const std::string& name : packages->friends) Add(name);
    for (const std::string& name : packages->templateArgs) Add(name);
    for (const TParsingPackage* session : {&packages->global, &packages->local}) {
      for (const TInterpreter* used : session->uses.Units()) Add(used->unitId);
      for (const auto& [name, variable] : session->variables) Add(*variable);
      for (const auto& [name, function] : session->functions) Add(*function, function->isVirtual);
      for (const auto& [name, function] : session->functionDeclarations) Add(*function, function->id);
      for (const auto& [name, function] : session->dllFunctions) Add(*function);
      for (const auto& [name, property] : session->properties) Add(*property);
    }
  }

  std::string text;

 private:
  void Add(const std::string& name) { (text += name) += '\0'; }
  void Add(int64_t number) { Add(std::to_string(number)); }
  template <class... More>
  void Add(const auto& first, const More&... more) requires(sizeof...(more) > 0) {
    Add(first);
    (Add(more), ...);
  }
  void Add(const TPoolVariable& variable) {
    Add(variable.name, variable.flags, variable.GetKind(), variable.GetReferenceId());
    Add(unit_.IndexOfPoolVariable(&variable));
    // The value of a constant stands in the code that uses it.
    if (!(variable.flags & VARIABLE_CONSTANT) || variable.GetKind() > KIND_STRING) return;
    if (variable.GetKind() == KIND_STRING)
      Add(variable.GetAsStrVar());
    else
      Add(variable.value.Integer);
  }
  void Add(const TBaseFunc& function) {
    Add(function.name, function.returnType, function.params.size());
    for (const auto& [name, type] : function.params) Add(name, type);
  }
  void Add(const TEntriedProperty& property) {
    Add(static_cast<const TBaseFunc&>(property));
    for (const Operand& accessor : {*property.read, *property.write}) {
      Add(accessor.Type);
      if (accessor.Type == TYPE_VARIABLE) Add(*accessor.Variable);
      if (const TBaseFunc* function = FunctionOfAccessor(accessor)) Add(*function);
    }
    Add(property.readIndex, property.writeIndex, property.valueParameter);
    for (const auto* order : {&property.readArguments, &property.writeArguments})
      for (const int32_t place : *order) Add(place);
  }

  const TInterpreter& unit_;
};

}  // namespace

void parseunit(TInterpreter& unit, const std::string& inlineUses) {
  UnitCompiler(unit).Compile(inlineUses);
}

bool TCompiler::CompileUnit(TInterpreter& unit, std::vector<std::string>& errors) {
  try {
    if (auto source = sources_.find(&unit); source != sources_.end() && source->second)
      unit.YYParse(*source->second, errors, inlineUses_);
    else if (unit.templateKind == 2)
      unit.YYParseTemplate(errors, inlineUses_);
    else
      unit.YYParseFile(unit.GetFileName(), errors, inlineUses_);
  } catch (const Exception& exception) {
    // A unit that the compiler can't cope with must not keep the others from compiling.
    unit.state = (unit.state | UNIT_NOT_RUNNABLE) & ~UNIT_RESOLVED;
    errors.push_back(unit.GetFileName() + FromUnicode(u": エラー ") + exception.Message());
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
    good &= CompileUnit(*unit, messages);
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

// Whether the unit has to be compiled, for the first time or because one that it needs, itself or through others, looks
// different since.
bool TCompiler::IsOutdated(const TInterpreter& unit) {
  const int compiled = progress_[&unit].compiled;
  if (compiled == 0 && (!(unit.state & UNIT_RESOLVED) || unit.state & UNIT_DEFERRED)) return true;
  // Its variables are copies of those of its base.
  if (unit.GetInheritance() && progress_[unit.GetInheritance()].compiled > compiled) return true;
  std::set<const TInterpreter*> met = {&unit};
  std::vector<const TInterpreter*> open = {&unit};
  while (!open.empty()) {
    const TInterpreter& next = *open.back();
    open.pop_back();
    if (progress_[&next].changed > compiled) return true;
    const auto needs = [&](const TInterpreter* other) {
      if (other && met.insert(other).second) open.push_back(other);
    };
    needs(next.GetInheritance());
    const TPackages* packages = next.GetPackages();
    if (!packages) continue;
    for (const TUses* uses : {&packages->global.uses, &packages->local.uses, &packages->inlineUses}) {
      std::ranges::for_each(uses->Units(), needs);
      for (const std::string& name : uses->Unresolved()) needs(layer_.SearchInterpreter(name));
    }
  }
  return false;
}

bool TCompiler::Compile(std::vector<TInterpreter*>* created, bool ownOnly) {
  if (!layer_.HasDeferredUnits()) return false;
  const auto isOther = [&](TInterpreter* unit) { return ownOnly && !sources_.contains(unit); };
  progress_.clear();
  for (const TInterpreter* unit : layer_.Units()) progress_[unit].outlook = Outlook(*unit).text;
  MakeTemplateInstances(created);
  int time = 0;
  bool again = true;
  for (int round = 0; again && round < kMostRounds; ++round) {
    again = false;
    layer_.YYSortFor2PassOrder(nullptr, true);
    // Instances that a unit asks for are compiled in the same round.
    for (size_t i = 0; i < layer_.Units().size(); ++i) {
      TInterpreter* unit = layer_.Units()[i];
      if (isOther(unit) || !IsOutdated(*unit)) continue;
      Progress& progress = progress_[unit];
      progress.messages.clear();
      unit->state |= UNIT_DEFERRED;  // it isn't put off once more
      CompileUnit(*unit, progress.messages);
      progress.compiled = ++time;
      std::string outlook = Outlook(*unit).text;
      if (outlook != progress.outlook) progress.changed = time;
      progress.outlook = std::move(outlook);
      MakeTemplateInstances(created);
      again = true;
    }
  }
  messages.clear();
  bool good = true;
  for (TInterpreter* unit : layer_.Units()) {
    const std::vector<std::string>& errors = progress_[unit].messages;
    messages.insert(messages.end(), errors.begin(), errors.end());
    good &= isOther(unit) || unit->state & UNIT_RESOLVED;
  }
  layer_.ClearDeferralMarks();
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
