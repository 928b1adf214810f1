#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace vexlor {

// What goes wrong inside the program. The message is shown to the user as it stands; scripts and plug-ins
// see the class name.
class Exception {
 public:
  explicit Exception(std::string message) : message_(std::move(message)) {}
  virtual ~Exception() = default;
  virtual const char* ClassName() const { return "Exception"; }
  const std::string& Message() const { return message_; }

 private:
  std::string message_;
};

#define VEXLOR_EXCEPTION(Name, Base)                         \
  class Name : public Base {                                 \
   public:                                                   \
    using Base::Base;                                        \
    const char* ClassName() const override { return #Name; } \
  }

VEXLOR_EXCEPTION(EListError, Exception);
VEXLOR_EXCEPTION(EStringListError, Exception);
VEXLOR_EXCEPTION(ERangeError, Exception);
VEXLOR_EXCEPTION(EConvertError, Exception);
VEXLOR_EXCEPTION(ERegistryException, Exception);
VEXLOR_EXCEPTION(EStreamError, Exception);
VEXLOR_EXCEPTION(EFOpenError, EStreamError);
VEXLOR_EXCEPTION(EFCreateError, EStreamError);
VEXLOR_EXCEPTION(EReadError, EStreamError);
VEXLOR_EXCEPTION(EWriteError, EStreamError);

// Runs the work and returns true; when it throws, reports the error and returns false. Every slot, timer, paint event
// and callback that can fail stands inside one: nothing may be thrown through Qt's event loop.
bool Guard(const std::function<void()>& work);

// How Guard reports: the program shows a dialog. Without a reporter errors go to standard error.
using ErrorReporter = std::function<void(const std::string& className, const std::string& message)>;
void SetErrorReporter(ErrorReporter reporter);

}  // namespace vexlor
