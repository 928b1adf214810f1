#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace vexlor {

// A shared object, loaded for as long as this lives.
class Module {
 public:
  // A full path, or the bare name of one of the system's libraries; nothing is ever taken from the current folder.
  // Null when it can't be loaded; `error` then says why, in the words of the system's loader.
  static std::unique_ptr<Module> Load(std::string_view file, std::string* error = nullptr);
  ~Module();
  Module(const Module&) = delete;
  Module& operator=(const Module&) = delete;

  void* Handle() const { return handle_; }
  void* Find(const std::string& name) const { return Find(handle_, name); }
  // Whether the function or variable at this address belongs to it.
  bool Holds(const void* address) const { return Holds(handle_, address); }

  // The function or variable that the loaded object itself defines, not one of the libraries it uses.
  static void* Find(void* handle, const std::string& name);

 private:
  static bool Holds(void* handle, const void* address);
  explicit Module(void* handle) : handle_(handle) {}
  void* handle_;
};

// The running program, as a plug-in or a library is told of it.
void* ProgramModule();

// Looks for a library in these folders in turn, ignoring letter case. "calc.dll" and "calc" also mean "calc.so" and
// "libcalc.so", which come first, so that a package may hold libraries for several systems. "" when there is none.
std::string FindModuleFile(std::string_view name, const std::vector<std::string>& folders);

enum class NativeType : uint8_t { None, Char, Int, Float, Pointer };

union NativeValue {
  int8_t character;
  int32_t integer;
  float number;
  void* pointer = nullptr;
};

// A C function whose types are known only while the program runs.
class NativeCall {
 public:
  NativeCall(void* function, NativeType result, std::vector<NativeType> arguments);
  ~NativeCall();

  // Takes as many values as there are arguments.
  NativeValue operator()(NativeValue* arguments) const;

 private:
  struct Prepared;
  std::unique_ptr<Prepared> prepared_;
};

}  // namespace vexlor
