#pragma once

#include <memory>
#include <string>

#include "script/shared.h"
#include "script/signature.h"

// Functions of shared libraries, of plug-ins and of the editor itself that scripts import. The compiler makes them
// through TInterpreter::MakeDllFunc, the machine calls Execute.
namespace vexlor::SessionInterpreter {

class TCentralInterpretativeLayer;

// What scripts import from the empty library name: only what was added here by its full name, "_RESERVED_" or
// "_INTERFACE_" included. A function reads its arguments from the value stack and leaves its result in <ax>.
using ProgramFunction = void (*)(TCentralInterpretativeLayer& layer);
void AddProgramFunction(const std::string& name, ProgramFunction function);

// The libraries that a layer has loaded, each once.
class TDllEntryManager {
 public:
  TDllEntryManager();
  ~TDllEntryManager();
  void Clear();

 private:
  friend class TEntriedDllFunc;
  struct Entries;
  std::unique_ptr<Entries> entries_;
};

enum TCallingConvention : uint8_t { CALL_CDECL, CALL_STDCALL, CALL_PASCAL, CALL_RESERVED };

class TEntriedDllFunc : public TBaseFunc, public Shared<TEntriedDllFunc> {
 public:
  TEntriedDllFunc(TDllEntryManager& manager, const std::string& library, TCallingConvention convention,
                  std::string functionName);
  ~TEntriedDllFunc();

  bool Loaded() const;    // the library is there
  bool Resolved() const;  // and has the function
  // Reads the arguments from the top of the value stack, first one topmost, and leaves the result in <ax>.
  void Execute(TCentralInterpretativeLayer& layer);

 private:
  struct Native;
  std::unique_ptr<Native> native_;
};

}  // namespace vexlor::SessionInterpreter
