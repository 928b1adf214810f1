#pragma once

#include <memory>
#include <string>

#include "workbench/workbench.h"

namespace vexlor {

class TKeyMacro;

// Keys are recorded and played back.
class KeyboardMacros {
 public:
  explicit KeyboardMacros(Workbench& workbench);
  ~KeyboardMacros();

  TKeyMacro& KeyMacro() { return *keyMacro_; }
  bool SetKeyMacroRecording(bool start);
  bool MacroKeyLoadFromFile(const std::string& fileName);
  bool MacroKeySaveToFile(const std::string& fileName);

 private:
  void BindCommands();

  Workbench& workbench_;
  TAppTabControl& tabs_;
  std::unique_ptr<TKeyMacro> keyMacro_;
};

}  // namespace vexlor
