#include "script/native.h"

#include <unordered_map>

#include "platform/handles.h"
#include "platform/modules.h"
#include "platform/text.h"
#include "script/check.h"
#include "script/host.h"
#include "script/layer.h"

namespace vexlor::SessionInterpreter {

namespace {

std::unordered_map<std::string, ProgramFunction>& ProgramFunctions() {
  static std::unordered_map<std::string, ProgramFunction> functions;
  return functions;
}

// The names under which a library may export the function.
std::vector<std::string> ExportNames(TCallingConvention convention, const std::string& name) {
  switch (convention) {
    case CALL_CDECL:
      return {"_" + name, name};
    case CALL_PASCAL:
      return {AnsiUpperCase(name)};
    case CALL_RESERVED:
      return {"_RESERVED_" + name};
    case CALL_STDCALL:
      break;
  }
  return {name};
}

bool IsPluginName(const std::string& library) {
  return LowerAscii(library.substr(0, 7)) == "plugin:";
}

}  // namespace

void AddProgramFunction(const std::string& name, ProgramFunction function) {
  ProgramFunctions()[name] = function;
}

// One library. Functions hold it too: a call in progress must return to code that is still there.
struct TDllEntry {
  explicit TDllEntry(std::string library) : name(std::move(library)) {}

  void Load() {
    if (IsPluginName(name)) {
      handle = Host().FindPlugin(name.substr(7));
    } else {
      module = Module::Load(name);
      if (module) handle = module->Handle();
    }
    if (!handle) return;
    freeResult = reinterpret_cast<void (*)(void*)>(Module::Find(handle, "_CALLBACK_FreeResult"));
    if (void* entry = Module::Find(handle, "_CALLBACK_EntryPoint"))
      reinterpret_cast<void (*)(void*, void*)>(entry)(ProgramModule(), Host().Window());
  }

  const std::string name;
  std::unique_ptr<Module> module;
  void* handle = nullptr;
  void (*freeResult)(void*) = nullptr;
};

struct TDllEntryManager::Entries {
  std::vector<std::shared_ptr<TDllEntry>> list;
};

TDllEntryManager::TDllEntryManager() : entries_(std::make_unique<Entries>()) {}

TDllEntryManager::~TDllEntryManager() = default;

void TDllEntryManager::Clear() {
  entries_->list.clear();
}

struct TEntriedDllFunc::Native {
  std::string library;
  ProgramFunction own = nullptr;  // one of the program's functions
  std::shared_ptr<TDllEntry> entry;
  void* procedure = nullptr;
  bool takesLayer = false;
  std::unique_ptr<NativeCall> call;  // made at the first call, when all parameters are known
};

TEntriedDllFunc::TEntriedDllFunc(TDllEntryManager& manager, const std::string& library, TCallingConvention convention,
                                 std::string functionName)
    : TBaseFunc(std::move(functionName)), native_(std::make_unique<Native>()) {
  native_->library = library;
  native_->takesLayer = convention == CALL_RESERVED;
  if (library.empty()) {
    for (const std::string& exported : ExportNames(convention, name)) {
      const auto found = ProgramFunctions().find(exported);
      if (found == ProgramFunctions().end()) continue;
      native_->own = found->second;
      return;
    }
    return;
  }
  const std::string key = IsPluginName(library) ? AnsiLowerCase(library) : library;
  auto& list = manager.entries_->list;
  auto known = std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry->name == key; });
  if (known == list.end()) known = list.insert(list.end(), std::make_shared<TDllEntry>(key));
  native_->entry = *known;
  if (!native_->entry->handle) native_->entry->Load();
  if (!native_->entry->handle) return;
  for (const std::string& exported : ExportNames(convention, name))
    if (!native_->procedure) native_->procedure = Module::Find(native_->entry->handle, exported);
}

TEntriedDllFunc::~TEntriedDllFunc() = default;

bool TEntriedDllFunc::Loaded() const {
  return native_->library.empty() || native_->entry->handle;
}

bool TEntriedDllFunc::Resolved() const {
  return native_->own || native_->procedure;
}

namespace {

// One argument of a native call. Functions write only into copies; what they may change goes back into the variable
// afterwards, within the length that it had.
class Argument {
 public:
  Argument(FUNCPARAMTYPE type, INTTYPEDATA cell) : type_(type) {
    if (type >= PARAM_INTARRAY && type <= PARAM_STRARRAYREF) {
      SCRIPT_ASSERT("TEntriedDllFunc::Execute", cell.Type == TYPE_VARIABLE);
      variable_ = cell.Variable;
    }
    switch (type) {
      case PARAM_CHR:
        value.character = cell.ToChar().Char;
        break;
      case PARAM_INT:
        value.integer = cell.ToInteger().Integer;
        break;
      case PARAM_FLT:
        value.number = cell.ToFloat().Float;
        break;
      case PARAM_STR:
        SCRIPT_ASSERT("TEntriedDllFunc::Execute", cell.IsString());
        texts_ = {cell.Text()};
        value.pointer = texts_[0].data();
        break;
      case PARAM_CHRREF:
        TakeScalar(TYPE_CHAR);
        break;
      case PARAM_INTREF:
        TakeScalar(TYPE_INTEGER);
        break;
      case PARAM_FLTREF:
        TakeScalar(TYPE_FLOAT);
        break;
      case PARAM_STRREF:
        texts_ = {variable_->GetAsStrVar()};
        value.pointer = texts_[0].data();
        break;
      case PARAM_INTARRAY:
      case PARAM_INTARRAYREF:
        for (int i = 0; i < variable_->GetCount(); ++i) integers_.push_back(variable_->GetAsIntArray(i));
        integers_.push_back(0);
        value.pointer = integers_.data();
        break;
      case PARAM_FLTARRAY:
      case PARAM_FLTARRAYREF:
        for (int i = 0; i < variable_->GetCount(); ++i) floats_.push_back(variable_->GetAsFltArray(i));
        floats_.push_back(0);
        value.pointer = floats_.data();
        break;
      case PARAM_STRARRAY:
      case PARAM_STRARRAYREF:
        for (int i = 0; i < variable_->GetCount(); ++i) texts_.push_back(variable_->GetAsStrArray(i));
        for (std::string& text : texts_) pointers_.push_back(text.data());
        pointers_.push_back(nullptr);
        value.pointer = pointers_.data();
        break;
      default:
        value.pointer = reinterpret_cast<void*>(cell.Bits);
        break;
    }
  }

