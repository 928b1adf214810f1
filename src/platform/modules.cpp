#include "platform/modules.h"

#include <dlfcn.h>
#include <ffi.h>
#include <link.h>

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/text.h"

namespace vexlor {

std::unique_ptr<Module> Module::Load(std::string_view file, std::string* error) {
  // The loader takes a relative path with a "/" in it from the current folder.
  const bool bareName = !file.empty() && file.find('/') == file.npos;
  void* handle = bareName || IsAbsolutePath(file) ? dlopen(ToUtf8(file).c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
  if (handle) return std::unique_ptr<Module>(new Module(handle));
  const char* reason = dlerror();
  if (error) *error = reason ? FromUtf8(reason) : std::string(file);
  return nullptr;
}

Module::~Module() {
  dlclose(handle_);
}

bool Module::Holds(void* handle, const void* address) {
  Dl_info info;
  link_map *owner = nullptr, *own = nullptr;
  return dladdr1(address, &info, reinterpret_cast<void**>(&owner), RTLD_DL_LINKMAP) &&
         dlinfo(handle, RTLD_DI_LINKMAP, &own) == 0 && owner == own;
}

void* Module::Find(void* handle, const std::string& name) {
  void* symbol = dlsym(handle, name.c_str());
  // The loader also searches the libraries that the object uses, where every "_Add" of anyone's would be found.
  return symbol && Holds(handle, symbol) ? symbol : nullptr;
}

void* ProgramModule() {
  static void* const module = dlopen(nullptr, RTLD_NOW);
  return module;
}

std::string FindModuleFile(std::string_view name, const std::vector<std::string>& folders) {
  const std::string path = FromStoredPath(name);
  const std::string file = ExtractFileName(path);
  if (file.empty()) return {};
  const std::string extension = AnsiLowerCase(ExtractFileExt(file));
  std::vector<std::string> wanted;
  if (extension.empty() || extension == ".dll") {
    const std::string stem = ChangeFileExt(file, "");
    wanted = {stem + ".so", "lib" + stem + ".so"};
  }
  wanted.push_back(file);

  const std::vector<std::string> own = {""};
  for (const std::string& folder : IsAbsolutePath(path) ? own : folders) {
    if (folder.empty() && !IsAbsolutePath(path)) continue;
    const std::string place = (folder.empty() ? "" : IncludeTrailingSlash(folder)) + ExtractFilePath(path);
    const QStringList found = QDir(ToUnicode(place)).entryList(QDir::Files);
    for (const std::string& candidate : wanted) {
      std::string match;
      for (const QString& entry : found) {
        const std::string there = FromUnicode(entry);
        if (there == candidate) return place + there;
        if (match.empty() && AnsiLowerCase(there) == AnsiLowerCase(candidate)) match = there;
      }
      if (!match.empty()) return place + match;
    }
  }
  return {};
}

struct NativeCall::Prepared {
  ffi_cif cif;
  void (*function)();
  NativeType result;
  std::vector<ffi_type*> types;
};

namespace {

ffi_type* ForeignType(NativeType type) {
  switch (type) {
    case NativeType::None:
      return &ffi_type_void;
    case NativeType::Char:
      return &ffi_type_sint8;
    case NativeType::Int:
      return &ffi_type_sint32;
    case NativeType::Float:
      return &ffi_type_float;
    case NativeType::Pointer:
      return &ffi_type_pointer;
  }
  return &ffi_type_void;
}

}  // namespace

NativeCall::NativeCall(void* function, NativeType result, std::vector<NativeType> arguments)
    : prepared_(std::make_unique<Prepared>()) {
  prepared_->function = reinterpret_cast<void (*)()>(function);
  prepared_->result = result;
  for (NativeType type : arguments) prepared_->types.push_back(ForeignType(type));
  if (ffi_prep_cif(&prepared_->cif, FFI_DEFAULT_ABI, prepared_->types.size(), ForeignType(result),
                   prepared_->types.data()) != FFI_OK)
    throw Exception("ffi_prep_cif");
}

NativeCall::~NativeCall() = default;

NativeValue NativeCall::operator()(NativeValue* arguments) const {
  std::vector<void*> places(prepared_->types.size());
  for (size_t i = 0; i < places.size(); ++i) places[i] = &arguments[i];
  // Results smaller than a register come back as a whole one.
  union {
    ffi_arg whole = 0;
    float number;
    void* pointer;
  } raw;
  ffi_call(&prepared_->cif, prepared_->function, &raw, places.data());
  NativeValue value;
  switch (prepared_->result) {
    case NativeType::None:
      break;
    case NativeType::Char:
      value.character = static_cast<int8_t>(raw.whole);
      break;
    case NativeType::Int:
      value.integer = static_cast<int32_t>(raw.whole);
      break;
    case NativeType::Float:
      value.number = raw.number;
      break;
    case NativeType::Pointer:
      value.pointer = raw.pointer;
      break;
  }
  return value;
}

}  // namespace vexlor