  NativeType Type() const { return TypeOf(type_); }

  static NativeType TypeOf(FUNCPARAMTYPE type) {
    switch (type) {
      case PARAM_NONE:
        return NativeType::None;
      case PARAM_CHR:
        return NativeType::Char;
      case PARAM_INT:
        return NativeType::Int;
      case PARAM_FLT:
        return NativeType::Float;
    }
    return NativeType::Pointer;
  }

  void WriteBack() {
    switch (type_) {
      case PARAM_CHRREF:
      case PARAM_INTREF:
      case PARAM_FLTREF:
        variable_->Assign(scalar_);
        break;
      case PARAM_STRREF:
        variable_->SetAsStrVar(std::move(texts_[0]));
        break;
      case PARAM_INTARRAYREF:
        for (size_t i = 0; i + 1 < integers_.size(); ++i) variable_->SetAsIntArray(static_cast<int>(i), integers_[i]);
        break;
      case PARAM_FLTARRAYREF:
        for (size_t i = 0; i + 1 < floats_.size(); ++i) variable_->SetAsFltArray(static_cast<int>(i), floats_[i]);
        break;
      case PARAM_STRARRAYREF:
        for (size_t i = 0; i < texts_.size(); ++i) variable_->SetAsStrArray(static_cast<int>(i), std::move(texts_[i]));
        break;
    }
  }

  NativeValue value;

 private:
  void TakeScalar(uint8_t tag) {
    SCRIPT_ASSERT("TEntriedDllFunc::Execute", variable_->value.Type == tag);
    scalar_ = variable_->value;
    value.pointer = &scalar_.Bits;
  }

  const FUNCPARAMTYPE type_;
  Ref<TPoolVariable> variable_;
  INTTYPEDATA scalar_;
  std::vector<std::string> texts_;
  std::vector<char*> pointers_;
  std::vector<int32_t> integers_;
  std::vector<float> floats_;
};

}  // namespace

void TEntriedDllFunc::Execute(TCentralInterpretativeLayer& layer) {
  if (native_->own) return native_->own(layer);
  if (!native_->procedure)
    throw Exception(FromUnicode(u"DLL `") + native_->library + FromUnicode(u"' の `") + name +
                    FromUnicode(u"' 関数が解決できない。"));
  // The function may lead to a rebuild of all macros, which gives this one up.
  const Ref<TEntriedDllFunc> kept = this;
  const std::shared_ptr<TDllEntry> entry = native_->entry;
  if (native_->takesLayer)
    return reinterpret_cast<void (*)(TCentralInterpretativeLayer*)>(native_->procedure)(Handles().Lend(&layer));

  std::deque<Argument> arguments;  // they point into themselves
  std::vector<NativeValue> values;
  for (size_t i = 0; i < params.size(); ++i) {
    arguments.emplace_back(params[i].second, layer.GetStackVar(static_cast<int>(i)));
    values.push_back(arguments.back().value);
  }
  if (!native_->call) {
    std::vector<NativeType> types;
    for (const Argument& argument : arguments) types.push_back(argument.Type());
    native_->call = std::make_unique<NativeCall>(native_->procedure, Argument::TypeOf(returnType), std::move(types));
  }
  const NativeValue result = (*native_->call)(values.data());
  for (Argument& argument : arguments) argument.WriteBack();

  switch (returnType) {
    case PARAM_NONE:
      return layer.SetRegAx(INTTYPEDATA::OfInteger(0));
    case PARAM_CHR:
      return layer.SetRegAx(INTTYPEDATA::OfChar(result.character));
    case PARAM_INT:
      return layer.SetRegAx(INTTYPEDATA::OfInteger(result.integer));
    case PARAM_FLT:
      return layer.SetRegAx(INTTYPEDATA::OfFloat(result.number));
    case PARAM_STR: {
      const char* const text = static_cast<const char*>(result.pointer);
      const INTTYPEDATA cell(std::string(text ? text : ""));
      if (text && entry->freeResult) entry->freeResult(result.pointer);
      layer.SetRegAx(cell);
      return ReleaseCell(cell);
    }
  }
  SCRIPT_FAIL("TEntriedDllFunc::Execute", u"このタイプは返却できない。");
}

}  // namespace vexlor::SessionInterpreter
